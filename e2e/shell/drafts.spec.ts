/*
 * Follows drafts from typing to saving, for forms whose content is more than plain text: photos,
 * prices, invoice items and clients stored in two steps. The usual path is to fill in a form, wait
 * for a telling piece of the draft in storage, load the page again, accept the question and save.
 * Where saving matters, the result is checked in the list or through the `owner` connection, since
 * a restored form alone doesn't prove that the right record changes. The last tests cover the
 * opposite: drafts that must not appear elsewhere or outlive a sign-out.
 */
import type { Locator, Page } from '@playwright/test';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { dayAhead } from '../days.ts';
import { openEvent } from '../event-editor/event-page.ts';
import { settle } from '../settle.ts';
import { expectDraft } from '../stored-drafts.ts';
import { expect, test } from '../test.ts';

const PICTURE = 'src/assets/icon/icon-192.png';

/**
 * Several pages can hold a button of the same name at once. Hidden ones are filtered out, and of
 * the rest the last in the document is taken, which suits a dialog or page added on top of
 * another.
 */
const tap = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).filter({ visible: true }).last().click();

const card = (page: Page, name: string) => page.locator('.card-row:visible', { hasText: name });
const goOn = (page: Page) => page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
const save = (form: Locator) => form.getByRole('button', { name: 'Save', exact: true }).click();

test('the draft of a new product has its photo, and a save uploads it', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/tabs/services');
  const form = page.locator('app-services-product');
  await tap(page, 'Products');
  await tap(page, 'Nutrition');
  await tap(page, 'New product');
  await form.getByLabel('Product name').fill('Skipping rope');
  await form.getByRole('textbox', { name: 'Price' }).fill('12');
  await form.getByRole('button', { name: 'Change photo' }).click();
  // The wait starts before the click and is awaited after it. Waiting only after the click could
  // miss the event, and awaiting it here would block the click that causes it.
  const chooser = page.waitForEvent('filechooser');
  await page.getByText('Photo Library').click();
  await (await chooser).setFiles(PICTURE);
  // The draft contains the picture itself as a data URL, as a chosen file can't be read again
  // after a restart.
  await expectDraft(page, 'data:image');
  await page.goto('/tabs/services');
  await tap(page, 'Products');
  await tap(page, 'Nutrition');
  await tap(page, 'New product');
  await goOn(page);
  await expect(form.locator('app-photo-control img')).toBeVisible();
  await save(form);
  await expect(page.getByText('New product has been created')).toBeVisible();
  // The picture on the card shows that the save uploaded the restored photo and not just the text
  // fields.
  await expect(card(page, 'Skipping rope').locator('img')).toBeVisible();
});

test('the draft of a free package keeps its new price', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/tabs/services');
  const form = page.locator('app-services-package');
  await tap(page, 'Packages');
  await tap(page, 'Personal training');
  await tap(page, 'New package');
  await form.getByLabel('Package name').fill('First visit');
  await form.getByRole('switch', { name: 'Free' }).check();
  await save(form);
  await tap(page, 'Yes');
  // Saving a free package raises two questions in turn, and each needs its own answer.
  await tap(page, 'Yes');
  await expect(page.getByText('New package has been created')).toBeVisible();
  const edit = async () => {
    await page.goto('/tabs/services');
    await tap(page, 'Packages');
    await tap(page, 'Personal training');
    await card(page, 'First visit').getByRole('button', { name: /^Edit/ }).click();
  };
  const price = form.getByRole('textbox', { name: 'Price' });
  await edit();
  // The switch goes off before the price is filled in, as a free package has its price field
  // disabled.
  await form.getByRole('switch', { name: 'Free' }).uncheck();
  await price.fill('50');
  await price.blur();
  // The colon directly before the number shows that the price is stored as a number: as text, it
  // would have a quotation mark in between.
  await expectDraft(page, ':50');
  await edit();
  await goOn(page);
  await expect(price).toHaveValue(/50/);
  await expect(form.getByRole('switch', { name: 'Free' })).not.toBeChecked();
  // The restored state has to reach the field too. A price that is right but disabled would mean
  // that the form still treats the package as free.
  await expect(price).toBeEnabled();
});

test('saving the draft of an invoice keeps the changes of a colleague', async ({ page, signIn, owner }) => {
  const clients: { id: string; first: string }[] = await owner.get('clients');
  const client_id = clients.find(({ first }) => first === 'Aaliyah')?.id;
  const plan = { type: 'product', id: null, description: 'Plan', charge: 115 };
  const invoice = {
    client_id,
    tax_deduct_type: 'inclusive',
    invoice_date: `${dayAhead(-3)} 10:00:00`,
    invoice_charges: [plan],
  };
  // The reply holds the number of the new invoice, which is used to find its row and to change it
  // later.
  const { success: number } = await owner.set('invoice', invoice);
  const form = page.locator('app-add-invoice-modal');
  const edit = async () => {
    await page.goto('/finances/invoices');
    await page.locator('app-invoice-list .row', { hasText: `#${number}` }).click();
    await tap(page, 'Actions');
    await page.getByRole('menuitem', { name: 'Edit Invoice' }).click();
    // The tax field is enabled late, so waiting for it keeps the test from typing into a form that
    // is still loading.
    await expect(form.getByLabel('Select Tax')).toBeEnabled();
  };
  await signIn('owner@example.com');
  await edit();
  await form.getByLabel('Notes').fill('Thank you');
  await tap(page, '+ Add an item…');
  await page.getByRole('tab', { name: 'Other (custom item)' }).click();
  await page.getByRole('textbox', { name: 'Description' }).fill('Chalk');
  await page.getByRole('textbox', { name: 'Price' }).fill('15');
  await tap(page, /^Add$/);
  await expect(form.getByText('Chalk')).toBeVisible();
  await expectDraft(page, 'Chalk');
  // A colleague moves the date from three days ago to yesterday while the draft still has the old
  // one. The notes and the added item exist only in the draft at this point.
  await owner.set('invoice', { ...invoice, invoice_id: number, invoice_date: `${dayAhead(-1)} 10:00:00` });
  await edit();
  await goOn(page);
  await expect(form.getByLabel('Notes')).toHaveValue('Thank you');
  await expect(form.getByText('Chalk')).toBeVisible();
  await save(form);
  await expect(form).toHaveCount(0);
  const stored: { id: string; date: string; note: string }[] = await owner.get('invoice_history');
  // The ids are compared as text, so a number and a string with the same digits match.
  const now = stored.find(({ id }) => String(id) === String(number));
  expect(JSON.stringify(now)).toContain('Thank you');
  expect(JSON.stringify(now)).toContain('Chalk');
  // The save has to merge both sides: notes and item from the draft, the date from the colleague.
  // Writing the whole draft back would bring the old date with it.
  expect(JSON.stringify(now)).toContain(dayAhead(-1));
});

test('the draft of a half-saved client changes that client instead of adding another', async ({
  page,
  signIn,
  owner,
}) => {
  const form = page.locator('app-clients-details');
  await signIn('owner@example.com', '/clients-list');
  await tap(page, 'New client');
  await form.getByLabel('First name').fill('Ada');
  await form.getByLabel('Last name').fill('Lovelace');
  await form.getByRole('button', { name: 'More info' }).click();
  await form.getByRole('switch', { name: 'Add different billing address' }).check();
  await form.getByLabel('City').last().fill('Fremantle');
  // Saving takes two requests. The client itself is stored, and only the billing address fails,
  // once, so the later save can complete.
  await page.route('**/data/set/client_billing_address/', (route) => route.abort(), { times: 1 });
  await save(form);
  await expect(page.getByText('Unable to reach the server')).toBeVisible();
  // The draft has to remember the id of the client already added, or saving it after a restart
  // would add a second one.
  await expectDraft(page, '"addedId"');
  await page.goto('/clients-list');
  const adas = async () => {
    const clients: { first: string }[] = await owner.get('clients');
    return clients.filter(({ first }) => first === 'Ada').length;
  };
  // The count is already 1 before the draft is opened, which proves that the first half of the
  // save went through. It has to be 1 again at the end.
  expect(await adas()).toBe(1);
  await tap(page, 'New client');
  await goOn(page);
  await expect(form.getByLabel('First name')).toHaveValue('Ada');
  await save(form);
  await expect(form).toHaveCount(0);
  expect(await adas()).toBe(1);
});

test('the draft of a new session is only offered for the same time', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const description = page.locator('app-event').getByLabel('Description');
  // Only the day varies, while the hour stays at 07:00, so the drafts are told apart by the full
  // date and not just by the time of day.
  const open = (day: number) => openEvent(page, { date: `${dayAhead(day)} 07:00`, isHourSegment: true });
  await open(3);
  await description.fill('Bring a towel');
  await expectDraft(page, 'Bring a towel');
  await page.reload();
  await open(5);
  await settle(page);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await expect(description).toHaveValue('');
  await page.reload();
  // Looking at another day and leaving its form empty must not have used up or overwritten the
  // draft.
  await open(3);
  await goOn(page);
  await expect(description).toHaveValue('Bring a towel');
});

test('the comment on a requested session is restored for that session only', async ({
  page,
  signIn,
  owner,
}) => {
  // Without this setting a session would be booked at once, and the form for a request wouldn't be
  // reached.
  await owner.set('client_area_settings', { allow_clients_book_without_approval: 0 });
  await signIn('client@example.com');
  const form = page.locator('app-bookings-session-confirm');
  const comment = form.getByLabel('comments');
  const open = async (index: number) => {
    await page.goto('/tabs/bookings');
    await page.locator('app-routed-tabs').getByText('Sessions').click();
    await tap(page, 'Next');
    // Counts only the slots that can be chosen, so index 0 and 1 are two different free times.
    await page.locator('label.slot:not(:has(:disabled))').nth(index).click();
    await tap(page, 'Request session');
  };
  await open(0);
  await comment.fill('Left knee');
  await expectDraft(page, 'Left knee');
  await open(1);
  await settle(page);
  await expect(comment).toHaveValue('');
  await open(0);
  // The comment returns without a question, unlike the drafts that `goOn` accepts.
  await expect(comment).toHaveValue('Left knee');
  await form.getByRole('button', { name: 'Back' }).click();
  await expect(comment).toHaveCount(0);
  // Going back discards the comment. The whole storage is searched as one text, so the check
  // doesn't depend on the key of the draft.
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage }))).not.toContain('Left knee');
});

test('signing out removes the drafts of all accounts in the family', async ({ page }) => {
  await page.goto('/');
  await signInByForm(page, 'family@example.com');
  await page.getByRole('button', { name: 'Samuel Okafor' }).click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  await page.goto('/messaging');
  await tap(page, 'New message');
  await page.locator('app-new-message-to-trainer').getByRole('textbox').fill('My knee hurts');
  await expectDraft(page, 'My knee hurts');
  await page.goto('/setting-menu');
  const menu = page.locator('app-setting-menu');
  // The draft belongs to the account chosen first. After the switch, another account of the family
  // is the one that signs out.
  await menu.getByLabel('Family account').selectOption('Daniel (master account)');
  await tap(page, 'Yes');
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  await page.goto('/setting-menu');
  await menu.getByText('Sign Out').click();
  await tap(page, 'OK');
  await expect(page.getByText('Sign in with another account')).toBeVisible();
  // Removing only the drafts of the current account would leave this message behind on the device,
  // readable after the sign-out.
  expect(await page.evaluate(() => JSON.stringify({ ...localStorage }))).not.toContain('My knee hurts');
});
