/*
 * Follows one membership through the removal of its card, the adding of another and the client's
 * consent to go on paying. The steps build on each other and can't be reordered. The service takes
 * its time from a variable that the test moves forward, which makes weekly payments fall due
 * without waiting.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

/**
 * Months count from 0, so this is 10 March 2026 at 8:00. The service gets a function that reads
 * this variable, so assigning a new date moves its clock.
 */
let now = new Date(2026, 2, 10, 8);
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let client_id: string;

before(async () => {
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  client_id = (await client.get('user_logined')).client_id;
});
after(() => service.close());

interface Held {
  readonly id: string;
  readonly owing: number;
  readonly membership_name: string;
  readonly can_collect_again: 0 | 1;
  readonly clientpay_connected: 0 | 1;
}

it('a membership is paid by a new card only after the client agrees', async () => {
  const membership = async (visitor = client) => {
    const { memberships } = await visitor.get('client_get_store_summary');
    const [holding] = Object.values(memberships as Record<string, Held>);
    assert.ok(holding);
    return holding;
  };
  // The pair is [is connected, can be resumed]. It goes from [1, 0] to [0, 0] without a card, then
  // to [0, 1] with a new card, and back to [1, 0] after consent.
  const state = async () => {
    const { can_collect_again, clientpay_connected } = await membership();
    return [clientpay_connected, can_collect_again];
  };
  const { id: membership_client_id, membership_name, owing } = await membership();
  const collect = (price_seen = owing) =>
    client.set('client_collect_membership', { membership_client_id, price_seen });
  const countPayments = async () => {
    const rows: readonly { readonly payment_formatted_trans: { readonly description: string } }[] =
      await owner.get('past_clientpay_payments', { cid: client_id, limit: 200 });
    // Payments are matched by the membership's name, so the client's other payments don't affect
    // the count.
    return rows.filter((row) => row.payment_formatted_trans.description === membership_name).length;
  };
  assert.deepEqual(await state(), [1, 0]);

  const { cards } = await owner.set('manage_stripe', { client_id, action: 'get' });
  for (const { id: card_id } of cards)
    await owner.set('manage_stripe', { client_id, action: 'delete', card_id });
  assert.deepEqual(await state(), [0, 0]);
  // Without a card there is nothing to resume with, so the client is referred to the business.
  assert.match((await collect()).error, /ask the business/);

  await client.set('manage_stripe', { client_id, action: 'add', stripe_card_id: 'tok_Visa_4242_03_2031_a1' });
  assert.deepEqual(await state(), [0, 1]);
  await owner.set('add_family_account', { parent_client_id: client_id, first: 'Nils', last: 'Lindqvist' });
  const family: { id: string; first: string }[] = await owner.get('get_list_family_accounts', { client_id });
  const family_client_id = family.find(({ first }) => first === 'Nils')?.id;
  const child = await service.visitor.signIn('client@example.com', { family_client_id });
  // A family member sees the membership but isn't offered to resume its payments.
  assert.equal((await membership(child)).can_collect_again, 0);
  // A price that differs by 1 from the current one is refused, so the client can't agree to an
  // outdated price.
  assert.match((await collect(owing - 1)).error, /now costs /);
  const before = await countPayments();
  now = new Date(2026, 2, 18, 8);
  // Eight days pass without a payment: adding a card alone doesn't restart them.
  assert.equal(await countPayments(), before);

  // The second request finds the membership already linked and succeeds without changing anything.
  for (let time = 0; time < 2; time++) assert.deepEqual(await collect(), { success: true });
  assert.deepEqual(await state(), [1, 0]);
  // Agreeing doesn't trigger a charge at once.
  assert.equal(await countPayments(), before);
  // The client isn't charged for the skipped week.
  now = new Date(2026, 3, 1, 8);
  assert.equal(await countPayments(), before + 1);
});
