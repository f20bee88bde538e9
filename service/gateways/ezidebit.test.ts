/*
 * Takes one Ezidebit card through add, replace and delete on a running service, with the client
 * and the owner signed in side by side. The agreement date serves as the probe: it is empty
 * without a card, stays at the first day through a replacement, and is empty again after the
 * owner's delete.
 */
import assert from 'node:assert/strict';
import { it } from 'node:test';
import { asBusiness } from '../testing/business.ts';
import { openService } from '../testing/service.ts';

it('clients can replace their card, but only the business can remove it', async () => {
  let now = new Date(2026, 2, 10, 8);
  const service = await openService({ fill: asBusiness({ payment_gateway: 'ezidebit' }), now: () => now });
  try {
    const owner = await service.visitor.signIn('owner@example.com');
    const client = await service.visitor.signIn('client@example.com');
    const { client_id } = await client.get('user_logined');
    const manage = (mode: string, visitor = client, fields: object = {}) =>
      visitor.set('manage_ezidebit', { client_id, mode, ...fields });
    const agreementDate = async () => (await manage('get')).success.clientpay_ezidebit_service_agreement_date;
    const card = { name: 'Hannah', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2031 };

    assert.equal(await agreementDate(), '');
    await manage('add', client, card);
    // Months count from 0, so this is 1 April. A replacement that wrote its own date would show
    // here.
    now = new Date(2026, 3, 1, 8);
    await manage('replace', client, card);
    assert.equal(await agreementDate(), '10 Mar 2026');
    assert.ok((await manage('delete')).error);
    await manage('delete', owner);
    assert.equal(await agreementDate(), '');
  } finally {
    await service.close();
  }
});
