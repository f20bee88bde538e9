import type { Context } from '../core/context.ts';
import { whenOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import type { Event } from './event-record.ts';
import { notify, locationText, notifyTrainersOfBooking, wordOf } from './notices.ts';

/** The settings by which a business turns off confirmations to clients. */
export const OF_CLASSES = 'email_book_cancel_client_notify';
export const OF_SESSIONS = 'email_book_cancel_session_client_notify';

/** Confirms bookings to the signed-in client and notifies the trainers: one email for several classes. */
export function confirmBooking(context: Context, booked: readonly Stored<Event>[]): void {
  const [first] = booked;
  if (!first) return;
  notify(context, booked, [context.clientId ?? ''], {
    says: booked.length > 1 ? 'Your classes have been booked' : `Your ${wordOf(first)} has been booked`,
    more: locationText(context, booked),
    notice: first.is_class ? OF_CLASSES : OF_SESSIONS,
    days: (own) => own.map(whenOf).join('; '),
  });
  const notice = first.is_class ? 'email_book_cancel_pts_notify' : 'email_book_cancel_session_pts_notify';
  for (const events of Map.groupBy(booked, ({ trainer_id }) => trainer_id).values())
    notifyTrainersOfBooking(context, events, notice, 'has booked');
}
