import type { CompletedExercise } from '../assigned-workouts';
import type { QzPlanItem } from '../qz-plan';
import { type RecordedItem, type StoredSet, inOrder, recordedSets } from '../recording/record-format';

/**
 * What a plan consists of, with what was done of it. Exercises that weren't recorded keep their planned sets; one without a mark
 * was done when it has some of its own.
 */
export function withRecord(
  items: readonly QzPlanItem[],
  stored: readonly StoredSet[],
  completed: readonly CompletedExercise[],
): readonly RecordedItem[] {
  const ordered = inOrder(items);
  const sets = recordedSets(ordered, stored);
  const marks = new Map(completed.map(({ exercise_id, status }) => [String(exercise_id), status]));
  return ordered.map((item, at) => ({
    ...item,
    exercise_sets: sets[at] ?? item.exercise_sets,
    is_completed:
      (marks.get(String(item.qz_exercise_record_id)) ?? (sets[at]?.length ? 'completed' : '')) ===
      'completed',
  }));
}
