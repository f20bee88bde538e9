import { RepeatTypes } from '@core/constants/repeat-types';
import { now } from '@core/records/clock';
import { toDay } from '@core/records/days';
import { isEmpty, isNull } from '@core/records/texts';

/** A recurring payment: when it starts, how often and how many times it is due, and how much each time. */
export interface RecurringTerm {
  /** "yyyy-MM-dd" */
  readonly startDate: string | null;
  /** Whether it continues until cancelled. `termCount` is then ignored. */
  readonly unlimited: boolean;
  readonly termCount: number | null;
  /** The id of a period in `RepeatTypes`. */
  readonly termPeriod: string;
  readonly amount: number | null;
}

export const newRecurringTerm = (termPeriod: string): RecurringTerm => ({
  startDate: null,
  unlimited: false,
  termCount: null,
  termPeriod,
  amount: null,
});

/** The periods with these ids, from the shortest to the longest. */
export const periodsOf = (...ids: readonly string[]) =>
  RepeatTypes.REPEAT_TYPES.filter(({ id }) => ids.includes(id));

/** The required values that are missing. A count can be 0, an amount can't. */
export const missingInTerm = ({ startDate, unlimited, termCount, amount }: RecurringTerm) => ({
  startDate: isEmpty(startDate),
  termCount: !unlimited && isNull(termCount),
  amount: !amount,
});

export const PAST_START_MESSAGE = 'Start date must not be in the past';

/** Whether the start date is today or later. */
export const canStart = ({ startDate }: Pick<RecurringTerm, 'startDate'>): boolean =>
  toDay(startDate) >= toDay(now());

/** The fields of the request. */
export const toSaveTerm = ({ startDate, unlimited, termCount, termPeriod, amount }: RecurringTerm) => ({
  payment_start_date: startDate,
  payment_term_count: termCount || 0,
  unlimited_payment: unlimited,
  payment_term_period: termPeriod,
  term_period_unlimited: termPeriod,
  payment_amount: amount,
});
