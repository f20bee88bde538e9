import { addMoney } from '../../src/app/core/records/money.ts';
import type { Stored } from '../core/store.ts';
import { hasFailed } from './ledger.ts';
import type { Charge, Ledger, Payment } from './ledger.ts';

/** Something that is taken by itself: a thing that was charged, or a payment in advance that was refused or held. */
export interface Claim {
  readonly id: string;
  readonly date: string;
  readonly amount: number;
  /** The number that it got when it came into the books: an `id` may be older, and a day still to come. */
  readonly entered?: string;
}

type Dated = Pick<Claim, 'id' | 'date' | 'entered'>;

/** What has come or is on its way. */
const paidBy = (payment: Payment) =>
  hasFailed(payment) ? 0 : addMoney(payment.amount, -payment.refunded_amount);

const inOrder = (one: Dated, other: Dated): number =>
  one.date.slice(0, 10).localeCompare(other.date.slice(0, 10)) || Number(one.id) - Number(other.id);

/** A payment may be entered days later, and so may what it was for. */
const isThereBy = (row: Dated, payment: Stored<Payment>): boolean =>
  Number(row.entered ?? Infinity) < Number(payment.id) || inOrder(row, payment) < 0;

/**
 * What is left of these claims. Money at the desk is tied to nothing: it is for what else was charged by then, and only what is
 * over pays what would be taken by itself, the last of it first.
 */
function leftOf({ charges, payments }: Ledger, claims: readonly Claim[]): ReadonlyMap<string, number> {
  const claimed = new Set(claims.map(({ id }) => id));
  const latestFirst = claims.toSorted((one, other) => inOrder(other, one));
  const tied = Map.groupBy(payments, ({ item_id = '' }) => item_id);
  let others = charges
    .filter(({ item_id = '' }) => !claimed.has(item_id))
    .map(({ id, item_id, date, amount }) => {
      const paid = item_id ? (tied.get(item_id) ?? []).map(paidBy) : [];
      // A discount stays one.
      const charged = Math.max(Math.min(0, amount), addMoney(amount, -addMoney(...paid)));
      return { id: item_id ?? id, date, entered: id, charged };
    });

  const left = new Map(claims.map(({ id, amount }) => [id, amount]));
  let owed = 0;
  for (const payment of tied.get('') ?? []) {
    const isThere = (row: Dated) => isThereBy(row, payment);
    owed = Math.max(0, addMoney(owed, ...others.filter(isThere).map(({ charged }) => charged)));
    others = others.filter((row) => !isThere(row));
    let over = Math.max(0, addMoney(paidBy(payment), -owed));
    owed = Math.max(0, addMoney(owed, -paidBy(payment)));
    // What is paid in advance is for what the client comes to.
    if (payment.is_recurring) continue;
    for (const { id } of latestFirst.filter(isThere)) {
      const amount = left.get(id) ?? 0;
      left.set(id, Math.max(0, addMoney(amount, -over)));
      over = Math.max(0, addMoney(over, -amount));
    }
  }
  return left;
}

/** What is still to pay of a thing that was charged. */
export function leftToPay(ledger: Ledger, id: string): number {
  const isIt = ({ item_id }: Charge | Payment) => item_id === id;
  const charge = ledger.charges.find(isIt);
  if (!charge) return 0;
  const paid = ledger.payments.filter(isIt).map(paidBy);
  const amount = addMoney(charge.amount, -addMoney(...paid));
  const claim = { id, date: charge.date, amount, entered: charge.id };
  return leftOf(ledger, [claim]).get(id) ?? 0;
}

/**
 * What is still to come of payments in advance that were refused, or `held` by a suspension. Just as much at the desk was paid in
 * place of one.
 */
export function missedIn(ledger: Ledger, held: readonly Claim[] = []): ReadonlyMap<string, number> {
  const refused = ledger.payments
    .filter((payment) => payment.is_recurring && !payment.item_id && hasFailed(payment))
    // What was paid before it was tried again isn't in its amount any more.
    .map(({ id, date, amount, paid_since }) => ({ id, date, amount, entered: paid_since ? undefined : id }));
  const instead = new Set<string>();
  const latestFirst = [...refused, ...held].sort((one, other) => inOrder(other, one));
  const open = latestFirst.filter((claim) => {
    const found = ledger.payments.find(
      (payment) =>
        !payment.item_id &&
        !payment.is_recurring &&
        !instead.has(payment.id) &&
        isThereBy(claim, payment) &&
        paidBy(payment) === claim.amount,
    );
    if (found) instead.add(found.id);
    return !found;
  });
  const payments = ledger.payments.filter(({ id }) => !instead.has(id));
  return leftOf({ ...ledger, payments }, open);
}
