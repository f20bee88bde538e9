import { addDays, getDate, getDay, getDaysInMonth, setDate, startOfMonth, addMonths } from 'date-fns';
import { dayOf, isDay } from '../core/dates.ts';

export interface StartRule {
  /** A weekday ("monday"), "day_of_month", "specific_date", a number of days from now, or "" for no rule. */
  readonly membership_enforce_start_date: string;
  readonly membership_enforce_day_of_month: string;
  readonly membership_enforce_fixed_start_date: string;
}

const WEEKDAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'];

/** The required start day of memberships bought now, or "" if the client can choose. */
export function enforcedStart(rule: StartRule, now: Date): string {
  const { membership_enforce_start_date: kind, membership_enforce_fixed_start_date: fixed } = rule;
  // Ignore a date in the past, as otherwise no membership could be bought.
  if (kind === 'specific_date') return isDay(fixed) && fixed >= dayOf(now) ? fixed : '';
  if (kind === 'day_of_month') return nextDate(Number(rule.membership_enforce_day_of_month), now);
  if (WEEKDAYS.includes(kind)) return dayOf(addDays(now, (WEEKDAYS.indexOf(kind) - getDay(now) + 7) % 7));
  return Number(kind) > 0 ? dayOf(addDays(now, Number(kind))) : '';
}

/** The next date with this day of the month, today included. Short months use their last day instead. */
function nextDate(date: number, now: Date): string {
  if (!(date >= 1)) return '';
  const inMonth = (month: Date) => setDate(month, Math.min(date, getDaysInMonth(month)));
  const thisMonth = inMonth(startOfMonth(now));
  return dayOf(getDate(thisMonth) >= getDate(now) ? thisMonth : inMonth(addMonths(startOfMonth(now), 1)));
}
