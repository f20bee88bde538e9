/*
 * Checks payments, balances and receipts over a running service, from recording a payment to its
 * refund or removal. The service is filled with a few extra payments, opened once and shared, so
 * what one test records, changes or refunds is still there for the next. Tests therefore read the
 * lists again and compare values before and after instead of expecting fixed totals. The balance
 * test works out each account from its transactions and expects the pages to show the same.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { TrainerConstants as Right } from '../../src/app/core/constants/trainer.constants.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import type { Service } from '../core/context.ts';
import { firstOwner } from '../testing/business.ts';
import { pagesOf } from '../testing/pdf.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';
import { newPayment, payments } from './ledger.ts';

/**
 * A row of the payments or the transactions. The latter also contain charges, which lack
 * is_payment.
 */
interface Row {
  readonly id: string;
  readonly client_id: string;
  readonly date: string;
  readonly amount: number;
  readonly type: string;
  readonly category_id: string;
  readonly status: string;
  readonly refunded: 0 | 1;
  readonly refunded_amount?: number;
  readonly is_payment?: 1;
  readonly is_ezidebit?: 1;
  readonly is_deleteable?: 0 | 1;
}

const DEBIT = 'debitsuccess_direct_debit';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client_id: string;

before(async () => {
  // Adds payments that the tests look up by type: two by direct debit, one of them refunded, and
  // one by PayPal.
  const fill = (records: Service) => {
    const context = firstOwner(records);
    const [client] = context.clients.all();
    const debit = { client_id: client?.id ?? '', date: '2026-03-02 00:00:00', amount: 20, type: DEBIT };
    // Multiplying by the flag gives a refunded amount of 0 for the first payment and the full 20
    // for the second.
    for (const refunded of [0, 1] as const)
      payments(context).add(newPayment({ ...debit, refunded, refunded_amount: 20 * refunded }));
    payments(context).add(newPayment({ ...debit, type: 'paypal' }));
  };
  service = await openService({ now: () => new Date(2026, 2, 10, 8), fill });
  owner = await service.visitor.signIn('owner@example.com');
  const clients: { id: string; email: string }[] = await owner.get('clients');
  client_id = clients.find(({ email }) => email === 'client@example.com')?.id ?? '';
});
after(() => service.close());

/**
 * Reads pages of 100 until one isn't full. If the number of rows is a multiple of 100, the last
 * page read is empty: 300 rows take four requests.
 */
async function all(code: 'payments' | 'transactions', fields: object = {}): Promise<readonly Row[]> {
  const rows: Row[] = [];
  for (let page = 1; ; page++) {
    const next: Row[] = await owner.get(code, { ...fields, page, limit: 100 });
    rows.push(...next);
    if (next.length < 100) return rows;
  }
}

const paid = async () =>
  Number((await owner.get('clientsummary', { summary_client_id: client_id })).total_paid);
/**
 * A function, because client_id is only known once the service is open. Each call also gives a new
 * object.
 */
const cash = () => ({
  client_id,
  date: '2026-03-09 00:00:00',
  amount: 16.99,
  type: 'cash',
  category_id: '',
  notes: '',
});

describe('payments', () => {
  it('are credited to the cent, and rejected if values are missing or invalid', async () => {
    const before = await paid();
    assert.match((await owner.set('payment', cash())).success, /^\d+$/);
    // Differences of decimals can be off by a tiny fraction, so they are compared as text with two
    // digits.
    assert.equal(((await paid()) - before).toFixed(2), '16.99');
    // Each entry replaces one value of a valid payment, so only that value can be the reason for
    // the rejection. Some are nearly right: 0.001 is above zero but less than a cent, and one date
    // has a valid beginning.
    for (const wrong of [
      { type: 'shells' },
      { type: 'gocardless' },
      { amount: 0.001 },
      { amount: -5 },
      { date: '' },
      { date: '2026-03-11 soon' },
      { client_id: '' },
      { category_id: '999999' },
    ])
      assert.ok((await owner.set('payment', { ...cash(), ...wrong })).errors, JSON.stringify(wrong));
    // The total is still only 16.99 higher, so none of the rejected payments was stored.
    assert.equal(((await paid()) - before).toFixed(2), '16.99');
  });

  it('keep the values that the payment provider has on record', async () => {
    const rows = await all('payments');
    // Tries to change the date, amount, type and notes of a payment at once. Returns the success,
    // the notes stored afterwards and the names of the values that stayed as they were: "date
    // amount type" if all three did, an empty text if none did.
    const change = async (type: string, changes: object, isRefunded = false) => {
      const payment = rows.find((row) => row.type === type && Boolean(row.refunded) === isRefunded);
      assert.ok(payment, type);
      const wanted = { ...payment, date: '2026-01-05 00:00:00', amount: 7.5, type: 'other', notes: 'Seen' };
      const { success } = await owner.set('payment', { ...wanted, ...changes });
      const after = await owner.get('payment', { id: payment.id });
      const kept = (['date', 'amount', 'type'] as const).filter((name) => after[name] === payment[name]);
      return [success, after.notes, kept.join(' ')];
    };
    const { new_id: other } = await owner.set('client', { first: 'Ada', last: 'Other', status: 'active' });
    // A payment that a provider collected can't be moved to another client. The whole request
    // fails, so the same payments can be used again below.
    for (const type of ['stripe', DEBIT])
      assert.equal((await change(type, { client_id: other }))[0], undefined, type);
    // The request succeeds, but only the notes change. The other values are ignored without an
    // error.
    for (const type of ['stripe', 'gocardless', 'ezidebit_credit_card'])
      assert.deepEqual(await change(type, {}), [true, 'Seen', 'date amount type'], type);
    assert.deepEqual(await change('cheque', {}), [true, 'Seen', '']);
    // The type is sent unchanged here, so it stays the same in any case. What this shows is that
    // the date and amount can be changed.
    assert.deepEqual(await change('paypal', { type: 'paypal' }), [true, 'Seen', 'type']);
    // For this direct debit, only the type is fixed. Once it is refunded, the date and amount are
    // fixed too.
    assert.deepEqual(await change(DEBIT, {}), [true, 'Seen', 'type']);
    assert.deepEqual(await change(DEBIT, {}, true), [true, 'Seen', 'date amount type']);
  });

  it('keep their time and place in the list unless the date is changed', async () => {
    // Needs a payment with a time other than midnight, or a lost time wouldn't be noticed.
    const payment = (await all('payments')).find(
      (row) => row.type === 'cash' && !row.date.endsWith('00:00:00'),
    );
    assert.ok(payment);
    const day = payment.date.slice(0, 10);
    // The same day sent with midnight keeps the stored time, while another day is stored as sent.
    for (const [date, kept] of [
      [`${day} 00:00:00`, payment.date],
      ['2026-01-05 00:00:00', '2026-01-05 00:00:00'],
    ]) {
      await owner.set('payment', { ...payment, date, notes: 'Seen' });
      assert.equal((await owner.get('payment', { id: payment.id })).date, kept);
    }
  });

  it('can be refunded and removed only if the provider allows it', async () => {
    const rows = await all('payments');
    const first = (test: (row: Row) => boolean) => rows.find(test)?.id;
    // An empty status together with no refund marks a payment that can still be refunded.
    const stripe = first(({ type, status, refunded }) => type === 'stripe' && !status && !refunded);
    const refund = async (payment_id?: string) =>
      (await owner.set('payment_refund', { payment_id })).success === true;
    const remove = async (code: string, id?: string) => (await owner.remove(code, id)).error === undefined;

    assert.equal(await refund(first(({ type }) => type === 'cash')), false);
    assert.equal(await refund(first(({ status }) => status === 'pending')), false);
    assert.equal(await refund(stripe), true);
    // The same payment can't be refunded twice.
    assert.equal(await refund(stripe), false);

    const ezidebit = (await all('transactions')).filter((row) => row.is_ezidebit);
    const taken = ezidebit.find(({ status }) => status === '');
    const dishonoured = ezidebit.find(({ status }) => status === 'Fatal_dishonour');
    // A payment that was collected can't be deleted, but one that was dishonoured can.
    assert.deepEqual([taken?.is_deleteable, dishonoured?.is_deleteable], [0, 1]);
    // Both requests have to refuse, or the payment could be removed by way of the other one.
    for (const code of ['ezi_payment', 'payment']) assert.equal(await remove(code, taken?.id), false, code);
    assert.equal((await owner.get('payment', { id: taken?.id })).id, taken?.id);
    assert.equal(await remove('ezi_payment', dishonoured?.id), true);
    // Once refunded, the card payment can be removed, and asking for it then gives an error.
    assert.equal(await remove('payment', stripe), true);
    assert.ok((await owner.ask('get', 'payment', { id: stripe })).error);
  });

  it('are listed in pages, latest first, and can be filtered', async () => {
    // Without a limit, a page has 20 rows.
    assert.equal((await owner.get('payments', { offset: 0 })).length, 20);
    const [{ id: trainer_id }] = await owner.get('trainers');
    // This client has a trainer and a payment and is then removed, to show that the payment is
    // still listed and still found by trainer.
    const leaver = { first: 'Ada', last: 'Gone', status: 'active', trainer_id };
    const { new_id } = await owner.set('client', leaver);
    const { success: last } = await owner.set('payment', { ...cash(), client_id: new_id });
    const clients: { id: string; trainer_id: string | null }[] = await owner.get('clients');
    // Has to be read before the client is removed, or the trainer of the remaining payment would
    // be unknown here.
    const trainerOf = new Map(clients.map((client) => [client.id, client.trainer_id]));
    await owner.removeClient(new_id);
    const rows = await all('payments');
    const days = rows.map(({ date }) => date.slice(0, 10));
    // With more than 300 rows, several pages are read, so the next check would notice rows that
    // are repeated from page to page.
    assert.ok(rows.length > 300);
    assert.equal(new Set(rows.map(({ id }) => id)).size, rows.length);
    // Only days are compared, so the order within a day is left open. The days are sorted as a
    // copy, since the original order is needed on the left.
    assert.deepEqual(days, days.toSorted().reverse());

    // The latest payments come first, so the higher index gives the earlier day.
    const [from = '', to = ''] = [days[40], days[10]];
    const category = rows.find(({ category_id }) => category_id)?.category_id;
    const cases: [object, (row: Row) => boolean][] = [
      [
        { filter_from: `${from} 00:00:01`, filter_to: `${to} 23:59:59` },
        ({ date }) => date.slice(0, 10) >= from && date.slice(0, 10) <= to,
      ],
      [{ filter_client_ids: [Number(client_id)] }, (row) => row.client_id === client_id],
      [{ filter_categories_ids: [category] }, ({ category_id }) => category_id === category],
      [{ filter_trainers_ids: ['0'] }, (row) => !trainerOf.get(row.client_id)],
      [{ filter_trainers_ids: [trainer_id] }, (row) => trainerOf.get(row.client_id) === trainer_id],
    ];
    // Expected ids are picked from the unfiltered list and keep its order, so this checks the
    // order of the filtered pages too.
    for (const [filter, matches] of cases) {
      const expected = rows.filter(matches).map(({ id }) => id);
      // A filter that matches everything or nothing would prove little: ignoring it could go
      // unnoticed.
      assert.ok(expected.length > 0 && expected.length < rows.length, JSON.stringify(filter));
      assert.deepEqual(
        (await all('payments', filter)).map(({ id }) => id),
        expected,
        JSON.stringify(filter),
      );
    }
    // The payment outlived its client, so it is removed here and doesn't reach the tests below.
    await owner.remove('payment', last);
  });
});

it('all pages show the same balance for an account', async () => {
  const { success: charge_id } = await owner.set('client_charge', {
    client_id,
    created: '2026-03-10',
    charge: 0.1,
    description: 'Locker key, lost',
  });
  // The search ignores case and finds part of the description.
  const [found, ...others] = await owner.get('transactions', { page: 1, search: 'locker KEY' });
  assert.deepEqual([found.charge_id, found.amount, others.length], [charge_id, 0.1, 0]);
  assert.deepEqual(await owner.get('transactions', { page: 1, charge_id }), [found]);

  const rows = await all('transactions');
  const clients: { id: string; parent_family_account_id: string | null }[] = await owner.get('clients');
  // Family members share the account of their parent, while a client without one has an account
  // under their own id.
  const accountOf = new Map(clients.map(({ id, parent_family_account_id: parent }) => [id, parent ?? id]));
  // Counts what was kept of a settled payment: 20 with 5 refunded gives 15. With any other status,
  // nothing has been received.
  const receivedIn = ({ amount, status, refunded_amount = 0 }: Row) =>
    status === '' || status === 'refunded' ? amount - refunded_amount : 0;
  // Matches each status that begins with "pending", but "waiting" only as the whole word, in upper
  // or lower case.
  const pendingIn = ({ amount, status }: Row) => (/^pending|^waiting$/i.test(status) ? amount : 0);
  for (const { client_id: id, owing = 0, incredit = 0 } of await owner.get('balances', { page: 1 })) {
    const theirs = rows.filter((row) => accountOf.get(row.client_id) === id);
    // Payments add to the balance and charges reduce it. With -30 and 20 pending, the sum below is
    // -10; with 50 pending it is 0, not 20.
    const has = addMoney(...theirs.map((row) => (row.is_payment ? receivedIn(row) : -row.amount)));
    // Pending payments reduce what is owed, but don't count as credit.
    const sum = has < 0 ? Math.min(0, addMoney(has, ...theirs.map(pendingIn))) : has;
    const { amountdue, amountcredit } = await owner.get('clientsummary', { summary_client_id: id });
    // The list of balances and the client's summary each show credit and debt as separate values.
    // Their differences must both equal the sum.
    assert.deepEqual([incredit - owing, Number(amountcredit) - Number(amountdue)], [sum, sum]);
  }
});

it('only users with the right to see payments can see them', async () => {
  const payment = (await all('payments', { filter_client_ids: [client_id] })).find(
    ({ type }) => type !== 'cash',
  );
  assert.ok(payment);
  // Each attempt gives something truthy if the visitor gets through. A refusal leaves the value
  // undefined, and an empty list has length 0. Successful attempts to take or charge really store
  // a record.
  const attempts: Record<string, (visitor: Visitor) => Promise<unknown>> = {
    report: async (visitor) =>
      (await visitor.get('clientsummary', { summary_client_id: client_id }))?.total_paid,
    transactions: async (visitor) => (await visitor.get('transactions', { page: 1 })).length,
    payment: async (visitor) => (await visitor.get('payment', { id: payment.id })).id,
    receipt: async (visitor) => (await receipt(visitor)).status === 200,
    charge: async (visitor) =>
      (await visitor.set('client_charge', { client_id, created: '2026-03-10', charge: 5 })).success,
    payments: async (visitor) => (await visitor.get('payments', {})).length,
    balances: async (visitor) => (await visitor.get('balances', {})).length,
    take: async (visitor) => (await visitor.set('payment', cash())).success,
    change: async (visitor) => (await visitor.set('payment', { ...payment, notes: 'Mine' })).success,
  };
  // Defined after the attempts that use it, which works because they only run once may is called.
  const receipt = ({ url, token }: Visitor) =>
    fetch(`${url}/pts/payments/downloadreceiptpdf?payment_id=${payment.id}&t=${token}`);
  // Makes the attempts one by one and joins the names of those that succeeded, so the expected
  // texts have to follow the order above.
  const may = async (visitor: Visitor) => {
    const names: string[] = [];
    for (const [name, attempt] of Object.entries(attempts)) if (await attempt(visitor)) names.push(name);
    return names.join(' ');
  };
  const { visitor } = service;
  // What the right to the finances of clients allows. The wider right adds the lists of all
  // payments and balances.
  const OF_CLIENTS = 'report transactions payment receipt charge';
  assert.equal(await may(await trainerWith(visitor, [Right.CLIENTS_PERMISSION])), '');
  assert.equal(await may(await trainerWith(visitor, [Right.FINANCES_CLIENTS_PERMISSION])), OF_CLIENTS);
  assert.equal(
    await may(await trainerWith(visitor, [Right.FINANCES_PERMISSION])),
    `${OF_CLIENTS} payments balances`,
  );
  // This right allows a trainer to record and change payments without seeing any.
  assert.equal(
    await may(await trainerWith(visitor, [Right.MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION])),
    'take change',
  );
  // Clients see their own summary and receipt, and another visitor gets neither of them.
  assert.equal(await may(await visitor.signIn('client@example.com')), 'report receipt');
  assert.equal(await may(await visitor.signIn('aaliyah.brooks@example.com')), '');
});

it('receipts show refunds and pending payments', async () => {
  const receiptFor = async (id: string) => {
    const address = `${service.url}/pts/payments/downloadreceiptpdf?payment_id=${id}`;
    // Without a token the receipt isn't handed out.
    assert.equal((await fetch(address)).status, 401);
    const reply = await fetch(`${address}&t=${owner.token}`);
    assert.equal(reply.headers.get('Content-Type'), 'application/pdf');
    return pagesOf(new Uint8Array(await reply.arrayBuffer())).join();
  };
  // Parentheses and backslashes have a meaning of their own in PDF text, and some of these letters
  // lie outside Latin-1, so all of them have to survive the encoding.
  const notes = 'Half (1/2) \\ Zoë, Łódź';
  const { success: id } = await owner.set('payment', { ...cash(), notes, email_receipt: 1 });
  // The wish for a receipt by email applies to this one request and isn't stored as set.
  assert.equal((await owner.get('payment', { id })).email_receipt, 0);
  const receipt = await receiptFor(id);
  assert.ok(receipt.includes('Receipt$16.99') && receipt.includes(`Receipt number${id}`), receipt);
  assert.ok(receipt.endsWith(`Notes${notes}`), receipt);

  // Read again, as the payment refunded in an earlier test is gone by now.
  const rows = await all('payments');
  const first = (test: (row: Row) => boolean) => rows.find(test)?.id ?? '';
  const payment_id = first(({ type, status, refunded }) => type === 'stripe' && !status && !refunded);
  await owner.set('payment_refund', { payment_id });
  // The \1 requires the refunded amount to be the same as the payment, and nothing remains as the
  // total. The day of the refund is that of the service's clock.
  assert.match(await receiptFor(payment_id), /Payment(\$[\d.]+)Refunded on 10 Mar 2026\1Total paid\$0\.00$/);
  assert.match(
    await receiptFor(first(({ status }) => status === 'pending')),
    /StatusThe payment will be sent to the bank on the next working day\.$/,
  );
});

it("receipts follow the business's settings", async () => {
  const date = '2026-03-10 00:00:00';
  // Saves the settings before it records the payment, so that the receipt is made with them. They
  // stay in place for the next call.
  const receiptWith = async (invoices_settings: object) => {
    await owner.set('invoices_settings', { invoices_settings });
    const { success: id } = await owner.set('payment', { ...cash(), date, amount: 110 });
    const address = `${service.url}/pts/payments/downloadreceiptpdf?payment_id=${id}&t=${owner.token}`;
    return pagesOf(new Uint8Array(await (await fetch(address)).arrayBuffer())).join();
  };
  const note = { include_custom_note: 1, custom_note: 'See you soon' };
  const full = await receiptWith({
    ...note,
    include_tax: 1,
    tax_name: 'VAT',
    tax_rate: 10,
    include_email: 1,
  });
  // The tax is contained in the price: 110 at 10% is 100 plus 10. The note has to be the last text
  // on the receipt.
  assert.match(full, /owner@example\.com.*Includes VAT of\$10\.00.*See you soon$/s);
  // Only the switches are turned off, while the note and the name of the tax aren't sent again.
  // Neither may appear any more.
  const bare = await receiptWith({ include_custom_note: 0, include_tax: 0, include_email: 0 });
  assert.doesNotMatch(bare, /owner@example\.com|VAT|See you soon/);
});
