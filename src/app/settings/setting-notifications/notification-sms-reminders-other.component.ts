/*
 * Edits the sender ID and the hours in which text messages may be sent. The inputs write straight
 * into the signals of `data`, which belong to the parent. Only the sender ID has a button of its
 * own, which emits the current text for the parent to handle. The hours appear beneath the radio
 * choice that needs them, and the parent decides whether they are valid.
 */
import { Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { alertCircle, saveOutline } from 'ionicons/icons';
import { NotificationSettingsModel as Settings } from '@core/people/notification-settings.model';
import type { Fields } from '@core/records/fields';
import { FORM } from '@core/ui/form';

// The template refers to these by their kebab-case names, "alert-circle" and "save-outline".
addIcons({ alertCircle, saveOutline });

/**
 * Contains line breaks as markup, so whatever displays it has to render HTML.
 */
const SENDER_HELP =
  "Sender ID is what appears on people's phones to show who the SMS is from e.g your business name.<br/>" +
  "There are local restrictions depending on the country, so it's possible that your<br/>" +
  'Sender ID may be overwritten to ensure the message is delivered. Maximum of either 11 characters or 15 digits.';

/** The sender of text messages, and the hours when they can be sent. */
@Component({
  selector: 'app-notification-sms-reminders-other',
  imports: [FORM, IonIcon],
  template: `
    <section>
      <h2 class="heading staying">Other Settings</h2>
      <app-field label="Sender ID" [help]="senderHelp">
        <input type="text" placeholder="ID:xxxxx" autocomplete="off" [(ngModel)]="data().sms_sender_id" />
        <button type="button" aria-label="Save sender ID" (click)="onSenderIdChange()">
          <ion-icon name="save-outline" />
        </button>
      </app-field>
      <p class="sentence">Only allow SMS Text reminders to be sent during this <b>time window</b></p>
      <app-radio-choices
        label="Time window"
        [options]="options"
        [needs]="needs"
        [(value)]="data().restrict_radio"
      />
    </section>
    <ng-template #needs let-choice>
      @if (choice === own) {
        <p class="times" [class.wrong]="areHoursInvalid()" [class.has-error]="areHoursInvalid()">
          Between
          <input type="time" aria-label="From" [(ngModel)]="data().sms_time_restrict_from" />
          to
          <input type="time" aria-label="Until" [(ngModel)]="data().sms_time_restrict_to" />
          @if (areHoursInvalid()) {
            <ion-icon name="alert-circle" aria-label="Needs your attention" />
          }
        </p>
      }
    </ng-template>
  `,
  styleUrl: './sentence.css',
  styles: `
    button {
      display: grid;
      place-items: center;
      width: 44px;
      height: 44px;
      margin: -10px -10px -10px 0;
      color: var(--brand-ink);
      font-size: 24px;
    }

    .times {
      gap: 4px 8px;
      min-height: 44px;
    }

    .times input {
      position: relative;
      height: 32px;
      padding: 0 7px;
      border-radius: 8px;
      background: var(--fill);
      color: var(--text);
      font-size: 16px;
    }

    /* A tap anywhere in the field opens the time picker. */
    .times input::-webkit-calendar-picker-indicator {
      position: absolute;
      inset: 0;
      width: auto;
      height: auto;
      opacity: 0;
    }

    .wrong input {
      background: var(--danger-pale);
      color: var(--danger);
    }

    .wrong ion-icon {
      margin-left: auto;
      color: var(--danger);
      font-size: 22px;
    }
  `,
})
export class NotificationSmsRemindersOther {
  /**
   * Changing a field here changes it for everyone who holds the same signals, before any save.
   */
  readonly data = input.required<Fields<Settings>>();
  /**
   * Colours both times and adds an icon, but only while the own time window is selected, since the
   * hours aren't rendered otherwise.
   */
  readonly areHoursInvalid = input(false);
  /**
   * Emits on a tap of the save button, not while typing.
   */
  readonly senderIdChange = output<string>();

  protected readonly senderHelp = SENDER_HELP;
  /**
   * The template compares each choice with this, so that the time inputs appear under that choice
   * alone. Selecting the other choice hides the hours but doesn't clear them.
   */
  protected readonly own = Settings.RESTRICT_RADIO_TIME;
  /**
   * The keys are the values written to `restrict_radio`, so they have to be the model's constants.
   * The titles are only for display.
   */
  protected readonly options = [
    { key: Settings.RESTRICT_RADIO_DEFAULT, title: '08:00 am to 09:00 pm' },
    { key: Settings.RESTRICT_RADIO_TIME, title: 'Set your own allowed time window for SMS Text messages' },
  ];

  /**
   * Trims what is emitted but leaves the field as typed: "  My Gym " is emitted as "My Gym". A
   * null or undefined ID is emitted as an empty string, so the handler always gets a string.
   */
  protected onSenderIdChange(): void {
    this.senderIdChange.emit(this.data().sms_sender_id()?.trim() ?? '');
  }
}
