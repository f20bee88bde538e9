/** The calling code to show before a number: the business's own, unless the number includes one. */
export const codeBefore = (phone: string | null | undefined, dialCode: string | null | undefined): string =>
  dialCode && !phone?.trim().startsWith('+') ? `+${dialCode}` : '';

/**
 * The number of digits in a full number with its calling code. In some countries, local numbers can start
 * with the same digits as the code, so these need more.
 */
const WHOLE = 10;
const OWN_WHOLE = new Map([
  ['7', 11],
  ['39', 12],
  ['55', 12],
  ['91', 12],
]);

/** Shorter numbers in a text are probably something else. */
const SHORTEST = 6;

/** In these countries, the domestic prefix is 8 instead of 0. */
const BEHIND_8 = ['7', '375', '993'];

/**
 * Returns the first number in a text such as "Mum: 0491 570 006", as it must be dialled. Numbers that start
 * with 0 and short local numbers stay as typed. Others get the calling code, or only the missing "+" if they
 * already include the code.
 */
export function numberToCall(phone: string, dialCode: string | null | undefined): string {
  const numbers = phone.match(/[+(]*\d(?:[^\p{L},;:\n]*\d)?/gu) ?? [];
  // Skip a flat or the number of children.
  const typed = numbers.find((number) => number.replace(/\D/g, '').length >= SHORTEST) ?? numbers[0] ?? '';
  const digits = typed.replace(/\D/g, '');
  if (!dialCode || digits.length < 9 || /^\W*0|\+/.test(typed)) return typed;
  // Caribbean calling codes include the area code, e.g. 1246.
  const code = dialCode.startsWith('1') ? '1' : dialCode;
  if (BEHIND_8.includes(code) && /^8(\d{8}|\d{10})$/.test(digits)) return typed;
  const hasCode = digits.startsWith(code) && digits.length >= (OWN_WHOLE.get(code) ?? WHOLE);
  return hasCode ? `+${typed}` : `+${code} ${typed}`;
}
