import { RepeatTypes } from '../constants/repeat-types.ts';
import { addDays, addMonths, LAST_DAY, weekdayOf } from './plain-days.ts';

/** How often and on which days something repeats. */
export interface RepeatPattern {
  /** From "daily" to "yearly". */
  readonly repeat_type: string;
  /** The interval: 2 means every second day, week, month or year. */
  readonly frequency: number;
  /** The days of the week, such as "1,3" for Monday and Wednesday, or the day of the month. */
  readonly repeat_on: string;
}

/** Returns the days of a series from `start` to `end`. `start` is always included. */
export function seriesDays(pattern: RepeatPattern, start: string, end: string): string[] {
  const days = [start];
  for (const day of laterDays(pattern, start)) {
    if (day > end) break;
    days.push(day);
  }
  return days;
}

/** Whether `start` itself matches the selected days. */
export const isChosen = (pattern: RepeatPattern, start: string): boolean =>
  daysInInterval(pattern, start, 0)?.includes(start) ?? true;

/** Returns the first day of the series after `day`, or undefined if there is none. */
export function nextOf(
  pattern: RepeatPattern,
  start: string,
  end: string | null | undefined,
  day: string,
): string | undefined {
  if (start > day) return start;
  for (const next of laterDays(pattern, start)) {
    if (end && next > end) break;
    if (next > day) return next;
  }
  return undefined;
}

/** Returns the following days one by one, without an end. */
function* laterDays(pattern: RepeatPattern, start: string): Generator<string, void> {
  for (let round = 0; ; round++) {
    const days = daysInInterval(pattern, start, round);
    if (!days) return;
    yield* days.filter((day) => day > start);
    if (days.includes(LAST_DAY)) return;
  }
}

/** Returns the days in one interval, counted from the first one: its week, month or year. */
function daysInInterval({ repeat_type, frequency, repeat_on }: RepeatPattern, start: string, round: number) {
  const steps = round * Math.max(1, frequency);
  switch (repeat_type) {
    case RepeatTypes.DAILY_TYPE:
      return [addDays(start, steps)];
    case RepeatTypes.WEEKLY_TYPE: {
      const monday = addDays(start, 1 - weekdayOf(start) + steps * 7);
      return weekdaysIn(repeat_on, start).map((day) => addDays(monday, day - 1));
    }
    case RepeatTypes.MONTHLY_TYPE: {
      // Count from January, which has 31 days. Shorter months then use their last day.
      const wanted = Number(repeat_on) || Number(start.slice(8));
      const january = `${start.slice(0, 4)}-01-${String(wanted).padStart(2, '0')}`;
      return [addMonths(january, Number(start.slice(5, 7)) - 1 + steps)];
    }
    case RepeatTypes.YEARLY_TYPE:
      return [addMonths(start, steps * 12)];
    default:
      return undefined;
  }
}

/** Returns the weekdays from 1 for Monday to 7, or the weekday of `start` if none are selected. */
export function weekdaysIn(repeatOn: string, start: string): number[] {
  const days = repeatOn
    .split(',')
    .map(Number)
    .filter((day) => day >= 1 && day <= 7);
  return days.length > 0 ? [...new Set(days)].sort() : [weekdayOf(start)];
}
