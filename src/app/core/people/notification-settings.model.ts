/*
 * Holds the notification settings, and fills in a default for each choice, list of recipients and
 * text message hour that the given data lacks. The field names are put together from unions of
 * names, and an interface with the class's name adds them to its type. At runtime the constructor
 * sets them from a record, after it has laid the data over the defaults and converted the two
 * times. The static members hold the modes to compare with and the options to select from.
 */
import { TIME_PATTERN, format } from '@core/records/days';
import { readRecord } from '@core/records/read-record';
import { counted } from '@core/records/texts';

/**
 * Both parts are text, so that `value` can be compared directly with a saved choice.
 */
export interface TimeOption {
  readonly value: string;
  readonly viewValue: string;
}

/** Notifications for trainers. Each has a switch, and a list with the ids of the recipients. */
type TrainerNotice =
  | 'email_when_buying_from_store'
  | 'email_packages_out'
  | 'email_packages_finished'
  | 'email_memberships_out'
  | 'email_memberships_finished'
  | 'email_book_cancel_pts_notify'
  | 'email_only_cancel_pts_notify'
  | 'email_book_cancel_session_pts_notify'
  | 'email_only_cancel_session_pts_notify'
  | 'email_pts_waiting_list_notify'
  | 'email_only_cancel_pts_waiting_list_notify'
  | 'email_pts_notification_client_inactive'
  | 'email_pts_notification_failed_reccurring_payment'
  | 'email_pts_notification_failed_auto_renewed_payment';

/**
 * Switches have no default: one that isn't in the data is undefined, and readers have to take that
 * as off.
 */
type Switch =
  | TrainerNotice
  | 'email_packages_out_expiry_date_checkbox'
  | 'email_packages_out_to_client'
  | 'email_packages_out_to_client_expiry_date_checkbox'
  | 'email_packages_finished_to_client'
  | 'email_memberships_out_to_client'
  | 'email_memberships_finished_to_client'
  | 'email_book_cancel_client_notify'
  | 'email_book_cancel_session_client_notify'
  | 'email_clients_waiting_list_notify'
  | 'email_clients_move_from_waiting_list'
  | 'email_include_clients_email'
  | 'email_include_clients_number'
  | 'email_receipt_when_recurring_payment'
  | 'email_client_stripe_failed_charge'
  | 'email_clients_use_owner_name_as_sender'
  | 'email_trainer_when_records_workout'
  | 'sms_notify_waiting_list_come_off'
  | 'sms_packages_out_to_client'
  | 'sms_packages_out_to_client_expiry_date_checkbox'
  | 'sms_packages_finished_to_client'
  | 'sms_memberships_out_to_client'
  | 'sms_memberships_finished_to_client';

/**
 * Numbers that belong to a notification. They may also be text or null, so convert them before
 * calculating.
 */
type Count =
  | 'email_packages_out_value'
  | 'email_packages_out_to_client_value'
  | 'email_memberships_out_value'
  | 'email_memberships_out_to_client_value'
  | 'email_pts_notification_client_inactive_days'
  | 'sms_packages_out_to_client_value'
  | 'sms_memberships_out_to_client_value';

type Channel = 'email' | 'sms';
/**
 * Gives four names: `email_reminder`, `email_upcoming_payment_reminder` and the same two for
 * `sms`. With the endings for days and hours below, they make eight choices.
 */
type Reminder = `${Channel}_reminder` | `${Channel}_upcoming_payment_reminder`;
type Choice =
  | `${Channel}_reminder_before_event_hours`
  | `${Reminder}_prior_hours_d`
  | `${Reminder}_prior_hours_h`
  | 'email_packages_out_expiry_date'
  | 'email_packages_out_to_client_expiry_date'
  | 'sms_packages_out_to_client_expiry_date';

/**
 * Choices and recipients are required here because `DEFAULTS` has a value for each. Switches and
 * counts are optional, as they have none.
 */
type Fields = Readonly<Record<Choice, string>> &
  Readonly<Record<`${TrainerNotice}_trainer_ids`, readonly string[]>> &
  Readonly<Partial<Record<Switch, boolean>>> &
  Readonly<Partial<Record<Count, number | string | null>>>;

/**
 * The check at the end rejects names that aren't settings, but as its type is partial, it accepts
 * a missing one. A new choice or notification for trainers therefore needs an entry here, or its
 * field can be undefined although its type says it can't.
 */
const DEFAULTS = {
  email_reminder_before_event_hours: '1',
  email_reminder_prior_hours_d: '1',
  email_reminder_prior_hours_h: '0',
  email_upcoming_payment_reminder_prior_hours_d: '1',
  email_upcoming_payment_reminder_prior_hours_h: '0',
  sms_reminder_before_event_hours: '1',
  sms_reminder_prior_hours_d: '1',
  sms_reminder_prior_hours_h: '0',
  sms_upcoming_payment_reminder_prior_hours_d: '1',
  sms_upcoming_payment_reminder_prior_hours_h: '0',
  email_packages_out_expiry_date: '1',
  email_packages_out_to_client_expiry_date: '1',
  sms_packages_out_to_client_expiry_date: '1',
  sms_time_restrict_from: '08:00',
  sms_time_restrict_to: '21:00',
  email_when_buying_from_store_trainer_ids: [],
  email_packages_out_trainer_ids: [],
  email_packages_finished_trainer_ids: [],
  email_memberships_out_trainer_ids: [],
  email_memberships_finished_trainer_ids: [],
  email_book_cancel_pts_notify_trainer_ids: [],
  email_only_cancel_pts_notify_trainer_ids: [],
  email_book_cancel_session_pts_notify_trainer_ids: [],
  email_only_cancel_session_pts_notify_trainer_ids: [],
  email_pts_waiting_list_notify_trainer_ids: [],
  email_only_cancel_pts_waiting_list_notify_trainer_ids: [],
  email_pts_notification_client_inactive_trainer_ids: [],
  email_pts_notification_failed_reccurring_payment_trainer_ids: [],
  email_pts_notification_failed_auto_renewed_payment_trainer_ids: [],
} satisfies Partial<
  Fields & { readonly sms_time_restrict_from: string; readonly sms_time_restrict_to: string }
>;

/**
 * The count becomes text for the value, so 3 days is saved as "3".
 */
function toOption(count: number, unit: string): TimeOption {
  return { value: String(count), viewValue: counted(count, unit) };
}

/** The service's times include seconds, which time fields don't support. */
function toTimeField(time: string): string {
  // "09:30:00" becomes "09:30". If the time can't be read with seconds, it is kept as it is, so a
  // model can also be made from times that come from a time field, such as "19:30".
  return format(TIME_PATTERN, time, 'HH:mm:ss') || time;
}

/**
 * The constants in the class repeat these values, so change both together.
 */
type ReminderMode = 'reminder_before_event_hours' | 'reminder_prior_hours' | 'never';

// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging -- the fields come from the lists above
export interface NotificationSettingsModel extends Fields {
  readonly email_allow_radio?: ReminderMode;
  readonly sms_allow_radio?: ReminderMode;
  readonly email_upcoming_payment_allow_radio?: ReminderMode;
  readonly sms_upcoming_payment_allow_radio?: ReminderMode;
  /**
   * With `default`, the request sends the default hours and ignores the two times below.
   */
  readonly restrict_radio?: 'default' | 'time';
  /** As "HH:mm". */
  readonly sms_time_restrict_from: string;
  readonly sms_time_restrict_to: string;
  readonly sms_sender_id?: string | null;
}

/** The notification settings: which messages are sent automatically, to whom and when. */
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export class NotificationSettingsModel {
  static readonly REMINDER_BEFORE_EVENT_HOURS = 'reminder_before_event_hours';
  /** A number of days before, at a fixed hour. */
  static readonly REMINDER_PRIOR_HOURS = 'reminder_prior_hours';
  static readonly REMINDER_NEVER = 'never';

  /**
   * The default hours for text messages in three formats: as stored, for a time field, and for the request.
   */
  static readonly DEFAULT_SMS_TIME_RESTRICT_FROM = '08:00:00';
  static readonly DEFAULT_SMS_TIME_RESTRICT_TO = '21:00:00';
  /**
   * Shared with `DEFAULTS`, so a new model and a field that is reset to this constant show the
   * same hour. The formats above and below are separate texts and must be changed along with it.
   */
  static readonly DEFAULT_SMS_TIME_RESTRICT_FROM_CONTROL = DEFAULTS.sms_time_restrict_from;
  static readonly DEFAULT_SMS_TIME_RESTRICT_TO_CONTROL = DEFAULTS.sms_time_restrict_to;
  static readonly DEFAULT_SMS_TIME_RESTRICT_FROM_REQUEST = '08:00 am';
  static readonly DEFAULT_SMS_TIME_RESTRICT_TO_REQUEST = '09:00 pm';
  static readonly RESTRICT_RADIO_DEFAULT = 'default';
  static readonly RESTRICT_RADIO_TIME = 'time';

  static readonly DEFAULT_SMS_SENDER_ID = 'Reminder';

  static readonly TIME_DAYS: readonly TimeOption[] = [1, 2, 3, 4, 5, 6, 7].map((days) =>
    toOption(days, 'day'),
  );
  /**
   * The 24 hours of a day, from "0" to "23". They are saved as plain numbers but shown in 12-hour
   * format: "0" as "12:00 am" and "13" as "01:00 pm".
   */
  static readonly TIME_HOURS: readonly TimeOption[] = Array.from({ length: 24 }, (_, hour) => ({
    value: String(hour),
    viewValue: format('hh:mm aaa', String(hour), 'H'),
  }));
  /**
   * Longer times are also in hours, so two days before is "48".
   */
  static readonly TIME_BEFORE_EVENT_HOUR: readonly TimeOption[] = [1, 2, 3, 6, 12, 24, 48, 72].map((hours) =>
    toOption(hours, 'hour'),
  );
  static readonly TIME_BEFORE_EVENT_HOUR_NEVER: TimeOption = { value: '', viewValue: 'Never' };

  /**
   * Takes saved settings or only some of them. With `{ email_reminder_prior_hours_d: '3' }`, that
   * field is "3" and `sms_reminder_prior_hours_d` stays "1". Without data, the model has just the
   * defaults.
   */
  constructor(data: object = {}) {
    // The data comes second so that it wins. This goes by key: one that is present with null or
    // undefined replaces the default as well.
    const fields = { ...DEFAULTS, ...data };
    // The times have to follow the spread, or the unconverted ones would overwrite them.
    readRecord(this, {
      ...fields,
      sms_time_restrict_from: toTimeField(fields.sms_time_restrict_from),
      sms_time_restrict_to: toTimeField(fields.sms_time_restrict_to),
    });
  }
}
