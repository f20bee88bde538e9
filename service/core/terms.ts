import { differenceInYears } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import type { Context } from './context.ts';
import { dateOf, earliestToday, isDay } from './dates.ts';
import { refuse } from './refusal.ts';
import { numberOf } from './values.ts';

export function parseDay(value: unknown): string {
  if (!isDay(value)) throw refuse('Please enter a date.');
  return value;
}

/** In years. */
const FARTHEST_START = 10;

/** The start of a membership. Its periods are counted from there, so a typo in the year must be noticed. */
export function parseStart(value: unknown, context: Context): string {
  const start = parseDay(value);
  if (Math.abs(differenceInYears(context.now, dateOf(start))) >= FARTHEST_START)
    throw refuse('Please check the year of the start date.');
  return start;
}

/** Refuses a day in the past. */
export function requireNotPast(
  day: string,
  context: Context,
  refusal = 'Start date must not be in the past',
): string {
  if (day < earliestToday(context.now)) throw refuse(refusal);
  return day;
}

export function parsePeriod(value: unknown): string {
  const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === String(value));
  if (!period) throw refuse('Please choose a period.');
  return period.id;
}

export function parseTerm(value: unknown): number {
  const count = Math.trunc(numberOf(value));
  if (count < 1 || count > RepeatTypes.LONGEST_TERM) throw refuse('Please enter a duration.');
  return count;
}
