import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { balanceOf, ledgerOf } from '../finances/ledger.ts';
import type { Ledger, Payment } from '../finances/ledger.ts';
import { collectRecurring } from '../finances/collect.ts';
import type { PaymentRequest } from '../finances/collect.ts';
import { coversDay, suspensionsOf } from '../finances/suspensions.ts';
import { onAccountOf } from '../finances/account-of.ts';
import type { Instalment } from './periods.ts';
import { clientPackages, isInParts } from './records.ts';
import type { ClientPackage } from './records.ts';

// Cash payments aren't assigned to an item. So a due payment stays open until it is collected, but no more is
// collected than the client owes on that day.

/** A payment that is collected automatically. */
export interface Due {
  /** "yyyy-MM-dd" */
  readonly date: string;
  readonly amount: number;
  /** The recurring payment that it belongs to, which can be suspended separately. */
  readonly schedule_id?: string | null;
  /** Collected even if the client owes less, as for payments in advance. */
  readonly minimum?: number;
  /** The amount that will be charged on that day, if it is in the future. */
  readonly adds?: number;
  /** The item that it pays for. Its price limits the amount. */
  readonly item_id?: string;
}

/** The price of an item, less what was collected for it. */
export const openAmount = ({ charges, payments }: Ledger, id: string): number =>
  -balanceOf({
    charges: charges.filter(({ item_id }) => item_id === id),
    payments: payments.filter(({ item_id }) => item_id === id),
  });

/** The instalments still to come for a package, together no more than its open amount. */
export function openInstalments(
  ledger: Ledger,
  { id, instalments }: Stored<ClientPackage>,
): readonly Instalment[] {
  let left = openAmount(ledger, id);
  return instalments.map((instalment) => {
    const amount = Math.max(0, Math.min(instalment.amount, left));
    left = addMoney(left, -amount);
    return { ...instalment, amount };
  });
}

/** What a client owes today, without later instalments. Negative if the client is in credit. */
export function owedToday(context: Context, clientId: string, ledger = ledgerOf(context, clientId)): number {
  const isTheirs = onAccountOf(context, clientId);
  const later = clientPackages(context)
    .where((holding) => isInParts(holding) && isTheirs(holding))
    .flatMap((holding) => openInstalments(ledger, holding))
    .filter(({ date }) => date > dayOf(context.now));
  return addMoney(-balanceOf(ledger), ...later.map(({ amount }) => -amount));
}

/** Returns the amount to collect for each payment, null if a suspension holds it. Each one lowers what is owed for the next. */
export function amountsToCollect(
  context: Context,
  clientId: string,
  dues: readonly Due[],
): (number | null)[] {
  const suspensions = suspensionsOf(context, clientId);
  const ledger = ledgerOf(context, clientId);
  let owed = owedToday(context, clientId, ledger);
  const open = new Map<string, number>();
  return dues.map(({ date, amount, schedule_id = null, minimum = 0, adds = 0, item_id }) => {
    owed = addMoney(owed, adds);
    const left = item_id ? addMoney(open.get(item_id) ?? openAmount(ledger, item_id), adds) : amount;
    const isHeld = suspensions.some((suspension) => coversDay(suspension, schedule_id, date));
    const taken = isHeld ? 0 : Math.max(minimum, Math.min(amount, left, owed));
    owed = addMoney(owed, -taken);
    if (item_id) open.set(item_id, addMoney(left, -taken));
    return isHeld ? null : taken;
  });
}

/**
 * Collects a payment. `amount` is null during a suspension, and 0 if nothing is owed. `payment` is null if nothing was
 * received.
 */
export function collectDue(
  context: Context,
  due: Due,
  wanted: Omit<PaymentRequest, 'amount'>,
  by = collectRecurring,
): { readonly amount: number | null; readonly payment: Stored<Payment> | null } {
  const [amount = null] = amountsToCollect(context, wanted.client_id, [{ item_id: wanted.item_id, ...due }]);
  return { amount, payment: amount ? by(context, { ...wanted, amount }) : null };
}
