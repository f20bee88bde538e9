/*
 * Shows an email with editable text and sends it to one client together with a plan. The text
 * starts from `emailTemplate`, is changed through the two-way binding on the email text component,
 * and is read again when the footer button runs `send`. The preview, the PDF link and the request
 * all use the same `workout` input.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import type { ClientModel } from '@core/people/client.model';
import { PlainDirective } from '@core/pipes/plain.directive';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { PlanEmailTextComponent } from '../../assigning/plan-email/plan-email-text.component';
import type { ClientPlan } from '../../workout-days/day-items';
import { WorkoutService } from '../../workout.service';

/** Emails a client one of their plans as a PDF, with a preview. */
@Component({
  selector: 'app-workout-email-to-client-modal',
  imports: [ModalFrameComponent, PlainDirective, PlanEmailTextComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Email Workout to Client">
      <p class="form-note">
        Do you want to email this Workout Plan to
        <span [plain]="client().first || client().shownName"></span>? It will be attached as a
        <button type="button" class="link" (click)="showFile()">PDF document</button>.
      </p>
      <app-plan-email-text [plan]="workout()" [clients]="[client()]" [(text)]="text" />
      <app-save-footer slot="foot" text="Send Email" [disabled]="!text()" [save]="send" />
    </app-modal-frame>
  `,
})
export class WorkoutEmailToClientModal {
  readonly #workouts = inject(WorkoutService);
  readonly #writes = inject(WriteService);
  readonly handle = injectModal();

  readonly client = input.required<ClientModel>();
  readonly workout = input.required<ClientPlan>();
  /** The default text, as markup. */
  readonly emailTemplate = input.required<string>();
  /**
   * While this is null or empty, the send button is disabled. A new `emailTemplate` would replace
   * whatever the user has typed.
   */
  protected readonly text = linkedSignal<string | null>(() => this.emailTemplate());

  /**
   * Lets the user look at the document first. It neither sends the email nor closes the modal.
   */
  protected showFile(): Promise<unknown> {
    return this.#workouts.downloadPlan(this.workout());
  }

  protected readonly send = async (): Promise<void> => {
    // The two ids travel separately: `id` is an argument of its own, while `assign_id` goes into
    // the request's values as `workout_assign_id`.
    const { id, assign_id } = this.workout();
    const sent = await this.#writes.runWrite({
      send: () =>
        this.#workouts.manage('email', id, undefined, {
          client_id: this.client().id,
          workout_assign_id: assign_id,
          body: this.text(),
        }),
      sends: 'email',
      ok: 'Email has been sent successfully',
      refused: 'An error occurred. Please try again',
    });
    // Closes without a result, and only after a successful write. Otherwise the modal stays open
    // and the typed text is kept.
    if (sent) await this.handle.dismiss();
  };
}
