/*
 * The app as the journeys meet it: with more pages, for features that no page of the app opens yet.
 */
import './extra-page';
import '../../src/main';
