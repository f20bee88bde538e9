import { ClientSettingsConstants as Rule } from '../../src/app/core/constants/client-settings.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { counted } from '../../src/app/core/records/texts.ts';
import { EventConstants } from '../../src/app/events/event.constants.ts';
import { isInstantPayment } from '../../src/app/finances/is-instant-payment.ts';
import { bookingPaymentFor } from '../booking-payments/pay-to-book.ts';
import { factsFor, PAYMENT_ONLY, termsOf } from '../booking-payments/payment-options.ts';
import type { Facts } from '../booking-payments/payment-options.ts';
import { memberships, membershipsForSale, packages, packagesForSale } from '../catalogue/package-records.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { pick } from '../core/values.ts';
import { defaultPriceOf, isBooked, isWaiting, spotsIn, spotsLeft, priceOf } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { isRecordedByHand, acceptedTypes } from '../finances/payment-types.ts';
import { defaultPaymentMethod, endingOf, storedPaymentType } from '../finances/stored-payment-methods.ts';
import type { Credit } from '../packages/pay-with-credits.ts';
import { leftText } from '../packages/records.ts';
import { clientArea, hasStore } from '../settings/client-area-record.ts';
import { bookingNotices, unpaidText } from './booking-notices.ts';
import { DISALLOWED, canWait, closedReason, offersPaypal } from './booking-rules.ts';

/** Some of the business's rules have another name on the booking screens. */
const SHOWN_AS = new Map<string, string>(
  Object.entries({
    [Rule.BOOKING_FORCE_PAYMENT_OR_INCREDIT]: Rule.BOOKING_FORCE_PAYMENT,
    [Rule.BOOKING_FORCE_CREDITS_FREE]: Rule.BOOKING_FORCE_CREDITS,
  }),
);

/** Whether the signed-in client can book, and how to pay: the booking screens show exactly this. */
export function permissionFor(context: Context, event: Stored<Event>): object {
  const area = clientArea(context);
  const facts = factsFor(context, context.self, event);
  return {
    seen: bookingNotices(context, event).map(({ seen }) => seen),
    is_class: event.is_class,
    disallow_bookings: event.is_class && area.signup_class_pay_options === DISALLOWED ? 1 : 0,
    booking_unavailable_due_times: closedReason(context, event) === 'period' ? 1 : 0,
    is_full_class: spotsLeft(event) === 0 ? 1 : 0,
    already_booked: isBooked(event, context.self) ? 1 : 0,
    waiting_list_join_confirmation_condition: canWait(context, event) ? waitingText(context, event) : '',
    ...paymentOptions(context, event, facts),
    restrictions_data: {
      packages: event.restrict_booking_package_ids.map((id) => ({ id, checked: 1 })),
      memberships: event.restrict_booking_membership_ids.map((id) => ({ id, checked: 1 })),
    },
    class_details: event.is_class ? classDetails(context, event, facts) : null,
  };
}

/** How the client can pay, and what they need if they can't. */
function paymentOptions(context: Context, event: Stored<Event>, facts: Facts): object {
  const { isFree, isOptional, credits, card, inCredit } = termsOf(facts);
  const hasPaypal = offersPaypal(context, facts);
  const hasCredits = credits.length > 0;
  const canPayNow = hasCredits || card || inCredit || hasPaypal;
  const isForMoney = facts.restriction === PAYMENT_ONLY;
  const isRequest = !event.is_class && !clientArea(context).allow_clients_book_without_approval;
  const missing = hasCredits ? '' : missingCredits(context, event, isRequest);
  // The business's rule doesn't apply to requests. Those that require certain packages aren't free, as the app wouldn't
  // offer the store.
  const canPayLater = isOptional || (isRequest && !missing);
  const ownPackages = creditOptions(credits, 'client_package_id', 'package_name_f');
  const ownMemberships = creditOptions(credits, 'client_membership_id', 'membership_name_f');
  return {
    event_cost: facts.cost,
    // If there is no way to pay now, a booking that can be paid later is made without payment.
    free_booking: isFree || (canPayLater && !canPayNow) ? 1 : 0,
    global_event_pay_options: SHOWN_AS.get(facts.rule) ?? facts.rule,
    event_pay_options: facts.restriction === 'none' ? '' : facts.restriction,
    restrict_booking_opts: facts.restriction,
    payment_only: isForMoney ? 1 : 0,
    way_payment: {
      allow_package: ownPackages.length > 0 ? 1 : 0,
      allow_membership: ownMemberships.length > 0 ? 1 : 0,
      allow_payment: card ? 1 : 0,
      allow_in_credit: inCredit ? 1 : 0,
    },
    exist_way_of_payment: hasCredits || inCredit || (card && facts.hasStored) ? 1 : 0,
    payment: { ...gatewayOf(context, facts.hasGateway), ...(hasPaypal && { paypalform: 1 }) },
    packages: ownPackages,
    memberships: { list_of_client_memberships: ownMemberships },
    no_credits: hasCredits ? 0 : 1,
    allow_paymethod_add: card && !facts.hasStored ? 1 : 0,
    is_client_pay_allowed: card ? 1 : 0,
    title_booking_form: isOptional || card || hasPaypal ? 'Pay online' : 'Use your credits',
    restricted_services_text: missing ? { message: missing } : null,
    browse_purchase_pack_memb: !isFree && !isForMoney && sellsCreditsFor(context, event) ? 1 : 0,
  };
}

/** The packages, or the memberships, among these credits. `title` is the name of the field with their text. */
const creditOptions = (
  credits: readonly Credit[],
  kind: 'client_package_id' | 'client_membership_id',
  title: string,
): readonly object[] =>
  credits
    .filter((credit) => credit[kind])
    .map((credit) => ({
      id: credit[kind],
      [title]: markup`${credit.name} (${leftText(credit.left)})`,
      renewal_text: credit.renewal?.text ?? '',
    }));

/**
 * Why a client can't book without credits (markup), or "": the client's package isn't paid for yet, or the event requires certain
 * ones.
 */
function missingCredits(context: Context, event: Stored<Event>, isRequest: boolean): string {
  const unpaid = unpaidText(context, event);
  if (!unpaid) return requiredText(context, event);
  // Nothing is paid for a session request, so what the client owes doesn't prevent it.
  return isRequest ? '' : unpaid;
}

function classDetails(context: Context, event: Stored<Event>, facts: Facts): object {
  const area = clientArea(context);
  const left = spotsLeft(event);
  const isLimited = spotsIn(event) !== Infinity;
  return {
    ...pick(event, 'date', 'duration', 'location_id', 'trainer_id'),
    ...pick(area, 'disable_waiting_list', 'display_class_left_spaces', 'hide_schedule_rate'),
    enable_class_booking: event.class_enable_booking && area.enable_class_booking ? 1 : 0,
    is_full_class: left === 0 ? 1 : 0,
    is_event_blocked_to_book: closedReason(context, event) ? 1 : 0,
    waiting_list_join_enabled: canWait(context, event) ? 1 : 0,
    waiting_list_joined: isWaiting(event, context.self) ? 1 : 0,
    class_left_spaces: isLimited ? left : EventConstants.UNLIMITED_TITLE,
    left_spaces_title: isLimited ? `${counted(left, 'space')} left` : 'unlimited spaces',
    // PayPal is used if no provider accepts the payment.
    specific_payment_for_online_package_purchases:
      offersPaypal(context, facts) && !termsOf(facts).card ? 1 : 0,
  };
}

/** What a spot will cost, as clients on the waiting list aren't asked again. The price comes first. */
function waitingText(context: Context, event: Stored<Event>): string {
  const way = bookingPaymentFor(context, context.self, event, true);
  const price = context.price(priceOf(event));
  if (!way) return missingText(context, event);
  const { credit } = way;
  if (credit) {
    // Unlimited credits cost nothing.
    if (credit.left < 0) return '';
    const used = markup`1 credit from ${credit.name} if you get a spot.`;
    return credit.renewal ? `${used} ${credit.renewal.text}` : used;
  }
  if (way.mode === 'pay_with_card') return `${price} if you get a spot, from your stored payment method.`;
  if (way.mode === 'pay_with_incredit') return `${price} if you get a spot, from your balance.`;
  return defaultPriceOf(event) ? `${price} if you get a spot.` : '';
}

/** What clients need for a spot that they can't pay for yet (markup). */
function missingText(context: Context, event: Stored<Event>): string {
  const isUnsold = requiredFor(context, event)?.length === 0;
  return (
    unpaidText(context, event) ||
    requiredText(context, event) ||
    (isUnsold
      ? 'The package or membership for this class is no longer sold. Please contact your trainer.'
      : `If you get a spot, you'll need ${payersFor(context, event)}.`)
  );
}

/** What clients without credits or a payment method can pay with, once they have it. */
function payersFor(context: Context, event: Stored<Event>): string {
  if (event.restrict_booking_opts === PAYMENT_ONLY) return 'a payment method';
  return termsOf(factsFor(context, context.self, event)).card ? 'credits or a payment method' : 'credits';
}

/** The provider with which the business accepts payments, and the client's payment method there. */
function gatewayOf(context: Context, hasGateway: boolean): object {
  const [online] = acceptedTypes(context).filter(({ value }) => !isRecordedByHand(value));
  const gateway = context.business.payment_gateway ?? '';
  if (!online || !hasGateway) return { payment_gateway: gateway, has_pay_method_connected: 0 };
  const stored = storedPaymentType(context, context.self);
  const end = endingOf(defaultPaymentMethod(context, context.self));
  return {
    gateway_name: online.provider,
    payment_gateway: gateway,
    pay_method_name: isInstantPayment(stored ?? online.value) ? 'credit card' : 'bank account',
    suffix_for_label_pay_with_card: end ? `ending in ${end}` : '',
    has_pay_method_connected: stored ? 1 : 0,
    pay_button_title: 'Add a payment method',
  };
}

/** The packages and memberships with which an event can be booked, or null if any will do. */
const requiredFor = (context: Context, event: Event) =>
  event.restrict_booking_opts === Rule.BOOKING_PACKACE_MEMBERSHIP
    ? [
        ...event.restrict_booking_package_ids.map((id) => packages(context).find(id)),
        ...event.restrict_booking_membership_ids.map((id) => memberships(context).find(id)),
      ].filter((item) => item !== undefined)
    : null;

/** Whether the store has something to book the event with. */
function sellsCreditsFor(context: Context, event: Event): boolean {
  const required = requiredFor(context, event)?.map(({ id }) => id);
  const credits = event.is_class ? 'count_classes' : 'count_sessions';
  return (
    hasStore(context) &&
    [...packagesForSale(context), ...membershipsForSale(context)].some((item) =>
      required ? required.includes(item.id) : item[credits] !== 0,
    )
  );
}

/** Names the packages and memberships of which an event requires one (markup), or "". */
function requiredText(context: Context, event: Event): string {
  const names = requiredFor(context, event)?.map(({ name }) => name);
  return names?.length ? markup`This can only be booked with: ${names.join(', ')}` : '';
}
