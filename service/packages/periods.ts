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

/** As the app has them: the midnights of both days. */
export const secondsAt = ({ from, to }: Span) => ({
  from: secondsOf(dateOf(from)),
  to: secondsOf(dateOf(to)),
});

export function spansOf(start: string, period: string, count: number): Span[] {
  const dayAt = daysFrom(start, period);
  const days = Array.from({ length: count + 1 }, (_, at) => dayAt(at));
  return days.slice(1).map((to, at) => ({ from: days[at] ?? to, to }));
}

/** All that begin before a day. */
export function spansBefore(start: string, period: string, end: string): Span[] {
  const dayAt = daysFrom(start, period);
  const spans: Span[] = [];
  for (let from = dayAt(0), to; from < end; from = to) {
    to = dayAt(spans.length + 1);
    spans.push({ from, to });
  }
  return spans;
}

/** Those that have begun, and the next ones. */
export function rolloverSpans(start: string, period: string, today: string): Span[] {
  const begun = spansBefore(start, period, dayOf(addDays(dateOf(today), 1))).length;
  return spansOf(start, period, begun + PERIODS_AHEAD);
}

export interface Pause {
  readonly pause_date_from: string | null;
  /** The first day on which it goes on; nothing for a pause until somebody ends it. */
  readonly pause_date_to: string | null;
}

export const NO_PAUSE = { pause_date_from: null, pause_date_to: null } as const;

export const isPausedOn = ({ pause_date_from: from, pause_date_to: to }: Pause, day: string) =>
  from !== null && from <= day && (to === null || day < to);

/** So many days of a pause are over on this day. */
export const daysPaused = ({ pause_date_from: from, pause_date_to: to }: Pause, day: string): number =>
  from === null
    ? 0
    : Math.max(0, differenceInCalendarDays(dateOf(to !== null && to < day ? to : day), dateOf(from)));

export interface OwnAmount {
  /** Whether its amount was set by hand. Older periods lack it: theirs was if it isn't the price. */
  readonly has_own_amount?: 0 | 1;
}

/** What a payment period costs. A skipped one may be owed all the same, or cost a fee instead. */
export interface PeriodTerms {
  readonly amount: number;
  readonly deleted: 0 | 1;
  readonly skip_charge: 0 | 1;
  readonly susp_fee: number;
  /** It began during a pause. */
  readonly is_paused: 0 | 1;
}

/** Whether a new price applies to a period. One that has begun keeps its price, and so does one whose amount was set by hand. */
export const followsPrice = (
  { has_begun, has_own_amount, amount }: OwnAmount & { readonly amount: number; readonly has_begun: 0 | 1 },
  price: number,
): boolean => !has_begun && !(has_own_amount ?? amount !== price);

export function owedFor({ amount, deleted, skip_charge, susp_fee, is_paused }: PeriodTerms): number {
  if (is_paused) return 0;
  if (!deleted) return amount;
  return susp_fee || (skip_charge ? 0 : amount);
}

/** What of it is taken by itself: a payment that is skipped isn't, whether or not it is still owed. */
export const takenFor = (period: PeriodTerms): number =>
  period.deleted && !period.susp_fee ? 0 : owedFor(period);

/** How the payment of a period went; nothing when none was tried. */
export type PaymentState = 'paid' | 'pending' | 'failed' | null;

export interface PeriodState {
  readonly paid: 0 | 1;
  readonly pending: 0 | 1;
  readonly failed: 0 | 1;
  /** Nothing is left to be done about it. */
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

/** What a membership gives of sessions or of classes. */
export interface CreditTerms {
  readonly start: string;
  readonly period: string;
  /** How many a period gives besides those that it takes over. */
  readonly givenIn: (period: Span, carried: number) => number;
  /** Until when credits of a period that ends on this day can be used. */
  readonly keptUntil: (end: string) => string;
}

export interface CreditPeriod extends Span {
  readonly available: number;
  readonly left: number;
}

/** The credits of each period that begins before `end`, `uses` being the days on which one was used. */
export function creditPeriods(
  terms: CreditTerms,
  uses: readonly string[],
  today: string,
  end: string,
): CreditPeriod[] {
  let lots: { left: number; readonly until: string }[] = [];
  const left = () => lots.reduce((sum, lot) => sum + lot.left, 0);
  return spansBefore(terms.start, terms.period, end).map(({ from, to }) => {
    // What the running period will leave over isn't known yet.
    lots = from > today ? [] : lots.filter(({ until }) => until > from);
    lots.push({ left: terms.givenIn({ from, to }, left()), until: terms.keptUntil(to) });
    const available = left();
    for (const day of uses.filter((use) => from <= use && use < to).sort()) {
      const lot = lots.find((other) => other.left > 0 && other.until > day);
      if (lot) lot.left--;
    }
    return { from, to, available, left: left() };
  });
}

export interface Instalment {
  readonly date: string;
  readonly amount: number;
  /** It was refused, and is tried again. */
  readonly has_failed?: 1;
  /** Since this day it has been due, but nothing was owed. */
  readonly settled_since?: string;
}

/** The payments of a price that is paid in parts, the first one at once. */
export const instalmentsOf = (price: number, count: number, period: string, start: string): Instalment[] =>
  splitMoney(price, count).map((amount, at) => ({ date: daysLater(start, period, at), amount }));
