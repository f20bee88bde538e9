/*
 * Checks the recording state that is built from a plan, changed one screen at a time and finally
 * turned into a save request. The helpers return changed copies, so the tests share one starting
 * record and branch from it. The step picks the group that marks, notes and copied values apply
 * to. Marks count groups, while tables and statuses count exercises, and most expectations here
 * depend on that difference.
 */
import {
  startRecord,
  toSavedRecord,
  withAllMarks,
  withMark,
  withNote,
  withPrevious,
  withTable,
} from './step-record';
import type { SetTable } from '../../sets/sets';
import type { RecordedItem } from '../record-format';

const sets = (kg: number) => [[{ name: 'kg', value: String(kg) }]];
/**
 * Three exercises in two groups: batch 1 holds 11, batch 2 holds 21 and 22. Exercise 22 has no
 * sets, so no weight is read for it and the saved sets leave it out.
 */
const ITEMS: readonly RecordedItem[] = [
  { qz_exercise_record_id: '11', batch_id: 1, exercise_sets: sets(60) },
  { qz_exercise_record_id: '21', batch_id: 2, exercise_sets: sets(20) },
  { qz_exercise_record_id: '22', batch_id: 2, exercise_sets: [] },
];
const NEW = startRecord({ items: ITEMS, date: '2026-03-09' });
const PLAN = { id: '5', assign_id: '7' };

describe('a workout that is recorded step by step', () => {
  it('has a status for each marked exercise only', () => {
    // Step 1 is the second group, so one mark gives both 21 and 22 a status while group 1 stays
    // null.
    const second = withMark({ ...NEW, step: 1 }, ITEMS, 'missed');
    expect(second.marks).toEqual([null, 'missed']);
    expect(second.completed).toEqual([
      { exercise_id: '21', batch_id: 2, status: 'missed' },
      { exercise_id: '22', batch_id: 2, status: 'missed' },
    ]);
    // Marking a group again first removes the statuses of its exercises, so two entries remain
    // instead of four.
    const changed = withMark(second, ITEMS, 'completed').completed;
    expect(changed.map(({ status }) => status)).toEqual(['completed', 'completed']);
  });

  it('opens with the recorded statuses, which stay until changed', () => {
    const completed = [
      { exercise_id: '21', status: 'completed' as const, batch_id: 2 },
      { exercise_id: '22', status: 'missed' as const, batch_id: 2 },
    ];
    const notes = [{ batch_id: '2', exercise_id: '21', note: 'Heavy' }];
    // Only 21 is flagged as completed. The last exercise decides the mark of a group, so 22 makes
    // group 2 open as missed, while the separate statuses of 21 and 22 are kept as given.
    const items = ITEMS.map((item, index) => ({ ...item, is_completed: index === 1 }));
    const record = startRecord({ items, date: '2026-03-09', isCompleted: true, completed, notes });
    expect(record.marks).toEqual(['missed', 'missed']);
    expect(record.notes).toEqual([{ batch_id: '1', exercise_id: '11', note: '' }, notes[0]]);
    // The record opens at step 0, so only 11 gets a new status, added after the untouched ones of
    // group 2.
    expect(
      withMark(record, items, 'completed').completed.map(({ exercise_id, status }) => exercise_id + status),
    ).toEqual(['21completed', '22missed', '11completed']);
  });

  it('copies the last record only for the exercises on the screen', () => {
    // With the tables emptied, a weight in a result shows which exercises were filled in.
    const typed = withNote({ ...NEW, summary: 'Tired', tables: [null, null, null] }, 'Slow');
    const last = [
      { exercise_batch_id: '1', exercise_number_in_workout: 1, values_of_set: { data: sets(70)[0] } },
      { exercise_batch_id: '2', exercise_number_in_workout: 1, values_of_set: { data: sets(25)[0] } },
    ];
    const kilos = ({ tables }: typeof NEW) => tables.map((table) => table?.rows[0][0].value);
    // Without earlier sets, the visible exercise falls back to its planned 60, and the other group
    // stays empty.
    expect(kilos(withPrevious(typed, ITEMS, [], null))).toEqual(['60', undefined, undefined]);
    const entered = { ...NEW.tables[0], rows: [[{ value: '80' }]] } as SetTable;
    // The only earlier set belongs to batch 2, so the 80 entered for batch 1 must survive rather
    // than return to the planned 60.
    expect(kilos(withPrevious(withTable(NEW, 0, entered), ITEMS, [last[1]], null))[0]).toBe('80');
    const notes = [{ batch_id: '2', exercise_id: '22', note: 'Good' }];
    const first = withPrevious(typed, ITEMS, last, notes);
    expect(kilos(first)).toEqual(['70', undefined, undefined]);
    // On step 1 only 21 receives its earlier 25. The note on 22 becomes the note of the whole
    // group, and "Slow" on group 1 is left alone.
    const second = withPrevious({ ...typed, step: 1 }, ITEMS, last, notes);
    expect(kilos(second)).toEqual([undefined, '25', undefined]);
    expect(second).toMatchObject({ summary: 'Tired', notes: [{ note: 'Slow' }, { note: 'Good' }] });
    const missed = withMark(NEW, ITEMS, 'missed');
    expect(withPrevious(missed, ITEMS, last, null).marks, 'copied sets replace the missed status').toEqual([
      null,
      null,
    ]);
    // Group 1 is on the screen but only batch 2 has earlier sets. Nothing is copied, so the missed
    // status stays.
    expect(withPrevious(missed, ITEMS, [last[1]], null).marks).toEqual(['missed', null]);
    // Notes about a replaced exercise don't apply to the new one.
    const replaced = [{ batch_id: '1', exercise_id: '99', note: 'This press hurts' }];
    expect(withPrevious(NEW, ITEMS, last, replaced).notes[0].note).toBe('');
    // A note on an exercise outside the plan goes after the two group notes. There it keeps its
    // text without shifting the positions that steps use as indexes.
    expect(startRecord({ items: ITEMS, date: '', notes: replaced }).notes.map(({ note }) => note)).toEqual([
      '',
      '',
      'This press hurts',
    ]);
  });

  it('keeps the sets and measurements of the plan when the last record is copied', () => {
    const cells = (value: object) => Object.entries(value).map(([name, value]) => ({ name, value }));
    const planned = [
      { kg: '60', Reps: '8' },
      { kg: '60', Reps: '8' },
      { kg: '65', Reps: '6' },
    ].map(cells);
    const items = [{ qz_exercise_record_id: '11', batch_id: 1, exercise_sets: planned }];
    const last = [
      { lbs: '130', Reps: '9' },
      { lbs: '135', Reps: '' },
    ].map((data) => ({
      exercise_batch_id: 1,
      exercise_number_in_workout: 1,
      values_of_set: { data: cells(data) },
    }));
    const [table] = withPrevious(startRecord({ items, date: '' }), items, last, null).tables;
    // The plan's columns win. The earlier lbs values have no place under kg, so the weights stay.
    // Of the reps, only the 9 is copied: the second earlier value is empty, which keeps 8, and the
    // third set has no earlier one, which keeps 6.
    expect(table?.names).toEqual(['kg', 'Reps']);
    expect(table?.rows.map((row) => row.map(({ value }) => value))).toEqual([
      ['60', '9'],
      ['60', '8'],
      ['65', '6'],
    ]);
  });

  it('counts unmarked exercises as completed, and saves no sets for missed ones', () => {
    // The sets are left out of the request if there are none and no record is being edited, so
    // this can return undefined.
    const doneIn = (record: typeof NEW, id?: string) =>
      (toSavedRecord(record, ITEMS, PLAN, '', id) as { qzworkout_record?: object }).qzworkout_record;
    const skipped = withAllMarks(withNote(NEW, 'Slow'), ITEMS);
    expect([skipped.marks, Object.keys(doneIn(skipped) ?? {})]).toEqual([
      ['completed', 'completed'],
      ['1', '2'],
    ]);
    expect(skipped.completed.map(({ status }) => status)).toEqual(['completed', 'completed', 'completed']);
    // Both start from the unmarked record: the first has only group 1 missed, the other only group
    // 2.
    const [first, missed] = [0, 1].map((step) => withMark({ ...NEW, step }, ITEMS, 'missed'));
    expect(Object.keys(doneIn(withAllMarks(missed, ITEMS)) ?? {})).toEqual(['1']);
    // Now both groups are missed and no sets remain. A new record omits them, but editing record 9
    // needs the empty object to clear the sets saved before.
    const nothing = withMark({ ...first, step: 1 }, ITEMS, 'missed');
    expect([doneIn(nothing), doneIn(nothing, '9')]).toEqual([undefined, {}]);
    const [table] = [NEW.tables[0]].flatMap((one) => one ?? []);
    // Entering 80 on step 0 resets its missed mark to null, which lets the final pass mark it as
    // completed. A mark that is still missed would be skipped.
    const after = withAllMarks(withTable(first, 0, { ...table, rows: [[{ value: '80' }]] }), ITEMS);
    expect(after.marks, 'entering sets replaces the missed status').toEqual(['completed', 'completed']);
  });

  it('is saved for the right client and record', () => {
    // A group without a note is still sent with an empty one, under the id of its first exercise.
    const note = (batch_id: string, exercise_id: string) => ({ batch_id, exercise_id, note: '' });
    const saved = {
      workout_id: '5',
      workout_assign_id: '7',
      record_date: '2026-03-09',
      qzworkout_record: {
        1: { 1: { sets: sets(60), qzexercise_id: '11' } },
        2: { 1: { sets: sets(20), qzexercise_id: '21' } },
      },
      record_notes: '',
      record_exercises_notes: [note('1', '11'), note('2', '22')],
    };
    expect(toSavedRecord(NEW, ITEMS, PLAN)).toEqual(saved);
    expect(toSavedRecord(NEW, ITEMS, PLAN, '3', '9')).toEqual({
      ...saved,
      client_id: '3',
      edit_record_id: '9',
    });
    const withoutSets = { ...NEW, tables: [null, null, null] };
    expect(toSavedRecord(withoutSets, ITEMS, PLAN)).not.toHaveProperty('qzworkout_record');
  });
});
