/*
 * Tests collecting and suspending through requests to a running service whose clock the tests
 * control. Each test opens its own business, sets up clients and schedules, and then moves the day
 * forward by asking for the amounts collected until then. Expected amounts therefore depend on the
 * order of the calls, as later requests run on the day set last. The business is closed in a
 * finally block, so a failed assertion doesn't leave the service running.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { asBusiness } from '../testing/business.ts';
import { Visitor, openService, trainerWith } from '../testing/service.ts';

const CARD = { name: 'Ada', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2031 };
const BANK = { account_name: 'Ada', account_no: '10492211', bsb1: '062', bsb2: '104' };

/** A business that uses Debitsuccess, with functions for its requests. */
async function openBusiness(first: string) {
  // The day on which the service believes to be. Among the returned functions, only amountsOn
  // changes it.
  let today = first;
  const service = await openService({
    fill: asBusiness({ payment_gateway: 'debitsuccess' }),
    // Read anew at each call, so a changed day takes effect without restarting the service. The
    // text has no time zone, which makes it 8:00 in local time.
    now: () => new Date(`${today}T08:00:00`),
  });
  const owner = await service.visitor.signIn('owner@example.com');
  const manage = (client_id: string, action: string, fields: object = {}) =>
    owner.set('manage_debitsuccess', { client_id, action, ...fields });
  return {
    owner,
    manage,
    close: () => service.close(),
    // Creates the client and stores their payment method in one go, as schedules are refused
    // without a method. The reply may hold the new client as an object or as a bare id.
    newClient: async (method: object): Promise<string> => {
      const { new_client } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
      await manage(new_client.id ?? new_client, 'add', method);
      return new_client.id ?? new_client;
    },
    // Weekly unless another period is given.
    collect: (client_id: string, MinimumEffectiveDate: string, Installment: number, PaymentFrequency = '7') =>
      owner.set('debitsuccess_recurring_payment', {
        client_id,
        MinimumEffectiveDate,
        Installment,
        PaymentFrequency,
      }),
    suspension: (client_id: string, mode: string, fields: object) =>
      owner.set('manage_debitsuccess_suspension', { client_id, mode, ...fields }),
    // Cycle mode makes the service calculate the end from the number of payments. Tests that need
    // an open suspension send their own fields through the function above.
    suspend: (client_id: string, effective_date: string, NumberOfPaymentCycles: number) =>
      owner.set('manage_debitsuccess_suspension', {
        client_id,
        mode: 'add',
        effective_date,
        ds_suspension_cycle_mode: 1,
        NumberOfPaymentCycles,
      }),
    // The reply is an object with keys from 1, so its values come out in the order of the list.
    listed: async (client_id: string, what: 'ds_schedules' | 'ds_suspensions') =>
      Object.values<{ readonly ds_id: string; readonly is_active_today?: 0 | 1 }>(
        (await manage(client_id, 'get')).success[what],
      ),
    amountsOn: async (day: string, cid: string) => {
      // Has to be set before the request, which then returns what was collected up to that day.
      today = day;
      const rows: { readonly payment_formatted_trans: { readonly amount: number } }[] = await owner.get(
        'past_clientpay_payments',
        { cid, offset: 0, limit: 100 },
      );
      // Sorted by amount and without signs, so the expected lists say how often each amount was
      // collected but not in which order.
      return rows.map(({ payment_formatted_trans: { amount } }) => Math.abs(amount)).sort((a, b) => a - b);
    },
  };
}

it('collects the payments of the latest schedule, except while it is suspended', async () => {
  const business = await openBusiness('2026-03-10');
  const { manage, collect, listed, newClient, owner, suspend, suspension } = business;
  try {
    // Both clients get a card. Otherwise, Ben's requests below would already fail for lack of a
    // payment method and prove nothing about the ids.
    const ada = await newClient(CARD);
    const ben = await newClient(CARD);
    const amountsOn = (day: string) => business.amountsOn(day, ada);

    // The day before the service's today.
    assert.match((await collect(ada, '2026-03-09', 20)).error, /future/);
    await collect(ada, '2026-03-11', 20);
    // Collected on 2026-03-11 and 2026-03-18. The next payment is due a day later, on 2026-03-25.
    assert.deepEqual(await amountsOn('2026-03-24'), [20, 20]);
    // Entered with the wrong day at first.
    for (const start of ['2026-04-08', '2026-04-01']) await collect(ada, start, 30);
    // The old schedule adds a third 20 on 2026-03-25, and the corrected one collects 30 on
    // 2026-04-01 and 2026-04-08. If the schedule with the wrong day were still there, 2026-04-08
    // would show another 30.
    assert.deepEqual(await amountsOn('2026-04-08'), [20, 20, 20, 30, 30]);

    // Two weekly payments, those of 2026-04-15 and 2026-04-22, are skipped. The next suspension
    // skips the one of 2026-05-06.
    await suspend(ada, '2026-04-15', 2);
    await suspend(ada, '2026-05-06', 1);
    assert.match((await suspend(ada, '2026-05-20', 1e9)).error, /duration/);
    assert.deepEqual(await amountsOn('2026-04-28'), [20, 20, 20, 30, 30]);
    // The three payments of 20 stay the same from here on, and just the number of payments of 30
    // grows.
    const expected = (later: number) => [20, 20, 20, ...Array<number>(later).fill(30)];
    // A suspension that ends by itself skips its payments.
    assert.deepEqual(await amountsOn('2026-05-12'), expected(3));
    // The second suspension ended the day before. The payments of 30 are those of 2026-04-01,
    // 2026-04-08, 2026-04-29 and 2026-05-13.
    assert.deepEqual(await amountsOn('2026-05-13'), expected(4));

    const [schedule] = await listed(ada, 'ds_schedules');
    const [pause] = await listed(ada, 'ds_suspensions');
    assert.ok(schedule && pause);
    // Ada's schedule, requested in Ben's name.
    const ofAda = { client_id: ben, ds_schedule_id: schedule.ds_id };
    assert.ok((await owner.set('debitsuccess_recurring_suspend', ofAda)).error);
    assert.ok((await suspension(ben, 'delete', { ds_schedule_id: pause.ds_id })).error);

    // Deleting the method must also end its schedules and suspensions. If they merely became
    // hidden, adding a card again would bring them back.
    await manage(ada, 'delete');
    await manage(ada, 'add', CARD);
    assert.deepEqual(await listed(ada, 'ds_schedules'), []);
    assert.deepEqual(await listed(ada, 'ds_suspensions'), []);
    // Still the three payments of 20 and four of 30, although weeks have passed since the method
    // was replaced.
    assert.equal((await amountsOn('2026-06-30')).length, 7);
  } finally {
    await business.close();
  }
});

it('never collects a suspended payment, even if the service was off for months', async () => {
  const business = await openBusiness('2026-03-10');
  try {
    const client_id = await business.newClient(CARD);
    await business.collect(client_id, '2026-03-11', 20);
    await business.suspend(client_id, '2026-06-10', 1);
    // The clock jumps from March to June in one step, so the service has to catch up. There are 16
    // weekly days from 2026-03-11 to 2026-06-24, and the one of 2026-06-10 is suspended, which
    // leaves 15.
    assert.equal((await business.amountsOn('2026-06-24', client_id)).length, 15);
  } finally {
    await business.close();
  }
});

it('removing a suspension resumes the schedule and collects the missed payments', async () => {
  const business = await openBusiness('2026-03-10');
  const { manage, listed, newClient, owner, suspension, amountsOn } = business;
  try {
    // Sent together with the bank account, so storing the method also sets up the weekly payments.
    const first = { payment_start_date: '2026-03-11', payment_term_period: '7', unlimited_payment: 1 };
    const added = { ...BANK, ...first, payment_amount: 10.1 };
    const client_id = await newClient(added);
    assert.match((await manage(client_id, 'add', added)).error, /already/, 'From another window');
    assert.deepEqual(await amountsOn('2026-03-12', client_id), [10.1]);
    // One schedule, so the refused second request didn't add another.
    const [schedule, ...others] = await listed(client_id, 'ds_schedules');
    assert.deepEqual(others, []);
    const suspendIt = () =>
      owner.set('debitsuccess_recurring_suspend', { client_id, ds_schedule_id: schedule?.ds_id });
    assert.ok((await suspendIt()).success);
    assert.ok((await suspendIt()).success, 'In another window');
    assert.equal((await listed(client_id, 'ds_schedules'))[0]?.is_active_today, 0);
    // The payments of 2026-03-18 and 2026-03-25 are held back.
    assert.deepEqual(await amountsOn('2026-03-26', client_id), [10.1]);

    // One suspension, although it was requested twice.
    const [suspended, ...further] = await listed(client_id, 'ds_suspensions');
    assert.deepEqual(further, []);
    // Expects the id of the suspension, despite the name of the field.
    const remove = () => suspension(client_id, 'delete', { ds_schedule_id: suspended?.ds_id });
    assert.ok((await remove()).success);
    assert.ok((await remove()).success, 'In another window');
    // Five weekly days from 2026-03-11 to 2026-04-08. The two missed payments are included because
    // the suspension was open and was removed early.
    assert.deepEqual(await amountsOn('2026-04-08', client_id), Array(5).fill(10.1));

    const rows: { readonly status: string }[] = await owner.get('past_clientpay_payments', {
      cid: client_id,
    });
    assert.deepEqual(
      rows.map(({ status }) => status),
      ['pending', '', '', '', ''],
      'Bank payments take a few days',
    );
  } finally {
    await business.close();
  }
});

it('suspends the requested number of payments, while memberships are still charged', async () => {
  const business = await openBusiness('2026-07-01');
  const { collect, newClient, owner, suspend, amountsOn } = business;
  try {
    const monthly = await newClient(CARD);
    await collect(monthly, '2026-07-02', 20, '30');
    // The period of 30 days puts the second payment on 2026-08-01. Suspending one cycle from there
    // moves the next payment to 2026-08-31.
    await suspend(monthly, '2026-08-01', 1);
    assert.deepEqual(await amountsOn('2026-07-30', monthly), [20]);

    const client_id = await newClient(CARD);
    const [{ id: membership_id }] = await owner.get('services_memberships');
    const terms = { owing: 50.05, unlimited_membership: 1, term_period: '7' };
    const credits = { count_sessions_period: '7', count_classes_period: '7' };
    await owner.set('assign_membership', {
      client_id,
      membership_id,
      start_date: '2026-07-30',
      connect_rec_payment: 1,
      custom_fields: { ...terms, ...credits },
    });
    await suspend(client_id, '2026-08-01', 2);
    // Due on 2026-07-30, 2026-08-06, 2026-08-13 and 2026-08-20. The suspension covers the two in
    // the middle, but the membership still charges them, so they are collected once it has ended.
    assert.deepEqual(await amountsOn('2026-08-20', client_id), Array(4).fill(50.05));
    assert.deepEqual(await amountsOn('2026-08-31', monthly), [20, 20]);
    const rows: { readonly charge_id?: string; readonly amount: number }[] = await owner.get('transactions', {
      transaction_client_id: [client_id],
      limit: 100,
    });
    const charged = rows.filter(({ charge_id, amount }) => charge_id && amount === 50.05);
    // By 2026-08-31, the membership has also charged for 2026-08-27. None of the five charges was
    // left out because of the suspension.
    assert.equal(charged.length, 5);
  } finally {
    await business.close();
  }
});

it('collects the suspension fee, then the missed payments of a membership', async () => {
  const business = await openBusiness('2026-07-01');
  const { listed, newClient, owner, suspension, amountsOn } = business;
  try {
    const client_id = await newClient(CARD);
    const [{ id: membership_id }] = await owner.get('services_memberships');
    await owner.set('assign_membership', {
      client_id,
      membership_id,
      start_date: '2026-07-02',
      connect_rec_payment: 1,
      custom_fields: {
        owing: 50.05,
        unlimited_membership: 1,
        term_period: '7',
        count_sessions_period: '7',
        count_classes_period: '7',
      },
    });
    const fee = { effective_date: '2026-07-08', susp_fee: 5.5, SuspensionFeeFrequency: 'Fortnightly' };
    // The second request is identical and must be ignored. Otherwise, the fees below would appear
    // twice as often.
    for (let time = 0; time < 2; time++) await suspension(client_id, 'add', fee);
    // Fees were taken on 2026-07-08 and 2026-07-22, while the membership was collected just once,
    // on 2026-07-02, before the suspension.
    assert.deepEqual(await amountsOn('2026-07-24', client_id), [5.5, 5.5, 50.05]);
    const due = async () => (await owner.get('clientsummary', { summary_client_id: client_id })).amountdue;
    // Three suspended weeks at 50.05, those of 2026-07-09, 2026-07-16 and 2026-07-23.
    assert.equal(await due(), '150.15');
    const [suspended] = await listed(client_id, 'ds_suspensions');
    await suspension(client_id, 'delete', { ds_schedule_id: suspended?.ds_id });
    // Removing the suspension collects nothing by itself. The missed payments wait for the next
    // regular one, on 2026-07-30.
    assert.deepEqual(await amountsOn('2026-07-29', client_id), [5.5, 5.5, 50.05]);
    // The payment of 2026-07-30 brings the three missed ones with it, which makes five together
    // with the first.
    assert.deepEqual(await amountsOn('2026-07-30', client_id), [5.5, 5.5, ...Array(5).fill(50.05)]);
    assert.equal(await due(), '0.00');
  } finally {
    await business.close();
  }
});

it("staff without the payment right can't collect or suspend payments", async () => {
  const business = await openBusiness('2026-03-10');
  const { listed, owner } = business;
  try {
    const { new_client } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
    const client_id = new_client.id;
    const { CLIENTS_PERMISSION } = TrainerConstants;
    const trainer = await trainerWith(new Visitor(owner.url), [CLIENTS_PERMISSION]);
    const start = { MinimumEffectiveDate: '2026-03-11', Installment: 20, PaymentFrequency: '7' };
    const first = { payment_start_date: '2026-03-11', payment_term_period: '7', payment_amount: 10 };
    // The order matters for the owner, whose requests have to succeed: the first one stores the
    // payment method that the other two require.
    const attempts: [string, object][] = [
      ['manage_debitsuccess', { action: 'add', ...CARD, ...first, unlimited_payment: 1 }],
      ['debitsuccess_recurring_payment', start],
      ['manage_debitsuccess_suspension', { mode: 'add', effective_date: '2026-03-11' }],
    ];
    for (const [code, request] of attempts) {
      // The trainer tries first. If the refused request had kept its payment method, the owner's
      // identical one would fail because a method has already been added.
      assert.match((await trainer.set(code, { client_id, ...request })).error, /not allowed/, code);
      assert.equal((await owner.set(code, { client_id, ...request })).error, undefined, code);
    }
    const [suspension] = await listed(client_id, 'ds_suspensions');
    // Removing a suspension collects the missed payments, so it needs the payment right too.
    const removal = { client_id, mode: 'delete', ds_schedule_id: suspension?.ds_id };
    assert.match((await trainer.set('manage_debitsuccess_suspension', removal)).error, /not allowed/);
    // Checked through the owner's list, as the refusal alone wouldn't show that the suspension is
    // still there.
    assert.equal((await listed(client_id, 'ds_suspensions')).length, 1);
  } finally {
    await business.close();
  }
});
