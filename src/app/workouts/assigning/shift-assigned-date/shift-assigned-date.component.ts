import { Component, inject, input, linkedSignal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { ToastService } from '@core/feedback/toast.service';
import { toDay } from '@core/records/days';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import type { AssignedPlan } from '../../assigned-plan';
import { WorkoutService } from '../../workout.service';

/** Moves one day of a client's plan to another. The other days of its series stay. */
@Component({
  selector: 'app-shift-workout-assigned-date-modal',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Shift assigned date">
      <dl class="facts">
        <div>
          <dt>Workout name</dt>
          <dd [plain]="workout().name"></dd>
        </div>
      </dl>
      <app-field label="Assigned date" [isShort]="true" [hasError]="errors.has('date')">
        <app-date-control controlId="date" [model]="date()" (modelChange)="date.set(toDay($event))" />
      </app-field>
      <app-save-footer slot="foot" [save]="save" />
    </app-modal-frame>
  `,
})
export class ShiftWorkoutAssignedDateModal {
  readonly #toast = inject(ToastService);
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);
  readonly handle = injectModal<{ readonly isUpdate: true }>();

  readonly workout = input.required<AssignedPlan>();
  protected readonly date = linkedSignal(() => toDay(this.workout().assigned_date));
  protected readonly errors = new FieldErrors(() => ({ date: !this.date() }));
  protected readonly toDay = toDay;

  protected readonly save = async (): Promise<void> => {
    if (!this.errors.check()) return this.#toast.danger(this.errors.text);
    const { assign_id, assigned_date } = this.workout();
    const shift_date = this.date();
    if (shift_date === toDay(assigned_date)) return void (await this.handle.dismiss());
    const moved = await this.#writes.runWrite({
      send: () =>
        this.#workouts.shiftTrainingItem({
          is_workout_item: true,
          recurring_item_id: assign_id,
          shift_date,
        }),
      ok: 'Moved to new day',
    });
    if (moved) await this.handle.dismiss({ isUpdate: true });
  };
}
