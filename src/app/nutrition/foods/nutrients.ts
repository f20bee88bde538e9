import { wholeParts } from '../../core/records/money.ts';

/** Energy is in kcal, all others in grams. */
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
/** Nutrients in records, where some may be missing or texts. */
export type SomeNutrients = Readonly<Partial<Record<Nutrient, unknown>>>;

/** In grams, or in units such as cups. */
export const HIGHEST_AMOUNT_OF_FOOD = 1000;

/** Missing or invalid numbers count as 0. */
const thousandths = (value: unknown) => wholeParts(Number(value) || 0, 3);

const nutrientsBy = (read: (name: Nutrient) => number) =>
  Object.fromEntries(NUTRIENTS.map((name) => [name, read(name)])) as Nutrients;

/**
 * Converts `values`, the nutrients in `per` grams, to those in `grams` grams. Rounds to three decimals like the display, so
 * that totals match the numbers shown.
 */
export function nutrientsOf(values: SomeNutrients, grams: number, per: number): Nutrients {
  // Without this, binary rounding errors could round a half down.
  const scaled = (value: unknown) => Number((((Number(value) || 0) * grams) / per).toPrecision(12));
  return nutrientsBy((name) => thousandths(scaled(values[name])) / 1000);
}

/** Adds the rounded values, so that the total matches the numbers shown. */
export function addNutrients(foods: readonly SomeNutrients[]): Nutrients {
  return nutrientsBy((name) => foods.reduce((sum, food) => sum + thousandths(food[name]), 0) / 1000);
}

const figures = new Intl.NumberFormat('en', { maximumFractionDigits: 3 });

/** "1,250.5" */
export const figureText = (value: number) => figures.format(value);

export const foodTitle = (name: string, amount: number, unit = 'g') => `${name} - ${amount} ${unit}`;
