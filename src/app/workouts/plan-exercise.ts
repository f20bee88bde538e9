import { ExerciseConstants } from './exercise.constants';

/** The sets of an exercise in an older plan: a column for each measurement, a row for each set. */
export interface PlanSets {
  readonly names: readonly string[];
  readonly values: readonly (readonly string[])[];
  readonly records?: unknown;
}

/** An exercise in an older plan, with those that are done in turn with it. */
export interface PlanExercise {
  readonly id: string;
  readonly name?: string;
  readonly note?: string | null;
  readonly type?: string;
  readonly exercises_count?: number | string;
  readonly sets?: PlanSets | readonly [];
  readonly sub_exercises?: readonly PlanExercise[];
}

/** What a save says of exercises. Those that belong to another are added by `toSavedExercises`. */
export function formatExerciseSubmitData(exercises: unknown): readonly PlanExercise[] {
  if (!Array.isArray(exercises)) return [];
  return (exercises as readonly PlanExercise[]).map(({ id, note, type, sets, exercises_count }) => ({
    id,
    note: note ?? '',
    // The editor knows the kind by its key.
    type: type === 'CircuitsRounds' ? ExerciseConstants.EXERCISE_TYPE.CircuitsRounds : type,
    sets,
    exercises_count,
    sub_exercises: [],
  }));
}

export function toSavedExercises(exercises: readonly PlanExercise[]): readonly PlanExercise[] {
  return formatExerciseSubmitData(exercises).map((exercise, at) => ({
    ...exercise,
    sub_exercises: formatExerciseSubmitData(exercises[at].sub_exercises),
  }));
}
