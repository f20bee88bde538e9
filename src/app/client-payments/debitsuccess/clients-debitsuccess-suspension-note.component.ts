/*
 * Lets the user edit a copy of a suspension's note and saves it for the given client and schedule.
 * The popup closes with the new text only after a successful save, which tells the opener to
 * reload. Until then the note passed in stays as it was.
 */
import { Component, inject, input, linkedSignal } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { type PopupAnswer, PopupFrameComponent } from '@core/ui/popup-frame/popup-frame.component';
import { PaymentGatewayService } from '@app/gateways/payment-gateway.service';

/** Edits the business's note about a suspension. */
@Component({
  selector: 'app-clients-debitsuces-suspension-note-component',
  imports: [FORM, PopupFrameComponent],
  template: `
    <app-popup-frame title="Suspension note" [answers]="answers">
      <app-field [hasError]="errors.has('note')">
        <textarea
          id="suspension-note"
          aria-label="Note"
          rows="3"
          placeholder="Enter note here"
          [(ngModel)]="text"
        ></textarea>
      </app-field>
    </app-popup-frame>
  `,
})
export class ClientsDebitsuccessSuspensionNoteComponent {
  readonly #gateways = inject(PaymentGatewayService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly dismissed: true; readonly note: string }>();
  readonly clientId = input.required<string>();
  readonly scheduleId = input.required<string>();
  readonly note = input('');

  /**
   * Starts with the existing note and can be edited without touching the input. It would start
   * over if another note were passed in.
   */
  protected readonly text = linkedSignal(() => this.note());
  /**
   * `false` stands for no error. Only an empty text is refused, so a note can be replaced here but
   * not cleared.
   */
  protected readonly errors = new FieldErrors(() => ({ note: !this.text() && 'Please enter a note' }));
  protected readonly answers: readonly PopupAnswer[] = [
    { text: 'Back', act: () => this.handle.dismiss() },
    { text: 'Save', isMain: true, act: () => this.#save() },
  ];

  async #save(): Promise<void> {
    if (!this.errors.check()) return;
    // Read once, so that the text sent and the text returned are the same even if the user types
    // during the request.
    const note = this.text();
    const saved = await this.#writes.runWrite({
      send: () => this.#gateways.saveDebitsuccessSuspensionNote(this.clientId(), this.scheduleId(), note),
      rule: 'result',
      ok: 'Suspension note saved',
    });
    // After a failure the popup stays open, and the typed text is kept for another attempt.
    if (saved) await this.handle.dismiss({ dismissed: true, note });
  }
}
