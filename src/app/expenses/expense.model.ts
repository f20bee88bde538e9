import { RepeatTypes } from '@core/constants/repeat-types';
import { now } from '@core/records/clock';
import { format, toDay } from '@core/records/days';
import { readRecord } from '@core/records/read-record';
import { nextOf } from '@core/records/series';
import { counted } from '@core/records/texts';
import type { TrainerModel } from '@core/people/trainer.model';
import type { ExpenseCategoryModel } from './expense-category.model';

const { DAILY_TYPE, WEEKLY_TYPE, FORTNIGHTLY_TYPE, MONTHLY_TYPE, YEARLY_TYPE } = RepeatTypes;

/** An expense, or a whole recurring series if `is_upcoming` is set. */
export class ExpenseModel {
  static readonly CODE = 'expenses';

  static readonly RepeatTypes = [
    { name: 'Daily', value: DAILY_TYPE, number: 1 },
    { name: 'Weekly', value: WEEKLY_TYPE, number: 7 },
    { name: 'Fortnightly', value: FORTNIGHTLY_TYPE, number: 14 },
    { name: 'Monthly', value: MONTHLY_TYPE, number: 30 },
    { name: 'Yearly', value: YEARLY_TYPE, number: 365 },
  ] as const;

  /** The units of `frequency`. */
  static readonly RepeatTypeNames: Readonly<Record<RepeatType, string>> = {
    daily: 'day',
    weekly: 'week',
    fortnightly: 'fortnight',
    monthly: 'month',
    yearly: 'year',
  };

  static readonly RepeatDays = Object.entries(RepeatTypes.WEEK_COLS_LONG).map(([day, name]) => ({
    name,
    value: Number(day),
  }));

  static readonly RepeatMonthDays = Array.from({ length: 31 }, (_, index) => ({
    name: format('do', new Date(2026, 0, index + 1)),
    value: index + 1,
  }));

  declare readonly id?: string;
  /** For a series, its first day. */
  declare readonly date?: string;
  declare readonly trainer_id?: string | null;
  declare readonly trainer?: TrainerModel;
  declare readonly category_id?: string;
  declare readonly category?: ExpenseCategoryModel;
  declare readonly amount?: number | string | null;
  declare readonly supplier?: string | null;
  declare readonly description: string;

  /** The `number` of one of the `RepeatTypes`, or empty for a single expense. */
  declare readonly repeat_type?: string | null;
  declare readonly frequency?: string | number | null;
  /** Weekdays, e.g. "1,3" for Monday and Wednesday, or the day of the month. */
  declare readonly repeat_on?: string | null;
  /** The last day, or null for a series without an end. */
  declare readonly repeat_end?: string | null;
  /** The next due date of a series. */
  declare readonly next_date?: string | null;
  declare readonly is_upcoming: boolean;

  constructor(data: object = {}) {
    readRecord(this, { description: '', ...data, ...asFortnights(data) }, { flags: ['is_upcoming'] });
  }

  get isRecurring(): boolean {
    return Boolean(this.repeat_type);
  }

  get repeatType() {
    return ExpenseModel.RepeatTypes.find(({ number }) => number === Number(this.repeat_type));
  }

  /** In the order in which they were chosen. */
  get repeatDays(): typeof ExpenseModel.RepeatDays {
    if (!repeatsByWeek(this.repeatType?.value)) return [];
    const chosen = String(this.repeat_on ?? '').split(',');
    return chosen.flatMap((day) => ExpenseModel.RepeatDays.find(({ value }) => value === Number(day)) ?? []);
  }

  /** "Monday, Wednesday" or "22nd"; "" if it repeats daily or yearly. */
  get repeatOnFormated(): string {
    if (this.repeatType?.value === MONTHLY_TYPE)
      return ExpenseModel.RepeatMonthDays.find(({ value }) => value === Number(this.repeat_on))?.name ?? '';
    return this.repeatDays.map(({ name }) => name).join(', ');
  }

  /** "Weekly, Monday, Thursday", "Every 15 months, 22nd" */
  get schedule(): string {
    const { repeatType, frequency, repeatOnFormated } = this;
    const count = Number(frequency);
    const often =
      repeatType && count > 1
        ? `Every ${counted(count, ExpenseModel.RepeatTypeNames[repeatType.value])}`
        : repeatType?.name;
    return [often, repeatOnFormated].filter(Boolean).join(', ');
  }

  /** The next due date, calculated here if the service doesn't send it. */
  get nextDate(): string {
    if (this.next_date || !this.date || !this.repeatType) return this.next_date ?? '';
    const isFortnightly = this.repeatType.value === FORTNIGHTLY_TYPE;
    const schedule = {
      repeat_type: isFortnightly ? WEEKLY_TYPE : this.repeatType.value,
      frequency: Number(this.frequency) * (isFortnightly ? 2 : 1) || 1,
      repeat_on: String(this.repeat_on ?? ''),
    };
    return nextOf(schedule, this.date, this.repeat_end, toDay(now())) ?? '';
  }
}

export type RepeatType = (typeof ExpenseModel.RepeatTypes)[number]['value'];

export const repeatsByWeek = (type: string | undefined): boolean =>
  type === WEEKLY_TYPE || type === FORTNIGHTLY_TYPE;

/** The service stores a fortnight as two weeks. */
function asFortnights({ repeat_type, frequency }: Partial<ExpenseModel>): Partial<ExpenseModel> {
  const weeks = Number(frequency);
  if (Number(repeat_type) !== 7 || !weeks || weeks % 2) return {};
  return { repeat_type: '14', frequency: String(weeks / 2) };
}
