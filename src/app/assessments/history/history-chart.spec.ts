import { chartPoints, evenly, weightText } from './history-chart';

it('charts the numbers of any text by day, those of one day in the order of the list', () => {
  const rows = [
    { date: '2026-03-09', weight: '72.5 kg', fat: '' },
    { date: '2026-02-09', weight: '', fat: '25.48' },
    { date: '2026-02-09', weight: 71, mea_weight: 'kg', fat: 26 },
  ];
  const points = chartPoints(rows, 'weight');
  expect(points).toEqual([
    { label: '09 Feb', value: 71 },
    { label: '09 Mar', value: 72.5 },
  ]);
  expect(points.map(({ value }) => evenly(points)(value))).toEqual(['71.0', '72.5']);
  expect(chartPoints(rows, 'fat').map(({ value }) => value)).toEqual([25.48, 26]);
  expect(rows.map(weightText)).toEqual(['72.5 kg', '', '71 kg']);
});
