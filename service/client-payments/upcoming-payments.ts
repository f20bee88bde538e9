import { addDays } from 'date-fns';
import { addMoney, splitMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { ledgerOf, payments } from '../finances/ledger.ts';
import type { Ledger } from '../finances/ledger.ts';
import { storedPaymentType } from '../finances/stored-payment-methods.ts';
import { collectsAfterSuspension, coversDay, suspensionsOf } from '../finances/suspensions.ts';
import { onAccountOf } from '../finances/account-of.ts';
import { openInstalments, amountsToCollect } from '../packages/falling-due.ts';
import type { Due } from '../packages/falling-due.ts';
import { dueFor, isLinked, isPrepaid } from '../packages/membership-periods.ts';
import { needsNewMethod } from '../packages/package-sale.ts';
import { isCollectedAgain } from '../packages/period-payments.ts';
import { isPausedOn, owedFor } from '../packages/periods.ts';
import type { Pause, Span } from '../packages/periods.ts';
import { clientMemberships, isRunning } from '../packages/records.ts';
import type { ClientMembership, ClientPackage } from '../packages/records.ts';
import { findSpare, soldTerms } from '../packages/renewal.ts';
import { automaticPaymentsOf } from './collecting.ts';
import { retryDue } from './update-payments.ts';
import { advanceDue, hasStrandedPayments, recurringPayments } from './recurring-periods.ts';
import type { Recurring } from './recurring-periods.ts';

/** The payments that will be collected on one day. */
interface UpcomingPayment {
  readonly date: string;
  readonly amount: number;
  /** Whether some of it was declined before. */
  readonly has_failed: boolean;
}

type Planned = Due & { readonly has_failed?: boolean };

/** Returns the payments that will be collected automatically, earliest first. */
export function upcomingPayments(context: Context, clientId: string): UpcomingPayment[] {
  if (!storedPaymentType(context, clientId)) return [];
  const planned = plannedPayments(context, clientId).sort((a, b) => a.date.localeCompare(b.date));
  const amounts = amountsToCollect(context, clientId, planned);
  const collected = planned
    .map(({ date, has_failed = false }, index) => ({ date, has_failed, amount: amounts[index] ?? 0 }))
    .filter(({ amount }) => amount);
  return [...Map.groupBy(collected, ({ date }) => date)].map(([date, parts]) => ({
    date,
    amount: addMoney(...parts.map(({ amount }) => amount)),
    has_failed: parts.some(({ has_failed }) => has_failed),
  }));
}

/** The payments that are planned, although the client may owe less by then. */
function plannedPayments(context: Context, clientId: string): Planned[] {
  const isTheirs = onAccountOf(context, clientId);
  const freeDay = freeDaysOf(context, clientId);
  const ledger = ledgerOf(context, clientId);
  const { memberships, packages, renewals } = automaticPaymentsOf(context, clientId);
  const sold = clientMemberships(context).where(isTheirs);
  return [
    ...sold.flatMap((holding) => chargesPaidByHand(holding)),
    ...sold.flatMap((holding) => membershipPayments(context, holding, freeDay)),
    ...memberships.flatMap((holding) => declinedPeriods(context, holding, freeDay)),
    ...packages.flatMap((holding) => instalments(context, holding, ledger, freeDay)),
    ...renewals.flatMap((holding) => renewal(context, holding, freeDay)),
    ...advancePayments(context, recurringPayments(context).where(isTheirs), freeDay),
    ...payments(context)
      .where((payment) => Boolean(payment.retry_on) && isTheirs(payment))
      .map((payment) => ({ ...retryDue(context, payment), has_failed: true })),
  ];
}

/** Returns the first day that isn't suspended, from the given one on. Null if it isn't known yet. */
type FreeDay = (day: string, schedule?: string | null) => string | null;

function freeDaysOf(context: Context, clientId: string): FreeDay {
  const suspended = suspensionsOf(context, clientId);
  const tomorrow = dayOf(addDays(context.now, 1));
  const freeDay: FreeDay = (day, schedule = null) => {
    // Today's payments have been collected.
    if (day < tomorrow) return freeDay(tomorrow, schedule);
    const suspension = suspended.find((one) => coversDay(one, schedule, day));
    return suspension ? suspension.to && freeDay(suspension.to, schedule) : day;
  };
  return freeDay;
}

/** The payments of a membership, or of another recurring payment. */
interface Schedule {
  readonly ahead: readonly Due[];
  /** Payments that a suspension has prevented. */
  readonly held: readonly Due[];
  /** The day of the last payment, or undefined for a rollover. */
  readonly last: string | undefined;
}

type Period = Span & { readonly has_begun: 0 | 1; readonly is_held?: 0 | 1 };

const scheduleOf = <P extends Period>(
  schedule: Pause & { readonly periods: readonly P[] },
  isEnding: boolean,
  toDue: (period: P) => Due,
): Schedule => ({
  ahead: schedule.periods
    .filter(({ from, has_begun }) => !has_begun && !isPausedOn(schedule, from))
    .map(toDue),
  held: schedule.periods.filter(({ is_held }) => is_held).map(toDue),
  last: isEnding ? schedule.periods.at(-1)?.from : undefined,
});

/** Payments held by a suspension are collected with the next payment, or on their own if there is none. */
function heldPayments(
  context: Context,
  { ahead, held, last }: Schedule,
  freeDay: FreeDay,
  others: readonly Schedule[] = [],
): Due[] {
  if (!collectsAfterSuspension(context)) return [];
  const isFree = ({ date, amount, schedule_id }: Due) => amount > 0 && freeDay(date, schedule_id) === date;
  const next = [...ahead, ...others.flatMap((other) => other.ahead)].filter(isFree);
  const heldLater = ahead.filter((due) => !isFree(due)).map((due) => ({ ...due, minimum: 0 }));
  return [...held, ...heldLater].flatMap((due) => {
    const date = next.find((one) => one.date > due.date)?.date ?? (last && freeDay(last, due.schedule_id));
    return date ? [{ ...due, date, adds: 0, minimum: due.item_id ? 0 : due.minimum }] : [];
  });
}

/** The charges of a membership that is paid by hand. They use up credit, which would otherwise lower the next payments. */
function chargesPaidByHand(holding: ClientMembership): readonly Due[] {
  if (!isRunning(holding) || isLinked(holding)) return [];
  const { ahead } = scheduleOf(holding, false, (period) => ({
    date: period.from,
    amount: 0,
    adds: isPrepaid(holding, period) ? 0 : owedFor(period),
  }));
  return ahead;
}

function membershipPayments(context: Context, holding: ClientMembership, freeDay: FreeDay): Due[] {
  // A suspension may still hold payments of a membership that has ended.
  const isCollected = isRunning(holding) || (holding.type === 'finished' && hasStrandedPayments(holding));
  if (!isCollected || holding.clientpay_recurring_payment_id === null) return [];
  const schedule = scheduleOf(holding, !holding.unlimited_membership, (period) => {
    const due = dueFor(holding, period);
    return { ...due, adds: owedFor(period), minimum: due.amount };
  });
  return [...schedule.ahead, ...heldPayments(context, schedule, freeDay)];
}

/** Payments of a membership that are collected again from another card or account. */
function declinedPeriods(context: Context, holding: ClientMembership, freeDay: FreeDay): Planned[] {
  const { client_id, clientpay_recurring_payment_id: schedule, periods } = holding;
  const date = freeDay(dayOf(context.now), schedule);
  if (!date || isPausedOn(holding, date)) return [];
  return periods
    .filter((period) => isCollectedAgain(context, client_id, period))
    .map((period) => ({ ...dueFor(holding, period), date, has_failed: true }));
}

function instalments(
  context: Context,
  holding: Stored<ClientPackage>,
  ledger: Ledger,
  freeDay: FreeDay,
): Planned[] {
  return openInstalments(ledger, holding).flatMap((instalment) => {
    const { date: planned, amount, has_failed } = instalment;
    const date = !needsNewMethod(context, holding, instalment) && freeDay(planned);
    const adds = planned > dayOf(context.now) ? amount : 0;
    return date ? [{ date, amount, item_id: holding.id, adds, has_failed: Boolean(has_failed) }] : [];
  });
}

/** The first payment for a package that renews when it expires. It also renews earlier if its credits are used up. */
function renewal(context: Context, holding: Stored<ClientPackage>, freeDay: FreeDay): Due[] {
  const { expiry_date: end } = holding;
  const date = end && !findSpare(context, holding, end) && freeDay(end);
  const [amount = 0] = splitMoney(soldTerms(holding).price, holding.renewal_payments);
  return date ? [{ date, amount, adds: amount }] : [];
}

function advancePayments(context: Context, recurring: readonly Stored<Recurring>[], freeDay: FreeDay): Due[] {
  const schedules = recurring
    .filter((schedule) => !schedule.is_over || hasStrandedPayments(schedule))
    .map((schedule) =>
      scheduleOf(schedule, Boolean(schedule.term_count || schedule.end_date), (period) => {
        const due = period.deleted ? { amount: 0 } : advanceDue(context, schedule, period);
        return { ...due, date: period.from, schedule_id: schedule.id };
      }),
    );
  return [
    ...schedules.flatMap(({ ahead }) => ahead),
    ...schedules.flatMap((schedule) => heldPayments(context, schedule, freeDay, schedules)),
  ];
}
