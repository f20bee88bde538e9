/*
 * Drives one sale of a product through the Clients pages and then stays in the payment form that
 * opens after it. The form is refused in turn by its own checks, by a reply with an error and by a
 * lost connection, and each time the input has to survive. Only then is the payment sent for real,
 * and the request is compared with the sale's amount and the business's day. The steps share one
 * open form, so their order matters.
 */
import { expect, test } from '../test.ts';

// The phone and the business are in different time zones.
test.use({ timezoneId: 'America/Los_Angeles', business: { timezone: 'Australia/Sydney' } });

// At 21:30 UTC it is 08:30 on 11 March in Sydney, but 14:30 on 10 March in Los Angeles. A date
// taken from the phone would be one day early.
test("the payment for a sale is exact, and has the business's date", async ({ page, signIn }) => {
  // It is still the day before where the phone is.
  await page.clock.setFixedTime('2026-03-10T21:30:00Z');
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.locator('app-clients-list').getByRole('searchbox').fill('Isaac');
  await page.locator('app-clients-list').getByRole('button', { name: 'Isaac Adeyemi' }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
  await page.getByRole('tab', { name: 'Products' }).click();
  await page.getByRole('button', { name: 'Add product' }).click();
  await page.getByRole('button', { name: 'Training gear' }).click();
  await page.locator('app-services-product-list').getByText('Resistance band set').click();
  await page.getByLabel('Price').fill('16.99');
  await page.getByRole('switch', { name: 'Make a payment' }).check();
  await page.getByRole('button', { name: 'Save' }).click();

  const form = page.locator('app-payment-modal');
  const save = form.getByRole('button', { name: 'Save' });
  const type = form.getByLabel('Payment type');
  const amount = form.getByLabel('Payment amount');
  await expect(form.getByText('Isaac Adeyemi')).toBeVisible();
  await expect(form.getByText('11/03/2026')).toBeVisible();
  await expect(amount).toHaveValue('16.99');
  // Isaac's stored card is preselected. Its provider collects the money today.
  const stored = form.getByRole('switch', { name: "Make payment using Isaac's stored card in Stripe?" });
  await expect(stored).toBeChecked();
  await expect(form.getByText('Credit Card (Stripe)')).toBeVisible();
  // While the stored card is used, its type is fixed, so there is no list to choose from.
  await expect(type).toHaveCount(0);
  await save.click();
  await expect(page.getByText('This will take a payment of $16.99')).toBeVisible();
  await page.getByRole('button', { name: 'No', exact: true }).click();
  // The form can only be used again once the alert has gone.
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await stored.uncheck();
  await expect(type.locator('option')).toHaveText([
    'No payment type',
    'Cash',
    'Card terminal',
    'Bank transfer',
    'Cheque',
    'Other',
    'Credit Card (Stripe)',
  ]);

  // Type and amount are left out one at a time, so each message can be tied to its own field.
  await save.click();
  await expect(page.getByText('Please choose payment type!')).toBeVisible();
  await type.selectOption('Bank transfer');
  await amount.fill('');
  await save.click();
  await expect(page.getByText('Please enter payment amount!')).toBeVisible();
  await amount.fill('16.99');

  // The refusal arrives with status 200, as `fulfill` uses that by default, so only the body tells
  // that it failed. Each of the two routes answers once and then steps aside.
  const refusal = { message: 'payment', error: 'Closed', result: { payment: { errors: 'Closed' } } };
  await page.route('**/data/set/payment/', (route) => route.fulfill({ json: refusal }), { times: 1 });
  await save.click();
  await expect(page.getByText('Closed')).toBeVisible();
  await expect(type.locator('option:checked')).toHaveText('Bank transfer');

  await page.route('**/data/set/payment/', (route) => route.abort(), { times: 1 });
  await save.click();
  await expect(page.getByText('Unable to reach the server')).toBeVisible();
  await expect(amount).toHaveValue('16.99');

  // Waiting starts before the click, as a request sent earlier than the wait would be missed.
  const sent = page.waitForRequest('**/data/set/payment/');
  await save.click();
  // After the lost attempt, another save has to be confirmed first.
  await page.getByRole('button', { name: 'Save again' }).click();
  await expect(page.getByText('New payment created')).toBeVisible();
  await expect(form).toHaveCount(0);
  const { payment } = JSON.parse((await sent).postData() ?? '');
  // The amount is a number, not the text from the field, and the date is midnight of Sydney's day.
  expect(payment).toMatchObject({
    amount: 16.99,
    date: '2026-03-11 00:00:00',
    type: 'bank_transfer',
    sold_id: expect.any(String),
  });
});
