import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
before(async () => {
  service = await openService();
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

const addTrainer = async (first_name: string): Promise<string> =>
  (await owner.set('trainer', { first_name, last_name: 'Rao', email: `${first_name}@example.com` })).id;

it('online booking of a session ends when its last trainer is removed', async () => {
  const [dev, ana] = [await addTrainer('Dev'), await addTrainer('Ana')];
  const shown = { name: 'Massage', duration_m: 30, rate: 80, enable_booking: 1 };
  await owner.set('service_session_template', { ...shown, assigned_trainers: [dev, ana] });
  const offered = async () => {
    const all: { name: string; enable_booking: 0 | 1 }[] = await owner.get('sessiontemplates');
    return all.find(({ name }) => name === 'Massage')?.enable_booking;
  };
  await owner.remove('trainer', dev);
  assert.equal(await offered(), 1);
  await owner.remove('trainer', ana);
  assert.equal(await offered(), 0);
});

it("a deactivated trainer isn't sent a link for a login that doesn't work", async () => {
  const id = await addTrainer('Kit');
  await owner.set('deactivate_trainer', { id, is_deactivated: 1 });
  assert.match((await owner.set('trainer_invitation', { trainer_id: id })).error, /Make them active first/);
  await owner.set('deactivate_trainer', { id, is_deactivated: 0 });
  assert.ok((await owner.set('trainer_invitation', { trainer_id: id })).success);
});
