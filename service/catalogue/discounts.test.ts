/*
 * Checks that a client must enter a promo code in the store before an order accepts its id, and
 * that repeated wrong entries are slowed down. The service gets its own `wait`, which adds up the
 * delays in `waited` without spending the time.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let waited = 0;
before(async () => {
  service = await openService({ wait: (ms) => Promise.resolve((waited += ms)) });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  const paypal = { mode: 'edit', paypal: 1, online_payments: 1, paypal_email: 'pay@example.com' };
  await owner.set('payment_gateway_setting', paypal);
});
after(() => service.close());

it('a client gets a discount for its code, not for its id', async () => {
  const codeFor = async (subscription_type: string, promocode: string): Promise<string> =>
    (await owner.set('service_discount', { subscription_type, promocode, discount: 50 })).new_item_id;
  const ids = { known: await codeFor('product', 'Half'), other: await codeFor('product', 'Elsewhere') };
  const sold = { name: 'Rope', product_price: 30, allow_purchase: 1, discounts_ids: [ids.known] };
  const { id: product_id } = await owner.set('service_product', sold);

  // A refused order has no amount, so `undefined` below means a refusal.
  const price = async (discount_id: unknown): Promise<number | undefined> => {
    const order = { type: 'product', product_id, discount_id, discount_code: 'Half' };
    return (await client.set('client_pay_pall_setup_order', order)).amount;
  };
  const check = (promocode: string) =>
    client.get('client_check_store_promocode', { mode: 'product', item_id: product_id, promocode });

  assert.equal(await price(false), 30);
  for (const wrong of ['', 'Elsewhere']) assert.ok((await check(wrong)).fail);
  // The product does list this code, but the client hasn't entered it yet.
  assert.equal(await price(ids.known), undefined);
  // The array is evaluated from left to right, so the code is entered before the price is asked
  // for. 'HALF' matches 'Half', and 30 less 50% is 15.
  assert.deepEqual([(await check('HALF')).discount_id, await price(ids.known)], [ids.known, 15]);
  for (const id of [ids.other, 'gone']) assert.equal(await price(id), undefined);
  // Other clients haven't entered the code.
  const other = await service.visitor.signIn('aaliyah.brooks@example.com');
  const order = { type: 'product', product_id, discount_id: ids.known };
  assert.ok((await other.set('client_pay_pall_setup_order', order)).error);

  for (let time = 0; time < 15; time++) await check('Half');
  // Neither the valid entries nor the two wrong ones above have caused a delay.
  assert.equal(waited, 0);
  for (let time = 0; time < 15; time++) await check('a-guess');
  assert.ok(waited > 0);
});
