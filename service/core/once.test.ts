/*
 * Sends the same sale or payment form several times to one running service and counts the records
 * that this leaves. Each send builds its fields anew, as a reloaded form would. All tests share
 * the service and its owner, but each adds its own client, so its counts start from zero.
 */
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

/**
 * Grows with each sale form built, so a repeated sale has to be recognized although its
 * `held_seen` differs.
 */
let lastSeen = 0;
const saleOf = (type: string, price: string) => async (cost: number) => {
  const [{ id }] = await owner.get(`services_${type}s`);
  const credits = { count_sessions: 5, count_sessions_period: '7', count_classes_period: '7' };
  // The codes read the price from different fields, so its name is a parameter.
  const custom_fields = { ...credits, term_count: 4, term_period: '7', [price]: cost };
  // The form may have loaded the latest data again before it is sent again.
  const held_seen = [String((lastSeen += 1))];
  return { [`${type}_id`]: id, sale_key: type, held_seen, start_date: '2030-01-07', custom_fields };
};
const paymentOf = async (amount: number) => ({ payment_key: 'a', amount, type: 'cash', date: '2026-03-10' });

for (const [code, list, fieldsFor] of [
  ['assign_package', 'client_packages', saleOf('package', 'owing')],
  ['assign_membership', 'client_memberships', saleOf('membership', 'owing')],
  ['assign_product', 'client_products', saleOf('product', 'product_price')],
  ['payment', 'payments', paymentOf],
] as const)
  it(`does "${code}" once, even if it is sent again after a lost reply`, async () => {
    const { id: client_id } = (await owner.set('client', { first: 'Eve', last: code })).new_client;
    // `more` comes last so that it can replace the key of the form.
    const send = async (amount: number, more: object = {}) =>
      owner.set(code, { client_id, ...(await fieldsFor(amount)), ...more });
    const count = async () =>
      (await owner.get(list, { client_id, filter_client_ids: [client_id], mode: 'active' })).length;

    const first = await send(20);
    assert.ok(first.success, JSON.stringify(first));
    assert.deepEqual(await send(20), first);
    // Resending the form with changes is refused.
    assert.match(JSON.stringify(await send(30)), /without your latest changes|before you changed it/);
    assert.equal(await count(), 1);
    // The amount is the one just refused, so it's the new key that makes this a separate sale or
    // payment. Each code gets both keys, which lets one line serve all four.
    assert.ok((await send(30, { sale_key: `${code}2`, payment_key: 'b' })).success);
    assert.equal(await count(), 2);
  });
