import { HIGHEST_AMOUNT_OF_FOOD, NUTRIENTS, nutrientsOf } from '../../src/app/nutrition/foods/nutrients.ts';
import type { Nutrients } from '../../src/app/nutrition/foods/nutrients.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { idOf, numberOf } from '../core/values.ts';
import { foodLibrary } from './food-library.ts';
import type { FoodUnit } from './food-library.ts';

/** A food from the library, or one that the business has added. */
export interface Food {
  readonly name: string;
  /** The weight that `nutrients` refers to. */
  readonly gram: number;
  readonly nutrients: Nutrients;
  readonly units: readonly (FoodUnit & { readonly id: string })[];
  /** Hidden from lists, but kept in plans. */
  readonly is_removed?: 1;
}

/** The library is stored once for all businesses, so that its ids never clash with those of their own foods. */
export function libraryFoods({ service }: Context): Collection<Food> {
  const foods: Collection<Food> = service.store.collection('', 'food');
  // Stores from before the library existed don't have it yet.
  if (!foods.size)
    for (const { name, nutrients, units } of foodLibrary)
      foods.add({
        name,
        nutrients,
        gram: 100,
        units: units.map((unit) => ({ id: service.store.nextId(), ...unit })),
      });
  return foods;
}

export const ownFoods = (context: Context): Collection<Food> => context.collection('custom_food');

export function requestedFood(context: Context, id: unknown): Stored<Food> {
  const food = ownFoods(context).find(id) ?? libraryFoods(context).find(id);
  if (!food) throw refuse('This food no longer exists.');
  return food;
}

/** The amount of a food, in one of its units, or in grams if the unit is "0". */
export interface Quantity {
  readonly amount: number;
  readonly unit_id: string;
}

export function quantityIn(amount: unknown, unit: unknown, food: Food): Quantity {
  const unit_id = idOf(unit) ?? '0';
  if (unit_id !== '0' && !food.units.some(({ id }) => id === unit_id))
    throw refuse('Please choose how this food is measured.');
  const parsed = numberOf(amount);
  if (parsed > HIGHEST_AMOUNT_OF_FOOD)
    throw refuse(`Please enter an amount of ${HIGHEST_AMOUNT_OF_FOOD} or less.`);
  return { amount: parsed, unit_id };
}

export function nutrientsFor({ nutrients, gram, units }: Food, { amount, unit_id }: Quantity): Nutrients {
  const inOne = units.find(({ id }) => id === unit_id)?.gram ?? 1;
  return nutrientsOf(nutrients, amount * inOne, gram);
}

/** A food in plans and search results, with the nutrients in the given quantity. */
export function foodRow(food: Stored<Food>, quantity: Quantity): object {
  const { id, name, units } = food;
  const values = nutrientsFor(food, quantity);
  return {
    id,
    name,
    values,
    details: {
      ingredient: { id, name, ...values },
      weight_unit: units.map((unit) => ({
        id: unit.id,
        nutrition_weight_unit_name: unit.name,
        gram: unit.gram,
      })),
      selected_weight_unit: { amount: quantity.amount, weight_unit: quantity.unit_id },
    },
  };
}

export const readNutrients = (request: Readonly<Record<string, unknown>>) =>
  Object.fromEntries(NUTRIENTS.map((name) => [name, numberOf(request[name])])) as Nutrients;
