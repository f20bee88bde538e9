/*
 * Checks how the catalogue lists behave when replies are slow, fail or arrive too late. The tests
 * sign in as the owner, walk through the Services tab and take control of a single endpoint,
 * either with hold, whose reply waits for release(), or with page.route, which answers in place of
 * the server. Such a route has to be in place before the click that sends the request, or the real
 * reply could get through first.
 */
import type { Page, Route } from '@playwright/test';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const row = (page: Page, text: string) => page.locator('.card-row:visible', { hasText: text });

async function openProducts(page: Page): Promise<void> {
  await page.getByText('Services', { exact: true }).click();
  await page.getByText('Products', { exact: true }).click();
}

test('going back while saving waits for the save, which then shows in the list', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openProducts(page);
  await page.getByText('Nutrition', { exact: true }).click();
  await expect(row(page, 'protein').first()).toBeVisible();
  await page.getByRole('button', { name: 'New product' }).click();
  await page.getByLabel('Product name').fill('Oat bar');
  await page.getByRole('textbox', { name: 'Price' }).fill('3');
  const saving = await hold(page, '**/data/set/service_product/');
  await page.getByRole('button', { name: 'Save' }).click();
  // Going back before the request is out would test leaving an unsaved form instead of a save in
  // progress.
  await saving.isSent;
  await page.goBack();
  await expect(page.getByLabel('Product name')).toHaveValue('Oat bar');
  // While the reply is held, the form stays in front. The count is 0 because row() matches visible
  // rows, not because the list has lost its products.
  await expect(row(page, 'protein')).toHaveCount(0);
  await saving.release();
  await expect(row(page, 'Oat bar')).toBeVisible();
  await page.goBack();
  await settle(page);
  await expect(page).toHaveURL(/services-categories$/);
});

test("a late reply about categories doesn't navigate away from the current page", async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await openProducts(page);
  await page.getByRole('button', { name: 'Manage categories' }).click();
  await page.locator('app-manage-categories').getByText('Nutrition').click();
  await page.getByLabel('Product category name').fill('Food');
  const message = 'service_categories';
  const address = `**/data/get/${message}/`;
  const none = (route: Route) => route.fulfill({ json: { message, result: { [message]: [] } } });
  // The first request belongs to the save.
  const reading = await hold(page, address);
  await page.getByRole('button', { name: 'Save' }).click();
  await reading.isSent;
  // The second hold is set before the first reply is let go, because that reply leads straight to
  // another request to the same address. This one gets the empty list from none once it is
  // released.
  const loading = await hold(page, address, '', none);
  await reading.release();
  await loading.isSent;
  await page.goBack();
  await expect(page).toHaveURL(/\/tabs\/services$/);
  await loading.release();
  await expect(page).toHaveURL(/\/tabs\/services$/);
});

test('categories that fail to load show an error, and can be loaded again', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const message = 'eventscategories';
  const refuse = (route: Route) => route.fulfill({ json: { message, error: 'x', result: {} } });
  // The route expires after one request, so "Try again" gets the real categories.
  await page.route(`**/data/get/${message}/`, refuse, { times: 1 });
  await page.getByText('Services', { exact: true }).click();
  await page.getByText(/^Session/).click();
  const template = row(page, 'First assessment');
  await expect(template.getByText('Studio 1')).toBeVisible();
  await expect(template.getByText('Unknown')).toBeVisible();
  const notice = page.getByText('Unable to load the categories.');
  await expect(notice).toBeVisible();
  await page.getByRole('button', { name: 'Try again' }).click();
  // Without exact, the name "First assessment" in the same row would match as well, even with the
  // category still unknown.
  await expect(template.getByText('Assessment', { exact: true })).toBeVisible();
  await expect(notice).toHaveCount(0);
});

test("a template's booking restrictions can be loaded again, even if there is nothing to choose from", async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await page.getByText('Services', { exact: true }).click();
  await page.getByText(/^Class/).click();
  const message = 'booking_restrictions_data';
  const address = `**/data/get/${message}/`;
  const choices = { packages: [], memberships: [] };
  await page.route(address, (route) => route.fulfill({ json: { message, result: { [message]: choices } } }));
  // Playwright tries the newest route first. The abort therefore takes the first request and
  // expires, and the retry falls to the route above with its empty choices. In the opposite order
  // the error would not appear.
  await page.route(address, (route) => route.abort(), { times: 1 });
  await row(page, 'Mobility Flow').click();
  await expect(page.getByText('Unable to load the booking restrictions.')).toBeVisible();
  await page.getByRole('button', { name: 'Try again' }).click();
  await page.getByText('Online booking restrictions').click();
  await page.getByLabel('Only allow specific package/membership').check();
  await expect(page.getByText('No package or membership found to select')).toBeVisible();
});
