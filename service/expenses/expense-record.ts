import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import { pick } from '../core/values.ts';
import type { Repeat } from '../series/repeat.ts';

/** The details that an expense shares with its series. */
export interface Cost {
  readonly trainer_id: string | null;
  readonly category_id: string;
  readonly amount: number;
  readonly supplier: string;
  readonly description: string;
}

export interface Expense extends Cost {
  readonly date: string;
  /** The id of the recurring expense that it belongs to. */
  readonly series: string | null;
}

/** A recurring expense. Each of its due dates has an `Expense`. */
export interface ExpenseSeries extends Cost, Repeat {
  readonly start: string;
  /** The day up to which its expenses have been created. */
  readonly made_until: string;
}

export const expenses = (context: Context): Collection<Expense> => context.collection('expense');
export const expenseSeries = (context: Context): Collection<ExpenseSeries> =>
  context.collection('expense_series');

export const costOf = (cost: Cost): Cost =>
  pick(cost, 'trainer_id', 'category_id', 'amount', 'supplier', 'description');

export const addExpense = (context: Context, cost: Cost, date: string, series: string | null = null) =>
  expenses(context).add({ ...costOf(cost), date, series });
