import { Component, computed, input, signal } from '@angular/core';
import { closeWithPage } from '@core/feedback/close-with-page';
import { injectModal } from '@core/feedback/modal.service';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';

/**
 * Asks before a client cancels a session, or asks the business to cancel it. Stays open until that is done.
 */
@Component({
  selector: 'app-event-session-booked-cancel-component',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame [title]="isDirect() ? 'Cancel Booking' : 'Request cancellation'" [answers]="answers()">
      <p class="form-note" [innerHTML]="about() | safe"></p>
      <app-field [label]="isDirect() ? 'Leave a comment (optional)' : 'Enter your reason to cancel'">
        <input id="session-booked-cancel-comment" maxlength="500" [(ngModel)]="comment" />
      </app-field>
    </app-popup-frame>
  `,
})
export class EventSessionBookedCancelComponent {
  readonly handle = injectModal<{ readonly dismissed: true; readonly isConfirm: true }>();

  /** Whether clients cancel without the business's approval. */
  readonly isDirect = input(false);
  /** Names the booking, and its client in a family; markup. */
  readonly about = input('');
  /** Sends the request, and resolves to whether it succeeded. */
  readonly send = input.required<(comment?: string) => Promise<boolean>>();

  protected readonly comment = signal('');
  protected readonly answers = computed((): readonly PopupAnswer[] => [
    { text: 'Back', act: () => this.handle.dismiss() },
    {
      text: this.isDirect() ? 'Cancel Session' : 'Submit',
      act: this.#confirm,
      isMain: true,
      isDanger: this.isDirect(),
    },
  ]);

  constructor() {
    closeWithPage(this.handle);
  }

  readonly #confirm = async (): Promise<void> => {
    if (await this.send()(this.comment().trim() || undefined))
      await this.handle.dismiss({ dismissed: true, isConfirm: true });
  };
}
