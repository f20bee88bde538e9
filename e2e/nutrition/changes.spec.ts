/*
 * Browser tests of how a change to a plan spreads: over a client's days, into a window that is
 * already open, and from the business's own plan to the clients who have it. The helpers work on
 * whichever page they are given, since the first test watches a client's window beside the
 * owner's. For a client's day the order is edit, then removeFood or a new name, then save.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../test.ts';
import { openWindows } from '../whole/small-business.ts';
import { dayWith, openNutrition } from './days.ts';

const LEAN = 'Lean and strong, 2,000 kcal';

const plan = (page: Page) => page.locator('app-nutrition-details-modal');
const food = (page: Page, name: string) => plan(page).locator('.food', { hasText: name });

/**
 * The food leaves only the form being edited, so a save has to follow for the change to be stored.
 */
async function removeFood(page: Page, name: string): Promise<void> {
  await plan(page)
    .getByRole('button', { name: `Remove ${name}` })
    .click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(food(page, name)).toHaveCount(0);
}

async function edit(page: Page): Promise<void> {
  await plan(page).getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
}

/**
 * Without isForAll the switch stays untouched and only the one day changes. The wait at the end
 * matters because the next plan opens under the same locator.
 */
async function save(page: Page, isForAll = false): Promise<void> {
  await plan(page).getByRole('button', { name: 'Save' }).click();
  const question = page.locator('app-update-recurring-nutrition');
  if (isForAll) await question.getByRole('switch').check();
  await question.getByRole('button', { name: 'Update' }).click();
  await expect(page.getByText('Nutrition plan has been updated')).toBeVisible();
  await expect(plan(page)).toHaveCount(0);
}

test('a removed food disappears on every day, even from plans already open', async ({
  page,
  browser,
  service,
  signIn,
}) => {
  const { client } = await openWindows(browser, service.url, { client: '/client-nutrition-planner' });
  // The list has to be loaded before the owner changes anything, or the client would simply start
  // out with the new plans.
  await expect(dayWith(client, LEAN)).toBeVisible();

  await signIn('owner@example.com');
  await openNutrition(page);
  const days = page.locator('app-nutrition-days');
  // The second day gets a name of its own, so it no longer shares its plan with the others when a
  // food is removed for all.
  await days.getByRole('button', { name: LEAN }).nth(1).click();
  await edit(page);
  await plan(page).getByLabel('Name', { exact: true }).fill('Wedding');
  await save(page);
  await dayWith(page, LEAN).click();
  await edit(page);
  await removeFood(page, 'Almonds');
  await save(page, true);
  await dayWith(page, 'Wedding').click();
  await expect(food(page, 'Apple')).toBeVisible();
  await expect(food(page, 'Almonds')).toHaveCount(0);
  await plan(page).getByRole('button', { name: 'Back' }).click();

  // The other days still share the copy that the client's list was loaded with.
  await dayWith(page, LEAN).click();
  await edit(page);
  await removeFood(page, 'Salmon fillet, baked');
  await save(page);
  await dayWith(client, LEAN).click();
  await expect(food(client, 'Spinach, cooked')).toBeVisible();
  await expect(food(client, 'Salmon fillet, baked')).toHaveCount(0);
  const today = new Intl.DateTimeFormat('en', { weekday: 'long' }).format(new Date());
  await expect(plan(client).getByText(today)).toBeVisible();

  await dayWith(page, LEAN).click();
  await edit(page);
  await removeFood(page, 'Apple');
  await save(page);
  // The client's plan has stayed open since before this change. Dispatching the event plays the
  // client's return to the window, on which the plan must catch up.
  await client.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(food(client, 'Apple')).toHaveCount(0);
  await expect(food(client, 'Spinach, cooked')).toBeVisible();
});

test('a corrected plan reaches clients when saved or assigned again', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/nutrition-planner');
  const change = async (name: string, answer: string) => {
    await page.getByRole('button', { name: LEAN }).click();
    await plan(page).getByRole('button', { name: 'Edit nutrition plan' }).click();
    await removeFood(page, name);
    // While it isn't known who has the plan, nothing is saved.
    await page.route('**/data/get/nutrition_plan_details/', (route) => route.abort(), { times: 1 });
    // The route aborts one request only, so this first attempt fails and the second reaches the
    // question, with the edits still in the form.
    await plan(page).getByRole('button', { name: 'Save' }).click();
    await expect(page.locator('.toast-danger')).toBeVisible();
    await plan(page).getByRole('button', { name: 'Save' }).click();
    const question = page.locator('app-save-confirm-new-assignments');
    await expect(question.getByText('Hannah Lindqvist')).toBeVisible();
    await question.getByRole('button', { name: answer }).click();
    await expect(page.getByText('Nutrition plan has been updated')).toBeVisible();
    await expect(plan(page)).toHaveCount(0);
  };
  await change('Almonds', 'Save for existing & new assignments');
  // After both changes the business's plan lacks almonds and salmon, while the days already
  // assigned lack only almonds.
  await change('Salmon fillet, baked', 'Save for new assignments only');

  await page.goto('/');
  await openNutrition(page);
  await dayWith(page, LEAN).click();
  await expect(food(page, 'Salmon fillet, baked')).toBeVisible();
  await expect(food(page, 'Almonds')).toHaveCount(0);
  await edit(page);
  await plan(page).getByLabel('Name', { exact: true }).fill('Only today');
  await save(page);

  await page.getByRole('button', { name: 'Assign nutrition plan' }).click();
  const form = page.locator('app-assign-nutrition');
  await form.getByText('Select nutrition...').click();
  await page.locator('app-nutrition-selection').getByRole('button', { name: LEAN }).click();
  await form.getByRole('switch', { name: 'Repeat' }).uncheck();
  await form.getByRole('button', { name: 'Save' }).click();
  // The pattern ends after one date, such as Wednesday 13 January, so exactly one day may be
  // reported as left alone.
  await expect(
    page.getByText(/Nutrition plan has been assigned.*so left as they are: \w+ \d+ \w+\.$/),
  ).toBeVisible();
  await expect(form).toHaveCount(0);
  await dayWith(page, 'Only today').click();
  await expect(food(page, 'Spinach, cooked')).toBeVisible();
  // The salmon was still there before. Assigning again brought in the corrected foods but kept the
  // day's own name.
  await expect(food(page, 'Salmon fillet, baked')).toHaveCount(0);

  await plan(page).getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Shift assigned date' }).click();
  const shift = page.locator('app-shift-assigned-date-nutrition-modal');
  // The Swedish format writes dates like 2027-01-14, the form that a date field accepts.
  const tomorrow = new Date(Date.now() + 24 * 60 * 60 * 1000).toLocaleDateString('sv');
  await shift.getByLabel('Assigned date').fill(tomorrow);
  await shift.getByRole('button', { name: 'Save' }).click();
  // Tomorrow has the repeating plan too. A changed name doesn't make today's copy a different
  // plan, so the move is refused.
  await expect(page.getByText('already has this plan on that day')).toBeVisible();
});
