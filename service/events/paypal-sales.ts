/*
 * Turns a client's request into a sale: a name, an amount and a `sell` function. Each handler
 * opens what was chosen and prices it at once, so a refusal comes before there is an amount to
 * pay. The places are added only when `sell` runs, which then confirms them together through
 * `confirmBooking`.
 */
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, longText } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { factsFor } from './booking-terms.ts';
import { demandApart } from './client-clashes.ts';
import { openClass } from './client-booking.ts';
import { openSession } from './client-sessions.ts';
import { confirmBooking } from './confirm-booking.ts';
import { events, priceOf } from './event-record.ts';
import type { Event } from './event-record.ts';
import { offersPaypal } from './permission.ts';
import { addBookings, changePlace, placeOf } from './places.ts';
import { FREE, settle, titleOf } from './settle.ts';

function priced(context: Context, event: Stored<Event>): number {
  if (!offersPaypal(context, factsFor(context, context.clientId ?? '', event)))
    throw refuse("This can't be paid with PayPal.");
  return priceOf(event);
}

/** Books a place for which money has come. When it is given up again, the money is the client's credit. */
function bookPaid(context: Context, event: Stored<Event>): Stored<Event> {
  const self = context.clientId ?? '';
  const added = addBookings(context, event, [self]);
  // The place is looked up in `added`, because the new booking isn't in the `event` that was
  // passed in. It is charged the event's price and marked as paid online.
  return changePlace(context, added, placeOf(added, self).id, (booking) => ({
    ...settle(context, added, booking, { ...FREE, charged: priceOf(event) }),
    is_booked: 1,
    booked_paid: 'online',
  }));
}

const saleOf = (context: Context, chosen: readonly Stored<Event>[]) => ({
  name: chosen.map((event) => titleOf(context, event)).join(', '),
  amount: addMoney(...chosen.map((event) => priced(context, event))),
  sell: () =>
    confirmBooking(
      context,
      chosen.map((event) => bookPaid(context, event)),
    ),
});

/** What clients can book by paying at PayPal. */
export const eventSales = {
  class: (request: Fields, context: Context) =>
    saleOf(context, [openClass(context, request['book_class_id'], request)]),
  mutilclass: (request: Fields, context: Context) => {
    // Empty parts and repeated ids are dropped, so "7,7,9," opens and charges two classes, not
    // three or four.
    const ids = new Set(longText(request['booked_classes_ids']).split(',').filter(Boolean));
    if (ids.size === 0) throw refuse('Please choose a class.');
    const chosen = [...ids].map((id) => openClass(context, id, request));
    demandApart(context, chosen);
    return saleOf(context, chosen);
  },
  session: (request: Fields, context: Context) => {
    const session = openSession(fieldsOf(fieldsOf(request['book_session_data'])['session_data']), context);
    const { name, amount } = saleOf(context, [{ ...session, id: '' }]);
    // The session is stored only when it is sold. The `sell` that `saleOf` returns isn't used, as
    // it would book a place in an event that isn't in the store yet.
    const sell = () => confirmBooking(context, [bookPaid(context, events(context).add(session))]);
    return { name, amount, sell };
  },
};
