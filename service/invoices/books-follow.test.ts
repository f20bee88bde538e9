/*
 * Opens one service with a fixed clock and checks that invoice totals, client balances and
 * payments still agree after bookings, products and charges change. Each case works on a new
 * client, so no case sees the bookings or debts of another. A `Billed` object ties that client to
 * the first invoice it bills, sends the owner's requests and reads both figures back. One loop at
 * the end runs the table of cases, each a play followed by a comparison with its expected pair.
 * The three longer tests before it follow single payments through several invoices instead.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import type { Service } from '../core/context.ts';
import { demoPassword } from '../demo/logins.ts';
import { newPayment, payments } from '../finances/ledger.ts';
import { firstOwner } from '../testing/business.ts';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

// Whatever happens to an item on an invoice, the invoice total and the client's balance agree.

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
/**
 * Filled by the callback given to `openService`, so that a test can write to the ledger without
 * going through a request.
 */
let records: Service;
before(async () => {
  const fill = (filled: Service) => void (records = filled);
  // Months count from 0, so the clock stands at 8:00 on 10 March 2026. The dates and times in the
  // cases are chosen around this moment.
  service = await openService({ now: () => new Date(2026, 2, 10, 8), fill });
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

/**
 * The null id marks a custom line that stands for no stored item. Its charge can be negative,
 * which makes it a discount.
 */
const own = (charge: number, description: string) => ({ type: 'product', id: null, description, charge });

/** A new client for each case, with an invoice for their items. */
class Billed {
  readonly id: string;
  readonly email: string;
  /**
   * The number of the first invoice, or empty until there is one. Later invoices don't replace it.
   */
  invoice = '';

  constructor(id: string, email: string) {
    this.id = id;
    this.email = email;
  }

  /**
   * Sends a request as the owner and fails the test, naming the code, if the reply has an error.
   * `fields` come last, so they can override the client's id.
   */
  async ok(code: string, fields: object) {
    const reply = await owner.set(code, { client_id: this.id, ...fields });
    assert.equal(reply?.error ?? reply?.errors, undefined, code);
    return reply;
  }

  /** Invoice lines for the client's items, latest first. */
  async lines(kind: 'event' | 'package' | 'product', prices: readonly number[] = []) {
    const rows = await owner.get(`client_invoice_${kind}s`, { cid: this.id, invoiced_filter: 'all' });
    // Prices go by position: with [15], the latest item costs 15 and others fall back to 20. A
    // price of 0 is kept, because `??` only replaces a missing one.
    return rows.map(({ id }: { id: string }, index: number) => ({
      type: kind,
      id,
      description: kind,
      charge: prices[index] ?? 20,
    }));
  }

  /**
   * `fields` can carry the `invoice_id` of an invoice to save again. The result is the invoice
   * number from the reply.
   */
  async bill(invoice_charges: readonly object[], fields: object = {}): Promise<string> {
    const { success } = await this.ok('invoice', { invoice_charges, bill_again: 1, ...fields });
    // `figures` keeps reading the first invoice, even after a case bills a second one.
    if (!this.invoice) this.invoice = success;
    return success;
  }

  /** The invoice total, and the amount that the client owes. */
  async figures() {
    const [row] = await owner.get('invoice_history', { iid: this.invoice });
    const { amountdue, amountcredit } = await owner.get('clientsummary', { summary_client_id: this.id });
    // Credit counts against the debt, so the second figure is below 0 for a client who has paid
    // too much. It covers the whole client, not just this invoice.
    return [row.total, Number(amountdue) - Number(amountcredit)];
  }

  /**
   * Given an `eid`, this saves an existing class again. The values come last, so `clients: []`
   * takes this client off it.
   */
  book = (values: object = {}) => save(owner, newClass({ clients: [this.id], ...values }));

  /**
   * Assigns the first package or product on offer at a price of 20, and returns the id of what the
   * client now has. It reads the first row, so it suits a client who has bought nothing else of
   * that kind.
   */
  async buy(kind: 'package' | 'product'): Promise<string> {
    const [{ id }] = await owner.get(`services_${kind}s`);
    await this.ok(`assign_${kind}`, { [`${kind}_id`]: id, custom_fields: { owing: 20, product_price: 20 } });
    const [holding] = await owner.get(`client_${kind}s`, { client_id: this.id });
    return holding.id;
  }
}

/**
 * Two hours before the fixed clock, so a class at this time has begun and can be reconciled.
 */
const PAST = { date: '2026-03-10', time: '06:00' };
/**
 * Here `cid` is the id of an invoice line's item, not of the client. The cases send the class's
 * price as the amount and expect the price on the invoice to win.
 */
const reconcile = (billed: Billed, eid: string, cid: string, amount: number) =>
  billed.ok('reconcile_event_client', { eid, cid, reconcile_attendance: 'attended', amount });

type Play = (billed: Billed) => Promise<unknown>;
/**
 * Each case gives the expected total of its first invoice, the expected debt, and the steps that
 * lead there. The figures are compared after the last step.
 */
const CASES: Readonly<Record<string, readonly [invoice: number, owed: number, play: Play]>> = {
  'a booking cancelled by its client': [
    0,
    0,
    async (billed) => {
      const { id: event_id } = await billed.book();
      await billed.bill(await billed.lines('event'));
      const client = await service.visitor.signIn(billed.email);
      assert.ok((await client.set('client_cancel_class_booking', { event_id })).success);
    },
  ],
  'a class booked again after its client cancelled it': [
    15,
    0,
    async (billed) => {
      const { id: event_id } = await billed.book();
      await billed.bill(await billed.lines('event', [15]));
      const client = await service.visitor.signIn(billed.email);
      assert.ok((await client.set('client_cancel_class_booking', { event_id })).success);
      // The booking is back, and so is the 15 it was billed at, not the default of 20.
      await billed.ok('clients_event', { event_id, client_ids: [billed.id] });
    },
  ],
  'a class whose client was removed without updating its two invoices': [
    15,
    15,
    async (billed) => {
      const { id: event_id } = await billed.book();
      // The same booking is on two invoices at 15 each, yet the client is expected to owe 15 once,
      // not 30.
      for (let copy = 0; copy < 2; copy++) await billed.bill(await billed.lines('event', [15]));
      await billed.ok('event_cancel_booking_clients', { event_id, clients_ids: [billed.id] });
    },
  ],
  'classes whose client was removed, and then the invoice or its line': [
    5,
    5,
    async (billed) => {
      const classes = [await billed.book({ date: '2026-03-17' }), await billed.book({ date: '2026-03-18' })];
      const [one, other] = await billed.lines('event');
      // This invoice is 20 + 5 = 25 and the next one 20, so the client owes 45 in all.
      await billed.bill([one, own(5, 'Towel')]);
      const second = await billed.bill([other]);
      for (const { id } of classes)
        await billed.ok('event_cancel_booking_clients', { event_id: id, clients_ids: [billed.id] });
      await owner.remove('event', classes[0].id);
      // Neither removing the client from both classes nor deleting one of the classes may change
      // what was billed.
      assert.deepEqual(await billed.figures(), [25, 45]);
      // Saving without the class takes 20 off the debt, and deleting the second invoice takes off
      // another 20: 45 - 20 - 20 = 5, the towel alone.
      await billed.bill([own(5, 'Towel')], { invoice_id: billed.invoice });
      await billed.ok('delete_invoices', { ids: [second] });
    },
  ],
  'a class whose client was removed by mistake': [
    15,
    15,
    async (billed) => {
      const { id: eid } = await billed.book(PAST);
      const [line] = await billed.lines('event', [15]);
      await billed.bill([line]);
      // The first save takes the client off the class and the second puts them back.
      await billed.book({ ...PAST, eid, clients: [] });
      await billed.book({ ...PAST, eid });
      // The line's id was read before the removal, so the booking has to be found under its old
      // id, with its price of 15.
      await reconcile(billed, eid, line.id, 20);
    },
  ],
  'weekly classes that were changed to another weekday': [
    45,
    0,
    async (billed) => {
      const weekly = { date: '2026-03-17', repeat_type: 'weekly', repeat_end: '2026-04-02' };
      // 17 March 2026 is a Tuesday, so the series has classes on 17, 24 and 31 March.
      const { id: eid } = await billed.book({ ...weekly, repeat_days: [2] });
      await billed.bill(await billed.lines('event', [15, 15, 15]));
      // Thursdays up to 2 April are 19 and 26 March and 2 April. There are three classes again, so
      // each keeps its 15 and the total stays 45.
      const changed = { ...weekly, eid, editmode: 'all', allow_recurring_editing: 1, repeat_days: [4] };
      await billed.book({ ...changed, clients_seen: [billed.id] });
    },
  ],
  'weekly classes that a shorter series no longer has': [
    15,
    0,
    async (billed) => {
      const weekly = { date: '2026-03-17', repeat_type: 'weekly' };
      const { id: eid } = await billed.book({ ...weekly, repeat_end: '2026-04-02' });
      await billed.bill(await billed.lines('event', [15, 15, 15]));
      // The series now ends on 18 March, which leaves only the class on 17 March: 15 of the 45
      // remains.
      await billed.book({
        ...weekly,
        eid,
        editmode: 'all',
        repeat_end: '2026-03-18',
        clients_seen: [billed.id],
      });
    },
  ],
  // The question about invoices only appears if the opened class is on one.
  'weekly classes whose client was removed, if the first one was not invoiced': [
    0,
    0,
    async (billed) => {
      const weekly = { date: '2026-03-17', repeat_type: 'weekly', repeat_end: '2026-04-02' };
      const { id: eid } = await billed.book(weekly);
      await billed.bill((await billed.lines('event')).slice(1));
      // Two of the three classes were billed, 40 in all. Saving the whole series without clients
      // has to bring that to 0.
      await billed.book({ ...weekly, eid, editmode: 'all', clients: [], clients_seen: [billed.id] });
    },
  ],
  'a deleted class': [
    5,
    5,
    async (billed) => {
      const { id } = await billed.book();
      await billed.bill([...(await billed.lines('event')), own(5, 'Towel')]);
      // The class takes its 20 with it, and the towel's 5 stays on the invoice and in the debt.
      await owner.remove('event', id);
    },
  ],
  'an item billed for free, and then at its price again': [
    20,
    20,
    async (billed) => {
      await billed.buy('product');
      const invoice_id = await billed.bill(await billed.lines('product', [0]));
      assert.deepEqual(await billed.figures(), [0, 0]);
      // With `invoice_id` this saves the same invoice again, so the price of 0 is replaced and no
      // second invoice appears.
      await billed.bill(await billed.lines('product', [20]), { invoice_id });
    },
  ],
  'a discounted item that a later invoice bills at its full price': [
    20,
    20,
    async (billed) => {
      await billed.buy('product');
      await billed.bill([...(await billed.lines('product', [20])), own(-5, 'Discount')]);
      assert.deepEqual(await billed.figures(), [15, 15]);
      // The product now counts as billed by the later invoice, so the first one has nothing left
      // to discount. Its -5 is dropped and its total rises from 15 to 20.
      await billed.bill(await billed.lines('product', [20]));
    },
  ],
  'an item on two invoices after the later one is removed': [
    15,
    15,
    async (billed) => {
      await billed.buy('product');
      await billed.bill(await billed.lines('product', [15]));
      const second = await billed.bill(await billed.lines('product', [12]));
      // The first invoice shows the price from the later one, 12. Once that is deleted, its own 15
      // applies again.
      assert.deepEqual(await billed.figures(), [12, 12]);
      await billed.ok('delete_invoices', { ids: [second] });
    },
  ],
  'a booking with a corrected charge after undoing its reconciliation': [
    15,
    0,
    async (billed) => {
      const { id: event_id } = await billed.book(PAST);
      const [line] = await billed.lines('event', [15]);
      await billed.bill([line]);
      await reconcile(billed, event_id, line.id, 20);
      const [{ charge_id }] = await owner.get('transactions', { transaction_client_id: [billed.id] });
      // The correction to 8 has to reach the invoice, the balance, the check-in list and the
      // details for undoing, which the next steps read in turn.
      await billed.ok('client_charge', { charge_id, created: '2026-03-10', charge: 8 });
      assert.deepEqual(await billed.figures(), [8, 8]);
      const [spot] = await owner.get('clients_for_event_checkin', { checkin_event_id: event_id });
      assert.match(spot.settled, /charged \$8\.00/);
      const { reconcile_events_clients: undone } = await owner.get('unreconcile_info', { event_id });
      assert.equal(undone[0].charged, 8);
      // Undoing the reconciliation also ends the correction: the invoice goes back to the billed
      // 15, and nothing is owed.
      await billed.ok('unreconcile_event', { event_id });
    },
  ],
  'an agreed price for a class that was cancelled and reinstated': [
    15,
    15,
    async (billed) => {
      const { id: event_id } = await billed.book(PAST);
      const [line] = await billed.lines('event', [15]);
      await billed.bill([line]);
      // The same request cancels with `uncancel: 0` and reinstates with 1. In between, both
      // figures are 0.
      await billed.ok('event_cancel', { event_id, uncancel: 0 });
      assert.deepEqual(await billed.figures(), [0, 0]);
      await billed.ok('event_cancel', { event_id, uncancel: 1 });
      // The amount sent is 20, but the 15 agreed on the invoice has to survive the cancellation.
      await reconcile(billed, event_id, line.id, 20);
    },
  ],
  'a deleted and restored package': [
    15,
    15,
    async (billed) => {
      const package_client_id = await billed.buy('package');
      await billed.bill(await billed.lines('package', [15]));
      await billed.ok('package_management', { package_client_id, mode: 'delete' });
      assert.deepEqual(await billed.figures(), [0, 0]);
      // Restoring has to bring back the billed 15, not the 20 of the purchase.
      await billed.ok('package_management', { package_client_id, mode: 'restore' });
    },
  ],
  'a discount on a product that was later returned': [
    0,
    0,
    async (billed) => {
      const store_product_client_id = await billed.buy('product');
      await billed.bill([...(await billed.lines('product')), own(-12, 'Discount')]);
      assert.deepEqual(await billed.figures(), [8, 8]);
      // Without the product there is nothing to discount, so the -12 is dropped too. Otherwise the
      // invoice would be at -12.
      await billed.ok('product_management', { store_product_client_id, mode: 'delete' });
    },
  ],
  'a class whose price rose without updating the invoice': [
    20,
    20,
    async (billed) => {
      const event = await billed.book(PAST);
      const [line] = await billed.lines('event');
      await billed.bill([line]);
      await billed.book({ ...PAST, eid: event.id, time: '07:00', class_rate: 30 });
      const [row] = await owner.get('invoice_history', { iid: billed.invoice });
      // 'event' is the text that `lines` gave the item, so moving the class to 7:00 must not have
      // rewritten the line.
      assert.equal(row.listitem[0].description, 'event');
      // The class now costs 30 and 30 is sent, but the invoice still says 20.
      await reconcile(billed, event.id, line.id, 30);
    },
  ],
  "a removed child's class on the family's account": [
    15,
    15,
    async (billed) => {
      await owner.set('add_family_account', { parent_client_id: billed.id, first: 'Mia', last: 'Test' });
      const family = await owner.get('get_list_family_accounts', { client_id: billed.id });
      const { id: child } = family.find(({ first }: { first: string }) => first === 'Mia');
      const { id: event_id } = await save(owner, newClass({ ...PAST, clients: [child] }));
      await billed.ok('finish_event_reconcile', { event_id });
      const removal = { delete_id: child, owing_seen: 20 };
      assert.equal((await owner.ask('delete', 'delete_family_account', removal)).error, undefined);
      // The child was booked, not the parent. After the child's removal, the class has to be
      // listed among the parent's items.
      const [line] = await billed.lines('event', [15]);
      const items = await owner.get('invoice_items', { cid: billed.id, events_ids: [line.id] });
      // The text offered for a new line still names the child who is gone.
      assert.match(items[0].description, /Circuit, 10 March 2026, 6:00 am, Mia Test/);
      await billed.bill([line]);
    },
  ],
  "a removed client's debt": [
    15,
    15,
    async (billed) => {
      await billed.book(PAST);
      const removal = { delete_id: billed.id, owing_seen: 20 };
      assert.equal((await owner.ask('delete', 'client', removal)).error, undefined);
      // The client is already removed when the invoice is made. Billing the class at 15 also
      // lowers the debt from 20 to 15.
      await billed.bill(await billed.lines('event', [15]));
    },
  ],
  'a class whose charge was removed before it was reconciled': [
    0,
    0,
    async (billed) => {
      await billed.ok('payment', { type: 'cash', date: '2026-03-10', amount: 20 });
      // 9:00 is an hour after the fixed clock, so the client can still book this class.
      const { id: event_id } = await save(owner, newClass({ ...PAST, time: '09:00' }));
      const client = await service.visitor.signIn(billed.email);
      const paid = { event_id, mode: 'pay_with_incredit' };
      assert.ok((await client.set('client_do_class_booking', paid)).success);
      await billed.bill(await billed.lines('event'));
      const rows = await owner.get('transactions', { transaction_client_id: [billed.id] });
      // The list holds the payment as well as the charge, and only the charge is to be removed.
      await owner.remove('client_charge', rows.find((row: { is_payment?: 1 }) => !row.is_payment).charge_id);
      await billed.ok('finish_event_reconcile', { event_id });
      // This charge uses up the payment of 20. If reconciling had charged for the class again, the
      // client would owe 20 instead of 0.
      await billed.ok('client_charge', { created: '2026-03-10', charge: 20 });
    },
  ],
};

/**
 * The label goes into the email address and the name, so it has to differ for each client of the
 * shared service.
 */
async function newClient(label: number | string): Promise<Billed> {
  const email = `billed${label}@example.com`;
  const person = { first: 'Ada', last: `No. ${label}`, status: 'active', password: demoPassword, email };
  const { new_id } = await owner.set('client', { ...person, is_not_suspended_account: 1 });
  return new Billed(new_id, email);
}

it('an invoice is paid only once, even if a bank payment is still pending', async () => {
  const billed = await newClient('paid');
  const { id } = await billed.book();
  const iid = await billed.bill(await billed.lines('event'));
  const read = async () => (await owner.get('invoice_history', { iid }))[0];
  const context = firstOwner(records);
  const values = { client_id: billed.id, date: '2026-03-10 08:00:00', type: 'gocardless', status: 'pending' };
  // The payment is written straight to the ledger, so that the test can set and later clear its
  // pending status.
  const pid = payments(context).add(newPayment({ ...values, amount: 20 })).id;
  await billed.ok('assign_payment', { iid, pid });
  const { paid, on_its_way, status } = await read();
  // A pending payment counts as on its way, not as paid, so the invoice stays unpaid.
  assert.deepEqual([paid, on_its_way, status], [0, 20, 'Not paid']);
  assert.match((await owner.get('invoice_payments', { iid }))[0].type, /on its way/);
  const { view } = await owner.get('invoice_history_view', { iid });
  assert.match(view, /On its way.*20\.00.*Amount due.*AUD 0\.00/);
  const { success: second } = await billed.ok('payment', { type: 'cash', date: '2026-03-10', amount: 20 });
  // The pending 20 already covers the invoice, so there is no room for a second payment, although
  // the status is still 'Not paid'.
  assert.match((await owner.set('assign_payment', { iid, pid: second })).error, /more than the amount owed/);
  // Without the pending status, the payment counts as received.
  payments(context).change(pid, { status: '' });
  assert.equal((await read()).status, 'Paid');
  const refund = { refunded: 1, refunded_amount: 20, refunded_on: '2026-03-11 08:00:00' } as const;
  payments(context).change(pid, refund);
  const [{ amount, status: word, refunded_tooltip }] = await owner.get('invoice_payments', { iid });
  // The refunded payment stays listed with its 20, but no longer pays the invoice.
  assert.deepEqual([amount, word, (await read()).status], [20, 'refunded', 'Not paid']);
  assert.match(refunded_tooltip, /\$20\.00 was refunded on 11 Mar 2026/);
  payments(context).remove(pid);
  await owner.remove('event', id);
  // With its only item gone, the invoice has a total of 0 and a blank status, neither paid nor
  // unpaid.
  assert.deepEqual([(await read()).total, (await read()).status], [0, '']);
});

it('the next invoice can use what is left of a payment, again after each cancelled class', async () => {
  const billed = await newClient('rest');
  const booked = [await billed.book(), await billed.book({ time: '20:00' })];
  // Two classes at 20 and a plan at 40 make 80, exactly the payment below.
  const first = await billed.bill([...(await billed.lines('event')), own(40, 'Plan')]);
  const next = await billed.bill([own(80, 'Next plan')]);
  const { success: pid } = await billed.ok('payment', { type: 'cash', date: '2026-03-10', amount: 80 });
  // Gives the amounts paid on both invoices, then the text of each payment that can still be
  // assigned. Two entries mean that nothing is left of the payment.
  const state = async () => {
    const rows = await Promise.all([first, next].map((iid) => owner.get('invoice_history', { iid })));
    const offered = await owner.get('invoice_assign_payments', { client_id: billed.id });
    return [...rows.map(([{ paid }]) => paid), ...offered.map((row: Record<string, string>) => row['type'])];
  };
  await billed.ok('assign_payment', { iid: first, pid });
  assert.deepEqual(await state(), [80, 0]);
  for (const [index, { id: event_id }] of booked.entries()) {
    // What the next invoice has taken in earlier rounds: 0, then 20. The first invoice drops to
    // 60, then 40, and the freed 20 moves over each time.
    const used = index * 20;
    await billed.ok('event_cancel_booking_clients', {
      event_id,
      clients_ids: [billed.id],
      update_invoices: 1,
    });
    assert.deepEqual(await state(), [60 - used, used, 'Cash, part of $80.00']);
    // The second request repeats the first one.
    for (let request = 0; request < 2; request++) await billed.ok('assign_payment', { iid: next, pid });
    assert.deepEqual(await state(), [60 - used, used + 20]);
  }
  await billed.ok('clients_event', { event_id: booked[0]?.id, client_ids: [billed.id] });
  // The class is back on the first invoice, but the other 40 is in use on the next one and isn't
  // taken back.
  assert.deepEqual(await state(), [40, 40]);
  // Once the first invoice is gone, the next one can use all of it.
  await billed.ok('delete_invoices', { ids: [first] });
  await billed.ok('assign_payment', { iid: next, pid });
  assert.equal((await owner.get('invoice_history', { iid: next }))[0].paid, 80);
});

it('what is left of a payment pays the next invoices in parts, even if one of them is cancelled', async () => {
  const billed = await newClient('parts');
  const { success: pid } = await billed.ok('payment', { type: 'cash', date: '2026-03-10', amount: 80 });
  const iids: string[] = [];
  const paid = () =>
    Promise.all(iids.map(async (iid) => (await owner.get('invoice_history', { iid }))[0].paid));
  // Bills the lines, notes the amount offered, then assigns the payment. The number is added
  // before `paid` runs, so the result ends with the new invoice.
  const payFor = async (lines: readonly object[]) => {
    const iid = await billed.bill(lines);
    const [{ amount }] = await owner.get('invoice_assign_payments', { client_id: billed.id, iid });
    await billed.ok('assign_payment', { iid, pid });
    iids.push(iid);
    return [amount, ...(await paid())];
  };
  const cancel = (event_id: string) =>
    billed.ok('event_cancel_booking_clients', { event_id, clients_ids: [billed.id], update_invoices: 1 });

  const { id: first } = await billed.book({ class_rate: 60 });
  // 60 + 20 uses the whole 80. Cancelling the class then frees 60 of it.
  assert.deepEqual(await payFor([...(await billed.lines('event', [60])), own(20, 'Plan')]), ['$80.00', 80]);
  await cancel(first);
  const { id: second } = await billed.book();
  // 60 is free, but this invoice is only for 20, so only 20 is offered.
  assert.deepEqual(await payFor(await billed.lines('event')), ['$20.00', 20, 20]);
  await cancel(second);
  // The first invoice keeps 20 and the cancelled one 0, so 60 is left for an invoice of 90.
  assert.deepEqual(await payFor([own(90, 'Plan')]), ['$60.00', 20, 0, 60]);
  await billed.ok('clients_event', { event_id: second, client_ids: [billed.id] });
  // The second class is booked again, but 20 + 60 has used up the payment, so its invoice stays at
  // 0.
  assert.deepEqual(await paid(), [20, 0, 60]);
});

describe("an invoice and the client's balance agree on", () => {
  // The index serves as the label of the case's client, which keeps the email addresses apart.
  for (const [index, [what, [invoice, owed, play]]] of Object.entries(CASES).entries())
    it(what, async () => {
      const billed = await newClient(index);
      await play(billed);
      assert.deepEqual(await billed.figures(), [invoice, owed]);
    });
});
