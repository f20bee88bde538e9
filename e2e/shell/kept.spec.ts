/*
 * Checks which unsaved input the app keeps, when it offers it again and when it lets it go. Most
 * tests fill in a form, wait with `pause`, then load the app anew or open a second window, and
 * read the question that follows. `loseAnswer` adds the case in which a save succeeded but looked
 * like a failure, so that a repeat could create a duplicate. The helpers `question` and `answer`
 * work on whichever alert dialog is open.
 */
import type { Page, Route } from '@playwright/test';
import { between } from '../../service/testing/events.ts';
import { dayAhead } from '../days.ts';
import { openEvent } from '../event-editor/event-page.ts';
import { heldClass, openHeld } from '../events/held-class.ts';
import { openPage } from '../open-page.ts';
import { expect, test } from '../test.ts';

/** The service does it, but the phone never hears of that. */
const loseAnswer = (page: Page, code: string) =>
  page.route(
    `**/data/set/${code}/`,
    async (route: Route) => {
      // `fetch` lets the service carry out the request, and `abort` then makes it fail for the
      // page. As the route works once, the next save gets through normally.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );

const question = (page: Page) => page.getByRole('alertdialog');
const answer = (page: Page, name: string) =>
  question(page).getByRole('button', { name, exact: true }).click();
/** Time for what was typed last to be kept. */
const pause = (page: Page) => page.waitForTimeout(700);

test('a booking whose answer got lost is there once, and waits until somebody has looked for it', async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('owner@example.com');
  const date = dayAhead(3);
  // Opens the same hour each time, so that a kept booking for it can be offered again.
  const open = () => openEvent(page, { date: `${date} 04:00`, isHourSegment: true });
  const form = page.locator('app-event');
  const notes = form.getByLabel('Description');
  const book = form.getByRole('button', { name: 'Book session' });
  // Asks the service and not the page, and counts by exact start time, so the later booking at
  // 05:00 doesn't matter.
  const count = async () =>
    (await between(owner, date, dayAhead(4))).filter((event) => event.date === `${date} 04:00:00`).length;

  await open();
  await notes.fill('Bring a towel');
  await loseAnswer(page, 'event');
  await book.click();
  await expect(page.locator('.toast-danger')).toBeVisible();
  // The second tap must ask before it sends anything, since the first may have been saved. Cancel
  // leads back to the filled form.
  await book.click();
  await expect(question(page)).toContainText('Save the session again?');
  await answer(page, 'Cancel');
  await form.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(question(page)).toContainText('This booking may already have been saved');
  // Closes the form but keeps the input, which the next opening of that hour offers again.
  await answer(page, 'Keep it');
  await expect(form).toHaveCount(0);

  await open();
  await expect(question(page)).toContainText("Please check whether it's already there");
  await answer(page, 'Yes');
  await expect(notes).toHaveValue('Bring a towel');
  await form.getByRole('button', { name: 'Close', exact: true }).click();
  // Now the input is given up, so the following opening has to be empty and ask nothing.
  await answer(page, 'Discard it');
  await open();
  await expect(notes).toHaveValue('');
  await expect(question(page)).toHaveCount(0);
  // The one booking is that of the request whose answer was lost. Two would mean that the repeat
  // was sent as well.
  expect(await count()).toBe(1);

  // What was answered is kept no longer.
  await form.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(form).toHaveCount(0);
  await openEvent(page, { date: `${date} 05:00`, isHourSegment: true });
  await notes.fill('Bring a mat');
  await book.click();
  await expect(page.getByText('Session has been booked')).toBeVisible();
  await expect(form).toHaveCount(0);
  // Fetched from the service, because the saved event is needed to open it for editing.
  const booked = (await between(owner, date, dayAhead(4))).find((one) => one.date === `${date} 05:00:00`);
  await openEvent(page, { event: booked });
  await expect(notes).toHaveValue('Bring a mat');
  // Without this wait, the check could pass before a wrongly kept copy had been written or
  // offered.
  await pause(page);
  await expect(question(page)).toHaveCount(0);
});

test('who has to look for a client first is told for whom', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const open = async () => {
    await page.goto('/');
    await page.getByRole('tablist').getByText('Clients').click();
    await page.getByRole('button', { name: 'Client Management' }).click();
    await page.getByRole('button', { name: 'New client' }).click();
  };
  await open();
  const form = page.locator('app-clients-details-component');
  await form.getByLabel('First name').fill('Dora');
  await form.getByLabel('Last name').fill('Quist');
  await loseAnswer(page, 'client');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.locator('.toast-danger')).toBeVisible();
  // Loads the whole app again, so the name in the question can't come from the form that was open
  // before.
  await open();
  await expect(question(page)).toContainText("We couldn't confirm that Dora Quist was saved.");
});

test('a half-filled booking and notes for it are there again after the phone has ended the app', async ({
  page,
  signIn,
  service,
}) => {
  await signIn('owner@example.com');
  const form = page.locator('app-event');
  const open = () => openEvent(page, { date: dayAhead(3) });
  await open();
  await form.getByRole('tab', { name: 'Book Class' }).click();
  await form.getByLabel('Class name').fill('Low tide yoga');
  await form.getByLabel('Price').fill('27');
  // There is no pause before this load, so even the price typed last has to have been kept by
  // then.
  await page.goto('/');
  await open();
  await answer(page, 'Yes');
  await expect(form.getByLabel('Class name')).toHaveValue('Low tide yoga');
  await expect(form.getByLabel('Price')).toHaveValue('27');
  // To close a new one is to give it up.
  await form.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(form).toHaveCount(0);
  await open();
  await expect(question(page)).toHaveCount(0);

  const { event } = await heldClass(service.url);
  const reconcile = page.locator('app-reconcile');
  const openNotes = () => openHeld(page, '/event-reconcile', event);
  await openNotes();
  await reconcile.getByRole('button', { name: 'Add notes' }).click();
  await reconcile.getByLabel('Private notes').fill('Left knee hurts.');
  await pause(page);
  await page.goto('/');
  await openNotes();
  await answer(page, 'Yes');
  await expect(reconcile.getByLabel('Private notes')).toHaveValue('Left knee hurts.');
});

test('a form that is open in another window is none to go on with', async ({ page, signIn }) => {
  const open = async (window: Page) => {
    await window.goto('/finances/expenses');
    await window.getByRole('button', { name: 'New expense' }).click();
    return window.getByLabel('Description');
  };
  await signIn('owner@example.com');
  await (await open(page)).fill('Chalk');
  await pause(page);
  // A page of the same context shares storage and sign-in with the first, like a second window of
  // one browser.
  const other = await page.context().newPage();
  await expect(await open(other)).toHaveValue('');
  await pause(other);
  // The first window still has the form open, so its text isn't offered here. Once that window is
  // closed, the same steps bring the question.
  await expect(question(other)).toHaveCount(0);
  await page.close();
  await open(other);
  await expect(question(other)).toContainText('Do you want to continue where you left off?');
  // Left open, it would be lost with the next letter.
  await expect(question(other).getByRole('button')).toHaveText(['No', 'Yes']);
});

test('a message that is being written in another window is there again only once that has gone', async ({
  page,
  signIn,
}) => {
  const open = async (window: Page) => {
    await window.goto('/messaging');
    await window.getByRole('button', { name: 'New message' }).click();
    return window.locator('app-new-message').getByRole('textbox', { name: 'Write message...' });
  };
  await signIn('owner@example.com');
  await (await open(page)).fill('See you at six');
  await pause(page);
  const other = await page.context().newPage();
  const text = await open(other);
  await expect(text).toBeVisible();
  await pause(other);
  await expect(text).toHaveText('');
  await page.close();
  // The form has to be opened again to get the text. Unlike the expense, the message comes back
  // without a question.
  await open(other);
  await expect(text).toHaveText('See you at six');
});

test('what was kept outlives a form that could not be loaded', async ({ page, signIn, service }) => {
  const { event } = await heldClass(service.url);
  await page.route('**/client_force_questions_filling/', (route) =>
    route.fulfill({ json: { message: 'x', result: { x: {} } } }),
  );
  const attendance = page.locator('app-check-in');
  const info = page.locator('app-my-personal-info');
  // Both cases run through the same steps. `code` names the request that loads the form, which is
  // made to fail once.
  for (const { email, open, form, type, code } of [
    {
      email: 'owner@example.com',
      open: () => openHeld(page, '/event-check-in', event),
      form: attendance,
      type: () =>
        attendance
          .getByRole('button', { name: /: here/ })
          .first()
          .click(),
      code: 'clients_for_event_checkin',
    },
    {
      email: 'aaliyah.brooks@example.com',
      open: () => page.goto('/personal-info'),
      form: info,
      type: () => info.getByLabel('Goals').fill('Two runs a week'),
      code: 'personal_info_get',
    },
  ]) {
    await signIn(email);
    await open();
    await type();
    await pause(page);
    await page.goto('/');
    // Set up after the input was kept and just before the form opens, so that this load fails and
    // the one after it works.
    await page.route(`**/data/get/${code}/`, (route) => route.abort(), { times: 1 });
    await open();
    await expect(form.getByRole('button', { name: 'Try again' })).toBeVisible();
    await form.getByRole('button', { name: 'Back', exact: true }).click();
    // Leaving a form that never loaded must not count as giving up its input, which the next
    // opening proves.
    await expect(form).toHaveCount(0);
    await open();
    await expect(question(page)).toContainText('Do you want to continue where you left off?');
    await answer(page, 'No');
  }
});

test('who loads a sale anew is asked about no package of the business', async ({ page, signIn, owner }) => {
  const [client] = Object.values(await owner.get('clients')) as { id: string }[];
  await signIn('owner@example.com');
  await openPage(page, '/services-package', { package: { name: 'Ten sessions' }, client });
  const sale = page.locator('app-services-package');
  await expect(sale.getByText('Assign package to')).toBeVisible();
  await page.reload();
  await expect(sale).toHaveCount(0);
  // Waits until the app has started again. Before that, the absence of a question would prove
  // nothing.
  await expect(page.getByRole('link', { name: /^Messages/ })).toBeVisible();
  await expect(question(page)).toHaveCount(0);
});
