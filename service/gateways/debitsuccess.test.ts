import assert from 'node:assert/strict';
import { it } from 'node:test';
import { asBusiness } from '../testing/business.ts';
import { openService } from '../testing/service.ts';

it('takes what falls due by the newest schedule, except while it is suspended', async () => {
  let today = '2026-03-10';
  const service = await openService({
    fill: asBusiness({ payment_gateway: 'debitsuccess' }),
    now: () => new Date(`${today}T08:00:00`),
  });
  try {
    const owner = await service.visitor.signIn('owner@example.com');
    const newClient = async (first: string): Promise<string> => {
      const { new_client } = await owner.set('client', { first, last: 'Test', status: 'active' });
      const client_id = new_client.id ?? new_client;
      await ask(client_id, 'add', {
        name: first,
        ccnumber: '4242424242424242',
        exp_month: 3,
        exp_year: 2031,
      });
      return client_id;
    };
    const ask = (client_id: string, action: string, fields: object = {}) =>
      owner.set('manage_debitsuccess', { client_id, action, ...fields });
    const ada = await newClient('Ada');
    const ben = await newClient('Ben');

    const collect = (client_id: string, MinimumEffectiveDate: string, Installment: number) =>
      owner.set('debitsuccess_recurring_payment', {
        client_id,
        MinimumEffectiveDate,
        Installment,
        PaymentFrequency: '7',
      });
    const suspension = (client_id: string, mode: string, fields: object) =>
      owner.set('manage_debitsuccess_suspension', { client_id, mode, ...fields });
    const suspend = (effective_date: string, NumberOfPaymentCycles: number) =>
      suspension(ada, 'add', { effective_date, ds_suspension_cycle_mode: 1, NumberOfPaymentCycles });
    const listed = async (client: string, what: 'ds_schedules' | 'ds_suspensions') =>
      Object.values<{ readonly ds_id: string }>((await ask(client, 'get')).success[what]);
    const takenBy = async (day: string) => {
      today = day;
      const rows: { readonly payment_formatted_trans: { readonly amount: number } }[] = await owner.get(
        'past_clientpay_payments',
        { cid: ada, offset: 0, limit: 100 },
      );
      return rows.map(({ payment_formatted_trans: { amount } }) => Math.abs(amount)).sort((a, b) => a - b);
    };

    await collect(ada, '2026-03-11', 20);
    assert.deepEqual(await takenBy('2026-03-24'), [20, 20]);
    await collect(ada, '2026-04-01', 30);
    assert.deepEqual(await takenBy('2026-04-08'), [20, 20, 20, 30, 30]);

    await suspend('2026-04-15', 2);
    await suspend('2026-05-06', 1);
    assert.deepEqual(await takenBy('2026-04-28'), [20, 20, 20, 30, 30]);
    assert.deepEqual(await takenBy('2026-05-12'), [20, 20, 20, 30, 30, 30]);
    assert.deepEqual(await takenBy('2026-05-13'), [20, 20, 20, 30, 30, 30, 30]);

    const [schedule] = await listed(ada, 'ds_schedules');
    const [pause] = await listed(ada, 'ds_suspensions');
    assert.ok(schedule && pause);
    const ofAda = { client_id: ben, ds_schedule_id: schedule.ds_id };
    assert.ok((await owner.set('debitsuccess_recurring_suspend', ofAda)).error);
    assert.ok((await suspension(ben, 'delete', { ds_schedule_id: pause.ds_id })).error);

    await ask(ada, 'delete');
    await ask(ada, 'add', { name: 'Ada', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2031 });
    assert.deepEqual(await listed(ada, 'ds_schedules'), []);
    assert.deepEqual(await listed(ada, 'ds_suspensions'), []);
    assert.equal((await takenBy('2026-06-30')).length, 7);
  } finally {
    await service.close();
  }
});
