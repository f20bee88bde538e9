/*
 * Checks how invoice totals, tax and shown amounts follow from prices including tax, and that
 * priceShownAs reverses this for a typed amount.
 */
import { invoiceSums, priceShownAs } from './invoice-tax';

describe('invoiceSums', () => {
  it.each([
    { prices: [110, 55], type: 'inclusive', rate: 10, tax: 15, total: 165, shown: [110, 55] },
    { prices: [110, 55], type: 'exclusive', rate: 10, tax: 15, total: 165, shown: [100, 50] },
    { prices: [110, 55], type: 'none', rate: 10, tax: 0, total: 165, shown: [110, 55] },
    { prices: [49.95, 50.1], type: 'exclusive', rate: 0, tax: 0, total: 100.05, shown: [49.95, 50.1] },
    // Rounding the total once or each line separately gives different cents.
    {
      prices: [0.05, 0.05, 0.05],
      type: 'inclusive',
      rate: 10,
      tax: 0.01,
      total: 0.15,
      shown: [0.05, 0.05, 0.05],
    },
    {
      prices: [0.05, 0.05, 0.05],
      type: 'exclusive',
      rate: 10,
      tax: 0,
      total: 0.15,
      shown: [0.05, 0.05, 0.05],
    },
    { prices: [], type: 'inclusive', rate: 20, tax: 0, total: 0, shown: [] },
  ] as const)('adds up $prices with $type tax of $rate%', ({ prices, type, rate, ...sums }) => {
    // The expected tax, total and shown amounts are collected in sums. For three lines of 0.05 at
    // 10%, inclusive tax is 0.0136 of 0.15, rounded to 0.01, while exclusive tax rounds 0.0045 to
    // 0 on each line.
    expect(invoiceSums(prices, type, rate)).toEqual(sums);
  });

  it('shows an amount exactly as typed, whatever the tax', () => {
    for (const type of ['inclusive', 'exclusive', 'none'] as const)
      for (const rate of [0, 5, 7.7, 10, 12.5, 19, 20, 23, 25])
        for (let cents = 0; cents < 3000; cents += 7) {
          // For example, 7.00 at 10% exclusive is stored as 7.70, whose tax of 0.70 leaves 7.00 to
          // show.
          const price = priceShownAs(cents / 100, type, rate);
          expect(invoiceSums([price], type, rate).shown[0], `${cents} at ${rate} %, ${type}`).toBe(
            cents / 100,
          );
        }
  });
});
