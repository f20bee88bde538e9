import { addMoney } from '../../src/app/core/records/money.ts';
import { daysFrom } from '../../src/app/core/records/periods.ts';
import { LAST_DAY } from '../../src/app/core/records/plain-days.ts';
import { PERIODS_AHEAD, recurringSpan } from '../../src/app/finances/recurring/recurring-spans.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf, timeOf } from '../core/dates.ts';
import type { Collection, Stored } from '../core/store.ts';
import { parsePeriod, parseTerm } from '../core/terms.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { amountIn } from '../finances/fields.ts';
import { hasFailed, keptOf, ledgerOf, payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { collectsAfterSuspension, isSuspendedOn } from '../finances/suspensions.ts';
import {
  collectHeld,
  collectionDateFor,
  collectPeriod,
  paymentOf,
  withResult,
} from '../packages/period-payments.ts';
import { isPausedOn, isPauseOver, NO_PAUSE, stateOf } from '../packages/periods.ts';
import type { Pause, PeriodState, Span } from '../packages/periods.ts';
import type { ClientMembership, PaymentPeriod } from '../packages/records.ts';

export type RecurringPeriod = Omit<PaymentPeriod, 'skip_charge' | 'skip_credits' | 'susp_fee' | 'charge_id'>;

/**
 * A payment that is collected regularly from a client's stored payment method. Each is an advance payment: it adds no
 * charge, but pays for what the client is charged later.
 */
export interface Recurring extends Pause {
  readonly client_id: string;
  readonly name: string;
  readonly start_date: string;
  /** 0 for a rollover, which continues until it is cancelled. */
  readonly term_count: number;
  /** Set once another recurring payment replaces this one: the last day on which a period may begin. */
  readonly end_date?: string;
  readonly term_period: string;
  /** Set if months are those of the calendar, as for a membership. Otherwise, each has 30 days. */
  readonly has_calendar_months?: 1;
  readonly amount: number;
  readonly category_id: string;
  readonly is_over: 0 | 1;
  readonly periods: readonly RecurringPeriod[];
}

export const recurringPayments = (context: Context): Collection<Recurring> =>
  context.collection('recurring_payment');

/** Reads the term and the amount from a form. */
export const termsIn = (data: Fields): Pick<Recurring, 'term_count' | 'term_period' | 'amount'> => ({
  term_count: flag(data['unlimited_payment']) ? 0 : parseTerm(data['payment_term_count']),
  term_period: parsePeriod(data['payment_term_period']),
  amount: amountIn(data['payment_amount'], 'Please enter all required fields'),
});

export const newRecurring = (values: Omit<Recurring, 'is_over' | 'periods' | keyof Pause>): Recurring => ({
  ...values,
  ...NO_PAUSE,
  is_over: 0,
  periods: [],
});

export function stateIn(context: Context, period: RecurringPeriod): PeriodState {
  const payment = paymentOf(context, period);
  const state = stateOf(period, payment, dayOf(context.now));
  // A refunded payment isn't collected again.
  return payment === null && period.payment_id ? { ...state, completed: 1 } : state;
}

/**
 * The periods that follow from the terms. Existing ones keep their details. A rollover has a fixed number of upcoming ones.
 * Otherwise, the number of payments is fixed, so those that a pause skips follow at the end. A pause without an end only
 * counts until today.
 */
export function plannedPeriods(context: Context, schedule: Recurring): RecurringPeriod[] {
  const { start_date, term_count, term_period, end_date = LAST_DAY, pause_date_to } = schedule;
  const today = dayOf(context.now);
  const dayAt = schedule.has_calendar_months
    ? daysFrom(start_date, term_period)
    : (index: number) => dayOf(recurringSpan(dateOf(start_date), term_period, index).from);
  const isSkipped = ({ from, deleted, has_begun, is_paused }: RecurringPeriod) =>
    !deleted && (has_begun ? is_paused : from <= (pause_date_to ?? today) && isPausedOn(schedule, from));
  const isCounted = (period: RecurringPeriod) => (term_count ? !isSkipped(period) : period.from > today);
  const periods: RecurringPeriod[] = [];
  let missing = term_count || PERIODS_AHEAD;
  while (missing) {
    const [from, to] = [dayAt(periods.length), dayAt(periods.length + 1)];
    const existing = schedule.periods[periods.length];
    // Today's period was already collected, even if another recurring payment replaces this one from today.
    if (from > end_date && !existing?.has_begun) break;
    const period = { ...(existing ?? newPeriod(context, schedule)), from, to };
    periods.push(period);
    if (isCounted(period)) missing--;
  }
  return periods;
}

const newPeriod = (context: Context, { amount }: Recurring): Omit<RecurringPeriod, keyof Span> => ({
  id: context.service.store.nextId(),
  amount,
  deleted: 0,
  has_begun: 0,
  is_paused: 0,
  payment_id: null,
  has_failed: 0,
});

/** Saves changes, and collects payments that are due after them. */
export function saveRecurring(
  context: Context,
  before: Stored<Recurring>,
  changes: Partial<Recurring>,
): void {
  const schedule = { ...before, ...changes };
  if (schedule.is_over) {
    recurringPayments(context).change(before.id, changes);
    return;
  }
  const begun = collectBegun(context, schedule);
  const dayFor = collectionDateFor(context, schedule.periods, begun);
  collectHeldOfEnded(context, schedule, dayFor);
  const periods = collectHeld(begun, dayFor, (period, date) => payRecurring(context, schedule, period, date));
  recurringPayments(context).change(before.id, {
    ...changes,
    periods,
    ...(isPauseOver(schedule, dayOf(context.now)) && NO_PAUSE),
    ...(isComplete(context, schedule, periods) && { is_over: 1 }),
  });
}

/** Runs daily: collects payments, and ends recurring payments that are complete. */
export function updateRecurringPayments(context: Context): void {
  for (const { id } of recurringPayments(context).where(({ is_over }) => !is_over)) {
    // Read it again, as its held payments may have been collected with another of the client's recurring payments.
    const schedule = recurringPayments(context).get(id);
    saveRecurring(context, schedule, {});
  }
}

/** Collects the payments of periods that begin. Store the returned periods: they say what has been collected. */
function collectBegun(context: Context, schedule: Stored<Recurring>): RecurringPeriod[] {
  const day = dayOf(context.now);
  const dueFor = (period: RecurringPeriod) => ({
    ...advanceDue(context, schedule, period),
    schedule_id: schedule.id,
  });
  return plannedPeriods(context, schedule).map((period) => {
    if (period.has_begun) return withResult(context, schedule.client_id, period, dueFor);
    if (period.from > day) return period;
    const is_paused = isPausedOn(schedule, period.from) ? 1 : 0;
    const begun = { ...period, has_begun: 1, is_paused } as const;
    const isSkipped = begun.deleted || is_paused;
    return isSkipped ? begun : payRecurring(context, schedule, begun, `${period.from} 00:00:00`);
  });
}

/**
 * Collects payments that a suspension has held in the client's other recurring payments, if these have no later payment
 * with which they could be collected.
 */
function collectHeldOfEnded(
  context: Context,
  { id, client_id }: Stored<Recurring>,
  dayFor: ReturnType<typeof collectionDateFor>,
): void {
  const isEnded = (other: Stored<Recurring>) =>
    other.client_id === client_id && other.id !== id && hasStrandedPayments(other);
  for (const ended of recurringPayments(context).where(isEnded)) {
    const periods = collectHeld(ended.periods, dayFor, (period, date) =>
      payRecurring(context, ended, period, date),
    );
    recurringPayments(context).change(ended.id, { periods });
  }
}

/**
 * Whether nothing is left to collect. Failed, pending and held payments keep a recurring payment open, so that they can be
 * retried or collected until it is cancelled.
 */
function isComplete(
  context: Context,
  { term_count, end_date }: Recurring,
  periods: readonly RecurringPeriod[],
): boolean {
  const day = dayOf(context.now);
  const isSettled = (period: RecurringPeriod) => {
    const { failed, pending } = stateIn(context, period);
    return !failed && !pending && !(period.is_held && collectsAfterSuspension(context));
  };
  const hasEnd = term_count > 0 || end_date !== undefined;
  return hasEnd && periods.every((period) => period.to <= day && isSettled(period));
}

/** Whether a suspension holds payments and no later payment will collect them. */
export const hasStrandedPayments = ({ periods }: Pick<ClientMembership | Recurring, 'periods'>): boolean =>
  periods.some(({ is_held }) => is_held) && periods.every(({ has_begun }) => has_begun);

/** Cancels a recurring payment. Payments held by a suspension aren't collected either. */
export function endRecurring(context: Context, schedule: Stored<Recurring>): void {
  const periods = schedule.periods.map((period) => ({ ...period, is_held: 0 }) as const);
  saveRecurring(context, schedule, { periods, is_over: 1, ...NO_PAUSE });
}

/** Whether a payment was declined, or is held by a suspension. */
const isOpen = (context: Context, period: RecurringPeriod): boolean =>
  period.is_held === 1 || paymentOf(context, period) === 'failed';

/** The amount of an advance payment that is due but wasn't collected. It is still open, or was paid by hand. */
function uncollected(context: Context, schedule: Stored<Recurring>, period: RecurringPeriod): number {
  const { has_begun, deleted, is_paused, is_held, amount, payment_id } = period;
  if (!has_begun || deleted || is_paused) return 0;
  // A suspension has cancelled it. If that is removed early, the payment is due again.
  if ((is_held || !payment_id) && isSuspendedOn(context, schedule.client_id, schedule.id, period.from))
    return 0;
  if (is_held) return amount;
  if (paymentOf(context, period) === 'failed') return schedule.is_over ? 0 : amount;
  const collected = payment_id ? (payments(context).find(payment_id)?.amount ?? amount) : 0;
  return Math.max(0, addMoney(amount, -collected));
}

/** Whether a payment was made since a period began. It may have been entered later, with an earlier date. */
const isSince = ({ id, date }: Stored<Payment>, { from, payment_id }: RecurringPeriod): boolean =>
  date >= from || (payment_id !== null && Number(id) > Number(payment_id));

/**
 * What is left to pay of an open advance payment, as the client may have paid by hand since. Payments by hand don't say what they
 * are for, and can be corrected or refunded. So nothing is stored: they are shared out anew each time.
 */
function leftToPay(context: Context, client_id: string, periodId: string): number {
  const periods = recurringPayments(context)
    .where((schedule) => schedule.client_id === client_id)
    .flatMap((schedule) =>
      schedule.periods.map((period) => ({
        ...period,
        isOpen: isOpen(context, period),
        left: uncollected(context, schedule, period),
      })),
    )
    // First those that no longer count as open, as the money that has settled them can't pay for another one. Then the latest, as
    // fewer payments can be for them.
    .sort((a, b) => Number(a.isOpen) - Number(b.isOpen) || b.from.localeCompare(a.from));
  const byHand = ledgerOf(context, client_id).payments.filter(
    (payment) => !payment.item_id && !payment.is_recurring && !hasFailed(payment),
  );
  for (const payment of byHand) {
    let unused = keptOf(payment);
    for (const period of periods.filter((one) => isSince(payment, one))) {
      const used = Math.min(period.left, unused);
      period.left = addMoney(period.left, -used);
      unused = addMoney(unused, -used);
    }
  }
  return periods.find(({ id }) => id === periodId)?.left ?? 0;
}

/**
 * The amount to collect for an advance payment. On its own day, all of it is collected, though nothing is
 * owed for it yet. A retry leaves out what was paid by hand since, unless the client owes that too. After a
 * suspension has run out, only what the client owes is collected.
 */
export function advanceDue(
  context: Context,
  { client_id }: Stored<Recurring>,
  period: RecurringPeriod,
): { readonly amount: number; readonly minimum: number } {
  if (!isOpen(context, period)) return { amount: period.amount, minimum: period.amount };
  // Part of a refused payment may have been collected since.
  const tried = payments(context).find(period.payment_id);
  const amount = tried && hasFailed(tried) ? tried.amount : period.amount;
  return { amount, minimum: Math.min(amount, leftToPay(context, client_id, period.id)) };
}

/** Collects an advance payment. If nothing is owed, the period stays as it is. */
export function payRecurring(
  context: Context,
  schedule: Stored<Recurring>,
  period: RecurringPeriod,
  date = timeOf(context.now),
): RecurringPeriod {
  const { id, client_id, category_id, name: notes } = schedule;
  const due = { ...advanceDue(context, schedule, period), date: date.slice(0, 10), schedule_id: id };
  return collectPeriod(context, period, due, { client_id, category_id, notes, date }, (collected) =>
    collected < period.amount ? { ...period, amount: addMoney(period.amount, -collected) } : null,
  );
}
