/**
 * Holds codes for client settings and booking options, and a refresh period equal to
 * `AppConstants.TIME_REFRESH_5MINS`, but written out separately.
 */
export class ClientSettingsConstants {
  static readonly CLIENT_SETTINGS_CODE = 'client_check_settings';
  static readonly CLIENT_SETTINGS_REFRESH = 300000;

  static readonly BOOKING_OPTIONAL_PAYMENT = 'optional_payment';
  /**
   * This text is also the beginning of the next one, so compare whole texts, not prefixes.
   */
  static readonly BOOKING_FORCE_PAYMENT = 'force_payments';
  static readonly BOOKING_FORCE_PAYMENT_OR_INCREDIT = 'force_payments_or_incredit';
  static readonly BOOKING_FORCE_CREDITS = 'force_credits';
  static readonly BOOKING_FORCE_CREDITS_FREE = 'force_credits_free_before_start';
  static readonly BOOKING_IMMEDIATELY = 'immediately';
  static readonly BOOKING_PACKACE_MEMBERSHIP = 'package_membership';
  static readonly BOOKING_NO_PAYMENT_FREE = 'no_payment_free';
}
