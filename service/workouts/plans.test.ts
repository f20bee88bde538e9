/*
 * Tests saving, reading, copying and removing workout plans through the requests that the app
 * sends, against a running test service. The tests share one service and one signed-in owner, so
 * plans saved by one remain for the next, and each finds its own by id or name. Most saves are
 * read back through a separate request, which checks what was stored rather than what the save
 * answered.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

interface Row {
  readonly id: string;
  readonly name: string;
  readonly is_qz_workout: number;
  readonly exercises?: readonly { readonly id: string }[];
}

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let library: readonly Row[];

// Older plans refer to exercises by id and are refused if one is unknown, so the tests take real
// ids from the library.
before(async () => {
  service = await openService();
  owner = await service.visitor.signIn('owner@example.com');
  library = await owner.get('exercises', { offset: 0, limit: 10 });
});
after(() => service.close());

const read = (workout_id: string) => owner.get('workout_exercises', { get_params: { workout_id } });
/**
 * Searches the business's list, which has a plan's name and kind. `read` requests the exercises
 * separately.
 */
const planOf = async (id: string): Promise<Row> =>
  (await owner.get('workouts')).find((plan: Row) => plan.id === id);
/**
 * Turns { Reps: 5 } into [{ name: 'Reps', value: 5 }], the form in which sets are sent and stored.
 */
const cells = (values: Readonly<Record<string, unknown>>) =>
  Object.entries(values).map(([name, value]) => ({ name, value }));

it('saves a newer plan with its groups, sets and notes', async () => {
  // Covers a fraction, a time in seconds and a skipped column, whose empty value must come back as
  // "" and not as 0.
  const set = cells({ kg: 12.5, 'Time (min:sec)': 95, 'RPE (0-10)': 8, 'Not applicable (skip)': '' });
  // `more` is spread last, so it can replace the defaults.
  const item = (name: string, mode: string, more: object = {}) => ({
    name,
    mode,
    notes: `${name}\nslowly`,
    exercise_id: null,
    exercise_sets: [],
    ...more,
  });
  // The keys leave a gap after 2, and "Plank" occurs twice with different sets. Both matter below:
  // for the numbering of groups and for matching ids.
  const groups = {
    '1': [
      item('Squat', 'superset', { exercise_id: library[0]?.id, exercise_sets: [set, set] }),
      item('Row', 'superset'),
    ],
    '2': [item('Plank', 'circuit')],
    '10': [item('Plank', 'single', { exercise_sets: [cells({ Reps: 0 })] })],
  };
  const notes = { qz_start_notes: 'Warm up', qz_end_notes: 'Cool down', service_category_id: '' };
  const { workout_id } = await owner.set('qz_workout', {
    qz_workout_name: 'Odd',
    ...notes,
    exercises: groups,
  });
  assert.partialDeepStrictEqual(await planOf(workout_id), { name: 'Odd', is_qz_workout: 1, ...notes });
  const stored = await read(workout_id);
  const sent = Object.values(groups).flat();
  // Compares only the fields that were sent, as stored exercises also have an id and a place.
  assert.partialDeepStrictEqual(stored, sent);
  const places = (items: readonly { batch_id: number; superset_id: number }[]) =>
    items.map(({ batch_id, superset_id }) => [batch_id, superset_id]);
  // The group with key 10 becomes batch 3, since batches are numbered without gaps.
  assert.deepEqual(places(stored), [
    [1, 0],
    [1, 1],
    [2, 0],
    [3, 0],
  ]);

  // With a `workout_id`, the save changes the existing plan. It keeps the "Plank" that has a set,
  // removes the other three exercises and adds a new one.
  const qzworkout = {
    workout_id,
    qz_workout_name: 'Odder',
    exercises: { '1': [groups['10'][0]], '2': [item('New', 'single')] },
  };
  assert.equal((await owner.set('qz_workout', { qzworkout })).success, true);
  const [plank, added] = await read(workout_id);
  // Exercises keep their id, so that records still match. The other plank was removed.
  assert.equal(plank.qz_exercise_record_id, stored[3].qz_exercise_record_id);
  // A new exercise must not take over the id of a removed one, or it would inherit that one's
  // records.
  assert.ok(
    stored.every((other: typeof added) => other.qz_exercise_record_id !== added.qz_exercise_record_id),
  );
  assert.equal((await planOf(workout_id)).name, 'Odder');

  // Puts a second "Plank" with other sets before the known one. Matching by name in list order
  // would give the old id to the warm-up, at index 0. It has to stay with the unchanged exercise,
  // at index 1.
  const warmUp = item('Plank', 'single', { exercise_sets: [cells({ Reps: 5 })] });
  const exercises = { '1': [warmUp], '2': [groups['10'][0]] };
  await owner.set('qz_workout', { qzworkout: { ...qzworkout, exercises } });
  const ids = (await read(workout_id)).map((row: typeof added) => row.qz_exercise_record_id);
  assert.equal(ids.indexOf(plank.qz_exercise_record_id), 1, 'the new one comes first');
});

it('saves an older plan with its sets, rounds and supersets', async () => {
  // `records` is included because the service adds it, empty, to the sets of older plans when they
  // are read.
  const sets = (values: readonly string[][]) => ({ names: ['Weight', 'Rest Period'], values, records: {} });
  const [first, second] = library;
  const exercises = [
    {
      id: first?.id,
      note: 'Slowly',
      type: 'Supersets',
      exercises_count: 2,
      sets: sets([
        ['12.5 kg', '1m 30s'],
        ['8-10', '0m 0s'],
      ]),
    },
    {
      id: second?.id,
      note: '',
      type: 'Circuits/Rounds',
      exercises_count: 4,
      sets: sets([['0 lbs', '0m 5s']]),
    },
    // An exercise can occur twice.
    { id: first?.id, note: '', type: 'Sets', exercises_count: 1, sets: sets([]) },
  ].map((exercise) => ({ ...exercise, sub_exercises: [] as object[] }));
  // The `map` above gave every exercise its own list, so this adds a sub-exercise to the first one
  // only.
  exercises[0]?.sub_exercises.push({ ...exercises[1], type: 'Supersets' });
  const { workout_id } = await owner.set('workout', { name: 'Odd older', exercises });
  assert.partialDeepStrictEqual(await read(workout_id), exercises);
  // Sends exercises back just as the plan list returned them, without the first, whose
  // sub-exercise goes with it.
  const [, ...rest] = (await planOf(workout_id)).exercises ?? [];
  await owner.set('workout', { id: workout_id, name: 'Odd older', exercises: rest });
  assert.partialDeepStrictEqual(await read(workout_id), exercises.slice(1));
  // No name was sent in the first save: the service takes it from the library.
  assert.partialDeepStrictEqual((await read(workout_id))[0], { name: second?.name });
});

it('copies, sorts and removes plans, and rejects invalid ones', async () => {
  const [category, other] = await owner.get('service_categories', { service: 'workout' });
  // Without an id, the request names no category, and the copy must not be in that answer either.
  const inCategory = async (service_category_id?: string): Promise<string[]> =>
    (await owner.get('services_workouts', { service_category_id })).map(({ name }: Row) => name);
  const [plan] = await owner.get('services_workouts', { service_category_id: category.id });
  await owner.set('workout_duplicate', { id: plan.id, name: 'A copy' });
  const copy = (await owner.get('workouts')).find(({ name }: Row) => name === 'A copy');
  const [exercises, copied] = [await read(plan.id), await read(copy.id)];
  // Without this check, two empty lists would pass the comparison.
  assert.ok(exercises.length);
  assert.deepEqual(copied, exercises);
  assert.ok((await inCategory(category.id)).includes('A copy'));
  assert.ok(!(await inCategory(other.id)).includes('A copy') && !(await inCategory()).includes('A copy'));

  const older = (await owner.get('workouts')).find(({ is_qz_workout }: Row) => !is_qz_workout);
  // Each key describes why its request must be refused, and is printed if the service accepts it.
  const refused = {
    'no name': { qz_workout_name: ' ', exercises: {} },
    'a deleted category': {
      qz_workout_name: 'A',
      exercises: { '1': [{ name: 'A' }] },
      service_category_id: 'gone',
    },
    'an exercise without a name': { qz_workout_name: 'A', exercises: { '1': [{ name: '' }] } },
    'a different kind of plan': { qzworkout: { workout_id: older.id, qz_workout_name: 'A', exercises: {} } },
    'an RPE above 10': {
      qz_workout_name: 'A',
      exercises: { '1': [{ name: 'A', exercise_sets: [cells({ 'RPE (0-10)': 11 })] }] },
    },
    'a negative value': {
      qz_workout_name: 'A',
      exercises: { '1': [{ name: 'A', exercise_sets: [cells({ kg: -5 })] }] },
    },
  };
  // A refusal arrives as an `error` in the answer, not as a rejected promise.
  for (const [name, request] of Object.entries(refused))
    assert.ok((await owner.set('qz_workout', request)).error, name);
  // Older plans are saved under another code, which has to refuse an unknown exercise id.
  assert.ok((await owner.set('workout', { name: 'A', exercises: [{ id: 'none' }] })).error);

  await owner.remove('workout', copy.id);
  assert.ok(!(await inCategory(category.id)).includes('A copy'));
});
