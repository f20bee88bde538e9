/*
 * Exercises the staff dashboard, with its list of upcoming events and its summary of figures, and
 * the client's home page once, for waking up on a new day. Many tests watch or alter the requests
 * to `/data/get/`, to prove when the app asks again, what it shows meanwhile and how it recovers
 * from a failure. Listeners and routes are therefore set up before the action that causes the
 * request. The small helpers at the top return locators that are looked up at each use, so they
 * stay valid after a reload or a new list.
 */
import type { Page, Route } from '@playwright/test';
import { newClass, save } from '../../service/testing/events.ts';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { dayAhead as day } from '../days.ts';
import { waitForHistory } from '../history.ts';
import { hold } from '../hold.ts';
import { tapNotification } from '../open-page.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const upcoming = (page: Page) => page.locator('app-dashboard-upcoming');
const rows = (page: Page) => upcoming(page).locator('app-event-item-component');
const openTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();

test.describe('at a fixed time', () => {
  // Fixes the date the page sees, while its timers go on running. It must be set before the app
  // loads.
  test.beforeEach(({ page }) => page.clock.setFixedTime('2026-03-10T07:00:00'));

  test('upcoming events of the selected trainers are shown after signing in', async ({ page, signIn }) => {
    await signIn('owner@example.com');
    await expect(page).toHaveURL(/\/tabs\/dashboard\/upcoming$/);
    const own = rows(page).first();
    await expect(own).toBeVisible();
    const filter = upcoming(page).getByRole('button', { name: /^Trainers/ });
    await expect(filter).toHaveText('1');

    await filter.click();
    const picker = page.locator('app-trainer-selection-component');
    await picker.getByRole('checkbox', { checked: false }).nth(1).check();
    // Listening starts before the click, or the request could be sent unnoticed.
    const asked = page.waitForRequest('**/data/get/dashboard_events_upcoming/');
    await picker.getByRole('button', { name: 'Apply' }).click();
    // The trainer selected at the start and the one just added.
    expect(JSON.parse((await asked).postData() ?? '').trainer_ids).toHaveLength(2);
    await expect(filter).toHaveText('2');

    // The selection must outlast a reload, and not just live in the open page.
    await page.reload();
    await expect(filter).toHaveText('2');
    await expect(own).toBeVisible();

    // Reopen the app the next morning.
    const events = await hold(page, '**/data/get/dashboard_events_upcoming/');
    await page.clock.setFixedTime('2026-03-11T07:00:00');
    // The test page never really goes to the background, so the event that the app reacts to is
    // sent by hand.
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    // The new request is now on its way but unanswered. The rows from the day before must stay
    // usable meanwhile, so the menu is opened before the reply is released.
    await events.isSent;
    await own.getByRole('button').first().click();
    await expect(page.getByRole('menuitem', { name: 'Edit' })).toBeVisible();
    await events.release();
  });
});

test("tapping a notification opens its event, even if it isn't in the list yet", async ({ page, signIn }) => {
  const asked = page.waitForRequest('**/data/get/dashboard_events_upcoming/');
  await signIn('owner@example.com');
  // Repeat the request, as the browser doesn't always keep the body of the app's reply.
  const { result } = (await (await page.request.fetch(await asked)).json()) as {
    result: { dashboard_events_upcoming: Record<string, { id: string }> };
  };
  // Keys that are whole numbers come in ascending order, whatever their order in the reply: 12 and
  // 7 give 7, 12. The last one is therefore the highest id, not necessarily the latest event.
  const ids = Object.keys(result.dashboard_events_upcoming);
  await expect(rows(page).first()).toBeVisible();

  await tapNotification(page, ids.at(-1) ?? '');
  const event = page.locator('app-event');
  await expect(event).toBeVisible();
  await expect(page).toHaveURL(/\/event$/);
  await event.getByRole('button', { name: 'Close' }).click();
  await expect(page).toHaveURL(/\/tabs\/dashboard\/upcoming$/);
  await expect(event).toHaveCount(0);

  // From another tab, and for an event deleted since.
  await page.getByRole('tablist').getByText('Clients').click();
  await tapNotification(page, ids[0]);
  await expect(event).toBeVisible();
  await event.getByRole('button', { name: 'Close' }).click();
  await tapNotification(page, '999999');
  await expect(page.locator('.toast-danger')).toContainText("This event isn't in this account.");
  await expect(rows(page).first()).toBeVisible();
});

test('tapping a notification opens its event after signing in again', async ({ page, owner }) => {
  const { id } = await save(owner, newClass({ date: day(3), description: 'Late Stretch' }));
  await page.goto('/');
  await signInByForm(page, 'owner@example.com');
  await expect(rows(page).first()).toBeVisible();
  // The session was ended on another device, which this phone only notices after the tap.
  await page.route('**/data/get/**', (route) => {
    // Replaces the token in each read, so the service refuses it while the app still believes that
    // it is signed in.
    const body = { ...route.request().postDataJSON(), token: 'ended' };
    return route.continue({ postData: JSON.stringify(body) });
  });
  await tapNotification(page, id);
  await expect(page).toHaveURL(/authentication-/);
  // Must come before the new sign-in, or the reads of the new session would carry the ended token
  // too.
  await page.unroute('**/data/get/**');
  await signInByForm(page, 'owner@example.com');
  // There is no second tap: the app has to remember the event across the sign-in.
  await expect(page.locator('app-event').getByLabel('Class name')).toHaveValue('Late Stretch');
});

test('the list keeps its scroll position after a save, but not for other trainers', async ({
  page,
  signIn,
  owner,
}) => {
  const [trainer] = await owner.get('trainers');
  // Fifty days ahead puts the class far down the list, where it has to be scrolled to.
  const stretch = { date: day(50), description: 'Late Stretch', trainer_id: trainer.id };
  await save(owner, newClass(stretch));
  await signIn('owner@example.com');
  await expect(rows(page).first()).toBeVisible();
  const row = rows(page).filter({ hasText: 'Late Stretch' });
  // Scrolling to the last row makes the list add more, so this repeats until the class turns up.
  // The short timeout keeps a round without it from waiting the usual seconds.
  await expect(async () => {
    await rows(page).last().scrollIntoViewIfNeeded();
    await expect(row).toHaveCount(1, { timeout: 100 });
  }).toPass();
  expect(await rows(page).count()).toBeGreaterThan(20);
  await row.getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  const event = page.locator('app-event');
  // The new name still contains "Late Stretch", so `row` goes on matching the same event.
  await event.getByLabel('Class name').fill('Late Stretch and Tea');
  await event.getByRole('button', { name: 'Save' }).click();
  await expect(event).toHaveCount(0);
  await expect(row).toContainText('and Tea');
  await expect(row).toBeInViewport();

  await upcoming(page)
    .getByRole('button', { name: /^Trainers/ })
    .click();
  const picker = page.locator('app-trainer-selection-component');
  await picker.getByRole('checkbox', { checked: false }).nth(1).check();
  await picker.getByRole('button', { name: 'Apply' }).click();
  // The trainer is still selected, but the list starts again from the top, where this distant
  // class isn't loaded yet.
  await expect(row).toHaveCount(0);
  await expect(rows(page).first()).toBeInViewport();
});

test('changes made elsewhere are shown without pulling to refresh', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openTab(page, 'Summary');
  const summary = page.locator('app-dashboard-summary');
  const revenue = summary.getByRole('button', { name: /^Revenue/ });
  await expect(revenue).toContainText('$');
  // Drops everything but digits and points, so "Revenue $1,234.50" becomes 1234.5.
  const amountOf = async () => Number(((await revenue.textContent()) ?? '').replace(/[^\d.]/g, ''));
  const before = await amountOf();

  let asked = 0;
  // Adds 1 for a summary request and 0 for others. The first load is over by now and isn't
  // counted.
  page.on('request', (request) => (asked += Number(request.url().includes('/data/get/summary/'))));
  await openTab(page, 'Upcoming');
  await openTab(page, 'Summary');
  await expect(revenue).toContainText('$');
  // Gives a late request time to be counted, as the check for 0 would otherwise pass too soon.
  await settle(page);
  expect(asked, 'nothing has changed').toBe(0);

  await page.getByRole('tablist').getByText('Finances').click();
  await page.getByRole('button', { name: 'Payments', exact: true }).click();
  await page.locator('app-payments').getByRole('button', { name: 'New payment' }).click();
  const form = page.locator('app-add-payment-modal');
  await form
    .getByRole('button', { name: /Client/ })
    .first()
    .click();
  await page.locator('app-client-single-selection-component').getByText('Hannah Lindqvist').click();
  await form.getByRole('switch', { name: /stored card/ }).uncheck();
  await form.getByLabel('Payment type').selectOption('Cash');
  await form.getByLabel('Payment amount').fill('12.50');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(form).toHaveCount(0);

  await waitForHistory(page);
  await page.goBack();
  await page.getByRole('tablist').getByText('Dashboard').click();
  await openTab(page, 'Summary');
  // Polls because the tile may show the earlier amount until the new one arrives. If it was 1200,
  // it must become 1212.5.
  await expect.poll(amountOf).toBeCloseTo(before + 12.5, 2);
});

test('each part of the summary that fails can be retried separately', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const summary = page.locator('app-dashboard-summary');
  const bars = summary.locator('.place-chart');
  // Fails the request only once the bars are on the page. If it failed sooner, they might never
  // have been drawn, and their absence later would prove nothing.
  const failLate = async (route: Route) => {
    await bars.waitFor();
    await route.abort();
  };
  await page.route('**/data/get/dashboard_charts/', failLate, { times: 1 });
  await openTab(page, 'Summary');
  await expect(summary.getByRole('button', { name: /^Active clients/ })).toBeVisible();
  await expect(summary.getByText('Unable to load the recorded payments.')).toBeVisible();
  await expect(bars).toHaveCount(0);
  await summary.getByRole('button', { name: 'Try again' }).click();
  await expect(summary.getByRole('img', { name: /\$/ })).toBeVisible();
  await expect(summary.getByText('Unable to load')).toHaveCount(0);
  await summary.getByRole('button', { name: /^Lead clients/ }).click();
  await expect(page.locator('app-clients-list').getByRole('tab', { selected: true })).toHaveText(/lead/i);
});

test('trainers without access to finances see no amounts, and only their events', async ({
  page,
  signIn,
}) => {
  await signIn('staff@example.com');
  await expect(rows(page).first()).toBeVisible();
  await expect(upcoming(page).getByRole('button', { name: /^Trainers/ })).toHaveCount(0);
  await openTab(page, 'Summary');
  const summary = page.locator('app-dashboard-summary');
  // A list of patterns must match all the buttons in order, so an additional tile such as Revenue
  // would fail here.
  await expect(summary.getByRole('button')).toHaveText([/^\s*Bookings/, /^\s*Active/, /^\s*Lead/]);
  await expect(summary.getByText('$')).toHaveCount(0);
  await expect(summary.getByText('Payments recorded')).toHaveCount(0);
});

// Runs the same check for a client and for staff, whose figures come from different requests.
for (const { who, tab, code } of [
  { who: 'client@example.com', tab: 'Dashboard', code: 'clientsummary' },
  { who: 'owner@example.com', tab: 'Summary', code: 'summary' },
])
  test(`${who} sees current figures when the phone wakes up in the morning`, async ({ page, signIn }) => {
    const read = () => page.waitForResponse(`**/data/get/${code}/`);
    await page.clock.setFixedTime('2026-03-10T20:00:00');
    // Starts waiting before the sign-in, which may already bring the reply.
    const first = read();
    await signIn(who);
    await page.getByRole('tab', { name: tab }).click();
    await first;
    // Created after the evening's reply has arrived, so only a new one, asked for after waking up,
    // can fulfil it.
    const second = read();
    await page.clock.setFixedTime('2026-03-11T07:00:00');
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    await second;
  });
