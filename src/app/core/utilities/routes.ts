/**
 * Tells from an address which group of pages it belongs to. The event list and booking checks
 * compare the whole address, so a query or an id at its end makes them false. An empty or missing
 * address is in no group.
 */
const DASHBOARD_TABS = ['my-booking', 'available-classes', 'upcoming', 'past', 'summary', 'reminders'];
const EVENT_LISTS = [
  '/tabs/dashboard/upcoming',
  '/tabs/dashboard/past',
  '/tabs/bookings/my-booking',
  '/tabs/bookings/classes',
  '/tabs/calendar',
  '/event-session-templates',
  '/clients-events',
];
const BOOKINGS = ['/event-class-booking', '/event-classes-booking', '/booking-session'];
const SIGNED_OUT = [
  'authentication-login',
  'client-signup',
  'authentication-register',
  'authentication-remembers',
];

type Address = string | null | undefined;

export function isDashboardRoute(address: Address): boolean {
  // "/tabs/bookings/my-booking" splits into "", "tabs", "bookings" and "my-booking", so index 3 is
  // the tab.
  return !!address && (address.includes('/tabs/dashboard') || DASHBOARD_TABS.includes(address.split('/')[3]));
}

export function isEventListRoute(address: Address): boolean {
  return EVENT_LISTS.includes(address ?? '');
}

export function isBookingsRoute(address: Address): boolean {
  return BOOKINGS.includes(address ?? '');
}

export function isAuthenticateRoute(address: Address): boolean {
  // Only the first segment counts, without query or fragment: "/client-signup/41" gives
  // "client-signup", but "/tabs/client-signup" gives "tabs".
  return SIGNED_OUT.includes((address ?? '').split(/[/?#]/)[1]);
}
