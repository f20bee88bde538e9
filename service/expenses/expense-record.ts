import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import { pick } from '../core/values.ts';
import type { Repeat } from '../events/series.ts';

/** What was spent, whatever the day. */
export interface Cost {
  readonly trainer_id: string | null;
  readonly category_id: string;
  readonly amount: number;
  readonly supplier: string;
  readonly description: string;
}

export interface Expense extends Cost {
  readonly date: string;
  /** Ties those together that come from one repeating expense. */
  readonly series: string | null;
}

/** An expense that repeats. It has a record of its own for each day. */
export interface ExpenseSeries extends Cost, Repeat {
  readonly start: string;
  /** The last day up to which it has its expenses. */
  readonly made_until: string;
}

export const expenses = (context: Context): Collection<Expense> => context.collection('expense');
export const expenseSeries = (context: Context): Collection<ExpenseSeries> =>
  context.collection('expense_series');

export const costOf = (cost: Cost): Cost =>
  pick(cost, 'trainer_id', 'category_id', 'amount', 'supplier', 'description');

export const addExpense = (context: Context, cost: Cost, date: string, series: string | null = null) =>
  expenses(context).add({ ...costOf(cost), date, series });
