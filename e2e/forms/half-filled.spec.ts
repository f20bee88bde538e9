import { expect, test } from '../test.ts';

test('a half-filled form is left by no way back without a question', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.getByRole('button', { name: /^Aaliyah Brooks/ }).click();
  const form = page.locator('app-clients-client-form');
  const goal = form.getByLabel('What would you like to reach');
  const question = page.getByText('Would you like to save the changes?');
  const open = async () => {
    await page.getByRole('button', { name: 'Client Form' }).click();
    await form.getByRole('button', { name: 'Fill in client form submission' }).click();
    await expect(goal).toBeVisible();
  };

  await open();
  await form.getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/clients-setting/);

  await open();
  await goal.fill('A pull-up');
  // Playwright's own way back waits for the page that doesn't come.
  await page.evaluate(() => history.back());
  await expect(question).toBeVisible();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  // What is missing shows, and nothing is lost.
  await expect(form.getByText('Digital signature is empty')).toBeVisible();
  await expect(goal).toHaveValue('A pull-up');
  await form.getByRole('button', { name: 'Back' }).click();
  await expect(question).toBeVisible();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(page).toHaveURL(/clients-setting/);
});

test('new questions of the form are lost neither on the way back nor by a save of the other tab', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com', '/setting-menu');
  const setup = page.locator('app-setting-client-area');
  const question = page.getByText('Would you like to save the changes?');
  const questions = setup.locator('.question');
  await page.getByRole('button', { name: 'Settings' }).click();
  const open = async () => {
    await page.getByRole('button', { name: 'Client Area' }).click();
    await setup.getByRole('tab', { name: 'Client Form Setup' }).click();
    await expect(questions.first()).toBeVisible();
  };
  await open();
  const count = await questions.count();
  await setup.getByRole('button', { name: 'Add Question' }).click();
  await page.getByRole('menuitem', { name: 'Date Field' }).click();
  await expect(questions).toHaveCount(count + 1);
  await setup.getByRole('tab', { name: 'Settings' }).click();
  await setup.getByRole('button', { name: 'Save' }).click();
  await expect(question).toBeVisible();
  await page.locator('ion-alert').getByRole('button', { name: 'Close' }).click();
  await expect(question).toHaveCount(0);
  await page.evaluate(() => history.back());
  await expect(question).toBeVisible();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page).toHaveURL(/setting-menu/);
  await open();
  await expect(questions).toHaveCount(count + 1);
  await setup.getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/setting-menu/);
});
