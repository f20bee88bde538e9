/*
 * Checks what happens to typed text when a reply is lost, the app restarts, a second window is
 * open or a form fails to load. A typical test fills in a form, waits until its draft is stored,
 * loads the page again and opens the same form to see whether the question about continuing
 * appears. Requests are broken through routes that apply once, so a later attempt reaches the
 * service. The tests that expect no question let the page settle first, because an absent dialog
 * would also be reported before the app had time to show it.
 */
import type { Page, Route } from '@playwright/test';
import { between } from '../../service/testing/events.ts';
import { dayAhead } from '../days.ts';
import { openEvent } from '../event-editor/event-page.ts';
import { pastClass, openEventPage } from '../events/past-class.ts';
import { openPage } from '../open-page.ts';
import { settle } from '../settle.ts';
import { expectDraft } from '../stored-drafts.ts';
import { expect, test } from '../test.ts';

/** The service handles the request, but its reply gets lost. */
const loseAnswer = (page: Page, code: string) =>
  page.route(
    `**/data/set/${code}/`,
    async (route: Route) => {
      // Fetching first lets the service store the change, and only then is the page told that the
      // request failed. Aborting alone would test a request that never arrived. The route applies
      // once, so a retry gets its reply.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );

const question = (page: Page) => page.getByRole('alertdialog');
/**
 * The name has to match in full, as short answers such as "No" could otherwise match part of
 * another button.
 */
const answer = (page: Page, name: string) =>
  question(page).getByRole('button', { name, exact: true }).click();

test('a booking exists once after a lost reply, and the user is asked to check it', async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('owner@example.com');
  const date = dayAhead(3);
  const open = () => openEvent(page, { date: `${date} 04:00`, isHourSegment: true });
  const form = page.locator('app-event');
  const notes = form.getByLabel('Description');
  const book = form.getByRole('button', { name: 'Book session' });
  // Asks the service rather than the page, and counts the events at exactly 04:00, the time that
  // `open` uses. A second booking made by a retry would raise the count to 2.
  const count = async () =>
    (await between(owner, date, dayAhead(4))).filter((event) => event.date === `${date} 04:00:00`).length;

  await open();
  await notes.fill('Bring a towel');
  // The route has to be in place before the click, or the reply would get through.
  await loseAnswer(page, 'event');
  await book.click();
  await expect(page.locator('.toast-danger')).toBeVisible();
  // The form can't know whether the first attempt was stored, so a second press asks before
  // sending anything.
  await book.click();
  await expect(question(page)).toContainText('Save the session again?');
  await answer(page, 'Cancel');
  await form.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(question(page)).toContainText('This booking may already have been saved');
  // Keeps the draft although the form closes, which the next opening relies on.
  await answer(page, 'Keep it');
  await expect(form).toHaveCount(0);

  // The question can be closed to check, and comes back with the form.
  await open();
  await expect(question(page)).toContainText('Continue where you left off?');
  // Closing the question is neither yes nor no: the draft stays, and the question returns at the
  // next opening.
  await answer(page, 'Close');
  await form.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(form).toHaveCount(0);
  await open();
  await answer(page, 'Yes');
  await expect(notes).toHaveValue('Bring a towel');
  await form.getByRole('button', { name: 'Close', exact: true }).click();
  await answer(page, 'Discard it');
  await open();
  await expect(notes).toHaveValue('');
  await expect(question(page)).toHaveCount(0);
  // The service stored the first attempt and the second one was cancelled, so there is one booking
  // even though the page only ever saw a failure.
  expect(await count()).toBe(1);

  // A draft is deleted once its request has been answered.
  await form.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(form).toHaveCount(0);
  await openEvent(page, { date: `${date} 05:00`, isHourSegment: true });
  await notes.fill('Bring a mat');
  await book.click();
  await expect(page.getByText('Session has been booked')).toBeVisible();
  await expect(form).toHaveCount(0);
  // The booking is looked up by its time, 05:00, which keeps it apart from the one at 04:00 on the
  // same day.
  const booked = (await between(owner, date, dayAhead(4))).find((one) => one.date === `${date} 05:00:00`);
  await openEvent(page, { event: booked });
  await expect(notes).toHaveValue('Bring a mat');
  await settle(page);
  await expect(question(page)).toHaveCount(0);
});

test('after a lost reply, the question contains the name of the new client', async ({ page, signIn }) => {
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
  // Goes back to the start page by address, so the name in the question has to come from what was
  // stored, not from the form in memory.
  await open();
  await expect(question(page)).toContainText("Dora Quist's record may already have been saved");
});

test('a half-finished booking and its notes are restored after a restart', async ({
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
  // Loading the page by address drops the state in memory, which is what a restart of the app
  // does.
  await page.goto('/');
  await open();
  await answer(page, 'Yes');
  await expect(form.getByLabel('Class name')).toHaveValue('Low tide yoga');
  await expect(form.getByLabel('Price')).toHaveValue('27');
  // Closing a new booking discards it.
  await form.getByRole('button', { name: 'Close', exact: true }).click();
  await expect(form).toHaveCount(0);
  await open();
  await expect(question(page)).toHaveCount(0);

  const { event } = await pastClass(service.url);
  const reconcile = page.locator('app-reconcile');
  const openNotes = () => openEventPage(page, '/event-reconcile', event);
  await openNotes();
  await reconcile.getByRole('button', { name: 'Add notes' }).click();
  await reconcile.getByLabel('Private notes').fill('Left knee hurts.');
  // The draft has to be stored before the page is left, or the test would depend on how fast the
  // text is written.
  await expectDraft(page, 'Left knee hurts.');
  await page.goto('/');
  await openNotes();
  await answer(page, 'Yes');
  await expect(reconcile.getByLabel('Private notes')).toHaveValue('Left knee hurts.');
});

test("the draft of a form isn't offered while the form is open in another window", async ({
  page,
  signIn,
}) => {
  // Takes the window as an argument, so both windows go through the same steps, and returns the
  // field to type in or to check.
  const open = async (window: Page) => {
    await window.goto('/finances/expenses');
    await window.getByRole('button', { name: 'New expense' }).click();
    return window.getByLabel('Description');
  };
  await signIn('owner@example.com');
  await (await open(page)).fill('Chalk');
  await expectDraft(page, 'Chalk');
  // A page of the same context shares its storage with the first one, so the draft is there for
  // both, as with two windows of one browser.
  const other = await page.context().newPage();
  await expect(await open(other)).toHaveValue('');
  await settle(other);
  await expect(question(other)).toHaveCount(0);
  // Once the first window is gone, nobody is editing the draft any more, and the next opening may
  // offer it.
  await page.close();
  await open(other);
  await expect(question(other)).toContainText('Do you want to continue where you left off?');
  // The question can only be answered, not closed, as the next letter typed would overwrite the draft.
  await expect(question(other).getByRole('button')).toHaveText(['No', 'Yes']);
});

test("the draft of a message isn't restored while another window is open with it", async ({
  page,
  signIn,
}) => {
  // The text box here is read by its text rather than its value, unlike the field of the expense
  // form.
  const open = async (window: Page) => {
    await window.goto('/messaging');
    await window.getByRole('button', { name: 'New message' }).click();
    return window.locator('app-new-message').getByRole('textbox', { name: 'Write message...' });
  };
  await signIn('owner@example.com');
  await (await open(page)).fill('See you at six');
  await expectDraft(page, 'See you at six');
  const other = await page.context().newPage();
  const text = await open(other);
  await expect(text).toBeVisible();
  await settle(other);
  await expect(text).toHaveText('');
  await page.close();
  await open(other);
  // The draft of a message comes back without a question. The locator is looked up anew at each
  // use, so it still works after the page has been loaded again.
  await expect(text).toHaveText('See you at six');
});

test("a draft survives if its form can't be loaded", async ({ page, signIn, service }) => {
  const { event } = await pastClass(service.url);
  await page.route('**/client_force_questions_filling/', (route) =>
    route.fulfill({ json: { message: 'x', result: { x: {} } } }),
  );
  const attendance = page.locator('app-check-in');
  const info = page.locator('app-my-personal-info');
  // Each case has its own way to open the form, to make a change and to fail: `code` names the
  // request that loads the form. The steps in the loop are the same for both.
  for (const { email, open, form, type, code } of [
    {
      email: 'owner@example.com',
      open: () => openEventPage(page, '/event-check-in', event),
      form: attendance,
      // A change needn't be text: switching the attendance of one client also has to produce a
      // draft.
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
    await expectDraft(page, '"content"');
    await page.goto('/');
    // The route is added after the draft exists and applies once. The next opening fails, and the
    // one after that loads and has to offer the draft again.
    await page.route(`**/data/get/${code}/`, (route) => route.abort(), { times: 1 });
    await open();
    await expect(form.getByRole('button', { name: 'Try again' })).toBeVisible();
    // Leaving the failed form is the critical step, as closing a form can discard its draft, and
    // here the user never saw the text.
    await form.getByRole('button', { name: 'Back', exact: true }).click();
    await expect(form).toHaveCount(0);
    await open();
    await expect(question(page)).toContainText('Do you want to continue where you left off?');
    await answer(page, 'No');
  }
});

test("reloading a sale doesn't offer a draft of the package", async ({ page, signIn, owner }) => {
  const [client] = Object.values(await owner.get('clients')) as { id: string }[];
  await signIn('owner@example.com');
  await openPage(page, '/services-package', { package: { name: 'Ten sessions' }, client });
  const sale = page.locator('app-services-package');
  await expect(sale.getByText('Assign package to')).toBeVisible();
  await page.reload();
  await expect(sale).toHaveCount(0);
  // The link shows that the app has started again. Only then does the missing question mean that
  // no draft is offered.
  await expect(page.getByRole('link', { name: /^Messages/ })).toBeVisible();
  await expect(question(page)).toHaveCount(0);
});
