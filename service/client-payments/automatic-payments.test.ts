/*
 * Plays payment histories of one client against a running service and compares what was paid, is
 * on its way, is owed and comes next. Each entry of `CASES` has a gateway, the figures expected at
 * the end and a story. The loop at the bottom opens a new service for each entry, signs in an
 * owner and a client, stores a payment method that works and then plays the story. Stories begin
 * on 10 March 2026 and move the date themselves, so the order of charges, cash and dates within
 * them matters.
 */
import assert from 'node:assert/strict';
import { describe, it } from 'node:test';
import type { Service } from '../core/context.ts';
import { demoPassword } from '../demo/logins.ts';
import { payments } from '../finances/ledger.ts';
import { asBusiness, firstOwner } from '../testing/business.ts';
import { newClass, save } from '../testing/events.ts';
import { each, GOOD, NO_MONEY, Payer, resume, suspend } from '../testing/payer.ts';
import type { Gateway } from '../testing/payer.ts';
import { openService } from '../testing/service.ts';

// Automatic payments, combined with cash payments, suspensions and declined cards.

type Figures = readonly [paid: number, upcoming: number, owed: number, next: number];
/**
 * Amounts that recur in the stories: `join` sells a membership for 40 a week, `payAhead` plans
 * weekly payments of 50, `inParts` sells a package for 90 in three weekly instalments of 30, and
 * `buyPackage` sells one for 90.
 */
type Story = (one: Payer, records: Service) => Promise<unknown>;
/**
 * A negative `owed` is credit, for example after payments in advance with nothing charged yet. In
 * the GoCardless cases, payments from account 10499995 are declined after some days, while
 * 10491111 pays.
 */
const CASES: Readonly<Record<string, readonly [Gateway, Figures, Story]>> = {
  'tapping "Retry" collects nothing for a period that was paid in cash': [
    'stripe',
    [80, 0, 0, 40],
    async (one) => {
      await one.join();
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      // This covers the week that was just declined and makes 80 with the 40 of 10 March. A retry
      // that ignored it would take another 40.
      await one.pay(40, '2026-03-17');
      await one.store(GOOD);
      assert.match((await one.retry()).success, /Nothing is owed/);
    },
  ],
  'a declined week stays open while cash for the next session is there': [
    'stripe',
    [120, 0, 0, 40],
    async (one) => {
      await one.join();
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.pay(40, '2026-03-17');
      await one.store(GOOD);
      await one.on('2026-03-20');
      assert.match((await one.retry()).success, /Nothing is owed/);
      // The 40 in cash can't pay for both this session and the declined week. One of them is owed
      // again, so the retry now collects: 40 + 40 + 40 = 120.
      await one.ok('client_charge', { created: '2026-03-20', charge: 40 });
      assert.match((await one.retry()).success, /^\$40\.00/);
    },
  ],
  'a declined week is collected the day after another card was stored': [
    'stripe',
    [80, 0, 0, 40],
    async (one) => {
      await one.join();
      await one.store(NO_MONEY);
      await one.on('2026-03-18');
      assert.deepEqual(await one.figures(), [40, 0, 40, 40]);
      await one.store(GOOD);
      // The new card isn't charged at once. The summary announces the following day, and reaching
      // it brings the paid amount from 40 to 80.
      const { next_payment_date } = await one.owner.get('clientsummary', { summary_client_id: one.id });
      assert.equal(next_payment_date, '19 Mar, 2026');
      await one.on('2026-03-19');
    },
  ],
  "a new card isn't charged for a declined month that was paid in cash, whatever is owed later": [
    'stripe',
    [80, 0, 40, 40],
    async (one) => {
      const terms = { owing: 40, term_count: 8, count_classes: 5, ...each, term_period: '30' };
      await one.join({ custom_fields: terms });
      await one.store(NO_MONEY);
      await one.on('2026-04-10');
      await one.pay(40, '2026-04-10');
      await one.on('2026-04-20');
      // This is the 40 that is still owed at the end. The card could pay by now, but the declined
      // month was settled by the cash of 10 April, so paid stays at 80.
      await one.ok('client_charge', { created: '2026-04-20', charge: 40 });
      await one.store(GOOD);
      await one.on('2026-04-22');
    },
  ],
  'declined weeks stay due if the account was removed, and the client only agrees to later payments': [
    'gocardless',
    [40, 0, 40, 40],
    async (one) => {
      await one.join();
      await one.store('10499995');
      await one.on('2026-03-21');
      await one.owner.remove('gc_delete_bank_account', one.id);
      await one.store('10491111');
      const { id: membership_client_id } = await one.holding('membership');
      // The client agrees to the coming payments of 40, not to the week of 17 March that was
      // declined. That week is still owed on 23 March.
      await one.ok('client_collect_membership', { membership_client_id, price_seen: 40 }, one.client);
      await one.on('2026-03-23');
    },
  ],
  "a payment that the bank declines after its account was removed isn't collected from the next one": [
    'gocardless',
    [40, 0, 40, 0],
    async (one) => {
      await one.join();
      await one.store('10499995');
      await one.on('2026-03-18');
      // The payment of 17 March is still on its way here, so the bank declines it after its
      // account is gone. As the client hasn't agreed to anything for the next account, no payment
      // is planned.
      await one.owner.remove('gc_delete_bank_account', one.id);
      await one.store('10491111');
      await one.on('2026-03-23');
    },
  ],
  'clients are asked before another account pays a last instalment that was declined later': [
    'gocardless',
    [60, 30, 0, 0],
    async (one) => {
      await one.inParts();
      await one.on('2026-03-23');
      // Stored one day before the last instalment, so that only this one of the three is declined.
      await one.store('10499995');
      await one.on('2026-03-24');
      await one.owner.remove('gc_delete_bank_account', one.id);
      await one.store('10491111');
      await one.on('2026-03-30');
      assert.deepEqual(await one.figures(), [60, 0, 30, 0]);
      const { packages } = await one.client.get('client_get_store_summary');
      const [holding] = Object.values<{ id: string; rest_to_collect: number }>(packages);
      // The client confirms the amount that the store summary showed, here 30. On 31 March the
      // bank hasn't paid it yet, so it ends up as upcoming and not as paid.
      const agreed = { package_client_id: holding?.id, price_seen: holding?.rest_to_collect };
      await one.ok('client_collect_package', agreed, one.client);
      await one.on('2026-03-31');
    },
  ],
  "a declined payment is retried, even if an older version of the app didn't store its account": [
    'gocardless',
    [0, 40, 0, 40],
    async (one, records) => {
      await one.store('10499995');
      await one.join();
      const context = firstOwner(records);
      // Changes the records directly to get payments without a `method_id`. The declined 40 still
      // has to be on its way again by 16 March.
      for (const { id } of payments(context).where(({ client_id }) => client_id === one.id))
        payments(context).change(id, { method_id: undefined });
      await one.on('2026-03-16');
    },
  ],
  'instalments that the bank declined are only collected once another account is stored': [
    'gocardless',
    [90, 0, 0, 0],
    async (one) => {
      // Without automatic retries, the two declined instalments are tried once each, which makes
      // three payments in the list by 3 April.
      await one.owner.set('gc_set_auto_retry_failed_payment_days', { days: 'never' });
      await one.inParts();
      await one.store('10499995');
      await one.on('2026-04-03');
      assert.deepEqual(await one.figures(), [30, 0, 60, 0]);
      assert.equal((await one.owner.get('payments', { filter_client_ids: [one.id] })).length, 3);
      await one.store('10491111');
      // Storing another account makes both instalments due again, 60 together, and they are paid
      // by 7 April.
      assert.equal((await one.figures())[3], 60);
      await one.on('2026-04-07');
    },
  ],
  'a package that the bank declined is only collected once if the client buys it again': [
    'gocardless',
    [90, 0, 90, 0],
    async (one) => {
      await one.owner.set('gc_set_auto_retry_failed_payment_days', { days: 'never' });
      await one.store('10499995');
      await one.buyPackage({ collect_pay_now_for_package: 1 });
      await one.on('2026-03-14');
      await one.store('10491111');
      // Two packages cost 180. Both the new account and the new purchase could lead to a payment,
      // but only 90 may be collected, and the other 90 stays owed.
      await one.buyPackage({ collect_pay_now_for_package: 1 });
      await one.on('2026-03-20');
    },
  ],
  'clients who buy something again are told when its declined payment will be tried again': [
    'gocardless',
    [0, 0, 220, 130],
    async (one) => {
      await one.store('10499995');
      await one.buyPackage({ collect_pay_now_for_package: 1 });
      await one.join();
      await one.on('2026-03-14');
      // The owner looks up the item, but the question about duplicates is asked as the client who
      // is about to buy it.
      const retryOn = async (mode: string) => {
        const item = { mode, item_id: (await one.owner.get(`services_${mode}s`))[0].id };
        return (await one.client.get('client_store_check_buy_duplicates', item)).retry_on;
      };
      assert.deepEqual([await retryOn('package'), await retryOn('membership')], ['2026-03-16', '2026-03-16']);
      const holdings = [await one.holding('package'), await one.holding('membership')];
      assert.deepEqual(
        holdings.map(({ retry_on }) => retry_on),
        ['2026-03-16', '2026-03-16'],
      );
      // Sold without a payment, so 90 is added to the declined 90 + 40 and 220 is owed, while the
      // next payment stays at 130. The check then has no retry date for the package any more.
      await one.buyPackage({});
      assert.equal(await retryOn('package'), undefined);
    },
  ],
  'clients who remove a declined account are asked before the next one pays for their package': [
    'gocardless',
    [30, 0, 60, 0],
    async (one) => {
      await one.inParts();
      await one.store('10499995');
      await one.on('2026-03-21');
      await one.owner.remove('gc_delete_bank_account', one.id);
      await one.store('10491111');
      const { packages } = await one.client.get('client_get_store_summary');
      const [holding] = Object.values<{ rest_to_collect: number }>(packages);
      // The instalment declined on 17 March plus the one of 24 March. The client never agrees to
      // pay them from the new account, so only the first 30 is paid by 27 March.
      assert.equal(holding?.rest_to_collect, 60);
      await one.on('2026-03-27');
    },
  ],
  "a declined instalment isn't retried for a package that was cancelled": [
    'gocardless',
    [30, 0, 60, 0],
    async (one) => {
      await one.inParts();
      await one.store('10499995');
      await one.on('2026-03-21');
      const { id: package_client_id } = await one.holding('package');
      // Cancelling stops the collection but not the debt: 60 is still owed at the end, and no
      // payment is planned although the new account could pay.
      await one.ok('package_management', { package_client_id, mode: 'cancel' });
      await one.store('10491111');
      await one.on('2026-03-27');
    },
  ],
  "payments aren't retried if the bank declines them after the packages were cancelled": [
    'gocardless',
    [30, 0, 150, 0],
    async (one) => {
      await one.inParts();
      await one.store('10499995');
      await one.on('2026-03-18');
      await one.buyPackage({ collect_pay_now_for_package: 1 });
      // Relies on `holding` finding the other package once the first is cancelled. Both have a
      // bank payment on its way at this point. After these are declined, 60 + 90 = 150 stays owed
      // and isn't tried again.
      for (let cancelled = 0; cancelled < 2; cancelled++) {
        const { id: package_client_id } = await one.holding('package');
        await one.ok('package_management', { package_client_id, mode: 'cancel' });
      }
      await one.store('10491111');
      await one.on('2026-03-27');
    },
  ],
  "clients aren't reminded every day of a payment that their card declines": [
    'stripe',
    [30, 0, 60, 30],
    async (one) => {
      const day = { email_upcoming_payment_reminder_prior_hours_d: '1' };
      const hour = { email_upcoming_payment_reminder_prior_hours_h: '7' };
      const reminders = { email_upcoming_payment_allow_radio: 'reminder_prior_hours', ...day, ...hour };
      await one.ok('settings', { mode: 'notifications', ...reminders });
      await one.inParts();
      await one.store(NO_MONEY);
      await one.on('2026-03-21');
      const outbox = await (await fetch(`${one.owner.url}/outbox`)).text();
      // Comparing the whole list of matches also rules out further reminders. The card keeps
      // declining until 21 March, but the only email is the one for 17 March.
      assert.deepEqual(outbox.match(/Your payment on [\w ]+/g), ['Your payment on 17 Mar 2026']);
    },
  ],
  'the business is emailed once if the bank declines the payment for a renewal': [
    'gocardless',
    [90, 0, 90, 90],
    async (one) => {
      const renewal = { renew: 1, collect_pay_for_auto_renew: 1 };
      await one.buyPackage({ custom_fields: { owing: 90, count_classes: 1 }, ...renewal });
      await one.pay(90, '2026-03-10');
      await one.store('10499995');
      // The package has a single class, so this booking uses it up and starts the renewal. Its
      // payment of 90 is the one that the bank declines.
      assert.equal(await one.book('2026-03-12'), '');
      await one.on('2026-03-20');
      const outbox = await (await fetch(`${one.owner.url}/outbox`)).text();
      // The gap of up to five characters also matches an apostrophe that is written as an HTML
      // entity.
      assert.equal(outbox.match(/Ada Payer.{1,5}s payment has failed</g)?.length, 1);
    },
  ],
  'a declined week is closed by "Retry" once nothing was owed for a week': [
    'stripe',
    [120, 0, 0, 40],
    async (one) => {
      await one.join();
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.pay(40, '2026-03-17');
      await one.store(GOOD);
      await one.on('2026-03-25');
      // The first retry closes the period, so the second can't find it any more. Paid is 40 on 10
      // March, 40 in cash and 40 on 24 March.
      assert.equal((await one.retry()).nothing_owed, 0);
      assert.match((await one.retry()).error, /no longer exists/);
    },
  ],
  'a declined payment that was retried stays open for a week after the last debt': [
    'gocardless',
    [150, 0, -50, 0],
    async (one) => {
      await one.store('10499995');
      await one.payAhead(1);
      await one.on('2026-03-13');
      await one.pay(50, '2026-03-13');
      await one.on('2026-03-15');
      await one.ok('client_charge', { created: '2026-03-15', charge: 100 });
      // The charge of 100 used up the 50 in cash, so 50 can be collected again. This account
      // declines that too, which leaves 150 in cash against 100 charged, or -50 owed.
      assert.match((await one.retry()).success, /^\$50\.00/);
      await one.pay(100, '2026-03-15');
      await one.on('2026-03-22');
      // The period is still open here, a week after the last debt. In the case before, the same
      // field was 0 when the retry closed it.
      assert.equal((await one.retry()).nothing_owed, 1);
    },
  ],
  'a declined payment in advance can still be retried after it was removed from the list': [
    'stripe',
    [100, 0, -100, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      // The first row has to be the declined payment of 17 March, not the paid one of 10 March.
      const [declined] = await one.owner.get('payments', { filter_client_ids: [one.id] });
      await one.owner.remove('payment', declined.id);
      await one.store(GOOD);
      // Removing the record mustn't remove the period with it, or there would be nothing to retry.
      // The card pays the 50 now, which makes 100.
      assert.match((await one.retry()).success, /^\$50\.00/);
    },
  ],
  'a payment that the bank declined can still be retried after it was removed from the list': [
    'gocardless',
    [0, 40, 0, 40],
    async (one) => {
      await one.store('10499995');
      await one.join();
      await one.on('2026-03-14');
      const [declined] = await one.owner.get('payments', { filter_client_ids: [one.id] });
      await one.owner.remove('payment', declined.id);
      await one.store('10491111');
      // The retry is accepted, but the bank takes days to pay, so the 40 is upcoming and not paid
      // at the end.
      assert.match((await one.retry()).success, /^\$40\.00/);
    },
  ],
  "a refunded payment that was removed from the list isn't taken for a declined one": [
    'stripe',
    [0, 0, 0, 50],
    async (one) => {
      await one.payAhead(2);
      const [paid] = await one.owner.get('payments', { filter_client_ids: [one.id] });
      // Takes the paid amount back to 0. Once the record is removed as well, the period must not
      // look unpaid, or "Retry" would charge the refunded 50 again.
      await one.ok('payment_refund', { payment_id: paid.id });
      await one.owner.remove('payment', paid.id);
      assert.equal((await one.retry()).error, 'This period no longer exists.');
    },
  ],
  "a declined payment isn't retried once the business has turned that off": [
    'gocardless',
    [0, 0, 0, 0],
    async (one) => {
      await one.store('10499995');
      await one.payAhead(1);
      await one.on('2026-03-14');
      // The declined 50 is planned again until the setting changes. `never` also has to apply to
      // payments that were declined before it was chosen, so the next payment drops to 0.
      assert.equal((await one.figures())[3], 50);
      await one.owner.set('gc_set_auto_retry_failed_payment_days', { days: 'never' });
      await one.store('10491111');
      await one.on('2026-03-20');
    },
  ],
  "the provider doesn't retry a period that was paid in cash": [
    'ezidebit',
    [80, 0, 0, 40],
    async (one) => {
      await one.join();
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      // Settles the declined week. If the provider tried it again as well, 120 would be paid by 21
      // March instead of 80.
      await one.pay(40, '2026-03-18');
      await one.store(GOOD);
      await one.on('2026-03-21');
    },
  ],
  'resuming after a suspension leaves out a week that was paid in cash': [
    'debitsuccess',
    [160, 0, 0, 40],
    async (one) => {
      await one.join();
      await suspend(one);
      await one.on('2026-03-24');
      // The weeks of 17 and 24 March are held, so 80 is owed, but no next payment is announced
      // during the suspension.
      assert.deepEqual(await one.figures(), [40, 0, 80, 0]);
      await one.pay(40, '2026-03-24');
      // After the cash, one held week is left to collect. With the payment of 31 March, that makes
      // 40 + 40 + 40 + 40 = 160.
      await resume(one);
      await one.on('2026-03-31');
    },
  ],
  'two memberships are both collected, and a suspension asks about them once': [
    'debitsuccess',
    [80, 0, 0, 80],
    async (one) => {
      // Checks the reply after each sale: `has_membership_connected` has to stay 1 with two
      // memberships rather than count them.
      for (let count = 1; count <= 2; count++) {
        await one.join();
        const { success } = await one.ok('manage_debitsuccess', { action: 'get' });
        assert.equal(success.has_membership_connected, 1);
      }
      const { last_payment_amount } = await one.owner.get('clientsummary', { summary_client_id: one.id });
      // The first payments of both memberships appear as one amount, 40 + 40.
      assert.equal(last_payment_amount, '80.00');
    },
  ],
  'retrying an advance payment leaves out the part that was paid in cash': [
    'ezidebit',
    [100, 0, -100, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.pay(30, '2026-03-18');
      // Of the declined 50, the cash has paid 30, and the card that is stored next pays just the
      // other 20. With the 50 of 10 March, this makes 100.
      assert.equal((await one.figures())[3], 20);
      await one.store(GOOD);
      await one.on('2026-03-20');
    },
  ],
  'a refused card payment is retried with the bank account that replaced the card': [
    'ezidebit',
    [100, 0, -100, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      const account = { account_name: 'Ada', account_no: '10492211', bsb1: '062', bsb2: '000' };
      // The bank account takes the place of the card, so the declined 50 has to be planned with it
      // and is paid by 23 March.
      await one.ok('manage_ezidebit_bank_account', { mode: 'add', ...account });
      assert.equal((await one.figures())[3], 50);
      await one.on('2026-03-23');
    },
  ],
  'the payment for a package that renews on its expiry date is announced': [
    'stripe',
    [270, 0, 0, 90],
    async (one) => {
      // `Date.parse` returns milliseconds, but the expiry date is sent in seconds.
      const terms = {
        collect_pay_now_for_package: 1,
        expiry_date_ts: Date.parse('2026-03-20T00:00Z') / 1000,
      };
      await one.buyPackage({ ...terms, renew: 1, collect_pay_for_auto_renew: 1 });
      // A sibling's package that ends on the same day doesn't replace it.
      await one.buyPackage(terms);
      // Both packages are paid, but only the one with `renew` has a payment to announce. Its
      // renewal on 20 March brings the total to 270, and another 90 is then next.
      assert.deepEqual(await one.figures(), [180, 0, 0, 90]);
      await one.on('2026-03-20');
    },
  ],
  'a package instalment is collected once it is owed, if the client was in credit': [
    'stripe',
    [150, 0, 0, 0],
    async (one) => {
      await one.pay(60, '2026-03-10');
      await one.inParts();
      await one.on('2026-03-23');
      // The credit of 60 and the first instalment of 30 cover the whole package, so nothing was
      // collected on 17 March.
      assert.deepEqual(await one.figures(), [90, 0, 0, 0]);
      // Uses up the credit, so the two open instalments are owed after all and are collected the
      // next day: 90 + 60 = 150.
      await one.ok('client_charge', { created: '2026-03-23', charge: 60 });
      await one.on('2026-03-24');
    },
  ],
  'a package instalment is collected even if something else was paid in cash': [
    'stripe',
    [210, 0, 0, 0],
    async (one) => {
      await one.pay(60, '2026-03-10');
      await one.inParts();
      await one.ok('client_charge', { created: '2026-03-11', charge: 60 });
      // Pays for the charge of the same day. The package is still covered by the earlier 60 and
      // its first instalment, so 150 is charged and 150 paid by 23 March.
      await one.pay(60, '2026-03-11');
      await one.on('2026-03-23');
      assert.deepEqual(await one.figures(), [150, 0, 0, 0]);
      // Puts the client 60 in debt, and the open instalments are collected for it, which makes
      // 210.
      await one.ok('client_charge', { created: '2026-03-23', charge: 60 });
      await one.on('2026-03-24');
    },
  ],
  'a package instalment is collected after a mistaken cash payment is removed': [
    'stripe',
    [90, 0, 0, 0],
    async (one) => {
      await one.inParts();
      // The reply has the id of the payment in `success`, which the removal below needs.
      const { success: mistaken } = await one.pay(60, '2026-03-10');
      await one.on('2026-03-23');
      assert.deepEqual(await one.figures(), [90, 0, 0, 0]);
      // Without the cash, 60 is owed again. Both instalments are due by now and are collected
      // together: 30 + 60 = 90.
      await one.owner.remove('payment', mistaken);
      await one.on('2026-03-24');
    },
  ],
  'a payment after a suspension that has run out is announced with the amount that will be collected': [
    'debitsuccess',
    [110, 0, 0, 0],
    async (one) => {
      await one.payAhead(2);
      await suspend(one, { ds_suspension_cycle_mode: 1, NumberOfPaymentCycles: 1 });
      await one.on('2026-03-18');
      await one.payAhead(1, '2026-03-24');
      await one.ok('client_charge', { created: '2026-03-18', charge: 110 });
      await one.on('2026-03-23');
      // Two payments of 50 are waiting, the one held on 17 March and the one planned for 24 March.
      // Only 60 of the charged 110 is still owed, so 60 is announced instead of 100.
      assert.deepEqual(await one.figures(), [50, 0, 60, 60]);
      await one.on('2026-03-24');
    },
  ],
  'cash counts for one declined advance payment only, whichever is retried first': [
    'stripe',
    [150, 0, -150, 0],
    async (one) => {
      await one.store(NO_MONEY);
      for (const day of ['2026-03-10', '2026-03-17', '2026-03-24']) await one.payAhead(1, day);
      await one.on('2026-03-25');
      await one.pay(80, '2026-03-25');
      await one.store(GOOD);
      await one.on('2026-04-03');
      // The 80 in cash settles one payment of 50 and 30 of another. That leaves nothing, 20 and 50
      // to collect, and 80 + 20 + 50 = 150 in all.
      for (const answer of [/^Nothing is owed/, /^\$20\.00/, /^\$50\.00/])
        assert.match((await one.retry()).success, answer);
    },
  ],
  'a declined advance payment stays open if cash has paid for other things': [
    'ezidebit',
    [220, 0, 0, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.buyPackage();
      await one.ok('client_charge', { created: '2026-03-17', charge: 30 });
      // The package for 90 and the charge of 30 take up all of this, so nothing is left for the
      // declined payment.
      await one.pay(120, '2026-03-17');
      await one.store(GOOD);
      await one.on('2026-03-21');
      assert.deepEqual(await one.figures(), [170, 0, -50, 50]);
      // Exceeds the credit of 50 by 50, and the open payment is collected for it: 170 + 50 = 220.
      await one.ok('client_charge', { created: '2026-03-21', charge: 100 });
      await one.on('2026-03-22');
    },
  ],
  'package instalments are collected even if a later session was paid in cash': [
    'stripe',
    [140, 0, 0, 0],
    async (one) => {
      await one.inParts();
      await one.pay(50, '2026-03-12');
      // Takes up the 50 that was paid before it, so the cash no longer counts towards the package
      // and both instalments follow: 30 + 50 + 30 + 30 = 140.
      await one.ok('client_charge', { created: '2026-03-14', charge: 50 });
      assert.equal((await one.figures())[3], 30);
      await one.on('2026-03-17');
      assert.deepEqual(await one.figures(), [110, 0, 30, 30]);
      await one.on('2026-03-24');
    },
  ],
  'the next package instalment is collected after cash paid a declined one': [
    'stripe',
    [90, 0, 0, 0],
    async (one) => {
      await one.inParts();
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      // The declined instalment blocks the credits of the package. Paying the same 30 in cash
      // unblocks them for the booking below.
      assert.match(await one.book('2026-03-19'), /can't be used/);
      await one.pay(30, '2026-03-17');
      assert.equal(await one.book('2026-03-20'), '');
      await one.store(GOOD);
      await one.on('2026-03-23');
      // The cash may only count for the instalment of 17 March. The one of 24 March is still owed
      // and announced, and the new card pays it.
      assert.deepEqual(await one.figures(), [60, 0, 30, 30]);
      await one.on('2026-03-24');
    },
  ],
  'an advance payment is retried after a mistaken cash payment is removed': [
    'ezidebit',
    [100, 0, -100, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      const { success: mistaken } = await one.pay(50, '2026-03-18');
      await one.store(GOOD);
      await one.on('2026-03-22');
      // The cash counts for the declined payment, so the new card wasn't charged for it: 50 + 50 =
      // 100.
      assert.deepEqual(await one.figures(), [100, 0, -100, 50]);
      // Opens the declined payment again. The card pays it the next day, so the figures at the end
      // are the same, but without any cash in them.
      await one.owner.remove('payment', mistaken);
      await one.on('2026-03-23');
    },
  ],
  "a cancelled advance payment that was partly paid isn't collected any more": [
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
      // By now the declined payment is complete, with 30 in cash and 20 from the card. Once the
      // plan is cancelled, the charge of 200 may not bring it back, so 100 stays owed.
      await one.ok('manage_recurring_payment', { id, mode: 'cancel' });
      await one.ok('client_charge', { created: '2026-03-20', charge: 200 });
      await one.on('2026-03-25');
    },
  ],
  'suspended weeks are collected even if a later session was paid in cash': [
    'debitsuccess',
    [260, 0, 0, 40],
    async (one) => {
      await one.join();
      await suspend(one);
      await one.on('2026-03-25');
      await one.pay(60, '2026-03-25');
      await resume(one);
      await one.on('2026-03-31');
      // Four weeks cost 160. The client paid 40 at the start and 60 in cash, and the other 60 was
      // collected after the suspension.
      assert.deepEqual(await one.figures(), [160, 0, 0, 40]);
      // Takes up the 60 in cash, so that much of the held weeks is unpaid again and gets
      // collected. With 40 for 7 April, the total is 160 + 60 + 40 = 260.
      await one.ok('client_charge', { created: '2026-04-02', charge: 60 });
      await one.on('2026-04-07');
    },
  ],
  'declined instalments are retried even if a later session was paid in cash': [
    'stripe',
    [150, 0, 0, 0],
    async (one) => {
      await one.inParts();
      await one.store(NO_MONEY);
      await one.on('2026-03-26');
      await one.pay(60, '2026-03-26');
      await one.store(GOOD);
      await one.on('2026-03-28');
      assert.deepEqual(await one.figures(), [90, 0, 0, 0]);
      // Takes up the cash that had settled the two declined instalments, so they are tried again
      // with the new card: 90 + 60 = 150.
      await one.ok('client_charge', { created: '2026-03-28', charge: 60 });
      await one.on('2026-03-29');
    },
  ],
  "a package that was paid in cash over a week ago isn't collected later": [
    'stripe',
    [90, 0, 50, 0],
    async (one) => {
      await one.inParts();
      await one.pay(60, '2026-03-12');
      await one.on('2026-03-31');
      // In the cases above, a charge like this made the instalments due again. Here the cash is 19
      // days old and they stay settled, so the 50 is owed but not collected.
      await one.ok('client_charge', { created: '2026-03-31', charge: 50 });
      await one.on('2026-04-01');
    },
  ],
  'an advance payment is settled by cash, even if a class was charged too': [
    'ezidebit',
    [100, 0, -50, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      // The payment of 10 March covers this class, which leaves the cash free for the declined
      // payment. The card isn't charged again, and 100 paid less 50 charged is a credit of 50.
      await one.ok('client_charge', { created: '2026-03-17', charge: 50 });
      await one.pay(50, '2026-03-18');
      await one.store(GOOD);
      await one.on('2026-03-20');
    },
  ],
  'a declined advance payment is retried at its original price': [
    'ezidebit',
    [100, 0, -100, 30],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      const [{ id }] = await one.owner.get('recurring_payments', { cid: one.id });
      // Only applies to payments still to come. The declined one is collected at 50, which makes
      // 100, and the next is announced with 30.
      await one.ok('recurring_payment_amount', { id, payment_amount: 30 });
      await one.store(GOOD);
      await one.on('2026-03-20');
    },
  ],
  'each retry of an advance payment only collects what is left': [
    'ezidebit',
    [100, 0, -100, 0],
    async (one) => {
      await one.payAhead(2);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.pay(20, '2026-03-18');
      await one.on('2026-03-20');
      assert.equal((await one.figures())[3], 30);
      // Another decline doesn't change what is left: 50 less 20 in cash is 30 both before and
      // after it.
      assert.match((await one.retry()).error, /declined again/);
      await one.store(GOOD);
      assert.match((await one.retry()).success, /^\$30\.00/);
    },
  ],
  'cash settles one of two advance payments, one declined and one suspended': [
    'debitsuccess',
    [200, 0, -200, 0],
    async (one) => {
      await one.payAhead(4);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      await one.store(GOOD);
      // Begins after the decline, so it only holds the payment of 24 March, and the one of 17
      // March stays declined.
      await suspend(one, { effective_date: '2026-03-20' });
      await one.on('2026-03-25');
      await one.pay(50, '2026-03-25');
      await resume(one);
      // The cash settles one of the two, so a single 50 is left. With the payments of 10 and 31
      // March, the total is 4 × 50 = 200.
      assert.equal((await one.figures())[3], 50);
      await one.on('2026-03-31');
      assert.match((await one.retry()).success, /^\$50\.00/);
    },
  ],
  "a new card isn't charged for payments that ended with the old one": [
    'ezidebit',
    [50, 0, -50, 0],
    async (one) => {
      await one.payAhead(4);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      // Ends the planned payments along with the card. The card stored after it finds nothing to
      // collect, so paid stays at 50 and nothing is next.
      await one.ok('manage_ezidebit', { mode: 'delete' });
      await one.store(GOOD);
      await one.on('2026-03-21');
    },
  ],
  'cash that is entered later, with an earlier date, settles an advance payment': [
    'ezidebit',
    [100, 0, -100, 50],
    async (one) => {
      await one.payAhead(3);
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      // Dated the day before the declined payment, but entered after it. It has to count all the
      // same, or the new card would be charged another 50.
      await one.pay(50, '2026-03-16');
      await one.store(GOOD);
      await one.on('2026-03-20');
    },
  ],
  'package instalments are collected even if cash may have been for them': [
    'stripe',
    [190, 0, 20, 0],
    async (one) => {
      await one.join({ connect_rec_payment: 0 });
      await one.inParts();
      // May be meant for the membership, which is paid by hand, or for the package. Three weeks at
      // 40 and the package cost 210. With all three instalments collected, 100 + 90 is paid and 20
      // stays owed.
      await one.pay(100, '2026-03-10');
      await one.on('2026-03-25');
    },
  ],
  'a declined package instalment is shown as declined, and client and owner are emailed once': [
    'stripe',
    [60, 0, 30, 30],
    async (one) => {
      await one.inParts();
      await one.store(NO_MONEY);
      await one.on('2026-03-18');
      const summary = await one.owner.get('clientsummary', { summary_client_id: one.id });
      // The date is that of the next attempt, and `next_payment_refused` tells the app that there
      // was a declined one before it.
      assert.deepEqual([summary.next_payment_date, summary.next_payment_refused], ['19 Mar, 2026', 1]);
      const outbox = await (await fetch(`${one.owner.url}/outbox`)).text();
      // One match is the email to the client and the other the one to the owner. `[^]` also
      // matches line breaks, which a dot would not.
      assert.equal(outbox.match(/payment has failed<[^]*?\$30\.00 for /g)?.length, 2);
      await one.store(GOOD);
      await one.on('2026-03-19');
    },
  ],
  'the last payment can be retried after a suspension and a declined card': [
    'debitsuccess',
    [100, 0, -100, 0],
    async (one) => {
      await one.payAhead(2);
      await suspend(one);
      await one.store(NO_MONEY);
      await one.on('2026-03-26');
      await resume(one);
      await one.on('2026-03-27');
      await one.store(GOOD);
      assert.match((await one.retry()).success, /has been paid/);
      // Two more weeks give the payment a chance to be collected twice. The total has to stay at
      // 100.
      await one.on('2026-04-10');
    },
  ],
  'held payments of a membership that is no longer paid automatically are not announced': [
    'debitsuccess',
    [40, 0, 40, 0],
    async (one) => {
      // With two terms, nothing is charged after 17 March, so the figures at the end are about the
      // held week alone.
      await one.join({ custom_fields: { owing: 40, term_count: 2, ...each } });
      await suspend(one);
      await one.on('2026-03-18');
      const { id: membership_client_id } = await one.holding('membership');
      const stop = { mode: 'setup_recurring_payment', remove_connection: 1 };
      // Disconnects the membership while its second payment is held. The 40 stays owed when the
      // suspension ends, but it may not be announced as the next payment.
      await one.ok('membership_management', { membership_client_id, ...stop });
      await resume(one);
      await one.on('2026-03-26');
    },
  ],
  'a held last payment is collected even if the next payments are paused': [
    'debitsuccess',
    [100, 0, -100, 0],
    async (one) => {
      await one.payAhead(2);
      await suspend(one);
      await one.on('2026-03-17');
      await one.payAhead(3, '2026-03-18');
      const [{ id }] = await one.owner.get('recurring_payments', { cid: one.id });
      // Pauses the payments that were planned second. The 50 held from the first plan doesn't
      // depend on them and is collected once the suspension is removed: 50 + 50 = 100.
      await one.ok('manage_recurring_payment', { id, mode: 'pause' });
      await resume(one);
      await one.on('2026-03-19');
    },
  ],
  'a fixed number of payments is reached after a pause': [
    'stripe',
    [150, 0, -150, 0],
    async (one) => {
      await one.payAhead(3);
      const [{ id }] = await one.owner.get('recurring_payments', { cid: one.id });
      await one.ok('manage_recurring_payment', { id, mode: 'pause' });
      await one.on('2026-04-02');
      await one.ok('manage_recurring_payment', { id, mode: 'resume' });
      // One of three payments was made before the pause. The two that it skipped aren't lost but
      // follow by 30 April, which makes 150.
      assert.equal((await one.figures())[0], 50);
      await one.on('2026-04-30');
    },
  ],
  'a pause with an end adds the payments that it skips to the schedule': [
    'stripe',
    [50, 0, -50, 50],
    async (one) => {
      await one.payAhead(3);
      const [{ id, recurring_payments_list: planned }] = await one.owner.get('recurring_payments', {
        cid: one.id,
      });
      // The pause runs up to and including the last of the three planned payments.
      const pause_to_id = Object.keys(planned).at(-1);
      const dates = { set_pause_dates: true, pause_from_id: 'today', pause_to_id };
      await one.ok('manage_recurring_payment', { id, mode: 'pause', ...dates });
      const [{ recurring_payments_list: rows }] = await one.owner.get('recurring_payments', { cid: one.id });
      const paused = Object.values<{ is_paused_period: 0 | 1 }>(rows).map((row) => row.is_paused_period);
      // The first payment was already made, the other two fall into the pause, and two more are
      // added after them to reach three again.
      assert.deepEqual(paused, [0, 1, 1, 0, 0]);
    },
  ],
  'after a suspension runs out, advance payments are only collected if owed': [
    'debitsuccess',
    [300, 0, 0, 50],
    async (one) => {
      await one.payAhead(8);
      // Two cycles cover the payments of 17 and 24 March, so the plan goes on by itself on 31
      // March.
      await suspend(one, { ds_suspension_cycle_mode: 1, NumberOfPaymentCycles: 2 });
      await one.on('2026-03-25');
      assert.deepEqual(await one.figures(), [50, 0, -50, 50]);
      await one.on('2026-03-31');
      assert.deepEqual(await one.figures(), [100, 0, -100, 50]);
      // Removing a suspension that has run out changes nothing.
      await resume(one);
      // Now more is owed than was paid. The payments of 7 and 14 April bring the total to 200, and
      // the two that were held add the last 100.
      await one.ok('client_charge', { created: '2026-04-01', charge: 300 });
      await one.on('2026-04-14');
    },
  ],
  'a suspension that is added again on the same day has only one fee': [
    'debitsuccess',
    [3, 0, 0, 0],
    async (one) => {
      const fee = { susp_fee: 3, SuspensionFeeFrequency: 'Weekly' };
      await one.payAhead(1, '2026-03-30');
      await suspend(one, fee);
      await one.on('2026-03-15');
      await resume(one);
      // Adding the suspension again on 15 March may not start with another fee, or 6 would be paid
      // instead of 3.
      await suspend(one, fee);
      await one.on('2026-03-16');
    },
  ],
  'a suspension has fees if it only holds the payment for a renewal': [
    'debitsuccess',
    [93, 0, 0, 0],
    async (one) => {
      const expiry_date_ts = Date.parse('2026-04-10T00:00Z') / 1000;
      const renewal = { renew: 1, collect_pay_for_auto_renew: 1, expiry_date_ts };
      await one.buyPackage({ ...renewal, collect_pay_now_for_package: 1 });
      // There are no weekly payments to hold, just the renewal on 10 April. That is enough for a
      // fee, so 90 + 3 = 93 is paid.
      await suspend(one, { susp_fee: 3, SuspensionFeeFrequency: 'Weekly' });
      await one.on('2026-03-15');
    },
  ],
  'a suspension has no more fees once its payments were cancelled': [
    'debitsuccess',
    [3, 0, 0, 0],
    async (one) => {
      await one.payAhead(1, '2026-03-30');
      await suspend(one, { susp_fee: 3, SuspensionFeeFrequency: 'Weekly' });
      await one.on('2026-03-15');
      const [{ id }] = await one.owner.get('recurring_payments', { cid: one.id });
      // Leaves the suspension with nothing to hold. By 25 March, further weekly fees would have
      // been due, but the total stays at 3.
      await one.ok('manage_recurring_payment', { id, mode: 'cancel' });
      await one.on('2026-03-25');
    },
  ],
  'tapping "Retry" for a week that was skipped for a fee collects the fee': [
    'debitsuccess',
    [50, 0, 0, 40],
    async (one) => {
      await one.join();
      const { id: membership_client_id } = await one.holding('membership');
      const periods = () => one.owner.get('membership_payment_periods', { membership_client_id });
      // The second period is the week of 17 March. The empty object keeps the destructuring from
      // throwing if there is no such period, and the requests below then fail instead.
      const { id: membership_period_id } = Object.values<{ id: string }>(await periods())[1] ?? {};
      // Puts a fee of 10 in place of the 40 for this week. The period keeps its id, which is how
      // its amount is looked up below.
      await one.ok('recurring_period', { membership_period_id, delete: 1, skip_charge: 1, susp_fee: 10 });
      await one.store(NO_MONEY);
      await one.on('2026-03-17');
      assert.equal((await periods())[membership_period_id ?? ''].amount, 10);
      await one.store(GOOD);
      assert.match((await one.retry()).success, /^\$10\.00/);
    },
  ],
  'retrying a class payment collects no more than its price': [
    'gocardless',
    [40, 0, 30, 0],
    async (one) => {
      await one.store('10499995');
      const { id: event_id } = await save(one.owner, newClass());
      await one.ok('client_do_class_booking', { event_id, mode: 'pay_with_card' }, one.client);
      await one.on('2026-03-14');
      await one.pay(20, '2026-03-14');
      // Leaves 50 owed after the cash. The class accounts for 20 of the 70 charged in all, so only
      // 20 is collected, and 30 stays owed.
      await one.ok('client_charge', { created: '2026-03-15', charge: 50 });
      await one.store('10491111');
      await one.on('2026-03-25');
    },
  ],
  'a declined payment is retried for a child who has left the family': [
    'gocardless',
    [20, 0, 0, 0],
    async (one) => {
      await one.owner.set('add_family_account', { parent_client_id: one.id, first: 'Tom', last: 'Payer' });
      const family: { id: string }[] = await one.owner.get('get_list_family_accounts', { client_id: one.id });
      // The list also has the parent, so the child is the entry with a different id.
      const client_id = family.find(({ id }) => id !== one.id)?.id;
      await one.store('10499995');
      await one.ok('client_charge', { client_id, created: '2026-03-10', charge: 20 });
      await one.ok('payment', { client_id, type: 'gocardless', amount: 20, date: '2026-03-10' });
      // Happens while the bank payment is on its way. When it is declined later, it still has to
      // be retried with the account of the parent, whose figures show the 20 as paid.
      await one.owner.remove('delete_family_account', client_id);
      await one.on('2026-03-13');
      await one.store('10491111');
      await one.on('2026-03-25');
    },
  ],
  "a declined payment isn't retried for a class that was cancelled": [
    'gocardless',
    [0, 0, 50, 0],
    async (one) => {
      await one.store('10499995');
      const { id: event_id } = await save(one.owner, newClass());
      await one.ok('client_do_class_booking', { event_id, mode: 'pay_with_card' }, one.client);
      await one.on('2026-03-14');
      // Takes away the reason for the declined payment. The 50 charged below is a separate debt,
      // so the new account may not be used for it.
      await one.ok('event_cancel', { event_id, uncancel: 0 });
      // The client still owes money for something else.
      await one.ok('client_charge', { created: '2026-03-14', charge: 50 });
      await one.store('10491111');
      await one.on('2026-03-25');
    },
  ],
  'a suspension holds package instalments until it ends': [
    'debitsuccess',
    [90, 0, 0, 0],
    async (one) => {
      await one.inParts();
      await suspend(one);
      await one.on('2026-03-25');
      // The first instalment was paid before the suspension, and the other two are held. Both are
      // collected the day after it is removed.
      assert.deepEqual(await one.figures(), [30, 0, 60, 0]);
      await resume(one);
      await one.on('2026-03-26');
    },
  ],
  "package instalments that were paid in cash aren't collected": [
    'stripe',
    [90, 0, 0, 0],
    async (one) => {
      await one.inParts();
      await one.pay(60, '2026-03-10');
      // The 60 in cash covers both open instalments, so none is announced here and none collected
      // by 30 March.
      assert.equal((await one.figures())[3], 0);
      await one.on('2026-03-30');
    },
  ],
  'the rest of a restored package is collected from a new card with consent': [
    'stripe',
    [90, 0, 0, 0],
    async (one) => {
      await one.inParts();
      const { id: package_client_id } = await one.holding('package');
      // While the package is deleted, its instalment of 17 March isn't collected, so paid is still
      // 30 the day after.
      await one.ok('package_management', { package_client_id, mode: 'delete' });
      await one.on('2026-03-18');
      assert.equal((await one.figures())[0], 30);
      await one.ok('package_management', { package_client_id, mode: 'restore' });
      const { cards } = await one.ok('manage_stripe', { action: 'get' });
      // The client's consent goes with the card. That is why the figures don't change on 26 March,
      // even though a new card has been stored.
      await one.ok('manage_stripe', { action: 'delete', card_id: cards[0].id });
      await one.on('2026-03-25');
      assert.deepEqual(await one.figures(), [30, 0, 60, 0]);
      await one.store(GOOD);
      await one.on('2026-03-26');
      assert.deepEqual(await one.figures(), [30, 0, 60, 0]);
      const [holding] = Object.values<{ id: string; rest_to_collect: number }>(
        (await one.client.get('client_get_store_summary')).packages,
      );
      const agreed = { package_client_id: holding?.id, price_seen: holding?.rest_to_collect };
      assert.equal(agreed.price_seen, 60);
      // Gives the consent for the 60 that the client was shown, and the new card pays it by the
      // next day: 30 + 60 = 90.
      await one.ok('client_collect_package', agreed, one.client);
      await one.on('2026-03-27');
    },
  ],
  "packages and memberships aren't sold if the card is declined": [
    'stripe',
    [0, 0, 0, 0],
    async (one) => {
      await one.store(NO_MONEY);
      assert.match((await one.buyPackage({ collect_pay_now_for_package: 1 })).error, /declined/);
      assert.match((await one.join()).error, /declined/);
      const [item] = (await one.client.get('client_store_data')).packages;
      // Sends the price from the store as the total, so that the declined card is the reason for
      // the refusal.
      const wanted = { item_id: item.id, mode: 'package', total: item.price };
      // The client's message also says where to choose another card.
      assert.match(
        (await one.client.set('client_store_buy_item', wanted)).error_message,
        /declined. To choose another, tap your picture on the Dashboard, then Payment Method/,
      );
      // A declined sale may leave neither a package nor a debt behind, so the figures stay at 0.
      assert.equal(await one.holding('package'), undefined);
    },
  ],
  "credits can't be used while their bank payment is pending or declined": [
    'gocardless',
    [0, 0, 90, 90],
    async (one) => {
      await one.store('10499995');
      const custom_fields = { owing: 90, count_classes: 5, count_sessions: 5 };
      await one.buyPackage({ collect_pay_now_for_package: 1, custom_fields });
      assert.match(await one.book('2026-03-12'), /can't be used/);
      const { id: event_id } = await save(one.owner, newClass({ date: '2026-03-12' }));
      const { restricted_services_text: why } = await one.client.get('get_booking_permissions', { event_id });
      assert.match(why.message, /once you have paid what you owe\. Bank payments take a few days/);
      // A session that requires the package can be requested, so that the client doesn't buy it twice.
      const { package_id } = await one.holding('package');
      const only = {
        restrict_booking_opts: 'package_membership',
        restrict_booking_package_ids: [package_id],
      };
      // This session can only be booked with the package whose payment is still pending.
      await one.ok('service_session_template', {
        name: 'PT',
        duration_m: 60,
        rate: 60,
        ...only,
        enable_booking: 1,
      });
      const templates: { id: string; name: string }[] = await one.client.get('sessiontemplates');
      const service_id = templates.find(({ name }) => name === 'PT')?.id;
      await one.ok('client_area_settings', { allow_clients_book_without_approval: 0 });
      const asked = { event_id: 0, service_id, session_date: '2026-03-12' };
      const request = await one.client.get('get_booking_permissions', asked);
      // `free_booking` is 1 and there is no text about a restriction, in contrast to the class
      // above, for which the same client got a message.
      assert.deepEqual([request.free_booking, request.restricted_services_text], [1, null]);
      await one.on('2026-03-14');
      assert.match(await one.book('2026-03-16'), /can't be used/);
      await one.ok('payment', { type: 'gocardless', amount: 90, date: '2026-03-14' });
      assert.match(await one.book('2026-03-16'), /can't be used/, 'The second one is on its way too');
      await one.on('2026-03-17');
      // By now the second bank payment has failed as well. Cash needs no days to arrive, so the
      // booking works on the same day.
      await one.pay(90, '2026-03-17');
      assert.equal(await one.book('2026-03-19'), '');
      const rows = await one.owner.get('payments', { filter_client_ids: [one.id] });
      // Picks one of the declined bank payments, for which there is no money to give back.
      const refund = { payment_id: rows.find(({ type }: { type: string }) => type !== 'cash').id };
      assert.match((await one.owner.set('payment_refund', refund)).error, /can't be refunded/);
      // Without the cash, the 90 is owed again, and with an account stored it is also the next
      // payment.
      await one.owner.remove('payment', rows.find(({ type }: { type: string }) => type === 'cash').id);
      await one.store('10499995');
    },
  ],
  'a membership can be used until its bank payment is declined': [
    'gocardless',
    [0, 80, 0, 0],
    async (one) => {
      await one.store('10499995');
      await one.join();
      // Unlike the credits of a package, a membership works while its first payment is on its way.
      assert.equal(await one.book('2026-03-11', 'membership'), '');
      await one.on('2026-03-14');
      for (const day of ['2026-03-15', '2026-03-18'])
        assert.match(await one.book(day, 'membership'), /can't be used/, day);
      await one.on('2026-03-18');
      // Another payment is pending.
      for (const day of ['2026-03-19', '2026-03-26'])
        assert.match(await one.book(day, 'membership'), /can't be used/, day);
      // Stops the payments to come, but not those already with the bank: 80 is still upcoming at
      // the end, while the next payment is 0.
      await one.owner.remove('gc_delete_bank_account', one.id);
      assert.match(await one.book('2026-03-27', 'membership'), /can't be used/, 'It was never paid');
    },
  ],
  'a membership whose declined payment was paid in cash can be used again': [
    'gocardless',
    [65, 40, 0, 40],
    async (one) => {
      await one.store('10499995');
      await one.join();
      await one.on('2026-03-14');
      await one.ok('client_charge', { created: '2026-03-14', charge: 25 });
      // Matches the price of the declined week, so it settles the membership and leaves only the
      // charge of 25 owed.
      await one.pay(40, '2026-03-14');
      for (const day of ['2026-03-15', '2026-03-16']) {
        await one.on(day);
        assert.equal(await one.book(day, 'membership'), '', 'The client only owes something else');
      }
      await one.pay(25, '2026-03-14');
      await one.store('10491111');
      const { id: membership_client_id } = await one.holding('membership');
      const link = { membership_client_id, mode: 'setup_recurring_payment' };
      // Keeps the bank from collecting the week of 17 March, as the membership isn't connected on
      // that day.
      await one.ok('membership_management', { ...link, remove_connection: 1 });
      await one.on('2026-03-18');
      assert.equal(await one.book('2026-03-19', 'membership'), '', 'The next week will be paid in cash, too');
      // Sends the second week to the bank after all. At the end, 40 is on its way, next to the 40
      // + 25 that was paid in cash.
      await one.ok('membership_management', link);
      assert.equal(await one.book('2026-03-26', 'membership'), '', 'The next week is pending');
    },
  ],
  'a membership bought in the store can be used before the bank has paid': [
    'gocardless',
    [0, 39, 0, 39],
    async (one) => {
      await one.store('10491111');
      const [{ id: item_id, price: total, terms_key }] = (await one.client.get('client_store_data'))
        .memberships;
      // The price and `terms_key` go back just as the store sent them. This membership costs 39,
      // hence the figures.
      const purchase = { mode: 'membership', item_id, total, terms_key, membership_start_date: '2026-03-10' };
      await one.ok('client_store_buy_item', purchase, one.client);
      assert.equal(await one.book('2026-03-11', 'membership'), '');
    },
  ],
  'credits of a renewed package can be used while its bank payment is pending, but only once': [
    'gocardless',
    [90, 180, 0, 0],
    async (one) => {
      const renewal = { renew: 1, collect_pay_for_auto_renew: 1 };
      await one.buyPackage({ custom_fields: { owing: 90, count_classes: 1 }, ...renewal });
      await one.pay(90, '2026-03-10');
      assert.equal(await one.book('2026-03-12'), '');
      assert.equal(await one.book('2026-03-13'), '', 'The package before it was paid');
      // Each booking uses up a package of one class and renews it, so two renewals of 90 are on
      // their way. The second renewal can't be used until the first is paid.
      assert.match(await one.book('2026-03-14'), /can't be used/, 'The package before it is still pending');
    },
  ],
  'the next payment allows for a membership that is paid by hand': [
    'stripe',
    [140, 0, 30, 30],
    async (one) => {
      await one.inParts();
      await one.join({ connect_rec_payment: 0 });
      // Pays for two weeks of the membership, so it doesn't replace an instalment, and 30 is still
      // next. By 17 March, 90 + 80 is charged and 30 + 80 + 30 paid.
      await one.pay(80, '2026-03-10');
      assert.equal((await one.figures())[3], 30);
      await one.on('2026-03-17');
    },
  ],
  "a card can't be removed while it is needed for package bookings": [
    'stripe',
    [30, 0, 60, 30],
    async (one) => {
      await one.inParts();
      assert.equal(await one.book('2026-03-12'), '');
      const { cards } = await one.ok('manage_stripe', { action: 'get' });
      // The booking depends on instalments that are still to be collected from this card, so the
      // client's attempt to delete it is refused.
      const removed = await one.client.set('manage_stripe', { action: 'delete', card_id: cards[0].id });
      assert.match(removed.error, /still needed for 1 booking/);
    },
  ],
  'pauses extend a membership that was paid upfront': [
    'stripe',
    [80, 0, 0, 0],
    async (one) => {
      const sold = { allow_purchase: 1, allow_once_off_purchase: 1, count_classes: 5, ...each };
      // Two terms at 40, which are paid in one sum of 80 at the purchase.
      await one.ok('service_membership', { name: 'Block', payment_amount: 40, term_count: 2, ...sold });
      const { memberships } = await one.client.get('client_store_data');
      const { id: item_id } = memberships.find(({ name }: { name: string }) => name === 'Block');
      const wanted = { item_id, mode: 'membership', total: 40, membership_once_off_purchase: 1 };
      await one.ok('client_store_buy_item', { ...wanted, membership_start_date: '2026-03-10' }, one.client);
      const { id: membership_client_id } = await one.holding('membership');
      await one.on('2026-03-12');
      await one.ok('membership_management', { membership_client_id, mode: 'pause' });
      await one.on('2026-03-26');
      await one.ok('membership_management', { membership_client_id, mode: 'resume' });
      // Two weeks from 10 March end on 24 March. The pause from 12 to 26 March adds its 14 days,
      // which gives 7 April.
      assert.equal((await one.holding('membership')).end_date, '2026-04-07');
      assert.equal(await one.book('2026-04-05', 'membership'), '');
    },
  ],
};

describe('automatic payments', () => {
  // Makes one test per entry, named after its key, so a new case only needs an entry in `CASES`.
  for (const [title, [gateway, figures, play]] of Object.entries(CASES))
    it(title, async () => {
      // Belongs to this test alone. The clock of the service reads it, and the callback given to
      // `Payer` sets it.
      let today = '2026-03-10';
      let records: Service | undefined;
      // Keeps the records for stories that have to change them directly, then sets up the business
      // with the gateway of this case.
      const fill = (filled: Service) => {
        records = filled;
        asBusiness({ payment_gateway: gateway, country_id: '36' })(filled);
      };
      // The clock builds its date anew on each call, so a change of `today` takes effect at once.
      // The time has no zone and is therefore local.
      const service = await openService({ now: () => new Date(`${today}T08:00:00`), fill });
      // Makes sure that `fill` has run before a story gets the records.
      assert.ok(records);
      try {
        const owner = await service.visitor.signIn('owner@example.com');
        await owner.set('client_area_settings', { clientpay_onceoff_allowed: true });
        const email = 'payer@example.com';
        const person = { first: 'Ada', last: 'Payer', status: 'active', password: demoPassword, email };
        const { new_id } = await owner.set('client', { ...person, is_not_suspended_account: 1 });
        const client = await service.visitor.signIn(email);
        const one = new Payer(owner, client, new_id, gateway, (day) => void (today = day));
        // Stories start with a method that can pay. Those about declined payments replace it,
        // either before or after the first payment, which decides whether that one succeeds.
        await one.store(gateway === 'gocardless' ? '10491111' : GOOD);
        await play(one, records);
        assert.deepEqual(await one.figures(), figures);
      } finally {
        // Also runs if a story fails, so that its service doesn't stay open during the next tests.
        await service.close();
      }
    });
});
