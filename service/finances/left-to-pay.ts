import { addMoney } from '../../src/app/core/records/money.ts';
import type { Stored } from '../core/store.ts';
import { hasFailed } from './ledger.ts';
import type { Charge, Ledger, Payment } from './ledger.ts';

/** Something that is taken by itself: a thing that was charged, or a payment in advance that was refused or held. */
export interface Claim {
  readonly id: string;
  readonly date: string;
  readonly amount: number;
}

/** What has come or is on its way. */
const paidBy = (payment: Payment) =>
  hasFailed(payment) ? 0 : addMoney(payment.amount, -payment.refunded_amount);

type Dated = Pick<Claim, 'id' | 'date'>;

/** Day by day: numbers alone don't tell, as a period has its own long before it begins. */
const inOrder = (one: Dated, other: Dated): number =>
  one.date.slice(0, 10).localeCompare(other.date.slice(0, 10)) || Number(one.id) - Number(other.id);

/**
 * What is left of these claims. Money at the desk is tied to nothing: it is for what else was charged by then, and only what is
 * over pays what would be taken by itself, the last of it first.
 */
function leftOf({ charges, payments }: Ledger, claims: readonly Claim[]): ReadonlyMap<string, number> {
  const claimed = new Set(claims.map(({ id }) => id));
  const tied = Map.groupBy(payments, ({ item_id = '' }) => item_id);
  const others = charges
    .filter(({ item_id = '' }) => !claimed.has(item_id))
    .map(({ id, item_id, date, amount }) => {
      const paid = item_id ? (tied.get(item_id) ?? []).map(paidBy) : [];
      // A discount stays one.
      const charged = Math.max(Math.min(0, amount), addMoney(amount, -addMoney(...paid)));
      // What is charged anew, as a package that was brought back, was there before.
      return { id: item_id ?? id, date, charged };
    });
  const steps = [
    ...others,
    ...claims.map((claim) => ({ id: claim.id, date: claim.date, claim })),
    ...(tied.get('') ?? []).map((payment) => ({ id: payment.id, date: payment.date, payment })),
  ].sort(inOrder);

  const left = new Map<string, number>();
  let owed = 0;
  for (const step of steps)
    if ('charged' in step) owed = Math.max(0, addMoney(owed, step.charged));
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
  const charge = ledger.charges.find(isIt);
  if (!charge) return 0;
  const paid = ledger.payments.filter(isIt).map(paidBy);
  const claim = { id, date: charge.date, amount: addMoney(charge.amount, -addMoney(...paid)) };
  return leftOf(ledger, [claim]).get(id) ?? 0;
}

/** It may be entered later, with the day on which it was paid. */
const isSince = (claim: Claim | Stored<Payment>, payment: Stored<Payment>): boolean =>
  inOrder(claim, payment) < 0 ||
  ('type' in claim && !claim.paid_since && Number(claim.id) < Number(payment.id));

/**
 * What is still to come of payments in advance that were refused, or `held` by a suspension. Just as much at the desk was paid in
 * place of one.
 */
export function missedIn(ledger: Ledger, held: readonly Claim[] = []): ReadonlyMap<string, number> {
  const refused = ledger.payments.filter(
    (payment) => payment.is_recurring && !payment.item_id && hasFailed(payment),
  );
  const instead = new Set<string>();
  const latestFirst = [...refused, ...held].sort((one, other) => inOrder(other, one));
  const open = latestFirst.filter((claim) => {
    const found = ledger.payments.find(
      (payment) =>
        !payment.item_id &&
        !payment.is_recurring &&
        !instead.has(payment.id) &&
        isSince(claim, payment) &&
        paidBy(payment) === claim.amount,
    );
    if (found) instead.add(found.id);
    return !found;
  });
  const payments = ledger.payments.filter(({ id }) => !instead.has(id));
  return leftOf({ ...ledger, payments }, open);
}
