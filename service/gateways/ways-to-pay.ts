import { cardType } from '../../src/app/gateways/card-brand.ts';
import { stopCollecting } from '../client-payments/collecting.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { payingWay, payTypeOf, waysOf, waysToPay } from '../finances/stored-ways.ts';
import type { Account, Card, WayToPay } from '../finances/stored-ways.ts';
import { rejectSecondMethod, storeItem } from '../shop/store-item.ts';

function demandConnected(context: Context, gateway: string): void {
  if (!context.business.payment_gateway?.includes(gateway))
    throw refuse('This payment provider is not connected.');
}

/** With most providers a client has one way to pay, and a new one takes its place. */
export function storeWay(
  context: Context,
  way: Pick<WayToPay, 'client_id' | 'gateway'> & Partial<WayToPay>,
  isOnly = true,
): Stored<WayToPay> {
  demandConnected(context, way.gateway);
  if (isOnly) for (const { id } of waysOf(context, way.client_id, way.gateway)) waysToPay(context).remove(id);
  const stored = waysToPay(context).add({ card: null, account: null, extra: {}, ...way });
  keepPayType(context, way.client_id);
  return stored;
}

/** Removes what a client has stored with a provider, or of several cards one. All payments that go on may end with it. */
export function removeWays(
  context: Context,
  clientId: string,
  gateway: string,
  ways: readonly Stored<WayToPay>[] = waysOf(context, clientId, gateway),
): void {
  if (!context.isClient) context.demand(TAKES_MONEY);
  demandConnected(context, gateway);
  dropWays(context, clientId, ways);
}

/** What is taken again and again goes on with whatever else is stored, and ends with the last of it. */
export function dropWays(context: Context, clientId: string, ways: readonly Stored<WayToPay>[]): void {
  const paysBy = () => context.clients.get(clientId).force_clientpay_type;
  const hadWay = Boolean(paysBy());
  for (const { id } of ways) waysToPay(context).remove(id);
  keepPayType(context, clientId);
  if (hadWay && !paysBy()) stopCollecting(context, clientId);
}

/** What a client buys in the store by giving a way to pay for it, where that is what the request is for. */
export function boughtWith(context: Context, request: Fields, before: WayToPay | undefined) {
  if (!context.isClient || !request['store_membership_id']) return undefined;
  const item = storeItem(context, {
    item_id: request['store_membership_id'],
    membership_start_date: request['store_membership_start_date'] ?? request['start_date'],
    discount_id: request['discount_id'],
    ...fieldsOf(request['store_item']),
  });
  if (before) rejectSecondMethod(item);
  return item;
}

function keepPayType(context: Context, clientId: string): void {
  const way = payingWay(context, clientId);
  context.clients.change(clientId, { force_clientpay_type: way ? payTypeOf(way) : null });
}

/** Numbers that end like this are refused, as the providers' own test numbers are. */
const REFUSED_ENDING = '0002';

export function cardIn(request: Fields): Card {
  return {
    name: filled(request['name']),
    ccnumber: endOf(request['ccnumber'], 'Your card was declined.'),
    exp_month: text(request['exp_month']).padStart(2, '0'),
    exp_year: String(numberOf(request['exp_year'])),
  };
}

export function accountIn(request: Fields): Account {
  return {
    account_name: filled(request['account_name']),
    account_no: endOf(request['account_no'], 'The bank account was declined.'),
    bsb: text(request['bsb1']) + text(request['bsb2']),
  };
}

/** As Debitsuccess and Paysmart tell it. */
export const methodOf = ({ card, account }: WayToPay) =>
  card ? { credit_card: card } : { direct_debit: account };

/** Some requests carry a card or an account, and don't say which. */
export const methodIn = (request: Fields): Pick<WayToPay, 'card' | 'account'> & { readonly brand: string } =>
  'ccnumber' in request
    ? { card: cardIn(request), account: null, brand: cardType(text(request['ccnumber'])) }
    : { card: null, account: accountIn(request), brand: '' };

export function endOf(number: unknown, refusal: string): string {
  const end = filled(number).slice(-4);
  if (end === REFUSED_ENDING) throw refuse(refusal);
  return end;
}

export function filled(value: unknown): string {
  if (!text(value)) throw refuse('Please enter all required fields');
  return text(value);
}
