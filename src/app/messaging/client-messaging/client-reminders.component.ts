import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { Choices } from '@core/data/choices';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import type { ClientModel } from '@core/people/client.model';
import { NotificationSettingsModel as Settings } from '@core/people/notification-settings.model';
import { FORM } from '@core/ui/form';
import { RetryComponent } from '@core/ui/retry/retry.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { ClientMessagingService } from './client-messaging.service';
import type { MessagingTab } from './messaging-tab';
import { type OwnReminder, REMINDERS, type ReminderKey, readReminders, toHours } from './reminders';
import { TabRecord } from './tab-record';

const HOURS = [Settings.TIME_BEFORE_EVENT_HOUR_NEVER, ...Settings.TIME_BEFORE_EVENT_HOUR];

/** How long before a booking or a payment the client is reminded. */
@Component({
  selector: 'app-client-reminders',
  imports: [FORM, RetryComponent, SkeletonComponent],
  template: `
    <app-retry [lists]="[record]" />
    @if (record.value(); as own) {
      @for (reminder of kinds; track reminder.key) {
        <section role="radiogroup" [attr.aria-label]="reminder.title">
          <h2 class="heading">{{ reminder.title }}</h2>
          <label>
            <span>{{ reminder.usual }} <b [innerHTML]="texts()[reminder.text] | safe"></b></span>
            <input
              type="radio"
              [name]="reminder.key"
              [checked]="!own[reminder.key].isOwn"
              (change)="change(reminder.key, { isOwn: false })"
            />
          </label>
          <label>
            <span>{{ reminder.other }}</span>
            <input
              type="radio"
              [name]="reminder.key"
              [checked]="own[reminder.key].isOwn"
              (change)="change(reminder.key, { isOwn: true })"
            />
          </label>
          @if (own[reminder.key].isOwn) {
            <app-field [label]="reminder.before" [isShort]="true" [isSelect]="true">
              <select
                [ngModel]="own[reminder.key].hours"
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
    } @else if (!stored.hasFailed()) {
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
  /** The client's own hours, then the texts about everybody's. */
  protected readonly stored = new Choices('reminders', () => {
    const { id } = this.client();
    const { getNotification, getNotificationSettingsText } = this.#requests;
    return Promise.all(
      [getNotification(id), getNotificationSettingsText(id)].map(async (reply) =>
        payloadOf<ServerRecord>(await lastValueFrom(reply)),
      ),
    );
  });
  protected readonly record = new TabRecord(this.stored, readReminders);
  readonly isChanged = this.record.isChanged;
  readonly refresh = this.record.load;
  readonly canSave = computed(() => this.record.value() !== null);
  protected readonly texts = computed(
    () => (this.stored.rows()[1] ?? {}) as Readonly<Record<string, string>>,
  );

  ngOnInit(): void {
    void this.refresh();
  }

  protected change(key: ReminderKey, changes: Partial<OwnReminder>): void {
    this.record.value.update((own) => own && { ...own, [key]: { ...own[key], ...changes } });
  }

  readonly save = (): Promise<boolean> => {
    const { id } = this.client();
    return this.record.save({
      current: this.#requests.getNotification(id),
      send: (reminders) => this.#requests.saveNotification(id, toHours(reminders)),
      names: { isOwn: 'Whose reminder counts', hours: 'Hours before' },
      ok: 'Client reminder settings have been saved successfully',
      refused: 'An error occurred. Please try again later',
    });
  };
}
