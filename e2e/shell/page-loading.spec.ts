/*
 * Checks how pages load when their code is missing, late or replaced by a newer build, and that
 * the first page's code is requested without waiting for the main script. The tests sign in, let
 * the app settle where later requests would disturb them, change what the network answers and then
 * open a page. Routes stay in force until they are removed, so the order of routing and tapping
 * decides which files are affected.
 */
import type { Page } from '@playwright/test';
import { dayAhead } from '../days.ts';
import { openEvent } from '../event-editor/event-page.ts';
import { holdCode } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const tab = (page: Page) => page.getByRole('tablist').getByText('Clients');
const list = (page: Page) => page.getByRole('button', { name: 'Client Management' });
const ofClients = (page: Page) => page.locator('app-clients-list').getByText('Aaliyah Brooks');

/** A newer build has replaced all files that the app hasn't loaded yet. */
async function replaceBuild(page: Page): Promise<void> {
  // The app loads the code for dialogs some time after the start. If it had to do that now, it would reload too early.
  await settle(page, 2500);
  // The page that is open keeps working with the code it has. Only files requested from now on are
  // missing.
  await page.route('**/*.js', (route) => route.fulfill({ status: 404 }));
  // This answer names a main script that differs from the running one, which is how the test
  // presents a newer build.
  await page.route('**/?ngsw-bypass', (route) => route.fulfill({ body: '<script src="main-NEWER.js">' }));
  // After the reload the scripts have to be available again, so the first navigation removes the
  // 404s.
  page.on('framenavigated', () => void page.unroute('**/*.js'));
}

test("a page that can't be loaded shows an error, and opens on the next try", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await tab(page).click();
  await expect(list(page)).toBeVisible();
  await page.context().setOffline(true);
  await list(page).click();
  await expect(page.getByText('Unable to reach the server.')).toBeVisible();
  await page.context().setOffline(false);
  await list(page).click();
  await expect(ofClients(page)).toBeVisible();
});

test("a signed-in user's first page loads together with the app", async ({ page, signIn }) => {
  // The wait begins before the sign-in, since a request that was sent earlier would be missed.
  const firstPage = page.waitForRequest('**/chunk-*.js');
  // The main script is held until a chunk has been requested. If only the main script asked for
  // chunks, each would wait for the other and the test would time out.
  await page.route('**/main-*.js', (route) => firstPage.then(() => route.continue()));
  await signIn('owner@example.com');
  // Without the stored session the same address has to show the login page, and then no code may
  // be preloaded.
  await page.evaluate(() => localStorage.clear());
  await page.goto('/');
  await expect(page.getByLabel('Email')).toBeVisible();
  await expect(page.locator('link[rel=modulepreload]')).toHaveCount(0);
});

test('the first page is requested again until it loads', async ({ page, signIn }) => {
  const asked = new Set<string>();
  let isDown = true;
  await page.route('**/chunk-*.js', (route) => {
    const address = route.request().url();
    // An address that is requested a second time ends the outage for good. If A and B are
    // requested, both fail; when A is requested again, `isDown` becomes false, and A and
    // everything after it gets through. This way the test depends on a real retry and not on time.
    isDown &&= !asked.has(address);
    asked.add(address);
    return isDown ? route.abort() : route.continue();
  });
  await signIn('owner@example.com');
});

test('a slow page shows a loading indicator, and other pages can still be opened', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await tab(page).click();
  await expect(list(page)).toBeVisible();
  // Code is held only after the Clients tab is visible, so the tab itself opens normally.
  const code = await holdCode(page);
  const loader = page.locator('app-loader-component');
  await expect(loader).toHaveCount(0);
  await list(page).click();
  await expect(loader).toHaveCSS('opacity', '1');
  // Tapping again restarts the wait.
  await list(page).click();
  await settle(page);
  // Checked after settling, so a loader that the second tap had hidden would be noticed.
  await expect(loader).toHaveCSS('opacity', '1');
  // Leaves for the calendar before the code is released, so the late client list has a chance to
  // take over wrongly.
  await page.getByRole('tablist').getByText('Calendar').click();
  await code.release();
  await expect(page).toHaveURL(/calendar/);
  await expect(loader).toHaveCount(0);
});

test('a page that an update has replaced opens after a reload', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await tab(page).click();
  await expect(list(page)).toBeVisible();
  await replaceBuild(page);
  await list(page).click();
  await expect(ofClients(page)).toBeVisible();
});

test('the app asks before it reloads with a form open', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openEvent(page, { date: `${dayAhead(3)} 04:00` });
  const form = page.locator('app-event');
  await form.getByLabel('Price').fill('55');
  // The price is filled in before the build changes, so there is input that a reload could lose.
  await replaceBuild(page);
  // The tap needs code that is now missing. With a form open, that has to lead to a question and
  // not straight to a reload.
  await form.getByRole('button', { name: 'client' }).first().click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText("Most forms keep what you've entered.");
  await question.getByRole('button', { name: 'Not now' }).click();
  await expect(question).toHaveCount(0);
  // 'Not now' must leave the form as it was. 55.00 would match too.
  await expect(form.getByLabel('Price')).toHaveValue(/^55/);
});
