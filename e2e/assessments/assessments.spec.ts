/*
 * Tests assessments from both sides: the business that measures its clients, and a client who
 * looks at the results. Much of it is about timing, such as an app that closes in the middle of
 * something, or replies that fail or come late. `hold` keeps a request waiting until it is
 * released, so the order of events doesn't depend on the speed of the machine.
 */
import type { Page } from '@playwright/test';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';

/**
 * Expects the search for clients to be open in a modal. A label can match more than the field
 * itself, so `and` narrows it to the input. Once the modal has gone, the next steps act on the
 * page beneath it.
 */
async function choose(page: Page, name: string): Promise<void> {
  await page.getByLabel('Search client').and(page.locator('input')).fill(name);
  await page.locator('ion-modal').getByRole('button', { name }).click();
  await expect(page.locator('ion-modal')).toHaveCount(0);
}

/**
 * Needs the tab bar on screen, as it is after signing in or after `goto('/')`.
 */
async function openAssessments(page: Page, name: string): Promise<void> {
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Assessments' }).click();
  await choose(page, name);
}

test('a client is measured step by step, and nothing is lost if the app closes', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openAssessments(page, 'Aaliyah Brooks');
  const list = page.locator('app-client-assessments');
  const form = page.locator('app-assessment');
  await list.getByRole('button', { name: 'New assessment' }).click();
  // Typed with a decimal comma, but counted as 64.5, which is what the list shows after saving.
  await form.getByLabel('Weight').fill('64,5');
  // Enter moves on to the next field, so the 166 lands there without a click.
  await page.keyboard.press('Enter');
  await page.keyboard.type('166');
  await page.keyboard.press('Enter');
  await form.getByRole('button', { name: 'Calculate BMI' }).click();
  // With 166 as the height in centimetres, 64.5 / (1.66 × 1.66) is 23.4.
  await expect(form.getByLabel('BMI').and(page.locator('input'))).toHaveValue('23.4');
  await form.getByRole('button', { name: 'Calculate body fat %' }).click();
  // Body fat can't be calculated yet, and the message names the skin folds that it still needs.
  await expect(form.getByText('first enter data for skin folds: Chest, Midaxillary, Tricep')).toBeVisible();

  await form.getByRole('tab', { name: 'Skin folds' }).click();
  await form.getByLabel('Chest').click();
  // Enter leads from one skin fold to the next, so the order of the values matters. They add up to
  // 92.5.
  for (const value of ['10', '12', '12.5', '8', '15', '20', '15']) {
    await page.keyboard.type(value);
    await page.keyboard.press('Enter');
  }
  await expect(form.getByLabel('Skin Fold Total')).toHaveValue('92.5');

  // The user goes back while typing a value, and then the phone closes the app.
  await form.getByLabel('Suprailiac').fill('16');
  await page.goBack();
  await expect(form).toHaveCount(0);
  // Loads the app anew, so whatever was only in memory is gone and the draft has to come from
  // somewhere that lasts.
  await page.goto('/');
  await openAssessments(page, 'Aaliyah Brooks');
  // No question about the draft appears if the user has gone back before the form has loaded.
  const loading = await hold(page, '**/get/get_one_assessment/');
  await list.getByRole('button', { name: 'New assessment' }).click();
  await form.getByRole('button', { name: 'Back' }).click();
  await expect(form).toHaveCount(0);
  await loading.release();
  // The short visit before must not have used up the draft: this time the question about it has to
  // appear.
  await list.getByRole('button', { name: 'New assessment' }).click();
  await expect(page.getByText('You have unsaved changes to the assessment for Aaliyah Brooks')).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await form.getByRole('tab', { name: 'Skin folds' }).click();
  // This value was never confirmed with Enter, but the draft has it all the same.
  await expect(form.getByLabel('Suprailiac')).toHaveValue('16');
  await form.getByLabel('Thigh').fill('15');
  await form.getByRole('tab', { name: 'Info' }).click();
  await form.getByRole('button', { name: 'Calculate body fat %' }).click();
  // Accepts any figure from 10 up to 30 that has decimals.
  await expect(form.getByLabel('Body fat').and(page.locator('input'))).toHaveValue(/^[12]\d\.\d+$/);

  await form.getByLabel('Gender').selectOption('Female');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Assessment has been added')).toBeVisible();
  // The newest assessment is the first row of the list, but the last point in the chart.
  await expect(list.locator('.row').first()).toContainText('64.5 kg');
  await expect(list.locator('app-figures-chart .value').last()).toHaveText('64.5');
  // Counted before the second save. Afterwards there has to be one more row, while the chart still
  // has this many points. That works only as long as each of these rows has a weight.
  const measured = await list.locator('.row').count();
  await list.getByRole('button', { name: 'New assessment' }).click();
  // Once saved, the draft no longer fills the form, but the gender is carried over.
  await expect(form.getByLabel('Weight')).toHaveValue('');
  await expect(form.getByLabel('Gender')).toHaveValue('Female');

  // A BMI calculated from the old weight is cleared when the weight changes.
  await form.getByRole('button', { name: 'Use previous measurements' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  const bmi = form.getByLabel('BMI').and(page.locator('input'));
  await expect(bmi).toHaveValue('23.4');
  await form.getByLabel('Weight').fill('66');
  await page.keyboard.press('Enter');
  await expect(bmi).toHaveValue('');
  // Clearing the BMI must not touch the weight that was just typed.
  await expect(form.getByLabel('Weight')).toHaveValue('66');
  // An assessment without a weight has no point in the chart, but its other values can still be copied.
  await form.getByLabel('Weight').fill('');
  await form.getByRole('tab', { name: 'Skin folds' }).click();
  await form.getByLabel('Abdominal').fill('');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(list.locator('.row')).toHaveCount(measured + 1);
  await expect(list.locator('app-figures-chart .value')).toHaveCount(measured);
  await list.getByRole('button', { name: 'New assessment' }).click();
  await expect(form.getByRole('button', { name: 'Use previous measurements' })).toBeVisible();
});

test('a new assessment warns if the last one may have been saved as the app closed', async ({
  page,
  signIn,
}) => {
  const form = page.locator('app-assessment');
  const openNew = async () => {
    await openAssessments(page, 'Aaliyah Brooks');
    await page.getByRole('button', { name: 'New assessment' }).click();
  };
  await signIn('owner@example.com');
  await openNew();
  await form.getByLabel('Weight').fill('64.5');
  const held = await hold(page, '**/data/set/assessment/');
  await form.getByRole('button', { name: 'Save' }).click();
  // The request has to be on its way before the app is loaded again. Otherwise the save may not
  // have begun, and there would be no doubt about whether it arrived.
  await held.isSent;
  await page.goto('/');
  await openNew();
  await expect(page.getByRole('alertdialog')).toContainText(
    'The assessment for Aaliyah Brooks may already have been saved',
  );
  // Without `exact`, the name would match any button that has "no" somewhere in its text. After
  // this answer, the form starts empty.
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(form.getByLabel('Weight')).toHaveValue('');
});

test('a custom field can be added once the units have loaded', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openAssessments(page, 'Aaliyah Brooks');
  // The refusal comes as an ordinary reply with `error` set, not as a failed request.
  const refused = { json: { error: true, message: 'Not today' } };
  // Only the first request is refused, so "Try again" gets past this route.
  await page.route('**/get/get_assessment_measurements/', (route) => route.fulfill(refused), { times: 1 });
  await page.locator('app-client-assessments .row').first().click();
  const form = page.locator('app-assessment');
  await expect(form.getByText('Unable to load the field types.')).toBeVisible();
  await form.getByRole('button', { name: 'Try again' }).click();
  await form.getByRole('tab', { name: 'Custom fields' }).click();
  await form.getByRole('button', { name: 'Add custom field' }).click();
  await expect(page.getByLabel('Field type').locator('option')).not.toHaveCount(0);
});

test('a time such as 23:40 is refused in a custom field, not saved as 23', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openAssessments(page, 'Aaliyah Brooks');
  await page.locator('app-client-assessments').getByRole('button', { name: 'New assessment' }).click();
  const form = page.locator('app-assessment');
  await form.getByRole('tab', { name: 'Custom fields' }).click();
  const plank = form.getByLabel('Plank');
  await plank.fill('23:40');
  // Saving from another tab shows that the check also covers fields outside the open one.
  await form.getByRole('tab', { name: 'Girth' }).click();
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Please enter a valid amount such as 12.5, not "23:40"')).toBeVisible();
  // What was typed stays in the field, so that the user can correct it.
  await expect(plank).toHaveValue('23:40');
});

test("a client's late results never appear under another client's name", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  // Holds up only the first client's results: the second client's rows appear while this one is
  // still waiting.
  const late = await hold(page, '**/get/assessments/');
  await openAssessments(page, 'Kenji Watanabe');
  const list = page.locator('app-client-assessments');
  await expect(list.getByRole('heading', { name: 'Kenji Watanabe' })).toBeVisible();
  await list.getByRole('button', { name: 'Choose a client' }).click();
  await choose(page, 'Noor Haddad');
  // These rows have to be there before the release, so that the first client's reply is the last
  // to arrive.
  await expect(list.locator('.row')).toHaveText([/66\.3 kg/]);
  await late.release();
  await expect(list.locator('.row')).toHaveText([/66\.3 kg/]);
  await expect(list.locator('app-figures-chart .value')).toHaveText(['66.3']);
});

test('clients see their assessments in a chart, and can correct their birthday', async ({ page, signIn }) => {
  // Counts the attempts to load the client, each of which is cut off: one for each of the two
  // pages, and a third when the age is tapped.
  let cutOff = 0;
  await page.route('**/get/clients/', (route) => {
    cutOff += 1;
    return route.abort();
  });
  await signIn('client@example.com');
  await page.getByRole('tablist').getByText('Training').click();
  const menu = page.locator('app-others-menu');
  // A list of patterns also checks the number and order of the buttons, so a fourth one would fail
  // here.
  await expect(menu.locator('app-menu-list button')).toHaveText([/Workout/, /Nutrition/, /Assessments/]);
  // On a slow phone, the page may only get its width after the values have loaded.
  const hiding = await page.addStyleTag({ content: 'app-figures-chart { display: none !important }' });
  await menu.getByRole('button', { name: 'Assessments' }).click();
  const list = page.locator('app-my-assessments');
  const latest = list.locator('app-figures-chart .value').last();
  // The text can be read even while the chart is hidden, so this waits for the values before the
  // chart gets its width.
  await expect(latest).toHaveText('70.4');
  await hiding.evaluate((style) => (style as HTMLElement).remove());
  await expect(latest, 'the chart opens at the latest figures').toBeInViewport();
  await list.locator('.row').first().click();
  const view = page.locator('app-my-assessment');
  await expect(view.getByText('Left knee pain-free.')).toBeVisible();
  // The birthday can't be edited until it has loaded. Both pages have already tried to load it.
  await expect.poll(() => cutOff).toBe(2);
  await view.locator('.age').click();
  await expect.poll(() => cutOff).toBe(3);
  await expect(page.getByText('Unable to reach the server.')).toBeVisible();
  // From here on the request gets through, so the next tap can open the birthday.
  await page.unroute('**/get/clients/');
  await view.locator('.age').click();
  const birthday = page.locator('app-edit-client-info-modal');
  // A digit at the start shows that the date was filled in before the form could be edited.
  await expect(birthday.getByLabel('Birthday')).toHaveValue(/^\d/);
  // Going back closes only the modal. The assessment stays open beneath it, and its age can be
  // tapped again.
  await page.goBack();
  await expect(birthday).toHaveCount(0);
  await view.locator('.age').click();
  await birthday.getByLabel('Birthday').fill('2000-01-01');
  await birthday.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText("Client's info has been changed!")).toBeVisible();
  await view.getByRole('tab', { name: 'Girth' }).click();
  await expect(view.getByText('WHR')).toBeVisible();
  // Each step back leads up one level, from the assessment to the list and from there to the menu.
  await view.getByRole('button', { name: 'Back' }).click();
  await list.getByRole('button', { name: 'Back' }).click();
  await expect(menu).toBeVisible();
});
