import { markup } from '../../src/app/core/records/markup.ts';
import type { OpenSpot } from '../booking-payments/default-credits.ts';
import type { BookingPayment } from '../booking-payments/pay-to-book.ts';
import { heldFor } from '../booking-payments/payment-options.ts';
import { bookingText, spotsUnpaidAfter } from '../booking-payments/unpaid-bookings.ts';
import type { Context } from '../core/context.ts';
import { whenOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { openPriceOf, wordOf } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { notify, locationText, notifyTrainersOfBooking } from '../events/notify.ts';
import { paymentsForItem } from '../finances/ledger.ts';
import { sendOwnReceipt } from '../finances/receipt.ts';
import { holdingOf, leftFor } from '../packages/pay-with-credits.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { book, bookingOfClient } from './change-bookings.ts';

/** The settings with which a business chooses who is notified of what clients book and cancel. */
export const NOTICES = {
  class: {
    client: 'email_book_cancel_client_notify',
    booked: 'email_book_cancel_pts_notify',
    cancelled: 'email_only_cancel_pts_notify',
  },
  session: {
    client: 'email_book_cancel_session_client_notify',
    booked: 'email_book_cancel_session_pts_notify',
    cancelled: 'email_only_cancel_session_pts_notify',
  },
} as const;

/**
 * Asks before a credit is used that would otherwise pay for a booking by the trainer, as that one then costs money. Clients who
 * booked without a credit have agreed to the price.
 */
export function requireSpareCredit(
  request: Fields,
  context: Context,
  event: Stored<Event>,
  way: BookingPayment,
): void {
  const holding = flag(request['force_book']) ? undefined : holdingOf(context, way);
  // Clients buy another package when one runs out, so only its last credit matters.
  if (!holding || ('package_id' in holding && leftFor(context, holding, event) !== 1)) return;
  /** Whether another package has credits to spare, which the client can use instead. */
  const hasMore = ({ event: other, booking }: OpenSpot) =>
    heldFor(context, booking.client_id, other, booking).some(
      ({ client_package_id, left }) => client_package_id && left !== 1,
    );
  const start = 'start_date' in holding ? holding.start_date : holding.created.slice(0, 10);
  const spot = spotsUnpaidAfter(context, holding, () => book(context, event, context.self, way)).find(
    // Credits bought later weren't meant for an earlier booking, even if it isn't reconciled yet.
    (one) => !one.booking.is_booked && one.event.date > start && !hasMore(one),
  );
  if (!spot) return;
  // In a family, name the person unless it is the signed-in client's own booking.
  const other = bookingText(context, { ...holding, client_id: context.self }, spot);
  const isHidden = spot.event.is_class && clientArea(context).hide_schedule_rate;
  const price = isHidden ? 'money' : context.price(openPriceOf(spot.event, spot.booking));
  throw refuse('This credit is for another booking.', {
    doubleevent: 1,
    doubleevent_title: 'Needed for another booking',
    doubleevent_message: markup`This credit is for <b>${other}</b>, which would then cost <b>${price}</b>. Would you like to book this ${wordOf(event)} too?`,
  });
}

/**
 * Books events for the signed-in client, and notifies the client and the trainers: one email and one receipt for several
 * classes. Returns the bookings.
 */
export function bookOwn(
  context: Context,
  chosen: readonly Stored<Event>[],
  way: BookingPayment,
): readonly Booking[] {
  const booked: Stored<Event>[] = [];
  for (const event of chosen)
    booked.push(book(context, event, context.self, { ...way, hasSharedReceipt: true }));
  const [first] = booked;
  if (!first) return [];
  const bookings = booked.map((event) => bookingOfClient(event, context.self));
  sendOwnReceipt(context, ...bookings.flatMap((booking) => paymentsForItem(context, booking)));
  const notices = NOTICES[wordOf(first)];
  notify(context, booked, [context.self], {
    says: booked.length > 1 ? 'Your classes have been booked' : `Your ${wordOf(first)} has been booked`,
    more: locationText(context, booked),
    notice: notices.client,
    days: (own) => own.map(whenOf).join('; '),
  });
  for (const events of Map.groupBy(booked, ({ trainer_id }) => trainer_id).values())
    notifyTrainersOfBooking(context, events, notices.booked, 'has booked');
  return bookings;
}
