import { addDays } from '../../src/app/core/records/plain-days.ts';
import { nextOf } from '../../src/app/core/records/series.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { lastPlannedDay, seriesDays } from '../series/repeat.ts';
import type { Repeat } from '../series/repeat.ts';
import { followedChange } from '../series/series-days.ts';
import { addExpense, expenses, expenseSeries } from './expense-record.ts';
import type { Cost, Expense, ExpenseSeries } from './expense-record.ts';

/** Expenses are created as far ahead as events, and at least up to the next due date. */
function reachFor(context: Context, series: Repeat, start: string): string {
  const reach = lastPlannedDay(series, start, context.now);
  const next = nextOf(series, start, series.repeat_end, dayOf(context.now));
  return next && next > reach ? next : reach;
}

/** Creates a series with its expenses, and returns the first one. */
export function startSeries(context: Context, values: Omit<ExpenseSeries, 'made_until'>): Stored<Expense> {
  const made_until = reachFor(context, values, values.start);
  const series = expenseSeries(context).add({ ...values, made_until });
  const [firstDay = series.start, ...days] = seriesDays(series, series.start, made_until);
  const first = addExpense(context, series, firstDay, series.id);
  for (const day of days) addExpense(context, series, day, series.id);
  return first;
}

/** Creates the expenses that have come within reach since the last run. */
export function continueSeries(context: Context): void {
  for (const series of expenseSeries(context).all()) {
    const made_until = reachFor(context, series, series.start);
    if (made_until > series.made_until) addAfter(context, series, series.made_until, made_until);
  }
}

function addAfter(context: Context, series: Stored<ExpenseSeries>, last: string, made_until: string): void {
  for (const day of seriesDays(series, series.start, made_until))
    if (day > last) addExpense(context, series, day, series.id);
  expenseSeries(context).change(series.id, { made_until });
}

/** Upcoming expenses by series. Today's already count as spent. */
export function upcomingOf(context: Context): Map<string, Stored<Expense>[]> {
  const today = dayOf(context.now);
  const upcoming = expenses(context).where(({ series, date }) => series !== null && date > today);
  return Map.groupBy(upcoming, ({ series }) => series ?? '');
}

/** Applies the changes to upcoming expenses, except details that one has of its own. Past ones stay as they were. */
export function changeSeries(
  context: Context,
  before: Stored<ExpenseSeries>,
  cost: Cost,
  start: string,
): void {
  const changes = Object.fromEntries(
    Object.entries(cost).filter(([name, value]) => value !== before[name as keyof Cost]),
  );
  const series = expenseSeries(context).change(before.id, { ...changes, start });
  for (const row of upcomingOf(context).get(series.id) ?? [])
    expenses(context).change(row.id, followedChange<Cost>(changes, row, [before]));
  if (start === before.start) return;
  if (series.repeat_end && start > series.repeat_end)
    throw refuse("Please choose a date before the 'Repeat until' date.");
  removeUpcoming(context, series.id);
  const today = dayOf(context.now);
  const todays = expenses(context).where((row) => row.series === series.id && row.date === today);
  // The new start may be today.
  const last = todays.length ? today : addDays(today, -1);
  addAfter(context, series, last, reachFor(context, series, start));
}

/** Removes upcoming expenses. Past ones stay. */
export function endSeries(context: Context, { id }: Stored<ExpenseSeries>): void {
  removeUpcoming(context, id);
  expenseSeries(context).remove(id);
}

function removeUpcoming(context: Context, seriesId: string): void {
  for (const { id } of upcomingOf(context).get(seriesId) ?? []) expenses(context).remove(id);
}
