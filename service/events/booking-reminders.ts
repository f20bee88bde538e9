/*
 * Picks out the upcoming events that aren't cancelled and sends what fell due between `since` and
 * now: first email and text message reminders through notify, then push notifications through the
 * outbox. A push depends on whose phone gets it, as the settings of that person decide both
 * whether and when it is sent. For pushes nothing is recorded as sent, so the span that the caller
 * passes is all that prevents repeats.
 */
import { subMinutes } from 'date-fns';
import { mail } from '../accounts/outbox.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf, whenOf } from '../core/dates.ts';
import { fullName, trainerName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { dueReminders } from '../messaging/reminder-times.ts';
import { pushSettings } from '../settings/settings.ts';
import { wordOf, titleOf, events } from './event-record.ts';
import type { Event } from './event-record.ts';
import { notify, locationText } from './notify.ts';

/** Reminds clients of upcoming bookings, and sends push notifications to clients and trainers. */
function remind(context: Context, since: Date): void {
  const now = context.now;
  const isDue = dueReminders(context, 'booking', since);
  for (const event of events(context).where(({ cancelled, date }) => !cancelled && date > timeOf(now))) {
    const start = dateOf(event.date);
    const clients = event.bookings.map(({ client_id }) => client_id);
    for (const type of ['email', 'sms'] as const) {
      const told = clients.filter((id) => isDue(id, type, start));
      const says = `Your ${wordOf(event)} is coming up`;
      // Longer text messages cost the business more.
      const more = type === 'email' ? locationText(context, [event]) : '';
      if (told.length) notify(context, event, told, { says, more, type, isReminder: true });
    }
    for (const person of [...clients, event.trainer_id]) {
      // An event without a trainer leaves an empty id at the end of this list, which is skipped.
      const time = person && pushTime(context, phoneOf(context, person), start);
      // The span excludes its start and includes its end, so spans that join up send a push once.
      // With a 10:00 start and 30 minutes' notice, 9:30 belongs to the span 9:00 to 9:30, not to
      // 9:30 to 10:00.
      if (time && since < time && time <= now) push(context, event, person);
    }
  }
}

/**
 * Whose phone gets the notification: the master account's for family members who don't sign in themselves.
 */
function phoneOf(context: Context, person: string): string {
  // An id that isn't a client's, such as a trainer's, comes back unchanged.
  const master = context.clients.find(person)?.parent_family_account_id;
  return master && !context.accounts.hasPassword(person) ? master : person;
}

function pushTime(context: Context, person: string, start: Date): Date | null {
  const { allow_push_notify, time_before_event } = pushSettings(context, person);
  return allow_push_notify ? subMinutes(start, Number(time_before_event)) : null;
}

function push(context: Context, event: Stored<Event>, person: string): void {
  const client = context.clients.find(person);
  const reader = context.clients.find(phoneOf(context, person));
  const trainer = context.trainers.find(person);
  // Stays empty for a deactivated trainer or an unknown id, and then nothing is sent.
  const to = reader ? fullName(reader) : trainer && !trainer.is_deactivated && trainerName(trainer);
  // Whoever reads this for a family member has to see whose booking it is, as in "Ada Low: ".
  const member = client && client.id !== reader?.id ? `${fullName(client)}: ` : '';
  const text = `${member}${titleOf(context, event)}, ${whenOf(event)}\n${context.business.business_name}`;
  if (to) mail(context.service, { to, date: timeOf(context.now), subject: 'Push notification', text });
}

export const bookingReminders: Area = { codes: {}, runScheduled: remind };
