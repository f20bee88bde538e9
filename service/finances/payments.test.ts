import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
before(async () => {
  service = await openService();
});
after(() => service.close());

it('credits a payment to the client to the cent, and nothing when it is refused', async () => {
  const { visitor } = service;
  const [owner, staff] = [
    await visitor.signIn('owner@example.com'),
    await visitor.signIn('staff@example.com'),
  ];
  const clients = (await owner.get('clients')) as { id: string; email: string }[];
  const client_id = clients.find(({ email }) => email === 'client@example.com')?.id;
  const paid = async () =>
    Number((await owner.get('clientsummary', { summary_client_id: client_id })).total_paid);
  const before = await paid();

  const payment = { client_id, date: '2026-03-11 00:00:00', amount: 16.99, type: 'cash', category_id: '' };
  assert.match((await owner.set('payment', payment)).success, /^\d+$/);
  assert.equal(((await paid()) - before).toFixed(2), '16.99');

  for (const wrong of [
    { type: 'shells' },
    { amount: 0.001 },
    { amount: -5 },
    { date: '' },
    { date: '2026-03-11 soon' },
    { client_id: '' },
  ])
    assert.ok((await owner.set('payment', { ...payment, ...wrong })).errors, JSON.stringify(wrong));
  assert.ok((await staff.set('payment', payment)).errors);
  assert.equal(((await paid()) - before).toFixed(2), '16.99');
});
