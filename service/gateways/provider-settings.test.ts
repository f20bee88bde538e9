/*
 * Tests connecting rules and options of payment providers through the settings requests. Every
 * test opens its own service in the shared variable, and it is closed afterwards, so no test sees
 * another's changes. The results are read back the way the app gets them: from the login, the list
 * of providers and the clients' payment methods.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, it } from 'node:test';
import { PROVIDER_SETTING } from '../settings/provider-options.ts';
import { asBusiness, firstOwner } from '../testing/business.ts';
import { openService } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
/**
 * Call it once per test, as only the service opened last is closed afterwards. Other visitors can
 * sign in at `service` once this has finished.
 */
const open = async (payment_gateway: string | null) => {
  service = await openService({ fill: asBusiness({ payment_gateway }) });
  return service.visitor.signIn('owner@example.com');
};
afterEach(() => service.close());

const CODE = 'payment_gateway_setting';
// The app sends "stripe" for every provider. Only the flag says which one is meant.
const disable = (flag: string) => ({ mode: 'enable', payment_type: 'stripe', [flag]: 0 });
/**
 * Contains no flag, so it means Stripe itself.
 */
const disconnectStripe = { mode: 'disconnect', payment_type: 'stripe' };

// Each row has the provider before, the request and the provider after. A null request stands for
// disconnecting GoCardless, which has a code of its own. If both are connected, the other one
// stays, and in the last row nothing changes, because Stripe wasn't connected.
describe('the payment providers of a business', () => {
  for (const [before, request, after] of [
    ['stripe', disconnectStripe, null],
    ['stripe_and_gocardless', disconnectStripe, 'gocardless'],
    ['gocardless', null, null],
    ['stripe_and_gocardless', null, 'stripe'],
    ['debitsuccess', disable('clientpay_debitsuccess_enabled'), null],
    ['ezidebit', disable('clientpay_ezidebit_enabled'), null],
    ['paysmart', disable('clientpay_paysmart_enabled'), null],
    ['ezidebit', disconnectStripe, 'ezidebit'],
  ] as const)
    it(`${before} becomes ${after} after disconnecting one`, async () => {
      const owner = await open(before);
      if (request) await owner.set(CODE, request);
      else await owner.remove('disconnect_gocardless', '');
      assert.equal((await owner.get('user_logined')).payment_gateway, after);
      const all = Object.entries<{ is_connected: number }>(await owner.get(CODE));
      const connected = all.filter(([, { is_connected }]) => is_connected).map(([name]) => name);
      // The list of providers has to agree with the login: exactly the remaining one is connected,
      // or none.
      assert.deepEqual(connected, after ? [after] : []);
    });

  it("disconnecting a provider removes its clients' payment methods", async () => {
    const owner = await open('ezidebit');
    const client = await service.visitor.signIn('client@example.com');
    const { client_id } = await client.get('user_logined');
    const card = { name: 'Hannah', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2031 };
    await owner.set('manage_ezidebit', { client_id, mode: 'add', ...card });
    // A function, because the same request is sent before and after disconnecting.
    const stored = async () => (await owner.set('manage_ezidebit', { client_id, mode: 'get' })).success;
    // Only the last four digits of the card are returned.
    assert.equal((await stored()).credit_card.ccnumber, '4242');
    await owner.set(CODE, disable('clientpay_ezidebit_enabled'));
    assert.equal((await stored()).credit_card, undefined);
  });

  it('only connected providers have options, and passwords are never returned', async () => {
    const owner = await open('paysmart');
    // The fields are sent under the name of the code. The payment type is "stripe" here as well,
    // so the name of the option has to identify the provider.
    const edit = (fields: object) =>
      owner.ask('set', CODE, { [CODE]: { mode: 'edit', payment_type: 'stripe', ...fields } });
    assert.ok(!(await edit({ clientpay_paysmart_customer_pay_fees: true })).error);
    // Ezidebit isn't connected to this business, so its options are refused.
    assert.ok((await edit({ clientpay_ezidebit_do_not_retry: 1 })).error);
    // With online payments switched on, an address is required and has to contain an "@".
    for (const paypal_email of ['', 'nobody'])
      assert.ok((await edit({ paypal: 1, online_payments: 1, paypal_email })).error);
    assert.ok(!(await edit({ paypal: 1, online_payments: 1, paypal_email: 'pay@example.com' })).error);
    const { paysmart, ezidebit, paypal } = (await owner.set(CODE, { mode: 'get' })).success;
    assert.equal(paysmart.clientpay_paysmart_customer_pay_fees, 1);
    // Shows only that there is a password. For Ezidebit, which isn't connected, the key below is
    // empty.
    assert.equal(paysmart.clientpay_paysmart_password, 'set');
    assert.equal(ezidebit.clientpay_ezidebit_digital_key, '');
    assert.deepEqual(paypal, { paypal_email: 'pay@example.com', online_payments: 1 });
    assert.equal((await owner.get('user_logined')).has_paypal_clientpay, 1);
  });

  it("PayPal pays an older business without an address at its owner's", async () => {
    // Saved directly in the records, because the request would refuse online payments without an
    // address.
    service = await openService({
      fill: (opened) =>
        firstOwner(opened).saveSetting(PROVIDER_SETTING, { online_payments: 1, paypal_email: '' }),
    });
    const [owner, client] = [
      await service.visitor.signIn('owner@example.com'),
      await service.visitor.signIn('client@example.com'),
    ];
    const order = await client.set('client_pay_pall_setup_order', { type: 'paynow', amount: 20 });
    const { paypal } = (await owner.set(CODE, { mode: 'get' })).success;
    // The order and the settings have to show the same address.
    assert.deepEqual([order.paypal_email, paypal.paypal_email], ['owner@example.com', 'owner@example.com']);
  });
});
