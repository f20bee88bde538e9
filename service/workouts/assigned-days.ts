import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { addDays } from '../events/days.ts';
import {
  isUpcomingTest,
  assigned,
  assignedSeries,
  byDay,
  removeAssigned,
  clientAccessTest,
} from './assigned-record.ts';
import type { Assigned, AssignedSeries, Copy } from './assigned-record.ts';
import { daysToMake } from './assigned-schedule.ts';
import type { Schedule } from './assigned-schedule.ts';
import { copyOf, planCopies } from './plan-record.ts';
import { refuseRecorded } from './workout-record.ts';

export const addAssigned = (context: Context, plan: Copy & Partial<Assigned>): Stored<Assigned> =>
  assigned(context).add({
    assigned_date: null,
    is_active: 1,
    series: null,
    program_assign_id: null,
    record_id: null,
    given_at: timeOf(context.now),
    ...plan,
  });

/** A client's assigned days of a plan. Assigning them again must not add them twice. */
export function assignedOf(context: Context, client: string, plan: string): Stored<Assigned>[] {
  const isSame = ({ client_id, workout_id, is_active }: Assigned) =>
    client_id === client && workout_id === plan && is_active === 1;
  // An undated workout can be assigned again once it is recorded.
  return assigned(context).where((day) => isSame(day) && (day.assigned_date !== null || !day.record_id));
}

export const assignedDates = (context: Context, client: string, plan: string): Set<string | null> =>
  new Set(assignedOf(context, client, plan).map(({ assigned_date }) => assigned_date));

export const isAdapted = (context: Context, copyId: string): boolean =>
  Boolean(planCopies(context).find(copyId)?.is_adapted);

/**
 * Switches a client's days to this copy of the plan. Days that are recorded, or have changes for this client,
 * keep theirs and are returned.
 */
export function replaceCopies(
  context: Context,
  { client_id, workout_id, copy_id }: Copy,
  days: ReadonlySet<string | null>,
): Stored<Assigned>[] {
  const holding = assignedOf(context, client_id, workout_id).filter(({ assigned_date }) =>
    days.has(assigned_date),
  );
  const isKept = (plan: Assigned) =>
    plan.copy_id !== copy_id && (plan.record_id !== null || isAdapted(context, plan.copy_id));
  for (const { id } of holding.filter((plan) => !isKept(plan))) assigned(context).change(id, { copy_id });
  return holding.filter(isKept);
}

/** The latest version of a plan that was changed for this client alone, even if it has been archived. */
export const adaptedFor = (context: Context, client: string, plan: string): string | undefined =>
  assigned(context)
    .where(({ client_id, workout_id }) => client_id === client && workout_id === plan)
    .filter(({ copy_id }) => isAdapted(context, copy_id))
    .sort((a, b) => byDay(b, a))[0]?.copy_id;

/** Whether any of these days have the library's version although the client has a version of their own. */
export function lackClientChanges(context: Context, days: readonly Assigned[]): boolean {
  const unchanged = days.filter(({ copy_id, record_id }) => !record_id && !isAdapted(context, copy_id));
  // Thousands of days may share a few plans.
  const clientsByPlan = new Map(unchanged.map(({ client_id, workout_id }) => [workout_id, client_id]));
  return [...clientsByPlan].some(([plan, client]) => adaptedFor(context, client, plan));
}

/**
 * Assigns a plan to clients: the library's current version, unless `copyFor` returns other copies. Returns
 * the days that clients already had and that keep their version.
 */
export function assignPlan(
  context: Context,
  clients: readonly string[],
  workout_id: string,
  { days, series }: Schedule,
  copyFor: (client: string) => string = () => copyOf(context, workout_id),
): Stored<Assigned>[] {
  const [day] = days;
  const isDone = (client: string) =>
    assignedOf(context, client, workout_id).some(
      (plan) => plan.assigned_date === day && plan.record_id !== null,
    );
  // No client would get a new workout.
  if (!series && day && clients.every(isDone)) throw refuseRecorded();
  return clients.flatMap((client_id) => {
    const copy = { client_id, workout_id, copy_id: copyFor(client_id) };
    const kept = replaceCopies(context, copy, new Set(days));
    if (series) startSeries(context, { ...copy, ...series, made_until: '' }, new Set(days));
    else assignFreeDays(context, copy, days);
    return kept;
  });
}

/** Returns the number of days added. */
function assignFreeDays(
  context: Context,
  { client_id, workout_id, copy_id }: Copy,
  days: readonly (string | null)[],
  series: string | null = null,
): number {
  const dates = assignedDates(context, client_id, workout_id);
  const free = days.filter((day) => !dates.has(day));
  for (const assigned_date of free)
    addAssigned(context, { client_id, workout_id, copy_id, assigned_date, series });
  return free.length;
}

/** Other series that share days with this one switch to the same copy. */
function startSeries(context: Context, plan: AssignedSeries, days: ReadonlySet<string | null>): void {
  const holding = assignedOf(context, plan.client_id, plan.workout_id).filter((day) =>
    days.has(day.assigned_date),
  );
  const seriesIds = new Set(holding.map(({ series }) => series));
  const all = assignedSeries(context);
  for (const { id } of all.where((other) => seriesIds.has(other.id) && !isAdapted(context, other.copy_id)))
    all.change(id, { copy_id: plan.copy_id });
  const series = all.add(plan);
  // The client already had all these days. A series without days could never be ended.
  if (!continueSeries(context, series)) all.remove(series.id);
}

/** Returns the number of days added. */
function continueSeries(context: Context, series: Stored<AssignedSeries>): number {
  const days = daysToMake(context, assignedSeries(context), series);
  return days.length && assignFreeDays(context, series, days, series.id);
}

export function continueAll(context: Context): void {
  for (const series of assignedSeries(context).all()) continueSeries(context, series);
}

/** This day and, with `isSeries`, all later days of its series that aren't recorded. */
function withLater(context: Context, plan: Stored<Assigned>, isSeries: boolean): Stored<Assigned>[] {
  const { series, assigned_date: day } = plan;
  if (!isSeries || !series || !day) return [plan];
  const isLater = (other: Assigned) =>
    other.series === series && !other.record_id && (other.assigned_date ?? '') > day;
  return [plan, ...assigned(context).where(isLater)];
}

/** Removes a day from a client and, with `isSeries`, all later ones of its series. */
export function unassign(context: Context, plan: Stored<Assigned>, isSeries = false): void {
  const { series, assigned_date: day } = plan;
  removeAssigned(context, withLater(context, plan, isSeries));
  if (isSeries && series && day) assignedSeries(context).change(series, { repeat_end: addDays(day, -1) });
}

/** Removes a plan from a client, except for recorded and past days. */
export function unassignAll(context: Context, clientId: string, planId: string): void {
  const isMatch = (plan: Copy) => plan.client_id === clientId && plan.workout_id === planId;
  const isAhead = isUpcomingTest(context);
  removeAssigned(
    context,
    assigned(context).where((plan) => isMatch(plan) && isAhead(plan)),
  );
  for (const { id } of assignedSeries(context).where(isMatch)) assignedSeries(context).remove(id);
}

/** Upcoming days of a plan that were changed for one client, for clients visible to the signed-in user. */
export function adaptedDays(context: Context, planId: string): Stored<Assigned>[] {
  const [isAhead, sees] = [isUpcomingTest(context), clientAccessTest(context)];
  return assigned(context)
    .where((plan) => plan.workout_id === planId && sees(plan.client_id) && isAhead(plan))
    .filter(({ copy_id }) => isAdapted(context, copy_id));
}

/**
 * Gives upcoming days the current version of a plan, for clients visible to the signed-in user. Days changed
 * for one client keep their version, unless `adaptedToo` has the client.
 */
export function syncCopies(context: Context, workout_id: string, adaptedToo: readonly string[] = []): void {
  const copy_id = copyOf(context, workout_id);
  const [isAhead, sees] = [isUpcomingTest(context), clientAccessTest(context)];
  const isAffected = (plan: Copy) =>
    plan.workout_id === workout_id &&
    sees(plan.client_id) &&
    (adaptedToo.includes(plan.client_id) || !isAdapted(context, plan.copy_id));
  for (const { id } of assigned(context).where((plan) => isAffected(plan) && isAhead(plan)))
    assigned(context).change(id, { copy_id });
  for (const { id } of assignedSeries(context).where(isAffected))
    assignedSeries(context).change(id, { copy_id });
}

/**
 * Gives this day, or with `isSeries` all later ones too, a copy changed for the client. Returns the later
 * days outside the series, which keep the old one.
 */
export function changeCopy(
  context: Context,
  plan: Stored<Assigned>,
  copy_id: string,
  isSeries: boolean,
): readonly (string | null)[] {
  for (const { id } of withLater(context, plan, isSeries)) assigned(context).change(id, { copy_id });
  if (!isSeries) return [];
  if (plan.series) assignedSeries(context).change(plan.series, { copy_id });
  return assignedOf(context, plan.client_id, plan.workout_id)
    .filter((other) => !other.record_id && other.copy_id !== copy_id)
    .map(({ assigned_date }) => assigned_date)
    .filter((day) => (day ?? '') > (plan.assigned_date ?? ''))
    .sort();
}
