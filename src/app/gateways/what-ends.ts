/** Warning before a client's last payment method is removed, or before the business disconnects its provider. */
export const WHAT_ENDS =
  'Recurring payments, packages and memberships will then need another payment method.';
