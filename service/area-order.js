/**
 * The areas of this service in their order: each uses only those before it, types included. Lint refuses the rest. What two
 * areas share belongs into one that stands before both.
 */
export const SERVICE_AREAS = [
  'core', // what all stand on: records, rights, lists, files
  'settings', // what the business has set
  'accounts', // signing in and up
  'messaging',
  'forms',
  'finances', // payments and charges, and what clients have stored to pay with
  'catalogue', // what is sold: products, packages, memberships, templates of events
  'packages', // packages and memberships that clients hold
  'client-payments', // what is taken from clients again and again
  'events',
  'reconciling', // who came to an event, and what is charged for it
  'invoices',
  'expenses',
  'workouts',
  'nutrition',
  'assessments',
  'shop', // what clients buy by themselves
  'gateways', // payment providers
  'people', // trainers, and everybody's photos
  'clients',
  'demo', // the businesses to try the app with
];
