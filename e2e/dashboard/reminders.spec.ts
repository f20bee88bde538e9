/*
 * Takes one reminder through its whole life on the dashboard of a signed-in owner: refused saves,
 * adding, an abandoned edit, highlighting and removal. The steps build on each other, since the
 * row added in the first half is the one edited, highlighted and removed in the second. The row
 * count frames it all, going from 4 to 5 and back to 4.
 */
import { expect, test } from '../test.ts';

test('reminders can be added, edited, highlighted and removed', async ({ page, signIn }) => {
  // The date checks below depend on this clock: the form must offer 2026-03-10 as today, and
  // 2026-03-09 must be refused as past.
  await page.clock.setFixedTime('2026-03-10T23:30:00');
  await signIn('owner@example.com');
  await page.getByRole('tab', { name: 'Reminders' }).click();
  const list = page.locator('app-dashboard-reminders');
  const rows = list.locator('.row');
  await expect(rows).toHaveCount(4);
  await list.getByRole('button', { name: 'New reminder' }).click();

  const form = page.locator('app-reminder');
  const [day, text, save] = [
    form.locator('#reminder-form-date'),
    form.getByLabel('Reminder text'),
    form.getByRole('button', { name: 'Save' }),
  ];
  await expect(day).toHaveValue('2026-03-10');
  await save.click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  // The markup must be shown as plain text, so the new row is later checked for having no img
  // element.
  await text.fill('Towels <img src=x> & water');
  await day.fill('2026-03-09');
  await save.click();
  await expect(page.getByText('Reminder date must not be earlier than today')).toBeVisible();
  await day.fill('2026-03-10');
  await save.click();
  await expect(page.getByText('Reminder has been added')).toBeVisible();
  await expect(rows).toHaveCount(5);
  const row = rows.filter({ hasText: 'Towels' });
  await expect(row).toContainText('10 March, Tuesday');
  await expect(row.locator('img')).toHaveCount(0);

  // Leaving without saving changes nothing.
  const act = async (name: string) => {
    // The menu button is looked up in the row, but the menu item in the whole page.
    await row.getByRole('button', { name: 'Actions' }).click();
    await page.getByRole('menuitem', { name, exact: true }).click();
  };
  await act('Edit');
  await text.fill('Never mind');
  await form.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(row).toBeVisible();
  await expect(list.getByText('Never mind')).toHaveCount(0);

  await act('Highlight');
  await expect(page.getByText('Reminder has been highlighted')).toBeVisible();
  await expect(row).toHaveClass(/starred/);
  await act('Unhighlight');
  await expect(row).not.toHaveClass(/starred/);

  await row.getByRole('button', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText(/reminder removed/)).toBeVisible();
  await expect(rows).toHaveCount(4);
});
