import assert from 'node:assert/strict';
import { it } from 'node:test';
import { openService } from '../testing/service.ts';

it('a removed category stays on its payments, but not on products', async (t) => {
  const service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  t.after(() => service.close());
  const owner = await service.visitor.signIn('owner@example.com');
  const add = async (name: string) => (await owner.set('payment_category', { name })).success as string;
  const [used, unused] = [await add('Retreats'), await add('Books')];
  const rowOf = async (id: string) =>
    (await owner.get('payment_categories')).find((row: { id: string }) => row.id === id);
  const [{ id: client_id }] = await owner.get('clients');
  const payment = { client_id, date: '2026-03-09', amount: 20, type: 'cash', category_id: used };
  const { success: id } = await owner.set('payment', payment);
  const product = { name: 'Retreat', product_price: 20, payment_category_id: used };
  await owner.set('service_product', product);
  assert.deepEqual((await rowOf(used)).uses, { payments: 1, services: ['Retreat'] });

  for (const category of [used, unused]) await owner.remove('payment_category', category);
  assert.deepEqual([(await rowOf(used)).is_removed, await rowOf(unused)], [1, undefined]);
  assert.deepEqual((await rowOf(used)).uses, { payments: 1, services: [] });
  // Editing the payment doesn't remove it either.
  assert.equal((await owner.set('payment', { ...payment, id, notes: 'Bali' })).error, undefined);
  assert.equal((await owner.get('payment', { id })).category_id, used);
  assert.equal(await add('Retreats'), used);
  assert.equal((await rowOf(used)).is_removed, 0);
});
