/*
 * Checks that input in an unfinished form isn't lost by leaving it, by an ended session or by a
 * reload. The ways out are the app's own button and the browser's history, and both must lead to
 * the same question when something has changed. "Yes" saves, "No" discards, and a form without
 * changes closes silently. The tests look at the page's address to tell whether it was really
 * left, and open the form again to see what was kept.
 */
import { answer, sign } from '../accounts/questions.ts';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { pullDown } from '../app/pull-down.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

test('every way back from a half-filled form asks first', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.getByRole('button', { name: /^Aaliyah Brooks/ }).click();
  const form = page.locator('app-clients-client-form');
  const goal = form.getByLabel('What would you like to achieve');
  const question = page.getByText('Would you like to save the changes?');
  // Starts at the client's page and ends once the first field is visible, so that each round
  // begins with a loaded form.
  const open = async () => {
    await page.getByRole('button', { name: 'Client Form' }).click();
    await form.getByRole('button', { name: 'Fill in client form submission' }).click();
    await expect(goal).toBeVisible();
  };

  await open();
  // Nothing was entered, so going back must not ask.
  await form.getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/clients-setting/);

  await open();
  await goal.fill('A pull-up');
  // The change is on one tab and the way back starts on the other, so the question has to cover
  // both.
  await form.getByRole('tab', { name: 'Attachments' }).click();
  // Playwright's `goBack` would wait for a page that never loads.
  await page.evaluate(() => history.back());
  await expect(question).toBeVisible();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  // The missing field is marked, and the input is kept.
  await expect(form.getByText('Digital signature is empty')).toBeVisible();
  await expect(goal).toHaveValue('A pull-up');
  // The failed save left the changes unsaved, so going back asks again. "No" gives them up.
  await form.getByRole('button', { name: 'Back' }).click();
  await expect(question).toBeVisible();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(page).toHaveURL(/clients-setting/);

  // No question while saving, as the page closes by itself afterwards.
  await open();
  await answer(form);
  await form.getByLabel('My answers are true').check();
  await sign(page, form);
  // The handler holds the request back while it goes through the history, so the page is certain
  // to be saving at that moment. Only then does the request continue.
  await page.route('**/set/answers_questions/', async (route) => {
    // Two steps, as the page cancels the first and returns.
    await page.evaluate(async () => {
      // Each step is one `popstate` event. Listening after `history.back()` is early enough, as
      // the browser fires the event later and not during the call.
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
  // A question raised during the save would still be open here.
  await expect(question).toHaveCount(0);
});

test('a form can be continued after the session ended while saving', async ({ page, signIn, owner }) => {
  // Set before the client signs in, as signing in again further down has to end at the dashboard
  // and not at the form.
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
  // Replaces the goal with a text of its own, which can be recognised in the draft and in the
  // saved form.
  await goal.fill('Run to work by June');
  // The first save is answered as if the session had ended. The app leaves the form, and the
  // client has to sign in again.
  await page.route('**/set/answers_questions/', (route) => route.fulfill({ status: 401 }), { times: 1 });
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(form).toHaveCount(0);
  await signInByForm(page, client);
  await expect(page).toHaveURL(/dashboard/);

  // This loads the whole app anew, so the draft can't just come from the page's memory.
  await page.goto('/my-client-form');
  await begin();
  const question = page.getByText('You have unsaved changes to this client form');
  await expect(question).toBeVisible();
  // A tap outside must never close the question, as the draft would be lost. Such taps only count after one inside.
  await question.click();
  await page.mouse.click(195, 30);
  // Gives the question time to close if the tap did that. Otherwise "Yes" might be clicked just
  // before it disappeared.
  await settle(page);
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(goal).toHaveValue('Run to work by June');
  // Ticked boxes come back as well as text, but the form is signed again before it is saved.
  await expect(form.getByLabel('Asthma')).toBeChecked();
  await sign(page, form);
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Answers were successfully saved')).toBeVisible();
  await page.getByRole('button', { name: 'Client Form' }).click();
  await expect(form.getByText('Run to work by June')).toBeVisible();
});

test('new questions survive going back and saving the other tab', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/setting-menu');
  const setup = page.locator('app-setting-client-area');
  const question = page.getByText('Would you like to save the changes?');
  const questions = setup.locator('.question');
  await page.getByRole('button', { name: 'Settings' }).click();
  // Used again after each save, as saving leads back to the menu. It waits for a first question
  // because `count` doesn't wait.
  const open = async () => {
    await page.getByRole('button', { name: 'Client Area', exact: true }).click();
    await setup.getByRole('tab', { name: 'Client Form Setup' }).click();
    await expect(questions.first()).toBeVisible();
  };
  await open();
  // Later numbers are relative to this one, so the test doesn't depend on how many questions there
  // are at the start.
  const count = await questions.count();
  await setup.getByRole('button', { name: 'Add Question' }).click();
  await page.getByRole('menuitem', { name: 'Date Field' }).click();
  await expect(questions).toHaveCount(count + 1);
  await setup.getByRole('tab', { name: 'Settings' }).click();
  // Saving this tab would leave the page while the other one has an unsaved question, so the app
  // asks.
  await setup.getByRole('button', { name: 'Save' }).click();
  await expect(question).toBeVisible();
  // "Close" stays on the page and keeps the question. The alert must be gone before going back, or
  // the old one could be taken for the new.
  await page.locator('ion-alert').getByRole('button', { name: 'Close' }).click();
  await expect(question).toHaveCount(0);
  await page.evaluate(() => history.back());
  await expect(question).toBeVisible();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page).toHaveURL(/setting-menu/);
  await open();
  // Opened anew, the page shows the added question, so "Yes" has stored it.
  await expect(questions).toHaveCount(count + 1);

  // Reloading questions saved with a switch keeps those added since.
  await setup.getByRole('switch', { name: 'Add Communication Preferences' }).uncheck();
  // The switch has been saved before the next question is added, which makes that question newer
  // than the saved ones.
  await expect(page.getByText('Changes have been saved')).toBeVisible();
  await setup.getByRole('button', { name: 'Add Question' }).click();
  await page.getByRole('menuitem', { name: 'Date Field' }).click();
  await setup.getByRole('tab', { name: 'Settings' }).click();
  // Waiting for the reply starts before the pull. Counting too early would see the old list and
  // prove nothing about the reload.
  const arrived = page.waitForResponse('**/get/client_area_settings/');
  await pullDown(page);
  await arrived;
  await setup.getByRole('tab', { name: 'Client Form Setup' }).click();
  // One question was saved in the first round and one is still unsaved, which makes two more than
  // at the start.
  await expect(questions).toHaveCount(count + 2);
  await setup.getByRole('button', { name: 'Save' }).click();
  await expect(page).toHaveURL(/setting-menu/);

  await open();
  await setup.getByRole('button', { name: 'Edit', exact: true }).click();
  const editor = page.locator('app-form-setup-modal');
  await editor.getByRole('textbox', { name: 'Label' }).fill('Sign here');
  await editor.getByRole('button', { name: 'Save' }).click();
  await setup.getByRole('tab', { name: 'Settings', exact: true }).click();
  // Both tabs now have a change of their own: the label on one and this switch on the other.
  await setup.getByRole('switch', { name: 'Hide Finances' }).check();
  await setup.getByRole('button', { name: 'Back' }).click();
  // Going back asks about each change by itself. The first is discarded and the second saved.
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(setup.getByText('Client Logged In Area')).toBeVisible();
  // The first alert may still be closing, so the last "Yes" is the one of the newer question.
  await page.getByRole('button', { name: 'Yes', exact: true }).last().click();
  await expect(page.getByText('Client Area settings have been saved')).toBeVisible();
  await expect(page).toHaveURL(/setting-menu/);
  await expect(question).toHaveCount(0);
});
