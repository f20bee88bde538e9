/*
 * Follows notification settings from a stored record through readNotifications to the form model,
 * and in one test on to the request for saving. Stored values appear as numbers, text and JSON
 * lists, because the conversion has to cope with each of these shapes. toMatchObject compares only
 * the fields a case lists, so a case says nothing about the rest. The checks for sender IDs and
 * hours work on plain values and a model built by hand.
 */
import { notificationRequest } from '@core/people/notification-request';
import { NotificationSettingsModel } from '@core/people/notification-settings.model';
import { areHoursInvalid, hasOtherSmsNotices, readNotifications } from './read-notifications';
import { isSenderIdValid } from './sender-id';

/**
 * The owner is fixed as '1', so a '1' in an expected list of trainers is the fallback and was not
 * read from the record.
 */
const read = (stored: object) => readNotifications(stored as Readonly<Record<string, unknown>>, '1');

describe('notification settings', () => {
  it('are converted for the form', () => {
    // 33 hours split into 1 day and 9 hours, and '168' into 7 days and 0 hours. With 24 and 33
    // both stored, the time before the event wins. 'all of them' is no JSON, so the owner is
    // notified. The shortening of '20:00:00' to '20:00' happens in the model, as readNotifications
    // passes the text on unchanged.
    const cases: [stored: object, form: object][] = [
      [
        { email_reminder_before_event_hours: 24, email_reminder_prior_hours: 33 },
        { email_allow_radio: 'reminder_before_event_hours', email_reminder_before_event_hours: '24' },
      ],
      [
        { sms_reminder_prior_hours: 33 },
        {
          sms_allow_radio: 'reminder_prior_hours',
          sms_reminder_prior_hours_d: '1',
          sms_reminder_prior_hours_h: '9',
        },
      ],
      [
        { email_upcoming_payment_reminder_prior_hours: '168' },
        {
          email_upcoming_payment_allow_radio: 'reminder_prior_hours',
          email_upcoming_payment_reminder_prior_hours_d: '7',
          email_upcoming_payment_reminder_prior_hours_h: '0',
        },
      ],
      [
        { email_upcoming_payment_reminder_prior_hours: 0 },
        { email_allow_radio: 'never', email_upcoming_payment_allow_radio: 'never' },
      ],
      [{ email_packages_out: 1 }, { email_packages_out: true, email_packages_out_trainer_ids: ['1'] }],
      [
        { email_packages_out: '["4",-1]', email_packages_out_expiry_date: 3 },
        {
          email_packages_out: true,
          email_packages_out_trainer_ids: ['4', '-1'],
          email_packages_out_expiry_date_checkbox: true,
          email_packages_out_expiry_date: '3',
        },
      ],
      [
        { email_packages_out: 'all of them' },
        { email_packages_out: true, email_packages_out_trainer_ids: ['1'] },
      ],
      [
        { email_packages_out: '' },
        {
          email_packages_out: false,
          email_packages_out_trainer_ids: ['1'],
          email_packages_out_expiry_date: '1',
        },
      ],
      [
        { sms_time_restrict_from: '08:00:00', sms_time_restrict_to: '21:00:00' },
        { restrict_radio: 'default', sms_time_restrict_from: '08:00', sms_time_restrict_to: '21:00' },
      ],
      [
        { sms_time_restrict_from: '08:00:00', sms_time_restrict_to: '20:00:00' },
        { restrict_radio: 'time', sms_time_restrict_from: '08:00', sms_time_restrict_to: '20:00' },
      ],
      [{ sms_time_restrict_from: 'soon' }, { restrict_radio: 'default', sms_time_restrict_from: '08:00' }],
      [{}, { sms_sender_id: 'Reminder', email_trainer_when_records_workout: false }],
    ];
    // The stored record doubles as the message, since a failure inside the loop would not show
    // which pair caused it.
    for (const [stored, form] of cases) expect(read(stored), JSON.stringify(stored)).toMatchObject(form);
  });

  it('keep their recipients when something else changes', () => {
    // Three stored shapes of "on": a list of recipients, the number 1 and the text '1'.
    const settings = read({
      email_when_buying_from_store: '["4","7"]',
      email_client_stripe_failed_charge: 1,
      email_clients_use_owner_name_as_sender: '1',
    });
    // Both the switch and its list must reach the request, or saving an unrelated change would
    // lose trainers 4 and 7. A notice that was not stored is sent as false.
    expect(notificationRequest(settings)).toMatchObject({
      email_when_buying_from_store: true,
      email_when_buying_from_store_trainer_ids: ['4', '7'],
      email_client_stripe_failed_charge: true,
      email_clients_use_owner_name_as_sender: true,
      email_packages_out: false,
    });
  });

  it('require a valid sender and valid hours', () => {
    // 'Northlane G' has exactly 11 characters and passes. A trailing space counts towards the
    // length, but does not turn digits into letters: '12345678901 ' has 12 characters and still
    // gets the limit of 15, while 'Northlane G ' fails at 12.
    const senders: [string, boolean][] = [
      ['', true],
      ['Northlane G', true],
      ['Northlane Gym', false],
      ['123456789012345', true],
      ['1234567890123456', false],
      ['12345678901 ', true],
      ['Northlane G ', false],
    ];
    for (const [sender, isValid] of senders) expect(isSenderIdValid(sender), sender).toBe(isValid);
    const own = (sms_time_restrict_from: string, sms_time_restrict_to: string, restrict_radio = 'time') =>
      new NotificationSettingsModel({ restrict_radio, sms_time_restrict_from, sms_time_restrict_to });
    // Equal hours are accepted, and reversed ones matter only while the business uses its own
    // hours.
    expect(
      [own('09:00', '08:00'), own('08:00', '08:00'), own('09:00', '08:00', 'default')].map(areHoursInvalid),
    ).toEqual([true, false, false]);
  });

  it('detect changes to text messages about services', () => {
    const before = read({ sms_packages_out_to_client: 1, sms_packages_out_to_client_value: 2 });
    // Copies the earlier settings with some fields replaced, so only these fields can make a
    // difference.
    const change = (fields: object) =>
      hasOtherSmsNotices(new NotificationSettingsModel({ ...before, ...fields }), before);
    expect([change({ email_packages_out: true }), change({ sms_packages_out_to_client_value: 3 })]).toEqual([
      false,
      true,
    ]);
  });
});
