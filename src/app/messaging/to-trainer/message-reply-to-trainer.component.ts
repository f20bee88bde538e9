/*
 * Shows a modal with a subject and a rich text, and sends them as an answer to the given message.
 * The edited form holds both values, the template binds to its fields, and the error checks read
 * the same fields. Send runs the checks, then the write, and closes the modal with a result once
 * the write has succeeded.
 */
import { Component, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { EditedForm } from '@core/page/edited-form';
import { fields } from '@core/records/fields';
import { isEmpty } from '@core/records/texts';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RichTextComponent } from '@core/ui/rich-text/rich-text.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { MessageModel } from '../message.model';
import { MessageService } from '../message.service';

addIcons({ alertCircleOutline });

interface ReplyForm {
  readonly subject: string;
  /** Markup. */
  readonly text: string | null | undefined;
}

/** Lets a client reply to a message from the business. */
@Component({
  selector: 'app-message-reply-to-trainer',
  imports: [FORM, IonIcon, ModalFrameComponent, RichTextComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="New message" [mayLeave]="edited.mayLeave">
      <app-field label="Subject" [hasError]="errors.has('subject')">
        <input type="text" placeholder="Subject line" [(ngModel)]="reply.subject" />
      </app-field>
      <app-rich-text placeholder="Write message..." [hasError]="errors.has('body')" [(markup)]="reply.text" />
      @if (errors.has('body')) {
        <p class="warning"><ion-icon name="alert-circle-outline" />Please enter Email message</p>
      }
      <app-save-footer slot="foot" text="Send" [save]="onSend" />
    </app-modal-frame>
  `,
  styles: `
    .warning {
      margin: 10px var(--side);
    }
  `,
})
export class MessageReplyToTrainer {
  readonly #messages = inject(MessageService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  /** The message to reply to. */
  readonly message = input(new MessageModel());
  readonly subject = input('');
  /**
   * Its callbacks read the inputs when they are called, not while the class is constructed, when
   * the inputs still have their defaults.
   */
  protected readonly edited = new EditedForm<ReplyForm>('reply', {
    opened: () => ({ subject: this.subject(), text: '' }),
    // Falls back to an empty id when the message has none, as with the default model.
    recordId: () => this.message().message_id ?? '',
    // The subject is left out of the comparison, and a text that counts as empty compares as
    // false, whatever its exact value.
    comparedValues: ({ text }) => !isEmpty(text) && text,
    isMessage: true,
    // Wrapped in an arrow function because onSend is assigned further down and is still undefined
    // when this line runs.
    save: () => this.onSend(),
  });
  protected readonly reply = fields(this.edited.form);
  /**
   * The key for the text is body, not text: the template asks for errors under that name.
   */
  protected readonly errors = new FieldErrors(() => ({
    subject: isEmpty(this.reply.subject()),
    body: isEmpty(this.reply.text()),
  }));

  /**
   * An arrow function in a field, so that it keeps its this when the template hands it to the
   * footer as a value.
   */
  protected readonly onSend = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const { subject, text } = this.edited.form();
    const reply = {
      mode: 'clients',
      subject,
      text: text ?? '',
      message_answer_id: this.message().message_id,
    } as const;
    // The reply was built before this call, so typing while the write runs does not change what is
    // sent.
    const sent = await this.#writes.runWrite({
      send: () => this.#messages.sendEmail(reply),
      sends: 'message',
      form: this.edited,
      ok: 'Message sent successfully!',
      refused: 'Unable to send message',
    });
    // After a failed write the modal stays open with the text still in it.
    if (sent) await this.handle.dismiss({ isUpdate: true });
  };
}
