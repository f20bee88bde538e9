import { readRecord } from '@core/records/read-record';
import type { PlanExercise } from './plan-exercise';
import { WorkoutConstants } from './workout.constants';

/** Whether a plan was made with the newer plan editor. The service sends the flag in several formats. */
export const isQzPlan = ({ is_qz_workout }: Pick<WorkoutModel, 'is_qz_workout'>): boolean =>
  Boolean(Number(is_qz_workout));

/** A client with upcoming workouts of a plan. */
export interface AssignedClient {
  readonly id: string;
  readonly first: string;
  readonly last: string;
  readonly avatar_color: string;
}

export class WorkoutModel extends WorkoutConstants {
  declare readonly id: string;
  declare readonly name: string;
  /** Use `isQzPlan` to read this. */
  declare readonly is_qz_workout?: number | string | null;
  declare readonly service_category_id?: string | null;
  declare readonly service_category_name?: string | null;
  /** Undefined until loaded. A plan can't be saved without its exercises. */
  declare readonly exercises?: readonly PlanExercise[];
  declare readonly qz_start_notes?: string | null;
  declare readonly qz_end_notes?: string | null;
  declare readonly assigned_clients?: readonly AssignedClient[];
  /** The names of the programs that contain it. */
  declare readonly programs?: readonly string[];

  constructor(data: object = {}) {
    super();
    readRecord(this, data);
  }

  /** Returns a copy with the fields of `other` replaced. */
  merge(other: object): WorkoutModel {
    return new WorkoutModel({ ...this, ...other });
  }
}
