/*
 * Shows a modal with a single text field and sends its content as a message without a subject or a
 * message to answer. The edited form owns the text, and both the field and the emptiness check use
 * the same signal. Sending closes the modal with a result after a successful write, and leaves it
 * open otherwise.
 */
import { Component, inject } from '@angular/core';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { isEmpty } from '@core/records/texts';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { MessageService } from '../message.service';

/** Lets a client write to the business. */
@Component({
  selector: 'app-new-message-to-trainer',
  imports: [FORM, ModalFrameComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="Message trainer" [mayLeave]="edited.mayLeave">
      <app-field label="Enter your message below…" [hasError]="errors.has('text')">
        <textarea rows="5" [(ngModel)]="text"></textarea>
      </app-field>
      <app-save-footer slot="foot" text="Send" [save]="onSend" />
    </app-modal-frame>
  `,
  styles: `
    /* Five lines, until the text is longer. */
    textarea {
      min-height: 120px;
    }
  `,
})
export class NewMessageToTrainer {
  readonly #messages = inject(MessageService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  protected readonly edited = new EditedForm('message', {
    opened: () => ({ text: '' }),
    // A constant, since there is no record behind this form that could supply an id.
    recordId: () => 'trainer',
    isMessage: true,
    // Deferred through an arrow function: onSend is a later field and has no value yet at this
    // point.
    save: () => this.onSend(),
  });
  /**
   * Must come after edited, whose form it reads.
   */
  protected readonly text = fields(this.edited.form).text;
  protected readonly errors = new FieldErrors(() => ({ text: isEmpty(this.text()) }));

  protected readonly onSend = async (): Promise<void> => {
    if (!this.errors.check()) return;
    // Read once before the write, so what is sent stays the same if the field changes meanwhile.
    const text = this.text();
    const sent = await this.#writes.runWrite({
      send: () => this.#messages.sendEmail({ mode: 'clients', text }),
      sends: 'message',
      form: this.edited,
      ok: 'Message sent successfully!',
      refused: 'Unable to send message',
    });
    if (sent) await this.handle.dismiss({ isUpdate: true });
  };
}
