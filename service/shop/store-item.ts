import { costOf } from '../catalogue/discounts.ts';
import { memberships, packages } from '../catalogue/package-records.ts';
import { products } from '../catalogue/product-record.ts';
import { sellProduct } from '../catalogue/product-sale.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { notPast } from '../core/terms.ts';
import { omit } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { sellMembership } from '../packages/membership-sale.ts';
import { AT_ONCE, sellPackage } from '../packages/package-sale.ts';
import { daysLater } from '../packages/periods.ts';

/** What a client can buy without the business's help, at the business's own price. */
interface StoreItem {
  readonly name: string;
  readonly amount: number;
  /** Gives it to the signed-in client, who is charged for it. */
  readonly sell: () => void;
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
  const [item, price] = product
    ? [product, product.product_price]
    : pack
      ? [pack, pack.total_cost]
      : [membership, membership?.payment_amount ?? 0];
  if (!item?.allow_purchase) throw refuse('This is not for sale online.');
  const cost = costOf(price, item, request, context);

  const sell = (isCollected: boolean, start_date = today) => {
    if (product)
      sellProduct(
        context,
        product,
        { client_id, product_price: cost.owing, discount_id: cost.discount_id },
        isCollected,
      );
    if (pack) {
      const { package_term_period: period, package_term_count: count } = pack;
      const expiry_date = count ? daysLater(today, period, count) : null;
      sellPackage(context, pack, { client_id, expiry_date, ...cost }, isCollected ? AT_ONCE : undefined);
    }
    if (membership) {
      const values = { client_id, start_date: notPast(start_date, context), ...omit(cost, 'price') };
      sellMembership(context, membership, values, { isCollected: isCollected && cost.owing > 0 });
    }
  };
  return {
    name: item.name,
    amount: cost.owing,
    sell: () => sell(false),
    sellAndCollect: (startDate) => sell(true, startDate),
  };
}
