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
import { now } from './clock';
import { compare } from './objects';

export const DAY_PATTERN = 'yyyy-MM-dd';
export const DATE_TIME_PATTERN = 'yyyy-MM-dd HH:mm:ss';
export const TIME_PATTERN = 'HH:mm';

export type DayGroups<T> = Readonly<Record<string, readonly T[]>>;

export type DateValue = Date | number | string | null | undefined;

/** The business writes its patterns with the capitals that other systems use for year and day. */
function toPattern(pattern: string): string {
  return pattern.replace(/'[^']*'|[DY]/g, (part) => (part.length > 1 ? part : part.toLowerCase()));
}

/** Reads a text as local time; what the pattern lacks comes from now. An unreadable text gives an invalid date. */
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

/** A date without a time zone: it keeps the hour that was written also where the phone's clock skips it. */
function withoutZone(value: Date | number | string): Date {
  return Object.assign(new Date(value), WITHOUT_ZONE);
}

/** Writes a date or a text read with the parse pattern; the empty text when there is no readable date. */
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

/** Any day text, time text or ISO text with a zone, as a local date. */
function readAny(value: DateValue): Date {
  const date = parse(value);
  return typeof value === 'string' && !isValid(date) ? parseISO(value) : date;
}

/** A day that every month has, written as it is to be: lists of thousands have no time to read each of them. */
const PLAIN_DAY = /^[12]\d{3}-(0[1-9]|1[0-2])-(0[1-9]|1\d|2[0-8])$/;

/** The local day of any date or date text; the empty text when there is none. */
export function toDay(value: DateValue): string {
  if (typeof value === 'string' && PLAIN_DAY.test(value)) return value;
  return format(DAY_PATTERN, readAny(value));
}

/** A point in time as the service takes it, in local time. */
export function toDateTime(value: DateValue = now()): string {
  return format(DATE_TIME_PATTERN, readAny(value));
}

/**
 * Minutes since midnight of "09:30" or "09:30:00". Times of the day are reckoned with as numbers: as dates they would jump when
 * the clocks change.
 */
export const minutesOf = (time: string): number => Number(time.slice(0, 2)) * 60 + Number(time.slice(3, 5));

/** "9:05 am" for so many minutes since midnight, also when that is tomorrow. */
export function clockText(minutes: number): string {
  const hour = Math.floor(minutes / 60) % 24;
  const minute = String(Math.floor(minutes % 60)).padStart(2, '0');
  return `${hour % 12 || 12}:${minute} ${hour < 12 ? 'am' : 'pm'}`;
}

/** A count of 0, or none, adds one month. */
export function addMonths(date?: Date | number | null, count?: number | null): Date {
  return plusMonths(date ?? now(), count || 1);
}

export function isFuture(date: Date | number, reference: Date | number = now()): boolean {
  return Number(date) > Number(reference);
}

/** Past is what lies a whole calendar day back: a time less than a day old isn't past yet. */
export function isPast(date: Date | number): boolean {
  return Number(date) <= subDays(now(), 1).getTime();
}

/** Whether the date lies before the reference. */
export function isBefore(date: Date | number, reference: Date | number = now()): boolean {
  return Number(date) < Number(reference);
}

/** Whether the reference comes after the date: the same answer as `isBefore`, which its callers rely on. */
export const isAfter = isBefore;

export function isWithinRange(date: Date | number, start: Date | number, end: Date | number): boolean {
  return Number(start) <= Number(date) && Number(date) <= Number(end);
}

/** Weeks start on Monday, unless another day is given (Sunday is 0). */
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

/** Full years from the birth date to today. */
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

/** Adds items to the lists of their days, in the order of their time, and gives the days in ascending order. */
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
