import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { type Period, dayAfter } from '@app/calendar/range/period';

/**
 * The times to request for a period: without classes that have started, and a single day ends with the next.
 */
export function classesWithin(
  { from, to }: Period,
  now: Date,
): { readonly from: string; readonly to: string } {
  const start = `${from} 00:00:00`;
  const present = format(DATE_TIME_PATTERN, now);
  return { from: start < present ? present : start, to: from === to ? dayAfter(to) : to };
}
