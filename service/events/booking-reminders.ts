import { subMinutes } from 'date-fns';
import { mail } from '../accounts/outbox.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf } from '../core/dates.ts';
import { fullName, trainerName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { reminderTimes } from '../messaging/reminder-times.ts';
import { pushSettings } from '../settings/settings.ts';
import { events } from './event-record.ts';
import type { Event } from './event-record.ts';
import { notify, whenOf, wordOf } from './notices.ts';
import { titleOf } from './settle.ts';

/** Reminds clients of what they have booked, and the phones of all who are to come. */
function remind(context: Context, since: Date): void {
  const now = context.now;
  const isDue = (time: Date | null) => time !== null && since < time && time <= now;
  const timeFor = reminderTimes(context, 'booking');
  for (const event of events(context).where(({ cancelled, date }) => !cancelled && date > timeOf(now))) {
    const start = dateOf(event.date);
    const clients = event.bookings.map(({ client_id }) => client_id);
    for (const type of ['email', 'sms'] as const) {
      const told = clients.filter((id) => isDue(timeFor(id, type, start)));
      if (told.length)
        notify(context, event, told, { says: `Your ${wordOf(event)} is coming up`, type, isTimed: true });
    }
    for (const person of [...clients, event.trainer_id ?? ''])
      if (isDue(pushTime(context, person, start))) push(context, event, person);
  }
}

function pushTime(context: Context, person: string, start: Date): Date | null {
  const { allow_push_notify, time_before_event } = pushSettings(context, person);
  return allow_push_notify ? subMinutes(start, Number(time_before_event)) : null;
}

function push(context: Context, event: Stored<Event>, person: string): void {
  const client = context.clients.find(person);
  const trainer = context.trainers.find(person);
  const to = client ? fullName(client) : trainer && trainerName(trainer);
  const text = `${titleOf(context, event)}, ${whenOf(event)}`;
  if (to) mail(context.service, { to, date: timeOf(context.now), subject: 'Push notification', text });
}

export const bookingReminders: Area = { codes: {}, falling: remind };
