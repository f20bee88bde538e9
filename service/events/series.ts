import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { dayOf, isDay } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { countOf, idsOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { addDays, addMonths, weekdayOf } from './days.ts';

/** How a series goes on. */
export interface Repeat {
  /** "daily" to "yearly"; "" for a single event. */
  readonly repeat_type: string;
  /** Every so many days, weeks, months or years. */
  readonly frequency: number;
  /** The week days, "1,3" for Monday and Wednesday, or the day of the month. */
  readonly repeat_on: string;
  /** The last day; null for a series without an end. */
  readonly repeat_end: string | null;
}

const TYPES: readonly string[] = [
  RepeatTypes.DAILY_TYPE,
  RepeatTypes.WEEKLY_TYPE,
  RepeatTypes.MONTHLY_TYPE,
  RepeatTypes.YEARLY_TYPE,
];

/** How often something is to happen, as a request says it; every two weeks whatever the frequency of a fortnight. */
export function repeatIn(request: Fields, start: string): Repeat {
  const isFortnight = request['repeat_type'] === RepeatTypes.FORTNIGHTLY_TYPE;
  const repeat_type = isFortnight ? RepeatTypes.WEEKLY_TYPE : text(request['repeat_type']);
  if (!TYPES.includes(repeat_type)) throw refuse('Please choose how often it repeats.');
  const repeat_end = isDay(request['repeat_end']) ? request['repeat_end'] : null;
  if (repeat_end && repeat_end < start) throw refuse("Please enter 'Repeat Until' date in the future");
  const days = idsOf(request['repeat_days']).join(',');
  return {
    repeat_type,
    frequency: isFortnight ? 2 : Math.max(1, countOf(request['frequency'], 1)),
    repeat_on: (repeat_type === RepeatTypes.WEEKLY_TYPE && days) || text(request['repeat_on']),
    repeat_end,
  };
}

export const isWeekly = ({ repeat_type }: Pick<Repeat, 'repeat_type'>) =>
  repeat_type === RepeatTypes.WEEKLY_TYPE;

/** So far ahead of today a series has its events; the rest follows day by day. */
const MONTHS_AHEAD = 12;

/** The last day for which a series has events by now. */
export function reachOf({ repeat_end }: Pick<Repeat, 'repeat_end'>, start: string, now: Date): string {
  const today = dayOf(now);
  const reach = addMonths(start > today ? start : today, MONTHS_AHEAD);
  return repeat_end && repeat_end < reach ? repeat_end : reach;
}

/** The days of a series from `start`, which is always one of them, to `end`. */
export function seriesDays(repeat: Repeat, start: string, end: string): string[] {
  const days = [start];
  for (let round = 0; ; round++) {
    const next = roundOf(repeat, start, round);
    if (!next || next.first > end) return days;
    days.push(...next.days.filter((day) => day > start && day <= end));
  }
}

/** The days of the week, month or year that lies so many rounds after the first one. */
function roundOf({ repeat_type, frequency, repeat_on }: Repeat, start: string, round: number) {
  const steps = round * Math.max(1, frequency);
  const one = (day: string) => ({ first: day, days: [day] });
  switch (repeat_type) {
    case RepeatTypes.DAILY_TYPE:
      return one(addDays(start, steps));
    case RepeatTypes.WEEKLY_TYPE: {
      const monday = addDays(start, 1 - weekdayOf(start) + steps * 7);
      return { first: monday, days: weekdaysIn(repeat_on, start).map((day) => addDays(monday, day - 1)) };
    }
    case RepeatTypes.MONTHLY_TYPE: {
      // Reckoned from a month that has all 31: one that is shorter has its event on the last day.
      const wanted = Number(repeat_on) || Number(start.slice(8));
      const january = `${start.slice(0, 4)}-01-${String(wanted).padStart(2, '0')}`;
      return one(addMonths(january, Number(start.slice(5, 7)) - 1 + steps));
    }
    case RepeatTypes.YEARLY_TYPE:
      return one(addMonths(start, steps * 12));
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
