import { format } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf } from '../core/dates.ts';
import { fullName, trainerName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { send } from '../messaging/send.ts';
import { tellTrainers } from '../messaging/tell.ts';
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
  const from = senderOf(context, event);
  for (const client_id of clientIds) {
    const client = context.clients.find(client_id);
    const letter = {
      type,
      subject: `Your ${wordOf(event)} ${what}`,
      text: markup`${titleOf(context, event)}, ${whenOf(event)}: ${what}. ${more}`.trim(),
    };
    if (client && send(context, client, letter, { topic: 'booking', from }) && type === 'email')
      mailed.add(client_id);
  }
  const { bookings } = events(context).get(event.id);
  return events(context).change(event.id, {
    bookings: bookings.map((booking) =>
      mailed.has(booking.client_id) ? { ...booking, mailed: timeOf(context.now) } : booking,
    ),
  });
}

/** The trainer of the event, or the owner where the business wants that. */
function senderOf(context: Context, { trainer_id }: Event): string {
  const isOwner = isTold(context, 'email_clients_use_owner_name_as_sender');
  const trainer = isOwner ? undefined : context.trainers.find(trainer_id);
  return trainerName(trainer ?? context.accounts.owner(context.business.id));
}

/** Tells trainers what the signed-in client has done with an event: "has booked". */
export function tellOfBooking(context: Context, event: Event, notice: string, what: string): void {
  const client = context.clients.get(context.clientId ?? '');
  const news = {
    subject: `${fullName(client)} ${what} a ${wordOf(event)}`,
    text: `${titleOf(context, event)}, ${whenOf(event)}`,
    clients: [client.id],
  };
  tellTrainers(context, notice, news, event.trainer_id);
}
