/*
 * Checks that converting sets to the editable table and back loses nothing, for texts such as
 * "12.5 kg" in older plans and for the name-value cells of newer ones. The other tests change
 * tables and read the outcome through the same converters, so a failure there can come from either
 * side. Each change returns a new table, which is why results are passed on and an earlier table
 * can be used again.
 */
import {
  type QzCell,
  fromPlanSets,
  fromQzSets,
  toPlanSets,
  toQzSets,
  withCell,
  withColumn,
  withCount,
  withSet,
  withoutSet,
} from './sets';

type Cells = Readonly<Record<string, QzCell['value']>>;
const qz = (cells: Cells): readonly QzCell[] =>
  Object.entries(cells).map(([name, value]) => ({ name, value }));

describe('sets of a plan', () => {
  it.each([
    ['Weight', '12.5 kg'],
    ['Weight', '0 lbs'],
    ['Weight', '40'],
    ['Weight', 'body weight'],
    ['Speed', '9 kph'],
    ['Distance', '2 kilometres'],
    ['Time', '1m 30s'],
    ['Rest Period', '0m 0s'],
    ['Reps', '10'],
    ['Reps', '8-10'],
    ['Not Applicable (Skip)', '0'],
  ])('keep %s "%s" of an older plan', (name, text) => {
    // A table has no place for `records`, so they're handed to `toPlanSets` separately. "1m 30s"
    // passes through the table as "90"; "8-10" doesn't match number plus unit and stays a text.
    const sets = { names: [name], values: [[text]], records: { a: 1 } };
    expect(toPlanSets(fromPlanSets(sets), sets.records)).toEqual(sets);
  });

  it.each<Cells>([
    { kg: 60, Reps: 8, 'REST (SEC)': 90 },
    { 'Time (min:sec)': 95, 'RPE (0-10)': 7.5, 'Not applicable (skip)': '' },
    { lbs: 0, kph: 9.5, mph: 6, Reps: 0 },
  ])('keep %j of a newer plan', (cells) => {
    const sets = [qz(cells), qz(cells)];
    expect(toQzSets(fromQzSets(sets))).toEqual(sets);
  });

  it('are saved as typed', () => {
    // The first call finds no rows and adds the default columns; the second keeps them.
    let table = withSet(withSet({ names: [], rows: [] }));
    table = withCell(table, 0, 0, { value: '12,5' });
    table = withCell(table, 1, 1, { value: '8' });
    expect(toQzSets(table)).toEqual([
      qz({ kg: 12.5, Reps: 0, 'REST (SEC)': 0 }),
      qz({ kg: 0, Reps: 8, 'REST (SEC)': 0 }),
    ]);
    // The column's "12,5" stays in the table although a skipped column is sent as "", so the next
    // change of its name brings 12.5 back.
    const skipped = withColumn(withoutSet(table, 1), 0, 'Not applicable (skip)');
    expect(toQzSets(skipped)).toEqual([qz({ 'Not applicable (skip)': '', Reps: 0, 'REST (SEC)': 0 })]);
    expect(toQzSets(withColumn(skipped, 0, 'Reps'))[0][0].value).toBe(12.5);
  });

  it('have the same columns in every row, even if an older row has fewer', () => {
    // The last set determines the four columns; the first row's three absent cells become "" and
    // are sent as 0.
    const table = fromQzSets([qz({ kg: 5 }), qz({ kg: 6, Reps: 8, 'RPE (0-10)': 9, mph: 1 })]);
    expect(toQzSets(withSet(table)).map((cells) => cells.map(({ value }) => value))).toEqual([
      [5, 0, 0, 0],
      [6, 8, 9, 1],
      [0, 0, 0, 0],
    ]);
    expect(fromPlanSets([])).toEqual({ names: [], rows: [] });
  });

  it('repeat the last set when sets are added, and can be changed separately', () => {
    const names = ['Weight', 'Reps'];
    const one = fromPlanSets({ names, values: [['40 kg', '8']] });
    // The added rows are the same array as the last one. `withCell` copies the row it changes, so
    // the others keep 40, and merges the cell, so "kg" survives.
    const three = withCell(withCount(one, 3), 2, 0, { value: '50' });
    expect(toPlanSets(three).values).toEqual([
      ['40 kg', '8'],
      ['40 kg', '8'],
      ['50 kg', '8'],
    ]);
    expect(toPlanSets(withCount(three, 1)).values).toEqual([['40 kg', '8']]);
    const timed = withColumn(withCount(one, 2), 1, 'Time', true);
    expect(toPlanSets(withCell(timed, 0, 1, { value: '90' })).values).toEqual([
      ['40 kg', '1m 30s'],
      ['40 kg', '0m 0s'],
    ]);
    // A cleared cell takes the first unit of its new column, and its empty value is written as 0.
    expect(toPlanSets(withColumn(one, 1, 'Speed', true)).values).toEqual([['40 kg', '0 kph']]);
  });
});
