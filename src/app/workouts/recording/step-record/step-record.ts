import { isEqual } from '@core/records/objects';
import type { CompletedExercise } from '../../assigned-workouts';
import { type QzPlanItem, groupItems } from '../../qz-plan';
import type { SetTable } from '../../sets/sets';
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

/** A workout while it is recorded, all in plain values, so that the phone can keep it. */
export interface StepRecord {
  /** The group that is in sight, from 0. */
  readonly step: number;
  readonly date: string;
  readonly summary: string;
  /** One for each group, then those on exercises that the plan no longer has. */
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
    notes: [...groupNotes(items, notes), ...notes.filter((one) => one.note && !isAbout(one, items))],
    marks: groupItems(items).map((group) => (isCompleted ? markOf(group) : null)),
    tables: plannedTables(items),
    completed: isCompleted ? completed : [],
  };
}

/**
 * What was entered before the app ended, for the plan as it is by now: the trainer may have changed it meanwhile. What nobody has
 * touched is as `opened` has it.
 */
export function resumed(
  entered: StepRecord,
  before: readonly RecordedItem[],
  opened: StepRecord,
  items: readonly RecordedItem[],
): StepRecord {
  const idOf = ({ qz_exercise_record_id }: QzPlanItem) => String(qz_exercise_record_id);
  const [old, groups] = [before, items].map((all) => groupItems(all).map((group) => group.map(idOf)));
  const stepIn = (all: typeof old, group: readonly string[] = []) =>
    all.findIndex((one) => one.some((id) => group.includes(id)));
  const steps = groups.map((group) => stepIn(old, group));
  const marks = steps.map((was, step) => (was < 0 ? opened.marks[step] : entered.marks[was]));
  const planned = plannedTables(before);
  const tables = items.map((item, at) => {
    const was = before.findIndex((one) => idOf(one) === idOf(item));
    const isTouched = marks[stepIn(groups, [idOf(item)])] || !isEqual(entered.tables[was], planned[was]);
    return was >= 0 && isTouched ? entered.tables[was] : opened.tables[at];
  });
  const ids = new Set(items.map(idOf));
  const [place, added] = [Math.max(0, stepIn(groups, old[entered.step])), steps.indexOf(-1)];
  return {
    ...entered,
    // Nobody has done what they haven't seen.
    step: added < 0 ? place : Math.min(place, added),
    notes: opened.notes.map((note, step) => ({ ...note, note: (entered.notes[steps[step]] ?? note).note })),
    marks,
    tables,
    completed: entered.completed.filter(({ exercise_id }) => ids.has(String(exercise_id))),
  };
}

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

/** Who enters sets for an exercise that was left out has done it after all. */
const marksAfterSets = ({ step, marks }: StepRecord): StepRecord['marks'] =>
  marks[step] === 'missed' ? marks.with(step, null) : marks;

export const withTable = (record: StepRecord, at: number, table: SetTable): StepRecord => ({
  ...record,
  tables: record.tables.with(at, table),
  marks: marksAfterSets(record),
});

/** Who went on without a word has done it as it stands: only what somebody marks as missed is. */
export const withAllMarks = (record: StepRecord, items: readonly QzPlanItem[]): StepRecord => ({
  ...groupItems(items).reduce(
    (all, _, step) => (all.marks[step] ? all : withMark({ ...all, step }, items, 'completed')),
    record,
  ),
  step: record.step,
});

/** The sets that were done: of what was left out there are none. */
export function doneTables({ marks, tables }: StepRecord, items: readonly QzPlanItem[]): RecordTables {
  const missed = new Set(
    groupItems(items)
      .filter((_, step) => marks[step] === 'missed')
      .flat(),
  );
  return tables.map((table, at) => (missed.has(items[at]) ? null : table));
}

export const withNote = (record: StepRecord, note: string): StepRecord => ({
  ...record,
  notes: record.notes.with(record.step, { ...record.notes[record.step], note }),
});

/**
 * The exercises in sight as they were done the last time; what wasn't recorded then keeps what was entered. The others may have
 * been done a minute ago.
 */
export function withPrevious(
  record: StepRecord,
  items: readonly QzPlanItem[],
  sets: readonly StoredSet[],
  notes: readonly GroupNote[] | null,
): StepRecord {
  const { step } = record;
  const inSight = new Set(groupItems(items)[step]);
  const planned = plannedTables(items);
  const last = recordedTables(items, sets);
  const note = notes && groupNotes(items, notes)[step].note;
  const tables = record.tables.map((table, at) =>
    inSight.has(items[at]) ? planned[at] && (last[at] ?? table ?? planned[at]) : table,
  );
  return {
    ...record,
    tables,
    ...(items.some((item, at) => inSight.has(item) && last[at]) && { marks: marksAfterSets(record) }),
    ...(note && { notes: withNote(record, note).notes }),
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
  const qzworkout_record = toQzRecord(items, doneTables(record, items));
  return {
    workout_id: id,
    workout_assign_id: assign_id,
    record_date: record.date,
    // A record in which nothing is left of them has to say so.
    ...((recordId || Object.keys(qzworkout_record).length) && { qzworkout_record }),
    record_notes: record.summary,
    record_exercises_notes: record.notes,
    ...(clientId && { client_id: clientId }),
    ...(recordId && { edit_record_id: recordId }),
  };
}
