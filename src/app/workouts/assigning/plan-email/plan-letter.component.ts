import { Component, computed, inject, input, model, signal } from '@angular/core';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafeUrlPipe } from '@core/pipes/safe-url.pipe';
import { RichTextComponent } from '@core/ui/rich-text/rich-text.component';
import { type WorkoutModel, isQzPlan } from '../../workout.model';
import { WorkoutService } from '../../workout.service';
import { noAddressText } from './plan-email';

/**
 * The mail that brings clients a plan as a PDF: its words, to look at and to change, over them what stands inside. As long
 * as it is there the service makes the file.
 */
@Component({
  selector: 'app-plan-letter',
  imports: [PlainDirective, RichTextComponent, SafeUrlPipe],
  template: `
    @if (noAddress(); as text) {
      <p class="note" role="status" [plain]="text"></p>
    } @else if (!isPreview()) {
      <button type="button" class="text-button" (click)="isPreview.set(true)">Preview email</button>
    } @else {
      <ng-content />
      <app-rich-text
        placeholder="Enter Text"
        [hasAllTools]="true"
        [markup]="text()"
        (markupChange)="text.set($event ?? '')"
      />
      @if (text() === '') {
        <p class="note" role="status">Without a text no email is sent.</p>
      }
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
export class PlanLetterComponent {
  readonly #workouts = inject(WorkoutService);

  /** Markup. Null until it was read or written. */
  readonly text = model.required<string | null>();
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
}
