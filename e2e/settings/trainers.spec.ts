/*
 * Tests how an owner or manager manages trainers, and how a signed-in trainer's app follows
 * changes to their rights. The browser plays one person, while openBusiness gives the test a
 * separate owner session on the same service, used to read the stored trainers and to change them
 * behind the browser's back. Much depends on order: requests are held, aborted or awaited so that
 * a change falls exactly between two steps of the app. Jess is the trainer behind the staff
 * account, so changing her permissions changes what that account sees.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { pullDown } from '../app/pull-down.ts';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

/**
 * Just the fields that the tests read by name. The objects can hold more at runtime, and spreading
 * one into a write passes everything along.
 */
interface Trainer {
  readonly id: string;
  readonly first_name: string;
  readonly photo: string | null;
}

const details = (page: Page) => page.locator('app-trainer-details');
/**
 * The search is limited to the details page, so a Save button elsewhere in the document doesn't
 * count.
 */
const save = (page: Page) => details(page).getByRole('button', { name: 'Save', exact: true });

/**
 * Every call of trainers or find asks the service again, so a result is never older than the call.
 * The session is independent of the browser's, and routes set on the page don't touch it.
 */
async function openBusiness(url: string) {
  const owner = await new Visitor(url).signIn('owner@example.com');
  const trainers = (): Promise<Trainer[]> => owner.get('trainers');
  // The result is undefined if nobody has this first name, which is why callers use optional
  // access. If several do, the first is taken.
  const find = async (name: string) => (await trainers()).find((trainer) => trainer.first_name === name);
  return { owner, trainers, find };
}

test('a new trainer gets a photo, a password and rights, and can sign in', async ({
  page,
  signIn,
  service,
}) => {
  await signIn('owner@example.com');
  await page.goto('/trainer-management');
  await page.getByRole('button', { name: 'New Trainer' }).click();
  const form = details(page);
  // The wait starts before the clicks and isn't awaited yet. Awaiting it here would block forever,
  // and starting it after the clicks could miss the event.
  const chooser = page.waitForEvent('filechooser');
  await form.getByRole('button', { name: 'Change photo' }).click();
  await page.getByRole('menuitem', { name: 'Photo Library' }).click();
  await (await chooser).setFiles('src/assets/img/logo.png');
  await form.getByRole('switch', { name: 'Trainer login' }).check();
  await form.getByText('or set custom password').click();
  // The password has 5 characters and the email below has no @, so one save must report both
  // problems together. It is pressed from the Permissions tab, away from these fields.
  await form.getByLabel('Password *').fill('short');
  await form.getByLabel('First name').fill('Iris');
  await form.getByLabel('Email').first().fill('iris');
  await form.getByRole('tab', { name: 'Permissions' }).click();
  await form.getByRole('checkbox', { name: 'Clients', exact: true }).check();
  await save(page).click();
  for (const text of ['at least 8 characters', 'an invalid format'])
    await expect(page.getByText(text)).toBeVisible();

  await form.getByLabel('Password *').fill('korvanta-demo');
  await form.getByLabel('Last name').fill('Okoro');
  await form.getByLabel('Email').first().fill('iris@example.com');
  await form.getByRole('textbox', { name: 'Rate' }).fill('60/h');
  // Saving from this tab again hides the faulty rate. The next step fills that field without
  // choosing its tab, which works only if the form has switched back.
  await form.getByRole('tab', { name: 'Permissions' }).click();
  await save(page).click();
  await expect(page.getByText('Please enter a valid amount')).toBeVisible();
  await form.getByRole('textbox', { name: 'Rate' }).fill('60');
  await save(page).click();
  await expect(page.getByText('Trainer has been added')).toBeVisible();
  await expect(page.locator('app-trainer-management').getByText('Iris Okoro')).toBeVisible();
  const { find } = await openBusiness(service.url);
  expect((await find('Iris'))?.photo).toBeTruthy();

  await signIn('iris@example.com');
  const tabs = page.getByRole('tablist');
  // Seeing a permitted tab first proves that the tab bar is drawn. Otherwise the check for the
  // missing one would also pass on an empty page.
  await expect(tabs.getByText('Clients')).toBeVisible();
  // The .? in the pattern lets the label contain one extra character at that point, such as a
  // hyphenation mark.
  await expect(tabs.getByText(/^Ser.?vices$/)).toHaveCount(0);
});

test('going back while a new trainer is being saved shows them in the list', async ({ page, signIn }) => {
  // The save ends before a slow browser has returned to the form.
  await page.addInitScript(() => {
    // The original function is bound to history because it fails when called on anything else.
    // Only calls of history.go made by the page are delayed, and the browser's own back button
    // isn't.
    const go = history.go.bind(history);
    history.go = (steps) => setTimeout(() => go(steps), 300);
  });
  await signIn('owner@example.com', '/trainer-management');
  const list = page.locator('app-trainer-management');
  await list.getByRole('button', { name: 'New Trainer' }).click();
  await details(page).getByLabel('First name').fill('Iris');
  await details(page).getByLabel('Last name').fill('Okoro');
  const saving = await hold(page, '**/data/set/trainer/');
  await save(page).click();
  // Going back has to happen while the save is under way, so the test waits until the held request
  // has left the page.
  await saving.isSent;
  await page.goBack();
  await saving.release();
  // The 300 matches the delay added to history.go, so a postponed step has been taken before the
  // list is checked.
  await settle(page, 300);
  await expect(list.getByText('Iris Okoro')).toBeVisible();
});

test("an unchanged trainer stays the same, and can't be saved until loaded", async ({
  page,
  signIn,
  service,
}) => {
  const { find, trainers } = await openBusiness(service.url);
  const before = await trainers();
  await signIn('owner@example.com');
  // Without a limit, this aborts every such read until unrouteAll. The lookup on the next line
  // still works, as it goes through the owner's separate session.
  await page.route('**/data/get/trainers/', (route) => route.abort());
  await page.goto(`/trainer-management/${(await find('Jess'))?.id}`);
  await expect(page.getByText('Unable to load the trainer.')).toBeVisible();
  await expect(save(page)).toBeDisabled();
  await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(0);
  await page.unrouteAll();
  await page.getByRole('button', { name: 'Try again' }).click();
  await save(page).click();
  await expect(page.getByText('Trainer has been updated')).toBeVisible();
  // This compares all trainers in their order, so a side effect on somebody other than Jess would
  // be noticed too.
  expect(await trainers()).toEqual(before);
});

test("saving a trainer doesn't restore a right that was removed in the meantime", async ({
  page,
  signIn,
  service,
}) => {
  const { owner, find } = await openBusiness(service.url);
  const jess = await find('Jess');
  await signIn('manager@example.com', `/trainer-management/${jess?.id}`);
  // The form must have loaded the old rights before the owner changes them, or there would be
  // nothing outdated to restore.
  await expect(details(page).getByLabel('First name')).toHaveValue('Jess');
  await details(page).getByLabel('Notes').fill('Not on Thursdays');
  // Rights are written as an object with 1 for each one granted, but read back as a list of names,
  // as the check below shows.
  await owner.set('trainer', { ...jess, permissions: { CALENDAR_OWN_EDIT: 1 } });
  await save(page).click();
  await expect(page.getByText('Trainer has been updated')).toBeVisible();
  // An array inside toMatchObject has to match completely, so a right that came back would make
  // the list too long and fail.
  expect(await find('Jess')).toMatchObject({
    notes: 'Not on Thursdays',
    permissions: ['CALENDAR_OWN_EDIT'],
  });
});

test("a signed-in trainer's rights update within minutes, or after a refresh", async ({
  page,
  signIn,
  service,
}) => {
  const { owner, find } = await openBusiness(service.url);
  // The clock has to be replaced before the app starts, so that the timers it sets are under the
  // test's control.
  await page.clock.install();
  await signIn('staff@example.com');
  const tabs = page.getByRole('tablist');
  await tabs.getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await expect(page.locator('app-clients-list').getByText('Priya Raman')).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  const { error } = await owner.set('trainer', { ...(await find('Jess')), permissions: {} });
  // A refused write would leave the rights as they were, and the later failure would be hard to
  // trace to this step.
  expect(error).toBeUndefined();
  // The jump is one second longer than five minutes, so an interval of five minutes has passed for
  // certain. Timers that are due run once, however many times they would have run in that period.
  await page.clock.fastForward('05:01');
  await tabs.getByText(/^Calen.?dar$/).click();
  await expect(tabs.getByText('Clients')).toHaveCount(0);
  await owner.set('trainer', { ...(await find('Jess')), permissions: { CLIENTS: 1 } });
  await tabs.getByText(/^Dash.?board$/).click();
  // The gesture needs the dashboard's content to pull on, so it has to be there first.
  await expect(page.locator('app-dashboard-upcoming ion-content')).toBeVisible();
  await pullDown(page);
  await tabs.getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  // Previously only their own clients.
  await expect(page.locator('app-clients-list').getByText('Aaliyah Brooks')).toBeVisible();

  await page.getByRole('button', { name: 'Back' }).click();
  await expect(tabs.getByText(/^Fi.?nances$/)).toHaveCount(0);
  await owner.set('trainer', { ...(await find('Jess')), permissions: { CLIENTS: 1, FINANCES: 1 } });
  // The event alone stands for returning to the app, as the page doesn't really get hidden. This
  // time nothing is pulled or reloaded, yet the Finances tab must appear.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(tabs.getByText(/^Fi.?nances$/)).toBeVisible();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await expect(page.locator('app-clients-list').getByText('Aaliyah Brooks')).toBeVisible();
  await owner.set('trainer', { ...(await find('Jess')), permissions: { CLIENTS: 1 } });
  // The app takes several returns within a moment for one.
  await page.clock.runFor(1000);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(tabs.getByText(/^Fi.?nances$/)).toHaveCount(0);
  await owner.set('trainer', { ...(await find('Jess')), permissions: { CLIENTS: 1, FINANCES: 1 } });
  // The last way to get new rights is a full reload, with neither the clock nor the visibility
  // involved.
  await page.reload();
  await expect(tabs.getByText(/^Fi.?nances$/)).toBeVisible();
});

test('a status change can be cancelled, and moves the trainer to the other tab', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.goto('/trainer-management');
  await page.getByRole('button', { name: 'Jess Tran' }).click();
  const status = details(page).getByLabel('Status');
  // Both ways of declining have to set the list back to 'active', not just leave the trainer
  // unchanged.
  for (const answer of ['No', 'Close']) {
    await status.selectOption('Deactivated');
    await page.getByRole('button', { name: answer, exact: true }).click();
    await expect(status).toHaveValue('active');
  }
  // The question can't be asked without the trainer's bookings and clients.
  await page.route('**/data/get/trainers/', (route) => route.abort(), { times: 1 });
  // The aborted read keeps the question from being asked, so the status falls back at once. Since
  // only one read fails, the next attempt can be answered with 'Yes'.
  await status.selectOption('Deactivated');
  await expect(page.getByText('Unable to reach the server')).toBeVisible();
  await expect(status).toHaveValue('active');
  await status.selectOption('Deactivated');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Trainer has been deactivated')).toBeVisible();
  await expect(details(page).getByLabel('First name')).toBeDisabled();
  await page.getByRole('button', { name: 'Back' }).click();
  const list = page.locator('app-trainer-management');
  // Another active trainer is awaited first, so that the absence of Jess isn't just that of a list
  // not yet drawn.
  await expect(list.getByText('Marcus Bell')).toBeVisible();
  await expect(list.getByText('Jess Tran')).toHaveCount(0);
  await list.getByRole('tab', { name: 'Deactivated' }).click();
  await expect(list.getByText('Jess Tran')).toBeVisible();
});

test('a trainer who has lost a right sees a message when opening its page', async ({
  page,
  signIn,
  service,
}) => {
  const { owner, find } = await openBusiness(service.url);
  await signIn('staff@example.com', '/clients-list');
  await page.getByRole('button', { name: 'Priya Raman' }).click();
  // Until then, the app may still be reading the rights.
  await settle(page);
  // The right is taken away while its page is open, so the app learns of it only when the next
  // page is opened.
  await owner.set('trainer', { ...(await find('Jess')), permissions: { CALENDAR_OWN_EDIT: 1 } });
  // The menu still shows the page.
  await page.locator('app-clients-setting').getByRole('button', { name: 'Notes' }).click();
  await expect(page.getByText('This page is no longer available.')).toBeVisible();
  await expect(page).toHaveURL(/tabs\/dashboard/);
  await expect(page.getByRole('tablist').getByText('Clients')).toHaveCount(0);
});

test("a trainer's activation email goes to the corrected address", async ({ page, signIn, service }) => {
  const { owner } = await openBusiness(service.url);
  // The address starts out wrong, so a message naming the new one can't come from the stored data.
  const login = { email: 'kit@wrong.example', login_enabled: 1 };
  const { id } = await owner.set('trainer', { first_name: 'Kit', last_name: 'Ames', ...login });
  await signIn('owner@example.com', `/trainer-management/${id}`);
  await details(page).getByLabel('Email').first().fill('kit@example.com');
  // Save is never pressed. The email has to use the address just typed, and the way back to the
  // list below has to work without any question about changes.
  await details(page).getByRole('button', { name: 'Resend activation email' }).click();
  await expect(page.getByText('An email has been sent to kit@example.com')).toBeVisible();
  await details(page).getByRole('button', { name: 'Back' }).click();
  await expect(page.locator('app-trainer-management').getByText('Kit Ames')).toBeVisible();
});
