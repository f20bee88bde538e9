import { parseTypedNumber } from '@core/records/numbers';
import { type QzPlanItem, groupItems } from '../qz-plan';
import { type QzCell, type SetTable, fromQzSets, kindOf } from '../sets/sets';
import type { WorkoutHistoryRecordModel } from '../workout-history.model';

/** One set as the service has it in a record. */
export interface StoredSet {
  readonly record_id?: string;
  readonly date?: string;
  readonly exercise_batch_id: string | number;
  /** Its place in the group, from 1. */
  readonly exercise_number_in_workout: string | number;
  /** The exercise's own id in the plan, which it keeps when the plan is changed. */
  readonly qzexercise_id?: string | null;
  readonly values_of_set?: { readonly data?: readonly QzCell[] } | null;
}

/** An exercise of a plan that was recorded before, with what became of it. */
export interface RecordedItem extends QzPlanItem {
  readonly is_completed?: boolean;
}

/** What somebody has noted about a group of exercises. */
export interface GroupNote {
  readonly batch_id: string;
  readonly exercise_id: string;
  readonly note: string;
}

/** By its exercise a note is found again in a plan that was changed since; where it names none, its place has to do. */
export const isAbout = ({ batch_id, exercise_id }: GroupNote, items: readonly QzPlanItem[]): boolean =>
  items.some((item) =>
    exercise_id
      ? String(item.qz_exercise_record_id) === String(exercise_id)
      : String(item.batch_id) === String(batch_id),
  );

/** The note on each group of a plan. What was said of an exercise that is gone isn't about the one in its place. */
export const groupNotes = (
  items: readonly QzPlanItem[],
  stored: readonly GroupNote[],
): readonly GroupNote[] =>
  groupItems(items).map((group) => {
    const last = group[group.length - 1];
    const found = stored.find((note) => isAbout(note, group));
    return {
      batch_id: String(last.batch_id),
      exercise_id: found?.exercise_id || last.qz_exercise_record_id || '',
      note: found?.note ?? '',
    };
  });

/** What is recorded of each exercise of a plan, in the plan's order; nothing of those without sets. */
export type RecordTables = readonly (SetTable | null)[];

type Sets = readonly (readonly QzCell[])[];

/** The exercises of a plan in the order of their groups, as all functions here want them. */
export const inOrder = <T extends QzPlanItem>(items: readonly T[]): readonly T[] => groupItems(items).flat();

export const plannedTables = (items: readonly QzPlanItem[]): RecordTables =>
  items.map(({ exercise_sets }) => (exercise_sets?.length ? fromQzSets(exercise_sets) : null));

/** Where each exercise stands: by this a record finds it again. */
const placesOf = (items: readonly QzPlanItem[]): readonly (readonly [batch: string, position: number])[] =>
  groupItems(items).flatMap((group) =>
    group.map((item, at) => [String(Number(item.batch_id) || 0), at + 1] as const),
  );

/** Values go as texts; what was left empty stays empty, as nobody has done 0. */
const toRecordedSets = ({ names, rows }: SetTable): Sets =>
  rows.map((cells) =>
    names.map((name, at) => {
      const value = kindOf(name) === 'none' ? null : parseTypedNumber(cells.at(at)?.value);
      return { name, value: String(value ?? '') };
    }),
  );

/** The sets of a record as it is saved: by group, and by the place in it. */
export function toQzRecord(
  items: readonly QzPlanItem[],
  tables: RecordTables,
): Readonly<Record<string, object>> {
  const record: Record<string, Record<number, object>> = {};
  for (const [at, [batch, position]] of placesOf(items).entries()) {
    const table = tables.at(at);
    if (!table) continue;
    record[batch] ??= {};
    record[batch][position] = { sets: toRecordedSets(table), qzexercise_id: items[at].qz_exercise_record_id };
  }
  return record;
}

export function storedSetsOf(record: Pick<WorkoutHistoryRecordModel, 'data'> | null): readonly StoredSet[] {
  return Array.isArray(record?.data) ? (record.data as unknown as readonly StoredSet[]) : [];
}

/** The sets that a record has of each exercise; nothing where it has none. */
export function recordedSets(
  items: readonly QzPlanItem[],
  stored: readonly StoredSet[],
): readonly (Sets | null)[] {
  // Where the service names no exercises, their places have to do: they are others once the plan is changed.
  const isNamed = stored.some(({ qzexercise_id }) => qzexercise_id);
  const keyOf = (id: unknown, batch: unknown, position: unknown) =>
    isNamed ? String(id) : `${Number(batch)}/${Number(position)}`;
  const found = new Map<string, (readonly QzCell[])[]>();
  for (const { qzexercise_id, exercise_batch_id, exercise_number_in_workout, values_of_set } of stored) {
    const key = keyOf(qzexercise_id, exercise_batch_id, exercise_number_in_workout);
    found.set(key, [...(found.get(key) ?? []), values_of_set?.data ?? []]);
  }
  return placesOf(items).map(
    ([batch, position], at) => found.get(keyOf(items[at].qz_exercise_record_id, batch, position)) ?? null,
  );
}

export const recordedTables = (items: readonly QzPlanItem[], stored: readonly StoredSet[]): RecordTables =>
  recordedSets(items, stored).map((sets) => sets && fromQzSets(sets));

/** Whether two records say the same, in whatever form their numbers came. */
export function haveSameValues(one: RecordTables, other: RecordTables): boolean {
  const wordsOf = (tables: RecordTables) =>
    JSON.stringify(
      tables.map(
        (table) => table?.rows.map((cells) => cells.map(({ value }) => parseTypedNumber(value) ?? 0)) ?? [],
      ),
    );
  return wordsOf(one) === wordsOf(other);
}

interface StoredNotes {
  readonly workout_notes?: string | null;
  readonly record_exercises_notes?: readonly GroupNote[] | null;
}

export function notesOf(record: Pick<WorkoutHistoryRecordModel, 'record_notes'> | null): {
  readonly summary: string;
  readonly groups: readonly GroupNote[];
} {
  const { workout_notes, record_exercises_notes } = (record?.record_notes ?? {}) as StoredNotes;
  return { summary: workout_notes ?? '', groups: Object.values(record_exercises_notes ?? []) };
}
