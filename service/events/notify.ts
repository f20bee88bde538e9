import { markup } from '../../src/app/core/records/markup.ts';
import type { Context } from '../core/context.ts';
import { timeOf, whenOf } from '../core/dates.ts';
import { fullName, listNames, trainerName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { longText } from '../core/values.ts';
import { notifyTrainers } from '../messaging/notify-trainers.ts';
import { trySend } from '../messaging/send.ts';
import type { Obstacle } from '../messaging/send.ts';
import { eventLocations } from '../settings/lists.ts';
import { isNotificationOn } from '../settings/notifications.ts';
import { byDate, titleOf, wordOf, events, isBooked } from './event-record.ts';
import type { Event } from './event-record.ts';
import { namesFor } from './event-rights.ts';

/** For a client whose booking ends, though the event may still take place. */
export const BOOKING_CANCELLED = 'Your booking has been cancelled';

export const NO_LONGER_WAITING = 'You are no longer on the waiting list';

/** "Studio 1." to add to a notification, or "" if the events take place in different locations. */
export function locationText(context: Context, all: readonly Event[]): string {
  const places = new Set(all.map(({ location_id }) => eventLocations(context).find(location_id)?.name));
  const [place] = places;
  return place && places.size === 1 ? `${place}.` : '';
}

export interface Notice {
  /** "Your class has been booked" */
  readonly says: string;
  readonly more?: string;
  /** Additional text for single clients. */
  readonly moreFor?: (clientId: string) => string;
  readonly type?: 'email' | 'sms';
  /** For automatic notifications: the setting with which the business can turn them off. */
  readonly notice?: string;
  /** Shown as new in the client's inbox, because it changes whether the client has to come. */
  readonly isImportant?: boolean;
  /** Sent only once. */
  readonly isReminder?: boolean;
  /**
   * Describes the times of a client's events, as each client gets one email for all of them. If they are booked into any,
   * those for which they only wait aren't listed.
   */
  readonly days?: (own: readonly Event[]) => string;
  /** The events before a change, to name the earlier time of those that have moved. */
  readonly before?: readonly Stored<Event>[];
}

/** The clients who couldn't be notified, and why. */
export type Missed = readonly [clientId: string, obstacle: Obstacle];

/** The events that a client is booked into. If there are none, those for which the client waits. */
function ownEvents<E extends Event>(all: readonly E[], clientId: string): readonly E[] {
  const booked = all.filter((event) => isBooked(event, clientId));
  return booked.length ? booked : all.filter((event) => event.waiting_list.includes(clientId));
}

/**
 * " (previously Mon 6 Jul 2026, 6:00 PM)" if events have moved, or "", as clients with several classes a week couldn't
 * tell which one it is. Of a series, only the first is named.
 */
function earlierTimeText(before: readonly Stored<Event>[], own: readonly Stored<Event>[]): string {
  const dates = new Map(own.map(({ id, date }) => [id, date]));
  const moved = before.filter(({ id, date }) => (dates.get(id) ?? date) !== date).toSorted(byDate);
  const [first] = moved;
  return first ? ` (previously ${moved.length > 1 ? 'from ' : ''}${whenOf(first)})` : '';
}

/** "Tue 7 Jul 2026, 6:00 PM (previously Mon 6 Jul 2026, 6:00 PM). Cancelled: Thu 9 Jul 2026, 6:00 PM" */
function whenText(own: readonly Stored<Event>[], before: readonly Stored<Event>[], days: Notice['days']) {
  const textOf = (some: readonly Event[]) => (days && some.length > 1 ? days(some) : some.map(whenOf)[0]);
  const upcoming = textOf(own.filter(({ cancelled }) => !cancelled));
  const cancelled = textOf(own.filter((event) => event.cancelled));
  return [upcoming && upcoming + earlierTimeText(before, own), cancelled]
    .filter(Boolean)
    .join('. Cancelled: ');
}

/** Notifies clients about one or more events, and stores in their bookings when that was. */
export function notify(
  context: Context,
  about: Stored<Event> | readonly Stored<Event>[],
  clientIds: readonly string[],
  {
    says,
    more = '',
    moreFor = () => '',
    type = 'email',
    notice,
    isImportant,
    isReminder,
    days,
    before = [],
  }: Notice,
): readonly Missed[] {
  const all = [about].flat();
  const [event] = all;
  if (!event || (notice && !isNotificationOn(context, notice))) return [];
  const reached = new Set<string>();
  const missed: [string, Obstacle][] = [];
  const sending = {
    topic: 'booking',
    from: senderOf(context, event),
    isReminder,
    isByTrainer: !notice && !isReminder,
    until: event.date,
  } as const;
  for (const client_id of new Set(clientIds)) {
    const client = context.clients.find(client_id);
    if (!client) continue;
    const own = ownEvents(all, client_id);
    const when = whenText(own, ownEvents(before, client_id), days) || whenOf(event);
    // `more` can be a typed reason without a full stop, so it comes last.
    const further = [moreFor(client_id), more].filter(Boolean).join(' ');
    const line = markup`${says}: ${titleOf(context, event)}, ${when}. ${further}`.trim();
    const text = line.replaceAll('\n', '<br>');
    // Text messages only count as new if a person wrote them.
    const is_read = isImportant && type === 'email' ? 0 : 1;
    const sent = trySend(context, client, { type, subject: says, text, is_read }, sending);
    if (typeof sent === 'string') missed.push([client_id, sent]);
    else reached.add(client_id);
  }
  // Clients of a removed event no longer have a booking.
  const remaining = all.flatMap(({ id }) => events(context).find(id) ?? []);
  markNotified(context, remaining, reached, type === 'email' ? 'mailed' : 'texted');
  return missed;
}

/** Stores in the bookings of these clients when they were notified. */
function markNotified(
  context: Context,
  all: readonly Stored<Event>[],
  reached: ReadonlySet<string>,
  field: 'mailed' | 'texted',
): void {
  const notified = { [field]: timeOf(context.now) };
  for (const { id, bookings } of all)
    if (bookings.some(({ client_id }) => reached.has(client_id)))
      events(context).change(id, {
        bookings: bookings.map((booking) =>
          reached.has(booking.client_id) ? { ...booking, ...notified } : booking,
        ),
      });
}

/** Tells the trainer which of the `wanted` clients couldn't be notified; empty if all were. */
export function unreachedClientsNote(
  context: Context,
  event: Event,
  wanted: number,
  missed: readonly Missed[],
): object {
  if (!missed.length) return {};
  const nameOf = namesFor(context, event);
  const reasons = Map.groupBy(missed, ([, obstacle]) => obstacle);
  const lines = [...reasons].map(([obstacle, clients]) => {
    const ids = new Set(clients.map(([id]) => id));
    const names = [...ids].map((id) => nameOf(context.clients.get(id)));
    return markup`${obstacle}: ${listNames(names)}.`;
  });
  const who = missed.length < wanted ? 'Not everybody' : 'Nobody';
  return { not_told: [`${who} could be notified.`, ...lines].join(' ') };
}

/** The event's trainer, or the owner if the business prefers that. */
function senderOf(context: Context, { trainer_id }: Event): string {
  const isOwner = isNotificationOn(context, 'email_clients_use_owner_name_as_sender');
  const trainer = isOwner ? undefined : context.trainers.find(trainer_id);
  return trainerName(trainer ?? context.accounts.owner(context.business.id));
}

/**
 * Notifies trainers that the signed-in client e.g. "has booked" an event, or several classes of one trainer.
 */
export function notifyTrainersOfBooking(
  context: Context,
  about: Event | readonly Event[],
  notice: string,
  what: string,
  comment?: unknown,
): void {
  const client = context.clients.get(context.self);
  const all = [about].flat();
  const [event] = all;
  if (!event) return;
  const days = all.map((one) => `${titleOf(context, one)}, ${whenOf(one)}`);
  const news = {
    subject: `${fullName(client)} ${what} ${all.length > 1 ? `${all.length} classes` : `a ${wordOf(event)}`}`,
    text: [...days, longText(comment)].filter(Boolean).join('\n'),
    clients: [client.id],
  };
  notifyTrainers(context, notice, news, event.trainer_id);
}
