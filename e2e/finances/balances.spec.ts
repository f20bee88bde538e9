/*
 * Compares two views of the same money: a client's amount in the balance list, and payments minus
 * charges in their payment history. All amounts are turned into whole cents. The balance at the
 * start is read first, and the later expectations are derived from it, so the test holds whatever
 * the client owes at the beginning.
 */
import { expect, test } from '../test.ts';

test("a client's balance matches their transactions, and follows a new charge", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Finances').click();
  await page.locator('app-finances-menu').getByRole('button', { name: 'Balances' }).click();
  const list = page.locator('app-finances-blanaces-page');
  const rows = list.locator('app-balance-item-component');
  await expect(rows.nth(1)).toBeVisible();
  const search = list.getByRole('searchbox');
  await search.fill('ben');
  await expect(rows).toHaveText([/^Ben Carter/, /^Olivia Bennett/]);
  await search.fill('isaac');
  await expect(rows).toHaveCount(1);
  // Rounding is needed because 0.29 * 100 is slightly less than 29 in floating point. A minus sign
  // is kept, so "-$1,234.50" gives -123450.
  const cents = (text: string) => Math.round(Number(text.replace(/[$,+]/g, '')) * 100);
  const balance = async () => cents((await rows.locator('.amount').textContent()) ?? '');
  const before = await balance();

  const history = page.locator('app-payment-history-modal');
  const tile = async (label: string) =>
    cents(await history.locator('app-money-tiles > div', { hasText: label }).locator('b').innerText());
  await rows.getByRole('button', { name: 'Isaac Adeyemi' }).click();
  // The tiles are read once below, without retries, and an empty text would count as 0.
  await expect(history.locator('app-money-tiles b').first()).toHaveText(/\d/);
  expect((await tile('Payments total')) - (await tile('Charges total'))).toBe(before);

  await history.getByRole('button', { name: 'New transaction' }).click();
  const form = page.locator('app-add-payment-modal');
  await form.getByRole('tab', { name: 'New charge' }).click();
  await form.getByLabel('Charge amount').fill('0.29');
  await form.getByLabel('Charge notes').fill('Chalk');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(form).toHaveCount(0);
  await expect
    .poll(async () => (await tile('Payments total')) - (await tile('Charges total')))
    .toBe(before - 29);
  await history.getByRole('button', { name: 'Back' }).click();
  await expect(history).toHaveCount(0);
  // The search for Isaac still applies, so the single row is his.
  await expect.poll(balance).toBe(before - 29);
});
