import { HIGHEST_AMOUNT, roundMoney } from './money';

/** The zeros of the digits that phones in Arabic, Persian and Hindi type. */
const ZEROS = [0x660, 0x6f0, 0x966];

/** A typed text with its figures in the digits that are read here and stored, as many signs as before. */
export function plainDigits(text: string): string {
  return text
    .replace(/[\u0660-\u0669\u06f0-\u06f9\u0966-\u096f]/g, (digit) => {
      const code = digit.charCodeAt(0);
      return String(code - (ZEROS.findLast((zero) => zero <= code) ?? 0));
    })
    .replaceAll('\u066b', '.')
    .replace(/[\u066c\u060c]/g, ',');
}

/**
 * What somebody typed into a number field, or null when it is no number. Both "1,250.50" and "12,50" are meant: a comma
 * before exactly three digits groups thousands, any other comma is the decimal point. "1,25,000" and "1.250.000" are
 * whole numbers too, and a currency sign may stand in front.
 */
export function parseTypedNumber(value: unknown): number | null {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null;
  const number = Number.parseFloat(plainNumber(value).number);
  return Number.isNaN(number) ? null : number;
}

/** The number at the start of a typed text as digits with a decimal point, and what follows it. */
function plainNumber(value: unknown): { readonly number: string; readonly rest: string } {
  const text = plainDigits(String(value ?? '')).replace(/(?<=\d)[\s'’](?=\d{3}(?!\d))/g, '');
  const [start = '', typed = ''] = /^[\s\p{Sc}]*([-+]?[\d.,]+)/u.exec(text) ?? [];
  let digits = typed;
  if (/\..*,|(?:\.\d{3}){2}/.test(digits)) digits = digits.replaceAll('.', '').replace(',', '.');
  else if (!/^[-+]?0*,/.test(digits)) digits = digits.replace(/,(?=(?:\d\d,)*\d{3}(?!\d))/g, '');
  return { number: digits.replace(',', '.'), rest: text.slice(start.length).trim() };
}

/**
 * The number from 0 up that somebody typed, and nothing besides. Null for anything else: "1o0" and "12.5.0" are slips too, and
 * nobody knows what was meant.
 */
export function parseStrictNumber(value: unknown): number | null {
  const { number, rest } = plainNumber(value);
  const figure = number && /^[\p{Sc}%]?$/u.test(rest) ? Number(number) : NaN;
  return figure >= 0 && figure <= HIGHEST_AMOUNT ? figure : null;
}

/** "1.200": one country's 1,200 is another one's 1.20. */
export const isUnclear = (value: unknown): boolean =>
  /^\D*[1-9]\d{0,2}\.\d{3}(?![\d.,])/.test(plainDigits(String(value)));

/** The amount of money that somebody typed, in whole cents, or null when it is none, or nobody knows how much is meant. */
export function parseTypedAmount(value: unknown): number | null {
  const amount = parseStrictNumber(value);
  return amount === null || isUnclear(value) ? null : roundMoney(amount);
}

/** The number of a text such as "12.5 kg" or "10"; null for texts that say more, such as "8-10" or "1:30". */
export function singleNumber(value: unknown): number | null {
  const [, digits] =
    /^\s*([-+]?[\d.,]+)\s*(?:\p{L}+\.?|%)?\s*$/u.exec(plainDigits(String(value ?? ''))) ?? [];
  return digits ? parseTypedNumber(digits) : null;
}

/** The decimal number at the start of a field of the service's record: 0 for none, not-a-number for other texts. */
export function readDecimal(value: unknown): number {
  return isAbsent(value) ? 0 : Number.parseFloat(String(value).replace(/(?<=\d),(?=\d{3})/g, ''));
}

/** The whole number at the start of a field of the service's record: 0 for none, not-a-number for other texts. */
export function readWhole(value: unknown): number {
  return Math.trunc(readDecimal(value));
}

function isAbsent(value: unknown): boolean {
  return value === undefined || value === null || value === '' || value === false;
}

/** The forms in which switches and the service say "on". */
export function isTrue(value: unknown): boolean {
  return value === true || value === 'on' || Number.parseInt(String(value), 10) === 1;
}

export function toBit(value: unknown): 0 | 1 {
  return isTrue(value) ? 1 : 0;
}

export function isUnlimited(value: unknown): boolean {
  return Number.parseInt(String(value), 10) === -1;
}

export function parseSecToMin(seconds: number): number {
  return Math.floor(seconds / 60);
}

export function getFileSize(bytes: number): string {
  const kilobytes = bytes / 1000;
  return kilobytes > 1000 ? `${(kilobytes / 1000).toFixed(2)} mb` : `${kilobytes.toFixed(2)} kb`;
}
