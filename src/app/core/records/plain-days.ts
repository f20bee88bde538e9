/**
 * Calculates with days as the service sends them, "yyyy-MM-dd". No time zone is involved, so the result
 * doesn't depend on clock changes or on where this runs.
 */
const DAY = 86_400_000;
/** Later days would have a longer year, and be sorted before this one. */
export const LAST_DAY = '9999-12-31';

const millis = (day: string) => Date.parse(`${day.slice(0, 10)}T00:00:00Z`);
/** The UTC day of a time in milliseconds. */
export const dayAt = (time: number) =>
  new Date(Math.min(time, Date.parse(LAST_DAY))).toISOString().slice(0, 10);

export const addDays = (day: string, count: number) => dayAt(millis(day) + count * DAY);
export const daysBetween = (from: string, to: string) => (millis(to) - millis(from)) / DAY;

/** Uses the last day of the month if the month is too short. */
export function addMonths(day: string, count: number): string {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number);
  const last = new Date(Date.UTC(year, month + count, 0)).getUTCDate();
  return dayAt(Date.UTC(year, month - 1 + count, Math.min(date, last)));
}

/** From 1 for Monday to 7 for Sunday. */
export const weekdayOf = (day: string) => new Date(millis(day)).getUTCDay() || 7;
