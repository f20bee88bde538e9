import { addDays } from 'date-fns';
import { RepeatTypes } from '@core/constants/repeat-types';
import type { RecurringPayment, RecurringPaymentPeriod } from '@core/people/client-recurring-payment';
import { now } from '@core/records/clock';
import { parse, toDay } from '@core/records/days';
import { readNumber } from '@core/records/money';
import type { PeriodActions } from '@core/ui/period-row/period-row.component';
import type { RecurringTerm } from '@core/ui/recurring-term/recurring-term';

/** How many periods of a rollover are shown ahead. */
const PERIODS_AHEAD = 12;

/** A period as the schedule shows it. Days are "yyyy-MM-dd", and `to` is the first day after. */
export interface ScheduledPeriod {
  /** Of a period that isn't stored yet what the service knows it by: its times in seconds. */
  readonly id: string;
  readonly from: string;
  readonly to: string;
  readonly amount: number;
  readonly state: '' | 'Failed' | 'Paid' | 'Pending' | 'Completed';
  readonly isSkipped: boolean;
}

const secondsOf = (date: Date) => Math.floor(date.getTime() / 1000);

/** The periods that a new payment will have. The period's code is its length in days, also of a month. */
export function previewed({ startDate, unlimited, termCount, termPeriod, amount }: RecurringTerm) {
  if (!startDate) return [];
  const dayAt = (at: number) => addDays(parse(startDate), at * Number(termPeriod));
  return Array.from({ length: unlimited ? PERIODS_AHEAD : (termCount ?? 0) }, (_, at): ScheduledPeriod => {
    const [from, to] = [dayAt(at), dayAt(at + 1)];
    return {
      id: `${secondsOf(from)}-${secondsOf(to)}`,
      from: toDay(from),
      to: toDay(to),
      amount: amount ?? 0,
      state: '',
      isSkipped: false,
    };
  });
}

function stateOf({ failed, paid, pending, completed }: RecurringPaymentPeriod): ScheduledPeriod['state'] {
  if (failed) return 'Failed';
  if (paid) return 'Paid';
  if (pending) return 'Pending';
  return completed ? 'Completed' : '';
}

export const scheduled = ({ recurring_payments_list = {} }: Partial<RecurringPayment>) =>
  Object.values(recurring_payments_list).map((period): ScheduledPeriod => ({
    id: period.id,
    from: toDay(new Date(period.from * 1000)),
    to: toDay(new Date(period.to * 1000)),
    amount: Number(period.payment_amount) || 0,
    state: stateOf(period),
    isSkipped: Boolean(period.deleted),
  }));

export const isAhead = ({ from }: ScheduledPeriod) => parse(from).getTime() > now();

/** What can be done with a period. Of one that isn't stored yet the amount is the payment's. */
export function actionsOf(period: ScheduledPeriod, isStored: boolean): PeriodActions {
  if (period.state) return { retry: period.state === 'Failed' };
  return {
    edit: isStored && !period.isSkipped,
    skip: !period.isSkipped,
    restore: period.isSkipped && isAhead(period),
  };
}

/** The terms of a stored payment, which the service tells in words: "12 weeks", "Weekly". */
export function termOf({ date = '', amount, term }: Partial<RecurringPayment>): RecurringTerm {
  const [first = '', second = ''] = (term ?? '').split(' ');
  const termCount = Number.parseInt(first, 10) || 0;
  const period = RepeatTypes.REPEAT_TYPES.find(({ durationTitle, rolloverTitle }) =>
    termCount ? durationTitle === second : rolloverTitle === first,
  );
  return {
    startDate: toDay(parse(date, date.includes('/') ? 'dd/MM/yyyy' : 'dd MMMM, yyyy')),
    unlimited: !termCount,
    termCount,
    termPeriod: period?.id ?? '',
    amount: readNumber(amount),
  };
}

/** The name alone, without its marks and what follows of the payment's state. */
export const nameOf = ({ name = '' }: Partial<RecurringPayment>) =>
  (name.split(/<br ?\/?>/)[0] ?? '').replace(/<[^>]*>/g, '').trim();
