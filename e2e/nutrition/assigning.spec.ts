/*
 * Browser tests that assign nutrition plans to clients, change them for one client, read and
 * remove them, and copy them in the business's own list. They act through the page as the owner or
 * a client, and the first also reads the stored days from the service to see how far a change
 * went. Locators are looked up afresh at every use, so one such as copy can be defined before its
 * plan exists and used again after it has gone.
 */
import { format, parseISO } from 'date-fns';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { mondayAhead } from '../days.ts';
import { expect, test } from '../test.ts';
import { dayWith, openNutrition } from './days.ts';

interface Day {
  readonly name: string;
  /**
   * Compared as text with what addDays returns, so both must be written the same way, like
   * 2027-01-18.
   */
  readonly assigned_date: string;
}

const PLAN = 'app-nutrition-details-modal';

test('two clients get a plan every Monday and Friday, one with their own changes', async ({
  page,
  signIn,
  owner,
}) => {
  const monday = mondayAhead();
  await signIn('owner@example.com', '/nutrition-planner');
  await page.getByRole('button', { name: 'Vegetarian, 1,800 kcal' }).click();
  await page.getByRole('button', { name: 'Assign to client' }).click();
  const form = page.locator('app-nutrition-assign-client-modal');
  const save = form.getByRole('button', { name: 'Save' });
  await form.getByText('0 clients selected').click();
  const selection = page.locator('app-client-selection-component');
  for (const name of ['Abigail Thornton', 'Ben Carter']) {
    await selection.getByRole('searchbox').fill(name);
    await selection.getByRole('checkbox', { name }).check();
  }
  await selection.getByRole('button', { name: 'Save' }).click();
  await expect(form.getByText('2 clients selected')).toBeVisible();
  await form.getByLabel('Start date').fill(monday);
  // Choosing the start date has already checked its weekday, so only Friday needs checking by
  // hand.
  await expect(form.getByRole('checkbox', { name: 'Monday' })).toBeChecked();
  await form.getByRole('checkbox', { name: 'Friday' }).check();
  // The end date is still empty here, so saving must be refused and the form must stay open for
  // the next step.
  await save.click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  // Day 12 is the Saturday after the second Friday. From Monday 18 January 2027 the plan would
  // fall on 18, 22, 25 and 29 January, which are days 0, 4, 7 and 11, and end on the 30th.
  await form.locator('input[type=date]').last().fill(addDays(monday, 12));
  await save.click();
  await expect(page.getByText('Nutrition plan has been assigned')).toBeVisible();
  await expect(form).toHaveCount(0);

  await page.goto('/');
  await openNutrition(page, 'Abigail Thornton');
  const friday = page.locator('app-nutrition-days section', {
    hasText: format(parseISO(addDays(monday, 4)), 'dd/MM/yyyy'),
  });
  await friday.getByRole('button', { name: 'Vegetarian, 1,800 kcal' }).click();
  const plan = page.locator(PLAN);
  await plan.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await plan.getByLabel('Name', { exact: true }).fill('Without nuts');
  await plan.getByRole('button', { name: 'Save' }).click();
  const question = page.locator('app-update-recurring-nutrition');
  // With the switch on, the change also goes to the later days of the series, but not to the
  // Monday before.
  await question.getByRole('switch').check();
  await question.getByRole('button', { name: 'Update' }).click();
  await expect(friday.getByRole('button', { name: 'Without nuts' })).toBeVisible();

  const clients: { id: string; last: string }[] = Object.values(await owner.get('clients'));
  // Returns four lists of names, for days 0, 4, 7 and 11 from monday. A day without plans gives an
  // empty list, so a missing assignment shows up in the comparison instead of shifting the others.
  const namesOf = async (last: string) => {
    const client_id = clients.find((client) => client.last === last)?.id;
    const days: Day[] = await owner.get('client_nutrition_plans', { client_id, offset: 0, limit: 100000 });
    return [0, 4, 7, 11].map((at) =>
      days.filter((day) => day.assigned_date === addDays(monday, at)).map(({ name }) => name),
    );
  };
  const [old, own] = ['Vegetarian, 1,800 kcal', 'Without nuts'];
  // One name per list means that the change replaced the old plan and left no second one beside
  // it.
  expect(await namesOf('Thornton')).toEqual([[old], [own], [own], [own]]);
  // The other client may have further plans on these days, so only the presence of the unchanged
  // plan is checked.
  expect((await namesOf('Carter')).map((names) => names.includes(old))).toEqual([true, true, true, true]);
  const library: Day[] = await owner.get('nutrition_plans');
  expect(library.map(({ name }) => name)).not.toContain(own);

  // Assigning it for another day asks about the changes.
  await page.getByRole('button', { name: 'Assign nutrition plan' }).click();
  const more = page.locator('app-assign-nutrition');
  await more.getByText('Select nutrition...').click();
  await page.locator('app-nutrition-selection').getByRole('button', { name: old }).click();
  await more.getByRole('switch', { name: 'Repeat' }).uncheck();
  await more.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('alertdialog', { name: 'Keep these changes?' })).toContainText(
    'Abigail Thornton',
  );
  await page.getByRole('button', { name: 'Keep changes' }).click();
  const today = page.locator('app-nutrition-days section', { hasText: 'Today' });
  // The unchanged plan was selected, but keeping the changes puts the client's own version on
  // today.
  await expect(today.getByRole('button', { name: own })).toBeVisible();
});

test('a client gets a plan for today and reads it, until it is removed', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openNutrition(page);
  await page.getByRole('button', { name: 'Assign nutrition plan' }).click();
  const form = page.locator('app-assign-nutrition');
  await form.getByText('Select nutrition...').click();
  const selection = page.locator('app-nutrition-selection');
  await selection.getByRole('searchbox').fill('(none)');
  await expect(selection.getByText('No nutrition plans found')).toBeVisible();
  // Capitals must find Muscle gain too, so the search has to ignore case.
  await selection.getByRole('searchbox').fill('MUSCLE');
  await selection.getByRole('button', { name: 'Muscle gain, 3,000 kcal' }).click();
  await form.getByRole('switch', { name: 'Repeat' }).uncheck();
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Nutrition plan has been assigned')).toBeVisible();
  const today = page.locator('app-nutrition-days section', { hasText: 'Today' });
  await expect(today.getByRole('button', { name: 'Muscle gain, 3,000 kcal' })).toBeVisible();

  // Plans can be read even if the default meals for new plans can't be loaded.
  await page.route('**/data/get/default_food_items/', (route) => route.abort());
  await signIn('client@example.com', '/client-nutrition-planner');
  await today.getByRole('button', { name: 'Muscle gain, 3,000 kcal' }).click();
  const plan = page.locator(PLAN);
  await expect(plan.getByText('Harbour protein balls - 75 g')).toBeVisible();
  // The food above has to be visible first, or these counts of 0 would also hold for a plan still
  // loading.
  await expect(plan.getByText('TARGET')).toHaveCount(0);
  await expect(plan.getByRole('button', { name: /Edit|More|Assign/ })).toHaveCount(0);
  await plan.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('tab', { name: 'Past' }).click();
  await expect(page.locator('app-nutrition-days section')).toHaveCount(6);
  await expect(today).toHaveCount(0);

  await signIn('owner@example.com');
  await openNutrition(page);
  await dayWith(page, 'Muscle gain, 3,000 kcal').click();
  await plan.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  const question = page.locator('app-remove-recurring-nutrition');
  // The plan was assigned without repeating, so there are no other days to ask about.
  await expect(question.getByRole('switch')).toHaveCount(0);
  await question.getByRole('button', { name: 'Remove' }).click();
  await expect(page.getByText('Nutrition Plan has been removed')).toBeVisible();
  // A list of one text demands exactly one button: the plan that stood beside the removed one is
  // left.
  await expect(today.getByRole('button')).toHaveText(['Lean and strong, 2,000 kcal']);
});

test("the business's plans can be copied, searched and removed", async ({ page, signIn }) => {
  await signIn('owner@example.com', '/nutrition-planner');
  const planner = page.locator('app-nutrition-planner');
  const copy = planner.getByRole('button', { name: 'Race week (v2) & after' });
  await planner.getByRole('button', { name: 'Race week hydration' }).click();
  const plan = page.locator(PLAN);
  await plan.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Duplicate' }).click();
  const form = page.locator('app-nutrition-duplicate-modal');
  // A name of only spaces must be refused like an empty one.
  await form.getByLabel('Name').fill(' ');
  await form.getByRole('button', { name: 'Duplicate nutrition plan' }).click();
  await expect(page.getByText('Enter a nutrition plan name')).toBeVisible();
  await form.getByLabel('Name').fill('Race week (v2) & after');
  await form.getByRole('button', { name: 'Duplicate nutrition plan' }).click();
  await expect(page.getByText('Nutrition plan duplicated')).toBeVisible();
  await expect(copy).toBeVisible();

  // The bracket is never closed, so this would fail if the text were used as a regular expression.
  // The capital V checks again that case is ignored.
  await planner.getByRole('searchbox').fill('(V2');
  await expect(planner.locator('.row')).toHaveCount(1);
  await copy.click();
  await expect(plan.getByText('Sports drink - 1 bottle')).toBeVisible();
  await plan.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Remove forever' }).click();
  await expect(page.getByText('Nutrition plan removed')).toBeVisible();
  await expect(copy).toHaveCount(0);
  // The search still hides the original, so it is emptied before checking that removing the copy
  // left the original alone.
  await planner.getByRole('searchbox').fill('');
  await expect(planner.getByRole('button', { name: 'Race week hydration' })).toBeVisible();
});
