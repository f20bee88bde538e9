/*
 * Checks that settings survive the trip from a form to storage and back, since several fields are
 * sent in one format and read in another. The tests share one service, opened once and used by its
 * signed-in owner, so a value saved by one test is still there for the next. For that reason, two
 * tests read the state before they act and compare the result with it instead of with fixed
 * values.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService, type Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;

before(async () => {
  service = await openService();
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

it('notification settings are converted to the format in which they are read', async () => {
  const { account_owner_trainer_id: self } = await owner.get('user_logined');
  const save = (fields: object) => owner.set('settings', { mode: 'notifications', ...fields });
  // Each pair is a form and the fields expected when reading afterwards. A list holding just the
  // user's own id is read back as 1, while a list with others stays as JSON text. The reminder of
  // 1 day and 9 hours becomes 24 + 9 = 33 hours, and choosing one kind of reminder sets the other
  // to null. Times change to the 24-hour clock: 12:15 am is 00:15:00 and 01:05 pm is 13:05:00.
  const cases: readonly (readonly [sent: object, stored: object])[] = [
    [
      { email_packages_finished: true, email_packages_finished_trainer_ids: [self] },
      { email_packages_finished: 1 },
    ],
    [
      { email_packages_finished: true, email_packages_finished_trainer_ids: [self, '3'] },
      { email_packages_finished: JSON.stringify([self, '3']) },
    ],
    [
      { email_packages_finished: false, email_packages_finished_trainer_ids: [] },
      { email_packages_finished: 0 },
    ],
    [
      {
        email_allow_radio: 'reminder_prior_hours',
        email_reminder_prior_hours_d: '1',
        email_reminder_prior_hours_h: '9',
      },
      { email_reminder_prior_hours: 33, email_reminder_before_event_hours: null },
    ],
    [
      { email_allow_radio: 'reminder_before_event_hours', email_reminder_before_event_hours: '48' },
      { email_reminder_prior_hours: null, email_reminder_before_event_hours: '48' },
    ],
    [
      { sms_time_restrict_from: '12:15 am', sms_time_restrict_to: '01:05 pm' },
      { sms_time_restrict_from: '00:15:00', sms_time_restrict_to: '13:05:00' },
    ],
    [
      {
        email_packages_out: true,
        email_packages_out_expiry_date_checkbox: true,
        email_packages_out_expiry_date: '3',
      },
      { email_packages_out_expiry_date: '3' },
    ],
    [{ email_packages_out: false }, { email_packages_out_expiry_date: null }],
  ];
  for (const [sent, stored] of cases) {
    await save(sent);
    const read = await owner.get('settings', { mode: 'notifications' });
    // Only the fields named in the expected object are compared, because the others can still hold
    // values from earlier cases.
    assert.deepEqual(Object.fromEntries(Object.keys(stored).map((name) => [name, read[name]])), stored);
  }
});

it('rejects invalid hours and sender IDs for text messages', async () => {
  const before = await owner.get('settings', { mode: 'notifications' });
  // The request also carries email_packages_finished, so a refused request that was saved in part
  // could show up in the final comparison.
  const hours = (from: string, to: string) =>
    owner.set('settings', {
      mode: 'notifications',
      email_packages_finished: true,
      sms_time_restrict_from: from,
      sms_time_restrict_to: to,
    });
  // A range that runs past midnight is refused: the end has to be later than the start on the same
  // day.
  assert.match((await hours('10:00 pm', '07:00 am')).error, /must be greater/);
  assert.ok((await hours('13:70 pm', '09:00 pm')).error);
  // One is a name of 13 characters, the other a number of 16 digits. Both are too long.
  for (const sms_sender_id of ['Northlane Gym', '6149157110012345'])
    assert.match((await owner.set('sms_sender', { sms_sender_id })).error, /maximum/);
  assert.deepEqual(await owner.get('settings', { mode: 'notifications' }), before);
});

it('client area settings can be sent back, changing only what was edited', async () => {
  const before = await owner.get('client_area_settings');
  await owner.set('client_area_settings', {
    ...before,
    hide_store: true,
    clientpay_onceoff_allowed: true,
    terms_conditions_options: '["tc_display_purchasing_package"]',
    siteurl: 'https://elsewhere.example.com',
    webaddr: 'Northlane-Gym',
  });
  // The edited fields come back in their reading format: true as 1 or 'paypal', and JSON text as
  // an array. The siteurl that was sent is ignored, because the address is derived from webaddr,
  // which is stored in lower case.
  assert.deepEqual(await owner.get('client_area_settings'), {
    ...before,
    hide_store: 1,
    clientpay_onceoff_allowed: 'paypal',
    terms_conditions_options: ['tc_display_purchasing_package'],
    siteurl: before.siteurl.replace('northlane', 'northlane-gym'),
  });
  // A business can save the address it already has, whatever the capitals, but not one that
  // belongs to another business.
  const own = await owner.set('client_area_settings', { webaddr: 'Northlane-gym' });
  assert.equal(own.success, true);
  const taken = await owner.set('client_area_settings', { ...before, webaddr: 'tideway' });
  assert.equal(taken.error, 'Sorry, this address is taken.');
});

it('a saved trainer is returned in the format of the list', async () => {
  const { id } = await owner.set('trainer', {
    id: null,
    first_name: 'Iris',
    last_name: 'Okoro',
    login_enabled: false,
    trainer_password_option: 'send_invitation',
    percentage_rate: 'percent',
    rate: 40,
    enrollment_date: '2026-03-05',
    birthday: '1990-02-28',
    permissions: { CALENDAR_OWN_EDIT: 1, CLIENTS: 0 },
  });
  const trainers: { id: string }[] = await owner.get('trainers');
  const trainer = trainers.find((other) => other.id === id) as Record<string, unknown> | undefined;
  const { permissions, is_percent_rate, enrollment_date, birthday, passw_exists } = trainer ?? {};
  // Only permissions sent as 1 are listed. The enrollment date becomes seconds at noon UTC, here
  // 1772712000, while the birthday stays text. No password exists yet, as the trainer was only
  // sent an invitation.
  assert.deepEqual(
    [permissions, is_percent_rate, enrollment_date, birthday, passw_exists],
    [['CALENDAR_OWN_EDIT'], 1, Date.UTC(2026, 2, 5, 12) / 1000, '1990-02-28', 0],
  );
});
