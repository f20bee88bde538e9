/*
 * Runs payments through the whole service, as a client who pays online and as staff who collect
 * from the same client. Each test opens a service of its own with a chosen gateway and stored
 * payment method, and it is closed afterwards, so payments don't carry over. The main concern is
 * that nobody pays twice by accident: requests carry what their sender last saw, and the tests
 * deliberately reuse outdated values. Payments are counted before and after, because the demo data
 * already contains some.
 */
import assert from 'node:assert/strict';
import { afterEach, it } from 'node:test';
import { Context } from '../core/context.ts';
import type { Service } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import { storePaymentMethod } from '../gateways/gateway-payment-methods.ts';
import { asBusiness, setPaypal } from '../testing/business.ts';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let opened: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;

const card = { name: 'Hannah', ccnumber: '4242', exp_month: '03', exp_year: '2031' };
const account = { account_name: 'Hannah', account_no: '2211', bsb: '062000' };

async function open(payment_gateway: string | null, stored: object | null): Promise<void> {
  // Runs while the service is being opened, so the gateway and the payment method are in place
  // before anybody signs in.
  const fill = (service: Service) => {
    asBusiness({ payment_gateway })(service);
    const [person] = service.accounts.withEmail('client@example.com');
    assert.ok(person);
    // A stored method belongs to a single gateway, so for the combined setting the bank account is
    // stored with GoCardless.
    const gateway = payment_gateway === 'stripe_and_gocardless' ? 'gocardless' : (payment_gateway ?? '');
    if (stored)
      storePaymentMethod(Context.as(service, person), { client_id: person.person, gateway, ...stored });
  };
  opened = await openService({ fill });
  owner = await opened.visitor.signIn('owner@example.com');
  client = await opened.visitor.signIn('client@example.com');
}
afterEach(() => opened.close());

const online = () => client.get('payment_online');
/**
 * Refusals of save_client_payment arrive in `errors`, not in `error` as for the other requests
 * here. A reply without it counts as paid.
 */
const pay = async (fields: object) => (await client.set('save_client_payment', fields)).errors ?? 'paid';

/** The number of the client's payments, including those that a bank hasn't confirmed yet. */
async function countPayments(): Promise<number> {
  // By default, only the latest 20 transactions are returned, and on some days the demo has as many.
  const rows: { is_payment?: 1 }[] = await client.get('client_transactions', { limit: 1000 });
  return rows.filter(({ is_payment }) => is_payment).length;
}

const NOT_ALLOWED = "You can't pay this way.";
/**
 * Being offered the payment and being able to make it are separate: with Debitsuccess and no
 * stored method, the client sees the option but is asked to add a method. With Paysmart, the
 * option is off even though an account is stored.
 */
const CASES: readonly [gateway: string | null, stored: object | null, isOffered: 0 | 1, answer: string][] = [
  ['stripe', { card }, 1, 'paid'],
  ['gocardless', { account }, 1, 'paid'],
  ['stripe_and_gocardless', { account }, 1, 'paid'],
  ['ezidebit', { card }, 1, 'paid'],
  ['debitsuccess', { account }, 1, 'paid'],
  ['debitsuccess', null, 1, 'Please add a payment method first.'],
  ['paysmart', { account }, 0, NOT_ALLOWED],
  [null, null, 0, NOT_ALLOWED],
];
for (const [gateway, stored, isOffered, answer] of CASES)
  it(`a payment with ${gateway} and ${JSON.stringify(stored)} returns: ${answer}`, async () => {
    await open(gateway, stored);
    assert.equal((await online()).allow_clientpay_payments, isOffered);
    const before = await countPayments();
    assert.equal(await pay({ amount: '12.5' }), answer);
    assert.equal(await countPayments(), before + (answer === 'paid' ? 1 : 0));
    const [latest] = await client.get('client_transactions');
    // The newest transaction has this amount exactly if the payment was made. After a refusal, it
    // is still an older one.
    assert.equal(latest.amount === 12.5, answer === 'paid');
    const [asBusinessSees] = await owner.get('transactions', { transaction_client_id: [latest.client_id] });
    // The business and the client must be shown the same record.
    assert.deepEqual(asBusinessSees, latest);
  });

it('a payment is made only once, even if sent again from an outdated window', async () => {
  await open('stripe', { card });
  const { newest_payment } = await online();
  const first = { amount: '20', payment_key: 'a', newest_payment };
  const before = await countPayments();
  // The second request has an outdated newest_payment, because the first one has just added a
  // payment. It still succeeds, as the same key and amount mark it as a repeat, and it charges
  // nothing.
  assert.deepEqual([await pay(first), await pay(first)], ['paid', 'paid']);
  // A new key means a new payment, so the outdated newest_payment now counts.
  assert.match(await pay({ ...first, payment_key: 'b' }), /have changed since/);
  // The same key with another amount isn't a repeat either: 30 was never paid with key 'a'.
  assert.match(await pay({ ...first, amount: '30' }), /have changed since/);
  // Without this, the PayPal order would be refused for another reason, before the check for newer
  // payments.
  await setPaypal(owner);
  const order = { type: 'paynow', amount: '20', newest_payment };
  assert.match((await client.set('client_pay_pall_setup_order', order)).error, /have changed since/);
  assert.equal(await countPayments(), before + 1);
  // After reading the page again, the client can pay.
  const seen = (await online()).newest_payment;
  assert.equal(await pay({ amount: '30', payment_key: 'c', newest_payment: seen }), 'paid');
});

it('collecting a payment needs a confirmation if somebody else has just collected one', async () => {
  await open('stripe', { card });
  const manager = await opened.visitor.signIn('manager@example.com');
  const [{ client_id }] = await client.get('client_transactions');
  // The payment ids that a user has on screen. Collecting compares them with the current ones to
  // notice a payment made in the meantime.
  const seen = async (): Promise<string[]> =>
    (await client.get('client_transactions')).map(({ payment_id }: { payment_id?: string }) => payment_id);
  const payment = { client_id, date: dayOf(new Date()), amount: 70 };
  const collect = (visitor: Visitor, fields: object) => visitor.set('payment', { ...payment, ...fields });
  // Both values are read before the client pays, so they are outdated from then on.
  const payments_seen = await seen();
  const { newest_payment } = await online();
  const before = await countPayments();

  assert.equal(await pay({ amount: '70' }), 'paid');
  const card70 = { type: 'stripe', payment_key: 'a', payments_seen };
  assert.match((await collect(owner, card70)).just_paid, /^Hannah .* has just paid \$70\.00$/);
  assert.equal(await countPayments(), before + 1);
  // With is_again, the user confirms that a second payment of the same amount is intended.
  const confirmed = await collect(owner, { ...card70, is_again: 1 });
  assert.ok(confirmed.success);
  // The reply was lost, so the form is sent again.
  assert.deepEqual(await collect(owner, card70), confirmed);
  // One payment by the client and one confirmed by the owner. The repeated form added none.
  assert.equal(await countPayments(), before + 2);

  const cash = { type: 'cash', payments_seen: await seen() };
  assert.ok((await collect(owner, cash)).success);
  // The list is outdated here as well, but the payment missing from it is the owner's own.
  assert.ok((await collect(owner, cash)).success, "the user's own payments need no confirmation");
  // The manager sends the same list and is asked, because somebody else collected the missing
  // payments.
  assert.match((await collect(manager, cash)).just_paid, /has just paid/);
  assert.ok((await collect(manager, { ...cash, payments_seen: await seen() })).success);
  // Without payments_seen there is nothing to compare, so no confirmation is requested.
  assert.ok((await collect(manager, { type: 'cash' })).success);
  assert.match(await pay({ amount: '70', newest_payment }), /have changed since/);

  // The class starts at 00:05 today, so at nearly any time of day it has already begun and its
  // attendance can be reconciled with a payment.
  const { id: eid } = await save(
    owner,
    newClass({ date: dayOf(new Date()), time: '00:05', clients: [client_id] }),
  );
  const { event_clients } = await owner.get('reconcile_event_data', { event_id: eid });
  const attended = { eid, cid: event_clients[0].id, reconcile_attendance: 'attended', amount: 20 };
  const paidNow = { 'new-payment': 1, payment_amount: 20, payment_date_f: dayOf(new Date()), type: 'cash' };
  // payments_seen was loaded with the event, before the client pays 20 below. Reconciling
  // therefore has to ask, just like collecting directly.
  const reconcile = (more = {}) =>
    owner.set('reconcile_event_client', {
      ...attended,
      ...paidNow,
      payments_seen: event_clients[0].payments_seen,
      ...more,
    });
  assert.equal(await pay({ amount: '20' }), 'paid');
  assert.match((await reconcile()).just_paid, /has just paid/);
  assert.equal((await reconcile({ is_again: 1 })).success, true);
});

it('the business decides which payment methods clients can use', async () => {
  await open('stripe', { card });
  const order = () => client.set('client_pay_pall_setup_order', { type: 'paynow', amount: '20' });
  assert.equal((await order()).error, NOT_ALLOWED);
  await setPaypal(owner);
  assert.ok((await order()).order_id);
  // This is read back as 'paypal', which rules out the stored card for one-off payments although
  // it is still connected.
  await owner.set('client_area_settings', { clientpay_onceoff_allowed: true });
  assert.equal(await pay({ amount: '20' }), 'This can only be paid with PayPal.');
  await owner.set('client_area_settings', { disallow_clients_custom_pay: 1 });
  const { allow_clientpay_payments, allow_paypal_payments } = await online();
  assert.deepEqual([allow_clientpay_payments, allow_paypal_payments], [0, 0]);
  // The general refusal wins over the one about PayPal, because requirePayNow runs before
  // isPaypalOnly is checked.
  assert.deepEqual([await pay({ amount: '20' }), (await order()).error], [NOT_ALLOWED, NOT_ALLOWED]);
  for (const amount of ['', '0', '0.99', '-5', 'much'])
    assert.notEqual(await pay({ amount }), 'paid', amount);
});
