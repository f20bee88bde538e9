/*
 * Hands a client's workout to the shared date form, which edits the day, sends the request and
 * closes the modal.
 */
import { Component, computed, input } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import type { AssignedPlan } from '../../assigned-plan';
import { ShiftDateComponent } from './shift-date.component';

/** Moves a client's workout to another day. */
@Component({
  selector: 'app-shift-workout-assigned-date-modal',
  imports: [ShiftDateComponent],
  template: `
    <app-shift-date
      label="Workout name"
      [name]="workout().name"
      [day]="workout().assigned_date"
      [item]="item()"
    />
  `,
})
export class ShiftWorkoutAssignedDateModal {
  readonly handle = injectModal<{ readonly isUpdate: true }>();
  readonly workout = input.required<AssignedPlan>();
  /**
   * Identifies the assignment, not the plan it was made from: with `assign_id` 12, the request
   * carries `recurring_item_id: 12`.
   */
  protected readonly item = computed(() => ({
    is_workout_item: true,
    recurring_item_id: this.workout().assign_id,
  }));
}
