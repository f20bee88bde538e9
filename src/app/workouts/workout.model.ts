import { readRecord } from '@core/records/read-record';
import type { PlanExercise } from './plan-exercise';
import { WorkoutConstants } from './workout.constants';

/** Whether a plan was made with the newer of the two plan editors. The service writes its sign in several ways. */
export const isQzPlan = ({ is_qz_workout }: Pick<WorkoutModel, 'is_qz_workout'>): boolean =>
  Boolean(Number(is_qz_workout));

/** A client who has a plan before them, as the list of plans names them. */
export interface AssignedClient {
  readonly id: string;
  readonly first: string;
  readonly last: string;
  readonly avatar_color: string;
}

/** A workout plan of the business. */
export class WorkoutModel extends WorkoutConstants {
  declare readonly id: string;
  declare readonly name: string;
  /** `isQzPlan` reads it. */
  declare readonly is_qz_workout?: number | string | null;
  declare readonly service_category_id?: string | null;
  declare readonly service_category_name?: string | null;
  /** Missing until they were read: such a plan can't be saved. */
  declare readonly exercises?: readonly PlanExercise[];
  declare readonly qz_start_notes?: string | null;
  declare readonly qz_end_notes?: string | null;
  declare readonly assigned_clients?: readonly AssignedClient[];
  /** The names of those that it is in. */
  declare readonly programs?: readonly string[];

  constructor(data: object = {}) {
    super();
    readRecord(this, data);
  }

  /** The plan with what the other one says; of what that doesn't name, this one's. */
  merge(other: object): WorkoutModel {
    return new WorkoutModel({ ...this, ...other });
  }
}
