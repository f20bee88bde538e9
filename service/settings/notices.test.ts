/*
 * Runs the whole service against a clock held in `today` and `time`, and checks which emails, text
 * messages and push notifications turn up in its outbox. Before each test a new service is opened,
 * an owner and a client sign in, and the shared variables are filled again. A test then changes
 * settings through `notices`, acts inside `sentBy` and compares the messages this added. Notices
 * that depend on the date are prompted by moving the clock and making a plain request such as
 * `user_logined`. Settings and sent messages last until the end of a test, so the order of its
 * steps matters.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, it } from 'node:test';
import type { Service } from '../core/context.ts';
import { demoPassword } from '../demo/logins.ts';
import { events } from '../events/event-record.ts';
import { firstOwner } from '../testing/business.ts';
import { between, newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

interface Trainer {
  readonly id: string;
  readonly email: string;
  readonly is_owner: 0 | 1;
}

/**
 * The service's clock reads these two as local time, so assigning them sets the time of the next
 * request.
 */
let today: string;
let time: string;
let records: Service;
let running: Awaited<ReturnType<typeof openService>> | undefined;
let owner: Visitor;
let client: Visitor;
let self: string;
let boss: Trainer;
let other: Trainer;

beforeEach(async () => {
  // Before the first test there is no service to close.
  await running?.close();
  // The previous test may have moved the clock, and the new service reads it from the start.
  [today, time] = ['2026-03-10', '08:00'];
  running = await openService({
    now: () => new Date(`${today}T${time}:00`),
    fill: (filled) => {
      records = filled;
    },
  });
  owner = await running.visitor.signIn('owner@example.com');
  client = await running.visitor.signIn('client@example.com');
  self = (await client.get('user_logined')).client_id;
  const trainers: Trainer[] = await owner.get('trainers');
  // The owner comes first, then another trainer. Both need an email address, as the tests
  // recognise them by it in the outbox.
  const [first, second] = [1, 0].map((is) => trainers.find((one) => one.is_owner === is && one.email));
  assert.ok(first && second);
  [boss, other] = [first, second];
});
after(() => running?.close());

/**
 * Fails with the name of the request if the reply reports an error. Otherwise a refused step could
 * pass for one that rightly sent nothing.
 */
const ok = async (visitor: Visitor, code: string, request: object) => {
  const reply = await visitor.set(code, request);
  assert.equal(reply.error ?? reply.errors, undefined, code);
};
const notices = (values: object) => ok(owner, 'settings', { mode: 'notifications', ...values });

/**
 * The outbox is a page with an `<article>` for each message. What comes before the first one isn't
 * a message, so it is dropped.
 */
const outboxMessages = async () =>
  (await (await fetch(`${running?.url}/outbox`)).text()).split('<article>').slice(1);
/**
 * The messages that `act` adds to the outbox, found by comparing its length before and after.
 */
async function sentBy(act: () => Promise<unknown>): Promise<string[]> {
  const { length } = await outboxMessages();
  await act();
  // New messages come first, so the old ones are cut off at the end. With an empty outbox,
  // `-length` is -0, and `slice(0, -0)` would return nothing; `undefined` keeps all messages
  // instead.
  return (await outboxMessages()).slice(0, -length || undefined);
}
/**
 * Sorted, so that comparisons don't depend on the order of sending. A message without such a
 * recipient gives an empty string.
 */
const addresses = (sent: readonly string[]) =>
  sent.map((message) => /To (\S+),/i.exec(message)?.[1] ?? '').sort();

it("notifies the event's trainer about a client's bookings, unless the business chooses otherwise", async () => {
  const trainer_id = other.id;
  // Costs nothing, so the client can book it without a payment.
  const free = (values: object = {}) => save(owner, newClass({ class_rate: 0, trainer_id, ...values }));
  // The only place is taken by another client, which leaves the waiting list to the client of the
  // test.
  const full = async () => {
    const clients: { id: string }[] = await owner.get('clients');
    const another = clients.find(({ id }) => id !== self)?.id;
    return free({ class_max_number: 1, clients: [another] });
  };
  await ok(owner, 'client_area_settings', { allow_clients_cancel_without_approval: 1 });
  // No choice tests the defaults, so it has to come before the rounds that save settings. The
  // different times keep the bookings of the three rounds apart.
  for (const [time, choice] of [['10:00'], ['12:00', false], ['14:00', true]] as const) {
    const assertNotified = async (notice: string, code: string, request: object) => {
      // By default, trainers aren't notified about waiting lists.
      const isOn = choice ?? !notice.includes('waiting_list');
      // '-1' stands for the trainer of the class or session, so the owner isn't among the
      // receivers even when the notice is on.
      if (choice !== undefined) await notices({ [notice]: choice, [`${notice}_trainer_ids`]: ['-1'] });
      const sent = addresses(await sentBy(() => ok(client, code, request)));
      assert.deepEqual(
        [sent.includes(other.email), sent.includes(boss.email)],
        [isOn, false],
        `${notice}: ${choice}`,
      );
    };
    // Both classes are saved before anything is measured, so messages about saving them don't
    // count.
    const [open, taken] = [{ event_id: (await free()).id }, { event_id: (await full()).id }];
    // Each cancellation needs the booking before it, and leaving the waiting list needs the
    // joining.
    await assertNotified('email_book_cancel_pts_notify', 'client_do_class_booking', open);
    await assertNotified('email_only_cancel_pts_notify', 'client_cancel_class_booking', open);
    await assertNotified('email_pts_waiting_list_notify', 'client_join_waiting_list', taken);
    await assertNotified('email_only_cancel_pts_waiting_list_notify', 'client_leave_waiting_list', taken);
    await assertNotified('email_book_cancel_session_pts_notify', 'client_book_session', {
      session_data: { trainer_id, date: '2026-03-17', time, duration_mins: 60 },
      booking_options: { event_id: null, mode: 'pay_with_card' },
    });
    // The session is looked up by its start, in a window of one second, to get the id for
    // cancelling it.
    const [session] = await between(owner, `2026-03-17 ${time}:00`, `2026-03-17 ${time}:01`);
    const own = { event_id: session?.id };
    await assertNotified('email_only_cancel_session_pts_notify', 'client_cancel_booked_session', own);
  }
});

it("includes the client's email and phone only if the business chooses to", async () => {
  const { email, phone1 } = (await owner.get('clients')).find(({ id }: { id: string }) => id === self);
  // Without the client's own confirmation, the first message is the one to the trainer. A
  // confirmation would contain the client's address anyway, as its recipient.
  await notices({ email_book_cancel_client_notify: 0 });
  for (const isOn of [0, 1]) {
    // The two settings are opposites in both rounds, so neither detail can pass by following the
    // other's setting.
    await notices({ email_include_clients_email: isOn, email_include_clients_number: 1 - isOn });
    // The classes are at 10:00 and 11:00, so the second booking doesn't coincide with the first.
    const { id: event_id } = await save(owner, newClass({ class_rate: 0, time: `1${isOn}:00` }));
    const [message = ''] = await sentBy(() => ok(client, 'client_do_class_booking', { event_id }));
    assert.deepEqual([message.includes(email), message.includes(phone1)], [isOn === 1, isOn === 0]);
  }
});

it('sends booking emails from the trainer or owner, or shows them in the app if clients opt out', async () => {
  // The sender's line in the outbox for each trainer. The space at the end keeps a name from
  // matching the beginning of a longer one.
  const names = new Map<string, string>(
    (await owner.get('trainers')).map((one: { id: string; first_name: string; last_name: string }) => [
      one.id,
      `From ${one.first_name} ${one.last_name} `,
    ]),
  );
  const book = async (time: string) => {
    const { id: event_id } = await save(owner, newClass({ class_rate: 0, trainer_id: other.id, time }));
    const sent = await sentBy(() => ok(client, 'client_do_class_booking', { event_id }));
    // Keeps the client's confirmation and leaves out the trainer's notice. An empty string means
    // that the client was sent nothing.
    return sent.filter((message) => message.includes('Your class')).join();
  };
  // The fallback is '?' because every string includes the empty string, so a missing name would
  // pass unnoticed.
  assert.ok((await book('10:00')).includes(names.get(other.id) ?? '?'));
  await notices({ email_clients_use_owner_name_as_sender: 1 });
  assert.ok((await book('12:00')).includes(names.get(boss.id) ?? '?'));
  const none = { email_booking_notifications: false, sms_booking_notifications: false };
  await ok(client, 'save_communication_preferences', none);
  assert.equal(await book('14:00'), '');
  // The class at 14:00 wasn't emailed, but its message is in the client's inbox in the app.
  assert.match((await client.get('messages_list', { type: 'inbox' }))[0].body_message, /2:00 PM/);
  const notified = { notify_clients_ids: [self], notify_clients_sms: 1, notify_sms_clients_ids: [self] };
  // Sent without `ok`, since the reply itself is needed: it names those who couldn't be told.
  const { not_told } = await owner.set(
    'event',
    newClass({ clients: [self], notify_clients: 1, ...notified }),
  );
  assert.match(not_told, /^Nobody could be notified. Have turned off these messages: \w+ \w+\.$/);
});

// Follows a package of two classes until it is used up, then two more of which one renews. The low
// notice goes to the chosen trainer, the end and the renewal also to the client.
it('notifies once when a package runs low, is about to end or has ended', async () => {
  const trainer_ids = [other.id];
  await notices({
    email_packages_out: 1,
    email_packages_out_value: 1,
    email_packages_out_trainer_ids: trainer_ids,
    email_packages_out_expiry_date_checkbox: 1,
    email_packages_out_expiry_date: '3',
    email_packages_finished: 1,
    email_packages_finished_trainer_ids: trainer_ids,
    email_packages_finished_to_client: 1,
  });
  await ok(owner, 'service_package', { name: 'Spring', total_cost: 0, count_sessions: 0, count_classes: 2 });
  const ofSpring = ({ name }: { name: string }) => name === 'Spring';
  const [{ id: package_id }] = (await owner.get('services_packages')).filter(ofSpring);
  // Months count from 0, so this is noon UTC on 20 March, in seconds.
  const expiry_date_ts = Date.UTC(2026, 2, 20, 12) / 1000;
  const custom_fields = { package_name: 'Spring', count_sessions: 0, count_classes: 2, owing: 0 };
  const assign = (renew = 0) =>
    ok(owner, 'assign_package', { client_id: self, package_id, expiry_date_ts, custom_fields, renew });
  const { email } = (await owner.get('clients')).find(({ id }: { id: string }) => id === self);
  // Reduces a message to what follows the package's name and its recipient, e.g. "has ended > "
  // and an address. The filter drops the booking messages that the same action sends.
  const notified = async (act: () => Promise<unknown>) =>
    (await sentBy(act))
      .filter((message) => message.includes('Spring '))
      .map((message) => `${/Spring ([^<]*)/.exec(message)?.[1]} > ${addresses([message])[0]}`)
      .sort();

  await assign();
  const use = async (time: string, date = '2026-03-12') => {
    // Looked up for each booking, because a package that is used up is no longer the active one.
    const [{ id: client_package_id }] = (
      await owner.get('client_packages', { client_id: self, mode: 'active', page: 1 })
    ).filter(ofSpring);
    const { id: event_id } = await save(owner, newClass({ date, time }));
    await ok(client, 'client_do_class_booking', { event_id, mode: 'deduct_package', client_package_id });
  };
  // Sorted like the result of `notified`, as it isn't known which address comes first.
  const toBoth = (what: string) => [`${what} > ${email}`, `${what} > ${other.email}`].sort();
  // Two credits less one leaves 1, which is the chosen limit, so the trainer is told.
  assert.deepEqual(await notified(() => use('05:00')), [`has 1 credit remaining > ${other.email}`]);
  assert.deepEqual(await notified(() => use('06:00')), toBoth('has ended'));

  // Two packages of two classes each, the second of which renews.
  for (const renew of [0, 1]) await assign(renew);
  // These bookings use two of the four credits, and neither of them may cause a notice.
  for (const time of ['07:00', '08:00']) assert.deepEqual(await notified(() => use(time)), []);
  // Moves the clock and makes a request, which is enough for notices that have become due to be
  // sent.
  const on = (day: string) => () => {
    today = day;
    return owner.get('user_logined');
  };
  // Four days before the expiry on 20 March, while the setting says 3.
  assert.deepEqual(await notified(on('2026-03-16')), []);
  const until = 'can be used until 19 Mar 2026, and renews automatically';
  // Two days before the expiry, so the limit of 3 days was passed without a request on the day
  // itself. The last day of use is 19 March, the day before the expiry.
  assert.deepEqual(await notified(on('2026-03-18')), [`${until} > ${other.email}`]);
  // The same notice isn't repeated on the next day.
  assert.deepEqual(await notified(on('2026-03-19')), []);
  assert.deepEqual(await notified(on('2026-03-20')), toBoth('has been renewed'));
  const low = 'has 1 credit remaining, and renews automatically';
  // The renewed package has two credits again, so its first booking reaches the limit of 1 and a
  // new notice is due.
  assert.deepEqual(await notified(() => use('09:00', '2026-03-21')), [`${low} > ${other.email}`]);
  // A limit of 0 is a real value and must not be taken for no limit.
  await notices({ email_packages_out: 1, email_packages_out_value: 0 });
  const last = await notified(() => use('10:00', '2026-03-21'));
  // Using the last credit may cause other notices too, so one match is enough.
  assert.ok(last.some((text) => text.startsWith('has 0 credits remaining, and renews automatically')));
});

it('notifies when memberships are about to end or have ended, even days later', async () => {
  await notices({
    email_memberships_out: 1,
    email_memberships_out_value: 1,
    email_memberships_out_trainer_ids: [other.id],
    email_memberships_finished: 1,
    email_memberships_finished_trainer_ids: [other.id],
  });
  const [{ id: membership_id }] = await owner.get('services_memberships');
  // Four periods of 7 days from 10 March: they begin on 10, 17, 24 and 31 March, and the
  // membership is over on 7 April.
  const term = { term_count: 4, term_period: '7', count_sessions_period: '7', count_classes_period: '7' };
  await ok(owner, 'assign_membership', {
    client_id: self,
    membership_id,
    start_date: today,
    payment_category_id: '',
    custom_fields: { ...term, membership_name: 'Spring', owing: 0, count_sessions: 1, count_classes: 1 },
  });
  const notified = async (day: string) => {
    today = day;
    const sent = await sentBy(() => owner.get('user_logined'));
    // Messages about anything else don't match and are dropped by the empty list.
    return sent.flatMap((message) => /: Spring ([^<]*)/.exec(message)?.[1] ?? []);
  };
  // In the second period two more are still to come, which is above the limit of 1.
  assert.deepEqual(await notified('2026-03-17'), []);
  // The third period began on 24 March and leaves one more. The notice comes although nobody made
  // a request for two days.
  assert.deepEqual(await notified('2026-03-26'), ['has 1 period remaining']);
  // The last period has begun, but its notice has already been sent.
  assert.deepEqual(await notified('2026-03-31'), []);
  // Two days after the end, the notice is still sent.
  assert.deepEqual(await notified('2026-04-09'), ['has ended']);
});

it('notifies about purchases, recurring payments and recorded workouts', async () => {
  // Performs `act` with the notice off and then on, and checks that `reader` gets an email only
  // the second time. So `act` has to work twice in a row.
  const assertNotified = async (notice: string, act: () => Promise<unknown>, reader: string) => {
    const wasNotified: boolean[] = [];
    for (const isOn of [0, 1]) {
      await notices({ [notice]: isOn, [`${notice}_trainer_ids`]: [other.id] });
      wasNotified.push(addresses(await sentBy(act)).includes(reader));
    }
    assert.deepEqual(wasNotified, [false, true], notice);
  };
  const { email } = (await owner.get('clients')).find(({ id }: { id: string }) => id === self);
  await ok(owner, 'client', { cid: self, trainer_id: other.id });

  await ok(owner, 'service_product', { name: 'Rope', product_price: 12, allow_purchase: 1 });
  const rope = (await client.get('client_store_data')).products.find(
    ({ name }: { name: string }) => name === 'Rope',
  );
  const buy = () => ok(client, 'client_store_buy_item', { item_id: rope.id, mode: 'product', total: 12 });
  await assertNotified('email_when_buying_from_store', buy, other.email);

  // The first payment is due on the day it is set up, so its receipt is sent at once. The default
  // is read at each call and follows the clock.
  const pay = (payment_start_date = today) =>
    ok(owner, 'recurring_payment', {
      client_id: self,
      recurring_data: {
        name: 'Rent',
        payment_start_date,
        payment_amount: 10,
        payment_term_count: 5,
        payment_term_period: '7',
      },
    });
  // The receipt goes to the client, whatever trainers are chosen.
  await assertNotified('email_receipt_when_recurring_payment', pay, email);

  const [{ id: workout_id }] = await owner.get('workouts');
  const record = async () => {
    await ok(owner, 'workout_recurring', { client_ids: [self], workout_id, workout_start_date: today });
    const plans: { id: string; assign_id: string; is_completed_workout: number }[] =
      await client.get('client_workouts');
    // Earlier rounds may have left plans of the same workout, so one that isn't completed is
    // picked.
    const plan = plans.find((one) => one.id === workout_id && !one.is_completed_workout);
    const completed = { workout_assign_id: plan?.assign_id, assign_date: today };
    await ok(client, 'instant_workout_complete', completed);
    // Undone, so that the next round doesn't start with a completed workout.
    await ok(client, 'undo_workout_completion', completed);
  };
  await assertNotified('email_trainer_when_records_workout', record, other.email);

  // Without a payment method, the next periods can't be paid.
  firstOwner(records).clients.change(self, { force_clientpay_type: null });
  // The payments set up on 10 March fall due every 7 days, so each round reaches a new period that
  // can't be paid: 17 March, then 24 March.
  const weekLater = () => {
    today = today === '2026-03-10' ? '2026-03-17' : '2026-03-24';
    return owner.get('user_logined');
  };
  // Comes last because it moves the clock, on which the payments and workouts above depend.
  await assertNotified('email_pts_notification_failed_reccurring_payment', weekLater, other.email);
});

it('sends reminders at the times chosen by the business or the client', async () => {
  // The form's fields for a reminder some days before, at a given hour.
  const prior = (name: string, days: string, hour: string) => ({
    [`${name}_prior_hours_d`]: days,
    [`${name}_prior_hours_h`]: hour,
  });
  // The class is on 12 March at 10:00 and the payment on the same day. So the payment email is due
  // on 11 March at 09:00, the text message on 11 March at 23:00, and the class email on 12 March
  // at 08:00.
  await notices({
    email_allow_radio: 'reminder_before_event_hours',
    email_reminder_before_event_hours: '2',
    sms_allow_radio: 'reminder_prior_hours',
    ...prior('sms_reminder', '1', '23'),
    sms_time_restrict_from: '08:00 am',
    sms_time_restrict_to: '09:00 pm',
    email_upcoming_payment_allow_radio: 'reminder_prior_hours',
    ...prior('email_upcoming_payment_reminder', '1', '9'),
  });
  const dawn = { date: '2026-03-12', time: '10:00', description: 'Dawn', trainer_id: other.id };
  await save(owner, newClass({ ...dawn, clients: [self] }));
  await ok(owner, 'recurring_payment', {
    client_id: self,
    recurring_data: {
      name: 'Rent',
      payment_start_date: '2026-03-12',
      payment_amount: 10.01,
      payment_term_count: 1,
      payment_term_period: '7',
    },
  });
  // Recognises the class by its description and the payment by its unusual amount, and returns the
  // headings. Text messages all have the heading "SMS".
  const notified = async (day: string, hour: string) => {
    [today, time] = [day, hour];
    const sent = await sentBy(() => owner.get('user_logined'));
    const about = sent.filter((message) => /Dawn|\$10\.01/.test(message));
    return about.map((message) => /<h2>([^<]*)/.exec(message)?.[1]).sort();
  };
  assert.deepEqual(await notified('2026-03-11', '08:59'), []);
  assert.deepEqual(await notified('2026-03-11', '09:00'), ['Your payment on 12 Mar 2026']);
  assert.deepEqual(await notified('2026-03-11', '20:59'), []);
  // Not at 11 pm, which is outside the allowed hours.
  assert.deepEqual(await notified('2026-03-11', '21:01'), ['SMS']);
  assert.deepEqual(await notified('2026-03-12', '07:59'), []);
  assert.deepEqual(await notified('2026-03-12', '08:01'), ['Your class is coming up']);
  const isListed = async (filter: object) =>
    (await owner.get('messages_list', { type: 'sent', ...filter })).some(
      ({ body_message }: { body_message: string }) => body_message.includes('Dawn'),
    );
  // Automatic reminders are missing from the general list of sent messages and appear only when it
  // is filtered by client.
  assert.deepEqual([await isListed({}), await isListed({ client_id: self })], [false, true]);
  // 45 minutes before 10:00 is 09:15, which the checks at 09:14 and 09:16 enclose.
  const push = { allow_push_notify: 1, time_before_event: '45' };
  await ok(client, 'client_push_settings', push);
  // Trainers who have been deactivated aren't notified.
  firstOwner(records).saveSetting(`push_${other.id}`, push);
  await ok(owner, 'deactivate_trainer', { id: other.id, is_deactivated: 1 });
  assert.deepEqual(await notified('2026-03-12', '09:14'), []);
  // One notification, the client's: the deactivated trainer has the same push settings and the
  // same class.
  assert.deepEqual(await notified('2026-03-12', '09:16'), ['Push notification']);
  assert.deepEqual(await notified('2026-03-12', '09:59'), []);

  // The client's own interval also counts for a child whose messages they get.
  await ok(owner, 'add_family_account', { parent_client_id: self, first: 'Una', last: 'Moss' });
  const family: { id: string }[] = await owner.get('get_list_family_accounts', { client_id: self });
  // The list holds the parent as well as the child, so two reminders of each sort are expected.
  const clients = family.map(({ id }) => id);
  await save(owner, newClass({ date: '2026-03-14', time: '10:00', description: 'Dawn', clients }));
  await ok(owner, 'client_notification', { cid: self, email_client_reminder_before_hours: '5' });
  // Both text messages were due the evening before. The emails follow 5 hours before the class, at
  // 05:00.
  assert.deepEqual(await notified('2026-03-14', '04:59'), ['SMS', 'SMS']);
  assert.deepEqual(await notified('2026-03-14', '05:01'), [
    'Una Moss: Your class is coming up',
    'Your class is coming up',
  ]);

  await save(owner, newClass({ date: '2026-03-16', time: '10:00', description: 'Dawn', clients: [self] }));
  await ok(owner, 'client_notification', { cid: self, email_client_reminder_before_hours: '' });
  // The business's interval of 2 hours would have sent an email at 08:00. An empty interval of the
  // client's own turns these emails off instead of falling back to it.
  assert.deepEqual(await notified('2026-03-16', '09:01'), ['SMS']);
});

/**
 * The description marks these classes, so `remindersBy` can tell their reminders from other
 * messages.
 */
const dawnClass = (date: string, time: string) =>
  save(owner, newClass({ date, time, description: 'Dawn', clients: [self] }));

/** The reminders of the classes at dawn that are sent by a time, e.g. "SMS 2026-03-11 08:00". */
async function remindersBy(when: string): Promise<readonly string[]> {
  // Sets the shared clock, which stays there for the following steps.
  [today = '', time = ''] = when.split(' ');
  const sent = await sentBy(() => owner.get('user_logined'));
  const reminders = sent.filter((message) => message.includes('Dawn') && !message.includes('<h2>Push'));
  return reminders.map((message) => {
    // Takes the heading and the time of leaving without its seconds. That time can be later than
    // the clock, as a text message may be held back until the morning. The `s` flag lets the match
    // run across line breaks.
    const [, subject = '', leaves = ''] = /<h2>(.*?)<.*, (.{16}):\d\d<\/small>/s.exec(message) ?? [];
    return `${subject === 'SMS' ? subject : 'Email'} ${leaves}`;
  });
}

it('sends SMS reminders during the day, or the day before an early class', async (test) => {
  const { TZ } = process.env;
  test.after(() => {
    process.env['TZ'] = TZ;
  });
  await notices({ email_allow_radio: 'never' });
  // Hours before the class, its date and start, and when the message should leave, in order of
  // time as the clock moves forward. 24 hours before 06:15 is too early, so it waits until 08:00.
  // 2 hours before 06:15 is 04:15, and 08:00 would be after the start, so it leaves at 21:00 the
  // evening before. 22:30 is too late and becomes 21:00 that evening.
  for (const [hours, date, start, sent, zone = 'UTC'] of [
    ['24', '2026-03-12', '06:15', '2026-03-11 08:00'],
    ['2', '2026-03-14', '06:15', '2026-03-13 21:00'],
    ['48', '2026-03-18', '06:15', '2026-03-16 08:00'],
    ['24', '2026-03-20', '22:30', '2026-03-19 21:00'],
    // The clocks change in the night before.
    ['24', '2026-03-29', '08:30', '2026-03-28 08:30', 'Europe/London'],
    ['24', '2026-10-25', '20:30', '2026-10-24 20:30', 'Europe/London'],
  ] as const) {
    // Set before the class is saved and the clock is read, since both use local time. Across a
    // change of the clocks, 24 hours before means the same time on the day before: 08:30, not
    // 07:30.
    process.env['TZ'] = zone;
    await notices({
      sms_allow_radio: 'reminder_before_event_hours',
      sms_reminder_before_event_hours: hours,
    });
    await dawnClass(date, start);
    const [day = '', minute = ''] = sent.split(' ');
    // The last minute of the hour before, e.g. 07:59 for both 08:00 and 08:30. Nothing may have
    // been sent by then.
    const before = `${day} ${String(Number(minute.slice(0, 2)) - 1).padStart(2, '0')}:59`;
    assert.deepEqual([await remindersBy(before), await remindersBy(sent)], [[], [`SMS ${sent}`]], sent);
  }
});

it('sends reminders at once if a new setting makes them overdue, and only once', async () => {
  const email = (hours: string) =>
    notices({ email_allow_radio: 'reminder_before_event_hours', email_reminder_before_event_hours: hours });
  await dawnClass('2026-03-12', '06:00');
  await email('48');
  // 48 hours before the class was 06:00 this morning, so the reminder is overdue and leaves at
  // once.
  assert.deepEqual(await remindersBy('2026-03-10 08:01'), ['Email 2026-03-10 08:01']);
  await email('24');
  // Clients who book later than that have just been told.
  await dawnClass('2026-03-10', '20:00');
  // 24 hours before 20:00 today is already past, but the booking itself was news enough.
  assert.deepEqual(await remindersBy('2026-03-10 08:02'), []);
  await email('48');
  // With 48 hours again, the first class is overdue once more, but its reminder has been sent.
  assert.deepEqual(await remindersBy('2026-03-10 08:03'), []);

  await dawnClass('2026-03-13', '06:00');
  await ok(owner, 'client_notification', { cid: self, email_client_reminder_before_hours: '72' });
  // The client's own 72 hours make the class on 13 March overdue since 06:00. The other classes
  // aren't mentioned again.
  assert.deepEqual(await remindersBy('2026-03-10 08:04'), ['Email 2026-03-10 08:04']);

  // At night, text messages wait until the morning.
  await dawnClass('2026-03-11', '06:00');
  await dawnClass('2026-03-11', '19:00');
  assert.deepEqual(await remindersBy('2026-03-10 23:00'), []);
  await notices({ sms_allow_radio: 'reminder_before_event_hours', sms_reminder_before_event_hours: '24' });
  // One message, for the class at 19:00. By 08:00 the class at 06:00 has already begun.
  assert.deepEqual(await remindersBy('2026-03-10 23:01'), ['SMS 2026-03-11 08:00']);
});

it('sends text messages that a trainer typed at once and unchanged, even at night', async () => {
  // Outside the default hours for text messages, 08:00 to 21:00, which apply to reminders.
  time = '03:00';
  const typed = { message: 'See you at six' };
  for (const [code, request] of [
    ['send_sms', { ...typed, client_id: [self] }],
    ['send_message_to_client', { ...typed, client_id: self, mode: 'sms' }],
  ] as const) {
    const [sent = ''] = await sentBy(() => ok(owner, code, request));
    // The time of leaving equals the clock, and the paragraph holds the typed text and nothing
    // else.
    assert.match(sent, /, 2026-03-10 03:00:00<\/small>\s*<p[^>]*>See you at six<\/p>/, code);
  }
});

it('tells the owner once when SMS credits have run out', async () => {
  const context = firstOwner(records);
  // Other events could use up credits with reminders of their own and upset the count.
  for (const { id } of events(context).all()) events(context).remove(id);
  await notices({
    email_allow_radio: 'never',
    sms_allow_radio: 'reminder_before_event_hours',
    sms_reminder_before_event_hours: '1',
  });
  const warnings: number[] = [];
  // The hour of a class and, where given, the credits set before it. Without them, what is left
  // from the last round counts.
  for (const [hour, sms_credits] of [[10, 1], [11], [12], [13, 1], [14]] as const) {
    if (sms_credits) records.accounts.businesses.change(context.business.id, { sms_credits });
    await dawnClass(today, `${hour}:00`);
    // One hour before the class, just when its reminder is due. Padded because 9:00 has to be
    // written as 09:00 in the clock's date.
    time = `${hour - 1}:00`.padStart(5, '0');
    const sent = await sentBy(() => owner.get('user_logined'));
    warnings.push(sent.filter((message) => message.includes('need more SMS credits')).length);
  }
  // The credit pays for the reminder at 10, so the warning comes at 11 and isn't repeated at 12.
  // The new credit at 13 allows another warning at 14.
  assert.deepEqual(warnings, [0, 1, 0, 0, 1]);
});

it('lists clients without bookings once per break', async () => {
  // The demo has no bookings for this business.
  const { result } =
    (await running?.visitor.login({ email: 'chain@example.com', password: demoPassword })) ?? {};
  // The login offers a choice of businesses, and signing in again with the id of one selects it.
  const [{ id: extra_pt_id }] = result.extra_pts;
  const holder = await running?.visitor.signIn('chain@example.com', { extra_pt_id });
  assert.ok(holder);
  const add = (first: string) => ok(holder, 'client', { first, last: 'Test', status: 'active' });
  await add('Ada');
  // Cleo's child comes to a class.
  await add('Cleo');
  const clients: { id: string; first: string }[] = await holder.get('clients');
  const client_id = clients.find(({ first }) => first === 'Cleo')?.id;
  await ok(holder, 'add_family_account', { parent_client_id: client_id, first: 'Finn', last: 'Moss' });
  const family: { id: string }[] = await holder.get('get_list_family_accounts', { client_id });
  // The child is the last of the family's list, after the parent.
  await save(holder, newClass({ date: '2026-04-20', clients: [family.at(-1)?.id] }));
  const name = 'email_pts_notification_client_inactive';
  await ok(holder, 'settings', { mode: 'notifications', [name]: 1, [`${name}_days`]: 30 });
  const notified = async (day: string) => {
    today = day;
    // The request comes from another login than `holder`, so the notice doesn't depend on a visit
    // by the person it is for.
    const sent = (await sentBy(() => owner.get('user_logined'))).join();
    return ['Ada', 'Ben', 'Cleo'].filter((first) => sent.includes(`${first} Test`)).join();
  };
  // Ada and Cleo were added on 10 March, so this is day 29 of the 30.
  assert.equal(await notified('2026-04-08'), '');
  await add('Ben');
  // Cleo is left out because of her child's class on 20 April, though she has no booking of her
  // own.
  assert.equal(await notified('2026-04-10'), 'Ada');
  // Ben was added on 8 April, 32 days ago. Ada's break goes on, but she has been listed already.
  assert.equal(await notified('2026-05-10'), 'Ben');
  assert.equal(await notified('2026-05-11'), '');
});
