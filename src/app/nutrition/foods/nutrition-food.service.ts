/*
 * Sends the requests for the food library, for custom foods and for the nutrients of a chosen
 * quantity. The methods return observables from the base class's get, set and delete calls, and
 * only the calculation unpacks its reply here.
 */
import { Injectable } from '@angular/core';
import { map } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { RefusedRead, payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { FoodItemModel, type FoodQuantity } from './food-item.model';
import type { SomeNutrients } from './nutrients';

/** The food library and the business's custom foods. */
@Injectable({ providedIn: 'root' })
export class NutritionFoodService extends BaseDataService {
  readonly getList = (fields: ServerRecord = {}) =>
    this.hapiGet(FoodItemModel.CODE, { search: '', limit: 20, offset: 0, ...fields });
  readonly getCustomFoods = () => this.hapiGet(FoodItemModel.CUSTOM_FOOD_ITEMS_REQUEST);

  /**
   * `id` and `name` are sent only under their `f_` names, while `gram` goes out twice, as `gram`
   * and as `f_gram`. A food without an id sends an empty `f_id`.
   */
  readonly updateOrCreateCustomFood = ({ id, name, ...food }: FoodItemModel) =>
    this.hapiSet(FoodItemModel.MANAGE_CUSTOM_FOOD_ITEM_REQUEST, {
      ...food,
      f_id: id ?? '',
      f_name: name,
      f_gram: food.gram,
    });
  readonly deleteCustomFood = (id: string | undefined) =>
    this.hapiDelete(FoodItemModel.MANAGE_CUSTOM_FOOD_ITEM_REQUEST, id);

  /** Returns the nutrients in the given quantity of a food. */
  readonly calculateFoodItem = (food_item_id: string | undefined, { amount, unit_id }: FoodQuantity) =>
    this.hapiGet(FoodItemModel.CALCULATED_FOOD_ITEM_REQUEST, {
      food_item_id,
      amount,
      unit_id: Number(unit_id),
    }).pipe(
      map((reply) => {
        const { ingredient } = payloadOf<{ readonly ingredient?: SomeNutrients }>(reply);
        // Fails the observable, so that callers don't take a reply without nutrients for a food
        // that has none.
        if (!ingredient) throw new RefusedRead('');
        return ingredient;
      }),
    );
}
