/*
 * Checks the form for adding and editing clients where saving takes several requests or part of
 * the data fails to load. The tests reach the form through the client list and the client's menu,
 * then compare what the profile, the reopened form or the server's outbox shows afterwards.
 * Failures are injected for one request at a time, so pressing Save again continues against the
 * real server. The small locator functions look up their element anew at each use, which lets them
 * work across page changes and reloads.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../test.ts';

const list = (page: Page) => page.locator('app-clients-list');
const menu = (page: Page) => page.locator('app-clients-setting');
const form = (page: Page) => page.locator('app-clients-details-component');
const save = (page: Page) => page.getByRole('button', { name: 'Save', exact: true });

async function openList(page: Page): Promise<void> {
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
}

/**
 * Expects the client list to be on screen already, be it through `openList` or after a reload.
 * Searching first narrows the list down to the client before the click.
 */
async function openClient(page: Page, name: string): Promise<void> {
  await list(page).getByRole('searchbox').fill(name);
  await list(page).getByRole('button', { name }).click();
}

/**
 * Builds a reply that arrives normally but reports an error under the request's own name. For
 * example, `refusal('client_billing_address', 'Not now')` puts 'Not now' in
 * `result.client_billing_address.error` as well as in the outer `error`.
 */
const refusal = (code: string, error: string) => ({ message: code, error, result: { [code]: { error } } });

test('a new client is added only once, even if saving fails halfway', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openList(page);
  await list(page).getByRole('button', { name: 'New client' }).click();
  await form(page).getByLabel('First name').fill('Ada');
  await form(page).getByLabel('Last name').fill('Lovelace');
  await form(page).getByLabel('Email').fill('ada@example.fitness');
  await form(page).getByRole('button', { name: 'More info' }).click();
  await form(page).getByLabel('Goals').fill('A marathon');
  await form(page).getByLabel('T-shirt size').fill('M');
  await form(page).getByRole('switch', { name: 'Add different billing address' }).check();
  // The billing address brings a second 'City' field, and `last()` picks that one.
  await form(page).getByLabel('City').last().fill('Fremantle');
  await form(page).getByRole('switch', { name: 'Client Login' }).check();
  await expect(form(page).getByRole('switch', { name: 'Send activation email' })).toBeChecked();

  const code = 'client_billing_address';
  // The first Save fails at the billing address, the second at the activation email, and the third
  // goes through. Had a retry started from scratch, the list would show Ada Lovelace more than
  // once.
  await page.route(`**/data/set/${code}/`, (route) => route.fulfill({ json: refusal(code, 'Not now') }), {
    times: 1,
  });
  await save(page).click();
  await expect(page.getByText('Not now')).toBeVisible();
  await expect(form(page).getByLabel('Goals')).toHaveValue('A marathon');
  await page.route('**/data/set/send_activation_email/', (route) => route.abort(), { times: 1 });
  await save(page).click();
  await expect(page.getByText('Unable to reach the server')).toBeVisible();
  await save(page).click();
  await expect(page.getByText('Client has been added')).toBeVisible();

  await expect(list(page).getByText('Ada Lovelace')).toHaveCount(1);
  // After a reload the profile can't be filled from what the form still held in memory.
  await page.reload();
  await openClient(page, 'Ada Lovelace');
  await menu(page).getByRole('button', { name: 'Info' }).click();
  const profile = page.locator('app-client-profile');
  await expect(profile).toContainText('Inactive (email invite sent)');
  await expect(profile.getByText('No assigned trainer')).toBeVisible();
  await profile.getByRole('button', { name: 'More info' }).click();
  for (const text of ['A marathon', 'T-shirt size', 'Billing address', 'Fremantle'])
    await expect(profile.getByText(text, { exact: true })).toBeVisible();
});

test('a birthday needs no year, and custom fields survive a failed load', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openList(page);
  // Registered before the client is opened, so the first attempt to load the custom fields fails
  // and the form has to work without them.
  await page.route('**/data/get/get_custom_client_fields/', (route) => route.abort(), { times: 1 });
  await openClient(page, 'Lucia Ferreira');
  await menu(page).getByRole('button', { name: 'Edit' }).click();
  await expect(form(page).getByText('Unable to load the custom fields.')).toBeVisible();
  await form(page).getByLabel('Important notes').fill('Prefers evenings');
  await form(page).getByRole('button', { name: 'More info' }).click();
  await expect(form(page).getByText('Add custom field')).toHaveCount(0);
  await save(page).click();
  await expect(page.getByText('Client has been changed')).toBeVisible();

  await menu(page).getByRole('button', { name: 'Info' }).click();
  const profile = page.locator('app-client-profile');
  await expect(profile).toContainText('Prefers evenings');
  await expect(profile.getByText('29 February', { exact: true })).toBeVisible();
  await page.locator('app-clients-info').getByRole('button', { name: 'Edit' }).click();
  // The profile has such a button, too.
  await expect(page.getByRole('heading', { name: 'Edit client' })).toBeVisible();
  await form(page).last().getByRole('button', { name: 'More info' }).click();
  const fields = page.locator('app-client-custom-field');
  // Both custom fields are still there, although the client was saved while the form didn't know
  // them.
  await expect(fields).toHaveCount(2);

  // Renaming the last field and removing the first leaves one field. If either change went to the
  // wrong field, the reopened form wouldn't show just 'Shirt'.
  await fields.last().getByRole('button', { name: 'Rename' }).click();
  await fields.last().getByLabel('Field name').fill('Shirt');
  await fields.last().getByRole('button', { name: 'Done renaming' }).click();
  await fields.first().getByRole('button', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(fields).toHaveCount(1);
  await save(page).click();
  await expect(page.getByText('Client has been changed')).toBeVisible();
  await menu(page).getByRole('button', { name: 'Edit' }).click();
  await form(page).last().getByRole('button', { name: 'More info' }).click();
  await expect(fields).toHaveText('Shirt');
});

test('one activation email goes to the corrected address, and the form stays open', async ({
  page,
  signIn,
  owner,
  service,
}) => {
  const login = { email: 'bea@wrong.example', is_not_suspended_account: 1 };
  const { new_id: client_id } = await owner.set('client', { first: 'Bea', last: 'Nolan', ...login });
  await owner.set('send_activation_email', { client_id });
  await signIn('owner@example.com');
  await openList(page);
  await openClient(page, 'Bea Nolan');
  await menu(page).getByRole('button', { name: 'Edit' }).click();
  // The corrected address is typed but not saved, so resending has to pick it up from the form by
  // itself.
  await form(page).getByLabel('Email').first().fill('bea@example.com');
  await form(page).getByRole('button', { name: 'Resend activation email' }).click();
  await expect(page.getByText('Activation email sent')).toBeVisible();
  const outbox = await (await page.request.get(`${service.url}/outbox`)).text();
  // Takes what stands between 'To ' and the next comma in each outbox entry, giving a list of
  // recipients.
  const addresses = [...outbox.matchAll(/To ([^,]+),/g)].map(([, address]) => address);
  expect(addresses.slice(0, 2)).toEqual(['bea@example.com', 'bea@wrong.example']);
  await page.locator('app-clients-details').getByRole('button', { name: 'Back' }).click();
  await expect(menu(page).getByText('Bea Nolan')).toBeVisible();
});
