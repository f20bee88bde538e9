/**
 * A number with an optional minus, which can be before or after the currency symbol. After a letter, a minus only counts
 * before an amount with cents, as in "CHF-5.00".
 */
const NUMBER =
  /(?:((?<![\p{L}\d])[-−]|-(?=[\d,]+\.\d\d$))(?:\p{L}{1,3}\.?)?\p{Sc}?)?((?<![\p{L}/])\.\d+|\d[\d,]*(?:\.\d*)?)/u;

/**
 * Returns the first number in a text: 1200 for "&#163;1,200.00", 500 for "Rs.500.00", 8 for "8-10". Commas
 * group thousands. Returns 0 for an empty text, and NaN for a text without a number.
 */
export function readNumber(value: unknown): number {
  if (typeof value === 'number') return value;
  const text = String(value ?? '')
    .replace(/<[^>]*>/g, ' ')
    .replace(/&(?:nbsp|#160);/gi, ' ')
    .replace(/&#?\w+;/g, '¤')
    .trim();
  if (!text) return 0;
  const [, minus, digits] = NUMBER.exec(text) ?? [];
  return digits ? Number(digits.replaceAll(',', '')) * (minus ? -1 : 1) : NaN;
}

export const parseNumberInString = readNumber;

/** Higher amounts are typing errors. In some currencies, prices can reach tens of millions. */
export const HIGHEST_AMOUNT = 1_000_000_000;

/** Percentages are precise to four decimals. */
const PERCENT_STEPS = 10_000;

/**
 * Returns the amount in whole cents. Halves are rounded away from zero by their decimal digits: 1.005 becomes
 * 101 cents, although its binary value is slightly less.
 */
export function toCents(amount: number): number {
  return wholeParts(amount, 2);
}

/** The same for any number of decimals: 3 returns thousandths. */
export function wholeParts(amount: number, decimals: number): number {
  // A shortcut, as most amounts have no further decimals and balances add up thousands of them.
  const factor = 10 ** decimals;
  const parts = Math.round(amount * factor);
  if (Math.abs(parts) < 1e15 && parts / factor === amount) return parts || 0;
  const [digits, exponent = '0'] = String(Math.abs(amount)).split('e');
  return signed(Math.round(Number(`${digits}e${Number(exponent) + decimals}`)), amount);
}

/** Avoids negative zero, which would show as "-0" and isn't always treated as equal to 0. */
function signed(cents: number, like: number): number {
  return like < 0 && cents ? -cents : cents;
}

export function roundMoney(amount: number): number {
  return toCents(amount) / 100;
}

/** The price for a number of minutes at an hourly rate, rounded to the cent. */
export function costOfMinutes(minutes: number, hourlyRate: number): number {
  return roundMoney((minutes * hourlyRate) / 60);
}

export function addMoney(...amounts: readonly number[]): number {
  return amounts.reduce((sum, amount) => sum + toCents(amount), 0) / 100;
}

/** Splits the total into equal parts, each rounded to the cent. The last part takes the difference. */
export function splitMoney(total: number, parts: number): readonly number[] {
  const cents = toCents(total);
  const rounded = Math.round(cents / parts);
  // For tiny totals, rounding up would make the parts exceed the total.
  const part = Math.abs(rounded * (parts - 1)) > Math.abs(cents) ? Math.trunc(cents / parts) : rounded;
  return Array.from(
    { length: parts },
    (_, index) => (index < parts - 1 ? part : cents - part * (parts - 1)) / 100,
  );
}

/** Rounded to the cent. */
export function percentOf(amount: number, percent: number): number {
  const share = toCents(amount) * Math.round(percent * PERCENT_STEPS);
  return signed(Math.round(Math.abs(share) / (100 * PERCENT_STEPS)), share) / 100;
}

/** Takes a percentage off the price. Rounded to the cent. */
export function percentOff(price: number, percent: number): number {
  return percentOf(price, 100 - percent);
}

/** Returns the tax contained in an amount that includes it. Rounded to the cent. */
export function taxIncluded(amount: number, rate: number): number {
  const steps = Math.round(rate * PERCENT_STEPS);
  const share = toCents(amount) * steps;
  return signed(Math.round(Math.abs(share) / (100 * PERCENT_STEPS + steps)), share) / 100;
}

/** Formats an amount as "$1,250.00" or "$-5.00". Shows 0.00 if there is no amount. */
export function formatMoney(sign: string | null | undefined, amount: unknown): string {
  const cents = toCents(readNumber(amount) || 0);
  const [whole, decimals] = (Math.abs(cents) / 100).toFixed(2).split('.');
  return `${sign ?? ''}${cents < 0 ? '-' : ''}${whole.replace(/\B(?=(\d{3})+$)/g, ',')}.${decimals}`;
}
