import { parseTypedNumber } from '@core/records/numbers';
import { type QzPlanItem, groupItems } from '../qz-plan';
import { type QzCell, type SetTable, fromQzSets, kindOf } from '../sets/sets';
import type { WorkoutHistoryRecordModel } from '../workout-history.model';

/** One set of a record, as sent by the service. */
export interface StoredSet {
  readonly record_id?: string;
  readonly date?: string;
  readonly exercise_batch_id: string | number;
  /** Its position in the group, from 1. */
  readonly exercise_number_in_workout: string | number;
  /** The exercise's id in the plan, which stays the same when the plan is edited. */
  readonly qzexercise_id?: string | null;
  readonly values_of_set?: { readonly data?: readonly QzCell[] } | null;
}

/** An exercise of a recorded plan, and whether it was completed. */
export interface RecordedItem extends QzPlanItem {
  readonly is_completed?: boolean;
}

/** A note about a group of exercises. */
export interface GroupNote {
  readonly batch_id: string;
  readonly exercise_id: string;
  readonly note: string;
}

/**
 * Notes are matched by exercise, as the plan may have changed since. Notes without an exercise are matched by
 * group.
 */
export const isAbout = ({ batch_id, exercise_id }: GroupNote, items: readonly QzPlanItem[]): boolean =>
  items.some((item) =>
    exercise_id
      ? String(item.qz_exercise_record_id) === String(exercise_id)
      : String(item.batch_id) === String(batch_id),
  );

/** The note for each group of a plan. Notes about removed exercises are left out. */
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

/** The recorded sets of each exercise, in the plan's order. Null for exercises without sets. */
export type RecordTables = readonly (SetTable | null)[];

type Sets = readonly (readonly QzCell[])[];

/** Sorts exercises by group. The other functions here expect this order. */
export const inOrder = <T extends QzPlanItem>(items: readonly T[]): readonly T[] => groupItems(items).flat();

export const plannedTables = (items: readonly QzPlanItem[]): RecordTables =>
  items.map(({ exercise_sets }) => (exercise_sets?.length ? fromQzSets(exercise_sets) : null));

/** The group and position of each exercise, by which records refer to it. */
const positionsOf = (items: readonly QzPlanItem[]): readonly (readonly [batch: string, position: number])[] =>
  groupItems(items).flatMap((group) =>
    group.map((item, index) => [String(Number(item.batch_id) || 0), index + 1] as const),
  );

/** Values are sent as texts. Empty ones stay empty, as 0 would mean something else. */
const toRecordedSets = ({ names, rows }: SetTable): Sets =>
  rows.map((cells) =>
    names.map((name, index) => {
      const value = kindOf(name) === 'none' ? null : parseTypedNumber(cells.at(index)?.value);
      return { name, value: String(value ?? '') };
    }),
  );

/** The recorded sets in the format of a request: by group, then position. */
export function toQzRecord(
  items: readonly QzPlanItem[],
  tables: RecordTables,
): Readonly<Record<string, object>> {
  const record: Record<string, Record<number, object>> = {};
  for (const [index, [batch, position]] of positionsOf(items).entries()) {
    const table = tables.at(index);
    if (!table) continue;
    record[batch] ??= {};
    record[batch][position] = {
      sets: toRecordedSets(table),
      qzexercise_id: items[index].qz_exercise_record_id,
    };
  }
  return record;
}

export function storedSetsOf(record: Pick<WorkoutHistoryRecordModel, 'data'> | null): readonly StoredSet[] {
  return Array.isArray(record?.data) ? (record.data as unknown as readonly StoredSet[]) : [];
}

/** The recorded sets of each exercise; null for those without any. */
export function recordedSets(
  items: readonly QzPlanItem[],
  stored: readonly StoredSet[],
): readonly (Sets | null)[] {
  // Older records have no exercise ids. Positions are less reliable, as the plan may have changed since.
  const isNamed = stored.some(({ qzexercise_id }) => qzexercise_id);
  const keyOf = (id: unknown, batch: unknown, position: unknown) =>
    isNamed ? String(id) : `${Number(batch)}/${Number(position)}`;
  const found = new Map<string, (readonly QzCell[])[]>();
  for (const { qzexercise_id, exercise_batch_id, exercise_number_in_workout, values_of_set } of stored) {
    const key = keyOf(qzexercise_id, exercise_batch_id, exercise_number_in_workout);
    found.set(key, [...(found.get(key) ?? []), values_of_set?.data ?? []]);
  }
  return positionsOf(items).map(
    ([batch, position], index) =>
      found.get(keyOf(items[index].qz_exercise_record_id, batch, position)) ?? null,
  );
}

export const recordedTables = (items: readonly QzPlanItem[], stored: readonly StoredSet[]): RecordTables =>
  recordedSets(items, stored).map((sets) => sets && fromQzSets(sets));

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
