export const SMS_CREDITS_PART_LENGTH_LIMIT = 160;
export const SMS_CREDITS_PARTS_LENGTH_LIMIT_UNICODE = 70;
export const SMS_CREDITS_MAX_LENGTH_LIMIT = 612;
export const SMS_CREDITS_MAX_LENGTH_LIMIT_UNICODE = 280;

const MOST_PARTS = 4;
/** What each part of a longer text says of its place among them. */
const PART_HEAD = 7;

export const smsLimit = (isUnicode: boolean): number =>
  isUnicode ? SMS_CREDITS_MAX_LENGTH_LIMIT_UNICODE : SMS_CREDITS_MAX_LENGTH_LIMIT;

/** How many characters so many parts hold. */
function partsLimit(parts: number, isUnicode: boolean): number {
  const base = isUnicode ? SMS_CREDITS_PARTS_LENGTH_LIMIT_UNICODE : SMS_CREDITS_PART_LENGTH_LIMIT;
  return parts === 1 ? base : (base - PART_HEAD) * parts;
}

/** What sending a text costs: a credit for each part, and none for no text. */
export function smsCredits(length: number, isUnicode: boolean): number {
  let parts = length ? 1 : 0;
  while (parts && parts < MOST_PARTS && partsLimit(parts, isUnicode) < length) parts++;
  return parts;
}
