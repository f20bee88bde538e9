import type { PaidWith } from '../packages/credits.ts';
import type { Booking } from './event-record.ts';
import { FREE } from './settle.ts';
import type { Deal } from './settle.ts';

export const ATTENDANCE = ['attended', 'missed', 'cancelled', 'rescheduled'];

/** What a trainer decides about a client's place once the event is over. */
export interface Decision {
  readonly attendance: string;
  /** Who didn't come may be let off. */
  readonly isCharged: boolean;
  /** What is deducted from; nothing when money is charged. */
  readonly payer: PaidWith | null;
  readonly amount: number;
}

/** What a place costs in the end. What was paid when it was booked is never charged again. */
export function outcomeOf(decision: Decision, booked: Pick<Booking, 'booked_paid' | 'charged'>): Deal {
  if (booked.booked_paid) return { ...FREE, charged: booked.charged };
  if (!decision.isCharged && decision.attendance !== 'attended') return FREE;
  if (decision.payer) return { ...FREE, ...decision.payer };
  return { ...FREE, charged: decision.amount };
}

/**
 * What is proposed for a client, and holds when the trainer finishes without a word about this one: the credit that was
 * named, else one that is the only kind there is, else money.
 */
export function proposalFor(
  booking: Booking,
  offers: readonly PaidWith[],
  price: number,
  isCancelled: boolean,
): Decision {
  const { client_package_id, client_membership_id } = booking;
  const named =
    client_package_id || client_membership_id ? { client_package_id, client_membership_id } : null;
  const memberships = offers.filter((offer) => offer.client_membership_id);
  const packages = offers.filter((offer) => offer.client_package_id);
  const only = memberships.length && packages.length ? undefined : (memberships[0] ?? packages[0]);
  return {
    attendance: isCancelled ? 'cancelled' : booking.checkin || 'attended',
    isCharged: !isCancelled,
    payer: named ?? only ?? null,
    amount: price,
  };
}
