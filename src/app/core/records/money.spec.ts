import { addMoney, formatMoney, percentOff, roundMoney, taxIncluded } from './money';

describe('money', () => {
  it.each([
    [1.005, 1.01],
    [-1.005, -1.01],
    [16.9915, 16.99],
    [8.575, 8.58],
    [1e-7, 0],
    [-0.001, 0],
  ])('rounds %d to %d', (amount, rounded) => {
    expect(roundMoney(amount)).toBe(rounded);
  });

  it.each([
    [19.99, 15, 16.99],
    [1.15, 50, 0.58],
    [10, 33.33, 6.67],
    [49.95, 0, 49.95],
    [49.95, 100, 0],
  ])('takes from %d its %d per cent', (price, percent, rest) => {
    expect(percentOff(price, percent)).toBe(rest);
  });

  it('adds without stray fractions of a cent', () => {
    expect(addMoney(10.05, 11.9)).toBe(21.95);
    expect(addMoney(49.95, 50.1, -100.05)).toBe(0);
    expect(addMoney()).toBe(0);
  });

  it('finds the tax in a price', () => {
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
  ])('writes %j as %s', (amount, text) => {
    expect(formatMoney('$', amount)).toBe(text);
  });
});
