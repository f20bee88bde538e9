import type { Page } from '@playwright/test';
import { expect, test } from '../test.ts';

// A day in July begins there while it is still the day before in UTC.
test.use({ timezoneId: 'Europe/London' });

const refusal = (message: string) => ({ message, result: { [message]: { error: 'Not today' } } });
const refuseOnce = (page: Page, code: string) =>
  page.route(`**/data/set/${code}/`, (route) => route.fulfill({ json: refusal(code) }), { times: 1 });
const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();
const cards = (page: Page) => page.locator('app-clients-memberships app-membership-client-item');
const act = async (page: Page, action: string) => {
  await cards(page)
    .first()
    .getByRole('button', { name: /^Actions for/ })
    .click();
  await page.getByRole('menuitem', { name: action, exact: true }).click();
};

async function openMembershipsOf(page: Page, name: string): Promise<void> {
  await page.goto('/clients-list');
  await page.locator('app-clients-list').getByRole('searchbox').fill(name);
  await page.locator('app-clients-list').getByRole('button', { name }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
  await page.locator('app-clients-services').getByText('Memberships', { exact: true }).first().click();
  await expect(cards(page).first()).toBeVisible();
}

/** Answers the question with these words; another one may still be on its way out. */
const accept = (page: Page, words: string | RegExp, answer = 'Accept') =>
  page.locator('ion-alert', { hasText: words }).getByRole('button', { name: answer, exact: true }).click();
const APART = 'will also need to be applied on the payment schedule separately';

test('a membership is repriced, paused, resumed and cancelled, and each refusal changes nothing', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await openMembershipsOf(page, 'Priya Raman');
  const card = cards(page).first();
  const periods = page.locator('app-membership-recurring-payment-schedule-component');
  const last = periods.locator('app-period-row').last();

  await act(page, 'Edit');
  await expect(last).toBeVisible();
  await periods.getByRole('textbox', { name: 'Price' }).fill('44.5');
  await periods.getByRole('textbox', { name: 'Price' }).press('Enter');
  await expect(last).toContainText('$44.50');
  await refuseOnce(page, 'membership_management');
  await tap(page, 'Save');
  await accept(page, APART);
  await expect(page.getByText('Unable to update membership')).toBeVisible();
  await tap(page, 'Save');
  await accept(page, APART);
  await expect(page.getByText('Membership has been updated')).toBeVisible();
  await expect(card).toContainText('$44.50');

  // One period gets another amount, and is left out.
  await act(page, 'Edit');
  await last.getByRole('button', { name: /^Edit/ }).click();
  await last.getByRole('textbox').fill('20');
  await refuseOnce(page, 'membership_management');
  await last.getByRole('button', { name: /^Save/ }).click();
  await accept(page, 'Change Amount');
  await expect(page.getByText('Unable to change amount of this period')).toBeVisible();
  await expect(last.getByRole('textbox')).toHaveValue('20');
  await last.getByRole('button', { name: /^Save/ }).click();
  await accept(page, 'Change Amount');
  await expect(last).toContainText('$20');
  await last.getByRole('button', { name: /^Skip/ }).click();
  await tap(page, 'Accept & continue');
  await accept(page, APART);
  await expect(page.getByText('Period was skipped successfully')).toBeVisible();
  await refuseOnce(page, 'recurring_period');
  await last.getByRole('button', { name: /^Restore/ }).click();
  await accept(page, 'Restore period', 'Yes');
  await expect(page.getByText('Unable to restore this period')).toBeVisible();
  await expect(last.getByRole('button', { name: /^Restore/ })).toBeVisible();
  await periods.getByRole('button', { name: 'Back' }).click();

  await act(page, 'Pause');
  await tap(page, 'Accept & continue');
  await accept(page, APART);
  await expect(page.getByText('Membership has been successfully paused')).toBeVisible();
  await expect(card.getByText('paused', { exact: true })).toBeVisible();
  await openMembershipsOf(page, 'Priya Raman');
  await expect(card.getByText('paused', { exact: true })).toBeVisible();
  await expect(card).toContainText('$44.50');

  await refuseOnce(page, 'membership_management');
  await act(page, 'Resume');
  await accept(page, 'Resume membership', 'Yes');
  await expect(page.getByText('Unable to resume membership')).toBeVisible();
  await expect(card.getByText('paused', { exact: true })).toBeVisible();
  await act(page, 'Resume');
  await accept(page, 'Resume membership', 'Yes');
  await expect(card.getByText('active', { exact: true })).toBeVisible();

  await act(page, 'Cancel');
  await accept(page, 'move it to history');
  await accept(page, APART);
  await expect(page.getByText('Membership has been successfully cancelled')).toBeVisible();
  await page.locator('app-clients-memberships').getByText('History', { exact: true }).click();
  await expect(card.getByText('cancelled', { exact: true })).toBeVisible();
});
