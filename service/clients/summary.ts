/*
 * Answers a request for one client's summary with a single flat object. The handler settles whose
 * summary is wanted, then merges fragments built separately from the ledger, the bookings, the
 * packages and memberships, and the training records. The money fragment is built first, because
 * it is also the whole answer once the client's record is gone. The fragments share no state
 * beyond the context, and they compare dates as text, which works as long as stored times sort in
 * chronological order.
 */
import { format, startOfMonth, subMonths } from 'date-fns';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { assessments } from '../assessments/assessment-record.ts';
import { upcomingPayments } from '../client-payments/upcoming-payments.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dateOf, dayOf, timeOf } from '../core/dates.ts';
import { latestFirst } from '../core/list.ts';
import { flag, idOf } from '../core/values.ts';
import { events, isBooked } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { requireKnownClient } from '../finances/former-clients.ts';
import { chargedIn, dueOf, ledgerOf, moneyText, movesIn, received, receivedIn } from '../finances/ledger.ts';
import type { Ledger, Payment } from '../finances/ledger.ts';
import { SEES_MONEY, seesOwnMoney } from '../finances/rights.ts';
import { onAccountOf } from '../finances/account-of.ts';
import { membershipWriter } from '../packages/membership-writer.ts';
import { nutritionDaysOf } from '../nutrition/assigned-plans.ts';
import { packageWriter } from '../packages/package-writer.ts';
import { clientMemberships, clientPackages, creditsText, isRunning } from '../packages/records.ts';
import { isUpcomingTest, assigned } from '../workouts/assigned-record.ts';

const formatDay = (time: string) => format(dateOf(time), 'dd MMM, yyyy');
/**
 * Sorts a copy, so the caller's list keeps its order. Gives undefined for an empty list.
 */
const latest = (times: readonly string[]) => times.toSorted().at(-1);

export const clientSummary: Area = {
  codes: {
    clientsummary: {
      who: 'both',
      needs: [TrainerConstants.CLIENTS_PERMISSION, ...SEES_MONEY],
      get: (request, context) => {
        // Without an id in the request, a signed-in client gets their own summary. If neither
        // gives an id, the empty string goes on to the check below.
        const id = idOf(request['summary_client_id']) ?? context.clientId ?? '';
        requireKnownClient(context, id);
        // This is `false` for a user who can't see finances. Spreading `false` adds no properties,
        // so the money fields are then absent instead of zero.
        const money = canSeeFinances(context) && financesOf(context, id);
        // Only the finances of a removed client are kept.
        if (!context.clients.find(id)) return { ...money };
        return {
          ...money,
          ...bookingsOf(context, id),
          ...holdingsOf(context, id),
          ...trainingOf(context, id),
        };
      },
    },
  },
};

/**
 * For staff, one of the money rights is enough. The area also admits users who have just the
 * clients permission, and they get the summary without its money fields.
 */
const canSeeFinances = (context: Context): boolean =>
  context.isClient ? seesOwnMoney(context) : SEES_MONEY.some((right) => context.allowed(right));

function financesOf(context: Context, client: string): object {
  const ledger = ledgerOf(context, client);
  return {
    ...totalsOf(ledger, context.now),
    ...lastPaymentOf(ledger),
    ...nextPaymentOf(context, client),
  };
}

function totalsOf(ledger: Ledger, now: Date): object {
  // On 15 March these are the starts of 1 March and 1 February.
  const [thisMonth, lastMonth] = [timeOf(startOfMonth(now)), timeOf(startOfMonth(subMonths(now, 1)))];
  const moves = movesIn(ledger.payments);
  // Includes `from` but excludes `to`, so a payment at the very start of 1 March counts for March
  // and not for February as well. The default '9' sorts after any year up to 8999, and an empty
  // `from` sorts before every date, so `receivedFrom('')` covers the whole ledger.
  const receivedFrom = (from: string, to = '9') =>
    moneyText(addMoney(...moves.filter(({ date }) => date >= from && date < to).map(({ amount }) => amount)));
  return {
    total_paid: receivedFrom(''),
    owing_reconciled: moneyText(chargedIn(ledger)),
    ...dueOf(ledger),
    paid_this_month: receivedFrom(thisMonth),
    paid_last_month: receivedFrom(lastMonth, thisMonth),
    total_transactions: ledger.payments.length + ledger.charges.length,
  };
}

/** The day of an automatic payment. Those of one day are announced as a single payment. */
const automaticDay = ({ date, is_recurring, instalment_date }: Payment): string | null =>
  is_recurring || instalment_date ? date.slice(0, 10) : null;

function lastPaymentOf({ payments }: Ledger): object {
  // Skips entries that brought in no money, so they can't appear as the last payment.
  const last = latestFirst(payments).find((payment) => received(payment) > 0);
  const day = last && automaticDay(last);
  // A manual payment has no automatic day and stands alone. With automatic payments of 40 and 25
  // on the same day, both are kept and the amount is 65. Without any received payment the list is
  // empty.
  const together = payments.filter((one) => one === last || (day && automaticDay(one) === day));
  return {
    last_payment_amount: moneyText(receivedIn(together)),
    last_payment_date: last ? formatDay(last.date) : '',
  };
}

function nextPaymentOf(context: Context, client: string): object {
  // Takes the first entry without sorting, so this relies on the list starting with the next
  // payment due.
  const [next] = upcomingPayments(context, client);
  return {
    next_payment_amount: moneyText(next?.amount ?? 0),
    next_payment_date: next ? formatDay(next.date) : '',
    ...(next && { next_payment_refused: flag(next.has_failed) }),
  };
}

function bookingsOf(context: Context, client: string): object {
  const now = timeOf(context.now);
  // The ascending order matters below: the last past event is the most recent one, and the first
  // upcoming event is the soonest. Cancelled events are left out of the totals too.
  const booked = events(context)
    .where((event) => isBooked(event, client) && !event.cancelled)
    .sort((a, b) => a.date.localeCompare(b.date));
  // An event that starts at this very moment counts as upcoming, so no event is in both groups or
  // in neither.
  const upcoming = booked.filter(({ date }) => date >= now);
  const last = booked.findLast(({ date }) => date < now);
  const [next] = upcoming;
  const count = (list: readonly Event[], isClass: 0 | 1) =>
    list.filter(({ is_class }) => is_class === isClass).length;
  const typeName = (event: Event | undefined) => (event ? (event.is_class ? 'Class' : 'Session') : '');
  return {
    last_booking: last ? { date: last.date } : null,
    next_booking: next ? { date: next.date } : null,
    last_booking_under_text: typeName(last),
    next_booking_under_text: typeName(next),
    total_booking_sessions: count(booked, 0),
    total_booking_clases: count(booked, 1),
    upcoming_events_count: upcoming.length,
    upcoming_sessions: count(upcoming, 0),
    upcoming_clases: count(upcoming, 1),
  };
}

function holdingsOf(context: Context, client: string): object {
  // Matches by account instead of comparing `client_id` directly, which is why each entry below
  // states whose it is.
  const isTheirs = onAccountOf(context, client);
  return {
    packages: clientPackages(context)
      .where((holding) => isTheirs(holding) && isRunning(holding))
      .map(packageWriter(context))
      .map((holding) => ({
        client_id: holding.client_id,
        package_name: holding.name,
        cost: moneyText(holding.owing),
        sessions: creditsText(holding.count_sessions, holding.count_sessions_leave),
        classes: creditsText(holding.count_classes, holding.count_classes_leave),
        ...(holding.expiry_date && { '0': formatDay(holding.expiry_date) }),
      })),
    memberships: clientMemberships(context)
      .where((holding) => isTheirs(holding) && isRunning(holding))
      .map(membershipWriter(context))
      .map((holding) => ({
        client_id: holding.client_id,
        client_membership_name: holding.membership_name,
        payment: context.price(holding.payment_amount),
        date: formatDay(holding.start_date),
        // `end_date` is the first day after it.
        duration: holding.end_date ? `until ${formatDay(addDays(holding.end_date, -1))}` : 'rollover',
        sessions: holding.sessions,
        classes: holding.classes,
      })),
  };
}

function trainingOf(context: Context, client: string): object {
  const isTheirs = ({ client_id }: { readonly client_id: string }) => client_id === client;
  const today = dayOf(context.now);
  const workouts = assigned(context).where(isTheirs);
  // Includes plans without a date, so `unscheduled_workout` is a part of `upcoming_workout` and
  // the two must not be added together.
  const ahead = workouts.filter(isUpcomingTest(context));
  // Entries can be empty. Those count towards `nutrition_assigns` but not as upcoming, whereas a
  // day equal to today does count as upcoming.
  const nutritionDays = nutritionDaysOf(context, client);
  const measured = assessments(context).where(isTheirs);
  const last = latest(measured.map(({ date }) => date));
  return {
    workout_assigns: workouts.length,
    nutrition_assigns: nutritionDays.length,
    upcoming_workout: ahead.length,
    // Those without a date.
    unscheduled_workout: ahead.filter((plan) => plan.assigned_date === null).length,
    upcoming_nutrition: nutritionDays.filter((day) => day && day >= today).length,
    assessments_count: measured.length,
    last_assessment: last ? { date: last } : null,
  };
}
