import { priceOf } from '../catalogue/discounts.ts';
import { memberships, packages } from '../catalogue/package-records.ts';
import { products } from '../catalogue/product-record.ts';
import { assignProduct } from '../catalogue/products.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { notPast } from '../core/terms.ts';
import { omit } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { collect } from '../finances/stored-ways.ts';
import { sellMembership } from '../packages/membership-periods.ts';
import { sellPackage } from '../packages/package-sale.ts';
import { daysLater } from '../packages/periods.ts';

/** What a client can buy without the business's help, at the business's own price. */
interface StoreItem {
  readonly name: string;
  readonly amount: number;
  /** Gives it to the signed-in client, who is charged for it. */
  readonly sell: (startDate?: string) => void;
  /** The same, paid from what the client has stored; a membership goes on being paid like that. */
  readonly sellAndCollect: (startDate?: string) => void;
}

/** `request` may name a discount. */
export function storeItem(context: Context, id: unknown, request: Fields = {}): StoreItem {
  const client_id = context.clientId ?? '';
  const today = dayOf(context.now);
  const [product, pack, membership] = [
    products(context).find(id),
    packages(context).find(id),
    memberships(context).find(id),
  ];
  const item = product ?? pack ?? membership;
  if (!item?.allow_purchase) throw refuse('This is not for sale online.');
  const price = product?.product_price ?? pack?.total_cost ?? membership?.payment_amount;
  const discount = { discount_id: request['discount_id'], discount_code: request['discount_code'] };
  const cost = priceOf({ ...discount, owing: price }, item, context);
  const { name, payment_category_id: category_id } = item;

  const sell = (start_date = today, isCollected = false) => {
    if (product) assignProduct({ client_id, product_id: product.id, custom_fields: discount }, context);
    if (pack) {
      const { package_term_period: period, package_term_count: count } = pack;
      const expiry_date = count ? daysLater(today, period, count) : null;
      sellPackage(context, pack, { client_id, expiry_date, ...cost });
    }
    if (!membership) return;
    sellMembership(context, membership, {
      client_id,
      start_date: notPast(start_date, context),
      ...omit(cost, 'price'),
      clientpay_recurring_payment_id: isCollected ? context.service.store.nextId() : null,
    });
  };
  return {
    name,
    amount: cost.owing,
    sell,
    sellAndCollect: (startDate) => {
      sell(startDate, true);
      if (!membership && cost.owing)
        collect(context, { client_id, amount: cost.owing, category_id, notes: name });
    },
  };
}
