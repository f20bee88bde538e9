import { FoodItemModel } from '../food-item.model';
import { addNutrients, nutrientsOf } from '../nutrients';

const GRAMS = 100;

/** Returns a custom food with all its values as numbers, even if some were missing. */
export function normalised(food = new FoodItemModel()): FoodItemModel {
  const gram = Number(food.gram) || GRAMS;
  return new FoodItemModel({ ...food, ...addNutrients([food]), gram, pt_id: Number(food.pt_id) || 0 });
}

/** Converts a food's values to another weight. */
export const forGrams = (food: FoodItemModel, gram: number): FoodItemModel =>
  new FoodItemModel({ ...food, ...nutrientsOf(food, gram, Number(food.gram) || GRAMS), gram });
