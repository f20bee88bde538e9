import type { Page } from '@playwright/test';
import { setPaypal } from '../../service/testing/business.ts';
import { Visitor } from '../../service/testing/service.ts';
import { expect, test } from '../test.ts';
import { pay } from './paying.ts';

const PAID = 'Payment processed successfully';
const CASES = [
  { what: 'paid', tap: 'Pay', said: PAID },
  { what: 'paid and confirmed late', tap: 'Pay, confirmed a little later', said: PAID },
  { what: 'given up', tap: 'Cancel and return', said: 'Payment canceled' },
  { what: 'closed in the middle', tap: null, said: 'Payment canceled' },
] as const;

test.beforeEach(async ({ service, signIn }) => {
  await setPaypal(await new Visitor(service.url).signIn('owner@example.com'));
  await signIn('client@example.com');
});

async function order(page: Page): Promise<Page> {
  await pay(page);
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Pay with Paypal' }).click();
  const paypal = await opened;
  await expect(paypal.getByText('$5.00')).toBeVisible();
  return paypal;
}

for (const { what, tap, said } of CASES)
  test(`an order at PayPal is ${what}`, async ({ page }) => {
    const paypal = await order(page);
    if (tap) await paypal.getByText(tap, { exact: true }).click();
    else await paypal.close();
    await expect(page.getByText(said)).toBeVisible();
    expect(paypal.isClosed()).toBe(true);
  });

test('an order that was paid is kept when the window closes before PayPal leads back', async ({ page }) => {
  const paypal = await order(page);
  const name = new URL(paypal.url()).searchParams.get('item_number') ?? '';
  await page.request.post('/paypal/cgi-bin/webscr', { form: { order: name, amount: '5', heard: 'late' } });
  await paypal.close();
  await expect(page.getByText(PAID)).toBeVisible();
});
