/*
 * Runs a table of cases about what is collected after cash, refusals, suspensions or cancellations
 * have come in between. Each case names the payment provider, the figures expected at the end and
 * the steps that lead there. The loop at the end opens a service of its own for each case, signs
 * in an owner and a client, stores a working card or bank account and hands a `Payer` to the
 * steps. `one.on` moves that service's clock, so the days named in the steps decide what has
 * fallen due. The figures are compared once more after the last step.
 */
import assert from 'node:assert/strict';
import { describe, it } from 'node:test';
import { demoPassword } from '../demo/logins.ts';
import { asBusiness } from '../testing/business.ts';
import { newClass, save } from '../testing/events.ts';
import { each, GOOD, NO_MONEY, Payer, resume, suspend } from '../testing/payer.ts';
import type { Gateway } from '../testing/payer.ts';
import { openService } from '../testing/service.ts';

// What is taken by itself from what a client has stored, whatever has been paid or suspended meanwhile.

type Figures = readonly [paid: number, coming: number, owed: number, next: number];
/**
 * Each key ends the sentence begun by `describe` below. In the figures, a negative amount owed is
 * credit: two payments of 50 in advance with nothing charged give 100 paid and -100 owed.
 */
const CASES: Readonly<Record<string, readonly [Gateway, Figures, (one: Payer) => Promise<unknown>]>> = {
  'a period that was paid in cash before somebody taps "Retry"': [
    'stripe',
    [80, 0, 0, 40],
    async (one) => {
      // Joining takes 40, and the card refuses the next 40 on 17 March. Cash brings the total to
      // 80, so the retry has nothing left to take although the card works again.
      await one.join();
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.pay(40, '2026-03-17');
      await one.store(GOOD);
      assert.match((await one.retry()).success, /Nothing is owed/);
    },
  ],
  'a period that was paid in cash before the provider tries again': [
    'ezidebit',
    [80, 0, 0, 40],
    async (one) => {
      // The same, but nobody asks for a retry. The provider's next try has come by 20 March, as
      // other cases show, and must take nothing.
      await one.join();
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.pay(40, '2026-03-18');
      await one.store(GOOD);
      await one.on('2026-03-21');
    },
  ],
  'weeks of a suspension, of which one was paid in cash': [
    'debitsuccess',
    [160, 0, 0, 40],
    async (one) => {
      await one.join();
      await suspend(one);
      await one.on('2026-03-24');
      // The weeks of 17 and 24 March are owed but held. Cash pays one, so after the suspension the
      // other 40 is taken, as is the 40 of 31 March: 40 + 40 + 80 = 160.
      assert.deepEqual(await one.figures(), [40, 0, 80, 0]);
      await one.pay(40, '2026-03-24');
      await resume(one);
      await one.on('2026-03-31');
    },
  ],
  'each of two memberships, about which a suspension asks as about one': [
    'debitsuccess',
    [80, 0, 0, 80],
    async (one) => {
      for (let count = 1; count <= 2; count++) {
        await one.join();
        const { success } = await one.ok('manage_debitsuccess', { action: 'get' });
        assert.equal(success.has_membership_connected, 1);
      }
    },
  ],
  'what is paid in advance, of which a part was paid in cash before the provider tries again': [
    'ezidebit',
    [100, 0, -100, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.pay(30, '2026-03-18');
      // Of the refused 50, cash has paid 30, so 20 is left for the next try: 50 + 30 + 20 = 100.
      // The payment after it is 50 again.
      assert.equal((await one.figures())[3], 20);
      await one.store(GOOD);
      await one.on('2026-03-20');
    },
  ],
  'a part of a package once it is owed, as the client was in credit on its day': [
    'stripe',
    [150, 0, 0, 0],
    async (one) => {
      await one.pay(60, '2026-03-10');
      await one.inParts();
      await one.on('2026-03-23');
      // The 60 in credit and the first part of 30 cover the price of 90, so the part of 17 March
      // isn't taken. The charge of 60 uses up that credit, and both open parts are taken on 24
      // March: 90 + 60 = 150.
      assert.deepEqual(await one.figures(), [90, 0, 0, 0]);
      await one.ok('client_charge', { created: '2026-03-23', charge: 60 });
      await one.on('2026-03-24');
    },
  ],
  'a part of a package, though something else was paid in cash since': [
    'stripe',
    [210, 0, 0, 0],
    async (one) => {
      await one.pay(60, '2026-03-10');
      await one.inParts();
      await one.ok('client_charge', { created: '2026-03-11', charge: 60 });
      await one.pay(60, '2026-03-11');
      await one.on('2026-03-23');
      // The second 60 in cash pays the charge of the same day, so the first 60 still covers the
      // package. Only the charge of 23 March makes the parts owed: 150 + 60 = 210.
      assert.deepEqual(await one.figures(), [150, 0, 0, 0]);
      await one.ok('client_charge', { created: '2026-03-23', charge: 60 });
      await one.on('2026-03-24');
    },
  ],
  'a part of a package, as the cash that was entered for it was a mistake': [
    'stripe',
    [90, 0, 0, 0],
    async (one) => {
      await one.inParts();
      const { success: mistaken } = await one.pay(60, '2026-03-10');
      await one.on('2026-03-23');
      // While the cash is there, the package counts as paid. Removing it leaves 60 owed, which the
      // card pays on the next day for both parts.
      assert.deepEqual(await one.figures(), [90, 0, 0, 0]);
      await one.owner.remove('payment', mistaken);
      await one.on('2026-03-24');
    },
  ],
  'a refused payment in advance once it is owed, though cash has paid for other things': [
    'ezidebit',
    [220, 0, 0, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.buyPackage();
      await one.ok('client_charge', { created: '2026-03-17', charge: 30 });
      await one.pay(120, '2026-03-17');
      await one.store(GOOD);
      await one.on('2026-03-21');
      // The 120 in cash equals the package of 90 and the charge of 30, so the first 50 is still
      // credit and the refused 50 isn't taken. The charge of 100 leaves 50 owed, which is then
      // collected: 170 + 50 = 220.
      assert.deepEqual(await one.figures(), [170, 0, -50, 50]);
      await one.ok('client_charge', { created: '2026-03-21', charge: 100 });
      await one.on('2026-03-22');
    },
  ],
  'each part of a package, though cash was paid for a later session': [
    'stripe',
    [140, 0, 0, 0],
    async (one) => {
      await one.inParts();
      await one.pay(50, '2026-03-12');
      await one.ok('client_charge', { created: '2026-03-14', charge: 50 });
      assert.equal((await one.figures())[3], 30);
      await one.on('2026-03-17');
      // The 50 in cash belongs to the session of 14 March, so it doesn't hold back the part of 17
      // March: 30 + 50 + 30 = 110, with the last part owed.
      assert.deepEqual(await one.figures(), [110, 0, 30, 30]);
      await one.on('2026-03-24');
    },
  ],
  'the next part of a package on its day, after cash has paid a refused one': [
    'stripe',
    [90, 0, 0, 0],
    async (one) => {
      await one.inParts();
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      assert.match(await one.book('2026-03-19'), /can't be used/);
      await one.pay(30, '2026-03-17');
      assert.equal(await one.book('2026-03-20'), '');
      await one.store(GOOD);
      await one.on('2026-03-23');
      // The refused part blocked the credits until cash paid for it. That cash settles the part of
      // 17 March only, and the next isn't taken before its day, although 30 is owed already.
      assert.deepEqual(await one.figures(), [60, 0, 30, 30]);
      await one.on('2026-03-24');
    },
  ],
  'a refused payment in advance, after cash that was entered by mistake is removed': [
    'ezidebit',
    [100, 0, -100, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      const { success: mistaken } = await one.pay(50, '2026-03-18');
      await one.store(GOOD);
      await one.on('2026-03-22');
      assert.deepEqual(await one.figures(), [100, 0, -100, 50]);
      await one.owner.remove('payment', mistaken);
      await one.on('2026-03-23');
    },
  ],
  'nothing more of a cancelled payment in advance that was partly paid': [
    'ezidebit',
    [100, 0, 100, 0],
    async (one) => {
      await one.payAhead(4);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.pay(30, '2026-03-18');
      await one.store(GOOD);
      await one.on('2026-03-20');
      const [{ id }] = await one.owner.get('recurring_payments', { cid: one.id });
      // By now 100 is paid: 50, then 30 in cash and the remaining 20. The charge of 200 leaves 100
      // owed, but a cancelled plan may collect nothing for it.
      await one.ok('manage_recurring_payment', { id, mode: 'cancel' });
      await one.ok('client_charge', { created: '2026-03-20', charge: 200 });
      await one.on('2026-03-25');
    },
  ],
  'all weeks of a suspension, though cash was paid for a later session': [
    'debitsuccess',
    [260, 0, 0, 40],
    async (one) => {
      await one.join();
      await suspend(one);
      await one.on('2026-03-25');
      await one.pay(60, '2026-03-25');
      await resume(one);
      await one.on('2026-03-31');
      // Four weeks cost 160. With 40 and 60 paid, only 60 is taken, less than the held and due
      // weeks add up to. The charge for the session makes the rest owed: another 60 and the 40 of
      // 7 April give 260.
      assert.deepEqual(await one.figures(), [160, 0, 0, 40]);
      await one.ok('client_charge', { created: '2026-04-02', charge: 60 });
      await one.on('2026-04-07');
    },
  ],
  'the refused parts of a package after a week, though cash was paid for a later session': [
    'stripe',
    [150, 0, 0, 0],
    async (one) => {
      await one.inParts();
      await one.store(NO_MONEY);
      await one.on('2026-03-26');
      await one.pay(60, '2026-03-26');
      await one.store(GOOD);
      await one.on('2026-03-28');
      // The cash covers the refused parts, so nothing is taken at first. The charge of 28 March
      // makes 60 owed again, and both parts are still collected.
      assert.deepEqual(await one.figures(), [90, 0, 0, 0]);
      await one.ok('client_charge', { created: '2026-03-28', charge: 60 });
      await one.on('2026-03-29');
    },
  ],
  'nothing for a package that was paid in cash more than a week ago': [
    'stripe',
    [90, 0, 50, 0],
    async (one) => {
      await one.inParts();
      await one.pay(60, '2026-03-12');
      await one.on('2026-03-31');
      // The parts were due on 17 and 24 March and covered by cash. A new charge this much later
      // doesn't bring them back, so the 50 stays owed.
      await one.ok('client_charge', { created: '2026-03-31', charge: 50 });
      await one.on('2026-04-01');
    },
  ],
  'what is paid in advance, when a class was charged and the client paid in cash in its place': [
    'ezidebit',
    [100, 0, -50, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      // The charge is for a class, yet the cash counts for the refused payment. Nothing more is
      // taken: 50 + 50 paid less 50 charged leaves 50 in credit.
      await one.ok('client_charge', { created: '2026-03-17', charge: 50 });
      await one.pay(50, '2026-03-18');
      await one.store(GOOD);
      await one.on('2026-03-20');
    },
  ],
  'a refused payment in advance at the price that it was due at': [
    'ezidebit',
    [100, 0, -100, 30],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      const [{ id }] = await one.owner.get('recurring_payments', { cid: one.id });
      // The refused period keeps the 50 at which it fell due, so the next try takes 50. Only the
      // coming payment costs 30.
      await one.ok('recurring_payment_amount', { id, payment_amount: 30 });
      await one.store(GOOD);
      await one.on('2026-03-20');
    },
  ],
  'what is left of a payment in advance, each time that the provider or somebody tries it again': [
    'ezidebit',
    [100, 0, -100, 0],
    async (one) => {
      await one.payAhead(2);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.pay(20, '2026-03-18');
      await one.on('2026-03-20');
      // The provider has tried again and failed, so 30 is still open after the 20 in cash. Each
      // further try asks for these 30 and not for the full 50.
      assert.equal((await one.figures())[3], 30);
      assert.match((await one.retry()).error, /declined again/);
      await one.store(GOOD);
      assert.match((await one.retry()).success, /^\$30\.00/);
    },
  ],
  'one of two payments in advance, of which the card refused one and a suspension held the other, as one was paid in cash':
    [
      'debitsuccess',
      [200, 0, -200, 0],
      async (one) => {
        await one.payAhead(4);
        await one.store(NO_MONEY);
        await one.on('2026-03-17');
        await one.store(GOOD);
        await suspend(one, { effective_date: '2026-03-20' });
        await one.on('2026-03-25');
        await one.pay(50, '2026-03-25');
        await resume(one);
        // The payment of 17 March was refused and that of 24 March held. Cash settles one of them,
        // so besides the 50 of 31 March just one remains, which the retry takes: 4 x 50 = 200.
        assert.equal((await one.figures())[3], 50);
        await one.on('2026-03-31');
        assert.match((await one.retry()).success, /^\$50\.00/);
      },
    ],
  'nothing from a new card for what has ended with the old one': [
    'ezidebit',
    [50, 0, -50, 0],
    async (one) => {
      await one.payAhead(4);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      // Deleting the payment method ends the plan, so the new one has nothing to collect: neither
      // the refused 50 nor the later payments.
      await one.ok('manage_ezidebit', { mode: 'delete' });
      await one.store(GOOD);
      await one.on('2026-03-21');
    },
  ],
  'what is paid in advance, for which somebody enters later that it was paid in cash the day before': [
    'ezidebit',
    [100, 0, -100, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.pay(50, '2026-03-16');
      await one.store(GOOD);
      await one.on('2026-03-20');
    },
  ],
  'the parts of a package, though cash may have been for them': [
    'stripe',
    [190, 0, 20, 0],
    async (one) => {
      // This membership is paid by hand and costs 40 a week, 120 by 25 March. The 100 in cash
      // isn't taken off the package, so all three parts are collected: 100 + 90 = 190 of 210.
      await one.join({ connect_rec_payment: 0 });
      await one.inParts();
      await one.pay(100, '2026-03-10');
      await one.on('2026-03-25');
    },
  ],
  'a refused part of a package, which is told as such': [
    'stripe',
    [60, 0, 30, 30],
    async (one) => {
      await one.inParts();
      await one.store(NO_MONEY);
      await one.on('2026-03-18');
      const told = await one.owner.get('clientsummary', { summary_client_id: one.id });
      // The summary gives the day of the next try, two days after the refusal, and says that the
      // last one was refused. That try makes 60, with the third part still to come.
      assert.deepEqual([told.next_payment_date, told.next_payment_refused], ['19 Mar, 2026', 1]);
      await one.store(GOOD);
      await one.on('2026-03-19');
    },
  ],
  'the last of several payments, which a suspension has held and the card refused': [
    'debitsuccess',
    [100, 0, -100, 0],
    async (one) => {
      await one.payAhead(2);
      await suspend(one);
      await one.store(NO_MONEY);
      await one.on('2026-03-26');
      // The suspension held the second payment, and the card refuses it once the suspension is
      // removed. After the retry by hand it must not be collected again by 10 April.
      await resume(one);
      await one.on('2026-03-27');
      await one.store(GOOD);
      assert.match((await one.retry()).success, /has been paid/);
      await one.on('2026-04-10');
    },
  ],
  'a last payment that a suspension has held, though the next ones are paused': [
    'debitsuccess',
    [100, 0, -100, 0],
    async (one) => {
      await one.payAhead(2);
      await suspend(one);
      await one.on('2026-03-17');
      // The new plan comes first in the list, so it is the one that is paused. A paused plan has
      // no later payment that the held 50 could go along with, so that is taken by itself.
      await one.payAhead(3, '2026-03-18');
      const [{ id }] = await one.owner.get('recurring_payments', { cid: one.id });
      await one.ok('manage_recurring_payment', { id, mode: 'pause' });
      await resume(one);
      await one.on('2026-03-19');
    },
  ],
  'of payments in advance only what is owed, after a suspension has run out': [
    'debitsuccess',
    [300, 0, 0, 50],
    async (one) => {
      await one.payAhead(8);
      await suspend(one, { ds_suspension_cycle_mode: 1, NumberOfPaymentCycles: 2 });
      await one.on('2026-03-25');
      // Nothing is charged yet, so the two held payments aren't owed and only the one of 31 March
      // is taken. The charge of 300 leaves 200 owed, which the held ones and those of 7 and 14
      // April settle.
      assert.deepEqual(await one.figures(), [50, 0, -50, 50]);
      await one.on('2026-03-31');
      assert.deepEqual(await one.figures(), [100, 0, -100, 50]);
      // Removing it from the list changes nothing any more.
      await resume(one);
      await one.ok('client_charge', { created: '2026-04-01', charge: 300 });
      await one.on('2026-04-14');
    },
  ],
  'the fee of a suspension that is made anew on the same day': [
    'debitsuccess',
    [3, 0, 0, 0],
    async (one) => {
      const fee = { susp_fee: 3, SuspensionFeeFrequency: 'Weekly' };
      await suspend(one, fee);
      await one.on('2026-03-15');
      await resume(one);
      await suspend(one, fee);
      await one.on('2026-03-16');
    },
  ],
  'no more than the price of a class that a bank has refused, though more is owed': [
    'gocardless',
    [40, 0, 30, 0],
    async (one) => {
      await one.store('10499995');
      const { id: event_id } = await save(one.owner, newClass());
      await one.ok('client_do_class_booking', { event_id, mode: 'pay_with_card' }, one.client);
      // The bank has refused the 20 for the class. Cash of 20 and a charge of 50 leave 50 owed,
      // but the new try takes just 20, so 30 stays open.
      await one.on('2026-03-14');
      await one.pay(20, '2026-03-14');
      await one.ok('client_charge', { created: '2026-03-15', charge: 50 });
      await one.store('10491111');
      await one.on('2026-03-25');
    },
  ],
  'what a bank has refused for a child who has left the family since': [
    'gocardless',
    [20, 0, 0, 0],
    async (one) => {
      await one.owner.set('add_family_account', { parent_client_id: one.id, first: 'Tom', last: 'Payer' });
      const family: { id: string }[] = await one.owner.get('get_list_family_accounts', { client_id: one.id });
      const client_id = family.find(({ id }) => id !== one.id)?.id;
      await one.store('10499995');
      await one.ok('client_charge', { client_id, created: '2026-03-10', charge: 20 });
      await one.ok('payment', { client_id, type: 'gocardless', amount: 20, date: '2026-03-10' });
      // The child leaves while the bank payment is on its way. What it owed is still collected
      // from the payer's new account.
      await one.owner.remove('delete_family_account', client_id);
      await one.on('2026-03-13');
      await one.store('10491111');
      await one.on('2026-03-25');
    },
  ],
  'a class that was cancelled after a bank had refused its payment': [
    'gocardless',
    [0, 0, 50, 0],
    async (one) => {
      await one.store('10499995');
      const { id: event_id } = await save(one.owner, newClass());
      await one.ok('client_do_class_booking', { event_id, mode: 'pay_with_card' }, one.client);
      await one.on('2026-03-14');
      // With the class cancelled, its refused payment isn't tried again. The other charge of 50
      // has no payment planned and must not draw one in.
      await one.ok('event_cancel', { event_id, uncancel: 0 });
      // Something else is still owed.
      await one.ok('client_charge', { created: '2026-03-14', charge: 50 });
      await one.store('10491111');
      await one.on('2026-03-25');
    },
  ],
  'a package in parts, which a suspension holds until it ends': [
    'debitsuccess',
    [90, 0, 0, 0],
    async (one) => {
      await one.inParts();
      await suspend(one);
      await one.on('2026-03-25');
      assert.deepEqual(await one.figures(), [30, 0, 60, 0]);
      await resume(one);
      await one.on('2026-03-26');
    },
  ],
  'a package in parts that was paid in cash meanwhile': [
    'stripe',
    [90, 0, 0, 0],
    async (one) => {
      await one.inParts();
      await one.pay(60, '2026-03-10');
      assert.equal((await one.figures())[3], 0);
      await one.on('2026-03-30');
    },
  ],
  'the rest of a package that was deleted and restored, from another card': [
    'stripe',
    [90, 0, 0, 0],
    async (one) => {
      await one.inParts();
      const { id: package_client_id } = await one.held('package');
      await one.ok('package_management', { package_client_id, mode: 'delete' });
      await one.on('2026-03-18');
      assert.equal((await one.figures())[0], 30);
      await one.ok('package_management', { package_client_id, mode: 'restore' });
      const { cards } = await one.ok('manage_stripe', { action: 'get' });
      await one.ok('manage_stripe', { action: 'delete', card_id: cards[0].id });
      await one.on('2026-03-25');
      assert.deepEqual(await one.figures(), [30, 0, 60, 0]);
      await one.store(GOOD);
      await one.on('2026-03-26');
      // A card stored later isn't charged by itself for the rest. The client first has to agree,
      // sending the 60 that was shown as the price.
      assert.deepEqual(await one.figures(), [30, 0, 60, 0]);
      const [held] = Object.values<{ id: string; rest_to_collect: number }>(
        (await one.client.get('client_get_store_summary')).packages,
      );
      const agreed = { package_client_id: held?.id, price_seen: held?.rest_to_collect };
      assert.equal(agreed.price_seen, 60);
      await one.ok('client_collect_package', agreed, one.client);
      await one.on('2026-03-27');
    },
  ],
  'nothing for a package or membership whose card is refused': [
    'stripe',
    [0, 0, 0, 0],
    async (one) => {
      await one.store(NO_MONEY);
      assert.match((await one.buyPackage({ collect_pay_now_for_package: 1 })).error, /declined/);
      assert.match((await one.join()).error, /declined/);
      const [item] = (await one.client.get('client_store_data')).packages;
      const wanted = { item_id: item.id, mode: 'package', total: item.price };
      // Only clients are told where they can choose another card.
      assert.match(
        (await one.client.set('client_store_buy_item', wanted)).error_message,
        /declined. Choose another in Settings, under Payment Method/,
      );
      // A declined purchase leaves no package behind, and the figures of zero show that it leaves
      // no debt either.
      assert.equal(await one.held('package'), undefined);
    },
  ],
  'no class for credits that a bank has yet to pay, or has refused': [
    'gocardless',
    [0, 0, 90, 90],
    async (one) => {
      await one.store('10499995');
      await one.buyPackage({ collect_pay_now_for_package: 1 });
      // Credits can't be used while the payment is under way, nor after it was refused. A second
      // bank payment doesn't change that, but cash of 90 does.
      assert.match(await one.book('2026-03-12'), /can't be used/);
      const { id: event_id } = await save(one.owner, newClass({ date: '2026-03-12' }));
      const { restricted_services_text: why } = await one.client.get('get_booking_permissions', { event_id });
      assert.match(why.message, /once what you owe has been paid\. Bank payments take a few days/);
      await one.on('2026-03-14');
      assert.match(await one.book('2026-03-16'), /can't be used/);
      await one.ok('payment', { type: 'gocardless', amount: 90, date: '2026-03-14' });
      assert.match(await one.book('2026-03-16'), /can't be used/, 'The second one is on its way too');
      await one.on('2026-03-17');
      await one.pay(90, '2026-03-17');
      assert.equal(await one.book('2026-03-19'), '');
      const rows = await one.owner.get('payments', { filter_client_ids: [one.id] });
      const refund = { payment_id: rows.find(({ type }: { type: string }) => type !== 'cash').id };
      assert.match((await one.owner.set('payment_refund', refund)).error, /can't be refunded/);
      await one.owner.remove('payment', rows.find(({ type }: { type: string }) => type === 'cash').id);
      await one.store('10499995');
    },
  ],
  'the card stays while it is to pay for what was booked with a package': [
    'stripe',
    [30, 0, 60, 30],
    async (one) => {
      await one.inParts();
      assert.equal(await one.book('2026-03-12'), '');
      const { cards } = await one.ok('manage_stripe', { action: 'get' });
      // The first part is paid and a session is booked, so the client can't take away the card
      // that the other 60 depends on.
      const removed = await one.client.set('manage_stripe', { action: 'delete', card_id: cards[0].id });
      assert.match(removed.error, /still needed for 1 booking/);
    },
  ],
  'a membership that was paid upfront lasts as much longer as it was paused': [
    'stripe',
    [80, 0, 0, 0],
    async (one) => {
      const sold = { allow_purchase: 1, allow_once_off_purchase: 1, count_classes: 5, ...each };
      await one.ok('service_membership', { name: 'Block', payment_amount: 40, term_count: 2, ...sold });
      const { memberships } = await one.client.get('client_store_data');
      const { id: item_id } = memberships.find(({ name }: { name: string }) => name === 'Block');
      const wanted = { item_id, mode: 'membership', total: 40, membership_once_off_purchase: 1 };
      await one.ok('client_store_buy_item', { ...wanted, membership_start_date: '2026-03-10' }, one.client);
      const { id: membership_client_id } = await one.held('membership');
      await one.on('2026-03-12');
      await one.ok('membership_management', { membership_client_id, mode: 'pause' });
      await one.on('2026-03-26');
      await one.ok('membership_management', { membership_client_id, mode: 'resume' });
      // Two weeks from 10 March would end on 24 March. The pause from 12 to 26 March adds 14 days,
      // which gives 7 April, so a class on 5 April can be booked.
      assert.equal((await one.held('membership')).end_date, '2026-04-07');
      assert.equal(await one.book('2026-04-05', 'membership'), '');
    },
  ],
};

describe('is taken once, and only when it is owed:', () => {
  for (const [what, [gateway, figures, play]] of Object.entries(CASES))
    it(what, async () => {
      // Each test has its own clock, which the `Payer` below moves through the function it is
      // given.
      let today = '2026-03-10';
      const fill = asBusiness({ payment_gateway: gateway, country_id: '36' });
      const service = await openService({ now: () => new Date(`${today}T08:00:00`), fill });
      try {
        const owner = await service.visitor.signIn('owner@example.com');
        await owner.set('client_area_settings', { clientpay_onceoff_allowed: true });
        const email = 'payer@example.com';
        const person = { first: 'Ada', last: 'Payer', status: 'active', password: demoPassword, email };
        const { new_id } = await owner.set('client', { ...person, is_not_suspended_account: 1 });
        const client = await service.visitor.signIn(email);
        const one = new Payer(owner, client, new_id, gateway, (day) => void (today = day));
        await one.store(gateway === 'gocardless' ? '10491111' : GOOD);
        await play(one);
        assert.deepEqual(await one.figures(), figures);
      } finally {
        // Closed even when a step fails, so a failing case doesn't leave its service open during
        // the next ones.
        await service.close();
      }
    });
});
