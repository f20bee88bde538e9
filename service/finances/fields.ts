import { isValid } from 'date-fns';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { idOf, moneyOf, text } from '../core/values.ts';
import { paymentCategories } from '../settings/lists.ts';

/** Parses a positive amount, rounded to cents. */
export function amountIn(value: unknown, missing: string): number {
  const amount = moneyOf(value);
  if (amount <= 0) throw refuse(missing);
  return amount;
}

/**
 * Parses "yyyy-MM-dd", with or without a time. Forms send midnight, so if the date is unchanged, this returns
 * `before` with its time, and the record keeps its place in lists.
 */
export function dateTimeIn(value: unknown, before?: string): string {
  const date = dateOf(text(value));
  if (!isValid(date)) throw refuse('Please enter all required fields');
  const time = timeOf(date);
  return before && time === `${before.slice(0, 10)} 00:00:00` ? before : time;
}

/** One of the business's payment categories, or "" for none. */
export function categoryIn(value: unknown, context: Context): string {
  const id = idOf(value);
  return id ? paymentCategories(context).get(id).id : '';
}
