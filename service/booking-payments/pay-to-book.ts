import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { cancelSeconds } from '../events/booking-times.ts';
import { titleOf, priceOf } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { collect, collectWithoutReceipt } from '../finances/collect.ts';
import { typeToCollect, collectionRefusal } from '../finances/stored-payment-methods.ts';
import { defaultCredit, holdingOf, leftFor } from '../packages/pay-with-credits.ts';
import type { Credit } from '../packages/pay-with-credits.ts';
import { isAccepted } from '../packages/renewal.ts';
import { factsFor, termsOf } from './payment-options.ts';
import { categoryOf, FREE, isSameCredit, settle } from './settle.ts';

/** How a client pays for a booking, as sent in the request. An empty mode means later, or not at all. */
export interface BookingPayment {
  readonly mode: string;
  readonly client_package_id: string | null;
  readonly client_membership_id: string | null;
  /** The money has already arrived. If the booking is cancelled, it becomes the client's credit. */
  readonly isPaid?: true;
  /** The credit that pays, if the service chose it by default. */
  readonly credit?: Credit;
  /** Whether the caller sends one receipt for this and other bookings. */
  readonly hasSharedReceipt?: true;
}

export const LATER: BookingPayment = { mode: '', client_package_id: null, client_membership_id: null };

/** Only the service can set this: a request can't. */
export const PAID: BookingPayment = { ...LATER, isPaid: true };

export function bookingPaymentIn(request: Fields): BookingPayment {
  const mode = text(request['mode']);
  return {
    mode,
    // A request may name both: the mode decides which one pays.
    client_package_id: mode === 'deduct_package' ? idOf(request['client_package_id']) : null,
    client_membership_id: mode === 'deduct_membership' ? idOf(request['membership_owing_id']) : null,
  };
}

export const takesMoney = ({ mode, isPaid }: BookingPayment): boolean =>
  isPaid ?? ['pay_with_card', 'pay_with_incredit'].includes(mode);

/** Why this credit can't pay. A relative may have used the last one while the client was booking. */
function refusalOf(context: Context, event: Stored<Event>, way: BookingPayment): string {
  const holding = holdingOf(context, way);
  return holding && !leftFor(context, holding, event)
    ? 'The last credit has just been used.'
    : "This package or membership can't be used here.";
}

/** Books with the chosen payment method, if the event and the business allow it. */
export function payToBook(
  context: Context,
  event: Stored<Event>,
  booking: Booking,
  way: BookingPayment,
): Booking {
  const booked = {
    ...booking,
    // The client may have been booked before, on other terms.
    booked_on: timeOf(context.now),
    is_booked: 1,
    agreed_cancellation: cancelSeconds(context, event),
  } as const;
  const price = { ...FREE, charged: priceOf(event) };
  if (way.isPaid) {
    const settled = settle(context, event, booked, price);
    return { ...settled, booked_paid: 'in_credit' };
  }
  const terms = termsOf(factsFor(context, booking.client_id, event));
  switch (way.mode) {
    case 'deduct_package':
    case 'deduct_membership':
      if (!terms.credits.some((credit) => isSameCredit(credit, way)))
        throw refuse(refusalOf(context, event, way));
      return settle(context, event, booked, { ...way, charged: 0 });
    case 'pay_with_card': {
      if (!terms.card) throw refuse("This booking can't be paid by card.");
      const take = way.hasSharedReceipt ? collectWithoutReceipt : collect;
      const isPaid = take(context, {
        client_id: booking.client_id,
        amount: price.charged,
        category_id: categoryOf(context, event),
        notes: titleOf(context, event),
        item_id: booking.id,
        // Even if the business has made room for a client on the waiting list.
        by_client: true,
      });
      if (!isPaid) throw collectionRefusal(context, booking.client_id);
      const settled = settle(context, event, booked, price);
      return { ...settled, booked_paid: 'online' };
    }
    case 'pay_with_incredit': {
      if (!terms.inCredit) throw refuse("Your balance doesn't cover this booking.");
      const settled = settle(context, event, booked, price);
      return { ...settled, booked_paid: 'in_credit' };
    }
    default:
      // Staff can let any client pay later.
      if (context.isClient && !terms.isOptional) throw refuse('Select a payment option');
      return booked;
  }
}

/**
 * How a client on the waiting list pays for a free spot: with a credit, else later if that is allowed, else at once. Null if
 * none of these is possible on the terms that the client agreed to. Set `isAsking` for texts that ask the client to agree to
 * new terms.
 */
export function bookingPaymentFor(
  context: Context,
  clientId: string,
  event: Stored<Event>,
  isAsking = false,
): BookingPayment | null {
  const facts = factsFor(context, clientId, event);
  const terms = termsOf(facts);
  const agreed = isAsking ? undefined : event.waiting_terms?.[clientId];
  const credit = defaultCredit(terms.credits, (renewal) => isAsking || isAccepted(renewal, agreed?.renewal));
  if (credit) {
    const { client_package_id, client_membership_id } = credit;
    const mode = client_package_id ? 'deduct_package' : 'deduct_membership';
    return { mode, client_package_id, client_membership_id, credit };
  }
  // Even later, clients never pay more than they agreed to, nor money instead of a credit.
  if (facts.cost > (agreed?.price ?? Infinity)) return null;
  if (terms.isOptional) return LATER;
  if (terms.inCredit) return { ...LATER, mode: 'pay_with_incredit' };
  return terms.card && typeToCollect(context, clientId) ? { ...LATER, mode: 'pay_with_card' } : null;
}
