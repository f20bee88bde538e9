/*
 * Runs refunds against a real service over its API, as an owner and a client who are signed in
 * once for the whole run. Most tests sell something, record a payment of the same amount, then
 * call the refund function from `pay`: 'ask' returns what would happen, 1 also ends what was sold,
 * and 0 leaves it charged. The tests share one client and one ledger, so balances carry over, and
 * they compare with a balance read at the start or settle it first. The last test disconnects
 * Stripe, so tests that need card refunds have to come before it.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import type { Service } from '../core/context.ts';
import { newPayment, payments } from '../finances/ledger.ts';
import { firstOwner } from '../testing/business.ts';
import { idsIn, newClass, read, save } from '../testing/events.ts';
import { each } from '../testing/payer.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

/**
 * Set once in `before` and shared by the tests. `records` is the service's own data, for what a
 * test has to write without going through a request.
 */
let service: Awaited<ReturnType<typeof openService>>;
let records: Service;
let owner: Visitor;
let client: Visitor;
let client_id: string;

before(async () => {
  // Months count from 0, so now is 10 March 2026, 8 PM. Classes on that day at 6, 7 or 9 AM are
  // therefore over, while those on 12 March, in July and in August are still to come.
  service = await openService({ now: () => new Date(2026, 2, 10, 20), fill: (filled) => (records = filled) });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  ({ client_id } = await client.get('user_logined'));
});
after(() => service.close());

/** Positive if the client owes money. */
async function owed(): Promise<number> {
  // The result is negative if the client has credit. Rounding to cents removes floating-point
  // noise, so that tests can compare balances with strict equality after adding amounts such as
  // 31.5.
  const { amountdue, amountcredit } = await owner.get('clientsummary', { summary_client_id: client_id });
  return Math.round(100 * (Number(amountdue) - Number(amountcredit))) / 100;
}

/** Records a payment, as "New payment" does, and returns a function that refunds it. */
async function pay(
  amount: number,
  type = 'stripe',
): Promise<(end_sold: unknown, sold_id?: unknown) => Promise<Record<string, unknown>>> {
  const payment = { client_id, type, amount, date: '2026-03-10', category_id: '', notes: '' };
  // On success, the reply carries the id of the new payment in `success`, which the returned
  // function keeps for its refunds.
  const { success: payment_id } = await owner.set('payment', payment);
  assert.ok(payment_id);
  // The handler checks whether the `sold_id` key is present, so it is left out unless a test
  // passes one. Without it, the refund applies to whichever item matches at that moment.
  return (end_sold, sold_id) =>
    owner.set('payment_refund', { payment_id, end_sold, ...(sold_id !== undefined && { sold_id }) });
}

/**
 * Sells the first package of the catalogue under its own name and price. A test passes the same
 * amount to `pay`, which is what ties the payment to this package, so prices differ between tests
 * to avoid matching an item from an earlier one.
 */
async function sellPackage(package_name: string, owing: number): Promise<void> {
  const [{ id: package_id }] = await owner.get('services_packages');
  const custom_fields = { count_classes: 5, count_sessions: 0, owing, package_name };
  await owner.set('assign_package', { client_id, package_id, custom_fields });
}

/** Reconciles a class of today that the client pays by card, and returns its id. */
async function payInClass(time: string, class_rate: number): Promise<string> {
  const { id: eid } = await save(
    owner,
    newClass({ date: '2026-03-10', time, class_rate, clients: [client_id] }),
  );
  const { event_clients } = await owner.get('reconcile_event_data', { event_id: eid });
  // The charge and the payment are both `class_rate`, so the client's balance is the same
  // afterwards as before.
  await owner.set('reconcile_event_client', {
    eid,
    cid: event_clients[0].id,
    reconcile_attendance: 'attended',
    amount: class_rate,
    'new-payment': 1,
    payment_amount: class_rate,
    type: 'stripe',
  });
  return eid;
}

async function packageNames(): Promise<string[]> {
  const holdings = await owner.get('client_packages', { client_id, mode: 'active' });
  return holdings.map(({ name }: { name: string }) => name);
}

describe('refunding a payment', () => {
  it('ends the package sold for that amount, and lists the bookings that are kept', async () => {
    const start = await owed();
    await sellPackage('Five', 123.45);
    // This is the catalogue package that `sellPackage` has just sold from, so the client's holding
    // satisfies the restriction on both classes.
    const [{ id: package_id }] = await owner.get('services_packages');
    const restricted = {
      restrict_booking_opts: 'package_membership',
      restrict_booking_package_ids: [package_id],
    };
    const { id: event_id } = await save(owner, newClass({ ...restricted, clients: [client_id] }));
    // Booked by the trainer, so it would only use a credit when it is reconciled.
    await save(owner, newClass({ ...restricted, date: '2026-07-08', clients: [client_id] }));
    const holdings = await owner.get('client_packages', { client_id, mode: 'active' });
    const client_package_id = holdings.find(({ name }: { name: string }) => name === 'Five').id;
    // Assigns the package to the first booking only. The second has no credit assigned, yet it
    // must be listed too, because the package would have paid for it.
    await owner.set('save_subs', { event_id, subs: { [client_id]: { client_package_id } } });

    const refund = await pay(123.45);
    // A partial comparison, since the reply also holds the error text and the `sold_id`.
    assert.partialDeepStrictEqual(await refund('ask'), {
      sold: 'Five',
      booked: ['Circuit, Tue 7 Jul 2026, 6:00 PM: $20.00', 'Circuit, Wed 8 Jul 2026, 6:00 PM: $20.00'],
    });
    // Asking must change nothing. After the real refund the balance is also `start`, because the
    // payment and the charge of 123.45 go together.
    assert.equal(await owed(), start);
    assert.equal((await refund(1)).success, true);
    assert.equal(await owed(), start);
    // Ending the package leaves the client booked; the class is just no longer covered by it.
    assert.deepEqual(idsIn(await read(owner, event_id)), [client_id]);
    const outbox = await (await fetch(`${service.url}/outbox`)).text();
    // The `s` flag lets `.*` run across line breaks between the sentence about the refund and the
    // list of bookings.
    assert.match(outbox, /Your Five has ended, and \$123\.45 has been refunded.*Circuit, Tue 7 Jul/s);
  });

  it('says how much of a package was used, and only removes its charge once it has ended', async () => {
    await sellPackage('Begun', 88);
    const refund = await pay(88);
    const holdings = await owner.get('client_packages', { client_id, mode: 'active' });
    const client_package_id = holdings.find(({ name }: { name: string }) => name === 'Begun').id;
    const { id: eid } = await save(owner, newClass({ date: '2026-03-10', clients: [client_id] }));
    const { event_clients } = await owner.get('reconcile_event_data', { event_id: eid });
    // The credit pays for the class, so the amount is 0. Once reconciled, the use is no longer
    // open: 1 use minus 0 open ones gives "1 used".
    const came = { reconcile_attendance: 'attended', amount: 0, client_package_id };
    await owner.set('reconcile_event_client', { eid, cid: event_clients[0].id, ...came });
    const { sold, is_over } = await refund('ask');
    assert.deepEqual([sold, is_over], ['Begun (1 used)', undefined]);
    // Until now the package was running, so `is_over` was undefined. Cancelled and without open
    // uses, it has nothing left to end but its charge.
    await owner.set('package_management', { package_client_id: client_package_id, mode: 'cancel' });
    assert.equal((await refund('ask'))['is_over'], 1);
  });

  it('only removes the charge for a membership that has ended', async () => {
    const [{ id: membership_id }] = await owner.get('services_memberships');
    const custom_fields = { membership_name: 'Left', owing: 77, term_count: 4, ...each };
    const sale = { membership_id, start_date: '2026-03-10', payment_category_id: '', custom_fields };
    await owner.set('assign_membership', { client_id, ...sale });
    const refund = await pay(77);
    assert.partialDeepStrictEqual(await refund('ask'), { sold: 'Left', booked: [] });
    const holdings = await owner.get('client_memberships', { client_id, mode: 'active' });
    const { id: membership_client_id } = holdings.find(
      ({ membership_name }: { membership_name: string }) => membership_name === 'Left',
    );
    // A membership that isn't running is still found as long as its charge exists, so the question
    // can still name it.
    await owner.set('membership_management', { membership_client_id, mode: 'cancel' });
    assert.equal((await refund('ask'))['is_over'], 1);
    const before = await owed();
    assert.equal((await refund(1)).success, true);
    assert.equal(await owed(), before);
  });

  it('ends the package even if it was deleted and restored', async () => {
    await sellPackage('Back again', 99);
    const refund = await pay(99);
    const holdings = await owner.get('client_packages', { client_id, mode: 'active' });
    const package_client_id = holdings.find(({ name }: { name: string }) => name === 'Back again').id;
    // The order matters: a deleted package is skipped when looking for what was sold, so it has to
    // be restored before asking.
    for (const mode of ['delete', 'restore'])
      await owner.set('package_management', { package_client_id, mode });
    assert.equal((await refund('ask'))['sold'], 'Back again');
  });

  it('ends only the item that the user was asked about', async () => {
    await sellPackage('Asked', 222);
    const refund = await pay(222);
    const { sold, sold_id } = await refund('ask');
    assert.equal(sold, 'Asked');
    // Same price as the first package, but sold after the question. The wrong id '1' must bring
    // the question back rather than end anything, and the right id must end 'Asked' and leave this
    // one.
    await sellPackage('Sold since', 222);
    assert.match((await refund(1, '1'))['error'] as string, /Please choose whether/);
    assert.equal((await refund(1, sold_id)).success, true);
    assert.partialDeepStrictEqual(await packageNames(), ['Sold since']);

    await sellPackage('Paid in cash', 333);
    // The cash payment already accounts for the one package at 333, so the card payment of the
    // same amount has no item.
    await pay(333, 'cash');
    const other = await pay(333);
    assert.equal((await other('ask'))['sold'], undefined);
    // Two packages at 444 and one payment: nothing tells which was paid for, so no item is named.
    for (const name of ['One', 'Its twin']) await sellPackage(name, 444);
    assert.equal((await (await pay(444))('ask'))['sold'], undefined);
  });

  it('lists the bookings that a membership will no longer pay for', async () => {
    const membership_id = (await owner.get('services_memberships')).at(-1).id;
    const terms = {
      count_classes: -1,
      count_classes_period: '7',
      count_sessions: 0,
      count_sessions_period: '7',
    };
    const custom_fields = {
      membership_name: 'Four',
      term_count: 4,
      term_period: '7',
      owing: 54.32,
      ...terms,
    };
    const sale = { membership_id, start_date: '2026-03-10', payment_category_id: '', custom_fields };
    await owner.set('assign_membership', { client_id, ...sale });
    const holdings = await owner.get('client_memberships', { client_id, mode: 'active' });
    const isIt = ({ membership_name }: Record<string, unknown>) => membership_name === 'Four';
    const membership_owing_id = holdings.find(isIt).id;
    const other = { date: '2026-03-12', time: '10:00', clients: [client_id] };
    const restricted = {
      restrict_booking_opts: 'package_membership',
      restrict_booking_membership_ids: [membership_id],
    };
    // Restricted to the membership, so no package can take over this booking and it is the one
    // listed. The 10:00 class on the same day is open to the client's packages and must stay off
    // the list.
    const { id: event_id } = await save(owner, newClass({ ...other, time: '18:00', ...restricted }));
    await owner.set('save_subs', { event_id, subs: { [client_id]: { membership_owing_id } } });
    // The client also has packages, which will pay for this one.
    await save(owner, newClass(other));

    const refund = await pay(54.32);
    const asked = await refund('ask');
    assert.partialDeepStrictEqual(asked, {
      sold: 'Four',
      booked: ['Circuit, Thu 12 Mar 2026, 6:00 PM: $20.00'],
    });
    assert.equal((await refund(1, asked['sold_id'])).success, true);
    const { event_clients } = await read(owner, event_id);
    // The booking is still there, but no membership pays for it any more.
    assert.partialDeepStrictEqual(event_clients, [{ client_membership_name: '' }]);
  });

  it('makes a past class free, or leaves its price owing', async () => {
    // With 1 the class becomes free and the balance returns to `start`; with 0 the price stays
    // charged, so the client owes 31.5 more. The hour also comes from this value, 7:00 and then
    // 6:00, which keeps the two classes apart.
    for (const end_sold of [1, 0]) {
      const start = await owed();
      const eid = await payInClass(`0${end_sold + 6}:00`, 31.5);
      const rows = await owner.get('payments', { filter_client_ids: [client_id], limit: 20 });
      // The second round has to skip the payment of the first, which has the same amount but is
      // already refunded.
      const isIt = ({ amount, refunded }: Record<string, unknown>) => amount === 31.5 && !refunded;
      const payment_id = rows.find(isIt).id;
      const refund = (answer: unknown) => owner.set('payment_refund', { payment_id, end_sold: answer });
      assert.partialDeepStrictEqual(await refund('ask'), {
        sold: `Circuit, Tue 10 Mar 2026, ${end_sold + 6}:00 AM`,
        is_over: 1,
        owed: `$${(start + 31.5).toFixed(2)}`,
      });
      assert.equal((await refund(end_sold)).success, true);
      assert.equal(await owed(), end_sold ? start : start + 31.5);
      // Undoing the reconciliation drops the remaining charge, so both rounds end at the balance
      // they began with.
      await owner.set('unreconcile_event', { event_id: eid });
      assert.equal(await owed(), start);
    }
  });

  it('cancels an upcoming booking, and tells the client about both', async () => {
    const { id: event_id } = await save(owner, newClass({ date: '2026-08-03', class_rate: 42.5 }));
    await client.set('client_do_class_booking', { event_id, mode: 'pay_with_card' });
    const rows = await owner.get('payments', { filter_client_ids: [client_id], limit: 20 });
    const payment_id = rows.find(({ amount }: Record<string, unknown>) => amount === 42.5).id;
    // Sends 1 without asking first and without a `sold_id`, so the booking that matches is
    // cancelled straight away.
    assert.equal((await owner.set('payment_refund', { payment_id, end_sold: 1 })).success, true);
    const [news] = await client.get('messages_list', { type: 'inbox' });
    assert.match(news.body_message, /booking has been cancelled: .* \$42\.50 has been refunded\.$/);
    assert.equal(news.is_read, 0);
  });

  it("doesn't ask about a cancelled class, which is unpaid if it is reinstated", async () => {
    // Settles the balance, so that the figures below are those of this class alone.
    await pay(await owed(), 'cash');
    const { id: event_id } = await save(owner, newClass({ date: '2026-08-04', class_rate: 41.5 }));
    await client.set('client_do_class_booking', { event_id, mode: 'pay_with_card' });
    await owner.set('event_cancel', { event_id, uncancel: 0 });
    // Cancelling the class turns its payment into credit.
    assert.equal(await owed(), -41.5);
    const rows = await owner.get('payments', { filter_client_ids: [client_id], limit: 20 });
    const payment_id = rows.find(({ amount }: Record<string, unknown>) => amount === 41.5).id;
    // Even 'ask' goes through here: a cancelled class isn't offered as something to end, and using
    // up the credit of 41.5 leaves a balance of 0, so there is nothing to decide.
    assert.equal((await owner.set('payment_refund', { payment_id, end_sold: 'ask' })).success, true);
    assert.deepEqual([idsIn(await read(owner, event_id)), await owed()], [[client_id], 0]);
    await owner.set('event_cancel', { event_id, uncancel: 1 });
    assert.equal(await owed(), 0);
    // The reinstated booking costs nothing until it is reconciled. Then its price is charged, with
    // no payment left to cover it.
    await owner.set('finish_event_reconcile', { event_id });
    assert.equal(await owed(), 41.5);
  });

  it('shows the amount owed again if no item matches the payment', async () => {
    const start = await owed();
    const charge = (amount: number) =>
      owner.set('client_charge', { client_id, created: '2026-03-10', charge: amount });
    // Credit is charged on top, so that the client owes at least 77 before paying: with a balance
    // of -10 the charge is 87, and with 5 it is 77.
    await charge(77 - Math.min(0, start));
    const refund = await pay(77);
    assert.match(String((await refund('ask'))['owed']), /^\$\d/);
    assert.equal((await refund(0)).success, true);
    assert.ok((await owed()) >= 77);
  });

  it('leaves out what a bank payment on its way will pay', async () => {
    // Pays at least 1 even if nothing is owed. Any credit this leaves is made up by the next
    // charge: at -1 it is 72, which brings the balance to exactly 71.
    await pay(Math.max(1, await owed()), 'cash');
    await owner.set('client_charge', { client_id, created: '2026-03-10', charge: 71 - (await owed()) });
    const refund = await pay(71);
    const onItsWay = { client_id, date: '2026-03-10 20:00:00', type: 'gocardless', status: 'pending' };
    // Written straight to the ledger to get a pending payment. Refunding 71 leaves 71 owing, of
    // which 60 is on its way, hence $11.00. It is removed at the end so that it doesn't count in
    // the next test.
    const { id } = payments(firstOwner(records)).add(newPayment({ ...onItsWay, amount: 60 }));
    assert.equal((await refund('ask'))['owed'], '$11.00');
    payments(firstOwner(records)).remove(id);
  });

  it('is refused once its provider is disconnected, and undoing a payment leaves credit', async () => {
    const refund = await pay(64);
    // Both card payments have to be recorded before Stripe is disconnected.
    const event_id = await payInClass('09:00', 31.5);
    const start = await owed();
    await owner.set('payment_gateway_setting', { mode: 'disconnect', payment_type: 'stripe' });
    for (const answer of ['ask', 0, 1])
      assert.match(String((await refund(answer))['error']), /^Stripe is no longer connected/);
    assert.equal(await owed(), start);
    const { notes } = await owner.get('unreconcile_info', { event_id });
    assert.match(notes.join(), /^Credit Card \(Stripe\) is no longer connected.*stays as credit\.$/);
    await owner.set('unreconcile_event', { event_id });
    // The class is no longer charged but its payment stays, so the balance drops by 31.5.
    assert.equal(await owed(), start - 31.5);
  });
});
