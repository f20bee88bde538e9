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

const STRANGERS = [
  {
    email: 'staff@example.com',
    who: 'a trainer with few rights',
    tabs: ['Dashboard', 'Calendar', 'Clients'],
    open: ['/tabs/clients', '/client-assessments', '/setting-personal'],
    closed: {
      '/tabs/dashboard': [
        '/tabs/services',
        '/services-product-list',
        '/tabs/finances',
        '/finances',
        '/shared-documents',
      ],
      '/setting-menu': ['/setting-account', '/trainer-management'],
    },
  },
  {
    email: 'client@example.com',
    who: 'a client',
    tabs: ['Dashboard', 'Bookings', 'Training', 'Finances', 'Store'],
    open: ['/my-assessments', '/shared-documents'],
    closed: {
      '/tabs/dashboard': [
        '/tabs/calendar',
        '/clients-list',
        '/event',
        '/workout-planner',
        '/setting-personal',
      ],
      '/setting-menu': ['/trainer-management', '/setting-payment-integration', '/setting-business-contact'],
    },
  },
];

for (const { email, who, tabs: own, open, closed } of STRANGERS) {
  test(`${who} gets no further by an address than by the tabs`, async ({ page, signIn }) => {
    await signIn(email);
    await expect(tabs(page)).toHaveText(own);
    for (const path of open) {
      await page.goto(path);
      await expect(
        page.locator('ion-router-outlet .ion-page:not(.ion-page-invisible)').first(),
      ).toBeVisible();
      expect(new URL(page.url()).pathname).toBe(path);
    }
    for (const [elsewhere, paths] of Object.entries(closed)) {
      for (const path of paths) {
        await page.goto(path);
        // The business begins there with the first of its tabs.
        await expect(page).toHaveURL(new RegExp(`${elsewhere}(/upcoming)?$`));
      }
    }
  });
}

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

test('a service that never answers is given up on, and can be asked again', async ({ page, signIn }) => {
  await page.clock.install();
  await page.route('**/hapi/login/', () => undefined);
  await page.goto('/');
  await page.getByLabel('Email').fill('owner@example.com');
  await page.getByLabel('Password', { exact: true }).fill('korvanta-demo');
  const asked = page.waitForRequest('**/hapi/login/');
  await page.getByRole('button', { name: 'Sign in' }).click();
  await asked;
  await page.clock.fastForward('00:30');
  await expect(page.getByText('Unable to reach the server. Please try again later.')).toBeVisible();
  await page.unroute('**/hapi/login/');
  await signIn('owner@example.com');
});

test('a question that is open as the session ends goes with it', async ({ page, signIn }) => {
  await signIn('client@example.com');
  let endSession: () => void = () => undefined;
  const ended = new Promise<void>((resolve) => (endSession = resolve));
  await page.route('**/client_profile/', async (route) => {
    await ended;
    await route.fulfill({ status: 401 });
  });
  await page.goto('/setting-menu');
  await page.getByText('Sign Out').click();
  await expect(page.getByText('Are you sure you want to sign out?')).toBeVisible();
  endSession();
  await expect(page).toHaveURL(/authentication-login/);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await signIn('client@example.com');
});

test('the browser’s back takes a question away first, and then leaves its page', async ({ page, signIn }) => {
  await signIn('client@example.com');
  await page.getByRole('link', { name: /^Settings/ }).click();
  await page.getByText('Sign Out').click();
  await expect(page.getByRole('alertdialog')).toBeVisible();
  await page.goBack();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await expect(page).toHaveURL(/setting-menu$/);
  await page.goBack();
  await expect(page).toHaveURL(/tabs\/dashboard$/);
});

test('a page that leads a visitor to the login does not stay beneath it', async ({ page }) => {
  await page.goto('/authentication-family-accounts');
  await expect(page.getByLabel('Email')).toBeVisible();
  await expect(page.locator('app-authentication-family-accounts')).toHaveCount(0);
});

test('a session that ends in one window ends in all', async ({ page, context, signIn }) => {
  await signIn('owner@example.com');
  const other = await context.newPage();
  await other.goto('/tabs/clients');
  await expect(tabs(other)).toHaveCount(5);
  await page.bringToFront();
  await page.goto('/setting-menu');
  await page.getByText('Sign Out').click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(other).toHaveURL(/authentication-/);
});

test('a client who starts on a page without tabs gets from there into the app', async ({ page }) => {
  await page.route('**/hapi/login/', async (route) => {
    const response = await route.fetch();
    const json = await response.json();
    json.result.user.redirect_after_login = 'Assessments';
    await route.fulfill({ response, json });
  });
  await page.goto('/');
  await page.getByLabel('Email').fill('client@example.com');
  await page.getByLabel('Password', { exact: true }).fill('korvanta-demo');
  await page.getByRole('button', { name: 'Sign in' }).click();
  await expect(page).toHaveURL(/my-assessments$/);
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/tabs\/more$/);
});
