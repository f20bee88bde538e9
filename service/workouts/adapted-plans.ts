import { counted } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import {
  assigned,
  assignedOf,
  assignedSeries,
  availableWorkouts,
  byDay,
  clientAccessTest,
  laterOf,
  removedAssigned,
  switchCopy,
} from './assigned-record.ts';
import type { Assigned, Copy } from './assigned-record.ts';
import { copyOf, planCopies, plans, withDefaults } from './plan-record.ts';
import type { Plan, PlanItem } from './plan-record.ts';

// Each day of a client has a copy of its plan. If that copy was changed for the client, the day keeps it when the plan is
// changed or assigned again, unless the trainer decides otherwise.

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
  const assignedDays = assignedOf(context, client_id, workout_id).filter(({ assigned_date }) =>
    days.has(assigned_date),
  );
  const isKept = (day: Assigned) =>
    day.copy_id !== copy_id && (day.record_id !== null || isAdapted(context, day.copy_id));
  for (const day of assignedDays.filter((one) => !isKept(one))) switchCopy(context, day, copy_id);
  return assignedDays.filter(isKept);
}

/**
 * The latest version of a plan that was changed for this client, even if it was archived or removed. For a series, the
 * version for all its days counts, not that of a single one.
 */
function adaptedFor(context: Context, clientId: string, planId: string): string | undefined {
  const isMatch = ({ client_id, workout_id }: Copy) => client_id === clientId && workout_id === planId;
  const isForAll = (day: Copy & { readonly series?: string | null }) => isMatch(day) && !day.series;
  const versions = [
    ...removedAssigned(context)
      .where(isForAll)
      .map(({ copy_id }) => ({ copy_id, last: '' })),
    ...assigned(context)
      .where(isForAll)
      .map(({ copy_id, assigned_date }) => ({ copy_id, last: assigned_date ?? '' })),
    ...assignedSeries(context)
      .where(isMatch)
      .map(({ copy_id, made_until }) => ({ copy_id, last: made_until })),
  ];
  return versions
    .filter(({ copy_id }) => isAdapted(context, copy_id))
    .sort((a, b) => a.last.localeCompare(b.last))
    .at(-1)?.copy_id;
}

/** Whether any of these days have the library's version although the client has a version of their own. */
export function lackClientChanges(context: Context, days: readonly Assigned[]): boolean {
  const unchanged = days.filter(({ copy_id, record_id }) => !record_id && !isAdapted(context, copy_id));
  // Thousands of days may share a few plans, so only one day of each client and plan is checked.
  const distinct = new Map(unchanged.map((day) => [`${day.client_id} ${day.workout_id}`, day]));
  return [...distinct.values()].some((day) => adaptedFor(context, day.client_id, day.workout_id));
}

/** Available days of a plan that were changed for one client, for clients visible to the signed-in user. */
export const adaptedDays = (context: Context, planId: string): Stored<Assigned>[] =>
  availableWorkouts(context).filter(
    ({ workout_id, copy_id }) => workout_id === planId && isAdapted(context, copy_id),
  );

/**
 * Gives available days the current version of a plan, for clients visible to the signed-in user. Days changed
 * for one client keep their version, unless `adaptedToo` has the client.
 */
export function syncCopies(context: Context, workout_id: string, adaptedToo: readonly string[] = []): void {
  const copy_id = copyOf(context, workout_id);
  const sees = clientAccessTest(context);
  const isAffected = (copy: Copy) =>
    copy.workout_id === workout_id &&
    sees(copy.client_id) &&
    (adaptedToo.includes(copy.client_id) || !isAdapted(context, copy.copy_id));
  for (const day of availableWorkouts(context).filter(isAffected)) switchCopy(context, day, copy_id);
  for (const { id } of assignedSeries(context).where(isAffected))
    assignedSeries(context).change(id, { copy_id });
}

/**
 * Gives this day and, with `isSeries`, the later ones a copy that was changed for the client. Returns the later days that
 * keep another version: those that were changed alone, and those outside the series.
 */
export function changeCopy(
  context: Context,
  day: Stored<Assigned>,
  copy_id: string,
  isSeries: boolean,
): readonly (string | null)[] {
  switchCopy(context, day, copy_id);
  if (!isSeries) return [];
  const series = assignedSeries(context).find(day.series);
  const isShared = (other: Copy) =>
    [day.copy_id, series?.copy_id].includes(other.copy_id) || !isAdapted(context, other.copy_id);
  for (const other of laterOf(context, day).filter(isShared)) switchCopy(context, other, copy_id);
  if (series) assignedSeries(context).change(series.id, { copy_id });
  return assignedOf(context, day.client_id, day.workout_id)
    .filter((other) => !other.record_id && other.copy_id !== copy_id)
    .map(({ assigned_date }) => assigned_date)
    .filter((date) => (date ?? '') > (day.assigned_date ?? ''));
}

/**
 * Gives an exercise that replaces another one the id from the client's latest day with it, so that they find their last
 * weights. If it occurs twice, such as to warm up, it isn't clear which one continues, so it starts anew.
 */
export function withEarlierIds(
  context: Context,
  day: Stored<Assigned>,
  items: readonly PlanItem[],
): readonly PlanItem[] {
  const latestFirst = assignedOf(context, day.client_id, day.workout_id).sort(byDay).toReversed();
  // The day itself comes first, as its own exercises keep their ids.
  const copies = new Set([day, ...latestFirst].map(({ copy_id }) => copy_id));
  const versions = [...copies].map((id) => planCopies(context).get(id).items);
  return items.map((item) => {
    const isSame = ({ name }: PlanItem) => name === item.name;
    const [earlier, ...others] = versions.find((version) => version.some(isSame))?.filter(isSame) ?? [];
    const isClear = earlier && !others.length && items.filter(isSame).length === 1;
    return isClear ? { ...item, qz_exercise_record_id: earlier.qz_exercise_record_id } : item;
  });
}

/** The clients' own versions of these plans, for those who have one. */
export const adaptedPlans = (
  context: Context,
  clients: readonly string[],
  planIds: Iterable<string>,
): readonly Copy[] => {
  const existing = [...planIds].filter((id) => plans(context).find(id));
  return clients.flatMap((client_id) =>
    existing.flatMap((workout_id) => {
      const copy_id = adaptedFor(context, client_id, workout_id);
      return copy_id ? { client_id, workout_id, copy_id } : [];
    }),
  );
};

/**
 * Lists what was changed for clients, so that the trainer can decide whether new days get the changes.
 * `isNamed` adds the name of the plan.
 */
export const listAdaptedChanges = (context: Context, adapted: readonly Copy[], isNamed = false): object =>
  changesResponse(
    context,
    adapted.map(({ client_id, workout_id, copy_id }) => {
      const plan = plans(context).get(workout_id);
      const [was, now] = [namesIn(withDefaults(plan)), namesIn(planCopies(context).get(copy_id))];
      const change = changeText(was, now) || 'different sets or notes';
      return { client_id, change: isNamed ? `${plan.name} (${change})` : change };
    }),
  );

/**
 * Names clients whose days lack their own changes although the trainer asked for them, because a colleague
 * has just assigned the same days.
 */
export const unchangedResponse = (context: Context, clients: readonly string[]): object => ({
  unchanged_for: clients.map((id) => fullName(context.clients.get(id))),
});

const namesIn = ({ items, exercises }: Plan) => [...items, ...exercises].map(({ name }) => name);

export const changesResponse = (
  context: Context,
  changes: readonly { readonly client_id: string; readonly change: string }[],
): object => ({
  error: 'This plan was changed for a client.',
  changed_for: changes.map(({ client_id, change }) => ({
    client_name: fullName(context.clients.get(client_id)),
    change,
  })),
});

/** "6 exercises removed, Leg press added"; "" if both have the same ones. */
export function changeText(before: readonly string[], after: readonly string[], noun = 'exercise'): string {
  const difference = (names: readonly string[], others: readonly string[], change: string) => {
    const found = [...new Set(names)].filter((name) => !others.includes(name));
    return found.length
      ? [`${found.length > 2 ? counted(found.length, noun) : found.join(' and ')} ${change}`]
      : [];
  };
  return [...difference(before, after, 'removed'), ...difference(after, before, 'added')].join(', ');
}
