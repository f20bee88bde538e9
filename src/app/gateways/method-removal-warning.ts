/** What ends when a client's last payment method is removed, or when the business disconnects its provider. */
export const METHOD_REMOVAL_WARNING =
  'All client Recurring payments will be cancelled. Packages and memberships will then need another payment method.';
