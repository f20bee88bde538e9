/*
 * Creates, changes, emails and removes invoices as the owner, and compares the amounts on the page
 * with sums worked out here or stored by the service. New invoices begin with `startFor`, which
 * chooses the client. Items are then added and the invoice is saved, and `stored` reads it back,
 * so that has to follow a save. Some tests prepare clients, charges or tax rates through `owner`,
 * which changes the service's data without using the page.
 */
import type { Page } from '@playwright/test';
import type { Visitor } from '../../service/testing/service.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const lines = (page: Page) => page.locator('app-invoice-lines .line');
const total = (page: Page) => page.locator('app-invoice-lines .sum');
/**
 * Takes the last match, as a dialog and the page behind it can have buttons of the same name. Text
 * matches any part of a name and ignores case, so `Add` would also find `+ Add an item…`. That's
 * why some calls pass `/^Add$/`.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last();

/**
 * Needs the tab bar, so it's called right after signing in. It leaves a new invoice open that has
 * a client but no lines.
 */
async function startFor(page: Page, client: string): Promise<void> {
  await page.getByRole('tablist').getByText('Finances').click();
  await page.getByRole('button', { name: 'Invoices' }).click();
  await button(page, 'New invoice').click();
  await page.getByText('Select client…').click();
  await page.getByRole('button', { name: client }).last().click();
}

/** Waits until the new invoice is saved, and returns it from the service. */
async function stored(page: Page, owner: Visitor) {
  await expect(page.getByText('New invoice has been created')).toBeVisible();
  // The first entry of the history is taken for the new invoice. Read before the message appears,
  // it could still be an older one.
  const [invoice] = await owner.get('invoice_history');
  return invoice as {
    readonly id: string;
    readonly total: number;
    readonly listitem: readonly { readonly charge: number }[];
  };
}

test('an invoice for sessions, a product and custom items adds up to the cent', async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('owner@example.com');
  await startFor(page, 'Aaliyah Brooks');
  const save = button(page, 'Save');
  await expect(save).toBeDisabled();
  await page.locator('#invoice-issue-date').fill('2030-01-05');
  // The due date follows the issue date by 14 days: 5 January becomes 19 January.
  await expect(page.locator('#invoice-due-date')).toHaveValue('2030-01-19');

  await button(page, '+ Add an item…').click();
  const rows = page.locator('app-session-list .row');
  await rows.first().waitFor();
  // The prices of the sessions are read from the page, so the expected sums don't depend on fixed
  // ones. Reading them doesn't wait for rows to appear, hence the wait above.
  const costs = await rows.locator('.amount').allTextContents();
  await rows.nth(0).click();
  await rows.nth(1).click();
  await page.getByRole('tab', { name: 'Product' }).click();
  await page.locator('app-product-tab .row', { hasText: '$24.50' }).click();
  await page.getByRole('tab', { name: 'Session/Class' }).click();
  // The choice of sessions has to outlast a visit to another tab.
  await expect(rows.nth(1).getByRole('checkbox')).toBeChecked();
  await page.getByRole('tab', { name: 'Other (custom item)' }).click();
  const description = page.getByRole('textbox', { name: 'Description' });
  await description.fill('Training plan');
  // A custom item needs a price. It isn't lost when another tab is open.
  await page.getByRole('tab', { name: 'Package' }).click();
  await button(page, /^Add$/).click();
  await expect(page.getByText('Enter a price')).toBeVisible();
  await expect(description).toHaveValue('Training plan');
  // Both custom items have the same price.
  for (const text of ['Training plan', 'Travel']) {
    await description.fill(text);
    // With two digits after it, the comma is a decimal sign: `15,20` becomes $15.20.
    await page.getByRole('textbox', { name: 'Price' }).fill('15,20');
    await page.locator('app-custom-tab').getByRole('button', { name: 'Save' }).click();
    await expect(page.locator('app-custom-tab li', { hasText: text })).toContainText('$15.20');
  }
  // An invalid price isn't replaced by the earlier one, and going back doesn't lose the item without asking.
  const price = page.getByRole('textbox', { name: 'Price' });
  await description.fill('Mat');
  // The valid 8 comes first, so that there is an earlier price which could wrongly return. Leaving
  // the field after each text makes both of them count as entered.
  for (const text of ['8', '8..5']) {
    await price.fill(text);
    await price.blur();
  }
  await page.getByRole('tab', { name: 'Package' }).click();
  await button(page, /^Add$/).click();
  await expect(page.getByText('Please enter a valid amount')).toBeVisible();
  await expect(price).toHaveValue('8..5');
  await page.locator('app-select-invoice-items-modal').getByRole('button', { name: 'Back' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'No' }).click();

  // Two sessions, the product and the two saved custom items make five lines. They are kept
  // although the dialog was left with Back, and the unfinished mat isn't among them.
  await expect(lines(page)).toHaveCount(5);
  await lines(page).filter({ hasText: 'Travel' }).getByRole('button', { name: 'Remove' }).click();
  // Sums are made in whole cents, as adding decimal fractions isn't exact. Rounding is needed too:
  // 1.15 * 100 gives 114.99999999999999. A missing text counts as 0, but an amount with a
  // thousands comma would become NaN.
  const cents = (text = '') => Math.round(Number(text.replace('$', '')) * 100);
  // Of the two custom items at $15.20, only the training plan is left, so 1520 is added once, next
  // to 2450 for the product.
  const sum = (cents(costs[0]) + cents(costs[1]) + 2450 + 1520) / 100;
  await expect(total(page)).toHaveText(`$${sum.toFixed(2)}`);

  // An amount typed without tax is shown as typed, and the tax is added to the total.
  await page.getByRole('combobox', { name: 'Select Tax' }).selectOption('Tax exclusive');
  // The lines so far had their tax included. Switching the type must not tax them a second time,
  // so the total stays the same.
  await expect(total(page)).toHaveText(`$${sum.toFixed(2)}`);
  const plan = lines(page).filter({ hasText: 'Training plan' });
  await plan.getByRole('button', { name: 'Edit' }).click();
  const open = page.locator('app-invoice-lines .open');
  // The second character is the letter o. The line stays open after the message, so the amount can
  // be corrected.
  await open.getByLabel('Amount').fill('2o');
  await open.getByRole('button', { name: 'Done' }).click();
  await expect(page.getByText('Please enter a valid amount')).toBeVisible();
  await open.getByLabel('Amount').fill('20');
  await open.getByRole('button', { name: 'Done' }).click();
  await expect(plan.locator('.amount')).toHaveText('$20.00');
  await lines(page).filter({ hasText: 'shaker' }).getByRole('button', { name: 'Remove' }).click();
  // The product is gone, and the plan's $20.00 without tax counts as $22.00 with the tax of 10%,
  // hence 2200 cents.
  const after = (cents(costs[0]) + cents(costs[1]) + 2200) / 100;
  await expect(total(page)).toHaveText(`$${after.toFixed(2)}`);

  await button(page, 'Preview invoice').click();
  const sheet = page.locator('app-preview-invoice-modal');
  await expect(sheet.getByText(`AUD ${after.toFixed(2)}`)).toBeVisible();
  // The row shows the amount without tax, while the sum checked above includes it.
  await expect(sheet.locator('tbody tr', { hasText: 'Training plan' })).toContainText('20.00');
  await sheet.getByRole('button', { name: 'Back' }).click();
  // The preview has to be gone before the next step, since it would cover the Save button.
  await expect(sheet).toHaveCount(0);

  await save.click();
  const invoice = await stored(page, owner);
  // Three lines remain: both sessions and the training plan.
  expect([invoice.total, invoice.listitem.length]).toEqual([after, 3]);
  await expect(page.locator('app-invoice-list .row').first()).toContainText(`$${after.toFixed(2)}`);
});

test('a session is billed twice only if the user confirms it', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com');
  // Adds the first session that the filter shows. It expects exactly one line afterwards, so the
  // invoice must be empty before.
  const pick = async (filter: string) => {
    await button(page, '+ Add an item…').click();
    await page.getByRole('combobox', { name: 'Invoiced' }).selectOption(filter);
    // Without this, the click could hit a row of the list as it was before the filter changed.
    await settle(page);
    await page.locator('app-session-list .row').first().click();
    await button(page, /^Add$/).click();
    await expect(lines(page)).toHaveCount(1);
  };
  await startFor(page, 'Aaliyah Brooks');
  await pick('Not invoiced yet');
  await button(page, 'Save').click();
  const first = await stored(page, owner);

  await button(page, 'New invoice').click();
  await page.getByText('Select client…').click();
  await page.getByRole('button', { name: 'Aaliyah Brooks' }).last().click();
  // This filter offers the session that the first invoice has just billed, so saving leads to the
  // question.
  await pick('Already Invoiced');
  const save = button(page, 'Save');
  const question = page.locator('ion-alert');
  await save.click();
  await expect(question).toContainText(`invoice #${first.id}`);
  await question.getByRole('button', { name: 'Cancel' }).click();
  await expect(question).toHaveCount(0);
  // Cancelling returns to the editor with its line in place, so the user can save again.
  await expect(lines(page)).toHaveCount(1);
  await save.click();
  // Makes sure that the message of the first invoice has gone. Otherwise `stored` would take it
  // for the second one's and read the history too early.
  await expect(page.getByText('New invoice has been created')).toHaveCount(0);
  await question.getByRole('button', { name: 'Bill again' }).click();
  const second = await stored(page, owner);
  // The ids are text and have to be converted before adding. A number just one higher also shows
  // that the cancelled attempt created no invoice.
  expect(Number(second.id)).toBe(Number(first.id) + 1);
});

test('a removed client can be billed for what they still owe', async ({ page, signIn, owner }) => {
  const clients: { id: string; first: string }[] = await owner.get('clients');
  const delete_id = clients.find(({ first }) => first === 'Ben')?.id;
  const { result } = await owner.ask('delete', 'client', { delete_id });
  // The reply to the deletion says what the client owes, and the removal is given that amount.
  await owner.removeClient(delete_id, result.client.owing);
  await signIn('owner@example.com');
  await startFor(page, 'Ben Carter');
  await button(page, '+ Add an item…').click();
  // The removed client's sessions are still offered, and so is the client in `startFor`.
  await page.locator('app-session-list .row').first().click();
  await button(page, /^Add$/).click();
  await button(page, 'Save').click();
  await stored(page, owner);
  await expect(page.locator('app-invoice-list .row').first()).toContainText('Ben Carter');
});

test('an invoice can be emailed to a client whom a colleague has just added', async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('owner@example.com');
  await startFor(page, 'Ben Carter');
  const client = { first: 'Zoe', last: 'Novak', status: 'active', email: 'zoe@example.com' };
  // The client is added while the editor is already open, so the app can't have had her in the
  // list it loaded before.
  const { new_id: client_id } = await owner.set('client', client);
  await owner.set('client_charge', { client_id, created: '2026-01-05', charge: 50, description: 'Trial' });
  await page.locator('app-client-field button').click();
  await page.getByLabel('Search client').fill('Zoe');
  await button(page, 'Zoe Novak').click();
  // The $50.00 is the charge added above, so the app has fetched her balance too. The missing
  // email warning is checked after this, because it would also be absent while she is loading.
  await expect(page.getByText('Zoe Novak owes $50.00')).toBeVisible();
  await expect(page.getByText('No email address has been set')).toBeHidden();
});

test('saved changes to an invoice are kept, and discarded ones are not', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Finances').click();
  await page.getByRole('button', { name: 'Invoices' }).click();
  // An invoice with a single line.
  await page
    .locator('app-invoice-list .row', { hasText: /Ben Carter[^]*\$340\.00/ })
    .first()
    .click();
  // Starts from the opened invoice, which is where both discarding and saving lead back to.
  const edit = async () => {
    await button(page, 'Actions').click();
    await page.getByRole('menuitem', { name: 'Edit Invoice' }).click();
  };
  await edit();
  await expect(lines(page)).toHaveCount(1);
  const before = await total(page).innerText();
  await lines(page).getByRole('button', { name: 'Remove' }).click();
  await expect(lines(page)).toHaveCount(0);
  await page.locator('app-add-invoice-modal').getByRole('button', { name: 'Back' }).click();
  // Answering No discards the change. The next edit has to show the line and the total that were
  // read before.
  await page.getByRole('alertdialog').getByRole('button', { name: 'No' }).click();

  await edit();
  await expect(total(page)).toHaveText(before);
  await lines(page).getByRole('button', { name: 'Edit' }).click();
  // Here the comma separates thousands, so the amount is 1000.5 and not refused or cut off at 1.
  await lines(page).getByLabel('Amount').fill('1,000.50');
  await page.getByRole('switch', { name: 'Email invoice' }).check();
  // The reply claims success as a whole, but its entry for the invoice has `is_sent: 0`, and the
  // app has to go by that. Only the sending is faked, so the invoice itself is saved with the new
  // amount.
  await page.route('**/data/set/send_invoices/', (route) =>
    route.fulfill({
      json: {
        message: 'send_invoices',
        result: { send_invoices: { success: true, details: [{ is_sent: 0 }] } },
      },
    }),
  );
  await button(page, 'Save').click();
  await expect(page.getByText('Unable to email invoice')).toBeVisible();

  await edit();
  await expect(total(page)).toHaveText('$1,000.50');
});

test('a changed invoice can be emailed again', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com');
  await startFor(page, 'Aaliyah Brooks');
  await expect(page.getByText('Aaliyah Brooks owes $260.00 at the moment.')).toBeVisible();
  await button(page, '+ Add an item…').click();
  await page.getByRole('tab', { name: 'Other (custom item)' }).click();
  const items = page.locator('app-custom-tab');
  // The hint that an item adds to the client's debt must appear for the plan of 100, but not for
  // the discount, whose price is negative. Together they make 100 - 10 = 90.
  for (const [text, price] of Object.entries({ Plan: '100', Discount: '-10' })) {
    await items.getByRole('textbox', { name: 'Description' }).fill(text);
    await items.getByRole('textbox', { name: 'Price' }).fill(price);
    await expect(items.getByText('added to the amount the client owes')).toHaveCount(
      text === 'Discount' ? 0 : 1,
    );
    await items.getByRole('button', { name: 'Save' }).click();
    await expect(items.locator('li', { hasText: text })).toBeVisible();
  }
  await button(page, /^Add$/).click();
  await expect(total(page)).toHaveText('$90.00');
  // The invoice has to be emailed once, or the later change couldn't be marked as made since then.
  await page.getByRole('switch', { name: 'Email invoice' }).check();
  await button(page, 'Save').click();
  expect((await stored(page, owner)).total).toBe(90);

  await page.locator('app-invoice-list .row', { hasText: '$90.00' }).click();
  // Adds another item to the open invoice and saves it. As it has been emailed before, the app
  // then asks whether to send it again, and `answer` names the button to click.
  const change = async (answer: string) => {
    await button(page, 'Actions').click();
    await page.getByRole('menuitem', { name: 'Edit Invoice' }).click();
    await button(page, '+ Add an item…').click();
    await page.getByRole('tab', { name: 'Other (custom item)' }).click();
    await items.getByRole('textbox', { name: 'Description' }).fill('Chalk');
    await items.getByRole('textbox', { name: 'Price' }).fill('5');
    await button(page, /^Add$/).click();
    await button(page, 'Save').click();
    await page.locator('ion-alert').getByRole('button', { name: answer, exact: true }).click();
  };
  const sheet = page.locator('app-preview-invoice');
  // Declining keeps the change but marks the invoice. The second change is sent, which replaces
  // the mark with `Emailed`.
  await change('Not now');
  await expect(sheet).toContainText('Changed since emailed');
  await change('Email');
  await expect(page.getByText('Email sent')).toBeVisible();
  // The match is exact, because `Changed since emailed` would otherwise fit as well.
  await expect(sheet.getByText('Emailed', { exact: true })).toBeVisible();
});

test('an invoice can switch to the new tax rate, and be removed', async ({ page, signIn, owner }) => {
  const setRate = (tax_rate: number) =>
    owner.set('invoices_settings', { invoices_settings: { include_tax: 1, tax_name: 'GST', tax_rate } });
  // The invoice is made while the rate is 10%, and the rate is raised only afterwards. It
  // therefore keeps the old rate until the user switches it.
  await setRate(10);
  const clients: { id: string; first: string }[] = await owner.get('clients');
  const client_id = clients.find(({ first }) => first === 'Aaliyah')?.id;
  const plan = { type: 'product', id: null, description: 'Plan', charge: 115 };
  const draft = { client_id, tax_deduct_type: 'inclusive', invoice_charges: [plan] };
  // The reply's `success` holds the number of the new invoice, by which its row is found in the
  // list.
  const { success: number } = await owner.set('invoice', draft);
  await setRate(15);

  await signIn('owner@example.com', '/finances/invoices');
  await page.locator('app-invoice-list .row', { hasText: `#${number}` }).click();
  await button(page, 'Actions').click();
  await page.getByRole('menuitem', { name: 'Edit Invoice' }).click();
  const tax = page.locator('app-invoice-lines .tax');
  // The charge of 115 includes its tax. At 10% that is 115 * 10 / 110 = 10.45, and at the new rate
  // 115 * 15 / 115 = 15.00, so the total stays at 115.
  await expect(tax).toContainText('$10.45');
  await page.getByRole('switch', { name: 'Use the new tax rate of 15%' }).check();
  await expect(tax).toContainText('$15.00');
  await button(page, 'Save').click();
  await expect(page.locator('app-preview-invoice')).toContainText('15.00');

  await button(page, 'Actions').click();
  await page.getByRole('menuitem', { name: 'Remove Invoice' }).click();
  // This is what the client owes without the invoice, so its 115 must no longer count.
  await expect(page.locator('ion-alert')).toContainText('Aaliyah Brooks will then owe $260.00.');
  await page.locator('ion-alert').getByRole('button', { name: 'Yes' }).click();
  await expect(page.locator('app-invoice-list .row', { hasText: `#${number}` })).toHaveCount(0);
});
