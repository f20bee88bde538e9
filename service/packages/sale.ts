import { differenceInYears } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { percentOff } from '../../src/app/core/records/money.ts';
import { discountOn } from '../catalogue/discounts.ts';
import type { Context } from '../core/context.ts';
import { dateOf, earliestToday, isDay, timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { limitOf, moneyOf, numberOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { newPayment, payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { takenBy } from '../finances/payments.ts';

/** Years. */
const FARTHEST_START = 10;

/** A price that was asked for. 0 is one; nothing isn't, and mustn't make something free. */
export function priceIn(value: unknown): number {
  const price = moneyOf(value, NaN);
  if (Number.isNaN(price)) throw refuse('Please enter a price.');
  return price;
}

/** Credits: a whole number, or -1 for unlimited. */
export const creditsIn = (value: unknown) => limitOf(value);

export function dayIn(value: unknown): string {
  if (!isDay(value)) throw refuse('Please enter a date.');
  return value;
}

/** When a membership begins: its periods are counted from there, so a slip in the year must not get through. */
export function startIn(value: unknown, context: Context): string {
  const start = dayIn(value);
  if (Math.abs(differenceInYears(context.now, dateOf(start))) >= FARTHEST_START)
    throw refuse('Please check the year of the start date.');
  return start;
}

/** A day that is today or later, for what is taken from then on. */
export function notPast(
  day: string,
  context: Context,
  refusal = 'Start date must not be in the past',
): string {
  if (day < earliestToday(context.now)) throw refuse(refusal);
  return day;
}

export function periodIn(value: unknown): string {
  const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === String(value));
  if (!period) throw refuse('Please choose a period.');
  return period.id;
}

export function termIn(value: unknown): number {
  const count = Math.trunc(numberOf(value));
  if (count < 1 || count > RepeatTypes.LONGEST_TERM) throw refuse('Please enter a duration.');
  return count;
}

/** What a service costs this client: the price typed in for the sale, less the discount of the code that was chosen. */
export function priceOf(
  custom: Fields,
  service: { readonly discounts_ids: readonly string[] },
  context: Context,
) {
  const price = priceIn(custom['owing']);
  const code = discountOn(service, custom, context);
  const subscription_discount = code?.discount ?? 0;
  const owing = percentOff(price, subscription_discount);
  return { price, owing, discount_id: code?.id ?? null, subscription_discount };
}

/** Takes a payment from what the client has stored; nothing when there is nothing to take it from. */
export function collect(
  context: Context,
  wanted: Pick<Payment, 'client_id' | 'amount' | 'category_id' | 'notes'> & Partial<Payment>,
): Stored<Payment> | null {
  const type = context.clients.find(wanted.client_id)?.force_clientpay_type;
  if (!type) return null;
  return payments(context).add(newPayment({ date: timeOf(context.now), ...takenBy(type), ...wanted }));
}
