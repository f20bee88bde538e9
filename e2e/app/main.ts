/*
 * The test build of the app. Tests can also open it in ways that a browser doesn't have, such as a notification.
 */
import './add-shortcuts';
import '../../src/main';
