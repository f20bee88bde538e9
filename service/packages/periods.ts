import { addDays, differenceInCalendarDays } from 'date-fns';
import { splitMoney } from '../../src/app/core/records/money.ts';
import { daysFrom, daysLater } from '../../src/app/core/records/periods.ts';
import { PERIODS_AHEAD } from '../../src/app/finances/recurring/recurring-spans.ts';
import { dateOf, dayOf, secondsOf } from '../core/dates.ts';

/** Days are "yyyy-MM-dd", and `to` is the first day after. */
export interface Span {
  readonly from: string;
  readonly to: string;
}

/** Both midnights in seconds, as the app expects them. */
export const secondsAt = ({ from, to }: Span) => ({
  from: secondsOf(dateOf(from)),
  to: secondsOf(dateOf(to)),
});

export function spansOf(start: string, period: string, count: number): Span[] {
  const dayAt = daysFrom(start, period);
  const days = Array.from({ length: count + 1 }, (_, index) => dayAt(index));
  return days.slice(1).map((to, index) => ({ from: days[index] ?? to, to }));
}

/** All periods that begin before `end`. */
export function spansBefore(start: string, period: string, end: string): Span[] {
  const dayAt = daysFrom(start, period);
  const spans: Span[] = [];
  for (let from = dayAt(0), to; from < end; from = to) {
    to = dayAt(spans.length + 1);
    spans.push({ from, to });
  }
  return spans;
}

/** All periods that have begun, and the next `PERIODS_AHEAD`. */
export function rolloverSpans(start: string, period: string, today: string): Span[] {
  const begun = spansBefore(start, period, dayOf(addDays(dateOf(today), 1))).length;
  return spansOf(start, period, begun + PERIODS_AHEAD);
}

export interface Pause {
  readonly pause_date_from: string | null;
  /** The first day after the pause, or null if it lasts until it is ended. */
  readonly pause_date_to: string | null;
}

export const NO_PAUSE = { pause_date_from: null, pause_date_to: null } as const;

export const isPausedOn = ({ pause_date_from: from, pause_date_to: to }: Pause, day: string) =>
  from !== null && from <= day && (to === null || day < to);

export const isPauseOver = ({ pause_date_to: to }: Pause, day: string): boolean => to !== null && to <= day;

/** How many days of the pause are over on this day. */
export const daysPaused = ({ pause_date_from: from, pause_date_to: to }: Pause, day: string): number =>
  from === null
    ? 0
    : Math.max(0, differenceInCalendarDays(dateOf(to !== null && to < day ? to : day), dateOf(from)));

/** Decides what a payment period costs. A skipped one may still be owed, or cost a fee instead. */
export interface PeriodTerms {
  readonly amount: number;
  readonly deleted: 0 | 1;
  readonly skip_charge: 0 | 1;
  readonly susp_fee: number;
  /** Whether it began during a pause. */
  readonly is_paused: 0 | 1;
}

export function owedFor({ amount, deleted, skip_charge, susp_fee, is_paused }: PeriodTerms): number {
  if (is_paused) return 0;
  if (!deleted) return amount;
  return susp_fee || (skip_charge ? 0 : amount);
}

/** The amount to collect automatically. Skipped payments aren't collected, even if they are still owed. */
export const automaticAmount = (period: PeriodTerms): number =>
  period.deleted && !period.susp_fee ? 0 : owedFor(period);

/** The result of a period's payment, or null if none was tried. */
export type PaymentState = 'paid' | 'pending' | 'failed' | null;

export interface PeriodState {
  readonly paid: 0 | 1;
  readonly pending: 0 | 1;
  readonly failed: 0 | 1;
  /** Nothing is left to do. */
  readonly completed: 0 | 1;
}

export function stateOf({ to }: Span, payment: PaymentState, today: string): PeriodState {
  const bit = (is: boolean) => (is ? 1 : 0);
  return {
    paid: bit(payment === 'paid'),
    pending: bit(payment === 'pending'),
    failed: bit(payment === 'failed'),
    completed: bit(payment === 'paid' || (payment === null && to <= today)),
  };
}

/** Decides how many credits a membership gives, for sessions or for classes. */
export interface CreditTerms {
  readonly start: string;
  readonly period: string;
  /** Credits that a period adds to those carried over. */
  readonly givenIn: (period: Span, carried: number) => number;
  /** When credits expire, given the end of their period, and its number from 1. */
  readonly keptUntil: (end: string, number: number) => string;
}

export interface CreditPeriod extends Span {
  readonly available: number;
  readonly left: number;
}

/**
 * The credits of each period that begins before `end`. `uses` has a day for each used credit. Those carried over can expire
 * within a period, and are only left if they can be used on `day`.
 */
export function creditPeriods(
  terms: CreditTerms,
  uses: readonly string[],
  today: string,
  end: string,
  day = today,
): CreditPeriod[] {
  let lots: { left: number; readonly until: string }[] = [];
  const left = (counted = lots) => counted.reduce((sum, lot) => sum + lot.left, 0);
  return spansBefore(terms.start, terms.period, end).map(({ from, to }, index) => {
    // Credits left over from the running period aren't known yet.
    lots = from > today ? [] : lots.filter(({ until }) => until > from);
    lots.push({ left: terms.givenIn({ from, to }, left()), until: terms.keptUntil(to, index + 1) });
    const available = left();
    for (const used of uses.filter((use) => from <= use && use < to).sort()) {
      const lot = lots.find((other) => other.left > 0 && other.until > used);
      if (lot) lot.left--;
    }
    const isOver = ({ until }: { readonly until: string }) => day < to && until <= day;
    return { from, to, available, left: left(lots.filter((lot) => !isOver(lot))) };
  });
}

export interface Instalment {
  readonly date: string;
  readonly amount: number;
  /** Set if the payment was declined and will be retried. */
  readonly has_failed?: 1;
  /** The id of the bank account that declined it. It is only collected again from another card or account. */
  readonly declined_by?: string;
  /** Since this day, nothing has been owed, although the payment is due. */
  readonly settled_since?: string;
}

/** Splits a price into instalments, the first one due on `start`. */
export const instalmentsOf = (price: number, count: number, period: string, start: string): Instalment[] =>
  splitMoney(price, count).map((amount, index) => ({ date: daysLater(start, period, index), amount }));
