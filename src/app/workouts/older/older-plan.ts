/*
 * Builds a plan whose exercises are `PlanEntry` objects, reusing those that already are;
 * `withExercises` returns a changed copy and leaves the original alone.
 */
import { WorkoutModel } from '../workout.model';
import { PlanEntry } from './plan-entry';

/** A plan from the older plan editor. */
export class OlderPlan extends WorkoutModel {
  /**
   * Without `declare`, the field could reset what `super(data)` has assigned.
   */
  declare readonly exercises?: readonly PlanEntry[];

  constructor(data: object = {}) {
    super(data);
    const exercises: unknown = (data as { readonly exercises?: unknown }).exercises;
    if (Array.isArray(exercises))
      this.exercises = exercises.map((entry: object) =>
        entry instanceof PlanEntry ? entry : new PlanEntry(entry),
      );
  }

  withExercises(exercises: readonly PlanEntry[]): OlderPlan {
    return new OlderPlan({ ...this, exercises });
  }
}
