/*
 * Tests which payment a session booking uses when the client's package credits change while the
 * booking is open. The browser page acts as the client, the owner fixture changes packages behind
 * its back, and a second client sign-in outside the page reads the resulting payments. That
 * account reader has to be created before any payment a test wants to count, because it remembers
 * the ones that already exist.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { expect, test } from '../test.ts';

const CLIENT = 'client@example.com';
const SESSIONS = '10 personal sessions';

const confirmation = (page: Page) => page.locator('app-bookings-session-confirm');

interface Held {
  readonly id: string;
  readonly name: string;
  readonly count_sessions: number;
  readonly count_sessions_leave: number;
}

/** Returns the client's packages, and the payments for them since this was called. */
async function accountOf(url: string) {
  const client = await new Visitor(url).signIn(CLIENT);
  const payments = async (): Promise<readonly { readonly id: string; readonly amount: number }[]> =>
    client.get('client_transactions', { page: 1 });
  // Payments are told apart by id, not by amount, so a new charge counts even if an older one had
  // the same price.
  const before = new Set((await payments()).map(({ id }) => id));
  return {
    client,
    // Fetched again on every call, so the result shows packages cancelled or changed since the
    // last one.
    packages: async () => Object.values((await client.get('client_get_store_summary')).packages) as Held[],
    taken: async () => (await payments()).filter(({ id }) => !before.has(id)).map(({ amount }) => amount),
  };
}

/** Opens the last step of booking a session, for this day next month. */
async function openSession(page: Page, hour: string): Promise<void> {
  await page.getByRole('tablist').getByText('Bookings').click();
  await page.locator('app-routed-tabs').getByText('Sessions').click();
  const sessions = page.locator('app-bookings-session-booking');
  await sessions.getByRole('button', { name: 'Next' }).click();
  await sessions.getByText(hour).click();
  // The exact match keeps longer texts that contain this word from being clicked.
  await sessions.getByText('Confirm', { exact: true }).click();
}

test('a package bought while booking is used instead of the card', async ({
  page,
  signIn,
  owner,
  service,
}) => {
  const account = await accountOf(service.url);
  // With no package left, the card is the way to pay when the booking opens, which the charge of
  // $80.00 below confirms.
  for (const { id } of await account.packages())
    await owner.set('package_management', { mode: 'cancel', package_client_id: id });
  const services: (Held & object)[] = await owner.get('services_packages');
  const five = services.find(({ name }) => name === '5 personal sessions');
  // Both are copies of the same package and differ in name and term: 7 days end before a session
  // next month, 365 days don't.
  for (const [name, package_term_period] of [
    ['Week of sessions', '7'],
    ['Year of sessions', '365'],
  ])
    await owner.set('service_package', { ...five, id: '', name, package_term_period, package_term_count: 1 });
  await signIn(CLIENT);
  await openSession(page, '02:00');
  await confirmation(page)
    .getByRole('radio', { name: /credit card/ })
    .check();
  await expect(confirmation(page)).toContainText('will be charged $80.00');
  await confirmation(page).getByText('Buy from Store').click();
  await page.locator('app-stores-booking-menu').getByText('Packages').click();
  await page.locator('app-store-categories').getByText('Personal training').click();
  // The other package would have expired by that day.
  const periods = page.getByRole('button', { name: /^Buy (Week|Year) of sessions/ });
  // This also proves that the week is missing: the locator matches both names, and Playwright
  // fails an assertion on a single element when two match.
  await expect(periods).toHaveAccessibleName(/^Buy Year/);
  await page.getByRole('button', { name: 'Buy 5 personal sessions' }).click();
  await page.locator('app-package-detail').getByText('Buy', { exact: true }).click();
  // A second tap could hit "Confirm" on the page to which the store returns.
  await page.evaluate(() => {
    // Without a delay, the timer runs as often as the browser lets it and clicks as soon as the
    // button is visible, then stops. It has to be started before the purchase is confirmed, or the
    // return from the store could come first.
    const tapping = setInterval(() => {
      const confirm = document.querySelector<HTMLElement>('app-bookings-session-booking .main-button');
      if (!confirm?.checkVisibility()) return;
      clearInterval(tapping);
      confirm.click();
    });
  });
  await page.getByRole('alertdialog').getByText('Yes').click();
  await expect(confirmation(page)).toContainText('5 personal sessions (5 left)');
  await expect(confirmation(page)).not.toContainText('will be charged');
  // Read once the credits are shown, so it holds what the purchase cost. The same list after
  // booking means that the session itself took no money.
  const price = await account.taken();
  await confirmation(page).getByText('Book session').click();
  await expect(page.getByText('Session has been booked')).toBeVisible();
  expect(await account.taken()).toEqual(price);
});

test('a last credit is used after the client has read the renewal price', async ({
  page,
  signIn,
  owner,
  service,
}) => {
  const account = await accountOf(service.url);
  const held = (await account.packages()).find(({ name }) => name === SESSIONS);
  if (!held) throw new Error(`The client has no ${SESSIONS}`);
  // Sets the total so that the used credits stay used. For a package of 10 with 7 left, 3 are
  // used, and leaving 2 means a total of 5.
  const leave = (left: number) =>
    owner.set('package_management', {
      package_client_id: held.id,
      mode: 'update_credits_count',
      event_type: 'sessions',
      credits_count: held.count_sessions - held.count_sessions_leave + left,
    });
  // Set before signing in, so the page starts with two credits, where booking doesn't use up the
  // last one.
  await leave(2);
  await signIn(CLIENT);
  await openSession(page, '02:00');
  await confirmation(page).getByRole('radio', { name: 'Use Package' }).check();
  await expect(confirmation(page)).toContainText('10 personal sessions (2 left)');
  // A credit is used on another phone.
  await leave(1);
  // The page still shows two credits, so this press must not book: the client first has to see
  // that using the last one costs $600.00.
  await confirmation(page).getByText('Book session').click();
  await expect(confirmation(page)).toContainText('$600.00 will be taken from the stored credit card');
  expect(await account.taken()).toEqual([]);
  await confirmation(page).getByText('Book session').click();
  await expect(page.getByText('Session has been booked')).toBeVisible();
  // Comparing the whole list checks the number of payments as well as their amounts.
  expect(await account.taken()).toEqual([600, 600]);
});
