/**
 * Defines how long cached data stays fresh, and the keys under which the app keeps values on the
 * device. The periods are in milliseconds and built from two units, so five minutes are 5 * 60 *
 * 1000 = 300000. One period is a text instead of a number, and `RefreshPeriod` covers both.
 */
const SECOND = 1000;
const MINUTE = 60 * SECOND;

export class AppConstants {
  /** The cached data is valid until its timestamp is reset. */
  static readonly INFINITY_TIME_REFRESH = 'infinity_time_refresh';
  static readonly TIME_REFRESH_60MINS = 60 * MINUTE;
  static readonly TIME_REFRESH_30MINS = 30 * MINUTE;
  static readonly TIME_REFRESH_15MINS = 15 * MINUTE;
  static readonly TIME_REFRESH_10MINS = 10 * MINUTE;
  static readonly TIME_REFRESH_5MINS = 5 * MINUTE;
  static readonly TIME_REFRESH_3MINS = 3 * MINUTE;
  static readonly TIME_REFRESH_1MINS = 1 * MINUTE;
  static readonly TIME_REFRESH_15SECONDS = 15 * SECOND;

  /**
   * The text, not the constant's name, identifies a kept value. If a text changes, what was kept
   * under the old one is no longer found, and two equal texts would share one value.
   */
  static readonly TOKEN_KEY = 'korvanta_token';
  /** Set while the user switches between their accounts. */
  static readonly SWITCHING_KEY = 'korvanta_switching';
  /** The account used to sign in, stored when the user switches to another one of their family. */
  static readonly SIGN_IN_ACCOUNT_KEY = 'korvanta_sign_in_account';
  static readonly MODULE_KEY = 'korvanta_module';
  static readonly USER_LOGINED_KEY = 'korvanta_user_logined';
  static readonly DEVICE_UNIQUE_ID = 'korvanta_device_unique_id';
  static readonly DEVICE_INFO = 'korvanta_device_info';
  static readonly BRAND_KEY = 'korvanta_brand';
  static readonly DRAFTS_KEY = 'korvanta_drafts';
  static readonly USER_INTERCOM_KEY = 'korvanta_user_intercom';
  static readonly INTERCOM_HASH_SAVED_KEY = 'korvanta_intercom_hash_saved';
  static readonly TRAINER_FILTER_UPCOMING_KEY = 'korvanta_trainer_filter_upcoming';
  static readonly TRAINER_FILTER_PAST_KEY = 'korvanta_trainer_filter_past';
  static readonly TRAINER_FILTER_CALENDAR_KEY = 'korvanta_trainer_filter_calendar';
  /**
   * Name and text are spelled differently here and in the `CALENDER` keys, so search for both.
   */
  static readonly CLIENT_FILTER_CLASSESS_KEY = 'korvanta_client_filter_classes';
  static readonly CLIENT_CLASSESS_TAB_KEY = 'korvanta_client_classes_tab';
  /** The number of the database that the app currently uses on this phone. */
  static readonly DATABASE_KEY = 'korvanta_database';
  static readonly CLIENT_FORCE_QUESTIONS_FILLED_KEY = 'korvanta_client_force_questions_filled';
  static readonly CALENDAR_SUNDAY_FIRST_KEY = 'korvanta_calendar_sunday_first';
  static readonly CALENDER_REMEMBER_OTHERS_FILTER_KEY = 'korvanta_calendar_remember_others_filter';
  static readonly CALENDER_CATEGORY_FILTER_KEY = 'korvanta_calendar_category_filter_ids';
  static readonly CALENDER_LOCATION_FILTER_KEY = 'korvanta_calendar_location_filter_ids';
  static readonly CALENDER_CLIENT_FILTER_KEY = 'korvanta_calendar_client_filter_ids';
  /**
   * These three texts also end in `_ids`, like those of the three keys above. Only the `_name`
   * part keeps them apart.
   */
  static readonly CALENDER_CATEGORY_NAME_FILTER_KEY = 'korvanta_calendar_category_name_filter_ids';
  static readonly CALENDER_LOCATION_NAME_FILTER_KEY = 'korvanta_calendar_location_name_filter_ids';
  static readonly CALENDER_CLIENT_NAME_FILTER_KEY = 'korvanta_calendar_client_name_filter_ids';
}

/**
 * `typeof` gives the exact text as a type, so other strings are rejected. Rule that text out
 * before calculating with a period.
 */
export type RefreshPeriod = number | typeof AppConstants.INFINITY_TIME_REFRESH;
