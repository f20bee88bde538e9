import { Component, type OnInit, inject, input, linkedSignal, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { unsaved } from '@core/page/unsaved';
import { isEmpty } from '@core/records/texts';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { RichTextComponent } from '@core/ui/rich-text/rich-text.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { MessageModel } from '../message.model';
import { MessageService } from '../message.service';
import { SEND_MESSAGE, Unsent } from '../unsent';

addIcons({ alertCircleOutline });

/** A client answers a message of the business. */
@Component({
  selector: 'app-message-reply-to-trainer',
  imports: [FORM, IonIcon, ModalFrameComponent, RichTextComponent, SaveFooterComponent],
  template: `
    <app-modal-frame title="New message" [mayLeave]="mayLeave">
      <app-field label="Subject" [hasError]="errors.has('subject')">
        <input type="text" placeholder="Subject line" [(ngModel)]="title" />
      </app-field>
      <app-rich-text placeholder="Write message..." [hasError]="errors.has('body')" [(markup)]="body" />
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
export class MessageReplyToTrainer implements OnInit {
  readonly #messages = inject(MessageService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<{ readonly isUpdate: true }>();
  /** The one that is answered. */
  readonly message = input(new MessageModel());
  /** What the answer is called. */
  readonly subject = input('');
  protected readonly title = linkedSignal(() => this.subject());
  protected readonly body = signal<string | null | undefined>('');
  readonly #unsent = new Unsent('reply', () => ({ subject: this.title(), text: this.body() }));
  protected readonly errors = new FieldErrors(() => ({
    subject: isEmpty(this.title()),
    body: isEmpty(this.body()),
  }));
  protected readonly mayLeave = unsaved({
    isChanged: () => !isEmpty(this.body()),
    save: () => this.onSend(),
    question: () => SEND_MESSAGE,
  });

  ngOnInit(): void {
    const letter = this.#unsent.find(this.message().message_id);
    if (!letter) return;
    this.title.set(letter.subject);
    this.body.set(letter.text);
  }

  protected readonly onSend = async (): Promise<void> => {
    if (!this.errors.check()) return;
    const letter = {
      mode: 'clients',
      subject: this.title(),
      text: this.body() ?? '',
      message_answer_id: this.message().message_id,
    } as const;
    const sent = await this.#writes.runWrite({
      send: () => this.#messages.sendEmail(letter),
      sends: 'message',
      ok: 'Message sent successfully!',
      refused: 'Unable to send message',
    });
    if (sent) await this.handle.dismiss({ isUpdate: true });
  };
}
