import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { addCharge, charges, ledgerOf, removeCharge } from '../finances/ledger.ts';
import type { Charge } from '../finances/ledger.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { isSuspendedOn } from '../finances/suspensions.ts';
import { accountOf } from '../finances/account-of.ts';
import { endOf } from './credits.ts';
import { openAmount } from './falling-due.ts';
import type { Due } from './falling-due.ts';
import {
  collectHeld,
  collectionDateFor,
  collectPeriod,
  isCollectedAgain,
  paymentOf,
  withResult,
} from './period-payments.ts';
import {
  daysPaused,
  isPausedOn,
  isPauseOver,
  NO_PAUSE,
  owedFor,
  rolloverSpans,
  spansOf,
  stateOf,
  automaticAmount,
} from './periods.ts';
import type { PeriodState, Span } from './periods.ts';
import { chargeFor, clientMemberships, followsPrice, isRunning, paymentFor } from './records.ts';
import type { ClientMembership, PaymentPeriod } from './records.ts';
import { notifyOfPeriods } from './running-out.ts';

/** Whether its periods are collected from the client's stored payment method. */
export const isLinked = (holding: ClientMembership) =>
  isRunning(holding) && holding.clientpay_recurring_payment_id !== null;

/** Whether stopped automatic payments can be set up again. In a family, only the master account can do so. */
export const canCollectAgain = (context: Context, holding: ClientMembership): boolean =>
  Boolean(holding.was_collected) &&
  (!context.clientId || accountOf(context, context.clientId) === context.clientId) &&
  isRunning(holding) &&
  !isLinked(holding) &&
  holding.owing > 0 &&
  storedPaymentType(context, holding.client_id) !== null;

/** Periods that were added after an upfront payment are paid separately. */
export const isPrepaid = (holding: ClientMembership, { charge_id }: PaymentPeriod) =>
  Boolean(holding.upfront_paid) && charge_id === holding.charge_id;

/** Whether a new price applies to a period. */
export const canBeRepriced = (holding: ClientMembership, period: PaymentPeriod) =>
  !isPrepaid(holding, period) && followsPrice(period);

/** The periods that follow from the terms. Existing ones keep their details. */
export function plannedPeriods(context: Context, holding: ClientMembership): PaymentPeriod[] {
  const { start_date, term_period, term_count, unlimited_membership } = holding;
  const spans = unlimited_membership
    ? rolloverSpans(start_date, term_period, dayOf(context.now))
    : spansOf(start_date, term_period, term_count);
  return spans.map((span, index) => ({
    ...(holding.periods[index] ?? newPeriod(context, holding)),
    ...span,
  }));
}

const newPeriod = (context: Context, { owing }: ClientMembership): Omit<PaymentPeriod, keyof Span> => ({
  id: context.service.store.nextId(),
  amount: owing,
  deleted: 0,
  skip_charge: 0,
  skip_credits: 0,
  susp_fee: 0,
  is_paused: 0,
  has_begun: 0,
  charge_id: null,
  payment_id: null,
  has_failed: 0,
});

/** Call this after a charge was corrected by hand, so that its period costs the same. */
export function followCharge(context: Context, { item_id, amount }: Charge): void {
  const isCharged = ({ id }: PaymentPeriod) => id === item_id;
  const [holding] = clientMemberships(context).where(({ periods }) => periods.some(isCharged));
  if (!holding) return;
  const corrected = (period: PaymentPeriod) =>
    period.deleted && period.susp_fee ? { ...period, susp_fee: amount } : { ...period, amount };
  clientMemberships(context).change(holding.id, {
    periods: holding.periods.map((period) => (isCharged(period) ? corrected(period) : period)),
  });
}

/** Saves changes, and charges and collects what is due after them. */
export function saveMembership(
  context: Context,
  before: Stored<ClientMembership>,
  changes: Partial<ClientMembership>,
): Stored<ClientMembership> {
  const paused = 'pause_date_from' in changes && addPausedDays(before, dayOf(context.now));
  const holding = { ...before, ...changes, ...paused };
  const values = { ...changes, ...paused, updated_date: timeOf(context.now) };
  if (!isRunning(holding)) return clientMemberships(context).change(before.id, values);
  const periods = chargeAndCollect(context, holding);
  return clientMemberships(context).change(before.id, { ...values, periods, ...endings(context, holding) });
}

const addPausedDays = (holding: ClientMembership, day: string) => ({
  paused_days: (holding.paused_days ?? 0) + daysPaused(holding, day),
});

export const savePeriod = (context: Context, holding: Stored<ClientMembership>, changed: PaymentPeriod) =>
  saveMembership(context, holding, {
    periods: holding.periods.map((period) => (period.id === changed.id ? changed : period)),
  });

/** Runs daily: charges and collects what is due, ends pauses and memberships, and tells clients and trainers. */
export function updateMemberships(context: Context): void {
  for (const before of clientMemberships(context).where(isRunning)) {
    const begun = chargeAndCollect(context, before);
    const periods = collectDeclined(context, before, begun);
    const holding = clientMemberships(context).change(before.id, { periods, ...endings(context, before) });
    notifyOfPeriods(context, before, holding);
  }
}

/**
 * Charges for the periods that have begun, and collects their payments on the first day. Then collects payments that a
 * suspension has held. Store the returned periods: they say what has been charged and collected.
 */
function chargeAndCollect(context: Context, holding: Stored<ClientMembership>): PaymentPeriod[] {
  const day = dayOf(context.now);
  const periods = plannedPeriods(context, holding).map((period) => {
    if (period.has_begun) {
      const charged = chargePeriod(context, holding, period);
      return withResult(context, holding.client_id, charged, (one) => dueFor(holding, one));
    }
    if (period.from > day) return period;
    const begun = chargePeriod(context, holding, begin(holding, period));
    return isLinked(holding) ? payPeriod(context, holding, begun, `${period.from} 00:00:00`, true) : begun;
  });
  const dayFor = collectionDateFor(context, holding.periods, periods);
  return collectHeld(periods, dayFor, (period, date) => payPeriod(context, holding, period, date));
}

/** Collects declined payments from the client's new card or account. Store the returned periods. */
function collectDeclined(
  context: Context,
  holding: Stored<ClientMembership>,
  periods: readonly PaymentPeriod[],
): PaymentPeriod[] {
  const { client_id, clientpay_recurring_payment_id: schedule } = holding;
  const day = dayOf(context.now);
  const isStopped = isPausedOn(holding, day) || isSuspendedOn(context, client_id, schedule, day);
  if (!isLinked(holding) || isStopped) return [...periods];
  return periods.map((period) =>
    isCollectedAgain(context, client_id, period) ? payPeriod(context, holding, period) : period,
  );
}

function begin(holding: ClientMembership, period: PaymentPeriod): PaymentPeriod {
  // A prepaid period isn't lost: the membership ends later instead.
  const is_paused = isPausedOn(holding, period.from) && !isPrepaid(holding, period) ? 1 : 0;
  return { ...period, has_begun: 1, is_paused };
}

/** The changes to a membership if its pause, or the membership itself, is over. */
function endings(context: Context, holding: ClientMembership): Partial<ClientMembership> {
  const day = dayOf(context.now);
  const end = endOf(holding);
  const isOver = end !== null && end <= day && !(holding.upfront_paid && isPausedOn(holding, day));
  return {
    ...(isPauseOver(holding, day) && { ...NO_PAUSE, ...addPausedDays(holding, day) }),
    ...(isOver && { type: 'finished' }),
  };
}

/** The payment that is due on the first day of a period. */
export const dueFor = (holding: ClientMembership, period: PaymentPeriod): Due => ({
  date: period.from,
  amount: isPrepaid(holding, period) ? 0 : automaticAmount(period),
  schedule_id: holding.clientpay_recurring_payment_id,
  item_id: period.id,
});

/** Collects what is due for a period. Only the first attempt, on the day it begins, can collect more than is owed. */
export function payPeriod(
  context: Context,
  holding: Stored<ClientMembership>,
  period: PaymentPeriod,
  date = timeOf(context.now),
  isChargedNow = false,
): PaymentPeriod {
  const planned = dueFor(holding, period);
  const due = { ...planned, date: date.slice(0, 10), minimum: isChargedNow ? planned.amount : 0 };
  // The first payment completes a purchase in the store, even if the membership starts later.
  const by_client = holding.sold_by === null && period.from === holding.start_date;
  const payment = { ...paymentFor(holding), date, item_id: period.id, by_client };
  const isOwed = () => openAmount(ledgerOf(context, holding.client_id), period.id) > 0;
  return collectPeriod(context, period, due, payment, () => (isOwed() ? period : null));
}

/**
 * Charges for a period that has begun, and adds the charge's id to it. If the period costs as much as before, its charge
 * stays, as it may have been corrected. A deleted charge isn't added again.
 */
function chargePeriod(
  context: Context,
  holding: Stored<ClientMembership>,
  period: PaymentPeriod,
): PaymentPeriod {
  const amount = owedFor(period);
  const { periods } = clientMemberships(context).get(holding.id);
  const isCharged = periods.some(
    (before) => before.id === period.id && before.has_begun && owedFor(before) === amount,
  );
  if (isCharged || isPrepaid(holding, period)) return period;
  if (!amount) {
    removeCharge(context, period.charge_id);
    return { ...period, charge_id: null };
  }
  if (period.charge_id) {
    const charge = charges(context).find(period.charge_id);
    if (charge) charges(context).change(charge.id, { amount });
    return period;
  }
  const date = `${period.from} 00:00:00`;
  const charge_id = addCharge(context, { ...chargeFor(holding), date, amount, item_id: period.id });
  return { ...period, charge_id };
}

export const stateIn = (context: Context, holding: ClientMembership, period: PaymentPeriod): PeriodState =>
  stateOf(period, isPrepaid(holding, period) ? 'paid' : paymentOf(context, period), dayOf(context.now));
