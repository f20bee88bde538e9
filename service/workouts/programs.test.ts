/*
 * Tests workout programs through a running service: requests go in as a signed-in trainer, and the
 * results are read back from the clients' calendars. The tests share one service, two clients and
 * a clock, so what one test assigns is still there for the next. For this reason they create
 * programs with names of their own and filter rows by program, plan or date. Most expected dates
 * follow from the program that `newProgram` builds and from the clock standing at 10 March 2026.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

interface Row {
  readonly id: string;
  readonly name: string;
  readonly assign_id: string;
  readonly assigned_date: string | null;
  readonly is_active: boolean;
  readonly program_client_assign_id: string | null;
}

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let clients: readonly string[];
/**
 * Months count from 0, so this is 10 March. The service gets a function that reads this variable,
 * which lets a test move the clock by assigning a new date.
 */
let now = new Date(2026, 2, 10, 8);

before(async () => {
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  clients = (await owner.get('clients')).slice(-2).map(({ id }: Row) => id);
});
after(() => service.close());

/**
 * Plans made here share the name "Odd" and the single exercise A, so tests tell them apart by id,
 * and a changed version by its new name or exercise.
 */
const newPlan = async (): Promise<string> =>
  (await owner.set('qz_workout', { qz_workout_name: 'Odd', exercises: { 1: [{ name: 'A' }] } })).workout_id;
const details = (get_params: object) => owner.get('workout_program_details', { get_params });

/** Week 1 has two plans on its second day and a rest day on its third, week 2 one plan on its first day. */
async function newProgram(program_name: string) {
  // Two separate plans are needed, since a plan listed twice on the same day would count once.
  const [one, two] = [await newPlan(), await newPlan()];
  // A day is stored as free if it has neither a rest flag nor plans. The first week therefore also
  // contains a null, which must give the same result as this object.
  const free = { unassigned_day: true };
  const week_days = [
    [free, { workouts_day: `${one},${two}` }, { is_rest_day: true }, free, null, free, free],
    [{ workouts_day: one }, free, free, free, free, free, free],
  ];
  const program = { program_details: { program_name, program_description: 'Odd' }, week_days };
  assert.equal(
    (await owner.set('workout_program', { ...program, program_id: '', assign_id: '' })).success,
    true,
  );
  // The id is looked up by name after saving, so two programs with the same name could be mixed up
  // here.
  const [row] = Object.values<{ program_id: string }>(
    await owner.get('workout_programs', { name_filter: program_name }),
  );
  return { id: row?.program_id ?? '', one, two, program };
}

/**
 * Assigns to both clients from the current day by default. `fields` comes last, so a test can
 * replace a default, even with an invalid value.
 */
const assign = (program_id: string, fields: object = {}) =>
  owner.set('workout_program_assign_clients', {
    program_id,
    program_assigned_clients: clients,
    program_start_date: '2026-03-10',
    program_start_day: 1,
    ...fields,
  });
const loadPrograms = (client_id = clients[0]) =>
  owner.get('client_workout_programs_all_assigns', { get_params: { client_id } });
/**
 * Reads the first client's days for one assignment. Archived days get a suffix, so a comparison of
 * dates also checks whether they are active.
 */
const daysOf = async (assignId: string): Promise<string[]> =>
  (await owner.get('client_workouts', { client_id: clients[0] }))
    .filter((row: Row) => row.program_client_assign_id === assignId)
    .map((row: Row) => `${row.assigned_date}${row.is_active ? '' : ' archived'}`);
/**
 * These rest days aren't filtered by program, so they include those of other tests; callers look
 * for a certain date or narrow the range.
 */
const restDays = async (): Promise<string[]> =>
  (await owner.get('training_rest_days', { get_params: { client_id: clients[0] } })).map(
    (day: { assigned_day: string }) => day.assigned_day,
  );

it('saves a program day by day, including free days', async () => {
  const { id, one, two, program } = await newProgram('Odd weeks');
  const { program_data, clients_assigned } = await details({ program_id: id });
  assert.deepEqual(clients_assigned, {});
  assert.equal(program_data.week_days.length, 14);
  const [first, second, third] = program_data.week_days;
  // Weeks are counted from 1 but days from 0 in these rows, so the second day of the first week is
  // week 1, day 1.
  const position = (day: number) => ({ program_week_number: 1, program_day_number: day });
  assert.deepEqual(first, position(0));
  assert.deepEqual(second, { ...position(1), workouts_day: { [one]: 'Odd', [two]: 'Odd' } });
  assert.deepEqual(third, { ...position(2), is_rest_day: 1 });
  const { program_name } = program.program_details;
  // A program needs at least one week, so an empty list is refused even with a valid name.
  assert.ok((await owner.set('workout_program', { program_details: { program_name }, week_days: [] })).error);

  // A deleted plan disappears from its day, but the program stays.
  await owner.remove('workout', two);
  assert.deepEqual((await details({ program_id: id })).program_data.week_days[1].workouts_day, {
    [one]: 'Odd',
  });
  await owner.remove('workout_program', id);
  assert.deepEqual(await owner.get('workout_programs', { name_filter: 'odd weeks' }), {});
});

it("adds the workouts to each client's days, starting at the chosen program day", async () => {
  // Each case has the start day, the expected dates and the length. Starting on day 2 skips one
  // day of 14: the two plans of day 2 fall on 10 March, day 8 falls on 16 March, and 13 days are
  // left. Starting on day 8 skips the first week and leaves 7.
  const cases: readonly (readonly [number, readonly string[], number])[] = [
    [1, ['2026-03-11', '2026-03-11', '2026-03-17'], 14],
    [2, ['2026-03-10', '2026-03-10', '2026-03-16'], 13],
    [8, ['2026-03-10'], 7],
  ];
  for (const [program_start_day, days, length] of cases) {
    const { id } = await newProgram(`Odd from ${program_start_day}`);
    await assign(id, { program_start_day });
    // The same assignment is sent twice on purpose. `others` must stay empty and the dates must
    // not double.
    await assign(id, { program_start_day });
    const [row, ...others] = (await loadPrograms()).filter(
      (program: { program_id: string }) => program.program_id === id,
    );
    assert.deepEqual([await daysOf(row.assign_id), others], [days, []]);
    // The program starts on the current day, so no days have passed and the remaining days equal
    // the full length.
    assert.deepEqual([row.program_duration_days, row.program_remaining_days], [length, length]);
  }
  // With a different start, clients would have the program twice.
  const { id: twice } = await newProgram('Odd and twice');
  await assign(twice);
  // The first assignment runs 14 days, from 10 to 23 March, so a start on 12 March overlaps it.
  // With "ask", the service names the clients concerned instead of assigning.
  const later = { program_start_date: '2026-03-12', is_again: 'ask' };
  assert.equal((await assign(twice, later)).held_by.length, clients.length);
  // The same start date isn't a second run, so there is nothing to ask about.
  assert.equal((await assign(twice, { is_again: 'ask' })).success, true);
  const times = async () =>
    (await loadPrograms()).filter((one: { program_id: string }) => one.program_id === twice).length;
  assert.equal(await times(), 1);
  await assign(twice, { ...later, is_again: 1 });
  assert.equal(await times(), 2);
  // The second run started on 12 March and lasts through 25 March, so 26 March is the first day
  // without an overlap.
  const next = { program_start_date: '2026-03-26', program_start_day: 14, is_again: 'ask' };
  assert.equal((await assign(twice, next)).success, true, 'it begins when the last one has ended');
  // Assigning a corrected program again updates the days.
  const { id, program } = await newProgram('Odd and corrected');
  await assign(id);
  // Dropping the first week turns the second into week 1. Its workout moves from 17 to 10 March,
  // and both workouts of 11 March have to go.
  const week_days = program.week_days.slice(1);
  await owner.set('workout_program', { ...program, week_days, program_id: id, assign_id: '' });
  assert.equal((await assign(id)).kept_note, undefined);
  const [row] = (await loadPrograms()).filter((one: { program_id: string }) => one.program_id === id);
  assert.deepEqual(await daysOf(row.assign_id), ['2026-03-10']);
  // The corrected program has a single week, so day 15 lies beyond its end.
  for (const invalid of [
    { program_assigned_clients: [] },
    { program_start_date: null },
    { program_start_day: 15 },
  ])
    assert.ok((await assign(id, invalid)).error, JSON.stringify(invalid));
});

it("changes, archives and removes one client's program, but not its past days", async () => {
  const { id, one, program } = await newProgram('Odd and changed');
  // Starting two days before the current day gives the program both past and upcoming days: its
  // workouts fall on 9 March, twice, and on 15 March.
  await assign(id, { program_start_date: '2026-03-08' });
  const [{ assign_id }] = (await loadPrograms()).filter(
    (row: { program_id: string }) => row.program_id === id,
  );
  // The rest day is on the current day of this test.
  assert.deepEqual(await daysOf(assign_id), ['2026-03-09', '2026-03-09', '2026-03-15']);
  assert.ok((await restDays()).includes('2026-03-10'));
  try {
    // Two days later the rest day of 10 March is in the past as well, and 15 March is the one
    // workout still ahead.
    now = new Date(2026, 2, 12, 8);
    // A plan that was changed for the client keeps the changes.
    const rows = async () =>
      (await owner.get('client_workouts', { client_id: clients[0] })).filter(
        (row: Row) => row.program_client_assign_id === assign_id,
      );
    const assigned_id = (await rows()).at(-1).assign_id;
    const qzworkout = { qz_workout_name: 'Adapted', exercises: { 1: [{ name: 'A' }] } };
    await owner.set('qz_workout', { assigned_id, qzworkout });
    const every = Array.from({ length: 7 }, () => ({ workouts_day: one }));
    // The new first week has a workout on its first day, 8 March. That is already past and must
    // not be added. The second week now has one on each day from 15 to 21 March.
    const week_days = [[...every.slice(0, 1), ...(program.week_days[0]?.slice(1) ?? [])], every];
    await owner.set('workout_program', { ...program, week_days, program_id: id, assign_id });
    const days = ['2026-03-09', '2026-03-09', ...[15, 16, 17, 18, 19, 20, 21].map((day) => `2026-03-${day}`)];
    assert.deepEqual(await daysOf(assign_id), days);
    // The workout of 15 March is still wanted by the changed program, so it keeps the client's
    // version. The six days added after it have the library's.
    assert.deepEqual(
      (await rows()).filter(({ name }: Row) => name === 'Adapted').map((row: Row) => row.assigned_date),
      ['2026-03-15'],
    );
    // Saving with an `assign_id` changes that client's program only. The last day of the library's
    // second week must still be free.
    assert.equal((await details({ program_id: id })).program_data.week_days[13].workouts_day, undefined);
    assert.deepEqual(
      Object.keys((await details({ program_id: id })).clients_assigned).sort(),
      [...clients].sort(),
    );

    await owner.set('workout_program_archive', { assign_id });
    // Archiving reaches upcoming workouts only: the second entry, from 9 March, stays active,
    // while the third, from 15 March, is archived.
    assert.deepEqual((await daysOf(assign_id)).slice(1, 3), ['2026-03-09', '2026-03-15 archived']);
    await owner.remove('workout_program_assign', assign_id);
    // Removing the assignment takes the archived days with it but leaves the two workouts of 9
    // March as the client's history.
    assert.deepEqual(await daysOf(assign_id), days.slice(0, 2));
    const others = await owner.get('workout_programs_assigned_clients', { get_params: { program_id: id } });
    assert.equal(Object.keys(others).length, 1);
  } finally {
    // The clock is put back even if an assertion fails, since the later tests count from 10 March.
    now = new Date(2026, 2, 10, 8);
  }
});

it('only adds what a program has gained if it is assigned again', async () => {
  const { id, one, program } = await newProgram('Odd and longer');
  const client_id = clients[0];
  await assign(id);
  const [{ assign_id }] = (await loadPrograms()).filter(
    (row: { program_id: string }) => row.program_id === id,
  );
  const rows = async (): Promise<readonly Row[]> =>
    (await owner.get('client_workouts', { client_id })).filter(
      (row: Row) => row.program_client_assign_id === assign_id,
    );
  const [first, second, third] = await rows();
  assert.deepEqual(await daysOf(assign_id), ['2026-03-11', '2026-03-11', '2026-03-17']);
  // The three workouts are treated differently: the first is moved to 12 March, the second is
  // removed for this client, and the third gets changed content. None of them may be undone by the
  // new assignment.
  const shift = { is_workout_item: true, recurring_item_id: first?.assign_id, shift_date: '2026-03-12' };
  await owner.set('shift_training_item', shift);
  await owner.set('delete_training_item', {
    client_id,
    workout_id: second?.id,
    assigned_date: '2026-03-11',
    is_recurring_deletion: '0',
  });
  const qzworkout = { qz_workout_name: 'No lifting', exercises: { 1: [{ name: 'A' }] } };
  await owner.set('qz_workout', { assigned_id: third?.assign_id, qzworkout });
  // The third week is sent with one day and is filled up to seven when saved. Its workout falls 14
  // days after the start, on 24 March.
  const week_days = [...program.week_days, [{ workouts_day: one }]];
  await owner.set('workout_program', { ...program, week_days, program_id: id, assign_id: '' });
  const [asked] = (await assign(id, { with_changes: 'ask' })).changed_for;
  // The client's version still has exercise A, so the description can't name one as added or
  // removed.
  assert.equal(asked.change, 'Odd (different sets or notes)');
  const { kept_note, unchanged_for } = await assign(id, { with_changes: 1 });
  // The note names the moved and the changed day. The removed workout isn't mentioned, and it
  // isn't added again either.
  assert.match(kept_note, /: Thu 12 Mar, Tue 17 Mar\.$/);
  assert.deepEqual(unchanged_for, []);
  // The workout of 24 March uses the same plan as the one changed on 17 March, and `with_changes`
  // is 1, so the new day gets the client's version.
  const days = ['2026-03-12 Odd', '2026-03-17 No lifting', '2026-03-24 No lifting'];
  const daysNow = async () => (await rows()).map(({ name, assigned_date }) => `${assigned_date} ${name}`);
  assert.deepEqual(await daysNow(), days);
  assert.equal((await assign(id, { with_changes: 'ask' })).success, true, 'nothing is new any more');
  assert.deepEqual(await daysNow(), days);

  // Assigned again after it was archived, it replaces the archived workouts.
  await owner.set('workout_program_archive', { assign_id });
  await assign(id);
  const all: readonly Row[] = await owner.get('client_workouts', { client_id });
  // Without the replacement, this day would have an archived and an active row for the same plan.
  const onDay = all.filter((row) => row.id === one && row.assigned_date === '2026-03-24');
  assert.deepEqual(
    onDay.map(({ is_active }) => is_active),
    [true],
  );
});

it('has a moved workout only once if it is taken out of the program and put back', async () => {
  const { id, program } = await newProgram('Odd and put back');
  await assign(id);
  const [{ assign_id }] = (await loadPrograms()).filter(
    (row: { program_id: string }) => row.program_id === id,
  );
  const [, , last]: readonly Row[] = (await owner.get('client_workouts', { client_id: clients[0] })).filter(
    (row: Row) => row.program_client_assign_id === assign_id,
  );
  const shift = { is_workout_item: true, recurring_item_id: last?.assign_id, shift_date: '2026-03-18' };
  await owner.set('shift_training_item', shift);
  // The first save drops the second week, the next one brings it back. The moved workout survives
  // the first because it was moved, and it still counts as the one planned for 17 March, so no
  // second one is added there.
  for (const week_days of [program.week_days.slice(0, 1), program.week_days])
    await owner.set('workout_program', { ...program, week_days, program_id: id, assign_id });
  assert.deepEqual(await daysOf(assign_id), ['2026-03-11', '2026-03-11', '2026-03-18']);
});

it('asks whether clients who have changed workouts get those in a new program', async () => {
  const { id } = await newProgram('Odd and careful');
  const [client_id] = clients;
  // `is_again` is 1 throughout, so the question about a second run doesn't get in the way of the
  // one about changed workouts.
  const give = (program_start_date: string, with_changes?: unknown) =>
    assign(id, { program_assigned_clients: clients, program_start_date, is_again: 1, with_changes });
  const rows = async (): Promise<readonly Row[]> => owner.get('client_workouts', { client_id });
  await give('2026-03-10');
  const assigned_id = (await rows()).at(-1)?.assign_id;
  const qzworkout = { qz_workout_name: 'Careful', exercises: { 1: [{ name: 'B' }] } };
  await owner.set('qz_workout', { assigned_id, qzworkout });

  const { changed_for } = await give('2026-04-01', 'ask');
  // Both clients are given the program, but a single entry is expected, as only the first client
  // has a changed workout.
  assert.deepEqual(
    changed_for.map(({ change }: { change: string }) => change),
    ['Odd (A removed, B added)'],
  );
  await give('2026-04-01', 1);
  await give('2026-05-01', 0);
  // Giving the program again with the same start repeats an existing assignment. In April the
  // client already has the changed version, so nobody is counted. In May the days were added with
  // the library's version and keep it, so one client is.
  const unchangedCount = async (day: string) => (await give(day, 1)).unchanged_for.length;
  assert.deepEqual(
    [await unchangedCount('2026-04-01'), await unchangedCount('2026-05-01')],
    [0, 1],
    'assigned by a colleague before',
  );
  const namesFrom = async (day: string) =>
    (await rows()).filter((row) => (row.assigned_date ?? '').startsWith(day)).map(({ name }) => name);
  // One of the two plans was changed. It falls on the second and the eighth day of the program,
  // which gives two changed workouts and one that isn't.
  assert.deepEqual((await namesFrom('2026-04')).sort(), ['Careful', 'Careful', 'Odd']);
  assert.deepEqual(await namesFrom('2026-05'), ['Odd', 'Odd', 'Odd']);

  // Archived workouts count too.
  for (const { assign_id, program_id } of await loadPrograms())
    if (program_id === id) await owner.set('workout_program_archive', { assign_id });
  assert.equal((await give('2026-06-01', 'ask')).changed_for.length, 1);
});

it('keeps days shared by two overlapping assignments when either of them ends', async () => {
  const workouts_day = await newPlan();
  // The first day of a week has the workout and the other six are rest days, so two runs that
  // start a week apart agree on the days they share.
  const week = Array.from({ length: 7 }, (_, day) => (day ? { is_rest_day: true } : { workouts_day }));
  const program = { program_details: { program_name: 'Odd and alike' }, week_days: [week, week, week] };
  await owner.set('workout_program', program);
  const [row] = Object.values<{ program_id: string }>(
    await owner.get('workout_programs', { name_filter: 'Odd and alike' }),
  );
  const id = row?.program_id ?? '';
  const active = async () => {
    const rows: readonly Row[] = await owner.get('client_workouts', { client_id: clients[0] });
    return rows.filter((one) => one.id === workouts_day && one.is_active).map((one) => one.assigned_date);
  };
  const given = async () =>
    (await loadPrograms()).filter((one: { program_id: string }) => one.program_id === id);
  const end = {
    archived: (assign_id: string) => owner.set('workout_program_archive', { assign_id }),
    removed: (assign_id: string) => owner.remove('workout_program_assign', assign_id),
  };
  for (const how of ['archived', 'removed'] as const) {
    // Both ways of ending are tried with either run going first, because the shared days may
    // belong to the run that ends and must then pass to the other.
    for (const first of ['old', 'new']) {
      for (const program_start_date of ['2026-09-07', '2026-09-14'])
        await assign(id, { program_start_date, is_again: 1 });
      // The runs cover 7, 14 and 21 September and 14, 21 and 28 September. The two shared dates
      // must appear once each.
      const all = ['2026-09-07', '2026-09-14', '2026-09-21', '2026-09-28'];
      assert.deepEqual(await active(), all);
      // Programs archived in earlier rounds are still listed, so they are left out here. The newer
      // run comes first in the list, which is why the order is reversed to end the older one.
      const both = (await given()).filter((one: { is_archived: number }) => !one.is_archived);
      const [gone, left] = first === 'new' ? both : both.reverse();
      await end[how](gone.assign_id);
      const kept = first === 'old' ? all.slice(1) : all.slice(0, 3);
      assert.deepEqual(await active(), kept, `${first} one ${how}`);
      const rest = (await restDays()).filter((day) => day > '2026-09' && day < '2026-11');
      // The remaining run has three weeks with six rest days each, 18 in all. 22 September is a
      // rest day in both runs, so it must outlast either of them.
      assert.deepEqual([rest.length, rest.includes('2026-09-22')], [18, true]);
      await end.removed(left.assign_id);
      assert.deepEqual(await active(), []);
    }
  }
});

it('shows the clients of a program or plan only to trainers who can see clients', async () => {
  const { id, one } = await newProgram('Odd and secret');
  await assign(id);
  const [{ assign_id }] = (await loadPrograms()).filter(
    (row: { program_id: string }) => row.program_id === id,
  );
  const trainer = await trainerWith(service.visitor, ['CALENDAR_OWN_EDIT']);
  // Counts the clients that a visitor sees in three places: the program's details, the list of
  // plans, and the assignments of a single plan. The plan itself has to be visible to both
  // trainers.
  const clientCountsFor = async (visitor: Visitor) => {
    const { clients_assigned } = await visitor.get('workout_program_details', {
      get_params: { program_id: id },
    });
    const plan = (await visitor.get('workouts')).find((row: Row) => row.id === one);
    const ofPlan = await visitor.get('workout_assign_list', { get_params: { workout_id: one } });
    return [clients_assigned, plan.assigned_clients, ofPlan.clients_assigned].map(
      (found) => Object.keys(found).length,
    );
  };
  assert.deepEqual(await clientCountsFor(owner), [2, 2, 2]);
  assert.deepEqual(await clientCountsFor(trainer), [0, 0, 0]);
  assert.ok((await trainer.ask('get', 'workout_program_details', { get_params: { assign_id } })).error);

  // Changes saved by that trainer don't reach the clients' copies either.
  const exercises = { 1: [{ name: 'B' }] };
  const qzworkout = { workout_id: one, qz_workout_name: 'Odd', exercises };
  // The flag asks for the clients' copies to be updated. It stands beside `qzworkout`, not inside
  // it.
  const change = { qzworkout, edit_workout_template_sync_assigns: 1 };
  const rows: readonly Row[] = await owner.get('client_workouts', { client_id: clients[0] });
  const theirs = rows.find((row) => row.program_client_assign_id === assign_id && row.id === one);
  const get_params = { workout_id: one, workout_assign_id: theirs?.assign_id };
  // Reads the exercise from the client's assigned workout, not from the library plan, so it shows
  // whether the copy has changed.
  const nameNow = async () => (await owner.get('workout_exercises', { get_params }))[0].name;
  await trainer.set('qz_workout', change);
  assert.equal(await nameNow(), 'A');
  // The same request is sent again by the owner, so the different result comes from the trainer's
  // rights and not from the change.
  await owner.set('qz_workout', change);
  assert.equal(await nameNow(), 'B');
});
