import { markup } from '../../src/app/core/records/markup.ts';
import { payToBook } from '../booking-payments/pay-to-book.ts';
import type { BookingPayment } from '../booking-payments/pay-to-book.ts';
import { refund } from '../booking-payments/settle.ts';
import { clientFor, clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { wordOf, events, isBooked, newBooking, spotsIn } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { charges } from '../finances/ledger.ts';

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
  const remaining = removeBookings(context, event, gone);
  return addBookings(context, remaining, added);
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
  const refunded = gone.filter(isRefunded);
  for (const booking of refunded) refund(context, event, booking);
  const ids = new Set(gone.map(({ id }) => id));
  return events(context).change(event.id, {
    bookings: event.bookings.filter(({ id }) => !ids.has(id)),
    former_bookings: [...(event.former_bookings ?? []), ...refunded],
  });
}

export function addBookings(
  context: Context,
  event: Stored<Event>,
  clientIds: readonly string[],
): Stored<Event> {
  const isOther = (id: string) => !clientIds.includes(id);
  const { former_bookings: former = [] } = event;
  const returning = new Set(former.filter(({ client_id }) => !isOther(client_id)).map(({ id }) => id));
  // If the invoice was left as it is, the former booking is still charged.
  for (const { id } of charges(context).where(({ item_id = '' }) => returning.has(item_id)))
    charges(context).remove(id);
  return events(context).change(event.id, {
    bookings: [...event.bookings, ...clientIds.map((id) => newBooking(context, id, former))],
    former_bookings: former.filter(({ id }) => !returning.has(id)),
    waiting_list: event.waiting_list.filter(isOther),
    waiting_failed: event.waiting_failed.filter(isOther),
  });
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
