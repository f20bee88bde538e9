/*
 * Reads and writes settings through the inherited `hapiGet` and `hapiSet`, choosing the request
 * code and, for several of them, a `mode` that tells requests with the same code apart. Two of the
 * saves also copy the new values into shared state, but only when the reply reports success, so
 * other pages don't show a setting that was refused. That copying happens in `tap`, so it needs a
 * caller that subscribes to the returned Observable.
 */
import { Injectable } from '@angular/core';
import { type Observable, lastValueFrom, tap } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { outcome } from '@core/data/outcome';
import { payloadOf } from '@core/data/read-reply';
import type { Reply } from '@core/data/reply';
import { toBit } from '@core/records/numbers';
import { profileState } from '@core/session/profile.state';
import { calendarState } from '@core/state/calendar.state';
import { notificationRequest } from './notification-request';
import type { NotificationSettingsModel } from './notification-settings.model';
import { SettingsModel } from './settings.model';

/** Loads and saves the business's settings, and those for notifications. */
@Injectable({ providedIn: 'root' })
export class SettingService extends BaseDataService {
  /**
   * Rejects if the request's Observable fails or completes without a reply, because
   * `lastValueFrom` has no default here.
   */
  async getSetting(fields: readonly string[]): Promise<SettingsModel> {
    const code = this.storage.isClientApp() ? SettingsModel.CLIENT_CODE : SettingsModel.CODE;
    return new SettingsModel(payloadOf(await lastValueFrom(this.hapiGet(code, { mode: 'pt', fields }))));
  }

  getNotificationSettings(): Observable<Reply> {
    return this.hapiGet(SettingsModel.CODE, { mode: 'notifications' });
  }

  getBusinessContact(brand_name: string): Observable<Reply> {
    return this.hapiGet(SettingsModel.CONTACT_INFO_REQUEST, { brand_name });
  }

  getClientQuestions(trainer_id: string | undefined, client_id: string | undefined): Observable<Reply> {
    return this.hapiGet(SettingsModel.GET_CLIENT_QUESTIONS_REQUEST, { trainer_id, client_id });
  }

  getPushNotification(): Observable<Reply> {
    return this.hapiGet(this.#pushCode);
  }

  setPushNotification(settings: object): Observable<Reply> {
    return this.hapiSet(this.#pushCode, settings);
  }

  setWatchExerciseVideo(hide_watch_exercise_video: boolean): Observable<Reply> {
    return this.#set('watch-exercise-video', { hide_watch_exercise_video });
  }

  /** Also updates the first day of the week in the open calendar. */
  setCalendarSettings(hidePrices: boolean, weekOnSunday: boolean): Observable<Reply> {
    // The request gets converted flags, while the calendar state below gets the original boolean.
    const fields = {
      calendar_hide_prices: toBit(hidePrices),
      start_calendar_week_on_sunday: toBit(weekOnSunday),
    };
    return this.#set('calendar_settings', fields).pipe(
      tap((reply) => {
        // After a refused save, the open calendar keeps its current first day.
        if (outcome(reply).done) this.state.of(calendarState).startWeekOnSunday.set(weekOnSunday);
      }),
    );
  }

  saveSmsSenderId(sms_sender_id: string): Observable<Reply> {
    return this.hapiSet(SettingsModel.SAVE_SMS_SENDER_ID, { sms_sender_id });
  }

  /** Text messages to clients about packages and memberships that are running out. */
  saveServiceNotificationSettings(fields: object): Observable<Reply> {
    return this.#set('sms_notifications', fields);
  }

  /** After saving, keeps the settings in the profile state, so that the next visit shows them at once. */
  saveNotificationSettings(settings: NotificationSettingsModel): Observable<Reply> {
    return this.hapiSet(SettingsModel.CODE, notificationRequest(settings)).pipe(
      tap((reply) => {
        // The copy is shallow: later assignments to the caller's own fields don't reach the state,
        // but nested objects are still shared.
        if (outcome(reply).done) this.state.of(profileState).notifications.setting.set({ ...settings });
      }),
    );
  }

  /**
   * Worked out at each use, so reading and saving push settings choose their code by the same
   * rule.
   */
  get #pushCode(): string {
    return this.storage.isClientApp()
      ? SettingsModel.CLIENT_PUSH_SETTINGS_REQUEST
      : SettingsModel.PUSH_SETTINGS_REQUEST;
  }

  /**
   * `setWatchExerciseVideo(true)` sends `{ mode: 'watch-exercise-video',
   * hide_watch_exercise_video: true }`. The fields are spread last, so a `mode` among them would
   * replace the argument.
   */
  #set(mode: string, fields: object): Observable<Reply> {
    return this.hapiSet(SettingsModel.CODE, { mode, ...fields });
  }
}
