import { type Page, expect } from '@playwright/test';

/**
 * Runs an expression in the app and gives what awaits its value. For forms that no page of the app opens yet; only the
 * journeys' build has the page for it (`e2e/app`), on which `gateway` is the `PaymentGatewayService` and `paypal` the
 * `PaypalService`:
 *
 *     test.use({ business: { payment_gateway: 'ezidebit' } });
 *     …
 *     await signIn('client@example.com');
 *     const answer = await ask(page, 'gateway.openClientPay()');
 *     await page.getByLabel('Name on card').fill('Hannah Lindqvist');
 *     …
 *     expect(await answer()).toBe('stored');
 */
export async function ask(page: Page, expression: string): Promise<() => Promise<unknown>> {
  if (!page.url().endsWith('/journey')) await page.goto('/journey');
  await expect(page.getByRole('heading', { name: 'Journey' })).toBeVisible();
  const value = page.evaluate(expression);
  return () => value;
}

/** What the app sends to a provider's request from now on. */
export function sentTo(page: Page, code: string): Readonly<Record<string, unknown>>[] {
  const sent: Readonly<Record<string, unknown>>[] = [];
  page.on('request', (request) => {
    if (request.url().endsWith(`/set/${code}/`)) sent.push(JSON.parse(request.postData() ?? '')[code]);
  });
  return sent;
}
