/*
 * Covers a business that has no payment provider: the client's finances then show a 'Payment
 * Integration' tab in place of a provider's. The owner gets a button there that leads to the
 * settings, while staff with rights to clients and their finances see the message without the
 * button.
 */
import { expect, test } from '../test.ts';

test.use({ business: { payment_gateway: '' } });

test("without a payment provider, a client's finances lead to the choice of one", async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.locator('app-clients-list').getByRole('button', { name: 'Aaliyah Brooks' }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();
  await page.locator('app-clients-payments').getByRole('tab', { name: 'Payment Integration' }).click();
  await page.getByRole('button', { name: 'Explore payment integrations' }).click();
  await expect(page).toHaveURL(/\/setting-payment-integration$/);
});

test("staff who can't change the settings aren't sent there", async ({ page, signIn, owner }) => {
  const trainers: readonly { readonly email: string }[] = await owner.get('trainers');
  const trainer = trainers.find(({ email }) => email === 'staff@example.com');
  // The stored trainer is spread first, so that the other fields are sent back as they were and
  // just the permissions change. This happens before the staff member signs in, so the session
  // starts with them.
  await owner.set('trainer', { ...trainer, permissions: { CLIENTS: 1, CLIENTS_FINANCE: 1 } });
  await signIn('staff@example.com', '/clients-list');
  await page.locator('app-clients-list').getByRole('button', { name: 'Aaliyah Brooks' }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();
  await page.locator('app-clients-payments').getByRole('tab', { name: 'Payment Integration' }).click();
  await expect(page.getByText('No payment provider connected')).toBeVisible();
  // An absent button proves something only once the tab has loaded, hence the message is awaited
  // first.
  await expect(page.getByRole('button', { name: 'Explore payment integrations' })).toHaveCount(0);
});
