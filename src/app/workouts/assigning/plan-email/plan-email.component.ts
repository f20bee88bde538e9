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
import { PlanLetterComponent } from './plan-letter.component';

/** Whether clients are mailed the plan that they get, as a PDF, with the words of that mail. */
@Component({
  selector: 'app-plan-email',
  imports: [PlanLetterComponent, RetryComponent, SwitchFieldComponent],
  template: `
    <app-switch-field
      label="Email client a PDF of the workout exercises"
      [isOn]="email().isOn"
      (isOnChange)="change({ isOn: $event })"
    />
    @if (email().isOn) {
      <app-plan-letter
        [plan]="plan()"
        [clients]="clients()"
        [text]="email().text"
        (textChange)="change({ text: $event })"
      >
        @if (email().text === null) {
          <app-retry [lists]="[stored]" />
        }
      </app-plan-letter>
    }
  `,
})
export class PlanEmailComponent {
  readonly #workouts = inject(WorkoutService);

  readonly email = model.required<PlanEmail>();
  /** The plan that they get, once it is chosen. */
  readonly plan = input<Pick<WorkoutModel, 'id' | 'name' | 'is_qz_workout'> | null>();
  /** Who gets it. */
  readonly clients = input<readonly ClientModel[]>([]);

  protected readonly stored = new Choices('text of the email', async () => {
    const text = payloadOf(await lastValueFrom(this.#workouts.getWorkoutClientsAssignedEmail()));
    const isUntouched = this.email().text === null;
    if (isUntouched && typeof text === 'string') this.change({ text });
    return [];
  });

  constructor() {
    void this.stored.load();
  }

  protected change(email: Partial<PlanEmail>): void {
    this.email.update((before) => ({ ...before, ...email }));
  }
}
