/*
 * Playwright specs that follow invoices through the app: emailed, paid, downloaded, found by
 * number, removed, or changed when a client leaves a class. They sign in through the `signIn`
 * fixture and mostly act on the pages, while several tests first create data through a service
 * session such as `owner` or a `Visitor`. The small helpers return locators or click through the
 * actions menu, and `act` needs the details of an invoice to be open. Describe blocks set fixture
 * options with `test.use`, for example a payment gateway or thousands of further records. Steps
 * within a test build on each other, so their order matters.
 */
import type { Page } from '@playwright/test';
import { newClass, read, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { openEvent } from '../event-editor/event-page.ts';
import { waitForHistory } from '../history.ts';
import { expect, test } from '../test.ts';

/**
 * The locator isn't tied to the Finances section, so it also finds the rows in a client's own
 * invoice tab. It is evaluated again at each use and reflects the list as it is at that moment.
 */
const rows = (page: Page) => page.locator('app-invoice-item');
const details = (page: Page) => page.locator('app-invoice-details-component');
/**
 * The menu is opened anew for each action. Its items are looked up on the whole page rather than
 * inside the details, and `exact` keeps a name from matching a longer one that contains it.
 */
const act = async (page: Page, action: string) => {
  await details(page).getByRole('button', { name: 'Actions' }).click();
  await page.getByRole('menuitem', { name: action, exact: true }).click();
};

test('an invoice can be emailed, paid and downloaded, and the client’s pages show it', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Finances').click();
  await page.getByRole('button', { name: 'Invoices' }).click();
  // This stays a live locator: each later use takes the first row with this client's name again,
  // so that row must remain the same invoice throughout the test.
  const row = rows(page).filter({ hasText: 'Noor Haddad' }).first();
  // The starting state is checked first, because the later "Emailed" and "Paid" would prove
  // nothing if the row had shown them from the beginning.
  await expect(row).toContainText('Not paid');
  await expect(row).not.toContainText('Emailed');
  // The number is what follows the "#", so a title ending in "#1042" gives "1042". It later
  // identifies the PDF, the search result and the row in the client's pages.
  const number = (await row.locator('.row-title').textContent())?.split('#')[1] ?? '';
  const total = (await row.locator('.amount').textContent()) ?? '';

  await row.click();
  await act(page, 'Email to client');
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.getByText('Invoice email sent')).toBeVisible();
  await expect(row).toContainText('Emailed');

  // `act` works on the open details, so the invoice is opened from its row again before the next
  // action.
  await row.click();
  await act(page, 'Assign payment');
  await page.getByRole('button', { name: 'New payment' }).click();
  const form = page.locator('app-payment-modal');
  const amount = form.getByLabel('Payment amount');
  // The total is text for display: "$1,250.00" becomes "1250.00", which can be typed into the
  // amount field and turned into a number.
  const due = total.replace(/[$,]/g, '');
  // `inputValue` reads the field only once, so polling waits until the form has filled in the
  // amount due. Comparing numbers lets "1250" equal "1250.00".
  await expect.poll(async () => Number(await amount.inputValue())).toBe(Number(due));
  await form.getByRole('switch', { name: /stored card/ }).uncheck();
  await form.getByLabel('Payment type').selectOption('Cash');
  // A tap selects the old amount, so that typing replaces it.
  await amount.tap();
  // Keyboard typing goes to whatever is selected, whereas `fill` would replace the text in any
  // case. Had the tap not selected the old amount, the field would hold more than "5000".
  await page.keyboard.type('5000');
  await expect(amount).toHaveValue('5000');
  await form.getByRole('button', { name: 'Save' }).click();
  // 5000 is above the amount due, so saving is refused. The form stays open with the entry, and
  // the next step corrects it.
  await expect(page.getByText(`The payment amount can't be more than ${total}.`)).toBeVisible();
  await amount.fill(due);
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Payment successfully assigned to invoice!')).toBeVisible();
  await expect(details(page).locator('.badge').first()).toHaveText('Paid');
  await expect(details(page).locator('app-transaction-item-component')).toContainText(`+ ${total}`);

  // Listening starts before the click and is awaited only afterwards, as a download that begins
  // quickly would otherwise be missed.
  const saved = page.waitForEvent('download');
  await act(page, 'Download PDF');
  expect((await saved).suggestedFilename()).toBe(`Invoice ${number}.pdf`);
  // The menu is opened by hand because it is only inspected here. Waiting for "Edit Invoice" first
  // ensures that the menu has been drawn before "Assign payment" is found to be missing.
  await details(page).getByRole('button', { name: 'Actions' }).click();
  await expect(page.getByRole('menuitem', { name: 'Edit Invoice' })).toBeVisible();
  await expect(page.getByRole('menuitem', { name: 'Assign payment' })).toHaveCount(0);
  // Going back in the browser only closes the menu. The details are still open afterwards, and
  // their own button leads to the list.
  await page.goBack();
  await details(page).getByRole('button', { name: 'Back' }).click();
  await expect(row.locator('.badge')).toHaveText('Paid');

  await page.getByRole('searchbox', { name: 'Search invoice number' }).fill(number);
  await expect(rows(page)).toHaveCount(1);
  await waitForHistory(page);
  await page.goBack();
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  const clients = page.locator('app-clients-list');
  await clients.getByRole('searchbox').fill('Noor');
  await clients.getByRole('button', { name: 'Noor Haddad' }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();
  await expect(page.locator('app-clients-transactions .row').first()).toContainText(`+ ${total}`);
  await page.getByRole('tab', { name: 'Invoices' }).click();
  const own = page.locator('app-invoices');
  await expect(own.locator('app-invoice-item', { hasText: `#${number}` })).toContainText(`${total} paid`);
  // This counts rows that lack the client's name. The check before it has already found a row, so
  // zero can't merely mean that the list is empty.
  await expect(own.locator('app-invoice-item', { hasNotText: 'Noor Haddad' })).toHaveCount(0);
});

test.describe('from a bank account', () => {
  test.use({ business: { payment_gateway: 'gocardless', country_id: '36' } });

  test('an invoice shows a pending payment, and is not paid twice', async ({
    page,
    signIn,
    owner,
    service,
  }) => {
    // The client signs in to the service only to learn their own id, which the owner's calls below
    // need.
    const { client_id } = await (
      await new Visitor(service.url).signIn('client@example.com')
    ).get('user_logined');
    const account = { account_holder_name: 'Hannah', account_number: '10491111', bsb1: '062', bsb2: '000' };
    // The account has to exist before the payment is made, since the payment form is later saved
    // without entering any means of payment.
    await owner.set('gc_add_bank_account', { cid: client_id, ...account });
    const invoice_charges = [{ type: 'product', id: null, description: 'Plan', charge: 45 }];
    // The answer carries the new invoice's number in `success`, which is then used to find its
    // row.
    const { success: number } = await owner.set('invoice', { client_id, invoice_charges });
    await signIn('owner@example.com', '/finances/invoices');
    await rows(page)
      .filter({ hasText: `#${number}` })
      .click();
    await act(page, 'Assign payment');
    await page.getByRole('button', { name: 'New payment' }).click();
    await page.locator('app-payment-modal').getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('Payment successfully assigned to invoice!')).toBeVisible();
    await expect(details(page).locator('app-transaction-item-component')).toContainText('on its way');
    // A pending payment is already listed under the invoice, but doesn't make it count as paid.
    await expect(details(page).locator('.badge').first()).toHaveText('Not paid');
    await act(page, 'Assign payment');
    // The message is awaited first, so the missing dialog is checked after the app has reacted to
    // the second attempt.
    await expect(page.getByText('A payment for this invoice is already on its way')).toBeVisible();
    await expect(page.locator('app-invoice-assign-payment-modal')).toHaveCount(0);
  });
});

test.describe('with thousands of payments', () => {
  test.use({ furtherPayments: 5000 });

  test('staff who can’t take payments can assign an existing one to an invoice', async ({
    page,
    signIn,
    owner,
  }) => {
    const trainers: readonly { readonly email: string }[] = await owner.get('trainers');
    const trainer = trainers.find(({ email }) => email === 'staff@example.com');
    // The whole trainer record is sent back with just its permissions replaced. This happens
    // before the trainer signs in, so the session starts with the reduced rights.
    await owner.set('trainer', { ...trainer, permissions: { CLIENTS: 1, CLIENTS_FINANCE: 1 } });
    const clients: readonly { readonly id: string; readonly email: string }[] = await owner.get('clients');
    const client_id = clients.find(({ email }) => email === 'ben.carter@example.com')?.id;
    // A charge of 16 without tax makes a total of exactly $16.00, small enough that most payments
    // are too large to assign.
    const line = { id: null, type: 'product', description: 'Chalk', charge: 16 };
    await owner.set('invoice', { client_id, tax_deduct_type: 'none', invoice_charges: [line] });

    await signIn('staff@example.com');
    // These staff have no Finances tab, so the test reaches the invoice through the client's page
    // instead.
    await expect(page.getByRole('tablist').getByText('Finances')).toHaveCount(0);
    await page.goto('/clients-list');
    await page.getByRole('button', { name: 'Ben Carter' }).click();
    await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();
    await page.getByRole('tab', { name: 'Invoices' }).click();
    const row = rows(page).first();
    await expect(row).toContainText('$16.00');
    await row.click();
    await act(page, 'Assign payment');

    // Most payments exceed the amount due, so the list loads more pages to find smaller ones.
    const modal = page.locator('app-invoice-assign-payment-modal');
    const payments = modal.locator('.row');
    // `count` doesn't wait, so it is polled until at least nine payments are listed. The eighth is
    // picked below.
    await expect.poll(() => payments.count()).toBeGreaterThan(8);
    const amounts = await payments.locator('.amount').allInnerTexts();
    // A listed "$15.00" passes, while "$16.50" would remain after the filter. Comparing with an
    // empty array makes a failure show the amounts that don't belong.
    expect(amounts.filter((amount) => Number(amount.replace('$', '')) > 16)).toEqual([]);
    await expect(modal.getByRole('button', { name: 'New payment' })).toHaveCount(0);
    await expect(modal.getByRole('button', { name: 'Assign' })).toBeDisabled();
    // `nth` counts from zero, so this is the eighth payment, the same one as `amounts[7]`.
    await payments.nth(7).click();
    await modal.getByRole('button', { name: 'Assign' }).click();
    await expect(page.getByText('Payment successfully assigned to invoice!')).toBeVisible();
    await expect(details(page).locator('app-transaction-item-component')).toContainText(amounts[7] ?? '?');
  });
});

test.describe('with 5,000 invoices', () => {
  test.use({ furtherInvoices: 5000 });

  test('the list stays complete after a removal, and finds the oldest invoice by number', async ({
    page,
    signIn,
  }) => {
    await signIn('owner@example.com');
    await page.getByRole('tablist').getByText('Finances').click();
    await page.getByRole('button', { name: 'Invoices' }).click();
    // Both helpers read the rows at once without waiting, so the list must have loaded before they
    // are called. A title ending in "#1042" yields 1042, which `further` then leaves out.
    const numbers = async () =>
      (await rows(page).locator('.row-title').allTextContents()).map((title) => Number(title.split('#')[1]));
    // Skip the demo's own invoices, which are listed in between by date.
    const further = async () => (await numbers()).filter((number) => number > 1100);
    await expect(rows(page)).toHaveCount(20);
    // The second number is taken so that the removal leaves a gap inside the list, with the first
    // one still above it.
    const [, second = 0] = await further();

    await rows(page)
      .filter({ hasText: `#${second}` })
      .click();
    await act(page, 'Remove Invoice');
    await page.getByRole('button', { name: 'Yes', exact: true }).click();
    await expect(page.getByText('Invoice removed')).toBeVisible();
    await expect(rows(page).filter({ hasText: `#${second}` })).toHaveCount(0);
    await rows(page).last().scrollIntoViewIfNeeded();
    // Twenty rows minus the removed one leaves 19, so more than 30 proves that scrolling has
    // loaded further rows.
    await expect.poll(() => rows(page).count()).toBeGreaterThan(30);
    const left = await further();
    const [first = 0] = left;
    // The numbers must fall by one, except for the removed one. With 6100, 6098 and 6097 left and
    // 6099 removed, the four numbers from 6100 to 6097 are built and 6099 is filtered out. An
    // invoice skipped or repeated where the next page joins would break the sequence.
    expect(left).toEqual(
      Array.from({ length: left.length + 1 }, (_, at) => first - at).filter((number) => number !== second),
    );

    // This number is below the further ones and far down the list, so the search has to find an
    // invoice that scrolling hasn't reached.
    await page.getByRole('searchbox', { name: 'Search invoice number' }).fill('1001');
    await expect(rows(page)).toHaveCount(1);
  });
});

test('removing an invoice updates another one for the same product in the list', async ({
  page,
  signIn,
  owner,
}) => {
  const clients: readonly { readonly id: string; readonly email: string }[] = await owner.get('clients');
  const client_id = clients.find(({ email }) => email === 'ben.carter@example.com')?.id;
  const [product] = await owner.get('services_products');
  await owner.set('assign_product', {
    client_id,
    product_id: product.id,
    custom_fields: { product_price: 20 },
  });
  // Invoice lines refer to the product as assigned to this client, not to the product itself, so
  // the id is read after the assignment.
  const [{ id }] = await owner.get('client_products', { client_id });
  const bill = async (charge: number): Promise<string> => {
    const invoice_charges = [{ type: 'product', id, description: 'Chalk', charge }];
    const fields = { client_id, tax_deduct_type: 'none', invoice_charges, bill_again: 1 };
    return (await owner.set('invoice', fields)).success;
  };
  // The elements are awaited one after the other, so the invoice over 15 is created before the one
  // over 12.
  const [first, second] = [await bill(15), await bill(12)];

  await signIn('owner@example.com', '/finances/invoices');
  const row = (number: string) => rows(page).filter({ hasText: `#${number}` });
  // The first invoice was billed at 15 but shows 12, because both charge the same client product
  // and the later charge applies to it.
  await expect(row(first)).toContainText('$12.00');
  await row(second).click();
  await act(page, 'Remove Invoice');
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(row(second)).toHaveCount(0);
  // With the second invoice gone, the earlier charge is back. The test doesn't reload the list, so
  // the app has to update a row other than the removed one.
  await expect(row(first)).toContainText('$15.00');
});

test('removing a client from a billed class can remove it from the invoice, too', async ({
  page,
  service,
  signIn,
}) => {
  const visitor = new Visitor(service.url);
  const owner = await visitor.signIn('owner@example.com');
  const { id: event_id } = await save(owner, newClass({ date: dayAhead(4), time: '05:00' }));
  const client = await visitor.signIn('client@example.com');
  await client.set('client_do_class_booking', { event_id, mode: 'pay_with_card' });
  // The class is read after the booking, so that it includes the client, whose id is taken from
  // there.
  const event = await read(owner, event_id);
  const client_id = event.event_clients[0]?.client_id;
  const date_filter = { from: dayAhead(4), to: dayAhead(4) };
  const spots: readonly { readonly id: string; readonly time: string }[] = await owner.get(
    'client_invoice_events',
    { cid: client_id, date_filter },
  );
  // The class was saved with "05:00", but the service lists its time as "5:00 am", which picks it
  // out among that day's events.
  const spot = spots.find(({ time }) => time === '5:00 am');
  const [item] = await owner.get('invoice_items', { cid: client_id, events_ids: [spot?.id] });
  const chalk = { id: null, type: 'product', description: 'Chalk', charge: 16 };
  // The class is billed at its original cost. The extra product line gives the invoice something
  // to keep when the class line goes.
  const invoice_charges = [{ ...item, charge: item.original_cost }, chalk];
  const { success: iid } = await owner.set('invoice', {
    client_id,
    tax_deduct_type: 'none',
    invoice_charges,
  });

  await signIn('owner@example.com');
  await openEvent(page, { event });
  const form = page.locator('app-event');
  await form.getByText('1 client selected').click();
  const selection = page.locator('app-client-selection-component');
  // Asking for a checked box finds the selected client without a name. The click would fail if
  // more than one were checked.
  await selection.getByRole('checkbox', { checked: true }).click();
  await selection.getByRole('button', { name: 'Save' }).click();
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await page.getByRole('button', { name: 'Update invoice' }).click();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(page.getByText('Class has been changed')).toBeVisible();
  // The result is read from the service rather than the page: the class line is gone and the other
  // line has survived.
  const [invoice] = await owner.get('invoice_history', { iid });
  expect(invoice.listitem.map(({ description }: { description: string }) => description)).toEqual(['Chalk']);
});
