import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
before(async () => {
  service = await openService();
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

  const price = async (discount_id: unknown, discount_code: unknown = false): Promise<number | undefined> => {
    const order = { type: 'product', product_id, discount_id, discount_code };
    return (await client.set('client_pay_pall_setup_order', order)).amount;
  };
  const check = (promocode: string) =>
    client.get('client_check_store_promocode', { mode: 'product', item_id: product_id, promocode });

  const cases: [number | undefined, unknown, unknown?][] = [
    [30, false],
    [15, ids.known, 'half'],
    [undefined, ids.known],
    [undefined, ids.known, ''],
    [undefined, ids.known, 'Elsewhere'],
    [undefined, ids.other, 'Elsewhere'],
    [undefined, 'gone', 'Half'],
  ];
  for (const [amount, id, code] of cases) assert.equal(await price(id, code), amount, `${id} ${code}`);

  for (const wrong of ['', 'Elsewhere']) assert.ok((await check(wrong)).fail);
  assert.equal(await price(ids.known), undefined);
  assert.deepEqual([(await check('HALF')).discount_id, await price(ids.known)], [ids.known, 15]);
  // Other clients haven't entered the code.
  const other = await service.visitor.signIn('aaliyah.brooks@example.com');
  const order = { type: 'product', product_id, discount_id: ids.known };
  assert.ok((await other.set('client_pay_pall_setup_order', order)).error);
});
