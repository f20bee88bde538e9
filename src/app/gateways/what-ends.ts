/** Said before the business removes the last of what a client has stored, or leaves the provider that has it. */
export const WHAT_ENDS =
  'Unless another payment method is stored, nothing more is taken for recurring payments, memberships and packages.' +
  ' Memberships go on.';
