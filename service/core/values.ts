import { HIGHEST_AMOUNT, roundMoney } from '../../src/app/core/records/money.ts';
import { LONG_WORDS, simplifyMarkup } from '../../src/app/core/records/simple-markup.ts';
import { dateOf } from './dates.ts';
import { refuse } from './refusal.ts';
import { wordsOf } from './words.ts';

/** The fields of a request, not checked yet. */
export type Fields = Readonly<Record<string, unknown>>;

/**
 * The highest values that the service accepts. Each reader below enforces them. The app's own forms stay well within.
 */
const MAX = {
  /** Characters in a name, an address or a note. */
  text: 500,
  /** Characters in a formatted text, including markup and small pictures, or in a whole form with its answers. */
  longText: 1_000_000,
  /** Characters in a photo or signature that is sent as text. */
  picture: 20_000_000,
  amount: HIGHEST_AMOUNT,
  count: 10_000,
  /** A day. */
  minutes: 24 * 60,
} as const;

/** Flags are received as 1, true, "1", "true" or "on", and sent as 1 or 0. */
export function flag(value: unknown): 0 | 1 {
  return value === true || value === 1 || ['1', 'true', 'on'].includes(String(value)) ? 1 : 0;
}

/** A short text, such as a name or an id. */
export const text = (value: unknown) => readText(value, MAX.text);

/** A long text, or a list in one text. Refuses texts that would take browsers too long to show. */
export function longText(value: unknown): string {
  const result = readText(value, MAX.longText);
  const { error } = simplifyMarkup(result);
  if (error) throw refuse(error);
  // Accents can also be written as character references, or in elements of their own.
  if (/\p{M}{50}/u.test(wordsOf(result))) throw refuse(LONG_WORDS);
  return result;
}

export const pictureText = (value: unknown) => readText(value, MAX.picture);

/** Invisible characters, which count as an empty text. Emojis and some scripts need them between other characters. */
const INVISIBLE = /^[\s\p{Default_Ignorable_Code_Point}\p{Cc}\u2800]*$/u;

/** A picture embedded in the text, which often comes with pasted text. */
const PICTURE = /data:image[^"'\s>]*/g;

function readText(value: unknown, most: number): string {
  const given = typeof value === 'string' ? value.trim() : typeof value === 'number' ? String(value) : '';
  const result = INVISIBLE.test(given) ? '' : given;
  if (result.length <= most) return result;
  if (result.replace(PICTURE, '').length <= most)
    throw refuse('The pictures in this text are too large. Please use smaller ones.');
  throw refuse(`Please shorten this to ${most.toLocaleString('en')} characters: ${startOf(result)}`);
}

/** The start of a text, so that the user finds the field. It contains no markup, as refusals are shown as markup. */
function startOf(input: string): string {
  const start = input.replace(/<[^>]*>?|[<>&]/g, ' ').trim();
  return start.length > 25 ? `"${start.slice(0, 25)}..."` : `"${start}"`;
}

/** Reads those of the named fields that the request contains. */
export function readSentFields<K extends string, V>(
  request: Fields,
  names: readonly K[],
  read: (value: unknown) => V,
): Partial<Record<K, V>> {
  return Object.fromEntries(
    names.filter((name) => Object.hasOwn(request, name)).map((name) => [name, read(request[name])]),
  ) as Partial<Record<K, V>>;
}

/** An id as text, or null for null, "", 0 and "0". */
export function idOf(value: unknown): string | null {
  const id = text(value);
  return id === '' || id === '0' ? null : id;
}

export function idsOf(value: unknown): string[] {
  return Array.isArray(value) ? value.map(text).filter((id) => id !== '') : [];
}

/** A number from 0 up. An empty field returns `otherwise`, and anything that isn't a number is refused. */
export const numberOf = (value: unknown, otherwise = 0) => numberIn(value, otherwise, 0, MAX.amount);

/** An amount of money, in whole cents. */
export const moneyOf = (value: unknown, otherwise = 0) => roundMoney(numberOf(value, otherwise));

/** An amount that can be negative, such as a discount. */
export const signedMoneyOf = (value: unknown, otherwise = 0) =>
  roundMoney(numberIn(value, otherwise, -MAX.amount, MAX.amount));

/** A price that must be given. It can be 0, but an empty field mustn't make something free. */
export function parsePrice(value: unknown): number {
  const price = moneyOf(value, NaN);
  if (Number.isNaN(price)) throw refuse('Please enter a price.');
  return price;
}

/** A whole number from 0 up. */
export const countOf = (value: unknown, otherwise = 0) =>
  Math.trunc(numberIn(value, otherwise, 0, MAX.count));

/** A count, or -1 for unlimited. */
export const limitOf = (value: unknown) => Math.trunc(numberIn(value, 0, -1, MAX.count));

/** Seconds since 1970, or 0 for none. */
export const momentOf = (value: unknown) => numberIn(value, 0, 0, Number.MAX_SAFE_INTEGER);

/** "yyyy-MM-dd", with or without " HH:mm:ss"; "" for none. */
export function readDay(value: unknown): string {
  const day = text(value);
  if (day && Number.isNaN(dateOf(day).getTime())) throw refuse('Please check the date.');
  return day;
}

/** A duration in seconds: whole minutes, a day at most. */
export function durationOf(hours: unknown, minutes: unknown): number {
  const length = Math.round(numberOf(hours) * 60 + numberOf(minutes));
  if (length > MAX.minutes) throw refuse("The duration can't be longer than a day.");
  return length * 60;
}

function numberIn(value: unknown, otherwise: number, least: number, most: number): number {
  const input = text(value);
  if (input === '') return otherwise;
  // A comma groups thousands only if three digits follow, so "12,50" isn't read as 1250.
  const number = Number(input.replace(/(?<=\d),(?=\d{3}(?!\d))/g, ''));
  if (Number.isNaN(number)) throw refuse(`Please enter a number instead of ${startOf(input)}`);
  if (number < least) throw refuse(`Please enter ${least} or more.`);
  if (number > most) throw refuse(`Please enter ${most.toLocaleString('en')} or less.`);
  return number;
}

export function fieldsOf(value: unknown): Fields {
  return value && typeof value === 'object' && !Array.isArray(value) ? (value as Fields) : {};
}

export const pick = <T extends object, K extends keyof T>(record: T, ...names: readonly K[]): Pick<T, K> =>
  Object.fromEntries(names.map((name) => [name, record[name]])) as Pick<T, K>;

export function omit<T extends object, K extends keyof T>(record: T, ...names: readonly K[]): Omit<T, K> {
  const rest = { ...record };
  for (const name of names) delete rest[name];
  return rest;
}

export const PAGE_SIZE = 20;

/** The rows requested by `page` (from 1), or by `offset` and `limit`. */
export function pageOf<T>(rows: readonly T[], request: Fields): T[] {
  const limit = numberOf(request['limit']) || PAGE_SIZE;
  const start =
    'offset' in request
      ? numberOf(request['offset'])
      : (Math.max(1, numberOf(request['page'], 1)) - 1) * limit;
  return rows.slice(start, start + limit);
}
