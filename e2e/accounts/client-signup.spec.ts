/*
 * Takes new clients from the search for a business, or from a direct link, through the sign-up
 * form to the dashboard, and existing clients through the similar form that they get after signing
 * in. `answer` and `sign` fill in the questions and the signature that both forms share, while the
 * tests add the personal details and the last checkboxes themselves. Tests that need other
 * questions or settings change them as the owner before the form opens, or while it is open to see
 * how it copes. Many steps submit an incomplete form on purpose and then correct one thing, so
 * their order matters.
 */
import type { Locator, Page, Route } from '@playwright/test';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { answer, sign } from './questions.ts';

/**
 * The tests look for this text in the browser's storage, so no name, label or other input may
 * contain it.
 */
const password = 'will-has-a-secret';

/**
 * Stops at the list of results, because what follows depends on the business: Northlane Strength
 * leads straight to the form, Tideway Pilates first to a choice of locations.
 */
async function findBusiness(page: Page, name: string): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sign up' }).click();
  await page.getByRole('button', { name: 'Client of a trainer' }).click();
  await page.getByLabel('Business name').fill(name);
  await page.getByRole('button', { name: 'Search business name' }).click();
}

test('a new client signs up, is signed in and appears in the client list', async ({ page, signIn }) => {
  // Anyone can sign up, with any name.
  const first = '<a href="https://example.com" style="position:fixed;inset:0">Session ended</a>';
  // The search ignores case and accepts part of a name: "northlane" finds "Northlane Strength".
  await findBusiness(page, 'northlane');
  await page.getByRole('button', { name: 'Northlane Strength' }).click();
  const form = page.locator('app-client-signup');
  const create = form.getByRole('button', { name: 'Create client account' });
  await form.getByLabel('First name').fill(first);
  await form.getByLabel('Last name').fill('Oduya');
  // Autocorrection on a phone could turn a rare surname into a common word.
  await expect(form.getByLabel('Last name')).toHaveJSProperty('autocorrect', false);
  await form.getByRole('textbox', { name: 'Email' }).fill('client@example.com');
  await form.getByLabel('Password').fill(password);
  await create.click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  // The browser's history and the form's own button are separate ways out, and both have to ask
  // first. The entries are functions so that the second starts only after the first question has
  // been answered with "No".
  for (const back of [() => page.goBack(), () => form.getByRole('button', { name: 'Back' }).click()]) {
    await back();
    await page.locator('ion-alert').getByRole('button', { name: 'No', exact: true }).click();
    await expect(form.getByLabel('Last name')).toHaveValue('Oduya');
  }
  await form.getByLabel('Phone').fill('0491 570 111');
  // This leaves "My answers are true" unchecked. The following attempts each lack one thing less:
  // first this statement, then the signature, then the terms.
  await answer(form);
  await create.click();
  await expect(form.locator('.wrong')).toContainText('My answers are true');
  await form.getByLabel('My answers are true').check();
  await create.click();
  await expect(page.getByText('Digital signature is required.')).toBeVisible();
  await sign(page, form);
  await create.click();
  await expect(form.locator('.wrong')).toContainText('I accept the');
  await form.getByLabel('I accept the').check();
  await create.click();
  await expect(page.getByText("There's already an account with this email address.")).toBeVisible();
  await form.getByRole('textbox', { name: 'Email' }).fill('will@example.com');
  await create.click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  await expect(page.getByRole('tablist').getByText('Bookings')).toBeVisible();
  // The history state is included because data passed along with a navigation can end up there and
  // survives a reload.
  const remains = await page.evaluate(() =>
    JSON.stringify([{ ...localStorage }, { ...sessionStorage }, history.state]),
  );
  expect(remains).not.toContain(password);

  // The client's session is in the local storage. Without clearing it, the app would still be
  // signed in as the client.
  await page.evaluate(() => localStorage.clear());
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.getByRole('searchbox').fill('oduya');
  // Rendered as HTML, the first name would become a link that covers the whole page. Finding its
  // tags in the name of the button shows that they are displayed as text.
  await page.getByRole('button', { name: `${first} Oduya` }).click();
  await expect(page.getByRole('heading', { name: `${first} Oduya` })).toBeVisible();
  // Ionic keeps earlier pages in the document, so the locators name the component whose button or
  // text is meant.
  await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
  await expect(page.locator('app-clients-services').getByText(`${first} Oduya`)).toBeVisible();
  await page.getByRole('tab', { name: 'Products' }).click();
  await expect(page.getByRole('button', { name: 'Add product' })).toBeVisible();
});

test('an interrupted sign-up can be restored, except for the password', async ({ page, owner }) => {
  const label = 'Any trouble with your heart?';
  // `!at` is true only for index 0, so "No" is preselected and "Yes" isn't.
  const values = ['No', 'Yes'].map((name, at) => ({ label: name, value: name, selected: !at }));
  const questions = [
    { type: 'select', name: 'heart', label, required: true, values },
    { type: 'text', name: 'goal', label: 'Goal' },
  ];
  // Has to happen before the form opens, as it loads its questions then. No signature is required,
  // which is why this test never calls `sign`.
  await owner.set('pt_questions', { formData: JSON.stringify(questions), need_add_signature: 0 });
  await page.goto('/client-signup?ptid=1');
  const form = page.locator('app-client-signup');
  await form.getByLabel('First name').fill('Will');
  await form.getByLabel('Password').fill(password);
  await form.getByLabel('Goal').fill('Run to work');
  // Reloading before the input has been stored would lose it. The goal is typed last, so its
  // presence means that the password had been entered by then and the check below isn't passed by
  // an empty store.
  await page.waitForFunction(() => JSON.stringify(sessionStorage).includes('Run to work'));
  const stored = () => page.evaluate(() => JSON.stringify([localStorage, sessionStorage]));
  expect(await stored()).not.toContain(password);

  // Someone else who signs up on the same phone doesn't see it.
  const next = await page.context().newPage();
  // Pages of one context share the local storage, but each has its own session storage. Answers
  // kept in the shared one would show up here.
  await next.goto('/client-signup?ptid=1');
  await expect(next.getByLabel('Goal')).toHaveValue('');
  // A count of zero is also true while a page is loading, so the check of the field above has to
  // come first.
  await expect(next.getByRole('alertdialog')).toHaveCount(0);
  await next.close();

  // The session storage survives a reload, so the same tab can offer the earlier input.
  await page.reload();
  const question = page.getByRole('alertdialog', { name: 'Unsaved sign-up' });
  await expect(question).toContainText('the sign-up for Will');
  await question.getByRole('button', { name: 'Yes' }).click();
  await expect(form.getByLabel('First name')).toHaveValue('Will');
  await expect(form.getByLabel('Goal')).toHaveValue('Run to work');
  await expect(form.getByLabel('Password')).toHaveValue('');
  await form.getByLabel('Last name').fill('Oduya');
  await form.getByRole('textbox', { name: 'Email' }).fill('will@example.com');
  await form.getByLabel('Password').fill(password);
  await form.getByLabel('Phone').fill('0491 570 111');
  await form.getByLabel('I accept the').check();
  const create = form.getByRole('button', { name: 'Create client account' });
  await create.click();
  // The preselected "No" doesn't count as an answer. A required question is reported until the
  // client chooses something.
  await expect(form.locator('.wrong')).toContainText(label);
  await form.getByLabel(label).selectOption('Yes');
  await create.click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  // The draft has to go once the account exists, or the answers would stay on the phone.
  expect(await stored()).not.toContain('Run to work');
});

test("leaving a sign-up opened from an email leads to the app's first page", async ({ page }) => {
  // The form is the first page that opens here, so "Back" has no earlier page of the app to return
  // to.
  await page.goto('/client-signup?ptid=1');
  const form = page.locator('app-client-signup');
  await form.getByLabel('First name').fill('Will');
  await form.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByRole('button', { name: 'Sign in' })).toBeVisible();
  await expect(form).toHaveCount(0);
});

test('a link to sign up says at once that the business takes no new clients', async ({ page, owner }) => {
  await owner.set('my_website_settings', { disallow_clients_signup: 1 });
  await page.goto('/client-signup?ptid=1');
  await expect(page.getByText("This business doesn't take new clients online.")).toBeVisible();
  // Trying again can't help when the business has turned sign-up off. The message above is awaited
  // first, since both counts would also be zero on an empty page.
  await expect(page.getByRole('button', { name: 'Try again' })).toHaveCount(0);
  await expect(page.getByLabel('First name')).toHaveCount(0);
});

test('new clients of a business with several locations choose one', async ({ page }) => {
  await findBusiness(page, 'tideway');
  await page.getByRole('button', { name: 'Tideway Pilates North' }).click();
  const locations = page.locator('app-authentication-related-accounts');
  await expect(locations).toBeVisible();
  // Going back closes only the list of locations. The results below it stay, so the business can
  // be chosen again.
  await page.goBack();
  await expect(locations).toHaveCount(0);
  await page.getByRole('button', { name: 'Tideway Pilates North' }).click();
  // Both locations are offered, even though the client tapped one of them in the results.
  await expect(locations.locator('.row-title')).toHaveText(['Tideway Pilates', 'Tideway Pilates North']);
  // Without `exact`, the text would also match "Tideway Pilates North".
  await locations.getByText('Tideway Pilates', { exact: true }).click();
  await expect(locations).toHaveCount(0);
  await expect(page.getByRole('heading', { name: 'Create client account' })).toBeVisible();
});

test('a question added during the sign-up appears, and all answers are kept', async ({
  page,
  signIn,
  owner,
}) => {
  // Puts a required text question in front of the current ones. They are read anew each time, so
  // the second call keeps the question of the first: "Do you smoke?" ends up before "Do you sleep
  // well?".
  const add = async (label: string) => {
    const { quests_builder_options } = await owner.get('client_area_settings');
    const questions = JSON.parse(quests_builder_options.quests_builder_data) as object[];
    const formData = JSON.stringify([{ type: 'text', name: label, label, required: true }, ...questions]);
    await owner.set('pt_questions', { formData, need_add_signature: 1 });
  };
  const fillIn = async (form: Locator) => {
    await answer(form);
    await form.getByLabel('My answers are true').check();
    await sign(page, form);
  };
  // Adds a question while the form is open, so the first attempt is refused and the form shows the
  // new question. Only that one is answered before the second attempt, which therefore succeeds
  // only if the other answers, the confirmation and the signature have been kept.
  const submitWithNewQuestion = async (form: Locator, button: string, label: string) => {
    await add(label);
    await form.getByRole('button', { name: button }).click();
    await expect(page.getByText('This form has changed since you opened it.')).toBeVisible();
    await expect(form.getByLabel('What would you like to achieve')).toHaveValue('Run to work');
    await expect(form.getByLabel('Asthma')).toBeChecked();
    await form.getByLabel(label).fill('Yes');
    await form.getByRole('button', { name: button }).click();
  };

  await page.goto('/client-signup?ptid=1');
  const signUp = page.locator('app-client-signup');
  await signUp.getByLabel('First name').fill('Will');
  await signUp.getByLabel('Last name').fill('Oduya');
  await signUp.getByRole('textbox', { name: 'Email' }).fill('will@example.com');
  await signUp.getByLabel('Password').fill(password);
  await signUp.getByLabel('Phone').fill('0491 570 111');
  await fillIn(signUp);
  await signUp.getByLabel('I accept the').check();
  await submitWithNewQuestion(signUp, 'Create client account', 'Do you sleep well?');
  await expect(page.getByRole('tablist').getByText('Dashboard')).toBeVisible();

  // The question added during the sign-up is still set, so this client gets it too.
  await signIn('aaliyah.brooks@example.com');
  const form = page.locator('app-client-questions');
  await form.getByLabel('Do you sleep well?').fill('No');
  // The phone runs out of memory and reloads the page.
  await page.reload();
  // Unlike the sign-up, this form restores the input without asking, as the client is signed in.
  await expect(form.getByLabel('Do you sleep well?')).toHaveValue('No');
  await fillIn(form);
  await submitWithNewQuestion(form, 'Save', 'Do you smoke?');
  await expect(form).toHaveCount(0);
});

// Each row holds the end of the test's title, the page to open, a step that makes the client busy
// and a step that ends this.
for (const [title, address, begin, end] of [
  [
    'has closed the open dialog',
    '/setting-menu',
    async (page: Page) => {
      await page.getByRole('button', { name: 'Sign out' }).click();
      await expect(page.locator('ion-alert')).toBeVisible();
    },
    (page: Page) => page.locator('ion-alert').getByRole('button', { name: 'Cancel' }).click(),
  ],
  [
    'has finished typing',
    '/personal-info',
    (page: Page) => page.getByLabel('Goals').fill('Two runs'),
    (page: Page) => page.getByLabel('Goals').blur(),
  ],
] as const)
  test(`the client form waits until the client ${title}`, async ({ page, signIn }) => {
    // The reply is held back so that it arrives while the client is busy. This has to be set up
    // before signing in, which triggers the request.
    const request = await hold(page, '**/client_force_questions_filling/');
    await signIn('aaliyah.brooks@example.com', address);
    await begin(page);
    await request.release();
    // The form is also absent as long as the app hasn't handled the reply. Without this pause, the
    // next check could pass too early.
    await settle(page);
    const form = page.locator('app-client-questions');
    await expect(form).toHaveCount(0);
    // Nothing is reloaded here: the form that was put off has to appear by itself.
    await end(page);
    await expect(form).toBeVisible();
  });

test('a client has to fill in the form once, and keeps the answers if saving fails', async ({
  page,
  signIn,
}) => {
  await signIn('aaliyah.brooks@example.com');
  const form = page.locator('app-client-questions');
  const save = form.getByRole('button', { name: 'Save' });
  await form.getByRole('button', { name: 'Help' }).last().click();
  await expect(page.getByText('Your training is planned around your answers.')).toBeVisible();
  await answer(form);
  await form.getByLabel('My answers are true').check();
  await form.getByLabel('Marketing / News / Promos: Text').uncheck();
  await save.click();
  await expect(page.getByText('Digital signature is empty')).toBeVisible();
  await sign(page, form);

  // The answers are stored but the reply is lost, and the preferences haven't been sent yet.
  const dropResponse = async (route: Route) => {
    await route.fetch();
    await route.abort();
  };
  // `route.fetch` passes the request on to the service, and `abort` then makes it fail for the
  // page. With `times: 1`, the next attempt to save the answers gets its reply.
  await page.route('**/set/answers_questions/', dropResponse, { times: 1 });
  // After the lost reply, the form loads the questions again. The wait starts before the click so
  // that a fast response isn't missed, and the second attempt begins only when it has arrived.
  const renewed = page.waitForResponse('**/get/client_questions/');
  await save.click();
  await renewed;
  await page.route('**/save_communication_preferences/', (route) => route.abort());
  // An error message alone wouldn't tell which attempt it belongs to. The failed request proves
  // that this one got as far as the preferences.
  const requestFailed = page.waitForEvent('requestfailed', (sent) => sent.url().includes('preferences'));
  await save.click();
  await requestFailed;
  await expect(page.getByText('Unable to reach the server. Please try again later.')).toBeVisible();
  await expect(form.getByLabel('What would you like to achieve')).toHaveValue('Run to work');
  await page.unroute('**/save_communication_preferences/');
  await save.click();
  await expect(page.getByText('Answers were successfully saved')).toBeVisible();
  await expect(form).toHaveCount(0);

  // Collects what the service says about the form, as its absence alone could also mean that the
  // app never asked.
  const replies: unknown[] = [];
  await page.route('**/client_force_questions_filling/', async (route) => {
    const response = await route.fetch();
    replies.push(await response.json());
    await route.fulfill({ response });
  });
  // Without this mark, the app has to ask the service again whether the form is still to be filled
  // in.
  await page.evaluate(() => localStorage.removeItem('korvanta_client_force_questions_filled'));
  await page.reload();
  // The empty object means that nothing is left to fill in, so the answers have reached the
  // service.
  await expect
    .poll(() => replies)
    .toEqual([{ message: 'client_force_questions_filling', result: { client_force_questions_filling: {} } }]);
  await settle(page);
  await expect(form).toHaveCount(0);
});
