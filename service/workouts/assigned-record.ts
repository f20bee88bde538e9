import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { dayOf, earliestToday } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Collection, Stored } from '../core/store.ts';
import type { DaySeries, SeriesDay } from '../series/series-days.ts';

/** A client's copy of a plan. */
export interface Copy {
  readonly client_id: string;
  readonly workout_id: string;
  readonly copy_id: string;
}

/** A workout plan assigned to a client, for one day or undated. */
export interface Assigned extends Copy, SeriesDay {
  readonly assigned_date: string | null;
  /** 0 if archived. */
  readonly is_active: 0 | 1;
  /** The client's program, if the workout is part of one. */
  readonly program_assign_id: string | null;
  /** The record of this workout, and which exercises were completed. */
  readonly record_id: string | null;
  readonly marks?: readonly Mark[];
  readonly given_at?: string;
  /** Earlier copies, the latest first. */
  readonly earlier_copies?: readonly string[];
}

export interface Mark {
  readonly exercise_id: string;
  readonly status: 'completed' | 'missed';
  readonly batch_id: number;
}

/** A plan that repeats for a client. */
export interface AssignedSeries extends DaySeries, Copy {}

export const assigned = (context: Context): Collection<Assigned> => context.collection('workout_assign');
export const assignedSeries = (context: Context): Collection<AssignedSeries> =>
  context.collection('workout_series');

/** Gives a workout another copy of its plan. The client may be doing the earlier one right now, and still record it. */
export function switchCopy(
  context: Context,
  { id, copy_id: before, earlier_copies = [] }: Stored<Assigned>,
  copy_id: string,
): void {
  if (copy_id !== before)
    assigned(context).change(id, { copy_id, earlier_copies: [before, ...earlier_copies] });
}

/** The day on which its series or program has a workout or a nutrition plan, even if it was moved alone. */
export const scheduledDay = (day: SeriesDay & Pick<Assigned, 'assigned_date'>): string | null =>
  day.series_date ?? day.assigned_date;

/** Identifies a workout in a client's calendar: "2026-03-10 12" for plan 12, or "2026-03-10 rest" for a rest day. */
export const entryKey = (date: string | null, planId: string): string => `${date} ${planId}`;

export const scheduledKey = (day: Assigned): string => entryKey(scheduledDay(day), day.workout_id);

/** The first day that a series loses when it ends with this one, which may have been moved to a later day. */
export const firstEnded = (day: SeriesDay & Pick<Assigned, 'assigned_date'>): string =>
  [day.assigned_date ?? '', scheduledDay(day) ?? ''].sort()[0] ?? '';

/** For `sort`. Undated workouts come first. */
export const byDay = (a: Pick<Assigned, 'assigned_date'>, b: Pick<Assigned, 'assigned_date'>): number =>
  (a.assigned_date ?? '').localeCompare(b.assigned_date ?? '');

/** A client's assigned days of a plan. Assigning them again must not add them twice. */
export function assignedOf(context: Context, client: string, plan: string): Stored<Assigned>[] {
  const isSame = ({ client_id, workout_id, is_active }: Assigned) =>
    client_id === client && workout_id === plan && is_active === 1;
  // An undated workout can be assigned again once it is recorded.
  return assigned(context).where((day) => isSame(day) && (day.assigned_date !== null || !day.record_id));
}

export const assignedDates = (context: Context, client: string, plan: string): Set<string | null> =>
  new Set(assignedOf(context, client, plan).map(({ assigned_date }) => assigned_date));

/** The later days of the same series that aren't recorded or over. */
export function laterOf(
  context: Context,
  { series, assigned_date: day }: Assigned,
): readonly Stored<Assigned>[] {
  if (!series || !day) return [];
  const today = dayOf(context.now);
  const isLater = (other: string) => other > day && other >= today;
  return assigned(context).where(
    (other) => other.series === series && !other.record_id && isLater(other.assigned_date ?? ''),
  );
}

/** A removed workout, kept because the client may still record it. */
export interface RemovedAssigned extends Copy, Pick<Assigned, 'earlier_copies'> {
  readonly assign_id: string;
  /** The series that it was part of. */
  readonly series?: string | null;
}

export const removedAssigned = (context: Context): Collection<RemovedAssigned> =>
  context.collection('workout_taken_off');

/**
 * Removes workouts from a client. The client may be doing one of them right now, so those up to next week can
 * still be recorded.
 */
export function removeAssigned(context: Context, gone: readonly Stored<Assigned>[]): void {
  const soon = addDays(earliestToday(context.now), 7);
  for (const { id, client_id, workout_id, copy_id, earlier_copies, series, assigned_date } of gone) {
    assigned(context).remove(id);
    if ((assigned_date ?? '') <= soon)
      removedAssigned(context).add({
        assign_id: id,
        client_id,
        workout_id,
        copy_id,
        earlier_copies,
        series,
      });
  }
}

/** Tests whether a workout is still to be done. Past days don't count, recorded or not. */
export function isUpcomingTest({ now }: Pick<Context, 'now'>): (plan: Assigned) => boolean {
  const today = dayOf(now);
  return ({ is_active, record_id, assigned_date }) =>
    is_active === 1 && !record_id && (!assigned_date || assigned_date >= today);
}

/**
 * Tests whether the signed-in user can see which plans and programs a client has. All trainers share the
 * plans, but need the right to see clients.
 */
export const clientAccessTest = (context: Context): ((clientId: string) => boolean) =>
  context.isClient || context.allowed(TrainerConstants.CLIENTS_PERMISSION)
    ? clientVisibilityTest(context)
    : () => false;

/**
 * The upcoming workouts of all clients whom the signed-in user can see, and undated ones even if they are recorded, as
 * clients can do them again.
 */
export function availableWorkouts(context: Context): Stored<Assigned>[] {
  const [isUpcoming, sees] = [isUpcomingTest(context), clientAccessTest(context)];
  const isUndated = ({ is_active, assigned_date }: Assigned) => is_active === 1 && !assigned_date;
  return assigned(context).where((plan) => (isUpcoming(plan) || isUndated(plan)) && sees(plan.client_id));
}

export const upcomingWorkouts = (context: Context): Stored<Assigned>[] =>
  availableWorkouts(context).filter(isUpcomingTest(context));

/**
 * Returns the clients with upcoming workouts of a plan, if the signed-in user can see them. Create this once
 * per list.
 */
export function clientsByPlan(
  context: Context,
  workouts = upcomingWorkouts(context),
): (planId: string) => Stored<Client>[] {
  const byPlan = Map.groupBy(workouts, ({ workout_id }) => workout_id);
  return (planId) =>
    [...new Set(byPlan.get(planId)?.map(({ client_id }) => client_id))]
      .map((id) => context.clients.get(id))
      .sort((a, b) => fullName(a).localeCompare(fullName(b)));
}
