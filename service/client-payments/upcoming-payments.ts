import { addDays } from 'date-fns';
import { addMoney, splitMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { ledgerOf, payments } from '../finances/ledger.ts';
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
import { findSpare, soldTerms } from '../packages/renewal.ts';
import { automaticPaymentsOf } from './collecting.ts';
import { retryDue } from './update-payments.ts';
import { advanceDue, hasStrandedPayments, recurringPayments } from './recurring-periods.ts';

/** The payments that will be collected on one day. */
interface UpcomingPayment {
  readonly date: string;
  readonly amount: number;
  /** Whether some of it was declined before. */
  readonly has_failed: boolean;
}

type Planned = Due & { readonly has_failed?: boolean };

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
  const suspended = suspensionsOf(context, clientId);
  const tomorrow = dayOf(addDays(context.now, 1));
  /** The first day that isn't suspended: tomorrow at the earliest, as today's payments have been collected. */
  const freeDay = (day: string, schedule: string | null = null): string | null => {
    if (day < tomorrow) return freeDay(tomorrow, schedule);
    const suspension = suspended.find((one) => coversDay(one, schedule, day));
    return suspension ? suspension.to && freeDay(suspension.to, schedule) : day;
  };
  const isFree = ({ date, amount, schedule_id }: Due) => amount > 0 && freeDay(date, schedule_id) === date;
  /** Payments held by a suspension are collected with the next payment, or on their own if there is none. */
  const caughtUp = ({ ahead, held, last }: Schedule, others: readonly Schedule[] = []): Due[] => {
    if (!collectsAfterSuspension(context)) return [];
    const next = [...ahead, ...others.flatMap((other) => other.ahead)].filter(isFree);
    const suspendedAhead = ahead.filter((due) => !isFree(due)).map((due) => ({ ...due, minimum: 0 }));
    return [...held, ...suspendedAhead].flatMap((due) => {
      const date = next.find((one) => one.date > due.date)?.date ?? (last && freeDay(last, due.schedule_id));
      return date ? [{ ...due, date, adds: 0, minimum: due.item_id ? 0 : due.minimum }] : [];
    });
  };

  // A suspension may still hold payments of a membership that has ended.
  const memberships = clientMemberships(context)
    .where(
      (holding) =>
        isTheirs(holding) &&
        holding.clientpay_recurring_payment_id !== null &&
        (isRunning(holding) || (holding.type === 'finished' && hasStrandedPayments(holding))),
    )
    .map((holding) =>
      scheduleOf(holding, !holding.unlimited_membership, (period) => {
        const due = dueFor(holding, period);
        return { ...due, adds: owedFor(period), minimum: due.amount };
      }),
    );
  // Memberships that are paid by hand use up the client's credit, which would otherwise lower the next payments.
  const chargedOnly = clientMemberships(context)
    .where((holding) => isTheirs(holding) && isRunning(holding) && !isLinked(holding))
    .map((holding) =>
      scheduleOf(holding, false, (period) => ({
        date: period.from,
        amount: 0,
        adds: isPrepaid(holding, period) ? 0 : owedFor(period),
      })),
    );
  const recurring = recurringPayments(context)
    .where((schedule) => isTheirs(schedule) && (!schedule.is_over || hasStrandedPayments(schedule)))
    .map((schedule) =>
      scheduleOf(schedule, Boolean(schedule.term_count || schedule.end_date), (period) => {
        const due = period.deleted ? { amount: 0 } : advanceDue(context, schedule, period);
        return { ...due, date: period.from, schedule_id: schedule.id };
      }),
    );
  const automatic = automaticPaymentsOf(context, clientId);
  const declined = automatic.memberships.flatMap((holding) => {
    const date = freeDay(tomorrow, holding.clientpay_recurring_payment_id);
    if (!date || isPausedOn(holding, date)) return [];
    return holding.periods
      .filter((period) => isCollectedAgain(context, clientId, period))
      .map((period) => ({ ...dueFor(holding, period), date, has_failed: true }));
  });
  const ledger = ledgerOf(context, clientId);
  const instalments = automatic.packages.flatMap((holding) =>
    openInstalments(ledger, holding).flatMap((instalment) => {
      const { date: planned, amount, has_failed } = instalment;
      const date = !needsNewMethod(context, holding, instalment) && freeDay(planned);
      const adds = planned < tomorrow ? 0 : amount;
      return date ? [{ date, amount, item_id: holding.id, adds, has_failed: Boolean(has_failed) }] : [];
    }),
  );
  // A package also renews earlier if its credits are used up.
  const renewals = automatic.renewals.flatMap((holding) => {
    const { expiry_date: end } = holding;
    const date = end && !findSpare(context, holding, end) && freeDay(end);
    const [amount = 0] = splitMoney(soldTerms(holding).price, holding.renewal_payments);
    return date ? [{ date, amount, adds: amount }] : [];
  });
  return [
    ...chargedOnly.flatMap(({ ahead }) => ahead),
    ...memberships.flatMap((one) => [...one.ahead, ...caughtUp(one)]),
    ...declined,
    ...instalments,
    ...renewals,
    ...recurring.flatMap(({ ahead }) => ahead),
    ...recurring.flatMap((one) => caughtUp(one, recurring)),
    ...payments(context)
      .where((one) => Boolean(one.retry_on) && isTheirs(one))
      .map((payment) => ({ ...retryDue(context, payment), has_failed: true })),
  ];
}
