/*
 * Turns the fields a trainer has entered into the date, plan and clients of an event, or refuses
 * them with a message. The plan starts with what all events share, and then gets the fields of
 * either a class or a session. The stored event is passed along throughout: it decides the kind,
 * keeps values that haven't changed, and supplies the price when the user can't see prices.
 */
import { PAYMENT_ONLY } from '../booking-payments/payment-options.ts';
import { restrictionIn } from '../catalogue/restriction.ts';
import { cancelUnitIn, classTemplates, sessionTemplates } from '../catalogue/templates.ts';
import type { Context } from '../core/context.ts';
import { isDay, timeIn } from '../core/dates.ts';
import { requireEntry } from '../core/list-entries.ts';
import { refuse } from '../core/refusal.ts';
import { parseStart } from '../core/terms.ts';
import {
  countOf,
  durationOf,
  flag,
  idOf,
  idsOf,
  limitOf,
  longText,
  parsePrice,
  text,
} from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { idsIn } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { hidesPrices } from '../events/event-rights.ts';
import { newPlan } from '../events/event-series.ts';
import type { Plan } from '../events/event-series.ts';
import { messages, requestedCost } from '../messaging/message-record.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { eventCategories, eventLocations } from '../settings/lists.ts';
import { changeIds, clientChange } from './series-clients.ts';

/** An event as entered by a trainer. */
export interface EventInput {
  /**
   * The day and the time, joined by a space.
   */
  readonly date: string;
  readonly plan: Plan;
  /**
   * The ids that result from applying the requested change to the clients of the stored event, or
   * to none if it is new.
   */
  readonly clients: readonly string[];
}

/** Reads an event from a request. `before` is the stored event, if any. */
export const readEvent = (request: Fields, context: Context, before: Event | undefined): EventInput => ({
  date: dateIn(request, context, before),
  plan: planIn(request, context, before),
  clients: changeIds(before ? idsIn(before) : [], clientChange(context, request, before)),
});

function dateIn(request: Fields, context: Context, before: Event | undefined): string {
  const day = request['date'];
  const time = timeIn(request['time']);
  // Has to come before the comparison below, as `startsWith` needs a string and would find an
  // empty one in any date.
  if (!isDay(day)) throw refuse('Please choose a date');
  if (!time) throw refuse('Please choose a time');
  // Only a new or different day goes through `parseStart`. If an event on 2026-03-05 is saved with
  // that same day, just its time is replaced.
  return `${before?.date.startsWith(day) ? day : parseStart(day, context)} ${time}`;
}

function planIn(request: Fields, context: Context, before: Event | undefined): Plan {
  // The stored kind wins, even if it is 0, so a save can't turn a session into a class or the
  // reverse.
  const is_class = before?.is_class ?? flag(request['is_class']);
  const duration = durationOf(request['duration_hours'], request['duration_mins']);
  if (!duration) throw refuse('Please enter a duration.');
  const trainer_id = idOf(request['trainer_id']);
  // A trainer who stays the same isn't looked up again, and an event without one skips this too.
  if (trainer_id && trainer_id !== before?.trainer_id) context.trainers.get(trainer_id);
  return newPlan({
    is_class,
    duration,
    trainer_id,
    description: text(request['description']),
    big_description: longText(request['big_description']),
    location_id: requireEntry(
      eventLocations(context),
      'location',
      request['location_id'],
      before?.location_id,
    ),
    category_id: requireEntry(
      eventCategories(context),
      'category',
      request['category_id'],
      before?.category_id,
    ),
    notes: longText(request['notes']),
    workout_plan: text(request['workout_plan']),
    reconcile_private_notes: longText(request['reconcile_private_notes']),
    notify_clients: flag(request['notify_clients']),
    notify_clients_sms: flag(request['notify_clients_sms']),
    use_subscription: flag(request['use_subscription']),
    ...(is_class ? classIn(request, context, before) : sessionIn(request, context, before)),
  });
}

function sessionIn(request: Fields, context: Context, before: Event | undefined): Partial<Plan> {
  const session_type_id = text(request['session_type_id']);
  // What the request says about the cost is ignored if the user can't see prices. A stored cost of
  // 0 is kept, as `??` only replaces a missing one.
  const cost = hidesPrices(context)
    ? (before?.cost ?? defaultCost(request, context, session_type_id))
    : parsePrice(request['cost']);
  // With an unchanged template, the event keeps its own restriction, whatever the template says by
  // now. Another template brings its own.
  const source =
    before?.session_type_id === session_type_id ? before : sessionTemplates(context).find(session_type_id);
  // Which packages can pay is only limited for clients who book online.
  const isMoneyOnly = source?.restrict_booking_opts === PAYMENT_ONLY;
  // The empty fields make `source` the only origin of the restriction, so nothing is read from the
  // request. Without a restriction to payment, the spread adds nothing.
  return { session_type_id, cost, ...(isMoneyOnly && restrictionIn({}, source)) };
}

/** For staff who can't see prices. They may have chosen another client or template than the session's request. */
function defaultCost(request: Fields, context: Context, templateId: string): number {
  const [client, ...others] = idsOf(request['clients']);
  const message = messages(context).find(idOf(request['session_request_id']));
  // The price of a session request only counts for the client and template it was made for, and
  // below only if nobody else is booked.
  const isRequested = message?.client_id === client && message?.request?.session_type_id === templateId;
  const requested = message && isRequested && !others.length ? requestedCost(context, message) : undefined;
  if (requested !== undefined) return requested;
  // This is `false` with several clients, so one client's own price is never applied to a group.
  const own = others.length === 0 && context.clients.find(client)?.default_session_cost;
  // A client's price of 0 counts as not set, but a template's cost of 0 is used. With 0 for the
  // client and 50 for the template, the result is 50. The hourly rate is left for when no template
  // is found or it has no cost.
  return own || (sessionTemplates(context).find(templateId)?.cost ?? clientArea(context).hourly_session_rate);
}

function classIn(request: Fields, context: Context, before: Event | undefined): Partial<Plan> {
  const class_type_id = text(request['class_type_id']);
  const template = classTemplates(context).find(class_type_id);
  const class_max_number = limitOf(request['class_max_number']);
  // Only classes need a description, as it serves as their name.
  if (!text(request['description'])) throw refuse('Please enter class name field');
  if (!class_max_number) throw refuse('Please select how many spaces are available');
  // With hidden prices, the stored rate comes first, then the template's, then 0. The restriction
  // falls back on the stored event even if another template is chosen, unlike for sessions.
  return {
    class_type_id,
    class_max_number,
    class_rate: hidesPrices(context)
      ? (before?.class_rate ?? template?.rate ?? 0)
      : parsePrice(request['class_rate']),
    class_enable_booking: flag(request['class_enable_booking']),
    class_cancellation_policy: countOf(request['class_cancellation_policy']),
    class_cancellation_policy_type: cancelUnitIn(request['class_cancellation_policy_type']),
    ...restrictionIn(request, before ?? template),
  };
}
