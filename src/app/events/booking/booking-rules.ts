import { ClientSettingsConstants as Rule } from '@core/constants/client-settings.constants';
import type { ServerRecord } from '@core/data/reply';
import type { WriteQuestion } from '@core/data/write.service';
import { EventModel, eventWords } from '../event.model';
import { eventText } from '../event-text';
import { BookingPermissionModel as Permission, type PayMode } from './booking-permission.model';

const USE_PAYPAL =
  'For one-off purchases (e.g Packages, Products, Online Bookings), only the Paypal payment method is allowed';

/** Names the event in a question (markup). In a family, `forClientText` says for whom it is booked. */
export function bookingText(event: EventModel, forClientText: string): string {
  const name = event.is_class ? event.description : event.session_template_name;
  return eventText(name || eventWords(event.is_class).title, event, forClientText);
}

/** The request that books an event. A session has no id yet. */
export interface BookingParams {
  readonly event_id: string | null;
  readonly seen?: readonly string[] | undefined;
  readonly force_book?: true;
  readonly mode?: 'free_booking' | Exclude<PayMode, 'paypal_payment'>;
  readonly client_package_id?: string;
  readonly membership_owing_id?: string;
}

/** Asks whether to book an event at the time of another booking, or with its credit, if the service wants to know. */
export function doubleBookingQuestion({
  success,
  doubleevent,
  doubleevent_title,
  doubleevent_message,
}: ServerRecord): WriteQuestion | null {
  if (success || !doubleevent) return null;
  const header = String(doubleevent_title ?? 'Already booked');
  const message = String(doubleevent_message ?? '');
  return { header, message, yesFields: { force_book: true } };
}

const listOf = <T>(list: readonly T[] | null | undefined): readonly T[] => (Array.isArray(list) ? list : []);
const tickedIds = (entries: readonly { readonly id: string; readonly checked?: unknown }[] | undefined) =>
  listOf(entries)
    .filter(({ checked }) => checked)
    .map(({ id }) => id);

/** Whether the event can't be paid for later, though others can. Doesn't matter if the business has no online payments. */
export const isPaidNow = ({ event_pay_options: own }: Permission): boolean =>
  own === Permission.PAY_WITH_MEMBERSHIP_PACKAGE || own === Permission.PAY_WITH_PAYMEMT_ONLY;

/** Reads the service's permission, and preselects the payment option that most clients need. */
export function preBookingPermission(payload: object): Permission {
  const permission = new Permission(payload);
  const { way_payment: ways, class_details: details, restrictions_data } = permission;
  const hasCredits = Boolean(ways.allow_membership || ways.allow_package);
  const isNoPaymode = !hasCredits && !ways.allow_in_credit && !ways.allow_payment;
  const hasOwnPayment = Boolean(details?.specific_payment_for_online_package_purchases);
  return new Permission({
    ...permission,
    disabledBooking: Boolean(details?.is_event_blocked_to_book),
    isNoPaymode,
    isHideBookClassNew: Boolean(
      (permission.is_class && (permission.disallow_bookings || !details?.enable_class_booking)) ||
      permission.is_full_class ||
      (permission.event_cost === 0 && !hasCredits) ||
      (isNoPaymode && !permission.free_booking && !hasOwnPayment),
    ),
    need_to_pay: !(
      isNoPaymode &&
      !permission.is_class &&
      !isPaidNow(permission) &&
      permission.global_event_pay_options === Rule.BOOKING_OPTIONAL_PAYMENT
    ),
    ...chosenWay(permission, hasCredits),
    ...(restrictions_data && {
      restricPackages: tickedIds(restrictions_data.packages),
      restricMemberships: tickedIds(restrictions_data.memberships),
    }),
  });
}

/**
 * The preselected payment option. Null if the client has to choose: with both a package and a membership (unless a card
 * can be added or only PayPal works), or if credits are blocked until an earlier debt is paid.
 */
function chosenWay(permission: Permission, hasCredits: boolean) {
  const { way_payment: ways, payment, packages, memberships } = permission;
  const [held] = listOf(packages);
  const [joined] = listOf(memberships.list_of_client_memberships);
  const ids = { packageId: held?.id ?? '', membershipId: joined?.id ?? '' };
  const choose = (paymode: PayMode | null) => ({ ...ids, paymode });

  if (held && !joined) return choose(Permission.PAY_WITH_PACKAGE);
  if (joined && !held) return choose(Permission.PAY_WITH_MEMBERSHIP);
  if (permission.restricted_services_text) return choose(null);
  if (permission.allow_paymethod_add && permission.is_client_pay_allowed)
    return choose(Permission.PAY_WITH_CARD);
  const isPaypalOnly =
    permission.global_event_pay_options === Permission.PAY_WITH_PAYMEMT_ONLY &&
    permission.specific_payment_for_online_package_purchases;
  if (isPaypalOnly || (payment.paypalform && !payment.gateway_name))
    return choose(Permission.PAY_WITH_PAYPAL);
  if (hasCredits) return choose(null);
  if (ways.allow_payment) return choose(Permission.PAY_WITH_CARD);
  return choose(ways.allow_in_credit ? Permission.PAY_WITH_INCREDIT : null);
}

/** The class with its latest details and free spots, as it may come from an older list. */
export function withLatestDetails(event: EventModel, { class_details }: Permission): EventModel {
  const { date, duration, location_id, trainer_id, is_full_class } = class_details ?? {};
  const class_left_spaces = is_full_class ? 0 : class_details?.class_left_spaces;
  const event_settings = { ...event.event_settings, ...known({ class_left_spaces }) };
  return new EventModel({ ...event, ...known({ date, duration, location_id, trainer_id }), event_settings });
}

const known = (values: object): object =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined));

/** Whether the client has to add a payment method first. Free bookings never need one. */
export function needsPayMethod(permission: Permission): boolean {
  const { payment } = permission;
  return Boolean(
    !permission.free_booking &&
    permission.paymode === Permission.PAY_WITH_CARD &&
    permission.way_payment.allow_payment &&
    payment.gateway_name &&
    payment.pay_button_title &&
    !payment.has_pay_method_connected &&
    !permission.in_credit_pay &&
    !permission.specific_payment_for_online_package_purchases,
  );
}

/** Whether the booking is made by a PayPal checkout instead of a request. */
export const paysWithPaypal = ({ free_booking, paymode }: Permission): boolean =>
  !free_booking && paymode === Permission.PAY_WITH_PAYPAL;

const chosenPackage = ({ paymode, packages, packageId }: Permission) =>
  listOf(paymode === Permission.PAY_WITH_PACKAGE ? packages : null).find(({ id }) => id === packageId);

/** What the client pays if this uses the last credit of the chosen package (markup), or "". */
export const renewalText = (permission: Permission): string => chosenPackage(permission)?.renewal_text ?? '';

/** The chosen package or membership, with what is left (markup), or "" for other payment options. */
export function creditName(permission: Permission): string {
  const { paymode, memberships, membershipId } = permission;
  const joined = paymode === Permission.PAY_WITH_MEMBERSHIP ? memberships.list_of_client_memberships : null;
  const membership = listOf(joined).find(({ id }) => id === membershipId);
  return chosenPackage(permission)?.package_name_f ?? membership?.membership_name_f ?? '';
}

/** The request that books an event, or the message to show instead. PayPal needs neither. */
export function bookingParams(
  permission: Permission,
  event_id: string | null = null,
): { readonly params?: BookingParams; readonly problem?: string; readonly info?: string } {
  const { paymode, event_pay_options: own, global_event_pay_options: rule } = permission;
  const { seen } = permission;
  const start: BookingParams = { event_id, seen, ...(permission.force_book && { force_book: true }) };
  if (permission.free_booking) {
    const isNamed = own === Rule.BOOKING_IMMEDIATELY || own === Rule.BOOKING_NO_PAYMENT_FREE;
    return { params: isNamed ? { ...start, mode: 'free_booking' } : start };
  }
  const isImmediate = rule === Rule.BOOKING_IMMEDIATELY && (!own || own === Rule.BOOKING_IMMEDIATELY);
  if (isImmediate || (rule === Rule.BOOKING_OPTIONAL_PAYMENT && !permission.need_to_pay))
    return { params: start };

  switch (paymode) {
    case Permission.PAY_WITH_PACKAGE:
      return { params: { ...start, mode: paymode, client_package_id: permission.packageId } };
    case Permission.PAY_WITH_MEMBERSHIP:
      return { params: { ...start, mode: paymode, membership_owing_id: permission.membershipId } };
    case Permission.PAY_WITH_INCREDIT:
      return { params: { ...start, mode: paymode } };
    case Permission.PAY_WITH_CARD:
      if (
        permission.is_client_pay_allowed ||
        permission.restrict_booking_opts !== Permission.PAY_WITH_PAYMEMT_ONLY
      )
        return { params: { ...start, mode: paymode } };
      return permission.specific_payment_for_online_package_purchases
        ? { info: "You can't add a payment method here yet. Please try again later" }
        : { problem: USE_PAYPAL };
    case Permission.PAY_WITH_PAYPAL:
      return {};
    default:
      return {
        problem:
          rule === Rule.BOOKING_FORCE_PAYMENT
            ? 'Select a payment option or buy a package/membership'
            : 'Select a payment option',
      };
  }
}

/**
 * Whether there is nothing to pay. If clients can pay later, a booking only counts as free with `isAnyRule`.
 */
export function isFreeBooking(permission: Permission | null | undefined, isAnyRule = false): boolean {
  return Boolean(
    permission?.free_booking &&
    (isAnyRule || permission.global_event_pay_options !== Rule.BOOKING_OPTIONAL_PAYMENT),
  );
}

/** Whether the booking button is disabled because there is no way to pay. */
export function isDisabledBooking(permission: Permission, cost: number): boolean {
  if (permission.free_booking) return false;
  const hasCredits =
    listOf(permission.packages).length > 0 ||
    listOf(permission.memberships.list_of_client_memberships).length > 0;
  const needsCredits = permission.global_event_pay_options === Rule.BOOKING_PACKACE_MEMBERSHIP;
  const { isNoPaymode, payment, restricted_services_text } = permission;
  const isStuck = isNoPaymode && !payment.paypalform && !restricted_services_text && cost > 0;
  return (needsCredits && !hasCredits) || Boolean(isStuck);
}
