/*
 * Answers requests to list, save and delete expenses, both single and recurring. A recurring
 * expense is a series with an ordinary expense for each due date within reach. When saving or
 * deleting, an id is therefore looked up among the series first, and otherwise taken as a single
 * expense's. Input is checked and turned into a `Cost`, and for a new series also a `Repeat`,
 * before anything is stored. A daily run extends the series as time passes.
 */
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { searchTest } from '../../src/app/core/records/texts.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { latestFirst } from '../core/list.ts';
import { trainerName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { parseDay, parseStart } from '../core/terms.ts';
import { readDay, flag, idOf, moneyOf, pageOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { SEES_ALL_MONEY } from '../finances/rights.ts';
import { repeatIn, weekdaysIn } from '../series/repeat.ts';
import type { Repeat } from '../series/repeat.ts';
import { expenseCategories } from './categories.ts';
import { addExpense, costOf, expenses, expenseSeries } from './expense-record.ts';
import type { Cost, Expense, ExpenseSeries } from './expense-record.ts';
import { changeSeries, continueSeries, endSeries, startSeries, upcomingOf } from './repeating.ts';

const { DAILY_TYPE, WEEKLY_TYPE, MONTHLY_TYPE, YEARLY_TYPE } = RepeatTypes;
/**
 * Rows carry a code instead of the stored name of the type, such as '7' for weekly.
 */
const TYPE_CODES = new Map<string, string>([
  [DAILY_TYPE, RepeatTypes.DAY_NUM_TYPE],
  [WEEKLY_TYPE, RepeatTypes.WEEKLY_NUM_TYPE],
  [MONTHLY_TYPE, RepeatTypes.MONTHLY_NUM_TYPE],
  [YEARLY_TYPE, RepeatTypes.YEARLY_NUM_TYPE],
]);

/**
 * An expense without a series gets blank repeat fields, so rows have the same shape either way.
 */
const commonFields = (cost: Cost, series: ExpenseSeries | undefined) => ({
  ...costOf(cost),
  repeat_type: (series && TYPE_CODES.get(series.repeat_type)) ?? '',
  frequency: series ? String(series.frequency) : '',
  repeat_on: series?.repeat_on ?? '',
  repeat_end: series?.repeat_end ?? null,
});

/** Searches all texts shown in a row. */
function searchIn(request: Fields, context: Context): (cost: Cost) => boolean {
  const wanted = text(request['search']);
  if (!wanted) return () => true;
  const matches = searchTest(wanted);
  // The amount is compared as a formatted price, so "$1,234.5" finds 1234.5.
  return ({ category_id, trainer_id, amount, supplier, description }) => {
    const trainer = context.trainers.find(trainer_id);
    const category = expenseCategories(context).find(category_id);
    const name = trainer && trainerName(trainer);
    const shown = [category?.name, name, context.price(amount), supplier, description];
    return shown.some(matches);
  };
}

function singleExpenses(request: Fields, context: Context): object[] {
  const matches = searchIn(request, context);
  const until = readDay(request['filter_to']).slice(0, 10);
  const id = idOf(request['id']);
  // An id takes precedence over the last day and the search, and an unknown one is an error. Days
  // are ISO text, so `<=` puts them in date order.
  const found = id
    ? [expenses(context).get(id)]
    : expenses(context).where((row) => (!until || row.date <= until) && matches(row));
  return pageOf(latestFirst(found), request).map((row) => ({
    id: row.id,
    date: row.date,
    ...commonFields(row, expenseSeries(context).find(row.series)),
  }));
}

function upcoming(request: Fields, context: Context): object[] {
  const upcomingExpenses = upcomingOf(context);
  const matches = searchIn(request, context);
  const id = idOf(request['id']);
  // The list leaves out series without an expense after today. One requested by id is returned
  // even then, but has no `next_date`.
  const found = id
    ? [expenseSeries(context).get(id)]
    : expenseSeries(context).where((series) => upcomingExpenses.has(series.id) && matches(series));
  return pageOf(latestFirst(found), request).map((series) => ({
    id: series.id,
    date: series.start,
    ...commonFields(series, series),
    next_date: upcomingExpenses
      .get(series.id)
      ?.map(({ date }) => date)
      .sort()[0],
  }));
}

function costIn(request: Fields, context: Context): Cost {
  const amount = moneyOf(request['amount']);
  if (!amount) throw refuse('Please input expense amount');
  const category_id = text(request['category_id']);
  if (!category_id) throw refuse('Please select expense category');
  // Called for its check alone: an unknown category throws. A trainer is optional, but has to
  // exist if given.
  expenseCategories(context).get(category_id);
  const trainer_id = idOf(request['trainer_id']);
  if (trainer_id) context.trainers.get(trainer_id);
  return {
    trainer_id,
    category_id,
    amount,
    supplier: text(request['supplier']),
    description: text(request['description']),
  };
}

function scheduleIn(request: Fields, start: string): Repeat {
  const { repeatype: repeat_type, frequency, repeat_days, end_date, is_unlimited_expense } = request;
  // For an unlimited expense, an end date in the request is ignored.
  const repeat_end = flag(is_unlimited_expense) ? null : end_date;
  const repeat = repeatIn({ repeat_type, frequency, repeat_days, repeat_end }, start);
  return { ...repeat, repeat_on: repeatOn(repeat, request, start) };
}

/** The days on which it repeats, by default the start date's. */
function repeatOn({ repeat_type, repeat_on }: Repeat, request: Fields, start: string): string {
  if (repeat_type === WEEKLY_TYPE) return weekdaysIn(repeat_on, start).join(',');
  if (repeat_type !== MONTHLY_TYPE) return '';
  // A missing or invalid day fails the range test, and the start's day is used: 5 for
  // '2026-01-05'. A 31 is kept, although shorter months then use their last day.
  const day = Math.trunc(Number(text(request['repeat_on'])));
  return String(day >= 1 && day <= 31 ? day : Number(start.slice(8)));
}

/**
 * When a series is edited, its details and start can change. Repeat settings in the request aren't
 * read, so it keeps its frequency and end.
 */
function save(request: Fields, context: Context): object | undefined {
  const cost = costIn(request, context);
  const id = idOf(request['id']);
  if (!id) {
    const added = add(request, context, cost);
    return { success: added.id };
  }
  const series = expenseSeries(context).find(id);
  if (series) {
    const isMoved = request['date'] !== series.start;
    // With the same start, `changeSeries` updates the upcoming expenses in place. With a new one,
    // it removes them and creates others.
    changeSeries(context, series, cost, isMoved ? parseStart(request['date'], context) : series.start);
  } else expenses(context).change(id, { ...cost, date: parseDay(request['date']) });
  return undefined;
}

/**
 * For a series this is its first expense, so the id in the answer isn't the id of the series.
 */
function add(request: Fields, context: Context, cost: Cost): Stored<Expense> {
  if (!flag(request['is-recurring'])) return addExpense(context, cost, parseDay(request['date']));
  const start = parseStart(request['date'], context);
  return startSeries(context, { ...cost, ...scheduleIn(request, start), start });
}

export const expenseCodes: Area = {
  codes: {
    expenses: {
      needs: SEES_ALL_MONEY,
      get: (request, context) =>
        (request['mode'] === 'upcoming' ? upcoming : singleExpenses)(request, context),
      set: save,
      delete: ({ delete_id: id }, context) => {
        const series = expenseSeries(context).find(id);
        // Ending a series keeps its expenses up to today.
        if (series) endSeries(context, series);
        else expenses(context).remove(id);
      },
    },
  },
  daily: continueSeries,
};
