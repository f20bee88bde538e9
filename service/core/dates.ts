import { format, subDays } from 'date-fns';
import { zoneAhead } from '../../src/app/core/records/clock.ts';

const padded = (number: number, length = 2) => String(number).padStart(length, '0');

/**
 * Requests contain days and times in local time, without a time zone. Each request formats hundreds of them, for which
 * date-fns takes ten times as long.
 */
export function dayOf(date: Date): string {
  if (Number.isNaN(date.getTime())) throw new RangeError('Invalid date');
  return `${padded(date.getFullYear(), 4)}-${padded(date.getMonth() + 1)}-${padded(date.getDate())}`;
}

export const timeOf = (date: Date) =>
  `${dayOf(date)} ${padded(date.getHours())}:${padded(date.getMinutes())}:${padded(date.getSeconds())}`;

/** The number of milliseconds by which a time zone is ahead of this machine. */
export const zoneOffset = (timeZone: string, time: number) =>
  timeZone === machineZone ? 0 : zoneAhead(timeZone, time);

/** The local time in a time zone, for a moment in seconds since 1970. */
export const shownIn = (timeZone: string, seconds: number) =>
  timeOf(new Date(seconds * 1000 + zoneOffset(timeZone, seconds * 1000)));

/** The moment at which it was this local time in a time zone. */
export function momentIn(timeZone: string, time: string): Date {
  const shown = dateOf(time).getTime();
  return new Date(shown - zoneOffset(timeZone, shown - zoneOffset(timeZone, shown)));
}

export const machineZone = Intl.DateTimeFormat().resolvedOptions().timeZone;

/** The standard name of a time zone, as some have several names. Defaults to this machine's time zone. */
export function zoneOf(name: string): string {
  try {
    return Intl.DateTimeFormat('en', { timeZone: name || machineZone }).resolvedOptions().timeZone;
  } catch {
    return machineZone;
  }
}

/** It may still be yesterday where the phone is, so yesterday isn't refused as past. */
export const earliestToday = (now: Date) => dayOf(subDays(now, 1));
export const secondsOf = (date: Date) => Math.floor(date.getTime() / 1000);

const WRITTEN = /^(\d{4})-(\d\d)-(\d\d)(?: ([01]\d|2[0-3]):([0-5]\d):([0-5]\d))?$/;

/** Reads "yyyy-MM-dd" and "yyyy-MM-dd HH:mm:ss" as local time; anything else is an invalid date. */
export function dateOf(text: string): Date {
  const [, year = NaN, month = NaN, day = NaN, ...time] = (WRITTEN.exec(text) ?? []).map((part) =>
    Number(part ?? 0),
  );
  const [hours = 0, minutes = 0, seconds = 0] = time;
  const date = new Date(year, month - 1, day, hours, minutes, seconds);
  // `Date` reads the years before 100 as 19xx, and 31 April as 1 May.
  return date.getFullYear() === year && date.getMonth() === month - 1 ? date : new Date(NaN);
}

export const isDay = (value: unknown): value is string =>
  typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value) && !Number.isNaN(dateOf(value).getTime());

/** "HH:mm:ss" from "09:30", "9:30 am" or "09:30AM"; null for anything else. */
export function timeIn(value: unknown): string | null {
  const [, typed = '', minute = '', half = ''] =
    /^(\d{1,2}):(\d\d)(?::\d\d)?\s*([ap]m)?$/i.exec(String(value).trim()) ?? [];
  const hour = Number(typed);
  const isHour = half ? hour > 0 && hour <= 12 : hour < 24;
  if (!typed || !isHour || Number(minute) > 59) return null;
  const from = half.toLowerCase() === 'pm' ? 12 : 0;
  return `${padded(half ? from + (hour % 12) : hour)}:${minute}:00`;
}

/** "05 Mar 2026", or "" for no day. */
export const dayText = (day: string | null | undefined) => (day ? format(dateOf(day), 'dd MMM yyyy') : '');

/** "Tue 10 Mar 2026, 6:00 PM", as in the app. */
export const whenOf = ({ date }: { readonly date: string }) => format(dateOf(date), 'EEE d MMM yyyy, h:mm a');
