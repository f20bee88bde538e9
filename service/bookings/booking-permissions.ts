import { ClientSettingsConstants as Rule } from '../../src/app/core/constants/client-settings.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { counted } from '../../src/app/core/records/texts.ts';
import { EventConstants } from '../../src/app/events/event.constants.ts';
import { isInstantPayment } from '../../src/app/finances/is-instant-payment.ts';
import { bookingPaymentFor } from '../booking-payments/pay-to-book.ts';
import { factsFor, PAYMENT_ONLY, termsOf } from '../booking-payments/payment-options.ts';
import { memberships, membershipsForSale, packages, packagesForSale } from '../catalogue/package-records.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { pick } from '../core/values.ts';
import { isBooked, isWaiting, spotsIn, spotsLeft, priceOf } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { isRecordedByHand, acceptedTypes } from '../finances/payment-types.ts';
import { defaultPaymentMethod, endingOf, storedPaymentType } from '../finances/stored-payment-methods.ts';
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
  const terms = termsOf(facts);
  const offers = terms.credits;
  const ofKind = (name: 'client_package_id' | 'client_membership_id', title: string) =>
    offers.flatMap((offer) => {
      const text = markup`${offer.name} (${leftText(offer.left)})`;
      return offer[name] ? [{ id: offer[name], [title]: text, renewal_text: offer.renewal?.text ?? '' }] : [];
    });
  const ownPackages = ofKind('client_package_id', 'package_name_f');
  const ownMemberships = ofKind('client_membership_id', 'membership_name_f');
  const hasPaypal = offersPaypal(context, facts);
  const hasWay = offers.length > 0 || terms.card || terms.inCredit || hasPaypal;
  const isForCredits = !terms.isOptional && !terms.isFree && !terms.card && !hasPaypal;
  const closed = closedReason(context, event);
  // Nothing is paid for a session request, so neither what the client owes nor the business's rule may prevent it.
  const isRequest = !event.is_class && !area.allow_clients_book_without_approval;
  const unpaid = offers.length ? '' : unpaidText(context, event);
  const required = offers.length || unpaid ? '' : requiredText(context, event);
  const missing = isRequest ? required : unpaid || required;
  // If a request requires certain packages, it isn't free, as the app wouldn't offer the store.
  const needsNothing = terms.isOptional || (isRequest && !required);
  return {
    seen: bookingNotices(context, event).map(({ seen }) => seen),
    is_class: event.is_class,
    event_cost: facts.cost,
    // If there is no way to pay now, a booking that can be paid later is made without payment.
    free_booking: terms.isFree || (needsNothing && !hasWay) ? 1 : 0,
    global_event_pay_options: SHOWN_AS.get(facts.rule) ?? facts.rule,
    event_pay_options: facts.restriction === 'none' ? '' : facts.restriction,
    restrict_booking_opts: facts.restriction,
    disallow_bookings: event.is_class && area.signup_class_pay_options === DISALLOWED ? 1 : 0,
    booking_unavailable_due_times: closed === 'period' ? 1 : 0,
    is_full_class: spotsLeft(event) === 0 ? 1 : 0,
    way_payment: {
      allow_package: ownPackages.length > 0 ? 1 : 0,
      allow_membership: ownMemberships.length > 0 ? 1 : 0,
      allow_payment: terms.card ? 1 : 0,
      allow_in_credit: terms.inCredit ? 1 : 0,
    },
    exist_way_of_payment: offers.length > 0 || terms.inCredit || (terms.card && facts.hasStored) ? 1 : 0,
    payment: { ...gatewayOf(context, facts.hasGateway), ...(hasPaypal && { paypalform: 1 }) },
    packages: ownPackages,
    memberships: { list_of_client_memberships: ownMemberships },
    allow_paymethod_add: terms.card && !facts.hasStored ? 1 : 0,
    is_client_pay_allowed: terms.card ? 1 : 0,
    restrictions_data: {
      packages: event.restrict_booking_package_ids.map((id) => ({ id, checked: 1 })),
      memberships: event.restrict_booking_membership_ids.map((id) => ({ id, checked: 1 })),
    },
    title_booking_form: isForCredits ? 'Use your credits' : 'Pay online',
    no_credits: offers.length === 0 ? 1 : 0,
    payment_only: facts.restriction === PAYMENT_ONLY ? 1 : 0,
    restricted_services_text: missing ? { message: missing } : null,
    browse_purchase_pack_memb:
      !terms.isFree && facts.restriction !== PAYMENT_ONLY && sellsCreditsFor(context, event) ? 1 : 0,
    already_booked: isBooked(event, context.self) ? 1 : 0,
    waiting_list_join_confirmation_condition: canWait(context, event) ? waitingText(context, event) : '',
    class_details: event.is_class
      ? {
          ...classDetails(context, event, closed !== null),
          // PayPal is used if no provider accepts the payment.
          specific_payment_for_online_package_purchases: hasPaypal && !terms.card ? 1 : 0,
        }
      : null,
  };
}

function classDetails(context: Context, event: Stored<Event>, isClosed: boolean): object {
  const area = clientArea(context);
  const left = spotsLeft(event);
  const isLimited = spotsIn(event) !== Infinity;
  return {
    ...pick(event, 'date', 'duration', 'location_id', 'trainer_id'),
    ...pick(area, 'disable_waiting_list', 'display_class_left_spaces', 'hide_schedule_rate'),
    enable_class_booking: event.class_enable_booking && area.enable_class_booking ? 1 : 0,
    is_full_class: left === 0 ? 1 : 0,
    is_event_blocked_to_book: isClosed ? 1 : 0,
    waiting_list_join_enabled: canWait(context, event) ? 1 : 0,
    waiting_list_joined: isWaiting(event, context.self) ? 1 : 0,
    class_left_spaces: isLimited ? left : EventConstants.UNLIMITED_TITLE,
    left_spaces_title: isLimited ? `${counted(left, 'space')} left` : 'unlimited spaces',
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
  return termsOf(factsFor(context, context.self, event)).isFree ? '' : `${price} if you get a spot.`;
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
      ].filter((service) => service !== undefined)
    : null;

/** Whether the store has something to book the event with. */
function sellsCreditsFor(context: Context, event: Event): boolean {
  const required = requiredFor(context, event)?.map(({ id }) => id);
  const credits = event.is_class ? 'count_classes' : 'count_sessions';
  return (
    hasStore(context) &&
    [...packagesForSale(context), ...membershipsForSale(context)].some((service) =>
      required ? required.includes(service.id) : service[credits] !== 0,
    )
  );
}

/** Names the packages and memberships of which an event requires one (markup), or "". */
function requiredText(context: Context, event: Event): string {
  const names = requiredFor(context, event)?.map(({ name }) => name);
  return names?.length ? markup`This can only be booked with: ${names.join(', ')}` : '';
}
