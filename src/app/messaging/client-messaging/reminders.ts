const EMAIL = {
  defaultLabel: 'Use the default email reminder setting of',
  ownLabel: 'Use a different email interval for this client',
};
const SMS = {
  defaultLabel: 'Use the default SMS Text reminder setting of',
  ownLabel: 'Use a different SMS Text interval for this client',
};
const BOOKING = 'Before session/class starts';
const PAYMENT = 'Before the payment';

/** Reminders in display order. `text` is the field that describes the default of the business. */
export const REMINDERS = [
  {
    key: 'email_client_reminder_before_hours',
    title: 'Upcoming booking email reminder',
    before: BOOKING,
    text: 'email_default_settings_text',
    ...EMAIL,
  },
  {
    key: 'email_upcoming_payment_client_reminder_before_hours',
    title: 'Upcoming payment email reminder',
    before: PAYMENT,
    text: 'email_upcoming_payment_client_reminder_before_hours',
    ...EMAIL,
  },
  {
    key: 'sms_client_reminder_before_hours',
    title: 'Upcoming booking SMS reminder',
    before: BOOKING,
    text: 'sms_default_settings_text',
    ...SMS,
  },
  {
    key: 'sms_upcoming_payment_client_reminder_before_hours',
    title: 'Upcoming payment SMS reminder',
    before: PAYMENT,
    text: 'sms_upcoming_payment_client_reminder_before_hours',
    ...SMS,
  },
] as const;

export type ReminderKey = (typeof REMINDERS)[number]['key'];

/** Hours as text, "" for never, or 0 for the default of the business. */
export type ReminderHours = Readonly<Record<ReminderKey, string | 0>>;

/** One of a client's reminders. `hours` only counts if `isOwn` is set; otherwise the default of the business does. */
export interface OwnReminder {
  readonly isOwn: boolean;
  readonly hours: string;
}
export type OwnReminders = Readonly<Record<ReminderKey, OwnReminder>>;

const map = <T>(toValue: (key: ReminderKey) => T) =>
  Object.fromEntries(REMINDERS.map(({ key }) => [key, toValue(key)])) as Readonly<Record<ReminderKey, T>>;

export const readReminders = (stored: Readonly<Record<string, unknown>>): OwnReminders =>
  map((key) => {
    const hours = Number(stored[key]) ? String(stored[key]) : '';
    return { isOwn: hours !== '' || stored[key] === '', hours };
  });

export const toHours = (reminders: OwnReminders): ReminderHours =>
  map((key) => (reminders[key].isOwn ? reminders[key].hours : 0));
