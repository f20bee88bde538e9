/*
 * Checks stored payment methods and PayPal orders through requests to a running service, as the
 * owner and as a client. A test first calls open, which starts a service, signs both in and fills
 * the variables they share; the hook after it closes that service. Time passes when a test assigns
 * a later date to the shared clock, and the following requests then show what became of mandates,
 * retries, confirmations and receipts. Results are read back through the same requests that the
 * app uses, or from the outbox of sent messages.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, it } from 'node:test';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Business } from '../core/people.ts';
import { asBusiness, setPaypal } from '../testing/business.ts';
import { unchangedEvent, newClass, read, save } from '../testing/events.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let client_id: string;
/**
 * The service gets a function that reads this variable, so assigning a new date is enough to move
 * its clock.
 */
let now = new Date();

/**
 * The clock goes back to 10 March 2026, 8:00, before the service opens, so a date that an earlier
 * test moved on doesn't reach this one.
 */
async function open(business: Partial<Business>): Promise<void> {
  now = new Date(2026, 2, 10, 8);
  service = await openService({ fill: asBusiness(business), now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  client_id = (await client.get('user_logined')).client_id;
}
// The arrow function looks up the service when the hook runs. At this point the variable is still
// unassigned.
afterEach(() => service.close());

const methods = async () => (await client.get('client_load_paymethods')).paymethod_data;
/**
 * Read from the client list rather than from the stored methods, because the type is a field of
 * the client that has to be updated whenever a method comes or goes. It is null without a method.
 */
const payType = async () =>
  (await client.get('clients')).find(({ id }: { readonly id: string }) => id === client_id)
    .force_clientpay_type;

const card = (ccnumber: string) => ({ name: 'Hannah', ccnumber, exp_month: 3, exp_year: 2031 });
const account = (account_no: string) => ({ account_name: 'Hannah', account_no, bsb1: '062', bsb2: '000' });
/**
 * Stripe requests carry a token instead of a card number, and the token contains just the last
 * four digits: a number ending in 0341 gives tok_Visa_0341_03_2031_a1. A four-digit argument works
 * as well.
 */
const token = (number: string) => ({ stripe_card_id: `tok_Visa_${number.slice(-4)}_03_2031_a1` });
/**
 * The same kind of bank details as in account, under the field names of the GoCardless request.
 */
const mandate = (account_number: string) => ({
  account_holder_name: 'Hannah',
  account_number,
  bsb1: '062',
  bsb2: '000',
});

/**
 * The request is a function of the number, so that one row can send both a refused and an accepted
 * one. A null in the last place skips the removal step for that row.
 */
type Row = readonly [
  gateway: string,
  payType: string,
  code: string,
  request: (number: string) => object,
  remove: object | null,
];
/**
 * The pay type depends on what is stored as well as on the provider, which is why Ezidebit has a
 * row for the card and one for the bank account. The latter uses mode replace with nothing stored
 * before, which has to work like an add.
 */
const CASES: readonly Row[] = [
  ['stripe', 'stripe', 'manage_stripe', (number) => ({ action: 'add', ...token(number) }), null],
  ['gocardless', 'gocardless', 'gc_add_bank_account', mandate, null],
  ['stripe_and_gocardless', 'gocardless', 'gc_add_bank_account', mandate, null],
  [
    'ezidebit',
    'ezidebit_credit_card',
    'manage_ezidebit',
    (number) => ({ mode: 'add', ...card(number) }),
    { mode: 'delete' },
  ],
  [
    'ezidebit',
    'ezidebit_direct_debit',
    'manage_ezidebit_bank_account',
    (number) => ({ mode: 'replace', ...account(number) }),
    null,
  ],
  [
    'debitsuccess',
    'debitsuccess_credit_card',
    'manage_debitsuccess',
    (number) => ({ action: 'add', mode: 'creditcard', ...card(number) }),
    { action: 'delete' },
  ],
  [
    'paysmart',
    'paysmart_direct_debit',
    'manage_paysmart',
    (number) => ({ action: 'edit', paydetails: account(number) }),
    null,
  ],
];

it("lists collected payments in pages, but not for staff who can't see payment methods", async () => {
  await open({});
  const query = { cid: client_id, offset: 0, limit: 20 };
  const before = await owner.get('past_clientpay_payments', query);
  for (const type of ['stripe', 'cash'])
    await owner.set('payment', { client_id, type, amount: 16.99, date: '2026-03-10 23:00:00', notes: type });
  // The limit has room for exactly one payment more than before. If the cash payment were listed
  // too, it would take a place and the remaining rows would no longer equal the earlier list.
  const [first, ...others] = await owner.get('past_clientpay_payments', {
    ...query,
    limit: before.length + 1,
  });
  assert.equal(first.payment_formatted_trans.description, 'stripe');
  assert.deepEqual(others, before);
  // Skipping one row passes over the new Stripe payment, so the client's page starts where the
  // owner's earlier list did.
  assert.deepEqual(await client.get('past_clientpay_payments', { ...query, offset: 1 }), before.slice(0, 20));
  const { CLIENTS_PERMISSION, CLIENTS_HIDE_PAYMENT_METHOD_PERMISSION } = TrainerConstants;
  // The second permission takes something away: a trainer who holds it gets an error here despite
  // also holding the one for clients.
  const trainer = await trainerWith(service.visitor, [
    CLIENTS_PERMISSION,
    CLIENTS_HIDE_PAYMENT_METHOD_PERMISSION,
  ]);
  assert.ok((await trainer.get('past_clientpay_payments', query)).error);
});

describe('a payment method', () => {
  for (const [gateway, type, code, request, remove] of CASES)
    it(`is stored as ${type} with ${gateway}, with only the last digits of its number`, async () => {
      await open({ payment_gateway: gateway });
      // Cards and accounts read by endOf are declined if they end in 0002. The Stripe row sends a
      // token instead, and there the declined ending is 0341.
      const refused = code === 'manage_stripe' ? '4000000000000341' : '4000000000000002';
      assert.match((await client.set(code, { client_id, ...request(refused) })).error, /declined/);
      // A declined number must leave nothing behind, so the client still has no pay type.
      assert.equal(await payType(), null);

      assert.deepEqual(await client.set(code, { client_id, ...request('4242424242424242') }), {
        success: true,
      });
      assert.equal(await payType(), type);
      const stored = JSON.stringify(await methods());
      // With the quotes, this finds a value of exactly four digits. The next check fails if eight
      // digits in a row of the number were kept anywhere in the reply.
      assert.match(stored, /"4242"/);
      assert.doesNotMatch(stored, /42424242/);

      if (!remove) return;
      // The owner does this because a client's own delete is refused at Ezidebit, one of the rows
      // that get here.
      await owner.set(code, { client_id, ...remove });
      assert.equal(await payType(), null);
      assert.doesNotMatch(JSON.stringify(await methods()), /4242/);
    });

  it('can be one of several cards, and any of them can be the default', async () => {
    await open({ payment_gateway: 'stripe' });
    const ask = (action: string, fields: object = {}) =>
      client.set('manage_stripe', { client_id, action, ...fields });
    await ask('add', token('4242'));
    await ask('add', token('1881'));
    const chosen = async () =>
      (await ask('get')).cards.map((stored: { is_default: number }) => stored.is_default).join();
    // A second card doesn't take over as the default by being added; that needs set_default.
    assert.equal(await chosen(), '1,0');
    const [first, second] = (await ask('get')).cards;
    await ask('set_default', { card_id: second.id });
    assert.equal(await chosen(), '0,1');
    // This deletes the default card, so the one that is left has to become the default. Deleting
    // the same card again must fail instead of passing silently.
    await ask('delete', { card_id: second.id });
    assert.equal(await chosen(), '1');
    assert.ok((await ask('delete', { card_id: second.id })).error);
    await ask('delete', { card_id: first.id });
    assert.equal(await payType(), null);
  });

  it('can be used for any payment, even if another one was stored later', async () => {
    await open({ payment_gateway: 'stripe_and_gocardless', country_id: '36' });
    const pay = (type: string) =>
      owner.ask('set', 'payment', { payment: { client_id, type, amount: 5, date: '2026-03-10 08:00:00' } });
    await client.set('manage_stripe', { client_id, action: 'add', ...token('4242') });
    // The stored card doesn't serve for a GoCardless payment: the type asked for needs a method of
    // its own.
    assert.match(JSON.stringify(await pay('gocardless')), /has no stored payment method/);
    await client.set('gc_add_bank_account', { cid: client_id, ...mandate('10492211') });
    for (const type of ['stripe', 'gocardless'])
      assert.doesNotMatch(JSON.stringify(await pay(type)), /error":"/, type);
    // The app shows the card of clients who have both, and tells them that payments are collected from it.
    assert.equal(await payType(), 'stripe');
    const [card] = (await client.set('manage_stripe', { client_id, action: 'get' })).cards;
    await client.set('manage_stripe', { client_id, action: 'delete', card_id: card.id });
    // With the card gone, the pay type moves on to the bank account instead of becoming null.
    assert.equal(await payType(), 'gocardless');
  });

  // No method is stored in these tests, so the name can come only from the provider that the
  // business has chosen. A business with both Stripe and GoCardless is expected to ask for a card.
  for (const [payment_gateway, name] of [
    ['gocardless', 'bank account'],
    ['stripe_and_gocardless', 'credit card'],
    ['ezidebit', 'credit card'],
  ] as const)
    it(`is called "${name}" for clients without one at ${payment_gateway}`, async () => {
      await open({ payment_gateway });
      const { id: event_id } = await save(owner, newClass());
      const { payment } = await client.get('get_booking_permissions', { event_id });
      assert.equal(payment.pay_method_name, name);
    });

  it('can only be removed at the provider that stores it', async () => {
    await open({ payment_gateway: 'stripe' });
    await client.set('manage_stripe', { client_id, action: 'add', ...token('4242') });
    const recurring_data = {
      name: 'Coaching',
      payment_amount: 12.5,
      payment_start_date: '2026-03-12',
      payment_term_count: 4,
      payment_term_period: '7',
      payment_category_id: '0',
    };
    await owner.set('recurring_payment', { client_id, recurring_data });
    const states = async () =>
      (await owner.get('recurring_payments', { cid: client_id, offset: 0, limit: 20 })).map(
        ({ actions }: { readonly actions: { readonly mode: string } }) => actions.mode,
      );
    const before = await states();
    // Without a recurring payment that can still be cancelled, the comparison at the end would
    // hold even if the refused deletes had stopped collecting.
    assert.ok(before.includes('cancel'));
    // For Ezidebit, removePaymentMethods checks that the provider is connected before it touches
    // anything, so the request ends in an error and the Stripe card and the recurring payment stay
    // as they were.
    for (const [code, mode] of [
      ['manage_ezidebit', { mode: 'delete' }],
      ['manage_debitsuccess', { action: 'delete' }],
    ] as const)
      assert.ok((await owner.set(code, { client_id, ...mode })).error, code);
    assert.ok((await owner.remove('gc_delete_bank_account', client_id)).error);
    assert.deepEqual(await states(), before);
  });

  it('keeps the address entered for a mandate', async () => {
    await open({ payment_gateway: 'gocardless', country_id: '554' });
    const contact = { address: '1 Quay Street', city: 'Auckland', zip: '1010' };
    // The bank account arrives in four parts here, unlike in mandate, and the contact details come
    // along in the same request.
    await client.set('gc_add_bank_account', {
      cid: client_id,
      account_holder_name: 'Hannah',
      bank_code: '01',
      branch_code: '0102',
      account_number1: '0123456',
      account_number2: '00',
      phone_number: '021 555 010',
      client_email: 'bills@example.com',
      ...contact,
    });
    const stored = await owner.get('gc_get_setting_for_scheme', { cid: client_id });
    // Compares just the fields named here. The phone number and email are sent as phone_number and
    // client_email but come back as phone1 and email.
    assert.partialDeepStrictEqual(stored.client, {
      ...contact,
      phone1: '021 555 010',
      email: 'bills@example.com',
    });
    // The address for bills belongs to the mandate and must not replace the one that the client
    // signs in with.
    assert.notEqual((await client.get('user_logined')).email, 'bills@example.com');
  });

  it('for direct debit becomes active after a few days, when the receipt is sent', async () => {
    await open({ payment_gateway: 'gocardless', country_id: '36' });
    await owner.set('client_area_settings', { send_receipt_after_online_payments: true });
    await client.set('gc_add_bank_account', { cid: client_id, ...mandate('10492211') });
    await client.set('save_client_payment', { amount: 16.99 });
    // The elements are awaited in order, so the outbox is fetched after the service has answered a
    // request at the current clock time.
    const mandateAndReceipt = async () => [
      (await owner.get('gc_get_setting_for_scheme', { cid: client_id })).gocardless_info.mandate_status,
      (await (await fetch(`${service.url}/outbox`)).text()).includes('your payment of $16.99'),
    ];
    assert.deepEqual(await mandateAndReceipt(), ['pending_submission', false]);
    // Three days later the mandate is active and the receipt has gone out; on the first day
    // neither was the case.
    now = new Date(2026, 2, 13, 8);
    assert.deepEqual(await mandateAndReceipt(), ['active', true]);
  });

  it('without funds is tried again, unless the payment was cancelled', async () => {
    await open({ payment_gateway: 'gocardless', country_id: '36' });
    // Payments from account 10499995 are refused for lack of funds in these tests, while those
    // from 10492211 arrive.
    await client.set('gc_add_bank_account', { cid: client_id, ...mandate('10499995') });
    const terms = { payment_start_date: '2026-03-10', payment_term_count: 0, unlimited_payment: 1 };
    const recurring_data = { name: 'Coaching', payment_amount: 12.5, payment_term_period: '30', ...terms };
    await owner.set('recurring_payment', { client_id, recurring_data });
    const statusTooltip = async () => {
      const rows = await owner.get('payments', { filter_client_ids: [client_id], limit: 20 });
      return rows.find(({ notes }: { readonly notes: string }) => notes === 'Coaching').status_tooltip;
    };
    // Four days after the payment the bank has refused it, and the next attempt is announced for
    // two days later.
    now = new Date(2026, 2, 14, 8);
    assert.equal(
      await statusTooltip(),
      'The payment was refused. It will be tried again on 16 Mar 2026 if it is still owed.',
    );
    const [{ id }] = await owner.get('recurring_payments', { cid: client_id, offset: 0, limit: 20 });
    await owner.set('manage_recurring_payment', { mode: 'cancel', id });
    // This is the day after the announced attempt. As the recurring payment was cancelled before
    // it, the text no longer promises another one.
    now = new Date(2026, 2, 17, 8);
    assert.equal(await statusTooltip(), 'The payment was refused.');
  });

  it("without funds gets no refund for a cancelled booking, and isn't charged again", async () => {
    await open({ payment_gateway: 'gocardless', country_id: '36' });
    await owner.set('client_area_settings', { clientpay_onceoff_allowed: true });
    await client.set('gc_add_bank_account', { cid: client_id, ...mandate('10499995') });
    const { id: event_id } = await save(owner, newClass());
    assert.ok((await client.set('client_do_class_booking', { event_id, mode: 'pay_with_card' })).success);
    const refundNotice = async () =>
      (await client.get('client_booking_cancellation_data', { event_id })).refund_notification;
    // The bank hasn't replied yet.
    assert.equal(await refundNotice(), '$20.00 will not be collected from your account.');
    // The bank has refused the payment by now, so no money was taken and the notice about a refund
    // is empty.
    now = new Date(2026, 2, 14, 8);
    assert.equal(await refundNotice(), '');
    assert.ok((await client.set('client_cancel_class_booking', { event_id })).success);
    // The new account has funds, so a second attempt would succeed if the service made one. The
    // payment has to stay Failed even on 20 March, well after the time for a retry.
    await client.set('gc_add_bank_account', { cid: client_id, ...mandate('10492211') });
    now = new Date(2026, 2, 20, 8);
    const rows = await owner.get('payments', { filter_client_ids: [client_id], limit: 50 });
    const bookingPayments = rows.filter(({ notes }: { readonly notes: string }) => notes === 'Circuit');
    assert.partialDeepStrictEqual(bookingPayments, [{ refunded: 0, status: 'Failed' }]);
  });

  it('brings the receipt that the trainer has ticked once the money arrives', async () => {
    await open({ payment_gateway: 'gocardless', country_id: '36' });
    await client.set('gc_add_bank_account', { cid: client_id, ...mandate('10492211') });
    const payment = { client_id, type: 'gocardless', date: '2026-03-10', amount: 33, email_receipt: 1 };
    assert.ok((await owner.set('payment', payment)).success);
    const receipts = async () => {
      // The reply isn't used. The request makes the service answer at the current clock time
      // before the outbox is read.
      await owner.get('payments', { filter_client_ids: [client_id], limit: 1 });
      const outbox = await (await fetch(`${service.url}/outbox`)).text();
      return ['Your payment of $33.00 is on its way', 'Thank you for your payment of $33.00'].map((text) =>
        outbox.includes(text),
      );
    };
    // The first message goes out at once and the second when the money arrives. The outbox keeps
    // the first, so both are found at the end.
    assert.deepEqual(await receipts(), [true, false]);
    now = new Date(2026, 2, 20, 8);
    assert.deepEqual(await receipts(), [true, true]);
  });

  it('is charged again only for the amount still owed', async () => {
    await open({ payment_gateway: 'gocardless', country_id: '36' });
    // All three clients owe 50 and have a refused payment of 50. Cash paid in the meantime lowers
    // what is collected: 50 - 20 leaves 30, and 50 - 50 leaves nothing, shown as null.
    const cases = [
      { cash: 0, left: '50.00' },
      { cash: 20, left: '30.00' },
      { cash: 50, left: null },
    ];
    // The clients are set up at the same time, but Promise.all returns the ids in the order of the
    // cases, so both lists can share an index below.
    const ids = await Promise.all(
      cases.map(async ({ cash }) => {
        const person = { first: 'Ada', last: `Paid ${cash}`, status: 'active' };
        const { new_id: cid } = await owner.set('client', person);
        await owner.set('client_charge', { client_id: cid, created: '2026-03-10', charge: 50 });
        await owner.set('gc_add_bank_account', { cid, ...mandate('10499995') });
        await owner.set('payment', { client_id: cid, type: 'gocardless', date: '2026-03-10', amount: 50 });
        return cid;
      }),
    );
    now = new Date(2026, 2, 14, 8);
    for (const [at, { cash: amount }] of cases.entries()) {
      // An account with funds replaces the empty one before the retry, so what is then on its way
      // shows the amount of the new attempt.
      await owner.set('gc_add_bank_account', { cid: ids[at], ...mandate('10492211') });
      // The first case has 0 here and records no cash payment.
      if (amount)
        await owner.set('payment', { client_id: ids[at], type: 'cash', date: '2026-03-14', amount });
    }
    now = new Date(2026, 2, 16, 8);
    for (const [at, { left }] of cases.entries())
      assert.equal((await owner.get('clientsummary', { summary_client_id: ids[at] })).on_its_way, left);
  });

  it("can be added while buying a store item, at the business's price", async () => {
    await open({ payment_gateway: 'paysmart' });
    const membership = (await owner.get('services_memberships')).find(
      ({ allow_purchase }: { allow_purchase: number }) => allow_purchase,
    );
    const owed = async () =>
      Number((await owner.get('clientsummary', { summary_client_id: client_id })).owing_reconciled);
    const before = await owed();
    // The client asks to pay 0.01 for the membership. The amount owed must still rise by the price
    // that the business has set.
    await client.set('manage_paysmart', {
      client_id,
      action: 'edit',
      paydetails: account('12345678'),
      recpayment: { payment_amount: 0.01 },
      start_date: '2026-03-10',
      store_membership_id: membership.id,
    });
    assert.equal(await payType(), 'paysmart_direct_debit');
    assert.equal((await owed()) - before, membership.payment_amount);
  });
});

describe('an order paid with PayPal', () => {
  const setUp = (fields: object) => client.set('client_pay_pall_setup_order', fields);
  const check = (order_id: string) => client.set('client_pay_pall_check_pay', { order_id });
  const cancel = (order_id: string) => client.set('client_pay_pall_cancel_order', { order_id });
  // Posts what the payment page would send. With 'now' the confirmation is there at the next
  // check, and with 'late' it follows after a delay.
  const pay = (order: string, confirmed: string, amount: string) =>
    fetch(`${service.url}/paypal/cgi-bin/webscr`, {
      method: 'POST',
      body: new URLSearchParams({ order, confirmed, amount }),
    });
  const paid = async () =>
    Number((await owner.get('clientsummary', { summary_client_id: client_id })).total_paid);

  it("is credited once after PayPal's confirmation, and can't be cancelled then", async () => {
    await open({});
    await setPaypal(owner);
    const before = await paid();
    const { order_id, amount } = await setUp({ type: 'paynow', name: 'Lessons', amount: '16.99' });
    assert.equal(amount, 16.99);
    assert.equal(await check(order_id), false);
    // A payment of 0.01 doesn't cover the order of 16.99, so the order counts as unpaid and can
    // still be cancelled.
    await pay(order_id, 'late', '0.01');
    assert.deepEqual(await cancel(order_id), { success: true });

    const second = (await setUp({ type: 'paynow', name: 'Lessons', amount: '16.99' })).order_id;
    // Paid in full but not yet confirmed: the check still says false, yet cancelling is refused
    // because the money is already on its way.
    await pay(second, 'late', '16.99');
    assert.equal(await check(second), false);
    assert.ok((await cancel(second)).error);
    now = new Date(now.getTime() + 5000);
    // Once confirmed, the order can be checked repeatedly. The total below rises by 16.99 and not
    // by 33.98, so the second check credits nothing.
    assert.deepEqual([await check(second), await check(second)], [true, true]);
    assert.equal(((await paid()) - before).toFixed(2), '16.99');
  });

  it('is credited even if the app is closed or the client was removed', async () => {
    await open({});
    await setPaypal(owner);
    await owner.set('client_area_settings', { clientpay_onceoff_allowed: true });
    const event = await save(owner, newClass({ date: '2026-03-20' }));
    const other = await service.visitor.signIn('aaliyah.brooks@example.com');
    const { client_id: gone } = await other.get('user_logined');
    const booking = { type: 'class', book_class_id: event.id };
    for (const [visitor, order] of [
      [client, booking],
      [other, { type: 'paynow', amount: 16.99 }],
    ] as const) {
      const { order_id, amount } = await visitor.set('client_pay_pall_setup_order', order);
      // Both orders are paid but unconfirmed at this point, and neither client calls the check
      // afterwards, as if the app had been closed.
      await pay(order_id, 'late', amount);
    }
    // The first reply contains the amount that the client owes, which removeClient has to be
    // given.
    const { result } = await owner.remove('client', gone);
    await owner.removeClient(gone, result.client.owing);

    // After 61 seconds the owner's list shows both payments, including the one of the client who
    // was removed in between.
    now = new Date(now.getTime() + 61_000);
    const rows = await owner.get('payments', { filter_client_ids: [gone, client_id], limit: 2 });
    assert.deepEqual(
      rows.map((row: { client_id: string; amount: number }) => [row.client_id, row.amount]),
      [
        [gone, 16.99],
        [client_id, 20],
      ],
    );
    const charged = async () =>
      (await read(owner, event.id)).event_clients.map((eventClient) => eventClient.charged);
    assert.deepEqual(await charged(), [20]);
    const { refund_notification } = await client.get('client_booking_cancellation_data', {
      event_id: event.id,
    });
    assert.equal(refund_notification, 'You get back $20.00 as account credit.');

    await owner.set('event_cancel', { event_id: event.id, uncancel: 0 });
    // The price rises from 20 to 35 while the class is cancelled. Once the class is back, the
    // client is still charged the 20 already paid.
    await save(owner, unchangedEvent(await read(owner, event.id), { class_rate: 35 }));
    await owner.set('event_cancel', { event_id: event.id, uncancel: 1 });
    assert.deepEqual(await charged(), [20]);
  });

  it('is rejected if its type or amount is invalid', async () => {
    await open({});
    await setPaypal(owner);
    // The first three names exist on ordinary JavaScript objects, so looking up a type in a plain
    // object would find something for them. With 'paynow', a type that other tests use
    // successfully, the negative amount is what must be rejected.
    for (const type of ['constructor', 'toString', '__proto__', 'paynow'])
      assert.ok((await setUp({ type, name: 'Lessons', amount: -50 })).error, type);
  });

  it("delivers the item, and can't be read by other clients", async () => {
    await open({});
    await setPaypal(owner);
    const product = (await owner.get('services_products')).find(
      ({ allow_purchase }: { allow_purchase: number }) => allow_purchase,
    );
    // The client sends an amount of 1, but the order has to take the price of the product.
    const { order_id, amount } = await setUp({ type: 'product', product_id: product.id, amount: 1 });
    assert.equal(amount, product.product_price);
    const other = await service.visitor.signIn('aaliyah.brooks@example.com');
    assert.ok((await other.set('client_pay_pall_check_pay', { order_id })).error);
    await pay(order_id, 'now', String(amount));
    assert.equal(await check(order_id), true);
    const holdings: { id: string; name: string }[] = await owner.get('client_products', { client_id });
    const held = holdings.find(({ name }) => name === product.name);
    assert.ok(held);
    // It isn't owed again if the business invoices it.
    const line = { id: held.id, type: 'product', description: product.name, charge: amount };
    const invoice = { client_id, invoice_date: '2026-03-10', invoice_charges: [line] };
    const { success: iid } = await owner.set('invoice', invoice);
    assert.equal((await owner.get('invoice_history', { iid }))[0].status, 'Paid');
  });

  it('pays for each of several classes, or stays in the balance if one was cancelled', async () => {
    await open({});
    await setPaypal(owner);
    await owner.set('client_area_settings', { clientpay_onceoff_allowed: true });
    // Orders two classes at 20 and 35, pays 55 in one go and returns the amounts of the two latest
    // payments. If asked to, it cancels the second class after the order is set up but before it
    // is paid.
    const order = async (date: string, cancels: boolean) => {
      const one = await save(owner, newClass({ date }));
      const two = await save(owner, newClass({ date, time: '20:00', class_rate: 35 }));
      const { order_id } = await setUp({ type: 'mutilclass', booked_classes_ids: `${one.id},${two.id}` });
      if (cancels) await owner.set('event_cancel', { event_id: two.id, uncancel: 0 });
      await pay(order_id, 'now', '55');
      // The second check must give the same kind of answer as the first, so a problem isn't
      // reported just once.
      const replies = [await check(order_id), await check(order_id)];
      assert.deepEqual(
        replies.map((reply) => 'problem' in Object(reply)),
        [cancels, cancels],
      );
      const rows = await owner.get('payments', { filter_client_ids: [client_id], limit: 2 });
      return rows.map(({ amount }: { amount: number }) => amount);
    };
    const before = await paid();
    // The 55 is split into one payment per class, with the later class first.
    assert.deepEqual(await order('2026-03-20', false), [35, 20]);
    const outbox = await (await fetch(`${service.url}/outbox`)).text();
    // Splitting by a text that occurs once gives two pieces, so one receipt was sent for both
    // classes together.
    assert.equal(outbox.split('Thank you for your payment of $55.00').length, 2);
    const booked: { id: string; date: string }[] = await owner.get('client_invoice_events', {
      cid: client_id,
      date_filter: { from: '2026-03-20', to: '2026-03-20' },
    });
    assert.equal(booked.length, 2);
    // Each class gets an invoice of its own, which can be Paid only if its share of the order was
    // matched to it.
    for (const { id } of booked) {
      const invoice_charges = await owner.get('invoice_items', { cid: client_id, events_ids: [id] });
      const lines = invoice_charges.map((item: { cost: number }) => ({ ...item, charge: item.cost }));
      const { success: iid } = await owner.set('invoice', { client_id, invoice_charges: lines });
      assert.equal((await owner.get('invoice_history', { iid }))[0].status, 'Paid');
    }
    // With one class cancelled, the whole 55 stays a single payment in the balance instead of
    // being split. Together with the first order that makes 110.
    assert.equal((await order('2026-03-21', true))[0], 55);
    assert.equal(((await paid()) - before).toFixed(2), '110.00');
  });

  it('delivers an item only once if it is paid twice before the first confirmation', async () => {
    await open({});
    await setPaypal(owner);
    const fields = { name: 'Rope', allow_purchase: 1, product_price: 20, discounts_ids: [] };
    const { id: product_id } = await owner.set('service_product', fields);
    const order = { type: 'product', product_id, total: 20, has_duplicate: 0 };
    // Both orders exist before either is paid, so neither can be turned down for a product that
    // the client already has.
    const orders = [await setUp(order), await setUp(order)];
    for (const { order_id } of orders) await pay(order_id, 'now', '20');
    // A check without a problem counts as an empty text. The results keep the order of the orders:
    // the first delivers the product, and the money of the second goes to the balance.
    const problems = await Promise.all(
      orders.map(async ({ order_id }) => (await check(order_id)).problem ?? ''),
    );
    assert.deepEqual(
      problems.map((problem) => problem.includes('in your balance')),
      [false, true],
    );
  });
});
