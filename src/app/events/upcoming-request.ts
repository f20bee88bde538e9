/** In a file of its own, as the app needs it before any page has loaded, but none of the other `EventConstants`. */
export const UPCOMING_REQUEST = 'dashboard_events_upcoming';
