/*
 * Checks, through requests to a running service, what removing or deactivating a trainer does to
 * session templates, blocked time, workload counts and invitations. The tests share one service,
 * one signed-in owner and one clock, so trainers and records from earlier tests are still there in
 * later ones.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
/**
 * Months count from 0, so this is 10 March 2026. The service gets a function that reads this
 * variable, so assigning to it moves the service's clock too.
 */
let now = new Date(2026, 2, 10, 8);
before(async () => {
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

const addTrainer = async (first_name: string): Promise<string> =>
  (await owner.set('trainer', { first_name, last_name: 'Rao', email: `${first_name}@example.com` })).id;

it('online booking of a session ends when its last trainer is removed', async () => {
  // Two trainers are needed to tell the cases apart: after the first removal the list still has
  // one and booking stays on; after the second it is empty.
  const [dev, ana] = [await addTrainer('Dev'), await addTrainer('Ana')];
  const shown = { name: 'Massage', duration_m: 30, rate: 80, enable_booking: 1 };
  await owner.set('service_session_template', { ...shown, assigned_trainers: [dev, ana] });
  // Fetches the templates again on each call, so that every check sees the state after the latest
  // removal.
  const offered = async () => {
    const all: { name: string; enable_booking: 0 | 1 }[] = await owner.get('sessiontemplates');
    return all.find(({ name }) => name === 'Massage')?.enable_booking;
  };
  await owner.remove('trainer', dev);
  assert.equal(await offered(), 1);
  await owner.remove('trainer', ana);
  assert.equal(await offered(), 0);
});

it("removing a trainer removes their unavailable time, including next year's", async () => {
  const slot_trainer_id = await addTrainer('Ivo');
  await owner.set('calendar_timeslot', {
    mode: 'edit',
    type: 'blocked',
    slot_trainer_id,
    block_description: 'University',
    'selected-date-value': '2026-03-16',
    whole_day: 'on',
    is_recurring_options: 'on',
    repeatype_rec: '7',
    RepeatDays: ['1'],
  });
  const blockedIn = async (load_month: string) => {
    const { blocked } = await owner.get('calendar_blocked_frames', { load_month });
    return blocked.filter((slot: { block_description: string }) => slot.block_description === 'University')
      .length;
  };
  // The block repeats on Mondays from 16 March, and April 2026 has four: the 6th, 13th, 20th and
  // 27th. This also proves that the block existed, without which the zeros below would mean
  // nothing.
  assert.equal(await blockedIn('2026-04-01'), 4);
  await owner.remove('trainer', slot_trainer_id);
  assert.equal(await blockedIn('2026-04-01'), 0);
  // May 2027 is more than a year ahead of the first date but less than a year ahead of this one,
  // so a series that still continued as time passes could show up here. The clock stays in June
  // for the tests that follow.
  now = new Date(2026, 5, 10, 8);
  assert.equal(await blockedIn('2027-05-01'), 0);
});

it('says how many bookings a trainer who leaves has not reconciled', async () => {
  const trainer_id = await addTrainer('Uma');
  // Two classes in the past and one in the future, whether the clock is still in March or already
  // in June.
  for (const date of ['2026-03-02', '2026-03-09', '2027-03-08'])
    await save(owner, newClass({ date, trainer_id }));
  const all: { id: string; charge: object }[] = await owner.get('trainers');
  // If the trainer isn't in the list, `charge` is undefined and the comparison below fails, rather
  // than the destructuring.
  const { charge } = all.find(({ id }) => id === trainer_id) ?? {};
  assert.deepEqual(charge, { clients: 0, bookings: 1, unreconciled: 2 });
});

it("a deactivated trainer isn't sent a link for a login that doesn't work", async () => {
  const id = await addTrainer('Kit');
  await owner.set('deactivate_trainer', { id, is_deactivated: 1 });
  assert.match((await owner.set('trainer_invitation', { trainer_id: id })).error, /Make them active first/);
  // This address is new and no password is sent, so saving would normally trigger an invitation;
  // being deactivated is what prevents it. The address also makes any message from this save easy
  // to find in the outbox.
  const login = { email: 'kit.moss@example.com', login_enabled: 1 };
  await owner.set('trainer', { id, first_name: 'Kit', last_name: 'Moss', ...login });
  assert.ok(!(await (await fetch(`${service.url}/outbox`)).text()).includes(login.email));
  await owner.set('deactivate_trainer', { id, is_deactivated: 0 });
  assert.ok((await owner.set('trainer_invitation', { trainer_id: id })).success);
});
