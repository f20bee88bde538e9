/**
 * The app's areas in their order: each uses only those before it, types included. Lint refuses the rest. What two areas share
 * belongs into one that stands before both. A page or a tab of a later area is reached by its address.
 */
export const AREAS = [
  'core', // what all stand on
  'gateways', // payment providers: their forms and settings
  'finances', // payments, balances, reports
  'events', // sessions and classes, and how they are booked
  'catalogue', // what is sold: products, packages, memberships, templates of events
  'packages', // packages and memberships that clients hold
  'reconciling', // who came to an event, and what is charged for it
  'messaging',
  'forms',
  'workouts',
  'nutrition',
  'assessments',
  'calendar', // the calendar and the dashboards
  'event-editor',
  'bookings', // how clients book
  'clients', // a client's pages
  'client-payments', // what a client has stored with a payment provider
  'invoices',
  'expenses',
  'shop',
  'settings',
  'accounts', // signing in and up
  'shell', // the way to every page; only main.ts uses it
];
