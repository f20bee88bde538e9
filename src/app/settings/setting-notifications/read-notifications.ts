/*
 * Turns the stored notification settings into the model that the form edits, and answers questions
 * the page has when saving. readNotifications collects switches, recipients, counts and expiry
 * days by the names in the imported lists, then lays the reminder modes and the hours for text
 * messages over them. Counts, expiry days and hours without a usable stored value are left out, so
 * that the model's defaults show. The exported helpers at the end work on the finished model, not
 * on the stored record.
 */
import { NotificationSettingsModel as Settings } from '@core/people/notification-settings.model';
import { isTrue } from '@core/records/numbers';
import { isEqual } from '@core/records/objects';
import { COUNTS, SWITCHES, TO_TRAINERS, WITH_EXPIRY } from './notice-names';

/** These are saved by a separate request. */
const SMS_NOTICES = [
  'sms_packages_out_to_client',
  'sms_packages_out_to_client_value',
  'sms_packages_out_to_client_expiry_date_checkbox',
  'sms_packages_out_to_client_expiry_date',
  'sms_packages_finished_to_client',
  'sms_memberships_out_to_client',
  'sms_memberships_out_to_client_value',
  'sms_memberships_finished_to_client',
] as const satisfies readonly (keyof Settings)[];

type Stored = Readonly<Record<string, unknown>>;

/**
 * The text '0' needs its own check because it is truthy, unlike 0, '', null and undefined.
 */
const isSet = (value: unknown): boolean => Boolean(value) && value !== '0';

/** Converts the stored settings for the form. Without a list of recipients, the owner is notified. */
export function readNotifications(stored: Stored, owner: string): Settings {
  const record: Record<string, unknown> = {};
  // One stored value holds both the switch and the recipients: 1 is on for the owner, '["4",-1]'
  // is on for these two, and '' is off with the owner preselected.
  for (const name of TO_TRAINERS) {
    record[name] = isSet(stored[name]);
    // Only undefined is replaced, so a stored empty list stays empty, which the trainer selection
    // treats as everyone.
    record[`${name}_trainer_ids`] = recipientsOf(stored[name]) ?? [owner];
  }
  for (const name of SWITCHES) record[name] = isTrue(stored[name]);
  // A count that is not set gets no key at all, which leaves the model's default in place.
  for (const name of COUNTS) if (isSet(stored[name])) record[name] = stored[name];
  for (const name of WITH_EXPIRY) {
    const days = stored[`${name}_expiry_date`];
    record[`${name}_expiry_date_checkbox`] = isSet(days);
    if (isSet(days)) record[`${name}_expiry_date`] = String(days);
  }
  const { sms_sender_id } = stored;
  // Later spreads win over earlier ones. An empty sender ID is replaced by the default too, not
  // just a missing one.
  return new Settings({
    ...record,
    ...remindersOf(stored, 'email'),
    ...remindersOf(stored, 'sms'),
    ...smsHoursOf(stored),
    sms_sender_id: sms_sender_id || Settings.DEFAULT_SMS_SENDER_ID,
  });
}

function recipientsOf(value: unknown): readonly string[] | undefined {
  // A plain "on" value carries no list, so the caller has to supply the recipient.
  if (!isSet(value) || isTrue(value)) return undefined;
  try {
    const ids: unknown = JSON.parse(String(value));
    // JSON such as '5' parses but is no list, and counts as none. IDs become strings because the
    // form compares them with string IDs such as '-1'.
    return Array.isArray(ids) ? ids.map(String) : undefined;
  } catch {
    return undefined;
  }
}

function remindersOf(stored: Stored, channel: 'email' | 'sms'): object {
  const hours = stored[`${channel}_reminder_before_event_hours`];
  const booking = priorOf(stored, `${channel}_reminder`);
  const payment = priorOf(stored, `${channel}_upcoming_payment_reminder`);
  const modeOf = (prior: object | null) => (prior ? Settings.REMINDER_PRIOR_HOURS : Settings.REMINDER_NEVER);
  // A time before the event takes precedence over prior hours, whose days and hours are then left
  // out. Payments know only prior hours or never.
  return {
    [`${channel}_allow_radio`]: isSet(hours) ? Settings.REMINDER_BEFORE_EVENT_HOURS : modeOf(booking),
    [`${channel}_upcoming_payment_allow_radio`]: modeOf(payment),
    ...(isSet(hours) ? { [`${channel}_reminder_before_event_hours`]: String(hours) } : booking),
    ...payment,
  };
}

/** The service stores days and hours as one number of hours. */
function priorOf(stored: Stored, reminder: string): object | null {
  // 33 becomes 1 day and 9 hours, as 33 = 24 + 9. Zero, a missing value and text that is no number
  // all give null, which means no reminder.
  const hours = Number(stored[`${reminder}_prior_hours`] ?? 0);
  if (!hours) return null;
  return {
    [`${reminder}_prior_hours_d`]: String(Math.trunc(hours / 24)),
    [`${reminder}_prior_hours_h`]: String(hours % 24),
  };
}

function smsHoursOf({ sms_time_restrict_from: from, sms_time_restrict_to: to }: Stored): object {
  const isDefault =
    from === Settings.DEFAULT_SMS_TIME_RESTRICT_FROM && to === Settings.DEFAULT_SMS_TIME_RESTRICT_TO;
  const isTime = (value: unknown) => /^\d\d:\d\d:\d\d$/.test(String(value));
  // Unless both times have the form 00:00:00, neither is passed on, so one broken value cannot be
  // paired with a stored one.
  return isDefault || !isTime(from) || !isTime(to)
    ? { restrict_radio: Settings.RESTRICT_RADIO_DEFAULT }
    : {
        restrict_radio: Settings.RESTRICT_RADIO_TIME,
        sms_time_restrict_from: from,
        sms_time_restrict_to: to,
      };
}

/**
 * Picks the fields for the separate request, and also serves as the basis for comparing two
 * states.
 */
export const smsNotices = (settings: Settings): Partial<Settings> =>
  Object.fromEntries(SMS_NOTICES.map((name) => [name, settings[name]]));

export const hasOtherSmsNotices = (settings: Settings, before: Settings): boolean =>
  !isEqual(smsNotices(settings), smsNotices(before));

/** Whether the hours for text messages end before they start. */
export const areHoursInvalid = (settings: Settings): boolean =>
  settings.restrict_radio === Settings.RESTRICT_RADIO_TIME &&
  settings.sms_time_restrict_from > settings.sms_time_restrict_to;
