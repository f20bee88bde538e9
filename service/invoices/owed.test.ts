/*
 * Checks what clients owe and which invoices count as paid, by sending the service the same kind
 * of requests that an owner or client would. Before each test a new service is opened with an
 * owner signed in and one active client, so balances start from nothing. The tests sell, bill and
 * pay through small helpers, then compare the client's balance with the totals and states of the
 * invoices. The helpers read the shared variables when they are called, so the tests have to run
 * one after another.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, it } from 'node:test';
import { InvoiceConstants } from '../../src/app/invoices/invoice.constants.ts';
import type { Service } from '../core/context.ts';
import { demoPassword } from '../demo/logins.ts';
import { messages } from '../messaging/message-record.ts';
import { firstOwner } from '../testing/business.ts';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
/**
 * Direct access to the stored data, for what the tests don't do by request: reading sent messages
 * and setting a client's payment type.
 */
let records: Service;
let owner: Visitor;
/**
 * The service asks for the time through a function that reads this variable, so a test can move
 * the clock by assigning a new date.
 */
let now: Date;
let client_id: string;

beforeEach(async () => {
  // On the first run there is no service to close yet. Later runs close the one that the previous
  // test used.
  await service?.close();
  const fill = (filled: Service) => void (records = filled);
  // Months count from 0, so this is 10 March 2026 at 8:00 local time. Classes at 05:00 or 06:00
  // that day are therefore already over.
  now = new Date(2026, 2, 10, 8);
  service = await openService({ now: () => now, fill });
  owner = await service.visitor.signIn('owner@example.com');
  const { new_client } = await owner.set('client', {
    first: 'Ada',
    last: 'Test',
    email: 'ada@example.com',
    status: 'active',
    password: demoPassword,
    is_not_suspended_account: 1,
  });
  // Accepts a reply that holds either an object with the id or the id itself.
  client_id = new_client.id ?? new_client;
});
// beforeEach closes the service of the test before it, which leaves the last one to be closed
// here.
after(() => service.close());

/** Negative if the client owes money. */
const balance = async () => {
  const summary = await owner.get('clientsummary', { summary_client_id: client_id });
  // The minus binds tighter than ??, so this is the credit if there is one, or else 0 minus the
  // amount due. With 1000 due and no credit it gives -1000.
  return Number(summary.amountcredit ?? 0 - summary.amountdue);
};
/**
 * A line typed in by hand: the null id ties it to no sold item. A negative charge makes it a
 * discount.
 */
const own = (charge: number, description = 'Plan') => ({ type: 'product', id: null, description, charge });
/**
 * Returns the invoice's id. The extra fields come last in the request, so passing invoice_id
 * changes that invoice instead of making another, and other defaults can be replaced too.
 */
const bill = async (invoice_charges: readonly object[], fields: object = {}) => {
  const tax_deduct_type = 'inclusive';
  const reply = await owner.set('invoice', { client_id, tax_deduct_type, invoice_charges, ...fields });
  assert.equal(reply.error, undefined);
  return reply.success;
};
const find = async (iid: string) => (await owner.get('invoice_history', { iid }))[0];
/**
 * Returns the payment's id, which assign_payment takes as pid. The payment names no sold item, so
 * the service has to work out what it is for.
 */
const pay = async (amount: number): Promise<string> =>
  (await owner.set('payment', { client_id, date: '2026-03-10', amount, type: 'cash' })).success;

it('charges custom items as long as an invoice has them', async () => {
  // Both lines go into a single charge: 1200 - 200 = 1000.
  const invoice_id = await bill([own(1200), own(-200, 'Discount')]);
  assert.equal(await balance(), -1000);
  const [charge] = await owner.get('transactions', { transaction_client_id: [client_id] });
  assert.equal(charge.description, `Invoice #${invoice_id}: Plan; Discount`);
  // The charge belongs to the invoice, so removing it on its own is refused with an error that
  // points to the invoice.
  assert.match((await owner.remove('client_charge', charge.charge_id)).error as string, /invoice #/);
  await owner.set('assign_payment', { iid: invoice_id, pid: await pay(1000) });
  assert.deepEqual([await balance(), (await find(invoice_id)).status], [0, 'Paid']);

  // The invoice's charge rises from 1000 to 1300 while the payment stays at 1000, which leaves 300
  // owed. An empty description adds nothing after the invoice number.
  await bill([own(1300, '')], { invoice_id });
  assert.equal(await balance(), -300);
  const [, unnamed] = await owner.get('transactions', { transaction_client_id: [client_id] });
  assert.equal(unnamed.description, `Invoice #${invoice_id}`);
  // 10 - 11 would make the total negative, so the service refuses the invoice.
  const refused = { client_id, invoice_charges: [own(10), own(-11)] };
  assert.match((await owner.set('invoice', refused)).error, /discount can't be more/);
  // Deleting the invoice takes its charge away but not the payment, so the 1000 becomes credit.
  await owner.set('delete_invoices', { ids: [invoice_id] });
  assert.equal(await balance(), 1000);
});

it('charges the price on the invoice, for past and upcoming items', async () => {
  await owner.set('assign_product', { client_id, product_id: (await owner.get('services_products'))[0].id });
  // Taken after the product was sold and before the class exists, so it is minus the product's
  // price.
  const before = await balance();
  const past = { date: '2026-03-10', time: '06:00' };
  const { id: eid } = await save(owner, newClass({ ...past, class_rate: 20, clients: [client_id] }));
  const [product] = await owner.get('client_invoice_products', { cid: client_id });
  const [booking] = await owner.get('client_invoice_events', { cid: client_id });
  const items: { charge: number; original_cost: number; type: string }[] = await owner.get('invoice_items', {
    cid: client_id,
    events_ids: [booking.id],
    products_ids: [product.id],
  });
  // Takes 5 off the original cost of both items, the product and the class.
  const cheaper = items.map((item) => ({ ...item, charge: item.original_cost - 5 }));
  const invoice_id = await bill(cheaper);
  // The balance moves by 5 and not by 10: the product was charged when it was sold, but the class
  // isn't charged until it is reconciled.
  assert.equal(await balance(), before + 5);
  // Saving the invoice again doesn't apply the discount twice.
  await bill(cheaper, { invoice_id });
  assert.equal(await balance(), before + 5);
  // The client signs in too, as the price on the invoice has to reach their own list of events: 20
  // - 5 = 15.
  const phone = await service.visitor.signIn('ada@example.com');
  const shownPrice = async () => (await phone.get('client_dashboard_events'))[eid].cost;
  assert.equal(await shownPrice(), 15);
  // A price of 0 must count as an agreed price and not as a missing one, or the class would go
  // back to 20.
  const free = items.map((item) => ({ ...item, charge: 0 }));
  await bill(free, { invoice_id });
  assert.equal(await shownPrice(), 0);
  await bill(cheaper, { invoice_id });
  // The request says 20, but the invoice has the class at 15, and 15 is what gets charged.
  const attended = { eid, cid: booking.id, reconcile_attendance: 'attended', amount: 20 };
  assert.equal((await owner.set('reconcile_event_client', attended)).error, undefined);
  assert.equal(await balance(), before + 5 - 15);
  const { clients } = await owner.get('get_event_clients_attendance', { event_id: eid });
  // The owner's attendance list and the client's view have to name the same amount.
  assert.deepEqual([await shownPrice(), clients[0].reconcile_title], [15, 'charged $15.00']);
  // Before removing the invoice, the user sees what the client will owe.
  assert.equal((await find(invoice_id)).owing_without, 20 - before);
  // Without the invoice both original prices are back: the product at its full price and the class
  // at 20.
  await owner.set('delete_invoices', { ids: [invoice_id] });
  assert.equal(await balance(), before - 20);
});

it('shows what a client has bought at the price that is owed', async () => {
  const first = async (code: string) => (await owner.get(code))[0].id;
  const terms = { term_period: '7', term_count: 2, count_sessions_period: '7', count_classes_period: '7' };
  // The same price of 90 for the three sales makes a price that was changed by mistake easy to
  // spot.
  const custom_fields = { owing: 90, product_price: 90, ...terms };
  const sale = { client_id, custom_fields, start_date: '2026-03-10' };
  await owner.set('assign_product', { ...sale, product_id: await first('services_products') });
  await owner.set('assign_package', { ...sale, package_id: await first('services_packages') });
  await owner.set('assign_membership', { ...sale, membership_id: await first('services_memberships') });
  const latest = async (code: string) => (await owner.get(code, { client_id, mode: 'active' }))[0];
  // Returns the prices of the product, the package, the membership's period that has begun and the
  // next one, in this order.
  const prices = async () => {
    const { id: membership_client_id } = await latest('client_memberships');
    const periods = await owner.get('membership_payment_periods', { membership_client_id });
    const [begun, next] = Object.values(periods as Record<string, { amount: number }>);
    const [product, pack] = [await latest('client_products'), await latest('client_packages')];
    return [product.product_price, pack.owing, begun?.amount, next?.amount];
  };
  assert.deepEqual(await prices(), [90, 90, 90, 90]);

  // Kept now, before the invoice exists, so that the charges of the three sales can be removed by
  // id later.
  const charged = (await owner.get('transactions', { transaction_client_id: [client_id] })).slice(0, 3);
  const lines: object[] = [];
  // Skips the first pair of the list. The type in the remaining ones also forms the name of the
  // request that lists what can be billed.
  for (const [type, field] of InvoiceConstants.PICKED_IDS_FIELDS.slice(1)) {
    const [{ id }] = await owner.get(`client_invoice_${type}s`, { cid: client_id });
    const [item] = await owner.get('invoice_items', { cid: client_id, [field]: [id] });
    lines.push({ ...item, charge: 80 });
  }
  const invoice_id = await bill(lines);
  // The second period starts a week later and isn't on the invoice, so it stays at 90 while the
  // rest follow the invoice to 80.
  assert.deepEqual(await prices(), [80, 80, 80, 90]);
  await owner.set('delete_invoices', { ids: [invoice_id] });
  // With the invoice gone, removing a charge means that nothing is owed for its item: the price
  // becomes 0 and doesn't return to 90. The next period has no charge yet, so it keeps its price.
  for (const { charge_id } of charged) await owner.remove('client_charge', charge_id);
  assert.deepEqual(await prices(), [0, 0, 0, 90]);
});

it('updates an invoice if the charge for an item is corrected or removed', async () => {
  await owner.set('assign_product', { client_id, product_id: (await owner.get('services_products'))[0].id });
  const [product] = await owner.get('client_invoice_products', { cid: client_id });
  const [item] = await owner.get('invoice_items', { cid: client_id, products_ids: [product.id] });
  const iid = await bill([{ ...item, charge: item.original_cost }, own(50)]);
  // Picks the product's charge by its amount, since the invoice's own line of 50 has a charge in
  // the list as well.
  const [{ charge_id }] = (await owner.get('transactions', { transaction_client_id: [client_id] })).filter(
    ({ amount }: { amount: number }) => amount === item.original_cost,
  );
  // The correction has to reach both sides: 12.5 + 50 = 62.5 on the invoice and as debt.
  const corrected = { charge_id, client_id, created: '2026-03-10', charge: 12.5 };
  assert.equal((await owner.set('client_charge', corrected)).error, undefined);
  assert.deepEqual([(await find(iid)).total, await balance()], [62.5, -62.5]);
  // Once its charge is removed, the product adds nothing to the total, and the custom line of 50
  // remains.
  await owner.remove('client_charge', charge_id);
  assert.deepEqual([(await find(iid)).total, await balance()], [50, -50]);
});

it('updates an invoice if a membership period changes its price or is deleted', async () => {
  const [{ id: membership_id }] = await owner.get('services_memberships');
  const each = { term_period: '7', count_sessions_period: '7', count_classes_period: '7' };
  const sale = { client_id, membership_id, start_date: '2026-03-10' };
  await owner.set('assign_membership', { ...sale, custom_fields: { owing: 40, term_count: 4, ...each } });
  const [{ id }] = await owner.get('client_invoice_memberships', { cid: client_id });
  const iid = await bill([{ type: 'membership', id, description: 'Gold', charge: 40 }, own(20)]);
  // The invoice is the client's whole debt in this test, so its total and the balance must be the
  // same sum with opposite signs.
  const agrees = async (sum: number) =>
    assert.deepEqual([(await find(iid)).total, await balance()], [sum, -sum]);
  await agrees(60);
  const [{ id: membership_client_id }] = await owner.get('client_memberships', { client_id });
  // New terms for the membership leave the period that has begun at 40, so the total stays 40 + 20
  // = 60.
  const terms = { owing: 50, term_count: 4, unlimited_membership: 0, start_date: '2026-03-10' };
  await owner.set('membership_management', { membership_client_id, mode: 'edit_membership', ...terms });
  await agrees(60);
  const [{ id: recurring_item_id }]: { id: string }[] = Object.values(
    await owner.get('membership_payment_periods', { membership_client_id }),
  );
  // Setting the amount of the period itself does change what is billed: 50 + 20 = 70.
  const corrected = { mode: 'set_recurring_item_amount', recurring_item_id, recurring_item_amount: 50 };
  await owner.set('membership_management', { membership_client_id, ...corrected });
  await agrees(70);
  // Deleting the membership takes its period off the total, which leaves the custom line of 20.
  await owner.set('membership_management', { membership_client_id, mode: 'delete' });
  await agrees(20);
});

/** A session that can be billed, and then paid for when it is reconciled. */
async function newSession() {
  const session = newClass({ date: '2026-03-10', time: '06:00', class_rate: 20, clients: [client_id] });
  // Sessions made in one test share their date, time and client, and force_save goes with each of
  // them.
  const { id: eid } = await save(owner, { ...session, force_save: 1 });
  // This id is the booking's. Reconciling takes it as cid, and an invoice line takes it as the id
  // of its item.
  const { event_clients } = await owner.get('reconcile_event_data', { event_id: eid });
  const { id } = event_clients[0];
  // Hides the outer pay inside this function. It reconciles the session at its price of 20 and
  // records the payment in the same request, so payment_amount may be less or more than the price.
  const pay = async (payment_amount: number) => {
    const payment = { 'new-payment': 1, payment_amount, payment_date_f: '2026-03-10', type: 'cash' };
    const attended = { eid, cid: id, reconcile_attendance: 'attended', amount: 20 };
    assert.equal((await owner.set('reconcile_event_client', { ...attended, ...payment })).error, undefined);
  };
  return { pay, item: { type: 'event', id, description: 'Class', charge: 20 } };
}

it('counts what was paid for a session when it was reconciled', async () => {
  const paidSession = async (amount: number) => {
    const { pay, item } = await newSession();
    await pay(amount);
    return item;
  };
  const paid = async (iid: string) => {
    const { paid, status } = await find(iid);
    return [paid, status];
  };
  const first = await paidSession(5);
  const draft = { client_id, tax_deduct_type: 'none', invoice_charges: [first] };
  // The preview has to count the payment before the invoice is saved.
  assert.equal((await owner.get('invoice_preview', draft)).paid_amount, '5.00');
  const invoice_id = await bill([first]);
  assert.deepEqual(await paid(invoice_id), [5, 'Partially paid']);
  await owner.set('send_invoices', { ids: [invoice_id] });
  const sent = messages(firstOwner(records)).where((message) => message.client_id === client_id);
  // The email names the total and what is left of it: 20 - 5 = 15.
  assert.match(sent.at(-1)?.text ?? '', /^Your invoice for \$20\.00 is attached\. Amount due: \$15\.00\.$/);
  // Adding a paid session to the invoice.
  const second = await paidSession(20);
  await bill([first, second], { invoice_id });
  // 5 + 20 = 25 is paid of a total of 40.
  assert.deepEqual(await paid(invoice_id), [25, 'Partially paid']);
  // Removing it again also removes its payment, which then counts on another invoice.
  await bill([first], { invoice_id });
  assert.deepEqual(await paid(invoice_id), [5, 'Partially paid']);
  assert.deepEqual(await paid(await bill([second])), [20, 'Paid']);
  // Another invoice for the same session doesn't count the payment again.
  assert.deepEqual((await paid(await bill([first], { bill_again: 1 })))[0], 0);
  // A session that is paid after it was invoiced.
  const later = await newSession();
  // Here the order is reversed: the invoice exists first, and the payment made at reconciling must
  // still find it.
  const earlyInvoice = await bill([later.item]);
  assert.deepEqual(await paid(earlyInvoice), [0, 'Not paid']);
  await later.pay(20);
  assert.deepEqual(await paid(earlyInvoice), [20, 'Paid']);
});

it('frees the payment for a session that is taken off its invoice, even if another invoice uses a part', async () => {
  const { pay: payFor, item } = await newSession();
  const invoice_id = await bill([item, own(10)]);
  const other = await bill([own(40)]);
  // The payment of 45 covers the invoice's 20 + 10 and leaves 15 free.
  await payFor(45);
  // Pairs the id of each payment that can still be assigned with the amount left of it, as the
  // service formats it.
  const free = async () => {
    const rows: { id: string; amount: string }[] = await owner.get('invoice_assign_payments', { client_id });
    return rows.map(({ id, amount }) => [id, amount]);
  };
  const [[pid = '', rest] = []] = await free();
  assert.equal(rest, '$15.00');
  await owner.set('assign_payment', { iid: other, pid });
  // Taking the session off ends the payment's link to this invoice, so nothing is paid of the
  // remaining 10. The other invoice keeps its 15, and 45 - 15 = 30 is free again.
  await bill([own(10)], { invoice_id });
  assert.deepEqual(
    [(await find(invoice_id)).paid, (await find(other)).paid, await free()],
    [0, 15, [[pid, '$30.00']]],
  );
});

it('lists only the payments that an invoice needs if a session is paid twice', async () => {
  const { pay: payFor, item } = await newSession();
  const iid = await bill([item]);
  // This payment of 20 already covers the invoice, so the second 20, recorded at reconciling, has
  // nothing left to pay and must not be listed.
  await owner.set('assign_payment', { iid, pid: await pay(20) });
  await payFor(20);
  const rows: { amount: number }[] = await owner.get('invoice_payments', { iid });
  assert.deepEqual(
    rows.map(({ amount }) => amount),
    [20],
  );
});

it('marks billable items that are already paid', async () => {
  const [small, dear] = await owner.get('services_products');
  for (const { id } of [small, dear]) await owner.set('assign_product', { client_id, product_id: id });
  const paid = async () => {
    const rows: { is_paid?: 1 }[] = await owner.get('client_invoice_products', { cid: client_id });
    // Counts rows by their is_paid flag, which unpaid rows may leave out.
    return rows.filter(({ is_paid }) => is_paid).length;
  };
  // The balance is negative for debt, so this is the sum of both product prices.
  const due = -(await balance());
  assert.equal(await paid(), 0);
  // One cent too little leaves one of the two products unpaid: an item that is covered in part
  // isn't marked.
  await pay(due - 0.01);
  assert.equal(await paid(), 1);
  await pay(0.01);
  assert.equal(await paid(), 2);
  // A discount on an older item doesn't pay for a newer one.
  await owner.set('assign_product', { client_id, product_id: dear.id });
  const [{ id }] = await owner.get('client_invoice_products', { cid: client_id });
  // 100 - 50 leaves 50 to pay for this product. The discount isn't money received, so it must not
  // mark the product sold the next day as paid.
  await bill([{ type: 'product', id, description: 'Plan', charge: 100 }, own(-50, 'Discount')]);
  now = new Date(2026, 2, 11, 8);
  await owner.set('assign_product', { client_id, product_id: small.id });
  assert.equal(await paid(), 2);
});

// Makes two tests of the same steps, one for each way of paying.
for (const type of ['card', 'cash'])
  it(`counts a ${type} payment for the item just sold, not for an older debt`, async () => {
    const [[product], [pack]] = [await owner.get('services_products'), await owner.get('services_packages')];
    // The older debt, which would use up part of the money if payments simply went to the oldest
    // item first.
    await owner.set('assign_product', { client_id, product_id: product.id });
    firstOwner(records).clients.change(client_id, { force_clientpay_type: 'stripe' });
    // 100 more than the product costs, so the payment equals the price of the package and not that
    // of the product.
    const owing = product.product_price + 100;
    const sale = { client_id, package_id: pack.id, custom_fields: { owing } };
    // A card is charged as part of the sale. Cash is recorded afterwards, without naming the
    // package, and has to be matched to it.
    await owner.set('assign_package', { ...sale, collect_pay_now_for_package: type === 'card' ? 1 : 0 });
    if (type === 'cash') await pay(owing);
    const paid = async (kind: string) => {
      const rows: { is_paid?: 1 }[] = await owner.get(`client_invoice_${kind}`, { cid: client_id });
      return rows.map(({ is_paid = 0 }) => is_paid);
    };
    assert.deepEqual([await paid('products'), await paid('packages')], [[0], [1]]);
    const [{ id }] = await owner.get('client_invoice_packages', { cid: client_id });
    const iid = await bill([{ type: 'package', id, description: 'Term', charge: owing }]);
    assert.equal((await find(iid)).status, 'Paid');
  });

it('counts what was paid at a sale for the item, even in part or if another invoice is open', async () => {
  // An older invoice for the same 100 stays open, so the payment has two places where it would
  // fit.
  await bill([own(100, 'Locker')]);
  const [{ id: package_id }] = await owner.get('services_packages');
  // The payment carries the sold_id of the sale, which ties it to that package whatever the
  // amount.
  const sell = async (owing: number, amount: number) => {
    const { sold_id } = await owner.set('assign_package', {
      client_id,
      package_id,
      custom_fields: { owing },
    });
    await owner.set('payment', { client_id, date: '2026-03-10', amount, type: 'cash', sold_id });
    return { type: 'package', id: sold_id, description: 'Term', charge: owing };
  };
  const first = await sell(100, 100);
  const invoice_id = await bill([first]);
  assert.equal((await find(invoice_id)).status, 'Paid');
  // The second package is paid in part, so 100 + 30 = 130 of 100 + 80 = 180.
  await bill([first, await sell(80, 30)], { invoice_id });
  const state = async () => {
    const { paid, total } = await find(invoice_id);
    return [paid, total];
  };
  assert.deepEqual(await state(), [130, 180]);
  // What is left of the cash stays on the account.
  await bill([{ ...first, charge: 60 }], { invoice_id });
  assert.deepEqual(await state(), [60, 60]);
});

it('previews an invoice with the payments that it keeps after one of its items was removed', async () => {
  const [{ id: product_id }] = await owner.get('services_products');
  const custom_fields = { product_price: 20 };
  const { sold_id } = await owner.set('assign_product', { client_id, product_id, custom_fields });
  const invoice_id = await bill([{ type: 'product', id: sold_id, description: 'Mat', charge: 20 }, own(10)]);
  const sale = { client_id, date: '2026-03-10', type: 'cash', sold_id };
  // Of these 50, the invoice takes 20 + 10 = 30. The 20 that are left go to the other invoice in
  // the next step.
  const { success: pid } = await owner.set('payment', { ...sale, amount: 50 });
  await owner.set('assign_payment', { iid: await bill([own(20)]), pid });
  // The product is deleted before the invoice is saved again. 50 - 20 = 30 of the payment isn't
  // used by the other invoice, which is enough for the remaining line of 10.
  await owner.set('product_management', { store_product_client_id: sold_id, mode: 'delete' });
  const changed = { client_id, tax_deduct_type: 'none', invoice_charges: [own(10)], invoice_id };
  // The preview must come to the same amount as the saved invoice below.
  assert.equal((await owner.get('invoice_preview', changed)).paid_amount, '10.00');
  await bill([own(10)], { invoice_id });
  assert.equal((await find(invoice_id)).paid, 10);
});

it('counts cash for items if another invoice is open, except what may be for that one', async () => {
  const [{ id: package_id }] = await owner.get('services_packages');
  const today = now;
  // Moves the clock back a week so that the two open invoices are older than the sales, then
  // returns it to the test's day.
  now = new Date(2026, 2, 3, 8);
  for (const charge of [80, 500]) await bill([own(charge, 'Locker')]);
  now = today;
  // 100 matches neither open invoice, 80 nor 500, so it counts in full. Of three payments of 80,
  // one may be meant for the open invoice of 80, so two count: 160.
  for (const [prices, paid] of [
    [[100], 100],
    [[80, 80, 80], 160],
  ] as const) {
    const charges: object[] = [];
    for (const owing of prices) {
      const sale = { client_id, package_id, custom_fields: { owing } };
      const { sold_id } = await owner.set('assign_package', sale);
      // Paid right after its sale and without a sold_id, so the amount and the moment are what
      // there is to go by.
      await pay(owing);
      charges.push({ type: 'package', id: sold_id, description: 'Term', charge: owing });
    }
    assert.equal((await find(await bill(charges))).paid, paid);
  }
});

/**
 * Four periods of seven days, with sessions and classes counted anew in each.
 */
const WEEKLY = {
  term_count: 4,
  term_period: '7',
  count_sessions_period: '7',
  count_classes_period: '7',
};

it('shows an invoice as paid if its item was paid in two parts, one of them later', async () => {
  for (const type of ['package', 'membership']) {
    const [{ id }]: { id: string }[] = Object.values(await owner.get(`services_${type}s`));
    const custom_fields = { owing: 100, ...WEEKLY };
    const sale = { client_id, [`${type}_id`]: id, start_date: '2026-03-10', custom_fields };
    const { sold_id } = await owner.set(`assign_${type}`, sale);
    // This part names the sale and the 60 that follow don't. Together they have to cover the whole
    // 100.
    await owner.set('payment', { client_id, date: '2026-03-10', amount: 40, type: 'cash', sold_id });
    await pay(60);
    // Reads the id from the billable items instead of using sold_id: a membership is billed by
    // period, and a period has its own id.
    const [item] = await owner.get(`client_invoice_${type}s`, { cid: client_id });
    const iid = await bill([{ type, id: item.id, description: 'Term', charge: 100 }]);
    // The type is the message of the assertion, to show which round of the loop failed.
    assert.equal((await find(iid)).status, 'Paid', type);
  }
});

it('asks for the classes of a week that was missed, even if the next week was paid at once', async () => {
  // Adds two classes at 20 on the day and finishes their reconciling, so each call makes the
  // client owe 40 more.
  const attendTwo = async (date: string) => {
    for (const time of ['05:00', '06:00']) {
      const { id: event_id } = await save(
        owner,
        newClass({ date, time, class_rate: 20, clients: [client_id] }),
      );
      await owner.set('finish_event_reconcile', { event_id });
    }
  };
  await attendTwo('2026-03-03');
  // Has to be read before the second week is added, so that the list holds the two classes of the
  // first week and no others.
  const missed: { id: string }[] = await owner.get('client_invoice_events', { cid: client_id });
  await attendTwo('2026-03-10');
  // 40 is the price of either week. It counts for the week just attended, so the earlier one stays
  // unpaid and the client still owes 40.
  await pay(40);
  const invoice_id = await bill(
    missed.map(({ id }) => ({ type: 'event', id, description: 'Class', charge: 20 })),
  );
  assert.deepEqual([await balance(), (await find(invoice_id)).status], [-40, 'Not paid']);
});

it("keeps the price on an invoice for a client taken off a class that a paused membership didn't pay for", async () => {
  const [{ id: membership_id }]: { id: string }[] = Object.values(await owner.get('services_memberships'));
  const custom_fields = { owing: 40, count_classes: 5, ...WEEKLY };
  const sale = { client_id, membership_id, start_date: '2026-03-10', custom_fields };
  await owner.set('assign_membership', sale);
  const planned = { date: '2026-03-20', class_rate: 20 };
  const { id: event_id } = await save(owner, newClass({ ...planned, clients: [client_id] }));
  const [held]: { id: string }[] = Object.values(await owner.get('client_memberships', { client_id }));
  // Has the membership cover the booking. Pausing it afterwards leaves the class to be paid for,
  // which puts it among the billable items at 20.
  await owner.set('save_subs', { event_id, subs: { [client_id]: { membership_owing_id: held?.id } } });
  await owner.set('membership_management', { membership_client_id: held?.id, mode: 'pause' });
  const [booking] = await owner.get('client_invoice_events', { cid: client_id });
  const iid = await bill([{ type: 'event', id: booking.id, description: 'Class', charge: 20 }]);
  assert.equal((await find(iid)).total, 20);
  const before = await balance();
  // Asks the service to leave invoices as they are. Both steps need it: cancelling the booking and
  // saving the class without the client.
  const leave = { update_invoices: 0 };
  await owner.set('event_cancel_booking_clients', { event_id, clients_ids: [client_id], ...leave });
  await save(owner, newClass({ ...planned, eid: event_id, clients: [], ...leave }));
  // The invoice keeps its 20, and now the client owes it. Until then the class was still to come,
  // and its price wasn't in the balance.
  assert.deepEqual([(await find(iid)).total, await balance()], [20, before - 20]);
});

it('lets the trainer assign a payment to another invoice than the one whose item it matches', async () => {
  const [{ id: package_id }] = await owner.get('services_packages');
  const { sold_id } = await owner.set('assign_package', {
    client_id,
    package_id,
    custom_fields: { owing: 100 },
  });
  // Names no sale, but equals the price of the package, so it is counted for the invoice with that
  // package.
  const pid = await pay(100);
  const states = async (...ids: string[]) => Promise.all(ids.map(async (iid) => (await find(iid)).status));
  const packages = await bill([{ type: 'package', id: sold_id, description: 'Term', charge: 100 }]);
  const rent = await bill([own(100, 'Rent')]);
  assert.deepEqual(await states(packages, rent), ['Paid', 'Not paid']);
  // A payment that was matched by the service is still offered for the other invoice, with a note
  // of where it counts now.
  const [{ type }] = await owner.get('invoice_assign_payments', { client_id, iid: rent });
  assert.equal(type, `Cash, counted for invoice #${packages}`);
  // The trainer's choice outranks the match: the whole 100 moves, and the first invoice is unpaid
  // again.
  assert.equal((await owner.set('assign_payment', { iid: rent, pid })).error, undefined);
  assert.deepEqual(await states(packages, rent), ['Not paid', 'Paid']);
});

it('counts a payment only for invoices of the client to whom it belongs', async () => {
  const [{ id: package_id }] = await owner.get('services_packages');
  const { sold_id } = await owner.set('assign_package', {
    client_id,
    package_id,
    custom_fields: { owing: 100 },
  });
  const payment = { client_id, date: '2026-03-10', amount: 100, type: 'cash', sold_id };
  const { success: id } = await owner.set('payment', payment);
  const iid = await bill([{ type: 'package', id: sold_id, description: 'Term', charge: 100 }]);
  const { new_id: other } = await owner.set('client', { first: 'Ben', last: 'Test', status: 'active' });
  // Saving the payment under its existing id with another client moves it, and no second payment
  // is made.
  await owner.set('payment', { ...payment, id, client_id: other });
  const iids = [iid];
  // The same payment is assigned to both invoices in turn. The second needs all 100, so nothing is
  // left for the 60.
  for (const charge of [60, 100]) {
    const { success: rent } = await owner.set('invoice', {
      client_id: other,
      invoice_charges: [own(charge)],
    });
    await owner.set('assign_payment', { iid: rent, pid: id });
    iids.push(rent);
  }
  // Reads the list of ids at each call, so an invoice added later shows up as the last state.
  const states = () => Promise.all(iids.map(async (each) => (await find(each)).status));
  assert.deepEqual(await states(), ['Not paid', 'Not paid', 'Paid']);
  // Back with the first client, the payment counts for the package again through its sold_id, and
  // the other client's invoices lose it.
  await owner.set('payment', { ...payment, id });
  assert.deepEqual(await states(), ['Paid', 'Not paid', 'Not paid']);
  const assigned = await bill([own(100, 'Rent')]);
  iids.push(assigned);
  // Assigned by hand, the payment now belongs to this invoice and no longer to the package it was
  // made for.
  await owner.set('assign_payment', { iid: assigned, pid: id });
  await owner.set('payment', { ...payment, id, client_id: other });
  // With the other client again, the earlier assignment to the invoice of 100 takes effect once
  // more: moving a payment doesn't erase it.
  assert.deepEqual(await states(), ['Not paid', 'Not paid', 'Paid', 'Not paid']);
  await owner.set('payment', { ...payment, id });
  // Returned to the first client, the payment follows the assignment by hand and not the sold_id,
  // so the package stays unpaid.
  assert.deepEqual(await states(), ['Not paid', 'Not paid', 'Not paid', 'Paid']);
});

it('marks an invoice as changed since it was emailed, until it is emailed again', async () => {
  const invoice_id = await bill([own(50)], { email_to_client: 1 });
  const state = async () => (await find(invoice_id)).email_status;
  assert.equal(await state(), 'Emailed');
  // Sends the same date again, so that saving the invoice without a new price really changes
  // nothing.
  const fields = { invoice_id, invoice_date: (await find(invoice_id)).date };
  await bill([own(50)], fields);
  assert.equal(await state(), 'Emailed');
  // A different price makes the emailed copy out of date, while saving the same content above did
  // not.
  await bill([own(60)], fields);
  assert.equal(await state(), 'Changed since emailed');
  await owner.set('send_invoices', { ids: [invoice_id] });
  assert.equal(await state(), 'Emailed');
});
