import { ClientSettingsConstants as Rule } from '../../src/app/core/constants/client-settings.constants.ts';
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { sessionTemplates } from '../catalogue/templates.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { defaultPriceOf, isFree, priceOf } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { balanceOf, ledgerOf } from '../finances/ledger.ts';
import { isRecordedByHand, acceptedTypes } from '../finances/payment-types.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { isPaidFor } from '../packages/paid-credits.ts';
import { creditsFor, holdingOf } from '../packages/pay-with-credits.ts';
import type { Credit, PaidWith } from '../packages/pay-with-credits.ts';
import { clientMemberships, clientPackages } from '../packages/records.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { isPaypalOnly, takesOnlinePayments } from '../settings/provider-options.ts';

/** Everything that decides how a client can pay for a booking. */
export interface Facts {
  readonly cost: number;
  /** The business's rule for classes, or for sessions. */
  readonly rule: string;
  /** Set for the event itself. */
  readonly restriction: string;
  /** Whether it has no price because a package or membership pays for it. */
  readonly isUnpriced: boolean;
  readonly credits: readonly Credit[];
  /** Whether the client can pay by card or bank account. */
  readonly hasGateway: boolean;
  readonly hasStored: boolean;
  /** Whether the business has online payments. */
  readonly takesOnline: boolean;
  readonly balance: number;
}

export const PAYMENT_ONLY = 'payment_only';

/** How a client can pay for a booking. */
interface Terms {
  readonly isFree: boolean;
  /** Can be booked now and paid later. */
  readonly isOptional: boolean;
  readonly credits: readonly Credit[];
  /** The stored payment method, or one that the client adds. */
  readonly card: boolean;
  /** The client's balance. */
  readonly inCredit: boolean;
}

const NONE: Terms = { isFree: false, isOptional: false, credits: [], card: false, inCredit: false };

export function termsOf(facts: Facts): Terms {
  const { cost, rule, restriction, isUnpriced, credits, hasGateway, takesOnline, balance } = facts;
  const isForCredits = restriction === Rule.BOOKING_PACKACE_MEMBERSHIP || rule === Rule.BOOKING_FORCE_CREDITS;
  const isFree = restriction === Rule.BOOKING_NO_PAYMENT_FREE || (cost === 0 && !isForCredits && !isUnpriced);
  if (isFree) return { ...NONE, isFree: true, isOptional: true };
  const isOptional = rule === Rule.BOOKING_OPTIONAL_PAYMENT;
  if (restriction === PAYMENT_ONLY)
    return { ...NONE, card: cost > 0 && hasGateway, isOptional: isOptional && !takesOnline };
  if (isForCredits) return { ...NONE, credits };
  const takesMoney = cost > 0 && rule !== Rule.BOOKING_FORCE_CREDITS_FREE;
  const takesBalance = isOptional || rule === Rule.BOOKING_FORCE_PAYMENT_OR_INCREDIT;
  return {
    isFree: false,
    isOptional,
    credits,
    card: takesMoney && hasGateway,
    inCredit: takesMoney && takesBalance && balance >= cost,
  };
}

/** Whether packages and memberships can pay for an event at all. */
export const takesCredits = (event: Event): boolean =>
  !isFree(event) && event.restrict_booking_opts !== PAYMENT_ONLY;

/** The client's packages and memberships that are valid for this event, paid or not. */
export function heldFor(
  context: Context,
  clientId: string,
  event: Stored<Event>,
  booking?: Booking,
): readonly Credit[] {
  const offers = creditsFor(context, clientId, event, booking);
  if (event.restrict_booking_opts !== Rule.BOOKING_PACKACE_MEMBERSHIP) return offers;
  const isAllowed = ({ client_package_id, client_membership_id }: PaidWith) =>
    client_package_id
      ? event.restrict_booking_package_ids.includes(clientPackages(context).get(client_package_id).package_id)
      : event.restrict_booking_membership_ids.includes(
          clientMemberships(context).get(client_membership_id).membership_id,
        );
  return offers.filter(isAllowed);
}

const isPaid = (context: Context, event: Event) => (offer: PaidWith) => {
  const holding = holdingOf(context, offer);
  return holding !== undefined && isPaidFor(context, holding, event.date.slice(0, 10));
};

/** The client's packages and memberships that can pay for this event. */
const creditsToBook = (context: Context, clientId: string, event: Stored<Event>) =>
  heldFor(context, clientId, event).filter(isPaid(context, event));

/** Names of the packages and memberships that could pay for this event if they were paid themselves. */
export const unpaidFor = (context: Context, clientId: string, event: Stored<Event>): readonly string[] =>
  takesCredits(event)
    ? heldFor(context, clientId, event)
        .filter((offer) => !isPaid(context, event)(offer))
        .map(({ name }) => name)
    : [];

const FOR_CREDITS: readonly string[] = [Rule.BOOKING_FORCE_CREDITS, Rule.BOOKING_FORCE_CREDITS_FREE];

/** The business's rule for an event. If it requires credits, it doesn't apply to events that only take money. */
function ruleFor(context: Context, event: Event): string {
  const { signup_class_pay_options, signup_session_pay_options } = clientArea(context);
  const rule = event.is_class ? signup_class_pay_options : signup_session_pay_options;
  const isForMoney = event.restrict_booking_opts === PAYMENT_ONLY && priceOf(event) > 0;
  return isForMoney && FOR_CREDITS.includes(rule) ? Rule.BOOKING_FORCE_PAYMENT : rule;
}

export function factsFor(context: Context, clientId: string, event: Stored<Event>): Facts {
  const usesCredits = event.is_class
    ? event.use_subscription
    : sessionTemplates(context).find(event.session_type_id)?.use_package_membership;
  const hasStored = storedPaymentType(context, clientId) !== null;
  // With this provider, clients can only enter their first payment method in the store.
  const isOpen = hasStored || context.business.payment_gateway !== Gateway.PAYSMART;
  return {
    cost: defaultPriceOf(event),
    rule: ruleFor(context, event),
    restriction: event.restrict_booking_opts,
    isUnpriced: takesCredits(event) && !priceOf(event) && usesCredits === 1,
    credits: creditsToBook(context, clientId, event),
    hasGateway:
      isOpen &&
      !isPaypalOnly(context) &&
      acceptedTypes(context).some(({ value }) => !isRecordedByHand(value)),
    hasStored,
    takesOnline: takesOnlinePayments(context),
    balance: balanceOf(ledgerOf(context, clientId)),
  };
}
