import { Component, computed, inject, input, model, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { payloadOf } from '@core/data/read-reply';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafeUrlPipe } from '@core/pipes/safe-url.pipe';
import { SwitchFieldComponent } from '@core/ui/field/switch-field.component';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { RichTextComponent } from '@core/ui/rich-text/rich-text.component';
import { type WorkoutModel, isQzPlan } from '../../workout.model';
import { WorkoutService } from '../../workout.service';
import { type PlanEmail, noAddressText } from './plan-email';

/**
 * Whether clients are mailed the plan that they get, as a PDF, with the words of that mail to look at and to change. The service
 * makes the file while the switch is on.
 */
@Component({
  selector: 'app-plan-email',
  imports: [PlainDirective, RetryComponent, RichTextComponent, SafeUrlPipe, SwitchFieldComponent],
  template: `
    <app-switch-field
      label="Email client a PDF of the workout exercises"
      [isOn]="email().isOn"
      (isOnChange)="change({ isOn: $event })"
    />
    @if (email().isOn) {
      @if (noAddress(); as text) {
        <p class="note" role="status" [plain]="text"></p>
      } @else if (!isPreview()) {
        <button type="button" class="text-button" (click)="isPreview.set(true)">Preview email</button>
      } @else {
        @if (email().text === null) {
          <app-retry [lists]="[stored]" />
        }
        <app-rich-text
          placeholder="Enter Text"
          [hasAllTools]="true"
          [markup]="email().text"
          (markupChange)="change({ text: $event ?? '' })"
        />
      }
      @if (file(); as address) {
        <iframe
          title="PDF of the workout exercises"
          tabindex="-1"
          aria-hidden="true"
          referrerpolicy="no-referrer"
          [src]="address | safeUrl"
        ></iframe>
      }
    }
  `,
  styles: `
    :host {
      position: relative;
      display: block;
    }

    iframe {
      position: absolute;
      width: 0;
      height: 0;
      border: 0;
    }

    .text-button,
    .note {
      margin: 12px var(--side);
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

  protected readonly isPreview = signal(false);
  protected readonly noAddress = computed(() => noAddressText(this.clients()));
  /** Holds the session's token: it goes into the frame, and nowhere else. */
  protected readonly file = computed(() => {
    const plan = this.plan();
    return plan && isQzPlan(plan) ? this.#workouts.planFile(plan, 'save_pdf').original_file : null;
  });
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
