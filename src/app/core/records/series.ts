import { RepeatTypes } from '../constants/repeat-types.ts';
import { addDays, addMonths, LAST_DAY, weekdayOf } from './plain-days.ts';

/** On which days something happens again. */
export interface Rhythm {
  /** "daily" to "yearly". */
  readonly repeat_type: string;
  /** Every so many days, weeks, months or years. */
  readonly frequency: number;
  /** The week days, "1,3" for Monday and Wednesday, or the day of the month. */
  readonly repeat_on: string;
}

/** The days of a series from `start`, which is always one of them, to `end`. */
export function seriesDays(rhythm: Rhythm, start: string, end: string): string[] {
  const days = [start];
  for (const day of daysAfter(rhythm, start)) {
    if (day > end) break;
    days.push(day);
  }
  return days;
}

/** Whether `start` is one of the days that were chosen, too. */
export const isChosen = (rhythm: Rhythm, start: string): boolean =>
  roundOf(rhythm, start, 0)?.includes(start) ?? true;

/** The first day of a series that comes after `day`; nothing when it has no more. */
export function nextOf(
  rhythm: Rhythm,
  start: string,
  end: string | null | undefined,
  day: string,
): string | undefined {
  if (start > day) return start;
  for (const next of daysAfter(rhythm, start)) {
    if (end && next > end) break;
    if (next > day) return next;
  }
  return undefined;
}

/** All further days, for as long as they are asked for. */
function* daysAfter(rhythm: Rhythm, start: string): Generator<string, void> {
  for (let round = 0; ; round++) {
    const days = roundOf(rhythm, start, round);
    if (!days) return;
    yield* days.filter((day) => day > start);
    if (days.includes(LAST_DAY)) return;
  }
}

/** The days of the week, month or year that lies so many rounds after the first one. */
function roundOf({ repeat_type, frequency, repeat_on }: Rhythm, start: string, round: number) {
  const steps = round * Math.max(1, frequency);
  switch (repeat_type) {
    case RepeatTypes.DAILY_TYPE:
      return [addDays(start, steps)];
    case RepeatTypes.WEEKLY_TYPE: {
      const monday = addDays(start, 1 - weekdayOf(start) + steps * 7);
      return weekdaysIn(repeat_on, start).map((day) => addDays(monday, day - 1));
    }
    case RepeatTypes.MONTHLY_TYPE: {
      // Reckoned from a month that has all 31: a shorter one has its day on the last.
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

/** 1 for Monday to 7; without any the day on which the series starts. */
export function weekdaysIn(repeatOn: string, start: string): number[] {
  const days = repeatOn
    .split(',')
    .map(Number)
    .filter((day) => day >= 1 && day <= 7);
  return days.length > 0 ? [...new Set(days)].sort() : [weekdayOf(start)];
}
