/*
 * Drives the app in a browser as members of one family and as staff, while the `owner` session
 * changes and reads the same data through the service. A test typically prepares data through
 * `owner`, signs in by the shared address and a member's name, acts on the page, then checks the
 * page or asks the service again. What the family owes is read before and after an action, so the
 * checks rest on differences and not on fixed totals. `switchTo` changes the member in use without
 * a new sign-in.
 */
import type { Page } from '@playwright/test';
import type { Visitor } from '../../service/testing/service.ts';
import { answer, sign } from '../accounts/questions.ts';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { expect, test } from '../test.ts';
import { charge, okafor } from './okafor.ts';

/**
 * Reads the amount from Daniel's summary, even where the charge was made to Samuel, because a
 * child's debt is billed to the master account.
 */
const dueOf = async (owner: Visitor): Promise<number> =>
  Number((await owner.get('clientsummary', { summary_client_id: await okafor(owner, 'Daniel') })).amountdue);

/**
 * Loading the settings page first takes the browser off the dashboard, so the final URL check
 * can't pass on the address it had before. That check also keeps callers from going on before the
 * switch is done.
 */
async function switchTo(page: Page, name: string): Promise<void> {
  await page.goto('/setting-menu');
  await page.locator('app-setting-menu').getByLabel('Family account').selectOption(name);
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
}

test("a parent pays for the children, who book with the family's credits", async ({ page, owner }) => {
  await charge(owner, 'Samuel', 1000);
  const due = await dueOf(owner);
  // More than the 1000 just charged must be owed, so that the payment below leaves a remainder and
  // doesn't simply clear the account.
  expect(due).toBeGreaterThan(1000);
  // Has to be set before signing in, as it decides the page that opens afterwards. The steps below
  // use the payments menu without navigating to it.
  await owner.set('client_area_settings', { redirect_after_login: 'Finances' });
  await page.goto('/');
  await signInByForm(page, 'family@example.com');
  await page.getByRole('button', { name: 'Daniel Okafor' }).click();

  const menu = page.locator('app-client-payments');
  await menu.getByRole('button', { name: 'Transactions' }).click();
  const camp = page.locator('app-transaction-item-component').filter({ hasText: 'Swimming camp' });
  await expect(camp).toContainText('Samuel Okafor');
  await page.locator('app-past-payments-page').getByRole('button', { name: 'Back' }).click();

  await menu.getByRole('button', { name: 'Make Payment' }).click();
  const till = page.locator('app-client-paynow-page');
  // The keypad takes one digit at a time: '1', '0', '0', '0'. Exact names keep a digit from
  // matching other buttons that merely contain it.
  for (const key of '1000') await till.getByRole('button', { name: key, exact: true }).click();
  await till.getByRole('button', { name: /^Pay/ }).click();
  await expect(page.getByText('You are about to process a payment of $1,000.00.')).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Payment processed successfully')).toBeVisible();
  // Compares to within half a cent, since subtraction of floating-point amounts isn't exact:
  // 1250.1 - 1000 gives slightly less than 250.1.
  expect(await dueOf(owner)).toBeCloseTo(due - 1000, 2);

  // Family members have no Finances page, so they start on another one, with their own data.
  await switchTo(page, 'Samuel');
  const home = page.locator('app-dashboard-client');
  const { upcoming_clases } = await owner.get('clientsummary', {
    summary_client_id: await okafor(owner, 'Samuel'),
  });
  await expect(home.getByRole('button', { name: 'Classes' }).first()).toContainText(String(upcoming_clases));
  // A count of 0 also holds on a page that is still loading, so the absences are checked after the
  // classes tile has shown Samuel's number.
  await expect(home.getByText('Amount due')).toHaveCount(0);
  await expect(page.getByRole('tab', { name: /Fi.?nances/ })).toHaveCount(0);

  await page.getByRole('tab', { name: /Book.?ings/ }).click();
  await page.locator('app-bookings').getByText('Classes', { exact: true }).click();
  // Keeps the events that offer booking. The exact match leaves out longer texts such as "Booked".
  const open = page
    .locator('app-event-item-component')
    .filter({ has: page.getByText('Book', { exact: true }) });
  await open.first().getByRole('button').first().click();
  const booking = page.locator('app-event-class-booking');
  await expect(booking.getByText('for Samuel Okafor')).toBeVisible();
  await expect(booking.getByText('Use Package')).toBeVisible();
  await expect(booking.getByText(/credit card ending in/)).toBeVisible();
  // The name opens the switch to other family members.
  await booking.getByRole('button', { name: 'for Samuel Okafor' }).click();
  await expect(page.locator('app-family-switch')).toContainText('Samuel');
});

test("the form for a new child shows the child's name, and leads back to the parent", async ({
  page,
  owner,
}) => {
  const parent_client_id = await okafor(owner, 'Daniel');
  await owner.set('add_family_account', { parent_client_id, first: 'Mia', last: 'Okafor' });
  await page.goto('/');
  await signInByForm(page, 'family@example.com');
  await page.getByRole('button', { name: 'Daniel Okafor' }).click();
  // Without this wait, the page load in `switchTo` could interrupt the sign-in.
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  await switchTo(page, 'Mia');
  const form = page.locator('app-client-questions');
  await expect(form.getByText('for Mia Okafor')).toBeVisible();
  await form.getByLabel('Asthma').check();
  await form.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'Go back' }).click();
  // The amount due tells the two home pages apart: a child's doesn't show it, so this one is the
  // parent's.
  await expect(page.locator('app-dashboard-client').getByText('Amount due')).toBeVisible();
  await page.goto('/setting-menu');
  await expect(page.locator('app-family-switch')).toContainText('Daniel');
  await switchTo(page, 'Mia');
  // The form was never saved, and `switchTo` has loaded the app anew since, so the tick comes from
  // a kept draft.
  await expect(form.getByLabel('Asthma')).toBeChecked();
});

test("a child's half-filled form is kept if the family's password changes", async ({ page, owner }) => {
  const daniel = await okafor(owner, 'Daniel');
  await owner.set('add_family_account', { parent_client_id: daniel, first: 'Mia', last: 'Okafor' });
  // The second call ignores the returned locator, because the first one is looked up afresh at
  // each use and finds the reopened form too.
  const openForm = async (password?: string) => {
    await signInByForm(page, 'family@example.com', password);
    await page.getByRole('button', { name: 'Mia Okafor' }).click();
    return page.locator('app-client-questions');
  };
  await page.goto('/');
  const form = await openForm();
  await answer(form);
  await form.getByLabel('My answers are true').check();
  await sign(page, form);
  // The password belongs to Daniel's account, but changing it also ends the session in which Mia's
  // form is open. The app learns of this when it tries to save.
  await owner.set('client', { cid: daniel, password: 'k4w9tz2m' });
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Login session has expired. Please log in again.')).toBeVisible();
  await openForm('k4w9tz2m');
  await expect(form.getByLabel('Asthma')).toBeChecked();
});

test('staff see who pays for a child, and confirm what is owed before removing them', async ({
  page,
  signIn,
  owner,
}) => {
  await charge(owner, 'Samuel', 5000);
  // Otherwise the removal would charge these bookings.
  const past = await owner.get('client_events_past', { client_id: await okafor(owner, 'Samuel') });
  for (const event_id of Object.keys(past)) await owner.set('finish_event_reconcile', { event_id });
  // Read after the charge and the finished bookings, so that the removal is the only thing left
  // that could change it.
  const due = await dueOf(owner);
  await signIn('owner@example.com', '/finances/payments');
  await page.locator('app-payments').getByRole('button', { name: 'New payment' }).click();
  await page.locator('app-client-field button').click();
  const choice = page.locator('app-client-single-selection-component');
  await choice.getByRole('searchbox').fill('samuel');
  // The search is for the child, but the entry found starts with the payer's name.
  await choice.getByRole('button', { name: /^Daniel Okafor/ }).click();
  await expect(page.locator('app-client-field')).toContainText('Daniel Okafor');

  await page.goto('/clients-list');
  await page.locator('app-clients-list').getByRole('searchbox').fill('Daniel');
  await page
    .locator('app-clients-list')
    .getByRole('button', { name: /^Daniel Okafor/ })
    .click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Family Accounts' }).click();
  const family = page.locator('app-clients-family-account');
  // Removal asks twice: first in general, then about the debt. The parameter is the button that
  // answers the second question, and it hides the imported `answer` in here.
  const removeSamuel = async (answer: string) => {
    await family.getByText('Samuel Okafor').click();
    await page.getByRole('menuitem', { name: 'Remove' }).click();
    await page.getByRole('button', { name: 'Yes' }).click();
    const question = page.getByRole('alertdialog', { name: 'Remove anyway?' });
    await expect(question).toContainText(/\$[\d,.]+ is still owed for Samuel Okafor/);
    await question.getByRole('button', { name: answer }).click();
  };
  // Cancelling comes first, as Samuel is no longer there to be removed after the other answer.
  await removeSamuel('Cancel');
  await expect(family.getByText('Samuel Okafor')).toBeVisible();
  await removeSamuel('Remove');
  await expect(family.getByText('Samuel Okafor')).toHaveCount(0);
  // The debt is neither dropped nor charged again: Daniel owes the same amount as before.
  expect(await dueOf(owner)).toBe(due);
});

test("a parent returns to their own account when a child's becomes inactive", async ({ page, owner }) => {
  await page.goto('/');
  await signInByForm(page, 'family@example.com');
  // Grace isn't the master account, so the end of the test shows that the app returns to whoever
  // signed in, and not simply to Daniel.
  await page.getByRole('button', { name: 'Grace Okafor' }).click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  await switchTo(page, 'Samuel');
  // Samuel's pages are already open at this point, so the app finds out only when the next tab is
  // opened.
  await owner.set('client', { cid: await okafor(owner, 'Samuel'), status: 'inactive' });
  await page.getByRole('tab', { name: /Book.?ings/ }).click();
  await expect(page.getByText("Samuel's account can no longer be used")).toBeVisible();
  await page.goto('/setting-menu');
  await expect(page.locator('app-family-switch')).toContainText('Grace');
});
