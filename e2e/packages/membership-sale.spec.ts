/*
 * Follows one membership from the price list to a sale, and then reads the stored payment periods
 * to see whether they match what the form had shown. The sale is made harder on purpose: a late
 * reply, a refusal by the service, a double click and a repeated sale each have to leave the form
 * and the client's list in a consistent state. The dates lie in July because a mix-up of local
 * time and UTC would move them by a day.
 */
import type { Page } from '@playwright/test';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';

// A day in July begins there while it is still the day before in UTC.
test.use({ timezoneId: 'Europe/London' });

/**
 * Starts with a full page load, so that the memberships come from the service and not from what
 * the app still remembers. The caller must already be signed in.
 */
async function openMembershipsOf(page: Page, name: string): Promise<void> {
  await page.goto('/clients-list');
  await page.locator('app-clients-list').getByRole('searchbox').fill(name);
  await page.locator('app-clients-list').getByRole('button', { name }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
  await page.getByRole('tab', { name: 'Memberships' }).click();
}

test('a membership is added, and sold with a promo code and a skipped payment', async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('owner@example.com');
  const form = page.locator('app-services-membership');
  const price = form.getByRole('textbox', { name: 'Price' });
  const save = form.getByRole('button', { name: 'Save' });

  await page.goto('/tabs/services');
  await page.getByRole('button', { name: 'Memberships' }).click();
  await page.getByRole('button', { name: 'New membership' }).click();
  await form.getByLabel('Membership name').fill('Summer strength');
  await form.getByRole('textbox', { name: 'Membership duration' }).fill('12');
  await price.fill('199.95');
  await form.getByRole('textbox', { name: 'Sessions' }).fill('2');
  await form.getByRole('switch', { name: 'Allow online purchasing' }).check();
  // The upfront price is the price of one period times the duration: 12 × $199.95 = $2,399.40.
  await expect(
    form.getByText('Allow clients to pay upfront the full membership price $2,399.40?'),
  ).toBeVisible();
  await form.getByRole('switch', { name: 'Discount/promo codes' }).check();
  await form.getByText('codes selected').click();
  const codes = page.locator('app-services-promo-code-multi-selection');
  await codes.getByText('FRIENDS (15%)').click();
  await codes.getByRole('button', { name: 'Back' }).click();
  await save.click();
  await expect(page.getByText('New membership has been created')).toBeVisible();

  await openMembershipsOf(page, 'Hannah Lindqvist');
  await page.getByRole('button', { name: 'Add membership' }).click();
  await page.locator('app-services-membership-list').getByText('Summer strength').click();

  // Automatic payments are only offered while there is something to pay.
  const linked = form.getByRole('switch', { name: 'Setup linked Stripe payment schedule' });
  const code = form.getByLabel('Discount code');
  await linked.check();
  // With nothing to pay, the switch has to disappear. When a price returns, it comes back switched
  // off, so automatic payments are never set up without being chosen again.
  await price.fill('0');
  await price.blur();
  await expect(linked).toHaveCount(0);
  await price.fill('199.95');
  await price.blur();
  await expect(linked).not.toBeChecked();
  await linked.check();
  await code.selectOption({ label: 'FRIENDS (15%)' });
  // 15% off $199.95 leaves $169.9575, which is rounded to $169.96. The stored periods below must
  // have this amount too.
  await expect(form.getByText('Price: $169.96 with discount applied')).toBeVisible();

  // The reply for the first date arrives last, and is ignored.
  const first = await hold(page, '**/data/get/generate_recurring_periods/');
  const start = form.locator('input[type=date]');
  await start.fill('2031-01-06');
  // Without this wait, the second date could replace the first before its request was sent, and no
  // reply would be late.
  await first.isSent;
  await start.fill('2031-07-14');
  await expect(form.getByText('14 July, 2031 - 20 July, 2031')).toBeVisible();
  await first.release();
  // Skips the second period before the membership is sold, so the choice has to be sent along with
  // the sale.
  await form.getByRole('button', { name: 'Skip 21 July, 2031 - 27 July, 2031' }).click();

  // The service reports a refusal inside an ordinary reply, so the app has to look for `error` in
  // the result. The route answers once, and the next attempt reaches the service.
  const json = { message: 'assign_membership', result: { assign_membership: { error: 'Not today' } } };
  await page.route('**/data/set/assign_membership/', (route) => route.fulfill({ json }), { times: 1 });
  await save.click();
  await expect(page.getByText('Unable to assign membership')).toBeVisible();
  // The skipped period must survive the refusal, or the second attempt would charge for it.
  await expect(form.getByRole('button', { name: 'Restore 21 July' })).toBeVisible();
  // Two quick clicks must sell the membership once.
  await save.dblclick();
  const held = page.locator('app-clients-memberships').getByText('Summer strength');
  await expect(held).toHaveCount(1);

  // Selling it to the same client again needs a confirmation.
  await page.getByRole('button', { name: 'Add membership' }).click();
  await page.locator('app-services-membership-list').getByText('Summer strength').click();
  await start.fill('2031-07-14');
  await save.click();
  await expect(page.getByText('has already been assigned to this client previously')).toBeVisible();
  // Declining returns to the form with the date still filled in.
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(start).toHaveValue('2031-07-14');

  await openMembershipsOf(page, 'Hannah Lindqvist');
  // Counted again after loading the page anew, which would also reveal a second sale that the list
  // hadn't shown yet.
  await expect(held).toHaveCount(1);
  await expect(page.locator('app-clients-memberships')).toContainText('$169.96');
  await expect(page.locator('app-clients-memberships')).toContainText('Start: 14 Jul 2031');

  const clients: readonly Record<string, string>[] = await owner.get('clients');
  const client_id = clients.find(({ last }) => last === 'Lindqvist')?.['id'];
  const memberships: readonly Record<string, string>[] = await owner.get('client_memberships', { client_id });
  const sold = memberships.find(({ membership_name }) => membership_name === 'Summer strength');
  const periods = await owner.get('membership_payment_periods', { membership_client_id: sold?.['id'] });
  // The skipped period is kept and marked as deleted, so the periods around it stay in their
  // places. Each begins seven days after the one before.
  expect(Object.values(periods).slice(0, 3)).toMatchObject([
    { period_start: '2031-07-14', amount: 169.96, deleted: 0 },
    { period_start: '2031-07-21', deleted: 1 },
    { period_start: '2031-07-28', amount: 169.96, deleted: 0 },
  ]);
});
