import type { BookingPayment } from '../booking-payments/pay-to-book.ts';
import type { Context } from '../core/context.ts';
import { whenOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { wordOf } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { notify, locationText, notifyTrainersOfBooking } from '../events/notify.ts';
import { paymentsForItem } from '../finances/ledger.ts';
import { sendOwnReceipt } from '../finances/receipt.ts';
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
