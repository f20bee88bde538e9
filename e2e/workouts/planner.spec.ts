/*
 * Runs two browser tests of the workout planner, one on categories of plans and one on the lists
 * of plans and exercises. The first changes the category data through the owner's service
 * connection before signing in, then works through the page. The second filters both lists,
 * follows a plan to one of its clients, and returns to see whether the filters are still there.
 * Locators are looked up again at each use, so the same constants serve before and after a
 * navigation.
 */
import { expect, test } from '../test.ts';
import { openPlans } from './training.ts';

interface Named {
  readonly id: string;
  readonly name: string;
}

test('plans are grouped by category, or listed directly without categories', async ({
  page,
  signIn,
  owner,
}) => {
  const categories: Named[] = Object.values(await owner.get('service_categories', { service: 'workout' }));
  // Removing the categories before sign-in makes the page start with a plain list of plans, which
  // the next assertion and the empty category manager depend on.
  for (const { id } of categories) await owner.remove('service_categories', id);
  await signIn('owner@example.com', '/workout-planner?tab=plans');
  const tab = page.locator('app-workout-plans-categories');
  await expect(tab.getByText('Full body A')).toBeVisible();
  await tab.getByRole('button', { name: 'Categories' }).click();
  const manager = page.locator('app-manage-categories');
  await expect(manager.getByText('No workout categories found')).toBeVisible();
  await manager.getByRole('button', { name: 'New workout category' }).click();
  const form = page.locator('app-category-details');
  await form.getByRole('button', { name: 'Add' }).click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  await form.getByLabel('Workout category name').fill('Legs & back');
  await form.getByRole('button', { name: 'Add' }).click();
  await expect(page.getByText('Workout category has been added')).toBeVisible();
  // One category was added, yet two rows are expected: the plans without a category are now
  // gathered under 'Other'. Given an array, toHaveText also checks the number and order of rows.
  await expect(tab.locator('.row')).toHaveText(['Legs & back', 'Other']);

  // A plan created in a category belongs to it.
  const plans = await openPlans(page, 'Legs & back');
  await expect(plans.getByText('No workouts found')).toBeVisible();
  await plans.getByRole('button', { name: 'Add plan' }).click();
  const builder = page.locator('app-qz-workout-plan-create-modal');
  await builder.getByLabel('Workout title').fill('Leg day');
  await builder.getByLabel('Exercise name 1').fill('Squat');
  await builder.getByRole('button', { name: 'Add Workout' }).click();
  await expect(plans.locator('.row')).toHaveText(['Leg day']);
  await page.locator('app-workout-plan-listing').getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('tab', { name: 'Plans' })).toHaveAttribute('aria-selected', 'true');

  // The plan is kept when its category is deleted.
  await tab.getByRole('button', { name: 'Manage categories' }).click();
  await manager.getByText('Legs & back').click();
  await form.getByRole('button', { name: 'Remove' }).click();
  await expect(page.getByText('remove the "Legs & back" category?')).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(tab.getByText('Leg day')).toBeVisible();
});

test("the list of plans shows their clients and opens a client's workouts", async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner');
  const exercises = page.locator('app-workout-exercises');
  await exercises.getByRole('searchbox').fill('goblet');
  // The search for 'goblet' is left in place on purpose, because the end of the test looks for the
  // same single row.
  await expect(exercises.locator('.row')).toHaveText([/Goblet squat/]);
  const plans = await openPlans(page);
  await plans.getByRole('searchbox').fill('split: push');
  await expect(plans.locator('.row')).toHaveCount(1);
  await plans.getByText('Legacy plan').click();
  await expect(page.getByText('We recommend replacing older legacy workout plans')).toBeVisible();
  await plans.getByRole('button', { name: 'Clients: 3' }).click();
  const clients = page.locator('app-workout-assigned-clients-modal');
  const first = clients.locator('.row').first();
  // The name is read before the click, since the click leaves this list and the training page is
  // then checked for the same client.
  const name = await first.locator('.row-title').innerText();
  await first.click();
  await expect(page).toHaveURL(/clients-training\/workouts/);
  const training = page.locator('app-clients-training');
  await expect(training).toContainText(name);

  // The lists are unchanged after going back.
  await training.getByRole('tab', { name: 'Nutrition' }).click();
  await expect(page).toHaveURL(/clients-training\/nutritions/);
  await training.getByRole('button', { name: 'Back', exact: true }).click();
  // One row means that the search 'split: push' still applies.
  await expect(plans.locator('.row')).toHaveCount(1);
  await page.goBack();
  await page.getByRole('tab', { name: 'Exercises' }).click();
  await expect(exercises.locator('.row')).toHaveText([/Goblet squat/]);
});
