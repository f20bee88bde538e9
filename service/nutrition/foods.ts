/*
 * Maps request codes to the work on foods: searching the library, calculating the nutrients of an
 * amount, and listing, saving or removing the business's own foods. A search covers only the
 * library, while a calculation takes ids of both kinds. Removing a food sets a mark and keeps the
 * record, because plans refer to it by id. The list leaves marked foods out, and saving refuses to
 * change them.
 */
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { requiredName } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { idOf, numberOf, pageOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import {
  requestedFood,
  foodRow,
  libraryFoods,
  nutrientsFor,
  ownFoods,
  quantityIn,
  readNutrients,
} from './food-record.ts';
import type { Food } from './food-record.ts';
import { findFoods } from './food-search.ts';

/** Every trainer can plan meals. */
const needs: readonly string[] = [];

/**
 * No unit has the id "0", so nutrientsFor counts each as one gram and search results show the
 * values for 100 grams.
 */
const PER_100_GRAMS = { amount: 100, unit_id: '0' } as const;

function searchFoods(request: Fields, context: Context): readonly object[] {
  const foods = findFoods(libraryFoods(context).all(), text(request['search']));
  return pageOf(foods, request).map((food) => foodRow(food, PER_100_GRAMS));
}

const ownRow = (context: Context, { id, name, gram, nutrients }: Stored<Food>) => ({
  id,
  name,
  gram,
  pt_id: context.business.id,
  ...nutrients,
});

function save(request: Fields, context: Context): object {
  const gram = numberOf(request['f_gram'] ?? request['gram'], 100);
  // The nutrients are scaled from this weight, so zero would give them nothing to refer to.
  if (!gram) throw refuse('Please enter how many grams these values are for.');
  const food = { name: requiredName(request['f_name']), gram, nutrients: readNutrients(request), units: [] };
  const before = idOf(request['f_id']);
  const foods = ownFoods(context);
  // The form may have been opened before the food was removed elsewhere.
  if (before && foods.get(before).is_removed) throw refuse('This food no longer exists.');
  const { id } = before ? foods.change(before, food) : foods.add(food);
  return { success: true, id };
}

export const foodCodes: Area = {
  codes: {
    food_items: { needs, get: searchFoods },
    calculated_food_item: {
      needs,
      get: (request, context) => {
        const food = requestedFood(context, request['food_item_id']);
        const quantity = quantityIn(request['amount'], request['unit_id'], food);
        return { ingredient: { name: food.name, ...nutrientsFor(food, quantity) } };
      },
    },
    custom_food_items: {
      needs,
      get: (_, context) =>
        ownFoods(context)
          .where(({ is_removed }) => !is_removed)
          .map((food) => ownRow(context, food)),
    },
    custom_food_item: {
      needs,
      set: save,
      delete: (request, context) => {
        ownFoods(context).change(request['delete_id'], { is_removed: 1 });
      },
    },
  },
};
