import { isDeepStrictEqual } from 'node:util';
import { merge } from '../../src/app/core/records/merge.ts';
import { omit } from '../core/values.ts';
import type { Meal, MealFood, PlanContent } from './plan-record.ts';

/** Whose value is used if both versions have changed it: "mine" is that of the change, "theirs" that of the current version. */
type Winner = 'mine' | 'theirs';

/**
 * Applies the changes between `before` and `after` to another version of the plan. A food that was removed from either is
 * removed from every meal, as the client may not be able to eat it.
 */
export function withChange(
  plan: PlanContent,
  before: PlanContent,
  after: PlanContent,
  winner: Winner = 'theirs',
): PlanContent {
  if (isDeepStrictEqual(plan, before)) return after;
  return {
    ...merge(before, after, plan)[winner],
    meals: mealsWith(plan.meals, before.meals, after.meals, winner),
  };
}

/** Whether this version of the plan has everything that changed between `before` and `after`. */
export function hasChange(plan: PlanContent, before: PlanContent, after: PlanContent): boolean {
  const partsOf = ({ meals, ...fields }: PlanContent) => [
    ...Object.entries(fields),
    ...meals.map((meal) => omit(meal, 'items')),
    ...meals.flatMap(({ name, items }) => items.map((item) => ({ ...item, meal: name }))),
  ];
  const without = <T>(parts: readonly T[], others: readonly T[]) =>
    parts.filter((part) => !others.some((other) => isDeepStrictEqual(other, part)));
  const added = without<unknown>(partsOf(after), partsOf(before));
  const removed = without([...foodsOf(before.meals)], [...foodsOf(after.meals)]);
  const foods = foodsOf(plan.meals);
  return !without(added, partsOf(plan)).length && !removed.some((food) => foods.has(food));
}

function mealsWith(
  current: readonly Meal[],
  before: readonly Meal[],
  after: readonly Meal[],
  winner: Winner,
): readonly Meal[] {
  const [present, remaining] = [foodsOf(current), foodsOf(after)];
  const removed = [...foodsOf(before)].filter((food) => !present.has(food) || !remaining.has(food));
  const meals = matchMeals(withoutFoods(current, removed), before, withoutFoods(after, removed));
  const found = foodsOf(meals.flatMap((meal) => mergeMeal(meal, winner)));
  // A food stays where it is if this version doesn't have the meal that it was moved to.
  const previous = pairsOf(after, before);
  const isMoved = (food: string) =>
    after.some((meal) => foodIn(meal, food) && !foodIn(previous.get(meal), food));
  const isLost = (food: string) => !found.has(food) && isMoved(food);
  return meals.flatMap((meal) => mergeMeal(meal, winner, isLost));
}

/** The same meal in the version to change, and before and after the change. */
interface MealVersions {
  readonly current?: Meal;
  readonly before?: Meal | undefined;
  readonly after?: Meal | undefined;
}

function matchMeals(
  current: readonly Meal[],
  before: readonly Meal[],
  after: readonly Meal[],
): readonly MealVersions[] {
  // If both versions have added a meal of the same name, it is one meal.
  const addedTwice = after.filter((meal) => hasMeal(current, meal) && !hasMeal(before, meal));
  const previous = [...before, ...addedTwice.map((meal) => ({ ...meal, items: [] }))];
  const [previousMeals, changedMeals] = [pairsOf(current, previous), pairsOf(previous, after)];
  const matched = new Set(changedMeals.values());
  return [
    ...current.map((meal) => {
      const was = previousMeals.get(meal);
      return { current: meal, before: was, after: was && changedMeals.get(was) };
    }),
    ...after.filter((meal) => !matched.has(meal)).map((meal) => ({ after: meal })),
  ];
}

/** Returns the changed meal, or none if it was removed. A food that would be lost stays in it. */
function mergeMeal(
  { current, before, after }: MealVersions,
  winner: Winner,
  isLost: (food: string) => boolean = () => false,
): readonly Meal[] {
  if (!current) return after ? [after] : [];
  if (!before) return [current];
  const kept = current.items.flatMap((item) => {
    const [was, now] = [foodIn(before, item.food_id), foodIn(after, item.food_id)];
    if (!was || isLost(item.food_id)) return [item];
    return now ? [merge(was, now, item, [['amount', 'unit_id']])[winner]] : [];
  });
  if (!after) return kept.length ? [{ ...current, items: kept }] : [];
  const added = after.items.filter(({ food_id }) => !foodIn(before, food_id) && !foodIn(current, food_id));
  return [{ ...merge(before, after, current)[winner], items: [...kept, ...added] }];
}

const foodIn = (meal: Meal | undefined, id: string): MealFood | undefined =>
  meal?.items.find(({ food_id }) => food_id === id);

const hasMeal = (meals: readonly Meal[], { name }: Meal) => meals.some((meal) => meal.name === name);

export const foodsOf = (meals: readonly Meal[]): ReadonlySet<string> =>
  new Set(meals.flatMap(({ items }) => items.map(({ food_id }) => food_id)));

export const withoutFoods = (meals: readonly Meal[], foods: readonly string[]): readonly Meal[] =>
  meals.map((meal) => ({ ...meal, items: meal.items.filter(({ food_id }) => !foods.includes(food_id)) }));

/** Matches the meals of two versions by name, or else by position, as a meal may have been renamed. */
function pairsOf(meals: readonly Meal[], others: readonly Meal[]): ReadonlyMap<Meal, Meal> {
  const free = new Set(others);
  const pairs = new Map<Meal, Meal>();
  const pairIf = (isSame: (meal: Meal, other: Meal) => boolean) => {
    for (const meal of meals.filter((one) => !pairs.has(one))) {
      const match = [...free].find((other) => isSame(meal, other));
      if (!match) continue;
      pairs.set(meal, match);
      free.delete(match);
    }
  };
  const isSameCount = meals.length === others.length;
  // If one of two snacks was removed, the unchanged one shows which.
  if (!isSameCount) pairIf(isDeepStrictEqual);
  pairIf((meal, other) => meal.name === other.name);
  if (isSameCount) pairIf((meal, other) => meals.indexOf(meal) === others.indexOf(other));
  return pairs;
}
