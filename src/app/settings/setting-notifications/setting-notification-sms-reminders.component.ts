/*
 * Arranges the SMS reminders for bookings and payments around a notice for the waiting list. All
 * three controls work on the same settings, which the parent owns and saves.
 */
import { Component, input } from '@angular/core';
import type { NotificationSettingsModel } from '@core/people/notification-settings.model';
import type { Fields } from '@core/records/fields';
import { NoticeComponent } from './notice.component';
import type { Notice } from './notices';
import { ReminderComponent } from './reminder.component';

/** When clients get reminders by text message. */
@Component({
  selector: 'app-setting-notification-sms-reminders',
  imports: [NoticeComponent, ReminderComponent],
  template: `
    <section>
      <h2 class="heading staying">Upcoming Reminders</h2>
      <app-reminder channel="sms" about="booking" [data]="data()" />
      <app-notice [notice]="waitingList" [data]="data()" />
      <app-reminder channel="sms" about="payment" [data]="data()" />
    </section>
  `,
})
export class SettingNotificationSmsReminders {
  readonly data = input.required<Fields<NotificationSettingsModel>>();
  /**
   * The name has to match the field of the settings that this notice switches. It is defined here
   * because it stands between two reminders instead of in a list of notices.
   */
  protected readonly waitingList: Notice = {
    name: 'sms_notify_waiting_list_come_off',
    label: 'SMS Text clients when they <b>come off a class waiting list</b> and become booked in',
  };
}
