import type { CompletedExercise } from '../../assigned-workouts';
import { type QzPlanItem, groupItems } from '../../qz-plan';
import { type SetTable, earlierCell } from '../../sets/sets';
import {
  type GroupNote,
  type RecordTables,
  type RecordedItem,
  type StoredSet,
  groupNotes,
  isAbout,
  plannedTables,
  recordedTables,
  toQzRecord,
} from '../record-format';

export type Mark = CompletedExercise['status'];

/** The state of the recording screen, in plain values so that it can be stored on the phone. */
export interface StepRecord {
  /** The group on the screen, from 0. */
  readonly step: number;
  readonly date: string;
  readonly summary: string;
  /** One per group, followed by notes on exercises that are no longer in the plan. */
  readonly notes: readonly GroupNote[];
  readonly marks: readonly (Mark | null)[];
  readonly tables: RecordTables;
  readonly completed: readonly CompletedExercise[];
}

/** The initial values: those of the plan, or of its existing record. */
export interface Opened {
  readonly items: readonly RecordedItem[];
  readonly date: string;
  readonly summary?: string;
  readonly notes?: readonly GroupNote[];
  readonly isCompleted?: boolean;
  readonly completed?: readonly CompletedExercise[];
}

export function startRecord({
  items,
  date,
  summary = '',
  notes = [],
  isCompleted,
  completed = [],
}: Opened): StepRecord {
  // The last exercise determines the status of its group.
  const markOf = (group: readonly RecordedItem[]): Mark =>
    group.at(-1)?.is_completed ? 'completed' : 'missed';
  return {
    step: 0,
    date,
    summary,
    notes: [...groupNotes(items, notes), ...notes.filter((note) => note.note && !isAbout(note, items))],
    marks: groupItems(items).map((group) => (isCompleted ? markOf(group) : null)),
    tables: plannedTables(items),
    completed: isCompleted ? completed : [],
  };
}

/** Marks the current group, and all its exercises, as completed or missed. */
export function withMark(record: StepRecord, items: readonly QzPlanItem[], mark: Mark): StepRecord {
  const group = groupItems(items)[record.step];
  const ids = new Set(group.map(({ qz_exercise_record_id }) => String(qz_exercise_record_id)));
  const marked = group.map(({ batch_id, qz_exercise_record_id = '' }) => ({
    status: mark,
    exercise_id: qz_exercise_record_id,
    batch_id,
  }));
  return {
    ...record,
    marks: record.marks.with(record.step, mark),
    completed: [...record.completed.filter(({ exercise_id }) => !ids.has(String(exercise_id))), ...marked],
  };
}

/** Entering sets for a missed group clears its status. */
const marksAfterSets = ({ step, marks }: StepRecord): StepRecord['marks'] =>
  marks[step] === 'missed' ? marks.with(step, null) : marks;

export const withTable = (record: StepRecord, index: number, table: SetTable): StepRecord => ({
  ...record,
  tables: record.tables.with(index, table),
  marks: marksAfterSets(record),
});

/** Marks groups without a status as completed. */
export const withAllMarks = (record: StepRecord, items: readonly QzPlanItem[]): StepRecord => ({
  ...groupItems(items).reduce(
    (all, _, step) => (all.marks[step] ? all : withMark({ ...all, step }, items, 'completed')),
    record,
  ),
  step: record.step,
});

/** The recorded sets, without those of missed groups. */
function doneTables({ marks, tables }: StepRecord, items: readonly QzPlanItem[]): RecordTables {
  const missed = new Set(
    groupItems(items)
      .filter((_, step) => marks[step] === 'missed')
      .flat(),
  );
  return tables.map((table, index) => (missed.has(items[index]) ? null : table));
}

export const withNote = (record: StepRecord, note: string): StepRecord => ({
  ...record,
  notes: record.notes.with(record.step, { ...record.notes[record.step], note }),
});

/** Fills in the last recorded values. Sets and measurements that weren't recorded keep their current values. */
const withValues = ({ names, rows }: SetTable, last: SetTable): SetTable => ({
  names,
  rows: rows.map((cells, row) =>
    cells.map((cell, column) => {
      const found = earlierCell(last, row, column, names[column]);
      return found?.value ? found : cell;
    }),
  ),
});

/**
 * Copies the last recorded values to the exercises on the screen. Exercises without a record keep their
 * current values, and so do all other groups, which may have just been done.
 */
export function withPrevious(
  record: StepRecord,
  items: readonly QzPlanItem[],
  sets: readonly StoredSet[],
  notes: readonly GroupNote[] | null,
): StepRecord {
  const { step } = record;
  const visible = new Set(groupItems(items)[step]);
  const planned = plannedTables(items);
  const last = recordedTables(items, sets);
  const note = notes && groupNotes(items, notes)[step].note;
  const tables = record.tables.map((table, index) => {
    if (!visible.has(items[index])) return table;
    const [current, previous] = [table ?? planned[index], last[index]];
    return current && previous ? withValues(current, previous) : current;
  });
  return {
    ...record,
    tables,
    ...(items.some((item, index) => visible.has(item) && last[index]) && { marks: marksAfterSets(record) }),
    ...(note && { notes: withNote(record, note).notes }),
  };
}

export interface Assigned {
  readonly id: string;
  readonly assign_id?: string;
}

/** The request for saving the record, replacing `recordId` if given. */
export function toSavedRecord(
  record: StepRecord,
  items: readonly QzPlanItem[],
  { id, assign_id }: Assigned,
  clientId?: string,
  recordId?: string,
): object {
  const qzworkout_record = toQzRecord(items, doneTables(record, items));
  return {
    workout_id: id,
    workout_assign_id: assign_id,
    record_date: record.date,
    // When editing a record, an empty object is needed to clear its sets.
    ...((recordId || Object.keys(qzworkout_record).length) && { qzworkout_record }),
    record_notes: record.summary,
    record_exercises_notes: record.notes,
    ...(clientId && { client_id: clientId }),
    ...(recordId && { edit_record_id: recordId }),
  };
}
