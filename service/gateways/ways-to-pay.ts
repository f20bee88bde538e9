import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { cardType } from '../../src/app/gateways/card-brand.ts';
import { clientAsked } from '../core/access.ts';
import type { ForBusiness } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Collection, Stored } from '../core/store.ts';
import { numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { stopCollecting } from '../finances/collecting.ts';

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

/** Clients look after their own ways to pay, whoever opens clients after those of the clients. */
export const FOR_CLIENTS: ForBusiness = {
  who: 'both',
  writers: 'both',
  needs: TrainerConstants.CLIENTS_PERMISSION,
};

export const waysToPay = (context: Context): Collection<WayToPay> => context.collection('way_to_pay');

/** The client whose ways to pay are asked for. Some trainers may not see any. */
export function payerAsked(context: Context, request: Fields): Stored<Client> {
  if (context.staffId && context.allowed(TrainerConstants.CLIENTS_HIDE_PAYMENT_METHOD_PERMISSION))
    throw refuse(NOT_ALLOWED);
  return clientAsked(context, request);
}

export const waysOf = (context: Context, clientId: string, gateway: string): Stored<WayToPay>[] =>
  waysToPay(context).where((way) => way.client_id === clientId && way.gateway === gateway);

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

/**
 * Removes what a client has stored with a provider, or of several cards one. Whoever does that is told that all recurring
 * payments end with it, also when others are left. Where nothing is stored nothing ends: somebody else may have removed it.
 */
export function removeWays(
  context: Context,
  clientId: string,
  gateway: string,
  ways: readonly Stored<WayToPay>[] = waysOf(context, clientId, gateway),
): void {
  demandConnected(context, gateway);
  if (ways.length === 0) return;
  dropWays(context, clientId, ways);
  stopCollecting(context, clientId);
}

/** With what a client pays by goes all that was taken from it again and again. */
export function dropWays(context: Context, clientId: string, ways: readonly Stored<WayToPay>[]): void {
  const paysBy = () => context.clients.get(clientId).force_clientpay_type;
  const before = paysBy();
  for (const { id } of ways) waysToPay(context).remove(id);
  keepPayType(context, clientId);
  if (paysBy() !== before) stopCollecting(context, clientId);
}

/** All that the client has stored with the business's providers. What the client pays by comes first. */
function waysInUse(context: Context, clientId: string): Stored<WayToPay>[] {
  const gateway = context.business.payment_gateway ?? '';
  const rankOf = ({ card, extra }: WayToPay) => (extra['is_default'] ? 0 : card ? 1 : 2);
  return waysToPay(context)
    .where((way) => way.client_id === clientId && gateway.includes(way.gateway))
    .sort((one, other) => rankOf(one) - rankOf(other));
}

/** The card or bank account that the client pays by. Who has both pays by card, as the app says. */
export const payingWay = (context: Context, clientId: string): Stored<WayToPay> | undefined =>
  waysInUse(context, clientId)[0];

/** Whether a payment of this type can be taken from the client. */
export const hasStored = (context: Context, clientId: string, type: string): boolean =>
  waysInUse(context, clientId).some((way) => payTypeOf(way) === type);

function keepPayType(context: Context, clientId: string): void {
  const way = payingWay(context, clientId);
  context.clients.change(clientId, { force_clientpay_type: way ? payTypeOf(way) : null });
}

const payTypeOf = ({ gateway, card }: WayToPay) =>
  gateway === Gateway.STRIPE || gateway === Gateway.GOCARDLESS
    ? gateway
    : `${gateway}_${card ? 'credit_card' : 'direct_debit'}`;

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
