/*
 * Checks the emails and PDFs that clients get, by reading the test service's outbox and the text
 * of the attached files. The tests share one service, one client and one clock, so settings,
 * emails and the date left by one test are still there for the next. Some payments are added
 * straight to the store through `context`, others come about through requests as in the app.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import type { Context } from '../core/context.ts';
import { firstOwner } from '../testing/business.ts';
import { newClass, save } from '../testing/events.ts';
import { pagesOf } from '../testing/pdf.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';
import { newPayment, payments } from './ledger.ts';

/**
 * The service's clock reads this at each call, so assigning a new day moves the time for
 * everything that follows.
 */
let today = '2026-03-10';
let context: Context;
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client_id: string;

// `fill` hands over the store while the service is being set up. Keeping the owner's context from
// it lets tests add payments in any state without passing the checks of a request.
before(async () => {
  service = await openService({
    now: () => new Date(`${today}T08:00:00`),
    fill: (filled) => {
      context = firstOwner(filled);
    },
  });
  owner = await service.visitor.signIn('owner@example.com');
  const clients: { id: string; email: string }[] = await owner.get('clients');
  client_id = clients.find(({ email }) => email === 'client@example.com')?.id ?? '';
});
after(() => service.close());

/**
 * Joins the text of all pages, so a pattern can match on any of them.
 */
const textOf = async (address: string) =>
  (await pagesOf(new Uint8Array(await (await fetch(`${service.url}${address}`)).arrayBuffer()))).join();

/** The latest email and its attached PDF. */
async function latest(): Promise<readonly [email: string, pdf: string]> {
  // The outbox shows the newest email first. Splitting leaves the page's head at index 0, so index
  // 1 is the latest email.
  const email = (await (await fetch(`${service.url}/outbox`)).text()).split('<article>')[1] ?? '';
  // Takes the address only from a link whose text ends in ".pdf".
  const [, address = ''] = /href="(\/outbox\/attached\/\d+)">[^<]+\.pdf</.exec(email) ?? [];
  return [email, await textOf(address)];
}

it('emails the receipt, and says thank you only for received payments', async () => {
  const invoices_settings = { include_custom_note: 1, custom_note: 'Thank you!' };
  await owner.set('invoices_settings', { invoices_settings });
  // One case each for received, failed and pending, with the words expected in the email and in
  // the PDF. A title and its amount stand side by side in the PDF's text, hence "Receipt$50.00".
  const cases = [
    ['', /Thank you for your payment of \$50\.00/, /^.*Receipt\$50\.00/s],
    ['Fatal_dishonour', /has failed\. The bank refuses/, /Failed payment\$50\.00/],
    ['Waiting', /is on its way\. The payment has been sent to the bank/, /Pending payment\$50\.00/],
  ] as const;
  for (const [status, words, title] of cases) {
    const payment = newPayment({ client_id, date: '2026-03-10 08:00:00', amount: 50, status });
    // Adding to the store sends nothing by itself, so the email found below comes from the request
    // on the next line.
    const { id: payment_id } = payments(context).add(payment);
    assert.equal((await owner.set('email_receipt', { payment_id })).success, true);
    const [email, pdf] = await latest();
    assert.match(email, words);
    // The client's inbox shows the same text, but no attachments.
    assert.match(email, /attached to the email\./);
    assert.match(pdf, title);
    // The custom note is switched on for all three cases but may only appear for the empty status,
    // which is the received one.
    assert.equal(pdf.includes('Thank you!'), !status);
    if (status) assert.doesNotMatch(email, /Thank you/);
  }
});

it("has the seller and tax from when the payment was made, and the client's billing address", async () => {
  const billing = { use_billing_address: 1, billing_address: '9 Mill Row' } as const;
  context.clients.change(client_id, billing);
  // Reads `today` when called, so the same function makes payments on different days.
  const pay = () =>
    payments(context).add(newPayment({ client_id, date: `${today} 08:00:00`, amount: 110 })).id;
  const unnumbered = { business_data: 1, business_data_name: 'Company no.' };
  // The tax is contained in the price. Of 110 at 10%, 110 × 10 / 110 = 10.00 is tax; at 20% it is
  // 110 × 20 / 120 = 18.33.
  const tax = { include_tax: 1, tax_name: 'VAT', tax_rate: 10 };
  const invoices_settings = { ...tax, ...unnumbered, include_client_addr: 1 };
  await owner.set('invoices_settings', { invoices_settings });
  // The order of the next steps is the point of the test: one payment on an earlier day, one on
  // the day of the change but before it, and one after it. The last two have the same date, so the
  // date alone can't tell which details belong to them.
  const early = pay();
  today = '2026-03-20';
  const sameDay = pay();
  const { organization } = await owner.get('user_profile');
  // The record is read with `country_id`, but saved with `country`.
  const changed = { ...organization, country: organization.country_id, business_name: 'New Name' };
  assert.ok(!(await owner.set('update_user_profile', { organization: changed })).error);
  await owner.set('invoices_settings', { invoices_settings: { ...invoices_settings, tax_rate: 20 } });
  const late = pay();
  const receipt = (id: string) =>
    textOf(`/pts/payments/downloadreceiptpdf?payment_id=${id}&t=${owner.token}`);
  const before = new RegExp(`${organization.business_name}.*9 Mill Row.*VAT of\\$10\\.00`, 's');
  // Both are fetched after the change and must still show the old name and the old rate.
  for (const id of [early, sameDay]) assert.match(await receipt(id), before);
  assert.match(await receipt(late), /New Name.*VAT of\$18\.33/s);
  // The settings name a company number without giving one, so its label has to be left out.
  assert.doesNotMatch(await receipt(late), /Company no\./);
});

it('attaches invoices and nutrition plans to their emails', async () => {
  const { nutrition_id } = await owner.set('nutrition_plan', {
    name: 'Base',
    note: '',
    target: {},
    meal: [],
  });
  await owner.set('nutrition_recurring', {
    nutrition_id,
    nutrition_start_date: today,
    client_ids: [client_id],
    email_training_assigns: 1,
  });
  // Looks for the plan's name in the PDF, not in the email's own text.
  assert.match((await latest())[1], /Base/);

  const invoices: readonly { id: string }[] = await owner.get('invoice_history', { page: 1 });
  await owner.set('send_invoices', { ids: [invoices[0]?.id] });
  // The label and the number adjoin in the PDF's text.
  assert.match((await latest())[1], new RegExp(`Invoice number${invoices[0]?.id}`));
});

it('sends one receipt for several classes that were paid by card together', async () => {
  const client = await service.visitor.signIn('client@example.com');
  const receipts = async () =>
    (await (await fetch(`${service.url}/outbox`)).text())
      .split('<article>')
      .filter((email) => email.includes('Thank you for your payment'));
  // Earlier tests have left receipts in the outbox, so only the difference counts.
  const before = (await receipts()).length;
  const ids: string[] = [];
  for (const date of ['2026-07-21', '2026-07-22'])
    ids.push((await save(owner, newClass({ date, class_rate: 20 }))).id);
  assert.equal((await client.set('multi_booking_pay', { classes_ids: ids.join(',') })).success, true);
  // With the newest taken off, exactly the earlier number must remain. Two separate receipts would
  // leave one too many.
  const [receipt = '', ...earlier] = await receipts();
  assert.equal(earlier.length, before);
  assert.match(receipt, /payment of \$40\.00/);
  const [, address = ''] = /href="(\/outbox\/attached\/\d+)"/.exec(receipt) ?? [];
  // The email names the sum, 20 + 20 = 40, while the PDF lists each class's payment by itself.
  assert.equal((await textOf(address)).match(/Receipt\$20\.00/g)?.length, 2);
});
