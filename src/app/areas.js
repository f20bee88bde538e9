/**
 * The areas of the app in order. Each can only use code and types from those before it, which lint checks. Put code
 * that two areas share into one that comes before both. To open a page or tab of a later area, use its path.
 */
export const AREAS = [
  'core', // shared by all areas
  'gateways', // payment providers: their forms and settings
  'finances', // payments, balances, reports
  'events', // sessions and classes, and how they are booked
  'catalogue', // products, packages, memberships and event templates for sale
  'packages', // packages and memberships that clients hold
  'reconciling', // attendance at events, and their charges
  'messaging',
  'forms',
  'workouts',
  'nutrition',
  'assessments',
  'calendar', // the calendar and the dashboards
  'event-editor',
  'bookings', // how clients book
  'clients', // a client's details, notes and family
  'client-payments', // a client's payment methods and recurring payments
  'invoices',
  'expenses',
  'shop',
  'settings',
  'accounts', // signing in and up
  'shell', // all routes; only main.ts uses it
];
