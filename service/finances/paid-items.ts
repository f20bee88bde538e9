import { addMoney } from '../../src/app/core/records/money.ts';
import type { Stored } from '../core/store.ts';
import { isPending, keptOf, received } from './ledger.ts';
import type { Charge, Ledger, Payment } from './ledger.ts';

const dayOf = ({ date }: Charge | Payment): string => date.slice(0, 10);

/** The id of the item that was charged, or of a charge that was entered by hand. */
export const itemOf = ({ item_id, id }: { readonly item_id?: string; readonly id: string }): string =>
  item_id ?? id;

/**
 * Whether two items of the same price are the same thing sold twice, e.g. a class to two children, so that it doesn't matter
 * which one is paid first.
 */
const areAlike = (one: Charge, other: Charge): boolean =>
  one.description === other.description && dayOf(one) === dayOf(other);

/** The rows that pass the test, or all of them if none does. */
function preferred<T>(rows: readonly T[], test: (row: T) => boolean): readonly T[] {
  const some = rows.filter(test);
  return some.length ? some : rows;
}

/**
 * Finds the item that each payment was for: item ids by payment id. Most payments recorded by hand have no item, so they are
 * matched with an unpaid item of the same price that was sold before: the only one on that day, or else the only one at all. If
 * there is none, with an item of which exactly this amount is left. Two drinks sold on one day count as one item here. If a family
 * has several, those of the client that the payment was recorded for come first.
 *
 * A payment can also be recorded just before the sale. If nothing sold before has this price, and the client owed less, items
 * sold later that day count too.
 */
export function paidItems({ charges, payments }: Ledger): ReadonlyMap<string, string> {
  const items = new Map<string, string>();
  const open = new Map(charges.map((charge) => [itemOf(charge), charge.amount]));
  const match = (payment: Stored<Payment>, item: string) => {
    items.set(payment.id, item);
    // What a provider collects in parts isn't also paid by hand.
    open.set(item, payment.item_id ? 0 : addMoney(open.get(item) ?? 0, -keptOf(payment)));
  };
  const validPayments = payments.filter((payment) => isPending(payment) || received(payment) > 0);
  for (const payment of validPayments) {
    const { item_id, sold_id } = payment;
    const item = item_id ?? (open.has(sold_id ?? '') ? sold_id : undefined);
    if (item) match(payment, item);
  }
  const withAmountOf = (payment: Payment) =>
    charges.filter((charge) => open.get(itemOf(charge)) === keptOf(payment));
  const matchNearest = (payment: Stored<Payment>, sameAmount: readonly Stored<Charge>[]) => {
    const samePrice = preferred(sameAmount, ({ amount }) => amount === keptOf(payment));
    const sameDay = preferred(samePrice, (charge) => dayOf(charge) === dayOf(payment));
    const [charge, ...others] = preferred(sameDay, ({ client_id }) => client_id === payment.client_id);
    if (charge && others.every((other) => areAlike(charge, other))) match(payment, itemOf(charge));
  };
  const isBefore = (id: string, payment: Stored<Payment>) => Number(id) < Number(payment.id);
  const owedBefore = (payment: Stored<Payment>): number =>
    addMoney(
      ...charges.filter((charge) => isBefore(itemOf(charge), payment)).map(({ amount }) => amount),
      ...validPayments.filter(({ id }) => isBefore(id, payment)).map((paid) => -keptOf(paid)),
    );
  const early: Stored<Payment>[] = [];
  for (const payment of validPayments.filter(({ id, is_recurring }) => !items.has(id) && !is_recurring)) {
    const older = withAmountOf(payment).filter((charge) => isBefore(itemOf(charge), payment));
    const sold = older.filter((charge) => dayOf(charge) <= dayOf(payment));
    if (older.length) matchNearest(payment, sold);
    else early.push(payment);
  }
  // Payments made after the sale come first.
  for (const payment of early) {
    const sold = withAmountOf(payment).filter((charge) => dayOf(charge) === dayOf(payment));
    if (sold.length && owedBefore(payment) < keptOf(payment)) matchNearest(payment, sold);
  }
  return items;
}
