import type { Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { recordFor } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import type { Fields } from '../core/values.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { endRetries } from '../finances/collect.ts';
import { requirePaymentMethod } from '../finances/stored-payment-methods.ts';
import { requireNoSuspension } from '../finances/suspensions.ts';
import {
  canBeRepriced,
  isLinked,
  isPrepaid,
  payPeriod,
  saveMembership,
  savePeriod,
  stateIn,
} from './membership-periods.ts';
import { createPaymentLink } from './membership-sale.ts';
import { findPeriod, NOTHING_OWED, retryReply } from './period-requests.ts';
import { clientMemberships, isRunning } from './records.ts';
import type { ClientMembership, PaymentPeriod } from './records.ts';

export const requestedMembership = (request: Fields, context: Context) =>
  recordFor(context, clientMemberships, request['membership_client_id']);

export function runningMembership(request: Fields, context: Context): Stored<ClientMembership> {
  const holding = requestedMembership(request, context);
  if (!isRunning(holding)) throw refuse('This membership is no longer active.');
  return holding;
}

/** Changing a membership with automatic payments requires the right to take payments. */
export function requirePaymentRight(context: Context, holding: ClientMembership): void {
  if (isLinked(holding)) context.requireRight(TAKES_MONEY);
}

/** Handles requests that change what is paid for a running membership. */
export const changing =
  (
    changes: (request: Fields, context: Context, holding: ClientMembership) => Partial<ClientMembership>,
  ): Handler =>
  (request, context) => {
    const holding = runningMembership(request, context);
    requirePaymentRight(context, holding);
    saveMembership(context, holding, changes(request, context, holding));
  };

/** From the next period on, payments are collected from the client's stored payment method. */
export function linkMembership(
  request: Fields,
  context: Context,
  payment_category_id?: string,
): Stored<ClientMembership> {
  const holding = runningMembership(request, context);
  return saveMembership(context, holding, {
    clientpay_recurring_payment_id: createPaymentLink(context, holding),
    was_collected: 0,
    is_unsecured: 0,
    ...(payment_category_id !== undefined && { payment_category_id }),
  });
}

/** Collects the running period, but no more than the client owes, as it may have been paid by hand. */
export function payRunningPeriod(context: Context, holding: Stored<ClientMembership>): void {
  const day = dayOf(context.now);
  const running = holding.periods.find((period) => period.has_begun && period.to > day);
  if (!running || isPrepaid(holding, running) || running.payment_id || running.has_failed) return;
  savePeriod(context, holding, payPeriod(context, holding, running));
}

export const unlinkMembership = changing(() => ({ clientpay_recurring_payment_id: null }));

/** A new price applies from the next period on. */
export const withPrice = (holding: ClientMembership, owing: number) => ({
  owing,
  periods: holding.periods.map((period) =>
    canBeRepriced(holding, period) ? { ...period, amount: owing } : period,
  ),
});

function requestedPeriod(id: unknown, context: Context) {
  const found = findPeriod(context, clientMemberships, id);
  if (!found) throw refuse('This period no longer exists.');
  requirePaymentRight(context, found.holding);
  return found;
}

/** Whether a period of a running membership is neither paused, nor paid, nor being paid, nor over. */
function isOpen(context: Context, holding: ClientMembership, period: PaymentPeriod): boolean {
  const { completed, pending } = stateIn(context, holding, period);
  return isRunning(holding) && !period.is_paused && !completed && !pending;
}

export function setPeriodAmount(id: unknown, amount: number, context: Context): void {
  const { holding, period } = requestedPeriod(id, context);
  const { failed } = stateIn(context, holding, period);
  if (!isOpen(context, holding, period) || period.deleted || failed)
    throw refuse('The amount of this period can no longer be changed.');
  savePeriod(context, holding, { ...period, amount, has_own_amount: 1 });
}

const NOT_SKIPPED = { deleted: 0, skip_charge: 0, skip_credits: 0, susp_fee: 0 } as const;

function unpaidPeriod(id: unknown, context: Context) {
  const found = requestedPeriod(id, context);
  if (!isOpen(context, found.holding, found.period)) throw refuse('This period can no longer be changed.');
  return found;
}

export function skipPeriod(
  id: unknown,
  terms: Pick<PaymentPeriod, 'skip_charge' | 'skip_credits' | 'susp_fee'>,
  context: Context,
): void {
  const { holding, period } = unpaidPeriod(id, context);
  // The charge can only stay if payments are automatic. Otherwise it is skipped too.
  const skip_charge = isLinked(holding) ? terms.skip_charge : 1;
  endRetries(context, period);
  savePeriod(context, holding, { ...period, ...terms, deleted: 1, skip_charge });
}

/** Undoes `skipPeriod`. */
export function restorePeriod(id: unknown, context: Context): void {
  const { holding, period } = unpaidPeriod(id, context);
  if (period.from <= dayOf(context.now)) throw refuse('The payment date of this period has passed.');
  savePeriod(context, holding, { ...period, ...NOT_SKIPPED });
}

/** Retries a failed payment. A period that was skipped since is restored with its charge and credits, unless it costs a fee. */
export function retryPeriod(id: unknown, context: Context): object {
  const { holding, period } = requestedPeriod(id, context);
  if (!stateIn(context, holding, period).failed)
    throw refuse("There's no failed payment to retry for this period.");
  requirePaymentMethod(context, holding.client_id);
  requireNoSuspension(context, holding.client_id, holding.clientpay_recurring_payment_id);
  // The charge has to be restored before it can be collected.
  const restored = period.susp_fee ? holding : savePeriod(context, holding, { ...period, ...NOT_SKIPPED });
  const open = restored.periods.find((other) => other.id === period.id) ?? period;
  const tried = payPeriod(context, restored, open);
  if (tried === open) return NOTHING_OWED;
  endRetries(context, period);
  savePeriod(context, restored, tried);
  return retryReply(context, tried, stateIn(context, holding, tried));
}
