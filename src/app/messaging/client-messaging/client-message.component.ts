/*
 * Writes an email or SMS to one client and sends it after a confirmation. The channel decides
 * which part of the template is shown, which contact detail the client needs and which fields the
 * request has. The input is held in the edited form, which the template changes through the
 * message fields. Saving checks the contact detail and then the text, before the write service
 * gets the form and the request.
 */
import { Component, computed, inject, input, signal } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { WriteService } from '@core/data/write.service';
import { ToastService } from '@core/feedback/toast.service';
import { EditedForm } from '@core/page/edited-form';
import type { ClientModel } from '@core/people/client.model';
import { hasMail } from '@core/people/reach';
import { fields } from '@core/records/fields';
import { isEmpty } from '@core/records/texts';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { MessageService } from '../message.service';
import { SmsBoxComponent } from '../sms-box/sms-box.component';
import type { MessagingTab } from './messaging-tab';
import { injectSmsBalance } from './sms-balance';
import { defaultSubject } from './default-subject';

addIcons({ alertCircleOutline });

/** Sends an email or SMS to the open client. */
@Component({
  selector: 'app-client-message',
  imports: [FORM, IonIcon, SmsBoxComponent],
  template: `
    @if (channel() === 'email') {
      @if (!isReachable()) {
        <p class="warning">
          <ion-icon name="alert-circle-outline" />This client has no email address set yet. Please enter the
          client's email address in the Info tab first.
        </p>
      }
      <h2 class="heading"><span [plain]="'Send email message to ' + name()"></span></h2>
      <app-field label="Subject">
        <input type="text" placeholder="Subject line" maxlength="200" [(ngModel)]="message.subject" />
      </app-field>
      <app-field [hasError]="errors.has('text')">
        <textarea
          id="messaging-form-email-body"
          rows="4"
          placeholder="Write message..."
          aria-label="Email message"
          [(ngModel)]="message.text"
        ></textarea>
      </app-field>
      @if (errors.has('text')) {
        <p class="warning"><ion-icon name="alert-circle-outline" />Please enter Email message</p>
      }
    } @else if (!isReachable()) {
      <p class="warning">
        <ion-icon name="alert-circle-outline" />
        <span
          [plain]="'No mobile number stored for ' + name() + ' yet, add one first so you can send SMS texts.'"
        ></span>
      </p>
    } @else {
      <h2 class="heading"><span [plain]="'Send SMS text message to ' + name()"></span></h2>
      <app-sms-box [hasError]="errors.has('text')" [(text)]="message.text" [(isUnicode)]="isUnicodeEnabled" />
      @if (balance.isEmpty()) {
        <p class="warning"><ion-icon name="alert-circle-outline" />You have no SMS Text credits available</p>
      }
    }
  `,
  styles: `
    /* Four lines, until the text is longer. */
    textarea {
      min-height: 96px;
    }

    .warning {
      margin: 10px var(--side);
    }

    .heading span {
      overflow-wrap: anywhere;
    }
  `,
})
export class ClientMessageComponent implements MessagingTab {
  readonly #messages = inject(MessageService);
  readonly #state = inject(StateService);
  readonly #toast = inject(ToastService);
  readonly #writes = inject(WriteService);

  readonly channel = input.required<'email' | 'sms'>();
  readonly client = input.required<ClientModel>();
  readonly button = 'Send';
  /**
   * Constant, as the form needs nothing loaded first. A missing contact detail or text is reported
   * by save, after the tap.
   */
  readonly canSave = signal(true);

  protected readonly name = computed(() => this.client().shownName);
  /**
   * For SMS, has_phone is enough, even if the record has no phone1.
   */
  protected readonly isReachable = computed(() => {
    const client = this.client();
    return this.channel() === 'email' ? hasMail(client) : Boolean(client.phone1 || client.has_phone);
  });
  /**
   * Worked out once, when the component is created. It stands before the form because fields are
   * initialised in order and the form's opened callback reads it.
   */
  readonly #defaultSubject = defaultSubject(this.#state.globalState.user());
  readonly edited = new EditedForm('message', {
    opened: () => ({ subject: this.#defaultSubject, text: '' }),
    // The channel is part of the id, as a client has a separate form for each. Client 7 gives
    // "7/email" and "7/sms".
    recordId: () => `${this.client().id}/${this.channel()}`,
    isMessage: true,
    save: () => this.save(),
  });
  protected readonly message = fields(this.edited.form);
  /**
   * Stays undefined unless the SMS box sets it, and goes into the request as it is.
   */
  protected readonly isUnicodeEnabled = signal<boolean | undefined>(undefined);
  /**
   * Only the text is required. An email can be sent with an empty subject.
   */
  protected readonly errors = new FieldErrors(() => ({ text: isEmpty(this.message.text()) }));

  protected readonly balance = injectSmsBalance(() => this.client().id);

  readonly refresh = async (): Promise<void> => {
    // An email costs no credits, so for that channel a refresh has nothing to load.
    if (this.channel() === 'sms') await this.balance.load();
  };

  readonly save = async (): Promise<boolean> => {
    // Comes before the check of the text, so that the user learns first that the client can't be
    // reached at all.
    if (!this.isReachable()) {
      this.#toast.danger(
        this.channel() === 'email' ? 'Client has no email address' : 'Client has no mobile phone number',
      );
      return false;
    }
    if (!this.errors.check()) return false;
    const sent = await this.#writes.runWrite({
      ask: { header: 'Heads up', message: 'Are you sure you want to send this message?' },
      // The request is built when the write service calls this, from the form as it is at that
      // moment.
      send: () => this.#messages.sendMessage(this.#request()),
      form: this.edited,
      sends: `message to ${this.name()}`,
      refused: 'Unable to send message',
    });
    // False keeps the page open, since it only goes back after a save that resolves to true.
    if (!sent) return false;
    // The reply's success field holds the text to show, not just a flag.
    this.#toast.info(String(sent['success']));
    return true;
  };

  /**
   * Adds the subject only to an email and unicode_enabled only to an SMS. An SMS to client 7 has
   * client_id, mode "sms", message and unicode_enabled, even though the form also holds a subject.
   */
  #request(): object {
    const { subject, text } = this.edited.form();
    const message = { client_id: this.client().id, mode: this.channel(), message: text };
    return this.channel() === 'email'
      ? { ...message, subject }
      : { ...message, unicode_enabled: this.isUnicodeEnabled() };
  }
}
