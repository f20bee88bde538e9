/*
 * Completes the record list for the client: after a deletion the row is dropped from the list
 * instead of loading everything again, and a toast confirms it.
 */
import { Component } from '@angular/core';
import { PARTS } from './parts';
import { type RecordRow, RecordedHistory } from './recorded-history';

/** The records of a plan, for the client. */
@Component({
  selector: 'app-workout-history',
  imports: [PARTS],
  templateUrl: './recorded-history.html',
  styleUrl: './recorded-history.css',
})
export class WorkoutHistory extends RecordedHistory {
  protected override readonly removedText = 'The record has been removed!';

  protected afterRemoval(record: RecordRow): void {
    this.list.dropRow(record);
  }
}
