import { Component } from '@angular/core';
import { PARTS } from './parts';
import { RecordedHistory } from './recorded-history';

/** The records of a client's plan, for the business. */
@Component({
  selector: 'app-workout-recorded-history-modal',
  imports: [PARTS],
  templateUrl: './recorded-history.html',
  styleUrl: './recorded-history.css',
})
export class WorkoutRecordedHistoryModal extends RecordedHistory {
  protected afterRemoval(): Promise<void> {
    return this.reload();
  }
}
