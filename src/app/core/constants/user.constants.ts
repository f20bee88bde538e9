/**
 * Holds the request codes for signing in, signing up and profiles, the lifetimes of several lists,
 * and defaults for countries and pictures. A list with a lifetime has two constants, its code and
 * its period in milliseconds, which belong together. The periods are worked out from MINUTE while
 * the class is evaluated, so it has to be declared first.
 */
const MINUTE = 60_000;

export class UserConstants {
  /**
   * Login and logout are paths with a slash at both ends, unlike the bare codes below.
   */
  static readonly LOGIN_REQUEST = '/login/';
  static readonly LOGOUT_REQUEST = '/logout/';
  /** Also the key under which the phone stores the list. */
  static readonly REMEMBER_USERS_REQUEST = 'remembered_users';
  /**
   * SESSIONLESS_CODES repeats this string, as it does those for branding, sign-up and countries.
   * Change both places together, or the request no longer matches that list.
   */
  static readonly REMEMBERME_RESTORE_REQUEST = 'rememberme_restore';
  static readonly REMEMBERME_CLEAR_REQUEST = 'rememberme_clear';
  static readonly GET_INTERCOM_HASH_REQUEST = 'intercom_hash';
  static readonly BRANDING_REQUEST = 'load_branding_data';
  static readonly SSO_REQUEST = 'sso_setup_client_login';
  static readonly SIGNUP_CLIENT_DETAILS_REQUEST = 'signup_client_details';
  static readonly SIGNUP_CLIENT_DATA_REQUEST = 'signup_client_data';
  static readonly SIGNUP_CLIENT_REQUEST = 'signup_client';

  static readonly CLIENT_MODULE = 'client';
  static readonly DEFAULT_BRAND_NAME = 'korvanta';
  static readonly HALVORSUND_BRAND_NAME = 'halvorsund';

  static readonly USER_LOGINED_CODE = 'user_logined';
  /**
   * 5 times 60,000 gives 300,000 ms; the lists of countries and states get 60 times 60,000, or
   * 3,600,000 ms.
   */
  static readonly USER_LOGINED_REFRESH = 5 * MINUTE;
  static readonly COUNTRY_CODE = 'countries';
  static readonly COUNTRY_TIME_REFRESH = 60 * MINUTE;
  static readonly STATE_CODE = 'states';
  static readonly STATE_TIME_REFRESH = 60 * MINUTE;
  static readonly SIGNUP_CURRENCY_CODE = 'signup_currencies';
  static readonly SIGNUP_CURRENCY_TIME_REFRESH = 60 * MINUTE;
  static readonly GET_COUNTRY_IP_CODE = 'country_by_ip';
  static readonly GET_COUNTRY_IP_CODE_TIME_REFRESH = 60 * MINUTE;
  static readonly SMS_BALANCES_CODE = 'sms_balances';
  static readonly SMS_BALANCES_REFRESH = 5 * MINUTE;

  static readonly GET_USER_PROFILE_REQUEST = 'user_profile';
  static readonly GET_CLIENT_PROFILE_REQUEST = 'client_profile';
  static readonly UPDATE_USER_PROFILE_REQUEST = 'update_user_profile';
  static readonly UPDATE_CLIENT_ACCOUNT_SETTINGS_REQUEST = 'client_account_settings';
  static readonly UPDATE_CLIENT_PERSONAL_SETTINGS_REQUEST = 'client_personal_settings';
  static readonly REGISTER_REQUEST = 'register_business';
  static readonly RESET_PASSWORD_REQUEST = 'reset_password';
  static readonly GET_CLIENT_AREA_REQUEST = 'check_client_area';
  static readonly GET_CLIENT_FORCE_QUESTIONS_FILLING = 'client_force_questions_filling';
  static readonly GET_UNREAD_MESSAGING_REQUEST = 'unread_messages';
  static readonly SET_CLIENT_AVATAR_REQUEST = 'client_photo';
  static readonly SET_TRAINER_AVATAR_REQUEST = 'trainer_photo';

  /** The ids of countries are their ISO 3166-1 numbers. */
  static readonly AUSTRALIA_CODE = '36';
  /**
   * ISO writes three digits, 036 for Australia, but the constant above is '36', so a padded code
   * doesn't match. These are strings: a strict comparison with the number 840 is false.
   */
  static readonly USA_CODE = '840';
  static readonly AUSTRALIA_PHONE_CODE = '61';
  /**
   * Without the plus sign. Canada shares the 1, so it doesn't identify the USA.
   */
  static readonly USA_PHONE_CODE = '1';
  static readonly USA_ISO_CODE = 'us';

  static readonly DEFAULT_AVATAR = 'assets/img/avatar.svg';
  static readonly DEFAULT_ALL_USERS_AVATAR = 'assets/img/all-users.svg';
  static readonly DEFAULT_IMAGE = 'assets/img/image.svg';
}
