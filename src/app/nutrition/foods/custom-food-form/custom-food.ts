import { FoodItemModel } from '../food-item.model';
import { addNutrients, nutrientsOf } from '../nutrients';

const GRAMS = 100;

/** A food of the business with all that it needs, as numbers. */
export function normalised(food = new FoodItemModel()): FoodItemModel {
  const gram = Number(food.gram) || GRAMS;
  return new FoodItemModel({ ...food, ...addNutrients([food]), gram, pt_id: Number(food.pt_id) || 0 });
}

/** The same food, told for another number of grams. */
export const forGrams = (food: FoodItemModel, gram: number): FoodItemModel =>
  new FoodItemModel({ ...food, ...nutrientsOf(food, gram, Number(food.gram) || GRAMS), gram });
