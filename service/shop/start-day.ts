import { addDays, getDate, getDay, getDaysInMonth, setDate, startOfMonth, addMonths } from 'date-fns';
import { dayOf, isDay } from '../core/dates.ts';

export interface StartRule {
  /** A weekday ("monday"), "day_of_month", "specific_date", a number of days from now, or "" for no rule. */
  readonly membership_enforce_start_date: string;
  readonly membership_enforce_day_of_month: string;
  readonly membership_enforce_fixed_start_date: string;
}

const WEEKDAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];

/** The day on which a membership has to begin that somebody buys now; "" when the client chooses. */
export function enforcedStart(rule: StartRule, now: Date): string {
  const { membership_enforce_start_date: kind, membership_enforce_fixed_start_date: fixed } = rule;
  // Once that day is over, nothing could be bought by it any more.
  if (kind === 'specific_date') return isDay(fixed) && fixed >= dayOf(now) ? fixed : '';
  if (kind === 'day_of_month') return nextDate(Number(rule.membership_enforce_day_of_month), now);
  if (WEEKDAYS.includes(kind)) return dayOf(addDays(now, (WEEKDAYS.indexOf(kind) - getDay(now) + 7) % 7));
  return Number(kind) > 0 ? dayOf(addDays(now, Number(kind))) : '';
}

/** Today or later. A short month has its last day for those that it lacks. */
function nextDate(date: number, now: Date): string {
  if (!(date >= 1)) return '';
  const inMonth = (month: Date) => setDate(month, Math.min(date, getDaysInMonth(month)));
  const here = inMonth(startOfMonth(now));
  return dayOf(getDate(here) >= getDate(now) ? here : inMonth(addMonths(startOfMonth(now), 1)));
}
