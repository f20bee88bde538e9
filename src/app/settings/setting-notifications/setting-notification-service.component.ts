/*
 * Lists the text message notices about services, each bound to the shared settings passed in, so
 * edits need no output. No trainers are handed to the notices, unlike on the email tab.
 */
import { Component, input } from '@angular/core';
import type { NotificationSettingsModel } from '@core/people/notification-settings.model';
import type { Fields } from '@core/records/fields';
import { NoticeComponent } from './notice.component';
import { SMS_SERVICE_NOTICES } from './notices';

/** The text messages about packages and memberships that are running out. */
@Component({
  selector: 'app-setting-notification-service',
  imports: [NoticeComponent],
  template: `
    <section>
      <h2 class="heading staying">Service Notifications</h2>
      @for (notice of notices; track notice.name) {
        <app-notice [notice]="notice" [data]="data()" />
      }
    </section>
  `,
})
export class SettingNotificationService {
  readonly data = input.required<Fields<NotificationSettingsModel>>();
  /**
   * Repeated as a field because the template can read only members of the component.
   */
  protected readonly notices = SMS_SERVICE_NOTICES;
}
