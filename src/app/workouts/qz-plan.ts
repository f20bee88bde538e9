import { ExerciseConstants } from './exercise.constants';
import type { ExerciseMode } from './library/exercise.model';
import type { QzCell } from './sets/sets';

export type EntryMode = (typeof ExerciseMode)[keyof typeof ExerciseMode];

/** An exercise or circuit of a newer plan, as sent by the service. */
export interface QzPlanItem {
  /** Its id in the plan, used by recorded sets. */
  readonly qz_exercise_record_id?: string;
  /** Its group. The exercises of a superset share one. */
  readonly batch_id?: number | string;
  readonly mode?: EntryMode;
  readonly name?: string;
  readonly notes?: string | null;
  /** The exercise in the library, or null if its name was typed. */
  readonly exercise_id?: string | null;
  readonly exercise_sets?: readonly (readonly QzCell[])[] | null;
}

/** Groups the items of a plan, in order. */
export function groupItems<T extends QzPlanItem>(items: readonly T[]): readonly (readonly T[])[] {
  const groupOf = ({ batch_id }: T) => Number(batch_id) || 0;
  const groups = [...new Set(items.map(groupOf))].sort((a, b) => a - b);
  return groups.map((group) => items.filter((item) => groupOf(item) === group));
}

/** "b" for the second exercise of a superset. */
export const letterOf = (index: number): string => String.fromCharCode(97 + index);

export const groupColor = (index: number): string =>
  ExerciseConstants.EXERCISE_COLORS[index % ExerciseConstants.EXERCISE_COLORS.length];
