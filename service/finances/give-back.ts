import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import {
  balanceOf,
  CANCELLED,
  isPending,
  ledgerOf,
  payments,
  received,
  refundsOf,
  takenFor,
} from './ledger.ts';
import type { Payment, Thing } from './ledger.ts';
import { isByHand } from './payment-types.ts';
import { accounts } from './whose-money.ts';

/** Lets the payment provider refund what is left of a payment, or a part of it. */
export const refundPayment = (context: Context, payment: Stored<Payment>, amount = received(payment)) =>
  payments(context).change(payment.id, {
    refunded: 1,
    refunded_amount: addMoney(payment.refunded_amount, amount),
    refunded_on: timeOf(context.now),
    earlier_refunds: refundsOf(payment),
  });

/**
 * Gives back what was taken for a thing, once `free` has taken off the account what it costs: as a refund by a payment
 * provider, without what its client has spent on other things meanwhile, or out of the books.
 */
export function refundItem<T>(context: Context, thing: Thing, free: () => T): T {
  const taken = takenFor(context, thing);
  const ledgerFor = (payment: Payment) => ledgerOf(context, accounts(context)(payment));
  const before = taken.map((payment) => Math.min(0, balanceOf(ledgerFor(payment))));
  const freed = free();
  for (const [at, payment] of taken.entries()) {
    const { charges, payments: all } = ledgerFor(payment);
    const without = balanceOf({ charges, payments: all.filter(({ id }) => id !== payment.id) });
    takeBack(context, payment, Math.max(0, addMoney(before[at] ?? 0, -without)));
  }
  return freed;
}

function takeBack(context: Context, payment: Stored<Payment>, spent: number): void {
  const back = addMoney(received(payment), -spent);
  if (isByHand(payment.type)) {
    // The rest has paid for other things.
    if (spent) payments(context).change(payment.id, { amount: spent, item_id: undefined });
    else payments(context).remove(payment.id);
  } else if (back > 0 && !payment.refunded) refundPayment(context, payment, back);
  // A bank that hasn't answered yet is asked for no more.
  else if (isPending(payment) && !spent) payments(context).change(payment.id, { status: CANCELLED });
}

/** What would come back to where it was taken from, if this were done. */
export const refundPreview = (context: Context, thing: Thing, act: () => unknown): number =>
  context.service.store.preview(() => {
    const ids = takenFor(context, thing).map(({ id }) => id);
    const worth = () => {
      const left = ids.flatMap((id) => payments(context).find(id) ?? []);
      return addMoney(...left.map(received));
    };
    const before = worth();
    act();
    return addMoney(before, -worth());
  });
