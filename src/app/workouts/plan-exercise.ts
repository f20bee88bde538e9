import { ExerciseConstants } from './exercise.constants';

/** The sets of an exercise in an older plan: one column per measurement, one row per set. */
export interface PlanSets {
  readonly names: readonly string[];
  readonly values: readonly (readonly string[])[];
  readonly records?: unknown;
}

/** An exercise in an older plan. `sub_exercises` are the others in its superset. */
export interface PlanExercise {
  readonly id: string;
  readonly name?: string;
  readonly note?: string | null;
  readonly type?: string;
  readonly exercises_count?: number | string;
  readonly sets?: PlanSets | readonly [];
  readonly sub_exercises?: readonly PlanExercise[];
}

/** The fields of exercises to save. `toSavedExercises` adds the sub-exercises. */
export function formatExerciseSubmitData(exercises: unknown): readonly PlanExercise[] {
  if (!Array.isArray(exercises)) return [];
  return (exercises as readonly PlanExercise[]).map(({ id, note, type, sets, exercises_count }) => ({
    id,
    note: note ?? '',
    // The editor uses the key of the type.
    type: type === 'CircuitsRounds' ? ExerciseConstants.EXERCISE_TYPE.CircuitsRounds : type,
    sets,
    exercises_count,
    sub_exercises: [],
  }));
}

export function toSavedExercises(exercises: readonly PlanExercise[]): readonly PlanExercise[] {
  return formatExerciseSubmitData(exercises).map((exercise, index) => ({
    ...exercise,
    sub_exercises: formatExerciseSubmitData(exercises[index].sub_exercises),
  }));
}
