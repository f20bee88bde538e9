/*
 * Runs the readers of typed and sent numbers against tables of texts and expected results. The
 * first tables go from lenient to strict: parseTypedNumber takes the number it finds,
 * parseTypedAmount also refuses doubtful texts and rounds, and parseStrictNumber refuses but
 * doesn't round.
 */
import {
  getFileSize,
  isTrue,
  singleNumber,
  readDecimal,
  parseTypedAmount,
  parseStrictNumber,
  parseTypedNumber,
} from './numbers';

describe('numbers', () => {
  // A leading 0 makes the comma a decimal point, so "0,125" is 0.125 while "1,250" is 1250.
  it.each([
    ['1,250', 1250],
    ['1,250.50', 1250.5],
    ['1,250,000', 1250000],
    ['1,25,000.50', 125000.5],
    ['1.250.000', 1250000],
    ['$ 1,250', 1250],
    ['1.250,50', 1250.5],
    ['1 250,50', 1250.5],
    ['12,50', 12.5],
    ['0,125', 0.125],
    ['1,5', 1.5],
    ['7.', 7],
    ['-3', -3],
    ['١٧٫٥', 17.5],
    ['۱٬۲۵۰٫۵', 1250.5],
    ['१२५', 125],
    [12.5, 12.5],
    ['', null],
    ['.', null],
    ['abc', null],
    [NaN, null],
  ])('reads the typed %j as %j', (text, number) => {
    expect(parseTypedNumber(text)).toBe(number);
  });

  // "1.200" is refused as unclear, but "0.125" starts with 0 and "1.200.000" has a second point,
  // so both have one meaning.
  it.each([
    ['0', 0],
    ['12,50', 12.5],
    ['$ 1,250.00', 1250],
    ['9.9951', 10],
    ['0.125', 0.13],
    ['1.200', null],
    ['$ 12.500', null],
    ['1.200.000', 1_200_000],
    ['1.200,50', 1200.5],
    ['80 €', 80],
    ['٤٥٫٥٠', 45.5],
    ['١.٢٠٠', null],
    ['1000000000', 1_000_000_000],
    ['1000000001', null],
    ['-50', null],
    ['', null],
    ['abc', null],
    ['1o0', null],
    ['12.5.0', null],
    ['12 50', null],
    ['50 60', null],
  ])('reads the typed amount %j as %j', (text, amount) => {
    expect(parseTypedAmount(text)).toBe(amount);
  });

  // Rates skip the check for unclear numbers: parseTypedAmount would return null for "8.875".
  it.each([
    ['8.875', 8.875],
    ['12,5 %', 12.5],
    ['0', 0],
    ['abc', null],
    ['-5', null],
    ['', null],
  ])('reads the typed rate %j as %j', (text, rate) => {
    expect(parseStrictNumber(text)).toBe(rate);
  });

  it('reads a measurement, but not a text with several numbers', () => {
    expect(['12.5 kg', '٩ kg', '10reps', '50%', '8-10', '1:30', 'max'].map(singleNumber)).toEqual([
      12.5,
      9,
      10,
      50,
      null,
      null,
      null,
    ]);
  });

  it('reads the number at the start of a field', () => {
    const values = [undefined, '', '12.50', '12abc', '1,250.00', 'abc'];
    expect(values.map(readDecimal)).toEqual([0, 0, 12.5, 12, 1250, NaN]);
  });

  it('recognises every format for "on"', () => {
    // Texts go through parseInt, so "1abc" counts as 1, while "true" gives NaN and is off.
    expect([true, 1, '1', '1.5', '01', '1abc', 'on'].every(isTrue)).toBe(true);
    expect([false, 0, '2', 'true', '', null, undefined].some(isTrue)).toBe(false);
  });

  it('shows megabytes above a thousand kilobytes', () => {
    // Exactly 1000 kilobytes isn't above the limit yet.
    expect([1_000_000, 1_500_000].map(getFileSize)).toEqual(['1000.00 kb', '1.50 mb']);
  });
});
