import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { PaymentTypeConstants } from '../../src/app/finances/payment-type.constants.ts';
import { isInstantPayment } from '../../src/app/finances/is-instant-payment.ts';
import { requestedClient, clientFor } from '../core/access.ts';
import type { ForBusiness } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Refusal } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import type { Fields } from '../core/values.ts';
import type { Payment } from './ledger.ts';
import { TAKES_MONEY, seesOwnMoney } from './rights.ts';
import { accountOf } from './account-of.ts';

/** Only the last four digits of card and account numbers are stored. */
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
export interface PaymentMethod {
  readonly client_id: string;
  readonly gateway: string;
  readonly card: Card | null;
  readonly account: Account | null;
  /** Further fields of this provider. */
  readonly extra: Fields;
}

export const paymentMethods = (context: Context): Collection<PaymentMethod> =>
  context.collection('way_to_pay');

/** Clients manage their own payment methods. Staff who can open clients manage those of their clients. */
export const FOR_CLIENTS: ForBusiness = {
  who: 'both',
  writers: 'both',
  needs: TrainerConstants.CLIENTS_PERMISSION,
};

/** The client whose payment methods are requested. For a family, this is the master account. */
export function requestedPayer(context: Context, request: Fields): Stored<Client> {
  if (context.isRestrictedBy(TrainerConstants.CLIENTS_HIDE_PAYMENT_METHOD_PERMISSION))
    throw refuse(NOT_ALLOWED);
  const account = accountOf(context, requestedClient(context, request).id);
  // A family member can use the master account's payment methods, but not see the rest of that account.
  return context.isClient ? context.clients.get(account) : clientFor(context, account);
}

/** The same for the payments themselves, which other family members can't see. */
export function requestedAccount(context: Context, request: Fields): Stored<Client> {
  if (context.isClient && !seesOwnMoney(context)) throw refuse(NOT_ALLOWED);
  return requestedPayer(context, request);
}

/** The type of the client's stored payment method, or null if there is none. */
export const storedPaymentType = (context: Context, clientId: string): string | null =>
  context.clients.find(accountOf(context, clientId))?.force_clientpay_type ?? null;

export function paymentMethodsOf(
  context: Context,
  clientId: string,
  gateway: string,
): Stored<PaymentMethod>[] {
  const account = accountOf(context, clientId);
  return paymentMethods(context).where(
    (method) => method.client_id === account && method.gateway === gateway,
  );
}

/** The client's payment methods with the business's current providers. The default one comes first. */
function methodsInUse(context: Context, clientId: string): Stored<PaymentMethod>[] {
  const account = accountOf(context, clientId);
  const gateway = context.business.payment_gateway ?? '';
  const rankOf = ({ card, extra }: PaymentMethod) => (extra['is_default'] ? 0 : card ? 1 : 2);
  return paymentMethods(context)
    .where((method) => method.client_id === account && gateway.includes(method.gateway))
    .sort((a, b) => rankOf(a) - rankOf(b));
}

/** The client's default card or bank account. A client with both pays by card, as stated in the app. */
export const defaultPaymentMethod = (context: Context, clientId: string): Stored<PaymentMethod> | undefined =>
  methodsInUse(context, clientId)[0];

export const paymentTypeOf = ({ gateway, card }: PaymentMethod) =>
  gateway === Gateway.STRIPE || gateway === Gateway.GOCARDLESS
    ? gateway
    : `${gateway}_${card ? 'credit_card' : 'direct_debit'}`;

/** The card or account for payments of this type. */
const methodFor = (context: Context, clientId: string, type: string): Stored<PaymentMethod> | undefined =>
  methodsInUse(context, clientId).find((method) => paymentTypeOf(method) === type);

/** Whether a payment of this type can be taken from the client. */
export const hasStored = (context: Context, clientId: string, type: string): boolean =>
  methodFor(context, clientId, type) !== undefined;

/** The last digits of the card or account number. */
export const endingOf = (method: PaymentMethod | undefined): string | undefined =>
  method?.card?.ccnumber ?? method?.account?.account_no;

/** In the demo, payments from cards and accounts that end with these digits fail. */
export const NO_MONEY = '9995';

/** Whether the client's card declines payments. Bank payments only fail some days later. */
const isDeclined = (context: Context, clientId: string, type: string): boolean =>
  isInstantPayment(type) && endingOf(methodFor(context, clientId, type)) === NO_MONEY;

export function requireNotDeclined(context: Context, clientId: string, type: string): void {
  if (isDeclined(context, clientId, type)) throw refuse(declineText(context, clientId));
}

/** Payment pages have no link for choosing another card. In a family, only the payer can do that. */
function declineText(context: Context, clientId: string): string {
  if (!context.isClient) return 'The card was declined.';
  const payer = accountOf(context, clientId);
  return payer === context.clientId
    ? 'Card declined. To choose another, tap your picture on the Dashboard, then Payment Method.'
    : markup`Card declined. ${context.clients.get(payer).first} can choose another under Payment Method.`;
}

/** The error if a payment can't be taken from a client. */
export const collectionRefusal = (context: Context, clientId: string): Refusal =>
  refuse(
    storedPaymentType(context, clientId)
      ? declineText(context, clientId)
      : 'Please add a payment method first.',
  );

/** Requires the right to take payments, and a stored payment method. */
export function requirePaymentMethod(context: Context, clientId: string): void {
  if (!context.isClient) context.requireRight(TAKES_MONEY);
  if (!storedPaymentType(context, clientId)) throw noPaymentMethod(context, clientId);
}

export const noPaymentMethod = (context: Context, clientId: string): Refusal =>
  refuse(
    markup`${context.clients.get(accountOf(context, clientId)).first} has no stored payment method for this.`,
  );

/** The type and initial status of a payment, and the card or account that it is taken from. */
export function storedPaymentFields(
  context: Context,
  clientId: string,
  type: string,
): Pick<Payment, 'type' | 'status' | 'taken_from' | 'method_id'> {
  const method = methodFor(context, clientId, type);
  return {
    type,
    status: isInstantPayment(type) ? '' : PaymentTypeConstants.PENDING_STATUS,
    taken_from: endingOf(method),
    method_id: method?.id,
  };
}

/** Whether the client now pays from another card or account. Older payments don't say which one they were taken from. */
export function hasReplaced(context: Context, clientId: string, methodId: Payment['method_id']): boolean {
  const current = defaultPaymentMethod(context, clientId);
  return Boolean(current && methodId && current.id !== methodId);
}

/**
 * The type of payment that can be taken from the client. Null without a payment method, or if the card
 * declines payments.
 */
export function typeToCollect(context: Context, clientId: string): string | null {
  const type = storedPaymentType(context, clientId);
  return type && !isDeclined(context, clientId, type) ? type : null;
}
