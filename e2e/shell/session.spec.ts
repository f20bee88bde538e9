import type { Page } from '@playwright/test';
import { expect, test } from '../test.ts';

const tabs = (page: Page) => page.locator('ion-tab-bar ion-tab-button');

test('everybody sees their own tabs, also after a reload', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const all = ['Dashboard', 'Calendar', 'Clients', 'Services', 'Finances'];
  await expect(tabs(page)).toHaveText(all);
  await page.reload();
  await expect(tabs(page)).toHaveText(all);
});

test('a trainer with few rights gets no further by an address than by the tabs', async ({ page, signIn }) => {
  await signIn('staff@example.com');
  await expect(tabs(page)).toHaveText(['Dashboard', 'Calendar', 'Clients']);
  for (const path of ['/tabs/services', '/services-product-list', '/tabs/finances']) {
    await page.goto(path);
    await expect(page).toHaveURL(/\/tabs\/dashboard/);
  }
});

test('a client sees the client area', async ({ page, signIn }) => {
  await signIn('client@example.com');
  await expect(tabs(page)).toHaveText(['Dashboard', 'Bookings', 'Training', 'Finances', 'Store']);
  await page.goto('/tabs/calendar');
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
});

test('a page for members sends a visitor to the login', async ({ page }) => {
  await page.goto('/clients-list');
  await expect(page).toHaveURL(/authentication-login/);
});

test('an ended session says so once and leads back in', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByText('Services', { exact: true }).click();
  await page.waitForLoadState('networkidle');
  await page.route('**/hapi/data/get/**', (route) =>
    route.fulfill({ json: { message: 'x', error: 'ended', error_code: 403, result: {} } }),
  );
  await page.getByText('Products', { exact: true }).click();
  await expect(page.getByText('Login session has expired. Please log in again.')).toBeVisible();
  await expect(page).toHaveURL(/authentication-login/);
  await page.unroute('**/hapi/data/get/**');
  expect(await page.evaluate(() => localStorage.getItem('korvanta_token'))).toBeNull();
  await expect(page.locator('app-loader-component')).toHaveCount(0);
  await signIn('client@example.com');
  await expect(tabs(page)).toHaveText(['Dashboard', 'Bookings', 'Training', 'Finances', 'Store']);
});

test('a service that is gone is told of, leaves no spinner, and is asked again', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByText('Services', { exact: true }).click();
  await page.route('**/hapi/data/get/service**', (route) => route.abort());
  await page.getByText('Products', { exact: true }).click();
  await expect(page.getByText('Unable to reach the server. Please try again later.')).toBeVisible();
  await expect(page.locator('app-loader-component')).toHaveCount(0);
  await page.unroute('**/hapi/data/get/service**');
  await page.getByText('Products', { exact: true }).click();
  await expect(page.getByText('Product categories')).toBeVisible();
});
