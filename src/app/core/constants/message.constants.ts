/**
 * Holds the shared texts and toast values for messages to the user. The generic message stands
 * before the class because CLIENT_ERROR_MESSAGE reads it when the class is evaluated, and a const
 * can't be read before its declaration.
 */
export const GENERIC_ERROR_MESSAGE = 'An error occurred. Please try again!';

export class MessageConstants {
  static readonly GLOBAL_ID = 'korvanta-global-toast';
  static readonly INFO_COLOR = 'info';
  static readonly DANGER_COLOR = 'danger';

  static readonly ALL_FIELDS_REQUIRED_MESSAGE = 'Please enter all required fields';
  static readonly INVALID_EMAIL_MESSAGE = 'Email is invalid';
  static readonly PASSWORD_LENGTH_MESSAGE = 'Password must be between 8 and 32 characters';
  static readonly CLIENT_ERROR_MESSAGE = GENERIC_ERROR_MESSAGE;
  static readonly SERVER_ERROR_MESSAGE = 'Unable to reach the server. Please try again later.';

  static readonly OK_BTN = 'OK';
  static readonly CANCEL_BTN = 'Cancel';
}
