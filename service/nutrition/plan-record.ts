import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { addNutrients } from '../../src/app/nutrition/foods/nutrients.ts';
import type { Nutrients } from '../../src/app/nutrition/foods/nutrients.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { recordFor, requiredName } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { fieldsOf, longText, numberOf, pick } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { listOf } from '../workouts/plan-items.ts';
import { requestedFood, foodRow, nutrientsFor, quantityIn } from './food-record.ts';
import type { Quantity } from './food-record.ts';

export interface MealFood extends Quantity {
  readonly food_id: string;
}

export interface Meal {
  readonly name: string;
  readonly note: string;
  readonly items: readonly MealFood[];
}

export interface PlanContent {
  readonly name: string;
  readonly note: string;
  readonly target: Readonly<Record<(typeof TARGETS)[number], number>>;
  readonly meals: readonly Meal[];
}

/** A plan of the business, or a client's copy of one. */
export interface NutritionPlan extends PlanContent {
  readonly client_id: string | null;
  /** The business's plan at the time of copying. Any difference from it was changed for the client. */
  readonly made_of?: PlanContent;
  /** Foods that were removed for the client, including those that the business's plan no longer has. */
  readonly removed_foods?: readonly string[];
  /**
   * Set if this copy was removed from the client: the business's plan that it belongs to. The copy is kept for its
   * changes.
   */
  readonly removed_from?: string;
}

export const contentOf = (plan: PlanContent): PlanContent => pick(plan, 'name', 'note', 'target', 'meals');

export const nutritionPlans = (context: Context): Collection<NutritionPlan> =>
  context.collection('nutrition_plan');

export const TARGETS = ['energy', 'protein', 'carbohydrates', 'fat'] as const;

/** Generous limits, so that a plan can't become too large to handle. */
const MOST = { meals: 50, foods: 200, allFoods: 1000 } as const;

function mealsIn(value: unknown, context: Context): readonly Meal[] {
  const meals = listOf(value, MOST.meals, 'meals')
    .map(fieldsOf)
    .map((meal) => ({
      name: requiredName(meal['name']),
      note: longText(meal['note']),
      items: listOf(meal['items'], MOST.foods, 'foods in a meal')
        .map(fieldsOf)
        .map((item) => foodIn(item, context)),
    }));
  const foods = meals.flatMap(({ items }) => items);
  listOf(foods, MOST.allFoods, 'foods in a plan');
  return meals;
}

function foodIn(item: Fields, context: Context): MealFood {
  const food = requestedFood(context, item['ingredient_id']);
  return { food_id: food.id, ...quantityIn(item['amount'], item['weight_unit_id'], food) };
}

/** Reads a plan from a request. If the request has no list of meals, the existing ones are kept. */
export function planIn(request: Fields, context: Context, before?: PlanContent): PlanContent {
  const target = fieldsOf(request['target']);
  return {
    name: requiredName(request['name']),
    note: longText(request['note']),
    target: Object.fromEntries(
      TARGETS.map((name) => [name, numberOf(target[name])]),
    ) as NutritionPlan['target'],
    meals: before && !Array.isArray(request['meal']) ? before.meals : mealsIn(request['meal'], context),
  };
}

/** Returns a plan of the business. Rejects clients' copies. */
export function libraryPlan(context: Context, id: unknown): Stored<NutritionPlan> {
  const plan = nutritionPlans(context).get(id);
  if (plan.client_id !== null) throw refuse('This plan no longer exists.');
  return plan;
}

/** Returns a plan if the user can see it. Clients only see their own copies. */
export function planFor(context: Context, id: unknown): Stored<NutritionPlan> {
  const plan = recordFor(context, nutritionPlans, id);
  if (context.isClient && plan.client_id === null) throw refuse(NOT_ALLOWED);
  if (!context.isClient && plan.client_id !== null) context.requireRight(TrainerConstants.CLIENTS_PERMISSION);
  return plan;
}

export const mealRows = (context: Context, { meals }: NutritionPlan) =>
  meals.map(({ name, note, items }) => ({
    name,
    note,
    items: items.map((item) => foodRow(requestedFood(context, item.food_id), item)),
  }));

export function totalsOf(context: Context, { meals }: NutritionPlan): Nutrients {
  const foods = meals.flatMap(({ items }) => items);
  return addNutrients(foods.map((item) => nutrientsFor(requestedFood(context, item.food_id), item)));
}

/** A plan without its meals, which have their own request. */
export const planRow = (context: Context, plan: Stored<NutritionPlan>) => ({
  ...pick(plan, 'id', 'name', 'note', 'target'),
  foods_summ: totalsOf(context, plan),
});
