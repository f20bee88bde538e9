import { addMoney } from '../../src/app/core/records/money.ts';
import { isPending, received } from './ledger.ts';
import type { Charge, Ledger, Payment } from './ledger.ts';

const dayOf = ({ date }: Charge | Payment): string => date.slice(0, 10);

/** The id of the item that was charged, or of a charge that was entered by hand. */
export const itemOf = ({ item_id, id }: { readonly item_id?: string; readonly id: string }): string =>
  item_id ?? id;

/**
 * Finds the item that each payment was for: item ids by payment id. Most payments recorded by hand have no item, so they are
 * matched with an unpaid item of the same price that was sold before: the only one on that day, or else the only one at all.
 */
export function paidItems({ charges, payments }: Ledger): ReadonlyMap<string, string> {
  const items = new Map<string, string>();
  const validPayments = payments.filter((payment) => isPending(payment) || received(payment) > 0);
  const charged = new Set(charges.map(itemOf));
  for (const { id, item_id, sold_id } of validPayments) {
    const item = item_id ?? (charged.has(sold_id ?? '') ? sold_id : undefined);
    if (item) items.set(id, item);
  }
  const paid = new Set(items.values());
  for (const payment of validPayments.filter(({ id, is_recurring }) => !items.has(id) && !is_recurring)) {
    const samePrice = charges.filter(
      (charge) =>
        charge.amount === addMoney(payment.amount, -payment.refunded_amount) &&
        dayOf(charge) <= dayOf(payment) &&
        Number(itemOf(charge)) < Number(payment.id) &&
        !paid.has(itemOf(charge)),
    );
    const sameDay = samePrice.filter((charge) => dayOf(charge) === dayOf(payment));
    const [charge, another] = sameDay.length ? sameDay : samePrice;
    if (!charge || another) continue;
    items.set(payment.id, itemOf(charge));
    paid.add(itemOf(charge));
  }
  return items;
}
