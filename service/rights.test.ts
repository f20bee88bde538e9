/*
 * Checks what clients, trainers with different rights and other businesses can read and change, by
 * sending requests as signed-in visitors and looking at the replies. The owner's view serves as
 * the reference: it supplies ids, sets up data and shows whether a refused change left a trace.
 * One service and three logins are shared by the tests, and changes stay in place for those that
 * follow. The order therefore matters, above all for the staff login, which loses its rights and
 * is deactivated along the way.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { demoPassword } from './demo/logins.ts';
import { newClass, save } from './testing/events.ts';
import { openService, trainerWith, type Visitor } from './testing/service.ts';

interface Person {
  readonly id: string;
  readonly email: string;
  /**
   * Null also counts as not assigned to the staff trainer in the comparisons below.
   */
  readonly trainer_id: string | null;
}

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let staff: Visitor;
let client: Visitor;
let allClients: readonly Person[];
let staffId: string;
let clientId: string;

before(async () => {
  // A Tuesday, so that there are bookings in the days before and after.
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  const { visitor } = service;
  [owner, staff, client] = [
    await visitor.signIn('owner@example.com'),
    await visitor.signIn('staff@example.com'),
    await visitor.signIn('client@example.com'),
  ];
  // Read once, before the tests add anyone. The expected lists are built from it, so a client who
  // is assigned to the staff trainer later would be missing there.
  allClients = await owner.get('clients');
  staffId = (await staff.get('user_logined')).trainer_id;
  clientId = (await client.get('user_logined')).client_id;
});
after(() => service.close());

/**
 * True if the service refuses the request itself. An ended login also gives an error, but with an
 * error_code such as 403, and must not pass for a missing right.
 */
const isRefused = async (reply: Promise<{ error?: unknown; error_code?: unknown }>) => {
  const { error, error_code } = await reply;
  return Boolean(error) && error_code === undefined;
};

describe('a client', () => {
  it('can only read their own data', async () => {
    // The note is written first, so that the empty one in the client's reply shows that it was
    // withheld, not that there was none.
    await owner.set('client', { cid: clientId, important_notes: 'Often late' });
    const [own, ...others] = await client.get('clients');
    assert.deepEqual([own.id, own.important_notes, own.custom_fields, others], [clientId, '', {}, []]);
    const other = allClients.find(({ id }) => id !== clientId)?.id;
    // The requests start together and are awaited below. Each one names another client, either as
    // the subject or as the parent of a family.
    const attempts = [
      client.ask('get', 'clientsummary', { summary_client_id: other }),
      client.ask('get', 'get_list_family_accounts', { client_id: other }),
      client.ask('get', 'get_communication_preferences', { client_id: other }),
      client.ask('get', 'answers_questions', { cid: other }),
      client.ask('set', 'add_family_account', {
        add_family_account: { parent_client_id: other, first: 'A' },
      }),
      client.ask('set', 'answers_questions', {
        answers_questions: { client_id: other, quests_answers: '[]' },
      }),
      client.remove('client_photo', other),
      client.remove('delete_family_account', other),
    ];
    for (const attempt of attempts) assert.ok(await isRefused(attempt));
  });

  it("can't use the requests of the business, nor change what both can read", async () => {
    const attempts = [
      client.ask('get', 'client_info', { client_id: clientId }),
      client.ask('get', 'get_client_notes', { client_id: clientId }),
      client.ask('get', 'services_products', {}),
      client.ask('set', 'client', { client: { cid: clientId, default_session_cost: 1 } }),
      client.ask('set', 'trainer', { trainer: { first_name: 'A', last_name: 'B' } }),
      client.ask('set', 'client_area_settings', { client_area_settings: { disabled: 1 } }),
      client.ask('set', 'store_types_order', { store_types_order: { data: [] } }),
      client.ask('set', 'service_categories', { service_categories: { service: 'workout', name: 'Mine' } }),
    ];
    for (const attempt of attempts) assert.ok(await isRefused(attempt));
    // The exact list of keys makes the test fail as soon as clients receive one more field about
    // trainers.
    assert.deepEqual(Object.keys((await client.get('trainers'))[0]).sort(), [
      'avatar_color',
      'first_name',
      'id',
      'is_deactivated',
      'is_owner',
      'last_name',
      'photo',
      'pt_id',
    ]);
  });
});

it("only trainers with the clients right can read clients' answers about their health", async () => {
  const { result } = await service.visitor.login({
    email: 'freelance@example.com',
    password: 'korvanta-demo',
  });
  // This login belongs to more than one account, so the reply lists the further trainers, and
  // signing in needs the id of one of them.
  const [{ id }] = result.additional_trainers;
  const onCalendar = await service.visitor.signIn('freelance@example.com', { additional_trainer_id: id });
  // Shows that there are answers to read, without which the refusal below would prove little.
  assert.ok((await owner.get('answers_questions', { cid: clientId })).quests_builder_answer);
  assert.ok(await isRefused(onCalendar.ask('get', 'answers_questions', { cid: clientId })));
});

it('clients can add family members unless the business forbids it', async () => {
  const add = (first = 'A') =>
    client.set('add_family_account', { parent_client_id: clientId, first, last: 'B' });
  const count = async () => (await client.get('get_list_family_accounts')).length;
  // A first name of just a space counts as missing.
  assert.ok((await add(' ')).error);
  // Both parents add the same child, but only one record is created.
  for (let parent = 1; parent <= 2; parent++) assert.equal((await add()).success, true);
  // The list includes the client's own record, so one child makes 2.
  assert.equal(await count(), 2);
  for (let more = 1; more < 20; more++) await add(`A${more}`);
  // 19 more names give 20 members, and the client's own record makes 21. That is the limit, so the
  // next name is refused.
  assert.equal(await count(), 21);
  assert.match((await add('C')).error, /20 family members/);
  await owner.set('my_website_settings', { disallow_clients_adding_family_members: 1 });
  // The name already exists, and adding it again succeeded above. Now the setting refuses even
  // that.
  assert.ok((await add()).error);
  // Skips the client's own record, which comes first.
  const [, member] = await client.get('get_list_family_accounts');
  assert.ok(await isRefused(client.remove('delete_family_account', member.id)));
});

it('only the master account can add and remove family members', async () => {
  const { result } = await service.visitor.login({ email: 'family@example.com', password: demoPassword });
  // Relies on the order of the demo family: the main account comes first. The second person signs
  // in and tries to remove the third.
  const [main, grace, samuel] = result.family_clients.map((one: { client_id: string }) => one.client_id);
  const member = await service.visitor.signIn('family@example.com', { family_client_id: grace });
  const names = { parent_client_id: main, first: 'A', last: 'B' };
  assert.ok((await member.set('add_family_account', names)).error);
  assert.ok(await isRefused(member.remove('delete_family_account', samuel)));
});

describe('a trainer limited to assigned clients', () => {
  it("can't see other clients", async () => {
    const seen: readonly Person[] = await staff.get('clients');
    // Compares the order as well as the ids, so both lists have to be sorted alike.
    assert.deepEqual(
      seen.map(({ id }) => id),
      allClients.filter(({ trainer_id }) => trainer_id === staffId).map(({ id }) => id),
    );
    const own = seen[0];
    const other = allClients.find(({ trainer_id }) => trainer_id !== staffId);
    assert.ok(own && other);
    // The request works for an own client, so the refusals below are due to the client and not to
    // the request.
    assert.equal((await staff.get('client_info', { client_id: own.id })).id, own.id);
    for (const code of ['client_info', 'get_client_notes', 'client_events_upcoming', 'client_products']) {
      assert.ok(await isRefused(staff.ask('get', code, { client_id: other.id })), code);
    }
    // Clients of other trainers take part in these bookings, but without a name.
    const bookings = JSON.stringify(await staff.get('client_events_past', { client_id: own.id }));
    // Clients without an email are left out because every text includes an empty string, and they
    // would seem to be found.
    const strangers = allClients.filter(({ trainer_id, email }) => email && trainer_id !== staffId);
    assert.deepEqual(
      strangers.filter(({ email }) => bookings.includes(email)),
      [],
    );
  });

  it('can only change what their rights allow', async () => {
    const attempts = [
      staff.ask('set', 'trainer', {
        trainer: { id: staffId, first_name: 'A', last_name: 'B', permissions: { SETTINGS: 1 } },
      }),
      staff.ask('set', 'deactivate_trainer', { deactivate_trainer: { id: staffId, is_deactivated: 1 } }),
      staff.ask('set', 'settings', { settings: { mode: 'calendar_settings' } }),
      staff.ask('set', 'event_location', { event_location: { name: 'Roof' } }),
      staff.ask('set', 'service_product', { service_product: { name: 'Chalk' } }),
      staff.ask('set', 'notify_clients', { notify_clients: { action: 'edit', sms: 1 } }),
    ];
    for (const attempt of attempts) assert.ok(await isRefused(attempt));
    const { organization } = await staff.get('user_profile');
    const personal = { first: 'Jessica', last: 'Tran' };
    // Sends the business details along with the personal ones. Unchanged details are accepted from
    // a trainer without the right to edit them, and a different business name is refused.
    const save = (changes: object) =>
      staff.set('update_user_profile', { personal, organization: { ...organization, ...changes } });
    assert.equal((await save({})).success, true);
    assert.ok((await save({ business_name: 'Mine now' })).error);
  });

  it("can't send text messages, which cost the business money", async () => {
    const clerk = await trainerWith(service.visitor, ['CLIENTS']);
    const write = (mode: string) =>
      clerk.set('send_message_to_client', { client_id: clientId, mode, subject: 'Hi', message: 'See you' });
    assert.ok((await write('email')).success);
    // The same trainer and the same client as for the email, so only the mode can be the reason.
    assert.match((await write('sms')).error, /not allowed/);
  });

  it('changes the clients of a booking without removing hidden ones', async () => {
    const [own] = await staff.get('clients');
    const upcoming: { id: string; trainer_id: string; event_clients: { client_id: string }[] }[] =
      Object.values(await staff.get('client_events_upcoming', { client_id: own.id }));
    // The bookings of an own client can belong to other trainers. This one has to be the staff
    // trainer's.
    const event = upcoming.find(({ trainer_id }) => trainer_id === staffId);
    assert.ok(event);
    const ids = event.event_clients.map(({ client_id }) => client_id);
    // The ids of clients who are assigned to someone else or to nobody.
    const hidden = ids.filter((id) => allClients.find((other) => other.id === id)?.trainer_id !== staffId);
    // Without a hidden client in the booking, the rest of the test would pass without checking
    // anything.
    assert.ok(hidden.length > 0);
    // An empty list asks to remove everyone, but it can only stand for the clients this trainer
    // sees.
    assert.equal((await staff.set('clients_event', { event_id: event.id, client_ids: [] })).success, true);
    const [first] = hidden;
    // Read by the owner through one of the hidden clients, since the staff trainer's view might
    // not tell the whole truth. Only the hidden ones remain, in their old order.
    const after = (await owner.get('client_events_upcoming', { client_id: first }))[event.id];
    assert.deepEqual(
      after.event_clients.map(({ client_id }: { client_id: string }) => client_id),
      hidden,
    );
  });

  it("can edit trainers with the right to do so, but can't give themselves rights", async () => {
    const manager = await trainerWith(service.visitor, ['PERMISSIONS']);
    const self = (await manager.get('user_logined')).trainer_id;
    const trainers: { id: string; is_owner: number }[] = await manager.get('trainers');
    // Sends the whole trainer with a new set of permissions. Rights that aren't named are taken
    // away, so save(id) without any removes them all.
    const save = (id: string, ...permissions: string[]) =>
      manager.set('trainer', {
        ...trainers.find((trainer) => trainer.id === id),
        permissions: Object.fromEntries(permissions.map((permission) => [permission, 1])),
      });
    assert.match((await save(self, 'PERMISSIONS', 'FINANCES')).error, /don't have yourself/);
    const login = { first_name: 'A', last_name: 'B', email: 'a.b@example.com', login_enabled: 1 };
    // Creating a trainer with a right one lacks would be a way around the rule above, so it is
    // refused too.
    assert.match(
      (await manager.set('trainer', { ...login, permissions: { SETTINGS: 1 } })).error,
      /yourself/,
    );
    const known = trainers.find(({ id }) => id === staffId);
    const permissions = { CLIENTS: 1, ONLY_SHOW_ASSIGNED_CLIENTS_INFO: 1 };
    // The permissions are the same as in the successful save below, which leaves the password or
    // email as the reason for the refusal.
    for (const change of [{ password: 'korvanta-new' }, { email: 'mine@example.com' }])
      assert.match(
        (await manager.set('trainer', { ...known, ...change, permissions })).error,
        /the login of/,
      );

    assert.equal((await save(self, 'PERMISSIONS')).success, true);
    // These rights go beyond the one this manager was created with. Saving them again for a
    // trainer who has them is no grant, so it succeeds.
    assert.equal((await save(staffId, 'CLIENTS', 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO')).success, true);
    assert.ok(await isRefused(manager.ask('get', 'balances', {})));

    // With its remaining rights, this login could be taken over.
    await save(staffId);
    const taken = await manager.set('trainer', { ...known, password: 'korvanta-new', permissions: {} });
    assert.match(taken.error, /the login of/);
    // Deactivating and removing follow the same rule as the login: the rights that were just taken
    // away still count.
    assert.match((await manager.set('deactivate_trainer', { id: staffId, is_deactivated: 1 })).error, /more/);
    assert.match(String((await manager.remove('trainer', staffId)).error), /more permissions/);
  });

  it("can't take over a login by removing its rights first", async () => {
    // The two differ by FINANCES alone. The test follows this right: the strong trainer grants it,
    // the weak one removes it, and the login must stay out of the weak one's reach.
    const strong = await trainerWith(service.visitor, ['PERMISSIONS', 'FINANCES', 'REPORTING']);
    const weak = await trainerWith(service.visitor, ['PERMISSIONS', 'REPORTING']);
    const login = { first_name: 'Tom', last_name: 'Hale', email: 'tom.hale@example.com', login_enabled: 1 };
    const { id } = await owner.set('trainer', { ...login, permissions: { REPORTING: 1 } });
    // Every save includes the same name and email, so that only the permissions and the password
    // vary.
    const save = (by: Visitor, permissions: object, password = '') =>
      by.set('trainer', { id, ...login, permissions, password, trainer_password_option: 'set_password' });
    assert.ok((await save(strong, { REPORTING: 1, FINANCES: 1 })).success);
    // First removes FINANCES, then REPORTING as well. Both saves are allowed, but the next line
    // shows that they don't open up the login.
    for (const permissions of [{ REPORTING: 1 }, {}]) assert.ok((await save(weak, permissions)).success);
    assert.match((await save(weak, {}, 'korvanta-new')).error, /the login of/);
    // Saving other changes doesn't affect the rights that were removed before.
    for (const by of [owner, strong]) assert.ok((await save(by, {})).success);
    // Repeated after the saves of the owner and the strong trainer. They found no rights to
    // remove, so they didn't confirm the earlier removal either.
    for (const change of [{ password: 'korvanta-new' }, { email: 'mine@example.com' }])
      assert.match(
        (await weak.set('trainer', { id, ...login, permissions: {}, ...change })).error,
        /the login of/,
      );
    assert.match(String((await weak.remove('trainer', id)).error), /more permissions/);
    // A trainer who has the right can remove it for good.
    for (const permissions of [{ FINANCES: 1 }, {}]) assert.ok((await save(strong, permissions)).success);
    // The strong trainer granted FINANCES again and removed it, and nothing is left that the weak
    // one lacks. The password that was refused above is now accepted.
    assert.ok((await save(weak, {}, 'korvanta-new')).success);
  });

  it("is signed out when deactivated, and can't remove or deactivate the owner", async () => {
    const manager = await service.visitor.signIn('manager@example.com');
    const ownerId = (await owner.get('user_logined')).account_owner_trainer_id;
    assert.ok(await isRefused(manager.remove('trainer', ownerId)));
    assert.ok(
      await isRefused(
        manager.ask('set', 'deactivate_trainer', { deactivate_trainer: { id: ownerId, is_deactivated: 1 } }),
      ),
    );
    // Has to come after all tests that use the staff login. From here on its requests fail with
    // error_code 403, even though it was signed in before.
    await manager.set('deactivate_trainer', { id: staffId, is_deactivated: 1 });
    assert.equal((await staff.ask('get', 'clients', {})).error_code, 403);
  });
});

it("trainers without the clients right can't see or change clients' plans", async () => {
  const calendarOnly = await trainerWith(service.visitor, ['CALENDAR_OWN_EDIT']);
  const exercises = { 1: [{ name: 'Squat' }] };
  const { workout_id } = await owner.set('qz_workout', { qz_workout_name: 'Theirs', exercises });
  await owner.set('workout_recurring', { client_ids: [clientId], workout_id });
  const event = await save(owner, newClass());
  // Gives the event the workout too, so that there is a copy in which an unwanted change would
  // show.
  await owner.set('assign_workout', { type: 'event', workout_ids: [workout_id], event_ids: [event.id] });
  const qzworkout = { workout_id, qz_workout_name: 'Changed' };
  // Asks to change the template together with everything it was assigned to. The reply isn't
  // checked; what counts is that the event still has the old name.
  await calendarOnly.set('qz_workout', { qzworkout, edit_workout_template_sync_assigns: 1 });
  assert.equal((await owner.get('event_workouts', { event_id: event.id }))[0].name, 'Theirs');

  // Now only the client still has it.
  await owner.remove('workout', workout_id);
  const [{ id: nutrition_id }] = await owner.get('client_nutrition_plans', { client_id: clientId });
  const reads = [
    ['nutrition_plan_details', { nutrition_id }],
    ['workout_exercises', { get_params: { workout_id } }],
  ] as const;
  // Each request is sent twice: the trainer is refused, and the client, whose plan it is, gets an
  // answer. The second part shows that the plan still exists.
  for (const [code, request] of reads) {
    assert.ok(await isRefused(calendarOnly.ask('get', code, request)), code);
    assert.ok(await client.get(code, request), code);
  }
  // These exports are plain addresses outside the request interface, so they have to check the
  // rights themselves. The token is added to each one below.
  const files = [
    `/pts/clientnutrition/export/?id=${nutrition_id}`,
    `/pts/clientworkout/export/?wid=${workout_id}`,
    `/pts/qzworkouts/download-pdf/?workout_id=${workout_id}`,
    `/pts/qzworkouts/export-qz-workout/?workout_id=${workout_id}`,
  ];
  const other = await service.visitor.signIn('aaliyah.brooks@example.com');
  for (const file of files) {
    const statuses = [client, calendarOnly, other].map(
      async ({ token }) => (await fetch(`${service.url}${file}&t=${token}`)).status,
    );
    // Promise.all keeps the order: the client gets the file, while the trainer without the clients
    // right and another client get 404.
    assert.deepEqual(await Promise.all(statuses), [200, 404, 404], file);
  }
});

it('refuses requests that would keep other users waiting', async () => {
  const workout_ids: string[] = (await owner.get('workouts')).map(({ id }: { id: string }) => id);
  const [{ id: ingredient_id }] = await owner.get('food_items', { limit: 1 });
  // 21 exercises with 100 sets each make 2100, just over the limit of 2000.
  const squats = Array.from({ length: 21 }, () => ({ name: 'Squat', exercise_sets: Array(100).fill([]) }));
  // Used in six meals below, which makes 1200 foods where 1000 are allowed.
  const items = Array(200).fill({ ingredient_id, amount: 1 });
  const daily = ['0', '1', '2', '3', '4', '5', '6'];
  // Multiplies every client by every workout and all seven days. Each list is harmless alone, so
  // the limit has to apply to the product.
  const toAll = {
    type: 'client',
    client_ids: allClients.map(({ id }) => id),
    workout_ids,
    assigned_days: Object.fromEntries(workout_ids.map((id) => [id, daily])),
  };
  const requests = [
    ['qz_workout', { qz_workout_name: 'Endless', exercises: { 1: squats } }, /at most 2000 sets/],
    ['nutrition_plan', { name: 'Endless', meal: Array(6).fill({ name: 'A', items }) }, /at most 1000 foods/],
    ['assign_workout', toAll, /too much at once/],
  ] as const;
  for (const [code, request, reason] of requests)
    assert.match((await owner.set(code, request)).error, reason);

  // 40,000 lines of notes. The workout itself can be saved, as its id is used below, and only the
  // PDF is refused.
  const long = { qz_workout_name: 'Long', qz_start_notes: 'a\n'.repeat(40_000) };
  const plan = await owner.set('qz_workout', { ...long, exercises: { 1: [{ name: 'Squat' }] } });
  const file = `/pts/qzworkouts/download-pdf/?workout_id=${plan.workout_id}&t=${owner.token}`;
  assert.equal(await (await fetch(service.url + file)).text(), 'This is too long for a PDF.');
});

it("a business can't access the records of another", async () => {
  // The login has access to more than one business. Signing in with the id of the first one makes
  // this visitor a stranger to the owner's records.
  const [{ id: pt }] = (
    await service.visitor.login({ email: 'chain@example.com', password: 'korvanta-demo' })
  ).result.extra_pts;
  const neighbour = await service.visitor.signIn('chain@example.com', { extra_pt_id: pt });
  // An id that really exists, so that the refusals aren't about an unknown product.
  const [product] = await owner.get('services_products');
  assert.ok(await isRefused(neighbour.ask('get', 'client_info', { client_id: clientId })));
  assert.ok(await isRefused(neighbour.remove('service_product', product.id)));
  assert.ok(
    await isRefused(
      neighbour.ask('set', 'service_product', { service_product: { id: product.id, name: 'Mine' } }),
    ),
  );
  // Neither the removal nor the new name took effect: the product is still the first in the
  // owner's list.
  assert.equal((await owner.get('services_products'))[0].name, product.name);
});
