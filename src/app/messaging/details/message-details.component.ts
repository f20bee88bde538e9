/*
 * Shows one message in a dialog and closes it with a result that tells the opener what to do next.
 * `message` is the row from the list and `details` holds the full record with the request data;
 * the computed values derive the outcome, whether a reply is allowed and whether a session can be
 * booked. Booking closes the dialog at once, while replying and removing close it only after
 * something was sent or removed. When a session is to be booked, the result also carries it in
 * `sessionApproved`, which `MessagingPage` passes on to the event page.
 */
import { Component, computed, inject, input } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import {
  checkmarkCircleOutline,
  closeCircleOutline,
  informationCircleOutline,
  trashOutline,
} from 'ionicons/icons';
import { GENERIC_ERROR_MESSAGE } from '@core/constants/message.constants';
import { WriteService } from '@core/data/write.service';
import { Guard } from '@core/feedback/guard';
import { ModalService, injectModal } from '@core/feedback/modal.service';
import { BusinessService } from '@core/people/business.service';
import { PlainDirective } from '@core/pipes/plain.directive';
import { PricePipe } from '@core/pipes/price.pipe';
import { SafePipe } from '@core/pipes/safe.pipe';
import { DATE_TIME_PATTERN, format, isFuture, parse } from '@core/records/days';
import { readWhole } from '@core/records/numbers';
import { StorageService } from '@core/session/storage.service';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { ModalFrameComponent } from '@core/ui/modal-frame/modal-frame.component';
import { SaveFooterComponent } from '@core/ui/save-footer/save-footer.component';
import { MessageModel } from '../message.model';
import { type MessageRecord, MessageService } from '../message.service';
import { SessionRequestStatus as Status } from '../messaging.constants';
import { replySubject } from '../new-message/email-form';
import { NewMessage } from '../new-message/new-message.component';
import { MessageReplyToTrainer } from '../to-trainer/message-reply-to-trainer.component';

// Registers the icons under their names with dashes, such as `checkmark-circle-outline`, which is
// how `OUTCOMES` refers to them.
addIcons({ checkmarkCircleOutline, closeCircleOutline, informationCircleOutline, trashOutline });

/** An approved session request, passed to the page of a new event. */
export interface SessionRequestModel {
  readonly request_id: string;
  readonly client_id: string;
  /**
   * Text in the form of `DATE_TIME_PATTERN`, taken over unparsed from the message. Empty if the
   * message has no date.
   */
  readonly request_date: string;
  /** Minutes. */
  readonly request_duration: number;
  readonly request_trainer_id: string;
  readonly request_service?: string;
  readonly request_session_type_id?: string;
  readonly request_location_id?: string;
  readonly request_category_id?: string;
  readonly request_cost?: number;
}

/**
 * The result of the dialog. Any result makes the messaging page reload its list; only one with
 * `sessionApproved` also opens the page of a new event.
 */
interface Change {
  readonly isUpdate: true;
  readonly sessionApproved?: SessionRequestModel;
}

/** The final decisions about a request. In any other state it can still be answered. */
const OUTCOMES = new Map<string, { readonly look: string; readonly icon: string; readonly text: string }>([
  [Status.APPROVED, { look: 'green', icon: 'checkmark-circle-outline', text: 'Request was approved.' }],
  [Status.DECLINED, { look: 'danger', icon: 'close-circle-outline', text: 'Request was declined.' }],
  [
    Status.OTHER_TIME_SUGGESTED,
    { look: 'blue', icon: 'information-circle-outline', text: 'Other time suggested.' },
  ],
]);

/** Shows a message, including the details of a session request, and lets the user reply or remove it. */
@Component({
  selector: 'app-message-details',
  imports: [
    AvatarRandomComponent,
    IonIcon,
    ModalFrameComponent,
    PlainDirective,
    PricePipe,
    SafePipe,
    SaveFooterComponent,
  ],
  templateUrl: './message-details.component.html',
  styleUrl: './message-details.component.css',
})
export class MessageDetails {
  readonly #business = inject(BusinessService);
  readonly #messages = inject(MessageService);
  readonly #modal = inject(ModalService);
  readonly #writes = inject(WriteService);
  readonly #tap = new Guard();
  readonly #isClient = inject(StorageService).isClientApp();

  readonly handle = injectModal<Change>();
  readonly message = input(new MessageModel());
  readonly details = input<MessageRecord>({});
  readonly photo = input<string | null>();

  protected readonly name = computed(() => this.message().fullname || 'No name');
  protected readonly dateStr = computed(() => format('d MMM y', this.message().date));
  /**
   * The date of a request arrives as text, so the pattern to read it with is passed too. The date
   * of the message above is already a `Date`.
   */
  protected readonly requestDateStr = computed(() =>
    format('d MMM y, p', this.details().request_date, DATE_TIME_PATTERN),
  );
  /**
   * Either name may be missing. Trimming leaves no stray space, so a first name of null with "Lee"
   * gives "Lee".
   */
  protected readonly trainer = computed(() => {
    const { request_trainer_first, request_trainer_last } = this.details();
    return `${request_trainer_first ?? ''} ${request_trainer_last ?? ''}`.trim();
  });
  /**
   * Undefined while the request is open. That covers a missing status, looked up as "", and the
   * two statuses that come from the client, '2' and '5', which are not in `OUTCOMES`.
   */
  protected readonly outcome = computed(() => OUTCOMES.get(this.details().request_status ?? ''));
  protected readonly allowReply = computed(() => Boolean(this.details().allow_reply) && !this.outcome());

  /**
   * True only in the business app, for an approved request that isn't booked and whose date is
   * still ahead. Status '1' with `request_is_booked` 0 qualifies tomorrow's session, but not
   * yesterday's. It ignores who may book, because `#openText` warns about an unbooked session
   * regardless of that.
   */
  protected readonly isToBook = computed(() => {
    const { request_status, request_is_booked, request_date } = this.details();
    const isOpen = request_status === Status.APPROVED && !request_is_booked;
    return isOpen && !this.#isClient && isFuture(parse(request_date, DATE_TIME_PATTERN));
  });
  /**
   * Depends on the trainer who was requested, so the same user may book one request and not
   * another.
   */
  readonly #mayBook = computed(() => this.#business.isAllowTrainerEdit(this.details().request_trainer_id));
  /** An approved session can still be booked from here if the trainer didn't do so right after approving it. */
  protected readonly canBook = computed(() => this.isToBook() && this.#mayBook());
  protected readonly book = (): Promise<boolean> =>
    this.handle.dismiss({ isUpdate: true, sessionApproved: toSession(this.details()) });

  protected readonly onReply = (): unknown => this.#tap.run(() => this.#reply());

  /**
   * Opens the reply dialog on top of this one. If nothing is sent there, this dialog stays open
   * with the message still in view.
   */
  async #reply(): Promise<void> {
    const message = this.message();
    const subject = replySubject(this.details().subject);
    if (this.#isClient) {
      const sent = await this.#modal.openModal(MessageReplyToTrainer, { message, subject });
      if (sent) await this.handle.dismiss({ isUpdate: true });
      return;
    }
    // The request and its client come from `details`, the full record, whereas the name shown
    // comes from the row. The default for `client_id` only replaces undefined.
    const { client_id = '', request_id } = this.details();
    const selectedClient = { id: client_id, name: this.name() };
    // Without a `request_id` the spread adds nothing, so the key `sessionRequest` is absent and
    // not merely empty. The note is filled only for users who may not book with this trainer, to
    // tell them before they approve.
    const inputs = {
      selectedClient,
      ...(request_id && { sessionRequest: this.details() }),
      approvalNote: this.#mayBook()
        ? ''
        : `You can't book sessions with ${this.trainer()}. After you approve this one, somebody else needs to book it.`,
      message,
      subject,
    };
    const sent = await this.#modal.openModal(NewMessage, inputs);
    if (!sent) return;
    // `details` was loaded before this answer and still has the old status, so `isToBook()` can't
    // be used here. The approval is taken from what the reply dialog returned.
    const isToBook = sent.is_session_request_approved && !this.details().request_is_booked && this.#mayBook();
    // Spreading false adds no key, so a reply without an approval to book gives just `isUpdate`.
    await this.handle.dismiss({
      isUpdate: true,
      ...(isToBook && { sessionApproved: toSession(this.details()) }),
    });
  }

  /** Says what is still open if the message is removed, or "". */
  #openText(): string {
    // Must come first: an approved request has an outcome, so the check for open requests below
    // would return "" for it.
    if (this.isToBook()) return 'The session is not booked yet. ';
    const { request_id, request_date, allow_reply } = this.details();
    const isOpen = request_id && !this.outcome() && isFuture(parse(request_date, DATE_TIME_PATTERN));
    // Only the client who has sent the request, and the business that can answer it, need to know.
    if (!isOpen || Boolean(allow_reply) === this.#isClient) return '';
    // Reached by a client whose message doesn't allow a reply, or by the business when it does.
    // With `allow_reply` 1 the business gets the second text and a client gets none; with 0 it is
    // the other way round.
    return this.#isClient
      ? 'Your session request will stay open and can still be approved. '
      : "The client hasn't got an answer to this request yet. ";
  }

  /**
   * Asks before removing, and puts the warning of `#openText` in front of the question, as in "The
   * session is not booked yet. Are you sure…". The text ends with a space for that reason.
   */
  protected async onDelete(): Promise<void> {
    const { message_id } = this.message();
    const removed = await this.#writes.runWrite({
      ask: {
        header: 'Confirm removal',
        message: `${this.#openText()}Are you sure you want to permanently remove this message?`,
      },
      // A function, so the request is built only when `runWrite` calls it. Clients and the
      // business remove messages through different requests.
      send: () =>
        this.#isClient
          ? this.#messages.deleteClientsMessage(message_id)
          : this.#messages.deletePtsMessage(message_id),
      ok: 'Message has been removed successfully',
      refused: GENERIC_ERROR_MESSAGE,
    });
    // Without a removal there is no result, and the message stays open.
    if (removed) await this.handle.dismiss({ isUpdate: true });
  }
}

/**
 * Fills missing or null ids and dates with "" to meet the required fields of
 * `SessionRequestModel`. The duration may arrive as a number or as text, hence `readWhole`; the
 * optional choices are passed on as they are, undefined included.
 */
const toSession = (details: MessageRecord): SessionRequestModel => ({
  request_id: details.request_id ?? '',
  client_id: details.client_id ?? '',
  request_date: details.request_date ?? '',
  request_duration: readWhole(details.request_duration),
  request_trainer_id: details.request_trainer_id ?? '',
  request_service: details.request_service,
  request_session_type_id: details.request_session_type_id,
  request_location_id: details.request_location_id,
  request_category_id: details.request_category_id,
  request_cost: details.request_cost,
});
