/*
 * Keeps the workout plans of calendar events, with one record per event that holds the plan ids in
 * order and the event's own copy of each plan. Assigning and removing both go through setPlans,
 * which checks the right to edit and makes missing copies. Reading prefers the copy and falls back
 * to the library, so later edits to a library plan stay out of an event until syncEvents replaces
 * its copy.
 */
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, whenOf } from '../core/dates.ts';
import type { Collection, Stored } from '../core/store.ts';
import { idsOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { titleOf, events } from '../events/event-record.ts';
import { calendarOf, eventFor, mayEdit } from '../events/event-rights.ts';
import { copyOf, planCopies, plans, withDefaults } from './plan-record.ts';
import type { Plan } from './plan-record.ts';
import { planFields } from './plan-rows.ts';

/** The workout plans of an event, in order. */
interface EventPlans {
  readonly event_id: string;
  readonly plan_ids: readonly string[];
  /** The event's copy of each plan, by plan id. */
  readonly copies?: Readonly<Record<string, string>>;
}

const eventPlans = (context: Context): Collection<EventPlans> => context.collection('event_plans');

/**
 * Undefined until the event gets its first plans; the callers treat that as an empty list.
 */
const storedFor = (context: Context, eventId: string) =>
  eventPlans(context).where(({ event_id }) => event_id === eventId)[0];

/**
 * Turns the current ids into new ones through the callback and saves the result. The event is
 * checked with mayEdit before the callback runs.
 */
function setPlans(
  context: Context,
  eventId: unknown,
  change: (ids: readonly string[]) => readonly string[],
): void {
  const event_id = eventFor(context, eventId, mayEdit).id;
  const stored = storedFor(context, event_id);
  // Drops ids that have neither a copy here nor a plan in the library. This has to happen before
  // the copies are made, so that copyOf is called only for plans that were found.
  const plan_ids = change(stored?.plan_ids ?? []).filter(
    (id) => stored?.copies?.[id] ?? plans(context).find(id),
  );
  // A copy that exists is reused, so assigning a plan again doesn't bring in library edits. If A
  // has copy a1 and the ids change from A, B to A, C, then A keeps a1, C gets a new copy and the
  // entry for B goes away.
  const copies = Object.fromEntries(
    plan_ids.map((id) => [id, stored?.copies?.[id] ?? copyOf(context, id)] as const),
  );
  if (stored) eventPlans(context).change(stored.id, { plan_ids, copies });
  else eventPlans(context).add({ event_id, plan_ids, copies });
}

export function assignToEvents(request: Fields, context: Context): void {
  const ids = [...new Set(idsOf(request['workout_ids']))];
  for (const eventId of idsOf(request['event_ids']))
    setPlans(context, eventId, (current) => {
      // The event keeps plans that were since deleted from the library.
      for (const id of ids) if (!current.includes(id)) plans(context).get(id);
      // The request replaces the whole list: plans of the event that it doesn't name are removed.
      return ids;
    });
}

export function removeFromEvent(request: Fields, context: Context): void {
  const id = text(request['workout_id']);
  setPlans(context, request['event_id'], (ids) => ids.filter((other) => other !== id));
}

/** The event's versions of its plans. Throws if the signed-in user can't see the event. */
function plansOf(context: Context, eventId: unknown): Stored<Plan>[] {
  const stored = storedFor(context, eventFor(context, eventId).id);
  return (stored?.plan_ids ?? []).flatMap((id) => {
    const copy = planCopies(context).find(stored?.copies?.[id]);
    // Callers look plans up by their library id, so the copy is returned under that id instead of
    // its own.
    if (copy) return { ...copy, id };
    const plan = plans(context).find(id);
    // A plan found neither as a copy nor in the library is left out by flatMap, without an error.
    return plan ? withDefaults(plan) : [];
  });
}

export const planOfEvent = (context: Context, eventId: unknown, planId: string): Stored<Plan> | undefined =>
  plansOf(context, eventId).find(({ id }) => id === planId);

function upcomingWith(context: Context, planId: string): Stored<EventPlans>[] {
  const today = dayOf(context.now);
  // Days compare as text, and today still counts as upcoming. An event that no longer exists gets
  // '', which sorts before any day, so the callers can fetch the remaining events by id.
  return eventPlans(context).where(
    ({ event_id, plan_ids }) =>
      plan_ids.includes(planId) && (events(context).find(event_id)?.date ?? '') >= today,
  );
}

/** Titles of these events by id, for those in the signed-in user's calendar. */
export function eventsWith(context: Context, planId: string): Record<string, string> {
  const isVisible = calendarOf(context);
  return Object.fromEntries(
    upcomingWith(context, planId)
      .map(({ event_id }) => events(context).get(event_id))
      .filter(isVisible)
      .map((event) => [event.id, `${titleOf(context, event)}, ${whenOf(event)}`]),
  );
}

/** Updates the plan only in events that the signed-in user can change. */
export function syncEvents(context: Context, planId: string): void {
  // Past events keep the version they had. Each event gets a new copy of this one plan, while the
  // copies of its other plans are carried over; a record without copies simply starts with this
  // one.
  for (const { id, event_id, copies } of upcomingWith(context, planId))
    if (mayEdit(context, events(context).get(event_id)))
      eventPlans(context).change(id, { copies: { ...copies, [planId]: copyOf(context, planId) } });
}

export const workoutsOfEvents: Area = {
  codes: {
    // The calendar's permissions decide who can see the event.
    event_workouts: {
      needs: [],
      get: (request, context) => plansOf(context, request['event_id']).map(planFields(context)),
    },
  },
};
