import { addDays } from 'date-fns';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf, timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { notifyTrainers } from '../messaging/notify-trainers.ts';
import { send } from '../messaging/send.ts';
import { isNotificationOn } from '../settings/notifications.ts';
import { isConnected, providerOptions } from '../settings/provider-options.ts';
import { accountOf } from './account-of.ts';
import { FAILED, newPayment, payments } from './ledger.ts';
import type { Payment } from './ledger.ts';
import { sendOwnReceipt } from './receipt.ts';
import {
  collectionRefusal,
  requirePaymentMethod,
  storedPaymentFields,
  storedPaymentType,
  typeToCollect,
} from './stored-payment-methods.ts';

export type PaymentRequest = Pick<Payment, 'client_id' | 'amount' | 'category_id' | 'notes'> &
  Partial<Payment>;

/** Takes a payment from the client's stored payment method. Returns null if that isn't possible. */
export function collect(context: Context, wanted: PaymentRequest): Stored<Payment> | null {
  const payment = collectWithoutReceipt(context, wanted);
  if (payment) sendOwnReceipt(context, payment);
  return payment;
}

/** The same for one of several payments. Call `sendOwnReceipt` for all of them together. */
export function collectWithoutReceipt(context: Context, wanted: PaymentRequest): Stored<Payment> | null {
  const type = typeToCollect(context, wanted.client_id);
  if (!type) return null;
  const taken = storedPaymentFields(context, wanted.client_id, type);
  // Remember who made a bank payment, as it is only completed some days later.
  const made = context.isClient && taken.status ? { by_client: true } : {};
  return payments(context).add(newPayment({ date: timeOf(context.now), ...taken, ...made, ...wanted }));
}

/** Takes a payment that has to succeed before the client gets something. Throws if it can't be taken. */
export function requirePayment(context: Context, wanted: PaymentRequest): void {
  if (!wanted.amount) return;
  requirePaymentMethod(context, wanted.client_id);
  if (!collect(context, wanted)) throw collectionRefusal(context, wanted.client_id);
}

/**
 * Takes a payment for a period of a recurring payment. If that isn't possible, the business and the client may be notified,
 * and a declined payment is recorded as failed.
 */
export function collectRecurring(context: Context, wanted: PaymentRequest): Stored<Payment> | null {
  const recurring = { ...wanted, is_recurring: true };
  const payment = collect(context, recurring);
  if (payment) return payment;
  notifyOfMissedPayment(context, wanted);
  const type = storedPaymentType(context, wanted.client_id);
  if (!type) return null;
  const tried = storedPaymentFields(context, wanted.client_id, type);
  const failed = newPayment({ date: timeOf(context.now), ...tried, ...recurring, status: FAILED });
  return payments(context).add({ ...failed, retry_on: retryDay(context, failed) });
}

const EZIDEBIT_RETRY_DAYS = 3;
const MAX_RETRIES = 3;

/** The day on which the provider retries a failed payment. Null if it doesn't. */
export function retryDay(
  context: Context,
  { type, date, retries = 0 }: Pick<Payment, 'type' | 'date' | 'retries'>,
): string | null {
  const days = daysToRetry(context, type);
  return days && retries < MAX_RETRIES ? dayOf(addDays(dateOf(date), days)) : null;
}

/** 0 if the business has turned retries off, or the provider has none, like most. */
function daysToRetry(context: Context, type: string): number {
  const options = providerOptions(context);
  // This can also be "never".
  if (type === Gateway.GOCARDLESS) return Number(options.auto_retry_failed_payment_days) || 0;
  const isRetried = type.startsWith(Gateway.EZIDEBIT) && !options.clientpay_ezidebit_do_not_retry;
  return isRetried ? EZIDEBIT_RETRY_DAYS : 0;
}

/** Returns a function for the day on which a declined payment for a purchase will be tried again, if there is one. */
export function retryDays(context: Context) {
  const declined = payments(context).where(({ retry_on }) => Boolean(retry_on));
  return (purchase: { readonly id: string; readonly periods?: readonly { readonly id: string }[] }) => {
    // Each period of a membership has its own payment.
    const ids = [purchase, ...(purchase.periods ?? [])].map(({ id }) => id);
    return declined.find(({ item_id = '' }) => ids.includes(item_id))?.retry_on;
  };
}

/** Stops the provider's retries for an item that is cancelled, paid in another way, or retried by hand. */
export function endRetries(
  context: Context,
  { id, payment_id }: { readonly id: string; readonly payment_id?: string | null },
): void {
  for (const tried of payments(context).where(({ retry_on }) => Boolean(retry_on)))
    if (tried.item_id === id || (payment_id && [tried.id, tried.rest_of].includes(payment_id)))
      payments(context).change(tried.id, { retry_on: null });
}

export function notifyOfMissedPayment(context: Context, wanted: PaymentRequest): void {
  if (isConnected(context, Gateway.STRIPE))
    notifyTrainersOfFailure(context, 'email_pts_notification_failed_reccurring_payment', wanted);
  notifyClientOfFailure(context, wanted);
}

function notifyClientOfFailure(context: Context, wanted: PaymentRequest): void {
  const isOn = isNotificationOn(context, 'email_client_stripe_failed_charge');
  if (!isOn || !isConnected(context, Gateway.STRIPE)) return;
  const payer = context.clients.get(accountOf(context, wanted.client_id));
  const message = {
    type: 'email',
    subject: 'Your payment has failed',
    text: markup`${context.price(wanted.amount)} for ${wanted.notes} couldn't be taken from your stored payment method.`,
  } as const;
  send(context, payer, message, { topic: 'payment' });
}

export function notifyOfFailedRenewal(context: Context, wanted: PaymentRequest): void {
  notifyTrainersOfFailure(context, 'email_pts_notification_failed_auto_renewed_payment', wanted);
  notifyClientOfFailure(context, wanted);
}

/** Tells trainers that an automatic payment has failed. */
const notifyTrainersOfFailure = (
  context: Context,
  notice: string,
  { client_id, amount, notes }: PaymentRequest,
): void =>
  notifyTrainers(context, notice, {
    subject: `${fullName(context.clients.get(client_id))}'s payment has failed`,
    text: `${context.price(amount)} for ${notes}`,
    clients: [client_id],
  });
