/**
 * The areas of the service in order. Each can only use code and types from those before it, which lint checks. Put code
 * that two areas share into one that comes before both.
 */
export const SERVICE_AREAS = [
  'core', // shared by all: records, rights, lists, files
  'series', // what repeats: events, plans, available times, expenses
  'settings', // the settings of the business
  'accounts', // signing in and up
  'messaging',
  'forms',
  'finances', // payments, charges and stored payment methods
  'catalogue', // products, packages, memberships and event templates for sale
  'packages', // packages and memberships that clients hold
  'client-payments', // recurring payments
  'events', // sessions and classes: their records and series, who can see them, and messages about them
  'availability', // when trainers can be booked
  'booking-payments', // what bookings cost, who pays, and refunds
  'bookings', // adding and removing bookings, what clients book themselves, and waiting lists
  'calendar', // the lists of events that people see
  'event-editor', // what trainers change
  'reconciling', // attendance at events, and charges for them
  'refunds', // of payments, and ending what they paid for
  'invoices',
  'expenses',
  'workouts',
  'nutrition',
  'assessments',
  'shop', // purchases by clients
  'gateways', // payment providers
  'people', // trainers, and photos of trainers and clients
  'clients',
  'demo', // the demo businesses
];
