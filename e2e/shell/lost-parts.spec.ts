/*
 * Checks what the app does when the script files of a page are unreachable, slow or gone. The
 * tests change the network through offline mode or routes, mostly after the start page has loaded,
 * and then tap something whose code is still to be fetched. The Clients tab and its 'Client
 * Management' button are the usual way in, and a client's name in the list proves that the page
 * has opened.
 */
import type { Page } from '@playwright/test';
import { dayAhead } from '../days.ts';
import { openEvent } from '../event-editor/event-page.ts';
import { expect, test } from '../test.ts';

const tab = (page: Page) => page.getByRole('tablist').getByText('Clients');
const list = (page: Page) => page.getByRole('button', { name: 'Client Management' });
/**
 * Looks only inside the list, so the same name elsewhere in the app doesn't count as an opened
 * page.
 */
const ofClients = (page: Page) => page.locator('app-clients-list').getByText('Aaliyah Brooks');

/** A newer build has taken the place of all files that this one hasn't fetched yet. */
async function replaceBuild(page: Page): Promise<void> {
  // What this page still fetches for itself would load it anew first.
  await page.waitForLoadState('networkidle');
  // Scripts that are already loaded keep running. Only what is fetched from here on is missing.
  await page.route('**/*.js', (route) => route.fulfill({ status: 404 }));
  await page.route('**/?ngsw-bypass', (route) => route.fulfill({ body: '<script src="main-NEWER.js">' }));
  // The first navigation lifts the 404s, or the reloaded app couldn't load its own scripts either.
  page.on('framenavigated', () => void page.unroute('**/*.js'));
}

test('a page that cannot be fetched says so, and opens at another try', async ({ page, signIn }) => {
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

test('the first page is asked for again until it comes', async ({ page, signIn }) => {
  let isDown = true;
  // The handler reads `isDown` at each request, so chunks come through as soon as the timer below
  // has changed it.
  await page.route('**/chunk-*.js', (route) => (isDown ? route.abort() : route.continue()));
  setTimeout(() => (isDown = false), 4000);
  // Nothing is asserted afterwards: the test passes if the sign-in completes although chunks fail
  // for the first four seconds.
  await signIn('owner@example.com');
});

test('a page that takes long to come shows so, and bars no other', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await tab(page).click();
  await expect(list(page)).toBeVisible();
  // Scripts wait for this promise instead of a fixed delay, so the page stays slow for as long as
  // the test needs.
  const held = Promise.withResolvers<void>();
  await page.route('**/*.js', async (route) => {
    await held.promise;
    await route.continue();
  });
  const loader = page.locator('app-loader-component');
  // No loader may be left from the start, or the check after the tap would prove nothing.
  await expect(loader).toHaveCount(0);
  await list(page).click();
  await expect(loader).toHaveCSS('opacity', '1');
  // Who waits for long taps again.
  await list(page).click();
  // The assertion below passes at the first match, so without this pause it could see the loader
  // just before it faded.
  await page.waitForTimeout(500);
  await expect(loader).toHaveCSS('opacity', '1');
  // The other page is chosen while the scripts are still held. When they arrive, the client list
  // must not take its place.
  await page.getByRole('tablist').getByText('Calendar').click();
  held.resolve();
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
  // What questions need comes soon after the start.
  await page.waitForTimeout(3000);
  await replaceBuild(page);
  await form.getByRole('button', { name: 'client' }).first().click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText("Anything you haven't saved will be lost.");
  await question.getByRole('button', { name: 'Not now' }).click();
  await expect(question).toHaveCount(0);
  // The pattern fixes only the beginning, so 55 and 55.00 both pass, while an emptied field fails.
  await expect(form.getByLabel('Price')).toHaveValue(/^55/);
});
