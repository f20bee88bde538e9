/*
 * Checks the expenses list and its form: recurring expenses, a long list, and categories that are
 * added or removed. The first test works through the screen alone, and the others prepare their
 * data through the service before signing in. Past and future expenses are kept apart by the tabs
 * and the filter, so the tests switch between these to see which ones a change has reached. The
 * list shows the latest date first, which the checks on the first row depend on.
 */
import { addDays, format } from 'date-fns';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';

/**
 * The date as the list prints it, with the day before the month, counted from today in local time.
 */
const shown = (days = 0) => format(addDays(new Date(), days), 'dd/MM/yyyy');

test('a recurring expense shows its next due date, and changes only affect later ones', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Finances').click();
  await page.getByRole('button', { name: 'Expenses' }).click();
  const list = page.locator('app-expenses');
  const towels = list.locator('app-expense-item', { hasText: 'Towel Service' });
  const form = page.locator('app-expense-modal');
  const amount = form.getByLabel('Amount');
  const save = form.getByRole('button', { name: 'Save' });

  await list.getByRole('button', { name: 'New expense' }).click();
  await expect(form.getByLabel('Category').locator('option:checked')).toHaveText('Cleaning');
  // Saved without an amount, which is refused with a message. The form stays open and is filled in
  // below.
  await save.click();
  await expect(page.getByText('Please input expense amount')).toBeVisible();
  await amount.fill('41.5');
  await form.getByLabel('Trainer').selectOption('No Trainer');
  await form.getByLabel('Supplier/Vendor').fill('Towel Service');
  await form.getByRole('switch', { name: 'Recurring expense' }).check();
  await expect(form.getByRole('switch', { name: 'No end date (endless)' })).toBeChecked();
  await save.click();
  await expect(page.getByText('Expense saved')).toBeVisible();
  await expect(towels).toHaveCount(1);
  // The parts are joined without spaces, because they are separate elements whose texts follow
  // each other directly.
  await expect(towels).toContainText(['$41.50', shown(), 'Supplier Towel Service'].join(''));

  await list.getByRole('tab', { name: 'Upcoming recurring expenses' }).click();
  // No interval was chosen, so this also shows the form's default: the next one is due in 7 days.
  await expect(towels).toContainText(`Next due ${shown(7)}`);
  await towels.getByRole('button').click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await expect(form.getByText('These changes will update all related recurring expenses.')).toBeVisible();
  await expect(form.getByRole('switch', { name: 'Recurring expense' })).toBeDisabled();
  await amount.fill('50');
  await save.click();
  await expect(towels).toContainText('$50.00');

  await list.getByRole('tab', { name: 'Expenses', exact: true }).click();
  // Today's expense was recorded before the change and keeps its amount. The new $50.00 applies
  // from the next one on.
  await expect(towels).toContainText('$41.50');
  // The default view leaves out later dates. With this filter a coming expense is listed too, and
  // is first because it is the latest.
  await list.getByLabel('Filter expenses').selectOption('all');
  await list.getByRole('searchbox').fill('towel');
  await expect(towels.first()).toContainText('$50.00');

  await list.getByRole('tab', { name: 'Upcoming recurring expenses' }).click();
  await expect(towels).toHaveCount(1);
  await towels.getByRole('button').click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await expect(page.locator('ion-alert')).toContainText('It will no longer be repeated. Past ones stay.');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Expense removed')).toBeVisible();
  await expect(towels).toHaveCount(0);
  await list.getByRole('tab', { name: 'Expenses', exact: true }).click();
  // Removing the recurrence takes away what was to come, while the expense recorded today remains.
  await expect(towels).toHaveCount(1);
});

test('an expense category can be added from the expense form', async ({ page, signIn, owner }) => {
  const { result } = await owner.set('expense_categories', { action: 'get' });
  const ids = result.map(({ id }: { id: string }) => id);
  // Starts without categories, so the form has nothing to select until one is added.
  await owner.set('expense_categories', { action: 'delete', ids });
  await signIn('owner@example.com', '/finances/expenses');
  await page.getByRole('button', { name: 'New expense' }).click();
  const form = page.locator('app-expense-modal');
  const category = form.getByLabel('Category').locator('option:checked');
  for (const name of ['Rent', 'Petrol']) {
    await form.getByRole('button', { name: 'Add category' }).click();
    await page.getByLabel('Expenses category name').fill(name);
    await page.getByRole('button', { name: 'Submit' }).click();
    // A new category is selected at once. The second round shows that it also replaces an earlier
    // choice.
    await expect(category).toHaveText(name);
  }
  // Added outside the form, so a newer category than the selected one exists. Giving up the dialog
  // must still leave the choice at 'Petrol'.
  await owner.set('expense_categories', { action: 'edit', name: 'Postage' });
  await form.getByRole('button', { name: 'Add category' }).click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(page.getByLabel('Expenses category name')).toHaveCount(0);
  await expect(category).toHaveText('Petrol');
  await form.getByLabel('Amount').fill('900');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Expense saved')).toBeVisible();
});

test('past and future expenses can be found among thousands', async ({ page, signIn, owner }) => {
  const { result } = await owner.set('expense_categories', { action: 'get' });
  const expense = { category_id: result[0].id, amount: 3, 'is-recurring': 1, is_unlimited_expense: 1 };
  // map also passes the index as a second argument, so dayAhead can't be given another parameter
  // without changing this call.
  const [first, last] = [-5000, 365].map(dayAhead);
  // Two single expenses, one far back and one a year ahead. The later key turns off the recurrence
  // that the spread brings in.
  for (const date of [first, last])
    await owner.set('expenses', { ...expense, date, 'is-recurring': 0, description: `Paper of ${date}` });
  // Two daily expenses over 3600 days make about 7200 past ones, and the old 'Paper' lies behind
  // them.
  const start = dayAhead(-3600);
  for (const description of ['Coffee', 'Milk'])
    await owner.set('expenses', { ...expense, date: start, repeatype: 'daily', description });

  await signIn('owner@example.com', '/finances/expenses');
  const list = page.locator('app-expenses');
  const rows = list.locator('app-expense-item');
  await expect(rows.first()).toContainText(shown());
  // Rows come in portions of 20, and scrolling to the last one loads the next 20.
  await expect(rows).toHaveCount(20);
  await rows.last().scrollIntoViewIfNeeded();
  await expect(rows).toHaveCount(40);

  await list.getByRole('searchbox').fill('paper of');
  // A list of patterns has to match the rows in number and order, so this also proves that the
  // coming one is hidden.
  await expect(rows).toHaveText([new RegExp(`Paper of ${first}`)]);
  await list.getByLabel('Filter expenses').selectOption('all');
  await expect(rows).toHaveText([new RegExp(`Paper of ${last}`), new RegExp(`Paper of ${first}`)]);
  // Returning to the tab clears the search.
  await list.getByRole('tab', { name: 'Upcoming recurring expenses' }).click();
  // Today's has been recorded already, so a daily expense is due again tomorrow.
  await expect(rows.filter({ hasText: 'Milk' })).toContainText(`Next due ${shown(1)}`);
  await list.getByRole('tab', { name: 'Expenses', exact: true }).click();
  await expect(rows.first()).toContainText(shown());
  await expect(list.getByRole('searchbox')).toHaveValue('');
});

test("an expense keeps its removed category, which new expenses can't use", async ({
  page,
  signIn,
  owner,
}) => {
  // Without an id, 'edit' creates a category and returns its id, which the expense and the removal
  // below need.
  const { result: category_id } = await owner.set('expense_categories', { action: 'edit', name: 'Flowers' });
  await owner.set('expenses', {
    date: dayAhead(),
    trainer_id: null,
    amount: 12,
    supplier: 'Fern',
    category_id,
  });
  // Removed after the expense was stored, so the expense refers to a category that is no longer
  // offered.
  await owner.set('expense_categories', { action: 'delete', ids: [category_id] });
  await signIn('owner@example.com', '/finances/expenses');
  const form = page.locator('app-expense-modal');
  await page.locator('.row', { hasText: 'Fern' }).getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await expect(form.locator('option:checked', { hasText: 'Flowers' })).toHaveCount(1);
  await form.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'New expense' }).click();
  // Has to come before the next check: an empty list that is still loading would also lack
  // 'Flowers'.
  await expect(form.locator('option', { hasText: 'Rent' })).toHaveCount(1);
  await expect(form.locator('option', { hasText: 'Flowers' })).toHaveCount(0);
});
