import { markup } from '../../src/app/core/records/markup.ts';
import { paidAhead, suspend } from '../booking-payments/cancel-event.ts';
import { choicesFor } from '../booking-payments/default-credits.ts';
import { paidAs, settle, settleAgain } from '../booking-payments/settle.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { Refusal, refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { titleOf, events } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { namesFor } from '../events/event-rights.ts';
import { accounts } from '../finances/account-of.ts';
import { amountIn, categoryIn, dateTimeIn } from '../finances/fields.ts';
import { charges, newPayment, payments, paymentsForItem } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { isRecordedByHand } from '../finances/payment-types.ts';
import { paymentTypeIn, requireSeenPayments } from '../finances/payments.ts';
import { sendReceipt } from '../finances/receipt.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import type { PaidWith } from '../packages/pay-with-credits.ts';
import { refundItem } from '../packages/refund-item.ts';
import { outcomeFor, defaultDecision } from './decision.ts';
import type { SpotOutcome } from './decision.ts';

/** Reconciles a spot. The previous settlement is kept so that this can be undone. */
export function reconcileSpot(
  context: Context,
  event: Stored<Event>,
  booking: Booking,
  outcome: SpotOutcome,
): Booking {
  if (booking.is_reconciled) throw refuse('This client has already been reconciled.');
  const { client_package_id, client_membership_id, charged, charge_id } = booking;
  const booked_paid = paidAs(context, booking);
  const settled = settle(context, event, booking, outcome);
  return {
    ...settled,
    booked_paid,
    before: { client_package_id, client_membership_id, charged, charge_id },
    attendance: outcome.attendance,
    is_reconciled: 1,
  };
}

/** The payment made while reconciling the client, unless it was refunded. */
export const paymentAdded = (context: Context, booking: Booking): Stored<Payment> | undefined =>
  booking.booked_paid ? undefined : paymentsForItem(context, booking)[0];

/** Whether the spot can't be reopened: without its client or payer, it couldn't be reconciled again. */
export function isSettlementFinal(context: Context, booking: Booking): boolean {
  const { client_id, charge_id, is_payer_gone } = booking;
  const payer = accounts(context)(charges(context).find(charge_id) ?? { client_id });
  return is_payer_gone === 1 || [client_id, payer].some((id) => !context.clients.find(id));
}

/** Undoes the charge, deduction and payment from reconciling. */
export function unreconcileSpot(context: Context, event: Stored<Event>, booking: Booking): Booking {
  if (!booking.is_reconciled || isSettlementFinal(context, booking)) return booking;
  const { before, suspended_cost } = booking;
  const isAdded = paymentAdded(context, booking) !== undefined;
  if (isAdded && !context.allowed(TAKES_MONEY))
    throw refuse('This would undo a payment. Please ask somebody who is allowed to take payments.');
  const cost = {
    client_package_id: before?.client_package_id ?? null,
    client_membership_id: before?.client_membership_id ?? null,
    // If the client was reconciled while the event was cancelled, `before` has no charge.
    charged: paidAhead(context, event, { ...booking, suspended_cost: before?.charged || suspended_cost }),
  };
  const restore = event.cancelled ? suspend : settleAgain;
  const reopen = () => {
    const restored = restore(context, event, booking, cost);
    return { ...restored, before: null, attendance: '', is_reconciled: 0 } as const;
  };
  return isAdded ? refundItem(context, booking, reopen) : reopen();
}

/** Records the payment made while reconciling the client. */
export function payNow(
  context: Context,
  event: Event,
  { id: item_id, client_id }: Booking,
  request: Fields,
): void {
  if (!context.allowed(TAKES_MONEY)) throw refuse(NOT_ALLOWED);
  requireSeenPayments(request, context, client_id);
  const taken = paymentTypeIn(request['type'], client_id, context);
  const payment = payments(context).add(
    newPayment({
      client_id,
      amount: amountIn(request['payment_amount'], 'Please enter payment amount!'),
      category_id: categoryIn(request['category_id'], context),
      email_receipt: flag(request['email_receipt']),
      notes: titleOf(context, event),
      item_id,
      date: isRecordedByHand(taken.type) ? dateTimeIn(request['payment_date_f']) : timeOf(context.now),
      added_on: timeOf(context.now),
      added_by: context.trainerId,
      ...taken,
    }),
  );
  if (payment.email_receipt) sendReceipt(context, payment);
}

/**
 * Reconciles all remaining clients with the default decision. Calling it again changes nothing. `creditOf` returns the
 * credit that the trainer chose for a client with both a package and a membership.
 */
export function finishEvent(
  context: Context,
  event: Stored<Event>,
  creditOf: (booking: Booking) => PaidWith | null,
): Stored<Event> {
  // Find these first: reconciling one family member may use up the credits of the others.
  const withChoice = event.bookings.filter((booking) => choicesFor(context, event, booking).length > 0);
  const bookings = [...event.bookings];
  for (const [index, booking] of bookings.entries()) {
    if (booking.is_reconciled) continue;
    const defaults = defaultDecision(context, event, booking);
    const decision = withChoice.includes(booking) ? { ...defaults, credit: creditOf(booking) } : defaults;
    try {
      bookings[index] = reconcileSpot(context, event, booking, outcomeFor(context, decision, booking));
    } catch (error) {
      const client = context.clients.find(booking.client_id);
      if (!client || !(error instanceof Refusal)) throw error;
      throw refuse(markup`${namesFor(context, event)(client)}: ` + error.message);
    }
  }
  return events(context).change(event.id, { bookings, reconcile_status: '2' });
}
