import { readRecord } from '@core/records/read-record';
import type { FoodChoice } from '../foods/choose-food-item/choose-food-item.component';
import { type FoodItemModel, GRAMS } from '../foods/food-item.model';
import { type SomeNutrients, addNutrients, nutrientsOf } from '../foods/nutrients';
import { NutritionMealModel, type NutritionPlanModel } from '../nutrition-plan.model';

export interface MealFood {
  /** Stays with it wherever it moves. */
  readonly key: number;
  readonly food: FoodItemModel;
}

/** A meal while its plan is open. */
export interface Meal {
  readonly key: number;
  readonly name: string;
  readonly note: string;
  readonly hasNote: boolean;
  readonly foods: readonly MealFood[];
}

/** The columns of a plan: what is planned for the day is told by these alone. */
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

/** The meals of a plan; one that has none begins with the usual ones. */
export const toMeals = (stored: readonly NutritionMealModel[], usual: readonly string[]): readonly Meal[] =>
  stored.length ? stored.map(toMeal) : usual.map((name) => newMeal(name));

/** A plan with its meals, as it is edited. Can be made from a draft, whose foods are plain objects. */
export class PlanWork implements PlanForm {
  declare readonly name: string;
  declare readonly description: string;
  declare readonly target: Target;
  declare readonly meals: readonly Meal[];

  constructor(work: PlanForm & { readonly meals: readonly Meal[] }) {
    const meals = work.meals.map(({ name, note, foods }) =>
      toMeal(new NutritionMealModel({ name, note, items: foods.map(({ food }) => food) })),
    );
    readRecord<PlanWork>(this, { ...work, meals });
  }
}

export const totalOf = (meals: readonly Meal[]) =>
  addNutrients(meals.flatMap(({ foods }) => foods.map(({ food }) => food.nutrients)));

/** A meal after somebody has looked for a food: with the one that was found, without what was removed meanwhile. */
export function withChoice(meal: Meal, { food, deletedCustomFoodIds }: FoodChoice): Meal {
  let foods = food ? [...meal.foods, toMealFood(food)] : meal.foods;
  for (const id of deletedCustomFoodIds) {
    const at = foods.findIndex((other) => other.food.id === id);
    if (at >= 0) foods = foods.filter((_, place) => place !== at);
  }
  return { ...meal, foods };
}

/** The business has changed what a food of its own holds: each meal that has it shows that. */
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

/** For whom changes of a plan are. */
export interface PlanScope {
  /** The client who has the copy that is changed. */
  readonly cid?: string;
  /** The later days of its series get the changes too. */
  readonly isRecurring?: boolean;
  /** So do all clients who have this plan of the business on days to come. */
  readonly isForHolders?: boolean;
}

/** What a plan says. */
export const toSave = ({ name, description, target, meals }: PlanWork) => ({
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

/** Which plan is saved, and for whom; nothing of a new one. */
export function whoseCopy(stored?: NutritionPlanModel, { cid, isRecurring, isForHolders }: PlanScope = {}) {
  const assignId = stored?.nutrition_assign_id;
  return {
    ...(cid && { cid }),
    ...(isForHolders && { change_assigned: 1 }),
    ...(stored && {
      id: stored.id,
      assigned_date: stored.assigned_date ?? undefined,
      is_recurring: Number(isRecurring ?? false),
      nutrition_assign_id: assignId ? Number(assignId) : null,
    }),
  };
}

/** Targets are written without decimals. */
export const isWhole = (target: number | null): boolean => Number.isInteger(target ?? 0);

/** What a day's meals leave of its targets; nothing where there is no target. */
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
