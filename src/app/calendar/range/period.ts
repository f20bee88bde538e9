/*
 * Turns a calendar mode and a date into the days to show, and offers the steps, comparisons and
 * titles that go with them. Bounds are kept as "yyyy-MM-dd" text and both belong to the period.
 */
import { addDays, addMonths, addWeeks, endOfMonth, endOfWeek, startOfMonth, startOfWeek } from 'date-fns';
import { DAY_PATTERN, format } from '@core/records/days';
import { addDays as daysAfter, daysBetween } from '@core/records/plain-days';
import type { CalendarMode } from '@core/state/calendar.state';

/** First and last day, "yyyy-MM-dd". */
export interface Period {
  readonly from: string;
  readonly to: string;
}

/** Sunday is 0. */
export type FirstWeekDay = 0 | 1;

/** Returns the days shown. A month is extended to full weeks. */
export function periodOf(mode: CalendarMode, date: Date, weekStartsOn: FirstWeekDay = 1): Period {
  const isMonth = mode === 'month';
  const [first, last] = isMonth ? [startOfMonth(date), endOfMonth(date)] : [date, date];
  // With weeks from Monday, March 2026 starts on a Sunday and ends on a Tuesday, so it is widened
  // to 23 February and 5 April.
  const from = mode === 'day' ? first : startOfWeek(first, { weekStartsOn });
  const to = mode === 'day' ? last : endOfWeek(last, { weekStartsOn });
  return { from: format(DAY_PATTERN, from), to: format(DAY_PATTERN, to) };
}

export const monthOf = (date: Date): Period => ({
  from: format(DAY_PATTERN, startOfMonth(date)),
  to: format(DAY_PATTERN, endOfMonth(date)),
});

/**
 * Both ends count, hence the + 1: the 9th to the 15th are 6 days apart and give 7 entries.
 */
export const daysIn = ({ from, to }: Period): readonly string[] =>
  Array.from({ length: daysBetween(from, to) + 1 }, (_, at) => daysAfter(from, at));

export const dayAfter = (day: string): string => daysAfter(day, 1);

/**
 * Two nulls are the same, but null and a period aren't.
 */
export const isSamePeriod = (one: Period | null, other: Period | null): boolean =>
  one?.from === other?.from && one?.to === other?.to;

/**
 * Text in this format sorts by date, so strings can be compared directly. A period covers itself.
 */
export const covers = (outer: Period, inner: Period): boolean =>
  outer.from <= inner.from && inner.to <= outer.to;

/**
 * A negative count steps back. Months are cut to their length, so 31 January plus one month is the
 * last day of February.
 */
export function stepBy(mode: CalendarMode, date: Date, count: number): Date {
  const add = { day: addDays, week: addWeeks, month: addMonths }[mode];
  return add(date, count);
}

/** "Tuesday, 10 March 2026", "Mar 9 - Mar 15, 2026" or "March 2026". */
export function periodTitle(mode: CalendarMode, date: Date, weekStartsOn: FirstWeekDay = 1): string {
  if (mode === 'day') return format('EEEE, dd MMMM yyyy', date);
  if (mode === 'month') return format('MMMM yyyy', date);
  const { from, to } = periodOf(mode, date, weekStartsOn);
  const isOneYear = from.slice(0, 4) === to.slice(0, 4);
  return `${format(isOneYear ? 'MMM d' : 'MMM d, yyyy', from)} - ${format('MMM d, yyyy', to)}`;
}
