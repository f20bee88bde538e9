import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { events, priceOf } from './event-record.ts';
import type { Booking, Event } from './event-record.ts';
import { costFor, FREE, paidAs, settle, settleAgain } from './settle.ts';
import type { BookingCost } from './settle.ts';

/**
 * Cancels or reinstates an event. While it is cancelled, clients can use their credits and prepaid money
 * elsewhere.
 */
export function cancel(
  context: Context,
  event: Stored<Event>,
  isBack: boolean,
  show_canceled_in_dashboard: 0 | 1,
): void {
  const bookings = event.bookings.map((booking) => {
    if (booking.is_reconciled) return booking;
    return isBack ? resume(context, event, booking) : suspend(context, event, booking);
  });
  events(context).change(event.id, {
    bookings,
    cancelled: isBack ? 0 : 1,
    show_canceled_in_dashboard: isBack ? 0 : show_canceled_in_dashboard,
  });
}

/** Makes a booking free, and remembers how it was paid in case the event is reinstated. */
export function suspend(
  context: Context,
  event: Stored<Event>,
  booking: Booking,
  cost: BookingCost = { ...booking, charged: costFor(context, booking) },
): Booking {
  const { client_package_id, client_membership_id, charged: suspended_cost } = cost;
  return {
    ...settle(context, event, booking, FREE),
    client_package_id,
    client_membership_id,
    suspended_cost,
  };
}

/**
 * The price of a prepaid booking after its event is reinstated: what was paid then, even if the price has
 * changed.
 */
export const paidAhead = (context: Context, event: Event, booking: Booking): number =>
  paidAs(context, booking) ? (booking.suspended_cost ?? priceOf(event)) : 0;

function resume(context: Context, event: Stored<Event>, booking: Booking): Booking {
  const cost = { ...booking, charged: paidAhead(context, event, booking) };
  return { ...settleAgain(context, event, booking, cost), suspended_cost: undefined };
}
