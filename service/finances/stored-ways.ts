import { addDays } from 'date-fns';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import { paysAtOnce } from '../../src/app/finances/pays-at-once.ts';
import { requestedClient, clientFor } from '../core/access.ts';
import type { ForBusiness } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf, timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Refusal } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import type { Fields } from '../core/values.ts';
import { send } from '../messaging/send.ts';
import { tellTrainers } from '../messaging/tell.ts';
import { isTold } from '../settings/notifications.ts';
import { providerOptions } from '../settings/provider-options.ts';
import { FAILED, newPayment, payments } from './ledger.ts';
import type { Payment } from './ledger.ts';
import { sendOwnReceipt } from './receipt.ts';
import { TAKES_MONEY } from './rights.ts';
import { accountOf } from './whose-money.ts';

/** Of a number only the last four digits are ever kept. */
export interface Card {
  readonly name: string;
  readonly ccnumber: string;
  readonly exp_month: string;
  readonly exp_year: string;
}

export interface Account {
  readonly account_name: string;
  readonly account_no: string;
  readonly bsb: string;
}

/** A card or a bank account that a client has stored with a payment provider. */
export interface WayToPay {
  readonly client_id: string;
  readonly gateway: string;
  readonly card: Card | null;
  readonly account: Account | null;
  /** What else this provider knows of it. */
  readonly extra: Fields;
}

export const waysToPay = (context: Context): Collection<WayToPay> => context.collection('way_to_pay');

/** Clients look after their own ways to pay, whoever opens clients after those of the clients. */
export const FOR_CLIENTS: ForBusiness = {
  who: 'both',
  writers: 'both',
  needs: TrainerConstants.CLIENTS_PERMISSION,
};

/** The client whose ways to pay are asked for: a family pays from its main account. Some trainers may not see any. */
export function requestedPayer(context: Context, request: Fields): Stored<Client> {
  if (context.isRestrictedBy(TrainerConstants.CLIENTS_HIDE_PAYMENT_METHOD_PERMISSION))
    throw refuse(NOT_ALLOWED);
  const account = accountOf(context, requestedClient(context, request).id);
  // A member pays from it without seeing all else of the main account.
  return context.isClient ? context.clients.get(account) : clientFor(context, account);
}

/** What a client pays by; nothing when nothing is stored. */
export const payTypeFor = (context: Context, clientId: string): string | null =>
  context.clients.find(accountOf(context, clientId))?.force_clientpay_type ?? null;

export function waysOf(context: Context, clientId: string, gateway: string): Stored<WayToPay>[] {
  const account = accountOf(context, clientId);
  return waysToPay(context).where((way) => way.client_id === account && way.gateway === gateway);
}

/** All that the client has stored with the business's providers. What the client pays by comes first. */
function waysInUse(context: Context, clientId: string): Stored<WayToPay>[] {
  const account = accountOf(context, clientId);
  const gateway = context.business.payment_gateway ?? '';
  const rankOf = ({ card, extra }: WayToPay) => (extra['is_default'] ? 0 : card ? 1 : 2);
  return waysToPay(context)
    .where((way) => way.client_id === account && gateway.includes(way.gateway))
    .sort((one, other) => rankOf(one) - rankOf(other));
}

/** The card or bank account that the client pays by. Who has both pays by card, as the app says. */
export const payingWay = (context: Context, clientId: string): Stored<WayToPay> | undefined =>
  waysInUse(context, clientId)[0];

export const payTypeOf = ({ gateway, card }: WayToPay) =>
  gateway === Gateway.STRIPE || gateway === Gateway.GOCARDLESS
    ? gateway
    : `${gateway}_${card ? 'credit_card' : 'direct_debit'}`;

/** Whether a payment of this type can be taken from the client. */
export const hasStored = (context: Context, clientId: string, type: string): boolean =>
  waysInUse(context, clientId).some((way) => payTypeOf(way) === type);

/** The cards and accounts whose numbers end like this have no money. */
export const NO_MONEY = '9995';

/** How the number ends that a payment of this type is taken from. */
function endingFor(context: Context, clientId: string, type: string): string | undefined {
  const way = waysInUse(context, clientId).find((one) => payTypeOf(one) === type);
  return way?.card?.ccnumber ?? way?.account?.account_no;
}

/** Whether the client's card refuses payments. Banks say so some days later. */
const declines = (context: Context, clientId: string, type: string): boolean =>
  paysAtOnce(type) && endingFor(context, clientId, type) === NO_MONEY;

export function requireNotDeclined(context: Context, clientId: string, type: string): void {
  if (declines(context, clientId, type)) throw refuse(declined(context, clientId));
}

/** Clients are told where to go on: nothing on a page that takes money leads to another card. */
function declined(context: Context, clientId: string): string {
  if (!context.isClient) return 'The card was declined.';
  const payer = accountOf(context, clientId);
  const choice = payer === context.clientId ? 'Choose' : `${context.clients.get(payer).first} can choose`;
  return markup`Card declined. ${choice} another in Settings, under Payment Method.`;
}

/** Why nothing could be taken from a client. */
export const collectionRefusal = (context: Context, clientId: string): Refusal =>
  refuse(payTypeFor(context, clientId) ? declined(context, clientId) : 'Please add a payment method first.');

/** Refuses who may take no payments, and when there is nothing that they could be taken from. */
export function requirePaymentMethod(context: Context, clientId: string): void {
  if (!context.isClient) context.demand(TAKES_MONEY);
  const { first, force_clientpay_type } = context.clients.get(accountOf(context, clientId));
  if (!force_clientpay_type) throw refuse(`${first} has stored nothing that this could be taken from.`);
}

/** Takes what has to be paid before something is given; refused when there is nothing to take it from. */
export function requirePayment(context: Context, wanted: Parameters<typeof collect>[1]): void {
  if (!wanted.amount) return;
  requirePaymentMethod(context, wanted.client_id);
  if (!collect(context, wanted)) throw collectionRefusal(context, wanted.client_id);
}

/** A payment from what a client has stored. */
export const typeAndStatus = (type: string): Pick<Payment, 'type' | 'status'> => ({
  type,
  status: paysAtOnce(type) ? '' : PaymentTypeConstants.PENDING_STATUS,
});

/** The same with what answers it. */
export const takenFrom = (
  context: Context,
  clientId: string,
  type: string,
): Pick<Payment, 'type' | 'status' | 'taken_from'> => ({
  ...typeAndStatus(type),
  taken_from: endingFor(context, clientId, type),
});

export type Wanted = Pick<Payment, 'client_id' | 'amount' | 'category_id' | 'notes'> & Partial<Payment>;

/** By what payments can be taken from a client: a card may refuse them at once, a bank says so some days later. */
export function typeToCollect(context: Context, clientId: string): string | null {
  const type = payTypeFor(context, clientId);
  return type && !declines(context, clientId, type) ? type : null;
}

/** Takes a payment from what the client has stored; nothing when there is nothing to take it from. */
export function collect(context: Context, wanted: Wanted): Stored<Payment> | null {
  const type = typeToCollect(context, wanted.client_id);
  if (!type) return null;
  const taken = takenFrom(context, wanted.client_id, type);
  // By the time a bank has sent it, nobody knows any more who has paid.
  const made = context.isClient && taken.status ? { by_client: true } : {};
  const payment = payments(context).add(
    newPayment({ date: timeOf(context.now), ...taken, ...made, ...wanted }),
  );
  sendOwnReceipt(context, payment);
  return payment;
}

/**
 * The same for a period of what is paid again and again. When nothing comes, the business and the client may hear of it, and
 * what was declined stays in the books as such.
 */
export function collectAgain(context: Context, wanted: Wanted): Stored<Payment> | null {
  const again = { ...wanted, is_recurring: true };
  const payment = collect(context, again);
  if (payment) return payment;
  notifyOfMissedPayment(context, wanted);
  const type = payTypeFor(context, wanted.client_id);
  if (!type) return null;
  const failed = newPayment({ date: timeOf(context.now), ...again, type, status: FAILED });
  return payments(context).add({ ...failed, retry_on: retryDay(context, failed) });
}

/** Days until Ezidebit tries again, unless the business wants it not to. */
const EZIDEBIT_WAITS = 3;
const MOST_RETRIES = 3;

/** When the provider tries again to take what was refused on this day; most leave that to the business. */
export function retryDay(
  context: Context,
  { type, date, retries = 0 }: Pick<Payment, 'type' | 'date' | 'retries'>,
): string | null {
  const options = providerOptions(context);
  const days =
    type === Gateway.GOCARDLESS
      ? Number(options.auto_retry_failed_payment_days)
      : type.startsWith(Gateway.EZIDEBIT) && !options.clientpay_ezidebit_do_not_retry
        ? EZIDEBIT_WAITS
        : NaN;
  return days && retries < MOST_RETRIES ? dayOf(addDays(dateOf(date), days)) : null;
}

/** Stops the provider's retries for a booking or payment period that is paid in another way, or retried by hand. */
export function endRetries(
  context: Context,
  { id, payment_id }: { readonly id: string; readonly payment_id?: string | null },
): void {
  for (const tried of payments(context).where(({ retry_on }) => Boolean(retry_on)))
    if (tried.item_id === id || (payment_id && [tried.id, tried.rest_of].includes(payment_id)))
      payments(context).change(tried.id, { retry_on: null });
}

export function notifyOfMissedPayment(context: Context, wanted: Wanted): void {
  if (context.business.payment_gateway?.includes(Gateway.STRIPE)) {
    notifyTrainersOfFailure(context, 'email_pts_notification_failed_reccurring_payment', wanted);
    if (isTold(context, 'email_client_stripe_failed_charge'))
      send(
        context,
        context.clients.get(accountOf(context, wanted.client_id)),
        {
          type: 'email',
          subject: 'Your payment has failed',
          text: markup`${context.price(wanted.amount)} for ${wanted.notes} could not be taken from what you have stored to pay with.`,
        },
        { topic: 'payment' },
      );
  }
}

/** Tells trainers that a payment which should have come by itself hasn't. */
export const notifyTrainersOfFailure = (
  context: Context,
  notice: string,
  { client_id, amount, notes }: Wanted,
): void =>
  tellTrainers(context, notice, {
    subject: `The payment of ${fullName(context.clients.get(client_id))} has failed`,
    text: `${context.price(amount)} for ${notes}`,
    clients: [client_id],
  });
