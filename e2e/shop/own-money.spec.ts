/*
 * Covers the client's own finances: paying an amount, opening payment links, reading purchases and
 * schedules, and replacing payment methods. Payment tests type an amount on the till's keypad,
 * confirm it in a dialog or a PayPal window, and then count matching payments through separate
 * sessions on the service, so the page's own success message is not the only proof. Several
 * figures build on an opening debt of $324.46. Other tests prepare their case through the owner's
 * or client's session before the page signs in.
 */
import type { Page } from '@playwright/test';
import { setPaypal } from '../../service/testing/business.ts';
import { demoPassword } from '../../service/demo/logins.ts';
import { newClass, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';

const CLIENT = 'client@example.com';
const PAY_NOW = '/client-finances-paynow';

const menu = (page: Page) => page.locator('app-client-payments');
const till = (page: Page) => page.locator('app-client-paynow-page');
const answer = (page: Page, name: string) => page.getByRole('alertdialog').getByRole('button', { name });
/**
 * Picks one tile by its caption among the direct children, since the tiles can hold other totals
 * as well.
 */
const due = (page: Page) => till(page).locator('app-money-tiles > div', { hasText: 'Amount due' });

/**
 * Presses one keypad button per character, in order: "21.35" becomes 2, 1, point, 3, 5. Exact
 * names are needed because a bare digit could also match part of a longer button name. Nothing is
 * cleared first.
 */
async function enterAmount(page: Page, amount: string): Promise<void> {
  for (const name of amount) await till(page).getByRole('button', { name, exact: true }).click();
}

/** The number of payments of this amount in the business's books. */
async function countPayments(url: string, amount: number): Promise<number> {
  const owner = await new Visitor(url).signIn('owner@example.com');
  const client = await new Visitor(url).signIn(CLIENT);
  // The client's session is used only to learn its id, which then narrows the owner's list to this
  // client's transactions.
  const transaction_client_id = [(await client.get('user_logined')).client_id];
  const rows: { is_payment?: 1; amount: number }[] = await owner.get('transactions', {
    transaction_client_id,
  });
  // Charges share the list with payments, so they are left out by their missing mark. Amounts are
  // compared exactly, which is why tests use unusual sums such as 21.35.
  return rows.filter((row) => row.is_payment && row.amount === amount).length;
}

test('a client pays any amount and sees the payment right away', async ({ page, signIn, service }) => {
  await signIn(CLIENT);
  await page.getByRole('tablist').getByText('Finances').click();
  await menu(page).getByRole('button', { name: 'Make Payment' }).click();
  await expect(due(page)).toContainText('$324.46');
  await enterAmount(page, '0.5');
  await till(page).getByRole('button', { name: 'Pay with Card' }).click();
  await expect(page.getByText('Amount must be above 0')).toBeVisible();
  // The refused 0.5 is removed before the next amount is typed on the same keypad.
  await till(page).getByRole('button', { name: 'Clear' }).click();
  await enterAmount(page, '21.35');

  await till(page).getByRole('button', { name: 'Pay with Card' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('a payment of $21.35.');
  // Refusing counts as a failed payment but keeps the amount, so the next click pays 21.35 without
  // typing it again. The count of 1 below then covers both attempts.
  await answer(page, 'No').click();
  await expect(page.getByText('Payment failed')).toBeVisible();
  await till(page).getByRole('button', { name: 'Pay with Card' }).click();
  await answer(page, 'Yes').click();
  await expect(page.getByText('Payment processed successfully')).toBeVisible();
  expect(await countPayments(service.url, 21.35)).toBe(1);

  await menu(page).getByRole('button', { name: 'Transactions' }).click();
  const transactions = page.locator('app-past-payments-page');
  await expect(transactions.locator('app-transaction-item-component').first()).toContainText('$21.35');
  // The debt falls by the payment at once: $324.46 less $21.35 is $303.11.
  await expect(transactions.locator('app-money-tiles')).toContainText('$303.11');
  await transactions.getByRole('tab', { name: 'Stripe' }).click();
  await expect(transactions.locator('app-transaction-item-component').first()).toContainText('$21.35');
});

test('a payment made in another window is not repeated by mistake', async ({ page, signIn, service }) => {
  await signIn(CLIENT, PAY_NOW);
  // A page of the same browser context shares the stored sign-in, so the second window needs no
  // login of its own.
  const otherWindow = await page.context().newPage();
  await otherWindow.goto(PAY_NOW);
  const pay = async (window: Page) => {
    await enterAmount(window, '46.1');
    await till(window).getByRole('button', { name: 'Pay with Card' }).click();
    await answer(window, 'Yes').click();
  };
  // Makes sure this window has loaded the old debt before the other one pays. If it loaded later,
  // it would know of the payment and there would be nothing to warn about.
  await expect(due(page)).toContainText('$324.46');
  await pay(otherWindow);
  await expect(menu(otherWindow)).toBeVisible();
  await pay(page);
  await expect(page.getByText('Your payments have changed since you opened this page')).toBeVisible();
  // The refused attempt refreshes the page: $324.46 less the other window's $46.10 leaves $278.36.
  // The amount typed stays, so the deliberate second payment below needs only a click and a
  // confirmation.
  await expect(due(page)).toContainText('$278.36');
  expect(await countPayments(service.url, 46.1)).toBe(1);
  // The client can still pay again on purpose.
  await till(page).getByRole('button', { name: 'Pay with Card' }).click();
  await answer(page, 'Yes').click();
  await expect(menu(page)).toBeVisible();
  expect(await countPayments(service.url, 46.1)).toBe(2);
});

test('clients can choose PayPal if the business accepts it', async ({ page, signIn, service }) => {
  await setPaypal(await new Visitor(service.url).signIn('owner@example.com'));
  await signIn(CLIENT, PAY_NOW);
  await enterAmount(page, '12.5');
  // Used twice, for a canceled and a completed payment. It types no amount, so the $12.50 in the
  // second window shows that canceling kept the entry. The popup is awaited from before the click
  // that opens it.
  const choose = async () => {
    await till(page).getByRole('button', { name: 'Pay', exact: true }).click();
    const opened = page.waitForEvent('popup');
    await page.getByRole('button', { name: 'Pay with Paypal' }).click();
    return opened;
  };
  await (await choose()).getByText('Cancel and return').click();
  await expect(page.getByText('Payment canceled')).toBeVisible();
  const paypal = await choose();
  await expect(paypal.getByText('$12.50')).toBeVisible();
  await paypal.getByText('Pay', { exact: true }).click();
  await expect(menu(page)).toBeVisible();
  expect(await countPayments(service.url, 12.5)).toBe(1);
});

test('a payment link opens after signing in', async ({ page }) => {
  const login = page.locator('app-authentication-login');
  // Signs in through the visible form instead of the fixture, because the point is that the
  // address asked for is still opened after the login page.
  const signIn = async () => {
    await page.goto(PAY_NOW);
    await login.getByLabel('Email').fill(CLIENT);
    await login.getByLabel('Password').first().fill(demoPassword);
    await login.getByRole('button', { name: 'Sign in', exact: true }).click();
    await expect(due(page)).toContainText('$324.46');
  };
  await signIn();
  // The session has expired since.
  await page.evaluate(() => localStorage.setItem('korvanta_token', 'gone'));
  await signIn();
  await till(page).getByRole('button', { name: 'Back' }).click();
  await expect(menu(page)).toBeVisible();

  await page.goto('/tabs/payments?tab=client-finances-invoices');
  const invoices = page.locator('app-client-invoices-page');
  await expect(invoices.getByRole('button', { name: /^Invoice #/ }).first()).toBeVisible();
  // The page was opened from a link, without passing through the menu, yet Back must lead to the
  // menu.
  await invoices.getByRole('button', { name: 'Back' }).click();
  await expect(menu(page).getByRole('button', { name: 'Make Payment' })).toBeVisible();
});

test('a payment link opens the dashboard for trainers', async ({ page, signIn }) => {
  // The link is meant for clients, so another kind of user must be taken elsewhere instead of to a
  // till.
  await signIn('owner@example.com', PAY_NOW);
  await expect(page).toHaveURL(/dashboard/);
});

test('clients see their purchases and recurring payments, but no hidden totals', async ({
  page,
  signIn,
  owner,
}) => {
  // Set before the client signs in, so that the pages load with the totals already hidden.
  await owner.set('client_area_settings', { hide_charges_payments: 1 });
  await signIn(CLIENT, '/client-finances-my-purchases');
  const bought = page.locator('app-my-purchases');
  await expect(bought.locator('app-service-card')).toHaveText([/10 personal sessions/, /Unlimited summer/]);
  await expect(bought).toContainText('Renewals are paid from your stored payment method.');
  await bought.getByRole('tab', { name: 'History' }).click();
  await expect(bought.locator('app-service-card')).toHaveText([/Intro month/]);
  await bought.getByRole('tab', { name: 'Products' }).click();
  await expect(bought.locator('.card-row').first()).toContainText(/Assigned \d\d \w{3} \d{4}/);
  await bought.getByRole('button', { name: 'Back' }).click();

  await menu(page).getByRole('button', { name: 'Recurring Payments' }).click();
  await page.getByRole('button', { name: 'Weekly personal training' }).click();
  const schedule = page.locator('app-clients-recurring-payment-schedule-component');
  await expect(schedule.locator('app-period-row').first()).toContainText('$65.00');
  // A single button in the whole schedule means that the client can read it but finds no further
  // actions there.
  await expect(schedule.getByRole('button')).toHaveCount(1);

  await page.goto('/client-finances-transactions');
  // The one-item array demands exactly one tile: the amount due remains, and the other totals are
  // gone.
  await expect(page.locator('app-money-tiles > div')).toHaveText([/\$324.46\s*Amount due/]);
});

test('clients who replace a declined card read what will be taken from the next one', async ({
  page,
  signIn,
  owner,
  service,
}) => {
  const client = await new Visitor(service.url).signIn(CLIENT);
  const { client_id } = await client.get('user_logined');
  const stripe = (fields: object) => client.set('manage_stripe', { client_id, ...fields });
  await stripe({ action: 'add', stripe_card_id: 'tok_Visa_9995_03_2031_a1' });
  const { cards } = await stripe({ action: 'get' });
  // The new card is taken as the last in the list. It must be the default before the booking
  // below, because the renewal is charged to it.
  await stripe({ action: 'set_default', card_id: cards.at(-1).id });
  // Its last credit renews it at once, as the client has no other package of this kind.
  const [, , { id: package_id }] = await owner.get('services_packages');
  const custom_fields = { owing: 90, count_classes: 1 };
  const renewal = { renew: 1, collect_pay_for_auto_renew: 1 };
  // The reply's id stands for this client's own copy of the package, and the booking needs that
  // one, not the id of the package on offer.
  const { sold_id } = await owner.set('assign_package', { client_id, package_id, custom_fields, ...renewal });
  const { id: event_id } = await save(owner, newClass({ date: dayAhead(1) }));
  // Booking uses the one credit, which sets off the renewal and its $90 payment. The page is
  // opened only afterwards, so the failed payment is already waiting.
  await client.set('client_do_class_booking', {
    event_id,
    mode: 'deduct_package',
    client_package_id: sold_id,
  });

  await signIn(CLIENT, '/setting-payment-methods');
  // Choosing another card must tell the client what it will be charged: the $90.00 owed, with the
  // date of the next attempt.
  await page.getByRole('button', { name: 'Set as default' }).first().click();
  await expect(page.getByText(/Payment failed, next attempt: \$90\.00 on \d/)).toBeVisible();
});

test.describe('Stripe and GoCardless', () => {
  test.use({ business: { payment_gateway: 'stripe_and_gocardless', country_id: '36' } });

  test('a client who adds a payment method returns to the "Finances" menu', async ({ page, signIn }) => {
    // An unknown return address must not be followed: Back falls back to the settings menu. The
    // visit after it uses a real one and has to return there once the account is saved.
    await signIn(CLIENT, '/setting-payment-methods?returnUrl=nowhere');
    await page.getByRole('button', { name: 'Back' }).click();
    await expect(page).toHaveURL(/setting-menu/);
    await page.goto('/setting-payment-methods?returnUrl=tabs/payments');
    await page.getByRole('button', { name: 'Add new card/bank account' }).click();
    const form = page.locator('app-payment-gateway-stripe-gocardless-form-component');
    await form.getByRole('tab', { name: 'GoCardless' }).click();
    // Exact, because "BSB" is also the start of the second field's label.
    await form.getByLabel('BSB', { exact: true }).fill('062');
    await form.getByLabel('BSB, second half').fill('104');
    await form.getByLabel('Account number').fill('10492211');
    await form.getByLabel('If more than one person is required').check();
    await form.getByRole('button', { name: 'Save' }).click();
    await page.getByRole('button', { name: 'Confirm' }).click();
    await expect(menu(page)).toBeVisible();
    await menu(page).getByRole('button', { name: 'Make Payment' }).click();
    // The button names the method just added, which shows that the till already uses the bank
    // account.
    await expect(till(page).getByRole('button', { name: 'Pay with Bank Account' })).toBeVisible();
  });
});
