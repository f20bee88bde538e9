import { type Page, expect } from '@playwright/test';

/** Starts a payment. For a client's first payment, this opens the form of the business's provider. */
export async function pay(page: Page): Promise<void> {
  if (!page.url().endsWith('/client-finances-paynow')) await page.goto('/client-finances-paynow');
  const till = page.locator('app-client-paynow-page');
  await till.getByRole('button', { name: '5', exact: true }).click();
  await till.locator('app-save-footer').getByRole('button').click();
}

/** Clients with a payment method only have to confirm the payment. */
export async function expectReadyToPay(page: Page): Promise<void> {
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('You are about to process a payment');
  await question.getByRole('button', { name: 'No' }).click();
  await expect(question).toHaveCount(0);
}

/** Records the requests that the app sends to a provider from now on. */
export function sentTo(page: Page, code: string): Readonly<Record<string, unknown>>[] {
  const sent: Readonly<Record<string, unknown>>[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith(`/set/${code}/`)) sent.push(JSON.parse(request.postData() ?? '')[code]);
  });
  return sent;
}
