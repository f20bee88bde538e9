export { addSeconds } from '../../src/app/core/records/clock.ts';

/**
 * Days and times as the business writes them. Reckoned without any time zone: an event keeps its hour when the clocks
 * change, and wherever the service runs.
 */
const DAY = 86_400_000;

const millis = (day: string) => Date.parse(`${day.slice(0, 10)}T00:00:00Z`);
const dayAt = (time: number) => new Date(time).toISOString().slice(0, 10);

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

/** "HH:mm:ss" from "09:30", "9:30 am" or "09:30AM"; null for anything else. */
export function timeIn(value: unknown): string | null {
  const [, hour = '', minute = '', half = ''] =
    /^(\d{1,2}):(\d\d)(?::\d\d)?\s*([ap]m)?$/i.exec(String(value).trim()) ?? [];
  if (!hour || Number(minute) > 59) return null;
  const hours = half
    ? Number(hour) <= 12 && Number(hour) > 0
      ? (Number(hour) % 12) + (half.toLowerCase() === 'pm' ? 12 : 0)
      : 24
    : Number(hour);
  return hours < 24 ? `${String(hours).padStart(2, '0')}:${minute}:00` : null;
}
