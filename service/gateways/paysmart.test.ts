/*
 * Tests recurring Paysmart payments through the app's own requests, against one service that is
 * opened for the whole file. The service reads its time from `now`, so a test moves the clock by
 * assigning that variable and sets it back afterwards. The helpers send the requests as a given
 * visitor, or read the result back as the owner. Most tests share one client, so what one test
 * leaves behind is there for the next, and their order matters.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { stopCollecting } from '../client-payments/collecting.ts';
import type { Service } from '../core/context.ts';
import { asBusiness, firstOwner } from '../testing/business.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

const { CLIENTS_PERMISSION, MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION } = TrainerConstants;

/**
 * Months count from zero, so this is 10 March 2026 at 8:00. The service gets a function that
 * returns this variable, not a copy, so assigning it later moves the service's clock too.
 */
let now = new Date(2026, 2, 10, 8);
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let client_id: string;

before(async () => {
  const fill = (records: Service) => {
    asBusiness({ payment_gateway: 'paysmart' })(records);
    const context = firstOwner(records);
    for (const { id } of context.clients.all()) stopCollecting(context, id);
  };
  service = await openService({ fill, now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  // Taken from the client's own login, so the owner's requests and the client's concern the same
  // person.
  client_id = (await client.get('user_logined')).client_id;
});
after(() => service.close());

/**
 * By default 12 weekly payments of $65.50 from 20 March. The card is sent with them, so one
 * request stores the payment method and sets up the payment. Refusals come back as `error` in the
 * reply, which the tests check.
 */
const collect = (
  visitor: Visitor,
  payment_name = 'Coaching',
  payment_term_count = 12,
  payment_start_date = '2026-03-20',
) =>
  visitor.set('manage_paysmart', {
    client_id,
    action: 'edit',
    recpayment: {
      payment_name,
      payment_amount: 65.5,
      payment_term_period: '7',
      payment_term_count,
      payment_start_date,
    },
    paydetails: { name: 'Hannah', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2031 },
  });
const suspend = (visitor: Visitor, fields: object) =>
  visitor.set('manage_paysmart_suspension', { client_id, action: 'add', ...fields });
const resume = (visitor: Visitor) =>
  visitor.set('manage_paysmart_suspension', { client_id, action: 'remove' });
/**
 * Lines are turned into an object by name, so of several lines with the same name only the last
 * one is kept. That is enough for a single payment. With more than one, use `paymentsShown`.
 */
const read = async () => {
  const { success } = await owner.set('manage_paysmart', { client_id, action: 'get' });
  const lines: readonly { name: string; value: string }[] = success.clientpay_paysmart_prepared_data;
  return {
    since: success.clientpay_paysmart_data.suspension_date,
    lines: Object.fromEntries(lines.map(({ name, value }) => [name, value])),
  };
};

/**
 * Keeps the lines as a list, because a client with a membership has several lines called
 * "Payment", and their number and order are checked.
 */
const paymentsShown = async () => {
  const { success } = await owner.set('manage_paysmart', { client_id, action: 'get' });
  const lines: readonly { name: string; value: string }[] = success.clientpay_paysmart_prepared_data;
  const payments = lines.filter((line) => line.name === 'Payment').map(({ value }) => value);
  return { replaced: success.clientpay_paysmart_data.replaces, payments };
};

/**
 * Both days are after the clock's 10 March and before the first payment on 20 March.
 */
const UNTIL = { suspension_start_date: '2026-03-12', suspension_end_date: '2026-03-14' };

it('a recurring payment can be suspended until a day, or until it is resumed', async () => {
  // Nothing has been set up in this file yet, so there is no payment to suspend.
  assert.ok((await suspend(owner, UNTIL)).error);
  // A term of one payment is shown with a plain amount and a payment date, without a period, start
  // date or term.
  await collect(owner, 'Test', 1);
  const { Amount, 'Payment date': day } = (await read()).lines;
  assert.deepEqual([Amount, day], ['$65.50', '20 Mar 2026']);
  // The name contains markup, which has to come back escaped. This request also takes the place of
  // "Test", so only one payment is listed.
  await collect(owner, '<img src=x>Coaching');
  assert.deepEqual((await read()).lines, {
    Payment: '&lt;img src=x&gt;Coaching',
    Amount: '$65.50 per week',
    'Start date': '20 Mar 2026',
    Term: '12 weeks',
    agreement: 'The client has accepted the terms of the direct debit.',
  });

  const fee = { show_suspension_fee: true, suspension_fee: 5, suspension_fee_frequency: 'OneOff' };
  // The clock is at 10 March, so a suspension from 9 March would start in the past.
  assert.match((await suspend(owner, { ...UNTIL, suspension_start_date: '2026-03-09' })).error, /future/);
  await suspend(owner, { ...UNTIL, ...fee });
  const { since, lines } = await read();
  assert.equal(since, '2026-03-12');
  assert.equal(lines['Suspended until'], '14 Mar 2026');
  assert.equal(lines['Suspension fee'], '$5.00, One-off');

  const today = now;
  // One day after the suspension's last day. It has to end by itself, without a request to resume.
  now = new Date(2026, 2, 15, 8);
  assert.equal((await read()).since, null);
  // The next suspension starts on 12 March again, which would be refused as past if the clock
  // stayed at 15 March.
  now = today;

  // The end date and the fee's amount are still sent, but the two flags have to win over them.
  // `show_suspension_fee` must come after `fee`, which sets it to true.
  await suspend(owner, { ...UNTIL, ...fee, is_unlimited_suspension: true, show_suspension_fee: false });
  const unlimited = await read();
  assert.equal(unlimited.lines['Suspended from'], '12 Mar 2026');
  assert.ok(!('Suspended until' in unlimited.lines) && !('Suspension fee' in unlimited.lines));
  await resume(owner);
  assert.equal((await read()).since, null);
});

it('a recurring payment is collected until replaced, except while suspended', async () => {
  const today = now;
  // Leaves the clock at the given day, so the test has to restore it. Other payments of the client
  // are filtered out by name.
  const collectedOn = async (day: number) => {
    // Days beyond the end of March run on into April, so day 41 is 10 April.
    now = new Date(2026, 2, day, 8);
    const rows: readonly { readonly payment_formatted_trans: { readonly description: string } }[] =
      await owner.get('past_clientpay_payments', { cid: client_id, limit: 100 });
    const names = rows.map(({ payment_formatted_trans }) => payment_formatted_trans.description);
    return names.filter((name) => ['Strength', 'Rowing'].includes(name));
  };
  await collect(owner, 'Strength');
  // Strength is due on 20 and 27 March and on 3 and 10 April. These two days cover the second
  // payment, so on 28 March there is still only one.
  await suspend(owner, { suspension_start_date: '2026-03-26', suspension_end_date: '2026-03-27' });
  assert.deepEqual(await collectedOn(20), ['Strength']);
  assert.deepEqual(await collectedOn(28), ['Strength']);
  // The refused request must leave Strength running, as its payment of 3 April is expected below.
  assert.match((await collect(owner, '')).error, /name/);
  await collect(owner, 'Rowing', 12, '2026-04-10');
  // The latest payment comes first: Rowing on 10 April, then Strength on 3 April and 20 March.
  // Strength isn't collected on 10 April, because Rowing starts that day.
  assert.deepEqual(await collectedOn(31 + 10), ['Rowing', 'Strength', 'Strength']);
  // Replaced on the day of its first payment, which stays in its list.
  await collect(owner, 'Strength', 6, '2026-04-10');
  assert.deepEqual((await paymentsShown()).payments, ['Strength']);
  const rows = await owner.get('recurring_payments', { cid: client_id });
  const [paid, ...others] = Object.values<{ paid: 0 | 1 }>(rows[1].recurring_payments_list);
  // Of Rowing's 12 payments only the one already made is left. The other 11 went when it was
  // replaced.
  assert.deepEqual([paid?.paid, others], [1, []]);
  // The next test compares the complete list of payments, so none of these may remain.
  for (const { id } of rows) await owner.set('manage_recurring_payment', { id, mode: 'cancel' });
  now = today;
});

it('a new recurring payment replaces only the previous one, not a membership', async () => {
  const today = now;
  const [{ id: membership_id, name }] = await owner.get('services_memberships');
  await owner.set('assign_membership', {
    client_id,
    membership_id,
    start_date: '2026-03-20',
    connect_rec_payment: 1,
    custom_fields: {
      owing: 50.05,
      unlimited_membership: 1,
      term_period: '7',
      count_sessions_period: '7',
      count_classes_period: '7',
    },
  });
  await resume(owner);
  await collect(owner, 'Climbing');
  // Sending the same payment twice must not collect it twice. The second one replaces the first.
  for (let time = 0; time < 2; time++) await collect(owner, 'Sailing');
  // `replaces` names the payment that a new one would take the place of. The membership is listed
  // as a payment, but isn't named there.
  assert.deepEqual(await paymentsShown(), { replaced: 'Sailing', payments: ['Sailing', name] });
  // The last of the 12 weekly Sailing payments was on 5 June, so nothing is left to replace.
  now = new Date(2026, 5, 12, 8);
  // Memberships are never replaced.
  assert.deepEqual(await paymentsShown(), { replaced: '', payments: [name] });
  const count = async (search: string) =>
    (await owner.get('transactions', { transaction_client_id: [client_id], limit: 200, search })).length;
  // Climbing was replaced before its first payment on 20 March. Sailing has 12 payments rather
  // than 24, although it was requested twice.
  assert.deepEqual([await count('Climbing'), await count('Sailing')], [0, 12]);

  // Counted first, so that fees from earlier suspensions don't affect the result.
  const before = await count('Suspension fee');
  const fee = { show_suspension_fee: true, suspension_fee: 5.5, suspension_fee_frequency: 'Ongoing' };
  await suspend(owner, { suspension_start_date: '2026-06-13', is_unlimited_suspension: true, ...fee });
  now = new Date(2026, 6, 1, 8);
  // The fee is charged and collected as often as the membership's payments.
  assert.equal(await count('Suspension fee'), before + 2 * 3);
  await resume(owner);
  now = today;
});

it('payments for a membership continue if they are no longer linked, but end if it is cancelled', async () => {
  const today = now;
  const person = { first: 'Ida', last: 'Monthly', status: 'active' };
  // A client of its own, so that the totals below contain nothing from the other tests. This
  // `client_id` hides the one shared by the file.
  const { new_id: client_id } = await owner.set('client', person);
  await owner.set('manage_paysmart', {
    client_id,
    action: 'edit',
    paydetails: { name: 'Ida', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2031 },
  });
  const [{ id: membership_id }] = await owner.get('services_memberships');
  const terms = { owing: 50, term_count: 6, term_period: '30', count_sessions_period: '30' };
  const sell = async () => {
    const custom_fields = { ...terms, count_classes_period: '30' };
    const sale = { client_id, membership_id, start_date: '2026-03-10', connect_rec_payment: 1 };
    assert.ok((await owner.set('assign_membership', { ...sale, custom_fields })).success);
    const [held] = await owner.get('client_memberships', { client_id, mode: 'active', page: 1 });
    return { membership_client_id: String(held.id) };
  };
  // Returns what was charged and what was paid. Equal amounts mean that all charges have been
  // collected.
  const money = async () => {
    const { owing_reconciled, total_paid } = await owner.get('clientsummary', {
      summary_client_id: client_id,
    });
    return [owing_reconciled, total_paid];
  };
  const linked = await sell();
  const skipped = Object.values<{ id: string }>(await owner.get('membership_payment_periods', linked))[2];
  await owner.set('recurring_period', { membership_period_id: skipped?.id, delete: 1, skip_charge: 1 });
  // Disconnecting a second time must change nothing.
  for (let time = 0; time < 2; time++)
    await owner.set('manage_paysmart', { client_id, action: 'disconnect_membership', ...linked });
  // The third one was skipped, and the fourth isn't due after 90 days, but after three months.
  now = new Date(2026, 5, 9, 8);
  // Payments were due on 10 March and 10 April, 2 * 50. The one in May was skipped, and the next
  // is due on 10 June, a day later.
  assert.deepEqual(await money(), ['100.00', '100.00']);
  now = new Date(2027, 0, 10, 8);
  // All six terms are over. Without the skipped one, 5 * 50 were paid, although the membership is
  // no longer linked.
  assert.deepEqual(await money(), ['250.00', '250.00']);

  now = today;
  // Cancelled on the day of the sale, so only its first payment of 50 is added to the 250.
  await owner.set('membership_management', { ...(await sell()), mode: 'cancel' });
  now = new Date(2027, 0, 10, 8);
  assert.deepEqual(await money(), ['300.00', '300.00']);
  now = today;
});

it('only staff who can collect payments can set up, suspend and resume them', async () => {
  await collect(owner);
  const trainer = await trainerWith(service.visitor, [CLIENTS_PERMISSION]);
  const cashier = await trainerWith(service.visitor, [
    CLIENTS_PERMISSION,
    MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION,
  ]);
  // Clients are refused here too, although they may store their own payment method. That is why
  // only the trainer tries `collect` below.
  for (const visitor of [trainer, client]) assert.ok((await suspend(visitor, UNTIL)).error);
  assert.ok((await collect(trainer)).error);
  assert.deepEqual(await suspend(cashier, UNTIL), { success: true });
  // The cashier's suspension is in place now, so these refusals come from missing rights and not
  // from having nothing to resume.
  for (const visitor of [trainer, client]) assert.ok((await resume(visitor)).error);
  assert.deepEqual(await resume(cashier), { success: true });
});
