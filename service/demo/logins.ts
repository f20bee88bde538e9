/**
 * Holds the sign-in data of the demo as plain constants: one password for all, and a list that
 * pairs each email with what it shows. Nothing here creates the accounts. LATE in client-form.ts
 * repeats the address of the client who still has to fill in the form, so the two must change
 * together.
 */
export const demoPassword = 'korvanta-demo';

/** All logins of the demo. They share one password. */
export const demoLogins: readonly { readonly email: string; readonly shows: string }[] = [
  { email: 'owner@example.com', shows: 'the owner, who can see and do everything' },
  { email: 'manager@example.com', shows: 'a trainer with every permission' },
  { email: 'staff@example.com', shows: 'a trainer limited to the calendar and the clients assigned to them' },
  { email: 'client@example.com', shows: 'a client' },
  { email: 'aaliyah.brooks@example.com', shows: 'a client who still has to fill in the client form' },
  { email: 'family@example.com', shows: 'a family that shares one email address: asks who is signing in' },
  { email: 'chain@example.com', shows: 'an owner of two businesses: asks which one, and can switch later' },
  { email: 'freelance@example.com', shows: 'a trainer who works for two businesses: asks which one' },
  { email: 'linked@example.com', shows: 'a client of two businesses: asks which one' },
  { email: 'everyone@example.com', shows: 'an owner, trainer and client in one: asks which to sign in as' },
];
