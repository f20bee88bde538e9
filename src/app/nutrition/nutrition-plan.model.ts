import { readRecord } from '@core/records/read-record';
import { FoodItemModel } from './foods/food-item.model';
import { type SomeNutrients, addNutrients } from './foods/nutrients';
import { NutritionConstants } from './nutrition.constants';

export class NutritionMealModel {
  declare readonly name: string;
  declare readonly note?: string | null;
  /** The foods in display order. */
  declare readonly items: readonly FoodItemModel[];

  constructor(data: object = {}) {
    const { items } = data as { readonly items?: readonly object[] };
    readRecord(this, { ...data, items: (items ?? []).map((food) => new FoodItemModel(food)) });
  }
}

/** The meals of a day: a plan of the business, or a client's copy of one. */
export class NutritionPlanModel extends NutritionConstants {
  declare readonly id?: string;
  declare readonly name: string;
  declare readonly note?: string | null;
  /** The targets for the day, in kcal and grams. */
  declare readonly target?: SomeNutrients | null;
  /** The meals in display order. Absent in lists of plans. */
  declare readonly foods?: readonly NutritionMealModel[];
  declare readonly foods_summ: SomeNutrients;

  /** Only in clients' copies: the day, the id of the assignment to that day, and whether it repeats. */
  declare readonly assigned_date?: string | null;
  declare readonly nutrition_assign_id?: string | number | null;
  declare readonly is_recurring: boolean;
  /** Only in the details of the business's plans: the clients who have the plan on upcoming days. */
  declare readonly clients_assigned?: readonly {
    readonly client_id: string;
    readonly client_name?: string;
  }[];

  constructor(data: object = {}) {
    super();
    const { foods, foods_summ } = data as Partial<NutritionPlanModel>;
    readRecord(
      this,
      {
        ...data,
        ...(Array.isArray(foods) && { foods: foods.map((meal: object) => new NutritionMealModel(meal)) }),
        foods_summ: foods_summ ?? addNutrients([]),
      },
      { flags: ['is_recurring'] },
    );
  }
  /** Unique even if several days of a client share the same copy. */
  get key() {
    return this.nutrition_assign_id ?? this.id;
  }
}
