import { Component, input, signal } from '@angular/core';
import { injectModal } from '@core/feedback/modal.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { WorkoutModel } from '../../workout.model';

/** Saves a copy of a plan under its new name. Returns whether that succeeded. */
export type DuplicatePlan = (copy: WorkoutModel) => Promise<boolean>;

/** Asks for the name of a plan's copy, and saves it. */
@Component({
  selector: 'app-workout-duplicate-modal',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame [title]="'Duplicate Workout - ' + workout().name" [answers]="answers">
      <app-field label="Name" [hasError]="errors.has('name')">
        <input type="text" maxlength="255" autocomplete="off" [(ngModel)]="name" />
      </app-field>
    </app-popup-frame>
  `,
})
export class WorkoutDuplicateModal {
  readonly handle = injectModal<{ readonly workoutDuplicated: WorkoutModel }>();

  readonly workout = input(new WorkoutModel());
  /** Saves the copy. The dialog stays open if that fails. */
  readonly store = input.required<DuplicatePlan>();
  protected readonly name = signal('');
  protected readonly errors = new FieldErrors(() => ({
    name: !this.name().trim() && 'Enter a workout name',
  }));
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Back', act: () => this.handle.dismiss() },
    { text: 'Save', act: () => this.#save(), isMain: true },
  ];

  async #save(): Promise<void> {
    if (!this.errors.check()) return;
    const workoutDuplicated = this.workout().merge({ name: this.name() });
    if (await this.store()(workoutDuplicated)) await this.handle.dismiss({ workoutDuplicated });
  }
}
