/*
 * Turns stored client memberships and their payment periods into the flat rows that the app reads.
 * Both writers are factories: the outer call prepares lookups such as prices and retry days, and
 * the returned function converts one record with them, so a list shares the same lookups. Rows mix
 * stored fields with values worked out for the current day, and flags go out as 1 or 0. Nothing
 * here changes a record.
 */
import { PaymentGatewayConstants as Gateway } from '../../src/app/core/constants/payment-gateway.constants.ts';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import type { Membership } from '../catalogue/package-records.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { omit, pick } from '../core/values.ts';
import { retryDays } from '../finances/collect.ts';
import { currentPrices } from '../finances/ledger.ts';
import { isConnected } from '../settings/provider-options.ts';
import { creditsGiven, endOf, fewerCreditsFrom, membershipCreditsOn } from './credits.ts';
import { canBeRepriced, canCollectAgain, isPrepaid, stateIn } from './membership-periods.ts';
import { isPausedOn } from './periods.ts';
import { creditsText, isRunning } from './records.ts';
import type { ClientMembership, PaymentPeriod } from './records.ts';

/** "12 Weeks", "Weekly rollover". */
export function durationText({
  term_count,
  term_period,
  unlimited_membership,
}: Pick<Membership, 'term_count' | 'term_period' | 'unlimited_membership'>): string {
  const period = RepeatTypes.REPEAT_TYPES.find(({ id }) => id === term_period);
  // A period code that isn't among the repeat types gives an empty text, not an error.
  if (!period) return '';
  if (unlimited_membership) return `${period.rolloverTitle} rollover`;
  // A count of 1 takes the period title and any other count the duration title, with its first
  // letter capitalised.
  const title = term_count === 1 ? period.periodTitle : period.durationTitle;
  return `${term_count} ${title.charAt(0).toUpperCase()}${title.slice(1)}`;
}

/** How many periods are still shown after they have ended. */
const SHOWN_BEHIND = 2;

/** The last periods that have ended, any that failed, and all current and upcoming ones. */
export function shownPeriods(context: Context, holding: ClientMembership): PaymentPeriod[] {
  const { periods } = holding;
  // A period's end is exclusive: one that ends today has already ended. Taking the first match
  // relies on the periods being in order.
  const first = periods.findIndex(({ to }) => to > dayOf(context.now));
  // If the sixth period (index 5) is the current one, this gives 3, so indexes 3 and 4 are still
  // shown. If all 4 of 4 have ended, it gives 2. A negative result shows everything.
  const from = (first === -1 ? periods.length : first) - SHOWN_BEHIND;
  return periods.filter((period, index) => index >= from || stateIn(context, holding, period).failed);
}

/**
 * Converts the periods of one membership. The amount of a period with a charge of its own is
 * looked up from that charge, so a corrected charge shows here although the period keeps its old
 * amount.
 */
export function periodWriter(context: Context, holding: ClientMembership) {
  const priceFor = currentPrices(context);
  return (period: PaymentPeriod) => {
    const { from, to, deleted, skip_credits, susp_fee, is_paused, has_begun, charge_id } = period;
    // The charge of a skipped period can be its fee, and that of a prepaid one is for all periods.
    const hasOwnCharge = (!deleted || (has_begun && susp_fee)) && !isPrepaid(holding, period);
    const amount = hasOwnCharge ? priceFor(charge_id, period.amount) : period.amount;
    const state = stateIn(context, holding, period);
    return {
      ...pick(period, 'id', 'deleted', 'skip_charge', 'skip_credits', 'susp_fee'),
      amount,
      period_start: from,
      period_end: to,
      payment_amount: isPrepaid(holding, period) ? amount : holding.owing,
      is_paused_period: is_paused || (!has_begun && isPausedOn(holding, from)) ? 1 : 0,
      is_skipped_period: deleted && skip_credits,
      can_be_repriced: canBeRepriced(holding, period) ? 1 : 0,
      ...state,
      recurring_item_paid: state.paid || state.pending,
      membership_is_not_editable: isRunning(holding) ? 0 : 1,
    };
  };
}

/** Converts clients' memberships for the app, with the credits for a day. Create it once for a whole list. */
export function membershipWriter(context: Context, creditDay = dayOf(context.now)) {
  // Two days are in play: credits are counted for the credit day, but the pause and the start of
  // fewer credits are judged by today.
  const day = dayOf(context.now);
  const isDebitSuccess = isConnected(context, Gateway.DEBITSUCCESS);
  const retryDayOf = retryDays(context);
  return (holding: Stored<ClientMembership>) => {
    const is_paused = isRunning(holding) && isPausedOn(holding, day) ? 1 : 0;
    const duration = durationText(holding);
    const creditsFor = (isClass: boolean) => {
      const { available, left } = membershipCreditsOn(holding, isClass, creditDay, day);
      // If nothing is available on that day, the text falls back to the number of credits that the
      // membership gives.
      const given = available || creditsGiven(holding, isClass, creditDay);
      // An unlimited membership that hasn't begun yet isn't used up.
      const isAhead = given === -1 && creditDay < holding.start_date;
      return { left, text: creditsText(given, isAhead ? given : left) };
    };
    const [sessions, classes] = [creditsFor(false), creditsFor(true)];
    return {
      ...omit(holding, 'periods', 'earlier_credits', 'uses', 'charge_id', 'created'),
      type: is_paused ? ('paused' as const) : holding.type,
      is_paused,
      client_name: fullName(context.clients.get(holding.client_id)),
      end_date: endOf(holding),
      payment_amount: holding.owing,
      duration,
      period_title: duration,
      payment_payment_period_title: RepeatTypes.titleOf(holding.term_period),
      count_sessions_leave: sessions.left,
      count_classes_leave: classes.left,
      sessions: sessions.text,
      classes: classes.text,
      fewer_sessions_from: fewerCreditsFrom(holding, false, day),
      fewer_classes_from: fewerCreditsFrom(holding, true, day),
      clientpay_connected: holding.clientpay_recurring_payment_id ? 1 : 0,
      can_collect_again: canCollectAgain(context, holding) ? 1 : 0,
      retry_on: retryDayOf(holding),
      clientpay_debitsuccess_schedule_id: isDebitSuccess ? holding.clientpay_recurring_payment_id : null,
      created_date: holding.created,
      date_added: holding.created,
    };
  };
}
