import { readRecord } from '@core/records/read-record';
import type { FoodChoice } from '../foods/choose-food-item/choose-food-item.component';
import { type FoodItemModel, GRAMS } from '../foods/food-item.model';
import { type SomeNutrients, addNutrients, nutrientsOf } from '../foods/nutrients';
import { NutritionMealModel, type NutritionPlanModel } from '../nutrition-plan.model';

export interface MealFood {
  /** Identifies the food even after it was moved. */
  readonly key: number;
  readonly food: FoodItemModel;
}

/** A meal in the plan editor. */
export interface Meal {
  readonly key: number;
  readonly name: string;
  readonly note: string;
  readonly hasNote: boolean;
  readonly foods: readonly MealFood[];
}

/** The nutrients that a plan shows and has targets for. */
export const COLUMNS = [
  { name: 'energy', title: 'CALS', unit: 'kcal' },
  { name: 'protein', title: 'PROT', unit: 'g' },
  { name: 'carbohydrates', title: 'CARBS', unit: 'g' },
  { name: 'fat', title: 'FAT', unit: 'g' },
] as const;

export type Column = (typeof COLUMNS)[number]['name'];
export type Target = Readonly<Record<Column, number | null>>;

export interface PlanForm {
  readonly name: string;
  readonly description: string;
  readonly target: Target;
}

let keys = 0;

export const toTarget = (target?: SomeNutrients | null): Target => {
  const entries = COLUMNS.map(({ name }) => [name, Number(target?.[name]) || null]);
  return Object.fromEntries(entries) as Target;
};

export const toForm = ({ name = '', note, target }: Partial<NutritionPlanModel>): PlanForm => ({
  name,
  description: note ?? '',
  target: toTarget(target),
});

export const newMeal = (name = ''): Meal => ({ key: ++keys, name, note: '', hasNote: false, foods: [] });

const toMeal = ({ name, note, items }: NutritionMealModel): Meal => ({
  ...newMeal(name),
  note: note ?? '',
  hasNote: Boolean(note),
  foods: items.map(toMealFood),
});

const toMealFood = (food: FoodItemModel): MealFood => ({ key: ++keys, food });

/** Returns the meals of a plan, or the default meals if it has none. */
export const toMeals = (
  stored: readonly NutritionMealModel[],
  defaults: readonly string[],
): readonly Meal[] => (stored.length ? stored.map(toMeal) : defaults.map((name) => newMeal(name)));

/** A plan in the editor, with its meals. Can be created from a restored draft, whose foods are plain objects. */
export class PlanDraft implements PlanForm {
  declare readonly name: string;
  declare readonly description: string;
  declare readonly target: Target;
  declare readonly meals: readonly Meal[];

  constructor(work: PlanForm & { readonly meals: readonly Meal[] }) {
    const meals = work.meals.map(({ name, note, foods }) =>
      toMeal(new NutritionMealModel({ name, note, items: foods.map(({ food }) => food) })),
    );
    readRecord<PlanDraft>(this, { ...work, meals });
  }
}

export const totalOf = (meals: readonly Meal[]) =>
  addNutrients(meals.flatMap(({ foods }) => foods.map(({ food }) => food.nutrients)));

/** Adds the chosen food to a meal, and removes one of each custom food deleted during the search. */
export function withChoice(meal: Meal, { food, deletedCustomFoodIds }: FoodChoice): Meal {
  let foods = food ? [...meal.foods, toMealFood(food)] : meal.foods;
  for (const id of deletedCustomFoodIds) {
    const index = foods.findIndex((other) => other.food.id === id);
    if (index >= 0) foods = foods.filter((_, other) => other !== index);
  }
  return { ...meal, foods };
}

/** Updates a changed custom food in all meals. */
export const withChangedFood = (meals: readonly Meal[], changed: FoodItemModel): readonly Meal[] =>
  meals.map((meal) => ({
    ...meal,
    foods: meal.foods.map((entry) => {
      const { quantity, id } = entry.food;
      if (id !== changed.id) return entry;
      const values = nutrientsOf(changed, quantity.amount, changed.quantity.amount);
      return { ...entry, food: changed.withQuantity(quantity, values) };
    }),
  }));

/** Who gets the changes to a plan. */
export interface PlanScope {
  /** The client whose copy is changed. */
  readonly cid?: string;
  /** Also change the later days of the series. */
  readonly isRecurring?: boolean;
  /** Also change this plan for all clients who have it on upcoming days. */
  readonly updatesAssigned?: boolean;
}

/** The plan's content in the request to save it. */
export const toSave = ({ name, description, target, meals }: PlanDraft) => ({
  name,
  note: description,
  target: Object.fromEntries(COLUMNS.map((column) => [column.name, target[column.name] ?? 0])),
  meal: meals.map((meal) => ({
    name: meal.name,
    note: meal.note,
    items: meal.foods.map(({ food: { id, quantity } }) => ({
      ingredient_id: id,
      amount: quantity.amount,
      weight_unit_id: quantity.unit_id === GRAMS ? 0 : quantity.unit_id,
    })),
  })),
});

/** The other fields of that request: which plan to change, and for whom. Empty for a new plan. */
export function scopeFields(
  stored?: NutritionPlanModel,
  { cid, isRecurring, updatesAssigned }: PlanScope = {},
) {
  const assignId = stored?.nutrition_assign_id;
  return {
    ...(cid && { cid }),
    ...(updatesAssigned && { change_assigned: 1 }),
    ...(stored && {
      id: stored.id,
      assigned_date: stored.assigned_date ?? undefined,
      is_recurring: Number(isRecurring ?? false),
      nutrition_assign_id: assignId ? Number(assignId) : null,
    }),
  };
}

/** Targets can't have decimals. */
export const isWhole = (target: number | null): boolean => Number.isInteger(target ?? 0);

/** Subtracts the total from the targets. Null where there is no target. */
export function remainingOf(
  target: Target,
  total: Readonly<Record<Column, number>>,
): Readonly<Record<Column, number | null>> {
  const entries = COLUMNS.map(({ name }) => [
    name,
    target[name] ? addNutrients([{ [name]: target[name] }, { [name]: -total[name] }])[name] : null,
  ]);
  return Object.fromEntries(entries) as Record<Column, number | null>;
}
