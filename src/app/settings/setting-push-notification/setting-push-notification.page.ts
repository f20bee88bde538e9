/*
 * Lets the user switch booking reminders on and choose how many minutes ahead they come. The
 * template edits the record through `push`, and the time is only on screen while reminders are on.
 * `read` turns the service's reply into a form value, while `write` checks the time, compares the
 * record with the stored one and sends it only if they differ.
 */
import { Component, inject } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { addIcons } from 'ionicons';
import { informationCircleOutline } from 'ionicons/icons';
import { lastValueFrom } from 'rxjs';
import { payloadOf } from '@core/data/read-reply';
import { RecordPage } from '@core/page/record-page';
import { SettingService } from '@core/people/setting.service';
import { fields } from '@core/records/fields';
import { isEqual } from '@core/records/objects';
import { FORM } from '@core/ui/form';
import { RecordFrameComponent } from '@core/ui/record-frame/record-frame.component';
import { type PushSettings, readPushSettings, toPushRequest } from './push-settings';

addIcons({ informationCircleOutline });

const SAVED = 'Push notifications settings have been saved successfully';

/** Whether and when the phone reminds the user of bookings. */
@Component({
  selector: 'app-setting-push-notification',
  imports: [FORM, IonIcon, RecordFrameComponent],
  template: `
    <app-record-frame title="Push notifications" [page]="this">
      <app-switch-field label="Enable push notification reminders" [(isOn)]="push.allow_push_notify" />
      @if (push.allow_push_notify()) {
        <app-field class="hanging" label="Remind me this far in advance" [isShort]="true">
          <input
            type="number"
            inputmode="numeric"
            min="1"
            placeholder="0"
            [(ngModel)]="push.time_before_event"
          />
          <span class="unit">mins</span>
        </app-field>
        <p class="row-note">
          <ion-icon name="information-circle-outline" />
          <span>
            Reminders will be sent to your device <b>{{ push.time_before_event() }}</b> minutes before your
            booking is due to begin
          </span>
        </p>
      }
    </app-record-frame>
  `,
  styles: `
    .unit {
      color: var(--text-2);
      font-size: 17px;
    }

    input[type='number'] {
      min-width: 3ch;
      max-width: 8ch;
      field-sizing: content;
    }

    .row-note {
      display: flex;
      gap: 12px;
      padding: 14px var(--side);
      margin: 0;
      color: var(--text-2);
      font-size: 15px;
      line-height: 20px;
    }

    .row-note ion-icon {
      flex: none;
      font-size: 18px;
    }

    b {
      color: var(--text);
    }
  `,
})
export default class SettingPushNotificationPage extends RecordPage<PushSettings> {
  readonly #settings = inject(SettingService);

  readonly name = 'push notification settings';
  /**
   * Reading an empty object gives reminders off and 10 minutes, the same defaults as for a user
   * with nothing stored.
   */
  protected readonly emptyRecord = readPushSettings({});
  protected readonly push = fields(this.record);

  protected async read(): Promise<PushSettings> {
    return readPushSettings(payloadOf(await lastValueFrom(this.#settings.getPushNotification())));
  }

  protected async write(push: PushSettings): Promise<unknown> {
    // An emptied number input gives null, which counts as 0 here. The test is negated rather than
    // written as < 1 so that NaN is refused too. 0 and 0.5 are refused, 1 passes.
    if (!((push.time_before_event ?? 0) >= 1)) {
      this.toast.danger('Time must be greater than 0');
      return null;
    }
    // Some services reject unchanged settings.
    if (!isEqual(push, this.stored()))
      return this.store({ send: () => this.#settings.setPushNotification(toPushRequest(push)), ok: SAVED });
    // Nothing is sent for unchanged settings, but the user reads the same message as after a real
    // save. Returning the record sets this case apart from the refused time above, which returns
    // null.
    this.toast.info(SAVED);
    return push;
  }
}
