import { Injectable } from '@angular/core';
import { BaseDataService } from '@core/data/base-data.service';
import { clientSummary } from '@app/finances/finances.state';
import { WorkoutConstants } from './workout.constants';

/** A workout or nutrition plan on a client's day. */
export interface TrainingItem {
  readonly workout_id?: string;
  readonly nutrition_id?: string;
  readonly client_id: string;
  /** Needed if the client has the same plan twice on that day. */
  readonly workout_assign_id?: string;
  readonly nutrition_assign_id?: string | number | null;
  /** "yyyy-MM-dd" */
  readonly assigned_date: string | null;
  /** "1" also removes the later days of its series. */
  readonly is_recurring_deletion: '1' | '0';
}

/** Requests shared by workout and nutrition plans. */
@Injectable({ providedIn: 'root' })
export class TrainingService extends BaseDataService {
  readonly deleteTrainingItem = (item: TrainingItem) =>
    this.hapiSet(WorkoutConstants.DELETE_TRAINING_ITEM_REQUEST, item);

  /**
   * Call this after a change to a client's plans: the summary of the open client counts them. Assigning a workout does it
   * itself.
   */
  markChanged(): void {
    this.state.markStale(this.state.of(clientSummary));
  }
}
