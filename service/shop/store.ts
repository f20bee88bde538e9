/*
 * Answers a client's requests for the store: what it shows, whether a purchase would be a
 * duplicate, and the purchase itself. For display, `storeOf` takes the records for sale of each
 * type and sends them through `shownIn`, which writes the common fields and leaves the rest to a
 * writer for that type. The duplicate check and the sale are left to the store item module, so
 * this code changes no records directly.
 */
import { format } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { membershipsForSale, packagesForSale } from '../catalogue/package-records.ts';
import type { Membership, Package } from '../catalogue/package-records.ts';
import { products } from '../catalogue/product-record.ts';
import type { Product } from '../catalogue/product-record.ts';
import { inOrder, isForSale, serviceCategories, SOLD_TYPES } from '../catalogue/sold.ts';
import type { Sold } from '../catalogue/sold.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { flag, pick } from '../core/values.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { durationText } from '../packages/membership-writer.ts';
import { clientArea, hasStore } from '../settings/client-area-record.ts';
import { storeOrder } from '../settings/client-area.ts';
import { takesOnlinePayments, takesPaypal } from '../settings/provider-options.ts';
import { enforcedStart } from './start-day.ts';
import { expiryOf, fullCostOf, checkDuplicate, storeItem, termsKey } from './store-item.ts';

/** The items of one type, as the store shows them. */
function shownIn<T extends Sold>(
  context: Context,
  items: readonly Stored<T>[],
  write: (item: Stored<T>) => object,
): readonly object[] {
  // Without a store the list is empty rather than missing, so the answer keeps its shape. The
  // result of `write` is spread last, so a field that it shares with the common ones would replace
  // them. An item whose category isn't found gets an empty category name.
  return inOrder(hasStore(context) ? items : []).map((item) => ({
    ...pick(item, 'id', 'name', 'order', 'payment_category_id', 'service_category_id'),
    service_category_name: serviceCategories(context).find(item.service_category_id)?.name ?? '',
    has_discounts: flag(item.discounts_ids.length > 0),
    terms_key: termsKey(item),
    ...write(item),
  }));
}

const productShown = ({ description, photo, product_price: price }: Product) => ({
  description,
  photo,
  price,
});

const packageShown = (context: Context) => (pack: Package) => {
  // A package without an expiry passes its empty value on, because formatting it would need a
  // date. An expiry on 9 March 2026 becomes "9 March, 2026".
  const expiry = expiryOf(context, pack);
  return {
    ...pick(pack, 'count_sessions', 'count_classes', 'package_term_count'),
    description: pack.package_description,
    price: pack.total_cost,
    expiry_date: expiry && format(dateOf(expiry), 'd MMMM, yyyy'),
  };
};

const membershipShown = (context: Context) => (membership: Membership) => {
  // Used for both the period's title and the price text, so the two can't differ.
  const title = RepeatTypes.titleOf(membership.term_period);
  return {
    ...pick(membership, 'count_sessions', 'count_classes', 'count_sessions_period', 'count_classes_period'),
    description: membership.membership_description,
    price: membership.payment_amount,
    duration: durationText(membership),
    duration_f: durationText(membership),
    payment_period: membership.term_period,
    payment_period_title: title,
    price_title: `${context.price(membership.payment_amount)} per ${title}`,
    minimal_term: membership.minimal_term,
    membership_full_cost: fullCostOf(membership),
    membership_once_off_purchase: 0,
  };
};

/**
 * The price is passed separately because products keep it in `product_price`, while packages use
 * `total_cost` and memberships `payment_amount`.
 */
const productsForSale = (context: Context) =>
  products(context).where((product) => isForSale(context, product, product.product_price));

/** Without online payments, the store is only open if it has something free. */
export const isStoreOpen = (context: Context): boolean =>
  hasStore(context) &&
  (takesOnlinePayments(context) || productsForSale(context).length + packagesForSale(context).length > 0);

function storeOf(context: Context): object {
  const { payment_gateway } = context.business;
  const hasMethod = storedPaymentType(context, context.self) !== null;
  // Computed once, so that `no_store_available` and `store_items` agree. Memberships don't count
  // here: with no online payments and nothing but memberships for sale, the store is closed. The
  // item lists below depend on `hasStore` instead, so they can be filled even when `store_items`
  // is empty.
  const isOpen = isStoreOpen(context);
  return {
    no_store_available: flag(!isOpen),
    clientpay_is_empty: flag(!hasMethod),
    membership_enforce_start_date: enforcedStart(clientArea(context), context.now),
    store_items_types_order: storeOrder(context),
    restricts: {
      client_has_pay_method_connected: flag(hasMethod),
      paypal_enabled: flag(takesPaypal(context)),
      store_items: isOpen ? SOLD_TYPES : [],
      store_no_memberships_allowed: flag(!payment_gateway),
    },
    products: shownIn(context, productsForSale(context), productShown),
    packages: shownIn(context, packagesForSale(context), packageShown(context)),
    memberships: shownIn(context, membershipsForSale(context), membershipShown(context)),
  };
}

export const store: Area = {
  codes: {
    client_store_data: { who: 'client', get: (_request, context) => storeOf(context) },
    client_store_check_buy_duplicates: {
      who: 'client',
      get: checkDuplicate,
    },
    client_store_buy_item: {
      who: 'client',
      errorField: 'error_message',
      // The total is added to a copy, so the request itself stays unchanged. Since `??` replaces
      // just null and undefined, a total of 0 for a free item is passed on as 0.
      set: (request, context) => {
        // A missing `total` would skip the price check, but an empty one is rejected.
        storeItem(context, { ...request, total: request['total'] ?? '' }).sellAndCollect();
      },
    },
  },
};
