import { cardType } from '../../src/app/gateways/card-brand.ts';
import { stopCollecting } from '../client-payments/collecting.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import {
  defaultPaymentMethod,
  paymentTypeOf,
  paymentMethodsOf,
  paymentMethods,
} from '../finances/stored-payment-methods.ts';
import type { Account, Card, PaymentMethod } from '../finances/stored-payment-methods.ts';
import { isConnected } from '../settings/provider-options.ts';
import { rejectSecondMethod, storeItem } from '../shop/store-item.ts';

export function requireConnected(context: Context, gateway: string): void {
  if (!isConnected(context, gateway)) throw refuse('This payment provider is not connected.');
}

/** Stores a payment method. With `isOnly`, it replaces the client's previous one at the provider. */
export function storePaymentMethod(
  context: Context,
  method: Pick<PaymentMethod, 'client_id' | 'gateway'> & Partial<PaymentMethod>,
  isOnly = true,
): Stored<PaymentMethod> {
  requireConnected(context, method.gateway);
  if (isOnly)
    for (const { id } of paymentMethodsOf(context, method.client_id, method.gateway))
      paymentMethods(context).remove(id);
  const stored = paymentMethods(context).add({ card: null, account: null, extra: {}, ...method });
  updatePayType(context, method.client_id);
  return stored;
}

/** Removes a client's payment methods at a provider, or only the given ones. */
export function removePaymentMethods(
  context: Context,
  clientId: string,
  gateway: string,
  methods: readonly Stored<PaymentMethod>[] = paymentMethodsOf(context, clientId, gateway),
): void {
  if (!context.isClient) context.requireRight(TAKES_MONEY);
  requireConnected(context, gateway);
  dropPaymentMethods(context, clientId, methods);
}

/** Ends recurring payments only if no other payment method is left. */
export function dropPaymentMethods(
  context: Context,
  clientId: string,
  methods: readonly Stored<PaymentMethod>[],
): void {
  const payType = () => context.clients.get(clientId).force_clientpay_type;
  const hadMethod = Boolean(payType());
  for (const { id } of methods) paymentMethods(context).remove(id);
  updatePayType(context, clientId);
  if (hadMethod && !payType()) stopCollecting(context, clientId);
}

/** The store item that a client buys while adding a payment method, or undefined if the request buys nothing. */
export function purchaseFor(context: Context, request: Fields, previous: PaymentMethod | undefined) {
  if (!context.isClient || !request['store_membership_id']) return undefined;
  const item = storeItem(context, {
    item_id: request['store_membership_id'],
    membership_start_date: request['store_membership_start_date'] ?? request['start_date'],
    discount_id: request['discount_id'],
    ...fieldsOf(request['store_item']),
  });
  if (previous) rejectSecondMethod(item);
  return item;
}

function updatePayType(context: Context, clientId: string): void {
  const method = defaultPaymentMethod(context, clientId);
  context.clients.change(clientId, { force_clientpay_type: method ? paymentTypeOf(method) : null });
}

/** Numbers ending like this are declined, as with the providers' own test numbers. */
const DECLINED_ENDING = '0002';

export function cardIn(request: Fields): Card {
  return {
    name: requiredText(request['name']),
    ccnumber: endOf(request['ccnumber'], 'Your card was declined.'),
    exp_month: text(request['exp_month']).padStart(2, '0'),
    exp_year: String(numberOf(request['exp_year'])),
  };
}

export function accountIn(request: Fields): Account {
  return {
    account_name: requiredText(request['account_name']),
    account_no: endOf(request['account_no'], 'The bank account was declined.'),
    bsb: text(request['bsb1']) + text(request['bsb2']),
  };
}

/** The format of Debitsuccess and Paysmart. */
export const methodOf = ({ card, account }: PaymentMethod) =>
  card ? { credit_card: card } : { direct_debit: account };

/** Reads a card or an account. Some requests don't say which one they contain. */
export const methodIn = (
  request: Fields,
): Pick<PaymentMethod, 'card' | 'account'> & { readonly brand: string } =>
  'ccnumber' in request
    ? { card: cardIn(request), account: null, brand: cardType(text(request['ccnumber'])) }
    : { card: null, account: accountIn(request), brand: '' };

export function endOf(number: unknown, error: string): string {
  const end = requiredText(number).slice(-4);
  if (end === DECLINED_ENDING) throw refuse(error);
  return end;
}

export function requiredText(value: unknown): string {
  if (!text(value)) throw refuse('Please enter all required fields');
  return text(value);
}
