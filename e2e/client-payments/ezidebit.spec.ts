/*
 * Exercises the Ezidebit tab of a client's finances as the owner. `open` goes to the tab and
 * returns locators that remain usable after a reload, because they are resolved at each use. The
 * first test changes one client's payment method step by step, from card to bank account to
 * nothing, with one refused removal in between. The second stores a card through the service, then
 * sets up and edits a recurring payment, takes a single one and opens the explanation of a refund.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { expect, test } from '../test.ts';
import { openGateway } from './open-gateway.ts';

test.use({ business: { payment_gateway: 'ezidebit' } });

const open = async (page: Page) => {
  await openGateway(page, 'Ezidebit');
  const ezidebit = page.locator('app-clients-ezidebit');
  const tap = (name: string) => ezidebit.getByRole('button', { name, exact: true }).click();
  return { ezidebit, tap, card: ezidebit.locator('app-payment-card') };
};
const save = (page: Page) => page.getByRole('button', { name: 'Save' }).click();

test('a card is stored, replaced by a bank account, and removed', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const { ezidebit, tap, card } = await open(page);
  await tap('Add payment method');
  await page.getByLabel('Name on card').fill('Hannah Lindqvist');
  await page.getByLabel('Card number').fill('4242424242424242');
  await page.getByLabel('I agree to the').check();
  await save(page);
  await expect(card).toContainText('4242');
  await expect(ezidebit.getByText('American Express')).toBeVisible();

  await tap('Update payment method');
  await page.getByRole('tab', { name: 'Bank Account' }).click();
  // `exact` keeps this from also matching 'BSB, second half', which would make the locator
  // ambiguous. The halves 062 and 104 are shown joined as 062104 on the card.
  await page.getByLabel('BSB', { exact: true }).fill('062');
  await page.getByLabel('BSB, second half').fill('104');
  await page.getByLabel('Account number').fill('10492211');
  await page.getByLabel('Account name').fill('Hannah Lindqvist');
  await save(page);
  await expect(card).toContainText('062104');

  await page.goto('/');
  await open(page);
  // These are the last four digits of 10492211, shown after the reload.
  await expect(card).toContainText('2211');
  await expect(ezidebit.getByText('Each payment')).toBeVisible();
  await expect(ezidebit.getByText('Hannah Lindqvist agreed to the Ezidebit Fees')).toBeVisible();

  // If removing it fails, the account stays.
  const refusal = { message: 'manage_ezidebit', result: { manage_ezidebit: { success: false } } };
  // The question is opened first and the route added before it is answered, so the single refusal
  // goes to the removal. The second attempt reaches the service, because `times: 1` has been used
  // up.
  await tap('Remove payment method');
  await page.route('**/data/set/manage_ezidebit/', (route) => route.fulfill({ json: refusal }), { times: 1 });
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Unable to remove Ezidebit')).toBeVisible();
  await expect(card).toContainText('2211');
  await tap('Remove payment method');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(ezidebit.getByText('No card/bank details stored yet')).toBeVisible();
  await expect(ezidebit.getByRole('tab')).toHaveCount(0);
  await tap('Add payment method');
  // The form opened on the card fields the first time. Now that a bank account was the last method
  // stored, it must open on that tab, although the account is gone.
  await expect(page.getByRole('tab', { name: 'Bank Account' })).toHaveAttribute('aria-selected', 'true');
});

test('single and recurring payments are collected, and refunds are explained', async ({
  page,
  signIn,
  service,
}) => {
  // The client stores the card in a session of their own, which also provides the `client_id`. The
  // browser signs in afterwards as the owner and finds the card in place.
  const client = await new Visitor(service.url).signIn('client@example.com');
  const { client_id } = await client.get('user_logined');
  const details = { name: 'Hannah', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2099 };
  await client.set('manage_ezidebit', { client_id, mode: 'add', ...details });
  await signIn('owner@example.com');
  const { ezidebit, tap } = await open(page);

  await tap('New recurring payment');
  const form = page.locator('app-clients-recurring-payment-schedule-component');
  await form.getByLabel('Payment name').fill('Meal plan');
  // 864e5 milliseconds are one day, so this is 30 days from now. The first ten characters of the
  // ISO text are the date alone, such as 2030-05-17, which is the format a date field takes.
  const nextMonth = new Date(Date.now() + 30 * 864e5).toISOString().slice(0, 10);
  await form.getByLabel('Start date').fill(nextMonth);
  await form.getByLabel('Number of payments').fill('3');
  await form.getByLabel('Payment amount').fill('65.5');
  await form.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Proceed' }).click();
  await expect(page.getByText('Email has been sent')).toBeVisible();
  await expect(ezidebit.getByText('Meal plan')).toBeVisible();

  // Typed amounts that weren't saved can be saved when going back.
  const edit = async () => {
    await ezidebit.getByText('Meal plan').click();
    await page.getByRole('menuitem', { name: 'Edit' }).click();
  };
  await edit();
  // Both locators are resolved at each use, so they also work when the form has been closed and
  // opened again.
  const [first, last] = [form.locator('app-period-row').first(), form.locator('app-period-row').last()];
  await first.getByRole('button', { name: /^Edit/ }).click();
  // Neither this amount nor the general one below is saved by its own button. Answering 'Yes' on
  // the way out must save both: $20.00 for the first period alone, and $70.00 for the last, which
  // has no amount of its own.
  await first.getByRole('textbox').fill('20');
  await form.getByLabel('Payment amount').fill('70');
  await form.getByRole('button', { name: 'Back' }).click();
  await page.locator('ion-alert', { hasText: 'save the changes' }).getByText('Yes').click();
  // The form must be gone before it is opened again, or the next lookups could still find the old
  // one.
  await expect(form).toHaveCount(0);
  await edit();
  await expect(first).toContainText('$20.00');
  await expect(last).toContainText('$70.00');
  await form.getByRole('button', { name: 'Back' }).click();

  await ezidebit.getByRole('tab', { name: 'Settings' }).click();
  await tap('New payment');
  const payment = page.locator('app-add-payment-modal');
  await payment.getByLabel('Payment amount').fill('16.99');
  await payment.getByLabel('Payment notes').fill('Grips');
  await payment.getByRole('button', { name: 'Save' }).click();
  // The payment just made must be at the top of the list.
  await expect(ezidebit.locator('.row').first()).toContainText('Grips');
  // This test doesn't create the 'Paid twice' row; it relies on the service's data having one with
  // a refund of $58.00.
  await ezidebit.locator('.row', { hasText: 'Paid twice' }).getByRole('button', { name: 'Help' }).click();
  await expect(page.getByText('$58.00 was refunded')).toBeVisible();
});
