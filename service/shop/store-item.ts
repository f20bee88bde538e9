import { createHash } from 'node:crypto';
import { ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { percentOff, roundMoney, toCents } from '../../src/app/core/records/money.ts';
import { daysLater } from '../../src/app/core/records/periods.ts';
import { costOf } from '../catalogue/discounts.ts';
import { memberships, packages } from '../catalogue/package-records.ts';
import type { Membership, Package } from '../catalogue/package-records.ts';
import { products } from '../catalogue/product-record.ts';
import { heldBy, SOLD_TYPES } from '../catalogue/sold.ts';
import type { Sold } from '../catalogue/sold.ts';
import { sellProduct } from '../catalogue/product-sale.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { notPast, startIn } from '../core/terms.ts';
import { flag, omit, priceIn, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { payTypeFor } from '../finances/stored-ways.ts';
import { accountOf } from '../finances/whose-money.ts';
import { tellTrainers } from '../messaging/tell.ts';
import { sellMembership } from '../packages/membership-sale.ts';
import { AT_ONCE, sellPackage } from '../packages/package-sale.ts';
import { clientArea, hasStore } from '../settings/client-area-record.ts';
import { isPaypalOnly } from '../settings/provider-options.ts';
import { enforcedStart } from './start-day.ts';

/** What a client can buy without the business's help, at the business's own price. */
interface StoreItem {
  readonly name: string;
  /** What is paid now, or for each period of a membership. */
  readonly amount: number;
  /** The same yes has bought it already. */
  readonly isBought: boolean;
  /** Gives it to the signed-in client, who is charged for it. */
  readonly sell: () => void;
  /** The same, paid from what the client has stored; a membership goes on being paid like that. */
  readonly sellAndCollect: () => void;
}

/** What has been bought, by the name that the app has given to the client's yes. */
interface Purchase {
  readonly client_id: string;
  readonly purchase_key: string;
  readonly name: string;
  readonly amount: number;
}

const HELD = 'You have this by now. Please look at your purchases before you buy another one.';
const CHANGED = 'This has changed meanwhile. Please have a look at it again before you buy.';

/** What can change about a service without a word to who buys it. */
const NO_TERM =
  /^(?:id|order|photo|name|(?:\w+_)?description|\w+_category_id|discounts_ids|allow_limit_discount|allow_purchase)$/;

/** Names the price and the terms that a client sees: whoever says yes to them is never sold others. */
export function termsKey(item: object): string {
  const terms = Object.entries(item).filter(([name]) => !NO_TERM.test(name));
  return createHash('sha256').update(JSON.stringify(terms.sort())).digest('hex').slice(0, 16);
}

/** What the whole term costs who pays it at once; null when that isn't offered. */
export const fullCostOf = (service: Membership): number | null =>
  service.allow_once_off_purchase && !service.unlimited_membership
    ? roundMoney(service.payment_amount * service.term_count)
    : null;

/**
 * What a request is about to buy, with `item_id`, and as far as it says so `mode` (its kind), the discount, the start and
 * way of paying of a membership, and what the client has seen: `total` and `terms_key`, by `has_duplicate` whether they had
 * one already, and by `latest` since when. With a `purchase_key` it is bought once, however often it is sent.
 */
export function storeItem(context: Context, request: Fields): StoreItem {
  const client_id = buyerOf(context);
  const purchase_key = text(request['purchase_key']);
  const purchases = context.collection<Purchase>('store_purchase');
  const [before] = purchase_key
    ? purchases.where((made) => made.client_id === client_id && made.purchase_key === purchase_key)
    : [];
  if (before) return { ...before, isBought: true, sell: () => undefined, sellAndCollect: () => undefined };
  // Another window may have been quicker, or the other parent.
  const { has_duplicate, latest = '' } = heldAlready(request, context);
  const hadNone = 'has_duplicate' in request && !flag(request['has_duplicate']);
  const isNewer = 'latest' in request && latest > text(request['latest']);
  if ((hadNone && has_duplicate) || isNewer) throw refuse(HELD);
  const { name, amount, isOnce, give } = offerOf(context, request);
  const sell = (isCollected: boolean) => {
    give(isCollected && amount > 0);
    tellTrainers(context, 'email_when_buying_from_store', {
      subject: `${fullName(context.clients.get(client_id))} has bought ${name}`,
      text: amount ? context.price(amount) : 'Free',
      clients: [client_id],
    });
    if (purchase_key) purchases.add({ client_id, purchase_key, name, amount });
  };
  return {
    name,
    amount,
    isBought: false,
    sell: () => sell(false),
    sellAndCollect: () => {
      if (amount > 0 && isOnce && isPaypalOnly(context)) throw refuse('This can only be paid with PayPal.');
      if (amount > 0 && !payTypeFor(context, client_id)) throw refuse('Please add a payment method first.');
      sell(true);
    },
  };
}

/** What a family buys is for all of it. */
const buyerOf = (context: Context) => accountOf(context, context.clientId ?? '');

/** Whether the client has this already, and since when the latest of it: they may have tapped once too often. */
export function heldAlready({ mode, item_id }: Fields, context: Context) {
  const type = SOLD_TYPES.find((each) => each === mode) ?? '';
  const held = heldBy(context, buyerOf(context), type, text(item_id)).filter(
    (one) => one.type === undefined || one.type === 'active',
  );
  const times = held.flatMap(({ created, assigned }) => created ?? assigned ?? []);
  return { has_duplicate: flag(held.length > 0), latest: times.sort().at(-1) };
}

/** Only who has nothing stored buys by a provider's form: by now another window has stored something, and may have bought. */
export function refuseSecond({ isBought }: StoreItem): void {
  if (!isBought) throw refuse('A payment method has been added already. Please go back and buy with it.');
}

interface Offer extends Pick<StoreItem, 'name' | 'amount'> {
  /** It isn't paid again and again. */
  readonly isOnce: boolean;
  readonly give: (isCollected: boolean) => void;
}

function offerOf(context: Context, request: Fields): Offer {
  const { PRODUCT_TYPE, PACKAGE_TYPE, MEMBERSHIP_TYPE } = ServiceConstants;
  const { item_id: id, mode } = request;
  const isAsked = (type: string) => !mode || mode === type;
  const client_id = buyerOf(context);
  if (!hasStore(context)) throw refuse('This is not for sale online.');

  const costFor = (item: Stored<Sold>, price: number) => {
    if (!item.allow_purchase) throw refuse('This is not for sale online.');
    const discount_code = request['discount_code'] || request['promocode'];
    const cost = costOf(price, item, { discount_id: request['discount_id'], discount_code }, context);
    const hasSeen = { terms: request['terms_key'], total: request['total'] };
    if (hasSeen.terms && hasSeen.terms !== termsKey(item)) throw refuse(CHANGED);
    if (hasSeen.total !== undefined && toCents(priceIn(hasSeen.total)) !== toCents(cost.owing))
      throw refuse(CHANGED);
    return cost;
  };

  const product = isAsked(PRODUCT_TYPE) && products(context).find(id);
  if (product) {
    const { owing: amount, discount_id } = costFor(product, product.product_price);
    const values = { client_id, product_price: amount, discount_id };
    const give = (isCollected: boolean) => void sellProduct(context, product, values, isCollected);
    return { name: product.name, amount, isOnce: true, give };
  }

  const pack = isAsked(PACKAGE_TYPE) && packages(context).find(id);
  if (pack) {
    const cost = costFor(pack, pack.total_cost);
    const values = { client_id, expiry_date: expiryOf(context, pack), ...cost };
    const give = (isCollected: boolean) =>
      void sellPackage(context, pack, values, isCollected ? AT_ONCE : undefined);
    return { name: pack.name, amount: cost.owing, isOnce: true, give };
  }

  const membership = isAsked(MEMBERSHIP_TYPE) && memberships(context).find(id);
  if (!membership) throw refuse('This is not for sale online.');
  const cost = omit(costFor(membership, membership.payment_amount), 'price');
  const upfrontPrice = flag(request['membership_once_off_purchase'])
    ? upfrontOf(membership, cost.subscription_discount)
    : undefined;
  const values = { client_id, start_date: startOf(context, request['membership_start_date']), ...cost };
  return {
    name: membership.name,
    amount: upfrontPrice ?? cost.owing,
    isOnce: false,
    give: (isCollected) => void sellMembership(context, membership, values, { isCollected, upfrontPrice }),
  };
}

/** The day on which a package runs out that is bought today; null when it never does. */
export const expiryOf = (context: Context, { package_term_period, package_term_count }: Package) =>
  package_term_count ? daysLater(dayOf(context.now), package_term_period, package_term_count) : null;

function upfrontOf(membership: Membership, discount: number): number {
  const price = fullCostOf(membership);
  if (price === null) throw refuse(CHANGED);
  return percentOff(price, discount);
}

function startOf(context: Context, asked: unknown): string {
  const start = notPast(startIn(asked ?? dayOf(context.now), context), context);
  const enforced = enforcedStart(clientArea(context), context.now);
  if (enforced && start !== enforced) throw refuse(CHANGED);
  return start;
}
