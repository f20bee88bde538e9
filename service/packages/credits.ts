import { format, subDays } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import { daysLater } from '../../src/app/core/records/periods.ts';
import { addDays, daysBetween, LAST_DAY } from '../../src/app/core/records/plain-days.ts';
import { dateOf, dayOf, whenOf } from '../core/dates.ts';
import { creditPeriods, daysPaused, isPausedOn, spansBefore } from './periods.ts';
import type { CreditPeriod, CreditTerms, Span } from './periods.ts';
import type { ClientMembership, ClientPackage, CreditUse } from './records.ts';

/** How many upcoming periods are shown for a membership that rolls over. */
const CREDIT_PERIODS_AHEAD = 6;

const usesOf = ({ uses }: { readonly uses: readonly CreditUse[] }, isClass: boolean) =>
  uses
    .filter((use) => Boolean(use.is_class) === isClass)
    .toSorted((one, other) => one.date.localeCompare(other.date));

export const creditDay = ({ date, credit_day = date.slice(0, 10) }: CreditUse) => credit_day;

const isIn =
  ({ from, to }: Span) =>
  (use: CreditUse) =>
    from <= creditDay(use) && creditDay(use) < to;

/** A line for each booking that used a credit, earliest first. */
export const usesText = (holding: { readonly uses: readonly CreditUse[] }, eventType: unknown): string[] =>
  usesOf(holding, eventType === 'classes').map(useText);

const useText = ({ date, description }: CreditUse) =>
  markup`<b>${format(dateOf(date), 'dd MMM yyyy, h:mm a')}</b> ${description}`;

/** Upcoming bookings that use a credit, earliest first: "Yoga, Thu 5 Mar 2026, 10:00 AM" */
export const upcomingBookings = ({ uses }: { readonly uses: readonly CreditUse[] }, now: string): string[] =>
  uses
    .filter(({ date }) => date > now)
    .toSorted((one, other) => one.date.localeCompare(other.date))
    .map((use) => `${use.description || 'Session'}, ${whenOf(use)}`);

/** All credits of a package, or those that a membership gives in the period of `day`; -1 is unlimited. */
export function creditsGiven(
  holding: ClientPackage | ClientMembership,
  isClass: boolean,
  day = LAST_DAY,
): number {
  const changes = ('membership_id' in holding && holding.earlier_credits) || [];
  const earlier = changes.find(({ until, is_class }) => day < until && is_class === isClass);
  return earlier?.count ?? (isClass ? holding.count_classes : holding.count_sessions);
}

/**
 * Returns the changes that give a membership another number of credits. More are given at once. Fewer only count from the
 * next period on, as the running one was sold with more.
 */
export function withCredits(
  holding: ClientMembership,
  isClass: boolean,
  count: number,
  today: string,
): Partial<ClientMembership> {
  const changed = isClass ? { count_classes: count } : { count_sessions: count };
  const earlier = holding.earlier_credits ?? [];
  // On the day of the sale, the number is being corrected, for all periods.
  if (holding.created.slice(0, 10) === today)
    return { ...changed, earlier_credits: earlier.filter(({ is_class }) => is_class !== isClass) };
  const current = creditsGiven(holding, isClass, today);
  const isFewer = count !== -1 && (current === -1 || count < current);
  // The first day with the new number. Before the membership begins, all days have it.
  const until = isFewer
    ? endOfSoldCredits(holding, isClass, today)
    : spansBefore(holding.start_date, creditPeriodOf(holding, isClass), dayAfter(today)).at(-1)?.from;
  if (!until) return changed;
  const before = { until, is_class: isClass, count: creditsGiven(holding, isClass, addDays(until, -1)) };
  const kept = earlier.filter((other) => other.is_class !== isClass || other.until < until);
  return { ...changed, earlier_credits: [...kept, before] };
}

/**
 * The first day whose credits weren't sold with the running payment period, or undefined before the membership begins. A
 * month can be paid at once, but give its credits week by week.
 */
function endOfSoldCredits(holding: ClientMembership, isClass: boolean, today: string): string | undefined {
  const running = holding.periods.filter(({ from, to }) => from <= today && today < to);
  const end = running[0]?.to ?? dayAfter(today);
  return spansBefore(holding.start_date, creditPeriodOf(holding, isClass), end).findLast(
    (period) => period.from <= today || sharedDays(period, running) > 0.5,
  )?.to;
}

/** The day from which a membership gives fewer credits, or null if it already gives its latest number. */
export const fewerCreditsFrom = (
  { earlier_credits = [] }: ClientMembership,
  isClass: boolean,
  today: string,
): string | null =>
  earlier_credits.findLast(({ until, is_class }) => is_class === isClass && today < until)?.until ?? null;

const creditPeriodOf = (holding: ClientMembership, isClass: boolean) =>
  isClass ? holding.count_classes_period : holding.count_sessions_period;

/** The credits that are left; -1 is unlimited. */
export function packageCredits(holding: ClientPackage, isClass: boolean): number {
  const count = creditsGiven(holding, isClass);
  return count === -1 ? count : Math.max(0, count - usesOf(holding, isClass).length);
}

export const hasCredits = (holding: ClientPackage): boolean =>
  [true, false].some((isClass) => packageCredits(holding, isClass) !== 0);

/**
 * Returns a membership's credits in each period: up to the one that `day` is in, or all that begin before `end`. Credits that
 * expire within a period are only left if they can be used on `day`.
 */
function membershipCredits(
  holding: ClientMembership,
  isClass: boolean,
  days: { readonly today: string; readonly day: string; readonly end?: string },
  unpaid = unpaidIn(holding),
): CreditPeriod[] {
  const { today, day, end = dayAfter(day) } = days;
  const terms: CreditTerms = {
    start: holding.start_date,
    period: creditPeriodOf(holding, isClass),
    givenIn: (span, carried) => {
      if (span.from > today && isPausedThrough(holding, span)) return 0;
      if (span.from >= prepaidUntil(holding)) return creditsAfterPauses(holding, isClass, span, carried);
      return Math.round(countIn(holding, isClass, span) * (1 - sharedDays(span, unpaid)));
    },
    keptUntil: (periodEnd, number) => keptUntil(holding, isClass, periodEnd, number),
  };
  return creditPeriods(terms, usesOf(holding, isClass).map(creditDay), today, end, day);
}

/** The credits that a period gives, or 0 if they are unlimited. */
const countIn = (holding: ClientMembership, isClass: boolean, { from }: Span) =>
  Math.max(0, creditsGiven(holding, isClass, from));

/** The end of the term for which a membership was paid upfront, or LAST_DAY if it wasn't. Pauses extend the membership beyond it. */
const prepaidUntil = ({ upfront_paid, start_date, term_period, term_count }: ClientMembership) =>
  upfront_paid ? daysLater(start_date, term_period, term_count) : LAST_DAY;

/** Days added by pauses give a proportional share, limited to the paid credits that weren't used. */
function creditsAfterPauses(
  holding: ClientMembership,
  isClass: boolean,
  span: Span,
  carried: number,
): number {
  const from = prepaidUntil(holding);
  const share = sharedDays(span, [{ from, to: endOf(holding) ?? from }]);
  const paid = spansBefore(holding.start_date, creditPeriodOf(holding, isClass), from).reduce(
    (sum, other) => sum + countIn(holding, isClass, other),
    0,
  );
  const used = usesOf(holding, isClass).filter((use) => creditDay(use) < span.from).length;
  const given = Math.round(countIn(holding, isClass, span) * share);
  return Math.max(0, Math.min(given, paid - used - carried));
}

/** When the credits of a period expire, given its end, and its number from 1. */
function keptUntil(holding: ClientMembership, isClass: boolean, periodEnd: string, number: number): string {
  if (!holding.is_accumulate_membership) return periodEnd;
  if (!holding.is_accumulate_membership_has_expire) return LAST_DAY;
  const { start_date, term_period, accumulate_membership_expire_periods: kept } = holding;
  // Counted from the start, as a month that begins on the 31st can end on the 28th.
  return creditPeriodOf(holding, isClass) === term_period
    ? daysLater(start_date, term_period, number + kept)
    : daysLater(periodEnd, term_period, kept);
}

/** Whether a period is paused from its first to its last day. */
const isPausedThrough = (holding: ClientMembership, { from, to }: Span): boolean =>
  [from, addDays(to, -1)].every((day) => isPausedOn(holding, day));

/** The payment periods without credits, because they were paused or skipped. */
const unpaidIn = (holding: ClientMembership): readonly Span[] =>
  holding.periods.filter(
    ({ from, is_paused, skip_credits, has_begun }) =>
      is_paused || skip_credits || (!has_begun && !holding.upfront_paid && isPausedOn(holding, from)),
  );

/** The share of a period's days that falls into other periods. */
function sharedDays({ from, to }: Span, others: readonly Span[]): number {
  const days = others.map((other) =>
    Math.max(0, daysBetween(other.from > from ? other.from : from, other.to < to ? other.to : to)),
  );
  return days.reduce((sum, count) => sum + count, 0) / daysBetween(from, to);
}

/** Whether a membership still pays for a booking. It may have been paused, cancelled or given other dates since. */
export function stillPaysFor(holding: ClientMembership, use: CreditUse): boolean {
  const [isClass, day, end] = [Boolean(use.is_class), creditDay(use), soldUntil(holding)];
  if (day < holding.start_date) return false;
  const unpaid = [...unpaidIn(holding).filter(({ from }) => from < end), { from: end, to: LAST_DAY }];
  const isUnpaid = (other: CreditUse) => unpaid.some((span) => isIn(span)(other));
  if (!isUnpaid(use)) return true;
  if (creditsGiven(holding, isClass, day) === -1) return false;
  // Credits left over from a time that was paid can still pay for it.
  const period = membershipCredits(holding, isClass, { today: day, day }, unpaid).at(-1);
  if (!period) return false;
  const uses = usesOf(holding, isClass).filter(isIn(period));
  const paidFirst = uses.toSorted((one, other) => Number(isUnpaid(one)) - Number(isUnpaid(other)));
  return paidFirst.indexOf(use) < period.available;
}

/** The first day that a membership never charges for. Once it is cancelled, no further period begins. */
export function soldUntil(holding: ClientMembership): string {
  if (holding.type !== 'cancelled' || holding.upfront_paid) return endOf(holding) ?? LAST_DAY;
  return holding.periods.findLast(({ has_begun }) => has_begun)?.to ?? holding.start_date;
}

const dayAfter = (day: string) => addDays(day, 1);

const NONE = { available: 0, left: 0 };

/** The membership's credits for a day, in total and left; -1 is unlimited. */
export function membershipCreditsOn(
  holding: ClientMembership,
  isClass: boolean,
  day: string,
  today: string,
): Pick<CreditPeriod, 'available' | 'left'> {
  const count = creditsGiven(holding, isClass, day);
  const end = endOf(holding);
  if (day < holding.start_date || (end && end <= day) || isPausedOn(holding, day)) return NONE;
  if (count === -1)
    return unpaidIn(holding).some(({ from, to }) => from <= day && day < to)
      ? NONE
      : { available: count, left: count };
  return membershipCredits(holding, isClass, { today, day }).at(-1) ?? NONE;
}

/** Returns the credits per period: the next ones for a rollover, or up to the end if it was cancelled. */
export function membershipSchedule(holding: ClientMembership, isClass: boolean, today: string): object {
  const isCancelled = holding.type === 'cancelled';
  const end = isCancelled
    ? dayAfter(holding.updated_date.slice(0, 10))
    : (endOf(holding) ?? daysLater(today, creditPeriodOf(holding, isClass), CREDIT_PERIODS_AHEAD));
  const uses = usesOf(holding, isClass);
  const isPaused = (span: Span) =>
    isPausedThrough(holding, span) || sharedDays(span, unpaidIn(holding)) === 1;
  const periods = membershipCredits(holding, isClass, { today, day: today, end });
  return {
    is_unlimited_period: isCancelled ? 0 : holding.unlimited_membership,
    renew_periods: periods.map(({ from, to, available, left }) => ({
      renew_period_from: from,
      renew_period_to: dayOf(subDays(dateOf(to), 1)),
      is_unlimited: creditsGiven(holding, isClass, from) === -1 && !isPaused({ from, to }) ? 1 : 0,
      left_credits: left,
      available_credits: available,
      used_events_f: uses.filter(isIn({ from, to })).map(useText).join('<br/>'),
    })),
  };
}

/** The first day after the membership, or null for a rollover. Pauses extend one that was paid upfront. */
export function endOf(holding: ClientMembership): string | null {
  if (holding.unlimited_membership) return null;
  const end = daysLater(holding.start_date, holding.term_period, holding.term_count);
  const ahead = holding.pause_date_to ? daysPaused(holding, holding.pause_date_to) : 0;
  const paused = (holding.paused_days ?? 0) + ahead;
  return holding.upfront_paid ? addDays(end, paused) : end;
}

/** Credits that a package or membership has left for an event on this day; -1 is unlimited. */
export function creditsOn(
  holding: ClientPackage | ClientMembership,
  isClass: boolean,
  day: string,
  today: string,
): number {
  if ('membership_id' in holding) return membershipCreditsOn(holding, isClass, day, today).left;
  return holding.expiry_date === null || day < holding.expiry_date ? packageCredits(holding, isClass) : 0;
}

export const isExpired = ({ expiry_date }: ClientPackage, today: string) =>
  expiry_date !== null && expiry_date <= today;
