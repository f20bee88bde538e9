const SHORTEST = 8;
const LONGEST = 32;

/** Whether a new password has a length that the service takes. */
export function isPasswordLength(password: unknown): password is string {
  return typeof password === 'string' && password.length >= SHORTEST && password.length <= LONGEST;
}
