/*
 * Drives a newly opened service through its request codes and compares two views of the outcome:
 * the periods of a recurring payment and the money on the client's account. The tests share
 * `today`, the service, the signed-in owner and the client's id, all set anew before each test, so
 * the helpers read them instead of taking parameters. The service's clock reads `today`, so a test
 * lets time pass by assigning a later day, and its next request must find what fell due in
 * between. The second group does the same for a membership with linked payments, which shows up in
 * the same list.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, it } from 'node:test';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

interface Period {
  readonly id: string;
  readonly payment_amount: number;
  readonly [word: string]: unknown;
}

interface Row {
  readonly id: string;
  readonly name: string;
  readonly status: string;
  readonly pause_info_params: Readonly<Record<string, string>>;
  readonly recurring_payments_list: Readonly<Record<string, Period>>;
}

let today: string;
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
/** A client with a stored card and an empty account. */
let client_id: string;

const addCard = () =>
  owner.set('manage_stripe', { client_id, action: 'add', stripe_card_id: 'tok_Visa_4242_03_2031_a1' });

beforeEach(async () => {
  await service?.close();
  today = '2026-03-10';
  // A time without an offset is read as local, so the clock stays on the day `today` wherever the
  // tests run.
  service = await openService({ now: () => new Date(`${today}T08:00:00`) });
  owner = await service.visitor.signIn('owner@example.com');
  const { new_client } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
  client_id = new_client.id ?? new_client;
  await addCard();
});
after(() => service.close());

const rows = (): Promise<Row[]> => owner.get('recurring_payments', { cid: client_id, offset: 0, limit: 20 });
const first = async () => {
  const [row] = await rows();
  assert.ok(row);
  return row;
};
const periods = async () => Object.values((await first()).recurring_payments_list);
/**
 * Writes each period as its price and the flags that are set, such as `10.01 paid` or `10
 * deleted`. A bare price is a period with none of these flags, usually one still to come.
 */
const periodSummary = async () =>
  (await periods())
    .map((period) => {
      const words = ['failed', 'paid', 'deleted', 'is_paused_period'].filter((word) => period[word]);
      return [period.payment_amount, ...words].join(' ');
    })
    .join(', ');
/** The total collected from the client, and the next payment. */
const account = async () => {
  const collected: { readonly payment_formatted_trans: { readonly amount: number } }[] = await owner.get(
    'past_clientpay_payments',
    { cid: client_id, offset: 0, limit: 100 },
  );
  const { next_payment_amount, next_payment_date } = await owner.get('clientsummary', {
    summary_client_id: client_id,
  });
  const sum = addMoney(...collected.map(({ payment_formatted_trans }) => payment_formatted_trans.amount));
  // Without a next payment only the sum is left, so `10.01` alone also states that nothing more is
  // planned.
  return [sum.toFixed(2), ...(next_payment_date ? [next_payment_amount, next_payment_date] : [])].join(' ');
};

const seconds = (day: string) => new Date(`${day}T00:00:00`).getTime() / 1000;
/**
 * By default five weekly periods of 10.01 from today. The answer is returned unchecked, as some
 * tests expect an error, and the tag in the name shows that names are escaped.
 */
const add = (values: object = {}, recurring_excluded_timeframes: readonly string[] = []) => {
  const recurring_data = {
    name: '<b>Rent',
    payment_start_date: today,
    payment_term_count: 5,
    payment_term_period: '7',
    payment_amount: 10.01,
    payment_category_id: '',
    ...values,
  };
  return owner.set('recurring_payment', { client_id, recurring_data, recurring_excluded_timeframes });
};
const accepted = async (code: string, request: object, by = owner) =>
  assert.ok((await by.set(code, request)).success, `${code} ${JSON.stringify(request)}`);
const refused = async (code: string, request: object, by = owner) =>
  assert.ok((await by.set(code, request)).error, `${code} ${JSON.stringify(request)}`);

describe('a recurring payment', () => {
  it('matches the account when skipped, restored, repriced, paused and completed', async () => {
    const invalid = [
      { payment_start_date: '2026-03-08' },
      { payment_term_count: 0 },
      { payment_amount: 0 },
      { name: '' },
    ];
    for (const values of invalid) assert.ok((await add(values)).error, JSON.stringify(values));
    // The key names no period of the payment. Such a request is refused as a whole, and the empty
    // list below shows that none of the attempts stored anything.
    assert.ok((await add({}, ['1-2'])).error);
    assert.deepEqual(await rows(), []);
    // The periods begin on 10, 17, 24 and 31 March and 7 April, so this skips the second. The
    // first is collected at once, and the next payment moves to 24 March.
    assert.ok((await add({}, [`${seconds('2026-03-17')}-${seconds('2026-03-24')}`])).success);
    assert.equal((await first()).name, '<span>&lt;b&gt;Rent</span>');
    assert.equal(await periodSummary(), '10.01 paid, 10.01 deleted, 10.01, 10.01, 10.01');
    assert.equal(await account(), '10.01 10.01 24 Mar, 2026');

    const ids = (await periods()).map(({ id }) => id);
    await accepted('recurring_payment_list', { id: ids[1], mode: 'undelete' });
    await accepted('recurring_payment_list', { id: ids[2], mode: 'save', new_price: 5 });
    // The first period is paid, so it can be neither skipped nor retried. The third is still to
    // come and has nothing to retry.
    await refused('recurring_payment_list', { id: ids[0], mode: 'delete' });
    for (const item_id of [ids[0], ids[2]]) await refused('retry_charge', { item_id });
    assert.equal(await account(), '10.01 10.01 17 Mar, 2026');
    const { id } = await first();
    // The pause covers just the fourth period. Its last day is shown as 6 April, because a period
    // ends on the day on which the next one begins.
    const range = { set_pause_dates: true, pause_from_id: ids[3], pause_to_id: ids[3] };
    await accepted('manage_recurring_payment', { id, mode: 'pause', ...range });
    assert.equal(
      (await first()).pause_info_params['modal_already_paused'],
      '31 March, 2026 - 06 April, 2026',
    );

    // There are no requests for several days.
    today = '2026-04-08';
    // The paused period is made up for by a sixth one on 14 April, so five payments remain. By 8
    // April four were collected: 10.01 + 10.01 + 5 + 10.01 = 35.03.
    const done = '10.01 paid, 10.01 paid, 5 paid, 10.01 is_paused_period, 10.01 paid';
    assert.equal(await periodSummary(), `${done}, 10.01`);
    assert.equal(await account(), '35.03 10.01 14 Apr, 2026');
    today = '2026-04-21';
    assert.equal((await first()).status, '');
    // Deleting is refused until the payment has ended, which it has after the collection on 14
    // April. The row goes, but the money collected stays: 35.03 + 10.01 = 45.04.
    await accepted('manage_recurring_payment', { id, mode: 'delete' });
    assert.deepEqual([await rows(), await account()], [[], '45.04']);
  });

  it('skips the right period in any time zone', async () => {
    const { organization } = await owner.get('user_profile');
    for (const [timezone, offset] of [
      ['Pacific/Kiritimati', '+14:00'],
      ['Pacific/Pago_Pago', '-11:00'],
    ] as const) {
      await owner.set('update_user_profile', { organization: { ...organization, timezone } });
      // The second period runs from 18 to 25 March. Its key uses the midnights of the business,
      // not those of the machine that runs the test.
      const days = ['2026-03-18', '2026-03-25'].map((day) => Date.parse(`${day}T00:00:00${offset}`) / 1000);
      await accepted('recurring_payment', {
        client_id,
        recurring_data: {
          name: timezone,
          payment_start_date: '2026-03-11',
          payment_term_count: 2,
          payment_term_period: '7',
          payment_amount: 10,
        },
        recurring_excluded_timeframes: [days.join('-')],
      });
      // Whether the first period is already paid depends on which day it is in that zone, so both
      // are accepted.
      assert.match(await periodSummary(), /^10( paid)?, 10 deleted$/, timezone);
    }
  });

  it('applies a new price to unpaid periods, and continues after a pause', async () => {
    await add({ unlimited_payment: true, payment_term_count: 0 });
    const { id } = await first();
    await accepted('recurring_payment_amount', { id, payment_amount: 12.5 });
    // The paid period keeps its old price, and the twelve planned ones take the new one.
    assert.match(await periodSummary(), /^10.01 paid(, 12.5){12}$/);
    await accepted('manage_recurring_payment', { id, mode: 'pause' });
    assert.deepEqual((await first()).pause_info_params, { paused_until: 'paused' });
    assert.equal(await account(), '10.01');
    today = '2026-03-18';
    await accepted('manage_recurring_payment', { id, mode: 'resume' });
    // The period of 17 March fell into the pause and stays uncollected after it. Twelve periods
    // are planned ahead again, from 24 March.
    assert.match(await periodSummary(), /^10.01 paid, 12.5 is_paused_period(, 12.5){12}$/);
    assert.equal(await account(), '10.01 12.50 24 Mar, 2026');
    await accepted('manage_recurring_payment', { id, mode: 'cancel' });
    today = '2026-05-01';
    assert.equal(await account(), '10.01');
    await refused('recurring_payment_amount', { id, payment_amount: 5 });
  });

  it("can start on the phone's current day, even if that is yesterday here", async () => {
    assert.ok((await add({ payment_start_date: '2026-03-09' })).success);
    assert.equal(await account(), '10.01 10.01 16 Mar, 2026');
  });

  it("doesn't collect a refunded payment again", async () => {
    await add();
    const [payment] = await owner.get('past_clientpay_payments', { cid: client_id, offset: 0, limit: 1 });
    await accepted('payment_refund', { payment_id: payment.id });
    await accepted('recurring_payment_amount', { id: (await first()).id, payment_amount: 5 });
    // A refund takes the paid flag away but leaves the period completed, so the new price of 5
    // passes it by.
    assert.equal(await periodSummary(), '10.01, 5, 5, 5, 5');
    assert.equal((await periods())[0]?.['completed'], 1);
  });

  it('can only be changed with the right to take payments', async () => {
    await add();
    const { id } = await first();
    const period = (await periods()).at(-1)?.id;
    const { CLIENTS_PERMISSION } = TrainerConstants;
    const trainer = await trainerWith(service.visitor, [CLIENTS_PERMISSION]);
    const before = await rows();
    const seen = await trainer.get('recurring_payments', { cid: client_id, offset: 0, limit: 20 });
    assert.deepEqual(seen, before);
    for (const [code, request] of [
      ['recurring_payment', { client_id, recurring_data: {} }],
      ['recurring_payment_list', { id: period, mode: 'delete' }],
      ['recurring_payment_amount', { id, payment_amount: 1 }],
      ['recurring_payment_category', { id, payment_category_id: '' }],
      ['manage_recurring_payment', { id, mode: 'cancel' }],
      ['retry_charge', { item_id: period }],
    ] as const)
      await refused(code, request, trainer);
    assert.deepEqual(await rows(), before);
  });
});

describe('a membership that is paid by card', () => {
  // Four weekly periods of 20, linked so that they are collected from the card. The first is paid
  // on assigning.
  const assign = async () => {
    const [{ id: membership_id }] = await owner.get('services_memberships');
    const credits = {
      count_sessions: 1,
      count_sessions_period: '7',
      count_classes: 0,
      count_classes_period: '7',
    };
    await accepted('assign_membership', {
      client_id,
      membership_id,
      start_date: today,
      payment_category_id: '',
      connect_rec_payment: 1,
      custom_fields: { membership_name: 'Gold', term_count: 4, term_period: '7', owing: 20, ...credits },
    });
  };

  it('is listed here too, and can be skipped, restored and repriced', async () => {
    await assign();
    const { id, name } = await first();
    assert.equal(name, '<span>Gold<br>linked to membership</span>');
    const [, next, later] = await periods();
    await accepted('recurring_payment_list', { id: next?.id, mode: 'delete' });
    await accepted('recurring_payment_list', { id: later?.id, mode: 'save', new_price: 7.5 });
    assert.equal(await periodSummary(), '20 paid, 20 deleted, 7.5, 20');
    assert.equal(await account(), '20.00 7.50 24 Mar, 2026');
    await accepted('recurring_payment_list', { id: next?.id, mode: 'undelete' });
    await accepted('recurring_payment_amount', { id, payment_amount: 15 });
    // The restored period takes the new 15, while the one with its own price keeps 7.5.
    assert.equal(await periodSummary(), '20 paid, 15, 7.5, 15');
    const [membership] = await owner.get('client_memberships', { client_id, mode: 'active' });
    assert.equal(membership.owing, 15);
    // The id belongs to a membership, and this request only knows the recurring payments
    // themselves.
    await refused('manage_recurring_payment', { id, mode: 'cancel' });
    today = '2026-03-17';
    assert.equal(await account(), '35.00 7.50 24 Mar, 2026');
  });

  it('continues with a new card, and is paid by hand without one', async () => {
    await add();
    await assign();
    const removeCard = async () => {
      const [card] = (await owner.set('manage_stripe', { client_id, action: 'get' })).cards;
      await accepted('manage_stripe', { client_id, action: 'delete', card_id: card.id });
    };
    // The second card is added before one is deleted, so a card is there throughout. On 17 March
    // it pays for both: 2 x (10.01 + 20) = 60.02.
    await addCard();
    await removeCard();
    today = '2026-03-17';
    assert.match(await account(), /^60\.02 /);
    await removeCard();
    // Only one of the two rows is left, with the empty status that an ended payment also has in
    // the first test.
    assert.deepEqual(
      (await rows()).map(({ status }) => status),
      [''],
    );
    today = '2026-03-24';
    assert.equal(await account(), '60.02');
  });

  it('is paid by hand once the provider is disconnected', async () => {
    await assign();
    await accepted('payment_gateway_setting', { mode: 'disconnect', payment_type: 'stripe' });
    today = '2026-03-17';
    assert.deepEqual([await rows(), await account()], [[], '20.00']);
  });
});
