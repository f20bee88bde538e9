/*
 * Converts weight, height and girth between metric and imperial, rounding to one decimal. An
 * assessment carries its own unit flag, which is compared with that of the business, so its
 * numbers are converted only when the two differ.
 */
import type { Context } from '../core/context.ts';
import type { Assessment } from './assessment-record.ts';

const POUNDS = 2.204_622_6;
const INCH = 2.54;
const FOOT = 12;

const rounded = (value: number) => Math.round(value * 10) / 10;

export const isImperial = ({ business }: Context): 0 | 1 => (business.measurement === '1' ? 1 : 0);

export const unitsOf = (context: Context) =>
  isImperial(context)
    ? { mea_weight: 'lb', mea_long: 'in', mea_imperial: 1 }
    : { mea_weight: 'kg', mea_long: 'cm', mea_imperial: 0 };

/** Converts an assessment to the current units of the business, which may have changed since. */
export const inUnitsOf = <T extends Assessment>(context: Context, assessment: T): T =>
  inUnits(assessment, isImperial(context));

export function inUnits<T extends Assessment>(assessment: T, is_imperial: 0 | 1): T {
  if (assessment.is_imperial === is_imperial) return assessment;
  const { weight, height, height_f, height_i, girth } = assessment;
  const length = (value: number) => rounded(is_imperial ? value / INCH : value * INCH);
  // Rounded before it is split into feet and inches, so that the remainder stays below 12: 182.8
  // cm becomes 72 in, then 6 ft 0 in. Splitting 71.97 first would give 5 ft 12 in.
  const inches = length(height);
  return {
    ...assessment,
    is_imperial,
    weight: rounded(is_imperial ? weight * POUNDS : weight / POUNDS),
    girth: Object.fromEntries(Object.entries(girth).map(([field, value]) => [field, length(value)])),
    ...(is_imperial
      ? { height: 0, height_f: Math.floor(inches / FOOT), height_i: rounded(inches % FOOT) }
      : { height: length(height_f * FOOT + height_i), height_f: 0, height_i: 0 }),
  };
}
