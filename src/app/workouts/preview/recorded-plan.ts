import type { CompletedExercise } from '../assigned-workouts';
import type { QzPlanItem } from '../qz-plan';
import { type RecordedItem, type StoredSet, inOrder, recordedSets } from '../recording/record-format';

/** What a plan consists of, with what was done of it. Exercises that weren't recorded keep their planned sets. */
export function withRecord(
  items: readonly QzPlanItem[],
  stored: readonly StoredSet[],
  completed: readonly CompletedExercise[],
): readonly RecordedItem[] {
  const ordered = inOrder(items);
  const sets = recordedSets(ordered, stored);
  const isDone = ({ status }: CompletedExercise) => status === 'completed';
  const done = new Set(completed.filter(isDone).map(({ exercise_id }) => String(exercise_id)));
  return ordered.map((item, at) => ({
    ...item,
    exercise_sets: sets[at] ?? item.exercise_sets,
    is_completed: done.has(String(item.qz_exercise_record_id)),
  }));
}
