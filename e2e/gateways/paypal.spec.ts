import { setPaypal } from '../../service/testing/business.ts';
import { Visitor } from '../../service/testing/service.ts';
import { expect, test } from '../test.ts';
import { ask } from './journey.ts';

const CASES = [
  { what: 'paid', tap: 'Pay', status: 'success' },
  { what: 'paid and confirmed late', tap: 'Pay, confirmed a little later', status: 'success' },
  { what: 'given up', tap: 'Cancel and return', status: 'canceled' },
  { what: 'closed in the middle', tap: null, status: 'canceled' },
] as const;

test.beforeEach(async ({ service, signIn }) => {
  await setPaypal(await new Visitor(service.url).signIn('owner@example.com'));
  await signIn('client@example.com');
});

for (const { what, tap, status } of CASES)
  test(`an order at PayPal is ${what}`, async ({ page }) => {
    const opened = page.waitForEvent('popup');
    const answer = await ask(page, "paypal.paynowPayment({ name: 'Paid & done', amount: '16.99' })");
    const paypal = await opened;
    await expect(paypal.getByText('$16.99')).toBeVisible();
    if (tap) await paypal.getByText(tap, { exact: true }).click();
    else await paypal.close();
    expect(await answer()).toEqual({ type: 'paynow', orderId: expect.any(String), status });
    expect(paypal.isClosed()).toBe(true);
  });

test('an order that was paid is kept when the window closes before PayPal leads back', async ({ page }) => {
  const opened = page.waitForEvent('popup');
  const answer = await ask(page, "paypal.paynowPayment({ amount: '16.99' })");
  const paypal = await opened;
  await expect(paypal.getByText('$16.99')).toBeVisible();
  const order = new URL(paypal.url()).searchParams.get('item_number') ?? '';
  await page.request.post('/paypal/cgi-bin/webscr', { form: { order, amount: '16.99', heard: 'late' } });
  await paypal.close();
  expect(await answer()).toMatchObject({ status: 'success' });
});
