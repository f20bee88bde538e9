/*
 * Runs the service through its public codes, signed in as a trainer or a client, and checks what
 * later reads return. One service, one trainer and up to six clients are set up once and shared by
 * the tests, along with a clock that the service reads through a callback. Apart from the last
 * test, which reads the workouts of a sample client, each one begins with a new plan and looks
 * only at rows of that plan, so earlier assignments to the same clients don't disturb it. A test
 * that moves the clock must put it back, as the expected days count from 10 March 2026.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

/**
 * The fields of a list row that the tests read. `id` is the plan's and repeats on every day of it,
 * while `assign_id` identifies a single day.
 */
interface Row {
  readonly id: string;
  readonly name: string;
  readonly assign_id: string;
  readonly assigned_date: string | null;
  readonly is_active: boolean;
  readonly is_recurring: number;
}

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let clients: readonly { readonly id: string; readonly email: string }[];
/** A Tuesday. */
let now = new Date(2026, 2, 10, 8);

// The sample client is left out because the last test compares that account's own data.
before(async () => {
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  const all: typeof clients = await owner.get('clients');
  clients = all.filter(({ email }) => email !== 'client@example.com').slice(-6);
});
after(() => service.close());

/** A plan without clients. */
async function newPlan(name = 'Odd'): Promise<string> {
  // One exercise is enough to tell versions apart: a copy that still says "Squat" has not been
  // changed.
  const exercises = { '1': [{ name: 'Squat' }] };
  return (await owner.set('qz_workout', { qz_workout_name: name, exercises })).workout_id;
}
/**
 * Assigns to the first client by default. `fields` is spread last, so a test can pass other
 * `client_ids`.
 */
const assign = (workout_id: string, fields: object) =>
  owner.set('workout_recurring', { client_ids: [clients[0]?.id], workout_id, ...fields });
/**
 * The service returns all workouts of the client, so they are narrowed down to the plan here.
 */
const rowsOf = async (workout_id: string, client_id = clients[0]?.id): Promise<Row[]> =>
  (await owner.get('client_workouts', { client_id })).filter(({ id }: Row) => id === workout_id);
const daysOf = async (workout_id: string, client_id?: string) =>
  (await rowsOf(workout_id, client_id)).map(({ assigned_date }) => assigned_date);
/**
 * With a `workout_assign_id` this reads the client's copy for that day, without one the plan in
 * the library.
 */
const exercisesOf = async (get_params: object): Promise<string[]> =>
  (await owner.get('workout_exercises', { get_params })).map(({ name }: Row) => name);

it('assigns a plan on the days chosen in the form', async () => {
  // `repeat_on` is sent with every kind of repeat, but `scheduleIn` uses it for monthly ones only.
  const start = { workout_start_date: '2026-03-10', 'is-recurring': 1, repeat_on: 1, frequency: 1 };
  // Form fields and the days expected from them. For "Mondays and Thursdays", day 1 is a Monday
  // and 4 a Thursday: from Tuesday 10 March that gives the 12th, 16th, 19th and 23rd, so the start
  // is skipped if it doesn't fit, and the end date still counts.
  const cases: Readonly<Record<string, readonly [object, readonly (string | null)[]]>> = {
    'no day': [{ repeat_unlimited: 1 }, [null]],
    'one day': [{ ...start, 'is-recurring': 0 }, ['2026-03-10']],
    'Mondays and Thursdays, not the Tuesday on which it starts': [
      { ...start, repeatype: 'weekly', repeat_days: ['1', '4'], end_date: '2026-03-23' },
      ['2026-03-12', '2026-03-16', '2026-03-19', '2026-03-23'],
    ],
    'every other week, whatever the frequency says': [
      { ...start, repeatype: 'fortnightly', frequency: 5, repeat_days: ['2'], end_date: '2026-04-08' },
      ['2026-03-10', '2026-03-24', '2026-04-07'],
    ],
    'every other Monday, the first of them in the next week': [
      { ...start, repeatype: 'fortnightly', repeat_days: ['1'], end_date: '2026-04-01' },
      ['2026-03-16', '2026-03-30'],
    ],
    'every third day, even when the clocks change': [
      {
        ...start,
        workout_start_date: '2026-03-27',
        repeatype: 'daily',
        frequency: '3',
        end_date: '2026-04-02',
      },
      ['2026-03-27', '2026-03-30', '2026-04-02'],
    ],
    'the 5th of a month': [
      { ...start, repeatype: 'monthly', repeat_on: '05', repeat_days: [], end_date: '2026-05-31' },
      ['2026-04-05', '2026-05-05'],
    ],
    'the last day of a short month': [
      {
        ...start,
        workout_start_date: '2026-04-30',
        repeatype: 'monthly',
        repeat_on: '31',
        end_date: '2026-05-31',
      },
      ['2026-04-30', '2026-05-31'],
    ],
    'every year, and once when the frequency is empty': [
      { ...start, repeatype: 'yearly', frequency: '', end_date: '2027-03-10' },
      ['2026-03-10', '2027-03-10'],
    ],
  };
  for (const [name, [fields, days]] of Object.entries(cases)) {
    // A new plan per case, since days left from the case before would count as already assigned.
    const plan = await newPlan();
    assert.equal((await assign(plan, fields)).success, true, name);
    assert.deepEqual(await daysOf(plan), days, name);
    // The response was lost, and the trainer tries again.
    await assign(plan, fields);
    // `assignedOf` finds the days of the first attempt, also the undated one as long as it isn't
    // recorded, so nothing is doubled.
    assert.deepEqual(await daysOf(plan), days, name);
  }
  const plan = await newPlan();
  // The less obvious ones: daily until 1 March ends before it starts, daily without an end date is
  // not marked as endless either, Mondays from Tuesday 10 to Friday 13 March don't exist, and a
  // start in 2017 is over a year ago.
  for (const invalid of [
    { client_ids: [] },
    { workout_start_date: 'soon' },
    { ...start, repeatype: 'hourly' },
    { ...start, repeatype: 'daily', end_date: '2026-03-01' },
    { ...start, repeatype: 'daily' },
    { ...start, repeatype: 'weekly', repeat_days: ['1'], end_date: '2026-03-13' },
    { ...start, repeatype: 'daily', workout_start_date: '2017-03-10', end_date: '2026-03-20' },
  ])
    assert.ok((await assign(plan, invalid)).error, JSON.stringify(invalid));
  // A refused request must not leave some of its days behind.
  assert.deepEqual(await daysOf(plan), []);
});

it('moves one day of one client and leaves the others', async () => {
  const plan = await newPlan();
  const client_ids = clients.map(({ id }) => id);
  const days = ['2026-03-10', '2026-03-17', '2026-03-24'];
  await assign(plan, {
    client_ids,
    workout_start_date: days[0],
    'is-recurring': 1,
    repeatype: 'weekly',
    repeat_days: ['2'],
    end_date: days[2],
  });
  // The row of 17 March, the second Tuesday.
  const second = (await rowsOf(plan))[1];
  const shift = { is_workout_item: true, recurring_item_id: second?.assign_id, shift_date: '2026-03-19' };
  assert.equal((await owner.set('shift_training_item', shift)).success, true);
  // The moved day keeps its place between its neighbours, and the other clients' series stay as
  // they were.
  assert.deepEqual(await daysOf(plan), [days[0], '2026-03-19', days[2]]);
  for (const { id } of clients.slice(1)) assert.deepEqual(await daysOf(plan, id), days);

  // Names the workout by client, plan and day, as an alternative to its `assign_id`. The last
  // field tells whether the rest of the series goes too.
  const remove = (assigned_date: string, is_recurring_deletion: string) =>
    owner.set('delete_training_item', {
      workout_id: plan,
      client_id: clients[0]?.id,
      assigned_date,
      is_recurring_deletion,
    });
  // With "0" only this day goes, although it is the first of a series.
  await remove('2026-03-10', '0');
  assert.deepEqual(await daysOf(plan), ['2026-03-19', days[2]]);
  // The moved day is found by its new date, and 24 March goes with it.
  await remove('2026-03-19', '1');
  assert.deepEqual(await daysOf(plan), []);
  // Nothing matches any more, which `requestedWorkouts` reports as an error instead of a silent
  // success.
  assert.ok((await remove('2026-03-19', '1')).error);
  assert.deepEqual(await daysOf(plan, clients[1]?.id), days);
});

it('adds new days to an endless series until it is ended', async () => {
  const plan = await newPlan();
  const repeat = { 'is-recurring': 1, repeatype: 'weekly', repeat_days: ['2'], repeat_unlimited: 1 };
  // The end date is the next day, but it must be ignored because the request also says that the
  // series is endless.
  const start = { workout_start_date: '2026-03-10', end_date: '2026-03-11' };
  await assign(plan, { ...repeat, ...start });
  // Repeating the request must not begin a second series, which would double every count below.
  await assign(plan, { ...repeat, ...start });
  const before = await rowsOf(plan);
  // Tuesdays from 10 March 2026 to 9 March 2027, 52 weeks later, are 53 days. The next one would
  // be more than a year away.
  assert.equal(before.length, 53);
  try {
    now = new Date(2026, 2, 24, 8);
    // Two weeks later the year reaches to 23 March 2027, which adds two Tuesdays. The two that
    // have passed meanwhile remain, hence 55.
    assert.equal((await rowsOf(plan)).length, 55);
    await owner.set('delete_training_item', {
      workout_id: plan,
      client_id: clients[0]?.id,
      assigned_date: '2026-03-31',
      is_recurring_deletion: '1',
    });
    now = new Date(2026, 4, 5, 8);
    // Six weeks later the ended series has neither grown nor got its removed days back.
    assert.deepEqual(await daysOf(plan), ['2026-03-10', '2026-03-17', '2026-03-24']);
  } finally {
    // Also runs if an assertion fails, so that one failure doesn't shift the dates of the tests
    // that follow.
    now = new Date(2026, 2, 10, 8);
  }
});

it('changes the copies of clients only if requested', async () => {
  const plan = await newPlan('Before');
  const [client_id, other] = clients.map(({ id }) => id);
  const days = {
    'is-recurring': 1,
    repeatype: 'daily',
    workout_start_date: '2026-03-10',
    end_date: '2026-03-12',
  };
  await assign(plan, { ...days, client_ids: [client_id, other] });
  // Gives the plan and its only exercise the same name, so that `copies` shows whether both
  // arrived. `fields` decides what is changed: nothing means the library, `assigned_id` a client's
  // day.
  const change = (name: string, fields: object = {}) =>
    owner.set('qz_workout', {
      ...fields,
      qzworkout: { workout_id: plan, qz_workout_name: name, exercises: { '1': [{ name }] } },
    });
  // One string per day, such as "Before: Squat", made of the name in the list and the exercises of
  // that day's copy.
  const copies = async (id = client_id) => {
    const rows = await rowsOf(plan, id);
    const names = await Promise.all(
      rows.map(({ assign_id }) => exercisesOf({ workout_id: plan, workout_assign_id: assign_id })),
    );
    return rows.map(({ name }, at) => [name, ...(names[at] ?? [])].join(': '));
  };
  await change('Library');
  assert.deepEqual(await exercisesOf({ workout_id: plan }), ['Library']);
  const before = 'Before: Squat';
  // The clients keep what they were given, although the library has moved on.
  assert.deepEqual(await copies(), [before, before, before]);

  const [first, second] = (await rowsOf(plan)).map(({ assign_id }) => assign_id);
  await change('One', { assigned_id: first });
  // `is_recurring` extends the change from 11 March to the later days of the series, here the
  // 12th, but not back to the 10th.
  await change('Later', { assigned_id: second, is_recurring: 1 });
  assert.deepEqual(await copies(), ['One: One', 'Later: Later', 'Later: Later']);
  assert.deepEqual(await copies(other), [before, before, before]);
  assert.deepEqual(await exercisesOf({ workout_id: plan }), ['Library']);

  const list = await owner.get('workout_assign_list', { get_params: { workout_id: plan } });
  assert.deepEqual(Object.keys(list.clients_assigned).sort(), [client_id, other].sort());
  // Clients with their own version are listed, and keep it unless they are selected.
  const adapted = ['2026-03-10', '2026-03-11', '2026-03-12'];
  // The second client isn't listed: an older copy that nobody edited doesn't count as adapted.
  assert.deepEqual(
    list.adapted_days.map((day: Record<string, unknown>) => [day['client_id'], day['assigned_date']]),
    adapted.map((day) => [client_id, day]),
  );
  // Without selected clients, the update reaches unedited copies only.
  await change('All', { edit_workout_template_sync_assigns: 1 });
  assert.deepEqual(await copies(other), ['All: All', 'All: All', 'All: All']);
  assert.deepEqual(await copies(), ['One: One', 'Later: Later', 'Later: Later']);
  // Naming the client gives up that client's own version on all three days.
  await change('All', { edit_workout_template_sync_assigns: 1, sync_adapted_client_ids: [client_id] });
  for (const id of [client_id, other])
    assert.deepEqual(await copies(id), ['All: All', 'All: All', 'All: All']);

  // New days get the client's version, even if the plan was deleted from the library.
  await change('Theirs', { assigned_id: first });
  await owner.remove('workout', plan);
  // `workout_assign_id` says which day's version to pass on. The first day has "Theirs", the next
  // two have "All", and 20 March must get "Theirs".
  const further = { workout_assign_id: first, workout_start_date: '2026-03-20' };
  assert.equal((await assign(plan, { ...further, email_training_assigns: 1 })).success, true);
  assert.deepEqual(await copies(), ['Theirs: Theirs', 'All: All', 'All: All', 'Theirs: Theirs']);
  // Without a day to copy from, a plan deleted from the library can't be assigned.
  assert.ok((await assign(plan, { workout_start_date: '2026-03-21' })).error);
});

it("asks whether new days get a client's own version, and lists unchanged days", async () => {
  const id = await newPlan();
  const once = { 'is-recurring': 0, repeat_on: 1 };
  // Covers 11 and 12 March. The 14th is assigned separately, so it isn't part of this series.
  const daily = { 'is-recurring': 1, repeatype: 'daily', frequency: 1, end_date: '2026-03-12' };
  await assign(id, { workout_start_date: '2026-03-11', ...daily });
  await assign(id, { workout_start_date: '2026-03-14', ...once });
  const [{ assign_id = '' } = {}] = await rowsOf(id);
  const qzworkout = { qz_workout_name: 'Odd', exercises: { 1: [{ name: 'Leg press' }] } };
  const saved = await owner.set('qz_workout', { assigned_id: assign_id, is_recurring: 1, qzworkout });
  // The change applies to the series from 11 March on. The separate 14th keeps its version, and
  // the note must name it so that the trainer notices.
  assert.match(saved.kept_note, /: Sat 14 Mar\.$/);
  const give = (day: number, with_changes: unknown) =>
    assign(id, { workout_start_date: `2026-03-${day}`, ...once, with_changes });
  // "ask" returns the differences, and the trainer's answer is then sent as 1 or 0.
  const { changed_for } = await give(20, 'ask');
  assert.deepEqual(
    changed_for.map(({ change }: { change: string }) => change),
    ['Squat removed, Leg press added'],
  );
  await give(20, 1);
  await give(21, 0);
  // These are the 20th, given with the client's changes, and the 21st, given without them.
  const last = (await rowsOf(id)).slice(-2);
  assert.deepEqual(
    await Promise.all(last.map((row) => exercisesOf({ workout_id: id, workout_assign_id: row.assign_id }))),
    [['Leg press'], ['Squat']],
  );
});

it("warns if a colleague has just assigned the day without a client's changes", async () => {
  const id = await newPlan();
  const give = (day: number, with_changes: unknown) =>
    assign(id, { workout_start_date: `2026-03-${day}`, with_changes });
  // With no changes to ask about, this assigns the day at once, and the next line needs its row.
  await give(11, 'ask');
  const [{ assign_id = '' } = {}] = await rowsOf(id);
  const qzworkout = { qz_workout_name: 'Careful', exercises: { 1: [{ name: 'Leg press' }] } };
  await owner.set('qz_workout', { assigned_id: assign_id, qzworkout });
  // Both trainers were asked before either of them answered.
  await give(20, 0);
  // The day is already there without the changes. The answer "with changes" comes too late, so the
  // response must say so instead of reporting plain success.
  const { unchanged_for, kept_note } = await give(20, 1);
  assert.deepEqual([unchanged_for.length, kept_note], [1, undefined]);
  await give(21, 1);
  // The same answer twice is no conflict, so there is nothing to warn about.
  assert.deepEqual((await give(21, 1)).unchanged_for, []);
  // The reverse case: the 21st already has the changes and keeps them, which the note tells.
  assert.match((await give(21, 0)).kept_note, /: Sat 21 Mar\.$/);
});

it('assigns a daily plan to all clients about as fast with their changes as without', async () => {
  const id = await newPlan();
  const everybody: typeof clients = await owner.get('clients');
  // Measures processor time, not elapsed time, so waiting doesn't count. Given an earlier reading,
  // `cpuUsage` returns the difference in microseconds.
  const timeFor = async (with_changes: 0 | 1) => {
    const before = process.cpuUsage();
    await assign(id, {
      client_ids: everybody.map((client) => client.id),
      workout_start_date: '2026-03-10',
      with_changes,
      'is-recurring': 1,
      repeatype: 'daily',
      repeat_unlimited: 1,
    });
    return process.cpuUsage(before).user;
  };
  // This run stores the days. The two that are compared both find them already assigned, so they
  // do similar work.
  await timeFor(0);
  // The elements are evaluated in order, so the runs don't overlap.
  const [without, withThem] = [await timeFor(0), await timeFor(1)];
  // The limit is wide because timings vary: if it takes 100 ms without the changes, 800 ms with
  // them fails.
  assert.ok(withThem < 8 * without, `${withThem} µs, without the changes ${without} µs`);
});

it('updates days that are assigned again, and names those that keep their version', async () => {
  const plan = await newPlan('Before');
  const client_ids = clients.slice(0, 2).map(({ id }) => id);
  const days = { 'is-recurring': 1, repeatype: 'daily', end_date: '2026-03-12' };
  // Sends exactly the same request each time, so differences in the result come from what happened
  // to the days in between.
  const again = () => assign(plan, { ...days, client_ids, workout_start_date: '2026-03-10' });
  assert.equal((await again()).kept_note, undefined);
  const [first, second, third] = await rowsOf(plan, client_ids[0]);
  // Prepares one day of each kind for the first client: the 10th is recorded, the 11th gets its
  // own version, and the 12th stays untouched.
  await owner.set('instant_workout_complete', {
    workout_assign_id: first?.assign_id,
    assign_date: '2026-03-10',
  });
  const exercises = { 1: [{ name: 'Wall sit' }] };
  const adapted = { qz_workout_name: 'Adapted', exercises };
  await owner.set('qz_workout', { assigned_id: second?.assign_id, qzworkout: adapted });
  // Without an `assigned_id`, this changes the library only.
  await owner.set('qz_workout', { qzworkout: { workout_id: plan, qz_workout_name: 'Corrected', exercises } });

  // The recorded and the adapted day are named, while the 12th takes the corrected plan.
  assert.match((await again()).kept_note, /: Tue 10 Mar, Wed 11 Mar\.$/);
  const names = async (id?: string) => (await rowsOf(plan, id)).map(({ name }) => name);
  assert.deepEqual(await names(client_ids[0]), ['Before', 'Adapted', 'Corrected']);
  assert.deepEqual(await names(client_ids[1]), ['Corrected', 'Corrected', 'Corrected']);

  // Here the only requested day is recorded, so nothing could be done, and the answer is an error
  // instead of a note.
  const done = { client_ids: client_ids.slice(0, 1), workout_start_date: '2026-03-10' };
  assert.match((await assign(plan, done)).error, /already been recorded/);

  const shift = { is_workout_item: true, recurring_item_id: third?.assign_id };
  // The 12th can't move to the 11th, where the client has the same plan.
  const taken = await owner.set('shift_training_item', { ...shift, shift_date: '2026-03-11' });
  assert.match(taken.error, /already has this workout/);
});

it('counts undated workouts as upcoming, but not past ones', async () => {
  const plan = await newPlan();
  // A new client has no other workouts that would add to the counts.
  const { new_id } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
  await assign(plan, { client_ids: [new_id] });
  await assign(plan, { client_ids: [new_id], workout_start_date: '2026-03-10' });
  const counts = async () => {
    const summary = await owner.get('clientsummary', { summary_client_id: new_id });
    return [summary.upcoming_workout, summary.unscheduled_workout];
  };
  try {
    // Both are upcoming, and one of them is undated. A workout for today still counts.
    assert.deepEqual(await counts(), [2, 1]);
    now = new Date(2026, 2, 11, 8);
    // On 11 March the dated one is past, but the undated one never is.
    assert.deepEqual(await counts(), [1, 1]);
  } finally {
    now = new Date(2026, 2, 10, 8);
  }
});

it('replaces the clients of a plan, archives it, restores it and removes it', async () => {
  const plan = await newPlan();
  const ids = clients.map(({ id }) => id);
  const [first = '', second = '', third = ''] = ids;
  // Makes `client_ids` the new holders of the plan. Without `assigned_days` they get it undated.
  const set = (client_ids: readonly string[], assigned_days: object = {}) =>
    owner.set('assign_workout', { workout_ids: [plan], type: 'workout', client_ids, assigned_days });
  const holders = async () =>
    (await owner.get('workout_clients_assigned', { workout_id: plan }))
      .map(({ client_id }: { client_id: string }) => client_id)
      .sort();
  await set([first, second]);
  // The first client loses the plan, the second keeps the undated workout and gets Mondays and
  // Thursdays as well, and the third gets the days only.
  await set([second, third], { [plan]: ['1', '4'] });
  assert.deepEqual(await holders(), [second, third].sort());
  const days = ['2026-03-12', '2026-03-16', '2026-03-19'];
  // Only the start is compared, as the series goes on. The undated workout comes first.
  assert.deepEqual((await daysOf(plan, second)).slice(0, 4), [null, ...days]);
  assert.deepEqual((await daysOf(plan, third)).slice(0, 3), days);

  // Only undated workouts are archived.
  const manage = (mode: string) =>
    owner.set('manage_workout', { mode, workout_id: plan, type: 'client', client_id: second });
  for (const [mode, isActive] of [
    ['to_history', false],
    ['restore_from_history', true],
  ] as const) {
    assert.equal((await manage(mode)).success, true);
    // The undated row changes with each mode, while the dated one after it stays active.
    assert.deepEqual(
      (await rowsOf(plan, second)).slice(0, 2).map(({ is_active }) => is_active),
      [isActive, true],
    );
  }
  await manage('unassign');
  assert.deepEqual((await daysOf(plan, second)).slice(0, 3), days);
  // The dated workouts don't count here, so there is nothing left to remove.
  assert.ok((await manage('unassign')).error);
});

it('lets clients see their workouts and rest days, but not change them', async () => {
  const client = await service.visitor.signIn('client@example.com');
  const { client_id } = await client.get('user_logined');
  // No `client_id` is sent: clients get their own workouts.
  const rows: Row[] = await client.get('client_workouts');
  const today = rows.find(({ assigned_date }) => assigned_date === '2026-03-10');
  assert.ok(today && rows.some(({ assigned_date }) => assigned_date === null));
  const get_params = { workout_id: today.id, workout_assign_id: today.assign_id };
  assert.ok((await client.get('workout_exercises', { get_params })).length > 3);
  // A plan that this client was never given must stay hidden, even if its id is known.
  const notTheirs = await newPlan();
  assert.ok((await client.get('workout_exercises', { get_params: { workout_id: notTheirs } })).error);

  const restDays = (visitor: Visitor) => visitor.get('training_rest_days', { get_params: { client_id } });
  const before = await restDays(client);
  const add = (visitor: Visitor) =>
    visitor.set('training_rest_day', { client_id, rest_day_date: '2026-07-20' });
  assert.ok((await add(client)).error);
  await add(owner);
  // Adding the same rest day again must not create a second one.
  await add(owner);
  const added = (await restDays(client)).at(-1);
  assert.equal((await restDays(client)).length, before.length + 1);
  await owner.set('training_rest_day', { rest_day_id: added.id, shift_date: '2026-07-21' });
  assert.equal((await restDays(client)).at(-1).assigned_day, '2026-07-21');
  // The first rest day has moved to the 21st, so the 20th is free and this adds another.
  await add(owner);
  const other = (await restDays(client)).at(-1);
  // Both are now on 21 July and must become one. The first survives, as removing it below restores
  // the initial list.
  await owner.set('training_rest_day', { rest_day_id: other.id, shift_date: '2026-07-21' });
  assert.equal((await restDays(client)).length, before.length + 1);
  await owner.remove('training_rest_day', added.id);
  assert.deepEqual(await restDays(client), before);
  const shift = { is_workout_item: true, recurring_item_id: today.assign_id, shift_date: '2026-03-19' };
  assert.ok((await client.set('shift_training_item', shift)).error);
});
