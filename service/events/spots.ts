import { markup } from '../../src/app/core/records/markup.ts';
import { clientFor, clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { nameOfPayingService } from '../packages/pay-with-credits.ts';
import type { Renewal } from '../packages/renewal.ts';
import { clashesOf } from './client-clashes.ts';
import {
  defaultPriceOf,
  events,
  isBooked,
  isWaiting,
  newBooking,
  spotsIn,
  spotsLeft,
  slotOf,
} from './event-record.ts';
import type { Booking, Event } from './event-record.ts';
import { NO_LONGER_WAITING, notify, locationText, wordOf } from './notices.ts';
import { LATER, payToBook, bookingPaymentFor } from './pay-to-book.ts';
import type { BookingPayment } from './pay-to-book.ts';
import { canMoveUp } from './permission.ts';
import { daysOf } from './series-words.ts';
import { refund } from './settle.ts';

/** Returns the client's booking, or refuses if there is none. */
export function bookingOfClient(event: Event, clientId: string): Booking {
  const booking = event.bookings.find(({ client_id }) => client_id === clientId);
  if (!booking) throw refuse('This client is no longer booked.');
  return booking;
}

export function changeBooking(
  context: Context,
  { id }: Stored<Event>,
  bookingId: string,
  change: (booking: Booking) => Booking,
): Stored<Event> {
  const bookings = events(context)
    .get(id)
    .bookings.map((booking) => (booking.id === bookingId ? change(booking) : booking));
  return events(context).change(id, { bookings });
}

/** Nobody can join a cancelled event. */
export function requireNotCancelled(event: Event): void {
  if (event.cancelled) throw refuse(`This ${wordOf(event)} has been cancelled.`);
}

/**
 * Sets the clients of an event. Clients who stay keep their booking; clients who are removed get a refund.
 */
export function setClients(
  context: Context,
  event: Stored<Event>,
  clientIds: readonly string[],
): Stored<Event> {
  const chosen = new Set(clientIds);
  const sees = clientVisibilityTest(context);
  // The user can't have removed clients that they can't see, nor clients who were deleted since.
  const gone = event.bookings.filter(
    ({ client_id }) => !chosen.has(client_id) && sees(client_id) && context.clients.find(client_id),
  );
  const added = [...chosen].filter((id) => !isBooked(event, id)).map((id) => clientFor(context, id).id);
  if (gone.length === 0 && added.length === 0) return event;
  const room = spotsIn(event) - event.bookings.length + gone.length;
  if (added.length > Math.max(0, room)) throw refuse('This class is full.');
  return addBookings(context, removeBookings(context, event, gone), added);
}

/** Removes bookings, and refunds those for which `isRefunded` returns true: by default, all of them. */
export function removeBookings(
  context: Context,
  event: Stored<Event>,
  gone: readonly Booking[],
  isRefunded: (booking: Booking) => boolean = () => true,
): Stored<Event> {
  if (gone.some(({ is_reconciled }) => is_reconciled))
    throw refuse('This client has already been reconciled. Please undo that first.');
  for (const booking of gone) if (isRefunded(booking)) refund(context, event, booking);
  const ids = new Set(gone.map(({ id }) => id));
  return events(context).change(event.id, { bookings: event.bookings.filter(({ id }) => !ids.has(id)) });
}

export function addBookings(
  context: Context,
  event: Stored<Event>,
  clientIds: readonly string[],
): Stored<Event> {
  const isOther = (id: string) => !clientIds.includes(id);
  return events(context).change(event.id, {
    bookings: [...event.bookings, ...clientIds.map((id) => newBooking(context, id))],
    waiting_list: event.waiting_list.filter(isOther),
    waiting_failed: event.waiting_failed.filter(isOther),
  });
}

/** A message about one class, which is combined with the same one about others of its series. */
interface WaitingNews {
  readonly event: Stored<Event>;
  readonly clientId: string;
  readonly text: { readonly says: string; readonly more: string };
}

/**
 * Gives free spots to the clients who have waited longest, and tells each client once for a whole series. Call
 * this last, so that no client gets a spot in a class that the same change moves or removes.
 */
export function fillSpots(context: Context, about: Stored<Event> | readonly Stored<Event>[]): void {
  const news = [about].flat().flatMap((event) => fillClass(context, event));
  const keyOf = ({ event, clientId, text }: WaitingNews) => {
    // Each payment gets its own message.
    const isPaid = event.bookings.some((one) => one.client_id === clientId && one.booked_paid);
    return JSON.stringify([isPaid ? event.id : (event.series ?? event.id), clientId, text]);
  };
  for (const same of Map.groupBy(news, keyOf).values()) {
    const all = same.map(({ event }) => event);
    const [first] = same;
    if (first) notifyWaitingClient(context, all, first.clientId, first.text);
  }
}

/**
 * Clients who didn't agree to the class as it is now, or can't pay, lose their turn. Clients who can't come or
 * book at the moment keep waiting.
 */
function fillClass(context: Context, event: Stored<Event>): readonly WaitingNews[] {
  const news: WaitingNews[] = [];
  let filled = event;
  for (const clientId of event.waiting_list) {
    if (spotsLeft(filled) === 0) break;
    if (!canMoveUp(context, clientId, filled)) continue;
    const way =
      isWaiting(filled, clientId) &&
      context.clients.find(clientId) &&
      bookingPaymentFor(context, clientId, filled);
    const terms = filled.waiting_terms?.[clientId];
    if (way && clashesOf(context, clientId, filled).length > 0) {
      // Notify only once. The client may want to cancel the other booking.
      if (terms?.has_missed) continue;
      news.push({ event: filled, clientId, text: MISSED });
      const missed = { slot: slotOf(filled), ...terms, has_missed: true } as const;
      const waiting_terms = { ...filled.waiting_terms, [clientId]: missed };
      filled = events(context).change(filled.id, { waiting_terms });
    } else if (way) {
      // Clients added by staff haven't read a price, so they pay when the class is reconciled.
      const isAgreed = way.credit ?? terms?.price !== undefined;
      filled = book(context, filled, clientId, isAgreed ? way : LATER);
      news.push({ event: filled, clientId, text: spotText(context, filled, clientId, way) });
    } else {
      const more = `A spot opened up for you, ${obstacleFor(context, filled, clientId)}. You can still book a free spot or join the list again.`;
      news.push({ event: filled, clientId, text: { says: NO_LONGER_WAITING, more } });
      filled = events(context).change(filled.id, {
        waiting_list: filled.waiting_list.filter((id) => id !== clientId),
        waiting_failed: [...filled.waiting_failed, clientId],
      });
    }
  }
  return news;
}

const MISSED = {
  says: 'You missed a spot',
  more: 'You are already booked at that time. You are still on the waiting list.',
};

function obstacleFor(context: Context, event: Stored<Event>, clientId: string): string {
  if (!isWaiting(event, clientId)) return 'but the class has been moved since you joined';
  const [price, agreed] = [defaultPriceOf(event), event.waiting_terms?.[clientId]?.price ?? Infinity];
  const credit = bookingPaymentFor(context, clientId, event, true)?.credit;
  if (credit?.renewal)
    return `but it would have used the last credit of your ${credit.name}, which then renews for ${context.price(credit.renewal.price)}`;
  if (price <= agreed) return 'but you had no way to pay for it';
  return `but it now costs ${context.price(price)}${agreed ? `, not ${context.price(agreed)}` : ''}`;
}

/** Tells a client from the waiting list that they now have a spot, and what it costs. */
export function spotText(
  context: Context,
  event: Stored<Event>,
  clientId: string,
  way: BookingPayment | null,
): WaitingNews['text'] {
  const more = [
    locationText(context, [event]),
    'You were on the waiting list and now have a spot.',
    costOf(context, event, bookingOfClient(event, clientId), way?.credit?.renewal),
  ];
  return { says: `Your ${wordOf(event)} has been booked`, more: more.filter(Boolean).join(' ') };
}

/**
 * Tells a client what happened on the waiting list, by email and text message if the business has turned them
 * on.
 */
export function notifyWaitingClient(
  context: Context,
  about: Stored<Event> | readonly Stored<Event>[],
  clientId: string,
  text: { readonly says: string; readonly more?: string },
): void {
  const news = { ...text, days: daysOf(context) };
  notify(context, about, [clientId], { ...news, notice: 'email_clients_move_from_waiting_list' });
  notify(context, about, [clientId], { ...news, notice: 'sms_notify_waiting_list_come_off', type: 'sms' });
}

/** What a booking costs and how it was paid, in words for the client. */
function costOf(context: Context, event: Event, booking: Booking, renewal?: Renewal | null): string {
  const holding = nameOfPayingService(context, booking);
  if (holding && renewal)
    return `It is paid for with the last credit of your ${holding}, which now renews: ${context.price(renewal.price)} will be ${renewal.payment}.`;
  if (holding) return `It is paid for with your ${holding}.`;
  const price = defaultPriceOf(event);
  if (!price) return '';
  if (booking.booked_paid === 'online')
    return `${context.price(price)} has been taken from your stored payment method.`;
  if (booking.booked_paid) return `${context.price(price)} has been taken from your balance.`;
  return `It costs ${context.price(price)}.`;
}

/** Books a client into an event with this payment method. */
export function book(
  context: Context,
  event: Stored<Event>,
  clientId: string,
  way: BookingPayment,
): Stored<Event> {
  const added = addBookings(context, event, [clientId]);
  return changeBooking(context, added, bookingOfClient(added, clientId).id, (booking) =>
    payToBook(context, added, booking, way),
  );
}

export function eventWith(context: Context, bookingId: string, who = 'This client'): Stored<Event> {
  const [event] = events(context).where(({ bookings }) => bookings.some(({ id }) => id === bookingId));
  if (!event) throw refuse(markup`${who} is no longer booked.`);
  return event;
}
