/** What stands before a number: the business's own calling code, unless the number has one. */
export const codeBefore = (phone: string | null | undefined, dialCode: string | null | undefined): string =>
  dialCode && !phone?.trim().startsWith('+') ? `+${dialCode}` : '';

/** A number as it is called. One that begins with 0 is whole within its country. */
export const numberToCall = (phone: string, dialCode: string | null | undefined): string =>
  phone.trim().startsWith('0') ? phone : `${codeBefore(phone, dialCode)} ${phone}`.trim();
