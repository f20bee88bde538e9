/*
 * Checks how rows become chart points and texts when weights come as numbers, as texts with a
 * unit, or empty.
 */
import { chartPoints, decimalFormat, weightText } from './history-chart';

it('reads numbers from texts, and sorts them by day', () => {
  const rows = [
    { date: '2026-03-09', weight: '72.5 kg', fat: '' },
    { date: '2026-02-09', weight: '', fat: '25.48' },
    { date: '2026-02-09', weight: 71, mea_weight: 'kg', fat: 26 },
  ];
  // The row with an empty weight counts as 0 and is dropped, so three rows give two points.
  const points = chartPoints(rows, 'weight');
  expect(points).toEqual([
    { label: '09 Feb', value: 71 },
    { label: '09 Mar', value: 72.5 },
  ]);
  expect(points.map(({ value }) => decimalFormat(points)(value))).toEqual(['71.0', '72.5']);
  expect(chartPoints(rows, 'fat').map(({ value }) => value)).toEqual([25.48, 26]);
  expect(rows.map(weightText)).toEqual(['72.5 kg', '', '71 kg']);
});
