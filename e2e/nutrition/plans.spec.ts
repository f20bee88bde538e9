/*
 * Drives the nutrition planner through a real browser: plans are built, corrected, restored from a
 * draft and changed for a single day. `addFood` fills a plan through the same dialogs a trainer
 * uses, and `expectTotals` works out the summary again from the rows on screen, so the two sets of
 * figures are checked against each other. Two tests also talk to the service directly, to store an
 * amount that the form would refuse or to change a plan behind the open app's back. Where the
 * order of replies matters, requests are held or aborted before the action that sends them.
 */
import type { Locator, Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { DRAFT_PAUSE, storedDrafts } from '../stored-drafts.ts';
import { expect, test } from '../test.ts';
import { dayWith, openNutrition } from './days.ts';

/**
 * These dialogs stack up: the food list opens over the plan, and the quantity over the food list.
 * Locators start from one of these elements because buttons such as "Save" exist in more than one
 * of them.
 */
const PLAN = 'app-nutrition-details-modal';
const FOODS = 'app-choose-food-item-modal';
const QUANTITY = 'app-nutrition-food-details-modal';

/**
 * The name has to match exactly. By default it would match any part in any case, so "Snack" would
 * also find "Morning snack" and "Afternoon snack".
 */
const meal = (page: Page, name: string) => page.getByRole('region', { name, exact: true });

/**
 * Adds one food to a meal of a plan that is already open for editing. Without `amount` and `unit`,
 * the dialog is saved as it opens, which is how the banana gets its 100 g. `name` must be the
 * food's full name, while `search` can be the beginning of it.
 */
async function addFood(
  page: Page,
  into: string,
  search: string,
  name: string,
  amount?: string,
  unit?: string,
) {
  await meal(page, into).getByRole('button', { name: '+ Food' }).click();
  // The search is typed with the keyboard and not filled into a field, so it goes wherever the
  // focus is. Without this wait, the first letters could be lost.
  await expect(page.getByRole('searchbox')).toBeFocused();
  await page.keyboard.type(search);
  await page.locator(FOODS).getByRole('button', { name, exact: true }).click();
  const quantity = page.locator(QUANTITY);
  // The unit comes first, so that the amount is entered in that unit: 1.5 with "cup (148g)" is
  // shown as "1.5 cup" in the plan.
  if (unit) await quantity.getByLabel('Unit').selectOption({ label: unit });
  if (amount) await quantity.getByRole('textbox', { name: 'Quantity' }).fill(amount);
  await quantity.getByRole('button', { name: 'Save' }).click();
  // Saving a quantity closes the food list too. The next call starts from the plan, so it has to
  // be uncovered again.
  await expect(page.locator(FOODS)).toHaveCount(0);
}

/**
 * Reads the first number in each cell and drops the thousands separators, so "1,234.5 kcal"
 * becomes 1234.5. A cell without a number gives NaN, which makes a comparison with a real sum fail
 * instead of counting as zero. The texts are read at once, without waiting for them to change.
 */
const numbers = async (cells: Locator) =>
  (await cells.allTextContents()).map((text) => Number(/-?[\d,.]+/.exec(text)?.[0].replaceAll(',', '')));

/** The total must match the sum of the rows above it exactly. */
async function expectTotals(page: Page) {
  const plan = page.locator(PLAN);
  // `numbers` doesn't retry like an assertion on a locator does, so the page has to come to rest
  // before rows and total are read. Otherwise they could belong to different moments.
  await settle(page);
  const foods = await numbers(plan.locator('.food .columns > span'));
  const total = await numbers(plan.locator('app-plan-summary .sum .figures > .cell'));
  // The cells of all foods arrive as one flat list with four per food, so cells 0, 4 and 8 belong
  // to the first column. Adding whole thousandths avoids rounding noise: 0.1 + 0.2 is 100 + 200,
  // and thus exactly 0.3. Without foods, four zeros are expected.
  const sums = [0, 1, 2, 3].map(
    (column) =>
      foods.filter((_, at) => at % 4 === column).reduce((sum, value) => sum + Math.round(value * 1000), 0) /
      1000,
  );
  expect(total).toEqual(sums);
}

test('a trainer plans a day of five meals, and sees the total at once', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/nutrition-planner');
  await page.getByRole('button', { name: 'New nutrition plan' }).click();
  const plan = page.locator(PLAN);
  await plan.getByLabel('Name', { exact: true }).fill('Race day & after');
  await addFood(page, 'Breakfast', 'oats, r', 'Oats, rolled, dry', '85.5');
  await addFood(page, 'Breakfast', 'blueb', 'Blueberries', '1.5', 'cup (148g)');
  await addFood(page, 'Morning snack', 'banana', 'Banana');
  await addFood(page, 'Lunch', 'chicken b', 'Chicken breast, grilled', '175');
  await addFood(page, 'Afternoon snack', 'almonds', 'Almonds', '1', 'handful (28g)');
  await addFood(page, 'Dinner', 'salmon f', 'Salmon fillet, baked', '140');
  await expectTotals(page);

  // Add, undo, move and remove foods and meals.
  await plan.getByRole('button', { name: 'Banana - 100 g' }).click();
  const quantity = page.locator(QUANTITY);
  const amount = quantity.getByRole('textbox', { name: 'Quantity' });
  await amount.fill('187.5');
  // A text that is wider than its field makes `scrollWidth` larger than `clientWidth`, so a
  // difference of 0 means that no digit of "187.5" is cut off.
  expect(
    await amount.evaluate((field) => field.scrollWidth - field.clientWidth),
    'the number fits the field',
  ).toBe(0);
  await amount.fill('7');
  // The nutrients follow the amount before anything is saved. 6.23 kcal for 7 g corresponds to 89
  // kcal per 100 g.
  await expect(quantity.getByText('6.23 kcal')).toBeVisible();
  // Leaves the dialog through its header instead of "Save", so the 7 g must be dropped and the
  // plan must still show 100 g.
  await quantity.locator('app-page-header button').first().click();
  await expect(quantity).toHaveCount(0);
  await expect(plan.getByRole('button', { name: 'Banana - 100 g' })).toBeVisible();
  // Foods can be reordered with the keyboard. Blueberries were added after the oats, so one step
  // up makes them the first food of the meal.
  await plan.getByRole('button', { name: 'Move Blueberries', exact: true }).press('ArrowUp');
  await expect(meal(page, 'Breakfast').locator('.title').first()).toHaveText('Blueberries - 1.5 cup');
  await plan.getByRole('button', { name: 'Remove Almonds' }).click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(meal(page, 'Afternoon snack').locator('.food')).toHaveCount(0);
  const notesButton = plan.getByRole('button', { name: 'Notes for Lunch' });
  const notes = plan.getByRole('textbox', { name: 'Notes for Lunch' });
  await notesButton.click();
  await notes.fill('Soon after training');
  // Closing notes that contain text asks a question first. Answering "No" must leave both the
  // field and its text in place.
  await notesButton.click();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(notes).toHaveValue('Soon after training');
  await expectTotals(page);
  // "2.200" could be read as 2200 or as 2.2, so the form has to refuse it instead of choosing one.
  // The plan stays open and unsaved, and the target is then corrected.
  await plan.getByLabel('Target CALS').fill('2.200');
  await plan.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Please enter a valid amount such as 1250, not "2.200"')).toBeVisible();
  await plan.getByLabel('Target CALS').fill('500');
  await plan.getByLabel('Target CALS').blur();
  const total = (await numbers(plan.locator('app-plan-summary .sum .figures > .cell')))[0] ?? 0;
  // The expected text is built like the app's own. The limit of three decimals also removes the
  // noise of the subtraction: a total of 612.35 would leave "-112.35".
  const rest = (500 - total).toLocaleString('en', { maximumFractionDigits: 3 });
  await expect(plan.getByText(`REMAINING ${rest}`)).toHaveClass(/below/);

  await plan.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Nutrition plan has been created')).toBeVisible();
  await page.getByRole('button', { name: 'Race day & after' }).click();
  // Six foods were added and the almonds removed, so five must come back when the stored plan is
  // opened.
  await expect(plan.locator('.food')).toHaveCount(5);
  await expectTotals(page);
  // The rows and their sum could both have changed in the same way when stored, which
  // `expectTotals` wouldn't notice. The calories are therefore also compared with those from
  // before saving.
  expect((await numbers(plan.locator('app-plan-summary .sum .figures > .cell')))[0]).toBe(total);
});

test('a custom food can be added, corrected and deleted while editing a plan', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/nutrition-planner');
  await page.getByRole('button', { name: 'Muscle gain' }).click();
  const plan = page.locator(PLAN);
  await plan.getByRole('button', { name: 'Edit nutrition plan' }).click();
  const snack = meal(page, 'Snack');
  const ball = snack.locator('.food', { hasText: 'Harbour protein balls - 75 g' });
  // 324 kcal for 75 g means 432 kcal per 100 g. The figures further down follow from this.
  await expect(ball).toContainText('324');
  // Tapping one of the trainer's own foods opens a menu instead of the quantity, so the entry has
  // to be chosen in a second step.
  const openOwn = async (name: string, entry: string) => {
    await page.locator(FOODS).getByRole('button', { name }).click();
    await page.getByRole('menuitem', { name: entry }).click();
  };

  await snack.getByRole('button', { name: '+ Food' }).click();
  await page.getByRole('tab', { name: 'My custom foods' }).click();
  await page.getByRole('button', { name: 'New custom food' }).click();
  const form = page.locator('app-nutrition-custom-food-form-modal');
  await form.getByLabel('Name').fill('Iced tea & lemon');
  // A single comma followed by one digit is taken as a decimal point. With 12.5 kcal per 100 g,
  // the 250 g added below must show 31.25.
  await form.getByLabel('Calories(Kcal)').fill('12,5');
  await form.getByRole('button', { name: 'Save' }).click();
  await openOwn('Iced tea & lemon', 'Add');
  const quantity = page.locator(QUANTITY);
  await expect(quantity.getByRole('textbox', { name: 'Quantity' })).toBeFocused();
  // Typed without clicking into the field, which is why its focus is checked first.
  await page.keyboard.type('250');
  await quantity.getByRole('button', { name: 'Save' }).click();
  await expect(snack.locator('.food', { hasText: 'Iced tea & lemon - 250 g' })).toContainText('31.25');

  await snack.getByRole('button', { name: '+ Food' }).click();
  await page.getByRole('tab', { name: 'My custom foods' }).click();
  await openOwn('Harbour protein balls', 'Edit');
  // Switching the reference amount to 50 converts the value on display: half of 432 is 216.
  await form.getByRole('combobox').selectOption('50');
  await expect(form.getByLabel('Calories(Kcal)')).toHaveValue('216');
  // 200 kcal per 50 g is 400 per 100 g, so the 75 g already in the plan must change from 324 to
  // 300.
  await form.getByLabel('Calories(Kcal)').fill('200');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(form).toHaveCount(0);
  await page.locator(FOODS).locator('app-page-header button').first().click();
  // The corrected food reaches the row of the plan that is still being edited, without opening the
  // plan again.
  await expect(ball).toContainText('300');
  await expectTotals(page);

  await snack.getByRole('button', { name: '+ Food' }).click();
  await page.getByRole('tab', { name: 'My custom foods' }).click();
  await openOwn('Harbour protein balls', 'Delete');
  await page.getByRole('button', { name: 'OK', exact: true }).click();
  await expect(page.getByText('Custom food item has been deleted')).toBeVisible();
  await page.locator(FOODS).locator('app-page-header button').first().click();
  // Deleting the food also takes it out of the open plan, and the total has to follow.
  await expect(ball).toHaveCount(0);
  await expectTotals(page);
});

test('late results for an amount or a search never replace newer ones', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/nutrition-planner');
  await page.getByRole('button', { name: 'New nutrition plan' }).click();
  await meal(page, 'Breakfast').getByRole('button', { name: '+ Food' }).click();
  const search = page.getByRole('searchbox');
  const foods = page.locator(FOODS);
  // The hold has to be in place before the search is typed. The closing quote in the pattern keeps
  // it from also catching the search for "apple".
  const found = await hold(page, '**/data/get/food_items/', '"search":"a"');
  await search.fill('a');
  // Only once the first request is on its way can its reply be the late one. Typing on too early
  // might mean that it is never sent.
  await found.isSent;
  await search.fill('apple');
  await expect(foods.locator('.row-title').first()).toHaveText('Apple');
  await found.release();
  // The held reply for "a" has now arrived after the one for "apple", and the list must still end
  // with the last match for "apple".
  await expect(foods.locator('.row-title').last()).toHaveText('Pineapple');

  await foods.getByRole('button', { name: 'Apple', exact: true }).click();
  const quantity = page.locator(QUANTITY);
  const amount = quantity.getByRole('textbox', { name: 'Quantity' });
  const calculated = '**/data/get/calculated_food_item/';
  // The comma after the 5 matters: without it, the request for 50 would be held as well.
  const five = await hold(page, calculated, '"amount":5,');
  await amount.fill('5');
  await five.isSent;
  await amount.fill('50');
  // 26 kcal for 50 g means 52 per 100 g. The late reply for 5 g must not replace this.
  await expect(quantity.getByText('26 kcal')).toBeVisible();
  await five.release();
  await expect(quantity.getByText('26 kcal')).toBeVisible();
  await amount.fill('1000.5');
  await expect(page.getByText('Please enter an amount of 1000 or less')).toBeVisible();
  // An amount above the limit is reported but not cut down to 1000, so the trainer can correct
  // what was typed.
  await expect(amount).toHaveValue('1000.5');
  // Saving waits for the nutrients.
  const requests: string[] = [];
  // Listening begins before the amount is entered, so that each request for 200 g is counted. A
  // request without a body counts as an empty text.
  page.on('request', (request) => requests.push(request.postData() ?? ''));
  const more = await hold(page, calculated, '"amount":200,');
  await amount.fill('200');
  // "Save" is pressed while the nutrients for 200 g are still held back. The food may only appear
  // with 104 kcal, twice the 52 for 100 g, and saving must use the pending request instead of
  // sending a second one.
  await quantity.getByRole('button', { name: 'Save' }).click();
  await more.release();
  await expect(meal(page, 'Breakfast').locator('.food')).toContainText('104');
  expect(requests.filter((body) => body.includes('"amount":200,'))).toHaveLength(1);
});

test('a stored amount is kept even if it would be unclear when typed', async ({ page, signIn, owner }) => {
  const [{ id: ingredient_id }] = await owner.get('food_items', {
    search: 'Blueberries',
    offset: 0,
    limit: 1,
  });
  // Stored through the service, because the form itself doesn't accept a new amount such as 1.125
  // in grams: it could also mean 1125.
  const meals = [{ name: 'Lunch', note: '', items: [{ ingredient_id, amount: 1.125 }] }];
  await owner.set('nutrition_plan', { name: 'Precise', note: '', target: {}, meal: meals });
  await signIn('owner@example.com', '/nutrition-planner');
  await page.getByRole('button', { name: 'Precise' }).click();
  await page.locator(PLAN).getByRole('button', { name: 'Edit' }).click();
  const food = page.locator(PLAN).getByRole('button', { name: 'Blueberries - 1.125 g' });
  await food.click();
  const quantity = page.locator(QUANTITY);
  const save = quantity.getByRole('button', { name: 'Save' });
  await quantity.getByRole('textbox', { name: 'Quantity' }).fill('2.125');
  await save.click();
  await expect(page.getByText('Please enter a number, such as 12.5')).toBeVisible();
  // The same kind of number is accepted here because it is the amount that was already stored.
  // Opening and saving a food unchanged must not fail.
  await quantity.getByRole('textbox', { name: 'Quantity' }).fill('1.125');
  await save.click();
  await expect(quantity).toHaveCount(0);
  await food.click();
  // "1.333" can't mean a thousand cups.
  await quantity.getByLabel('Unit').selectOption({ label: 'cup (148g)' });
  await quantity.getByRole('textbox', { name: 'Quantity' }).fill('1.333');
  await save.click();
  // The pattern leaves the amount open, so this locator finds the food both before and after its
  // next change.
  const cups = page.locator(PLAN).getByRole('button', { name: /Blueberries - .* cup/ });
  await expect(cups).toContainText('1.333 cup');
  await cups.click();
  // A comma works like the point here, so "2,125" cups becomes 2.125.
  await quantity.getByRole('textbox', { name: 'Quantity' }).fill('2,125');
  await save.click();
  await expect(cups).toContainText('2.125 cup');
});

test('a half-finished plan is restored after the phone has closed the app', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/nutrition-planner');
  const begin = () => page.getByRole('button', { name: 'New nutrition plan' }).click();
  await begin();
  const plan = page.locator(PLAN);
  await plan.getByLabel('Name', { exact: true }).fill('Cut short');
  await addFood(page, 'Lunch', 'blueb', 'Blueberries', '2', 'cup (148g)');
  // Nothing has been saved at this point. After the reload, the name and the food can only come
  // back from a draft.
  await page.reload();
  await begin();
  await expect(page.getByText('Unsaved nutrition plan')).toBeVisible();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(plan.getByLabel('Name', { exact: true })).toHaveValue('Cut short');
  await expect(meal(page, 'Lunch').locator('.food')).toContainText('Blueberries - 2 cup');
  await expectTotals(page);
  await plan.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('button', { name: 'Cut short' })).toBeVisible();
  await begin();
  // Wait for the new form first. The checks below expect emptiness, and would also pass before
  // anything had loaded.
  await expect(meal(page, 'Lunch')).toBeVisible();
  await expect(plan.getByLabel('Name', { exact: true })).toHaveValue('');
  await expect(page.getByText('Unsaved nutrition plan')).toHaveCount(0);
});

test('saving a plan keeps newer changes, and Back asks about a number being typed', async ({
  page,
  signIn,
  service,
}) => {
  await signIn('owner@example.com', '/nutrition-planner');
  const vegetarian = page.getByRole('button', { name: 'Vegetarian, 1,800 kcal' });
  // The app must have loaded the old version of the plan before the manager changes it, or there
  // would be nothing outdated to overwrite it with.
  await expect(vegetarian).toBeVisible();
  const manager = await new Visitor(service.url).signIn('manager@example.com');
  const plans: { id: string; name: string; target: { energy: number } }[] =
    await manager.get('nutrition_plans');
  // Found by the beginning of its name, as the rest of it is about to change.
  const id = plans.find(({ name }) => name.startsWith('Vegetarian'))?.id;
  const target = { energy: 1900, protein: 95 };
  await manager.set('nutrition_plan', { id, name: 'Vegetarian, 1,900 kcal', target });

  // Text entered while the meals couldn't be loaded mustn't become a draft without meals.
  await page.route('**/data/get/nutrition_plan_details/', (route) => route.abort(), { times: 1 });
  await vegetarian.click();
  const plan = page.locator(PLAN);
  await plan.getByRole('button', { name: 'Edit nutrition plan' }).click();
  await plan.getByLabel('Description (optional)').fill('No meat');
  // Waits long enough for a draft to be stored, so that its absence means something.
  await settle(page, DRAFT_PAUSE);
  expect(await storedDrafts(page)).not.toContain('No meat');
  // The route aborted a single request, so this attempt gets through. The 1900 shows that the
  // manager's version has replaced the outdated one.
  await plan.getByRole('button', { name: 'Try again' }).click();
  await expect(plan.getByLabel('Target CALS')).toHaveValue('1900');
  await expect(page.getByText('Unsaved nutrition plan')).toHaveCount(0);
  await plan.getByLabel('Target CALS').fill('1950');
  // The number is still being typed, as the field hasn't lost its focus. Going back must
  // nevertheless count it as a change.
  await page.goBack();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await page.getByRole('button', { name: 'Save for new assignments only' }).click();
  await expect(page.getByText('Nutrition plan has been updated')).toBeVisible();
  const after: typeof plans = await manager.get('nutrition_plans');
  // Only the energy typed here may differ. The name and the 95 g of protein are the manager's, and
  // would be lost if the app sent back what it had loaded at first.
  expect(after.find((other) => other.id === id)).toMatchObject({
    name: 'Vegetarian, 1,900 kcal',
    target: { energy: 1950, protein: 95 },
  });
});

test("a client's plan can be changed or moved for one day only", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openNutrition(page);
  const days = page.locator('app-nutrition-days').getByRole('button', { name: 'Lean and strong' });
  await expect(days).toHaveCount(13);
  const plan = page.locator(PLAN);
  await days.first().click();
  await plan.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await expect(plan.getByText('Edit nutrition plan')).toBeVisible();
  await plan.getByLabel('Name', { exact: true }).fill('Only today');
  await plan.getByRole('button', { name: 'Save' }).click();
  const question = page.locator('app-update-recurring-nutrition');
  // With the switch left off, the update is limited to the chosen day, so 12 of the 13 days keep
  // the old name.
  await expect(question.getByRole('switch')).not.toBeChecked();
  await question.getByRole('button', { name: 'Update' }).click();
  await expect(page.getByText('Nutrition plan has been updated')).toBeVisible();
  await expect(days).toHaveCount(12);

  await dayWith(page, 'Only today').click();
  await plan.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Shift assigned date' }).click();
  const form = page.locator('app-shift-assigned-date-nutrition-modal');
  await form.getByLabel('Assigned date').fill('2030-01-15');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Moved to new day')).toBeVisible();
  const moved = page.locator('app-nutrition-days section', { hasText: '15/01/2030' });
  // A list of texts must match completely, so the new day has to hold this one plan and nothing
  // else.
  await expect(moved.getByRole('button')).toHaveText(['Only today']);
});
