import type { CompletedExercise } from '../../assigned-workouts';
import { type QzPlanItem, groupItems } from '../../qz-plan';
import {
  type GroupNote,
  type RecordTables,
  type RecordedItem,
  type StoredSet,
  plannedTables,
  recordedTables,
  toQzRecord,
} from '../record-format';

export type Mark = CompletedExercise['status'];

/** A workout while it is recorded, all in plain values, so that the phone can keep it. */
export interface StepRecord {
  /** The group that is in sight, from 0. */
  readonly step: number;
  readonly date: string;
  readonly summary: string;
  /** One for each group. */
  readonly notes: readonly GroupNote[];
  readonly marks: readonly (Mark | null)[];
  readonly tables: RecordTables;
  readonly completed: readonly CompletedExercise[];
}

/** What is there before anything is entered; of a workout that is recorded already, what was. */
export interface Opened {
  readonly items: readonly RecordedItem[];
  readonly date: string;
  readonly summary?: string;
  readonly notes?: readonly GroupNote[];
  readonly isCompleted?: boolean;
  readonly completed?: readonly CompletedExercise[];
}

export function beginRecord({
  items,
  date,
  summary = '',
  notes = [],
  isCompleted,
  completed = [],
}: Opened): StepRecord {
  // The last exercise of a group speaks for it.
  const markOf = (group: readonly RecordedItem[]): Mark =>
    group.at(-1)?.is_completed ? 'completed' : 'missed';
  return {
    step: 0,
    date,
    summary,
    notes: groupNotes(items, notes),
    marks: groupItems(items).map((group) => (isCompleted ? markOf(group) : null)),
    tables: plannedTables(items),
    completed: isCompleted ? completed : [],
  };
}

function groupNotes(items: readonly QzPlanItem[], stored: readonly GroupNote[]): readonly GroupNote[] {
  return groupItems(items).map((group) => {
    const last = group[group.length - 1];
    const batch_id = String(last.batch_id);
    const found =
      stored.find((note) => isAbout(note, group)) ??
      stored.find((note) => String(note.batch_id) === batch_id && !isAbout(note, items));
    const exercise_id = found?.exercise_id ?? last.qz_exercise_record_id ?? '';
    return { batch_id, exercise_id, note: found?.note ?? '' };
  });
}

/** By its exercise a note is found again in a plan that was changed since. */
const isAbout = ({ exercise_id }: GroupNote, items: readonly QzPlanItem[]): boolean =>
  items.some(({ qz_exercise_record_id }) => String(qz_exercise_record_id) === String(exercise_id));

/** The group is done, or was left out, and with it all of its exercises. */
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

export const withNote = (record: StepRecord, note: string): StepRecord => ({
  ...record,
  notes: record.notes.with(record.step, { ...record.notes[record.step], note }),
});

/** What was done the last time. Exercises that weren't recorded then begin again as the plan has them. */
export function withPrevious(
  record: StepRecord,
  items: readonly QzPlanItem[],
  sets: readonly StoredSet[],
  notes: { readonly summary: string; readonly groups: readonly GroupNote[] } | null,
): StepRecord {
  const planned = plannedTables(items);
  const tables = recordedTables(items, sets).map((table, at) => planned[at] && (table ?? planned[at]));
  if (!notes) return { ...record, tables };
  return {
    ...record,
    tables,
    summary: notes.summary,
    notes: groupNotes(items, notes.groups).map((note, at) => ({
      ...note,
      exercise_id: record.notes[at].exercise_id,
    })),
  };
}

export interface Assigned {
  readonly id: string;
  readonly assign_id?: string;
}

/** The record as it is saved, in place of the one that `recordId` names. */
export function toSavedRecord(
  record: StepRecord,
  items: readonly QzPlanItem[],
  { id, assign_id }: Assigned,
  clientId?: string,
  recordId?: string,
): object {
  const qzworkout_record = toQzRecord(items, record.tables);
  return {
    workout_id: id,
    workout_assign_id: assign_id,
    record_date: record.date,
    ...(Object.keys(qzworkout_record).length && { qzworkout_record }),
    record_notes: record.summary,
    record_exercises_notes: record.notes,
    ...(clientId && { client_id: clientId }),
    ...(recordId && { edit_record_id: recordId }),
  };
}
