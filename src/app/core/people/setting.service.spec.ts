/*
 * Follows the notification settings from saved data through the model to the request, and then
 * checks what stays in the state after a save. The cases for the request pass in only the fields
 * they are about, so the model's defaults take part in each result. The last case uses Angular's
 * HTTP testing controller to answer the save, first with an error and then with success.
 */
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ToastService } from '@core/feedback/toast.service';
import { profileState } from '@core/session/profile.state';
import { StateService } from '@core/state/state.service';
import { notificationRequest } from './notification-request';
import { NotificationSettingsModel } from './notification-settings.model';
import { SettingService } from './setting.service';

/**
 * Goes through the model as well, so that its defaults and time conversion are tested together
 * with the request.
 */
const request = (data: object) => notificationRequest(new NotificationSettingsModel(data));

describe('notification settings', () => {
  it('have defaults, which saved settings replace', () => {
    const settings = new NotificationSettingsModel({ email_reminder_prior_hours_d: '3' });
    expect(settings.email_reminder_prior_hours_d).toBe('3');
    expect(settings.sms_reminder_prior_hours_d).toBe('1');
    expect(settings.sms_reminder_prior_hours_h).toBe('0');
    expect(settings.sms_time_restrict_from).toBe('08:00');
    // Midnight and noon are the hours that a 12-hour format easily gets wrong: 0 must be "12:00
    // am" and 12 must be "12:00 pm".
    expect(NotificationSettingsModel.TIME_HOURS.map(({ viewValue }) => viewValue)).toEqual(
      expect.arrayContaining(['12:00 am', '11:00 am', '12:00 pm', '01:00 pm', '11:00 pm']),
    );
  });

  it('send only the options that apply to the selected modes', () => {
    // Reduces the request to the names of choices that can depend on a mode. The `$` keeps out
    // `email_packages_out_expiry_date_checkbox`, which only contains such an ending.
    const choices = (data: object) =>
      Object.keys(request(data)).filter((name) => /_(hours|hours_d|hours_h|expiry_date)$/.test(name));
    // One of the fixed fields, so it is sent in every case. It comes first in the expected names
    // because the request adds the fixed fields before the choices.
    const always = 'email_packages_out_to_client_expiry_date';
    const cases: [object, string[]][] = [
      [{ email_allow_radio: 'never', sms_allow_radio: 'never' }, []],
      [{ email_allow_radio: 'reminder_before_event_hours' }, ['email_reminder_before_event_hours']],
      [
        { sms_allow_radio: 'reminder_prior_hours' },
        ['sms_reminder_prior_hours_d', 'sms_reminder_prior_hours_h'],
      ],
      [
        { email_upcoming_payment_allow_radio: 'reminder_prior_hours' },
        ['email_upcoming_payment_reminder_prior_hours_d', 'email_upcoming_payment_reminder_prior_hours_h'],
      ],
      [{ email_packages_out: true }, []],
      [
        { email_packages_out: true, email_packages_out_expiry_date_checkbox: true },
        ['email_packages_out_expiry_date'],
      ],
      [{ email_packages_out_expiry_date_checkbox: true }, []],
    ];
    // The data is also the message, so that a failure shows which case it belongs to.
    for (const [data, expected] of cases)
      expect(choices(data), JSON.stringify(data)).toEqual([always, ...expected]);
  });

  it('send the recipients of notifications that are on', () => {
    const ids = ['4', '7'];
    const sent = request({
      email_when_buying_from_store: false,
      email_when_buying_from_store_trainer_ids: ids,
      email_memberships_out: true,
      email_memberships_out_trainer_ids: ids,
      email_pts_notification_client_inactive_trainer_ids: ids,
      email_packages_out_trainer_ids: ids,
      email_trainer_when_records_workout: true,
    });
    // The first list is emptied as its switch is off. The one for inactive clients is kept
    // although its switch isn't set.
    expect(sent).toMatchObject({
      email_when_buying_from_store_trainer_ids: [],
      email_memberships_out_trainer_ids: ids,
      email_pts_notification_client_inactive_trainer_ids: ids,
      email_trainer_when_records_workout: true,
    });
    // This list isn't emptied but left out, as it is only added while `email_packages_out` is on.
    expect(sent).not.toHaveProperty('email_packages_out_trainer_ids');
    expect(request({ email_packages_out: true, email_packages_out_trainer_ids: ids })).toMatchObject({
      email_packages_out_trainer_ids: ids,
    });
  });

  it('send the hours for text messages in 12-hour format', () => {
    const hours = (data: object) => {
      const { sms_time_restrict_from, sms_time_restrict_to } = request(data);
      return [sms_time_restrict_from, sms_time_restrict_to];
    };
    // Needs the mode `time`, so that the given hours are used.
    const own = (from: string, to: string) =>
      hours({ restrict_radio: 'time', sms_time_restrict_from: from, sms_time_restrict_to: to });
    expect(own('19:30', '07:05')).toEqual(['07:30 pm', '07:05 am']);
    // The first hour after midnight and noon itself are both written with 12.
    expect(own('00:15', '12:00')).toEqual(['12:15 am', '12:00 pm']);
    // Saved times have seconds, which the model removes before the request formats them.
    expect(own('09:30:00', '18:00:00')).toEqual(['09:30 am', '06:00 pm']);
    expect(own('', '')).toEqual(['08:00 am', '09:00 pm']);
    // The mode decides here: the saved "10:00" is ignored.
    expect(hours({ restrict_radio: 'default', sms_time_restrict_from: '10:00' })).toEqual([
      '08:00 am',
      '09:00 pm',
    ]);
  });

  it('are kept for the next visit only after they were saved', () => {
    // The toast service is an empty object, so calling a method on it would throw.
    TestBed.configureTestingModule({
      providers: [provideRouter([]), provideHttpClientTesting(), { provide: ToastService, useValue: {} }],
    });
    const service = TestBed.inject(SettingService);
    const http = TestBed.inject(HttpTestingController);
    // This is the signal and not its value, so it can be read again after each save.
    const kept = TestBed.inject(StateService).of(profileState).notifications.setting;
    // Subscribes first, as the controller can only find a request that was sent. `flush` then
    // answers it immediately, and the state can be checked as soon as this returns.
    const save = (payload: object) => {
      service
        .saveNotificationSettings(new NotificationSettingsModel({ sms_sender_id: 'Studio' }))
        .subscribe();
      http
        .expectOne(({ url }) => url.endsWith('/data/set/settings/'))
        .flush({
          message: 'settings',
          result: { settings: payload },
        });
    };
    // The HTTP response itself succeeds and only its content has an error, so the status alone
    // mustn't decide whether the settings are kept.
    save({ error: 'No' });
    expect(kept()).toEqual({});
    save({ success: true });
    // The end time wasn't passed in, which shows that the whole model is kept, with its defaults.
    expect(kept()).toMatchObject({ sms_sender_id: 'Studio', sms_time_restrict_to: '21:00' });
  });
});
