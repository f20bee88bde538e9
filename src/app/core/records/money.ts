/** What stands before the digits: the minus may come before or after the currency's letters or sign. */
const NUMBER = /(?:(?<![\p{L}\d])([-−])(?:\p{L}{1,3}\.?)?\p{Sc}?)?((?<!\p{L})\.\d+|\d[\d,]*(?:\.\d*)?)/u;

/**
 * The first number in a text that people or the service wrote: "&#163;1,200.00" gives 1200, "Rs.500.00" 500, "8-10" 8.
 * Commas group thousands. An empty text gives 0, a text without a number not-a-number.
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

/** What is more is a slip. What is dear costs tens of millions in some currencies. */
export const HIGHEST_AMOUNT = 1_000_000_000;

/** Fractions of a per cent that are told apart. */
const PERCENT_STEPS = 10_000;

/**
 * The amount in whole cents, rounded half away from zero on its decimal digits: 1.005 is 101 cents, although the
 * nearest binary number lies below it.
 */
export function toCents(amount: number): number {
  return wholeParts(amount, 2);
}

/** The same in tenths, hundredths, thousandths, … for so many decimals. */
export function wholeParts(amount: number, decimals: number): number {
  // Most amounts are whole parts already, and balances add up thousands of them.
  const factor = 10 ** decimals;
  const parts = Math.round(amount * factor);
  if (Math.abs(parts) < 1e15 && parts / factor === amount) return parts || 0;
  const [digits, exponent = '0'] = String(Math.abs(amount)).split('e');
  return signed(Math.round(Number(`${digits}e${Number(exponent) + decimals}`)), amount);
}

/** Never gives the negative zero, which would show and compare as something else than 0. */
function signed(cents: number, like: number): number {
  return like < 0 && cents ? -cents : cents;
}

export function roundMoney(amount: number): number {
  return toCents(amount) / 100;
}

/** What so many minutes cost at an hourly rate, to the cent. */
export function costOfMinutes(minutes: number, hourlyRate: number): number {
  return roundMoney((minutes * hourlyRate) / 60);
}

export function addMoney(...amounts: readonly number[]): number {
  return amounts.reduce((sum, amount) => sum + toCents(amount), 0) / 100;
}

/**
 * The total in so many equal parts, each to the nearest cent. The last one takes the odd cents, so that together they make
 * the total.
 */
export function splitMoney(total: number, parts: number): readonly number[] {
  const cents = toCents(total);
  const rounded = Math.round(cents / parts);
  // Of next to nothing, the rounded parts would come to more than there is.
  const part = Math.abs(rounded * (parts - 1)) > Math.abs(cents) ? Math.trunc(cents / parts) : rounded;
  return Array.from({ length: parts }, (_, at) => (at < parts - 1 ? part : cents - part * (parts - 1)) / 100);
}

/** So many per cent of an amount, to the cent. */
export function percentOf(amount: number, percent: number): number {
  const share = toCents(amount) * Math.round(percent * PERCENT_STEPS);
  return signed(Math.round(Math.abs(share) / (100 * PERCENT_STEPS)), share) / 100;
}

/** The price less so many per cent, to the cent. */
export function percentOff(price: number, percent: number): number {
  return percentOf(price, 100 - percent);
}

/** The tax that an amount holds when it includes a tax of so many per cent, to the cent. */
export function taxIncluded(amount: number, rate: number): number {
  const steps = Math.round(rate * PERCENT_STEPS);
  const share = toCents(amount) * steps;
  return signed(Math.round(Math.abs(share) / (100 * PERCENT_STEPS + steps)), share) / 100;
}

/** The sign, then the amount with grouped thousands and cents: "$1,250.00", "$-5.00". No amount reads as 0.00. */
export function formatMoney(sign: string | null | undefined, amount: unknown): string {
  const cents = toCents(readNumber(amount) || 0);
  const [whole, decimals] = (Math.abs(cents) / 100).toFixed(2).split('.');
  return `${sign ?? ''}${cents < 0 ? '-' : ''}${whole.replace(/\B(?=(\d{3})+$)/g, ',')}.${decimals}`;
}
