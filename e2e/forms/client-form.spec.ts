/*
 * Follows the client form from its design by the business to the answers that the business reads,
 * and covers the signature pad and the sign-up fields as well. Most steps change what is stored,
 * and later steps read it back under another account or after a reload, so they can't be
 * reordered. Failed requests are simulated for a single call, which lets the same button be tried
 * again right after. Messages are awaited before moving on, as they show that a change has been
 * stored.
 */
import type { Page } from '@playwright/test';
import { answer, sign } from '../accounts/questions.ts';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { moveUp } from '../move-up.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const CLIENT = 'aaliyah.brooks@example.com';
const SETUP = '/setting-client-area?tab=CLIENT_FORM_SETUP_TAB';

/**
 * Needs a signed-in business with the tab bar in view. The name is a pattern because the client's
 * button can hold more text than the name, so callers anchor it at the start.
 */
async function openClientForm(page: Page, name: RegExp): Promise<void> {
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.getByRole('button', { name }).click();
  await page.getByRole('button', { name: 'Client Form' }).click();
}

test('a form is designed, filled in and signed on phones, and read by the trainer', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com', '/setting-menu');
  await page.getByRole('button', { name: 'Settings' }).click();
  await page.getByRole('button', { name: 'Client Area' }).click();
  const setup = page.locator('app-setting-client-area');
  await setup.getByRole('tab', { name: 'Client Form Setup' }).click();
  // The menu is searched for on the whole page, not inside `setup`.
  const inMenu = (name: string) => page.getByRole('menuitem', { name }).click();
  const editor = page.locator('app-form-setup-modal');
  await setup.getByRole('switch', { name: 'Force all clients' }).uncheck();
  // This switch saves by itself, without the Save button. Its message is awaited before the form
  // is reset.
  await expect(page.getByText('Changes have been saved')).toBeVisible();
  await setup.getByRole('button', { name: 'Reset Form' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  const questions = setup.locator('.question');
  // The numbering below relies on an empty form: the first question added is "Question 1", the
  // next "Question 2".
  await expect(questions).toHaveCount(0);

  await setup.getByRole('button', { name: 'Add Question' }).click();
  await inMenu('Text Area');
  await setup.getByRole('button', { name: 'Question 1' }).click();
  await inMenu('Edit');
  await editor.getByRole('switch', { name: 'Required' }).check();
  await editor.getByRole('textbox', { name: 'Label' }).fill('What hurts?');
  await editor.getByRole('button', { name: 'Save' }).click();
  await setup.getByRole('button', { name: 'Add Question' }).click();
  await inMenu('Radio Group');
  await setup.getByRole('button', { name: 'Question 2' }).click();
  await inMenu('Edit');
  await editor.getByRole('textbox', { name: 'Label' }).fill('Coffee or tea?');
  await editor.getByRole('textbox', { name: 'Option 1' }).fill('Coffee & cake');
  await editor.getByRole('textbox', { name: 'Option 2' }).fill('Tea');
  // A new radio group comes with a third option, which isn't needed here.
  await editor.getByRole('button', { name: 'Remove Option 3' }).click();
  // Going back with changes asks first, and "Yes" keeps them. Opening the same question again and
  // changing nothing must close the editor without asking.
  await editor.getByRole('button', { name: 'Back' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Yes' }).click();
  await expect(editor).toHaveCount(0);
  await setup.getByRole('button', { name: 'Question 2' }).click();
  await inMenu('Edit');
  await editor.getByRole('button', { name: 'Back' }).click();
  await expect(editor).toHaveCount(0);
  await setup.getByRole('button', { name: 'Change order' }).click();
  await moveUp(page);
  // An array in `toContainText` has to match in order, so this proves that the second question is
  // now the first.
  await expect(questions).toContainText(['Coffee or tea?', 'What hurts?']);
  // The first save never arrives. The new order must still be on the page, so that the second save
  // can store it.
  await page.route('**/set/pt_questions/', (route) => route.abort(), { times: 1 });
  await setup.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Unable to reach the server.')).toBeVisible();
  await expect(questions).toContainText(['Coffee or tea?', 'What hurts?']);
  await setup.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Client Area settings have been saved')).toBeVisible();
  await expect(page).toHaveURL(/setting-menu/);

  await signIn(CLIENT, '/setting-menu');
  await page.getByRole('button', { name: 'Client Form' }).click();
  const form = page.locator('app-setting-client-form');
  await form.getByRole('button', { name: 'Fill in client form submission' }).click();
  await form.getByRole('radio', { name: 'Tea' }).check();
  await form.getByRole('button', { name: 'Save' }).click();
  // The signature is asked for first. Once it is there, the missing required answer is reported
  // and its field is marked.
  await expect(form.getByText('Digital signature is empty')).toBeVisible();
  await sign(page, form);
  await expect(form.getByText('Please enter all fields')).toBeVisible();
  await expect(form.getByLabel('What hurts?')).toHaveAttribute('aria-invalid', 'true');
  // The line break and the tags are there on purpose: the answer must be shown as it was typed,
  // with the tags as text and not as bold type. Both the client's and the trainer's view are
  // checked for it.
  await form.getByLabel('What hurts?').fill('The left knee.\nSometimes <b>both</b>.');
  await form.getByLabel('Marketing / News / Promos: Text').uncheck();
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Answers were successfully saved')).toBeVisible();
  await expect(page).toHaveURL(/setting-menu/);
  await page.getByRole('button', { name: 'Client Form' }).click();
  await expect(form.getByText('Sometimes <b>both</b>.')).toBeVisible();

  await signIn('owner@example.com');
  await openClientForm(page, /^Aaliyah Brooks/);
  const read = page.locator('app-clients-client-form');
  // The chosen "Tea" comes before "Coffee & cake", although it was entered as the second option.
  // The `s` flag lets the dot match line breaks too, and the array allows exactly these two
  // questions.
  await expect(read.locator('question')).toHaveText([
    /Coffee or tea\?\s*TeaCoffee & cake/,
    /What hurts\?.*The left knee\.\s+Sometimes <b>both<\/b>\./s,
  ]);
  // An image that failed to load is still an element on the page, but its natural width is 0.
  // Polling gives it time to load.
  const picture = read.getByRole('img', { name: 'Signature' });
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);
});

test('a client form is signed by drawing or typing, not by scrolling over it', async ({ page }) => {
  await page.goto('/');
  await signInByForm(page, 'aaliyah.brooks@example.com');
  const form = page.locator('app-client-questions');
  const pad = form.getByRole('img', { name: 'Signature' });
  await expect(form.getByText('Tap to sign')).toBeAttached();
  await pad.scrollIntoViewIfNeeded();
  // `boundingBox` gives null while the pad isn't visible, and the origin stands in for it then.
  const place = async () => (await pad.boundingBox()) ?? { x: 0, y: 0 };
  // Playwright's own touchscreen can only tap. Moving a finger takes the browser's debugging
  // protocol, which is available in Chromium only.
  const touch = await page.context().newCDPSession(page);
  // Moves a finger through five points, 15 pixels apart sideways, and `height` pixels down in
  // total. With 150 it goes 60 across and down in steps of 37.5, and with 60 it is an even
  // diagonal. The pad's place is read anew each time, as scrolling moves it.
  const draw = async (height: number) => {
    const { x, y } = await place();
    for (const step of [0, 1, 2, 3, 4])
      await touch.send('Input.dispatchTouchEvent', {
        type: step ? 'touchMove' : 'touchStart',
        touchPoints: [{ x: x + 60 + step * 15, y: y + 40 + (step * height) / 4 }],
      });
    await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  };
  const clear = form.getByRole('button', { name: 'Clear' });

  // The place is measured after the page has come to rest, so that a later change comes from the
  // finger.
  await settle(page);
  const before = await place();
  // A steep stroke over the untouched pad is meant as scrolling: the page follows the finger down,
  // and the pad stays unsigned.
  await draw(150);
  await expect.poll(async () => (await place()).y).toBeGreaterThan(before.y + 50);
  await expect(form.getByText('Tap to sign')).toBeVisible();

  await pad.scrollIntoViewIfNeeded();
  // Tapping removes the hint, but even a second tap must not count as a signature, so there is
  // nothing to clear yet.
  await pad.tap();
  await pad.tap();
  await expect(form.getByText('Tap to sign')).toHaveCount(0);
  await expect(clear).toHaveCount(0);
  // The same kind of stroke draws now, because the pad was tapped before.
  await draw(60);
  await expect(clear).toBeVisible();
  await clear.click();
  await expect(clear).toHaveCount(0);
  // A typed name counts as a signature as well, which is why "Clear" comes back.
  await form.getByLabel('Sign by typing your name').fill('Aaliyah Brooks');
  await expect(clear).toBeVisible();

  // A client who can't fill it in now can sign out.
  await form.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await expect(page.getByRole('heading', { name: 'Sign in' })).toBeVisible();
  await expect(form).toHaveCount(0);
});

test('a trainer turns the form on, fills it in for a client, and clears it again', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com', SETUP);
  const setup = page.locator('app-setting-client-area');
  const isActive = setup.getByRole('switch', { name: 'Activate custom Form Builder' });
  await page.route('**/set/my_website_settings/', (route) => route.abort(), { times: 1 });
  // `click` and not `uncheck`, as that would also demand that the switch ends up off. The failed
  // request has to leave it on.
  await isActive.click();
  await expect(page.getByText('Unable to reach the server.')).toBeVisible();
  await expect(isActive).toBeChecked();
  await isActive.uncheck();
  await expect(page.getByText('Changes have been saved')).toBeVisible();

  await page.goto('/');
  await openClientForm(page, /^Aaliyah Brooks/);
  const form = page.locator('app-clients-client-form');
  // With the form turned off, the client's page links to the setup instead. "Back" returns from
  // there to the same client.
  await form.getByRole('button', { name: 'Set one up here' }).click();
  await isActive.check();
  await expect(page.getByText('Changes have been saved')).toBeVisible();
  await setup.getByRole('button', { name: 'Back' }).click();

  // If loading fails, the form doesn't appear empty.
  await form.getByRole('button', { name: 'Back' }).click();
  await page.route('**/get/answers_questions/', (route) => route.abort(), { times: 1 });
  // Names match as parts and in either case, so without `exact` this could also find "Fill in
  // client form submission".
  await page.getByRole('button', { name: 'Client Form', exact: true }).click();
  await expect(form.getByText('Unable to load the client form.')).toBeVisible();
  await expect(form.getByRole('button', { name: 'Fill in' })).toHaveCount(0);
  await form.getByRole('button', { name: 'Try again' }).click();

  await form.getByRole('button', { name: 'Fill in client form submission' }).click();
  await answer(form);
  await form.getByLabel('My answers are true').check();
  await sign(page, form);
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Answers were successfully saved')).toBeVisible();
  await page.getByRole('button', { name: 'Client Form' }).click();
  await expect(form.getByText('Run to work')).toBeVisible();
  // Resetting names the client in its question, and afterwards the page is as empty as for a
  // client who never answered.
  await form.getByRole('button', { name: 'Clear submission' }).click();
  await expect(page.getByText("reset Aaliyah Brooks's submission")).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Submission has been reset.')).toBeVisible();
  await expect(form.getByText('There are no client form submissions for this client.')).toBeVisible();
});

test('the sign-up fields can be chosen, and none is lost if loading fails', async ({ page, signIn }) => {
  await signIn('owner@example.com', SETUP);
  const fields = page.locator('app-signup-form-custom-modal');
  await page.route('**/get/custom_sign_up_fields/', (route) => route.abort(), { times: 1 });
  await page.getByRole('button', { name: 'Edit default client sign up form' }).click();
  await expect(fields.getByText('Unable to load the sign-up fields.')).toBeVisible();
  // Without the loaded fields there is nothing valid to save, so the button has to stay disabled
  // until a retry succeeds.
  await expect(fields.getByRole('button', { name: 'Save' })).toBeDisabled();
  await fields.getByRole('button', { name: 'Try again' }).click();
  await fields.getByLabel('Phone', { exact: true }).uncheck();
  // "City" alone would also match the switch "City required".
  await fields.getByLabel('City', { exact: true }).check();
  await fields.getByRole('switch', { name: 'City required' }).check();
  await fields.getByRole('tab', { name: 'Preview' }).click();
  // These have to appear in this order, but others may stand between them. The preview shows the
  // choice before it is saved.
  await expect(fields.locator('app-field')).toContainText(['Password', 'Gender', 'Birthday', 'City']);
  // The choice isn't saved with the button here, but by answering "Yes" on the way out.
  await fields.getByRole('button', { name: 'Back' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Settings have been saved!')).toBeVisible();

  // Drops what the owner's visit left in the browser's storage before the sign-up page loads.
  await page.evaluate(() => localStorage.clear());
  await page.goto('/client-signup?ptid=1');
  const form = page.locator('app-client-signup');
  // City is awaited first, as the missing phone field would also be missing on a page that is
  // still loading.
  await expect(form.getByLabel('City')).toBeVisible();
  await expect(form.getByLabel('Phone')).toHaveCount(0);
});
