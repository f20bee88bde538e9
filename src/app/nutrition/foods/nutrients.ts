import { wholeParts } from '../../core/records/money.ts';

/** What the app tells of a food: its energy in kcal, all else in grams. */
export const NUTRIENTS = [
  'energy',
  'protein',
  'carbohydrates',
  'carbohydrates_sugar',
  'fat',
  'fat_saturated',
  'fibres',
  'sodium',
] as const;
export type Nutrient = (typeof NUTRIENTS)[number];
export type Nutrients = Readonly<Record<Nutrient, number>>;
/** As records have them: some are missing, some are texts. */
export type SomeNutrients = Readonly<Partial<Record<Nutrient, unknown>>>;

/** In grams, or in units such as cups. */
export const HIGHEST_AMOUNT_OF_FOOD = 1000;

/** What is missing or no number counts as 0. */
const thousandths = (value: unknown) => wholeParts(Number(value) || 0, 3);

const nutrientsBy = (read: (name: Nutrient) => number) =>
  Object.fromEntries(NUTRIENTS.map((name) => [name, read(name)])) as Nutrients;

/**
 * What so many grams of a food hold, when `per` grams of it hold `values`. To three decimals, as it is shown, so that sums
 * are those of the figures that people see.
 */
export function nutrientsOf(values: SomeNutrients, grams: number, per: number): Nutrients {
  // The last binary digits of a product would turn a half downwards.
  const scaled = (value: unknown) => Number((((Number(value) || 0) * grams) / per).toPrecision(12));
  return nutrientsBy((name) => thousandths(scaled(values[name])) / 1000);
}

/** Each food counts with what it shows. */
export function addNutrients(foods: readonly SomeNutrients[]): Nutrients {
  return nutrientsBy((name) => foods.reduce((sum, food) => sum + thousandths(food[name]), 0) / 1000);
}

const figures = new Intl.NumberFormat('en', { maximumFractionDigits: 3 });

/** What a food or a plan holds of something, as people read it: "1,250.5". */
export const figureText = (value: number) => figures.format(value);

export const foodTitle = (name: string, amount: number, unit = 'g') => `${name} - ${amount} ${unit}`;
