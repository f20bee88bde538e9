import { ExerciseConstants } from './exercise.constants';
import type { ExerciseMode } from './library/exercise.model';
import type { QzCell } from './sets/sets';

export type EntryMode = (typeof ExerciseMode)[keyof typeof ExerciseMode];

/** An exercise or a circuit of a newer plan, as the service has it. */
export interface QzPlanItem {
  /** Its own id in the plan: what clients record is kept by it. */
  readonly qz_exercise_record_id?: string;
  /** The group that it belongs to: those of a superset have the same one. */
  readonly batch_id?: number | string;
  readonly mode?: EntryMode;
  readonly name?: string;
  readonly notes?: string | null;
  /** The exercise of the library; none when its name was typed. */
  readonly exercise_id?: string | null;
  readonly exercise_sets?: readonly (readonly QzCell[])[] | null;
}

/** The groups of a plan in their order, each with what belongs to it. */
export function groupItems<T extends QzPlanItem>(items: readonly T[]): readonly (readonly T[])[] {
  const numberOf = ({ batch_id }: T) => Number(batch_id) || 0;
  const numbers = [...new Set(items.map(numberOf))].sort((a, b) => a - b);
  return numbers.map((number) => items.filter((item) => numberOf(item) === number));
}

/** "b" for the second exercise of a superset. */
export const letterOf = (at: number): string => String.fromCharCode(97 + at);

export const groupColor = (at: number): string =>
  ExerciseConstants.EXERCISE_COLORS[at % ExerciseConstants.EXERCISE_COLORS.length];
