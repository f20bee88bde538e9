import { addMoney, percentOf, taxIncluded } from '../core/records/money.ts';
import type { TaxDeductType } from './invoice.constants.ts';

export interface InvoiceSums {
  readonly tax: number;
  readonly total: number;
  /** The amount shown for each line, in the same order. */
  readonly shown: readonly number[];
}

/**
 * Calculates the amounts of an invoice. Prices always include tax at `rate` percent. "exclusive" shows the
 * lines without tax, each rounded to a cent, and "none" shows no tax.
 */
export function invoiceSums(prices: readonly number[], type: TaxDeductType, rate: number): InvoiceSums {
  const total = addMoney(...prices);
  if (type !== 'exclusive')
    return { tax: type === 'none' ? 0 : taxIncluded(total, rate), total, shown: prices };
  const taxes = prices.map((price) => taxIncluded(price, rate));
  return {
    tax: addMoney(...taxes),
    total,
    shown: prices.map((price, index) => addMoney(price, -(taxes[index] ?? 0))),
  };
}

/** Converts an amount shown on a line into its price including tax. */
export const priceShownAs = (amount: number, type: TaxDeductType, rate: number): number =>
  type === 'exclusive' ? percentOf(amount, 100 + rate) : addMoney(amount);
