/*
 * Draws one row of the message list from a `MessageModel` and emits `getOne` when its title button
 * is clicked. The computed values turn the model into what the template shows: a short preview
 * without markup, a time or date, and an icon for the state of a session request. It changes
 * nothing itself; marking a message as read is left to the parent, which passes in a new model.
 */
import { Component, computed, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { thumbsDownOutline, thumbsUpOutline, timeOutline } from 'ionicons/icons';
import { PlainDirective } from '@core/pipes/plain.directive';
import { phoneNow } from '@core/records/clock';
import { format, toDay } from '@core/records/days';
import { wordsOf } from '@core/records/show-markup';
import { AvatarRandomComponent } from '@core/ui/avatar/avatar-random.component';
import { HelpTipDirective } from '@core/ui/help-tip/help-tip.directive';
import type { MessageModel } from '../message.model';
import { SessionRequestStatus as Status } from '../messaging.constants';

/**
 * The drawing is kept inline as a data URL. Its attributes use single quotes because the string
 * itself is in double quotes.
 */
const PERSON_TIME =
  "data:image/svg+xml;utf8,<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 512 512' fill='none' stroke='currentColor' stroke-width='32' stroke-linecap='round' stroke-linejoin='round'><circle cx='200' cy='136' r='84'/><path d='M218 288c-90-6-156 52-166 134-1 14 8 26 22 26h130'/><circle cx='364' cy='364' r='104'/><path d='M364 306v58h44'/></svg>";

// The key `person-time` has to match the name in `ANSWERS`. The imported icons are found by their
// names with dashes, such as `time-outline`.
addIcons({ 'person-time': PERSON_TIME, thumbsDownOutline, thumbsUpOutline, timeOutline });

/**
 * How the state of a request is shown. `text` serves both as the tip and as the label for screen
 * readers, since the icon has no words.
 */
interface Answer {
  readonly icon: string;
  readonly text: string;
  /**
   * Added to the icon as a CSS class. Left out for states that are neither a yes nor a no from the
   * business.
   */
  readonly look?: 'yes' | 'no';
}

/**
 * Covers all five statuses, unlike the map in the details dialog, which has only the final
 * decisions of the business.
 */
const ANSWERS = new Map<string, Answer>([
  [Status.APPROVED, { icon: 'thumbs-up-outline', text: 'Request was approved', look: 'yes' }],
  [Status.DECLINED, { icon: 'thumbs-down-outline', text: 'Request was declined', look: 'no' }],
  [Status.APPROVED_BY_CLIENT, { icon: 'time-outline', text: 'Request was approved by the client' }],
  [Status.OTHER_TIME_SUGGESTED, { icon: 'time-outline', text: 'Other time suggested' }],
  [Status.SUGGESTED_BY_CLIENT, { icon: 'person-time', text: 'Other times suggested by the client' }],
]);

/** A message in a list. Unread ones are bold and have a dot. */
@Component({
  selector: 'app-message-item',
  imports: [AvatarRandomComponent, HelpTipDirective, IonIcon, PlainDirective],
  template: `
    @let row = message();
    <app-avatar-random-component
      [src]="photo()"
      [first]="row.client_first"
      [last]="row.client_last"
      [color]="row.client_color"
      [isClient]="true"
    />
    <div class="row-body">
      <div class="head">
        <button
          type="button"
          class="row-title row-opener"
          [plain]="row.fullname || 'No name'"
          [attr.aria-description]="row.is_read ? null : 'Unread'"
          (click)="getOne.emit()"
        ></button>
        <time>{{ time() }}</time>
      </div>
      <div class="line">
        <span class="row-text">
          <span class="badge" [class.purple]="row.is_session_request">{{ row.label }}</span>
          @if (row.request_is_to_book) {
            <span class="badge yellow">Not booked yet</span>
          }
          <wbr /><span>{{ preview() }}</span>
        </span>
        @if (answer(); as is) {
          <ion-icon
            [class]="'icon-button ' + (is.look ?? '')"
            [name]="is.icon"
            [helpTip]="is.text"
            [attr.aria-label]="is.text"
          />
        }
      </div>
    </div>
  `,
  styleUrl: './message-item.component.css',
  host: { class: 'row', '[class.unread]': '!message().is_read' },
})
export class MessageItemComponent {
  /**
   * The row follows this input, so a change has to arrive as a new model: changing a field of the
   * same object would not update the computed values.
   */
  readonly message = input.required<MessageModel>();
  readonly photo = input<string | null>();
  /** Emits when the user taps the message. */
  readonly getOne = output<void>();

  /**
   * Undefined for ordinary messages and unanswered requests, as "" is not a key of the map; the
   * template then leaves out the icon.
   */
  protected readonly answer = computed(() => ANSWERS.get(this.message().request_status ?? ''));
  /** The text may have been cut off within a character reference, which is removed. */
  protected readonly preview = computed(() => wordsOf(this.message().body.replace(/&#?\w*$/, '')));
  /**
   * Compares calendar days, not hours. At 00:10 a message from 23:50 already shows its date, while
   * one from 00:05 shows "12:05 AM".
   */
  protected readonly time = computed(() => {
    const { date } = this.message();
    return format(toDay(date) === toDay(phoneNow()) ? 'h:mm a' : 'dd MMM yyyy', date);
  });
}
