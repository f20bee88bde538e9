/*
 * Runs the service's invoice requests from end to end, signed in as the owner, two clients and a
 * trainer with few rights, and checks both the replies and what later reads show. One service is
 * opened for the whole run, so invoices and payments that a test leaves behind are still there for
 * those after it, and the tests that change the tax or the business name put it back at their end.
 * Time is the variable `now`, which the service reads through a function, so a test moves the
 * clock by assigning it. Requests are mostly built with `line` and `draft`, saved with `bill`, and
 * read back with `find`.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import type { Service } from '../core/context.ts';
import { demoPassword } from '../demo/logins.ts';
import { payments } from '../finances/ledger.ts';
import { firstOwner } from '../testing/business.ts';
import { unchangedEvent, newClass, save } from '../testing/events.ts';
import { pagesOf } from '../testing/pdf.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

/**
 * The fields of an `invoice_history` row that the tests can read. `id` is the invoice's number as
 * text, the same value that requests take as `iid`, and not the id it is stored under.
 */
interface Row {
  readonly id: string;
  readonly client_id: string;
  readonly total: number;
  readonly paid: number;
  readonly status: string;
  readonly email_status: string;
  readonly tax_rate: number;
  readonly listitem: readonly { readonly charge: number; readonly description: string }[];
}

let service: Awaited<ReturnType<typeof openService>>;
/**
 * Set by the `fill` callback while the service opens. It lets a test change the ledger directly,
 * as the one with a refund does.
 */
let records: Service;
let owner: Visitor;
let client: Visitor;
let client_id: string;
/**
 * Months count from zero, so this is 10 March at 8:00, the moment that `draft` and `pay` also use
 * as their date.
 */
let now = new Date(2026, 2, 10, 8);
let other_id: string;

// The sign-ins have to come first, as the list of clients is read as the owner. A client that
// isn't found gives an empty id here instead of an error.
before(async () => {
  service = await openService({ now: () => now, fill: (filled) => (records = filled) });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  const clients: { id: string; email: string }[] = await owner.get('clients');
  client_id = clients.find(({ email }) => email === 'client@example.com')?.id ?? '';
  other_id = clients.find(({ email }) => email === 'aaliyah.brooks@example.com')?.id ?? '';
});
after(() => service.close());

/**
 * A line of the invoice's own, as its `id` is null. `charge` may be anything, so that tests can
 * send text or an unreadable amount. `fields` comes last and wins, so spreading an offered item
 * into it turns this into a line for that item.
 */
const line = (charge: unknown, fields: object = {}) => ({
  id: null,
  type: 'product',
  description: 'Plan',
  charge,
  ...fields,
});
/**
 * Tax is included in the charges, so the total is simply their sum. `fields` can replace any part,
 * and with `invoice_id` the same request edits an existing invoice.
 */
const draft = (invoice_charges: readonly object[], fields: object = {}) => ({
  client_id,
  invoice_date: '2026-03-10 08:00:00',
  due_date: '2026-03-24',
  tax_deduct_type: 'inclusive',
  invoice_charges,
  ...fields,
});
/**
 * Searching by number also finds longer numbers that contain it, so this relies on the exact match
 * being listed first. For a removed invoice it gives undefined only as long as no other number
 * contains its digits.
 */
const find = async (iid: string): Promise<Row | undefined> =>
  (await owner.get('invoice_history', { iid }))[0];
/**
 * When an invoice is saved, `success` holds its number, which the tests pass on as `iid`. Refused
 * requests have an `error` instead, so tests that expect one call `owner.set` themselves.
 */
async function bill(...lines: readonly object[]): Promise<string> {
  return (await owner.set('invoice', draft(lines))).success;
}
/**
 * Records a payment without assigning it to an invoice, and returns its id.
 */
const pay = async (amount: number): Promise<string> =>
  (await owner.set('payment', { client_id, date: '2026-03-10 08:00:00', amount, type: 'cash' })).success;

describe('invoices', () => {
  it('have consecutive numbers, even after one is removed', async () => {
    // The two are awaited one after the other, so the second surely gets the later number.
    const [first, second] = [await bill(line(10)), await bill(line(10))];
    assert.equal(Number(second), Number(first) + 1);
    await owner.set('delete_invoices', { ids: [second] });
    assert.equal(await find(second), undefined);
    // The removed number isn't given out again: after 7 and 8, with 8 removed, the next is 9.
    assert.equal(Number(await bill(line(10))), Number(second) + 1);
  });

  it('are paid by assigned payments, and owed again if one is removed', async () => {
    // One charge is a number and the other text, and both count: 10.05 + 11.90 = 21.95.
    const iid = await bill(line(10.05), line('11.90'));
    // Once 10.05 is assigned, 11.90 is still owed. The payment of 12 is therefore refused, while
    // 11.90 fits exactly.
    const [part, rest, toomuch] = [await pay(10.05), await pay(11.9), await pay(12)];
    assert.equal((await owner.set('assign_payment', { iid, pid: part })).success, true);
    assert.equal((await find(iid))?.status, 'Partially paid');
    assert.match(
      (await owner.set('assign_payment', { iid, pid: toomuch })).error,
      /more than the amount owed/,
    );
    await owner.set('assign_payment', { iid, pid: rest });
    const paid = await find(iid);
    assert.deepEqual([paid?.total, paid?.paid, paid?.status], [21.95, 21.95, 'Paid']);
    // A payment that counts for one invoice can't silently be used for another, even if that one
    // owes more than enough.
    assert.match(
      (await owner.set('assign_payment', { iid: await bill(line(50)), pid: rest })).error,
      /already/,
    );
    // Payments that are used up are no longer offered. The one of 12 was refused above, so it is
    // still free.
    const offered: { id: string }[] = await owner.get('invoice_assign_payments', { client_id });
    assert.deepEqual(
      [part, rest, toomuch].map((id) => offered.some((row) => row.id === id)),
      [false, false, true],
    );
    // Repeating the request after a lost reply succeeds without changing anything.
    assert.equal((await owner.set('assign_payment', { iid, pid: rest })).success, true);
    assert.equal((await find(iid))?.paid, 21.95);
    // Without the 11.90, only the first payment of 10.05 still counts.
    await owner.remove('payment', rest);
    assert.equal((await find(iid))?.paid, 10.05);
    // The payment is moved to another client.
    await owner.set('payment', { ...(await owner.get('payment', { id: part })), client_id: other_id });
    assert.equal((await find(iid))?.paid, 0);
  });

  it('can be given a payment that was assigned to another invoice by mistake', async () => {
    const [january, february] = [await bill(line(30)), await bill(line(30))];
    const pid = await pay(30);
    await owner.set('assign_payment', { iid: february, pid });
    const paid = async () => [(await find(january))?.paid, (await find(february))?.paid];
    // The payment starts at February's invoice. The first round moves it to January's and the
    // second moves it back, so each direction is tried.
    for (const [iid, expected] of [
      [january, [30, 0]],
      [february, [0, 30]],
    ] as const) {
      // Without the invoice that loses the payment, the request is from a list loaded before.
      assert.match((await owner.set('assign_payment', { iid, pid })).error, /already/);
      // With `iid` in the request, payments that count for another invoice are offered too. Their
      // `type` says so, and `taken_from` tells which invoice would lose them.
      const offered: { id: string; type: string; taken_from: string }[] = await owner.get(
        'invoice_assign_payments',
        { client_id, iid },
      );
      const row = offered.find(({ id }) => id === pid);
      assert.match(row?.type ?? '', /counted for invoice/);
      // The second request is a repeat with the same `taken_from`, although the payment has
      // already moved by then. It must leave the amounts as the first one did.
      for (let request = 0; request < 2; request++)
        await owner.set('assign_payment', { iid, pid, taken_from: row?.taken_from });
      assert.deepEqual(await paid(), expected);
    }
  });

  it('bill an item twice only if the user confirms it', async () => {
    const offered: { id: string; cost: number }[] = await owner.get('client_invoice_events', {
      cid: client_id,
    });
    const items: { id: string }[] = await owner.get('invoice_items', {
      cid: client_id,
      events_ids: offered.slice(0, 5).map(({ id }) => id),
    });
    // The limit is high so that all the picked items are in this list, whose order is then used to
    // check theirs.
    const byDay = { cid: client_id, sortby: 'oldest_to_newest', limit: 1000 };
    const order: { id: string }[] = await owner.get('client_invoice_events', byDay);
    const positions = items.map(({ id }) => order.findIndex((row) => row.id === id));
    // Items have to come back from oldest to newest, whatever the order in which their ids were
    // sent. Their positions in the sorted list must therefore already be ascending.
    assert.deepEqual(
      positions,
      positions.toSorted((a, b) => a - b),
    );
    const [{ id = '', cost = 0 } = {}] = offered;
    const [item] = await owner.get('invoice_items', { cid: client_id, events_ids: [id] });
    const booked = line(item.original_cost, item);
    assert.equal(item.original_cost, cost);
    const iid = await bill(booked);
    // The same item on a second invoice is refused with the number of the first one, and goes
    // through only with `bill_again`.
    const again = await owner.set('invoice', draft([booked]));
    assert.match(again.error, new RegExp(`Already invoiced: .*#${iid}`));
    assert.ok((await owner.set('invoice', draft([booked], { bill_again: 1 }))).success);
    const open: { id: string }[] = await owner.get('client_invoice_events', { cid: client_id });
    assert.ok(!open.some((row) => row.id === id));
  });

  it('keep an agreed price if only the time changes, and stay editable', async () => {
    const event = await save(owner, newClass({ description: 'Sled', class_rate: 20, clients: [client_id] }));
    // With the newest first, the class that was just saved is expected at the top.
    const [billed] = await owner.get('client_invoice_events', { cid: client_id, sortby: 'newest_to_oldest' });
    const [item] = await owner.get('invoice_items', { cid: client_id, events_ids: [billed.id] });
    // The class costs 20, but 15 is agreed on the invoice. The second line is the invoice's own,
    // and no change to the class may touch it.
    const lines = [line(15, item), line(10)];
    // The other client isn't booked into this class, so it can't be billed to them.
    const stranger = await owner.set('invoice', draft(lines, { client_id: other_id }));
    assert.match(stranger.error, /Sled.* can no longer be billed/);
    const invoice_id = await bill(...lines);
    // Pays 15 + 10 in full, which matters for the edits at the end.
    await owner.set('assign_payment', { iid: invoice_id, pid: await pay(25) });
    const charged = async () => (await find(invoice_id))?.listitem.map(({ charge }) => charge);

    // Only the time changes, so the description follows it while the agreed 15 stays.
    await save(owner, unchangedEvent(event, { time: '19:30', update_invoices: 1 }));
    assert.match((await find(invoice_id))?.listitem[0]?.description ?? '', /7:30 pm/);
    assert.deepEqual(await charged(), [15, 10]);
    // A new rate replaces the agreed price, so 15 becomes 30.
    await save(owner, unchangedEvent(event, { time: '19:30', class_rate: 30, update_invoices: 1 }));
    assert.deepEqual(await charged(), [30, 10]);
    // Once the client is no longer in the class, its line leaves the invoice and 10 remains.
    await save(owner, unchangedEvent(event, { time: '19:30', clients: [], update_invoices: 1 }));
    assert.deepEqual(await charged(), [10]);

    // More was paid than the current total, so the total can't be reduced further.
    const edit = (charge: number) => owner.set('invoice', draft([line(charge)], { invoice_id }));
    // 25 is paid on a total of 10. Saving with the same total is allowed, but lowering it to 9
    // isn't.
    assert.equal((await edit(10)).success, true);
    assert.match((await edit(9)).error, /has already been paid/);
    assert.match((await owner.set('invoice', draft(lines))).error, /can no longer be billed/);
  });

  it('are listed first if their number matches a search exactly', async () => {
    const all: Row[] = await owner.get('invoice_history', { limit: 1000 });
    const first = all.reduce((a, b) => (Number(a.id) < Number(b.id) ? a : b));
    // If the lowest number is 12, this asks for numbers from 120 on, which contain 12 as well.
    // Being newer, they would come before it if the exact match weren't put first.
    await owner.set('invoices_settings', {
      invoices_settings: { invoice_personal_id_start: Number(first.id) * 10 },
    });
    await bill(line(10));
    await bill(line(10));
    assert.equal((await find(first.id))?.id, first.id);
  });

  it('of removed clients are visible only to staff who see all clients', async () => {
    const clients: { id: string; email: string }[] = await owner.get('clients');
    const gone = clients.find(({ email }) => email === 'ben.carter@example.com')?.id;
    // The invoice and the payment have to be made before the client is removed.
    const iid = (await owner.set('invoice', draft([line(5)], { client_id: gone }))).success;
    const payment = { client_id: gone, date: '2026-03-10 08:00:00', amount: 5, type: 'cash' };
    const { success: pid } = await owner.set('payment', payment);
    await owner.remove('client', gone);
    // May see finances, but only of clients assigned to them. A removed client's invoice and
    // payments must stay out of reach.
    const limited = await trainerWith(service.visitor, ['CLIENTS_FINANCE', 'ACCESS_ASSIGNED_CLIENTS_DATA']);
    assert.ok((await limited.get('invoice_history_view', { iid })).error);
    assert.ok((await limited.set('delete_invoices', { ids: [iid] })).error);
    assert.ok((await limited.get('invoice_assign_payments', { client_id: gone })).error);
    const offered: { id: string }[] = await owner.get('invoice_assign_payments', { client_id: gone });
    assert.ok(offered.some(({ id }) => id === pid));
    // The owner can still settle the invoice of a client who is gone.
    await owner.set('assign_payment', { iid, pid });
    assert.equal((await owner.get('invoice_history_view', { iid })).status, 'paid');
  });

  // Each of these must be answered with an error. `constructor` is a name that every plain object
  // inherits, so looking up the kind of item in one without care would find something.
  for (const [what, request] of [
    ['nothing to bill', draft([])],
    ['a negative total', draft([line(-5)])],
    ['an unreadable amount', draft([line('abc')])],
    ['no amount', draft([line('')])],
    ['an unknown kind of item', draft([line(5, { type: 'constructor' })])],
    ['the same item twice', draft([line(5, { id: '7' }), line(5, { id: '7' })])],
    ['no client', draft([line(5)], { client_id: '' })],
  ] as const)
    it(`are rejected with ${what}`, async () => assert.ok((await owner.set('invoice', request)).error));

  it('can be viewed and downloaded only by their own client', async () => {
    // The letter Ł is outside Latin-1 and has to survive into the PDF, while the tags must appear
    // as text in the view.
    const iid = await bill(line(110, { description: 'Łukasz <b>Plan</b>' }));
    const { view, status } = await client.get('invoice_history_view', { iid });
    assert.equal(status, 'not_paid');
    assert.match(view, /Łukasz &lt;b&gt;Plan&lt;\/b&gt;/);
    const { original_file } = await client.get('invoice_pdf', { iid });
    // The file is fetched without the visitor's session, so the address alone has to be enough.
    const pages = await pagesOf(new Uint8Array(await (await fetch(original_file)).arrayBuffer()));
    assert.match(pages.join(' '), /Łukasz/);
    const stranger = await service.visitor.signIn('aaliyah.brooks@example.com');
    assert.ok((await stranger.ask('get', 'invoice_history_view', { iid })).error);
    // Asking for someone else's id doesn't help, as a client's own id replaces it.
    const mine: { number: string }[] = await stranger.get('client_invoices', { clients: [client_id] });
    assert.ok(!mine.some(({ number }) => number === iid));
    // Had the second client not been found, `other_id` would be empty and the tests using it would
    // prove little.
    assert.notEqual(other_id, '');
  });

  it('are emailed at the scheduled time', async () => {
    const mail = { email_to_client: true, email_option: 'scheduled' };
    // With the clock at 8:00 on 10 March, this one is a day ahead and the next is an hour overdue.
    const later = draft([line(5)], { ...mail, scheduletime: '2026-03-11 08:00:00' });
    const due = draft([line(5)], { ...mail, scheduletime: '2026-03-10 07:00:00' });
    const ids: string[] = [];
    for (const each of [later, due]) ids.push((await owner.set('invoice', each)).success);
    const states = async () => (await Promise.all(ids.map(find))).map((row) => row?.email_status);
    assert.deepEqual(await states(), ['Not Emailed', 'Emailed']);
    // A minute past the scheduled time. Nothing but reading the history is needed for the email to
    // count as sent.
    now = new Date(2026, 2, 11, 8, 1);
    assert.deepEqual(await states(), ['Emailed', 'Emailed']);
    // The clock is shared, so it goes back before anything else is billed.
    now = new Date(2026, 2, 10, 8);
    const invoice_id = await bill(line(5));
    await owner.set('invoice', { ...due, invoice_id });
    assert.equal((await find(invoice_id))?.email_status, 'Emailed');
  });

  it('keep their tax until the user switches to the current one', async () => {
    const invoice_id = await bill(line(115));
    await owner.set('send_invoices', { ids: [invoice_id] });
    await owner.set('invoices_settings', { invoices_settings: { tax_name: '', tax_rate: 15 } });
    // Previews and then saves the same request, so that what the user was shown can be compared
    // with what was stored.
    const change = async (tax_rate: number) => {
      const changed = draft([line(115)], { invoice_id, tax_rate });
      const preview = await owner.get('invoice_preview', changed);
      await owner.set('invoice', changed);
      const row = await find(invoice_id);
      return [preview.tax_text, preview.tax_name, preview.tax, row?.tax_rate, row?.email_status];
    };
    // The tax included in 115 at 10% is 115 × 10 / 110 = 10.45. As nothing differs from what was
    // emailed, it still counts as emailed.
    const kept = ['Includes GST of', 'GST', '10.45', 10, 'Emailed'];
    assert.deepEqual(await change(10), kept);
    // Any other rate is ignored.
    assert.deepEqual(await change(12), kept);
    // At 15% it is 115 × 15 / 115 = 15.00. The blank name is shown as "tax", and the email is now
    // out of date.
    assert.deepEqual(await change(15), ['Includes tax of', 'tax', '15.00', 15, 'Changed since emailed']);
    await owner.set('invoices_settings', { invoices_settings: { tax_name: 'GST', tax_rate: 10 } });
  });

  it('have the current tax rate once tax is added to them', async () => {
    const { success: invoice_id } = await owner.set(
      'invoice',
      draft([line(110)], { tax_deduct_type: 'none' }),
    );
    await owner.set('invoices_settings', { invoices_settings: { tax_rate: 25 } });
    // The row of an invoice without tax has no `tax_rate`, so the preview is asked for without one
    // and takes the current 25%: 110 × 25 / 125 = 22.00.
    const { tax_rate } = (await find(invoice_id)) ?? {};
    assert.equal(
      (await owner.get('invoice_preview', draft([line(110)], { invoice_id, tax_rate }))).tax,
      '22.00',
    );
    await owner.set('invoices_settings', { invoices_settings: { tax_rate: 10 } });
  });

  it("keep the business's details from when they were last emailed, or else first paid", async () => {
    const { organization } = await owner.get('user_profile');
    const rename = (business_name: string) =>
      owner.set('update_user_profile', {
        organization: { ...organization, country: organization.country_id, business_name },
      });
    const payFor = async (iid: string, amount: number) => {
      const pid = await pay(amount);
      await owner.set('assign_payment', { iid, pid });
      return pid;
    };
    const iids: string[] = [];
    while (iids.length < 6) iids.push(await bill(line(5)));
    // Named by what happens to each. The first is neither emailed nor paid, so it has no name
    // here, but it still leads the expected lists.
    const [, emailed = '', paid = '', partly = '', refunded = '', late = ''] = iids;
    const names = () =>
      Promise.all(
        iids.map(async (iid) => {
          const { view } = await owner.get('invoice_history_view', { iid });
          return /From:<\/span><br><b>([^<]*)/.exec(view)?.[1];
        }),
      );

    const old = organization.business_name;
    await owner.set('send_invoices', { ids: [emailed] });
    await payFor(paid, 5);
    await payFor(partly, 2);
    const refund = { refunded: 1, refunded_amount: 5, refunded_on: '2026-03-10 08:00:00' } as const;
    // The refund is written straight to the ledger. The invoice keeps the details from when it was
    // first paid, even though the money went back.
    payments(firstOwner(records)).change(await payFor(refunded, 5), refund);
    await rename('New');
    // A second payment doesn't renew the details, as the first was made under the old name. `late`
    // gets its first payment only now.
    await payFor(partly, 3);
    await payFor(late, 5);
    assert.deepEqual(await names(), ['New', old, old, old, old, 'New']);
    await rename('Newest');
    // Only the untouched invoice follows the newest name. `late` stays at the one it was paid
    // under.
    assert.deepEqual(await names(), ['Newest', old, old, old, old, 'New']);
    // Emailing renews the details, also of an invoice that had kept those from its payment.
    await owner.set('send_invoices', { ids: [emailed, paid] });
    assert.deepEqual(await names(), ['Newest', 'Newest', old, old, old, 'New']);
    // Saving an invoice updates them, and its preview shows that.
    await rename('Saved');
    for (const invoice_id of [emailed, partly]) {
      const request = draft([line(5)], { invoice_id });
      assert.equal((await owner.get('invoice_preview', request)).from, 'Saved');
      await owner.set('invoice', request);
    }
    assert.deepEqual(await names(), ['Saved', 'Saved', old, 'Saved', old, 'New']);
    await rename(old);
  });

  it("keep the owner's name and email address from when they were emailed", async () => {
    const change = (fields: object) => owner.set('update_user_profile', fields);
    const from = (from_name: string) =>
      owner.set('invoices_settings', { invoices_settings: { from_name, include_email: 1 } });
    // Makes the invoice show the owner's own name, so that renaming the person would be noticed.
    await from('first_last');
    const iid = await bill(line(5));
    await owner.set('send_invoices', { ids: [iid] });
    const view = async () => (await owner.get('invoice_history_view', { iid })).view;
    const sent = await view();
    await change({ personal: { first: 'Nora', last: 'Quinn' } });
    await change({ change_email: { email: 'nora@example.com', old_password: demoPassword } });
    // The whole view is compared, so neither the new name nor the new address may show up until it
    // is emailed again.
    assert.equal(await view(), sent);
    await owner.set('send_invoices', { ids: [iid] });
    // The `s` flag lets the pattern reach across line breaks between the name and the address.
    assert.match(await view(), /Nora Quinn.*nora@/s);
    await from('business_name');
  });

  it('keep line breaks in the preview', async () => {
    // Text is escaped but its line breaks become tags, so `<mat>` must come out as text and
    // `<br/>` as markup.
    const item = { ...line(5), description: 'Rope\nand <mat>' };
    const { charges, message_notes } = await owner.get(
      'invoice_preview',
      draft([item], { message: 'Hi,\nyou & me' }),
    );
    const shown = [charges[0].description, message_notes];
    assert.deepEqual(shown, ['Rope<br/>and &lt;mat&gt;', 'Hi,<br/>you &amp; me']);
  });
});
