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
