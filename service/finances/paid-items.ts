import { addMoney } from '../../src/app/core/records/money.ts';
import type { Stored } from '../core/store.ts';
import { isPending, keptOf, paidItemId, received } from './ledger.ts';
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
 * Chooses the item that a payment was for: one that cost exactly this amount, sold on the same day, to the client that the payment
 * was recorded for, as far as there is one. Undefined if it could be several.
 */
function likeliestItem(payment: Payment, sold: readonly Stored<Charge>[]): string | undefined {
  const samePrice = preferred(sold, ({ amount }) => amount === keptOf(payment));
  const sameDay = preferred(samePrice, (charge) => dayOf(charge) === dayOf(payment));
  const [charge, ...others] = preferred(sameDay, ({ client_id }) => client_id === payment.client_id);
  return charge && others.every((other) => areAlike(charge, other)) ? itemOf(charge) : undefined;
}

const isBefore = (id: string, payment: Stored<Payment>): boolean => Number(id) < Number(payment.id);

/** What was owed on the account when a payment was recorded. */
const owedBefore = ({ charges, payments }: Ledger, payment: Stored<Payment>): number =>
  addMoney(
    ...charges.filter((charge) => isBefore(itemOf(charge), payment)).map(({ amount }) => amount),
    ...payments.filter(({ id }) => isBefore(id, payment)).map((paid) => -keptOf(paid)),
  );

/**
 * Finds the item that each payment was for: item ids by payment id. Most payments recorded by hand have no item, so they are
 * matched with an item sold before of which exactly this amount is unpaid.
 *
 * A payment can also be recorded just before the sale. If nothing sold before has this amount open, and the client owed less,
 * items sold later that day count too.
 */
export function paidItems({ charges, payments }: Ledger): ReadonlyMap<string, string> {
  const items = new Map<string, string>();
  const open = new Map(charges.map((charge) => [itemOf(charge), charge.amount]));
  const match = (payment: Stored<Payment>, item: string | undefined) => {
    if (!item) return;
    items.set(payment.id, item);
    // What a provider collects in parts isn't also paid by hand.
    open.set(item, payment.item_id ? 0 : addMoney(open.get(item) ?? 0, -keptOf(payment)));
  };
  const validPayments = payments.filter((payment) => isPending(payment) || received(payment) > 0);
  for (const payment of validPayments) {
    const item = paidItemId(payment);
    // What the trainer sold may have been removed since.
    if (item && (payment.item_id || open.has(item))) match(payment, item);
  }

  const withAmountOf = (payment: Payment) =>
    charges.filter((charge) => open.get(itemOf(charge)) === keptOf(payment));
  const early: Stored<Payment>[] = [];
  for (const payment of validPayments.filter(({ id, is_recurring }) => !items.has(id) && !is_recurring)) {
    const older = withAmountOf(payment).filter((charge) => isBefore(itemOf(charge), payment));
    if (!older.length) early.push(payment);
    const sold = older.filter((charge) => dayOf(charge) <= dayOf(payment));
    match(payment, likeliestItem(payment, sold));
  }
  // Payments made after the sale come first.
  for (const payment of early) {
    if (owedBefore({ charges, payments: validPayments }, payment) >= keptOf(payment)) continue;
    const sold = withAmountOf(payment).filter((charge) => dayOf(charge) === dayOf(payment));
    match(payment, likeliestItem(payment, sold));
  }
  return items;
}
