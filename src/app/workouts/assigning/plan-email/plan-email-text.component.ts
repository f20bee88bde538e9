import { Component, computed, inject, input, model, signal } from '@angular/core';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { SafeUrlPipe } from '@core/pipes/safe-url.pipe';
import { RichTextComponent } from '@core/ui/rich-text/rich-text.component';
import { type WorkoutModel, isQzPlan } from '../../workout.model';
import { WorkoutService } from '../../workout.service';
import { noAddressText } from './plan-email';

/**
 * The email text for a plan, with preview and editor. While this component is shown, a hidden frame makes the
 * service create the PDF attachment.
 */
@Component({
  selector: 'app-plan-email-text',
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
    }
    @if (text() === '') {
      <p class="note" role="status">The text is empty, so no email will be sent.</p>
    }
    @if (pdfAddress(); as address) {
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
export class PlanEmailTextComponent {
  readonly #workouts = inject(WorkoutService);

  /** Markup. Null until loaded or edited. */
  readonly text = model.required<string | null>();
  /** The plan, once selected. */
  readonly plan = input<Pick<WorkoutModel, 'id' | 'name' | 'is_qz_workout'> | null>();
  readonly clients = input<readonly ClientModel[]>([]);

  protected readonly isPreview = signal(false);
  protected readonly noAddress = computed(() => noAddressText(this.clients()));
  /** The address of the PDF. It contains the session token, so it must only be used in the frame. */
  protected readonly pdfAddress = computed(() => {
    const plan = this.plan();
    return plan && isQzPlan(plan) ? this.#workouts.planFile(plan, 'save_pdf').original_file : null;
  });
}
