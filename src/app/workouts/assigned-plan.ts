import type { WorkoutModel } from './workout.model';

/** A plan as a client has it: for a day, or for none in particular. */
export interface AssignedPlan extends Pick<WorkoutModel, 'id' | 'name' | 'is_qz_workout'> {
  readonly assign_id?: string;
  readonly assigned_date?: string | null;
  /** Archived when it isn't. */
  readonly is_active?: boolean | number | string | null;
  readonly isCompleted?: boolean;
}

/** Whether a client's plan comes again on later days. */
export const isInSeries = (plan: {
  readonly is_recurring?: number | string | boolean | null;
  readonly assigned_date?: string | null;
}): boolean => Boolean(Number(plan.is_recurring) && plan.assigned_date);

/** A day for which a client's plan was changed by hand. */
export interface AdaptedDay {
  readonly client_id: string;
  readonly client_name: string;
  readonly assigned_date: string | null;
}
