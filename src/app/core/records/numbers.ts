import { HIGHEST_AMOUNT, roundMoney } from './money';

/** The zeros of Arabic, Persian and Hindi digits, which phones in these languages type. */
const ZEROS = [0x660, 0x6f0, 0x966];

/**
 * Replaces Arabic, Persian and Hindi digits and separators, one by one, so that the text keeps its length.
 */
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
 * Parses a typed number, or returns null if there is none. It accepts both "1,250.50" and
 * "12,50": a comma before exactly three digits groups thousands, and any other comma is the decimal point.
 * "1,25,000" and "1.250.000" are whole numbers too, and a currency symbol can come first.
 */
export function parseTypedNumber(value: unknown): number | null {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null;
  const number = Number.parseFloat(plainNumber(value).number);
  return Number.isNaN(number) ? null : number;
}

/** Returns the number at the start of a typed text with a decimal point, and the text after it. */
function plainNumber(value: unknown): { readonly number: string; readonly rest: string } {
  const text = plainDigits(String(value ?? '')).replace(/(?<=\d)[\s'’](?=\d{3}(?!\d))/g, '');
  const [start = '', typed = ''] = /^[\s\p{Sc}]*([-+]?[\d.,]+)/u.exec(text) ?? [];
  let digits = typed;
  if (/\..*,|(?:\.\d{3}){2}/.test(digits)) digits = digits.replaceAll('.', '').replace(',', '.');
  else if (!/^[-+]?0*,/.test(digits)) digits = digits.replace(/,(?=(?:\d\d,)*\d{3}(?!\d))/g, '');
  return { number: digits.replace(',', '.'), rest: text.slice(start.length).trim() };
}

/**
 * Parses a typed number of 0 or more with nothing else around it. Returns null for anything else, as "1o0" or
 * "12.5.0" are typing errors that could mean several numbers.
 */
export function parseStrictNumber(value: unknown): number | null {
  const { number, rest } = plainNumber(value);
  const figure = number && /^[\p{Sc}%]?$/u.test(rest) ? Number(number) : NaN;
  return figure >= 0 && figure <= HIGHEST_AMOUNT ? figure : null;
}

/** Matches numbers such as "1.200", which means 1,200 in some countries and 1.20 in others. */
export const isUnclear = (value: unknown): boolean =>
  /^\D*[1-9]\d{0,2}\.\d{3}(?![\d.,])/.test(plainDigits(String(value)));

/** Parses a typed amount of money, rounded to the cent. Returns null if it is invalid or unclear. */
export function parseTypedAmount(value: unknown): number | null {
  const amount = parseStrictNumber(value);
  return amount === null || isUnclear(value) ? null : roundMoney(amount);
}

/**
 * Returns the number in a text such as "12.5 kg" or "10". Returns null for texts with several numbers, such
 * as "8-10" or "1:30".
 */
export function singleNumber(value: unknown): number | null {
  const [, digits] =
    /^\s*([-+]?[\d.,]+)\s*(?:\p{L}+\.?|%)?\s*$/u.exec(plainDigits(String(value ?? ''))) ?? [];
  return digits ? parseTypedNumber(digits) : null;
}

/**
 * Reads a decimal number from a field of a service record. Returns 0 if it is empty, and NaN for other texts.
 */
export function readDecimal(value: unknown): number {
  return isAbsent(value) ? 0 : Number.parseFloat(String(value).replace(/(?<=\d),(?=\d{3})/g, ''));
}

/**
 * Reads a whole number from a field of a service record. Returns 0 if it is empty, and NaN for other texts.
 */
export function readWhole(value: unknown): number {
  return Math.trunc(readDecimal(value));
}

function isAbsent(value: unknown): boolean {
  return value === undefined || value === null || value === '' || value === false;
}

/** Whether a switch or flag is on, in any of the formats that controls and the service use. */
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
