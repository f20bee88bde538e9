import { isDeepStrictEqual } from 'node:util';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag, idOf, omit } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { keptNote, NOT_CHANGED } from '../series/series-days.ts';
import { changeText } from '../workouts/adapted-plans.ts';
import { clientAccessTest } from '../workouts/assigned-record.ts';
import { assignedDays, assignedSeries, daysFrom, daysWith, holdersOf } from './assigned-record.ts';
import type { AssignedDay, Copy, Series } from './assigned-record.ts';
import { requestedFood } from './food-record.ts';
import { foodsOf, hasChange, withChange, withoutFoods } from './plan-change.ts';
import { contentOf, nutritionPlans, planIn } from './plan-record.ts';
import type { NutritionPlan, PlanContent } from './plan-record.ts';

/** Changes a client's plans on these days and in these series, but not on other days that share the same copy. */
function changePlans(
  context: Context,
  holders: readonly Stored<AssignedDay | Series>[],
  changed: (plan: Stored<NutritionPlan>) => Partial<NutritionPlan>,
): void {
  const targetIds = new Set(holders.map(({ id }) => id));
  const others = holdersOf(context).filter(({ id }) => !targetIds.has(id));
  const shared = new Set(others.map(({ plan_id }) => plan_id));
  for (const [id, group] of Map.groupBy(holders, ({ plan_id }) => plan_id)) {
    const before = nutritionPlans(context).get(id);
    const plan = { ...before, ...changed(before) };
    if (isDeepStrictEqual(plan, { ...before })) continue;
    // Change a copy in place if it isn't shared, as the client may be about to open it by its id.
    if (!shared.has(id)) {
      nutritionPlans(context).change(id, plan);
      continue;
    }
    const { id: plan_id } = nutritionPlans(context).add(omit(plan, 'id'));
    for (const holder of group)
      if ('made_until' in holder) assignedSeries(context).change(holder.id, { plan_id });
      else assignedDays(context).change(holder.id, { plan_id });
  }
}

const seriesOf = (context: Context, days: readonly AssignedDay[]) =>
  [...new Set(days.map(({ series }) => series))].flatMap((id) => assignedSeries(context).find(id) ?? []);

/** Changes a client's plan on one day and, if requested, on the later days of its series. */
export function saveCopy(request: Fields, context: Context): object {
  context.requireRight(TrainerConstants.CLIENTS_PERMISSION);
  const client_id = clientFor(context, idOf(request['cid'])).id;
  const day = assignedDays(context).get(request['nutrition_assign_id']);
  if (day.client_id !== client_id) throw refuse('This plan no longer exists.');
  const isForAll = Boolean(flag(request['is_recurring']));
  const before = contentOf(nutritionPlans(context).get(day.plan_id));
  const after = planIn(request, context, before);
  const series = isForAll ? seriesOf(context, [day]) : [];
  // A later day keeps its own changes. The others have the plan of the series.
  const isShared = ({ id }: Stored<NutritionPlan>) => series.some(({ plan_id }) => plan_id === id);
  changePlans(context, [...daysFrom(context, day, isForAll), ...series], (plan) =>
    withChange(contentOf(plan), before, after, isShared(plan) ? 'mine' : 'theirs'),
  );
  return {
    success: true,
    ...keptNote(NOT_CHANGED, isForAll ? daysWithout(context, day, before, after) : []),
  };
}

/** Returns later days on which the client's version of this plan doesn't have all of a change. */
function daysWithout(
  context: Context,
  day: Stored<AssignedDay>,
  before: PlanContent,
  after: PlanContent,
): readonly (string | null)[] {
  // The same change may have been saved before, and the reply lost.
  const isSaved = isDeepStrictEqual(before, after);
  const isWithout = (id: string) => {
    const plan = contentOf(nutritionPlans(context).get(id));
    return isSaved ? !isDeepStrictEqual(plan, after) : !hasChange(plan, before, after);
  };
  const later = daysWith(context, day.client_id, day.source_id).filter(
    (other) => (other.assigned_date ?? '') > (day.assigned_date ?? ''),
  );
  const plans = new Set([...new Set(later.map(({ plan_id }) => plan_id))].filter(isWithout));
  return later.filter(({ plan_id }) => plans.has(plan_id)).map(({ assigned_date }) => assigned_date);
}

/** The foods that were removed from a client's copy, which was made of `original`. */
function removedFrom(copy: NutritionPlan, original: PlanContent): readonly string[] {
  const own = foodsOf(copy.meals);
  const all = new Set([...foodsOf(original.meals), ...(copy.removed_foods ?? [])]);
  return [...all].filter((food) => !own.has(food));
}

/**
 * The latest version of the business's plan with the changes that were made for a client. `before` is the previous
 * version, for copies without `made_of`.
 */
export function updatedCopy(
  copy: NutritionPlan,
  latest: PlanContent,
  before = latest,
): PlanContent & Pick<NutritionPlan, 'made_of' | 'removed_foods'> {
  const original = copy.made_of ?? before;
  const removed_foods = removedFrom(copy, original);
  const allowed = { ...latest, meals: withoutFoods(latest.meals, removed_foods) };
  return { ...withChange(contentOf(copy), original, allowed), made_of: latest, removed_foods };
}

/** Whether a client's copy was changed since it was made, or lacks a food of the plan that was removed before. */
export const isChanged = (copy: NutritionPlan, plan: NutritionPlan): boolean =>
  !isDeepStrictEqual(contentOf(copy), copy.made_of ?? contentOf(plan)) ||
  removedFrom(copy, copy).some((food) => foodsOf(plan.meals).has(food));

/**
 * Returns the latest copy of the plan that was changed for this client, even if it was removed since. For a series, the
 * copy for all its days counts, not that of a single one.
 */
export function changedFor(
  context: Context,
  clientId: string,
  plan: Stored<NutritionPlan>,
): Stored<NutritionPlan> | undefined {
  const all = nutritionPlans(context);
  const isMatch = ({ client_id, source_id }: Copy) => client_id === clientId && source_id === plan.id;
  const versions = [
    ...assignedDays(context)
      .where((day) => isMatch(day) && !day.series)
      .map(({ plan_id, assigned_date }) => ({ copy: all.get(plan_id), last: assigned_date ?? '' })),
    ...assignedSeries(context)
      .where(isMatch)
      .map(({ plan_id, made_until }) => ({ copy: all.get(plan_id), last: made_until })),
  ];
  const latest = versions
    .filter(({ copy }) => isChanged(copy, plan))
    .sort((a, b) => a.last.localeCompare(b.last))
    .at(-1);
  return latest?.copy ?? all.where((copy) => copy.client_id === clientId && copy.removed_from === plan.id)[0];
}

/** "Peanuts removed, Almonds added" */
export function describeChange(context: Context, copy: NutritionPlan, plan: NutritionPlan): string {
  const original = copy.made_of ?? plan;
  const namesOf = (foods: Iterable<string>) => [...foods].map((id) => requestedFood(context, id).name);
  const before = [...foodsOf(original.meals), ...removedFrom(copy, original)];
  return changeText(namesOf(before), namesOf(foodsOf(copy.meals)), 'food') || 'different amounts or notes';
}

/** Past days are never changed. */
const isUpcoming = ({ now }: Context) => {
  const today = dayOf(now);
  return ({ assigned_date }: AssignedDay) => !assigned_date || assigned_date >= today;
};

/**
 * Updates these days to the latest version of the business's plan. Returns the days that still differ from it.
 * `before` is the previous version, for copies without `made_of`.
 */
export function updateDays(
  context: Context,
  days: readonly Stored<AssignedDay>[],
  plan: PlanContent,
  before?: PlanContent,
): readonly (string | null)[] {
  const upcoming = days.filter(isUpcoming(context));
  changePlans(context, [...upcoming, ...seriesOf(context, upcoming)], (copy) =>
    updatedCopy(copy, plan, before ?? contentOf(copy)),
  );
  const isSame = (day: Stored<AssignedDay>) => isDeepStrictEqual(contentOf(planNow(context, day)), plan);
  return days.filter((day) => !isSame(day)).map(({ assigned_date }) => assigned_date);
}

/** The client's plan on a day that was read before it was changed. */
const planNow = (context: Context, { id }: Stored<AssignedDay>): Stored<NutritionPlan> =>
  nutritionPlans(context).get(assignedDays(context).get(id).plan_id);

/** Whether a plan was changed for this client, but not on all of these days. */
export const lackChanges = (
  context: Context,
  clientId: string,
  days: readonly Stored<AssignedDay>[],
  plan: Stored<NutritionPlan>,
): boolean =>
  changedFor(context, clientId, plan) !== undefined &&
  days.some((day) => !isChanged(planNow(context, day), plan));

/** Upcoming days on which the signed-in trainer's clients have this plan. */
function upcomingDays(context: Context, planId: string): readonly Stored<AssignedDay>[] {
  const [isIncluded, canSee] = [isUpcoming(context), clientAccessTest(context)];
  return assignedDays(context).where(
    (day) => day.source_id === planId && isIncluded(day) && canSee(day.client_id),
  );
}

/** Updates the plan on the upcoming days of all clients who have it. */
export function updateAllClients(context: Context, plan: Stored<NutritionPlan>, before: PlanContent): void {
  updateDays(context, upcomingDays(context, plan.id), contentOf(plan), contentOf(before));
}

export const clientsWith = (context: Context, planId: string) =>
  [...new Set(upcomingDays(context, planId).map(({ client_id }) => client_id))]
    .map((id) => context.clients.get(id))
    .map((client) => ({ client_id: client.id, client_name: fullName(client) }))
    .sort((a, b) => a.client_name.localeCompare(b.client_name));
