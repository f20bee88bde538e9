import { expect, test } from '../test.ts';
import { ask } from './journey.ts';

const payNow = "paypal.paynowPayment({ name: 'Done & dusted', amount: '16.99' })";

test.describe('PayPal', () => {
  for (const { what, tap, isClosed, status } of [
    { what: 'paid', tap: 'Pay', status: 'success' },
    { what: 'paid and confirmed late', tap: 'Pay, confirmed a little later', status: 'success' },
    {
      what: 'paid, and closed before PayPal leads back',
      tap: 'Pay, confirmed a little later',
      isClosed: true,
      status: 'success',
    },
    { what: 'given up', tap: 'Cancel and return', status: 'canceled' },
    { what: 'closed in the middle', isClosed: true, status: 'canceled' },
  ])
    test(`an order is ${what}`, async ({ page, signIn, context }) => {
      await signIn('client@example.com');
      const opened = page.waitForEvent('popup');
      const answer = await ask(page, payNow);
      const paypal = await opened;
      await expect(paypal.getByText('$16.99')).toBeVisible();
      // The page that PayPal ends on never loads: the window closes first.
      if (isClosed) await context.route('**/clients/onlinepay/**', (route) => route.abort());
      const back = isClosed && tap && paypal.waitForEvent('requestfailed');
      if (tap) await paypal.getByText(tap, { exact: true }).click();
      await back;
      if (isClosed) await paypal.close();
      expect(await answer()).toEqual({ type: 'paynow', orderId: expect.any(String), status });
      expect(paypal.isClosed()).toBe(true);
    });
});
