import { expectedFamilyHoldings } from '../booking-payments/default-credits.ts';
import { paidAs } from '../booking-payments/settle.ts';
import type { Context } from '../core/context.ts';
import { trainerName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { idsOf, pick } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events, isBooked, openPriceOf, wordOf } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { BOOKING_CANCELLED, locationText, notify, unreachedClientsNote } from '../events/notify.ts';
import type { Missed } from '../events/notify.ts';
import { daysWriter } from '../events/series-words.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { isOn } from './event-change.ts';
import type { EventChange } from './event-change.ts';

const isInAny = (all: readonly Event[], client: string) => all.some((event) => isBooked(event, client));

/**
 * Notifies the clients chosen in the request that they have been booked, or that their booking was changed or cancelled.
 * Each gets one message for a whole series, including clients who only come to later events, with what they get back
 * (`moreFor`). Returns a note about clients who couldn't be notified.
 */
export function notifyOfChange(
  context: Context,
  event: Stored<Event>,
  changed: EventChange,
  request: Fields,
  moreFor: (clientId: string) => string,
): object {
  // Clients of cancelled events know of the cancellation.
  const [before, after] = [changed.before.filter(isOn), changed.after.filter(isOn)];
  const change = { before, after };
  const chosen = (name: string) =>
    idsOf(request[name]).filter((client) => isInAny(after, client) || isInAny(before, client));
  const mailed = event.notify_clients ? chosen('notify_clients_ids') : [];
  const texted = event.notify_clients_sms ? chosen('notify_sms_clients_ids') : [];

  const notices = [
    ...noticesTo(context, event, change, mailed, 'email'),
    ...noticesTo(context, event, change, texted, 'sms'),
  ];
  const [old] = changed.before;
  const more = `${newLocationText(context, old, event, after)} ${newTrainerText(context, old, event)}`.trim();
  const missed: Missed[] = [];
  for (const { about, clients, isComing, ...notice } of notices)
    missed.push(
      ...notify(context, about, clients, {
        ...notice,
        moreFor: (id) => [moreFor(id), newPriceText(context, change, id)].filter(Boolean).join(' '),
        more: isComing ? more : '',
        days: daysWriter(context, true),
        before,
      }),
    );
  return unreachedClientsNote(context, event, mailed.length + texted.length, missed);
}

/** "New location: Studio 1." if the event was in another one before, or "Studio 1." if all of them are there. */
function newLocationText(
  context: Context,
  before: Event | undefined,
  event: Event,
  all: readonly Event[],
): string {
  const hasMoved = before?.location_id && before.location_id !== event.location_id;
  const place = locationText(context, hasMoved ? [event] : all);
  return place && hasMoved ? `New location: ${place}` : place;
}

/** "Trainer: Ana Lima." to add to a notification if the event has a new trainer, or "". */
function newTrainerText(context: Context, before: Event | undefined, { trainer_id }: Event): string {
  const trainer = before && before.trainer_id !== trainer_id && context.trainers.find(trainer_id);
  return trainer ? `Trainer: ${trainerName(trainer)}.` : '';
}

/** "New price: $70.00." if a client who still has to pay for an event with money now pays another price, or "". */
function newPriceText(context: Context, { before, after }: EventChange, clientId: string): string {
  const changed = after.find((event) => isBooked(event, clientId));
  const old = before.find(({ id }) => id === changed?.id);
  // Read it again, as clients who booked online keep the price that they agreed to.
  const event = events(context).find(changed?.id);
  const bookingIn = (one?: Event) => one?.bookings.find(({ client_id }) => client_id === clientId);
  const [earlier, booking] = [bookingIn(old), bookingIn(event)];
  if (!old || !event || !earlier || !booking || paidAs(context, booking)) return '';
  const price = openPriceOf(event, booking);
  const isHidden = event.is_class && clientArea(context).hide_schedule_rate;
  if (isHidden || price === openPriceOf(old, earlier)) return '';
  return expectedFamilyHoldings(context, clientId).has(booking.id)
    ? ''
    : `New price: ${context.price(price)}.`;
}

/** Decides what to tell these clients. Those with the same news share a notice. */
function noticesTo(
  context: Context,
  event: Event,
  change: EventChange,
  ids: readonly string[],
  type: 'email' | 'sms',
) {
  const ended = endedBookings(change).map((old) => ({ ...old, cancelled: 1 }) as const);
  const byNews = Map.groupBy(ids, (client) => newsFor(context, change, client));
  return [...byNews].map(([news, clients]) => {
    const isComing = news !== 'removed' && news !== 'cancelled';
    const isImportant = clients.some((client) => isInAny(ended, client));
    return {
      says: newsText(event, news),
      type,
      clients,
      isComing,
      isImportant,
      about: isComing ? [...change.after, ...ended] : ended,
    };
  });
}

/** The events before a change, each with only the bookings that it ends. Their clients may keep others. */
export const endedBookings = ({ before, after }: EventChange) =>
  before.map((old) => {
    const event = after.find(({ id }) => id === old.id);
    return {
      ...old,
      bookings: old.bookings.filter(({ client_id }) => !event || !isBooked(event, client_id)),
    };
  });

/** "removed" clients lose their booking, though the event still takes place. */
type News = 'booked' | 'changed' | 'unchanged' | 'removed' | 'cancelled';

function newsFor(context: Context, change: EventChange, client: string): News {
  const { before, after } = change;
  if (!isInAny(after, client)) {
    const remaining = before.filter(({ id }) => events(context).find(id));
    return isInAny(remaining, client) ? 'removed' : 'cancelled';
  }
  const isNew = isInAny(after.slice(0, 1), client) && !knowsFirstBooking(change, client);
  if (isNew) return 'booked';
  return isSameFor(change, client) ? 'unchanged' : 'changed';
}

/** "Your class has been changed", or "Your class" for a reminder. */
function newsText(event: Event, news: News): string {
  if (news === 'removed') return BOOKING_CANCELLED;
  const name = `Your ${wordOf(event)}`;
  return news === 'unchanged' ? name : `${name} has been ${news}`;
}

/** Whether nothing changes for this client, for example because only others were added. */
export function isSameFor({ before, after }: EventChange, client: string): boolean {
  const shown = (all: readonly Stored<Event>[]) =>
    JSON.stringify(
      all
        .filter((event) => isBooked(event, client))
        .map((event) => [
          pick(event, 'id', 'date', 'duration', 'location_id', 'trainer_id', 'cost', 'class_rate'),
          pick(event, 'description', 'big_description', 'session_type_id', 'notes', 'workout_plan'),
        ]),
    );
  return shown(before) === shown(after);
}

/**
 * Whether the client knows of the booking for the first event, as the trainer may have booked it without a message. A move
 * is always announced as a change, in case the client was told in person.
 */
const knowsFirstBooking = (change: EventChange, client: string): boolean =>
  Boolean(
    change.before[0]?.bookings.some(
      ({ client_id, is_booked, mailed, texted }) =>
        client_id === client && (is_booked || mailed || texted || isMoved(change)),
    ),
  );

/** Whether an event was removed, or has another time, location or trainer. */
function isMoved({ before, after }: EventChange): boolean {
  const meetingOf = ({ id, date, location_id, trainer_id }: Stored<Event>) =>
    [id, date, location_id, trainer_id].join();
  const meetings = new Set(after.map(meetingOf));
  return before.some((old) => !meetings.has(meetingOf(old)));
}
