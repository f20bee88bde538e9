import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { addMonths } from '../../src/app/core/records/plain-days.ts';
import { isChosen, seriesDays, weekdaysIn } from '../../src/app/core/records/series.ts';
import type { RepeatPattern } from '../../src/app/core/records/series.ts';
import { dayOf, isDay } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { countOf, idsOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';

export { seriesDays, weekdaysIn };

/** A series' schedule. `repeat_type` is "" for a single event. */
export interface Repeat extends RepeatPattern {
  /** The last day, or null if the series has no end. */
  readonly repeat_end: string | null;
}

const TYPES: readonly string[] = [
  RepeatTypes.DAILY_TYPE,
  RepeatTypes.WEEKLY_TYPE,
  RepeatTypes.MONTHLY_TYPE,
  RepeatTypes.YEARLY_TYPE,
];

/** Reads the schedule from a request. A fortnight is always two weeks, whatever the frequency says. */
export function repeatIn(request: Fields, start: string): Repeat {
  const isFortnight = request['repeat_type'] === RepeatTypes.FORTNIGHTLY_TYPE;
  const repeat_type = isFortnight ? RepeatTypes.WEEKLY_TYPE : text(request['repeat_type']);
  if (!TYPES.includes(repeat_type)) throw refuse('Please choose how often it repeats.');
  const repeat_end = isDay(request['repeat_end']) ? request['repeat_end'] : null;
  if (repeat_end && repeat_end < start) throw refuse("The last day can't be before the first one.");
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

/** The days of a series are added this far ahead, and extended every day. */
const MONTHS_AHEAD = 12;

/** The last day for which a series has been planned at the moment. */
export function lastPlannedDay({ repeat_end }: Pick<Repeat, 'repeat_end'>, start: string, now: Date): string {
  const today = dayOf(now);
  const reach = addMonths(start > today ? start : today, MONTHS_AHEAD);
  return repeat_end && repeat_end < reach ? repeat_end : reach;
}

/** The chosen days. If e.g. every Monday is chosen on a Tuesday, that Tuesday isn't one of them. */
export function chosenDays(pattern: RepeatPattern, start: string, until: string): string[] {
  const days = seriesDays(pattern, start, until);
  return isChosen(pattern, start) ? days : days.slice(1);
}

/** The first chosen day on or after `start`, from which a series counts its weeks and months. */
export const firstDay = (pattern: RepeatPattern, start: string): string =>
  chosenDays({ ...pattern, frequency: 1 }, start, addMonths(start, 2))[0] ?? start;
