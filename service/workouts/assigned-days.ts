import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { chosenDays, reachOf } from '../events/series.ts';
import type { Repeat } from '../events/series.ts';
import { addDays } from '../events/days.ts';
import { aheadOf, assigned, assignedSeries, takeOff, trainedBy } from './assigned-record.ts';
import type { Assigned, AssignedSeries } from './assigned-record.ts';
import { copyOf, planCopies } from './plan-record.ts';
import { refuseRecorded } from './workout-record.ts';

type Given = Pick<Assigned, 'client_id' | 'workout_id' | 'copy_id'> & Partial<Assigned>;

export const give = (context: Context, plan: Given): Stored<Assigned> =>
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
function heldBy(context: Context, client: string, plan: string): Stored<Assigned>[] {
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
  { client_id, workout_id, copy_id }: Given,
  days: ReadonlySet<string | null>,
): Stored<Assigned>[] {
  const held = heldBy(context, client_id, workout_id).filter(({ assigned_date }) => days.has(assigned_date));
  const stays = (plan: Assigned) =>
    plan.copy_id !== copy_id && (plan.record_id !== null || isAdapted(context, plan.copy_id));
  for (const { id } of held.filter((plan) => !stays(plan))) assigned(context).change(id, { copy_id });
  return held.filter(stays);
}

/** A client's own version of a plan: the latest that was changed for that client alone. */
export const adaptedFor = (context: Context, client: string, plan: string): string | undefined =>
  heldBy(context, client, plan)
    .filter(({ copy_id }) => isAdapted(context, copy_id))
    .sort((one, other) => (other.assigned_date ?? '').localeCompare(one.assigned_date ?? ''))[0]?.copy_id;

/** Which copy of a plan each client gets. */
type CopyFor = (client: string) => string;

/**
 * Gives clients a plan for one day, or for none: as the library has it now, unless `copyFor` names copies. Returns what they
 * have on that day already, and keep as it is.
 */
export function assignOnce(
  context: Context,
  clients: readonly string[],
  workout_id: string,
  assigned_date: string | null,
  copyFor: CopyFor = () => copyOf(context, workout_id),
): Stored<Assigned>[] {
  const isDone = (client: string) =>
    heldBy(context, client, workout_id).some(
      (plan) => plan.assigned_date === assigned_date && plan.record_id !== null,
    );
  // Nobody would get anything to do.
  if (assigned_date && clients.every(isDone)) throw refuseRecorded();
  return clients.flatMap((client_id) => {
    const copy_id = copyFor(client_id);
    if (daysWith(context, client_id, workout_id).has(assigned_date))
      return renewHeld(context, { client_id, workout_id, copy_id }, new Set([assigned_date]));
    give(context, { client_id, workout_id, copy_id, assigned_date });
    return [];
  });
}

/** The same again and again, for a year ahead; the rest follows day by day. */
export function assignSeries(
  context: Context,
  clients: readonly string[],
  workout_id: string,
  start: string,
  repeat: Repeat,
  copyFor: CopyFor = () => copyOf(context, workout_id),
): Stored<Assigned>[] {
  return clients.flatMap((client_id) => {
    const given = { client_id, workout_id, copy_id: copyFor(client_id) };
    const days = new Set(chosenDays(repeat, start, reachOf(repeat, start, context.now)));
    const kept = renewHeld(context, given, days);
    renewSeries(context, given, days);
    // Nothing is made yet.
    const made_until = addDays(start, -1);
    const series = assignedSeries(context).add({ ...repeat, ...given, start, made_until });
    // The client had all of these days: nobody could end what has none.
    if (!continueSeries(context, series)) assignedSeries(context).remove(series.id);
    return kept;
  });
}

/** Series that have some of these days go on with the same copy. */
function renewSeries(context: Context, given: Given, days: ReadonlySet<string | null>): void {
  const held = heldBy(context, given.client_id, given.workout_id);
  const met = new Set(held.filter((plan) => days.has(plan.assigned_date)).map(({ series }) => series));
  for (const { id, copy_id } of assignedSeries(context).where(
    ({ client_id }) => client_id === given.client_id,
  ))
    if (met.has(id) && !isAdapted(context, copy_id))
      assignedSeries(context).change(id, { copy_id: given.copy_id });
}

/** Adds the days that a series has come to reach, and says how many. */
function continueSeries(context: Context, series: Stored<AssignedSeries>): number {
  const until = reachOf(series, series.start, context.now);
  if (until <= series.made_until) return 0;
  const { id, client_id, workout_id, copy_id, made_until } = series;
  const taken = daysWith(context, client_id, workout_id);
  const days = chosenDays(series, series.start, until).filter((day) => day > made_until && !taken.has(day));
  for (const assigned_date of days)
    give(context, { client_id, workout_id, copy_id, assigned_date, series: id });
  assignedSeries(context).change(id, { made_until: until });
  return days.length;
}

export function continueAll(context: Context): void {
  for (const series of assignedSeries(context).all()) continueSeries(context, series);
}

/** Those of the same series that come after this one and are still to be done. */
export function laterOf(context: Context, { series, assigned_date }: Assigned): Stored<Assigned>[] {
  if (!series || !assigned_date) return [];
  return assigned(context).where(
    (other) => other.series === series && !other.record_id && (other.assigned_date ?? '') > assigned_date,
  );
}

/** Takes a plan off a client, and with `isSeries` all later ones of its series. */
export function takeBack(context: Context, plan: Stored<Assigned>, isSeries = false): void {
  takeOff(context, [plan, ...(isSeries ? laterOf(context, plan) : [])]);
  if (isSeries && plan.series) endSeries(context, plan.series, plan.assigned_date);
}

function endSeries(context: Context, id: string, day: string | null): void {
  if (day) assignedSeries(context).change(id, { repeat_end: addDays(day, -1) });
}

/** Takes all that a client still has to do of a plan off that client. */
export function takeAllBack(context: Context, clientId: string, planId: string): void {
  const isTheirs = (plan: { readonly client_id: string; readonly workout_id: string }) =>
    plan.client_id === clientId && plan.workout_id === planId;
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
  const isMeant = (plan: {
    readonly client_id: string;
    readonly workout_id: string;
    readonly copy_id: string;
  }) =>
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
  const changed = [plan, ...(isSeries ? laterOf(context, plan) : [])];
  for (const { id } of changed) assigned(context).change(id, { copy_id });
  if (!isSeries) return [];
  if (plan.series) assignedSeries(context).change(plan.series, { copy_id });
  return heldBy(context, plan.client_id, plan.workout_id)
    .filter((other) => !other.record_id && other.copy_id !== copy_id)
    .map(({ assigned_date }) => assigned_date)
    .filter((day) => (day ?? '') > (plan.assigned_date ?? ''))
    .sort();
}
