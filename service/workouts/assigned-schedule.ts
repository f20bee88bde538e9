import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import type { Context } from '../core/context.ts';
import { dayOf, isDay } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { startIn } from '../core/terms.ts';
import { flag, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { addMonths } from '../events/days.ts';
import { chosenDays, reachOf, repeatIn } from '../events/series.ts';
import type { Repeat } from '../events/series.ts';

/** What is written within a second or so. */
const MOST_AT_ONCE = 50_000;

/** Refuses what would keep everybody else waiting. */
export function checkAmount(days: number): void {
  if (days > MOST_AT_ONCE)
    throw refuse(
      'This is too much at once. Please choose fewer clients, plans or days, and go on with the others after that.',
    );
}

/** From when clients get a plan; null for no particular day. */
export function assignedFrom(day: unknown, context: Context): string | null {
  if (!text(day)) return null;
  const start = startIn(day, context);
  if (addMonths(start, 12) < dayOf(context.now)) throw refuse('Please check the year of the start date.');
  return start;
}

export const checkSeries = (clients: number, repeat: Repeat, start: string, { now }: Context): void =>
  checkAmount(clients * chosenDays(repeat, start, reachOf(repeat, start, now)).length);

/** A day holds a plan once. */
export const refuseTaken = () =>
  refuse('The client already has this plan on that day. Please choose another one.');

/** How often they get it again, as the form for it says; null for once. What names no end and isn't endless is a slip. */
export function assignedRepeat(request: Fields, start: string): Repeat | null {
  if (!flag(request['is-recurring'])) return null;
  const { repeatype: repeat_type, frequency, repeat_days, repeat_on, end_date } = request;
  const isEndless = flag(request['repeat_unlimited']);
  if (!isEndless && !isDay(end_date)) throw refuse('Please enter until when it repeats.');
  const repeat = repeatIn(
    {
      repeat_type,
      frequency,
      repeat_days,
      repeat_on: repeat_type === RepeatTypes.MONTHLY_TYPE ? repeat_on : '',
      repeat_end: isEndless ? null : end_date,
    },
    start,
  );
  const end = repeat.repeat_end;
  // Such as Mondays from a Tuesday to the Friday after it.
  if (end && end < addMonths(start, 12) && !chosenDays(repeat, start, end).length)
    throw refuse('None of the chosen days comes before the end. Please choose other days, or a later end.');
  return repeat;
}
