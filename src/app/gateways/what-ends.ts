/** Said before the business removes the last of what a client has stored, or leaves the provider that has it. */
export const WHAT_ENDS =
  'Recurring payments end with it, unless another payment method is stored.' +
  ' Memberships go on with all their credits. They, and what is left to pay of packages, are to be paid by hand until' +
  ' their payments are set up again.';
