/*
 * Tests how workouts are recorded, from the client's and the trainer's side, by sending requests
 * to a running service and reading back the history, the list of workouts and the marks. The tests
 * share one service, two signed-in visitors and a clock fixed on 10 March 2026. They run in order
 * and leave their data behind, so each creates its own plans and mostly looks at rows of those.
 * Many of them send a request twice, as an app does when a response was lost, or let client and
 * trainer save the same record from an outdated state. What they check is that there is still one
 * record per date and that nobody's values are lost silently.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

/**
 * The part of a row in `client_workouts` that the tests read. `id` is the plan, which several rows
 * can share, and `assign_id` the single assignment.
 */
interface Row {
  readonly id: string;
  readonly assign_id: string;
  readonly is_completed_workout: number;
  readonly assigned_date: string | null;
  readonly completed_record_date: string | null;
}
/**
 * A list rather than an object, so the order of the values counts when cells are compared.
 */
type Cells = readonly { readonly name: string; readonly value: number | string }[];
/**
 * The history has one such entry per set, not per exercise: two sets of Row give two entries with
 * the same `qzexercise_id`.
 */
interface RecordedSet {
  readonly exercise_batch_id: number;
  readonly qzexercise_id: string;
  readonly values_of_set: { readonly data: Cells };
}

/**
 * Filled once in `before` and shared by all tests.
 */
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let client_id: string;
let exercise_id: string;

before(async () => {
  // Months count from 0, so this is 10 March 2026, 8:00. The dates in the tests are chosen around
  // it: 9 March is yesterday, and 12 March can't be recorded yet.
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  // The parentheses are needed, as a statement that starts with a brace would be read as a block.
  ({ client_id } = await client.get('user_logined'));
  exercise_id = (await owner.get('exercises', { offset: 0, limit: 1 }))[0].id;
});
after(() => service.close());

const cells = (values: object): Cells => Object.entries(values).map(([name, value]) => ({ name, value }));

/** Creates a plan and assigns it to the client on these days. */
async function plan(days: readonly string[], exercises?: readonly object[]): Promise<string> {
  // The default plan has Squat without sets and Row with two sets in group 1, and Plank with one
  // set in group 2. Requests refer to them by group and position, so `{ 1: { 2: … } }` is Row and
  // `{ 2: { 1: … } }` is Plank throughout the tests.
  const sets = [cells({ kg: 10, Reps: 12 }), cells({ kg: 10, Reps: 10 })];
  const newer = {
    '1': [{ name: 'Squat' }, { name: 'Row', exercise_sets: sets }],
    '2': [{ name: 'Plank', exercise_sets: [cells({ 'Time (min:sec)': 60 })] }],
  };
  // With `exercises`, the plan is saved in the older format, which has its own code and its own
  // form of records.
  const { workout_id } = exercises
    ? await owner.set('workout', { name: 'Odd', exercises })
    : await owner.set('qz_workout', { qz_workout_name: 'Odd', exercises: newer });
  // Assigned one after another. An empty date gives an undated workout, and an empty list leaves
  // the plan unassigned, for tests that assign a series themselves.
  for (const workout_start_date of days)
    await owner.set('workout_recurring', { client_ids: [client_id], workout_id, workout_start_date });
  return workout_id;
}
/**
 * Filters by plan, since the client also has workouts from other tests. The tests take assignments
 * from it by position, so they rely on the rows being in the order of their days.
 */
const rowsOf = async (id: string): Promise<Row[]> =>
  (await client.get('client_workouts')).filter((row: Row) => row.id === id);
/**
 * One entry per assigned day, with null for a day that isn't completed. This shows which day a
 * record counts for, while `days` shows the dates in the history.
 */
const completed = async (id: string) => (await rowsOf(id)).map((row) => row.completed_record_date);
const about = (workout_id: string, fields: object = {}) => ({
  get_params: { workout_id, client_id, ...fields },
});
/**
 * Finds a record by plan, client and date, not by its id. After a record has moved, the old date
 * gives an error.
 */
const details = (id: string, date_history: string) =>
  client.get('get_workout_history_details', about(id, { date_history }));
const days = async (id: string): Promise<string[]> =>
  (await owner.get('get_workout_history_list', about(id))).data.map(({ date }: { date: string }) => date);

it('keeps one record per workout when it is sent again, changed or moved', async () => {
  // One day before today and one after, so neither is the date on which the workout is recorded.
  const id = await plan(['2026-03-09', '2026-03-11']);
  const [first, second] = (await rowsOf(id)).map(({ assign_id }) => assign_id);
  // Values arrive as typed texts. They come back as numbers, '12.5' as 12.5 and '0' as 0, while an
  // empty one stays empty instead of becoming 0.
  const row = [cells({ kg: '12.5', Reps: '12' }), cells({ kg: '', Reps: '0' })];
  const record = {
    workout_id: id,
    workout_assign_id: first,
    record_date: '2026-03-10',
    record_notes: 'Light',
    qzworkout_record: { 1: { 2: { sets: row } }, 2: { 1: { sets: [cells({ 'Time (min:sec)': '75' })] } } },
    record_exercises_notes: [{ batch_id: '1', exercise_id: '1', note: 'Left knee' }],
  };
  assert.equal((await client.set('set_record_workout', record)).success, true);
  // The same request again: the next check would find a second date or a second completed day if
  // it were stored twice.
  await client.set('set_record_workout', record);
  assert.deepEqual([await days(id), await completed(id)], [['2026-03-10'], ['2026-03-10', null]]);
  // The trainer had opened the plan before it was recorded.
  const late = await owner.set('set_record_workout', { ...record, client_id, record_notes: 'Heavy' });
  assert.match(late.error, /already been recorded/);

  const stored = await details(id, '2026-03-10');
  // The refusal names the existing record, so that the app can offer to open it.
  assert.equal(late.recorded_id, stored.id);
  assert.deepEqual(
    stored.data.map((set: Record<string, unknown>) => [
      set['exercise_batch_id'],
      set['exercise_number_in_workout'],
      set['values_of_set'],
    ]),
    [
      [1, 2, { data: cells({ kg: 12.5, Reps: 12 }) }],
      [1, 2, { data: cells({ kg: '', Reps: 0 }) }],
      [2, 1, { data: cells({ 'Time (min:sec)': 75 }) }],
    ],
  );
  // The notes are still the client's 'Light', so the refused request of the trainer has saved
  // nothing.
  assert.deepEqual(stored.record_notes, {
    workout_notes: 'Light',
    record_exercises_notes: record.record_exercises_notes,
  });

  // The history may open a record from a different day's workout.
  const change = { record_id: stored.id, workout_assign_id: second, record_date: '2026-03-08' };
  // `record_id` decides which record is changed, although the assignment sent with it is the other
  // day's. The record moves to 8 March and still completes the first day, not the second.
  assert.equal((await owner.set('set_record_workout', { ...change, client_id })).success, true);
  assert.deepEqual([await days(id), await completed(id)], [['2026-03-08'], ['2026-03-08', null]]);
  const moved = await details(id, '2026-03-08');
  // The change had neither sets nor notes. Fields missing from a request keep their value, so all
  // 3 sets and the note must still be there.
  assert.deepEqual([moved.data.length, moved.record_notes.workout_notes], [3, 'Light']);

  // Records are found by date, so each date has only one.
  const taken = { workout_assign_id: second, record_date: '2026-03-08' };
  assert.match((await client.set('set_record_workout', taken)).error, /already been recorded/);
  assert.match((await details(id, '2026-03-10')).error, /No workout was recorded/);
  await client.remove('delete_workout_history_details', {
    workout_id: id,
    client_id,
    date_history: '2026-03-08',
  });
  // Deleting the record also reopens the workout that it had completed.
  assert.deepEqual([await days(id), await completed(id)], [[], [null, null]]);
  // A change to a deleted record is refused. Saving it as a new one would bring back what was
  // deleted.
  assert.match((await owner.set('set_record_workout', { ...change, client_id })).error, /has been deleted/);
  assert.deepEqual(await days(id), []);
});

it('saves a workout as it was done, even if the trainer has changed or removed it since', async () => {
  // In the first case the plan still has the recorded exercises, but at other positions and with
  // one more. In the second Plank is gone, and in the third the workout itself is removed, too.
  for (const [names, isRemoved] of [
    [['New', 'Row', 'Squat', 'Plank'], false],
    [['New', 'Row', 'Squat'], false],
    [['New', 'Row', 'Squat'], true],
  ] as const) {
    const id = await plan(['2026-03-10']);
    const workout_assign_id = (await rowsOf(id))[0]?.assign_id;
    const get_params = { workout_id: id, workout_assign_id };
    // Read before the trainer's changes, so these are the ids of the version that the client has
    // open.
    const items: { name: string; qz_exercise_record_id: string }[] = await client.get('workout_exercises', {
      get_params,
    });
    // Names the exercise by its id. Going by position would be wrong here, since group 1, position
    // 1 is Squat in the opened version but New in the changed one.
    const done = (name: string, kg: number) => ({
      sets: [cells({ kg })],
      qzexercise_id: items.find((item) => item.name === name)?.qz_exercise_record_id,
    });
    const exercises = Object.fromEntries(names.map((name, index) => [index + 1, [{ name }]]));
    // Changed twice, so that the version the client opened isn't simply the one before the current
    // version.
    for (const qz_workout_name of ['Changed', 'Changed again'])
      await owner.set('qz_workout', {
        assigned_id: workout_assign_id,
        qzworkout: { qz_workout_name, exercises },
      });
    if (isRemoved)
      await owner.set('delete_training_item', { workout_id: id, client_id, assigned_date: '2026-03-10' });
    const qzworkout_record = { 1: { 1: done('Squat', 60), 2: done('Row', 40) }, 2: { 1: done('Plank', 0) } };
    // The statuses matter for choosing the version. If two versions contain all recorded
    // exercises, the one with fewer others is taken, so the opened one with 3 exercises wins over
    // a changed one with 4.
    await client.set('set_record_workout', {
      workout_assign_id,
      record_date: '2026-03-10',
      qzworkout_record,
      complete_ex_data: items.map((item) => ({
        exercise_id: item.qz_exercise_record_id,
        status: 'completed',
      })),
    });
    const { data } = await details(id, '2026-03-10');
    const nameOf = (itemId: string) => items.find((item) => item.qz_exercise_record_id === itemId)?.name;
    // Groups and order are those of the opened version. An id that isn't in it would show up as
    // 'undefined', and Plank shows that a value of 0 is kept.
    assert.deepEqual(
      data.map(
        ({ exercise_batch_id, qzexercise_id, values_of_set }: RecordedSet) =>
          `${exercise_batch_id} ${nameOf(qzexercise_id)} ${values_of_set.data[0]?.value}`,
      ),
      ['1 Squat 60', '1 Row 40', '2 Plank 0'],
    );
  }
});

it('repeats an undated workout with the latest plan, and keeps its earlier record as it was', async () => {
  const workout_id = await plan(['']);
  const workout_assign_id = (await rowsOf(workout_id))[0]?.assign_id;
  // `fields` comes last, so a caller can replace the assignment as well as add
  // `is_another_workout`.
  const exercisesOf = async (fields: object): Promise<{ name: string; qz_exercise_record_id: string }[]> =>
    client.get('workout_exercises', { get_params: { workout_id, workout_assign_id, ...fields } });
  const namesOf = async (fields: object = {}) => (await exercisesOf(fields)).map(({ name }) => name);
  const record = { workout_assign_id, qzworkout_record: { 1: { 2: { sets: [cells({ kg: 40 })] } } } };
  // Recorded a week ago, so the later repetition gets a date of its own.
  await client.set('set_record_workout', { ...record, record_date: '2026-03-03' });

  const { clients_assigned } = await owner.get('workout_assign_list', { get_params: { workout_id } });
  assert.deepEqual(Object.keys(clients_assigned), [client_id], 'the trainer is asked whether to update it');
  const listed = (await owner.get('workouts')).find(({ id }: { id: string }) => id === workout_id);
  assert.equal(listed.assigned_clients[0]?.id, client_id, 'the client can do it again');
  const qzworkout = { workout_id, qz_workout_name: 'Odd', exercises: { 1: [{ name: 'New' }] } };
  // With this flag the change of the template also reaches the clients' workouts. The one already
  // done must keep its exercises.
  await owner.set('qz_workout', { qzworkout, edit_workout_template_sync_assigns: 1 });
  const [done, latest] = [['Squat', 'Row', 'Plank'], ['New']];
  // The same assignment gives two answers: what was done, or, when it is opened to be repeated,
  // the latest plan.
  assert.deepEqual([await namesOf(), await namesOf({ is_another_workout: 1 })], [done, latest]);

  const [item] = await exercisesOf({ is_another_workout: 1 });
  // No sets are sent, only the status of New. That id is enough to recognise the latest version,
  // although `edit_record_id` points to a record of the earlier one.
  const { assign_id } = await client.set('set_record_workout', {
    workout_assign_id,
    record_date: '2026-03-10',
    is_another_workout: 1,
    edit_record_id: (await details(workout_id, '2026-03-03')).id,
    complete_ex_data: [{ exercise_id: item?.qz_exercise_record_id, status: 'completed' }],
  });
  assert.deepEqual([await namesOf(), await namesOf({ workout_assign_id: assign_id })], [done, latest]);
  // Once its record is undone, the first workout has nothing to preserve and follows the latest
  // plan.
  await client.set('undo_workout_completion', { workout_assign_id });
  assert.deepEqual(await namesOf(), latest, 'not done yet');
});

it("repeats an earlier day with today's version of the plan, or the latest one of its series", async () => {
  const workout_id = await plan([]);
  const series = { 'is-recurring': 1, repeatype: 'daily', frequency: 1, end_date: '2026-03-12' };
  const first = { client_ids: [client_id], workout_id, workout_start_date: '2026-03-08' };
  await owner.set('workout_recurring', { ...first, ...series });
  // The series runs daily from 8 to 12 March. These are its first three days: the 8th, the 9th and
  // the 10th.
  const [done, later, today] = (await rowsOf(workout_id)).map(({ assign_id }) => assign_id);
  await client.set('set_record_workout', { workout_assign_id: done, record_date: '2026-03-08' });
  const change = (assigned_id: string | undefined, name: string, is_recurring?: 1) =>
    owner.set('qz_workout', {
      assigned_id,
      is_recurring,
      qzworkout: { qz_workout_name: 'Odd', exercises: { 1: [{ name }] } },
    });
  // Opens the workout of 8 March to do it again, which is the request whose version changes below.
  const repeated = async (): Promise<string[]> => {
    const about = { workout_id, workout_assign_id: done, is_another_workout: 1 };
    return (await client.get('workout_exercises', { get_params: about })).map(
      ({ name }: { name: string }) => name,
    );
  };
  // Changes the series from 9 March on, and then today alone. Today now differs from the rest of
  // the series.
  await change(later, 'For all', 1);
  await change(today, 'Today');
  assert.deepEqual(await repeated(), ['Today']);
  // As long as today's workout is open, a repetition uses its version. Once it is recorded, the
  // version of the series counts, not the one made for that single day.
  await client.set('set_record_workout', { workout_assign_id: today, record_date: '2026-03-10' });
  assert.deepEqual(await repeated(), ['For all']);
});

it('saves a repeated workout with all its exercises, even if the plan got them after its last day', async () => {
  const workout_id = await plan([]);
  // A series of a single day, 8 March. After it is recorded, no open day is left that could take
  // over a change of the plan.
  await owner.set('workout_recurring', {
    client_ids: [client_id],
    workout_id,
    workout_start_date: '2026-03-08',
    'is-recurring': 1,
    repeatype: 'daily',
    frequency: 1,
    end_date: '2026-03-08',
  });
  const [{ assign_id: workout_assign_id } = {}] = await rowsOf(workout_id);
  await client.set('set_record_workout', { workout_assign_id, record_date: '2026-03-08' });
  // Squat stays, so it occurs in the version that was done as well as in the new one. New is only
  // in the new one.
  const qzworkout = {
    workout_id,
    qz_workout_name: 'Odd',
    exercises: { 1: [{ name: 'Squat' }, { name: 'New' }] },
  };
  await owner.set('qz_workout', { qzworkout, edit_workout_template_sync_assigns: 1 });

  const again = { workout_assign_id, is_another_workout: 1 };
  const [squat, added] = await client.get('workout_exercises', { get_params: { workout_id, ...again } });
  const done = ({ qz_exercise_record_id }: { qz_exercise_record_id: string }, kg: number) => ({
    qzexercise_id: qz_exercise_record_id,
    sets: [cells({ kg })],
  });
  const qzworkout_record = { 1: { 1: done(squat, 40), 2: done(added, 50) } };
  // No statuses are sent, so the recorded ids alone decide. The version done on 8 March lacks New,
  // and choosing it would lose the set with 50 kg.
  await client.set('set_record_workout', { ...again, record_date: '2026-03-10', qzworkout_record });
  const { data } = await details(workout_id, '2026-03-10');
  assert.deepEqual(
    data.map((set: RecordedSet) => set.values_of_set.data[0]?.value),
    [40, 50],
  );
});

it('changes only the later days of a plan if the opened one has been completed meanwhile', async () => {
  const workout_id = await plan([]);
  const series = { 'is-recurring': 1, repeatype: 'daily', frequency: 1, end_date: '2026-03-12' };
  await owner.set('workout_recurring', {
    client_ids: [client_id],
    workout_id,
    workout_start_date: '2026-03-10',
    ...series,
  });
  const assigned = (await rowsOf(workout_id)).map(({ assign_id }) => assign_id);
  // The first day gets completed after the trainer has opened it, as `change` below still uses
  // that assignment.
  await client.set('instant_workout_complete', { workout_assign_id: assigned[0], assign_date: '2026-03-10' });
  const change = (fields: object) =>
    owner.set('qz_workout', {
      assigned_id: assigned[0],
      ...fields,
      qzworkout: { qz_workout_name: 'Odd', exercises: { 1: [{ name: 'Lunges' }] } },
    });
  // For the completed day alone there is nothing left to change, so this is an error. With
  // `is_recurring` the later days are changed, and the note names the day that stayed as it was.
  assert.match((await change({})).error, /has been completed/);
  assert.match((await change({ is_recurring: 1 })).kept_note, /: Tue 10 Mar\.$/);
  const exercises = assigned.map(async (workout_assign_id) => {
    const items = await client.get('workout_exercises', { get_params: { workout_id, workout_assign_id } });
    return items.map(({ name }: { name: string }) => name).join();
  });
  assert.deepEqual(await Promise.all(exercises), ['Squat,Row,Plank', 'Lunges', 'Lunges']);
});

it('keeps one history of an exercise that replaces another one on several days', async () => {
  const workout_id = await plan(['2026-03-11', '2026-03-18', '2026-03-25', '2026-04-01']);
  const [first, second, third, fourth] = (await rowsOf(workout_id)).map(({ assign_id }) => assign_id);
  const change = async (assigned_id: string | undefined, ...names: string[]): Promise<string[]> => {
    // The weight depends on the position, so Lunges has 0 kg in first place and 10 kg in second.
    // An id that carries over therefore can't come from equal sets.
    const exercises = names.map((name, index) => ({ name, exercise_sets: [cells({ kg: 10 * index })] }));
    await owner.set('qz_workout', {
      assigned_id,
      qzworkout: { qz_workout_name: 'Odd', exercises: { 1: exercises } },
    });
    const get_params = { workout_id, workout_assign_id: assigned_id };
    const items = await client.get('workout_exercises', { get_params });
    return items.map((item: { qz_exercise_record_id: string }) => item.qz_exercise_record_id);
  };
  const [lunges = '', row = ''] = await change(first, 'Lunges', 'Row');
  // The order is reversed on the second day, and the ids follow the exercises, not their
  // positions.
  assert.deepEqual(await change(second, 'Row', 'Lunges'), [row, lunges]);
  // It isn't clear which of the two continues the earlier one, nor which of them is continued.
  const twice = await change(third, 'Lunges', 'Lunges');
  assert.ok(!twice.includes(lunges));
  // The earlier days now offer several ids for Lunges, so this day gets a new one instead of
  // joining a history by chance.
  const [again = ''] = await change(fourth, 'Lunges');
  assert.ok(![lunges, ...twice].includes(again));
  // The latest day counts, and its own exercises keep their ids.
  assert.deepEqual(await change(second, 'Lunges'), [lunges]);
  // The calls run one after the other: the third day changes to Plank first, then the first day,
  // and both must get the same id.
  assert.deepEqual(await change(third, 'Plank'), await change(first, 'Plank'));
  // The fourth day is the latest with Lunges, so its id is taken, although the second day still
  // has the older one.
  assert.deepEqual(await change(third, 'Lunges'), [again]);
});

it('keeps both records of a repeated workout, and the latest sets of each exercise', async () => {
  const id = await plan(['2026-03-03', '2026-03-10']);
  const [first, today] = (await rowsOf(id)).map(({ assign_id }) => assign_id);
  // Without `plank`, spreading undefined adds nothing, so the request has no entry for Plank at
  // all.
  const done = (row: number, plank?: number) => ({
    1: { 2: { sets: [cells({ kg: row })] } },
    ...(plank && { 2: { 1: { sets: [cells({ 'Time (min:sec)': plank })] } } }),
  });
  const record = { workout_assign_id: first, record_date: '2026-03-03', qzworkout_record: done(40, 60) };
  await client.set('set_record_workout', record);
  const edit_record_id = (await details(id, '2026-03-03')).id;
  // Repeats the workout of 3 March with Row alone, at 45 kg. `edit_record_id` names the record it
  // was opened from, which must not be changed by it.
  const again = { ...record, edit_record_id, is_another_workout: 1, qzworkout_record: done(45) };
  // It completes the workout scheduled for that day, even if the response was lost and it is sent again.
  const send = () => client.set('set_record_workout', { ...again, record_date: '2026-03-10' });
  assert.deepEqual([(await send()).assign_id, (await send()).assign_id], [today, today]);
  // Nothing is scheduled for 9 March, so this repetition gets an assignment of its own. The marks
  // below are set on it.
  const other = await client.set('set_record_workout', { ...again, record_date: '2026-03-09' });
  assert.deepEqual(await days(id), ['2026-03-10', '2026-03-09', '2026-03-03']);
  // The first record still has its sets of Row and Plank, so the repetitions haven't overwritten
  // it.
  assert.equal((await details(id, '2026-03-03')).data.length, 2);
  assert.match(
    (await client.set('set_record_workout', { ...again, record_date: '2026-03-12' })).error,
    /future/,
  );

  const { qz_record } = await client.get('get_previous_record', about(id));
  const earlier = await client.get('get_previous_record', about(id, { before: '2026-03-09' }));
  const valuesIn = (sets: readonly { date: string; values_of_set: { data: Cells } }[]) =>
    sets.map(({ date, values_of_set }) => [date, values_of_set.data[0]?.value]);
  // Each exercise has the sets of its own latest record: Row from 10 March, but Plank from 3
  // March, as it was left out of the repetitions.
  assert.deepEqual(valuesIn(qz_record), [
    ['2026-03-10', 45],
    ['2026-03-03', 60],
  ]);
  // `before` excludes its own date. The record of 9 March has 45 kg, but the 40 kg of 3 March are
  // returned.
  assert.deepEqual(valuesIn(earlier.qz_record), [
    ['2026-03-03', 40],
    ['2026-03-03', 60],
  ]);
  const mark = (status: string) =>
    client.set('complete_ex_data', {
      workout_assign_id: other.assign_id,
      complete_ex_data: [{ exercise_id: qz_record[0].qzexercise_id, status }],
    });
  // Looks at all workouts of the client, not just this plan, so no other test may leave a missed
  // one behind before this point.
  const missed = async () =>
    (await client.get('client_workouts'))
      .filter(({ is_missed_workout }: { is_missed_workout: number }) => is_missed_workout)
      .map(({ assign_id }: Row) => assign_id);
  await mark('missed');
  assert.deepEqual(await missed(), [other.assign_id]);
  await mark('completed');
  assert.deepEqual(await missed(), []);

  // The trainer undoes the first record while the client is recording.
  await client.set('undo_workout_completion', { workout_assign_id: first });
  await client.set('set_record_workout', { ...again, record_date: '2026-03-08' });
  // `again` still refers to the record that was undone. It is saved as a new one for 8 March, and
  // the undone one doesn't come back.
  assert.deepEqual(await days(id), ['2026-03-10', '2026-03-09', '2026-03-08']);
});

it('recognises a workout that is sent again, until someone else changes it', async () => {
  const id = await plan(['2026-03-10']);
  const workout_assign_id = (await rowsOf(id))[0]?.assign_id;
  const [{ qz_exercise_record_id: squat }] = await client.get('workout_exercises', {
    get_params: { workout_id: id, workout_assign_id },
  });
  // The key marks requests that belong to the same saving. It stays the same when the app sends
  // again, even with corrected fields.
  const record = { workout_id: id, workout_assign_id, record_date: '2026-03-10', record_key: 'k1' };
  const complete_ex_data = [{ exercise_id: squat, status: 'completed' }];
  await client.set('set_record_workout', { ...record, complete_ex_data });
  const marks = await client.get('complete_ex_data', { get_params: { workout_assign_id } });
  assert.deepEqual(marks, [{ ...complete_ex_data[0], batch_id: 1 }], 'saved in the same request');
  // Same key, different date and note: the record moves to 9 March instead of a second one being
  // added.
  await client.set('set_record_workout', { ...record, record_date: '2026-03-09', record_notes: 'Slow' });
  assert.deepEqual(await days(id), ['2026-03-09']);
  const stored = await details(id, '2026-03-09');
  // The stored key differs from the one sent, because the record was saved a second time under it.
  // This keeps the two states of the record apart.
  assert.deepEqual([stored.record_key, stored.record_notes.workout_notes], ['k1#', 'Slow']);

  const again = { ...record, edit_record_id: stored.id, is_another_workout: 1, record_key: 'k2' };
  const { assign_id } = await client.set('set_record_workout', again);
  // A repetition that is sent again must find the assignment it created the first time, or there
  // would be a third record.
  assert.equal(
    (await client.set('set_record_workout', { ...again, record_notes: 'Fast' })).assign_id,
    assign_id,
  );
  assert.deepEqual(await days(id), ['2026-03-10', '2026-03-09']);

  await owner.set('set_record_workout', {
    workout_assign_id,
    edit_record_id: stored.id,
    record_notes: 'Good',
  });
  // After the trainer's change, the old key no longer lets the client overwrite the record. The
  // answer names the record instead, so the app can ask.
  assert.equal((await client.set('set_record_workout', record)).recorded_id, stored.id);
  const other = await service.visitor.signIn('aaliyah.brooks@example.com');
  // The key of a request doesn't give a different client access to the record.
  assert.ok((await other.set('set_record_workout', again)).error);
});

it('keeps what somebody else has changed in a record since it was opened, or asks', async () => {
  const id = await plan(['2026-03-10']);
  const [{ assign_id: workout_assign_id } = {}] = await rowsOf(id);
  const save = async (record_key: string, row: number, plank: number, fields: object) => {
    const time = [cells({ 'Time (min:sec)': plank })];
    const qzworkout_record = { 1: { 2: { sets: [cells({ kg: row })] } }, 2: { 1: { sets: time } } };
    // The record is sent as a whole, with unchanged values, too. Just the comparison with the
    // state under `opened_key` tells what was really changed.
    const request = { workout_assign_id, record_date: '2026-03-10', record_key, qzworkout_record };
    return client.set('set_record_workout', { ...request, ...fields });
  };
  const stored = async () => {
    const { data, record_notes } = await details(id, '2026-03-10');
    const values = data.map((set: RecordedSet) => set.values_of_set.data[0]?.value);
    return [...values, record_notes.workout_notes];
  };
  await save('first', 40, 60, { record_notes: '' });
  const { id: edit_record_id } = await details(id, '2026-03-10');
  const opened = { edit_record_id, opened_key: 'first' };
  await save('second', 45, 60, { ...opened, record_notes: 'Left shoulder hurts' });
  await save('third', 40, 75, { ...opened, record_notes: '' });
  // Both started from 'first'. Row went from 40 to 45 in one request and Plank from 60 to 75 in
  // the other. The 40 and the empty note of the later one were merely unchanged, so they don't
  // replace anything.
  assert.deepEqual(await stored(), [45, 75, 'Left shoulder hurts']);

  const late = { edit_record_id, opened_key: 'second' };
  // This one started from 'second', where Plank was 60, and sets it to 80, while somebody else has
  // made it 75. Neither value can be preferred, so nothing is saved and the record is named.
  assert.equal((await save('fourth', 45, 80, late)).recorded_id, edit_record_id);
  assert.deepEqual(await stored(), [45, 75, 'Left shoulder hurts']);
  // Without `opened_key` nothing is compared and the values are saved. The note isn't sent, so it
  // stays.
  await save('fourth', 45, 80, { edit_record_id });
  assert.deepEqual(await stored(), [45, 80, 'Left shoulder hurts']);
});

it("keeps others' changes when a request is sent again after its response was lost", async () => {
  const id = await plan(['2026-03-10']);
  const [{ assign_id: workout_assign_id } = {}] = await rowsOf(id);
  const note = (group: string, text: string) => ({ batch_id: group, exercise_id: `of ${group}`, note: text });
  const save = (record_key: string, notes: readonly object[], fields: object) =>
    client.set('set_record_workout', {
      workout_assign_id,
      record_date: '2026-03-10',
      record_key,
      record_exercises_notes: notes,
      ...fields,
    });
  await save('start', [note('1', 'Light')], {});
  const { id: edit_record_id } = await details(id, '2026-03-10');
  const opened = { edit_record_id, opened_key: 'start' };
  // A function, as exactly the same request is sent three times, each time against a different
  // state of the record.
  const mine = () => save('mine', [note('1', 'Light'), note('2', 'Slow')], opened);
  const both = [note('1', 'Heavy'), note('2', 'Slow')];
  await save('theirs', [note('1', 'Heavy')], opened);
  // The first call merges the new note of group 2 with the other person's 'Heavy' for group 1. The
  // second must not be taken for a change from 'Heavy' back to 'Light'.
  await mine();
  await mine();
  await save('moved', both, { edit_record_id, opened_key: 'mine', record_date: '2026-03-09' });
  // By now the record has been saved under another key and moved. The old request still counts as
  // done, and the checks below show that it changes neither the date nor the notes.
  assert.equal((await mine()).error, undefined);
  const { record_notes } = await details(id, '2026-03-09');
  assert.deepEqual(record_notes.record_exercises_notes, both);
  // With an unknown opened state there is nothing to compare with, so the service asks instead of
  // overwriting.
  assert.ok((await save('late', both, { edit_record_id, opened_key: 'long ago' })).recorded_id);
});

it('keeps what was added to a request that was sent again, even if the record was opened in between', async () => {
  // `losses` is how often the first request is sent before the trainer opens the record. The last
  // key itself contains the character that is added to stored keys, so it must not be confused
  // with a key that was changed by sending again.
  for (const [key, losses] of [
    ['resent', 1],
    ['resent often', 8],
    ['with #2', 2],
  ] as const) {
    const id = await plan(['2026-03-10']);
    const [{ assign_id: workout_assign_id } = {}] = await rowsOf(id);
    const save = (visitor: Visitor, record_key: string, fields: object) =>
      visitor.set('set_record_workout', {
        workout_assign_id,
        record_date: '2026-03-10',
        record_key,
        ...fields,
      });
    const note = { batch_id: '1', exercise_id: '1', note: 'Left knee hurts' };
    // Each attempt has a different note, so each one really changes the record under the same key.
    for (let loss = 1; loss <= losses; loss++) await save(client, key, { record_notes: `Light ${loss}` });
    // The last response was lost, too, so the client adds a note and saves again.
    const opened = await details(id, '2026-03-10');
    await save(client, key, { record_notes: `Light ${losses}`, record_exercises_notes: [note] });
    // The trainer's list of notes is empty because the record had none when it was opened. The
    // client has added one since, so the empty list must not count as removing it.
    await save(owner, `praise for ${key}`, {
      edit_record_id: opened.id,
      opened_key: opened.record_key,
      record_notes: 'Well done',
      record_exercises_notes: [],
    });
    const { record_notes } = await details(id, '2026-03-10');
    // The trainer's text and the client's added note are both kept.
    assert.deepEqual(record_notes, { workout_notes: 'Well done', record_exercises_notes: [note] }, key);
  }
});

it('merges the sets of two people one by one, and asks if the positions have shifted', async () => {
  const id = await plan(['2026-03-10']);
  const [{ assign_id: workout_assign_id } = {}] = await rowsOf(id);
  const save = (record_key: string, rows: readonly number[], fields: object = {}) => {
    const exercise = { sets: rows.map((kg) => cells({ kg })) };
    // No rows give an empty object. It still counts as sent, so the sets are cleared, whereas
    // leaving the field out would keep them.
    const qzworkout_record = rows.length ? { 1: { 2: exercise } } : {};
    const request = { workout_assign_id, record_date: '2026-03-10', record_key, qzworkout_record };
    return client.set('set_record_workout', { ...request, ...fields });
  };
  const stored = async () => {
    const { data } = await details(id, '2026-03-10');
    return data.map((set: RecordedSet) => set.values_of_set.data[0]?.value);
  };
  await save('new', [40]);
  const { id: edit_record_id } = await details(id, '2026-03-10');
  // The lists are the sets when opened, then as saved by the first and by the second person, and
  // the expected result. With null the service asks. In the first case 40 became 45 and 44 became
  // 50 at different positions, which gives 45, 42, 50. If sets were removed, a position no longer
  // tells which set is meant.
  for (const [name, before, theirs, mine, merged] of [
    ['different sets', [40, 42, 44], [45, 42, 44], [40, 42, 50], [45, 42, 50]],
    ['the same set', [40, 42], [45, 42], [50, 42], null],
    ['a set removed by each', [40, 42, 44], [42, 44], [40, 42], null],
    ['a removed set and a changed one', [40, 40, 40], [40, 40], [40, 45, 40], null],
    ['a set added by one', [40, 42], [40, 42, 30], [40, 42], [40, 42, 30]],
    ['an exercise that one has marked as missed', [40, 42], [], [40, 42], null],
  ] as const) {
    // Sets the record back to the starting values. It has no `opened_key`, so what the previous
    // case left isn't merged in.
    await save(`${name} before`, before, { edit_record_id });
    const opened = { edit_record_id, opened_key: `${name} before` };
    await save(`${name} theirs`, theirs, opened);
    await save(`${name} mine`, mine, opened);
    // The response was lost.
    const { recorded_id } = await save(`${name} mine`, mine, opened);
    // A merged request has no `recorded_id` in its response, even when sent twice. Otherwise the
    // record is named and still has the values of the first person.
    assert.deepEqual(
      [recorded_id, await stored()],
      [merged ? undefined : edit_record_id, merged ?? theirs],
      name,
    );
  }
});

it('completes a workout with its planned values, and undoes it', async () => {
  const id = await plan(['2026-03-10']);
  const workout_assign_id = (await rowsOf(id))[0]?.assign_id;
  const complete = () =>
    client.set('instant_workout_complete', { workout_assign_id, assign_date: '2026-03-10' });
  const marks = () => client.get('complete_ex_data', { get_params: { workout_assign_id } });
  await complete();
  await complete();
  const stored = await details(id, '2026-03-10');
  // Row has two planned sets and Plank one, which makes 3 even though it was completed twice.
  // Squat has none, but still gets a mark, as the three marks below show.
  assert.deepEqual([stored.data.length, await completed(id)], [3, ['2026-03-10']]);
  const [first, ...others] = await marks();
  assert.deepEqual([first.status, others.length], ['completed', 2]);
  // The sent list replaces the marks: the two exercises left out lose theirs, and an id that isn't
  // in the plan is ignored.
  await client.set('complete_ex_data', {
    workout_assign_id,
    complete_ex_data: [
      { ...first, status: 'missed' },
      { exercise_id: 'none', status: 'completed' },
    ],
  });
  assert.deepEqual(await marks(), [{ ...first, status: 'missed' }]);

  const undo = () =>
    client.set('undo_workout_completion', { workout_assign_id, completed_record_id: Number(stored.id) });
  assert.equal((await undo()).success, true);
  // Undoing again is no error, so the app can repeat it after a lost response.
  assert.equal((await undo()).success, true);
  assert.deepEqual([await completed(id), await marks(), await days(id)], [[null], [], []]);
});

it('completes the workout of the day on which it was done, whichever day was opened', async () => {
  const id = await plan(['2026-03-08', '2026-03-09', '2026-03-10', '2026-03-11']);
  const [first, yesterday, today, tomorrow] = (await rowsOf(id)).map(({ assign_id }) => assign_id);
  const record = (workout_assign_id: string | undefined, record_date: string, fields: object = {}) =>
    client.set('set_record_workout', { workout_assign_id, record_date, ...fields });
  const tick = (workout_assign_id: string | undefined, assign_date: string) =>
    client.set('instant_workout_complete', { workout_assign_id, assign_date });

  const sent = { record_key: 'daily' };
  // Opened from yesterday's workout but done on 10 March, so it completes today's and leaves
  // yesterday's open.
  assert.equal((await record(yesterday, '2026-03-10', sent)).assign_id, today);
  assert.equal((await record(yesterday, '2026-03-10', sent)).assign_id, today, 'sent again');
  assert.deepEqual(await completed(id), [null, null, '2026-03-10', null]);
  // With the same key this corrects the date. The record moves to 9 March, which completes that
  // day and reopens today's.
  await record(yesterday, '2026-03-09', sent);
  assert.deepEqual(await completed(id), [null, '2026-03-09', null, null]);
  // Ticking works by date as well: tomorrow's workout, ticked for 10 March, completes today's. The
  // second attempt finds that date taken and leaves tomorrow's open.
  await tick(tomorrow, '2026-03-10');
  assert.match((await tick(tomorrow, '2026-03-10')).error, /already been recorded for 10 Mar 2026/);
  await tick(first, '2026-03-08');
  assert.deepEqual(await completed(id), ['2026-03-08', '2026-03-09', '2026-03-10', null]);
});

it('counts an existing record for a workout that was removed and assigned again', async () => {
  const today = '2026-03-10';
  // Once with a scheduled day and once undated, as the new assignment must find the old record in
  // both cases.
  for (const day of [today, '']) {
    const id = await plan([day]);
    // Read anew each time, because assigning again gives the workout a different assignment.
    const assignId = async () => (await rowsOf(id))[0]?.assign_id;
    const record = async (kg: number, fields: object = {}) =>
      client.set('set_record_workout', {
        workout_assign_id: await assignId(),
        record_date: today,
        ...fields,
        qzworkout_record: { 1: { 2: { sets: [cells({ kg })] } } },
      });
    const assignAgain = async () => {
      const unassign = { mode: 'unassign', type: 'client', workout_id: id, client_id };
      await owner.set('manage_workout', { ...unassign, workout_assign_id: await assignId() });
      await owner.set('workout_recurring', {
        client_ids: [client_id],
        workout_id: id,
        workout_start_date: day,
      });
    };
    const recorded = async () => (await details(id, today)).data[0].values_of_set.data[0].value;
    await record(40);
    await assignAgain();
    // The record of today still exists, but the new assignment starts out open.
    assert.deepEqual(await completed(id), [null]);
    // Ticking it takes over the existing record. The recorded 40 kg stay, and aren't replaced by
    // the planned 10 kg.
    await client.set('instant_workout_complete', { workout_assign_id: await assignId(), assign_date: today });
    assert.deepEqual([await completed(id), await recorded()], [[today], 40]);

    await assignAgain();
    const { recorded_id } = await record(50);
    assert.deepEqual([await completed(id), await recorded()], [[null], 40], 'until the client has confirmed');
    // With the id of the existing record, the client confirms that it should be replaced. There is
    // still one record for the day afterwards.
    await record(50, { edit_record_id: recorded_id });
    assert.deepEqual([await completed(id), await recorded(), await days(id)], [[today], 50, [today]]);
  }
});

it('leaves the list as it was after a workout was repeated and undone', async () => {
  const id = await plan(['2026-03-03', '2026-03-10']);
  const [first, today] = (await rowsOf(id)).map(({ assign_id }) => assign_id);
  await client.set('set_record_workout', { workout_assign_id: first, record_date: '2026-03-03' });
  const exercises = { 1: [{ name: 'New' }] };
  // Today's workout now differs from the one done on 3 March, which shows below which version a
  // repetition has used.
  await owner.set('qz_workout', { assigned_id: today, qzworkout: { qz_workout_name: 'Odd', exercises } });
  const before = await rowsOf(id);
  const edit_record_id = (await details(id, '2026-03-03')).id;
  const repeated = { workout_assign_id: first, edit_record_id, is_another_workout: 1 };
  const exercisesOf = async (workout_assign_id: string) => {
    const get_params = { workout_id: id, workout_assign_id };
    return (await client.get('workout_exercises', { get_params })).map(({ name }: { name: string }) => name);
  };
  // On 9 March nothing is scheduled, so the repetition adds an assignment. On 10 March it
  // completes the scheduled one. Undoing must restore the list in both cases.
  for (const record_date of ['2026-03-09', '2026-03-10']) {
    const { assign_id } = await client.set('set_record_workout', { ...repeated, record_date });
    assert.deepEqual(await exercisesOf(assign_id), ['Squat', 'Row', 'Plank'], 'as done');
    const { id: moved } = await details(id, record_date);
    await client.set('set_record_workout', { edit_record_id: moved, record_date: '2026-03-08' });
    const day = (await rowsOf(id)).find((row) => row.assign_id === assign_id)?.assigned_date;
    // An added assignment moves along with its record, while a scheduled one keeps its day.
    assert.equal(day, assign_id === today ? '2026-03-10' : '2026-03-08');
    await client.set('undo_workout_completion', { workout_assign_id: assign_id });
    // The added assignment has to disappear, and the scheduled one has to be open again.
    assert.deepEqual(await rowsOf(id), before, record_date);
  }
  assert.deepEqual(await exercisesOf(today ?? ''), ['New'], "today's own version");

  // The app offers an unsaved workout on all days of its plan.
  const [item] = await client.get('workout_exercises', {
    get_params: { workout_id: id, workout_assign_id: today },
  });
  // The status refers to New, which is only in today's version. So the repetition is saved with
  // that version, although it is based on the record of 3 March.
  const complete_ex_data = [{ exercise_id: item.qz_exercise_record_id, status: 'completed' }];
  const continued = { ...repeated, record_date: '2026-03-09', complete_ex_data };
  const { assign_id } = await client.set('set_record_workout', continued);
  assert.deepEqual(await exercisesOf(assign_id), ['New']);
});

it('saves the record of an older plan, even if an exercise occurs twice', async () => {
  const sets = (names: readonly string[], values: readonly string[][]) => ({ names, values });
  // The same exercise is used for two entries of the plan, so its id alone can't tell them apart.
  const twice = { id: exercise_id, type: 'Sets', exercises_count: 1 };
  const id = await plan(
    ['2026-03-10'],
    [
      {
        ...twice,
        sets: sets(
          ['Weight', 'Rest Period'],
          [
            ['40 kg', '1m 30s'],
            ['40 kg', '1m 0s'],
          ],
        ),
      },
      { ...twice, sets: sets(['Reps'], [['8-10']]) },
    ],
  );
  // The number after the id counts the occurrences of the exercise, and each occurrence has its
  // own sets.
  const [one, two] = [`${exercise_id}-1`, `${exercise_id}-2`];
  const record = {
    workout_id: id,
    client_id,
    workout_assign_id: (await rowsOf(id))[0]?.assign_id,
    exercises: {
      [one]: { 1: { Weight: ['42.5', 'kg'], 'Rest Period': [1, 45] }, 2: { Weight: [0, 'kg'] } },
      [two]: { 1: { Reps: ['8-10'] } },
    },
    sets_schedule: { [`exercises[${one}][1]`]: { 1: 1 }, [`exercises[${one}][2]`]: { 2: 0 } },
  };
  await client.set('set_record_workout', { ...record, 'date-client-record-workout': '2026-03-10' });
  const { data } = await details(id, '2026-03-10');
  // A weight is returned as one text with its unit, and a duration as minutes and seconds. The
  // range '8-10' isn't a number and stays as it was typed.
  assert.deepEqual(data[one].sets[1], {
    [`exercises[${one}][1][Weight][]`]: '42.5 kg',
    [`exercises[${one}][1][Rest Period][]`]: { min: '1', sec: '45' },
  });
  assert.deepEqual(data[two].sets[1], { [`exercises[${two}][1][Reps][]`]: '8-10' });

  const previous = await client.get('get_previous_record', about(id));
  // For filling in the next record, the weight comes without its unit.
  assert.equal(previous.result[`exercises[${one}][1][Weight][]`], '42.5');
  assert.deepEqual(previous.result_with_time[`exercises[${one}][1][Rest Period][]`], { min: '1', sec: '45' });
  assert.deepEqual(
    [1, 2].map((set) => previous.sets_schedule[`exercises[${one}][${set}]`].is_finished),
    ['1', '0'],
  );
  // The trainer had opened the plan before it was recorded.
  const late = await owner.set('set_record_workout', {
    ...record,
    'date-client-record-workout': '2026-03-09',
  });
  assert.match(late.error, /already been recorded/);
  assert.deepEqual(await days(id), ['2026-03-10']);
  // The date for editing tells the service that the existing record is meant. The request before
  // it had just a recording date, and was refused.
  const edited = { ...record, 'date-client-edit-workout': '2026-03-09' };
  await owner.set('set_record_workout', edited);
  assert.deepEqual(await days(id), ['2026-03-09']);

  // The client and the trainer both have it open, and correct a set each.
  const [light, heavy] = [record.exercises[one], { Weight: ['50', 'kg'] }];
  // Each request has the whole exercise, with one set changed to 50 kg: the first set in one, the
  // second in the other. The later request still has 42.5 kg for the first set, which must not
  // undo the earlier correction.
  for (const [record_key, sets] of Object.entries({ a: { ...light, 1: heavy }, b: { ...light, 2: heavy } }))
    await client.set('set_record_workout', {
      ...edited,
      record_key,
      opened_key: '',
      exercises: { ...record.exercises, [one]: sets },
    });
  const corrected = (await details(id, '2026-03-09')).data[one].sets;
  assert.deepEqual(
    [1, 2].map((set) => corrected[set][`exercises[${one}][${set}][Weight][]`]),
    ['50 kg', '50 kg'],
  );
});

it('returns the values of each set over time, in the order of the latest workout', async () => {
  // One day is in the previous year, which changes how its date is written in the graph.
  const id = await plan(['2025-12-30', '2026-03-10']);
  const [first, last] = (await rowsOf(id)).map(({ assign_id }) => assign_id);
  const sets = (...kg: readonly number[]) => ({ sets: kg.map((value) => cells({ kg: value })) });
  const record = (workout_assign_id: string | undefined, record_date: string, qzworkout_record: object) =>
    client.set('set_record_workout', { workout_assign_id, record_date, qzworkout_record });
  await record(last, '2026-03-10', { 1: { 2: sets(15) }, 2: { 1: sets(3) } });
  // The older workout had its exercises in a different order.
  const exercises = { 1: [{ name: 'Plank' }], 2: [{ name: 'New' }], 3: [{ name: 'Row' }] };
  await owner.set('qz_workout', { assigned_id: first, qzworkout: { qz_workout_name: 'Odd', exercises } });
  // The older workout is recorded after the newer one, so results sorted by the time of saving
  // would come out wrong.
  await record(first, '2025-12-30', { 1: { 1: sets(2) }, 3: { 1: sets(10, 9) } });

  const then = await details(id, '2025-12-30');
  assert.deepEqual(
    then.exercises.map(({ name }: { name: string }) => name),
    ['Plank', 'New', 'Row'],
  );
  const idOf = (name: string) =>
    then.exercises.find((item: { name: string }) => item.name === name).qz_exercise_record_id;
  const { qz_record } = await owner.get('get_previous_record', about(id));
  // Row comes before Plank as in the workout of 10 March, although the older one had them the
  // other way round. Both versions use the same ids for them.
  assert.deepEqual(
    qz_record.map(({ qzexercise_id }: { qzexercise_id: string }) => qzexercise_id),
    [idOf('Row'), idOf('Plank')],
  );

  const { data } = await owner.get('get_workout_graphs_data', about(id));
  const line = (number: number, kg: object) => ({ hash: `Set ${number}`, values: { kg } });
  // Dates from another year include the year. The second set of Row has one value, as there was a
  // single set on 10 March, and New is left out because nothing was recorded for it.
  assert.deepEqual(Object.values(data), [
    {
      name: 'Row',
      headers: ['kg'],
      sets: [line(1, { '30 Dec 2025': 10, '10 Mar': 15 }), line(2, { '30 Dec 2025': 9 })],
    },
    { name: 'Plank', headers: ['kg'], sets: [line(1, { '30 Dec 2025': 2, '10 Mar': 3 })] },
  ]);
});

it('saves the record of a workout that was removed from the client in the meantime', async () => {
  const id = await plan(['2026-03-10', '2026-03-11']);
  const [today, tomorrow] = (await rowsOf(id)).map(({ assign_id }) => assign_id);
  for (const assigned_date of ['2026-03-10', '2026-03-11'])
    await owner.set('delete_training_item', { workout_id: id, client_id, assigned_date });
  assert.deepEqual(await completed(id), []);
  const record = {
    workout_id: id,
    workout_assign_id: today,
    record_date: '2026-03-10',
    qzworkout_record: { 1: { 2: { sets: [cells({ kg: 12 })] } } },
  };
  // The app still has the id of the removed assignment. The record is saved nevertheless, and the
  // response has the assignment that it now belongs to.
  const { assign_id } = await client.set('set_record_workout', record);
  // The response was lost.
  assert.equal((await client.set('set_record_workout', record)).assign_id, assign_id);
  // Sending it twice leaves one record and one completed workout in the list. Tomorrow's stays
  // removed.
  assert.deepEqual([await days(id), await completed(id)], [['2026-03-10'], ['2026-03-10']]);
  const next = { ...record, workout_assign_id: tomorrow, record_date: '2026-03-09', record_key: 'k3' };
  await client.set('set_record_workout', next);
  assert.ok(
    (await client.set('set_record_workout', { ...next, record_notes: 'Slow' })).assign_id,
    'corrected',
  );

  await owner.set('delete_training_item', { workout_id: id, client_id, assigned_date: '2026-03-10' });
  // Removing the workout from the list doesn't delete its record, so it can still be opened and
  // corrected.
  const { id: edit_record_id } = await details(id, '2026-03-10');
  const correction = { ...record, workout_assign_id: assign_id, edit_record_id, record_notes: 'Heavy' };
  await client.set('set_record_workout', { ...correction, complete_ex_data: [] });
  assert.equal((await details(id, '2026-03-10')).record_notes.workout_notes, 'Heavy');
  const other = await service.visitor.signIn('aaliyah.brooks@example.com');
  // The removed workout can still be recorded by its own client, but not by a different one.
  assert.ok((await other.set('set_record_workout', { ...record, workout_assign_id: tomorrow })).error);

  const again = await plan(['2026-03-10']);
  const opened = { workout_id: again, workout_assign_id: (await rowsOf(again))[0]?.assign_id };
  await owner.set('manage_workout', { mode: 'to_history', type: 'client', client_id, ...opened });
  const assignment = { client_ids: [client_id], workout_id: again, workout_start_date: '2026-03-10' };
  await owner.set('workout_recurring', assignment);
  // The app still has the archived assignment open. The record completes the new one of the same
  // day, so the list has a single, completed row.
  await client.set('set_record_workout', { ...opened, record_date: '2026-03-10' });
  assert.deepEqual(await completed(again), ['2026-03-10'], 'archived and assigned again');
});

it("rejects records of other people's workouts", async () => {
  const id = await plan(['2026-03-10']);
  const workout_assign_id = (await rowsOf(id))[0]?.assign_id;
  const other = await service.visitor.signIn('aaliyah.brooks@example.com');
  // Has both dates, since recording reads `record_date` and completing reads `assign_date`. The
  // same object can then be sent with each code.
  const record = { workout_assign_id, record_date: '2026-03-10', assign_date: '2026-03-10' };
  // Takes a completed workout from any plan of the client, so that there is a real record that the
  // other client could try to delete.
  const [done = {}] = (await client.get('client_workouts')).filter((row: Row) => row.is_completed_workout);
  const removal = { workout_id: done.id, client_id, date_history: done.completed_record_date };
  assert.ok((await other.remove('delete_workout_history_details', removal)).error);
  // An error alone isn't enough: the record must also still be there.
  assert.ok((await details(done.id, done.completed_record_date)).id);
  for (const code of ['set_record_workout', 'instant_workout_complete', 'undo_workout_completion'])
    assert.ok((await other.set(code, record)).error, code);
  assert.ok((await other.get('get_workout_history_list', about(id))).error);
  // None of the refused requests has completed the workout.
  assert.deepEqual(await completed(id), [null]);
});
