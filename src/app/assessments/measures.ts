import { readNumber, roundMoney } from '../core/records/money.ts';

export type Value = number | string | null | undefined;

/** One girth or skin fold: its key, such as "waist" or "folds_tricep", and what was measured. */
export interface Measure {
  readonly field: string;
  readonly value: Value;
}

/** The entry of the girths that is the sum of the others. */
export const TOTAL_FIELD = 'total';

/** What was measured as a number; nothing counts as 0. */
export const measured = (value: Value): number => readNumber(value) || 0;

/** Measures and percentages have two decimals, as money has. */
const sum = (measures: readonly Measure[]) =>
  roundMoney(measures.reduce((total, { value }) => total + measured(value), 0));

export const girthTotal = (girths: readonly Measure[]): number =>
  sum(girths.filter(({ field }) => field !== TOTAL_FIELD));

/** Waist by hip; 0 while either is missing. */
export function waistToHip(girths: readonly Measure[]): number {
  const valueOf = (name: string) => measured(girths.find(({ field }) => field.toLowerCase() === name)?.value);
  const hip = valueOf('hip');
  return hip ? valueOf('waist') / hip : 0;
}

/** Folds that are still empty count in the average. */
export function foldSums(folds: readonly Measure[]): { readonly total: number; readonly average: number } {
  const total = sum(folds);
  return { total, average: folds.length ? roundMoney(total / folds.length) : 0 };
}

/** Kilograms and centimetres, or pounds and inches. */
export function bodyMassIndex(weight: number, height: number, isImperial: boolean): number {
  const index = isImperial ? (703 * weight) / height ** 2 : weight / (height / 100) ** 2;
  return Math.round(index * 10) / 10;
}
