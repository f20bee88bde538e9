/*
 * Fills the demo with recurring payments whose periods, payments and charges match. Each row
 * becomes a schedule that is added, saved and then charged for, in that order, as the charges come
 * from the stored periods. One payment is taken back after the last row, so its charge stays
 * without a payment.
 */
import { subDays } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { newRecurring, recurringPayments, saveRecurring } from '../client-payments/recurring-periods.ts';
import type { Recurring } from '../client-payments/recurring-periods.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { charges, payments } from '../finances/ledger.ts';
import { paymentCategories } from '../settings/lists.ts';

const { WEEKLY_NUM_TYPE: WEEK, FORTNIGHT_NUM_TYPE: FORTNIGHT, MONTHLY_NUM_TYPE: MONTH } = RepeatTypes;

/** Adds recurring payments: one has ended, one is paused, one is running, and one has a failed payment. */
export function addRecurringPayments(context: Context, client_id: string): void {
  const daysAgo = (days: number) => dayOf(subDays(context.now, days));
  // Four weekly terms from 70 days ago cover 28 days, so the first schedule is over. Four
  // fortnights from 33 days ago cover 56, so the third still runs.
  const rows: [
    name: string,
    days: number,
    period: string,
    count: number,
    amount: number,
    Partial<Recurring>?,
  ][] = [
    ['First steps in lifting', 70, WEEK, 4, 25],
    ['Locker', 65, MONTH, 0, 12, { pause_date_from: daysAgo(9) }],
    ['Strength coaching', 33, FORTNIGHT, 4, 147.5],
    ['Weekly personal training', 24, WEEK, 0, 65],
  ];
  const [category] = paymentCategories(context).all();
  for (const [name, days, term_period, term_count, amount, values] of rows) {
    const terms = { start_date: daysAgo(days), term_count, term_period, amount };
    const recurring = newRecurring({ client_id, name, ...terms, category_id: category?.id ?? '' });
    const schedule = recurringPayments(context).add({ ...recurring, ...values });
    saveRecurring(context, schedule, {});
    chargeFor(context, schedule.id);
  }
  failOnce(context);
}

/** Adds the charges that these payments are for. */
function chargeFor(context: Context, id: string): void {
  // Reads the schedule again, as the object from before the save may lack periods that now have a
  // payment.
  const { client_id, category_id, name: description, periods } = recurringPayments(context).get(id);
  for (const { payment_id, amount, from } of periods)
    if (payment_id)
      charges(context).add({ client_id, category_id, date: `${from} 00:00:00`, amount, description });
}

function failOnce(context: Context): void {
  const schedule = recurringPayments(context).all().at(-1);
  // The last but one paid period, so a later payment has succeeded. With fewer than two, nothing
  // fails.
  const failed = schedule?.periods.filter(({ payment_id }) => payment_id).at(-2);
  if (!schedule || !failed) return;
  payments(context).remove(failed.payment_id);
  // Comparing by identity works because `filter` returned the same object that `map` meets here.
  const periods = schedule.periods.map((period) =>
    period === failed ? ({ ...period, payment_id: null, has_failed: 1 } as const) : period,
  );
  saveRecurring(context, schedule, { periods });
}
