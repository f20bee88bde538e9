/*
 * Turns a booking permission into everything the payment section shows, and carries a client's
 * choice over to a reloaded permission. payOptions first settles whether the section is open, and
 * asks for rows only if it is and the client pays now. The rows come from payWays, which decides
 * what is available, and linesOf, which sets the order and adds notes. keepChoice looks for new
 * credits first and then for the client's own choice, which it tests against the same payWays.
 * Nothing here writes to a permission it is given: a changed choice comes back in a new one.
 */
import { ClientSettingsConstants as Rule } from '@core/constants/client-settings.constants';
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { markup } from '@core/records/markup';
import {
  BookingPermissionModel as Permission,
  type PayMode,
} from '@app/events/booking/booking-permission.model';
import {
  isFreeBooking,
  isPaidNow,
  preBookingPermission,
  renewalText,
} from '@app/events/booking/booking-rules';
import { CLASS_CLOSED } from '@app/events/event-row/event-display';
import { isNoWayToPay } from '../booking.service';

/** A payment option, in its own row. */
interface PayWay {
  /**
   * Also the key by which linesOf finds an option among those from payWays, so two options must
   * not share a mode.
   */
  readonly mode: PayMode;
  readonly title: string;
  readonly icon: string;
  readonly tint?: string;
}

/**
 * A row among the payment options: an option, the amount that will be charged (markup), or the button that
 * adds a card (markup).
 */
type PayLine =
  | { readonly way: PayWay; readonly note?: undefined; readonly addTitle?: undefined }
  | { readonly note: string; readonly way?: undefined; readonly addTitle?: undefined }
  | { readonly addTitle: string; readonly way?: undefined; readonly note?: undefined };

/** All texts are markup. */
export interface PayOptions {
  /**
   * Worked out for free bookings too, unlike the notices below, which are then left empty.
   */
  readonly above: readonly string[];
  readonly heading: string;
  /** Whether the client can choose to pay later. The choice is locked if the event must be paid for now. */
  readonly hasTick: boolean;
  readonly isTickLocked: boolean;
  /**
   * Empty unless the section is open and the client pays now. Paying later can therefore show a
   * heading without rows.
   */
  readonly lines: readonly PayLine[];
  readonly hasStore: boolean;
  readonly below: readonly { readonly text: string; readonly isDanger?: true }[];
}

export interface PayContext {
  /**
   * At 0 the card and the balance are not offered, while packages and memberships stay.
   */
  readonly cost: number;
  /** The formatted cost. */
  readonly price: string;
  readonly isClass: boolean;
  /** The payment option of the other dates in the same purchase, which all have to use the same one. */
  readonly purchasePaymode?: PayMode | null;
  readonly isShowStore?: boolean;
  /** A family member whose master account buys for everybody. */
  readonly isSubClient?: boolean;
}

const PACKAGE: PayWay = {
  mode: Permission.PAY_WITH_PACKAGE,
  title: 'Use Package',
  icon: 'cube-outline',
  tint: 'blue',
};
const MEMBERSHIP: PayWay = {
  mode: Permission.PAY_WITH_MEMBERSHIP,
  title: 'Use Membership',
  icon: 'ribbon-outline',
  tint: 'green',
};
const IN_CREDIT: PayWay = {
  mode: Permission.PAY_WITH_INCREDIT,
  title: "Pay from your 'In credit' funds",
  icon: 'wallet-outline',
};
const PAYPAL: PayWay = {
  mode: Permission.PAY_WITH_PAYPAL,
  title: 'Pay with Paypal',
  icon: 'logo-paypal',
};

/**
 * paymethod_name wins if it is set. Otherwise the name and suffix are joined, and trim removes the
 * space that a missing one leaves: "Visa" without a suffix becomes "Pay with Visa".
 */
function cardWay({ payment }: Permission): PayWay {
  const { paymethod_name, pay_method_name, suffix_for_label_pay_with_card: suffix } = payment;
  const title = paymethod_name || `${pay_method_name ?? ''} ${suffix ?? ''}`.trim();
  return { mode: Permission.PAY_WITH_CARD, title: `Pay with ${title}`, icon: 'card-outline' };
}

function takesCard(
  permission: Permission,
  { cost, purchasePaymode }: Pick<PayContext, 'cost' | 'purchasePaymode'>,
): boolean {
  const { gateway_name, payment_gateway } = permission.payment;
  const isDebitForCredits =
    permission.global_event_pay_options === Rule.BOOKING_FORCE_CREDITS && gateway_name === 'GoCardless';
  // Every condition has to hold. If the other dates of the purchase are paid by PayPal, the last
  // one fails; without a purchasePaymode it doesn't restrict anything.
  return Boolean(
    cost > 0 &&
    gateway_name &&
    !isDebitForCredits &&
    permission.way_payment.allow_payment &&
    payment_gateway !== Gateway.PAYSMART &&
    (!purchasePaymode || purchasePaymode === Permission.PAY_WITH_CARD),
  );
}

/** The payment options that a client can choose from. */
function payWays(
  permission: Permission,
  context: Pick<PayContext, 'cost' | 'purchasePaymode'>,
): readonly PayWay[] {
  const { way_payment: ways, payment, exist_way_of_payment } = permission;
  const { cost, purchasePaymode } = context;
  // PayPal has to match the purchase's other dates just as the card does. Packages, memberships
  // and the balance aren't tied to them.
  const hasPaypal = payment.paypalform && (!purchasePaymode || purchasePaymode === PAYPAL.mode);
  const card = takesCard(permission, context) && cardWay(permission);
  // The card stands here twice under opposite conditions, so it gets in once at most. Conditions
  // that fail leave values such as false or 0 behind, which the filter removes. This is not the
  // order on the page, since linesOf picks the options by mode.
  return [
    ways.allow_package && PACKAGE,
    ways.allow_membership && MEMBERSHIP,
    exist_way_of_payment && card,
    exist_way_of_payment && cost > 0 && ways.allow_in_credit && IN_CREDIT,
    hasPaypal && PAYPAL,
    !exist_way_of_payment && card,
  ].filter((way): way is PayWay => Boolean(way));
}

const hasTick = ({ global_event_pay_options: rule }: Permission) => rule === Rule.BOOKING_OPTIONAL_PAYMENT;

/**
 * A null or undefined list counts as empty wherever ids are looked up.
 */
type Held = readonly { readonly id: string }[] | null | undefined;
const joinedIn = ({ memberships }: Permission) => memberships.list_of_client_memberships;
/** The last entry that is new. */
const added = (now: Held, before: Held): string | undefined =>
  now?.findLast(({ id }) => !before?.some((one) => one.id === id))?.id;

/**
 * Keeps the client's payment option in a new permission, if it is still available. New credits are used
 * instead.
 */
export function keepChoice(fresh: Permission, known: Permission | undefined): Permission {
  if (!known) return fresh;
  // Comes before the client's own choice is looked at, so a package bought meanwhile replaces even
  // a chosen card. With package 1 known and 1 and 2 in the fresh list, this gives 2. A new package
  // also goes before a new membership.
  const packageId = added(fresh.packages, known.packages);
  if (packageId) return new Permission({ ...fresh, paymode: Permission.PAY_WITH_PACKAGE, packageId });
  const membershipId = added(joinedIn(fresh), joinedIn(known));
  if (membershipId)
    return new Permission({ ...fresh, paymode: Permission.PAY_WITH_MEMBERSHIP, membershipId });
  // Null if the client left the preselection alone, and then the fresh one applies. The same
  // happens if the choice is gone: with package 2 chosen and only 1 left, fresh is returned as it
  // is.
  const chosen = ownChoice(known);
  return chosen && isOffered(fresh, chosen) ? new Permission({ ...fresh, ...chosen }) : fresh;
}

type Choice = Pick<Permission, 'paymode' | 'packageId' | 'membershipId' | 'need_to_pay'>;

/** The client's own choice, or null if it is the preselected one. */
function ownChoice(known: Permission): Choice | null {
  // Works out again what would be selected without the client. This relies on preBookingPermission
  // choosing from what is available: if it kept the values already set, each choice would look
  // preselected and be lost.
  const own = preBookingPermission(known);
  const { paymode, packageId, membershipId, need_to_pay } = known;
  const choice = { paymode, packageId, membershipId, need_to_pay };
  // All four fields have to match. Going from package 1 to package 2 leaves the paymode the same,
  // and only packageId shows that the client chose.
  const isOwn = Object.entries(choice).every(([name, value]) => own[name as keyof Choice] === value);
  return isOwn ? null : choice;
}

function isOffered(fresh: Permission, { paymode, packageId, membershipId, need_to_pay }: Choice): boolean {
  // Paying later isn't among the options, so the rule decides: it stays only while payment is
  // optional and the event needn't be paid for now.
  if (!need_to_pay) return hasTick(fresh) && !isPaidNow(fresh);
  const isIn = (list: Held, wanted: string) => Boolean(list?.some(({ id }) => id === wanted));
  // Credits are looked up by id, because the package option can still be offered when the chosen
  // package is gone.
  if (paymode === PACKAGE.mode) return isIn(fresh.packages, packageId);
  if (paymode === MEMBERSHIP.mode) return isIn(joinedIn(fresh), membershipId);
  // The cost isn't known here, and 1 stands for any amount above 0. With 0, a chosen card or
  // balance would never be found. A paymode of null matches no option.
  return payWays(fresh, { cost: 1 }).some(({ mode }) => mode === paymode);
}

/** Everything shown about payment for an event, and the available options. */
export function payOptions(permission: Permission, context: PayContext): PayOptions {
  // A free booking closes the section and drops the notices below, but the tick and its lock are
  // still worked out from the rule.
  const isPayable = !permission.free_booking;
  const isOpen = isPayable && isSectionOpen(permission, context.isClass);
  return {
    above: noticesAbove(permission, context.isClass),
    heading: isOpen ? headingOf(permission) : '',
    hasTick: hasTick(permission),
    isTickLocked: isPaidNow(permission),
    lines: isOpen && permission.need_to_pay ? linesOf(permission, context) : [],
    hasStore: Boolean(isOpen && permission.need_to_pay && context.isShowStore),
    below: isPayable ? noticesBelow(permission, context) : [],
  };
}

function isSectionOpen({ class_details: details, disabledBooking }: Permission, isClass: boolean): boolean {
  // A session is open whatever its details say. A class without details counts as closed.
  return !isClass || Boolean(details?.enable_class_booking && !disabledBooking && !details.is_full_class);
}

function noticesAbove(permission: Permission, isClass: boolean): readonly string[] {
  const { booking_unavailable_due_times: isOutOfTime, disallow_bookings, disabledBooking } = permission;
  // Each entry is either its text or what a failed condition left, and the filter keeps just the
  // texts. CLASS_CLOSED gives way to the two more specific reasons, so a disabled class that is
  // also out of time shows only the time restriction.
  return [
    isClass && isOutOfTime && 'Class is unavailable for booking due to time restrictions',
    isClass && disallow_bookings && 'Booking is not allowed. Please contact your trainer',
    // For example if it was cancelled after its list was loaded.
    isClass && disabledBooking && !isOutOfTime && !disallow_bookings && CLASS_CLOSED,
    isFreeBooking(permission) && 'Free bookings',
    // Clients who have a package or membership would expect it to pay.
    permission.free_booking &&
      permission.payment_only &&
      permission.event_cost &&
      isSectionOpen(permission, isClass) &&
      "Packages and memberships can't be used for this. You pay later.",
  ].filter((text) => typeof text === 'string');
}

function headingOf(permission: Permission): string {
  const { title_booking_form: own, way_payment: ways, exist_way_of_payment, isNoPaymode } = permission;
  if (isNoPaymode) return '';
  const hasCredits = ways.allow_package || ways.allow_membership;
  // With its own title "Pay", a class that takes credits and has an existing way of payment gets
  // "Pay online or use credits". Without such a way it stays "Pay", and without a title it is "Pay
  // online".
  const title = own && hasCredits && exist_way_of_payment ? 'Pay online or use credits' : own || 'Pay online';
  switch (permission.global_event_pay_options) {
    case Rule.BOOKING_OPTIONAL_PAYMENT:
    case Rule.BOOKING_FORCE_PAYMENT:
      return `${title}:`;
    case Rule.BOOKING_FORCE_CREDITS:
      // Shown as it is, without the colon or the default title of the other rules.
      return own ?? '';
    default:
      return '';
  }
}

/** The payment options from top to bottom, with what the chosen one costs below it. */
function linesOf(permission: Permission, context: PayContext): readonly PayLine[] {
  const { payment, paymode, exist_way_of_payment } = permission;
  const { cost, price } = context;
  const ways = payWays(permission, context);
  // An option that payWays left out gives no rows, and a note passed along disappears with it, so
  // a renewal text can't stand without its package.
  const option = (mode: PayMode, note = ''): readonly PayLine[] => {
    const way = ways.find((offered) => offered.mode === mode);
    return way ? [{ way }, ...(note ? [{ note }] : [])] : [];
  };

  const hasStored = payment.has_pay_method_connected;
  const isByCard = cost > 0 && paymode === Permission.PAY_WITH_CARD;
  // The tag escapes inserted values, so a card name that contains markup is shown as text, while
  // the bold price written here stays bold.
  const storedNote = markup`Your stored ${payment.pay_method_name} will be charged <b>${price}</b>`;
  const charged: readonly PayLine[] = isByCard && hasStored ? [{ note: storedNote }] : [];
  const mayAdd = isByCard && !hasStored && !permission.specific_payment_for_online_package_purchases;
  const adding: readonly PayLine[] =
    mayAdd && payment.pay_button_title ? [{ addTitle: payment.pay_button_title }] : [];
  const paypalNote = markup`You will be redirected to PayPal to charge <b>${price}</b>`;

  const card = option(Permission.PAY_WITH_CARD);
  // With an existing way of payment the card comes before the balance, and its charge note follows
  // the balance row. Otherwise the card goes below PayPal, followed by either the charge note or
  // the add button, as hasStored allows just one of them.
  return [
    ...option(PACKAGE.mode, renewalText(permission)),
    ...option(MEMBERSHIP.mode),
    ...(exist_way_of_payment ? [...card, ...option(IN_CREDIT.mode), ...charged] : []),
    ...option(PAYPAL.mode, paymode === PAYPAL.mode ? paypalNote : ''),
    ...(exist_way_of_payment ? [] : [...card, ...charged, ...adding]),
  ];
}

function noticesBelow(
  permission: Permission,
  { price, isSubClient }: Pick<PayContext, 'price' | 'isSubClient'>,
): PayOptions['below'] {
  const { class_details: details, restricted_services_text: restricted, disabledBooking } = permission;
  // One opposing condition is enough to silence this. A restricted object without a message does
  // so too, although it adds no text of its own further down.
  const hasNoCredits =
    details?.enable_class_booking &&
    !disabledBooking &&
    permission.no_credits &&
    !permission.allow_paymethod_add &&
    !restricted &&
    !permission.payment_only;
  const isWaiting = details?.is_full_class && details.waiting_list_joined;
  const isFromBalance =
    permission.paymode === Permission.PAY_WITH_INCREDIT && permission.way_payment.allow_in_credit;
  const notices: PayOptions['below'][number][] = [];
  if (hasNoCredits) notices.push({ text: 'No packages or memberships found with available credits' });
  if (isWaiting) notices.push({ text: 'Sorry, this class is already booked out' });
  if (isNoWayToPay(permission))
    notices.push({ text: 'There are no payment options available', isDanger: true });
  // The service names the packages and memberships that are needed, if they are still sold.
  if (permission.restrict_booking_opts === Rule.BOOKING_PACKACE_MEMBERSHIP && hasNoCredits)
    notices.push({
      text: 'The package or membership for this class is no longer sold. Please contact your trainer',
    });
  const message = typeof restricted === 'string' ? restricted : restricted?.message;
  if (message) notices.push({ text: message });
  // Having no credits isn't enough: a child who can still pay, or whose class takes payment only,
  // isn't sent to the master account.
  if (isSubClient && isNoWayToPay(permission) && permission.no_credits && !permission.payment_only)
    notices.push({ text: "Only your family's master account can buy packages and memberships" });
  if (isFromBalance) notices.push({ text: markup`<b>${price}</b> will be deducted from your balance` });
  return notices;
}
