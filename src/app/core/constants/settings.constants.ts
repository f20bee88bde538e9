/**
 * Lists the request codes for general settings, personal details and the client area, and the keys
 * of the places where terms are shown. The classes don't depend on one another, and nothing in
 * them is computed.
 */
export class SettingsConstants {
  static readonly CODE = 'settings';
  /** The same settings, for clients. */
  static readonly CLIENT_CODE = 'client_pt_settings';
  static readonly PUSH_SETTINGS_REQUEST = 'push_settings';
  static readonly CLIENT_PUSH_SETTINGS_REQUEST = 'client_push_settings';
  static readonly GET_CLIENT_QUESTIONS_REQUEST = 'client_questions';
  static readonly SAVE_SMS_SENDER_ID = 'sms_sender';
  static readonly CONTACT_INFO_REQUEST = 'contact_info';
}

/**
 * Reading and saving have separate codes, which differ in their ending: 'get' and 'set'.
 */
export class PersonalInfoConstants {
  static readonly GET_ENDPOINT = 'personal_info_get';
  static readonly SAVE_ENDPOINT = 'personal_info_set';
}

export class ClientAreaSettingsConstants {
  static readonly CODE = 'client_area_settings';
  static readonly WEBSITE_REQUEST = 'my_website_settings';
  static readonly SIGNUP_FIELDS_REQUEST = 'custom_sign_up_fields';
  static readonly CLIENT_FORM_REQUEST = 'pt_questions';
  static readonly SORT_STORE_TYPES = 'store_types_order';
  /**
   * Ascending, but with uneven gaps: 20 is followed by 30, 45 and 60, so the next choice can't be
   * found by adding a fixed step.
   */
  static readonly TIMESLOTS_INCREMENT: readonly number[] = [5, 10, 15, 20, 30, 45, 60];
}

/** Where a business can ask clients to accept its terms and conditions. */
export class TcDisplayPlace {
  static readonly CLIENT_SIGNUP = 'tc_display_on_client_signup';
  static readonly PURCHASING_PACKAGE = 'tc_display_purchasing_package';
  static readonly PURCHASING_MEMBERSHIP = 'tc_display_purchasing_membership';
  static readonly PURCHASING_PRODUCT = 'tc_display_purchasing_product';
}
