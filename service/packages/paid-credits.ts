import { counted } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { balanceOf, ledgerOf } from '../finances/ledger.ts';
import { isPrepaid, paymentOf } from './membership-periods.ts';
import { owedFor } from './periods.ts';
import type { ClientMembership, ClientPackage } from './records.ts';

/**
 * Whether clients can book an event of this day with it: not with credits that nobody has paid, nor will by what is stored.
 * What the business has sold to be paid by hand counts from the start.
 */
export function isPaidFor(context: Context, held: ClientPackage | ClientMembership, day: string): boolean {
  const isEven = () => balanceOf(ledgerOf(context, held.client_id)) >= 0;
  if (!('membership_id' in held)) return !held.is_unsecured || isEven();
  const period = held.periods.find(({ from, to }) => from <= day && day < to);
  // Of a rollover only the next ones are known.
  if (!period) return !held.is_unsecured;
  if (isPrepaid(held, period) || !owedFor(period)) return true;
  const payment = paymentOf(context, period);
  if (payment === 'paid' || payment === 'pending') return true;
  const isUnpaid = payment === 'failed' || held.is_unsecured;
  return !isUnpaid || (period.has_begun === 1 && isEven());
}

/** To be called before clients remove what pays for a membership: what they have booked with it would stay unpaid. */
export function demandNoBookings(context: Context, memberships: readonly ClientMembership[]): void {
  const now = timeOf(context.now);
  const open = memberships.flatMap((held) =>
    held.uses.filter(
      ({ date }) => date > now && !isPaidFor(context, { ...held, is_unsecured: 1 }, date.slice(0, 10)),
    ),
  );
  if (open.length)
    throw refuse(
      `This is still to pay for ${counted(open.length, 'booking')} of yours. Please cancel ${open.length > 1 ? 'them' : 'it'} first, or store another way to pay in its place.`,
    );
}
