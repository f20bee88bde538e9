/*
 * Pins how nutrients are scaled and added: three decimals with halves rounded up, numeric texts
 * read as numbers, and missing or unreadable values counted as 0.
 */
import { addNutrients, nutrientsOf } from './nutrients';

describe('nutrients', () => {
  it.each([
    [379, 80, 100, 303.2],
    [0.35, 115, 100, 0.403],
    [4.35, 30, 100, 1.305],
    [108, 100, 25, 432],
    [1, 1, 3, 0.333],
    ['12.5', 50, 100, 6.25],
    [undefined, 50, 100, 0],
    ['none', 50, 100, 0],
  ])('%s in %i g of %i g is %s', (energy, grams, per, expected) => {
    expect(nutrientsOf({ energy }, grams, per).energy).toBe(expected);
  });

  it('add up to the total of the rounded values', () => {
    // Rounded one by one these give 0 + 0.1 + 0.2 + 1.001, with nothing for null and the text.
    const foods = [0.0004, '0.1', 0.2, 1.0005, null, 'x'].map((fat) => ({ fat }));
    expect(addNutrients(foods).fat).toBe(1.301);
  });
});
