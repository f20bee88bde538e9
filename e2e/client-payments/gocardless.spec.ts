/*
 * Tests bank mandates with GoCardless, alone and next to Stripe, as the owner of a business. The
 * helpers `giveCard` and `giveAccount` only fill in and send a form that is already open, so each
 * test has to press the button that opens it first. With both providers, the client's page starts
 * with a choice between them; the tests follow how it gives way to the chosen provider's page and
 * comes back once the payment method is removed.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { waitForHistory } from '../history.ts';
import { expect, test } from '../test.ts';
import { openGateway } from './open-gateway.ts';

const giveCard = async (page: Page) => {
  await page.getByLabel('Card number').fill('4242 4242 4242 4242');
  await page.getByLabel('Expiry date').fill('12 / 39');
  await page.getByLabel('Security code').fill('123');
  await page.getByRole('button', { name: 'Save' }).click();
};

const giveAccount = async (page: Page, number: string) => {
  await page.getByLabel('BSB', { exact: true }).fill('062104');
  await page.getByLabel('Account number').fill(number);
  // Not every form has this term, so it is ticked only if it is there. `count()` doesn't wait, but
  // filling in the fields above has already waited for the form.
  const term = page.getByLabel('If more than one person is required');
  if (await term.count()) await term.check();
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Confirm' }).click();
};

test.describe('with GoCardless', () => {
  test.use({ business: { payment_gateway: 'gocardless' } });

  test('a mandate is added, shown, replaced and removed', async ({ page, signIn }) => {
    await signIn('owner@example.com');
    await openGateway(page, 'GoCardless');
    const gocardless = page.locator('app-clients-gocardless');
    const tap = (name: string) => gocardless.getByRole('button', { name, exact: true }).click();
    await tap('Add Bank Account');
    await giveAccount(page, '10492211');
    await expect(gocardless.getByText('Pending Submission')).toBeVisible();
    // Both waits start before the click, as the events may come before the next line runs. The
    // request is awaited on the context, because a popup's requests aren't reported on the page
    // that opened it.
    const opened = page.waitForEvent('popup');
    const asked = page.context().waitForEvent('request', (request) => request.url().includes('mandate'));
    await tap('View mandate');
    await asked;
    // A page behind another one only renders once a second.
    await (await opened).close();

    await tap('Replace Bank Account');
    await page.getByRole('button', { name: 'Yes', exact: true }).click();
    await giveAccount(page, '10492233');
    // The new account ends in 33 and the replaced one in 11, so this can't match the old mandate.
    await expect(gocardless.getByText(/33$/)).toBeVisible();

    await tap('Remove Bank Account');
    await page.getByRole('button', { name: 'Yes', exact: true }).click();
    await expect(gocardless.getByText('No bank account details stored yet')).toBeVisible();
  });
});

test.describe('with both providers', () => {
  test.use({ business: { payment_gateway: 'stripe_and_gocardless' } });

  test('adding a payment method opens its page, and removing it returns to the choice', async ({
    page,
    signIn,
  }) => {
    await signIn('owner@example.com');
    await openGateway(page, 'Stripe and GoCardless');
    const choice = page.locator('app-clients-stripe-gocardless');
    await choice.getByRole('button', { name: 'Add Card (Stripe)' }).click();
    await expect(page.getByLabel('Card number')).toBeVisible();
    // `exact` matters here, because the name 'Stripe and GoCardless' contains this word as well.
    // The check follows the card field, so the Stripe page is already open.
    await expect(page.getByRole('tab', { name: 'GoCardless', exact: true })).toHaveCount(0);
    await giveCard(page);
    const stripe = page.locator('app-clients-stripe');
    await expect(stripe.locator('app-payment-card')).toContainText('4242');
    await expect(page.locator('app-clients-payments').getByRole('tab', { name: 'Stripe' })).toBeVisible();

    await stripe.getByRole('button', { name: 'Remove primary card' }).click();
    await page.getByRole('button', { name: 'Yes', exact: true }).click();
    // Using `choice` again also proves that the page went back to it after the card was removed.
    await choice.getByRole('button', { name: 'Add Bank Account (Gocardless)' }).click();
    await giveAccount(page, '10492211');
    await expect(page.locator('app-clients-gocardless').getByText('Pending Submission')).toBeVisible();
  });

  test('a card is charged even if a mandate was added later, and Back skips the choice', async ({
    page,
    service,
    signIn,
  }) => {
    await signIn('owner@example.com');
    await openGateway(page, 'Stripe and GoCardless');
    const choice = page.locator('app-clients-stripe-gocardless');
    await choice.getByRole('button', { name: 'Add Card (Stripe)' }).click();
    await giveCard(page);
    const stripe = page.locator('app-clients-stripe');
    await expect(stripe.locator('app-payment-card')).toContainText('4242');

    // The client adds the mandate in a separate session while the owner's browser stays on the
    // card's page. The API takes the BSB in two parts, whereas the form above has one field for
    // it.
    const client = await new Visitor(service.url).signIn('client@example.com');
    const account = { account_holder_name: 'Hannah', account_number: '10492211', bsb1: '062', bsb2: '104' };
    expect(await client.set('gc_add_bank_account', account)).toEqual({ success: true });
    await stripe.getByRole('button', { name: 'New payment' }).click();
    const form = page.locator('app-add-payment-modal');
    await form.getByLabel('Payment amount').fill('16.99');
    await form.getByRole('button', { name: 'Save' }).click();
    await page.getByRole('button', { name: 'Yes', exact: true }).click();
    // The payment must end up among the card payments, which shows that the later mandate didn't
    // take over.
    await expect(stripe.getByRole('tab', { name: 'Card payments' })).toHaveAttribute('aria-selected', 'true');

    await waitForHistory(page);
    // `page.goBack()` may still count from that entry, and then does nothing.
    await page.evaluate(() => history.back());
    // One step back has to lead to the transactions. The choice between the providers, where the
    // card was added, must not appear on the way.
    await expect(page).toHaveURL(/clients-payments\/transactions/);
    await page.locator('app-clients-payments').getByRole('tab', { name: 'Stripe' }).click();
    await stripe.getByRole('tab', { name: 'Settings' }).click();

    await stripe.getByRole('button', { name: 'Remove primary card' }).click();
    const question = page.getByRole('alertdialog');
    // A mandate is still stored, so the recurring payments move to it and the question must not
    // speak of cancelling. Once the mandate is the only method left, removing it does cancel them,
    // and the last question says so.
    await expect(question).toContainText('Recurring payments will be taken from the stored bank account.');
    await expect(question).not.toContainText('cancelled');
    await question.getByRole('button', { name: 'Yes', exact: true }).click();
    await page.locator('app-clients-gocardless').getByRole('button', { name: 'Remove Bank Account' }).click();
    await expect(question).toContainText('All client Recurring payments will be cancelled.');
  });
});
