export const SMS_CREDITS_PART_LENGTH_LIMIT = 160;
export const SMS_CREDITS_PARTS_LENGTH_LIMIT_UNICODE = 70;
export const SMS_CREDITS_MAX_LENGTH_LIMIT = 612;
export const SMS_CREDITS_MAX_LENGTH_LIMIT_UNICODE = 280;

const MAX_PARTS = 4;
/** Characters that each part of a longer text needs for its number. */
const PART_HEADER = 7;

export const smsLimit = (isUnicode: boolean): number =>
  isUnicode ? SMS_CREDITS_MAX_LENGTH_LIMIT_UNICODE : SMS_CREDITS_MAX_LENGTH_LIMIT;

/** Cuts off the end of a text. An emoji of which only half would fit is left out. */
export const cutOff = (text: string, limit: number): string =>
  text.slice(0, limit).replace(/\p{Surrogate}$/u, '');

/** The number of characters that fit into `parts` parts. */
function partsLimit(parts: number, isUnicode: boolean): number {
  const base = isUnicode ? SMS_CREDITS_PARTS_LENGTH_LIMIT_UNICODE : SMS_CREDITS_PART_LENGTH_LIMIT;
  return parts === 1 ? base : (base - PART_HEADER) * parts;
}

/** Each part of a text costs a credit. */
export function smsCredits(length: number, isUnicode: boolean): number {
  let parts = length ? 1 : 0;
  while (parts && parts < MAX_PARTS && partsLimit(parts, isUnicode) < length) parts++;
  return parts;
}
