import { RepeatTypes } from '@core/constants/repeat-types';
import { dayOfMidnight } from '@core/records/clock';
import { isFuture, parse, toDay } from '@core/records/days';
import { readNumber } from '@core/records/money';
import { readWhole } from '@core/records/numbers';
import type { PeriodActions } from '@core/ui/period-row/period-row.component';
import type { RecurringTerm } from '@core/ui/recurring-term/recurring-term';
import type { RecurringPayment, RecurringPaymentPeriod } from './recurring-payment';
import { PERIODS_AHEAD, recurringSpans, spanKey } from './recurring-spans';

/** A period in the schedule. Dates are "yyyy-MM-dd", and `to` is the day after the last one. */
export interface ScheduledPeriod {
  readonly id: string;
  readonly from: string;
  readonly to: string;
  readonly amount: number;
  readonly state: '' | 'Failed' | 'Paid' | 'Pending' | 'Completed';
  readonly isSkipped: boolean;
  readonly isPaused: boolean;
  /** It hasn't started, and its amount wasn't changed individually. */
  readonly canBeRepriced: boolean;
}

/** The periods of a new payment. */
export function previewPeriods({
  startDate,
  unlimited,
  termCount,
  termPeriod,
}: Omit<RecurringTerm, 'amount'>): readonly ScheduledPeriod[] {
  const count = unlimited ? PERIODS_AHEAD : (termCount ?? 0);
  return recurringSpans(parse(startDate), termPeriod, count).map((span) => ({
    id: spanKey(span),
    from: toDay(span.from),
    to: toDay(span.to),
    amount: 0,
    state: '',
    isSkipped: false,
    isPaused: false,
    canBeRepriced: true,
  }));
}

function stateOf({ failed, paid, pending, completed }: RecurringPaymentPeriod): ScheduledPeriod['state'] {
  if (failed) return 'Failed';
  if (paid) return 'Paid';
  if (pending) return 'Pending';
  return completed ? 'Completed' : '';
}

export const storedPeriods = ({
  recurring_payments_list = {},
}: Partial<RecurringPayment>): readonly ScheduledPeriod[] =>
  Object.values(recurring_payments_list).map((period) => ({
    id: period.id,
    from: dayOfMidnight(period.from),
    to: dayOfMidnight(period.to),
    amount: Number(period.payment_amount) || 0,
    state: stateOf(period),
    isSkipped: Boolean(period.deleted),
    isPaused: Boolean(period.is_paused_period),
    canBeRepriced: Boolean(period.can_be_repriced),
  }));

export const isUpcoming = ({ from }: ScheduledPeriod): boolean => isFuture(parse(from));

/** The actions for a period. The amount can only be edited once the payment is stored. */
export function actionsOf(period: ScheduledPeriod, isStored: boolean): PeriodActions {
  const { isPaused, isSkipped, state } = period;
  if (state || isPaused) return { retry: state === 'Failed' };
  return { edit: isStored && !isSkipped, skip: !isSkipped, restore: isSkipped && isUpcoming(period) };
}

/** The terms of a stored payment, which the service sends as text: "12 weeks", "Weekly". */
export function termOf({ date = '', amount, term }: Partial<RecurringPayment>): RecurringTerm {
  const [first = '', second = ''] = (term ?? '').split(' ');
  const termCount = readWhole(first) || 0;
  const period = RepeatTypes.REPEAT_TYPES.find(({ periodTitle, durationTitle, rolloverTitle }) =>
    termCount ? [periodTitle, durationTitle].includes(second) : rolloverTitle === first,
  );
  return {
    startDate: toDay(parse(date, date.includes('/') ? 'dd/MM/yyyy' : 'dd MMMM, yyyy')),
    unlimited: !termCount,
    termCount,
    termPeriod: period?.id ?? '',
    amount: readNumber(amount),
  };
}

/** The name without markup and status. */
export const nameOf = ({ name = '' }: Partial<RecurringPayment>): string =>
  (name.split(/<br ?\/?>/)[0] ?? '').replace(/<[^>]*>/g, '').trim();
