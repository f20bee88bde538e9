import { format } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { send } from '../messaging/send.ts';
import { isTold } from '../settings/notifications.ts';
import { events } from './event-record.ts';
import type { Event } from './event-record.ts';
import { titleOf } from './settle.ts';

/** "Tue 10 Mar 2026, 18:00" */
export const whenOf = ({ date }: Pick<Event, 'date'>) => format(dateOf(date), 'EEE d MMM yyyy, HH:mm');

export const wordOf = ({ is_class }: Pick<Event, 'is_class'>) => (is_class ? 'class' : 'session');

/**
 * Tells clients about an event. Returned is the event as it is then, in which each place has the time of its last e-mail.
 * What the service does by itself names the `notice` by which the business may have turned it off.
 */
export function notify(
  context: Context,
  event: Stored<Event>,
  clientIds: readonly string[],
  {
    what,
    more = '',
    type = 'email',
    notice,
  }: { what: string; more?: string; type?: 'email' | 'sms'; notice?: string },
): Stored<Event> {
  if (notice && !isTold(context, notice)) return event;
  const mailed = new Set<string>();
  for (const client_id of clientIds) {
    const client = context.clients.find(client_id);
    const letter = {
      type,
      subject: `Your ${wordOf(event)} ${what}`,
      text: markup`${titleOf(context, event)}, ${whenOf(event)}: ${what}. ${more}`.trim(),
    };
    if (client && send(context, client, letter) && type === 'email') mailed.add(client_id);
  }
  const { bookings } = events(context).get(event.id);
  return events(context).change(event.id, {
    bookings: bookings.map((booking) =>
      mailed.has(booking.client_id) ? { ...booking, mailed: timeOf(context.now) } : booking,
    ),
  });
}
