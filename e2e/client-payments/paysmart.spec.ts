/*
 * Exercises the Paysmart tab of a client's finances, where the payment method and the recurring
 * payment are set up in one form. `open` reaches the tab, and `collect` fills in the part of the
 * form about the payment, so a test enters the card or bank account before calling it. The first
 * test takes one client through setup, suspension, a refused and a successful removal, and both
 * kinds of replacement. The second prepares a suspension through the service and checks what staff
 * without the right to take payments see.
 */
import type { Page } from '@playwright/test';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { Visitor, trainerWith } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';
import { openGateway } from './open-gateway.ts';

test.use({ business: { payment_gateway: 'paysmart' } });

const open = async (page: Page) => {
  await openGateway(page, 'Paysmart');
  const paysmart = page.locator('app-clients-paysmart');
  const tap = (name: string) => paysmart.getByRole('button', { name, exact: true }).click();
  return { paysmart, tap, card: paysmart.locator('app-payment-card') };
};

/** Sets up a recurring payment. The payment method must be filled in. */
const collect = async (page: Page, start: string) => {
  const form = page.locator('app-payment-gateway-paysmart-form-component');
  await form.getByLabel('Payment name').fill('Coaching');
  await form.getByLabel('Start date').fill(start);
  await form.getByLabel('Number of payments').fill('12');
  await form.getByLabel('Payment amount').fill('65.5');
  await form.getByLabel('Birthday').fill('1990-03-12');
  // `all()` returns what is there at that moment without waiting, so it must come after the fields
  // above, whose filling waits for the form. It covers however many terms the form has.
  for (const term of await form.locator('app-term input').all()) await term.check();
  await form.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Proceed' }).click();
  await expect(page.getByText('Email has been sent')).toBeVisible();
};

test('a recurring payment is set up, suspended, resumed and replaced', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const { paysmart, tap, card } = await open(page);
  await tap('Add recurring paysmart payment');
  await page.getByLabel('Name on card').fill('Hannah Lindqvist');
  await page.getByLabel('Card number').fill('4242424242424242');
  // With a start in 2099 nothing is due yet, which the check for an empty payment list relies on.
  await collect(page, '2099-01-05');
  await expect(card).toContainText('4242');
  await expect(paysmart.getByText('$65.50 per week')).toBeVisible();

  await tap('Suspend recurring payment');
  const create = page.getByRole('button', { name: 'Create suspension' });
  // Sent without any input, to see that the start and the end date are reported together.
  await create.click();
  const toast = page.getByRole('alert');
  await expect(toast).toContainText('Start date must be in the future');
  await expect(toast).toContainText('Please enter suspension end date');
  await page.getByRole('switch', { name: 'Unlimited suspension' }).check();
  // An unlimited suspension has no end, so the field must go away, and with it the error about a
  // missing end date.
  await expect(page.getByLabel('Suspension end date')).toHaveCount(0);
  // A different year from the start of the payment, 2099, so that '05 Jan 2098' after the reload
  // can only be the suspension.
  await page.getByLabel('Suspension start date').fill('2098-01-05');
  await page.getByRole('switch', { name: 'Add suspension fee' }).check();
  await page.getByLabel('Suspension fee (optional)').fill('5.5');
  await page.getByLabel('Suspension fee frequency').selectOption('Ongoing');
  await create.click();
  await expect(paysmart.getByText('$5.50, Ongoing')).toBeVisible();

  await page.goto('/');
  await open(page);
  await expect(paysmart.getByText('05 Jan 2098')).toBeVisible();
  // If removing it fails, nothing changes.
  const refusal = { message: 'manage_paysmart_suspension', error: 'Try later', result: {} };
  await tap('Remove suspension');
  // Added while the question is open, so that the one refusal is used for the removal. It carries
  // an `error` next to an empty result, and that text must reach the user.
  await page.route('**/manage_paysmart_suspension/', (route) => route.fulfill({ json: refusal }), {
    times: 1,
  });
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Try later')).toBeVisible();
  // The dialog must have closed after the failure too, since the button behind it is needed again.
  await expect(page.locator('ion-alert')).toHaveCount(0);
  await tap('Remove suspension');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(paysmart.getByRole('button', { name: 'Suspend recurring payment' })).toBeVisible();

  await paysmart.getByRole('tab', { name: 'Card payments' }).click();
  // Waits until the list shows something. Without this, the check that $65.50 is missing would
  // also pass while the list is loading.
  await expect(paysmart.getByText('Payment', { exact: true }).first()).toBeVisible();
  const taken = paysmart.locator('app-transaction-list').getByText('$65.50');
  await expect(taken).toHaveCount(0);
  await paysmart.getByRole('tab', { name: 'Integration' }).click();
  // Replacing the method alone must keep the payment: the card changes from 4242 to 4444, while
  // '$65.50 per week' stays. The form therefore needs no payment name, dates or amount this time.
  await tap('Replace payment method');
  const form = page.locator('app-payment-gateway-paysmart-form-component');
  await form.getByLabel('Name on card').fill('Hannah Lindqvist');
  await form.getByLabel('Card number').fill('5555555555554444');
  await form.getByLabel('Birthday').fill('1990-03-12');
  for (const term of await form.locator('app-term input').all()) await term.check();
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(card).toContainText('4444');
  await expect(paysmart.getByText('$65.50 per week')).toBeVisible();

  await tap('Replace recurring payment');
  await expect(page.getByText('will replace the existing one')).toBeVisible();
  await page.getByLabel('Bank Account').check();
  await page.getByLabel('BSB', { exact: true }).fill('062');
  await page.getByLabel('BSB, second half').fill('104');
  await page.getByLabel('Account number').fill('10492211');
  await page.getByLabel('Account name').fill('Hannah Lindqvist');
  // The same payment as before, but starting on a day from `dayAhead` instead of in 2099, so the
  // first $65.50 is now expected in the list that was empty above.
  await collect(page, dayAhead());
  await expect(card).toContainText('062104');
  await paysmart.getByRole('tab', { name: 'Card payments' }).click();
  await expect(taken).toBeVisible();
});

test("staff who can't take payments can see a suspension, but not change it", async ({
  page,
  signIn,
  service,
}) => {
  const visitor = new Visitor(service.url);
  // The client's own session is used just to learn the `client_id`; the owner then makes the
  // changes.
  const { client_id } = await (await visitor.signIn('client@example.com')).get('user_logined');
  const owner = await visitor.signIn('owner@example.com');
  const paydetails = { name: 'Hannah', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2099 };
  // The payment method is stored before the suspension is added for the same client.
  await owner.set('manage_paysmart', { client_id, action: 'edit', paydetails });
  const suspension = { is_unlimited_suspension: true, suspension_start_date: '2099-01-05' };
  await owner.set('manage_paysmart_suspension', { client_id, action: 'add', ...suspension });
  const rights = [TrainerConstants.CLIENTS_PERMISSION, TrainerConstants.FINANCES_CLIENTS_PERMISSION];
  await trainerWith(visitor, rights);

  await signIn(`${rights.join('.')}@example.com`.toLowerCase());
  const { paysmart } = await open(page);
  await expect(paysmart.getByText('Suspended from')).toBeVisible();
  // No buttons may be left in the frame. The suspension is awaited first, because a page without
  // content would pass as well.
  await expect(paysmart.locator('app-list-frame').getByRole('button')).toHaveCount(0);
});
