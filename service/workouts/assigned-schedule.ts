import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { addMonths } from '../../src/app/core/records/plain-days.ts';
import { clientFor } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { dayOf, isDay } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { parseStart } from '../core/terms.ts';
import { flag, idsOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { repeatIn } from '../series/repeat.ts';
import type { Repeat } from '../series/repeat.ts';
import { beginSeries, daysUntilNow } from '../series/series-days.ts';

/** The requested clients. Throws if the signed-in user can't see one of them. */
export const clientsIn = (context: Context, ids: unknown): string[] =>
  [...new Set(idsOf(ids))].map((id) => clientFor(context, id).id);

/** Like `clientsIn`, but requires at least one client. */
export function requireClients(context: Context, ids: unknown): string[] {
  const clients = clientsIn(context, ids);
  if (!clients.length) throw refuse('Please choose a client.');
  return clients;
}

/** The days of a workout or nutrition plan. */
export interface Schedule {
  /** Null if undated. A repeating plan has the days of the next year; later ones are added daily. */
  readonly days: readonly (string | null)[];
  readonly series?: Repeat & { readonly start: string };
}

export function repeatingSchedule(repeat: Repeat, from: string, context: Context): Schedule {
  const series = beginSeries(repeat, from, context);
  return { days: daysUntilNow(series), series };
}

/** Storing this many days takes about a second. */
const MAX_DAYS = 50_000;

/** Rejects requests that would block the service for everyone else. */
export function checkAmount(days: number): void {
  if (days > MAX_DAYS)
    throw refuse(
      'This is too much at once. Please choose fewer clients, plans or days, and do the rest afterwards.',
    );
}

export function scheduleIn(request: Fields, day: unknown, clients: number, context: Context): Schedule {
  if (!text(day)) return { days: [null] };
  const start = parseStart(day, context);
  if (addMonths(start, 12) < dayOf(context.now)) throw refuse('Please check the year of the start date.');
  if (!flag(request['is-recurring'])) return { days: [start] };
  const { repeatype: repeat_type, frequency, repeat_days, repeat_on, end_date } = request;
  const isEndless = flag(request['repeat_unlimited']);
  // Neither endless nor with an end date: a mistake.
  if (!isEndless && !isDay(end_date)) throw refuse('Please choose when it stops repeating.');
  const repeat = {
    repeat_type,
    frequency,
    repeat_days,
    repeat_on: repeat_type === RepeatTypes.MONTHLY_TYPE ? repeat_on : '',
    repeat_end: isEndless ? null : end_date,
  };
  const schedule = repeatingSchedule(repeatIn(repeat, start), start, context);
  // For example Mondays from a Tuesday to that Friday, or every 60 weeks.
  if (!schedule.days.length)
    throw refuse(
      'None of the days you chose is before the end date and within a year. Please choose other days.',
    );
  checkAmount(clients * schedule.days.length);
  return schedule;
}
