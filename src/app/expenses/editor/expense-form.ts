import { RepeatTypes } from '@core/constants/repeat-types';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { roundMoney } from '@core/records/money';
import { weekdayOf } from '@core/records/plain-days';
import { type ExpenseModel, type RepeatType, repeatsByWeek } from '../expense.model';

/** How an expense repeats can only be chosen when it is new. */
export interface ExpenseForm {
  readonly id?: string;
  readonly date: string | null;
  /** Null for no trainer. In a new expense, this and the category are undefined until chosen. */
  readonly trainer_id?: string | null;
  readonly category_id?: string;
  readonly amount: number | null;
  readonly supplier: string;
  readonly description: string;
  readonly is_recurring: boolean;
  readonly repeatype: RepeatType;
  /** "1" for Monday to "7". */
  readonly repeat_days: readonly string[];
  /** The day of the month, "1" to "31". */
  readonly repeat_on: string;
  readonly end_date: string | null;
  readonly is_unlimited_expense: boolean;
  /** The interval, in the unit of `repeatype`. */
  readonly frequency: number | null;
}

export function toForm(expense: ExpenseModel): ExpenseForm {
  const { id, date, trainer_id, category_id, amount, supplier, description, repeatType } = expense;
  const form = {
    id,
    date: date ?? null,
    trainer_id: id ? (trainer_id ?? null) : trainer_id,
    category_id,
    amount: amount ? roundMoney(Number(amount)) : null,
    supplier: supplier ?? '',
    description,
    is_recurring: expense.isRecurring,
    repeatype: repeatType?.value ?? RepeatTypes.WEEKLY_TYPE,
    repeat_days: expense.repeatDays.map(({ value }) => String(value)),
    repeat_on: expense.repeat_on ?? '',
    end_date: expense.repeat_end ?? null,
    is_unlimited_expense: Boolean(id) && !expense.repeat_end,
    frequency: Number(expense.frequency) || 1,
  };
  return id ? form : withDate(form, form.date);
}

/** A new expense repeats on the weekday, or the day of the month, of its date. */
export function withDate(form: ExpenseForm, date: string | null): ExpenseForm {
  // A stored series keeps its days.
  if (!date || form.id) return { ...form, date };
  return { ...form, date, repeat_days: [String(weekdayOf(date))], repeat_on: String(Number(date.slice(8))) };
}

/** Recurring expenses have no end date by default. */
export function withRecurring(form: ExpenseForm, is_recurring: boolean): ExpenseForm {
  return { ...form, is_recurring, is_unlimited_expense: form.is_unlimited_expense || !form.end_date };
}

export function formErrors(form: ExpenseForm) {
  const { id, date, amount, category_id, is_recurring, frequency } = form;
  const isRepeating = is_recurring && !id;
  return {
    date: !date && 'Please input expense date',
    amount: !amount && 'Please input expense amount',
    category: !category_id && 'Please select expense category',
    frequency: isRepeating && !frequency && 'Please input recurring expense frequency',
    end_date: isRepeating && endDateError(form),
  };
}

function endDateError({ date, end_date, is_unlimited_expense }: ExpenseForm): string {
  if (is_unlimited_expense) return '';
  if (!end_date) return 'Please input recurring expense repeat until date';
  if (end_date < toDay(now())) return 'Repeat until date must not be in the past';
  return date && end_date < date ? 'Repeat until date must not be before the expense date' : '';
}

/** Converts the form for the service, which stores a fortnight as two weeks. */
export function toSave(form: ExpenseForm): object {
  const { id, date, trainer_id = null, category_id, supplier, description } = form;
  const expense = {
    date,
    trainer_id,
    category_id,
    amount: roundMoney(form.amount ?? 0),
    supplier,
    description,
  };
  const isFortnightly = form.repeatype === RepeatTypes.FORTNIGHTLY_TYPE;
  const repeatype = isFortnightly ? RepeatTypes.WEEKLY_TYPE : form.repeatype;
  if (id) return { id, ...expense, repeatype: form.is_recurring ? repeatype : '' };
  if (!form.is_recurring) return expense;
  const { repeat_days, repeat_on, end_date, is_unlimited_expense } = form;
  return {
    ...expense,
    'is-recurring': true,
    repeatype,
    frequency: (form.frequency ?? 1) * (isFortnightly ? 2 : 1),
    ...(form.repeatype === RepeatTypes.MONTHLY_TYPE && { repeat_on }),
    ...(repeatsByWeek(form.repeatype) && repeat_days.length && { repeat_days: repeat_days.map(Number) }),
    ...(end_date && { end_date }),
    is_unlimited_expense,
  };
}
