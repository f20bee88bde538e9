/*
 * Checks that `toMask` adds a space only when another digit follows, drops surplus characters and
 * converts Arabic digits.
 */
import { toMask } from './digit-mask.directive';

describe('digits in a mask', () => {
  it.each([
    ['0000 0000', '', ''],
    ['0000 0000', '1234', '1234'],
    ['0000 0000', '12345', '1234 5'],
    ['0000 0000', '1234 56x78 99', '1234 5678'],
    ['0000 0000', '١٢٣٤٥', '1234 5'],
    ['000', 4567, '456'],
  ])('%s holds "%s" as "%s"', (mask, typed, shown) => expect(toMask(mask, typed)).toBe(shown));
});
