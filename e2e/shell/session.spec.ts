/*
 * Checks who may see which pages, and how a session starts, ends and survives failures. The tests
 * sign in by role, then open addresses directly or replace the service's replies through routes,
 * and read the outcome from the address, the tabs and the messages. Where a test signs in again at
 * the end, it shows that the failure left nothing behind that blocks a new session. Routes that
 * would disturb that sign-in have to be removed first.
 */
import type { Page } from '@playwright/test';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const tabs = (page: Page) => page.locator('ion-tab-bar ion-tab-button');

test('every role has its own tabs, even after a reload', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const all = ['Dashboard', 'Calendar', 'Clients', 'Services', 'Finances'];
  // With a list, `toHaveText` checks the number and the order of the tabs too, so an additional
  // tab fails.
  await expect(tabs(page)).toHaveText(all);
  await page.reload();
  await expect(tabs(page)).toHaveText(all);
});

/**
 * In `closed`, a key is the address where the user ends up, and its list holds the addresses that
 * lead there. A trainer who opens '/setting-account', for example, has to land on '/setting-menu'.
 */
const ROLES = [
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

for (const { email, who, tabs: own, open, closed } of ROLES) {
  test(`${who} can't open a forbidden page by its address`, async ({ page, signIn }) => {
    await signIn(email);
    await expect(tabs(page)).toHaveText(own);
    for (const path of open) {
      await page.goto(path);
      await expect(
        page.locator('ion-router-outlet .ion-page:not(.ion-page-invisible)').first(),
      ).toBeVisible();
      // The address is read only once here, without retries, which is why a visible page is
      // awaited first.
      expect(new URL(page.url()).pathname).toBe(path);
    }
    for (const [elsewhere, paths] of Object.entries(closed)) {
      // The pattern is anchored at the end: for '/tabs/dashboard' it accepts that address and
      // '/tabs/dashboard/upcoming', but no other page below it.
      for (const path of paths) {
        await page.goto(path);
        // The dashboard of the business opens its first tab.
        await expect(page).toHaveURL(new RegExp(`${elsewhere}(/upcoming)?$`));
      }
    }
  });
}

test('visitors are redirected to the login page', async ({ page }) => {
  await page.goto('/clients-list');
  await expect(page).toHaveURL(/authentication-login/);
});

test('an ended session shows one message and leads to the login page', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByText('Services', { exact: true }).click();
  // Requests of the Services page must be finished, or they would already receive the replies of
  // an ended session.
  await settle(page);
  // The HTTP status stays 200, the default of `fulfill`. Only `error_code` in the body tells the
  // app that the session has ended.
  await page.route('**/hapi/data/get/**', (route) =>
    route.fulfill({ json: { message: 'x', error: 'ended', error_code: 403, result: {} } }),
  );
  await page.getByText('Products', { exact: true }).click();
  await expect(page.getByText('Login session has expired. Please log in again.')).toBeVisible();
  await expect(page).toHaveURL(/authentication-login/);
  // The next sign-in needs real replies again.
  await page.unroute('**/hapi/data/get/**');
  expect(await page.evaluate(() => localStorage.getItem('korvanta_token'))).toBeNull();
  await expect(page.locator('app-loader-component')).toHaveCount(0);
  // Another role signs in without a reload in the test, so tabs left over from the owner would
  // show up here.
  await signIn('client@example.com');
  await expect(tabs(page)).toHaveText(['Dashboard', 'Bookings', 'Training', 'Finances', 'Store']);
});

test('an unreachable service shows an error, and the next try works', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByText('Services', { exact: true }).click();
  // Added after the Services page was opened, and limited to paths that begin with 'service', so
  // other data still arrives.
  await page.route('**/hapi/data/get/service**', (route) => route.abort());
  await page.getByText('Products', { exact: true }).click();
  await expect(page.getByText('Unable to reach the server. Please try again later.')).toBeVisible();
  await expect(page.locator('app-loader-component')).toHaveCount(0);
  // The same tap has to succeed once the route is gone, which shows that the failed try wasn't
  // kept.
  await page.unroute('**/hapi/data/get/service**');
  await page.getByText('Products', { exact: true }).click();
  await expect(page.getByText('Product categories')).toBeVisible();
});

test('a request without a reply times out, and can be repeated', async ({ page, signIn }) => {
  // The clock must be replaced before the page loads, so that the app's timers run on it.
  await page.clock.install();
  // A handler that neither answers nor continues leaves the request pending for good.
  await page.route('**/hapi/login/', () => undefined);
  await page.goto('/');
  await page.getByLabel('Email').fill('owner@example.com');
  await page.getByLabel('Password', { exact: true }).fill('korvanta-demo');
  const asked = page.waitForRequest('**/hapi/login/');
  await page.getByRole('button', { name: 'Sign in' }).click();
  // Time may only move on once the request is under way. Before that, its timeout might not have
  // started and the jump would miss it.
  await asked;
  // Moves the page's clock by 30 seconds at once, so the test needn't wait that long.
  await page.clock.fastForward('00:30');
  await expect(page.getByText('Unable to reach the server. Please try again later.')).toBeVisible();
  await page.unroute('**/hapi/login/');
  await signIn('owner@example.com');
});

test('an open dialog closes when the session ends', async ({ page, signIn }) => {
  await signIn('client@example.com');
  // The 401 is held back until the dialog is open. An immediate reply would end the session before
  // there was anything to close.
  const request = await hold(page, '**/client_profile/', '', (route) => route.fulfill({ status: 401 }));
  await page.goto('/setting-menu');
  await page.getByText('Sign Out').click();
  await expect(page.getByText('Are you sure you want to sign out?')).toBeVisible();
  await request.release();
  await expect(page).toHaveURL(/authentication-login/);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await signIn('client@example.com');
});

test('the browser’s back button closes a dialog first, and then leaves the page', async ({
  page,
  signIn,
}) => {
  await signIn('client@example.com');
  await page.getByRole('link', { name: /^Settings/ }).click();
  await page.getByText('Sign Out').click();
  await expect(page.getByRole('alertdialog')).toBeVisible();
  // The first step back may only close the dialog, so the address has to stay the same. The second
  // one leaves the page.
  await page.goBack();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await expect(page).toHaveURL(/setting-menu$/);
  await page.goBack();
  await expect(page).toHaveURL(/tabs\/dashboard$/);
});

test('a page that redirects to the login page is removed', async ({ page }) => {
  await page.goto('/authentication-family-accounts');
  await expect(page.getByLabel('Email')).toBeVisible();
  // The count must be zero: a page that was merely hidden behind the login page would still be
  // found.
  await expect(page.locator('app-authentication-family-accounts')).toHaveCount(0);
});

test('signing out in one window signs out in all windows', async ({ page, context, signIn }) => {
  await signIn('owner@example.com');
  // Pages of one context share their storage, so the second window is signed in without a login of
  // its own.
  const other = await context.newPage();
  await other.goto('/tabs/clients');
  // Waits until the second window shows the tabs of a signed-in owner. Otherwise it might be on a
  // login page for another reason.
  await expect(tabs(other)).toHaveCount(5);
  await page.bringToFront();
  await page.goto('/setting-menu');
  await page.getByText('Sign Out').click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(other).toHaveURL(/authentication-/);
});

test('a client who starts on a page without tabs can continue to the app', async ({ page }) => {
  await page.route('**/hapi/login/', async (route) => {
    // The real reply is fetched and only the starting page in it is changed, so the session itself
    // is genuine.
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
  // The app was entered on this page, so there is no earlier page with tabs to go back to. The
  // button still has to lead to one.
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/tabs\/more$/);
});
