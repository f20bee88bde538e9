/*
 * Forecasts the amounts that will be taken from a client's stored payment method, one row per day.
 * Memberships, package instalments, recurring payments and retries are first turned into dues of
 * one shape, and dues that a suspension holds get a later date or none. The dues are then sorted
 * and passed to amountsToCollect as one list, so that the amounts are worked out together. Its
 * results are matched to the dues by position and added up by day.
 */
import { addDays } from 'date-fns';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { ledgerOf, payments } from '../finances/ledger.ts';
import { hasStored, payTypeFor } from '../finances/stored-ways.ts';
import { collectsAfterSuspension, holdsOn, suspensionsOf } from '../finances/suspensions.ts';
import { onAccountOf } from '../finances/whose-money.ts';
import { openInstalments, amountsToCollect } from '../packages/falling-due.ts';
import type { Due } from '../packages/falling-due.ts';
import { asCharged, dueFor, isLinked } from '../packages/membership-periods.ts';
import { isPausedOn, owedFor } from '../packages/periods.ts';
import type { Pause, Span } from '../packages/periods.ts';
import { clientMemberships } from '../packages/records.ts';
import { collectedFrom } from './collecting.ts';
import { dueAgain } from './hear-of-payments.ts';
import { dueAhead, isLeft, recurringPayments } from './recurring-periods.ts';

/** What will be taken on one day. */
interface Coming {
  readonly date: string;
  readonly amount: number;
  /** Some of it was refused before. */
  readonly has_failed: boolean;
}

/**
 * Only instalments and retries set the flag. For the others it counts as false when the rows are
 * built.
 */
type Planned = Due & { readonly has_failed?: boolean };

/** What is taken again and again. */
interface Schedule {
  /**
   * Periods that haven't begun, without those whose first day lies in a pause.
   */
  readonly ahead: readonly Due[];
  /** What a suspension has kept from being taken. */
  readonly held: readonly Due[];
  /** When its last payment falls due; nothing for one that rolls over. */
  readonly last: string | undefined;
}

/**
 * What the periods of memberships and recurring payments have in common, so that scheduleOf can
 * serve both.
 */
type Period = Span & { readonly has_begun: 0 | 1; readonly is_held?: 0 | 1 };

/**
 * A payment falls due when its period begins, so `last` is the start of the final period. This
 * relies on the periods being in date order.
 */
const scheduleOf = <P extends Period>(
  held: Pause & { readonly periods: readonly P[] },
  isEnding: boolean,
  dueFor: (period: P) => Due,
): Schedule => ({
  ahead: held.periods.filter(({ from, has_begun }) => !has_begun && !isPausedOn(held, from)).map(dueFor),
  held: held.periods.filter(({ is_held }) => is_held).map(dueFor),
  last: isEnding ? held.periods.at(-1)?.from : undefined,
});

/** What will be taken, earliest first. */
export function comingPayments(context: Context, clientId: string): Coming[] {
  if (!payTypeFor(context, clientId)) return [];
  const isTheirs = onAccountOf(context, clientId);
  const suspended = suspensionsOf(context, clientId);
  const tomorrow = dayOf(addDays(context.now, 1));
  /** The first day on which it isn't suspended: today's payments have been taken. */
  const freeDay = (day: string, schedule: string | null = null): string | null => {
    // Days before tomorrow count as tomorrow. If a suspension holds that day, the search goes on
    // from its `to`, where another may apply. With tomorrow on 5 May and a suspension until 20
    // May, a due of 2 May moves to 20 May. One without an end gives null. The recursion only ends
    // if holdsOn doesn't count `to` as held by the same suspension.
    if (day < tomorrow) return freeDay(tomorrow, schedule);
    const held = suspended.find((one) => holdsOn(one, schedule, day));
    return held ? held.to && freeDay(held.to, schedule) : day;
  };
  // True only if freeDay leaves the date alone, so a date before tomorrow is never free, and
  // neither is a due of 0.
  const isFree = ({ date, amount, schedule_id }: Due) => amount > 0 && freeDay(date, schedule_id) === date;
  /** What a suspension holds goes with the next payment that it doesn't hold, or by itself when none is to come. */
  const caughtUp = ({ ahead, held, last }: Schedule, others: readonly Schedule[] = []): Due[] => {
    if (!collectsAfterSuspension(context)) return [];
    const next = [...ahead, ...others.flatMap((other) => other.ahead)].filter(isFree);
    // A minimum of 0 no longer asks for the full amount, which only applies to a payment on its
    // own day.
    const suspendedAhead = ahead.filter((due) => !isFree(due)).map((due) => ({ ...due, minimum: 0 }));
    return [...held, ...suspendedAhead].flatMap((due) => {
      // A due held on 1 March goes with a free payment on 1 April. If none follows, it waits for
      // the first free day from `last`. A rollover has no `last`, so the due is left out.
      const date = next.find((one) => one.date > due.date)?.date ?? (last && freeDay(last, due.schedule_id));
      // An upcoming due that is suspended also stays in the list on its own date with its own
      // `adds`, so 0 here keeps it from being counted twice.
      return date ? [{ ...due, date, adds: 0, minimum: due.item_id ? 0 : due.minimum }] : [];
    });
  };

  // What is over may have left something that a suspension holds.
  const memberships = clientMemberships(context)
    .where((held) => isTheirs(held) && (isLinked(held) || (held.type === 'finished' && isLeft(held))))
    .map((held) =>
      scheduleOf(asCharged(context, held), !held.unlimited_membership, (period) => {
        const due = dueFor(held, period);
        return { ...due, item_id: period.id, adds: owedFor(period), minimum: due.amount };
      }),
    );
  const recurring = recurringPayments(context)
    .where((held) => isTheirs(held) && (!held.is_over || isLeft(held)))
    .map((held) =>
      scheduleOf(held, Boolean(held.term_count || held.end_date), (period) => {
        // A deleted period becomes a due of 0, which isFree rejects, so no held payment is moved
        // to its day.
        const due = period.deleted ? { amount: 0 } : dueAhead(context, held, period);
        return { ...due, date: period.from, schedule_id: held.id };
      }),
    );
  const ledger = ledgerOf(context, clientId);
  const dues: Planned[] = [
    ...memberships.flatMap((one) => [...one.ahead, ...caughtUp(one)]),
    ...collectedFrom(context, clientId).packages.flatMap((held) =>
      openInstalments(ledger, held).flatMap(({ date: planned, amount, has_failed }) => {
        const date = freeDay(planned);
        // With tomorrow on 10 May, an open instalment of 50 planned for 3 May is listed on 10 May
        // with `adds` 0, while one planned for 12 May adds its 50.
        const adds = planned < tomorrow ? 0 : amount;
        return date ? [{ date, amount, item_id: held.id, adds, has_failed: Boolean(has_failed) }] : [];
      }),
    ),
    ...recurring.flatMap((one) => [...one.ahead, ...caughtUp(one, recurring)]),
    ...payments(context)
      .where((one) => Boolean(one.retry_on) && isTheirs(one) && hasStored(context, clientId, one.type))
      .map((payment) => ({ ...dueAgain(context, payment), has_failed: true })),
  ].sort((one, other) => one.date.localeCompare(other.date));
  const taken = amountsToCollect(context, clientId, dues);
  // The amounts belong to the dues by index, so the list must not be filtered or sorted again
  // after amountsToCollect.
  const rows = dues.map(({ date, has_failed = false }, at) => ({ date, has_failed, amount: taken[at] ?? 0 }));
  // Map.groupBy keeps the order in which days first appear, so the sorted dues give ascending
  // days. Rows without an amount are removed first, so they neither create a day nor mark it as
  // failed.
  return [
    ...Map.groupBy(
      rows.filter(({ amount }) => amount),
      ({ date }) => date,
    ),
  ].map(([date, parts]) => ({
    date,
    amount: addMoney(...parts.map(({ amount }) => amount)),
    has_failed: parts.some(({ has_failed }) => has_failed),
  }));
}
