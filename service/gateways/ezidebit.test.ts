import assert from 'node:assert/strict';
import { it } from 'node:test';
import { asBusiness } from '../testing/business.ts';
import { openService } from '../testing/service.ts';

it('a client changes cards under one agreement, and only the business removes them', async () => {
  let now = new Date(2026, 2, 10, 8);
  const service = await openService({ fill: asBusiness({ payment_gateway: 'ezidebit' }), now: () => now });
  try {
    const owner = await service.visitor.signIn('owner@example.com');
    const client = await service.visitor.signIn('client@example.com');
    const { client_id } = await client.get('user_logined');
    const ask = (mode: string, who = client, fields: object = {}) =>
      who.set('manage_ezidebit', { client_id, mode, ...fields });
    const agreed = async () => (await ask('get')).success.clientpay_ezidebit_service_agreement_date;
    const card = { name: 'Hannah', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2031 };

    assert.equal(await agreed(), '');
    await ask('add', client, card);
    now = new Date(2026, 3, 1, 8);
    await ask('replace', client, card);
    assert.equal(await agreed(), '10 Mar 2026');
    assert.ok((await ask('delete')).error);
    await ask('delete', owner);
    assert.equal(await agreed(), '');
  } finally {
    await service.close();
  }
});
