/*
 * Checks the requests of both nutrition services as pairs of path and fields, the address of an
 * exported PDF, and how a food gets its id and title. The request tables pass a function that
 * makes the call on the service, and `sentBy` gives back what it would send, so a renamed field or
 * a changed default fails here.
 */
import { TestBed } from '@angular/core/testing';
import type { Observable } from 'rxjs';
import { sentBy } from '@core/data/sent-by';
import { StorageService } from '@core/session/storage.service';
import { FoodItemModel } from './foods/food-item.model';
import { NutritionFoodService } from './foods/nutrition-food.service';
import { NutritionService } from './nutrition.service';

/**
 * Both lists of a client's plans must ask for all rows at once with these fields.
 */
const all = { offset: 0, limit: 100000 };

describe('NutritionService', () => {
  it.each<[string, object, (service: NutritionService) => Observable<unknown>]>([
    ['get/client_nutrition_plans', { client_id: '1', ...all }, (s) => s.getClientNutritions('1')],
    ['get/get_client_nutrition_plans', all, (s) => s.getMyNutritionPlans()],
    [
      'set/nutrition_plan_duplicate',
      { id: '4', name: 'B' },
      (s) => s.duplicateNutrition({ id: '4', name: 'B' }),
    ],
    [
      'get/nutrition_plan_details',
      { nutrition_id: '4', nutrition_assign_id: '9' },
      (s) => s.getNutritionDetails('4', '9'),
    ],
    ['delete/nutrition_plan', { delete_id: '4' }, (s) => s.deleteNutrition('4')],
  ])('sends %s %j', (path, fields, call) => {
    expect(sentBy(NutritionService, call)).toEqual([path, fields]);
  });

  it('returns the name and address of a PDF', () => {
    // The address is built with the token stored at the time of the call, so the token must be set
    // first.
    TestBed.inject(StorageService).setToken('t');
    const file = TestBed.inject(NutritionService).getDownloadNutrition({ id: '42', name: 'Lean bulk' });
    expect(file.public_filename).toBe('nutrition Lean bulk.pdf');
    expect(file.original_file).toMatch(/\/pts\/clientnutrition\/export\/\?id=42&mode=pdf&hapi_token=t$/);
  });
});

describe('NutritionFoodService', () => {
  const food = { name: 'Shake', gram: 50, energy: 12 };

  it.each<[string, object, (service: NutritionFoodService) => Observable<unknown>]>([
    ['get/food_items', { search: '', limit: 20, offset: 40 }, (s) => s.getList({ offset: 40 })],
    [
      'set/custom_food_item',
      { f_id: '', f_name: 'Shake', f_gram: 50, gram: 50, energy: 12 },
      (s) => s.updateOrCreateCustomFood(new FoodItemModel(food)),
    ],
    [
      'get/calculated_food_item',
      { food_item_id: '7', amount: 2, unit_id: 3 },
      (s) => s.calculateFoodItem('7', { amount: 2, unit_id: '3' }),
    ],
  ])('sends %s %j', (path, fields, call) => {
    expect(sentBy(NutritionFoodService, call)).toEqual([path, fields]);
  });
});

describe('FoodItemModel', () => {
  // Amounts are texts with two decimals by default, and the list has a single unit, "cup" with id
  // 3.
  const details = (weight_unit: unknown, amount: unknown = '50.00') => ({
    weight_unit: [{ id: 3, nutrition_weight_unit_name: 'cup' }],
    selected_weight_unit: { amount, weight_unit },
  });

  it('takes its id from its values if it has none', () => {
    expect(new FoodItemModel({ name: 'Oats', values: { id: '7' } }).id).toBe('7');
  });

  // The selected unit may be an id as text or an object with an id. Ids 0 and 9 aren't in the
  // list, so the title falls back to grams, and without details it is the bare name.
  it.each([
    ['Oats - 50 cup', details('3')],
    ['Oats - 0.5 cup', details({ id: 3 }, '0.50')],
    ['Oats - 50 g', details(0)],
    ['Oats - 50 g', details(9)],
    ['Oats', undefined],
  ])('is called %s', (title, selected) => {
    expect(new FoodItemModel({ name: 'Oats', details: selected }).formatFoodTitle).toBe(title);
  });
});
