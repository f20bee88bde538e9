import { isDeepStrictEqual } from 'node:util';
import { merge } from '../../src/app/core/records/merge.ts';
import type { RecordVersion } from './workout-record.ts';

type Sets<T> = Readonly<Record<string, readonly T[]>>;
type MergedSets<T> = Readonly<Record<string, readonly T[] | Readonly<Record<string, T>>>>;

/**
 * The sets of each exercise by position, so that they are merged one by one. If somebody has added or removed a set, the
 * positions no longer match. The list is then merged as a whole.
 */
const byPosition = <T>(sets: Sets<T>, versions: readonly Sets<T>[]): MergedSets<T> =>
  Object.fromEntries(
    Object.entries(sets).map(([exercise, list]) => {
      const isSameCount = versions.every((other) => other[exercise]?.length === list.length);
      return [exercise, isSameCount ? Object.fromEntries(list.entries()) : list];
    }),
  );

const asLists = <T>(sets: MergedSets<T>): Sets<T> =>
  Object.fromEntries(Object.entries(sets).map(([exercise, list]) => [exercise, Object.values(list)]));

const exercisesIn = ({ sets, older_sets }: Pick<RecordVersion, 'sets' | 'older_sets'>) =>
  new Set(Object.keys({ ...sets, ...older_sets }));

/** Makes the changes from `opened` to `typed` in the latest version too. Undefined if the user has to decide. */
export function mergeRecords(
  opened: RecordVersion,
  typed: RecordVersion,
  latest: RecordVersion,
): Omit<RecordVersion, 'key'> | undefined {
  const versions = [opened, typed, latest];
  const [allSets, allOlderSets] = [versions.map(({ sets }) => sets), versions.map((one) => one.older_sets)];
  const toMerge = ({ date, notes, group_notes, sets, older_sets }: RecordVersion) => ({
    date,
    notes,
    group_notes: Object.fromEntries(
      group_notes.map((note) => [`${note.batch_id} ${note.exercise_id}`, note]),
    ),
    sets: byPosition(sets, allSets),
    older_sets: byPosition(older_sets, allOlderSets),
  });
  const { mine, conflicts } = merge(toMerge(opened), toMerge(typed), toMerge(latest));
  const merged = {
    ...mine,
    group_notes: Object.values(mine.group_notes),
    sets: asLists(mine.sets),
    older_sets: asLists(mine.older_sets),
  };
  // The app sends which exercises were done as one list, which would undo the other person's "Missed".
  const isSameList = isDeepStrictEqual(exercisesIn(typed), exercisesIn(merged));
  return conflicts.length || !isSameList ? undefined : merged;
}
