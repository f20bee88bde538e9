export { addSeconds } from '../../src/app/core/records/clock.ts';
export { addDays, addMonths, daysBetween, weekdayOf } from '../../src/app/core/records/plain-days.ts';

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
