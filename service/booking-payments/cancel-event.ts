import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { events, priceOf } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { costFor, FREE, paidAs, settle, settleAgain } from './settle.ts';
import type { BookingCost } from './settle.ts';

/** Cancels an event. Until it is reinstated, clients can use their credits and prepaid money elsewhere. */
export function cancel(
  context: Context,
  event: Stored<Event>,
  { isShown, isAlone }: { isShown: boolean; isAlone: boolean },
): void {
  const bookings = changeOpen(event, (booking) => suspend(context, event, booking));
  const show_canceled_in_dashboard = isShown ? 1 : 0;
  const is_cancelled_alone = isAlone;
  events(context).change(event.id, {
    bookings,
    cancelled: 1,
    show_canceled_in_dashboard,
    is_cancelled_alone,
  });
}

export function reinstate(context: Context, event: Stored<Event>): void {
  const bookings = changeOpen(event, (booking) => resume(context, event, booking));
  events(context).change(event.id, { bookings, cancelled: 0, show_canceled_in_dashboard: 0 });
}

/** Changes the bookings that aren't reconciled yet, one after the other. */
function changeOpen(event: Event, change: (booking: Booking) => Booking): Booking[] {
  const bookings = [...event.bookings];
  for (const [index, booking] of bookings.entries())
    if (!booking.is_reconciled) bookings[index] = change(booking);
  return bookings;
}

/** Makes a booking free, and remembers how it was paid in case the event is reinstated. */
export function suspend(
  context: Context,
  event: Stored<Event>,
  booking: Booking,
  cost: BookingCost = { ...booking, charged: costFor(context, booking) },
): Booking {
  const { client_package_id, client_membership_id, charged: suspended_cost } = cost;
  const settled = settle(context, event, booking, FREE);
  return { ...settled, client_package_id, client_membership_id, suspended_cost };
}

/**
 * The price of a prepaid booking after its event is reinstated: what was paid then, even if the price has
 * changed.
 */
export const paidAhead = (context: Context, event: Event, booking: Booking): number =>
  paidAs(context, booking) ? (booking.suspended_cost ?? priceOf(event)) : 0;

function resume(context: Context, event: Stored<Event>, booking: Booking): Booking {
  const cost = { ...booking, charged: paidAhead(context, event, booking) };
  const settled = settleAgain(context, event, booking, cost);
  return { ...settled, suspended_cost: undefined };
}
