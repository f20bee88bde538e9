import { isValid } from 'date-fns';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { idOf, moneyOf, text } from '../core/values.ts';
import { paymentCategories } from '../settings/lists.ts';

/** An amount of money that somebody pays or owes, in whole cents. */
export function amountIn(value: unknown, missing: string): number {
  const amount = moneyOf(value);
  if (amount <= 0) throw refuse(missing);
  return amount;
}

/** "yyyy-MM-dd", with or without a time. */
export function timeIn(value: unknown): string {
  const date = dateOf(text(value));
  if (!isValid(date)) throw refuse('Please enter all required fields');
  return timeOf(date);
}

/** One of the business's payment categories, or "" for none. */
export function categoryIn(value: unknown, context: Context): string {
  const id = idOf(value);
  return id ? paymentCategories(context).get(id).id : '';
}
