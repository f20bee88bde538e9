/*
 * Holds an email form and an SMS form side by side, one per tab, each with its own draft, errors
 * and way of sending. Sending goes through `onSend`, which validates the current tab, writes it
 * and then either moves to the other tab or closes the modal. A reply fixes the recipient, and a
 * session request adds a decision to the email, whose resulting start time is checked for clashes
 * before the email goes out. What was sent is remembered until the modal closes, so that the
 * opener learns of it.
 */
import {
  Component,
  computed,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircleOutline } from 'ionicons/icons';
import { type SentForm, WriteService } from '@core/data/write.service';
import { injectModal } from '@core/feedback/modal.service';
import { mayLeaveTabs } from '@core/page/leave-tabs';
import { EditedForm } from '@core/page/edited-form';
import type { ClientModel } from '@core/people/client.model';
import { now } from '@core/records/clock';
import { format, toDay } from '@core/records/days';
import { fields } from '@core/records/fields';
import { isEmpty } from '@core/records/texts';
import { StateService } from '@core/state/state.service';
import { FieldErrors } from '@core/ui/field/field-errors';
import { FORM } from '@core/ui/form';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { PullToRefreshComponent } from '@core/ui/pull-to-refresh/pull-to-refresh.component';
import { RichTextComponent } from '@core/ui/rich-text/rich-text.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { injectSmsBalance } from '../client-messaging/sms-balance';
import { defaultSubject } from '../client-messaging/default-subject';
import type { MessageModel } from '../message.model';
import { type MessageRecord, MessageService } from '../message.service';
import { SessionRequestReplyType as Reply, SessionRequestStatus as Status } from '../messaging.constants';
import { SmsBoxComponent } from '../sms-box/sms-box.component';
import { type EmailForm, SUGGESTED_TIMES, missingFields, toRequest } from './email-form';
import { type Recipient, RecipientsFieldComponent } from './recipients-field.component';
import { TimeClashComponent } from './time-clash.component';

addIcons({ alertCircleOutline });

const EMAIL_TAB = 'client_messaging_email_tab';
const SMS_TAB = 'client_messaging_sms_tab';

const DECISIONS = [
  { key: Reply.APPROVED, title: 'Approve' },
  { key: Reply.DECLINED, title: 'Decline' },
  { key: Reply.SUGGEST_OTHER_TIME, title: 'Suggest another time' },
] as const;

interface Sms {
  readonly clientIds: readonly string[];
  readonly body: string;
}

/**
 * What the opener gets when the modal closes, or undefined if no email was sent. The flag is
 * present just when a session request was approved.
 */
interface Sent {
  readonly isUpdate: true;
  readonly is_session_request_approved?: boolean;
}

/** Lets the business write to clients by email or SMS, or reply to one of them. */
@Component({
  selector: 'app-new-message',
  imports: [
    FORM,
    IonIcon,
    ModalFrameComponent,
    PullToRefreshComponent,
    RecipientsFieldComponent,
    RichTextComponent,
    SaveFooterComponent,
    SegmentComponent,
    SmsBoxComponent,
    TimeClashComponent,
  ],
  templateUrl: './new-message.component.html',
  styles: `
    .warning {
      margin: 10px var(--side);
    }

    .decision {
      margin-top: 8px;
    }

    .field-pair select {
      color: var(--text);
      font-size: 17px;
    }
  `,
})
export class NewMessage {
  readonly #messages = inject(MessageService);
  readonly #state = inject(StateService);
  readonly #writes = inject(WriteService);

  readonly handle = injectModal<Sent>();
  readonly clients = input<readonly ClientModel[]>([]);
  /** The recipient of a reply. `message` is the one replied to. */
  readonly selectedClient = input<Recipient>();
  /** The session request to answer. */
  readonly sessionRequest = input<MessageRecord>();
  /** Shown when the user chooses to approve the session. */
  readonly approvalNote = input('');
  readonly message = input<MessageModel>();
  readonly subject = input('');

  protected readonly EMAIL_TAB = EMAIL_TAB;
  /**
   * The SMS tab is disabled for a session request, as the decision travels with the email and
   * `sendSMS` takes a text and client IDs alone.
   */
  protected readonly tabs = computed(() => [
    { key: EMAIL_TAB, title: 'Send email' },
    { key: SMS_TAB, title: 'Send SMS text', isDisabled: this.isRequest() },
  ]);
  protected readonly isRequest = computed(() => Boolean(this.sessionRequest()));
  readonly #isApproved = computed(() => this.sessionRequest()?.request_status === Status.APPROVED);
  /** The client may have written that they can't come. */
  readonly #hasComment = computed(() => !isEmpty(this.sessionRequest()?.body_message));
  /** An approved request can still be declined or moved, but not approved again. */
  protected readonly decisions = computed(() =>
    DECISIONS.filter(({ key }) => !this.#isApproved() || key !== Reply.APPROVED),
  );
  protected readonly times = SUGGESTED_TIMES;
  protected readonly Reply = Reply;
  protected readonly today = toDay(now());

  /**
   * Both forms use this as their record ID, so a draft belongs to the message it replies to. It is
   * "" for a new message.
   */
  readonly #answeredMessageId = () => this.message()?.message_id ?? '';
  readonly #email = new EditedForm<EmailForm>('email', {
    // The preset answer depends on the request: decline if it is already approved, none if the
    // client left a comment, so that somebody reads it and decides, and approve otherwise. The
    // date is the later of the requested day and today. Sorting as text works because both are
    // "yyyy-MM-dd": for a request for 2026-03-10 opened on 2026-03-12, the last one is 2026-03-12.
    opened: () => ({
      clientIds: this.#recipientIds(),
      // Untracked, as the form would be reset if the profile loads later.
      subject: this.subject() || untracked(() => defaultSubject(this.#state.globalState.user())),
      body: '',
      request: this.#isApproved() ? Reply.DECLINED : this.#hasComment() ? null : Reply.APPROVED,
      date: [this.sessionRequest()?.request_date?.slice(0, 10) ?? '', this.today].sort().at(-1) ?? '',
      time: '',
    }),
    recordId: this.#answeredMessageId,
    // Bodies without content are compared as "", so null or markup that `isEmpty` regards as empty
    // doesn't count as an edit.
    comparedValues: (email) => ({ ...email, body: isEmpty(email.body) ? '' : email.body }),
    isMessage: true,
    save: () => this.#sendEmail(),
  });
  readonly #emailForm = this.#email.form;
  /** The session's start if the chosen answer is sent: the requested or suggested time, or "" if there is none. */
  protected readonly start = computed(() => {
    const { request, date, time } = this.#emailForm();
    if (request === Reply.APPROVED) return this.sessionRequest()?.request_date ?? '';
    const isSuggested = request === Reply.SUGGEST_OTHER_TIME && date && time;
    // Turns the picked time into the 24-hour form that the calendar check compares as text:
    // 2026-03-13 and "1:15 pm" give "2026-03-13 13:15:00".
    return isSuggested ? `${date} ${format('HH:mm:ss', time, 'h:mm a')}` : '';
  });
  protected readonly email = fields(this.#emailForm);
  protected readonly errors = new FieldErrors(() => missingFields(this.#emailForm(), this.isRequest()));

  readonly #sms = new EditedForm<Sms>('text message', {
    opened: () => ({ clientIds: this.#recipientIds(), body: '' }),
    recordId: this.#answeredMessageId,
    isMessage: true,
    save: () => this.#sendSms(),
  });
  protected readonly sms = fields(this.#sms.form);
  /** Opens the SMS tab when an SMS draft is restored. */
  protected readonly tab = linkedSignal<boolean, string>({
    // The source is a boolean, so the tab is computed again when the SMS text becomes empty or
    // stops being empty, not at each keystroke. A tab the user picks therefore stays. When the
    // text is cleared, for instance after sending, the current tab is kept.
    source: () => !isEmpty(this.sms.body()),
    computation: (isSms, before) => (isSms ? SMS_TAB : (before?.value ?? EMAIL_TAB)),
  });
  protected readonly isUnicodeEnabled = signal<boolean | undefined>(undefined);
  protected readonly smsErrors = new FieldErrors(() => ({
    sendSMSClientIds: !this.sms.clientIds().length,
    smsBody: isEmpty(this.sms.body()),
  }));
  protected readonly balance = injectSmsBalance(() => this.#state.globalState.user().id ?? '');
  protected readonly frame = viewChild.required(ModalFrameComponent);
  /**
   * Undefined while no clash check is rendered. Sending then goes ahead without one.
   */
  protected readonly timeClash = viewChild(TimeClashComponent);
  /**
   * The order matters: `#unsent` keeps it, so the email comes first when both tabs have a text.
   */
  readonly #forms = [
    [EMAIL_TAB, this.#email],
    [SMS_TAB, this.#sms],
  ] as const;
  /** Asks before unsent messages are lost. Chosen recipients alone also count, but only if neither tab has a text. */
  protected readonly mayLeave = async (): Promise<boolean> => {
    const unsent = this.#unsent();
    if (!(await mayLeaveTabs(unsent.length ? unsent : this.#forms, (tab) => this.choose(tab)))) return false;
    // Drafts are dropped after the user has agreed to leave, never before, as they may still
    // choose to stay. A form that is unconfirmed keeps its draft.
    for (const [, form] of this.#forms) if (!form.isUnconfirmed()) form.drop();
    return true;
  };
  /**
   * Set by a sent email and handed over by `leave`. It has to outlive the sending, as the modal
   * may stay open for an unsent SMS.
   */
  readonly #sent = signal<Sent | undefined>(undefined);

  constructor() {
    // Not awaited, so the form can be used while the balance loads.
    void this.balance.load();
  }

  protected readonly leave = (): Promise<unknown> => this.handle.dismiss(this.#sent());

  protected choose(tab: string | null): void {
    this.tab.set(tab ?? EMAIL_TAB);
    this.frame().scrollToTop();
  }

  /** After sending, continues with the other tab if it has an unsent message. */
  protected readonly onSend = async (): Promise<void> => {
    if (!(await (this.tab() === EMAIL_TAB ? this.#sendEmail() : this.#sendSms()))) return;
    // Both tabs are looked at again, so the form just sent must have been emptied by now.
    // Otherwise its own tab would be chosen once more.
    const [other] = this.#unsent();
    if (other) this.choose(other[0]);
    else await this.leave();
  };

  /**
   * The tabs whose message has a text. Recipients or a subject alone don't count here.
   */
  #unsent() {
    return this.#forms.filter(([tab]) => !isEmpty(tab === EMAIL_TAB ? this.email.body() : this.sms.body()));
  }

  /**
   * Returns true once the email is sent, and false if a field is missing, a new warning came up or
   * the write didn't succeed. The fields are checked first, as the calendar check has to wait for
   * the server.
   */
  async #sendEmail(): Promise<boolean> {
    if (!this.errors.check()) return false;
    // Stops once to let the user read the warning. If they send again and the same warning comes
    // back, it is no longer new and the email goes out.
    if (await this.timeClash()?.hasNewWarning()) {
      this.frame().scrollToTop();
      return false;
    }
    // Read once, so that the request and the approval reported below describe the same answer,
    // even if the form is emptied or changed during the write.
    const email = this.#emailForm();
    const answered = this.message();
    const send = () => this.#messages.sendEmail(toRequest(email, answered));
    if (!(await this.#send(this.#email, send))) return false;
    // `request` is preset to approve even for an ordinary email, so it means an approval only
    // together with a session request.
    const isApproved = this.isRequest() && email.request === Reply.APPROVED;
    this.#sent.set({ isUpdate: true, ...(isApproved && { is_session_request_approved: true }) });
    return true;
  }

  async #sendSms(): Promise<boolean> {
    if (!this.smsErrors.check()) return false;
    const { body, clientIds } = this.#sms.form();
    return Boolean(await this.#send(this.#sms, () => this.#messages.sendSMS(body, clientIds)));
  }

  /**
   * Shared by both tabs, so that success and refusal read the same. The callers take a truthy
   * result as sent.
   */
  #send(form: SentForm, send: () => ReturnType<MessageService['sendEmail']>): Promise<unknown> {
    return this.#writes.runWrite({
      send,
      sends: 'message',
      form,
      ok: 'Message sent successfully!',
      refused: 'Unable to send message',
    });
  }

  #recipientIds(): readonly string[] {
    const id = this.selectedClient()?.id;
    return id ? [id] : [];
  }
}
