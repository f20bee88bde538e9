/*
 * Registers a new business, from the choice between trainer and client to its empty list of
 * clients. All requests to register are recorded, which shows which attempts reach the service:
 * none with invalid input, one with an address that is taken and one that succeeds. Between the
 * last two, the test changes the country and the currency, as these fields depend on each other.
 */
import { expect, test } from '../test.ts';

test('a new business is registered, signed in and has no clients', async ({ page }) => {
  const sent: unknown[] = [];
  page.on('request', (request) => {
    if (request.url().includes('/register_business/'))
      sent.push(JSON.parse(request.postData() ?? '').register_business);
  });
  await page.goto('/authentication-login');
  await page.getByText('Sign up').click();
  await page.getByText('Personal Trainer').click();

  const form = page.locator('app-authentication-register');
  const create = form.getByRole('button', { name: 'Create account' });
  await expect(form.getByRole('button', { name: 'Country' })).toHaveText('Australia');

  await create.click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  await form.getByLabel('First name').fill('Ann');
  await form.getByLabel('Last name').fill('Lee');
  await form.getByLabel('Phone').fill('0491 570 000');
  await form.getByLabel('Email').fill('ann@example');
  // Seven characters are one too few. The email address is invalid as well and is reported first,
  // so the two are corrected one after the other.
  await form.getByLabel('Password').fill('1234567');
  // The address is suggested from the name: "Ann" and "Lee" become "annlee".
  await expect(form.getByLabel('Client area website')).toHaveValue('annlee');
  await create.click();
  await expect(page.getByText('Email is invalid')).toBeVisible();
  await form.getByLabel('Email').fill('ann@example.com ');
  await create.click();
  await expect(page.getByText('Password must be between 8 and 32 characters')).toBeVisible();
  expect(sent).toEqual([]);

  await form.getByLabel('Password').fill('annlee-secret');
  // The suggested address now follows the business name and is taken, while "annlee" is accepted
  // further down.
  await form.getByLabel('Business name').fill('North Lane');
  await create.click();
  await expect(page.getByText('Sorry, this address is taken.')).toContainText(
    'Please enter another address for the Client Area',
  );
  await form.getByLabel('Client area website').fill('annlee');

  // Returning from the list of countries keeps the chosen currency. Choosing another country changes it.
  const currency = form.getByRole('button', { name: 'Currency' });
  await currency.click();
  await page.getByPlaceholder('Search').fill('new zealand');
  await page.getByText('NZD - New Zealand Dollar').click();
  await form.getByRole('button', { name: 'Country' }).click();
  await page.locator('ion-modal').getByLabel('Back').click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await expect(currency).toContainText('NZD');
  // Australia has a list of states here. For the United States the field disappears, and `state`
  // is sent as null.
  const state = form.getByRole('combobox', { name: 'State' });
  await expect(state).toBeVisible();
  await form.getByRole('button', { name: 'Country' }).click();
  await page.getByPlaceholder('Search').fill('united st');
  await page.locator('ion-modal').getByText('United States').click();
  await expect(currency).toContainText('USD');
  await expect(state).toHaveCount(0);

  await create.dblclick();
  await expect(page.getByText('Awesome, your account has been created! Signed in...')).toBeVisible();
  await expect(page.getByText('Signed in to North Lane')).toBeVisible();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  // One request is the refused address, the other the double click, which must create a single
  // account.
  expect(sent).toHaveLength(2);
  // The space typed after the email address is gone.
  expect(sent[1]).toMatchObject({
    email: 'ann@example.com',
    state: null,
    currency: 'USD',
    webaddr: 'annlee',
  });
  const stored = await page.evaluate(() => JSON.stringify([{ ...localStorage }, history.state]));
  expect(stored).not.toContain('annlee-secret');

  await page.getByRole('tab', { name: 'Clients' }).click();
  await page.getByText('Client Management').click();
  await expect(page.getByText('No client found')).toBeVisible();
});
