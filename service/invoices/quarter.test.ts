/*
 * Plays days against one service and mirrors them in `Account` objects. `open` sets up a business
 * with four clients and returns a function that plays one day. That function reads the summary
 * first, then books the weekly charges and payments, collects declined weeks, and may run a random
 * event, which changes the service and the account alike. `compare` then checks balances,
 * transactions, invoices and revenue against the accounts. Both businesses share the clock
 * variables `today` and `zone`, so these must be set before a business sends its requests.
 */
import assert from 'node:assert/strict';
import { after, it } from 'node:test';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Service } from '../core/context.ts';
import { momentIn } from '../core/dates.ts';
import { demoPassword } from '../demo/logins.ts';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

// Simulates a quarter in two businesses, with random events late in the evening. The test keeps its own record of
// what each client was charged and has paid, and compares it with the service.

const START = Date.UTC(2026, 1, 2, 12);
/**
 * The loop includes both ends, so the weekly charge falls on days 0, 7, and so on up to 91, which
 * makes 14 charges.
 */
const DAYS = 91;
const [GOOD, NO_MONEY] = ['4242424242424242', '4000000000009995'];
const WEEKLY = 39.95;

/**
 * While both businesses are set up, the clock stays at 23:30 in Sydney. That is 04:30 on the same
 * date in Los Angeles, so `today` fits both.
 */
let today = '2026-02-02';
let zone = 'Australia/Sydney';
let records: Service;
/**
 * Read again at each call, so it follows `zone` and `today`. At 23:30 in Los Angeles, the UTC date
 * is already the next day, while in Sydney it is still the same. A date taken from UTC would thus
 * show up as a difference.
 */
const now = () => momentIn(zone, `${today} 23:30:00`);
const service = await openService({ now, fill: (filled) => void (records = filled) });
after(() => service.close());

/** Random numbers that are the same in each run. */
function seededRandom(seed: number) {
  let state = seed;
  return (sides: number) => {
    // The product stays far below 2^53, so it is exact. With seed 7, the first state is 337897,
    // and `random(3)` gives 1. A seed of 0 would stay 0 forever.
    state = (state * 48271) % 2147483647;
    return state % sides;
  };
}

const sum = (amounts: Iterable<number>) => addMoney(...amounts);

/**
 * Both values are day numbers; this `today` hides the date string above. Something settled since
 * day 10 is closed from day 17. Without `settledSince`, the difference is -Infinity, so it counts
 * as not closed.
 */
const isClosed = ({ settledSince = Infinity }: { readonly settledSince?: number }, today: number) =>
  today - settledSince >= 7;

/** A client's expected charges and payments, each by a name or id. */
class Account {
  readonly id: string;
  /**
   * Setting a key again replaces its amount, which is how a later invoice or reconciliation
   * changes a price.
   */
  readonly charged = new Map<string, number>();
  /**
   * The day decides which month's revenue a payment counts for.
   */
  readonly paid = new Map<string, { readonly day: string; readonly amount: number }>();
  /** The expected total of each invoice. */
  readonly invoices = new Map<string, () => number>();
  /** Bookings that aren't reconciled yet. */
  readonly open = new Set<string>();
  /**
   * Whether the card stored last can pay. `storeCard` keeps it up to date.
   */
  hasMoney = true;
  /** Counts the cards that the client has stored. */
  card = 0;
  isSuspended = false;
  /** Weekly payments held by a suspension. They stay open until collected, or until a week without debt. */
  missed: { readonly day: number; left: number; settledSince?: number }[] = [];
  /** Weekly payments that a card has declined. They are collected from the next one, unless nothing was owed for a week. */
  declined: { readonly day: number; card: number; settledSince?: number }[] = [];
  /**
   * Such a client has no more charges or events, but is still compared, and the payments still
   * count as revenue.
   */
  isGone = false;

  constructor(id: string) {
    this.id = id;
  }

  /**
   * Negative if the client has credit: 39.95 charged and 50 paid gives -10.05.
   */
  get owed(): number {
    return addMoney(sum(this.charged.values()), -sum([...this.paid.values()].map(({ amount }) => amount)));
  }

  /**
   * Skips amounts of zero, so callers needn't check whether anything was owed. A name that is used
   * twice overwrites the first payment.
   */
  pay(name: string, amount: number): void {
    if (amount > 0) this.paid.set(name, { day: today, amount });
  }

  decline(day: number): void {
    // Remembers the card that failed, because `collectDeclined` tries a week again only with
    // another card. Sorting is needed since a missed week can be declined after a newer one, and
    // the oldest must come first.
    this.declined.push({ day, card: this.card });
    this.declined.sort((a, b) => a.day - b.day);
  }

  /** Call this before the day's payments. */
  settleDeclined(today: number): void {
    // `??=` keeps the first day without debt. With that on day 10, new debt on day 15 starts the
    // wait again, but from day 17 the week stays closed whatever is owed.
    for (const week of this.declined)
      if (this.owed <= 0) week.settledSince ??= today;
      else if (!isClosed(week, today)) week.settledSince = undefined;
  }

  collectDeclined(today: number): void {
    if (this.isSuspended) return;
    // Weeks for which this returns true stay declined. Each payment lowers `owed` for the next
    // week: with 50 owed and two weeks declined, 39.95 and then 10.05 are collected. If the new
    // card fails too, the week stays and waits for yet another card.
    this.declined = this.declined.filter((week) => {
      const amount = Math.min(WEEKLY, Math.max(0, this.owed));
      if (week.card === this.card || isClosed(week, today) || !amount) return true;
      week.card = this.card;
      week.settledSince = undefined;
      if (this.hasMoney) this.pay(`declined ${week.day}`, amount);
      return !this.hasMoney;
    });
  }
}

/**
 * The seed also makes the web address and email differ between the businesses. The time zone
 * doubles as the business name, by which the record is found below.
 */
async function open(timezone: string, gateway: 'stripe' | 'debitsuccess', seed: number) {
  const isStripe = gateway === 'stripe';
  const random = seededRandom(seed);
  const login = { password: demoPassword, password_confirm: demoPassword };
  const names = { business_name: timezone, webaddr: `evening${seed}`, country_id: '36', currency: 'AUD' };
  const person = { first: 'Nora', last: 'Lane', email: `evening${seed}@example.com` };
  await service.visitor.set('register_business', { ...names, ...person, ...login, timezone });
  const owner: Visitor = await service.visitor.signIn(person.email);
  const [business] = records.accounts.businesses.where((other) => other.business_name === timezone);
  // Must come before the first card is stored, since `storeCard` uses the requests of this
  // gateway.
  records.accounts.businesses.change(business?.id, { payment_gateway: gateway });

  // Fails at once with the request and date, rather than later as an unexplained difference in the
  // balances.
  const ok = async (code: string, fields: object) => {
    const reply = await owner.set(code, fields);
    assert.equal(reply?.error ?? reply?.errors, undefined, `${code} on ${today}`);
    return reply;
  };
  const periods = { term_period: '7', count_sessions_period: '7', count_classes_period: '7' };
  const terms = { unlimited_membership: 1, ...periods };
  await ok('service_product', { name: 'Rope', product_price: 20 });
  await ok('service_membership', { name: 'Gold', payment_amount: WEEKLY, ...terms });
  const [{ id: product_id }] = await owner.get('services_products');
  const [{ id: membership_id }] = await owner.get('services_memberships');

  const storeCard = async (account: Account, ccnumber: string) => {
    const client_id = account.id;
    account.hasMoney = ccnumber === GOOD;
    // A higher count lets `collectDeclined` try the declined weeks again.
    account.card++;
    const card = { name: 'Ada', ccnumber, exp_month: 3, exp_year: 2031 };
    if (!isStripe) return ok('manage_debitsuccess', { client_id, action: 'add', ...card });
    const stripe_card_id = `tok_Visa_${ccnumber.slice(-4)}_03_2031_a1`;
    await ok('manage_stripe', { client_id, action: 'add', stripe_card_id });
    const { cards } = await ok('manage_stripe', { client_id, action: 'get' });
    // Deletes all cards but the last one listed, so this relies on the new card being listed last.
    for (const { id: card_id } of cards.slice(0, -1))
      await ok('manage_stripe', { client_id, action: 'delete', card_id });
  };
  const join = async (last: string) => {
    const account = new Account((await ok('client', { first: 'Ada', last, status: 'active' })).new_id);
    await storeCard(account, GOOD);
    // The first weekly charge isn't recorded here. Day 0 adds it to the account as `week 0`.
    const start = { client_id: account.id, membership_id, start_date: today, connect_rec_payment: 1 };
    await ok('assign_membership', { ...start, custom_fields: { owing: WEEKLY, ...terms } });
    return account;
  };
  const accounts = [await join('One'), await join('Two'), await join('Three'), await join('Four')];

  /** Sells the client another rope at a random price. */
  const rope = async (account: Account) => {
    // From 10.00 to 29.99, so the price stays positive after the 3.65 that an invoice below may
    // take off.
    const price = addMoney(10, random(2000) / 100);
    const custom_fields = { owing: price, product_price: price };
    await ok('assign_product', { client_id: account.id, product_id, custom_fields });
    // Takes the first row as the rope just sold, so it relies on the newest being listed first.
    const [{ id }] = await owner.get('client_products', { client_id: account.id });
    account.charged.set(id, price);
    return { id, price };
  };
  const add = (account: Account, type: string, amount: number) =>
    ok('payment', { client_id: account.id, type, amount, date: today });

  const randomEvents: readonly ((account: Account) => Promise<unknown>)[] = [
    rope,
    async (account) => {
      // From 5.00 to 94.99, often more than is owed, so that clients also get into credit.
      const amount = addMoney(5, random(9000) / 100);
      account.pay((await add(account, 'cash', amount)).success, amount);
    },
    // A card payment, which is refunded half of the time.
    async (account) => {
      if (!account.hasMoney) return;
      const type = isStripe ? 'stripe' : 'debitsuccess_credit_card';
      const { success: payment_id } = await add(account, type, 17.35);
      // Only Stripe payments are refunded. A refunded one isn't added to the account, as it
      // changes neither the balance nor the revenue.
      if (!isStripe || random(2)) return account.pay(payment_id, 17.35);
      await ok('payment_refund', { payment_id });
    },
    // An invoice with a lower price and a discount. Sometimes, the invoice or the rope is then deleted.
    async (account) => {
      const { id, price } = await rope(account);
      const invoice_charges = [
        { type: 'product', id, description: 'Rope', charge: addMoney(price, -2.5) },
        { type: 'product', id: null, description: 'Discount', charge: -1.15 },
      ];
      const { success: iid } = await ok('invoice', { client_id: account.id, invoice_charges });
      // The invoice sets the price: a rope of 20 is billed at 17.50 with a discount of 1.15, so
      // 16.35 is charged.
      account.charged.set(id, addMoney(price, -3.65));
      // Calculated at each comparison, so that it follows later changes. Once the rope is deleted,
      // the invoice's total is expected to be 0.
      account.invoices.set(iid, () => account.charged.get(id) ?? 0);
      const next = random(3);
      if (next === 1) {
        await ok('delete_invoices', { ids: [iid] });
        // Without the invoice, the rope costs its own price again.
        account.charged.set(id, price);
        account.invoices.delete(iid);
      }
      if (next === 2) {
        await ok('product_management', { store_product_client_id: id, mode: 'delete' });
        account.charged.delete(id);
      }
    },
    // A class on that day, invoiced before it is reconciled. Sometimes, the reconciliation is undone.
    async (account) => {
      const { id: eid } = await save(owner, newClass({ date: today, time: '06:00', clients: [account.id] }));
      const [{ id: cid }] = await owner.get('client_invoice_events', { cid: account.id });
      const invoice_charges = [{ type: 'event', id: cid, description: 'Class', charge: 18 }];
      const { success: iid } = await ok('invoice', { client_id: account.id, invoice_charges });
      const amount = random(2) ? 20 : 12.5;
      await ok('reconcile_event_client', { eid, cid, reconcile_attendance: 'attended', amount });
      // The invoiced 18 is the upper limit: reconciling at 20 still charges 18, while 12.50 lowers
      // the charge and the invoice's total.
      const price = amount === 20 ? 18 : amount;
      account.charged.set(cid, price);
      account.invoices.set(iid, () => account.charged.get(cid) ?? 18);
      if (random(3)) return;
      await ok('unreconcile_event', { event_id: eid });
      // An undone booking is no longer charged, but its invoice shows 18 again. `open` keeps it
      // for when the client leaves.
      account.charged.delete(cid);
      account.open.add(cid);
    },
    (account) => storeCard(account, account.hasMoney ? NO_MONEY : GOOD),
    async (account) => {
      if (isStripe) return;
      const request = { client_id: account.id, cid: account.id };
      account.isSuspended = !account.isSuspended;
      if (account.isSuspended)
        return ok('manage_debitsuccess_suspension', { ...request, mode: 'add', effective_date: today });
      const { success } = await ok('manage_debitsuccess', { ...request, action: 'get' });
      const ds_schedule_id = success.ds_suspensions[1].ds_id;
      await ok('manage_debitsuccess_suspension', { ...request, mode: 'delete', ds_schedule_id });
    },
    // Retries a failed payment, which collects at most what is owed.
    async (account) => {
      const rows = await owner.get('recurring_payments', { cid: account.id });
      const list = Object.values<{ id: string; failed: 0 | 1 }>(rows[0].recurring_payments_list);
      const failed = list.find((period) => period.failed);
      if (!failed || !account.hasMoney || account.isSuspended) return;
      const amount = Math.min(WEEKLY, Math.max(0, account.owed));
      const { nothing_owed } = await ok('retry_charge', { item_id: failed.id });
      // Drops the oldest declined week, which must be the one of the first failed period in the
      // list. If nothing was owed, the week stays declined.
      if (!nothing_owed) account.declined.shift();
      account.pay(`${failed.id} ${today}`, amount);
    },
  ];

  /** Compares all pages with the expected amounts. */
  const compare = async () => {
    const balances: { client_id: string; owing?: number; incredit?: number }[] = await owner.get('balances');
    const summary = await owner.get('summary');
    const all = accounts.flatMap(({ paid }) => [...paid.values()]);
    const isThisMonth = ({ day }: { readonly day: string }) => day.slice(0, 7) === today.slice(0, 7);
    const earned = sum(all.filter(isThisMonth).map(({ amount }) => amount));
    assert.equal(Number(summary.earned_this_month), earned, `revenue on ${today}`);
    for (const account of accounts) {
      const clientSummary = await owner.get('clientsummary', { summary_client_id: account.id });
      // A client without a row in the balances is expected to owe nothing.
      const { owing = 0, incredit = 0 } = balances.find(({ client_id }) => client_id === account.id) ?? {};
      const request = { transaction_client_id: [account.id], limit: 1000 };
      const rows: { amount: number; is_payment?: 1 }[] = await owner.get('transactions', request);
      const charges = rows.filter(({ is_payment }) => !is_payment).map(({ amount }) => amount);
      const charged = sum(account.charged.values());
      assert.deepEqual(
        [Number(clientSummary.owing_reconciled), sum(charges), addMoney(owing, -incredit)],
        [charged, charged, account.owed],
        `${timezone}, ${account.id} on ${today}`,
      );
      for (const [iid, total] of account.invoices)
        assert.equal((await owner.get('invoice_history', { iid }))[0].total, total(), `#${iid} on ${today}`);
    }
  };

  return async (day: number) => {
    // The other business has played since, so the clock must be set to this zone before the first
    // request.
    zone = timezone;
    // Collects what is due, even if nobody does anything today.
    await owner.get('summary');
    for (const account of accounts.filter(({ isGone }) => !isGone)) {
      // Comes before today's charge, so that it judges the balance left by the previous day.
      account.settleDeclined(day);
      if (day % 7 === 0) {
        account.charged.set(`week ${day}`, WEEKLY);
        if (account.isSuspended) account.missed.push({ day, left: WEEKLY });
        else {
          // The current week is paid in full, even by a client in credit. Only missed and declined
          // weeks are limited to what is owed.
          if (account.hasMoney) account.pay(`week ${day}`, WEEKLY);
          else account.decline(day);
          account.missed = account.missed.filter((payment) => {
            const amount = Math.min(payment.left, Math.max(0, account.owed));
            // This runs on weekly days only. With nothing owed on day 14, the payment is kept; if
            // that is still so on day 21, it is dropped.
            if (!amount) return day - (payment.settledSince ??= day) < 7;
            payment.settledSince = undefined;
            if (!account.hasMoney) {
              account.decline(payment.day);
              return false;
            }
            // If only 15 is owed, 15 is paid and 24.95 stays open. The name has both days, so that
            // a later part doesn't overwrite this one.
            account.pay(`missed ${payment.day} ${day}`, amount);
            payment.left = addMoney(payment.left, -amount);
            return payment.left > 0;
          });
        }
      }
      // A week declined today isn't tried again here, as it already has the number of the current
      // card.
      account.collectDeclined(day);
      if (day && random(3) === 0) await randomEvents[random(randomEvents.length)]?.(account);
    }
    const [leaving] = accounts;
    if (day === 60 && leaving) {
      leaving.isGone = true;
      // Leaving charges the open bookings, so `owed` includes them from here on. With 50 in credit
      // and one booking, `owed` is -32, and the business confirms 18.
      for (const cid of leaving.open) leaving.charged.set(cid, 18);
      // The business confirms the amount owed, or else the new charges.
      const owing = Math.max(0, leaving.owed) || leaving.open.size * 18;
      const gone = await owner.removeClient(leaving.id, owing);
      assert.equal(gone.error, undefined);
    }
    if (day % 7 === 0 || day === DAYS) await compare();
  };
}

it('all balances are correct to the cent after a random quarter', async () => {
  const businesses = [
    await open('Australia/Sydney', 'stripe', 7),
    await open('America/Los_Angeles', 'debitsuccess', 11),
  ];
  // Both businesses play a day before the next begins, because they share one service and its
  // clock must not go back.
  for (let day = 0; day <= DAYS; day++) {
    // Counts in UTC from noon, so the clock changes in either zone can't skip or repeat a date.
    // Day 91 is 2026-05-04.
    today = new Date(START + day * 86_400_000).toISOString().slice(0, 10);
    for (const play of businesses) await play(day);
  }
});
