/*
 * Handles the memberships that clients hold, from the sale through price, pause and credit changes
 * to cancelling and deleting. Most changes load the membership, work out only the fields that
 * differ and have these saved, so a refusal on the way leaves the record as it was. Changes that
 * can leave bookings without a paying membership are wrapped in `askAboutBookings`, which is
 * passed in together with the other functions this area needs from elsewhere. Rights to take money
 * are checked before charges are touched.
 */
import { ServiceConstants } from '../../src/app/core/constants/catalogue.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { costOf } from '../catalogue/discounts.ts';
import { memberships } from '../catalogue/package-records.ts';
import { SELL_PERMISSION, sellOnce } from '../catalogue/sold.ts';
import type { Sale } from '../catalogue/sold.ts';
import type { Area, Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, timeOf } from '../core/dates.ts';
import { byMode, ofClient, rowsById } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { parseDay, requireNotPast, parsePeriod, parseStart, parseTerm } from '../core/terms.ts';
import {
  fieldsOf,
  flag,
  idsOf,
  limitOf,
  longText,
  moneyOf,
  numberOf,
  omit,
  parsePrice,
  text,
} from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { removeCharge } from '../finances/ledger.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { membershipSchedule, soldUntil, withCredits } from './credits.ts';
import {
  requestedMembership,
  changing,
  requirePaymentRight,
  linkMembership,
  payRunningPeriod,
  restorePeriod,
  withPrice,
  runningMembership,
  setPeriodAmount,
  skipPeriod,
  unlinkMembership,
} from './membership-changes.ts';
import { updateMemberships, saveMembership } from './membership-periods.ts';
import { sellMembership } from './membership-sale.ts';
import { membershipWriter, periodWriter, shownPeriods } from './membership-writer.ts';
import { pauseIn } from './period-requests.ts';
import { NO_PAUSE, isPausedOn, secondsAt, spansOf } from './periods.ts';
import { clientMemberships, HELD, isRunning, visibleHolding } from './records.ts';
import type { ClientMembership } from './records.ts';

const CLIENTS = TrainerConstants.CLIENTS_PERMISSION;
/**
 * Named by each code below except `assign_membership`, which asks only for the right to sell.
 */
const needs = [CLIENTS, SELL_PERMISSION];

/** The last day that a membership has charged for, or "" if that isn't after today. */
function chargedUntil(holding: ClientMembership, today: string): string {
  // Treating the membership as cancelled makes `soldUntil` stop at the last period that has begun.
  // It returns the first day after that, hence the -1: a period from 2026-03-01 to 2026-04-01
  // gives 2026-03-31. If none has begun, this is the day before the start, which the next line
  // rules out.
  const last = addDays(soldUntil({ ...holding, type: 'cancelled' }), -1);
  const isCharged = holding.owing > 0 && last >= holding.start_date;
  return isCharged && last > today && !isPausedOn(holding, today) ? last : '';
}

/**
 * Passed in as an argument instead of being imported. The packages take only `askAboutBookings`
 * from it.
 */
export interface OfLaterAreas {
  /** Wraps changes after which a package or membership may no longer pay for bookings. */
  readonly askAboutBookings: (change: Handler) => Handler;
  /**
   * `change` really writes to the records, as the call below shows. An implementation that let its
   * effects stay would turn a mere check into a cancellation.
   */
  readonly bookingsUnpaidAfter: (
    context: Context,
    membership: Stored<ClientMembership>,
    change: () => unknown,
  ) => readonly string[];
  /** `recurring` has the payments in advance, which go on whatever happens to a membership. */
  readonly automaticPaymentsOf: (
    context: Context,
    clientId: string,
  ) => { readonly recurring: readonly object[] };
}

/**
 * Used both to cancel and to check beforehand what cancelling would do, so the two stay the same.
 * It also ends a pause, with the same fields as `resume`.
 */
const cancelled = (context: Context) =>
  ({ type: 'cancelled', cancelled_on: timeOf(context.now), ...NO_PAUSE }) as const;

export const membershipsOfClients = ({
  askAboutBookings,
  automaticPaymentsOf,
  bookingsUnpaidAfter,
}: OfLaterAreas): Area => ({
  daily: updateMemberships,
  codes: {
    client_memberships: {
      needs,
      get: ofClient(clientMemberships, membershipWriter, HELD),
    },
    membership_payment_periods: {
      who: 'both',
      needs,
      get: (request, context) => {
        // Codes marked 'both' find the holding through `visibleHolding`; the staff's changes below
        // use `requestedMembership` or `runningMembership`.
        const holding = visibleHolding(context, clientMemberships, request['membership_client_id']);
        return rowsById(shownPeriods(context, holding).map(periodWriter(context, holding)));
      },
    },
    get_membership_schedule_data: {
      who: 'both',
      needs,
      // An event type other than 'classes', or none, gives the schedule of the sessions.
      get: (request, context) =>
        membershipSchedule(
          visibleHolding(context, clientMemberships, request['membership_client_id']),
          request['event_type'] === 'classes',
          dayOf(context.now),
        ),
    },
    checking_before_edit_membership: {
      needs,
      get: (request, context) => {
        const holding = requestedMembership(request, context);
        const { client_id, clientpay_recurring_payment_id, owing, upfront_paid } = holding;
        // Linked payments change and end with the membership.
        const isIndependent =
          !clientpay_recurring_payment_id && automaticPaymentsOf(context, client_id).recurring.length > 0;
        // The other automatic payments are found by client, so they needn't belong to this
        // membership. The message is only needed if it costs something and wasn't paid upfront.
        return {
          need_also_change_payment_message: isIndependent && owing > 0 && !upfront_paid ? 1 : 0,
          charged_until: isRunning(holding) ? chargedUntil(holding, dayOf(context.now)) : '',
          // The user is about to cancel it, or to delete it if that was done before.
          booked: bookingsUnpaidAfter(context, holding, () =>
            isRunning(holding)
              ? saveMembership(context, holding, cancelled(context))
              : clientMemberships(context).remove(holding.id),
          ),
        };
      },
    },
    get_schedule_items_for_memberships: {
      needs,
      // `to` is the first day after a period, so the running one is included: a period up to
      // 2026-04-01 is still listed on 2026-03-31, but not on the day after.
      get: (request, context) => ({
        recurring_items: requestedMembership(request, context)
          .periods.filter(({ to }) => to > dayOf(context.now))
          .map(secondsAt),
      }),
    },
    generate_recurring_periods: {
      needs,
      // Only calculates a preview and stores nothing. The keys count from 1, so a term of three
      // periods has the keys 1, 2 and 3.
      get: (request) => {
        const start = parseDay(request['start_date']);
        const spans = spansOf(start, parsePeriod(request['term_period']), parseTerm(request['term_count']));
        return Object.fromEntries(spans.map((span, index) => [index + 1, span]));
      },
    },
    assign_membership: {
      needs: SELL_PERMISSION,
      set: sellOnce(ServiceConstants.MEMBERSHIP_TYPE, assignMembership),
    },
    membership_management: {
      needs,
      set: byMode({
        set_credits: (request, context) => {
          const holding = runningMembership(request, context);
          const [isClass, count] = [request['event_type'] === 'classes', limitOf(request['credits_count'])];
          // `withCredits` decides from when the number counts. Going from 4 to 8 helps in the
          // running credit period already, while going from 8 to 4 waits until the credits sold
          // with the running payment period end. On the day of the sale, either counts for all
          // periods.
          saveMembership(context, holding, withCredits(holding, isClass, count, dayOf(context.now)));
        },
        // Changes the amount of a single period, found by its own id. The price of the membership
        // is changed by `edit_membership`.
        set_recurring_item_amount: (request, context) =>
          setPeriodAmount(
            request['recurring_item_id'],
            parsePrice(request['recurring_item_amount']),
            context,
          ),
        edit_membership: askAboutBookings(changing(termsIn)),
        set_start_date: askAboutBookings(
          changing((request, context, holding) => startOn(holding, request['start_date'], context)),
        ),
        pause: askAboutBookings(
          changing((request, context, { periods }) => pauseIn(request, periods, dayOf(context.now))),
        ),
        resume: changing(() => NO_PAUSE),
        setup_recurring_payment: (request, context) => {
          if (flag(request['remove_connection'])) {
            unlinkMembership(request, context);
            return;
          }
          // Linking comes first, as the running period is paid with the membership that
          // `linkMembership` returns.
          const linked = linkMembership(request, context, text(request['payment_category_id']));
          payRunningPeriod(context, linked);
        },
        cancel: changing((_request, context) => cancelled(context)),
        // Also works for a membership that is already cancelled. Unlike a package, which is only
        // marked as deleted, the record is removed, so there is no way to restore it here.
        delete: (request, context) => {
          const holding = requestedMembership(request, context);
          requirePaymentRight(context, holding);
          // The membership and its periods can each have a charge. They are removed before the
          // record, which is where their ids are found.
          for (const { charge_id } of [holding, ...holding.periods]) removeCharge(context, charge_id);
          clientMemberships(context).remove(holding.id);
        },
      }),
    },
    recurring_period: {
      needs,
      set: askAboutBookings((request, context) => {
        const id = request['membership_period_id'];
        const terms = {
          skip_charge: flag(request['skip_charge']),
          skip_credits: flag(request['skip_credits']),
          susp_fee: moneyOf(request['susp_fee']),
        };
        // Here, `delete` means to skip the period on the given terms. Restoring it takes no terms,
        // so those in the request are then ignored.
        if (flag(request['delete'])) skipPeriod(id, terms, context);
        else restorePeriod(id, context);
      }),
    },
  },
});

/** Returns the id of the first period, as that is what a payment at the sale is for. */
function assignMembership(request: Fields, context: Context, sale: Sale): { readonly id: string } {
  const membership = memberships(context).get(request['membership_id']);
  const custom = fieldsOf(request['custom_fields']);
  const start = parseStart(request['start_date'], context);
  const unlimited_membership = flag(custom['unlimited_membership']);
  // The price is left out here, while the sale of a package keeps it.
  const cost = omit(costOf(parsePrice(custom['owing']), membership, custom, context), 'price');
  const isCollected = flag(request['connect_rec_payment']) === 1;
  // Checked before anything is sold, so a user without this right doesn't leave a membership
  // behind that can't be collected.
  if (isCollected) context.requireRight(TAKES_MONEY);
  // A start in the past is only refused if payments are to be collected automatically.
  const start_date = isCollected
    ? requireNotPast(start, context, 'Start date must not be earlier than today')
    : start;
  // The ids are texts, so the number of a period is turned into one before the lookup: 3 is found
  // as "3".
  const excluded = new Set(idsOf(custom['excluded_timeframes']));
  // The named values come after `sale` and replace fields of the same name. An empty name falls
  // back to that of the membership sold, but an empty description stays empty. An unlimited
  // membership has a term count of 0, and only it can have a minimal term, where 0 becomes null.
  const sold = sellMembership(
    context,
    membership,
    {
      ...sale,
      membership_name: text(custom['membership_name']) || membership.name,
      membership_description: longText(custom['membership_description']),
      start_date,
      payment_category_id: text(request['payment_category_id']),
      ...cost,
      unlimited_membership,
      term_count: unlimited_membership ? 0 : parseTerm(custom['term_count']),
      term_period: parsePeriod(custom['term_period']),
      minimal_term: unlimited_membership ? numberOf(custom['minimal_term']) || null : null,
      count_sessions: limitOf(custom['count_sessions']),
      count_classes: limitOf(custom['count_classes']),
      count_sessions_period: parsePeriod(custom['count_sessions_period']),
      count_classes_period: parsePeriod(custom['count_classes_period']),
    },
    { isCollected, isLeftOut: (number) => excluded.has(String(number)) },
  );
  // If period 1 has `skip_charge` set and period 2 doesn't, the id of period 2 is returned. If no
  // period is charged, it is the id of the membership itself.
  return sold.periods.find(({ skip_charge }) => !skip_charge) ?? sold;
}

function termsIn(request: Fields, context: Context, holding: ClientMembership): Partial<ClientMembership> {
  const owing = parsePrice(request['owing']);
  const unlimited_membership = flag(request['unlimited_membership']);
  const term_count = unlimited_membership ? 0 : parseTerm(request['term_count']);
  // With 3 periods begun, a term of 2 is refused and one of 3 is accepted. An unlimited membership
  // has to be left out of this check, as its term count is 0.
  const begun = holding.periods.filter(({ has_begun }) => has_begun).length;
  // A term has at least one period, so this is about two or more.
  if (!unlimited_membership && term_count < begun)
    throw refuse(`The term can't be shorter than the ${begun} periods that have already begun.`);
  // The price is only passed to `withPrice` if it differs, so that saving the form with the same
  // price leaves it alone. Spreading `false` adds nothing.
  return {
    ...(owing !== holding.owing && withPrice(holding, owing)),
    unlimited_membership,
    term_count,
    ...startOn(holding, request['start_date'], context),
  };
}

/** The start date can only be changed before the first period has begun. */
function startOn(holding: ClientMembership, value: unknown, context: Context): Partial<ClientMembership> {
  // Has to come before the other checks: `termsIn` passes the start date along with each edit, and
  // a membership that has begun could otherwise no longer be edited at all.
  if (value === holding.start_date) return {};
  const start_date = parseStart(value, context);
  if (holding.periods.some(({ has_begun }) => has_begun)) throw refuse('This membership has already begun.');
  return { start_date };
}
