import type { Page } from '@playwright/test';
import { expect, test } from '../test.ts';

const open = async (page: Page) => {
  await page.goto('/setting-payment-integration');
  return page.locator('app-setting-payment-integration');
};
const storedGateway = (page: Page) =>
  page.evaluate(
    () =>
      /"payment_gateway":("\w+"|null)/.exec(
        JSON.stringify(Object.values(localStorage)).replaceAll('\\', ''),
      )?.[1],
  );

test('Stripe goes only with a tick, and PayPal comes with an address', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const cards = await open(page);
  const stripe = cards.locator('app-payment-gateway-stripe-setting');
  await stripe.getByRole('button', { name: 'Disconnect' }).click();
  const dialog = page.locator('app-payment-gateway-stripe-disconect-popup');
  await expect(dialog.getByRole('button', { name: 'Disconnect Stripe' })).toBeDisabled();
  await dialog.getByRole('checkbox').check();
  await dialog.getByRole('button', { name: 'Disconnect Stripe' }).click();
  await expect(page.getByText("You've disconnected stripe account")).toBeVisible();
  await expect(page).toHaveURL(/setting-menu/);
  await open(page);
  await expect(stripe.getByRole('button', { name: 'Connect with Stripe' })).toBeVisible();

  const paypal = cards.locator('app-payment-gateway-paypal-setting');
  await paypal.getByRole('button', { name: 'Connect with Paypal' }).click();
  await paypal.getByLabel('PayPal email address').fill('nobody');
  await paypal.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Paypal email invalid')).toBeVisible();
  await paypal.getByLabel('PayPal email address').fill('pay@example.com');
  await paypal.getByRole('button', { name: 'Save' }).click();
  await expect(page).toHaveURL(/setting-menu/);
  await open(page);
  await expect(paypal.getByText('Connected (pay@example.com)')).toBeVisible();
});

test.describe('with a debit provider', () => {
  test.use({ business: { payment_gateway: 'ezidebit' } });

  test('a refused disconnection leaves it connected, and options are still only options', async ({
    page,
    signIn,
  }) => {
    await signIn('owner@example.com');
    const cards = await open(page);
    const card = cards.locator('app-payment-gateway-ezidebit-setting');
    const disconnect = async () => {
      await card.getByRole('button', { name: 'Disconnect' }).click();
      await page.getByRole('button', { name: 'Yes', exact: true }).click();
    };
    await expect(card.getByText('Connected', { exact: true })).toBeVisible();
    const refusal = {
      message: 'payment_gateway_setting',
      result: { payment_gateway_setting: { error: 'Not now' } },
    };
    await page.route('**/data/set/payment_gateway_setting/', (route) => route.fulfill({ json: refusal }), {
      times: 1,
    });
    await disconnect();
    await expect(page.getByText('Not now')).toBeVisible();
    await expect(card.getByText('Connected', { exact: true })).toBeVisible();
    expect(await storedGateway(page)).toBe('"ezidebit"');

    await card.getByRole('button', { name: 'Options' }).click();
    await card.getByRole('switch').click();
    await expect(page).toHaveURL(/setting-menu/);
    await open(page);
    await expect(card.getByText('Connected', { exact: true })).toBeVisible();
    await card.getByRole('button', { name: 'Options' }).click();
    await expect(card.getByRole('switch')).toBeChecked();

    await disconnect();
    await expect(page).toHaveURL(/setting-menu/);
    expect(await storedGateway(page)).toBe('null');
    await open(page);
    await expect(card.getByRole('button', { name: 'Learn more' })).toBeVisible();
    await expect(card.getByText('Connected', { exact: true })).toBeHidden();
  });
});
