/*
 * Checks that amounts are read, rounded, discounted, split, added and formatted exactly to the
 * cent. Numbers are compared without a tolerance, so a stray binary fraction fails. Tables hold
 * the single cases, and a loop compares discounts with whole-number arithmetic.
 */
import { addMoney, formatMoney, percentOff, readNumber, roundMoney, splitMoney, taxIncluded } from './money';

describe('money', () => {
  it.each([
    ['', 0],
    [null, 0],
    ['$1,234.50', 1234.5],
    ['12.5abc', 12.5],
    ['&#163;1,200.00', 1200],
    ['Rs.500.00', 500],
    ['Rs.1,250.75 <b>2 left</b>', 1250.75],
    ['.5', 0.5],
    ['12 weeks', 12],
    ['8-10', 8],
    ['1:30', 1],
    ['-1,250.00', -1250],
    ['$-5.00', -5],
    ['-$5.00', -5],
    ['CHF-1,250.00', -1250],
    ['S/.12.50', 12.5],
    ['-&#163;5.00', -5],
    ['-.5', -0.5],
    ['level-3', 3],
    ['three', NaN],
  ])('reads %j as %j', (text, number) => {
    // `toBe` also matches NaN with NaN. A minus counts before the number or its currency, but not
    // within a range such as 8-10 or after a word as in level-3.
    expect(readNumber(text)).toBe(number);
  });

  it.each([
    [1.005, 1.01],
    [-1.005, -1.01],
    [16.9915, 16.99],
    [8.575, 8.58],
    [1e-7, 0],
    [-0.001, 0],
    [-0, 0],
  ])('rounds %d to %d', (amount, rounded) => {
    // In binary, 1.005 * 100 is 100.49999999999999, so rounding that product would give 1 instead
    // of 1.01. `toBe` tells -0 from 0, so tiny negative amounts must lose their sign.
    expect(roundMoney(amount)).toBe(rounded);
  });

  it.each([
    [19.99, 15, 16.99],
    [1.15, 50, 0.58],
    [10, 33.33, 6.67],
    [49.95, 0, 49.95],
    [49.95, 100, 0],
  ])('calculates %d less %d%%', (price, percent, rest) => {
    expect(percentOff(price, percent)).toBe(rest);
  });

  it('calculates every discount exactly to the cent', () => {
    const wrong: string[] = [];
    // Half a percent of these prices often ends in half a cent.
    for (let cents = 0; cents < 10_000; cents += 25)
      for (let tenths = 0; tenths <= 1000; tenths++) {
        // Half a cent is rounded up: 15.00 less 19.9% is 12.015.
        const rest = Math.floor((cents * (1000 - tenths) + 500) / 1000);
        // With 1500 cents and 199 tenths, `rest` is floor(1202000 / 1000) = 1202, so 12.02 is
        // expected.
        if (percentOff(cents / 100, tenths / 10) !== rest / 100) wrong.push(`${cents} less ${tenths}`);
      }
    expect(wrong).toEqual([]);
  });

  it.each([
    [100, 3, [33.33, 33.33, 33.34]],
    [199.95, 4, [49.99, 49.99, 49.99, 49.98]],
    [0.02, 4, [0, 0, 0, 0.02]],
    [-10, 3, [-3.33, -3.33, -3.34]],
    [49.95, 1, [49.95]],
  ])('splits %d into %d parts', (total, parts, amounts) => {
    // The last part takes what is left: 199.95 - 3 * 49.99 = 49.98. Rounding 0.005 up to 0.01
    // would leave -0.01 of 0.02 for the fourth part.
    expect(splitMoney(total, parts)).toEqual(amounts);
  });

  it('adds amounts without rounding errors', () => {
    expect(addMoney(10.05, 11.9)).toBe(21.95);
    expect(addMoney(49.95, 50.1, -100.05)).toBe(0);
    expect(addMoney()).toBe(0);
  });

  it('finds the tax included in a price', () => {
    // The price already contains the tax, so the share is 165 * 10 / 110 = 15.
    expect([taxIncluded(165, 10), taxIncluded(119, 19), taxIncluded(50, 0)]).toEqual([15, 19, 0]);
  });

  it.each([
    [1234.5, '$1,234.50'],
    [1234567.891, '$1,234,567.89'],
    ['12.5abc', '$12.50'],
    [-5, '$-5.00'],
    [-0.001, '$0.00'],
    [1.005, '$1.01'],
    [null, '$0.00'],
    ['', '$0.00'],
    ['free', '$0.00'],
  ])('formats %j as %s', (amount, text) => {
    // Text without a number shows as zero here, although `readNumber` gives NaN for such text.
    expect(formatMoney('$', amount)).toBe(text);
  });
});
