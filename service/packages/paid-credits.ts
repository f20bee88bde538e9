import { counted } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { hasFailed, isPending, ledgerOf, payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { payTypeFor } from '../finances/stored-ways.ts';
import { owedToday } from './falling-due.ts';
import { isPrepaid, paymentOf } from './membership-periods.ts';
import { owedFor } from './periods.ts';
import type { ClientPackage, Holding } from './records.ts';

/** Something was taken for this, and nothing of it has come, or the last payment hasn't. A refund is no debt. */
function isOutstanding(context: Context, { id }: Holding): boolean {
  const taken = payments(context).where(({ item_id }) => item_id === id);
  const last = taken.at(-1);
  const isOut = (payment: Payment) => isPending(payment) || hasFailed(payment);
  return last !== undefined && (hasFailed(last) || taken.every(isOut));
}

function isPackageOpen(context: Context, held: Stored<ClientPackage>): boolean {
  const { client_id, instalments, is_unsecured, was_collected } = held;
  const isSecured = payTypeFor(context, client_id) !== null && !was_collected && instalments.length > 0;
  const isLate = instalments.some(({ has_failed }) => has_failed);
  return isOutstanding(context, held) || (isSecured ? isLate : Boolean(is_unsecured));
}

/**
 * Whether clients can book an event of this day with it: not with credits that nobody has paid, nor will by what is stored.
 * What the business has sold to be paid by hand counts from the start.
 */
export function isPaidFor(context: Context, held: Holding, day: string): boolean {
  const isEven = ({ id }: { readonly id: string }) => {
    const { charges, payments } = ledgerOf(context, held.client_id);
    // What is on its way pays only for other things that it was taken for.
    const others = new Set(charges.map(({ item_id }) => item_id ?? id));
    others.delete(id);
    const come = payments.filter((payment) => !isPending(payment) || others.has(payment.item_id ?? id));
    return owedToday(context, held.client_id, { charges, payments: come }) <= 0;
  };
  if (!('membership_id' in held)) return !isPackageOpen(context, held) || isEven(held);
  const period = held.periods.find(({ from, to }) => from <= day && day < to);
  // Of a rollover only the next ones are known.
  if (!period) return !held.is_unsecured;
  if (isPrepaid(held, period)) return !isOutstanding(context, held) || isEven(held);
  if (!owedFor(period)) return true;
  const payment = paymentOf(context, period);
  const isKnown = () => held.periods.some((other) => paymentOf(context, other) === 'paid');
  if (payment === 'paid' || (payment === 'pending' && isKnown())) return true;
  return !(payment ?? held.is_unsecured) || (period.has_begun === 1 && isEven(period));
}

/** To be called before clients remove what pays for these: what they have booked with it would stay unpaid. */
export function demandNoBookings(context: Context, holdings: readonly Holding[]): void {
  const now = timeOf(context.now);
  const open = holdings.flatMap((held) =>
    held.uses.filter(
      ({ date }) => date > now && !isPaidFor(context, { ...held, is_unsecured: 1 }, date.slice(0, 10)),
    ),
  );
  if (open.length)
    throw refuse(
      `This is still to pay for ${counted(open.length, 'booking')} of yours. Please cancel ${open.length > 1 ? 'them' : 'it'} first, or store another way to pay in its place.`,
    );
}
