import { answer, sign } from '../accounts/questions.ts';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { pullDown } from '../app/pull-down.ts';
import { expect, test } from '../test.ts';

test('a half-filled form is left by no way back without a question', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.getByRole('button', { name: /^Aaliyah Brooks/ }).click();
  const form = page.locator('app-clients-client-form');
  const goal = form.getByLabel('What would you like to achieve');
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
  await form.getByRole('tab', { name: 'Attachments' }).click();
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

  // While it is being saved, the page is about to go by itself.
  await open();
  await answer(form);
  await form.getByLabel('My answers are true').check();
  await sign(page, form);
  await page.route('**/set/answers_questions/', async (route) => {
    // There and back again, as the page stays for now.
    await page.evaluate(async () => {
      const step = () => new Promise((done) => addEventListener('popstate', done, { once: true }));
      history.back();
      await step();
      await step();
    });
    await route.continue();
  });
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Answers were successfully saved')).toBeVisible();
  await expect(page).toHaveURL(/clients-setting/);
  await expect(question).toHaveCount(0);
});

test('who is signed out while a form is saved goes on from there', async ({ page, signIn, owner }) => {
  await owner.set('my_website_settings', { force_client_fill_questions: 0 });
  const client = 'aaliyah.brooks@example.com';
  await signIn(client, '/my-client-form');
  const form = page.locator('app-setting-client-form');
  const goal = form.getByLabel('What would you like to achieve');
  const begin = () => form.getByRole('button', { name: 'Fill in client form submission' }).click();
  await begin();
  await answer(form);
  await form.getByLabel('My answers are true').check();
  await sign(page, form);
  await goal.fill('Run to work by June');
  await page.route('**/set/answers_questions/', (route) => route.fulfill({ status: 401 }), { times: 1 });
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(form).toHaveCount(0);
  await signInByForm(page, client);
  await expect(page).toHaveURL(/dashboard/);

  await page.goto('/my-client-form');
  await begin();
  const question = page.getByText('You have unsaved changes to this client form');
  await expect(question).toBeVisible();
  // However late: a tap beside it would give up what was filled in.
  await page.waitForTimeout(1500);
  await page.mouse.click(195, 30);
  await page.waitForTimeout(500);
  await expect(question).toBeVisible();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(goal).toHaveValue('Run to work by June');
  await expect(form.getByLabel('Asthma')).toBeChecked();
  await sign(page, form);
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Answers were successfully saved')).toBeVisible();
  await page.getByRole('button', { name: 'Client Form' }).click();
  await expect(form.getByText('Run to work by June')).toBeVisible();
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
    await page.getByRole('button', { name: 'Client Area', exact: true }).click();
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

  // What is saved with a switch comes back, and leaves alone what was added after that.
  await setup.getByRole('switch', { name: 'Add Communication Preferences' }).uncheck();
  await expect(page.getByText('Changes have been saved')).toBeVisible();
  await setup.getByRole('button', { name: 'Add Question' }).click();
  await page.getByRole('menuitem', { name: 'Date Field' }).click();
  await setup.getByRole('tab', { name: 'Settings' }).click();
  const arrived = page.waitForResponse('**/get/client_area_settings/');
  await pullDown(page);
  await arrived;
  await setup.getByRole('tab', { name: 'Client Form Setup' }).click();
  await expect(questions).toHaveCount(count + 2);
  await setup.getByRole('button', { name: 'Save' }).click();
  await expect(page).toHaveURL(/setting-menu/);

  await open();
  await setup.getByRole('button', { name: 'Edit', exact: true }).click();
  const editor = page.locator('app-form-setup-modal');
  await editor.getByRole('textbox', { name: 'Label' }).fill('Sign here');
  await editor.getByRole('button', { name: 'Save' }).click();
  await setup.getByRole('tab', { name: 'Settings', exact: true }).click();
  await setup.getByRole('switch', { name: 'Hide Finances' }).check();
  await setup.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(setup.getByText('Client Logged In Area')).toBeVisible();
  await page.getByRole('button', { name: 'Yes', exact: true }).last().click();
  await expect(page.getByText('Client Area settings have been saved')).toBeVisible();
  await expect(page).toHaveURL(/setting-menu/);
  await expect(question).toHaveCount(0);
});
