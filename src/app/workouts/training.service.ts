import { Injectable } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import { clientSummary } from '@app/finances/finances.state';
import { WorkoutConstants } from './workout.constants';

/** A plan on one day of a client. */
export interface TrainingItem {
  readonly workout_id?: string;
  readonly nutrition_id?: string;
  readonly client_id: string;
  /** Tells a workout from another one of the same plan on that day. */
  readonly workout_assign_id?: string;
  readonly nutrition_assign_id?: string | number | null;
  /** "yyyy-MM-dd" */
  readonly assigned_date: string | null;
  /** "1" takes the later days of its series away too. */
  readonly is_recurring_deletion: '1' | '0';
}

/** What the plans that clients train and eat by have in common. */
@Injectable({ providedIn: 'root' })
export class TrainingService extends BaseDataService {
  readonly deleteTrainingItem = (item: TrainingItem) =>
    this.hapiSet(WorkoutConstants.DELETE_TRAINING_ITEM_REQUEST, item);

  /** To be called after any change of what clients have to do: the summary of who is open counts it. */
  markChanged(): void {
    this.state.markStale(this.state.of(clientSummary));
  }
}
