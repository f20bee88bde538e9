import type { CompletedExercise } from '../assigned-workouts';
import type { QzPlanItem } from '../qz-plan';
import { type RecordedItem, type StoredSet, inOrder, recordedSets } from '../recording/record-format';

/**
 * What a plan consists of, with what was done of it. Exercises that weren't recorded keep their planned sets; one without a mark
 * was done when it has some of its own, or where nothing is marked and it needs none.
 */
export function withRecord(
  items: readonly QzPlanItem[],
  stored: readonly StoredSet[],
  completed: readonly CompletedExercise[],
): readonly RecordedItem[] {
  const ordered = inOrder(items);
  const sets = recordedSets(ordered, stored);
  const marks = new Map(completed.map(({ exercise_id, status }) => [String(exercise_id), status]));
  const isDone = ({ exercise_sets }: QzPlanItem, at: number) =>
    Boolean(sets[at]?.length || (!marks.size && !exercise_sets?.length));
  return ordered.map((item, at) => {
    const mark = marks.get(String(item.qz_exercise_record_id));
    return {
      ...item,
      exercise_sets: sets[at] ?? item.exercise_sets,
      is_completed: mark ? mark === 'completed' : isDone(item, at),
    };
  });
}
