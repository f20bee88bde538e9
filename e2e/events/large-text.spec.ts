/*
 * Checks that class screens stay readable when text is doubled on a screen 320 pixels wide. The
 * tests sign in, set the text size on the body and expect brokenWords to return an empty list; the
 * first one also measures the height of a field and how much of a tab is on screen. Two tests save
 * the class they need through the service beforehand, while the calendar test pages forward
 * through existing data until it finds one.
 */
import { newClass, save } from '../../service/testing/events.ts';
import { brokenWords } from '../broken-words.ts';
import { dayAhead } from '../days.ts';
import { expectClosed, openEvent } from '../event-editor/event-page.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { openEventPage } from './past-class.ts';

// The browser only enlarges text on its own, as phones do, in mobile mode.
test.use({ isMobile: true, viewport: { width: 320, height: 640 } });

test('class names, prices and days fit the smallest phone with the largest text', async ({
  page,
  signIn,
  owner,
}) => {
  const clients: { id: string; last: string }[] = await owner.get('clients');
  const [thornton] = clients.filter(({ last }) => last === 'Thornton');
  const [studio]: { id: string }[] = (await owner.get('eventslocations')).slice(1);
  const values = { date: dayAhead(1), time: '05:00', description: 'Dawn Circuit', class_rate: 125 };
  const event = await save(owner, newClass({ ...values, location_id: studio?.id, clients: [thornton?.id] }));
  await signIn('owner@example.com');
  const enlarge = () =>
    page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  // The style belongs to the current document, so a full page load would drop it. It is set once,
  // and has to last through the pages opened below.
  await enlarge();
  for (const [path, selector] of [
    ['/event-reconcile', 'app-reconcile'],
    ['/event-check-in', 'app-check-in'],
  ] as const) {
    await openEventPage(page, path, event);
    const content = page.locator(`${selector} ion-content`);
    await expect(content.getByText('Thornton')).toBeVisible();
    await expect(content.getByText('$').first()).toBeVisible();
    expect(await brokenWords(content.locator('app-event-head, .row'))).toEqual([]);
    await page.locator(selector).getByRole('button', { name: 'Back' }).click();
  }
  await openEvent(page, { event });
  const policy = page.getByLabel('Cancellation policy unit');
  // Polled, because boundingBox returns null while the field is hidden and its height can still
  // change as the form is laid out.
  await expect.poll(async () => (await policy.boundingBox())?.height).toBeLessThan(60);
  await page.locator('app-event').getByRole('button', { name: 'Close' }).click();
  await expectClosed(page);
  await openEvent(page, { event, defaultTab: 'waiting_list' });
  // At least 90% of the tab has to be on screen, so a tab that exists but is scrolled aside fails.
  await expect(page.getByRole('tab', { name: 'Waiting list' })).toBeInViewport({ ratio: 0.9 });
});

test("a class's waiting list doesn't break its name", async ({ page, signIn }) => {
  await signIn('owner@example.com', '/tabs/calendar');
  const calendar = page.locator('app-calendar');
  await calendar.getByRole('button', { name: 'Trainers, 1 selected' }).click();
  const trainers = page.locator('app-trainer-selection-component');
  await trainers.getByLabel('All trainers').check();
  await trainers.getByRole('button', { name: 'Apply' }).click();
  await calendar.getByRole('tab', { name: 'Week' }).click();
  const head = calendar.locator('.head', { hasText: 'WL 3' }).first();
  await settle(page);
  // isVisible answers at once instead of waiting, so settle has to come before each check. The
  // locator is looked up again after each press of Next. A class with 'WL 3' in its head has to
  // exist in this week or a later one, or the loop runs until the test times out.
  while (!(await head.isVisible())) {
    await calendar.getByRole('button', { name: 'Next' }).click();
    await settle(page);
  }
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  await head.scrollIntoViewIfNeeded();
  expect(await brokenWords(head)).toEqual([]);
});

test('the prices of several dates fit the smallest phone with the largest text', async ({
  page,
  signIn,
  owner,
}) => {
  const series = { repeat_type: 'daily', repeat_end: dayAhead(2) };
  const values = { date: dayAhead(1), time: '05:00', description: 'Dawn Circuit' };
  await save(owner, newClass({ ...values, ...series }));
  await signIn('client@example.com', '/tabs/bookings/classes');
  const rows = page.locator('app-bookings-classes app-event-item-component');
  await rows.filter({ hasText: 'Dawn Circuit' }).first().getByRole('button').first().click();
  await page.getByRole('button', { name: 'Book multiple classes' }).click();
  const dates = page.locator('app-event-classes-booking');
  await dates.getByRole('radio', { name: /credit card/ }).check();
  await page.evaluate(() => document.body.style.setProperty('-webkit-text-size-adjust', '200%'));
  // Waiting for the sum lets the prices load before brokenWords looks at the dates. This test
  // doesn't set a rate, so $20.00 depends on the defaults for a new class.
  await expect(dates.locator('.amount')).toHaveText('$20.00');
  expect(await brokenWords(dates.locator('.date'))).toEqual([]);
});
