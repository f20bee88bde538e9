/*
 * Prepares what a client buys with PayPal: each entry of `eventSales` checks the request, then
 * returns a name, an amount and a `sell` function. The booking is made only when `sell` is called,
 * with `PAID` as the way of payment. Classes are stored events already, while a new session is
 * stored by its own `sell`.
 */
import { addMoney } from '../../src/app/core/records/money.ts';
import { PAID } from '../booking-payments/pay-to-book.ts';
import { factsFor } from '../booking-payments/payment-options.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { titleOf, events, priceOf } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { bookOwn } from './book-own.ts';
import { offersPaypal } from './booking-rules.ts';
import { bookableClass, bookableClasses } from './client-booking.ts';
import { requireNoClash } from './client-clashes.ts';
import { bookableSession } from './client-sessions.ts';

/**
 * Runs for each event while the amount is added up, so a single class that can't be paid this way
 * refuses the whole sale.
 */
function priced(context: Context, event: Stored<Event>): number {
  if (!offersPaypal(context, factsFor(context, context.self, event)))
    throw refuse("This can't be paid with PayPal.");
  return priceOf(event);
}

const saleOf = (context: Context, chosen: readonly Stored<Event>[]) => ({
  name: chosen.map((event) => titleOf(context, event)).join(', '),
  amount: addMoney(...chosen.map((event) => priced(context, event))),
  sell: () => bookOwn(context, chosen, PAID),
});

/** What clients can book with PayPal. */
export const eventSales = {
  class: (request: Fields, context: Context) => {
    const event = bookableClass(context, request['book_class_id'], PAID, request['seen']);
    requireNoClash(request, context, [event]);
    return saleOf(context, [event]);
  },
  mutilclass: (request: Fields, context: Context) => {
    const chosen = bookableClasses(context, request['booked_classes_ids'], PAID, request['seen']);
    requireNoClash(request, context, chosen);
    return saleOf(context, chosen);
  },
  session: (request: Fields, context: Context) => {
    // The session is nested two levels down, but `seen` and `force_book` are read from the request
    // itself, which is why that is passed as the options.
    const requested = fieldsOf(fieldsOf(request['book_session_data'])['session_data']);
    const session = bookableSession(requested, context, PAID, request);
    const sell = () => {
      const added = events(context).add(session);
      return bookOwn(context, [added], PAID);
    };
    // `sell` comes last to replace the one from `saleOf`, which would book the copy with the empty
    // id instead of a stored event.
    return { ...saleOf(context, [{ ...session, id: '' }]), sell };
  },
};
