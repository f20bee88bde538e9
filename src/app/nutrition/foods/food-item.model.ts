import { readDecimal } from '@core/records/numbers';
import { readRecord } from '@core/records/read-record';
import { FoodConstants } from '../nutrition.constants';
import { type SomeNutrients, addNutrients, foodTitle } from './nutrients';

/** A unit other than grams, such as a cup. */
export interface FoodWeightUnitModel {
  readonly id: string | number;
  readonly nutrition_weight_unit_name: string;
  /** The weight of one unit. */
  readonly gram?: number;
}

/** The id of the unit that every food has. */
export const GRAMS = '0';

export interface FoodQuantity {
  readonly amount: number;
  /** `GRAMS`, or one of the food's own units. */
  readonly unit_id: string;
}

interface FoodDetails {
  readonly ingredient?: SomeNutrients & { readonly name?: string };
  readonly weight_unit?: readonly FoodWeightUnitModel[];
  readonly selected_weight_unit?: {
    readonly amount: number | string;
    /** The unit, or only its id. */
    readonly weight_unit?: { readonly id?: string | number } | string | number | null;
  };
}

/**
 * A food from the library, in a meal, or added by the business. Foods added by the business have their nutrients for `gram`
 * grams in fields of their own. `values` is only set once a quantity has been chosen.
 */
export class FoodItemModel extends FoodConstants implements SomeNutrients {
  declare readonly id?: string;
  declare readonly name: string;
  /** The nutrients for the chosen quantity. Some foods only have their id here. */
  declare readonly values?: SomeNutrients & { readonly id?: string };
  declare readonly details?: FoodDetails;

  declare readonly gram?: number | string;
  declare readonly pt_id?: number | string;
  declare readonly energy?: number;
  declare readonly protein?: number;
  declare readonly carbohydrates?: number;
  declare readonly carbohydrates_sugar?: number;
  declare readonly fat?: number;
  declare readonly fat_saturated?: number;
  declare readonly fibres?: number;
  declare readonly sodium?: number;

  constructor(data: object = {}) {
    super();
    const { id, name, details, values } = data as Partial<FoodItemModel>;
    readRecord(this, {
      ...data,
      id: id ?? values?.id,
      name: name ?? details?.ingredient?.name ?? '',
    });
  }

  get units(): readonly FoodWeightUnitModel[] {
    return this.details?.weight_unit ?? [];
  }

  get quantity(): FoodQuantity {
    const selected = this.details?.selected_weight_unit;
    if (!selected) return { amount: readDecimal(this.gram) || 100, unit_id: GRAMS };
    const { amount, weight_unit: unit } = selected;
    const id = typeof unit === 'object' ? unit?.id : unit;
    return { amount: readDecimal(amount) || 0, unit_id: String(id || GRAMS) };
  }

  /** The nutrients in the chosen quantity. */
  get nutrients(): SomeNutrients {
    return this.values ?? this.details?.ingredient ?? addNutrients([this]);
  }

  /** "Blueberries - 1 cup" */
  get formatFoodTitle(): string {
    if (!this.details?.selected_weight_unit) return this.name;
    const { amount, unit_id } = this.quantity;
    const unit = this.units.find(({ id }) => String(id) === unit_id);
    return foodTitle(this.name, amount, unit?.nutrition_weight_unit_name);
  }

  withQuantity({ amount, unit_id }: FoodQuantity, values: SomeNutrients): FoodItemModel {
    const selected_weight_unit = { amount, weight_unit: unit_id };
    return new FoodItemModel({
      ...this,
      values,
      details: { weight_unit: this.units, ingredient: { name: this.name, ...values }, selected_weight_unit },
    });
  }
}
