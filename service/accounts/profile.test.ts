/*
 * Tests the business settings through the service's own requests, signed in as the owner. The
 * tests share one service and one copy of the settings read at the start; each save spreads that
 * copy and changes a little, so values left by an earlier test are overwritten.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService, type Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let stored: Readonly<Record<string, unknown>>;

before(async () => {
  // The clock stands still at an hour when the date differs between time zones, which the last
  // test depends on.
  service = await openService({ now: () => new Date('2026-03-05T22:00:00Z') });
  owner = await service.visitor.signIn('owner@example.com');
  stored = (await owner.get('user_profile')).organization;
});
after(() => service.close());

/**
 * The profile is read with `country_id` but saved with `country`, so the field is renamed on the
 * way back.
 */
const save = ({ country_id, ...organization }: Readonly<Record<string, unknown>>) =>
  owner.set('update_user_profile', { organization: { ...organization, country: country_id } });

it("a business can't save invalid settings, or change currency with a provider", async () => {
  // "constructor" would pass a lookup that also finds inherited properties, and "2" is one past
  // the last of the two measurements.
  const invalid = [
    { timezone: 'Nowhere/Land' },
    { timezone: 'constructor' },
    { date_format: 'D' },
    { measurement: '2' },
    { currency: 'XYZ' },
    { country_id: '0' },
  ];
  for (const change of invalid)
    assert.match(
      (await save({ ...stored, city: 'Perth', ...change })).error,
      /choose one of the options/,
      JSON.stringify(change),
    );
  assert.match(
    (await save({ ...stored, currency: 'EUR' })).error,
    /change your currency, you must disconnect/,
  );
  assert.match(
    (await save({ ...stored, country_id: '276' })).error,
    /change your country, you must disconnect/,
  );
  // Each refused request also carried a valid new city, so equality here shows that nothing was
  // saved in part. The next line then saves that city alone.
  assert.deepEqual((await owner.get('user_profile')).organization, stored);
  assert.equal((await save({ ...stored, city: 'Perth' })).success, true);
});

it("a business without a name has its owner's", async () => {
  assert.equal((await save({ ...stored, business_name: '' })).success, true);
  const { organization, personal } = await owner.get('user_profile');
  assert.equal(organization.business_name, `${personal.first} ${personal.last}`);
});

it("the business's time zone decides which day it is", async () => {
  const [{ id: client_id }] = await owner.get('clients');
  const dayIn = async (timezone: string) => {
    assert.equal((await save({ ...stored, timezone })).success, true);
    return (await owner.set('client_note', { client_id, note_body: 'Late' })).new_note.created_date;
  };
  // 22:00 UTC is 11:00 on the same day in Midway, at UTC-11, but 11:00 on the next day in
  // Auckland, at UTC+13 in early March.
  assert.equal(await dayIn('Pacific/Midway'), '2026-03-05');
  assert.equal(await dayIn('Pacific/Auckland'), '2026-03-06');
});
