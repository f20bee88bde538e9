import { markup } from '../../src/app/core/records/markup.ts';
import { cancel } from '../booking-payments/cancel-event.ts';
import { LATER, bookingPaymentFor, bookingPaymentIn } from '../booking-payments/pay-to-book.ts';
import type { BookingPayment } from '../booking-payments/pay-to-book.ts';
import { refundFor, refundText } from '../booking-payments/refund-notes.ts';
import { refund } from '../booking-payments/settle.ts';
import type { Area, Code, Handler } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { timeOf, whenOf } from '../core/dates.ts';
import { trainerName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag, idOf, longText } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { asMarkup } from '../core/words.ts';
import { cancelRefusal } from '../events/booking-times.ts';
import {
  wordOf,
  titleOf,
  byDate,
  defaultPriceOf,
  events,
  isBooked,
  isWaiting,
  spotsLeft,
} from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { NO_LONGER_WAITING, notify, notifyTrainersOfBooking } from '../events/notify.ts';
import type { Message, SessionRequest } from '../messaging/message-record.ts';
import { addToInbox } from '../messaging/send.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { NOTICES, bookOwn, notifyOfCancelling } from './book-own.ts';
import { requireSeenNotices } from './booking-notices.ts';
import { changeBooking, bookingOfClient, removeBookings } from './change-bookings.ts';
import { clashesOf, requireNoOtherClass, requireNoOverlap } from './client-clashes.ts';
import { eventWriter } from './event-writer.ts';
import { moveUp } from './moving-up.ts';
import { canWait, closedText, permissionFor } from './permission.ts';
import { draftSession } from './session-draft.ts';
import { join, leave } from './waiting-list.ts';

const HAS_SPOT = 'You now have a spot in this class.';

/** Returns a class that can be booked online. */
function classFor(context: Context, id: unknown): Stored<Event> {
  const event = events(context).get(id);
  if (!event.is_class || !event.class_enable_booking) throw refuse("This class can't be booked online.");
  return event;
}

/** The client's bookings at the time of these events, or "" if the client wants to book anyway. */
export function clashText(request: Fields, context: Context, chosen: readonly Event[]): string {
  if (flag(request['force_book'])) return '';
  return chosen
    .flatMap((event) => clashesOf(context, context.self, event))
    .map((event) => markup`${titleOf(context, event)}, ${whenOf(event)}`)
    .join('<br/>');
}

/** Lets the app ask whether the client wants to book an event all the same. */
export const clashQuestion = (event: Event, clashes: string) => ({
  doubleevent: 1,
  doubleevent_message: `You are already booked at this time: <b>${clashes}.</b> Would you like to book this ${wordOf(event)} too?`,
});

/** Returns a class, unless the business hides classes from clients. */
function shownClass(context: Context, id: unknown): Stored<Event> {
  if (clientArea(context).hide_classes) throw refuse(NOT_ALLOWED);
  return classFor(context, id);
}

/** Returns a class that the client can book now, having `seen` all notices for this payment method. */
export function bookableClass(
  context: Context,
  id: unknown,
  way: BookingPayment,
  seen: unknown,
): Stored<Event> {
  const event = shownClass(context, id);
  const closed = closedText(context, event);
  if (closed) throw refuse(closed);
  if (isBooked(event, context.self)) throw refuse('You are already booked into this class.');
  if (spotsLeft(event) === 0) throw refuse('Sorry, this class is already booked out');
  requireNoOtherClass(context, event);
  // Last, so that a client who books again after a lost reply is told that the class is already booked.
  requireSeenNotices(context, event, way, seen);
  return event;
}

/** Returns the classes of a comma-separated list to book together. `seen` has the notices of each class under its id. */
export function bookableClasses(
  context: Context,
  ids: unknown,
  way: BookingPayment,
  seen: unknown,
): readonly Stored<Event>[] {
  const chosen = new Set(longText(ids).split(',').filter(Boolean));
  if (chosen.size === 0) throw refuse('Please choose a class.');
  const classes = [...chosen].map((id) => bookableClass(context, id, way, fieldsOf(seen)[id]));
  requireNoOverlap(context, classes);
  return classes;
}

function doClassBooking(request: Fields, context: Context): unknown {
  const way = bookingPaymentIn(request);
  const event = bookableClass(context, request['event_id'], way, request['seen']);
  const clashes = clashText(request, context, [event]);
  if (clashes) return clashQuestion(event, clashes);
  bookOwn(context, [event], way);
  return undefined;
}

/** Books several classes with the stored payment method: all of them or none. */
function bookClasses(request: Fields, context: Context): unknown {
  const way = bookingPaymentIn({ mode: 'pay_with_card' });
  const chosen = bookableClasses(context, request['classes_ids'], way, request['seen']);
  const doubleevent = clashText(request, context, chosen);
  if (doubleevent) return { error: 'You are already booked at this time:', doubleevent };
  bookOwn(context, chosen, way);
  return undefined;
}

function permissions(request: Fields, context: Context): object {
  const id = idOf(request['event_id']);
  const event = id ? classFor(context, id) : draftSession(request, context);
  return permissionFor(context, event);
}

const SHOWN = 20;

/** The class and the next ones of its series, each with its own payment options. */
function recurringPermissions(request: Fields, context: Context): object[] {
  const event = classFor(context, request['class_id']);
  const now = timeOf(context.now);
  const write = eventWriter(context);
  const isNext = (other: Event) =>
    other.series !== null &&
    other.series === event.series &&
    Boolean(other.class_enable_booking || isBooked(other, context.self)) &&
    !other.cancelled &&
    other.date > now;
  return events(context)
    .where((other) => other.id === event.id || isNext(other))
    .sort(byDate)
    .slice(0, SHOWN)
    .map((other) => {
      const trainer = context.trainers.find(other.trainer_id);
      return {
        event: write(other),
        class_params: {
          booking_permissions: permissionFor(context, other),
          trainer_name: markup`${trainer ? trainerName(trainer) : ''}`,
        },
      };
    });
}

/** Returns an upcoming event that the client has booked. */
function ownBooking(context: Context, id: unknown): Stored<Event> {
  const event = events(context).get(id);
  if (!isBooked(event, context.self)) throw refuse(`You don't have a booking for this ${wordOf(event)}.`);
  if (event.cancelled) throw refuse(`This ${wordOf(event)} has already been cancelled.`);
  if (event.date <= timeOf(context.now)) throw refuse(`This ${wordOf(event)} has already started.`);
  if (bookingOfClient(event, context.self).is_reconciled)
    throw refuse('This booking has already been settled. Please contact your trainer');
  return event;
}

function refundNotice(request: Fields, context: Context): object {
  const { id, is_class } = events(context).get(request['event_id']);
  const event = cancellableEvent(context, id, is_class);
  const refund = refundFor(context, event, bookingOfClient(event, context.self));
  return { refund_notification: refund ? markup`You'll get back ${refundText(context, [refund])}.` : '' };
}

/** Returns an event that the client can still cancel. */
function cancellableEvent(context: Context, id: unknown, is_class: 0 | 1): Stored<Event> {
  const event = ownBooking(context, id);
  // Cancelling a session cancels the event, which must not happen to a class.
  if (event.is_class !== is_class) throw refuse(NOT_ALLOWED);
  const refusal = cancelRefusal(context, event, context.self);
  if (refusal) throw refuse(refusal);
  return event;
}

function cancelClass(request: Fields, context: Context): void {
  const event = cancellableEvent(context, request['event_id'], 1);
  notifyOfCancelling(context, event);
  removeBookings(context, event, [bookingOfClient(event, context.self)]);
  moveUp(context);
}

function notifyOfWaitingList(context: Context, event: Stored<Event>, hasJoined: boolean): void {
  const says = hasJoined ? 'You are on the waiting list' : NO_LONGER_WAITING;
  notify(context, event, [context.self], { says, notice: 'email_clients_waiting_list_notify' });
  const notice = hasJoined ? 'email_pts_waiting_list_notify' : 'email_only_cancel_pts_waiting_list_notify';
  const what = `has ${hasJoined ? 'joined' : 'left'} the waiting list for`;
  notifyTrainersOfBooking(context, event, notice, what);
}

/** If nobody else is booked, the session stays in the calendar, crossed out. */
function cancelSession(request: Fields, context: Context): void {
  if (!clientArea(context).allow_clients_cancel_without_approval) throw refuse(NOT_ALLOWED);
  const event = cancellableEvent(context, request['event_id'], 0);
  const reason = request['session_cancellation_reason'];
  notifyOfCancelling(context, event, reason);
  const own = bookingOfClient(event, context.self);
  if (event.bookings.length > 1) removeBookings(context, event, [own]);
  else {
    const refunded = changeBooking(context, event, own.id, (booking) => refund(context, event, booking));
    cancel(context, refunded, { isShown: true });
  }
  addToBusinessInbox(context, `Cancelled: ${titleOf(context, event)}, ${whenOf(event)}`, reason);
}

/**
 * Adds a message to the business's inbox about something that the client has done, with the client's comment.
 */
export function addToBusinessInbox(
  context: Context,
  subject: string,
  comment: unknown,
  request?: SessionRequest,
): Stored<Message> {
  return addToInbox(context, { subject, text: asMarkup(longText(comment)), request });
}

const forClient = (verb: 'get' | 'set', handler: Handler): Code => ({ who: 'client', [verb]: handler });

export const clientBooking: Area = {
  codes: {
    get_booking_permissions: forClient('get', permissions),
    get_recurring_booking_permissions: forClient('get', recurringPermissions),
    client_do_class_booking: forClient('set', doClassBooking),
    multi_booking_pay: forClient('set', bookClasses),
    client_booking_cancellation_data: forClient('get', refundNotice),
    client_cancel_class_booking: forClient('set', cancelClass),
    client_cancel_booked_session: forClient('set', cancelSession),
    cancellation_request: forClient('set', (request, context) => {
      const event = ownBooking(context, request['event_id']);
      const subject = `Cancellation request: ${titleOf(context, event)}, ${whenOf(event)}`;
      addToBusinessInbox(context, subject, request['reason']);
      const { cancelled } = NOTICES[wordOf(event)];
      notifyTrainersOfBooking(context, event, cancelled, 'has asked to cancel', request['reason']);
    }),
    client_join_waiting_list: forClient('set', (request, context) => {
      const event = shownClass(context, request['event_id']);
      // A family that shares a login may join on two phones.
      if (isWaiting(event, context.self)) return;
      if (isBooked(event, context.self)) throw refuse(HAS_SPOT);
      if (!canWait(context, event)) throw refuse("You can't join this waiting list.");
      requireNoOtherClass(context, event);
      const way = bookingPaymentFor(context, context.self, event, true) ?? LATER;
      requireSeenNotices(context, event, way, request['seen']);
      const { credit } = way;
      // If a credit was to pay, the client hasn't agreed to a price.
      const terms = credit
        ? { price: 0, credit: credit.name, renewal: credit.renewal ?? undefined }
        : { price: defaultPriceOf(event) };
      if (join(context, event, context.self, terms)) notifyOfWaitingList(context, event, true);
    }),
    client_leave_waiting_list: forClient('set', (request, context) => {
      // Clients can leave the list even if the class has closed since.
      const event = events(context).get(request['event_id']);
      if (isBooked(event, context.self)) throw refuse(HAS_SPOT);
      if (!event.waiting_list.includes(context.self)) return;
      leave(context, event, context.self);
      notifyOfWaitingList(context, event, false);
    }),
  },
};
