import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { advanceSeries, daysUntilNow, endBefore, passOn, startOrContinue } from '../series/series-days.ts';
import type { Owner } from '../series/series-days.ts';
import { isAdapted, replaceCopies } from './adapted-plans.ts';
import {
  assigned,
  assignedDates,
  assignedOf,
  assignedSeries,
  entryKey,
  firstEnded,
  laterOf,
  removeAssigned,
  scheduledDay,
  scheduledKey,
  upcomingWorkouts,
} from './assigned-record.ts';
import type { Assigned, AssignedSeries, Copy } from './assigned-record.ts';
import type { Schedule } from './assigned-schedule.ts';
import { copyOf } from './plan-record.ts';
import { entriesOf, programAssigns } from './program-record.ts';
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

const keyOf = ({ client_id, workout_id, assigned_date }: Copy & Partial<Assigned>) =>
  [client_id, workout_id, assigned_date].join();

/** Adds workouts. Removes an archived one of the same day, as the client would see both, but could record only one. */
export function addAll(context: Context, added: readonly (Copy & Partial<Assigned>)[]): void {
  const keys = new Set(added.filter(({ assigned_date }) => assigned_date).map(keyOf));
  const isReplaced = (plan: Assigned) => !plan.is_active && !plan.record_id && keys.has(keyOf(plan));
  removeAssigned(context, assigned(context).where(isReplaced));
  for (const plan of added) addAssigned(context, plan);
}

/** A day that stays as it is although the plan was assigned again. */
type KeptDay = Pick<Assigned, 'client_id' | 'assigned_date'>;

/**
 * Assigns a plan to clients: the library's current version, unless `copyFor` returns other copies. Returns
 * the days on which clients keep their version, or which were moved or removed for them.
 */
export function assignPlan(
  context: Context,
  clients: readonly string[],
  workout_id: string,
  { days, series }: Schedule,
  copyFor: (client: string) => string = () => copyOf(context, workout_id),
): readonly KeptDay[] {
  const [day] = days;
  const isDone = (client: string) =>
    assignedOf(context, client, workout_id).some(
      (plan) => plan.assigned_date === day && plan.record_id !== null,
    );
  // No client would get a new workout.
  if (!series && day && clients.every(isDone)) throw refuseRecorded();
  const kept: KeptDay[] = [];
  for (const client_id of clients) {
    const copy = { client_id, workout_id, copy_id: copyFor(client_id) };
    kept.push(...replaceCopies(context, copy, new Set(days)));
    if (series) kept.push(...startSeries(context, { ...copy, ...series, made_until: '' }, days));
    else assignFreeDays(context, copy, days);
  }
  return kept;
}

function assignFreeDays(
  context: Context,
  { client_id, workout_id, copy_id }: Copy,
  days: readonly (string | null)[],
  series: string | null = null,
): void {
  const dates = assignedDates(context, client_id, workout_id);
  const free = days.filter((day) => !dates.has(day));
  addAll(
    context,
    free.map((assigned_date) => ({ client_id, workout_id, copy_id, assigned_date, series })),
  );
}

/**
 * Starts a series, or continues one that has the same days. Days that were moved or removed alone stay that way, and are
 * returned. Other series that share days with this one switch to the same copy.
 */
function startSeries(
  context: Context,
  plan: AssignedSeries,
  days: readonly (string | null)[],
): readonly KeptDay[] {
  const { client_id, workout_id, copy_id } = plan;
  const own = assignedOf(context, client_id, workout_id);
  const shared = own.filter((day) => days.includes(day.assigned_date));
  const seriesIds = new Set(shared.map(({ series }) => series));
  const all = assignedSeries(context);
  for (const { id } of all.where((other) => seriesIds.has(other.id) && !isAdapted(context, other.copy_id)))
    all.change(id, { copy_id });

  const others = all.where((other) => other.client_id === client_id && other.workout_id === workout_id);
  const present = { others, scheduled: new Set(own.map(scheduledDay)) };
  const { series, newDays } = startOrContinue(context, all, plan, days, present, { copy_id });
  if (newDays.length) assignFreeDays(context, series, newDays, series.id);
  const dates = assignedDates(context, client_id, workout_id);
  return days.filter((day) => !dates.has(day)).map((assigned_date) => ({ client_id, assigned_date }));
}

export function continueAll(context: Context): void {
  for (const series of assignedSeries(context).all()) {
    const days = advanceSeries(context, assignedSeries(context), series);
    if (days.length) assignFreeDays(context, series, days, series.id);
  }
}

const currentKey = (day: Assigned) => entryKey(day.assigned_date, day.workout_id);

/** The `entryKey` of each workout in a client's calendar, except for archived ones. */
export const presentKeys = (context: Context, client: string): ReadonlySet<string> =>
  new Set(
    assigned(context)
      .where(({ client_id, is_active }) => client_id === client && is_active === 1)
      .map(currentKey),
  );

/** The client's other series and programs, which may have the same workouts as the one with this id. */
export function otherOwners(context: Context, client: string, ownId: string): readonly Owner<Assigned>[] {
  const isOther = ({ id, client_id }: Stored<Pick<Copy, 'client_id'>>) =>
    client_id === client && id !== ownId;
  const present = presentKeys(context, client);
  /** Whether the series or program needs a day that was moved, as it has no other one in its place. */
  const isNeeded = (day: Assigned) => {
    const key = scheduledKey(day);
    return key === currentKey(day) || !present.has(key);
  };
  const ownerOf = (entries: Pick<ReadonlySet<string>, 'has'>, fields: Partial<Assigned>) => ({
    has: (day: Assigned) => entries.has(scheduledKey(day)) && isNeeded(day),
    fields: { series: null, program_assign_id: null, ...fields },
  });
  return [
    ...assignedSeries(context)
      .where(isOther)
      .map((series) => {
        const keys = daysUntilNow(series).map((date) => entryKey(date, series.workout_id));
        return ownerOf(new Set(keys), { series: series.id });
      }),
    ...programAssigns(context)
      .where((program) => isOther(program) && !program.is_archived)
      .map((program) => ownerOf(entriesOf(program), { program_assign_id: program.id })),
  ];
}

/**
 * Removes a day from a client and, with `isSeries`, all later ones of its series. Returns the days that stay, as another
 * series or program has them too.
 */
export function unassign(
  context: Context,
  plan: Stored<Assigned>,
  isSeries = false,
): readonly (string | null)[] {
  const series = isSeries ? assignedSeries(context).find(plan.series) : undefined;
  if (!series || !plan.assigned_date) {
    removeAssigned(context, [plan]);
    return [];
  }
  const own = [plan, ...laterOf(context, plan)];
  assignedSeries(context).change(series.id, endBefore(series, firstEnded(plan)));
  const gone = passOn(assigned(context), own, otherOwners(context, plan.client_id, series.id));
  removeAssigned(context, gone);
  return own.filter((day) => !gone.includes(day)).map(({ assigned_date }) => assigned_date);
}

/** Removes a plan from a client, except for recorded and past days. */
export function unassignAll(context: Context, clientId: string, planId: string): void {
  const isMatch = (plan: Copy) => plan.client_id === clientId && plan.workout_id === planId;
  removeAssigned(context, upcomingWorkouts(context).filter(isMatch));
  for (const series of assignedSeries(context).where(isMatch))
    assignedSeries(context).change(series.id, endBefore(series, dayOf(context.now)));
}
