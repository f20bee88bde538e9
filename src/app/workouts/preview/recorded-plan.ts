import type { CompletedExercise } from '../assigned-workouts';
import type { QzPlanItem } from '../qz-plan';
import { type RecordedItem, type StoredSet, inOrder, recordedSets } from '../recording/record-format';

/**
 * Combines the items of a plan with their recorded sets. Items without a record keep their planned sets.
 * Without a mark, an item counts as completed if it has recorded sets, or if nothing is marked and it has no
 * planned sets.
 */
export function withRecord(
  items: readonly QzPlanItem[],
  stored: readonly StoredSet[],
  completed: readonly CompletedExercise[],
): readonly RecordedItem[] {
  const ordered = inOrder(items);
  const sets = recordedSets(ordered, stored);
  const marks = new Map(completed.map(({ exercise_id, status }) => [String(exercise_id), status]));
  const isDone = ({ exercise_sets }: QzPlanItem, index: number) =>
    Boolean(sets[index]?.length || (!marks.size && !exercise_sets?.length));
  return ordered.map((item, index) => {
    const mark = marks.get(String(item.qz_exercise_record_id));
    return {
      ...item,
      exercise_sets: sets[index] ?? item.exercise_sets,
      is_completed: mark ? mark === 'completed' : isDone(item, index),
    };
  });
}
