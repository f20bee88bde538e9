import { HIGHEST_AMOUNT, roundMoney } from '../../src/app/core/records/money.ts';
import { dateOf } from './dates.ts';
import { refuse } from './refusal.ts';
import { wordsOf } from './words.ts';

/** What a request carries, before anyone has looked at it. */
export type Fields = Readonly<Record<string, unknown>>;

/**
 * What the service takes. Every reader below refuses what lies outside, so a field is bounded by being read. The app's own
 * forms stay well within.
 */
const MOST = {
  /** Signs of a name, an address, a remark. */
  text: 500,
  /** Signs of a text with looks, markup and small pictures included, and of a whole form with its answers. */
  longText: 1_000_000,
  joinedLetters: 100_000,
  /** Signs of a photo or a signature that comes as text. */
  picture: 20_000_000,
  amount: HIGHEST_AMOUNT,
  count: 10_000,
  /** A day. */
  minutes: 24 * 60,
} as const;

/** Flags arrive as 1, true, "1", "true" and "on"; they go out as 1 and 0. */
export function flag(value: unknown): 0 | 1 {
  return value === true || value === 1 || ['1', 'true', 'on'].includes(String(value)) ? 1 : 0;
}

/** A short text, such as a name or an id. */
export const text = (value: unknown) => signs(value, MOST.text);

/** What somebody writes in a field with room for it, or lists in one text. Whoever opens it has to be able to. */
export function longText(value: unknown): string {
  const found = signs(value, MOST.longText);
  requireQuickLayout(/[<&]/.test(found) ? wordsOf(found) : found);
  return found;
}

/** Letters whose shape depends on those around them, as in Hebrew, Arabic and Hindi. */
const JOINED_LETTERS = /[\u0590-\u1fff\ufb1d-\ufdff\ufe70-\ufefc]/g;

/** Browsers are busy for minutes with a paragraph of a million joined letters, or with thousands of accents on one letter. */
function requireQuickLayout(words: string): void {
  if (/\p{M}{50}/u.test(words)) throw refuse('Please use fewer accents on one letter.');
  if (words.length > MOST.joinedLetters && (words.match(JOINED_LETTERS)?.length ?? 0) > MOST.joinedLetters)
    throw refuse('This text is too long. Please divide it.');
}

export const pictureText = (value: unknown) => signs(value, MOST.picture);

/** Signs that show nothing by themselves, though emojis and some scripts are joined by them. */
const UNSEEN = /^[\s\p{Default_Ignorable_Code_Point}\p{Cc}\u2800]*$/u;

/** One that stands in the text itself, as who pastes a letter brings it along. */
const PICTURE = /data:image[^"'\s>]*/g;

function signs(value: unknown, most: number): string {
  const given = typeof value === 'string' ? value.trim() : typeof value === 'number' ? String(value) : '';
  const found = UNSEEN.test(given) ? '' : given;
  if (found.length <= most) return found;
  if (found.replace(PICTURE, '').length <= most)
    throw refuse('The pictures in this text are too large. Please use smaller ones.');
  throw refuse(`Please use at most ${most.toLocaleString('en')} characters for ${startOf(found)}`);
}

/** So that people find the field. Refusals are shown as markup. */
function startOf(found: string): string {
  const start = found.replace(/<[^>]*>?|[<>&]/g, ' ').trim();
  return start.length > 25 ? `"${start.slice(0, 25)}..."` : `"${start}"`;
}

/** Those of the named fields that the request carries. */
export function readSentFields<K extends string, V>(
  request: Fields,
  names: readonly K[],
  read: (value: unknown) => V,
): Partial<Record<K, V>> {
  return Object.fromEntries(
    names.filter((name) => Object.hasOwn(request, name)).map((name) => [name, read(request[name])]),
  ) as Partial<Record<K, V>>;
}

/** An id as text; null, "", 0 and "0" all say that there is none. */
export function idOf(value: unknown): string | null {
  const id = text(value);
  return id === '' || id === '0' ? null : id;
}

export function idsOf(value: unknown): string[] {
  return Array.isArray(value) ? value.map(text).filter((id) => id !== '') : [];
}

/** From 0 up. A field left empty gives `otherwise`; what is no number is refused, as nobody knows what was meant. */
export const numberOf = (value: unknown, otherwise = 0) => numberIn(value, otherwise, 0, MOST.amount);

/** An amount of money, in whole cents. */
export const moneyOf = (value: unknown, otherwise = 0) => roundMoney(numberOf(value, otherwise));

/** An amount that may lie below 0, as a discount does. */
export const signedMoneyOf = (value: unknown, otherwise = 0) =>
  roundMoney(numberIn(value, otherwise, -MOST.amount, MOST.amount));

/** A price that was asked for. 0 is one; nothing isn't, and mustn't make something free. */
export function priceIn(value: unknown): number {
  const price = moneyOf(value, NaN);
  if (Number.isNaN(price)) throw refuse('Please enter a price.');
  return price;
}

/** A whole number from 0 up. */
export const countOf = (value: unknown, otherwise = 0) =>
  Math.trunc(numberIn(value, otherwise, 0, MOST.count));

/** A count, or -1 for unlimited. */
export const limitOf = (value: unknown) => Math.trunc(numberIn(value, 0, -1, MOST.count));

/** Seconds since 1970; 0 for none. */
export const momentOf = (value: unknown) => numberIn(value, 0, 0, Number.MAX_SAFE_INTEGER);

/** "yyyy-MM-dd", with or without " HH:mm:ss"; "" for none. */
export function readDay(value: unknown): string {
  const day = text(value);
  if (day && Number.isNaN(dateOf(day).getTime())) throw refuse('Please check the date.');
  return day;
}

/** How long something takes, in seconds: whole minutes, at most a day. */
export function durationOf(hours: unknown, minutes: unknown): number {
  const length = Math.round(numberOf(hours) * 60 + numberOf(minutes));
  if (length > MOST.minutes) throw refuse('Nothing can take longer than a day.');
  return length * 60;
}

function numberIn(value: unknown, otherwise: number, least: number, most: number): number {
  const typed = text(value);
  if (typed === '') return otherwise;
  // A comma before three digits groups thousands. "12,50" is not 1250.
  const number = Number(typed.replace(/(?<=\d),(?=\d{3}(?!\d))/g, ''));
  if (Number.isNaN(number)) throw refuse(`Please enter a number in place of ${startOf(typed)}`);
  if (number < least) throw refuse(`Please enter a number of at least ${least}.`);
  if (number > most) throw refuse(`Please enter a number of at most ${most.toLocaleString('en')}.`);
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

/** The rows that `page` (from 1), or `offset` and `limit`, ask for. */
export function pageOf<T>(rows: readonly T[], request: Fields): T[] {
  const limit = numberOf(request['limit']) || PAGE_SIZE;
  const start =
    'offset' in request
      ? numberOf(request['offset'])
      : (Math.max(1, numberOf(request['page'], 1)) - 1) * limit;
  return rows.slice(start, start + limit);
}
