import type { Page } from '@playwright/test';
import { expect, test } from '../test.ts';

const list = (page: Page) => page.locator('app-clients-list');
const products = (page: Page) => page.locator('app-clients-products');

async function openList(page: Page): Promise<void> {
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await expect(list(page).locator('.row').first()).toBeVisible();
}

async function openProducts(page: Page, name: string): Promise<void> {
  await list(page).getByRole('button', { name }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
  await page.getByRole('tab', { name: 'Products' }).click();
}

test('a client is found by e-mail, buys a product and gives it back', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openList(page);
  await list(page).getByRole('searchbox').fill('ISAAC.adeyemi@');
  await expect(list(page).locator('.row')).toHaveCount(1);
  await openProducts(page, 'Isaac Adeyemi');
  const held = products(page).locator('.card-row');
  const bands = held.filter({ hasText: 'Resistance band set' });
  await expect(products(page).getByRole('button', { name: 'Add product' })).toBeVisible();
  const before = await bands.count();

  await products(page).getByRole('button', { name: 'Add product' }).click();
  await page.getByRole('button', { name: 'Training gear' }).click();
  await page.getByText('Resistance band set').click();
  await expect(page.getByText('Assign product to Isaac Adeyemi')).toBeVisible();
  await page.getByRole('switch', { name: 'Make a payment' }).uncheck();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(bands).toHaveCount(before + 1);

  await bands.first().getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await expect(page.getByText(/This will remove the product from Isaac and will also remove/)).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Product removed')).toBeVisible();
  await expect(bands).toHaveCount(before);

  // Nobody is open after a reload: the way leads back to where one is chosen.
  await page.reload();
  await expect(page).toHaveURL(/\/clients-list$/);
  await expect(list(page).locator('.row').first()).toBeVisible();
});

test('a new client is added once everything is right', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openList(page);
  await list(page).getByRole('button', { name: 'New client' }).click();
  const form = page.locator('app-client-selection-new-client');
  const save = form.getByRole('button', { name: 'Save' });
  await form.getByLabel('First name').fill('Ada');
  await save.click();
  await expect(page.getByText('Please enter first & last name')).toBeVisible();
  await form.getByLabel('Last name').fill('Lovelace');
  await form.getByLabel('Email').fill('ada');
  await save.click();
  await expect(page.getByText('Email is invalid')).toBeVisible();
  await form.getByLabel('Email').fill('ada@example.fitness');
  await form.getByLabel('Status').selectOption('Active lead');

  const refusal = { message: 'client', error: 'Taken', result: { client: { errors: 'Taken' } } };
  await page.route('**/data/set/client/', (route) => route.fulfill({ json: refusal }), { times: 1 });
  await save.click();
  await expect(page.getByText('Taken')).toBeVisible();
  await save.click();
  await expect(page.getByText('Client has been added')).toBeVisible();
  await expect(form).toHaveCount(0);
  await expect(list(page).getByText('Ada Lovelace')).toHaveCount(0);
  await page.getByRole('tab', { name: 'Active leads' }).click();
  await list(page).getByRole('button', { name: 'Ada Lovelace' }).click();
  await expect(page.getByRole('heading', { name: 'Ada Lovelace' })).toBeVisible();
});

test('a family unfolds, and its members lead to the account that buys', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openList(page);
  const families = list(page).getByRole('button', { name: 'Family' });
  await families.first().click();
  await expect(list(page).locator('.member .row-title')).toHaveText(['Grace Okafor', 'Samuel Okafor']);
  await list(page).locator('.member').first().click();
  const menu = page.locator('app-clients-setting');
  await expect(menu.getByRole('heading', { level: 2 })).toContainText('Grace');
  await expect(menu.getByRole('button', { name: 'Services' })).toHaveCount(0);
  await menu.getByLabel('Family account').selectOption('Daniel (master account)');
  await expect(menu.getByRole('heading', { level: 2 })).toContainText('Daniel (master account)');
  await menu.getByRole('button', { name: 'Services' }).click();
  await expect(page.locator('app-clients-services').getByText('Daniel Okafor')).toBeVisible();
});

test('a trainer limited to own clients sees and sells no more than that', async ({ page, signIn }) => {
  await signIn('staff@example.com');
  await openList(page);
  await expect(list(page).getByText('Priya Raman')).toBeVisible();
  await expect(list(page).getByText('Aaliyah Brooks')).toHaveCount(0);
  await openProducts(page, 'Priya Raman');
  await expect(products(page).locator('.card-row').first()).toBeVisible();
  await expect(products(page).getByRole('button', { name: 'Add product' })).toHaveCount(0);
});

test('a list that could not be loaded offers to try again', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.route('**/data/get/clients/', (route) => route.abort());
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await expect(list(page).getByText('Unable to load this list.')).toBeVisible();
  await page.unroute('**/data/get/clients/');
  await list(page).getByRole('button', { name: 'Try again' }).click();
  await expect(list(page).getByText('Aaliyah Brooks')).toBeVisible();
});

test("the business's clients are closed to its clients", async ({ page, signIn }) => {
  await signIn('client@example.com');
  await page.goto('/clients-list');
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
});
