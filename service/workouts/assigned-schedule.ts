import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { clientFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { dayOf, isDay } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { startIn } from '../core/terms.ts';
import { flag, idsOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { addMonths } from '../events/days.ts';
import { chosenDays, reachOf, repeatIn } from '../events/series.ts';
import type { Repeat } from '../events/series.ts';

/** Whom a request means, as far as the asker may see them. */
export const clientsIn = (context: Context, ids: unknown): string[] =>
  [...new Set(idsOf(ids))].map((id) => clientFor(context, id).id);

/** The same for who gets something. */
export function receiversIn(context: Context, ids: unknown): string[] {
  const clients = clientsIn(context, ids);
  if (!clients.length) throw refuse('Please choose a client.');
  return clients;
}

/** On which days clients get a plan, of either kind. */
export interface Schedule {
  /** Null for no particular day. What repeats has those of the year ahead; the rest follows day by day. */
  readonly days: readonly (string | null)[];
  readonly series?: Repeat & { readonly start: string };
}

export const repeated = (repeat: Repeat, start: string, { now }: Context): Schedule => ({
  days: chosenDays(repeat, start, reachOf(repeat, start, now)),
  series: { ...repeat, start },
});

/** What a client has again and again. */
export interface PlanSeries extends Repeat {
  readonly start: string;
  /** The last day up to which the client has it; "" before the first. */
  readonly made_until: string;
}

/** The days that a series has come to reach. */
export function daysToMake(
  { now }: Context,
  all: Collection<PlanSeries>,
  series: Stored<PlanSeries>,
): readonly string[] {
  const made_until = reachOf(series, series.start, now);
  if (made_until <= series.made_until) return [];
  all.change(series.id, { made_until });
  return chosenDays(series, series.start, made_until).filter((day) => day > series.made_until);
}

/** What is written within a second or so. */
const MOST_AT_ONCE = 50_000;

/** Refuses what would keep everybody else waiting. */
export function checkAmount(days: number): void {
  if (days > MOST_AT_ONCE)
    throw refuse(
      'This is too much at once. Please choose fewer clients, plans or days, and go on with the others after that.',
    );
}

/** What the form for it says. */
export function scheduleIn(request: Fields, day: unknown, clients: number, context: Context): Schedule {
  if (!text(day)) return { days: [null] };
  const start = startIn(day, context);
  if (addMonths(start, 12) < dayOf(context.now)) throw refuse('Please check the year of the start date.');
  if (!flag(request['is-recurring'])) return { days: [start] };
  const { repeatype: repeat_type, frequency, repeat_days, repeat_on, end_date } = request;
  const isEndless = flag(request['repeat_unlimited']);
  // What names no end and isn't endless is a slip.
  if (!isEndless && !isDay(end_date)) throw refuse('Please enter until when it repeats.');
  const repeat = {
    repeat_type,
    frequency,
    repeat_days,
    repeat_on: repeat_type === RepeatTypes.MONTHLY_TYPE ? repeat_on : '',
    repeat_end: isEndless ? null : end_date,
  };
  const schedule = repeated(repeatIn(repeat, start), start, context);
  // Such as Mondays from a Tuesday to the Friday after it, or every 60 weeks.
  if (!schedule.days.length)
    throw refuse('None of the chosen days comes before the end, or within a year. Please choose other days.');
  checkAmount(clients * schedule.days.length);
  return schedule;
}
