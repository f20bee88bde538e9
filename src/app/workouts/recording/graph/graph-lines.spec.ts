import { graphLines, writtenAs } from './graph-lines';

type Values = Readonly<Record<string, number | string>>;
type Drawn = readonly (readonly (number | null)[])[];

const exercise = (lines: readonly Values[]) => ({
  name: 'Squat',
  sets: lines.map((kg, at) => ({ hash: `Set ${at + 1}`, values: { kg } })),
});

describe('the lines of a graph', () => {
  it.each<[string, readonly Values[], readonly string[], Drawn]>([
    ['one line', [{ '1 Mar': 60, '8 Mar': '62.5' }], ['1 Mar', '8 Mar'], [[60, 62.5]]],
    [
      'a day that the second line lacks',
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
      'days that only the second line has',
      [{ '8 Mar': 65 }, { '1 Mar': 50, '8 Mar': 55, '9 Mar': 56, '15 Mar': '' }],
      ['1 Mar', '8 Mar', '9 Mar', '15 Mar'],
      [
        [null, 65, null, null],
        [50, 55, 56, null],
      ],
    ],
    ['nothing', [], [], []],
  ])('stand over their own days: %s', (_, sets, labels, data) => {
    const graph = graphLines(exercise(sets), 'kg');
    expect(graph.labels).toEqual(labels);
    expect(graph.lines.map((line) => line.data)).toEqual(data);
  });

  it('measure times in minutes', () => {
    const header = 'Time (min:sec)';
    const plank = { name: 'Plank', sets: [{ hash: 'Set 1', values: { [header]: { '1 Mar': 95 } } }] };
    const [minutes] = graphLines(plank, header).lines[0]?.data ?? [];
    expect([writtenAs(header)?.(minutes ?? 0), writtenAs('kg')]).toEqual(['1:35', undefined]);
  });

  it('are empty for what was never measured', () => {
    expect(graphLines(exercise([{ '1 Mar': 60 }]), 'Reps')).toEqual({
      labels: [],
      lines: [{ label: 'Set 1', data: [] }],
    });
  });
});
