import { readRecord } from '@core/records/read-record';
import { FoodItemModel } from './foods/food-item.model';
import { type SomeNutrients, addNutrients } from './foods/nutrients';
import { NutritionConstants } from './nutrition.constants';

export class NutritionMealModel {
  declare readonly name: string;
  declare readonly note?: string | null;
  /** The foods in their order. */
  declare readonly items: readonly FoodItemModel[];

  constructor(data: object = {}) {
    const { items } = data as { readonly items?: readonly object[] };
    readRecord(this, { ...data, items: (items ?? []).map((food) => new FoodItemModel(food)) });
  }
}

/** What somebody eats on a day: a plan of the business, or the copy that a client has for one. */
export class NutritionPlanModel extends NutritionConstants {
  declare readonly id?: string;
  declare readonly name: string;
  declare readonly note?: string | null;
  /** For the day, in kcal and grams. */
  declare readonly target?: SomeNutrients | null;
  /** The meals in their order. Lists of plans come without. */
  declare readonly foods?: readonly NutritionMealModel[];
  declare readonly foods_summ: SomeNutrients;

  /** Of a client's plan: its day, its own id for that day, and whether it comes again. */
  declare readonly assigned_date?: string | null;
  declare readonly nutrition_assign_id?: string | number | null;
  declare readonly is_recurring: boolean;
  /** Of a plan of the business, when it is opened: who has it on days to come. */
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
  /** Tells a day of a client's from the others, which may share their plan. */
  get key() {
    return this.nutrition_assign_id ?? this.id;
  }
}
