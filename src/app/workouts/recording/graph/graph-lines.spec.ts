/*
 * Checks that the graph puts each value on its day when sets were recorded on different days, that
 * times survive the conversion to minutes, and that a measurement without values gives empty
 * lines.
 */
import { graphLines, formatFor } from './graph-lines';

/**
 * Values by day. Texts are included because "62.5" must be drawn as 62.5 and an empty text as a
 * gap.
 */
type Values = Readonly<Record<string, number | string>>;
type Drawn = readonly (readonly (number | null)[])[];

/**
 * Files all values under "kg", which is why the last test finds none under "Reps".
 */
const exercise = (lines: readonly Values[]) => ({
  name: 'Squat',
  sets: lines.map((kg, index) => ({ hash: `Set ${index + 1}`, values: { kg } })),
});

describe('graph lines', () => {
  it.each<[string, readonly Values[], readonly string[], Drawn]>([
    ['one line', [{ '1 Mar': 60, '8 Mar': '62.5' }], ['1 Mar', '8 Mar'], [[60, 62.5]]],
    [
      'a day missing in the second line',
      [
        { '1 Mar': 60, '8 Mar': 65, '15 Mar': 70 },
        { '1 Mar': 50, '15 Mar': 55 },
      ],
      ['1 Mar', '8 Mar', '15 Mar'],
      [
        [60, 65, 70],
        [50, null, 55],
      ],
    ],
    [
      'days only in the second line',
      [{ '8 Mar': 65 }, { '1 Mar': 50, '8 Mar': 55, '9 Mar': 56, '15 Mar': '' }],
      ['1 Mar', '8 Mar', '9 Mar', '15 Mar'],
      [
        [null, 65, null, null],
        [50, 55, 56, null],
      ],
    ],
    ['nothing', [], [], []],
  ])('have each value on the right day: %s', (_, sets, labels, data) => {
    const graph = graphLines(exercise(sets), 'kg');
    expect(graph.labels).toEqual(labels);
    expect(graph.lines.map((line) => line.data)).toEqual(data);
  });

  it('show times in minutes', () => {
    const header = 'Time (min:sec)';
    // The 95 seconds become 95 / 60, about 1.583 minutes. The formatter turns that back into 95
    // seconds, shown as 1:35.
    const plank = { name: 'Plank', sets: [{ hash: 'Set 1', values: { [header]: { '1 Mar': 95 } } }] };
    const [minutes] = graphLines(plank, header).lines[0]?.data ?? [];
    expect([formatFor(header)?.(minutes ?? 0), formatFor('kg')]).toEqual(['1:35', undefined]);
  });

  it('are empty for a measurement without values', () => {
    expect(graphLines(exercise([{ '1 Mar': 60 }]), 'Reps')).toEqual({
      labels: [],
      lines: [{ label: 'Set 1', data: [] }],
    });
  });
});
