import { addMoney, percentOf, taxIncluded } from '../core/records/money.ts';
import type { TaxDeductType } from './invoice.constants.ts';

export interface InvoiceSums {
  readonly tax: number;
  readonly total: number;
  /** What each line shows, in their order. */
  readonly shown: readonly number[];
}

/**
 * What an invoice comes to. A price always holds its tax of so many per cent; "exclusive" shows the lines without it, each to
 * the cent, and "none" says nothing of tax.
 */
export function invoiceSums(prices: readonly number[], type: TaxDeductType, rate: number): InvoiceSums {
  const total = addMoney(...prices);
  if (type !== 'exclusive')
    return { tax: type === 'none' ? 0 : taxIncluded(total, rate), total, shown: prices };
  const taxes = prices.map((price) => taxIncluded(price, rate));
  return {
    tax: addMoney(...taxes),
    total,
    shown: prices.map((price, at) => addMoney(price, -(taxes[at] ?? 0))),
  };
}

/** The price of a line that is to show this amount. */
export const priceShownAs = (amount: number, type: TaxDeductType, rate: number): number =>
  type === 'exclusive' ? percentOf(amount, 100 + rate) : addMoney(amount);
