import { addDays } from 'date-fns';
import { addMoney } from '../../src/app/core/records/money.ts';
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import { paysAtOnce } from '../../src/app/finances/pays-at-once.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { takenOf } from './falling-due.ts';
import type { Due } from './falling-due.ts';
import { missedIn } from './left-to-pay.ts';
import type { Claim } from './left-to-pay.ts';
import { explain, FAILED, ledgerOf, payments } from './ledger.ts';
import type { Payment } from './ledger.ts';
import { sendOwnReceipt } from './receipt.ts';
import { hasStored, NO_MONEY, retryDay, takenFrom, tellOfUnpaid } from './stored-ways.ts';
import { accounts } from './whose-money.ts';

/** Days after which a bank has confirmed a payment, or refused it. */
const BANK_TAKES = 3;

/** As a day begins: what has become of the payments that banks were asked for, and what is tried again. */
export function hearOfPayments(context: Context): void {
  for (const payment of payments(context).all()) {
    // Of several days gone by each had its word.
    let next: Stored<Payment> | null = payment;
    while (next) next = step(context, next);
  }
}

/** A family still pays for a member who has left. */
const payerFor = (context: Context, payment: Payment): string => accounts(context)(payment);

/** What has happened next to a payment; nothing when nothing has, until today. */
function step(context: Context, payment: Stored<Payment>): Stored<Payment> | null {
  const { id, date, status, type, retries = 0, retry_on } = payment;
  const today = dayOf(context.now);
  if (retry_on && retry_on <= today) {
    const payer = payerFor(context, payment);
    const [amount] = takenOf(context, payer, [dueAgain(context, payment)]);
    // It waits for the end of a suspension.
    if (amount === null)
      return payments(context).change(id, { retry_on: dayOf(addDays(dateOf(retry_on), 1)) });
    // What the client had stored may be gone by now.
    if (!amount || !hasStored(context, payer, type)) return payments(context).change(id, { retry_on: null });
    const again = {
      date: `${retry_on} 00:00:00`,
      amount,
      paid_since: paidSince(context, payment),
      retry_on: null,
      retries: retries + 1,
      ...takenFrom(context, payer, type),
    };
    return paysAtOnce(type)
      ? heard(context, payments(context).change(id, again), again.date)
      : payments(context).change(id, again);
  }
  if (status !== PaymentTypeConstants.PENDING_STATUS || paysAtOnce(type)) return null;
  const word = dayOf(addDays(dateOf(date), BANK_TAKES));
  return word <= today ? heard(context, payment, word) : null;
}

/** What of a refused payment was paid otherwise, since it was first tried. */
export const paidSince = (context: Context, payment: Stored<Payment>, held?: readonly Claim[]): number =>
  addMoney(payment.paid_since ?? 0, payment.amount, -dueAgain(context, payment, held).amount);

/** What the provider is to take when it tries again: what was paid meanwhile isn't taken. */
export function dueAgain(context: Context, payment: Stored<Payment>, held?: readonly Claim[]): Due {
  const { id, client_id, amount, retry_on, item_id, is_recurring } = payment;
  const date = retry_on ?? '';
  // What is paid in advance is for nothing that was charged.
  if (item_id || !is_recurring) return { date, amount, item_id, withDesk: true };
  return { date, amount: missedIn(ledgerOf(context, client_id), held).get(id) ?? 0, isWhole: true };
}

function heard(context: Context, payment: Stored<Payment>, date: string): Stored<Payment> {
  const { id, client_id, taken_from } = payment;
  if (taken_from !== NO_MONEY) {
    const paid = payments(context).change(id, { status: '' });
    sendOwnReceipt(context, paid);
    return paid;
  }
  if (payment.is_recurring && context.clients.find(client_id)) tellOfUnpaid(context, payment);
  const retry_on = retryDay(context, { ...payment, date });
  return payments(context).change(id, { status: FAILED, retry_on });
}

/** What lists say of a payment: nobody is promised another try that would take nothing by now. */
export function explainNow(context: Context, payment: Stored<Payment>): string {
  const [amount] = payment.retry_on
    ? takenOf(context, payerFor(context, payment), [dueAgain(context, payment)])
    : [];
  return explain(amount === 0 ? { ...payment, retry_on: null } : payment);
}
