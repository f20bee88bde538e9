import {
  addMonths as plusMonths,
  format as write,
  isSameWeek as inSameWeek,
  isValid,
  parse as read,
  parseISO,
  subDays,
} from 'date-fns';
import { constructFromSymbol } from 'date-fns/constants';
import { now, trainingNow } from './clock';
import { compare } from './objects';

export const DAY_PATTERN = 'yyyy-MM-dd';
export const DATE_TIME_PATTERN = 'yyyy-MM-dd HH:mm:ss';
export const TIME_PATTERN = 'HH:mm';

export type DayGroups<T> = Readonly<Record<string, readonly T[]>>;

export type DateValue = Date | number | string | null | undefined;

/** The service's patterns have capital letters for years and days, which mean something else in date-fns. */
function toPattern(pattern: string): string {
  return pattern.replace(/'[^']*'|[DY]/g, (part) => (part.length > 1 ? part : part.toLowerCase()));
}

/**
 * Parses a text as local time. Parts missing from the pattern are taken from the current time. Returns an
 * invalid date if the text can't be parsed.
 */
export function parse(value: DateValue, pattern = DAY_PATTERN): Date {
  if (value instanceof Date) return value;
  if (typeof value === 'number') return new Date(value);
  return read(value ?? '', toPattern(pattern), now());
}

const { prototype } = Date;
const WITHOUT_ZONE = {
  getDay: prototype.getUTCDay,
  ...Object.fromEntries(
    (['FullYear', 'Month', 'Date', 'Hours', 'Minutes', 'Seconds', 'Milliseconds'] as const).flatMap(
      (part) => [
        [`get${part}`, prototype[`getUTC${part}`]],
        [`set${part}`, prototype[`setUTC${part}`]],
      ],
    ),
  ),
  [constructFromSymbol]: withoutZone,
};

/** A date without a time zone. It keeps its hour even if the device's clocks skip that hour. */
function withoutZone(value: Date | number | string): Date {
  return Object.assign(new Date(value), WITHOUT_ZONE);
}

/** Formats a date, or a text that matches `parsePattern`. Returns "" if there is no valid date. */
export function format(
  pattern: string | null | undefined,
  value: DateValue,
  parsePattern = DAY_PATTERN,
): string {
  const date =
    typeof value === 'string'
      ? read(value, toPattern(parsePattern), now(), { in: withoutZone })
      : parse(value);
  return isValid(date) ? write(date, toPattern(pattern || DAY_PATTERN)) : '';
}

/** Parses a day, a time, or an ISO text with a time zone. */
function readAny(value: DateValue): Date {
  const date = parse(value);
  return typeof value === 'string' && !isValid(date) ? parseISO(value) : date;
}

/**
 * Matches days that need no validation, as every month has them. Parsing is too slow for lists of thousands.
 */
const PLAIN_DAY = /^[12]\d{3}-(0[1-9]|1[0-2])-(0[1-9]|1\d|2[0-8])$/;

/** Returns the local day of a date or date text, or "" if there is none. */
export function toDay(value: DateValue): string {
  if (typeof value === 'string' && PLAIN_DAY.test(value)) return value;
  return format(DAY_PATTERN, readAny(value));
}

/** Today for workouts and meals. */
export const trainingDay = (): string => toDay(trainingNow());

/** Formats a date and time for the service, in local time. */
export function toDateTime(value: DateValue = now()): string {
  return format(DATE_TIME_PATTERN, readAny(value));
}

/**
 * Returns the minutes since midnight of "09:30" or "09:30:00". Calculate times of day as numbers, as dates
 * would jump when the clocks change.
 */
export const minutesOf = (time: string): number => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

/** Formats minutes since midnight as "9:05 am". They can reach into the next day. */
export function clockText(minutes: number): string {
  const hour = Math.floor(minutes / 60) % 24;
  const minute = String(Math.floor(minutes % 60)).padStart(2, '0');
  return `${hour % 12 || 12}:${minute} ${hour < 12 ? 'am' : 'pm'}`;
}

/** A count of 0 or null adds one month. */
export function addMonths(date?: Date | number | null, count?: number | null): Date {
  return plusMonths(date ?? now(), count || 1);
}

export function isFuture(date: Date | number, reference: Date | number = now()): boolean {
  return Number(date) > Number(reference);
}

/** A time counts as past only after 24 hours. */
export function isPast(date: Date | number): boolean {
  return Number(date) <= subDays(now(), 1).getTime();
}

export function isBefore(date: Date | number, reference: Date | number = now()): boolean {
  return Number(date) < Number(reference);
}

/** The same as `isBefore`, despite its name, as its callers rely on that. */
export const isAfter = isBefore;

export function isWithinRange(date: Date | number, start: Date | number, end: Date | number): boolean {
  return Number(start) <= Number(date) && Number(date) <= Number(end);
}

/** Weeks start on Monday by default (Sunday is 0). */
export function isSameWeek(
  a: Date | number,
  b: Date | number,
  weekStartsOn: 0 | 1 | 2 | 3 | 4 | 5 | 6 = 1,
): boolean {
  return inSameWeek(a, b, { weekStartsOn });
}

export function isLeapYear(year: number): boolean {
  return new Date(year, 1, 29).getDate() === 29;
}

export function getAge(birthDate: DateValue): number {
  const birth = parse(birthDate);
  const current = new Date(now());
  const isBeforeBirthday =
    current.getMonth() < birth.getMonth() ||
    (current.getMonth() === birth.getMonth() && current.getDate() < birth.getDate());
  return current.getFullYear() - birth.getFullYear() - (isBeforeBirthday ? 1 : 0);
}

export function isCorrectTimeRange(start: DateValue, end: DateValue): boolean {
  return !(parse(start, TIME_PATTERN) > parse(end, TIME_PATTERN));
}

export function isCorrectDateRange(start: DateValue, end: DateValue): boolean {
  return !(parse(start) > parse(end));
}

/** Adds items to the lists of their days, sorted by time. The days are in ascending order. */
export function groupByDate<T extends object>(
  groups: DayGroups<T> | null | undefined,
  items: readonly T[],
  field = 'date',
  parsePattern = DATE_TIME_PATTERN,
  prepend = false,
): DayGroups<T> {
  const timeOf = (item: T) => String((item as Readonly<Record<string, unknown>>)[field] ?? '');
  const days = new Map(Object.entries(groups ?? {}).map(([day, list]) => [day, [...list]]));
  const sorted = items.toSorted((a, b) => compare(timeOf(a), timeOf(b)));
  for (const item of sorted) {
    const day = format(DAY_PATTERN, timeOf(item), parsePattern);
    const list = days.get(day) ?? [];
    if (prepend) list.unshift(item);
    else list.push(item);
    days.set(day, list);
  }
  return Object.fromEntries([...days].sort(([a], [b]) => compare(a, b)));
}
