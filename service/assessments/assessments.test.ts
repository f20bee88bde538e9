/*
 * Tests assessments, their units and custom fields, and what clients may see and change, all
 * through requests to one service that is opened before the first test. The tests share its
 * records and run in order, so what one saves or switches is still there for the next. That is why
 * the units test ends with the business back on metric units.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let ids: ReadonlyMap<string, string>;

before(async () => {
  // Months count from 0, so this is 10 March 2026. The fixed clock decides which dates below count
  // as future ones.
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  owner = await service.visitor.signIn('owner@example.com');
  const clients: { id: string; first: string }[] = await owner.get('clients');
  // Lets the tests refer to clients by first name, as ids are only known once the service runs.
  ids = new Map(clients.map(({ id, first }) => [first, id]));
});
after(() => service.close());

const rowsOf = (first: string, page = 1) =>
  owner.get('assessments', { assessment_client_id: ids.get(first), page });
/**
 * Mixes numbers and numeric strings on purpose, as both have to be read. `total` is not a stored
 * girth, so the 5 must be ignored.
 */
const record = (first: string) => ({
  client_id: ids.get(first),
  date: '2026-03-10',
  weight: 80.5,
  girth: [
    { field: 'waist', value: '81.5' },
    { field: 'hip', value: 97 },
    { field: 'total', value: 5 },
  ],
  folds: [{ field: 'folds_chest', value: 12 }],
  folds_skin_total: 12,
  notes: 0,
});

it('returns a saved assessment in every format', async () => {
  // Without an id the request returns an empty form, which still lists every custom field of the
  // business by id.
  const fields = Object.keys((await owner.get('get_one_assessment')).customs);
  assert.deepEqual(await owner.get('client_previous_assessments', { cid: ids.get('Ben') }), {});
  // `constructor` is not the id of a custom field, so it must be dropped without failing the
  // request.
  const customs = { [fields[0] ?? '']: { value: 33 }, constructor: { value: 1 } };
  assert.deepEqual(await owner.set('assessment', { ...record('Ben'), customs }), { success: true });

  const [row] = await rowsOf('Ben');
  // `fat` was not sent, and a value that was not measured shows as empty text instead of 0.
  assert.deepEqual([row.date, row.weight, row.fat], ['2026-03-10', '80.5 kg', '']);
  const one = await owner.get('get_one_assessment', { assessment_id: row.id });
  // The total is 81.5 + 97 = 178.5, worked out from the girths and not from the 5 that was sent.
  assert.deepEqual([one.mea_long, one.notes, one.girth.at(-1)], ['cm', '', { field: 'total', value: 178.5 }]);
  // The form shows all four custom fields, with 0 for the three that were not sent.
  assert.deepEqual(
    Object.values<{ value: number }>(one.customs).map(({ value }) => value),
    [33, 0, 0, 0],
  );
  const previous = await owner.get('client_previous_assessments', { cid: ids.get('Ben') });
  assert.deepEqual([previous.waist, previous.folds_chest], [81.5, 12]);
  // This answer has only the stored custom values, which proves that `constructor` was not saved.
  assert.deepEqual(previous.custom_fields, { [fields[0] ?? '']: { value: 33 } });

  // It can't be moved to another client.
  await owner.set('assessment', { id: row.id, client_id: ids.get('Noor'), weight: 81 });
  // Each still has one row: the change went to Ben's assessment, and none was added for Noor.
  assert.deepEqual([(await rowsOf('Ben')).length, (await rowsOf('Noor')).length], [1, 1]);
});

it('returns clients their own assessments, page by page', async () => {
  const client = await service.visitor.signIn('client@example.com');
  const [first, second] = [
    await client.get('client_assessment_data', { page: 1 }),
    await client.get('client_assessment_data', { page: 2 }),
  ];
  // The client has 26 assessments and a page holds 20, which leaves 6 for the second.
  assert.deepEqual([first.length, second.length], [20, 6]);
  const [latest] = first;
  assert.deepEqual(latest.skin_folds.fields.slice(-2), ['total', 'average']);
  // The row of values is keyed by the assessment's id and needs one value for each column heading.
  assert.equal(latest.skin_folds.values[latest.id].length, latest.skin_folds.fields.length);
});

it('lets clients correct their birthday, but nothing else in their record', async () => {
  const client = await service.visitor.signIn('client@example.com');
  const cid = ids.get('Hannah');
  const birthday = { birthday_day: '05', birthday_month: '04', birthday_year: '1990' };
  const { new_client } = await client.set('client', { cid, ...birthday, gender: 'Male' });
  // The birthday changes, while the gender sent along with it is ignored.
  assert.deepEqual([new_client.birthday_year, new_client.gender], ['1990', 'Female']);
  // A different status, or the id of another client, makes the whole request fail.
  for (const values of [{ status: 'inactive' }, { cid: ids.get('Ben') }])
    assert.ok((await client.set('client', { cid, ...birthday, ...values })).errors);
  assert.ok((await client.remove('client', cid)).error);
});

it('rejects future dates and impossible measurements', async () => {
  const before = (await rowsOf('Emma')).length;
  // Two days ahead, no date, a percentage above 100, a weight above 10,000 and a weight that is no
  // number.
  const invalid = [
    { date: '2026-03-12' },
    { date: '' },
    { fat: 101 },
    { weight: 100_000 },
    { weight: 'abc' },
  ];
  for (const values of invalid)
    assert.ok(
      (await owner.set('assessment', { ...record('Emma'), ...values })).error,
      JSON.stringify(values),
    );
  // A refused assessment must not leave a row behind.
  assert.equal((await rowsOf('Emma')).length, before);
});

it('converts measurements when the business changes its units', async () => {
  assert.equal(await owner.get('calculate_bmi', { weight: 70.4, height: 172 }), 23.8);
  // A height in metres is read as centimetres, which gives an index far above 100.
  assert.ok((await owner.get('calculate_bmi', { weight: 70.4, height: 1.72 })).error);
  await owner.set('update_user_profile', { organization: { measurement: '1' } });
  assert.equal(await owner.get('calculate_bmi', { weight: 155, height: 68 }), 23.6);
  const [{ id, weight }] = await rowsOf('Noor');
  const one = await owner.get('get_one_assessment', { assessment_id: id });
  // The same stored assessment, now shown in pounds, feet and inches.
  assert.deepEqual([weight, one.height_f, one.height_i, one.mea_long], ['146.2 lb', 5, 4.2, 'in']);
  // Saving only a note rewrites the assessment in imperial units, so the weight below has been
  // converted there and back: 146.2 lb is 66.3 kg.
  await owner.set('assessment', { id, notes: 'Barefoot' });
  await owner.set('update_user_profile', { organization: { measurement: '0' } });
  const [back] = await rowsOf('Noor');
  assert.equal(back.weight, '66.3 kg');
  // Sent by a form that was opened before the change.
  await owner.set('assessment', { id, weight: 155, mea_imperial: 1 });
  // 155 was sent as pounds, so it must be converted to 70.3 kg and not be taken for kilograms.
  assert.equal((await rowsOf('Noor'))[0].weight, '70.3 kg');
});

it('shows custom fields in every assessment until removed', async () => {
  const field = { name: 'Reach', measurement: 'cm' };
  const { new_id } = await owner.set('assessment_custom', field);
  // Only adding a field returns a `new_id`, so a change answers with just the success.
  const changed = await owner.set('assessment_custom', { id: new_id, ...field, measurement: 'in' });
  assert.deepEqual(changed, { success: true });
  assert.deepEqual((await owner.get('get_one_assessment')).customs[new_id], {
    name: 'Reach',
    measurement: 'in',
    value: 0,
  });
  for (const invalid of [{ name: ' ' }, { measurement: 'constructor' }])
    assert.ok((await owner.set('assessment_custom', { ...field, ...invalid })).error);
  await owner.remove('assessment_custom', new_id);
  assert.equal((await owner.get('get_one_assessment')).customs[new_id], undefined);
});
