export const PASSWORD_MIN_LENGTH = 8;
const PASSWORD_MAX_LENGTH = 32;

/** Whether the service accepts the length of this new password. */
export function isPasswordLength(password: unknown): password is string {
  return (
    typeof password === 'string' &&
    password.length >= PASSWORD_MIN_LENGTH &&
    password.length <= PASSWORD_MAX_LENGTH
  );
}
