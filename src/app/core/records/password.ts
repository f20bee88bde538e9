const SHORTEST = 8;
const LONGEST = 32;

/** Whether the service accepts the length of this new password. */
export function isPasswordLength(password: unknown): password is string {
  return typeof password === 'string' && password.length >= SHORTEST && password.length <= LONGEST;
}
