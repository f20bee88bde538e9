import { addDays, set, subDays, subHours } from 'date-fns';
import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import { notificationsOf } from '../settings/notifications.ts';

export const REMINDERS = [
  'email_client_reminder_before_hours',
  'sms_client_reminder_before_hours',
  'email_upcoming_payment_client_reminder_before_hours',
  'sms_upcoming_payment_client_reminder_before_hours',
] as const;

/** Hours as text, "" for never, or 0 for the default of the business. */
export type ClientReminders = Readonly<Record<(typeof REMINDERS)[number], string | 0>> & {
  readonly client_id: string;
};

export const remindersIn = (context: Context): Collection<ClientReminders> =>
  context.collection('client_reminders');

type Channel = 'email' | 'sms';

/** Returns when to remind a client of a booking or payment at `start`, or null for never. */
export type ReminderTime = (clientId: string, channel: Channel, start: Date) => Date | null;

/** Uses the client's own interval if there is one, or else the default of the business. */
export function reminderTimes(context: Context, about: 'booking' | 'payment'): ReminderTime {
  const settings = notificationsOf(context);
  const ownReminders = new Map(
    remindersIn(context)
      .all()
      .map((reminders) => [reminders.client_id, reminders]),
  );
  const middle = about === 'payment' ? 'upcoming_payment_' : '';
  return (clientId, channel, start) => {
    const ownHours = ownReminders.get(clientId)?.[`${channel}_${middle}client_reminder_before_hours`];
    if (ownHours === '') return null;
    const hours = Number(ownHours) || Number(settings[`${channel}_${middle}reminder_before_event_hours`]);
    const prior = Number(settings[`${channel}_${middle}reminder_prior_hours`]);
    if (!hours && !prior) return null;
    const time = hours ? subHours(start, hours) : at(subDays(start, Math.trunc(prior / 24)), prior % 24);
    return channel === 'sms' ? withinHours(time, settings) : time;
  };
}

const at = (day: Date, hours: number, minutes = 0) =>
  set(day, { hours, minutes, seconds: 0, milliseconds: 0 });

type Settings = Readonly<Record<string, unknown>>;

/** The hours of a day in which the business allows text messages. */
const hoursOn = (day: Date, settings: Settings) =>
  ['sms_time_restrict_from', 'sms_time_restrict_to'].map((name) => {
    const [hours = 0, minutes = 0] = String(settings[name]).split(':').map(Number);
    return at(day, hours, minutes);
  }) as [Date, Date];

/** Reminders due at night are sent the evening before. */
function withinHours(time: Date, settings: Settings): Date {
  const [from, to] = hoursOn(time, settings);
  if (time < from) return subDays(to, 1);
  return time > to ? to : time;
}

/** When to send a text message that is ready now. At night, it waits until the morning. */
export function nextSmsTime(context: Context): Date {
  const { now } = context;
  const [from, to] = hoursOn(now, notificationsOf(context));
  if (now < from) return from;
  return now > to ? addDays(from, 1) : now;
}
