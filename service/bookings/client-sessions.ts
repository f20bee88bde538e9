/*
 * Shows clients when a trainer is free, and lets them book a session outright or ask the business
 * for one. All three paths rest on the same list of slots for a day, so a session is accepted only
 * if it starts on a free slot and fits in it. To book, `bookableSession` checks the request
 * without storing anything, then `bookSession` adds the event, checks the credit and books it. A
 * request stores no event: it becomes an inbox message that carries the session's details.
 */
import { addSeconds } from '../../src/app/core/records/clock.ts';
import { addDays, daysBetween } from '../../src/app/core/records/plain-days.ts';
import { busyTimes } from '../availability/busy-times.ts';
import type { Period } from '../availability/busy-times.ts';
import { slotsIn } from '../availability/start-times.ts';
import type { Slot } from '../availability/start-times.ts';
import { clock, DAY, secondsAt } from '../availability/time-slot-record.ts';
import { hoursOf } from '../availability/working-hours.ts';
import { takesMoney, bookingPaymentIn } from '../booking-payments/pay-to-book.ts';
import type { BookingPayment } from '../booking-payments/pay-to-book.ts';
import { isPriceHidden, sessionTemplates } from '../catalogue/templates.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { dateOf, isDay, whenOf } from '../core/dates.ts';
import { once } from '../core/once.ts';
import { trainerName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { fieldsOf, numberOf, omit, pick, longText } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { asMarkup } from '../core/words.ts';
import { bookingPeriod, isBookable } from '../events/booking-times.ts';
import { titleOf, events, priceOf } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { messages } from '../messaging/message-record.ts';
import type { Message } from '../messaging/message-record.ts';
import { notifyOfMessage } from '../messaging/notify-trainers.ts';
import { addToInbox } from '../messaging/send.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { bookOwn, requireSpareCredit } from './book-own.ts';
import { costText, requireSeenNotices } from './booking-notices.ts';
import { clashesOf, requireNoClash } from './client-clashes.ts';
import { sessionIn } from './session-draft.ts';

/** The times at which a trainer can be booked on a day. */
function slotsOf(context: Context, trainerId: string, day: string): Slot[] {
  const {
    client_allow_blocked_requests: canOverlap,
    client_allow_blocked_requests_max_count: most,
    timeslots_increment: minutes,
  } = clientArea(context);
  const wholeDay = { from: `${day} 00:00:00`, to: `${addDays(day, 1)} 00:00:00` };
  const busy = busyTimes(context, trainerId, wholeDay);
  const blocked = busy.filter(({ unavailable }) => unavailable);
  const booked = busy.filter(({ unavailable }) => !unavailable);
  // If sessions can overlap, only sessions count towards the limit.
  const counted = canOverlap ? booked.filter(({ event }) => !event?.is_class) : booked;
  // With overlap on and a maximum of 2, one other session still leaves room and two don't. A
  // maximum of 0 or none means no limit. With overlap off, nothing can be shared.
  const mayShare = (others: number) => Boolean(canOverlap) && (!most || others < most);
  // Turns a time into seconds from the start of `day`, the unit that slots use. 09:30 on the day
  // gives 34200. The midnight that ends the day counts as one full `DAY` rather than 0, so a
  // period that runs until midnight keeps its length.
  const secondsOf = (time: string) => daysBetween(day, time) * DAY + secondsAt(time.slice(11));
  const spanOf = ({ from, to }: Period) => ({ from: secondsOf(from), to: secondsOf(to) });
  const open = hoursOf(context, trainerId, day);
  const period = bookingPeriod(context, false);
  // An increment of 15 minutes becomes 900, as slots are in seconds. A slot outside the booking
  // period stays in the list but isn't free, so the list that clients see and the check in
  // `isTimeFree` agree.
  return slotsIn(open, blocked.map(spanOf), counted.map(spanOf), minutes * 60, mayShare).map((slot) => ({
    ...slot,
    isFree: slot.isFree && isBookable(startOf(day, slot), context.now, period),
  }));
}

const startOf = (day: string, { start }: Slot) => dateOf(addSeconds(`${day} 00:00:00`, start));

/**
 * Slots that are taken are returned too, with `is_show` 0. `max_duration` is in seconds, like the
 * duration of an event. A deactivated trainer gives an empty list rather than an error.
 */
function slots(request: Fields, context: Context): object[] {
  const day = request['date'];
  if (!isDay(day)) throw refuse('Please choose a date');
  const trainer = context.trainers.get(request['trainer_id']);
  if (trainer.is_deactivated) return [];
  return slotsOf(context, trainer.id, day).map((slot) => ({
    timeslot: clock(slot.start, 'h:mm a'),
    to_between_label: clock(slot.start, 'hh:mma'),
    max_duration: slot.longest,
    is_show: slot.isFree ? 1 : 0,
  }));
}

/**
 * The time must be exactly the start of a slot: with slots at 09:00 and 09:15, a session at 09:10
 * isn't free. The slot must also be long enough, so a session of 3600 seconds fails if `longest`
 * is 2700.
 */
function isTimeFree(context: Context, { date, duration, trainer_id }: Event): boolean {
  const [day = '', time = ''] = date.split(' ');
  const slot = slotsOf(context, trainer_id ?? '', day).find(({ start }) => start === secondsAt(time));
  return Boolean(slot?.isFree) && (slot?.longest ?? 0) >= duration;
}

const NO_LONGER_FREE = 'This time is no longer free. Please choose another.';
const ALREADY_BOOKED = "You've already booked this session. You'll find it in your bookings.";

/**
 * Booking and requesting both depend on this. `hide_sessions` wins even if session booking is
 * enabled.
 */
function hasSessions(context: Context): boolean {
  const { enable_session_booking, hide_sessions } = clientArea(context);
  return Boolean(enable_session_booking) && !hide_sessions;
}

/**
 * Returns a session that the client can book now. `options` has the notices that they have `seen`, and `force_book` if
 * they want to book it in addition to others at that time.
 */
export function bookableSession(
  request: Fields,
  context: Context,
  way: BookingPayment,
  options: Fields,
): Event {
  const { allow_clients_book_without_approval, disable_session_request } = clientArea(context);
  if (!hasSessions(context)) throw refuse(NOT_ALLOWED);
  // Clients are pointed to a request only if the business accepts requests. Otherwise that advice
  // would lead nowhere, so they get the plain refusal.
  if (!allow_clients_book_without_approval)
    throw refuse(
      disable_session_request ? NOT_ALLOWED : 'Sessions need to be approved first. Please send a request.',
    );
  const session = sessionIn(request, context);
  if (!isTimeFree(context, session)) {
    // The client may have booked it, and not got the reply.
    const isSame = ({ date, trainer_id, is_class }: Event) =>
      !is_class && date === session.date && trainer_id === session.trainer_id;
    // The client's own earlier booking can be what takes the slot, so a repeat arrives here as a
    // time that isn't free. The same start and trainer are enough for a match; the duration isn't
    // compared.
    const isOwn = clashesOf(context, context.self, session).some(isSame);
    throw refuse(isOwn ? ALREADY_BOOKED : NO_LONGER_FREE);
  }
  requireNoClash(options, context, [session]);
  // The session isn't stored yet and has no id, so an empty one fills the gap for the check.
  requireSeenNotices(context, { ...session, id: '' }, way, options['seen']);
  return session;
}

/** With a `session_key`, a session is booked and paid for only once, even if it is sent again after a lost reply. */
function bookSession(request: Fields, context: Context): void {
  const { session_data, session_key } = request;
  const options = fieldsOf(request['booking_options']);
  // `seen`, `price_seen` and `force_book` are left out, as they can change when a client reads a
  // notice and sends the same session again.
  const sent = { session_data, ...omit(options, 'seen', 'price_seen', 'force_book') };
  once(context, session_key, sent, refuse(ALREADY_BOOKED), () => {
    const way = bookingPaymentIn(options);
    const session = bookableSession(fieldsOf(session_data), context, way, options);
    const { price_seen } = options;
    // A client who saw 40 when the price is now 45 is told the cost instead of being charged. The
    // check is skipped if `way` takes no money or if no `price_seen` was sent.
    if (takesMoney(way) && price_seen !== undefined && numberOf(price_seen) !== priceOf(session))
      throw refuse(costText(context, session));
    // Added before the credit check, as that check and `bookOwn` both work on the stored event.
    const added = events(context).add(session);
    requireSpareCredit(options, context, added, way);
    bookOwn(context, [added], way);
  });
}

/** Sends a session request, which the business answers with a message. */
function requestSession(request: Fields, context: Context): void {
  if (!hasSessions(context) || clientArea(context).disable_session_request) throw refuse(NOT_ALLOWED);
  const requested = fieldsOf(request['request']);
  const session = sessionIn(requested, context);
  if (!isTimeFree(context, session)) throw refuse(NO_LONGER_FREE);
  // New requests get an empty status, so one whose status has been filled in no longer blocks
  // another, nor does one that the business removed. The session type and duration aren't
  // compared: a second request for the same trainer and start is refused even if it is for a
  // different session.
  const isSame = ({ client_id, from, removed_by, request }: Message) =>
    client_id === context.clientId &&
    from === 'client' &&
    removed_by !== 'business' &&
    request?.status === '' &&
    request.date === session.date &&
    request.trainer_id === session.trainer_id;
  // A client may send the request again after a lost reply.
  if (messages(context).where(isSame).length > 0) throw refuse("You've already requested this session.");
  const trainer = trainerName(context.trainers.get(session.trainer_id));
  // Looked up for `isUnpriced`, which is true only if the template has no cost and its price is
  // hidden. The cost of 0 alone couldn't tell that apart from a free session.
  const template = sessionTemplates(context).find(session.session_type_id);
  const message = addToInbox(context, {
    subject: `Session request: ${titleOf(context, session)} with ${trainer}, ${whenOf(session)}`,
    text: asMarkup(longText(requested['description'])),
    request: {
      ...pick(session, 'date', 'duration', 'trainer_id', 'session_type_id'),
      ...pick(session, 'location_id', 'category_id', 'cost'),
      isUnpriced: Boolean(template && !template.cost && isPriceHidden(template)),
      status: '',
      service: session.session_type_id && titleOf(context, session),
    },
  });
  notifyOfMessage(context, message, session.trainer_id, true);
}

export const clientSessions: Area = {
  codes: {
    get_slots_for_booking: { who: 'client', get: slots },
    client_book_session: { who: 'client', set: bookSession },
    client_session_request: { who: 'client', set: requestSession },
  },
};
