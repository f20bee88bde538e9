/*
 * Sends planned sets through the request format and reads them back, expecting the same tables.
 * `plannedTables` and `toQzRecord` build the request, `stored` turns it into response rows, and
 * `recordedTables` matches these to the plan again. The remaining tests cover positions, a plan
 * edited after recording, and typed numbers.
 */
import { type QzCell } from '../sets/sets';
import { type QzPlanItem } from '../qz-plan';
import { type StoredSet, inOrder, plannedTables, recordedTables, toQzRecord } from './record-format';

const cells = (values: Readonly<Record<string, QzCell['value']>>): readonly QzCell[] =>
  Object.entries(values).map(([name, value]) => ({ name, value }));

const item = (
  id: string,
  batch_id: number | string,
  ...sets: readonly (readonly QzCell[])[]
): QzPlanItem => ({
  qz_exercise_record_id: id,
  batch_id,
  exercise_sets: sets,
});

/** The service's response for a saved record: one row per set. */
function stored(record: Readonly<Record<string, object>>): readonly StoredSet[] {
  // The rows leave out the exercise id, so `recordedSets` has to match them by group and position,
  // such as "1/2".
  return Object.entries(record).flatMap(([batch, places]) =>
    Object.entries(places as Record<string, { readonly sets: readonly (readonly QzCell[])[] }>).flatMap(
      ([position, { sets }]) =>
        sets.map((data) => ({
          record_id: '9',
          exercise_batch_id: Number(batch),
          exercise_number_in_workout: position,
          values_of_set: { data },
        })),
    ),
  );
}

const KG = cells({ kg: '62.5', Reps: '8', 'REST (SEC)': '90' });

describe('the record of a workout', () => {
  it.each<[string, readonly QzPlanItem[]]>([
    ['one exercise', [item('a', 1, KG, KG)]],
    ['a superset whose first exercise has no sets', [item('a', 1), item('b', 1, KG), item('c', 2, KG)]],
    [
      'more than ten groups in any order',
      Array.from({ length: 12 }, (_, index) =>
        item(`i${index}`, String(12 - index), cells({ Reps: String(index) })),
      ),
    ],
    [
      'durations, efforts and skipped columns',
      [item('a', 1, cells({ 'Time (min:sec)': '95', 'RPE (0-10)': '7.5', 'Not applicable (skip)': '' }))],
    ],
    ['sets without a value', [item('a', 3, cells({ kg: '', Reps: '0' }))]],
    ['a plan without sets', [item('a', 1), item('b', 2)]],
  ])('is unchanged after saving and loading: %s', (_, items) => {
    // Tables and exercises are matched by index, so the plan must be in group order before its
    // tables are made. The case with twelve groups starts in reverse order.
    const plan = inOrder(items);
    const tables = plannedTables(plan);
    expect(recordedTables(plan, stored(toQzRecord(plan, tables)))).toEqual(tables);
  });

  it('identifies each exercise by its group and position', () => {
    // Exercise "a" has no sets but still takes position 1 of its group, so "b" is saved under
    // position 2.
    const plan = [item('a', 1), item('b', 1, KG), item('c', 2, KG)];
    expect(toQzRecord(plan, plannedTables(plan))).toEqual({
      1: { 2: { sets: [KG], qzexercise_id: 'b' } },
      2: { 1: { sets: [KG], qzexercise_id: 'c' } },
    });
  });

  it('keeps sets with their exercise after the trainer has moved it', () => {
    const [squat, row, plank] = [item('a', 1, KG), item('b', 2, KG), item('c', 1, KG)];
    const heavier = cells({ kg: '70', Reps: '5', 'REST (SEC)': '90' });
    // The first row was recorded at group 1, position 1, where "c" stands in the changed plan. As
    // the rows carry ids, the set follows "a" to group 3, and "c" gets null.
    const sets = [
      { ...stored(toQzRecord([squat], plannedTables([squat])))[0], qzexercise_id: 'a' },
      {
        exercise_batch_id: 2,
        exercise_number_in_workout: 1,
        qzexercise_id: 'b',
        values_of_set: { data: heavier },
      },
    ];
    const changed = [plank, { ...row, batch_id: 2 }, { ...squat, batch_id: 3 }];
    expect(recordedTables(changed, sets)).toEqual([
      null,
      ...plannedTables([item('b', 2, heavier), item('a', 3, KG)]),
    ]);
  });

  it('accepts numbers as typed', () => {
    const plan = [item('a', 1, cells({ kg: '62,5', Reps: '08' }))];
    // Only the sets are compared here: "62,5" is sent as "62.5", and "08" as "8".
    expect(toQzRecord(plan, plannedTables(plan))).toMatchObject({
      1: { 1: { sets: [cells({ kg: '62.5', Reps: '8' })] } },
    });
  });
});
