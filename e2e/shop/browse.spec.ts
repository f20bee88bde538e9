/*
 * Walks the store as a signed-in client, while an owner session changes the data behind it. The
 * first test goes down from the menu through categories to item lists and back up, then takes the
 * packages off sale and waits for the menu to follow. The second enters the store from a class
 * booking and checks that the package limit set on the class survives a data reload. Both move a
 * fake clock forward to make the store's loaded data old, so the clock is installed before signing
 * in.
 */
import type { Page } from '@playwright/test';
import { newClass, save } from '../../service/testing/events.ts';
import { dayAhead } from '../days.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const menu = (page: Page) => page.locator('app-stores-menu');
const bookingMenu = (page: Page) => page.locator('app-stores-booking-menu');
const categories = (page: Page) => page.locator('app-store-categories');
const packages = (page: Page) => page.locator('app-stores-package-list');
/**
 * Looks for the button inside the given part, because Playwright refuses to click when a locator
 * matches two elements, as it could if another page's Back button were also present.
 */
const back = (part: ReturnType<typeof menu>) => part.getByRole('button', { name: 'Back' }).click();

test('the store shows the current items by type and category', async ({ page, signIn, owner }) => {
  await page.clock.install();
  await signIn('client@example.com');
  await page.getByRole('tablist').getByText('Store').click();
  // The number in the name ties in with the lists below: 2 rows under "Personal training" and 3
  // under "Other" make the 5 available.
  await menu(page).getByRole('button', { name: 'Packages 5 available' }).click();
  await categories(page).getByRole('button', { name: 'Personal training' }).click();
  await expect(packages(page).locator('.card-row')).toHaveCount(2);
  await expect(packages(page).locator('.card-row').first()).toContainText('$600.00');
  await back(packages(page));
  await categories(page).getByRole('button', { name: 'Other' }).click();
  await expect(packages(page).locator('.card-row')).toHaveCount(3);
  await back(packages(page));
  await back(categories(page));

  // There are no membership categories, so the list opens directly.
  await menu(page)
    .getByRole('button', { name: /Memberships/ })
    .click();
  const memberships = page.locator('app-stores-membership-list');
  await expect(memberships).toContainText('$39.00/week');
  // Tapping the name opens the membership too, not only tapping "Buy".
  await settle(page);
  // A tap at coordinates does not wait for its target as a locator click does, so the position is
  // measured only after settling. The tap lands 20 pixels right of and 10 below the title's top
  // left corner.
  const name = await memberships.locator('.card-title').first().boundingBox();
  await page.touchscreen.tap((name?.x ?? 0) + 20, (name?.y ?? 0) + 10);
  const details = page.locator('app-membership-detail');
  await expect(details).toBeVisible();
  await back(details);
  await back(memberships);

  const services: { id: string }[] = await owner.get('services_packages');
  // Spreads the whole record and overrides one field, so the other settings of each package are
  // sent back as they were read.
  for (const service of services) await owner.set('service_package', { ...service, allow_purchase: 0 });
  // Five minutes pass for the page, in minutes and seconds. Leaving the tab and returning then has
  // to show 0 packages instead of 5.
  await page.clock.fastForward('05:00');
  await page.getByRole('tablist').getByText('Finances').click();
  await expect(page.getByRole('heading', { name: 'Finances' })).toBeVisible();
  await page.getByRole('tablist').getByText('Store').click();
  await expect(menu(page).getByRole('button', { name: 'Packages 0 available' })).toBeVisible();
});

test('a booking restricted to some packages offers only those, even after a reload', async ({
  page,
  signIn,
  owner,
}) => {
  const services: { id: string; name: string }[] = await owner.get('services_packages');
  const pass = services.find(({ name }) => name === '5 personal sessions');
  await owner.set('service_package', { ...pass, count_classes: 1 });
  await save(
    owner,
    newClass({
      date: dayAhead(1),
      time: '05:00',
      description: 'Dawn Circuit',
      restrict_booking_opts: 'package_membership',
      restrict_booking_package_ids: [pass?.id],
    }),
  );
  await page.clock.install();
  await signIn('client@example.com');
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.getByRole('tab', { name: 'Classes' }).click();
  const row = page
    .locator('app-bookings-classes app-event-item-component')
    .filter({ hasText: 'Dawn Circuit' });
  await row.getByRole('button').first().click();
  const booking = page.locator('app-event-class-booking');
  await booking.getByRole('button', { name: 'Buy from Store' }).click();
  // An array checks number and order as well as text: exactly three buttons, with Packages before
  // Memberships.
  await expect(bookingMenu(page).getByRole('button')).toHaveText(['', /Packages/, /Memberships/]);
  await bookingMenu(page).getByRole('button', { name: 'Packages 1 available' }).click();
  await categories(page).getByRole('button', { name: 'Personal training' }).click();
  await expect(packages(page).locator('.card-row')).toHaveText([/5 personal sessions/]);

  await page.clock.fastForward('05:00');
  // Starts listening before the clicks that cause the request, or a quick response could be
  // missed. It is awaited before the last check, which the old list would otherwise satisfy.
  const reloaded = page.waitForResponse('**/client_store_data/');
  await back(packages(page));
  await categories(page).getByRole('button', { name: 'Personal training' }).click();
  await reloaded;
  await expect(packages(page).locator('.card-row')).toHaveText([/5 personal sessions/]);
  await back(packages(page));
  await back(categories(page));
  await back(bookingMenu(page));
  await expect(booking).toContainText('Dawn Circuit');
});
