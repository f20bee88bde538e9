/*
 * Works out what to record when a spot is reconciled. A decision comes either from the defaults
 * for the event and booking or from the submitted form through `decisionIn`. `outcomeFor` then
 * combines it with how the booking has already been paid and carries the attendance along, which
 * gives the `SpotOutcome` that `reconcileSpot` settles.
 */
import { ATTENDANCE, ATTENDED, outcomeOf } from '../../src/app/reconciling/settlement.ts';
import type { Decision, Outcome } from '../../src/app/reconciling/settlement.ts';
import { chargeFor } from '../booking-payments/billed-bookings.ts';
import { defaultCreditFor } from '../booking-payments/default-credits.ts';
import { paidAs } from '../booking-payments/settle.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag, idOf, parsePrice, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { openPriceOf } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { hidesPrices } from '../events/event-rights.ts';
import { ENDED, holdingOf, paidWith } from '../packages/pay-with-credits.ts';
import type { PaidWith } from '../packages/pay-with-credits.ts';

/** Returns the default decision about a client, which the app also suggests. */
export const defaultDecision = (context: Context, event: Stored<Event>, booking: Booking) => ({
  attendance: event.cancelled ? 'cancelled' : booking.checkin || ATTENDED,
  isCharged: !event.cancelled,
  credit: defaultCreditFor(context, event, booking),
  amount: chargeFor(context, event, booking),
});

/** The attendance and cost to record for a spot. */
export interface SpotOutcome extends Outcome {
  readonly attendance: string;
}

/** Applies a decision, taking into account what has already been paid. */
export const outcomeFor = (context: Context, decision: Decision, booking: Booking): SpotOutcome => ({
  ...outcomeOf(decision, { ...booking, booked_paid: paidAs(context, booking) }),
  attendance: decision.attendance,
});

/** Reads the package or membership from a request. Null if money is charged. */
export function creditIn(request: Fields, context: Context): PaidWith | null {
  const client_package_id = idOf(request['client_package_id']);
  // A request that names both is read as paying with the package; the membership is ignored.
  const client_membership_id = client_package_id ? null : idOf(request['membership_owing_id']);
  if (!client_package_id && !client_membership_id) return null;
  const holding = holdingOf(context, { client_package_id, client_membership_id });
  // Refused rather than returned as null, because null would mean that the client is charged money
  // instead of a credit.
  if (!holding || ('deleted' in holding && holding.deleted)) throw refuse(ENDED);
  return paidWith(holding);
}

export function decisionIn(request: Fields, context: Context, event: Event, booking: Booking): Decision {
  const attendance = text(request['reconcile_attendance']);
  if (!ATTENDANCE.includes(attendance)) throw refuse('Please choose whether the client attended.');
  // Somebody who can't see prices can't set one either, so their `amount` is ignored in favour of
  // `openPriceOf`. The form shows them a charge of 0, and taking that figure back would record the
  // spot as costing nothing.
  return {
    attendance,
    isCharged: !flag(request['nocharge']),
    credit: creditIn(request, context),
    amount: hidesPrices(context) ? openPriceOf(event, booking) : parsePrice(request['amount']),
    isPaying: flag(request['new-payment']) === 1,
  };
}
