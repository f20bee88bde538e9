/*
 * Loads, edits and saves the automatic messages on two tabs that share one record. The stored
 * settings and the trainers are fetched together and converted to the form model, whose fields are
 * then handed to the components of both tabs. Saving checks the SMS fields first and then sends up
 * to three requests, depending on what changed and which tab is open. The sender ID can also be
 * saved on its own, which updates the stored state without touching other edits.
 */
import { Component, computed, inject, signal, viewChild } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { MessageConstants } from '@core/constants/message.constants';
import { payloadOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { RecordPage } from '@core/page/record-page';
import { NotificationSettingsModel } from '@core/people/notification-settings.model';
import { SettingService } from '@core/people/setting.service';
import type { TrainerModel } from '@core/people/trainer.model';
import { TrainerService } from '@core/people/trainer.service';
import { fields } from '@core/records/fields';
import { RecordFrameComponent } from '@core/ui/record-frame/record-frame.component';
import { SegmentComponent } from '@core/ui/segment/segment.component';
import { SkeletonComponent } from '@core/ui/skeleton/skeleton.component';
import { allOf } from '../all-of';
import { NotificationSmsRemindersOther } from './notification-sms-reminders-other.component';
import { areHoursInvalid, hasOtherSmsNotices, readNotifications, smsNotices } from './read-notifications';
import { SENDER_ID_TOO_LONG, isSenderIdValid } from './sender-id';
import { SettingNotificationEmailReminders } from './setting-notification-email-reminders.component';
import { SettingNotificationService } from './setting-notification-service.component';
import { SettingNotificationSmsReminders } from './setting-notification-sms-reminders.component';

/**
 * The template repeats the values of both constants as text, since it cannot see them. Change them
 * together, or neither tab would be shown.
 */
const EMAIL_REMINDERS = 'EMAIL_REMINDERS';
const SMS_TEXT_REMINDERS = 'SMS_TEXT_REMINDERS';

/** The automatic messages to clients and trainers. */
@Component({
  selector: 'app-setting-notifications',
  imports: [
    NotificationSmsRemindersOther,
    RecordFrameComponent,
    SegmentComponent,
    SettingNotificationEmailReminders,
    SettingNotificationService,
    SettingNotificationSmsReminders,
    SkeletonComponent,
  ],
  template: `
    <app-record-frame title="Notifications" [page]="this">
      <app-segment slot="below" [options]="tabs" [(chosen)]="activeTab" (pick)="frame().scrollToTop()" />
      <!-- Wait for the settings, as the options of active notifications would make the page jump. -->
      @if (isLoaded()) {
        <div [hidden]="activeTab() !== 'EMAIL_REMINDERS'">
          <app-setting-notification-email-reminders [data]="data" [trainers]="trainers()" />
        </div>
        <div [hidden]="activeTab() !== 'SMS_TEXT_REMINDERS'">
          <app-setting-notification-sms-reminders [data]="data" />
          <app-setting-notification-service [data]="data" />
          <app-notification-sms-reminders-other
            [data]="data"
            [areHoursInvalid]="areHoursInvalid()"
            (senderIdChange)="onSenderIdChange($event)"
          />
        </div>
      } @else if (!hasFailed()) {
        <app-skeleton kind="lines" />
      }
    </app-record-frame>
  `,
})
export default class SettingNotificationPage extends RecordPage<NotificationSettingsModel> {
  readonly #settings = inject(SettingService);
  readonly #trainers = inject(TrainerService);

  readonly name = 'notification settings';
  protected readonly emptyRecord = new NotificationSettingsModel();
  /**
   * One set of fields serves both tabs, so an edit on one is still there when the other is opened
   * and saved.
   */
  protected readonly data = fields(this.record);
  protected readonly trainers = signal<readonly TrainerModel[]>([]);
  /**
   * Inside the function, the bare name means the imported check and not this member.
   */
  protected readonly areHoursInvalid = computed(() => areHoursInvalid(this.record()));

  /**
   * Reading a required view child before the view exists throws, so it is used only in response to
   * a tap on a tab.
   */
  protected readonly frame = viewChild.required(RecordFrameComponent);
  /**
   * Tabs are hidden rather than removed, so both keep their state when the user switches.
   */
  protected readonly activeTab = signal<string | null>(EMAIL_REMINDERS);
  protected readonly tabs = [
    { key: EMAIL_REMINDERS, title: 'Email reminders' },
    { key: SMS_TEXT_REMINDERS, title: 'SMS text reminders' },
  ];

  /** Finds the owner in the list of trainers, as the user may be another trainer. */
  protected async read(): Promise<NotificationSettingsModel> {
    // Both replies are needed, because the owner's ID is the fallback for notices stored without
    // recipients. If either request fails, nothing is converted.
    const [reply, trainers] = await Promise.all([
      lastValueFrom(this.#settings.getNotificationSettings()),
      this.#trainers.getAll(),
    ]);
    // The reply is empty if the business has never saved these settings, so the defaults apply.
    const stored = payloadOf<ServerRecord>(reply);
    this.trainers.set(trainers);
    return readNotifications(stored, this.#trainers.getOwnerTrainerId(trainers) ?? '');
  }

  protected async write(settings: NotificationSettingsModel): Promise<unknown> {
    if (!this.#isValid(settings)) {
      // The fields being checked are on the SMS tab, so it is opened to show the user what the
      // message refers to. This matters when saving from the email tab.
      this.activeTab.set(SMS_TEXT_REMINDERS);
      return null;
    }
    // Taken before anything is sent, so the decisions below compare with the state before this
    // save.
    const before = this.stored();
    const isSmsShown = this.activeTab() === SMS_TEXT_REMINDERS;
    // Trimmed, so a space typed after an unchanged ID does not trigger a request.
    const idOf = ({ sms_sender_id }: NotificationSettingsModel) => sms_sender_id?.trim() ?? '';
    // The general settings are sent each time. The service texts are added if the SMS tab is open
    // or one of them changed, and the sender ID only if it differs. Changing just an email switch
    // on the email tab therefore sends one request. A business without a stored ID has the default
    // in both states, which also counts as unchanged.
    return this.storeChanges(settings, {
      // Includes changes on the other tab, as the message says that everything was saved.
      send: (latest) =>
        allOf([
          this.#settings.saveNotificationSettings(latest),
          ...(isSmsShown || hasOtherSmsNotices(settings, before)
            ? [this.#settings.saveServiceNotificationSettings(smsNotices(latest))]
            : []),
          ...(idOf(settings) === before.sms_sender_id ? [] : [this.#settings.saveSmsSenderId(idOf(latest))]),
        ]),
      ok: 'Changes saved successfully',
      ignoresServiceText: true,
    });
  }

  /** Checks the fields of the SMS tab. Those of the other tab are always valid. */
  #isValid(settings: NotificationSettingsModel): boolean {
    const { restrict_radio, sms_time_restrict_from: from, sms_time_restrict_to: to } = settings;
    const isOwn = restrict_radio === NotificationSettingsModel.RESTRICT_RADIO_TIME;
    // Missing hours are checked first because the comparison of text cannot detect them reliably:
    // '09:00' > '' would report a wrong order, and '' > '08:00' would pass as valid. The chain
    // also ensures that only one message appears at a time.
    if (isOwn && !(from && to)) this.toast.danger(MessageConstants.ALL_FIELDS_REQUIRED_MESSAGE);
    else if (areHoursInvalid(settings))
      this.toast.danger('The second value must be greater than the first value');
    else return this.#isValidSenderId(settings);
    return false;
  }

  /**
   * Shows the message itself, so callers only have to stop on false.
   */
  #isValidSenderId({ sms_sender_id }: NotificationSettingsModel): boolean {
    if (isSenderIdValid(sms_sender_id)) return true;
    this.toast.danger(SENDER_ID_TOO_LONG);
    return false;
  }

  /**
   * Saves the ID at once, independently of the page's own save.
   */
  protected async onSenderIdChange(sms_sender_id: string): Promise<void> {
    if (!this.#isValidSenderId(this.record())) return;
    const saved = await this.store({
      send: () => this.#settings.saveSmsSenderId(sms_sender_id),
      ok: 'Successfully saved Sender ID.',
      ignoresServiceText: true,
    });
    // Only the ID is changed in the stored state, so other unsaved edits still count as changes.
    // Without this step, the next save would see a difference and send the ID again. A new model
    // is created because a signal does not notify when it is given the same object.
    if (saved) this.stored.update((before) => new NotificationSettingsModel({ ...before, sms_sender_id }));
  }
}
