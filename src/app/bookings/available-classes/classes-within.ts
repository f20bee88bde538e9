import { DATE_TIME_PATTERN, format } from '@core/records/days';
import { type Period, dayAfter } from '@app/calendar/range/period';

/**
 * The range to request for a period: starts now if the period has already begun, and ends on the following day if the
 * period is a single day.
 */
export function classesWithin(
  { from, to }: Period,
  now: Date,
): { readonly from: string; readonly to: string } {
  const start = `${from} 00:00:00`;
  const present = format(DATE_TIME_PATTERN, now);
  return { from: start < present ? present : start, to: from === to ? dayAfter(to) : to };
}
