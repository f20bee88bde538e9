import { ExerciseModel } from '../library/exercise.model';
import type { PlanExercise, PlanSets } from '../plan-exercise';

/** An exercise in an older plan, with its fields from the library. */
export class PlanEntry extends ExerciseModel implements PlanExercise {
  declare readonly id: string;
  declare readonly note?: string | null;
  declare readonly exercises_count?: number | string;
  declare readonly sets?: PlanSets | readonly [];
  declare readonly sub_exercises?: readonly PlanEntry[];

  constructor(data: object = {}) {
    super(data);
    const subs: unknown = (data as { readonly sub_exercises?: unknown }).sub_exercises;
    this.sub_exercises = Array.isArray(subs) ? subs.map((sub: object) => new PlanEntry(sub)) : [];
  }
}

/** Removes deleted exercises, including those inside supersets. */
export const withoutExercises = (
  entries: readonly PlanEntry[],
  ids: readonly string[],
): readonly PlanEntry[] =>
  entries
    .filter(({ id }) => !ids.includes(id))
    .map((entry) =>
      entry.sub_exercises?.some(({ id }) => ids.includes(id))
        ? new PlanEntry({ ...entry, sub_exercises: withoutExercises(entry.sub_exercises, ids) })
        : entry,
    );

const NO_SETS: PlanSets = { names: [], values: [], records: {} };

/** Creates a plan entry for an exercise of the library. */
export function newEntry({ id, name, image_url, video_link }: ExerciseModel, sets = NO_SETS): PlanEntry {
  const type = ExerciseModel.EXERCISE_TYPE.Sets;
  const exercises_count = Math.max(1, sets.values.length);
  return new PlanEntry({ id, name, image_url, video_link, type, exercises_count, sets });
}

/** The exercises by the keys used in records, e.g. "12-1". Those inside a superset follow its first one. */
export const keyedEntries = (entries: readonly PlanEntry[]): ReadonlyMap<string, PlanEntry> =>
  new Map(
    entries
      .flatMap((entry) => [entry, ...(entry.sub_exercises ?? [])])
      .map((entry, index) => [`${entry.id}-${index + 1}`, entry]),
  );
