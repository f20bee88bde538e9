import { RepeatTypes } from '../constants/repeat-types.ts';
import { addDays, addMonths } from './plain-days.ts';

/** Periods based on calendar months. For all others, the code is the length in days. */
const MONTHS = new Map<string, number>(
  Object.entries({
    [RepeatTypes.MONTHLY_NUM_TYPE]: 1,
    [RepeatTypes.MONTH6_NUM_TYPE]: 6,
    [RepeatTypes.YEARLY_NUM_TYPE]: 12,
  }),
);

/**
 * Returns a function that adds a number of periods to a day ("yyyy-MM-dd"). It always counts from the start,
 * so that the 31st returns after a shorter month.
 */
export function daysFrom(start: string, period: string): (count: number) => string {
  const months = MONTHS.get(period);
  return (count) => (months ? addMonths(start, months * count) : addDays(start, Number(period) * count));
}

export const daysLater = (start: string, period: string, count: number): string =>
  daysFrom(start, period)(count);
