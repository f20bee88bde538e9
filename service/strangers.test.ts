import assert from 'node:assert/strict';
import { mkdtempSync, rmSync } from 'node:fs';
import { DatabaseSync } from 'node:sqlite';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { after, before, it } from 'node:test';
import { TrainerConstants } from '../src/app/core/constants/trainer.constants.ts';
import { areas } from './areas.ts';
import { openService, trainerWith } from './testing/service.ts';
import type { Visitor } from './testing/service.ts';

/*
 * A trainer with all rights, but only for assigned clients, tries every request on the client of another trainer. So does
 * another client. This finds each request that doesn't check access to the client, including new requests.
 */

const folder = mkdtempSync(join(tmpdir(), 'korvanta-'));
const dataFile = join(folder, 'data.sqlite');
let service: Awaited<ReturnType<typeof openService>>;
let trainer: Visitor;
/** Another client of the business. */
let client: Visitor;
let stranger: string;
let own: string;
/** Plans from the business's library, for requests that assign or change a plan. */
let plans: object;
/** A workout that the stranger has recorded. */
let recorded: object;

const RIGHTS = [
  ...Object.entries(TrainerConstants)
    .filter(([name]) => name.endsWith('_PERMISSION') && !/HIDE|PREVENT|ASSIGNED/.test(name))
    .map(([, right]) => String(right)),
  'PERMISSIONS',
  'REPORTING',
];

before(async () => {
  // At night, no reminders are sent.
  let now = new Date(2026, 2, 10, 1);
  service = await openService({
    dataFile,
    now: () => now,
    // Many requests try to change a password, and would each have to wait.
    wait: async (ms) => (now = new Date(now.getTime() + ms)),
  });
  const owner = await service.visitor.signIn('owner@example.com');
  const clients: { id: string; email: string }[] = await owner.get('clients');
  stranger = clients.find(({ email }) => email === 'client@example.com')?.id ?? '';
  const [[workout], [nutrition], [program]] = [
    await owner.get('workouts'),
    await owner.get('nutrition_plans'),
    Object.keys(await owner.get('workout_programs')),
  ];
  plans = {
    workout_id: workout.id,
    workout_ids: [workout.id],
    nutrition_id: nutrition.id,
    program_id: program,
  };
  const done = (await owner.get('client_workouts', { client_id: stranger })).find(
    (plan: { is_completed_workout: number }) => plan.is_completed_workout,
  );
  recorded = { workout_id: done.id, date_history: done.date_history };
  client = await service.visitor.signIn('aaliyah.brooks@example.com');
  const { client_id } = await client.get('user_logined');
  own = clients.find(({ id }) => id !== stranger && id !== client_id)?.id ?? '';
  trainer = await trainerWith(service.visitor, [
    ...RIGHTS,
    TrainerConstants.CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION,
  ]);
  const { trainer_id } = await trainer.get('user_logined');
  await owner.set('client', { cid: own, trainer_id });
});
after(async () => {
  await service.close();
  rmSync(folder, { recursive: true });
});

/** All records about the stranger, by id. */
function stored(): ReadonlyMap<string, { kind: string; data: string }> {
  const database = new DatabaseSync(dataFile, { readOnly: true });
  const rows = database
    .prepare("SELECT id, kind, data FROM records WHERE id = ? OR json_extract(data, '$.client_id') = ?")
    .all(Number(stranger), stranger);
  database.close();
  return new Map(rows.map(({ id, kind, data }) => [String(id), { kind: String(kind), data: String(data) }]));
}

/** All requests with this verb, and the visitors who can generally use them. */
const requestsTo = (verb: 'get' | 'set' | 'delete') =>
  areas
    .flatMap(({ codes }) => Object.entries(codes))
    .filter(([, code]) => code[verb] && code.who !== 'anybody')
    .map(([name, { who }]) => ({
      code: name,
      visitors: who === 'client' ? [client] : who === 'both' ? [trainer, client] : [trainer],
    }));

/** Contains the client in every field in which a request can name one. */
const aboutClient = (id: string) => ({
  ...Object.fromEntries(
    ['client_id', 'cid', 'parent_client_id', 'summary_client_id', 'assessment_client_id'].map((name) => [
      name,
      id,
    ]),
  ),
  ...Object.fromEntries(
    [
      'client_ids',
      'clients',
      'clients_ids',
      'transaction_client_id',
      'filter_client_ids',
      'program_assigned_clients',
    ].map((name) => [name, [id]]),
  ),
});

/** Contains the record in every field in which a request can name one. */
const aboutRecord = (id: string) =>
  Object.fromEntries(
    [
      ...['id', 'note_id', 'payment_id', 'charge_id', 'store_product_client_id', 'package_client_id'],
      ...[
        'membership_client_id',
        'assessment_id',
        'file_id',
        'message_id',
        'message_answer_id',
        'iid',
        'pid',
        'item_id',
      ],
      ...['rec_payment_id'],
      ...['assign_id', 'assigned_id', 'workout_assign_id', 'recurring_item_id', 'rest_day_id'],
      ...['record_id', 'edit_record_id', 'nutrition_id', 'nutrition_assign_id'],
    ].map((name) => [name, id]),
  );

/** One of the stranger's records of each kind. */
const samples = () => [...new Map([...stored()].map(([id, { kind }]) => [kind, id])).values()];

function mentions(value: unknown, ids: ReadonlySet<string>): boolean {
  if (!value || typeof value !== 'object') return false;
  // In a class with the visitor's own clients, other clients appear without a name.
  if ('client_info' in value && JSON.stringify(value.client_info).includes('Another client')) return false;
  return Object.entries(value).some(
    ([name, part]) => (/id$/.test(name) && ids.has(String(part))) || mentions(part, ids),
  );
}

it("no request shows data of a client whom the user can't see", async () => {
  const ids = new Set(stored().keys());
  assert.ok(samples().length > 4);
  const requests = [{}, aboutClient(stranger), ...samples().map(aboutRecord)];
  for (const { code, visitors } of requestsTo('get')) {
    for (const request of requests) {
      for (const visitor of visitors) {
        const { result } = await visitor.ask('get', code, {
          page: 1,
          limit: 100_000,
          ...request,
          get_params: request,
        });
        assert.equal(mentions(result, ids), false, `${code} ${JSON.stringify(request)}`);
      }
    }
  }
});

it("no request changes data of a client whom the user can't see", async () => {
  const before = stored();
  const filled = {
    first: 'A',
    last: 'B',
    name: 'A',
    email: 'a@example.com',
    status: 'lead',
    description: 'A',
    notes: 'A',
    ...plans,
    program_details: { program_name: 'A' },
    week_days: [[{}]],
    qzworkout: { qz_workout_name: 'A' },
    ...Object.fromEntries(
      ['record', 'shift', 'assign', 'rest_day', 'workout_start', 'nutrition_start', 'program_start'].map(
        (name) => [`${name}_date`, '2026-03-10'],
      ),
    ),
    note_body: 'A',
    type: 'cash',
    amount: 5,
    charge: 5,
    date: '2026-03-10',
    created: '2026-03-10',
  };
  for (const { code, visitors } of requestsTo('set')) {
    const records = [{}, ...samples().map(aboutRecord)];
    for (const id of [stranger, own]) {
      for (const record of records) {
        for (const visitor of visitors) await visitor.set(code, { ...filled, ...aboutClient(id), ...record });
      }
    }
    assert.deepEqual(stored(), before, code);
  }
  for (const { code, visitors } of requestsTo('delete')) {
    for (const id of [stranger, ...samples(), { ...aboutClient(stranger), ...recorded }]) {
      for (const visitor of visitors) await visitor.remove(code, id);
    }
    assert.deepEqual(stored(), before, code);
  }
  for (const visitor of [trainer, client]) assert.equal((await visitor.get('clients')).length > 0, true);
});
