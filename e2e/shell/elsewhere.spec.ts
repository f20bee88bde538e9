/*
 * Changes records through the service while the app still shows its older copy, then checks how
 * the app catches up. The `owner` fixture acts beside the page, so the list on screen stays stale
 * until it is tapped or visited again. One test taps rows whose record has gone; the other returns
 * to a list after a new record was added.
 */
import { expect, test } from '../test.ts';
import { openPlans } from '../workouts/training.ts';

interface Plan {
  readonly id: string;
  readonly name: string;
}

test('what was removed in another window says so, and its row goes', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com', '/finances/invoices');
  const invoice = page.locator('app-invoice-item').first();
  // The number is read from the row itself, so the service deletes the very invoice that is tapped
  // afterwards.
  const number = /#(\d+)/.exec(await invoice.innerText())?.[1] ?? '';
  const row = page.locator('app-invoice-item', { hasText: `#${number}` });
  await expect(row).toBeVisible();
  await owner.set('delete_invoices', { ids: [number] });
  await row.click();
  await expect(page.getByRole('alert')).toHaveText('This invoice no longer exists.');
  await expect(row).toHaveCount(0);
  await expect(page.locator('app-invoice-details-component')).toHaveCount(0);

  // Of a plan that clients have, their copy would show.
  const name = 'Five-kilometre run, easy';
  const plans: readonly Plan[] = await owner.get('workouts');
  await page.goto('/workout-planner');
  const plan = (await openPlans(page, 'Other')).getByText(name, { exact: true });
  await expect(plan).toBeVisible();
  await owner.remove('workout', plans.find((row) => row.name === name)?.id);
  await plan.click();
  await expect(page.getByRole('alert')).toHaveText('This record no longer exists.');
  await expect(plan).toHaveCount(0);
});

test('what others have changed shows at the next visit, where the list was left', async ({
  page,
  signIn,
  owner,
}) => {
  // The clock must be faked before sign-in, so that timers the app starts from then on follow
  // `fastForward`.
  await page.clock.install();
  await signIn('owner@example.com', '/clients-list');
  const list = page.locator('app-clients-list');
  const row = list.locator('.row', { hasText: 'Emma Sorensen' });
  await row.scrollIntoViewIfNeeded();
  const placeOf = () => row.evaluate((element) => element.getBoundingClientRect().top);
  const place = await placeOf();
  await row.locator('.row-opener').click();
  const menu = page.locator('app-clients-setting');
  await expect(menu).toBeVisible();
  await owner.set('client', { first: 'Fabian', last: 'Quist', status: 'active' });
  await page.clock.fastForward('00:30');
  await menu.getByRole('button', { name: 'Back' }).click();
  await expect(list.getByText('Fabian Quist')).toHaveCount(1);
  // Compared exactly: a list that jumped back to its top, or shifted by the height of the new row,
  // would fail.
  expect(await placeOf()).toBe(place);
});
