/*
 * Checks the way of a nutrition plan through its editor: stored meals become editable ones, foods
 * are added, changed or removed, and the result becomes the fields of a save request. Editable
 * meals carry keys from a running counter, so the cases compare names, ids and nutrients instead
 * of whole meals.
 */
import { FoodItemModel } from '../foods/food-item.model';
import { NutritionMealModel, NutritionPlanModel } from '../nutrition-plan.model';
import {
  newMeal,
  remainingOf,
  toForm,
  toMeals,
  toSave,
  scopeFields,
  totalOf,
  withChangedFood,
  withChoice,
} from './plan-form';

const food = (id: string, energy: unknown, amount: number | string = 100, weight_unit: unknown = 0) =>
  new FoodItemModel({
    id,
    name: `Food ${id}`,
    values: { energy },
    details: { selected_weight_unit: { amount, weight_unit } },
  });
const lunch = (...items: readonly FoodItemModel[]) => new NutritionMealModel({ name: 'Lunch', items });

describe('a plan in its editor', () => {
  it('gets the default meals if it has none', () => {
    expect(toMeals([], ['Breakfast', 'Dinner']).map(({ name }) => name)).toEqual(['Breakfast', 'Dinner']);
    // A stored meal without foods still counts as a meal, so no defaults are used.
    expect(toMeals([lunch()], ['Breakfast']).map(({ name }) => name)).toEqual(['Lunch']);
  });

  it('shows the total of its foods and what remains of the targets', () => {
    const meals = toMeals([lunch(food('1', 0.1), food('2', '0.2')), lunch(food('3', null))], []);
    const total = totalOf(meals);
    // Plain floating-point addition of 0.1 and 0.2 gives 0.30000000000000004, and toBe allows no
    // tolerance.
    expect(total.energy).toBe(0.3);
    // A target of 0 counts as none, so carbohydrates have no remainder. Fat may go below zero: 5 -
    // 5.8 = -0.8.
    const target = { energy: 1, protein: null, carbohydrates: 0, fat: 5 };
    expect(remainingOf(target, { ...total, fat: 5.8 })).toEqual({
      energy: 0.7,
      protein: null,
      carbohydrates: null,
      fat: -0.8,
    });
  });

  it('removes one entry of a custom food that was deleted in the food list', () => {
    const [meal] = toMeals([lunch(food('7', 1), food('8', 1), food('7', 1))], []);
    // Food 9 is added first, giving 7, 8, 7, 9. Then only the first 7 goes, and 5 matches nothing.
    const choice = { food: food('9', 1), changedFoods: [], deletedCustomFoodIds: ['7', '5'] };
    expect(withChoice(meal, choice).foods.map((entry) => entry.food.id)).toEqual(['8', '7', '9']);
  });

  it('shows changes to custom foods', () => {
    const meals = toMeals([lunch(food('7', 50, 200), food('8', 50))], []);
    const changed = new FoodItemModel({ id: '7', name: 'Shake', gram: 50, energy: 30 });
    const [meal] = withChangedFood(meals, changed);
    // The entry keeps its 200 g, and the new values are 30 per 50 g: 200 / 50 * 30 = 120.
    expect(meal.foods.map((entry) => entry.food.nutrients.energy)).toEqual([120, 50]);
    expect(meal.foods[0].food.formatFoodTitle).toBe('Shake - 200 g');
  });

  const form = toForm({ name: 'Lean', note: null, target: { energy: '2000' } });
  // Targets missing from the form are null there and sent as 0.
  const target = { energy: 2000, protein: 0, carbohydrates: 0, fat: 0 };
  const items = [
    { ingredient_id: '1', amount: 80, weight_unit_id: 0 },
    { ingredient_id: '2', amount: 1.5, weight_unit_id: '30' },
  ];

  it('is saved as shown', () => {
    const meals = [...toMeals([lunch(food('1', 1, '80.00'), food('2', 1, 1.5, '30'))], []), newMeal('Tea')];
    const meal = [
      { name: 'Lunch', note: '', items },
      { name: 'Tea', note: '', items: [] },
    ];
    expect(toSave({ ...form, meals })).toEqual({ name: 'Lean', note: '', target, meal });
  });

  it.each([
    [{ id: '4' }, {}, { id: '4', is_recurring: 0, nutrition_assign_id: null }],
    [
      { id: '4', assigned_date: '2026-03-10', nutrition_assign_id: '9' },
      { cid: '3', isRecurring: true },
      { id: '4', cid: '3', assigned_date: '2026-03-10', is_recurring: 1, nutrition_assign_id: 9 },
    ],
  ])('is saved for the right client and day: %j', (stored, copy, expected) => {
    // toEqual ignores undefined keys, so the first case passes although assigned_date is set to
    // undefined.
    expect(scopeFields(new NutritionPlanModel(stored), copy)).toEqual(expected);
  });
});
