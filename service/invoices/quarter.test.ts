import assert from 'node:assert/strict';
import { after, it } from 'node:test';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Service } from '../core/context.ts';
import { momentIn } from '../core/dates.ts';
import { demoPassword } from '../demo/logins.ts';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

// Two businesses go through a quarter in which anything may happen on any day, late in their evening. Beside them stands what
// each client should have been charged and have paid.

const START = Date.UTC(2026, 1, 2, 12);
const DAYS = 91;
const [GOOD, NO_MONEY] = ['4242424242424242', '4000000000009995'];
const WEEKLY = 39.95;

let today = '2026-02-02';
let zone = 'Australia/Sydney';
let records: Service;
const now = () => momentIn(zone, `${today} 23:30:00`);
const service = await openService({ now, fill: (filled) => void (records = filled) });
after(() => service.close());

/** The same numbers each time. */
function dice(seed: number) {
  let state = seed;
  return (sides: number) => {
    state = (state * 48271) % 2147483647;
    return state % sides;
  };
}

const sum = (amounts: Iterable<number>) => addMoney(...amounts);

/** One client, and by a name each what they are charged and what they have paid. */
class Account {
  readonly id: string;
  readonly charged = new Map<string, number>();
  readonly paid = new Map<string, { readonly day: string; readonly amount: number }>();
  /** What each invoice comes to. */
  readonly invoices = new Map<string, () => number>();
  /** Places in classes that are still to be settled. */
  readonly open = new Set<string>();
  hasMoney = true;
  isSuspended = false;
  /** Weeks held by a suspension. They stay open until they are collected, or nothing has been owed for a week. */
  missed: { readonly day: number; left: number; settledSince?: number }[] = [];
  isGone = false;

  constructor(id: string) {
    this.id = id;
  }

  get owed(): number {
    return addMoney(sum(this.charged.values()), -sum([...this.paid.values()].map(({ amount }) => amount)));
  }

  pay(name: string, amount: number): void {
    if (amount > 0) this.paid.set(name, { day: today, amount });
  }
}

async function open(timezone: string, gateway: 'stripe' | 'debitsuccess', seed: number) {
  const isStripe = gateway === 'stripe';
  const roll = dice(seed);
  const login = { password: demoPassword, password_confirm: demoPassword };
  const names = { business_name: timezone, webaddr: `evening${seed}`, country_id: '36', currency: 'AUD' };
  const person = { first: 'Nora', last: 'Lane', email: `evening${seed}@example.com` };
  await service.visitor.set('register_business', { ...names, ...person, ...login, timezone });
  const owner: Visitor = await service.visitor.signIn(person.email);
  const [business] = records.accounts.businesses.where((one) => one.business_name === timezone);
  records.accounts.businesses.change(business?.id, { payment_gateway: gateway });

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

  const storeCard = async (one: Account, ccnumber: string) => {
    const client_id = one.id;
    one.hasMoney = ccnumber === GOOD;
    const card = { name: 'Ada', ccnumber, exp_month: 3, exp_year: 2031 };
    if (!isStripe) return ok('manage_debitsuccess', { client_id, action: 'add', ...card });
    const stripe_card_id = `tok_Visa_${ccnumber.slice(-4)}_03_2031_a1`;
    await ok('manage_stripe', { client_id, action: 'add', stripe_card_id });
    const { cards } = await ok('manage_stripe', { client_id, action: 'get' });
    for (const { id: card_id } of cards.slice(0, -1))
      await ok('manage_stripe', { client_id, action: 'delete', card_id });
  };
  const join = async (last: string) => {
    const one = new Account((await ok('client', { first: 'Ada', last, status: 'active' })).new_id);
    await storeCard(one, GOOD);
    const start = { client_id: one.id, membership_id, start_date: today, connect_rec_payment: 1 };
    await ok('assign_membership', { ...start, custom_fields: { owing: WEEKLY, ...terms } });
    return one;
  };
  const accounts = [await join('One'), await join('Two'), await join('Three'), await join('Four')];

  /** One more of the store's ropes, the newest first. */
  const rope = async (one: Account) => {
    const price = addMoney(10, roll(2000) / 100);
    const custom_fields = { owing: price, product_price: price };
    await ok('assign_product', { client_id: one.id, product_id, custom_fields });
    const [{ id }] = await owner.get('client_products', { client_id: one.id });
    one.charged.set(id, price);
    return { id, price };
  };
  const add = (one: Account, type: string, amount: number) =>
    ok('payment', { client_id: one.id, type, amount, date: today });

  const happenings: readonly ((one: Account) => Promise<unknown>)[] = [
    rope,
    async (one) => {
      const amount = addMoney(5, roll(9000) / 100);
      one.pay((await add(one, 'cash', amount)).success, amount);
    },
    // Taken from the card, and half of the time given back.
    async (one) => {
      if (!one.hasMoney) return;
      const type = isStripe ? 'stripe' : 'debitsuccess_credit_card';
      const { success: payment_id } = await add(one, type, 17.35);
      if (!isStripe || roll(2)) return one.pay(payment_id, 17.35);
      await ok('payment_refund', { payment_id });
    },
    // An agreed price with a discount, which may be taken back with the invoice, or the rope.
    async (one) => {
      const { id, price } = await rope(one);
      const invoice_charges = [
        { type: 'product', id, description: 'Rope', charge: addMoney(price, -2.5) },
        { type: 'product', id: null, description: 'Discount', charge: -1.15 },
      ];
      const { success: iid } = await ok('invoice', { client_id: one.id, invoice_charges });
      one.charged.set(id, addMoney(price, -3.65));
      one.invoices.set(iid, () => one.charged.get(id) ?? 0);
      const next = roll(3);
      if (next === 1) {
        await ok('delete_invoices', { ids: [iid] });
        one.charged.set(id, price);
        one.invoices.delete(iid);
      }
      if (next === 2) {
        await ok('product_management', { store_product_client_id: id, mode: 'delete' });
        one.charged.delete(id);
      }
    },
    // A class of that day, billed before it is settled, and sometimes undone.
    async (one) => {
      const { id: eid } = await save(owner, newClass({ date: today, time: '06:00', clients: [one.id] }));
      const [{ id: cid }] = await owner.get('client_invoice_events', { cid: one.id });
      const invoice_charges = [{ type: 'event', id: cid, description: 'Class', charge: 18 }];
      const { success: iid } = await ok('invoice', { client_id: one.id, invoice_charges });
      const amount = roll(2) ? 20 : 12.5;
      await ok('reconcile_event_client', { eid, cid, reconcile_attendance: 'attended', amount });
      const price = amount === 20 ? 18 : amount;
      one.charged.set(cid, price);
      one.invoices.set(iid, () => one.charged.get(cid) ?? 18);
      if (roll(3)) return;
      await ok('unreconcile_event', { event_id: eid });
      one.charged.delete(cid);
      one.open.add(cid);
    },
    (one) => storeCard(one, one.hasMoney ? NO_MONEY : GOOD),
    async (one) => {
      if (isStripe) return;
      const asked = { client_id: one.id, cid: one.id };
      one.isSuspended = !one.isSuspended;
      if (one.isSuspended)
        return ok('manage_debitsuccess_suspension', { ...asked, mode: 'add', effective_date: today });
      const { success } = await ok('manage_debitsuccess', { ...asked, action: 'get' });
      const ds_schedule_id = success.ds_suspensions[1].ds_id;
      await ok('manage_debitsuccess_suspension', { ...asked, mode: 'delete', ds_schedule_id });
    },
    // No more than is still owed.
    async (one) => {
      const rows = await owner.get('recurring_payments', { cid: one.id });
      const list = Object.values<{ id: string; failed: 0 | 1 }>(rows[0].recurring_payments_list);
      const failed = list.find((period) => period.failed);
      if (!failed || !one.hasMoney || one.isSuspended) return;
      const amount = Math.min(WEEKLY, Math.max(0, one.owed));
      await ok('retry_charge', { item_id: failed.id });
      one.pay(`${failed.id} ${today}`, amount);
    },
  ];

  /** What all the screens say. */
  const compare = async () => {
    const balances: { client_id: string; owing?: number; incredit?: number }[] = await owner.get('balances');
    const summary = await owner.get('summary');
    const all = accounts.flatMap(({ paid }) => [...paid.values()]);
    const isThisMonth = ({ day }: { readonly day: string }) => day.slice(0, 7) === today.slice(0, 7);
    const earned = sum(all.filter(isThisMonth).map(({ amount }) => amount));
    assert.equal(Number(summary.earned_this_month), earned, `revenue on ${today}`);
    for (const one of accounts) {
      const told = await owner.get('clientsummary', { summary_client_id: one.id });
      const { owing = 0, incredit = 0 } = balances.find(({ client_id }) => client_id === one.id) ?? {};
      const asked = { transaction_client_id: [one.id], limit: 1000 };
      const rows: { amount: number; is_payment?: 1 }[] = await owner.get('transactions', asked);
      const charges = rows.filter(({ is_payment }) => !is_payment).map(({ amount }) => amount);
      const charged = sum(one.charged.values());
      assert.deepEqual(
        [Number(told.owing_reconciled), sum(charges), addMoney(owing, -incredit)],
        [charged, charged, one.owed],
        `${timezone}, ${one.id} on ${today}`,
      );
      for (const [iid, total] of one.invoices)
        assert.equal((await owner.get('invoice_history', { iid }))[0].total, total(), `#${iid} on ${today}`);
    }
  };

  return async (day: number) => {
    zone = timezone;
    for (const one of accounts.filter(({ isGone }) => !isGone)) {
      if (day % 7 === 0) {
        one.charged.set(`week ${day}`, WEEKLY);
        if (one.isSuspended) one.missed.push({ day, left: WEEKLY });
        else {
          if (one.hasMoney) one.pay(`week ${day}`, WEEKLY);
          one.missed = one.missed.filter((held) => {
            const amount = Math.min(held.left, Math.max(0, one.owed));
            if (!amount) return day - (held.settledSince ??= day) < 7;
            held.settledSince = undefined;
            if (!one.hasMoney) return false;
            one.pay(`missed ${held.day} ${day}`, amount);
            held.left = addMoney(held.left, -amount);
            return held.left > 0;
          });
        }
      }
      if (day && roll(3) === 0) await happenings[roll(happenings.length)]?.(one);
    }
    const [leaving] = accounts;
    if (day === 60 && leaving) {
      leaving.isGone = true;
      for (const cid of leaving.open) leaving.charged.set(cid, 18);
      // The business is asked by what is owed, or else by what is charged now.
      const owing = Math.max(0, leaving.owed) || leaving.open.size * 18;
      const gone = await owner.ask('delete', 'client', { delete_id: leaving.id, owing_seen: owing });
      assert.equal(gone.error, undefined);
    }
    if (day % 7 === 0 || day === DAYS) await compare();
  };
}

it('agrees to the cent, whatever happens on whichever day', async () => {
  const businesses = [
    await open('Australia/Sydney', 'stripe', 7),
    await open('America/Los_Angeles', 'debitsuccess', 11),
  ];
  for (let day = 0; day <= DAYS; day++) {
    today = new Date(START + day * 86_400_000).toISOString().slice(0, 10);
    for (const play of businesses) await play(day);
  }
});
