import { markup } from '../../src/app/core/records/markup.ts';
import { LATER, bookingPaymentFor, bookingPaymentIn } from '../booking-payments/pay-to-book.ts';
import type { BookingPayment } from '../booking-payments/pay-to-book.ts';
import type { Area, Code, Handler } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { trainerName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, idOf, longText } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { byDate, defaultPriceOf, events, isBooked, isWaiting, spotsLeft } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { NO_LONGER_WAITING, notify, notifyTrainersOfBooking } from '../events/notify.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { bookOwn, requireSpareCredit } from './book-own.ts';
import { requireSeenNotices } from './booking-notices.ts';
import { permissionFor } from './booking-permissions.ts';
import { CLOSED_TEXTS, canWait, closedReason } from './booking-rules.ts';
import {
  clashNames,
  clashQuestion,
  clashesToConfirm,
  requireNoOtherClass,
  requireNoOverlap,
} from './client-clashes.ts';
import { eventWriter } from './event-writer.ts';
import { draftSession } from './session-draft.ts';
import { join, leave } from './waiting-list.ts';

const HAS_SPOT = 'You now have a spot in this class.';

/** Returns a class that can be booked online. */
function classFor(context: Context, id: unknown): Stored<Event> {
  const event = events(context).get(id);
  if (!event.is_class || !event.class_enable_booking) throw refuse("This class can't be booked online.");
  return event;
}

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
  const closed = closedReason(context, event);
  if (closed) throw refuse(CLOSED_TEXTS[closed]);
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
  const clashes = clashesToConfirm(request, context, [event]);
  if (clashes.length) return clashQuestion(context, [event], clashes);
  requireSpareCredit(request, context, event, way);
  bookOwn(context, [event], way);
  return undefined;
}

/** Books several classes with the stored payment method: all of them or none. */
function bookClasses(request: Fields, context: Context): unknown {
  const way = bookingPaymentIn({ mode: 'pay_with_card' });
  const chosen = bookableClasses(context, request['classes_ids'], way, request['seen']);
  const clashes = clashesToConfirm(request, context, chosen);
  if (clashes.length)
    return { error: 'You are already booked at this time:', doubleevent: clashNames(context, clashes) };
  bookOwn(context, chosen, way);
  return undefined;
}

function permissions(request: Fields, context: Context): object {
  const id = idOf(request['event_id']);
  const event = id ? classFor(context, id) : draftSession(request, context);
  return permissionFor(context, event);
}

/** The most classes of a series to choose from, as a daily class has hundreds. */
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
    other.date > event.date &&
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

function notifyOfWaitingList(context: Context, event: Stored<Event>, hasJoined: boolean): void {
  const says = hasJoined ? 'You are on the waiting list' : NO_LONGER_WAITING;
  notify(context, event, [context.self], { says, notice: 'email_clients_waiting_list_notify' });
  const notice = hasJoined ? 'email_pts_waiting_list_notify' : 'email_only_cancel_pts_waiting_list_notify';
  const what = `has ${hasJoined ? 'joined' : 'left'} the waiting list for`;
  notifyTrainersOfBooking(context, event, notice, what);
}

const forClient = (verb: 'get' | 'set', handler: Handler): Code => ({ who: 'client', [verb]: handler });

export const clientBooking: Area = {
  codes: {
    get_booking_permissions: forClient('get', permissions),
    get_recurring_booking_permissions: forClient('get', recurringPermissions),
    client_do_class_booking: forClient('set', doClassBooking),
    multi_booking_pay: forClient('set', bookClasses),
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
