/** What stands before a number: the business's own calling code, unless the number has one. */
export const codeBefore = (phone: string | null | undefined, dialCode: string | null | undefined): string =>
  dialCode && !phone?.trim().startsWith('+') ? `+${dialCode}` : '';

/** So many digits make a whole number with its calling code. Elsewhere a country's own numbers may begin like that code. */
const WHOLE = 10;
const OWN_WHOLE = new Map([
  ['7', 11],
  ['39', 12],
  ['55', 12],
  ['91', 12],
]);

/** Where a whole number within the country begins with 8, not with 0. */
const BEHIND_8 = ['7', '375', '993'];

/**
 * A number as it is called. One that begins with 0 is whole within its country, and a short one within its town: both are called
 * as they were typed. Others get the calling code, or the "+" that is missing before it.
 */
export function numberToCall(phone: string, dialCode: string | null | undefined): string {
  const typed = phone.replace(/\p{L}.*/su, '').trim();
  const digits = typed.replace(/\D/g, '');
  if (!dialCode || digits.length < 9 || /^\W*0|\+/.test(typed)) return typed;
  // Who lives on an island of the Caribbean has its area in the code.
  const code = dialCode.startsWith('1') ? '1' : dialCode;
  if (BEHIND_8.includes(code) && /^8(\d{8}|\d{10})$/.test(digits)) return typed;
  const hasCode = digits.startsWith(code) && digits.length >= (OWN_WHOLE.get(code) ?? WHOLE);
  return hasCode ? `+${typed}` : `+${code} ${typed}`;
}
