/*
 * The app as the journeys meet it: they can also come from where no browser leads, such as a notification.
 */
import './shortcuts';
import '../../src/main';
