import { addMoney } from '../../src/app/core/records/money.ts';
import type { Stored } from '../core/store.ts';
import { hasFailed } from './ledger.ts';
import type { Charge, Ledger, Payment } from './ledger.ts';

/** Something that is taken by itself: a thing that was charged, or a refused payment in advance. */
interface Claim {
  readonly id: string;
  readonly amount: number;
}

/** What has come or is on its way. */
const paidBy = (payment: Payment) =>
  hasFailed(payment) ? 0 : addMoney(payment.amount, -payment.refunded_amount);

/** What is charged anew, as a package that was brought back, was there before. */
const placeOf = ({ id, item_id }: Pick<Stored<Charge>, 'id' | 'item_id'>) => Number(item_id ?? id);

/**
 * What is left of these claims. Money at the desk is tied to nothing: it is for what else was charged by then, and only what is
 * over pays what would be taken by itself, the last of it first.
 */
function leftOf({ charges, payments }: Ledger, claims: readonly Claim[]): ReadonlyMap<string, number> {
  const claimed = new Set(claims.map(({ id }) => id));
  const tied = Map.groupBy(payments, ({ item_id = '' }) => item_id);
  const others = charges
    .filter(({ item_id = '' }) => !claimed.has(item_id))
    .map((charge) => {
      const paid = charge.item_id ? (tied.get(charge.item_id) ?? []).map(paidBy) : [];
      return { at: placeOf(charge), charged: Math.max(0, addMoney(charge.amount, -addMoney(...paid))) };
    });
  const steps = [
    ...others,
    ...claims.map((claim) => ({ at: Number(claim.id), claim })),
    ...(tied.get('') ?? []).map((payment) => ({ at: Number(payment.id), payment })),
  ].sort((one, other) => one.at - other.at);

  const left = new Map<string, number>();
  let owed = 0;
  for (const step of steps)
    if ('charged' in step) owed = addMoney(owed, step.charged);
    else if ('claim' in step) left.set(step.claim.id, step.claim.amount);
    else {
      let over = Math.max(0, addMoney(paidBy(step.payment), -owed));
      owed = Math.max(0, addMoney(owed, -paidBy(step.payment)));
      // What is paid in advance is for what the client comes to.
      if (!step.payment.is_recurring)
        for (const [id, amount] of [...left].reverse()) {
          left.set(id, Math.max(0, addMoney(amount, -over)));
          over = Math.max(0, addMoney(over, -amount));
        }
    }
  return left;
}

/** What is still to pay of a thing that was charged. */
export function leftToPay(ledger: Ledger, id: string): number {
  const isIt = ({ item_id }: Charge | Payment) => item_id === id;
  const paid = ledger.payments.filter(isIt).map(paidBy);
  const amount = addMoney(...ledger.charges.filter(isIt).map((charge) => charge.amount), -addMoney(...paid));
  return leftOf(ledger, [{ id, amount }]).get(id) ?? 0;
}

/** What is still to come of refused payments in advance. Just as much at the desk was paid in place of one. */
export function missedIn(ledger: Ledger): ReadonlyMap<string, number> {
  const missed = ledger.payments.filter(
    (payment) => payment.is_recurring && !payment.item_id && hasFailed(payment),
  );
  const instead = new Set<string>();
  const open = missed.toReversed().filter(({ id: refused, amount }) => {
    const found = ledger.payments.find(
      ({ id, item_id, is_recurring, ...payment }) =>
        !item_id &&
        !is_recurring &&
        !instead.has(id) &&
        Number(id) > Number(refused) &&
        paidBy(payment) === amount,
    );
    if (found) instead.add(found.id);
    return !found;
  });
  const payments = ledger.payments.filter(({ id }) => !instead.has(id));
  return leftOf({ ...ledger, payments }, open.toReversed());
}
