import { addDays, addMinutes, set, startOfDay, subDays } from 'date-fns';
import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import { notificationsOf } from '../settings/notifications.ts';
import { recipientFor } from './reader.ts';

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

type About = 'booking' | 'payment';

/** Everything that the business and its clients have chosen about reminders. */
interface Choices {
  readonly settings: Settings;
  readonly own: readonly ClientReminders[];
}

const choicesIn = (context: Context): Choices => ({
  settings: notificationsOf(context),
  own: remindersIn(context).all(),
});

/** Returns when to remind a client of a booking or payment at `start`, or null for never. */
type ReminderTime = (clientId: string, channel: Channel, start: Date) => Date | null;

/**
 * Uses the client's own interval if there is one, then that of the family member who gets their messages, or else the
 * default of the business.
 */
function reminderTimes(
  context: Context,
  about: About,
  { settings, own }: Choices = choicesIn(context),
): ReminderTime {
  const ownReminders = new Map(own.map((reminders) => [reminders.client_id, reminders]));
  const middle = about === 'payment' ? 'upcoming_payment_' : '';
  const hoursOf = (channel: Channel, id?: string) =>
    ownReminders.get(id ?? '')?.[`${channel}_${middle}client_reminder_before_hours`] ?? 0;
  return (clientId, channel, start) => {
    const client = context.clients.find(clientId);
    const recipient = client && recipientFor(context, client, channel === 'sms' ? 'phone1' : 'email');
    const ownHours = [clientId, recipient?.id].map((id) => hoursOf(channel, id)).find((one) => one !== 0);
    if (ownHours === '') return null;
    const hours = Number(ownHours) || Number(settings[`${channel}_${middle}reminder_before_event_hours`]);
    const prior = Number(settings[`${channel}_${middle}reminder_prior_hours`]);
    if (!hours && !prior) return null;
    // Not `subHours`, which is an hour off if the clocks of this machine change in between.
    const time = hours
      ? set(start, { hours: start.getHours() - hours })
      : at(subDays(start, Math.trunc(prior / 24)), prior % 24);
    return channel === 'sms' ? withinHours(time, start, settings) : time;
  };
}

/**
 * Returns a test for the reminders to send now: those due since the last run, and those that a change of the settings
 * has made due earlier than that.
 */
export function dueReminders(context: Context, about: About, since: Date) {
  const { now } = context;
  const choices = choicesIn(context);
  const kind = `${about}_reminder_choices`;
  const previous = context.setting(kind, choices);
  const isFirst = context.collection(kind).size === 0;
  if (isFirst || JSON.stringify(previous) !== JSON.stringify(choices)) context.saveSetting(kind, choices);
  const timeFor = reminderTimes(context, about);
  const previousTimeFor = reminderTimes(context, about, previous);
  return (...reminder: Parameters<ReminderTime>): boolean => {
    const time = timeFor(...reminder);
    if (!time || time > now) return false;
    const previousTime = previousTimeFor(...reminder);
    return !previousTime || previousTime > since;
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

/** Reminders due at night are sent the evening before, or in the morning if that's before the day of the event. */
function withinHours(time: Date, start: Date, settings: Settings): Date {
  const [from, to] = hoursOn(time, settings);
  if (time < from) return from < startOfDay(start) ? from : subDays(to, 1);
  return time > to ? to : time;
}

/** Reminders can be due in the last minute of these hours, and are sent a little later. */
const TOLERANCE = 5;

/** When to send a text message that is ready now. At night, it waits until the morning. */
export function nextSmsTime(context: Context, isReminder: boolean): Date {
  const { now } = context;
  const [from, to] = hoursOn(now, notificationsOf(context));
  if (now < from) return from;
  return now > addMinutes(to, isReminder ? TOLERANCE : 0) ? addDays(from, 1) : now;
}
