/*
 * Lets a signed-in client cancel a booked class or session, ask the business to cancel it, or see
 * beforehand what a cancellation would give back. Direct cancellations find the client's own
 * booking, check the cancel window and the kind of event, notify people while the booking still
 * exists, and only then change the event. A request to cancel needs just an upcoming, unsettled
 * booking: it leaves the event as it is and sends messages.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { counted } from '../../src/app/core/records/texts.ts';
import { cancel } from '../booking-payments/cancel-event.ts';
import {
  refundFor,
  refundNotes,
  refundText,
  stoppedFor,
  stoppedText,
} from '../booking-payments/refund-notes.ts';
import { refund } from '../booking-payments/settle.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { timeOf, whenOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { longText } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { asMarkup } from '../core/words.ts';
import { cancelWindowFor } from '../events/booking-times.ts';
import { wordOf, titleOf, events, isBooked } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { notify, notifyTrainersOfBooking, BOOKING_CANCELLED } from '../events/notify.ts';
import { addToInbox } from '../messaging/send.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { NOTICES } from './book-own.ts';
import { changeBooking, bookingOfClient, removeBookings } from './change-bookings.ts';
import { moveUp } from './moving-up.ts';

/** Returns an upcoming event that the client has booked. With a `date`, it must still be at that time. */
function ownBooking(context: Context, { event_id, date }: Fields): Stored<Event> {
  const event = events(context).get(event_id);
  // Comes first, because the later checks read the client's own booking, which has to exist by
  // then.
  if (!isBooked(event, context.self)) throw refuse(`You don't have a booking for this ${wordOf(event)}.`);
  if (event.cancelled) throw refuse(`This ${wordOf(event)} has already been cancelled.`);
  // An event that starts at this very moment counts as started.
  if (event.date <= timeOf(context.now)) throw refuse(`This ${wordOf(event)} has already started.`);
  if (bookingOfClient(event, context.self).is_reconciled)
    throw refuse('This booking has already been settled. Please contact your trainer');
  // The date is optional. If the client was looking at 10:00 and the event now starts at 11:00,
  // they are told so instead of cancelling a time they haven't seen. The comparison is strict, so
  // the date must have the same type as the stored one.
  if (date && date !== event.date)
    throw refuse(`This ${wordOf(event)} has just been moved to ${whenOf(event)}. You are still booked in.`);
  return event;
}

function refundNotice(request: Fields, context: Context): object {
  // No kind is passed, so this answers for classes and sessions alike. Once the cancel window has
  // closed, the client gets that refusal and no refund text.
  const event = cancellableEvent(context, request);
  const booking = bookingOfClient(event, context.self);
  const refund = refundFor(context, event, booking);
  const text = refund && markup`You get back ${refundText(context, [refund])}.`;
  return { refund_notification: text ?? stoppedText(context, stoppedFor(context, event, booking)) };
}

/** Returns an event that the client can still cancel, and refuses one that isn't of the requested `kind`. */
function cancellableEvent(context: Context, request: Fields, kind?: 'class' | 'session'): Stored<Event> {
  const event = ownBooking(context, request);
  // Cancelling a session cancels the event, which must not happen to a class.
  if (kind && kind !== wordOf(event)) throw refuse(NOT_ALLOWED);
  // The window is worked out for this client, not for the event alone.
  const { isClosed, text } = cancelWindowFor(context, event, context.self);
  if (isClosed) throw refuse(text);
  return event;
}

/** Notifies the signed-in client and the trainers. Call this while the client is still booked. */
function notifyOfCancelling(context: Context, event: Stored<Event>, reason?: unknown): void {
  const notices = NOTICES[wordOf(event)];
  // The notes are built from a copy of the event that holds just this client's booking, so other
  // clients' refunds stay out of the message.
  const moreFor = refundNotes(context, [{ ...event, bookings: [bookingOfClient(event, context.self)] }]);
  notify(context, event, [context.self], { says: BOOKING_CANCELLED, moreFor, notice: notices.client });
  notifyTrainersOfBooking(context, event, notices.cancelled, 'has cancelled', reason);
}

function cancelClass(request: Fields, context: Context): void {
  const event = cancellableEvent(context, request, 'class');
  notifyOfCancelling(context, event);
  removeBookings(context, event, [bookingOfClient(event, context.self)]);
  // Runs after the removal, so that it finds the class without this client.
  moveUp(context);
}

/** If nobody else is booked, the session stays in the calendar, crossed out. */
function cancelSession(request: Fields, context: Context): void {
  // Without this setting, clients can still send a cancellation request, which doesn't check it.
  if (!clientArea(context).allow_clients_cancel_without_approval) throw refuse(NOT_ALLOWED);
  const event = cancellableEvent(context, request, 'session');
  // Leaves out the client's own booking: with 3 bookings, 2 others remain and the session goes on
  // for them.
  const others = event.bookings.length - 1;
  const kept = others ? `The session still takes place with ${counted(others, 'other client')}.` : '';
  // Empty parts are dropped, so a missing reason leaves no blank line.
  const text = [longText(request['session_cancellation_reason']), kept].filter(Boolean).join('\n');
  notifyOfCancelling(context, event, text);
  const own = bookingOfClient(event, context.self);
  if (others) removeBookings(context, event, [own]);
  else {
    // The refund is recorded on the booking first, and cancel then continues with the event that
    // changeBooking returns.
    const refunded = changeBooking(context, event, own.id, (booking) => refund(context, event, booking));
    cancel(context, refunded, { isShown: true, isAlone: true });
  }
  const subject = `Cancelled: ${titleOf(context, event)}, ${whenOf(event)}`;
  addToInbox(context, { subject, text: asMarkup(text) });
}

/** Sends a request to cancel, which the business answers. */
function requestCancelling(request: Fields, context: Context): void {
  // Uses ownBooking and not cancellableEvent, so a client can still ask after the cancel window
  // has closed.
  const event = ownBooking(context, request);
  const subject = `Cancellation request: ${titleOf(context, event)}, ${whenOf(event)}`;
  addToInbox(context, { subject, text: asMarkup(longText(request['reason'])) });
  const { cancelled } = NOTICES[wordOf(event)];
  // Goes out under the same notice as a real cancellation; just the wording differs.
  notifyTrainersOfBooking(context, event, cancelled, 'has asked to cancel', request['reason']);
}

export const clientCancelling: Area = {
  codes: {
    client_booking_cancellation_data: { who: 'client', get: refundNotice },
    client_cancel_class_booking: { who: 'client', set: cancelClass },
    client_cancel_booked_session: { who: 'client', set: cancelSession },
    cancellation_request: { who: 'client', set: requestCancelling },
  },
};
