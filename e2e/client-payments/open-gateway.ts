import { type Page, expect } from '@playwright/test';

/** Opens the tab with the payment provider's name on a client's page. */
export async function openGateway(page: Page, name: string, client = 'Hannah Lindqvist'): Promise<void> {
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page
    .locator('app-clients-list')
    .getByRole('searchbox')
    .fill(client.split(' ')[0] ?? '');
  await page.locator('app-clients-list').getByRole('button', { name: client }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();
  // The page opens its first tab automatically.
  await expect(page).toHaveURL(/clients-payments\/\w/);
  await page.locator('app-clients-payments').getByRole('tab', { name, exact: true }).click();
}
