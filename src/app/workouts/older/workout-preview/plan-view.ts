/*
 * Converts planned or recorded exercises into the same read-only entries, so that one component
 * can show both. Planned supersets keep their exercises together as parts, while recorded
 * exercises become one entry each.
 */
import { ExerciseConstants } from '../../exercise.constants';
import { type SetTable, fromPlanSets } from '../../sets/sets';
import type { WorkoutHistoryRecordModel } from '../../workout-history.model';
import { PlanEntry, keyedEntries } from '../plan-entry';

interface ShownPart {
  readonly exercise: PlanEntry;
  readonly sets: SetTable;
}

export interface ShownEntry {
  readonly type: string;
  /** The number of rounds of a circuit. */
  readonly rounds: string;
  readonly note: string;
  /** The exercise, followed by the others in its superset. */
  readonly parts: readonly ShownPart[];
}

const toPart = (exercise: PlanEntry): ShownPart => ({ exercise, sets: fromPlanSets(exercise.sets) });

export const plannedEntries = (entries: readonly PlanEntry[]): readonly ShownEntry[] =>
  entries.map((entry) => {
    // These defaults only replace undefined, so a null note still needs its own fallback below.
    const { type = '', note, exercises_count = '', sub_exercises = [] } = entry;
    const isCircuit = type === ExerciseConstants.EXERCISE_TYPE.CircuitsRounds;
    return {
      type,
      rounds: isCircuit ? String(exercises_count) : '',
      note: note ?? '',
      parts: [entry, ...sub_exercises].map(toPart),
    };
  });

/** The recorded exercises in the record's order, with the notes of the plan. */
export function recordedEntries(
  record: WorkoutHistoryRecordModel,
  entries: readonly PlanEntry[],
): readonly ShownEntry[] {
  // The keys combine id and position, so an exercise that occurs twice is still matched with the
  // right notes.
  const planned = keyedEntries(entries);
  const keys = Object.keys(record.data ?? {});
  return record.toWorkout().exercises.map((done, index) => {
    // Recorded fields win over planned ones. The nested exercises are dropped because each entry
    // here shows a single exercise. The lookup by index relies on `toWorkout` keeping the order of
    // the record's keys.
    const exercise = new PlanEntry({ ...planned.get(keys[index]), ...done, sub_exercises: [] });
    return { type: exercise.type ?? '', rounds: '', note: exercise.note ?? '', parts: [toPart(exercise)] };
  });
}

/** The id for undoing the record, or "". */
export function recordIdOf(record: WorkoutHistoryRecordModel | null): string {
  const exercises = Object.values(
    (record?.data ?? {}) as Readonly<Record<string, { readonly record_id?: string }>>,
  );
  // Takes the last exercise that has an id; a missing record has no exercises and gives "".
  return exercises.findLast(({ record_id }) => record_id)?.record_id ?? '';
}
