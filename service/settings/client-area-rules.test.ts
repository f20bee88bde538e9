/*
 * Checks over HTTP how the owner's client area settings change what a client can load, buy,
 * receive by email and sign in to. One service and two signed-in visitors are shared by the tests,
 * so a setting saved in one test is still there in the next unless it is set back. The usual path
 * is to save a rule as the owner, act as the client, and then compare the answers or the emails in
 * the outbox.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let running: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let self: string;
/**
 * Months count from 0, so this is 10 March 2026 at 8:00. The sessions requested for 17 March are a
 * week ahead, and 31 January has passed.
 */
const now = () => new Date(2026, 2, 10, 8);

before(async () => {
  running = await openService({ now });
  owner = await running.visitor.signIn('owner@example.com');
  client = await running.visitor.signIn('client@example.com');
  // The client's own id, which the owner's requests need to point at the same person.
  self = (await client.get('user_logined')).client_id;
});
after(() => running.close());

/**
 * Asserts success right away, so that a refused setting fails here and not as a puzzling result
 * further on.
 */
const rule = async (settings: object) =>
  assert.equal((await owner.set('client_area_settings', settings)).success, true);
/**
 * Returns every email that contains the words, so they must be particular to the message a test is
 * looking for.
 */
const mails = async (words: string) =>
  (await (await fetch(`${running.url}/outbox`)).text())
    .split('<article>')
    .filter((email) => email.includes(words));

it("clients can't load hidden pages, but the business can", async () => {
  // Pairs a setting with a request it must block. One setting can cover several requests, as
  // hide_workout does.
  const pages = [
    ['hide_assessments', 'client_assessment_data'],
    ['hide_nutrition', 'get_client_nutrition_plans'],
    ['hide_workout', 'client_workouts'],
    ['hide_workout', 'get_workout_history_list'],
    ['hide_workout', 'training_rest_days'],
    ['hide_workout', 'client_workout_programs_all_assigns'],
    ['hide_payments', 'client_transactions'],
    ['hide_payments', 'client_invoices'],
    ['hide_payments', 'past_clientpay_payments'],
    ['hide_payments', 'recurring_payments'],
    ['hide_calendar', 'clients_dashboard_events_upcoming'],
    ['hide_calendar', 'client_dashboard_events'],
    ['hide_classes', 'client_dashboard_classes_available'],
    ['hide_shared', 'client_shared_files'],
  ] as const;
  for (const [name, code] of pages) {
    // Asking first without the rule proves that the later refusal comes from the rule. Setting it
    // back to 0 lets the next pair start with an open page.
    assert.equal((await client.ask('get', code, {})).error, undefined, code);
    await rule({ [name]: 1 });
    assert.equal((await client.ask('get', code, {})).error, 'You are not allowed to do this.', code);
    await rule({ [name]: 0 });
  }
  // Looks for the key and not the amount, so a balance of 0 counts as shown.
  const owed = async (who: Visitor) =>
    'amountdue' in (await who.get('clientsummary', { summary_client_id: self }));
  assert.equal(await owed(client), true);
  // These ids must be fetched before payments are hidden, because the client is refused both lists
  // afterwards.
  const [{ id: iid }] = await client.get('client_invoices');
  const [{ id: payment_id }] = await client.get('past_clientpay_payments');
  // The two PDFs are plain links with the token in the query, so they take another route than the
  // requests above and need their own check. The results are in the order invoice, receipt,
  // invoice history.
  const canOpenDocuments = async () => {
    const about = new URLSearchParams({ iid, payment_id, t: client.token ?? '' });
    const paths = ['/pts/invoices/downloadinvoicepdf', '/pts/payments/downloadreceiptpdf'];
    const found = await Promise.all(paths.map((path) => fetch(`${running.url}${path}?${about}`)));
    return [...found.map(({ ok }) => ok), !(await client.ask('get', 'invoice_history_view', { iid })).error];
  };
  assert.deepEqual(await canOpenDocuments(), [true, true, true]);
  await rule({ hide_workout: 1, hide_calendar: 1, hide_payments: 1 });
  // Hiding payments takes the amount out of the client's summary, while the owner still sees it
  // for the same client.
  assert.deepEqual([await owed(client), await owed(owner)], [false, true]);
  assert.deepEqual(await canOpenDocuments(), [false, false, false]);
  assert.ok(!('amountdue' in (await client.get('payment_online'))));
  assert.equal((await owner.ask('get', 'client_workouts', { client_id: self })).error, undefined);
  // The loop above expects this same request to be refused without dates while the calendar is
  // hidden. With a single day given, it must still be answered, because booking a session depends
  // on it.
  const busy = await client.ask('get', 'clients_dashboard_events_upcoming', {
    from: '2026-03-17',
    to: '2026-03-17',
  });
  assert.equal(busy.error, undefined, 'for a session that is being booked');
  await rule({ hide_workout: 0, hide_calendar: 0, hide_payments: 0 });
});

it('leads can be kept out of the store', async () => {
  const closedFlags = async () => [
    (await client.get('client_store_data')).no_store_available,
    (await client.get('client_check_settings')).mywebsite.hide_online_store_purchases,
  ];
  const record = (await owner.get('clients')).find(({ id }: { id: string }) => id === self);
  await rule({ hide_online_store_purchases: 1 });
  // The rule alone closes nothing, because this client isn't a lead yet. Both conditions are
  // needed.
  assert.deepEqual(await closedFlags(), [0, 0]);
  // Sends the whole record back with only the status changed.
  assert.equal((await owner.set('client', { ...record, cid: self, status: 'lead' })).error, undefined);
  assert.deepEqual(await closedFlags(), [1, 1]);
  await rule({ hide_online_store_purchases: 0 });
  assert.deepEqual(await closedFlags(), [0, 0]);
});

it("emails follow the settings, and link to the business's own site", async () => {
  const trainers: { id: string; email: string; is_owner: 0 | 1 }[] = await owner.get('trainers');
  // This must be someone other than mayNotRead: with the setting on trainer, one is expected to
  // get the email and the other not.
  const other = trainers.find(({ is_owner, email }) => !is_owner && email);
  const boss = trainers.find(({ is_owner }) => is_owner);
  const mayNotRead = trainers.find(({ email }) => email === 'staff@example.com');
  assert.ok(other && boss && mayNotRead);
  const ask = async (
    client_submits_session_request: string | undefined,
    time: string,
    { id, email }: { readonly id: string; readonly email: string } = other,
  ) => {
    await rule({ client_submits_session_request });
    const request = { trainer_id: id, duration: 60, date: '2026-03-17', time };
    assert.equal((await client.set('client_session_request', { request })).success, true);
    // The date and time identify the request's emails, which is why the first three calls use
    // different times. The result says whether the owner got one, then whether the trainer did.
    const emails = (await mails(`17 Mar 2026, ${time}`)).join();
    return [emails.includes(`To ${boss.email}`), emails.includes(`To ${email}`)];
  };
  // Both, unless the business chooses otherwise.
  assert.deepEqual(await ask(undefined, '12:00'), [true, true]);
  assert.deepEqual(await ask('owner', '10:00'), [true, false]);
  assert.deepEqual(await ask('trainer', '11:00'), [false, true]);
  // Trainers who can't open the client's messages couldn't answer.
  const permissions = { MESSAGING: 1, ONLY_SHOW_ASSIGNED_CLIENTS_INFO: 1 };
  const limited = { first_name: 'Uma', last_name: 'Rao', email: 'uma@example.com', permissions };
  const { id } = await owner.set('trainer', limited);
  // The setting names the trainer, but the request goes to the owner when that trainer can't read
  // the client's messages.
  for (const trainer of [mayNotRead, { ...limited, id }])
    assert.deepEqual(await ask('trainer', '11:00', trainer), [true, false]);

  // Assigns the trainer first, since a client's message goes to the assigned one. The pattern
  // takes the address between "To " and the next comma, and sorting makes the order of sending
  // irrelevant.
  const write = async (trainer_id: string | undefined, words: string) => {
    await owner.set('client', { cid: self, trainer_id });
    await client.set('send_email', { mode: 'clients', text: words });
    return (await mails(words)).map((email) => /To ([^,]+),/.exec(email)?.[1]).sort();
  };
  await rule({ client_submits_session_request: 'owner' });
  // The trainer gets this message although the setting says owner: that choice is about session
  // requests, not ordinary messages.
  assert.deepEqual(await write(other.id, 'Not coming on Friday'), [other.email, boss.email].sort());
  await rule({ client_submits_session_request: 'trainer' });
  assert.deepEqual(await write(mayNotRead.id, 'I am ill'), [boss.email]);

  const signUp = async (email: string) => {
    const person = { first: 'Will', last: 'Ade', email, password: 'will-secret', phone1: '1' };
    assert.equal((await running.visitor.set('signup_client', { ...person, pt_id: '1' })).success, true);
    return (await mails(`To ${email}`)).join();
  };
  await rule({ website_custom_url: 'http://ours.example.com' });
  // The [^]* also matches line breaks, so the link may come many lines after the greeting.
  assert.match(await signUp('will@example.com'), /Welcome to[^]*http:\/\/ours\.example\.com/);
  await rule({ client_self_signup_send_email: 0 });
  // Joining no emails gives an empty string, so this means that no welcome email was sent.
  assert.equal(await signUp('ade@example.com'), '');
});

it("rejects values that aren't among the options", async () => {
  // Some values are unknown, such as the period 2 or the start 0. Others lack something:
  // day_of_month comes without a day, 30 February doesn't exist, and 31 January is before the
  // test's clock.
  for (const wrong of [
    { timeslots_increment: 0 },
    { signup_class_pay_options: 'free' },
    { restrict_clients_booking_period: '2' },
    { membership_enforce_start_date: '0' },
    { membership_enforce_start_date: 'day_of_month' },
    { membership_enforce_start_date: 'specific_date', membership_enforce_fixed_start_date: '2026-02-30' },
    { membership_enforce_start_date: 'specific_date', membership_enforce_fixed_start_date: '2026-01-31' },
    { redirect_after_login: '/tabs' },
  ])
    assert.ok((await owner.set('client_area_settings', wrong)).error, JSON.stringify(wrong));
  // Unlike the values above, an unknown category or place isn't refused. It is dropped, and the
  // rest is saved.
  await rule({ default_category_id: 'gone', terms_conditions_options: ['anywhere'] });
  const { default_category_id, terms_conditions_options } = await owner.get('client_area_settings');
  assert.deepEqual([default_category_id, terms_conditions_options], ['', []]);
});

it("clients can't sign in or sign up while the client area is disabled", async () => {
  // Clears the address saved by an earlier test, so that the email below has no site to link to.
  await rule({ disabled: 1, website_custom_url: '' });
  await owner.set('send_email', { clients: [self], subject: 'Parking', text: 'Please park behind the hall' });
  assert.doesNotMatch((await mails('behind the hall')).join(), /http:/);
  // A client who is already signed in is shut out too, not only new sign-ins.
  assert.equal((await client.ask('get', 'user_logined', {})).error_code, 403);
  await assert.rejects(running.visitor.signIn('client@example.com'));
  assert.ok((await running.visitor.set('signup_client', { pt_id: '1' })).errors);
  await rule({ disabled: 0 });
  // The same visitor works again without signing in a second time.
  assert.ok((await client.get('user_logined')).client_id);
});
