import { addDays, format, subDays } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import { daysLater } from '../../src/app/core/records/periods.ts';
import { dateOf, dayOf, whenOf } from '../core/dates.ts';
import { creditPeriods, daysPaused, isPausedOn } from './periods.ts';
import type { CreditPeriod } from './periods.ts';
import type { ClientMembership, ClientPackage, CreditUse } from './records.ts';

/** So many are shown of a rollover, which has no last one. */
const CREDIT_PERIODS_AHEAD = 6;

const usesOf = ({ uses }: { readonly uses: readonly CreditUse[] }, isClass: boolean) =>
  uses
    .filter((use) => Boolean(use.is_class) === isClass)
    .toSorted((one, other) => one.date.localeCompare(other.date));

/** A line for each booking that has taken a credit, earliest first. */
export const usesText = (held: { readonly uses: readonly CreditUse[] }, eventType: unknown): string[] =>
  usesOf(held, eventType === 'classes').map(useText);

const useText = ({ date, description }: CreditUse) =>
  markup`<b>${format(dateOf(date), 'dd MMM yyyy, h:mm a')}</b> ${description}`;

/** What is still to come of all that has taken a credit, earliest first: "Yoga, Thu 5 Mar 2026, 10:00 AM" */
export const comingUses = ({ uses }: { readonly uses: readonly CreditUse[] }, now: string): string[] =>
  uses
    .filter(({ date }) => date > now)
    .toSorted((one, other) => one.date.localeCompare(other.date))
    .map((use) => `${use.description || 'Session'}, ${whenOf(use)}`);

/** -1 is unlimited. */
export function packageCredits(held: ClientPackage, isClass: boolean): number {
  const count = isClass ? held.count_classes : held.count_sessions;
  return count === -1 ? count : Math.max(0, count - usesOf(held, isClass).length);
}

/** The membership's credits, period by period, as far as those that begin before `end`. */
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
  const terms = {
    start: held.start_date,
    count: isClass ? held.count_classes : held.count_sessions,
    period: isClass ? held.count_classes_period : held.count_sessions_period,
    keptUntil: keeps,
    isWithout: (day: string) => {
      const period = held.periods.find(({ from, to }) => from <= day && day < to);
      return Boolean(period?.is_paused || period?.skip_credits) || (day > today && isPausedOn(held, day));
    },
  };
  const days = usesOf(held, isClass).map(({ date }) => date.slice(0, 10));
  return creditPeriods(terms, days, today, end);
}

const dayAfter = (day: string) => dayOf(addDays(dateOf(day), 1));

const NONE = { available: 0, left: 0 };

/** What a membership gives for a day, and what is left of that; -1 is unlimited. */
export function membershipCreditsOn(
  held: ClientMembership,
  isClass: boolean,
  day: string,
  today: string,
): Pick<CreditPeriod, 'available' | 'left'> {
  const count = isClass ? held.count_classes : held.count_sessions;
  const end = endOf(held);
  if (day < held.start_date || (end && end <= day) || isPausedOn(held, day)) return NONE;
  if (count === -1) return { available: count, left: count };
  return membershipCredits(held, isClass, today, dayAfter(day)).at(-1) ?? NONE;
}

/** How a membership's credits spread over its periods: of a rollover the next months', of a cancelled one the earlier ones'. */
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

/** The first day without it; nothing for a rollover. What was paid upfront lasts as much longer as it is paused. */
export function endOf(held: ClientMembership): string | null {
  if (held.unlimited_membership) return null;
  const end = daysLater(held.start_date, held.term_period, held.term_count);
  const ahead = held.pause_date_to ? daysPaused(held, held.pause_date_to) : 0;
  const paused = (held.paused_days ?? 0) + ahead;
  return held.upfront_paid ? dayOf(addDays(dateOf(end), paused)) : end;
}

/** What a package or membership has left for an event on this day; -1 is unlimited. */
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
