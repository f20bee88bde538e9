/*
 * Runs the forms of three other payment providers, each for a business set up with that provider.
 * Requests to the service are collected from before the form opens, so their number shows what was
 * sent and that a double click counts once. Client details are declined first and then accepted in
 * the same form. Purchases start in the store, and the expected price and name are read from the
 * service, not written down here.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { expect, test } from '../test.ts';
import { openGateway } from '../client-payments/open-gateway.ts';
import { expectReadyToPay, pay, sentTo } from './paying.ts';

/**
 * Written without spaces. The form shows them in groups of four, but the service gets the digits
 * alone.
 */
const DECLINED = '4000000000000002';
const CARD = '4242424242424242';

const enterCard = async (page: Page, number: string) => {
  await page.getByLabel('Name on card').fill('Hannah Lindqvist');
  await page.getByLabel('Card number').fill(number);
};
const save = (page: Page) => page.getByRole('button', { name: 'Save' });

/** Buys a membership in the store up to the provider's form. Returns the membership as the business sells it. */
async function buyMembership(page: Page, url: string) {
  // A second session, apart from the one in the browser, which stays signed in as the client.
  const owner = await new Visitor(url).signIn('owner@example.com');
  const memberships: readonly Readonly<Record<string, unknown>>[] = await owner.get('services_memberships');
  // Without a "Silver" this is an empty object, and the test stops at the button that can't be
  // found.
  const item = memberships.find(({ name }) => name === 'Silver') ?? {};
  await page.getByRole('tablist').getByText('Store').click();
  await page.locator('app-stores-menu').getByRole('button', { name: 'Memberships' }).click();
  await page.getByRole('button', { name: 'Buy Silver', exact: true }).click();
  // The terms are accepted before buying.
  await page.getByLabel('I accept the').check();
  await page.locator('app-membership-detail').getByRole('button', { name: 'Buy' }).click();
  return item;
}

/**
 * Gives back the promise of the check, so callers have to await it or a failure would be missed.
 */
const isBought = (page: Page) =>
  expect(page.getByRole('status').getByText('has been bought successfully')).toBeVisible();

test.describe('Ezidebit', () => {
  test.use({ business: { payment_gateway: 'ezidebit' } });

  test('stores a card, and a declined one stays in the form', async ({ page, signIn }) => {
    await signIn('client@example.com');
    const sent = sentTo(page, 'manage_ezidebit');
    await pay(page);
    await enterCard(page, DECLINED);
    await save(page).click();
    // The terms aren't accepted yet, so the form stops before asking the provider.
    await expect(page.getByText('Please enter all required fields')).toBeVisible();
    await page.getByRole('checkbox', { name: 'I agree to the Terms and Conditions' }).check();
    await save(page).click();
    await expect(page.getByText('The details were declined')).toBeVisible();
    await expect(page.getByLabel('Card number')).toHaveValue('4000 0000 0000 0002');
    // The provider declined the card, so nothing was sent to the service.
    expect(sent).toEqual([]);

    // Switching to the other tab and back must not empty the card's fields.
    await page.getByRole('tab', { name: 'Bank Account' }).click();
    await expect(page.getByLabel('Account name')).toBeVisible();
    await page.getByRole('tab', { name: 'Card' }).click();
    await expect(page.getByLabel('Name on card')).toHaveValue('Hannah Lindqvist');
    await enterCard(page, CARD);
    await save(page).dblclick();
    await expect(page.getByText('Ezidebit payment details have been saved')).toBeVisible();
    await expectReadyToPay(page);
    // Exactly one entry, although the button was clicked twice.
    expect(sent).toEqual([expect.objectContaining({ ccnumber: CARD, mode: 'add' })]);
    // With the details stored, paying again goes straight on and doesn't show the form.
    await pay(page);
    await expectReadyToPay(page);
  });

  test("can't save until its script has loaded", async ({ page, signIn }) => {
    await signIn('client@example.com');
    // The first two requests for the script fail, and later ones get through.
    await page.route('**/providers/ezidebit/**', (route) => route.abort(), { times: 2 });
    await pay(page);
    // Limited to the notice inside the form, as the alert after saving has the same text.
    const notice = page.locator('app-retry').getByText('Unable to load the payment form.');
    await expect(notice).toBeVisible();
    await enterCard(page, CARD);
    await page.getByRole('checkbox', { name: 'I agree' }).check();
    await save(page).click();
    await expect(page.getByRole('alert').getByText('Unable to load the payment form.')).toBeVisible();
    await page.getByRole('button', { name: 'Try again' }).click();
    await expect(notice).toBeHidden();
    // Uses the card entered before the script was there, so trying again must not clear the form.
    await save(page).click();
    await expectReadyToPay(page);
  });
});

test.describe('Debitsuccess', () => {
  test.use({ business: { payment_gateway: 'debitsuccess' } });

  test('stores a bank account and buys the membership', async ({ page, signIn, service }) => {
    await signIn('client@example.com');
    const sent = sentTo(page, 'manage_debitsuccess');
    await buyMembership(page, service.url);
    await page.getByRole('tab', { name: 'Bank Account' }).click();
    // Exact, as "BSB" is also part of the second field's label.
    await page.getByLabel('BSB', { exact: true }).fill('062');
    await page.getByLabel('BSB, second half').fill('104');
    await page.getByLabel('Account number').fill('10490002');
    await page.getByLabel('Account name').fill('Hannah Lindqvist');
    await page.getByLabel('I authorise payments').check();
    await save(page).click();
    // One of the two terms is still missing, so this attempt isn't sent.
    await expect(page.getByText('Please enter all required fields')).toBeVisible();
    await page.getByLabel('I have read the').check();
    await save(page).click();
    await expect(page.getByText('The bank account was declined.')).toBeVisible();
    await page.getByLabel('Account number').fill('10492211');
    await save(page).dblclick();
    await isBought(page);
    // The declined account and the corrected one. The incomplete attempt and the second click add
    // nothing.
    expect(sent).toHaveLength(2);
  });

  test("the business sets up a client's payments and emails the contract", async ({ page, signIn }) => {
    await signIn('owner@example.com');
    const sent = sentTo(page, 'manage_debitsuccess');
    const mails = sentTo(page, 'email_contract');
    await openGateway(page, 'Debitsuccess', 'Ben Carter');
    // Exact and within the client's page, so that no other button with a similar name is taken.
    await page
      .locator('app-clients-debitsuccess')
      .getByRole('button', { name: 'Add payment method', exact: true })
      .click();
    await enterCard(page, CARD);
    const form = page.locator('app-payment-gateway-debitsuccess-form-component');
    // Filled one after the other, as each step awaits the one before. The address only has to be
    // there, so any text will do.
    for (const field of ['Address', 'Suburb', 'State', 'Postcode']) await form.getByLabel(field).fill('1');
    for (const term of ['I authorise payments', 'I have read the']) await form.getByLabel(term).check();
    // Far enough ahead to remain in the future.
    await page.getByLabel('Start date').fill('2099-01-05');
    await page.getByRole('switch', { name: 'Rollover week by week until cancelled' }).check();
    await page.getByLabel('Period').selectOption('Monthly');
    await page.getByLabel('Payment amount').fill('65.5');
    await save(page).click();

    const email = page.getByLabel('Please enter client email address (mandatory):');
    // An invalid address keeps the dialog open, where it can be corrected.
    await email.fill('nobody');
    await page.getByRole('button', { name: 'Proceed' }).click();
    await expect(page.getByText('Email is invalid')).toBeVisible();
    await email.fill('client@example.com');
    await page.getByRole('button', { name: 'Proceed' }).click();
    await expect(page.getByText('Email has been sent')).toBeVisible();
    // Just one email was requested, as the invalid address was stopped in the dialog. It is for
    // the same client as the first payment request.
    expect(mails).toEqual([{ client_id: sent[0]?.['client_id'] }]);
    // Other requests to the same address may be in the list, so one match is enough. "Monthly" is
    // sent as the text "30", the rollover as `unlimited_payment`, and the amount as a number.
    expect(sent).toContainEqual(
      expect.objectContaining({ unlimited_payment: true, payment_term_period: '30', payment_amount: 65.5 }),
    );
  });
});

test.describe('Paysmart', () => {
  test.use({ business: { payment_gateway: 'paysmart' } });

  test("sells a membership at the store's price", async ({ page, signIn, service }) => {
    await signIn('client@example.com');
    const sent = sentTo(page, 'manage_paysmart');
    // Holds the price and name that the form and the request are compared with below.
    const item = await buyMembership(page, service.url);
    await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
    await enterCard(page, DECLINED);
    const form = page.locator('app-payment-gateway-paysmart-form-component');
    // The terms of the purchase can't be changed.
    await expect(form.getByText(`$${Number(item['payment_amount']).toFixed(2)} per week`)).toBeVisible();
    // The price is there as text only, with no field for name, amount or term.
    await expect(form.getByRole('textbox', { name: /Payment (name|amount|term)/ })).toHaveCount(0);
    await form.getByLabel('Birthday').fill('1990-03-12');
    // `all` doesn't wait for elements, so it relies on the form having been seen above.
    for (const term of await form.locator('app-term input').all()) await term.check();
    await save(page).click();
    await expect(page.getByText('Your card was declined.')).toBeVisible();
    await enterCard(page, CARD);
    await save(page).dblclick();
    await isBought(page);
    // First the declined card, then the valid one.
    const saved = sent.filter(({ recpayment }) => recpayment);
    // Requests without `recpayment` are left out. The double click on the valid card again adds
    // only one.
    expect(saved).toHaveLength(2);
    // The birthday 1990-03-12 is sent in two parts, "12 Mar" and "1990". Price and name must be
    // those of the membership in the store.
    expect(saved[1]).toMatchObject({
      store_membership_id: item['id'],
      recpayment: { payment_name: item['name'], payment_amount: item['payment_amount'] },
      extra: { Birthday: '12 Mar', birthday_year: '1990' },
    });
  });
});
