import { readNumber, roundMoney } from '../core/records/money.ts';

export type Value = number | string | null | undefined;

/** A girth or skin fold, with a key such as "waist" or "folds_tricep". */
export interface Measure {
  readonly field: string;
  readonly value: Value;
}

/** The girth that is the total of the others. */
export const TOTAL_FIELD = 'total';

/** Returns the value as a number. Empty values count as 0. */
export const measured = (value: Value): number => readNumber(value) || 0;

/** Measurements are rounded to two decimals, like money. */
const sum = (measures: readonly Measure[]) =>
  roundMoney(measures.reduce((total, { value }) => total + measured(value), 0));

export const girthTotal = (girths: readonly Measure[]): number =>
  sum(girths.filter(({ field }) => field !== TOTAL_FIELD));

/** 0 if either value is missing. */
export function waistToHip(girths: readonly Measure[]): number {
  const valueOf = (name: string) => measured(girths.find(({ field }) => field.toLowerCase() === name)?.value);
  const hip = valueOf('hip');
  return hip ? valueOf('waist') / hip : 0;
}

/** The average includes empty folds. */
export function foldSums(folds: readonly Measure[]): { readonly total: number; readonly average: number } {
  const total = sum(folds);
  return { total, average: folds.length ? roundMoney(total / folds.length) : 0 };
}

/** Expects kilograms and centimetres, or pounds and inches. */
export function bodyMassIndex(weight: number, height: number, isImperial: boolean): number {
  const index = isImperial ? (703 * weight) / height ** 2 : weight / (height / 100) ** 2;
  return Math.round(index * 10) / 10;
}
