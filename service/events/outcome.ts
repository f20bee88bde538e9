import { ATTENDED, proposedPayer } from '../../src/app/reconciling/settlement.ts';
import type { Decision } from '../../src/app/reconciling/settlement.ts';
import type { PaidWith } from '../packages/credits.ts';
import type { Booking } from './event-record.ts';

/** What holds when the trainer finishes without a word about this client: the same that the app proposes. */
export const proposalFor = (
  booking: Booking,
  offers: readonly PaidWith[],
  price: number,
  isCancelled: boolean,
): Decision => ({
  attendance: isCancelled ? 'cancelled' : booking.checkin || ATTENDED,
  isCharged: !isCancelled,
  payer: proposedPayer(booking, offers),
  amount: price,
});
