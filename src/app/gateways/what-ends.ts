/** Said before the business removes the last of what a client has stored, or leaves the provider that has it. */
export const WHAT_ENDS =
  'Recurring payments, packages and memberships will then need another payment method.';
