/** Sums are kept in cents: 0.1 and 0.2 make 0.3. */
export function addMoney(amounts: readonly number[]): number {
  return amounts.reduce((sum, amount) => sum + Math.round(amount * 100), 0) / 100;
}

export function lessPercent(price: number, percent: number): number {
  // Taking 20 percent off 19.99 gives 1999 * 80 / 100 = 1599.2 cents, rounded to 1599, so 15.99.
  return Math.round((Math.round(price * 100) * (100 - percent)) / 100) / 100;
}

export const moneyText = (amount: number) => amount.toFixed(2);

export function priceText(sign: string, amount: number): string {
  const digits = Math.abs(amount).toLocaleString('en', {
    minimumFractionDigits: 2,
    maximumFractionDigits: 2,
  });
  // The minus goes before the sign: "$" and -1234.5 give "-$1,234.50".
  return `${amount < 0 ? '-' : ''}${sign}${digits}`;
}
