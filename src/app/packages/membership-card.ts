/*
 * Works out what a membership's card and menu may show and offer, from the membership, the name of
 * the business's gateway and the facts read from that gateway. The functions keep no state and
 * change nothing, so they can be called again whenever the facts arrive. Facts that haven't been
 * loaded are simply missing and count as false. For linking payments, `linkActions` first rules
 * out gateways and clients that can't be linked, and then applies the stricter Debitsuccess
 * conditions.
 */
import { PaymentGatewayConstants as Gateway } from '@core/constants/payment-gateway.constants';
import { RepeatTypes } from '@core/constants/repeat-types';
import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { dayOfMidnight } from '@core/records/clock';
import { format, isFuture, isPast, parse, toDay } from '@core/records/days';
import { lengthText } from '@core/records/texts';
import type { UserModel } from '@core/session/user.model';
import { lastDayOf } from '@core/ui/period-row/period-text';
import { MembershipModel } from '@app/catalogue/membership.model';
import { EventConstants } from '@app/events/event.constants';
import type { ClientMembershipModel } from './client-membership.model';
import type { ClientMembershipItemModel } from './membership-cards';

/** What the payment provider knows about the client. It decides whether a membership can be linked. */
export interface ClientGatewayFacts {
  readonly isStripeConnected?: boolean;
  readonly isEzidebitConnected?: boolean;
  readonly isDebitsuccessConnected?: boolean;
  /**
   * Kept as the service sends it. Only whether it is truthy matters.
   */
  readonly isDebitsuccessAllowSubAccount?: unknown;
  /**
   * Together with the next flag this tells whether the client already has a schedule, be it in the
   * main account or in a sub-account.
   */
  readonly isDebitMainRecurringExists?: boolean;
  readonly isDebitSubRecurringExists?: boolean;
  /** The client's record at Debitsuccess. */
  readonly paymentGatewaySettings?: ServerRecord;
}

/**
 * Compares the full name, so a combined gateway name that merely contains one of these doesn't
 * count. `linkActions` uses `includes` and does match those.
 */
const isSpecial = (gateway: string) => gateway === Gateway.PAYSMART || gateway === Gateway.DEBITSUCCESS;

/** The gateway's name on the screen. A combined one has the name of the first, e.g. "Stripe". */
export const gatewayTitle = (gateway: string): string =>
  gateway.charAt(0).toUpperCase() + gateway.slice(1).split('_')[0];

/** Whether the gateway collects the membership's payments automatically. */
export function isLinked(
  { clientpay_connected, clientpay_recurring_payment_id }: ClientMembershipModel,
  { force_clientpay_type }: Pick<ClientModel, 'force_clientpay_type'>,
  gateway: string,
): boolean {
  // Other gateways need both a payment type on the client and a recurring payment on the
  // membership.
  if (!isSpecial(gateway)) return Boolean(force_clientpay_type && clientpay_recurring_payment_id);
  // The index is -1 if the client has no type or the type doesn't contain Paysmart, and 0 if it
  // comes first. Both count as linked when the membership is connected. A later position, such as
  // 1, doesn't.
  const index = force_clientpay_type?.indexOf(Gateway.PAYSMART) ?? -1;
  return clientpay_connected && index <= 0;
}

/** The error of a changed start date, or "". The gateway can't collect payments for days in the past. */
export function startDateError(
  start: string | undefined,
  holding: ClientMembershipModel,
  client: ClientModel,
  { has_clientpay_no_paypal, payment_gateway }: UserModel,
): string {
  if (!start) return 'Please enter start date';
  // Without automatic collection a start date in the past gives no error.
  const isAutomatic = has_clientpay_no_paypal && isLinked(holding, client, payment_gateway ?? '');
  return isAutomatic && isPast(parse(start)) ? 'Start date must not be earlier than today' : '';
}

/**
 * Which changes a running membership allows. Some gateways don't allow any while they collect its payments.
 */
export function changesOf(holding: ClientMembershipModel, gateway: string) {
  const { clientpay_connected, is_paused, pause_date_from, pause_date_to, start_date } = holding;
  // For the other gateways a connected membership can still be changed.
  const canChange = !isSpecial(gateway) || !clientpay_connected;
  // The pause flags exclude each other: `isShowPause` needs both dates to be empty,
  // `isShowPauseOption` needs both to be set. With just one date, neither is true.
  return {
    isShowChangeStartDate: canChange && isFuture(parse(start_date)),
    isShowPause: canChange && !is_paused && !pause_date_from && !pause_date_to,
    isShowPauseOption: canChange && !is_paused && Boolean(pause_date_from && pause_date_to),
  };
}

/** The status as shown on the card, and an explanation. */
export function pauseState(holding: ClientMembershipModel): {
  readonly status: string;
  readonly tip: string;
} {
  const { is_paused, pause_date_from: from, pause_date_to: to, type } = holding;
  const shown = (day: Date | string) => format('dd MMM yyyy', day);
  // A running pause is checked first, so its tip wins even if both dates are set. Without an end
  // date the tip is empty.
  if (is_paused) return { status: type, tip: to ? `Pause will be removed ${shown(to)}` : '' };
  // An ended membership may still have pause dates.
  return type === MembershipModel.PAUSED_TYPE && from && to
    ? { status: 'scheduled pause', tip: `Scheduled pause from ${shown(from)} to ${shown(lastDayOf(to))}` }
    : { status: type, tip: '' };
}

export const NO_CREDITS = 'No credits';

export function creditTitle(holding: ClientMembershipItemModel, isClass: boolean): string {
  // Classes and sessions have the same four values under different names, so the rest of the
  // function needs only one path.
  const [isUnlimited, count, period, text] = isClass
    ? [holding.classUnlimited, holding.count_classes, holding.classPeriodStr, holding.classes]
    : [holding.sessionUnlimited, holding.count_sessions, holding.sessionPeriodStr, holding.sessions];
  // The order matters: an unlimited membership may have no count, and would otherwise be shown as
  // having no credits.
  if (isUnlimited) return EventConstants.UNLIMITED_TITLE;
  if (holding.isViewActiveClient) return text || NO_CREDITS;
  if (!count) return NO_CREDITS;
  const fewerFrom = isClass ? holding.fewer_classes_from : holding.fewer_sessions_from;
  const start = fewerFrom ? ` from ${format('dd MMM', fewerFrom)}` : '';
  // A count of 3 with the period "Week" gives "3 per week". If fewer credits apply from 5 May, it
  // becomes "3 per week from 05 May".
  return `${count} per ${period.toLowerCase()}${start}`;
}

export function minimalTerm(holding: ClientMembershipModel, gateway: string): string {
  // Written as a negation so that a missing term, which isn't greater than 0, gives no text
  // either.
  if (!(holding.minimal_term > 0)) return '';
  // With Debitsuccess the term is counted in months, whatever the membership's payment period is.
  const period = gateway === Gateway.DEBITSUCCESS ? 'month' : (holding.payment_payment_period_title ?? '');
  return `Minimal term ${lengthText(holding.minimal_term, period)}`;
}

/** Which actions for payments at the gateway the menu offers. */
export function linkActions(
  holding: ClientMembershipItemModel,
  gateway: string,
  facts: ClientGatewayFacts,
): { readonly options: boolean; readonly setup: boolean } {
  // Here the membership itself says whether payments can be collected again, so facts and the
  // amount owing play no part.
  if (gateway === Gateway.STRIPE_GOCARDLESS) return { options: false, setup: holding.can_collect_again };
  // Stripe and Ezidebit stay hidden until the facts show a connected client. Debitsuccess isn't
  // hidden for missing facts, as new clients can be connected while linking.
  const isHidden =
    !gateway ||
    gateway.includes(Gateway.PAYSMART) ||
    (gateway === Gateway.STRIPE && !facts.isStripeConnected) ||
    (gateway === Gateway.EZIDEBIT && !facts.isEzidebitConnected);
  if (isHidden) return { options: false, setup: false };
  const { hasLinkedPayments } = holding;
  // `isLinkedPaymentGateway` is set for a whole list as soon as one of its rows has a Debitsuccess
  // schedule, so one linked membership stops the offer on all cards of that list. As `setup` needs
  // unlinked payments, it never appears together with `options`.
  const setup = !hasLinkedPayments && holding.owing > 0 && !holding.isLinkedPaymentGateway;
  return { options: hasLinkedPayments, setup: setup && !isUnfitForDebitSuccess(holding, gateway, facts) };
}

function isUnfitForDebitSuccess(
  holding: ClientMembershipModel,
  gateway: string,
  facts: ClientGatewayFacts,
): boolean {
  if (!gateway.includes(Gateway.DEBITSUCCESS)) return false;
  const { DAY_NUM_TYPE, WEEK3_NUM_TYPE } = RepeatTypes;
  // These term periods are ruled out even before the client is connected.
  if ([DAY_NUM_TYPE, WEEK3_NUM_TYPE].includes(holding.term_period ?? '')) return true;
  // The remaining conditions concern the client's existing account, which a new client doesn't
  // have yet.
  if (!facts.isDebitsuccessConnected) return false;
  const isOpenEnded = holding.unlimited_membership && !holding.minimal_term;
  // Without sub-accounts, only an unlimited membership with no minimal term can be linked.
  if (!facts.isDebitsuccessAllowSubAccount && !isOpenEnded) return true;
  const hasSchedule = facts.isDebitMainRecurringExists || facts.isDebitSubRecurringExists;
  const isUnlinkedOpenEnded = isOpenEnded && !holding.clientpay_recurring_payment_id;
  // Matters only for a client who already has a schedule. An unlimited membership with a minimal
  // term of 6 is then unfit, while a limited one without a minimal term that still owes 50 is fit.
  // An unlimited one without a minimal term is unfit only if it already has a recurring payment.
  return (
    Boolean(hasSchedule) &&
    !isUnlinkedOpenEnded &&
    (holding.unlimited_membership || holding.minimal_term > 0 || !holding.owing)
  );
}

interface ScheduleItem {
  readonly from: number | string;
  readonly to: number | string;
}

/** When newly linked payments begin: with the next period. "" if there is none. */
export function nextPaymentDay(items: readonly ScheduleItem[], time: number): string {
  const today = toDay(time);
  const days = items.map(({ from, to }) => [from, to].map((seconds) => dayOfMidnight(Number(seconds))));
  // A period includes its first day but not its last. With periods of 1 to 8 May and 8 to 15 May,
  // 3 May finds index 0 and returns 8 May. On 8 May the second period is running and nothing
  // follows, so the result is "". Before 1 May the index is -1, and adding 1 selects the first
  // period.
  const running = days.findIndex(([from = '', to = '']) => from <= today && today < to);
  return days[running + 1]?.[0] ?? '';
}
