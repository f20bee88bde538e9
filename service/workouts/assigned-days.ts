import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { addDays } from '../events/days.ts';
import { aheadOf, assigned, assignedSeries, byDay, takeOff, trainedBy } from './assigned-record.ts';
import type { Assigned, AssignedSeries, Copy } from './assigned-record.ts';
import { daysToMake } from './assigned-schedule.ts';
import type { Schedule } from './assigned-schedule.ts';
import { copyOf, planCopies } from './plan-record.ts';
import { refuseRecorded } from './workout-record.ts';

export const give = (context: Context, plan: Copy & Partial<Assigned>): Stored<Assigned> =>
  assigned(context).add({
    assigned_date: null,
    is_active: 1,
    series: null,
    program_assign_id: null,
    record_id: null,
    given_at: timeOf(context.now),
    ...plan,
  });

/** What a client has of a plan on its days: a second try, or a second series, doesn't double them. */
export function heldBy(context: Context, client: string, plan: string): Stored<Assigned>[] {
  const isSame = ({ client_id, workout_id, is_active }: Assigned) =>
    client_id === client && workout_id === plan && is_active === 1;
  // What was done without a day may be given again.
  return assigned(context).where(
    (other) => isSame(other) && (other.assigned_date !== null || !other.record_id),
  );
}

export const daysWith = (context: Context, client: string, plan: string): Set<string | null> =>
  new Set(heldBy(context, client, plan).map(({ assigned_date }) => assigned_date));

export const isAdapted = (context: Context, copyId: string): boolean =>
  Boolean(planCopies(context).find(copyId)?.is_adapted);

/**
 * The client gets this copy on those of the days that have another one by now. What is recorded stays, and so does what was
 * changed for the client alone: those are returned.
 */
export function renewHeld(
  context: Context,
  { client_id, workout_id, copy_id }: Copy,
  days: ReadonlySet<string | null>,
): Stored<Assigned>[] {
  const held = heldBy(context, client_id, workout_id).filter(({ assigned_date }) => days.has(assigned_date));
  const stays = (plan: Assigned) =>
    plan.copy_id !== copy_id && (plan.record_id !== null || isAdapted(context, plan.copy_id));
  for (const { id } of held.filter((plan) => !stays(plan))) assigned(context).change(id, { copy_id });
  return held.filter(stays);
}

/** A client's own version of a plan: the latest that was changed for that client alone, put away since or not. */
export const adaptedFor = (context: Context, client: string, plan: string): string | undefined =>
  assigned(context)
    .where(({ client_id, workout_id }) => client_id === client && workout_id === plan)
    .filter(({ copy_id }) => isAdapted(context, copy_id))
    .sort((one, other) => byDay(other, one))[0]?.copy_id;

/** Whether some of a client's days have a plan as the library has it, though it was changed for that client. */
export function lackChanges(context: Context, days: readonly Assigned[]): boolean {
  const unchanged = days.filter(({ copy_id, record_id }) => !record_id && !isAdapted(context, copy_id));
  // Thousands of days may have the same few plans.
  const clientsByPlan = new Map(unchanged.map(({ client_id, workout_id }) => [workout_id, client_id]));
  return [...clientsByPlan].some(([plan, client]) => adaptedFor(context, client, plan));
}

/**
 * Gives clients a plan: as the library has it now, unless `copyFor` names copies. Returns what they have on those days already, and
 * keep as it is.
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
    heldBy(context, client, workout_id).some((plan) => plan.assigned_date === day && plan.record_id !== null);
  // Nobody would get anything to do.
  if (!series && day && clients.every(isDone)) throw refuseRecorded();
  return clients.flatMap((client_id) => {
    const given = { client_id, workout_id, copy_id: copyFor(client_id) };
    const kept = renewHeld(context, given, new Set(days));
    if (series) begin(context, { ...given, ...series, made_until: '' }, new Set(days));
    else giveFree(context, given, days);
    return kept;
  });
}

/** Says how many of the days are new to the client. */
function giveFree(
  context: Context,
  { client_id, workout_id, copy_id }: Copy,
  days: readonly (string | null)[],
  series: string | null = null,
): number {
  const taken = daysWith(context, client_id, workout_id);
  const free = days.filter((day) => !taken.has(day));
  for (const assigned_date of free) give(context, { client_id, workout_id, copy_id, assigned_date, series });
  return free.length;
}

/** Other series that have some of these days go on with the same copy. */
function begin(context: Context, plan: AssignedSeries, days: ReadonlySet<string | null>): void {
  const held = heldBy(context, plan.client_id, plan.workout_id).filter((day) => days.has(day.assigned_date));
  const met = new Set(held.map(({ series }) => series));
  const all = assignedSeries(context);
  for (const { id } of all.where((other) => met.has(other.id) && !isAdapted(context, other.copy_id)))
    all.change(id, { copy_id: plan.copy_id });
  const series = all.add(plan);
  // The client had all of these days: nobody could end what has none.
  if (!continueSeries(context, series)) all.remove(series.id);
}

/** Says how many days are new. */
function continueSeries(context: Context, series: Stored<AssignedSeries>): number {
  const days = daysToMake(context, assignedSeries(context), series);
  return days.length && giveFree(context, series, days, series.id);
}

export function continueAll(context: Context): void {
  for (const series of assignedSeries(context).all()) continueSeries(context, series);
}

/** This one, and with `isSeries` those of its series that come after it and are still to be done. */
function withLater(context: Context, plan: Stored<Assigned>, isSeries: boolean): Stored<Assigned>[] {
  const { series, assigned_date: day } = plan;
  if (!isSeries || !series || !day) return [plan];
  const isLater = (other: Assigned) =>
    other.series === series && !other.record_id && (other.assigned_date ?? '') > day;
  return [plan, ...assigned(context).where(isLater)];
}

/** Takes a plan off a client, and with `isSeries` all later ones of its series. */
export function takeBack(context: Context, plan: Stored<Assigned>, isSeries = false): void {
  const { series, assigned_date: day } = plan;
  takeOff(context, withLater(context, plan, isSeries));
  if (isSeries && series && day) assignedSeries(context).change(series, { repeat_end: addDays(day, -1) });
}

/** Takes all that a client still has to do of a plan off that client. */
export function takeAllBack(context: Context, clientId: string, planId: string): void {
  const isTheirs = (plan: Copy) => plan.client_id === clientId && plan.workout_id === planId;
  const isAhead = aheadOf(context);
  takeOff(
    context,
    assigned(context).where((plan) => isTheirs(plan) && isAhead(plan)),
  );
  for (const { id } of assignedSeries(context).where(isTheirs)) assignedSeries(context).remove(id);
}

/** What is still to be done of a plan, and was changed for one client alone, as far as the asker looks after them. */
export function adaptedDays(context: Context, planId: string): Stored<Assigned>[] {
  const [isAhead, sees] = [aheadOf(context), trainedBy(context)];
  return assigned(context)
    .where((plan) => plan.workout_id === planId && sees(plan.client_id) && isAhead(plan))
    .filter(({ copy_id }) => isAdapted(context, copy_id));
}

/**
 * Those who still have a plan before them get it as it is now, as far as the asker looks after them. Where it was changed for one
 * client alone, only those do who are named.
 */
export function syncCopies(context: Context, workout_id: string, adaptedToo: readonly string[] = []): void {
  const copy_id = copyOf(context, workout_id);
  const [isAhead, sees] = [aheadOf(context), trainedBy(context)];
  const isMeant = (plan: Copy) =>
    plan.workout_id === workout_id &&
    sees(plan.client_id) &&
    (adaptedToo.includes(plan.client_id) || !isAdapted(context, plan.copy_id));
  for (const { id } of assigned(context).where((plan) => isMeant(plan) && isAhead(plan)))
    assigned(context).change(id, { copy_id });
  for (const { id } of assignedSeries(context).where(isMeant))
    assignedSeries(context).change(id, { copy_id });
}

/** A client's plan as changed for that client: this one, or all later ones too. Returns which later days keep the old one. */
export function changeCopy(
  context: Context,
  plan: Stored<Assigned>,
  copy_id: string,
  isSeries: boolean,
): readonly (string | null)[] {
  for (const { id } of withLater(context, plan, isSeries)) assigned(context).change(id, { copy_id });
  if (!isSeries) return [];
  if (plan.series) assignedSeries(context).change(plan.series, { copy_id });
  return heldBy(context, plan.client_id, plan.workout_id)
    .filter((other) => !other.record_id && other.copy_id !== copy_id)
    .map(({ assigned_date }) => assigned_date)
    .filter((day) => (day ?? '') > (plan.assigned_date ?? ''))
    .sort();
}
