import { format, subDays } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import { daysLater } from '../../src/app/core/records/periods.ts';
import { addDays, daysBetween } from '../../src/app/core/records/plain-days.ts';
import { dateOf, dayOf, whenOf } from '../core/dates.ts';
import { creditPeriods, daysPaused, isPausedOn, spansBefore } from './periods.ts';
import type { CreditPeriod, Span } from './periods.ts';
import type { ClientMembership, ClientPackage, CreditUse } from './records.ts';

/** How many upcoming periods are shown for a membership that rolls over. */
const CREDIT_PERIODS_AHEAD = 6;

const usesOf = ({ uses }: { readonly uses: readonly CreditUse[] }, isClass: boolean) =>
  uses
    .filter((use) => Boolean(use.is_class) === isClass)
    .toSorted((one, other) => one.date.localeCompare(other.date));

/** A line for each booking that used a credit, earliest first. */
export const usesText = (held: { readonly uses: readonly CreditUse[] }, eventType: unknown): string[] =>
  usesOf(held, eventType === 'classes').map(useText);

const useText = ({ date, description }: CreditUse) =>
  markup`<b>${format(dateOf(date), 'dd MMM yyyy, h:mm a')}</b> ${description}`;

/** Upcoming bookings that use a credit, earliest first: "Yoga, Thu 5 Mar 2026, 10:00 AM" */
export const upcomingBookings = ({ uses }: { readonly uses: readonly CreditUse[] }, now: string): string[] =>
  uses
    .filter(({ date }) => date > now)
    .toSorted((one, other) => one.date.localeCompare(other.date))
    .map((use) => `${use.description || 'Session'}, ${whenOf(use)}`);

/** -1 is unlimited. */
export function packageCredits(held: ClientPackage, isClass: boolean): number {
  const count = isClass ? held.count_classes : held.count_sessions;
  return count === -1 ? count : Math.max(0, count - usesOf(held, isClass).length);
}

/** The membership's credits per period, for all periods that begin before `end`. */
function membershipCredits(
  held: ClientMembership,
  isClass: boolean,
  today: string,
  end: string,
): CreditPeriod[] {
  const keeps = (periodEnd: string) => {
    if (!held.is_accumulate_membership) return periodEnd;
    if (!held.is_accumulate_membership_has_expire) return '9999-12-31';
    return daysLater(periodEnd, held.term_period, held.accumulate_membership_expire_periods);
  };
  const { start_date: start, upfront_paid, term_period, term_count } = held;
  const count = Math.max(0, isClass ? held.count_classes : held.count_sessions);
  const period = isClass ? held.count_classes_period : held.count_sessions_period;
  const days = usesOf(held, isClass).map(({ date }) => date.slice(0, 10));
  const unpaid = unpaidIn(held);
  const paidUntil = upfront_paid ? daysLater(start, term_period, term_count) : '9';
  const givenIn = (span: Span, carried: number): number => {
    if (span.from > today && [span.from, addDays(span.to, -1)].every((day) => isPausedOn(held, day)))
      return 0;
    if (span.from < paidUntil) return Math.round(count * (1 - sharedDays(span, unpaid)));
    // Days added by a pause give a proportional share, limited to the paid credits that weren't used.
    const share = sharedDays(span, [{ from: paidUntil, to: endOf(held) ?? paidUntil }]);
    const used = days.filter((day) => day < span.from).length;
    const paid = count * spansBefore(start, period, paidUntil).length;
    return Math.max(0, Math.min(Math.round(count * share), paid - used - carried));
  };
  return creditPeriods({ start, period, givenIn, keptUntil: keeps }, days, today, end);
}

/** The payment periods without credits, because they were paused or skipped. */
const unpaidIn = (held: ClientMembership): readonly Span[] =>
  held.periods.filter(
    ({ from, is_paused, skip_credits, has_begun }) =>
      is_paused || skip_credits || (!has_begun && !held.upfront_paid && isPausedOn(held, from)),
  );

/** The share of a period's days that falls into other periods. */
function sharedDays({ from, to }: Span, others: readonly Span[]): number {
  const days = others.map((other) =>
    Math.max(0, daysBetween(other.from > from ? other.from : from, other.to < to ? other.to : to)),
  );
  return days.reduce((sum, count) => sum + count, 0) / daysBetween(from, to);
}

/** Whether the membership still pays for a booking. A later pause may have taken the credit away. */
export function stillPaysFor(held: ClientMembership, use: CreditUse, today: string): boolean {
  const [isClass, day] = [Boolean(use.is_class), use.date.slice(0, 10)];
  const unpaid = unpaidIn(held);
  if (!unpaid.length) return true;
  if ((isClass ? held.count_classes : held.count_sessions) === -1)
    return !unpaid.some(({ from, to }) => from <= day && day < to);
  const period = membershipCredits(held, isClass, today, dayAfter(day)).at(-1);
  if (!period || !sharedDays(period, unpaid)) return true;
  const uses = usesOf(held, isClass).filter(({ date }) => date >= period.from);
  return (
    uses.findIndex(({ event_id, client_id }) => event_id === use.event_id && client_id === use.client_id) <
    period.available
  );
}

const dayAfter = (day: string) => addDays(day, 1);

const NONE = { available: 0, left: 0 };

/** The membership's credits for a day, in total and left; -1 is unlimited. */
export function membershipCreditsOn(
  held: ClientMembership,
  isClass: boolean,
  day: string,
  today: string,
): Pick<CreditPeriod, 'available' | 'left'> {
  const count = isClass ? held.count_classes : held.count_sessions;
  const end = endOf(held);
  if (day < held.start_date || (end && end <= day) || isPausedOn(held, day)) return NONE;
  if (count === -1)
    return unpaidIn(held).some(({ from, to }) => from <= day && day < to)
      ? NONE
      : { available: count, left: count };
  return membershipCredits(held, isClass, today, dayAfter(day)).at(-1) ?? NONE;
}

/** Returns the credits per period: the next ones for a rollover, or up to the end if it was cancelled. */
export function membershipSchedule(held: ClientMembership, isClass: boolean, today: string): object {
  const count = isClass ? held.count_classes : held.count_sessions;
  const period = isClass ? held.count_classes_period : held.count_sessions_period;
  const isCancelled = held.type === 'cancelled';
  const end = isCancelled
    ? dayAfter(held.updated_date.slice(0, 10))
    : (endOf(held) ?? daysLater(today, period, CREDIT_PERIODS_AHEAD));
  const uses = usesOf(held, isClass);
  return {
    is_unlimited_period: isCancelled ? 0 : held.unlimited_membership,
    renew_periods: membershipCredits(held, isClass, today, end).map(({ from, to, available, left }) => ({
      renew_period_from: from,
      renew_period_to: dayOf(subDays(dateOf(to), 1)),
      is_unlimited: count === -1 ? 1 : 0,
      left_credits: left,
      available_credits: available,
      used_events_f: uses
        .filter(({ date }) => from <= date && date < to)
        .map(useText)
        .join('<br/>'),
    })),
  };
}

/** The first day after the membership, or null for a rollover. Pauses extend one that was paid upfront. */
export function endOf(held: ClientMembership): string | null {
  if (held.unlimited_membership) return null;
  const end = daysLater(held.start_date, held.term_period, held.term_count);
  const ahead = held.pause_date_to ? daysPaused(held, held.pause_date_to) : 0;
  const paused = (held.paused_days ?? 0) + ahead;
  return held.upfront_paid ? addDays(end, paused) : end;
}

/** Credits that a package or membership has left for an event on this day; -1 is unlimited. */
export function creditsOn(
  held: ClientPackage | ClientMembership,
  isClass: boolean,
  day: string,
  today: string,
): number {
  if ('membership_id' in held) return membershipCreditsOn(held, isClass, day, today).left;
  return held.expiry_date === null || day < held.expiry_date ? packageCredits(held, isClass) : 0;
}

export const isExpired = ({ expiry_date }: ClientPackage, today: string) =>
  expiry_date !== null && expiry_date <= today;
