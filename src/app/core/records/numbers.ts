/**
 * What somebody typed into a number field, or null when it is no number. Both "1,250.50" and "12,50" are meant: a comma
 * before exactly three digits groups thousands, any other comma is the decimal point. "1,25,000" and "1.250.000" are
 * whole numbers too, and a currency sign may stand in front.
 */
export function typedNumber(value: unknown): number | null {
  if (typeof value === 'number') return Number.isFinite(value) ? value : null;
  const text = String(value ?? '').replace(/(?<=\d)[\s'’](?=\d{3}(?!\d))/g, '');
  let digits = /^[\s\p{Sc}]*([-+]?[\d.,]+)/u.exec(text)?.[1] ?? '';
  if (/\..*,|(?:\.\d{3}){2}/.test(digits)) digits = digits.replaceAll('.', '').replace(',', '.');
  else if (!/^[-+]?0*,/.test(digits)) digits = digits.replace(/,(?=(?:\d\d,)*\d{3}(?!\d))/g, '');
  const number = Number.parseFloat(digits.replace(',', '.'));
  return Number.isNaN(number) ? null : number;
}

/** The number of a text such as "12.5 kg" or "10"; null for texts that say more, such as "8-10" or "1:30". */
export function loneNumber(value: unknown): number | null {
  const [, digits] = /^\s*([-+]?[\d.,]+)\s*(?:\p{L}+\.?|%)?\s*$/u.exec(String(value ?? '')) ?? [];
  return digits ? typedNumber(digits) : null;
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
