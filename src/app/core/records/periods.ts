import { RepeatTypes } from '../constants/repeat-types.ts';
import { addDays, addMonths } from './plain-days.ts';

/** The periods that follow the calendar; of the others the code is the length in days. */
const MONTHS = new Map<string, number>(
  Object.entries({
    [RepeatTypes.MONTHLY_NUM_TYPE]: 1,
    [RepeatTypes.MONTH6_NUM_TYPE]: 6,
    [RepeatTypes.YEARLY_NUM_TYPE]: 12,
  }),
);

/**
 * Tells the day ("yyyy-MM-dd") so many periods after the start. Counted from there each time, so that the 31st comes back
 * after a short month.
 */
export function daysFrom(start: string, period: string): (count: number) => string {
  const months = MONTHS.get(period);
  return (count) => (months ? addMonths(start, months * count) : addDays(start, Number(period) * count));
}

export const daysLater = (start: string, period: string, count: number): string =>
  daysFrom(start, period)(count);
