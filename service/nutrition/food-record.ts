import { HIGHEST_AMOUNT_OF_FOOD, NUTRIENTS, nutrientsOf } from '../../src/app/nutrition/foods/nutrients.ts';
import type { Nutrients } from '../../src/app/nutrition/foods/nutrients.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { idOf, numberOf } from '../core/values.ts';
import { foodLibrary } from './food-library.ts';
import type { FoodUnit } from './food-library.ts';

/** A food of the library, or one that the business has added. */
export interface Food {
  readonly name: string;
  /** So many grams hold `nutrients`. */
  readonly gram: number;
  readonly nutrients: Nutrients;
  readonly units: readonly (FoodUnit & { readonly id: string })[];
  /** Plans that have it keep it. */
  readonly is_removed?: 1;
}

/** Kept once for all businesses, so that its foods have ids of the one sequence. */
export function foodsOf({ service }: Context): Collection<Food> {
  const foods: Collection<Food> = service.store.collection('', 'food');
  // Businesses are older than the library.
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
  const food = ownFoods(context).find(id) ?? foodsOf(context).find(id);
  if (!food) throw refuse('This food no longer exists.');
  return food;
}

/** How much of a food there is: in one of its units, or in grams with the unit "0". */
export interface Quantity {
  readonly amount: number;
  readonly unit_id: string;
}

export function quantityIn(amount: unknown, unit: unknown, food: Food): Quantity {
  const unit_id = idOf(unit) ?? '0';
  if (unit_id !== '0' && !food.units.some(({ id }) => id === unit_id))
    throw refuse('Please choose how this food is measured.');
  const asked = numberOf(amount);
  if (asked > HIGHEST_AMOUNT_OF_FOOD)
    throw refuse(`Please enter an amount of at most ${HIGHEST_AMOUNT_OF_FOOD}.`);
  return { amount: asked, unit_id };
}

export function nutrientsFor({ nutrients, gram, units }: Food, { amount, unit_id }: Quantity): Nutrients {
  const inOne = units.find(({ id }) => id === unit_id)?.gram ?? 1;
  return nutrientsOf(nutrients, amount * inOne, gram);
}

/** A food as plans and searches show it, with what that much of it holds. */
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
