/*
 * Follows one recurring payment of five weeks from its start to its removal, and after the main
 * steps compares the state of its periods with the money that the list of transactions shows. Time
 * passes by assigning `today`. Each step builds on the ones before it, so their order can't be
 * changed.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let today = '2026-03-10';
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client_id: string;

before(async () => {
  service = await openService({ now: () => new Date(`${today}T08:00:00`) });
  owner = await service.visitor.signIn('owner@example.com');
  const clients = await owner.get('clients');
  // Needs a client with a stored payment method, as adding a recurring payment is refused without
  // one.
  client_id = clients.find(
    (row: { force_clientpay_type?: string }) => row.force_clientpay_type === 'stripe',
  ).id;
});
after(() => service.close());

/**
 * Midnight in local time, in seconds, as the codes for skipped periods are written.
 */
const seconds = (day: string) => new Date(`${day}T00:00:00`).getTime() / 1000;
/** What was taken for it, among all that the client pays. */
const paid = async () => {
  // The recurring payment's name ends up in the notes of what it takes, so searching for it finds
  // these payments.
  const rows = await owner.get('transactions', {
    transaction_client_id: [client_id],
    search: '<b>rent',
    page: 1,
  });
  return rows.reduce((sum: number, { amount }: { amount: number }) => sum + amount, 0);
};
const first = async () =>
  (await owner.get('recurring_payments', { cid: client_id, offset: 0, limit: 20 }))[0];
const periods = async (): Promise<Record<string, unknown>[]> => Object.values((await first()).recurring_payments_list);
/**
 * Puts the periods into one line, each with its amount and the flags that are set. A coming period
 * shows its amount alone.
 */
const told = async () =>
  (await periods())
    .map((p) =>
      [p.payment_amount, ...['failed', 'paid', 'deleted', 'is_paused_period'].filter((w) => p[w])].join(' '),
    )
    .join(', ');

it('is taken period by period, skipped, restored, repriced, paused and ended, and agrees with what was paid', async () => {
  // Measured first, so that payments which were there before don't count.
  const start = await paid();
  const gained = async () => ((await paid()) - start).toFixed(2);
  const data = {
    name: '<b>Rent',
    payment_start_date: today,
    payment_term_count: 5,
    payment_term_period: '7',
    payment_amount: 10.01,
    payment_category_id: '',
  };
  const add = (values: object, skipped: string[] = []) =>
    owner.set('recurring_payment', {
      client_id,
      recurring_data: { ...data, ...values },
      recurring_excluded_timeframes: skipped,
    });
  // In turn: a start in the past, no periods, no amount and no name.
  for (const wrong of [
    { payment_start_date: '2026-03-09' },
    { payment_term_count: 0 },
    { payment_amount: 0 },
    { name: '' },
  ])
    assert.ok((await add(wrong)).error, JSON.stringify(wrong));
  // "1-2" is the code of no period, and must be refused instead of ignored.
  assert.ok((await add({}, ['1-2'])).error);
  assert.equal((await add({}, [`${seconds('2026-03-17')}-${seconds('2026-03-24')}`])).success, true);
  assert.equal((await first()).name, '<span>&lt;b&gt;Rent</span>');
  // The first period begins today, so it is paid as soon as the payment is added.
  assert.equal(await told(), '10.01 paid, 10.01 deleted, 10.01, 10.01, 10.01');
  assert.equal(await gained(), '10.01');
  const ids = (await periods()).map(({ id }) => id);
  assert.equal((await owner.set('recurring_payment_list', { id: ids[1], mode: 'undelete' })).success, true);
  assert.equal(
    (await owner.set('recurring_payment_list', { id: ids[2], mode: 'save', new_price: 5 })).success,
    true,
  );
  // The first period has begun, so it can't be skipped any more.
  assert.ok((await owner.set('recurring_payment_list', { id: ids[0], mode: 'delete' })).error);
  const id = (await first()).id;
  // From and to name the same period, which pauses just that one: 31 March up to and including 6
  // April.
  const pause = { id, mode: 'pause', set_pause_dates: true, pause_from_id: ids[3], pause_to_id: ids[3] };
  assert.equal((await owner.set('manage_recurring_payment', pause)).success, true);
  assert.equal((await first()).pause_info_params.modal_already_paused, '31 March, 2026 - 06 April, 2026');
  // By now all five periods have begun, the last on 7 April. The paused one takes nothing: 10.01 +
  // 10.01 + 5 + 10.01 = 35.03.
  today = '2026-04-08';
  assert.equal(await told(), '10.01 paid, 10.01 paid, 5 paid, 10.01 is_paused_period, 10.01 paid');
  assert.equal(await gained(), '35.03');
  // The last period ends on this day, which makes the payment over and allows its removal.
  today = '2026-04-14';
  assert.equal((await first()).status, '');
  assert.equal((await owner.set('manage_recurring_payment', { id, mode: 'delete' })).success, true);
  // Removing the recurring payment leaves the money it took on record.
  assert.equal(await gained(), '35.03');
});
