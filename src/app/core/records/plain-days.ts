/**
 * Days as the service writes them, "yyyy-MM-dd". Reckoned without any time zone: a day stays the same when the clocks change,
 * and wherever this runs.
 */
const DAY = 86_400_000;
/** A later one would be written in another form, and compare as an earlier one. */
export const LAST_DAY = '9999-12-31';

const millis = (day: string) => Date.parse(`${day.slice(0, 10)}T00:00:00Z`);
/** The day of a time in milliseconds, by the clocks of UTC. */
export const dayAt = (time: number) =>
  new Date(Math.min(time, Date.parse(LAST_DAY))).toISOString().slice(0, 10);

export const addDays = (day: string, count: number) => dayAt(millis(day) + count * DAY);
export const daysBetween = (from: string, to: string) => (millis(to) - millis(from)) / DAY;

/** The last day of a month that has no such day. */
export function addMonths(day: string, count: number): string {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number);
  const last = new Date(Date.UTC(year, month + count, 0)).getUTCDate();
  return dayAt(Date.UTC(year, month - 1 + count, Math.min(date, last)));
}

/** 1 for Monday to 7 for Sunday. */
export const weekdayOf = (day: string) => new Date(millis(day)).getUTCDay() || 7;
