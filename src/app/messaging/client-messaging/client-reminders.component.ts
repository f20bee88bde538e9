/*
 * Edits whether a client follows the business's default for a kind of reminder or has an interval
 * of their own. The record loads the stored hours along with the texts that describe the defaults.
 * Stored hours pass through readReminders into the form, and through toHours on the way back.
 * Radio buttons and selects both report to one method, which replaces a single entry of the form.
 */
import { Component, type OnInit, inject, input, signal } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { EditedRecord } from '@core/data/edited-record';
import { payloadOf, nonEmptyRecord } from '@core/data/read-reply';
import { EditedForm } from '@core/page/edited-form';
import type { ClientModel } from '@core/people/client.model';
import { NotificationSettingsModel as Settings } from '@core/people/notification-settings.model';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { ClientMessagingService } from './client-messaging.service';
import type { MessagingTab } from './messaging-tab';
import {
  type OwnReminder,
  type OwnReminders,
  REMINDERS,
  type ReminderKey,
  readReminders,
  toHours,
} from './reminders';

/**
 * The choice for never is separate from the intervals in the settings model, so it is put in front
 * of them here.
 */
const HOURS = [Settings.TIME_BEFORE_EVENT_HOUR_NEVER, ...Settings.TIME_BEFORE_EVENT_HOUR];

/** Sets how long before a booking or payment the client is reminded. */
@Component({
  selector: 'app-client-reminders',
  imports: [FORM, RetryComponent, SkeletonComponent],
  template: `
    <app-retry [lists]="[record]" />
    @if (record.isLoaded()) {
      @for (reminder of kinds; track reminder.key) {
        <section role="radiogroup" [attr.aria-label]="reminder.title">
          <h2 class="heading">{{ reminder.title }}</h2>
          <label>
            <span>{{ reminder.defaultLabel }} <b [innerHTML]="texts()[reminder.text] | safe"></b></span>
            <input
              type="radio"
              [name]="reminder.key"
              [checked]="!own()[reminder.key].isOwn"
              (change)="change(reminder.key, { isOwn: false })"
            />
          </label>
          <label>
            <span>{{ reminder.ownLabel }}</span>
            <input
              type="radio"
              [name]="reminder.key"
              [checked]="own()[reminder.key].isOwn"
              (change)="change(reminder.key, { isOwn: true })"
            />
          </label>
          @if (own()[reminder.key].isOwn) {
            <app-field [label]="reminder.before" [isShort]="true" [isSelect]="true">
              <select
                [ngModel]="own()[reminder.key].hours"
                (ngModelChange)="change(reminder.key, { hours: $event })"
              >
                @for (choice of hours; track choice.value) {
                  <option [value]="choice.value">{{ choice.viewValue }}</option>
                }
              </select>
            </app-field>
          }
        </section>
      }
    } @else if (!record.hasFailed()) {
      <app-skeleton kind="lines" />
    }
  `,
  styleUrl: './client-reminders.component.css',
})
export class ClientRemindersComponent implements MessagingTab, OnInit {
  readonly #requests = inject(ClientMessagingService);

  readonly client = input.required<ClientModel>();
  readonly button = 'Save';

  protected readonly kinds = REMINDERS;
  protected readonly hours = HOURS;
  /** Describes the default reminders of the business. */
  protected readonly texts = signal<Readonly<Record<string, string>>>({});
  readonly edited = new EditedForm('reminders', {
    // With nothing stored, each reminder reads as { isOwn: false, hours: '' }, the default of the
    // business.
    opened: () => readReminders({}),
    // Read inside a function because the record is declared below and needs this form first. The
    // return type is written out as the two refer to each other.
    isReady: (): boolean => this.record.isLoaded(),
    save: () => this.save(),
  });
  protected readonly own = this.edited.form;
  protected readonly record = new EditedRecord<OwnReminders>({
    name: () => 'reminders',
    edited: this.edited,
    read: async () => {
      const { id } = this.client();
      // The methods can be taken off the service because they are arrow functions and keep their
      // own this.
      const { getNotification, getNotificationSettingsText } = this.#requests;
      // The replies keep the order of the requests, so the client's own hours must stay first. If
      // one request fails, the read fails and the texts stay as they were.
      const [own, texts] = await Promise.all(
        [getNotification(id), getNotificationSettingsText(id)].map((reply) => lastValueFrom(reply)),
      );
      // Kept outside the form, as the texts are only shown and aren't sent back.
      this.texts.set(payloadOf(texts));
      return readReminders(nonEmptyRecord(own));
    },
  });
  readonly refresh = this.record.load;
  /**
   * There is no read-only case here, so having loaded is enough.
   */
  readonly canSave = this.record.isLoaded;

  ngOnInit(): void {
    void this.refresh();
  }

  /**
   * Copies the form and the changed entry, as a signal takes the same object for no change. The
   * other field of the entry is kept: with hours "24", a switch to the default and back to an own
   * interval shows "24" again.
   */
  protected change(key: ReminderKey, changes: Partial<OwnReminder>): void {
    this.own.update((own) => ({ ...own, [key]: { ...own[key], ...changes } }));
  }

  readonly save = async (): Promise<boolean> => {
    const { id } = this.client();
    const saved = await this.record.save({
      // An entry such as { isOwn: false, hours: '24' } is sent as 0, so hours left over from an
      // earlier choice aren't stored.
      send: (reminders) => this.#requests.saveNotification(id, toHours(reminders)),
      names: { isOwn: 'Reminder setting', hours: 'Reminder interval' },
      ok: 'Client reminder settings have been saved successfully',
      refused: 'An error occurred. Please try again later',
    });
    // Null stands for a save that didn't succeed. The page goes back only after true.
    return saved !== null;
  };
}
