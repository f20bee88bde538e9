/*
 * Answers the requests about a client's recurring payments and does the daily work around them. A
 * linked membership appears in the same list, so requests that change a price, a category or a
 * single period first find out which kind the id belongs to: those for memberships go on to the
 * membership code, and the others end in `saveRecurring`. An ended payment refuses further changes
 * and can only be deleted. The daily steps work on the same stored periods and depend on their
 * order.
 */
import { dayOfMidnight } from '../../src/app/core/records/clock.ts';
import { clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayOf, shownIn } from '../core/dates.ts';
import { byMode, latestFirst, recordFor, requiredName } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { requireNotPast, parseStart } from '../core/terms.ts';
import { fieldsOf, momentOf, pageOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { amountIn, categoryIn } from '../finances/fields.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { endRetries } from '../finances/collect.ts';
import { requirePaymentMethod, FOR_CLIENTS, requestedAccount } from '../finances/stored-payment-methods.ts';
import { requireNoSuspension } from '../finances/suspensions.ts';
import { accountOf } from '../finances/account-of.ts';
import {
  restorePeriod,
  retryPeriod,
  setPeriodAmount,
  skipPeriod,
  withPrice,
} from '../packages/membership-changes.ts';
import { isLinked, saveMembership } from '../packages/membership-periods.ts';
import { reopenInstalments } from '../packages/package-sale.ts';
import { findPeriod, NOTHING_OWED, pauseIn, retryReply } from '../packages/period-requests.ts';
import { NO_PAUSE } from '../packages/periods.ts';
import { clientMemberships, followsPrice } from '../packages/records.ts';
import type { ClientMembership } from '../packages/records.ts';
import { updatePayments } from './update-payments.ts';
import {
  endRecurring,
  newRecurring,
  payRecurring,
  plannedPeriods,
  recurringPayments,
  updateRecurringPayments,
  saveRecurring,
  stateIn,
  termsIn,
} from './recurring-periods.ts';
import type { Recurring, RecurringPeriod } from './recurring-periods.ts';
import { formatDayBefore, membershipRow, recurringRow, formatDay } from './recurring-rows.ts';
import { collectFees, collectStrandedPayments } from './suspended-payments.ts';

const requestedRecurring = (request: Fields, context: Context, name = 'id') =>
  recordFor(context, recurringPayments, request[name]);

/**
 * Guards each change that needs a payment still going on. Deleting needs the opposite and so looks
 * the record up by itself.
 */
function running(request: Fields, context: Context): Stored<Recurring> {
  const schedule = requestedRecurring(request, context);
  if (schedule.is_over) throw refuse('This recurring payment has ended.');
  return schedule;
}

/** The membership that the payment belongs to, if any. */
function requestedMembership({ id }: Fields, context: Context): Stored<ClientMembership> | undefined {
  // A linked membership stores the id under which its payments are listed. Finding none is no
  // error: the caller then takes the id for that of a recurring payment.
  const [holding] = clientMemberships(context).where(
    (holding) => isLinked(holding) && holding.clientpay_recurring_payment_id === text(id),
  );
  return holding && recordFor(context, clientMemberships, holding.id);
}

const savePeriod = (context: Context, schedule: Stored<Recurring>, changed: RecurringPeriod) =>
  saveRecurring(context, schedule, {
    periods: schedule.periods.map((period) => (period.id === changed.id ? changed : period)),
  });

/** Changes a period that hasn't begun. A failed one can only be retried. */
function changePeriod(
  changes: (request: Fields) => Partial<RecurringPeriod>,
  ofMembership: (request: Fields, context: Context) => void,
) {
  return (request: Fields, context: Context): void => {
    const found = findPeriod(context, recurringPayments, request['id']);
    // An unknown id isn't refused here, because it may be a period of a membership.
    if (!found) return ofMembership(request, context);
    const { holding: schedule, period } = found;
    if (schedule.is_over || period.has_begun) throw refuse('This period can no longer be changed.');
    // The changes are read only after the checks, and they override just the fields they name.
    // Undeleting sets `deleted` to 0 and leaves a price of its own in place.
    savePeriod(context, schedule, { ...period, ...changes(request) });
  };
}

const periodPrice = ({ new_price }: Fields) => amountIn(new_price, 'Please enter an amount.');

/** Reads the days of a period from its two midnights in seconds. Older apps send the phone's midnights. */
const daysOfKey = (context: Context) => (key: unknown) =>
  text(key)
    .split('-')
    .map((moment) => {
      const seconds = momentOf(moment);
      const [day = '', time] = shownIn(context.business.timezone, seconds).split(' ');
      // A midnight of the business gives its day directly. Any other time is taken as a midnight
      // elsewhere, whose day `dayOfMidnight` finds. The two days are joined as `2026-03-17
      // 2026-03-24`, the form that `add` compares with.
      return time === '00:00:00' ? day : dayOfMidnight(seconds);
    })
    .join(' ');

function add(request: Fields, context: Context): void {
  const client_id = accountOf(context, clientFor(context, request['client_id']).id);
  requirePaymentMethod(context, client_id);
  const data = fieldsOf(request['recurring_data']);
  const start_date = requireNotPast(parseStart(data['payment_start_date'], context), context);
  const values = newRecurring({
    client_id,
    name: requiredName(data['name']),
    start_date,
    ...termsIn(data),
    category_id: categoryIn(data['payment_category_id'], context),
  });
  // A missing value, a single key and a list all become a flat list, and a repeated key counts
  // once.
  const skipped = new Set([request['recurring_excluded_timeframes'] ?? []].flat().map(daysOfKey(context)));
  // `delete` tells whether the key was there and strikes it off in one step. What is left
  // afterwards matched no period.
  const periods = plannedPeriods(context, values).map((period) =>
    skipped.delete(`${period.from} ${period.to}`) ? ({ ...period, deleted: 1 } as const) : period,
  );
  // Never collect a payment that the user has chosen to skip.
  if (skipped.size) throw refuse("The periods you want to skip aren't part of this payment.");
  // Stored only now, after the last check, so a refused request leaves no record behind. The
  // periods follow in a second step, as `saveRecurring` needs the stored record.
  const added = recurringPayments(context).add(values);
  saveRecurring(context, added, { periods });
}

function retry(request: Fields, context: Context): object {
  const found = findPeriod(context, recurringPayments, request['item_id']);
  if (!found) return retryPeriod(request['item_id'], context);
  const { holding: schedule, period } = found;
  if (schedule.is_over || !stateIn(context, period).failed)
    throw refuse("There's no failed payment to retry for this period.");
  requirePaymentMethod(context, schedule.client_id);
  requireNoSuspension(context, schedule.client_id, schedule.id);
  const tried = payRecurring(context, schedule, period);
  // The same object back means that nothing was collected or refused, so there is nothing to save.
  if (tried === period) return NOTHING_OWED;
  // The retries planned for the period end with the try by hand. Its result is saved even if the
  // card is declined again, and the reply is made from it.
  endRetries(context, period);
  savePeriod(context, schedule, tried);
  return retryReply(context, tried, stateIn(context, tried));
}

const needs = TAKES_MONEY;

export const recurring: Area = {
  daily: (context) => {
    // Comes before the day's own payments, so it judges by the periods as stored so far whether a
    // held payment can still go along with a later one.
    collectStrandedPayments(context);
    updateRecurringPayments(context);
    collectFees(context);
    // Runs last, because payments of past days have to be made first.
    updatePayments(context);
    reopenInstalments(context);
  },
  codes: {
    recurring_payments: {
      ...FOR_CLIENTS,
      hiddenBy: 'hide_payments',
      get: (request, context) => {
        const client = requestedAccount(context, request).id;
        // Both kinds are merged and sorted before the page is cut, so the offset counts across
        // them. Only the rows of the page are then formatted.
        const rows = latestFirst([
          ...recurringPayments(context).where(({ client_id }) => client_id === client),
          ...clientMemberships(context).where((holding) => holding.client_id === client && isLinked(holding)),
        ]);
        return pageOf(rows, request).map((schedule) =>
          'membership_id' in schedule ? membershipRow(context, schedule) : recurringRow(context, schedule),
        );
      },
    },
    payments_periods_dates: {
      needs,
      get: (request, context) => {
        const { periods } = requestedRecurring(request, context, 'rec_payment_id');
        const day = dayOf(context.now);
        const upcoming = periods.filter(({ has_begun }) => !has_begun);
        // The choices for the start leave out periods that have begun, while those for the end
        // keep the current one. As `to` is the first day after a period, the day before it is
        // shown: 6 April for 7 April.
        const unfinished = periods.filter(({ to }) => to > day);
        return {
          periods_dates_from: Object.fromEntries(upcoming.map(({ id, from }) => [id, formatDay(from)])),
          periods_dates_to: Object.fromEntries(unfinished.map(({ id, to }) => [id, formatDayBefore(to)])),
        };
      },
    },
    recurring_payment: { needs, set: add },
    recurring_payment_list: {
      needs,
      set: byMode({
        save: changePeriod(
          (request) => ({ amount: periodPrice(request), has_own_amount: 1 }),
          (request, context) => setPeriodAmount(request['id'], periodPrice(request), context),
        ),
        delete: changePeriod(
          () => ({ deleted: 1 }),
          ({ id }, context) => skipPeriod(id, { skip_charge: 1, skip_credits: 0, susp_fee: 0 }, context),
        ),
        undelete: changePeriod(
          () => ({ deleted: 0 }),
          ({ id }, context) => restorePeriod(id, context),
        ),
      }),
    },
    recurring_payment_amount: {
      needs,
      set: (request, context) => {
        const amount = amountIn(request['payment_amount'], 'Payment amount must be above  0');
        const membership = requestedMembership(request, context);
        if (membership) return void saveMembership(context, membership, withPrice(membership, amount));
        const schedule = running(request, context);
        // Periods that don't follow the price, such as those with a price of their own, stay as
        // they are. The amount is saved beside them, so that periods planned later cost the same.
        const periods = schedule.periods.map((period) =>
          followsPrice(period) ? { ...period, amount } : period,
        );
        saveRecurring(context, schedule, { amount, periods });
      },
    },
    recurring_payment_category: {
      needs,
      set: (request, context) => {
        const category_id = categoryIn(request['payment_category_id'], context);
        const membership = requestedMembership(request, context);
        if (membership) return void saveMembership(context, membership, { payment_category_id: category_id });
        saveRecurring(context, running(request, context), { category_id });
      },
    },
    retry_charge: { needs, set: retry },
    manage_recurring_payment: {
      needs,
      set: byMode({
        pause: (request, context) => {
          const schedule = running(request, context);
          saveRecurring(context, schedule, pauseIn(request, schedule.periods, dayOf(context.now)));
        },
        // Lifts the pause for what is to come. Periods that it has already covered stay
        // uncollected.
        resume: (request, context) => saveRecurring(context, running(request, context), NO_PAUSE),
        cancel: (request, context) => {
          const schedule = running(request, context);
          // Without this, a failed period could still be retried after the payment has ended.
          for (const period of schedule.periods) endRetries(context, period);
          endRecurring(context, schedule);
        },
        delete: (request, context) => {
          const { id, is_over } = requestedRecurring(request, context);
          // A running payment takes two steps to remove, and the money already collected stays on
          // the account.
          if (!is_over) throw refuse('Please cancel this recurring payment first.');
          recurringPayments(context).remove(id);
        },
      }),
    },
  },
};
