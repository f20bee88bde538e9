/*
 * Checks over HTTP what is printed and emailed for workout plans, and for whom. Both tests use one
 * service, started before them and closed afterwards, so plans, clients and mails from one remain
 * for the other. Mails are therefore told apart by words that occur in a single sending, and
 * counted in the service's outbox.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import { pagesOf } from '../testing/pdf.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
/**
 * The service gets the time through a function that reads this variable, so a test can move the
 * clock by assigning to it. Months count from 0: this is 10 March.
 */
let now = new Date(2026, 2, 10, 8);

before(async () => {
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

const cells = (values: object) => Object.entries(values).map(([name, value]) => ({ name, value }));
const newPlan = async (qz_workout_name: string, exercises: object): Promise<string> =>
  (await owner.set('qz_workout', { qz_workout_name, exercises })).workout_id;

/**
 * The token is appended with "&", so `path` must already contain a "?". A refused request gives an
 * empty text, as only a 200 is parsed as a PDF.
 */
async function print(path: string, visitor = owner): Promise<{ status: number; text: string }> {
  const response = await fetch(`${service.url}/pts/${path}&hapi_token=${visitor.token}`);
  const { status } = response;
  const text = status === 200 ? pagesOf(new Uint8Array(await response.arrayBuffer())).join(' ') : '';
  return { status, text };
}

it('exports plans as PDFs, only to people who can see them', async () => {
  // The weights run from 0 to 89, so finding "89" in the text shows that the last of the sets was
  // printed. The 65 seconds have to appear as "1:05", and the column to skip not at all.
  const sets = Array.from({ length: 90 }, (_, at) =>
    cells({ kg: at, 'Time (min:sec)': 65, 'Not applicable (skip)': '' }),
  );
  const id = await newPlan('<b>Odd</b>', {
    1: [
      { name: 'Squat', notes: 'Slowly' },
      { name: 'Row', exercise_sets: sets },
    ],
    2: [{ name: 'Rounds', mode: 'circuit', notes: 'Four times' }],
  });
  const { text } = await print(`qzworkouts/export-qz-workout/?workout_id=${id}&mode=pdf`);
  for (const part of ['<b>Odd</b>', '1a', 'Slowly', '1b', '1:05', '89', 'Four times', 'Done'])
    assert.ok(text.includes(part), part);
  assert.ok(!text.includes('skip'));

  // An exercise of an existing older plan is reused below, with only its sets replaced.
  const [older] = (await owner.get('workouts')).filter(
    (plan: { is_qz_workout: number }) => !plan.is_qz_workout,
  );
  const [exercise] = older.exercises;
  const { workout_id } = await owner.set('workout', {
    name: 'Older',
    exercises: [{ ...exercise, sets: { names: ['Reps', 'Not Applicable (Skip)'], values: [['8', '0']] } }],
  });
  const printed = (await print(`clientworkout/export/?wid=${workout_id}`)).text;
  assert.ok(printed.includes(exercise.name) && !printed.includes('Applicable'), printed);
  // A client can print a workout from their own list, but gets a 404 for a plan that they don't
  // have. Without signing in, it is a 401.
  const client = await service.visitor.signIn('client@example.com');
  const [own] = await client.get('client_workouts');
  assert.equal((await print(`qzworkouts/download-pdf/?workout_id=${own.id}`, client)).status, 200);
  assert.equal((await print(`qzworkouts/download-pdf/?workout_id=${id}`, client)).status, 404);
  const nobody = service.visitor;
  assert.equal((await print(`qzworkouts/download-pdf/?workout_id=${id}`, nobody)).status, 401);
});

it('emails a plan only to clients who get it or already have it', async () => {
  const clients: { id: string; email: string; first: string }[] = await owner.get('clients');
  const [one, two, three] = clients.filter(({ email }) => email);
  assert.ok(one && two && three);
  const { new_client } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
  const without = { id: String(new_client.id) };
  const workout_id = await newPlan('Odd & new', { 1: [{ name: 'Squat' }] });
  const outbox = async () => (await fetch(`${service.url}/outbox`)).text();
  // Each mail in the outbox starts with an `<article>` tag, so splitting there counts mails rather
  // than occurrences of the words.
  const sent = async (words: string) =>
    (await outbox()).split('<article>').filter((mail) => mail.includes(words)).length;

  const assign = (client_ids: readonly string[], mail: object) =>
    owner.set('workout_recurring', { client_ids, workout_id, ...mail });
  const body = { email_training_assigns: 1, workout_email_use_body: 1 };
  await assign([one.id, without.id], { ...body, 'workout-sendemail-preview': '<p>First words</p>' });
  await assign([two.id], { email_training_assigns: 0 });
  // Of the three clients assigned so far, one has no address and another was assigned with
  // emailing off, which leaves one mail.
  assert.equal(await sent('First words'), 1);
  // The order matters: ending with 0 leaves workouts visible in the client area for the rest of
  // the test.
  for (const hide_workout of [1, 0]) {
    await owner.set('client_area_settings', { hide_workout });
    const text = await owner.get('workout_clients_assigned_email', { assigned_days: [] });
    assert.match(text, hide_workout ? /as a PDF\.</ : /in your client area/);
  }

  // The third client gets the plan a day after the others, and without a mail. This is what lets
  // "newly" reach one client below while "all" reaches three.
  now = new Date(2026, 2, 11, 8);
  await assign([three.id], {});
  const all = [one, two, three].map(({ id }) => Number(id));
  const mass = (emailing_mass_mode: string, words: string, ids: readonly number[] = all) =>
    owner.set('manage_workout', {
      mode: 'emailing_mass',
      emailing_mass_mode,
      workout_id: Number(workout_id),
      clients: ids,
      body: words,
    });
  await mass('newly', 'Newly told');
  await mass('all', 'All told');
  // Relies on the last client in the list not having the plan. Being named in the request isn't
  // enough to be sent the mail.
  await mass('all', 'Strangers told', [Number(clients.at(-1)?.id)]);
  assert.deepEqual(await Promise.all(['Newly told', 'All told', 'Strangers told'].map(sent)), [1, 3, 0]);

  const about = { workout_id, client_id: one.id };
  const { email_body } = await owner.get('client_workout_email', about);
  // The body is HTML, so the "&" in the plan's name has to arrive escaped.
  assert.ok(email_body.includes(one.first) && email_body.includes('Odd &amp; new'), email_body);
  const email = (fields: object) =>
    owner.set('manage_workout', { mode: 'email', ...about, body: 'One told', ...fields });
  assert.equal((await email({})).success, true);
  // A missing address comes back as an error in the reply, and the count below shows that no
  // second mail went out.
  assert.match((await email({ client_id: without.id })).error, /email address/);
  assert.equal(await sent('One told'), 1);
});
