import { addDays } from 'date-fns';
import { addMoney } from '../../src/app/core/records/money.ts';
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import { isInstantPayment } from '../../src/app/finances/is-instant-payment.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { omit } from '../core/values.ts';
import { FAILED, payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { sendOwnReceipt, sendReceipt } from '../finances/receipt.ts';
import { retryDay, notifyOfMissedPayment } from '../finances/collect.ts';
import {
  hasStored,
  NO_MONEY,
  storedPaymentFields,
  storedPaymentType,
} from '../finances/stored-payment-methods.ts';
import { accounts } from '../finances/account-of.ts';
import { amountsToCollect } from '../packages/falling-due.ts';
import type { Due } from '../packages/falling-due.ts';
import { notifyOfDecline } from '../packages/package-sale.ts';
import { isPaidForGood } from '../packages/period-payments.ts';
import { clientPackages } from '../packages/records.ts';
import { advanceDue, recurringPayments } from './recurring-periods.ts';

/** Days until a bank confirms or declines a payment. */
const BANK_DAYS = 3;

/** Runs daily: confirms or declines pending bank payments, and retries failed payments. */
export function updatePayments(context: Context): void {
  for (const payment of payments(context).all()) {
    // After several days without a request, several changes may be due.
    let next: Stored<Payment> | null = payment;
    while (next) next = step(context, next);
  }
}

/** Makes the next change that is due to a payment. Returns null if there is none. */
function step(context: Context, payment: Stored<Payment>): Stored<Payment> | null {
  const { date, status, type, retry_on } = payment;
  const today = dayOf(context.now);
  if (retry_on && retry_on <= today) return retry(context, payment, retry_on);
  if (status !== PaymentTypeConstants.PENDING_STATUS || isInstantPayment(type)) return null;
  const repliesOn = dayOf(addDays(dateOf(date), BANK_DAYS));
  return repliesOn <= today ? complete(context, payment, repliesOn) : null;
}

/** Collects what is still owed of a declined payment. The rest becomes a declined payment of its own. */
function retry(context: Context, payment: Stored<Payment>, day: string): Stored<Payment> {
  const { id, retries = 0 } = payment;
  const change = (changes: Partial<Payment>) => payments(context).change(id, changes);
  // A family still pays for a member who has left.
  const payer = accounts(context)(payment);
  // The payment method may have been replaced by one of another type, or removed.
  const type = hasStored(context, payer, payment.type) ? payment.type : storedPaymentType(context, payer);
  if (!type) return change({ retry_on: null });
  const tomorrow = dayOf(addDays(dateOf(day), 1));
  const [amount = null] = amountsToCollect(context, payer, [retryDue(context, payment)]);
  const isSuspended = amount === null;
  if (isSuspended) return change({ settled_since: null, retry_on: tomorrow });
  if (!amount) {
    const today = dayOf(context.now);
    const settled_since = payment.settled_since ?? today;
    return change({ settled_since, retry_on: isPaidForGood({ settled_since }, today) ? null : tomorrow });
  }
  const rest = addMoney(payment.amount, -amount);
  if (rest > 0)
    payments(context).add({
      ...omit(payment, 'id', 'settled_since'),
      amount: rest,
      retry_on: tomorrow,
      rest_of: payment.rest_of ?? id,
    });
  const date = `${day} 00:00:00`;
  const tried = change({
    date,
    amount,
    retry_on: null,
    settled_since: null,
    retries: retries + 1,
    ...storedPaymentFields(context, payer, type),
  });
  return isInstantPayment(type) ? complete(context, tried, date) : tried;
}

/** The payment that the provider will collect when it retries. */
export function retryDue(
  context: Context,
  { id, client_id, amount, retry_on, item_id }: Stored<Payment>,
): Due {
  const due = { date: retry_on ?? '', amount, item_id };
  const isPaidBy = ({ payment_id }: { readonly payment_id: string | null }) => payment_id === id;
  const [schedule] = recurringPayments(context).where(
    (one) => one.client_id === client_id && one.periods.some(isPaidBy),
  );
  const period = schedule?.periods.find(isPaidBy);
  return period ? { ...due, ...advanceDue(context, schedule, period) } : due;
}

function complete(context: Context, payment: Stored<Payment>, date: string): Stored<Payment> {
  const { id, client_id, taken_from } = payment;
  if (taken_from !== NO_MONEY) {
    const paid = payments(context).change(id, { status: '' });
    if (paid.email_receipt) sendReceipt(context, paid);
    else sendOwnReceipt(context, paid);
    return paid;
  }
  const holding = clientPackages(context).find(payment.item_id);
  if (!payment.retries && context.clients.find(client_id)) {
    if (holding && payment.instalment_date) notifyOfDecline(context, holding, payment.amount);
    else if (payment.is_recurring) notifyOfMissedPayment(context, payment);
  }
  // The package may have been cancelled, or the account removed, before the bank replied.
  const isRetried = holding?.type !== 'cancelled' && payment.method_id !== null;
  const retry_on = isRetried ? retryDay(context, { ...payment, date }) : null;
  return payments(context).change(id, { status: FAILED, retry_on });
}
