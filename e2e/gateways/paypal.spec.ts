/*
 * Pays a client's order in PayPal's window and checks what the app tells the client afterwards.
 * Before each test, the owner's business gets PayPal and the client signs in. `order` then starts
 * the payment and returns the open window, and each test ends it in its own way.
 */
import type { Page } from '@playwright/test';
import { setPaypal } from '../../service/testing/business.ts';
import { Visitor } from '../../service/testing/service.ts';
import { expect, test } from '../test.ts';
import { pay } from './paying.ts';

const PAID = 'Payment processed successfully';
const CASES = [
  { result: 'paid', button: 'Pay', message: PAID },
  { result: 'paid and confirmed late', button: 'Pay, confirmed after a few seconds', message: PAID },
  { result: 'cancelled', button: 'Cancel and return', message: 'Payment canceled' },
  { result: 'closed before paying', button: null, message: 'Payment canceled' },
] as const;

test.beforeEach(async ({ service, signIn }) => {
  await setPaypal(await new Visitor(service.url).signIn('owner@example.com'));
  await signIn('client@example.com');
});

async function order(page: Page): Promise<Page> {
  await pay(page);
  // Listening starts before the click, so that the window can't open unnoticed.
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Pay with Paypal' }).click();
  const paypal = await opened;
  await expect(paypal.getByText('$5.00')).toBeVisible();
  return paypal;
}

for (const { result, button, message } of CASES)
  test(`a PayPal order can be ${result}`, async ({ page }) => {
    const paypal = await order(page);
    // Without a button, the test closes the window itself. In the other cases it has to close
    // without the test's help, which the poll below waits for.
    if (button) await paypal.getByText(button, { exact: true }).click();
    else await paypal.close();
    await expect(page.getByText(message)).toBeVisible();
    await expect.poll(() => paypal.isClosed()).toBe(true);
  });

test('a paid order is kept if the window closes before PayPal returns to the app', async ({ page }) => {
  const paypal = await order(page);
  // The window's address names the order. With that, the payment can be posted without using the
  // window, which is then closed before it could report anything to the app.
  const name = new URL(paypal.url()).searchParams.get('item_number') ?? '';
  await page.request.post('/paypal/cgi-bin/webscr', {
    form: { order: name, amount: '5', confirmed: 'late' },
  });
  await paypal.close();
  await expect(page.getByText(PAID)).toBeVisible();
});
