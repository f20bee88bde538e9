/** What ends when a client's last payment method is removed. */
export const METHOD_REMOVAL_WARNING =
  'All client Recurring payments will be cancelled. Packages and memberships will then need another payment method.';

/** What ends when the business disconnects a provider. Clients may have a payment method at another one. */
export const DISCONNECT_WARNING =
  'Recurring payments will be cancelled for all clients without another payment method. Their packages and memberships will then need one.';
