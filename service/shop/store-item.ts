import { createHash } from 'node:crypto';
import { ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { percentOff, roundMoney, toCents } from '../../src/app/core/records/money.ts';
import { daysLater } from '../../src/app/core/records/periods.ts';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { costOf } from '../catalogue/discounts.ts';
import { memberships, packages } from '../catalogue/package-records.ts';
import type { Membership, Package } from '../catalogue/package-records.ts';
import { products } from '../catalogue/product-record.ts';
import { isActive, purchasesOf, SOLD_TYPES } from '../catalogue/sold.ts';
import type { Sale, Sold } from '../catalogue/sold.ts';
import { sellProduct } from '../catalogue/product-sale.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { requireNotPast, parseStart } from '../core/terms.ts';
import { flag, omit, parsePrice, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { accountOf } from '../finances/account-of.ts';
import { retryDays } from '../finances/collect.ts';
import type { SoldItem } from '../finances/ledger.ts';
import { notifyTrainers } from '../messaging/notify-trainers.ts';
import { endOf } from '../packages/credits.ts';
import { sellMembership } from '../packages/membership-sale.ts';
import { AT_ONCE, sellPackage } from '../packages/package-sale.ts';
import { clientMemberships } from '../packages/records.ts';
import { clientArea, hasStore } from '../settings/client-area-record.ts';
import { isPaypalOnly } from '../settings/provider-options.ts';
import { enforcedStart } from './start-day.ts';

/** An item that a client buys online, at the business's price. */
interface StoreItem {
  readonly name: string;
  /** The price, or for memberships the price per period. */
  readonly amount: number;
  /** Whether an earlier request with the same `purchase_key` has already bought the item. */
  readonly isBought: boolean;
  /** Assigns the item to the signed-in client and charges them. Returns what was sold. */
  readonly sell: () => readonly SoldItem[];
  /** Also collects the payment by the stored payment method, and for memberships all later payments. */
  readonly sellAndCollect: () => void;
}

/** A completed purchase, with the key by which the app identifies it. */
interface Purchase {
  readonly client_id: string;
  readonly purchase_key: string;
  readonly name: string;
  readonly amount: number;
}

const DUPLICATE = 'You already have this. Please check your purchases before you buy another one.';
const CHANGED = 'This has changed since you opened it. Please check it again before you buy.';

/** Fields that the business can change without asking clients to agree again. */
const NOT_TERMS =
  /^(?:id|order|photo|name|(?:\w+_)?description|\w+_category_id|discounts_ids|allow_limit_discount|allow_purchase)$/;

/** Identifies the price and terms, so that clients only buy at those they have seen. */
export function termsKey(item: object): string {
  const terms = Object.entries(item).filter(([name]) => !NOT_TERMS.test(name));
  return createHash('sha256').update(JSON.stringify(terms.sort())).digest('hex').slice(0, 16);
}

/** The price of the whole term paid upfront, or null if that isn't offered. */
export const fullCostOf = (membership: Membership): number | null =>
  membership.allow_once_off_purchase && !membership.unlimited_membership
    ? roundMoney(membership.payment_amount * membership.term_count)
    : null;

/**
 * The item that a request buys, with its price. The request has `item_id` and optionally:
 * - `mode`: the type of item
 * - the discount, and for memberships the start date and `membership_once_off_purchase`
 * - `total` and `terms_key`: the price and terms the client has seen
 * - `has_duplicate` and `latest`: whether the client already had this item, and when they last got it
 * - `purchase_key`: identifies the purchase, so that a repeated request doesn't buy it twice
 */
export function storeItem(context: Context, request: Fields): StoreItem {
  const client_id = buyerOf(context);
  const purchase_key = text(request['purchase_key']);
  const purchases = context.collection<Purchase>('store_purchase');
  const [previous] = purchase_key
    ? purchases.where((made) => made.client_id === client_id && made.purchase_key === purchase_key)
    : [];
  if (previous) return { ...previous, isBought: true, sell: () => [], sellAndCollect: () => undefined };
  // The item may have been bought since, in another window or by a family member.
  const { has_duplicate, latest = '' } = checkDuplicate(request, context);
  const expectedNone = 'has_duplicate' in request && !flag(request['has_duplicate']);
  const isNewer = 'latest' in request && latest > text(request['latest']);
  if ((expectedNone && has_duplicate) || isNewer) throw refuse(DUPLICATE);
  const { name, amount, isOnce, give } = offerOf(context, request);
  const sell = (isCollected: boolean) => {
    const sold = give(isCollected && amount > 0);
    notifyTrainers(context, 'email_when_buying_from_store', {
      subject: `${fullName(context.clients.get(client_id))} has bought ${name}`,
      text: amount ? context.price(amount) : 'Free',
      clients: [client_id],
    });
    if (purchase_key) purchases.add({ client_id, purchase_key, name, amount });
    return [sold];
  };
  return {
    name,
    amount,
    isBought: false,
    sell: () => sell(false),
    sellAndCollect: () => {
      if (amount > 0 && isOnce && isPaypalOnly(context)) throw refuse('This can only be paid with PayPal.');
      if (amount > 0 && !storedPaymentType(context, client_id))
        throw refuse('Please add a payment method first.');
      sell(true);
    },
  };
}

/** Purchases of a family belong to its master account. */
const buyerOf = (context: Context) => accountOf(context, context.self);

/**
 * Whether the client already has this item, and when they got the last one. `ends` is the last day of a membership, or null if
 * it continues until it is cancelled. `retry_on` is the day on which the declined payment for the last one will be tried again.
 */
export function checkDuplicate({ mode, item_id }: Fields, context: Context) {
  const type = SOLD_TYPES.find((each) => each === mode) ?? '';
  const last = purchasesOf(context, buyerOf(context), type, text(item_id)).filter(isActive).at(-1);
  if (!last) return { has_duplicate: 0 };
  const membership = clientMemberships(context).find(last.id);
  const end = membership && endOf(membership);
  return {
    has_duplicate: 1,
    latest: last.sold_on,
    ends: end && addDays(end, -1),
    retry_on: retryDays(context)(membership ?? last),
  };
}

/**
 * Rejects a provider's form that adds a payment method and buys an item at once. The app only shows it to clients without
 * a payment method, so another window must have added one, and may have bought the item too.
 */
export function rejectSecondMethod({ isBought }: StoreItem): void {
  if (!isBought)
    throw refuse('A payment method has already been added. Please go back and use it to buy this.');
}

interface Offer extends Pick<StoreItem, 'name' | 'amount'> {
  /** False for memberships, which are paid per period. */
  readonly isOnce: boolean;
  readonly give: (isCollected: boolean) => SoldItem;
}

/** The item's price with the requested discount. Throws if the price or the terms have changed since the client saw them. */
function currentCost(context: Context, request: Fields, item: Stored<Sold>, price: number) {
  if (!item.allow_purchase) throw refuse('This is not for sale online.');
  const { terms_key, total } = request;
  const cost = costOf(price, item, request, context);
  if (terms_key && terms_key !== termsKey(item)) throw refuse(CHANGED);
  if (total !== undefined && toCents(parsePrice(total)) !== toCents(cost.owing)) throw refuse(CHANGED);
  return cost;
}

function offerOf(context: Context, request: Fields): Offer {
  const { PRODUCT_TYPE, PACKAGE_TYPE, MEMBERSHIP_TYPE } = ServiceConstants;
  const { item_id: id, mode } = request;
  const isRequested = (type: string) => !mode || mode === type;
  const sale: Sale = { client_id: buyerOf(context), sold_by: null };
  if (!hasStore(context)) throw refuse('This is not for sale online.');

  const product = isRequested(PRODUCT_TYPE) && products(context).find(id);
  if (product) {
    const { owing: amount, discount_id } = currentCost(context, request, product, product.product_price);
    const values = { ...sale, product_price: amount, discount_id };
    const give = (isCollected: boolean) => sellProduct(context, product, values, isCollected);
    return { name: product.name, amount, isOnce: true, give };
  }

  const pack = isRequested(PACKAGE_TYPE) && packages(context).find(id);
  if (pack) {
    const cost = currentCost(context, request, pack, pack.total_cost);
    const values = { ...sale, expiry_date: expiryOf(context, pack), ...cost };
    const give = (isCollected: boolean) =>
      sellPackage(context, pack, values, isCollected ? AT_ONCE : undefined);
    return { name: pack.name, amount: cost.owing, isOnce: true, give };
  }

  const membership = isRequested(MEMBERSHIP_TYPE) && memberships(context).find(id);
  if (!membership) throw refuse('This is not for sale online.');
  const cost = omit(currentCost(context, request, membership, membership.payment_amount), 'price');
  const upfrontPrice = flag(request['membership_once_off_purchase'])
    ? upfrontOf(membership, cost.subscription_discount)
    : undefined;
  const values = { ...sale, start_date: startOf(context, request['membership_start_date']), ...cost };
  return {
    name: membership.name,
    amount: upfrontPrice ?? cost.owing,
    isOnce: false,
    give: (isCollected) => sellMembership(context, membership, values, { isCollected, upfrontPrice }),
  };
}

/** The day on which a package bought today expires, or null if it doesn't. */
export const expiryOf = (context: Context, { package_term_period, package_term_count }: Package) =>
  package_term_count ? daysLater(dayOf(context.now), package_term_period, package_term_count) : null;

function upfrontOf(membership: Membership, discount: number): number {
  const price = fullCostOf(membership);
  if (price === null) throw refuse(CHANGED);
  return percentOff(price, discount);
}

function startOf(context: Context, requested: unknown): string {
  const start = requireNotPast(parseStart(requested ?? dayOf(context.now), context), context);
  const enforced = enforcedStart(clientArea(context), context.now);
  if (enforced && start !== enforced) throw refuse(CHANGED);
  return start;
}
