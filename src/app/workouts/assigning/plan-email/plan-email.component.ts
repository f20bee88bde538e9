/*
 * Edits a PlanEmail that the parent owns: the switch sets isOn, and the text editor, present only
 * while the switch is on, sets text. Both go through change, which merges one field into the
 * model. The default text is requested on creation, even if the switch is off, and fills the model
 * only while its text is still null.
 */
import { Component, inject, input, model } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { payloadOf } from '@core/data/read-reply';
import type { ClientModel } from '@core/people/client.model';
import { SwitchFieldComponent } from '@core/ui/field/switch-field.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import type { WorkoutModel } from '../../workout.model';
import { WorkoutService } from '../../workout.service';
import type { PlanEmail } from './plan-email';
import { PlanEmailTextComponent } from './plan-email-text.component';

/** Lets the trainer email the plan to clients as a PDF, and edit the text. */
@Component({
  selector: 'app-plan-email',
  imports: [PlanEmailTextComponent, RetryComponent, SwitchFieldComponent],
  template: `
    <app-switch-field
      label="Email client a PDF of the workout exercises"
      [isOn]="email().isOn"
      (isOnChange)="change({ isOn: $event })"
    />
    @if (email().isOn) {
      <app-plan-email-text
        [plan]="plan()"
        [clients]="clients()"
        [text]="email().text"
        (textChange)="change({ text: $event })"
      >
        @if (email().text === null) {
          <app-retry [lists]="[defaultText]" />
        }
      </app-plan-email-text>
    }
  `,
})
export class PlanEmailComponent {
  readonly #workouts = inject(WorkoutService);

  readonly email = model.required<PlanEmail>();
  /** The plan, once selected. */
  readonly plan = input<Pick<WorkoutModel, 'id' | 'name' | 'is_qz_workout'> | null>();
  readonly clients = input<readonly ClientModel[]>([]);

  /**
   * Choices is used here for its loading and retry. The retry component in the template gets this
   * same object and is shown while the text is null.
   */
  protected readonly defaultText = new Choices('email text', async () => {
    const text = payloadOf(await lastValueFrom(this.#workouts.getWorkoutClientsAssignedEmail()));
    // Checked after the wait, so a text edited in the meantime isn't overwritten. A deleted text
    // is an empty string, not null, so it stays deleted too.
    const isUnchanged = this.email().text === null;
    if (isUnchanged && typeof text === 'string') this.change({ text });
    // The list stays empty because the result goes into the email model instead.
    return [];
  });

  constructor() {
    // The loader reads the required email input only after its await. Reading it during
    // construction would throw, as Angular hasn't set it yet.
    void this.defaultText.load();
  }

  protected change(email: Partial<PlanEmail>): void {
    // Builds a new object, so the signal notifies its readers. For example, { isOn: true } on {
    // isOn: false, text: 'Hi' } gives { isOn: true, text: 'Hi' }.
    this.email.update((before) => ({ ...before, ...email }));
  }
}
