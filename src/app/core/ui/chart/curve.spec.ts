/*
 * Checks the chart's heights, in per cent from the top, and the path drawn through them.
 */
import { curve, heightScale } from './curve';

describe('heightScale', () => {
  const heightsOf = (values: readonly number[]) => values.map(heightScale(values, 0, 6)).map(Math.round);

  it('fills the height only if the changes are large', () => {
    expect(heightsOf([60, 80])).toEqual([89, 36]);
    // The span is at least 4% of 70.5, which is 2.82, so a change of 0.5 covers about 9 of the 53
    // per cent.
    const [less = 0, more = 0] = heightsOf([70, 70.5]);
    expect(less - more).toBeLessThan(12);
    expect(less).toBeGreaterThan(more);
  });

  it('draws zeros at the bottom, without changing the scale', () => {
    expect(heightsOf([0, 60, 80])).toEqual([100, 89, 36]);
    expect(heightsOf([0])).toEqual([100]);
    expect(heightsOf([72])).toEqual([63]);
  });

  it('centres the visible values, and keeps the scale while scrolling', () => {
    // Three neighbouring values differ by at most 8, which sets the scale for both scroll
    // positions.
    const values = [100, 96, 92, 88, 84, 80];
    const [first, last] = [0, 3].map((start) => values.map(heightScale(values, start, 3)));
    expect(first?.slice(0, 3).map(Math.round)).toEqual([36, 63, 89]);
    expect(last?.slice(3).map(Math.round)).toEqual([36, 63, 89]);
  });
});

it('a curve goes through each point, and is level where the values turn', () => {
  // The steps are -10 and 10. Their signs differ, so the slope at 40 is 0.
  expect(curve([50, 40, 50])).toBe('M0.5 50C0.83 46.67 1.17 40 1.5 40C1.83 40 2.17 46.67 2.5 50');
});
