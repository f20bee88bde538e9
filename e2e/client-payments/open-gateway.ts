import { type Page, expect } from '@playwright/test';

/** Opens a client's page at the payment provider, whose tab has its name. */
export async function openGateway(page: Page, name: string, client = 'Hannah Lindqvist'): Promise<void> {
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page
    .locator('app-clients-list')
    .getByRole('searchbox')
    .fill(client.split(' ')[0] ?? '');
  await page.locator('app-clients-list').getByRole('button', { name: client }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Finances' }).click();
  // The page leads to its first tab by itself.
  await expect(page).toHaveURL(/clients-payments\/\w/);
  await page.locator('app-clients-payments').getByRole('tab', { name, exact: true }).click();
}
