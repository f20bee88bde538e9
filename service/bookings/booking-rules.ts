import { subDays, subHours } from 'date-fns';
import { isOff } from '../availability/working-hours.ts';
import { factsFor, PAYMENT_ONLY, termsOf } from '../booking-payments/payment-options.ts';
import type { Facts } from '../booking-payments/payment-options.ts';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf, whenOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { bookingPeriod, isBookable } from '../events/booking-times.ts';
import { isBooked, isWaiting, spotsLeft } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { isPaypalOnly, takesPaypal } from '../settings/provider-options.ts';

export const DISALLOWED = 'disallow_bookings';

/** Why clients can't book an event, whatever the payment method. */
export const CLOSED_TEXTS = {
  cancelled: 'This class has been cancelled.',
  disallowed: 'Booking is not allowed. Please contact your trainer',
  away: 'The trainer for this class is away that day',
  period: 'Class is unavailable for booking due to time restrictions',
} as const;

/** Null if clients can book the event now. */
export function closedReason(context: Context, event: Event): keyof typeof CLOSED_TEXTS | null {
  const { signup_class_pay_options, enable_class_booking } = clientArea(context);
  if (event.cancelled) return 'cancelled';
  if (event.is_class && (!enable_class_booking || signup_class_pay_options === DISALLOWED))
    return 'disallowed';
  if (event.is_class && isOff(context, event)) return 'away';
  const period = bookingPeriod(context, Boolean(event.is_class));
  return isBookable(dateOf(event.date), context.now, period) ? null : 'period';
}

/** The text for a reason. If the class is still too far ahead, it says when booking opens. */
export function closedText(context: Context, { date }: Event, reason: keyof typeof CLOSED_TEXTS): string {
  const [start, period] = [dateOf(date), bookingPeriod(context, true)];
  const { ahead, unit } = period;
  const opens = unit === '-1' ? subHours(start, ahead) : subDays(start, ahead * Number(unit));
  // Months differ in length, so their exact time isn't known. Without a limit, it is already too late.
  const isLater =
    reason === 'period' && unit !== '30' && opens > context.now && isBookable(start, opens, period);
  return isLater ? `Booking opens on ${whenOf({ date: timeOf(opens) })}.` : CLOSED_TEXTS[reason];
}

/** Whether a free spot can go to a waiting client, which requires that the client could also book it. */
export function canMoveUp(context: Context, clientId: string, event: Event): boolean {
  const { disable_waiting_list, hide_classes } = clientArea(context);
  const isInactive = context.clients.find(clientId)?.status === 'inactive';
  const isOpen = event.class_enable_booking && !disable_waiting_list && !hide_classes && !isInactive;
  return Boolean(isOpen) && !closedReason(context, event);
}

/** Whether the signed-in client can join the waiting list of a full class. */
export function canWait(context: Context, event: Stored<Event>): boolean {
  const area = clientArea(context);
  return (
    spotsLeft(event) === 0 &&
    !area.disable_waiting_list &&
    !isWaiting(event, context.self) &&
    !isBooked(event, context.self) &&
    !closedReason(context, event) &&
    (!area.disallow_clients_join_to_waiting_list_without_credits || hasRequiredCredits(context, event))
  );
}

/** True for classes that are free or only take money, as they don't require any. */
function hasRequiredCredits(context: Context, event: Stored<Event>): boolean {
  const facts = factsFor(context, context.self, event);
  return termsOf(facts).isFree || facts.restriction === PAYMENT_ONLY || facts.credits.length > 0;
}

/**
 * PayPal is for bookings that cost money and don't require a package or membership. If clients can pay later,
 * it is only offered if the business chose it for all bookings.
 */
export function offersPaypal(context: Context, facts: Facts): boolean {
  const { card, isOptional } = termsOf({ ...facts, hasGateway: true });
  return takesPaypal(context) && !facts.hasGateway && card && (isPaypalOnly(context) || !isOptional);
}
