import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { accounts } from '../finances/account-of.ts';
import {
  CANCELLED,
  isPending,
  ledgerOf,
  payments,
  received,
  receivedIn,
  refundsOf,
  paymentsForItem,
} from '../finances/ledger.ts';
import type { Payment, SoldItem } from '../finances/ledger.ts';
import { acceptedTypes, isRecordedByHand } from '../finances/payment-types.ts';
import { owedToday } from './falling-due.ts';

/** Whether the provider that collected a payment is still connected. No other one can refund it. */
export const isProviderConnected = (context: Context, { type }: Pick<Payment, 'type'>): boolean =>
  acceptedTypes(context).some(({ value }) => value === type);

/** Lets the payment provider refund what is left of a payment, or a part of it. */
export const refundPayment = (context: Context, payment: Stored<Payment>, amount = received(payment)) =>
  payments(context).change(payment.id, {
    refunded: 1,
    refunded_amount: addMoney(payment.refunded_amount, amount),
    refunded_on: timeOf(context.now),
    earlier_refunds: refundsOf(payment),
  });

/**
 * Refunds the payments for an item after `removeCost` was called. Payment providers refund the money, except
 * for what the client has since spent on other items. Payments recorded by hand are reduced or removed. Those of a
 * disconnected provider stay in the client's balance.
 */
export function refundItem<T>(context: Context, item: SoldItem, removeCost: () => T): T {
  const accountFor = accounts(context);
  const taken = paymentsForItem(context, item).map((payment) => {
    const account = accountFor(payment);
    return { payment, account, owedBefore: Math.max(0, owedToday(context, account)) };
  });
  const result = removeCost();
  for (const { payment, account, owedBefore } of taken) {
    // If the client would now owe more without this payment, it has paid for other items too.
    const spent = addMoney(owedWithout(context, account, payment), -owedBefore);
    refundRest(context, payment, Math.max(0, spent));
  }
  return result;
}

/** What a client would owe today if they hadn't made a payment. */
function owedWithout(context: Context, clientId: string, { id }: Stored<Payment>): number {
  const ledger = ledgerOf(context, clientId);
  const others = ledger.payments.filter((other) => other.id !== id);
  return owedToday(context, clientId, { ...ledger, payments: others });
}

function refundRest(context: Context, payment: Stored<Payment>, spent: number): void {
  const back = addMoney(received(payment), -spent);
  // The remaining amount has paid for other items.
  if (spent) payments(context).change(payment.id, { item_id: undefined });
  if (isRecordedByHand(payment.type)) {
    if (spent) payments(context).change(payment.id, { amount: spent });
    else payments(context).remove(payment.id);
    return;
  }
  if (!isProviderConnected(context, payment)) return;
  if (back > 0 && !payment.refunded) refundPayment(context, payment, back);
  // A pending bank payment is cancelled.
  else if (isPending(payment) && !spent) payments(context).change(payment.id, { status: CANCELLED });
}

/** How much of these payments has been refunded since they were read. */
export const refundedSince = (context: Context, paid: readonly Stored<Payment>[]): number =>
  addMoney(receivedIn(paid), -receivedIn(paid.flatMap(({ id }) => payments(context).find(id) ?? [])));

/** The amount that `act` would refund to the client's payment method. */
export const refundPreview = (context: Context, item: SoldItem, act: () => unknown): number =>
  context.service.store.preview(() => {
    const paid = paymentsForItem(context, item);
    act();
    return refundedSince(context, paid);
  });
