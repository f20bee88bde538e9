import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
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
  /** What is charged at that very moment; 0 for what is paid in advance. Nothing for what was charged before. */
  readonly charged?: number;
  /** For what it is taken: no more than is left to pay of that. */
  readonly charge_id?: string | null;
}

/**
 * What is taken of payments that fall due, in their order: null in a suspension, else no more than is owed by then. What is
 * charged at that moment, or paid in advance, is taken whole: the client's credit is left for what they book.
 */
export function takenOf(context: Context, clientId: string, dues: readonly Due[]): (number | null)[] {
  const held = suspensionsOf(context, clientId);
  const ledger = ledgerOf(context, clientId);
  let owed = -balanceOf(ledger);
  return dues.map(({ date, amount, schedule_id = null, charged, charge_id }) => {
    const isHeld = held.some((suspension) => holdsOn(suspension, schedule_id, date));
    const left = charge_id ? -balanceOf(partOf(ledger, charge_id)) : amount;
    const taken = charged === undefined ? Math.max(0, Math.min(amount, left, owed)) : amount;
    owed = addMoney(owed, charged ?? 0, isHeld ? 0 : -taken);
    return isHeld ? null : taken;
  });
}

/** One charge, with what was taken for it. */
const partOf = ({ charges, payments }: Ledger, chargeId: string): Ledger => ({
  charges: charges.filter(({ id }) => id === chargeId),
  payments: payments.filter(({ charge_id }) => charge_id === chargeId),
});

/** Takes a payment that falls due: `amount` is what of it was to be taken, without a `payment` nothing came. */
export function take(
  context: Context,
  due: Due,
  wanted: Omit<Wanted, 'amount'>,
  by = collectAgain,
): { readonly amount: number | null; readonly payment: Stored<Payment> | null } {
  const { charge_id } = wanted;
  const [amount = null] = takenOf(context, wanted.client_id, [{ charge_id, ...due }]);
  return { amount, payment: amount ? by(context, { ...wanted, amount }) : null };
}
