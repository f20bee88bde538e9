import { subDays } from 'date-fns';
import { format, parse } from '@core/records/days';

/** The last day of a period, given the first day after it. */
export const lastDayOf = (to: string): Date => subDays(parse(to), 1);

/** "23 February, 2026 - 01 March, 2026". `to` is the first day after the period, so it isn't shown. */
export const periodText = (from: string, to: string, pattern = 'dd MMMM, yyyy'): string =>
  `${format(pattern, from)} - ${format(pattern, lastDayOf(to))}`;
