/*
 * Takes bank accounts through the GoCardless form in three businesses: an Australian client adds
 * one, an owner replaces a British client's, and a client chooses between a card tab and a bank
 * tab. Each test starts recording with `sentTo` before it uses the form, since requests made
 * earlier aren't recorded. Saving only opens a confirmation popup, and the account is sent when
 * that is confirmed. The recorded requests then show what was sent, while the page shows how the
 * app took the reply.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { openGateway } from '../client-payments/open-gateway.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { expectReadyToPay, pay, sentTo } from './paying.ts';

/**
 * Both numbers get as far as the bank. The second is refused only after it has been sent, so it
 * tests the reply and not the form's own checks.
 */
const NUMBER = '10492211';
const DECLINED = '10490002';

const save = (page: Page) => page.getByRole('button', { name: 'Save' });
const popup = (page: Page) => page.locator('app-payment-method-gocardless-confirmation-component');
const confirm = (page: Page) => popup(page).getByRole('button', { name: 'Confirm' });

async function enterAustralianAccount(page: Page, number: string): Promise<void> {
  // The match has to be exact, because `BSB` alone would also find the label of the second half.
  // The popup later shows both halves as `062 - 104`.
  await page.getByLabel('BSB', { exact: true }).fill('062');
  await page.getByLabel('BSB, second half').fill('104');
  await page.getByLabel('Account number').fill(number);
  await page.getByLabel('If more than one person is required').check();
}

test.describe('a mandate', () => {
  test.use({ business: { payment_gateway: 'gocardless', country_id: '36' } });

  test('is stored after confirming it, and a declined account stays in the form', async ({
    page,
    signIn,
  }) => {
    const traces: string[] = [];
    // Both listeners are added before signing in, so that the check for the account number at the
    // end covers the whole test.
    page.on('console', (message) => traces.push(message.text()));
    page.on('request', (request) => traces.push(request.url()));
    await signIn('client@example.com');
    const sent = sentTo(page, 'gc_add_bank_account');
    await pay(page);
    await save(page).click();
    await expect(page.getByText('Please enter all required fields')).toBeVisible();
    await enterAustralianAccount(page, DECLINED);

    // If the bank's name can't be loaded, the confirmation doesn't open.
    await page.route('**/gc_get_bank_name/', (route) => route.abort(), { times: 1 });
    // The wait starts before the click, as the request could otherwise fail before anyone listens.
    // Only one request is aborted, so the next save can load the name.
    const lookupFailed = page.waitForEvent('requestfailed', (request) => request.url().includes('bank_name'));
    await save(page).click();
    await lookupFailed;
    await settle(page);
    await expect(save(page)).toBeEnabled();
    // A count of zero is also true before a popup has had time to open, so this comes after the
    // failed request and `settle`.
    await expect(popup(page)).toHaveCount(0);

    // A double click may open only one popup: with two of them, the locator would match twice and
    // the next check would fail.
    await save(page).dblclick();
    await expect(popup(page)).toContainText('062 - 104');
    await expect(popup(page)).toContainText('Harbour Bank');
    await expect(popup(page)).toContainText('between you and Northlane Strength as set out');
    await popup(page).getByRole('button', { name: 'Close' }).last().click();
    await expect(popup(page)).toHaveCount(0);
    // Neither the empty form, the failed lookup nor the closed popup may have sent anything.
    expect(sent).toEqual([]);

    await save(page).click();
    await confirm(page).click();
    await expect(page.getByText('Your bank has declined this account.')).toBeVisible();
    // The form keeps its input after the refusal, which is why only the account number is filled
    // in again below.
    await expect(page.getByLabel('Account number')).toHaveValue(DECLINED);
    await expect(page.getByLabel('BSB, second half')).toHaveValue('104');

    await page.getByLabel('Account number').fill(NUMBER);
    await save(page).click();
    // Confirming twice must not send twice. The recorded list has to hold exactly one request for
    // each number, the declined one first.
    await confirm(page).dblclick();
    await expect(page.getByText('Bank Account has been added successfully')).toBeVisible();
    await expectReadyToPay(page);
    expect(sent.map(({ account_number }) => account_number)).toEqual([DECLINED, NUMBER]);

    // Playwright leaves IndexedDB out of the storage state unless asked for it.
    const stored = JSON.stringify(await page.context().storageState({ indexedDB: true }));
    // Shows that the storage and the traces were really captured. Without this, the search for the
    // number would also pass on empty text.
    expect([stored, traces.join()]).toEqual([
      expect.stringContaining('korvanta_token'),
      expect.stringContaining('gc_add'),
    ]);
    expect([...traces, stored].join()).not.toContain(NUMBER);
    // Paying again leads straight to the question without the form, so the account is stored.
    await pay(page);
    await expectReadyToPay(page);
  });
});

test.describe('a British mandate', () => {
  test.use({ business: { payment_gateway: 'gocardless', country_id: '826' } });

  test('can be replaced by the business without accepting the terms again', async ({
    page,
    signIn,
    service,
  }) => {
    // The client's account is added through the service, so that the owner has one to replace.
    const client = await new Visitor(service.url).signIn('client@example.com');
    const account = { account_holder_name: 'Hannah', account_number: NUMBER, branch_code: '20-00-00' };
    await client.set('gc_add_bank_account', account);
    await signIn('owner@example.com');
    const sent = sentTo(page, 'gc_replace_bank_account');
    await openGateway(page, 'GoCardless');
    await page.getByRole('button', { name: 'Replace Bank Account' }).click();
    await page.getByRole('button', { name: 'Yes', exact: true }).click();
    const form = page.locator('app-payment-gateway-gocardless-form-component');
    await form.getByLabel('Account number').fill('10492233');
    await form.getByLabel('Branch code').fill('20-00-00');
    // Checked after filling in the form, so the box is missing from a form that is there, not from
    // one still loading.
    await expect(form.getByLabel('If more than one person is required')).toHaveCount(0);
    await save(page).click();
    await confirm(page).click();
    await expect(page.getByText('Bank Account has been replaced successfully')).toBeVisible();
    expect(sent).toEqual([expect.objectContaining({ branch_code: '20-00-00' })]);
  });
});

test.describe('a choice of card and bank account', () => {
  test.use({ business: { payment_gateway: 'stripe_and_gocardless', country_id: '36' } });

  test('keeps the input of both tabs, and stores the selected one', async ({ page, signIn }) => {
    await signIn('client@example.com');
    const cards = sentTo(page, 'manage_stripe');
    await pay(page);
    const form = page.locator('app-payment-gateway-stripe-gocardless-form-component');
    await expect(form.getByText('Add Card (Stripe)')).toBeVisible();
    await page.getByLabel('Card number').fill('4242 4242 4242 4242');
    await form.getByRole('tab', { name: 'GoCardless' }).click();
    await expect(form.getByText('Add Bank Account (Gocardless)')).toBeVisible();
    // This would also pass if the input were gone. Only the value found after switching back
    // proves that it was kept.
    await expect(page.getByLabel('Card number')).toBeHidden();
    await enterAustralianAccount(page, NUMBER);
    await form.getByRole('tab', { name: 'Stripe' }).click();
    await expect(page.getByLabel('Card number')).toHaveValue('4242 4242 4242 4242');
    await form.getByRole('tab', { name: 'GoCardless' }).click();
    await save(page).click();
    await confirm(page).click();
    await expectReadyToPay(page);
    // By now the bank account is stored, so a card request sent along with it would have been
    // recorded.
    expect(cards).toEqual([]);
  });
});
