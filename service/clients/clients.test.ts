/*
 * Checks how client records are saved, shared within families and removed, by sending the requests
 * that the app sends and reading the results back. Each test gets a new service with the owner
 * signed in, so nothing carries over between tests. Removal takes two steps in many of them: the
 * first request is refused with a text and the amounts at stake, and a second one repeats those
 * amounts as seen to confirm. Past and future days are worked out from the real clock.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, it } from 'node:test';
import { demoPassword } from '../demo/logins.ts';
import { unchangedEvent, idsIn, newClass, read, save } from '../testing/events.ts';
import { each } from '../testing/payer.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;

beforeEach(async () => {
  // There is no service yet before the first test. The last one is closed by `after`.
  await service?.close();
  service = await openService();
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

/**
 * Has no password, so a client made from it alone can't sign in, which the test about email
 * addresses relies on. The birthday has a day and a month but no year, which must be accepted.
 */
const RECORD = {
  first: 'Ada',
  last: 'Lovelace',
  client_business_name: 'Engines',
  email: 'ada@example.com',
  phone1: '0491 570 006',
  phone2: '0491 570 007',
  emergency_contact: 'Byron',
  birthday_day: '10',
  birthday_month: '12',
  birthday_year: null,
  address: '1 High Street',
  city: 'Perth',
  state: 'WA',
  zip: '6000',
  status: 'lead',
  occupation: 'Mathematician',
  default_session_cost: 65.5,
  important_notes: 'Left-handed',
  gender: 'Female',
};
/**
 * Saved by a request of its own, `edit_client_fields`, but read back with the rest of the record.
 */
const GOALS = {
  goals: 'Run',
  injuries: 'Knee',
  medical_conditions: 'Asthma',
  plan: 'Twice a week',
  nutrition: 'Less sugar',
};
const BILLING = {
  billing_address: 'Studio 4',
  billing_city: 'Fremantle',
  billing_state: 'WA',
  billing_zip: '6160',
  use_billing_address: 1,
};

it("saves all of a client's details, and the client can sign in with the chosen password", async () => {
  // Some values come back in another form than they are sent: the text '1' as the number 1, and
  // trainer 0 as null.
  const { new_id: id } = await owner.set('client', {
    ...RECORD,
    business_name_receipt_enabled: '1',
    trainer_id: 0,
    is_not_suspended_account: 1,
    password: 'k4w9tz2m',
  });
  assert.ok((await owner.set('edit_client_fields', { ...GOALS, client_id: id })).success);
  assert.ok((await owner.set('client_billing_address', { ...BILLING, cid: id })).success);

  const wanted = {
    ...RECORD,
    ...GOALS,
    ...BILLING,
    business_name_receipt_enabled: 1,
    trainer_id: null,
    client_login_status: 'Activated',
  };
  const found = await owner.get('client_info', { client_id: id });
  // Laying the wanted values over the record changes nothing only if it has them all already.
  // Further fields in the reply are allowed.
  assert.deepEqual({ ...found, ...wanted }, found);
  // Searches the whole reply as text, so the password can't be hiding in any field.
  assert.equal(JSON.stringify(found).includes('k4w9tz2m'), false);
  const { result } = await service.visitor.login({ email: RECORD.email, password: 'k4w9tz2m' });
  assert.ok(result.token);

  // Fields missing from the request stay unchanged.
  await owner.set('client', { cid: id, birthday_day: '', birthday_month: '', is_not_suspended_account: 0 });
  const changed = await owner.get('client_info', { client_id: id });
  assert.deepEqual(
    [changed.first, changed.goals, changed.birthday_day, changed.client_login_status],
    ['Ada', 'Run', null, 'Inactive'],
  );
  // The password is still the same, so it is the suspension that stops the login.
  assert.equal(
    (await service.visitor.login({ email: RECORD.email, password: 'k4w9tz2m' })).result?.token,
    undefined,
  );
});

it('rejects an email address that another client signs in with, except in a family', async () => {
  // Differs from the address of the demo client by a capital and a space at the end. Both must be
  // ignored in the comparison.
  const email = 'Client@example.com ';
  const { new_id: id, ...made } = await owner.set('client', { ...RECORD, email: 'ada@example.com' });
  assert.ok(made.new_client);
  // The first request creates a client and the second changes one, as the rule holds for both.
  for (const request of [
    { ...RECORD, email },
    { cid: id, email },
  ])
    assert.match(
      (await owner.set('client', request)).errors,
      /\w+ \(active\) already signs in with this email/,
    );
  const before = await owner.get('clients');
  const other = await service.visitor.signIn('aaliyah.brooks@example.com');
  // The owner is told the name of the client who uses the address. A client gets a text that
  // starts with "Another client" instead.
  assert.match((await other.set('personal_info_set', { first: 'A', email })).error, /^Another client/);
  // Three refused requests must leave the list as it was.
  assert.deepEqual(await owner.get('clients'), before);

  // Allowed, as no login uses this address yet. Clients can also keep the address they have.
  assert.ok((await owner.set('client', RECORD)).new_id);
  const client = await service.visitor.signIn('client@example.com');
  const head = (await client.get('user_logined')).client_id;
  assert.ok((await owner.set('client', { cid: head, email, phone1: '1' })).new_client);
  await owner.set('add_family_account', { parent_client_id: head, first: 'Ida', last: 'Lindqvist' });
  const family: { id: string; first: string }[] = await owner.get('get_list_family_accounts', {
    client_id: head,
  });
  // The member may take the address that was refused above, because the client who signs in with
  // it is the head of the same family.
  const member = family.find(({ first }) => first === 'Ida')?.id;
  assert.ok((await owner.set('client', { cid: member, email })).new_client);
});

it('asks before a client with credits, money and a family is removed', async () => {
  const { new_id: client_id } = await owner.set('client', { ...RECORD, status: 'active' });
  await owner.set('add_family_account', { parent_client_id: client_id, first: 'Annabella', last: 'Byron' });
  const [{ id: package_id, name }] = await owner.get('services_packages');
  // The 10 sessions are the "10 left" in the warning below.
  const custom_fields = { count_sessions: 10, count_classes: 0, owing: 0 };
  await owner.set('assign_package', { client_id, package_id, custom_fields });
  await owner.set('payment', { client_id, type: 'cash', amount: 200, date: '2026-03-10' });

  // The right to edit clients isn't enough to give up a client's money, so this trainer is sent to
  // somebody else.
  const staff = await trainerWith(service.visitor, ['CLIENTS']);
  assert.match(String((await staff.remove('client', client_id)).error), /has money in credit\. Please ask/);
  const { error, result } = await owner.remove('client', client_id);
  assert.equal(
    error,
    `Ada Lovelace will lose <b>the package ${name} (10 left) and $200.00 in credit</b>.<br/>` +
      "<b>Annabella Byron</b> will no longer be in a family, which can't be undone. They can only sign in with a login of their own.",
  );
  // Sending back what the warning showed proves that the person has read it.
  const seen = { owing_seen: result.client.owing, losses_seen: result.client.losses };
  // Another $5.00 makes the credit $205.00. The losses seen are then out of date, so the removal
  // is refused once more with the new amount.
  await owner.set('payment', { client_id, type: 'cash', amount: 5, date: '2026-03-10' });
  const again = await owner.ask('delete', 'client', { delete_id: client_id, ...seen });
  assert.match(String(again.error), /\$205\.00/);
  const { losses: losses_seen } = again.result.client;
  // The losses now match the latest warning, and the removal goes through.
  const { result: done } = await owner.ask('delete', 'client', { delete_id: client_id, losses_seen });
  assert.deepEqual(done, { success: true });
});

it('a removed client also loses what they have paid for upcoming bookings', async () => {
  // The part before the T is the day in UTC, one day from now.
  const [tomorrow] = new Date(Date.now() + 86_400_000).toISOString().split('T');
  const login = { email: 'grace@example.com', password: demoPassword, is_not_suspended_account: 1 };
  const { new_id: client_id } = await owner.set('client', { ...RECORD, ...login, status: 'active' });
  await owner.set('payment', { client_id, type: 'cash', amount: 20, date: '2026-03-10' });
  const { id: event_id } = await save(owner, newClass({ date: tomorrow }));
  const client = await service.visitor.signIn(login.email);
  // Uses up the whole $20.00. The warning must still name it, as the class it pays for hasn't
  // taken place.
  await client.set('client_do_class_booking', { event_id, mode: 'pay_with_incredit' });
  assert.match(String((await owner.remove('client', client_id)).error), /will lose <b>\$20\.00 in credit/);
});

it("a family follows its master account's status and trainer, unless they differ", async () => {
  const { new_id: head } = await owner.set('client', { ...RECORD, status: 'active' });
  const family = async (): Promise<{ id: string; first: string; status: string; trainer_id: string }[]> =>
    (await owner.get('clients')).filter(
      (client: { parent_family_account_id: string }) => client.parent_family_account_id === head,
    );
  for (const first of ['Ed', 'Una', 'Zoe'])
    await owner.set('add_family_account', { parent_client_id: head, first, last: 'Moss' });
  // Relies on the list keeping the order in which the members were added: Ed, Una, Zoe.
  const [ed, una] = await family();
  const [trainer, other, third] = (await owner.get('trainers')).map(({ id }: { id: string }) => id);
  // Ed now differs in status and Una in trainer, while Zoe follows the head in both. The change to
  // the head below must therefore reach Una's status, Ed's trainer and both of Zoe's.
  await owner.set('client', { cid: ed?.id, status: 'lead' });
  await owner.set('client', { cid: una?.id, trainer_id: other });
  await owner.set('client', { cid: head, status: 'inactive', trainer_id: trainer });
  assert.deepEqual(
    (await family()).map(({ status, trainer_id }) => [status, trainer_id]),
    [
      ['lead', trainer],
      ['inactive', other],
      ['inactive', trainer],
    ],
  );
  // Ed now has the same status as the head, but by a choice of his own. When the head becomes
  // active again, he stays inactive, while Una and Zoe, who became inactive with the head, return
  // with it.
  await owner.set('client', { cid: ed?.id, status: 'inactive' });
  await owner.set('client', { cid: head, status: 'active' });
  assert.deepEqual(
    (await family()).map(({ status }) => status),
    ['inactive', 'active', 'active'],
  );
  // Gives the head one trainer after another, and reads the family's trainers at the end.
  const trainersAfter = async (...trainerIds: readonly string[]) => {
    for (const trainer_id of trainerIds) await owner.set('client', { cid: head, trainer_id });
    return (await family()).map(({ trainer_id }) => trainer_id);
  };
  // In between, the head has the same trainer as Una. Going back to the earlier trainer must still
  // leave Una with her own.
  assert.deepEqual(await trainersAfter(other, trainer), [trainer, other, trainer]);
  // Here the head moves on from the shared trainer to a third instead of going back, and Una goes
  // along.
  assert.deepEqual(await trainersAfter(other, third), [third, third, third]);
});

it('a parent who adds an inactive child again is told whom to ask', async () => {
  const mother = await service.visitor.signIn('client@example.com');
  const parent_client_id = (await mother.get('user_logined')).client_id;
  const child = { parent_client_id, first: 'Finn', last: 'Moss' };
  const list = async (): Promise<{ id: string; first: string }[]> =>
    owner.get('get_list_family_accounts', { client_id: parent_client_id });
  // A repeated request adds nobody.
  for (const request of [child, child]) assert.ok((await mother.set('add_family_account', request)).success);
  // The list includes the parent, so 2 means that Finn was added once.
  assert.equal((await list()).length, 2);
  const cid = (await list()).find(({ first }) => first === 'Finn')?.id;
  // A member can be inactive by status or by a suspended login. The second change makes the status
  // active again, so that the login alone is the reason.
  for (const change of [{ status: 'inactive' }, { status: 'active', is_not_suspended_account: 0 }]) {
    await owner.set('client', { cid, ...change });
    // The small letter and the added relationship must not make this a different child.
    const again = { ...child, first: 'finn', family_member_relationship: 'Son' };
    const { error } = await mother.set('add_family_account', again);
    assert.match(error, /already in your family, but inactive\. Please ask Northlane Strength/);
  }
  assert.equal((await list()).length, 2);
});

it("keeps a removed client's payments and charges, and deletes everything else", async () => {
  const head = (await owner.set('client', RECORD)).new_id;
  await owner.set('add_family_account', { parent_client_id: head, first: 'Annabella', last: 'Byron' });
  const members: { id: string }[] = await owner.get('get_list_family_accounts', { client_id: head });
  const member = members.find(({ id }) => id !== head)?.id;
  // Reduced to the client and the amount, so that the lists from before and after the removals can
  // be compared directly.
  const transactions = async (): Promise<{ client_id: string; amount: number }[]> =>
    (await owner.get('transactions', { transaction_client_id: [head, member] })).map(
      ({ client_id, amount }: { client_id: string; amount: number }) => ({ client_id, amount }),
    );
  // Each of the two is charged 45 and pays 30, so each owes 15. That makes four transactions in
  // all.
  for (const client_id of [head, member]) {
    await owner.set('payment', { client_id, type: 'cash', amount: 30, date: '2026-03-10' });
    await owner.set('client_charge', { client_id, charge: 45, created: '2026-03-09', description: 'Mat' });
    await owner.set('client_note', { client_id, note_body: 'Squats' });
  }
  const before = await transactions();
  assert.equal(before.length, 4);

  const remove = async (code: string, delete_id: unknown, owing_seen: number) =>
    (await owner.ask('delete', code, { delete_id, owing_seen })).result;
  assert.deepEqual(await remove('delete_family_account', member, 15), { success: true });
  // The head owes 30 by now: 15 of their own and the 15 left by the removed member. The
  // transactions themselves still belong to whoever made them.
  assert.deepEqual(await remove('client', head, 30), { success: true });
  assert.deepEqual(await transactions(), before);
  // The payment must still show the name, although the client's record is gone.
  const paid = await owner.get('payments', { filter_client_ids: [member] });
  assert.deepEqual(
    paid.map(({ client_name }: { client_name: string }) => client_name),
    ['Annabella Byron'],
  );
  // Notes aren't kept, and asking for those of a removed client is an error.
  assert.ok((await owner.get('get_client_notes', { client_id: head })).error);
});

it("shows what a family's past class costs once its package no longer renews", async () => {
  const client_id = (await owner.set('client', { first: 'Ada', last: 'Byron' })).new_id;
  await owner.set('add_family_account', { parent_client_id: client_id, first: 'Annabella', last: 'Byron' });
  const family: { id: string }[] = await owner.get('get_list_family_accounts', { client_id });
  const [{ id: package_id }] = await owner.get('services_packages');
  // One credit for two bookings: the package covers both as long as it renews. Without its owner
  // it doesn't, so one class at $20.00 is left to pay.
  const custom_fields = { count_classes: 1, count_sessions: 0, owing: 0 };
  await owner.set('assign_package', { client_id, package_id, renew: 1, custom_fields });
  // Two full days back, so the class is over in whatever time zone the tests run.
  const [date] = new Date(Date.now() - 2 * 24 * 60 * 60_000).toISOString().split('T');
  await save(owner, newClass({ date, clients: family.map(({ id }) => id) }));
  const { error } = await owner.ask('delete', 'client', { delete_id: client_id });
  assert.match(
    String(error),
    /^The family's bookings that use Ada Byron's credits will then cost \$20\.00\./,
  );
});

// Both cases have the same family and credits, and differ in who is removed and what that person
// then owes.
for (const [title, isChild, owing] of [
  ['lets either kind of credit pay for the past class of a removed client', false, 0],
  ["keeps both kinds of a family's credits if a child with a past class is removed", true, 20],
] as const)
  it(title, async () => {
    const client_id = (await owner.set('client', { first: 'Ada', last: 'Byron' })).new_id;
    await owner.set('add_family_account', { parent_client_id: client_id, first: 'Annabella', last: 'Byron' });
    const family: { id: string }[] = await owner.get('get_list_family_accounts', { client_id });
    // With `isChild` false this finds the client who owns the credits, and with true the other
    // member.
    const removed = family.find(({ id }) => (id !== client_id) === isChild)?.id;
    const [{ id: membership_id }] = await owner.get('services_memberships');
    const [{ id: package_id }] = await owner.get('services_packages');
    const [date] = new Date(Date.now() - 2 * 24 * 60 * 60_000).toISOString().split('T');
    // Used for the package and the membership alike, so the family has both kinds of credit for
    // classes.
    const credits = { owing: 0, count_classes: 5 };
    await owner.set('assign_package', { client_id, package_id, custom_fields: credits });
    const custom_fields = { ...credits, term_count: 8, ...each };
    const sale = { membership_id, start_date: date, payment_category_id: '', custom_fields };
    // A refused sale would leave just the package's credits, and the test would no longer cover
    // both kinds.
    assert.equal((await owner.set('assign_membership', { client_id, ...sale })).error, undefined);
    await save(owner, newClass({ date, clients: [removed] }));
    // The owner's credits would be lost with them, so they pay for the class and nothing is owed.
    // A child's removal leaves the credits to the family, so the child owes the 20.
    assert.equal((await owner.ask('delete', 'client', { delete_id: removed })).result.client.owing, owing);
  });

it('charges a removed client for past bookings, and keeps their attendance', async () => {
  const client = (await owner.set('client', { first: 'Ada', last: 'Lovelace' })).new_id;
  const other = (await owner.set('client', { first: 'Mary', last: 'Somerville' })).new_id;
  const [day] = new Date(Date.now() - 2 * 24 * 60 * 60_000).toISOString().split('T');
  const { id } = await save(owner, newClass({ date: day, clients: [client, other] }));
  const removal = { delete_id: client };
  const refusal = await owner.ask('delete', 'client', removal);
  // Ada's own place costs 20. Mary's place in the same class doesn't count.
  assert.equal(refusal.result.client.owing, 20);
  const text = "Ada Lovelace still owes <b>$20.00</b> for past bookings that aren't reconciled yet.";
  assert.equal(refusal.error, text);
  await owner.set('client_charge', { client_id: client, charge: 15, created: day, description: 'Mat' });
  const { error } = await owner.ask('delete', 'client', removal);
  // The mat adds 15, so the text names $35.00 in all and the $20.00 for bookings as a part of it.
  // The dollar signs are taken literally, as a search for plain text has no groups to refer to.
  assert.equal(error, text.replace('$20.00</b>', '$35.00</b>, including $20.00'));
  // A refused removal charges nothing.
  assert.deepEqual(
    (await read(owner, id)).event_clients.map(({ charged }) => charged),
    [0, 0],
  );
  // Repeating the 35 confirms the removal, which then charges Ada for the class. Mary's booking
  // must stay uncharged.
  await owner.ask('delete', 'client', { ...removal, owing_seen: 35 });
  const left = await read(owner, id);
  assert.deepEqual(
    left.event_clients.map(({ charged, client_info }) => [client_info.first, charged]),
    [
      ['Ada', 20],
      ['Mary', 0],
    ],
  );
  // The 15 for the mat and the 20 for the class.
  assert.equal((await owner.get('transactions', { transaction_client_id: [client] })).length, 2);
  const { clients } = await owner.get('get_event_clients_attendance', { event_id: id });
  assert.equal(clients[0].client_name, 'Ada Lovelace');
  // The removed client stays charged, as they couldn't be charged again.
  for (const code of ['finish_event_reconcile', 'unreconcile_event']) await owner.set(code, { event_id: id });
  assert.deepEqual(
    (await read(owner, id)).event_clients.map(({ charged }) => charged),
    [20, 0],
  );
  // The app saves the class without the removed client, who stays in it.
  await save(owner, unchangedEvent(left, { clients: [other] }));
  // Ada is not only kept but also stays in first place.
  assert.deepEqual(idsIn(await read(owner, id)), [client, other]);
});

it("lets clients change their contact details, but not their name or family's email", async () => {
  const client = await service.visitor.signIn('client@example.com');
  const before = await client.get('personal_info_get');
  const change = { first: 'Other', last: 'Name', address: '1 New Street' };
  // The request succeeds although it contains a name. The name is ignored, and the address is
  // saved.
  assert.equal((await client.set('personal_info_set', change)).success, true);
  assert.deepEqual(await client.get('personal_info_get'), { ...before, address: '1 New Street' });
  for (const email of ['', 'nowhere'])
    assert.ok((await client.set('personal_info_set', { email })).error, `"${email}"`);

  // A login that several family members share answers with the list of them, and each is then
  // signed in by id.
  const { result } = await service.visitor.login({ email: 'family@example.com', password: demoPassword });
  const family: { client_id: string }[] = result.family_clients;
  const signedIn = await Promise.all(
    family.map(({ client_id }) =>
      service.visitor.signIn('family@example.com', { family_client_id: client_id }),
    ),
  );
  const users = await Promise.all(signedIn.map((one) => one.get('user_logined')));
  // `Promise.all` keeps the order, so a position in `users` is also the right one in `signedIn`.
  // If no member has a master account, the index is -1 and the next check fails.
  const member = signedIn[users.findIndex((user) => user.parent_family_account_id)];
  assert.ok(member);
  const own = await member.get('personal_info_get');
  // The email address is passed over without an error, while the phone number from the same
  // request is saved.
  await member.set('personal_info_set', { email: 'mine@example.com', phone2: '1' });
  assert.deepEqual(await member.get('personal_info_get'), { ...own, phone2: '1' });
});
