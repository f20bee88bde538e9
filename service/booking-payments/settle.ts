import { templateLabel } from '../catalogue/templates.ts';
import type { Context } from '../core/context.ts';
import { Refusal } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { titleOf } from '../events/event-record.ts';
import type { Booking, Event, Settlement } from '../events/event-record.ts';
import { charges, amountOwed, paymentsForItem } from '../finances/ledger.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { endRetries } from '../finances/collect.ts';
import { giveBackCredit, takeCredit } from '../packages/pay-with-credits.ts';
import type { PaidWith } from '../packages/pay-with-credits.ts';
import { refundItem } from '../packages/refund-item.ts';

/** What a booking costs: a credit, or an amount of money. */
export type BookingCost = PaidWith & Pick<Settlement, 'charged'>;

export const FREE: BookingCost = { client_package_id: null, client_membership_id: null, charged: 0 };

/** The payment category for income from an event. */
export const categoryOf = (context: Context, event: Event) =>
  templateLabel(context, event.is_class ? event.class_type_id : event.session_type_id)?.payment_category_id ??
  '';

/**
 * Sets what a booking costs, in credits and in the ledger. A credit used before is given back, unless the
 * same one still pays.
 */
export function settle<T extends Booking>(
  context: Context,
  event: Stored<Event>,
  booking: T,
  cost: BookingCost,
  isRestored = false,
): T {
  const { client_package_id, client_membership_id, charged } = cost;
  // In this order, nothing has changed if the credit is refused.
  takeCredit(context, booking.client_id, { ...booking, ...cost }, event, isRestored);
  if (!isSameCredit(booking, cost)) giveBackCredit(context, booking, event);
  if (!charged && booking.charged) endRetries(context, booking);
  const charge_id = charge(context, event, booking, charged);
  return { ...booking, client_package_id, client_membership_id, charged, charge_id };
}

/**
 * Restores the earlier price of a booking. If its credit is gone, the price is settled when the event is
 * reconciled.
 */
export function settleAgain<T extends Booking>(
  context: Context,
  event: Stored<Event>,
  booking: T,
  cost: BookingCost,
): T {
  try {
    return settle(context, event, booking, cost, true);
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    return settle(context, event, booking, { ...FREE, charged: cost.charged });
  }
}

export const isSameCredit = (one: PaidWith, other: PaidWith) =>
  one.client_package_id === other.client_package_id &&
  one.client_membership_id === other.client_membership_id;

function charge(context: Context, event: Event, booking: Booking, amount: number): string | null {
  const before = charges(context).find(booking.charge_id);
  // The charge may have been corrected or removed.
  if (booking.charge_id && amount === booking.charged) return booking.charge_id;
  if (before && amount) {
    charges(context).change(before.id, { amount });
    return before.id;
  }
  if (before) charges(context).remove(before.id);
  if (!amount) return null;
  const added = charges(context).add({
    client_id: booking.client_id,
    date: event.date,
    amount,
    description: titleOf(context, event),
    category_id: categoryOf(context, event),
    item_id: booking.id,
  });
  return added.id;
}

/** The cost of a booking, including corrections to its charge. */
export const costFor = (context: Context, { charged, charge_id }: Settlement): number =>
  charged && amountOwed(context, charge_id, charged);

/** How a booking was paid online, or "" if that was refunded or never arrived. */
export const paidAs = (context: Context, booking: Booking): Booking['booked_paid'] =>
  booking.booked_paid === 'online' && !paymentsForItem(context, booking).length ? '' : booking.booked_paid;

/** Clients always get refunds. Staff can only send money back if they are allowed to refund. */
const mayRefund = (context: Context): boolean => context.isClient || context.allowed(TAKES_MONEY);

/** Refunds everything that a booking has cost. Money that isn't refunded stays in the client's balance. */
export function refund<T extends Booking>(context: Context, event: Stored<Event>, booking: T): T {
  const free = () => {
    const settled = settle(context, event, booking, FREE);
    return { ...settled, booked_paid: '' as const };
  };
  // Don't search the payments for each of the hundreds of bookings in a series.
  const isPaid = booking.charge_id !== null || booking.booked_paid;
  return isPaid && mayRefund(context) ? refundItem(context, booking, free) : free();
}
