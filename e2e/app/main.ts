/*
 * The app as the journeys meet it: with one more page, for features that no page of the app opens yet. That page hands
 * them to the journey (`e2e/gateways/test.ts`).
 */
import './extra-page';
import '../../src/main';
