import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { leftToPay } from './left-to-pay.ts';
import { balanceOf, ledgerOf } from './ledger.ts';
import type { Ledger, Payment } from './ledger.ts';
import { collectAgain } from './stored-ways.ts';
import type { Wanted } from './stored-ways.ts';
import { holdsOn, suspensionsOf } from './suspensions.ts';

/** A payment that is taken by itself from what a client has stored. */
export interface Due {
  /** "yyyy-MM-dd" */
  readonly date: string;
  readonly amount: number;
  /** By whose suspension it is held, besides those of all payments. */
  readonly schedule_id?: string | null;
  /** It is charged at that very moment, or paid in advance: the client's credit is left for what they book. */
  readonly isWhole?: boolean;
  /** What that day adds to what is owed, while it is still to come. */
  readonly adds?: number;
  /** For what it is taken: no more than is left to pay of that. */
  readonly item_id?: string;
  /** Money at the desk may have been for it. A membership goes on: of its periods all is taken that is owed at all. */
  readonly withDesk?: boolean;
}

/** What is taken of payments that fall due, in their order: null in a suspension, else no more than is owed by then. */
export function takenOf(context: Context, clientId: string, dues: readonly Due[]): (number | null)[] {
  const held = suspensionsOf(context, clientId);
  const ledger = ledgerOf(context, clientId);
  let owed = -balanceOf(ledger);
  const lefts = new Map<string, number>();
  return dues.map(({ date, amount, schedule_id = null, isWhole, adds = 0, item_id, withDesk }) => {
    const isHeld = held.some((suspension) => holdsOn(suspension, schedule_id, date));
    const leftOf = withDesk ? leftToPay : untaken;
    const left = item_id ? addMoney(lefts.get(item_id) ?? leftOf(ledger, item_id), adds) : amount;
    const taken = isWhole ? amount : Math.max(0, Math.min(amount, left, owed));
    owed = addMoney(owed, adds, isHeld ? 0 : -taken);
    if (item_id) lefts.set(item_id, addMoney(left, isHeld ? 0 : -taken));
    return isHeld ? null : taken;
  });
}

/** What is still to pay of a thing by what was taken for it. */
const untaken = ({ charges, payments }: Ledger, id: string) =>
  -balanceOf({
    charges: charges.filter(({ item_id }) => item_id === id),
    payments: payments.filter(({ item_id }) => item_id === id),
  });

/** Takes a payment that falls due: `amount` is what of it was to be taken, without a `payment` nothing came. */
export function take(
  context: Context,
  due: Due,
  wanted: Omit<Wanted, 'amount'>,
  by = collectAgain,
): { readonly amount: number | null; readonly payment: Stored<Payment> | null } {
  const [amount = null] = takenOf(context, wanted.client_id, [{ item_id: wanted.item_id, ...due }]);
  return { amount, payment: amount ? by(context, { ...wanted, amount }) : null };
}
