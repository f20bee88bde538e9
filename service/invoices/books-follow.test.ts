import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import type { Service } from '../core/context.ts';
import { demoPassword } from '../demo/logins.ts';
import { newPayment, payments } from '../finances/ledger.ts';
import { firstOwner } from '../testing/business.ts';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

// Whatever becomes of a thing that an invoice bills, the invoice and the books say the same.

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let records: Service;
before(async () => {
  const fill = (filled: Service) => void (records = filled);
  service = await openService({ now: () => new Date(2026, 2, 10, 8), fill });
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

const own = (charge: number, description: string) => ({ type: 'product', id: null, description, charge });

/** A client of their own for each case, who is billed for what they have. */
class Billed {
  readonly id: string;
  readonly email: string;
  invoice = '';

  constructor(id: string, email: string) {
    this.id = id;
    this.email = email;
  }

  async ok(code: string, fields: object) {
    const reply = await owner.set(code, { client_id: this.id, ...fields });
    assert.equal(reply?.error ?? reply?.errors, undefined, code);
    return reply;
  }

  /** What can be billed, the latest first. */
  async lines(kind: 'event' | 'package' | 'product', prices: readonly number[] = []) {
    const rows = await owner.get(`client_invoice_${kind}s`, { cid: this.id, invoiced_filter: 'all' });
    return rows.map(({ id }: { id: string }, at: number) => ({
      ...{ type: kind, id, description: kind },
      charge: prices[at] ?? 20,
    }));
  }

  async bill(invoice_charges: readonly object[], fields: object = {}): Promise<string> {
    const { success } = await this.ok('invoice', { invoice_charges, bill_again: 1, ...fields });
    if (!this.invoice) this.invoice = success;
    return success;
  }

  /** What the invoice comes to, and what is owed. */
  async figures() {
    const [row] = await owner.get('invoice_history', { iid: this.invoice });
    const { amountdue, amountcredit } = await owner.get('clientsummary', { summary_client_id: this.id });
    return [row.total, Number(amountdue) - Number(amountcredit)];
  }

  book = (values: object = {}) => save(owner, newClass({ clients: [this.id], ...values }));

  async buy(kind: 'package' | 'product'): Promise<string> {
    const [{ id }] = await owner.get(`services_${kind}s`);
    await this.ok(`assign_${kind}`, { [`${kind}_id`]: id, custom_fields: { owing: 20, product_price: 20 } });
    const [held] = await owner.get(`client_${kind}s`, { client_id: this.id });
    return held.id;
  }
}

const PAST = { date: '2026-03-10', time: '06:00' };
const reconcile = (one: Billed, eid: string, cid: string, amount: number) =>
  one.ok('reconcile_event_client', { eid, cid, reconcile_attendance: 'attended', amount });

type Play = (one: Billed) => Promise<unknown>;
const CASES: Readonly<Record<string, readonly [invoice: number, owed: number, play: Play]>> = {
  'a place that its client has cancelled': [
    0,
    0,
    async (one) => {
      const { id: event_id } = await one.book();
      await one.bill(await one.lines('event'));
      const client = await service.visitor.signIn(one.email);
      assert.ok((await client.set('client_cancel_class_booking', { event_id })).success);
    },
  ],
  'a class that was removed': [
    5,
    5,
    async (one) => {
      const { id } = await one.book();
      await one.bill([...(await one.lines('event')), own(5, 'Towel')]);
      await owner.remove('event', id);
    },
  ],
  'what was billed for nothing, and then at its price again': [
    20,
    20,
    async (one) => {
      await one.buy('product');
      const invoice_id = await one.bill(await one.lines('product', [0]));
      assert.deepEqual(await one.figures(), [0, 0]);
      await one.bill(await one.lines('product', [20]), { invoice_id });
    },
  ],
  'a discount on what a later invoice bills again without it': [
    20,
    20,
    async (one) => {
      await one.buy('product');
      await one.bill([...(await one.lines('product', [20])), own(-5, 'Discount')]);
      assert.deepEqual(await one.figures(), [15, 15]);
      await one.bill(await one.lines('product', [20]));
    },
  ],
  'one thing on two invoices, of which the later one is removed': [
    15,
    15,
    async (one) => {
      await one.buy('product');
      await one.bill(await one.lines('product', [15]));
      const second = await one.bill(await one.lines('product', [12]));
      assert.deepEqual(await one.figures(), [12, 12]);
      await one.ok('delete_invoices', { ids: [second] });
    },
  ],
  'a place whose charge was corrected before its reconciliation was undone': [
    15,
    0,
    async (one) => {
      const { id: event_id } = await one.book(PAST);
      const [line] = await one.lines('event', [15]);
      await one.bill([line]);
      await reconcile(one, event_id, line.id, 20);
      const [{ charge_id }] = await owner.get('transactions', { transaction_client_id: [one.id] });
      await one.ok('client_charge', { charge_id, created: '2026-03-10', charge: 8 });
      assert.deepEqual(await one.figures(), [8, 8]);
      const [place] = await owner.get('clients_for_event_checkin', { checkin_event_id: event_id });
      assert.match(place.settled, /charged \$8\.00/);
      const { reconcile_events_clients: undone } = await owner.get('unreconcile_info', { event_id });
      assert.equal(undone[0].charged, 8);
      await one.ok('unreconcile_event', { event_id });
    },
  ],
  'an agreed price whose class was cancelled and brought back': [
    15,
    15,
    async (one) => {
      const { id: event_id } = await one.book(PAST);
      const [line] = await one.lines('event', [15]);
      await one.bill([line]);
      await one.ok('event_cancel', { event_id, uncancel: 0 });
      assert.deepEqual(await one.figures(), [0, 0]);
      await one.ok('event_cancel', { event_id, uncancel: 1 });
      await reconcile(one, event_id, line.id, 20);
    },
  ],
  'a package that was deleted and restored': [
    15,
    15,
    async (one) => {
      const package_client_id = await one.buy('package');
      await one.bill(await one.lines('package', [15]));
      await one.ok('package_management', { package_client_id, mode: 'delete' });
      assert.deepEqual(await one.figures(), [0, 0]);
      await one.ok('package_management', { package_client_id, mode: 'restore' });
    },
  ],
  'a discount on what was taken back since': [
    0,
    0,
    async (one) => {
      const store_product_client_id = await one.buy('product');
      await one.bill([...(await one.lines('product')), own(-12, 'Discount')]);
      assert.deepEqual(await one.figures(), [8, 8]);
      await one.ok('product_management', { store_product_client_id, mode: 'delete' });
    },
  ],
  'a dearer class whose invoice was left as it is': [
    20,
    20,
    async (one) => {
      const event = await one.book(PAST);
      const [line] = await one.lines('event');
      await one.bill([line]);
      await one.book({ ...PAST, eid: event.id, time: '07:00', class_rate: 30 });
      const [row] = await owner.get('invoice_history', { iid: one.invoice });
      assert.equal(row.listitem[0].description, 'event');
      await reconcile(one, event.id, line.id, 30);
    },
  ],
  'what a child has left on the account of the family': [
    15,
    15,
    async (one) => {
      await owner.set('add_family_account', { parent_client_id: one.id, first: 'Mia', last: 'Test' });
      const family = await owner.get('get_list_family_accounts', { client_id: one.id });
      const { id: child } = family.find(({ first }: { first: string }) => first === 'Mia');
      const { id: event_id } = await save(owner, newClass({ ...PAST, clients: [child] }));
      await one.ok('finish_event_reconcile', { event_id });
      const removal = { delete_id: child, owing_seen: 20 };
      assert.equal((await owner.ask('delete', 'delete_family_account', removal)).error, undefined);
      const [line] = await one.lines('event', [15]);
      const items = await owner.get('invoice_items', { cid: one.id, events_ids: [line.id] });
      assert.match(items[0].description, /Circuit, 10 March 2026, 6:00 am, Mia Test/);
      await one.bill([line]);
    },
  ],
  'what somebody who was removed still owes': [
    15,
    15,
    async (one) => {
      await one.book(PAST);
      const removal = { delete_id: one.id, owing_seen: 20 };
      assert.equal((await owner.ask('delete', 'client', removal)).error, undefined);
      await one.bill(await one.lines('event', [15]));
    },
  ],
  'a charge that was removed before its class was reconciled': [
    0,
    0,
    async (one) => {
      await one.ok('payment', { type: 'cash', date: '2026-03-10', amount: 20 });
      const { id: event_id } = await save(owner, newClass({ ...PAST, time: '09:00' }));
      const client = await service.visitor.signIn(one.email);
      const paid = { event_id, mode: 'pay_with_incredit' };
      assert.ok((await client.set('client_do_class_booking', paid)).success);
      await one.bill(await one.lines('event'));
      const rows = await owner.get('transactions', { transaction_client_id: [one.id] });
      await owner.remove('client_charge', rows.find((row: { is_payment?: 1 }) => !row.is_payment).charge_id);
      await one.ok('finish_event_reconcile', { event_id });
      await one.ok('client_charge', { created: '2026-03-10', charge: 20 });
    },
  ],
};

async function newClient(place: number | string): Promise<Billed> {
  const email = `billed${place}@example.com`;
  const person = { first: 'Ada', last: `No. ${place}`, status: 'active', password: demoPassword, email };
  const { new_id } = await owner.set('client', { ...person, is_not_suspended_account: 1 });
  return new Billed(new_id, email);
}

it('an invoice is paid once, also from a bank that takes its days, and not when nothing is left on it', async () => {
  const one = await newClient('paid');
  const { id } = await one.book();
  const iid = await one.bill(await one.lines('event'));
  const read = async () => (await owner.get('invoice_history', { iid }))[0];
  const context = firstOwner(records);
  const values = { client_id: one.id, date: '2026-03-10 08:00:00', type: 'gocardless', status: 'pending' };
  const pid = payments(context).add(newPayment({ ...values, amount: 20 })).id;
  await one.ok('assign_payment', { iid, pid });
  const { paid, on_its_way, status } = await read();
  assert.deepEqual([paid, on_its_way, status], [0, 20, 'Not paid']);
  assert.match((await owner.get('invoice_payments', { iid }))[0].type, /on its way/);
  const { success: second } = await one.ok('payment', { type: 'cash', date: '2026-03-10', amount: 20 });
  assert.match((await owner.set('assign_payment', { iid, pid: second })).error, /more than what is owed/);
  payments(context).change(pid, { status: '' });
  assert.equal((await read()).status, 'Paid');
  const refund = { refunded: 1, refunded_amount: 20, refunded_on: '2026-03-11 08:00:00' } as const;
  payments(context).change(pid, refund);
  const [{ amount, status: word, refunded_tooltip }] = await owner.get('invoice_payments', { iid });
  assert.deepEqual([amount, word, (await read()).status], [20, 'refunded', 'Not paid']);
  assert.match(refunded_tooltip, /\$20\.00 has been refunded on 11 Mar 2026/);
  payments(context).remove(pid);
  await owner.remove('event', id);
  assert.deepEqual([(await read()).total, (await read()).status], [0, '']);
});

describe('an invoice and the books agree on', () => {
  for (const [place, [what, [invoice, owed, play]]] of Object.entries(CASES).entries())
    it(what, async () => {
      const one = await newClient(place);
      await play(one);
      assert.deepEqual(await one.figures(), [invoice, owed]);
    });
});
