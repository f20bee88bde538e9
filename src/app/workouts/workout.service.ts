import { Injectable } from '@angular/core';
import { CachedList } from '@core/data/cached-list';
import type { ServerRecord } from '@core/data/reply';
import { WorkoutModel } from './workout.model';

/** The workout plans of the business, and for whom or what they are meant. */
@Injectable({ providedIn: 'root' })
export class WorkoutService extends CachedList<WorkoutModel> {
  protected readonly code = WorkoutModel.CODE;
  protected readonly record = WorkoutModel;

  /** Makes these the plans of an event, of clients, … as `type` says. */
  readonly assign = (workout_ids: readonly string[], type: string, fields: ServerRecord) =>
    this.hapiSet(WorkoutModel.ASSIGN_WORKOUT_REQUEST, { workout_ids, type, ...fields });

  readonly manage = (mode: string, workout_id: string, type: string, fields: ServerRecord) =>
    this.hapiSet(WorkoutModel.MANAGE_WORKOUT_REQUEST, { mode, workout_id, type, ...fields });
}
