/*
 * Connects, sets up and disconnects payment providers as the owner, and checks what the page keeps
 * when a reply fails, is late or is empty. `open` loads the settings page anew, so what is seen
 * after it doesn't come from a form left on the screen. `storedGateway` tells which provider the
 * app has noted in the browser. Faked and aborted replies apply to a single request, so the next
 * attempt reaches the service again.
 */
import type { Page } from '@playwright/test';
import { openGateway } from '../client-payments/open-gateway.ts';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';

const open = async (page: Page) => {
  await page.goto('/setting-payment-integration');
  return page.locator('app-setting-payment-integration');
};
/**
 * Searches all values in the local storage, so it needs no key. Values that are JSON themselves
 * get escaped quotes from `stringify`, hence the backslashes are removed first. The result is a
 * piece of JSON: `"ezidebit"` including its quotes, the text `null` without a provider, or
 * undefined if nothing matches.
 */
const storedGateway = (page: Page) =>
  page.evaluate(
    () =>
      /"payment_gateway":("\w+"|null)/.exec(
        JSON.stringify(Object.values(localStorage)).replaceAll('\\', ''),
      )?.[1],
  );

test('disconnecting Stripe requires a tick, and connecting PayPal an email address', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  const cards = await open(page);
  const stripe = cards.locator('app-payment-gateway-stripe-setting');
  await stripe.getByRole('button', { name: 'Disconnect' }).click();
  const dialog = page.locator('app-payment-gateway-stripe-disconect-popup');
  await expect(dialog.getByRole('button', { name: 'Disconnect Stripe' })).toBeDisabled();
  await dialog.getByRole('checkbox').check();
  await dialog.getByRole('button', { name: 'Disconnect Stripe' }).click();
  await expect(page.getByText("You've disconnected your stripe account")).toBeVisible();
  await expect(page).toHaveURL(/setting-menu/);
  // Disconnecting has led to the menu, so the page is opened again. `cards` and `stripe` still
  // work, because locators look up their elements at each use.
  await open(page);
  await expect(stripe.getByRole('button', { name: 'Connect with Stripe' })).toBeVisible();

  const paypal = cards.locator('app-payment-gateway-paypal-setting');
  await paypal.getByRole('button', { name: 'Connect with Paypal' }).click();
  // An address without an @ is refused and the form stays open, so it can be corrected in place.
  await paypal.getByLabel('PayPal email address').fill('nobody');
  await paypal.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Paypal email invalid')).toBeVisible();
  await paypal.getByLabel('PayPal email address').fill('pay@example.com');
  await paypal.getByRole('button', { name: 'Save' }).click();
  await expect(page).toHaveURL(/setting-menu/);
  await open(page);
  await expect(paypal.getByText('Connected (pay@example.com)')).toBeVisible();
});

test.describe('with GoCardless', () => {
  test.use({ business: { payment_gateway: 'gocardless' } });

  test("its status can be reloaded, and a slow reply keeps the user's changes", async ({ page, signIn }) => {
    await signIn('owner@example.com');
    const status = '**/data/get/gc_merchant_account_status/';
    // The first status request fails, which leaves the card without an account until the user
    // tries again.
    await page.route(status, (route) => route.abort(), { times: 1 });
    const cards = await open(page);
    const card = cards.locator('app-payment-gateway-gocardless-setting');
    const days = card.getByRole('combobox');
    await expect(cards.getByText('Unable to load the GoCardless account.')).toBeVisible();
    await card.getByRole('button', { name: 'Options' }).click();
    // As long as the status is unknown, no number of days is selected and there is nothing to
    // save.
    await expect(days).toHaveValue('');
    await expect(card.getByRole('button', { name: 'Save' })).toBeHidden();

    // Holds the second status request, so that the user can choose an option while the reply is
    // still on its way.
    const request = await hold(page, status);
    await cards.getByRole('button', { name: 'Try again' }).click();
    await days.selectOption('5 days');
    // Resolves once the page has handled the reply, so the value checked below is the one that
    // outlasted it. The option is chosen by its label `5 days`, but its value is `5`.
    await request.release();
    await expect(card.getByText('Your GoCardless account is connected.')).toBeVisible();
    await expect(days).toHaveValue('5');
    await card.getByRole('button', { name: 'Save' }).click();
    await expect(page).toHaveURL(/setting-menu/);
    await open(page);
    await card.getByRole('button', { name: 'Options' }).click();
    await expect(days).toHaveValue('5');
  });
});

test.describe('with Debitsuccess', () => {
  test.use({ business: { payment_gateway: 'debitsuccess' } });

  test('a failed save keeps the fee, and an empty reply is an error', async ({ page, signIn }) => {
    await signIn('owner@example.com');
    const code = 'payment_gateway_setting';
    // Answers the next request for the settings with `payload`, by default one that saves. With
    // `isDone`, the service carries out the request first and only its reply is replaced, so the
    // change is real although the app sees the given payload.
    const reply = (payload: object, { verb = 'set', isDone = false } = {}) =>
      page.route(
        `**/data/${verb}/${code}/`,
        async (route) => {
          if (isDone) await route.fetch();
          await route.fulfill({ json: { message: code, result: { [code]: payload } } });
        },
        { times: 1 },
      );
    // A reply without any settings arrives as a normal success, yet the page has to report it as
    // an error. It's prepared before the page opens, because loading the page uses it up.
    await reply({}, { verb: 'get' });
    const cards = await open(page);
    await expect(cards.getByText('Unable to load the payment providers.')).toBeVisible();
    await cards.getByRole('button', { name: 'Try again' }).click();

    const card = cards.locator('app-payment-gateway-debitsuccess-setting');
    const fee = card.locator('#debitsuccess-client-charge');
    await card.getByRole('button', { name: 'Options' }).click();
    await card.getByRole('switch').click();
    await fee.fill('12.5');
    await fee.blur();
    // The outer `success` is filled, but `save_result` inside is false, and the app has to take
    // that as a failure.
    await reply({ success: { debitsuccess: { save_result: false } } });
    await card.getByRole('switch').click();
    await expect(page.getByText('Unable to save your profile')).toBeVisible();
    // The switch is clicked again after the failed save, and the fee must still be there, with the
    // typed 12.5 written as 12.50.
    await card.getByRole('switch').click();
    await expect(fee).toHaveValue('12.50');

    // The service really disconnects the provider here, while the app gets no more than `success:
    // true` and must manage with that.
    await reply({ success: true }, { isDone: true });
    await card.getByRole('button', { name: 'Disconnect' }).click();
    await page.getByRole('button', { name: 'Yes', exact: true }).click();
    await expect(page).toHaveURL(/setting-menu/);
    // Polled, because the storage may change a moment after the address does.
    await expect.poll(() => storedGateway(page)).toBe('null');
  });
});

test.describe('with a debit provider', () => {
  test.use({ business: { payment_gateway: 'ezidebit' } });

  test('it stays connected if disconnecting fails, and options can be changed', async ({ page, signIn }) => {
    await signIn('owner@example.com');
    const cards = await open(page);
    const card = cards.locator('app-payment-gateway-ezidebit-setting');
    const disconnect = async () => {
      await card.getByRole('button', { name: 'Disconnect' }).click();
      await page.getByRole('button', { name: 'Yes', exact: true }).click();
    };
    await expect(card.getByText('Connected', { exact: true })).toBeVisible();
    // The error comes inside a reply with status 200, so the app can't rely on the status to
    // notice it.
    const errorReply = {
      message: 'payment_gateway_setting',
      result: { payment_gateway_setting: { error: 'Not now' } },
    };
    await page.route('**/data/set/payment_gateway_setting/', (route) => route.fulfill({ json: errorReply }), {
      times: 1,
    });
    await disconnect();
    await expect(page.getByText('Not now')).toBeVisible();
    await expect(card.getByText('Connected', { exact: true })).toBeVisible();
    // The inner quotes belong to the expected text, as `storedGateway` returns JSON. One read is
    // enough, since the error is already on the page.
    expect(await storedGateway(page)).toBe('"ezidebit"');

    await card.getByRole('button', { name: 'Options' }).click();
    // The switch saves by itself and leads back to the menu, so there is no click on Save.
    await card.getByRole('switch').click();
    await expect(page).toHaveURL(/setting-menu/);
    await open(page);
    await expect(card.getByText('Connected', { exact: true })).toBeVisible();
    await card.getByRole('button', { name: 'Options' }).click();
    await expect(card.getByRole('switch')).toBeChecked();

    await disconnect();
    await expect(page).toHaveURL(/setting-menu/);
    await expect.poll(() => storedGateway(page)).toBe('null');
    // The page is loaded again to show that the provider is gone for good. The button is awaited
    // first, because the hidden text below would also pass on a page that is still empty.
    await open(page);
    await expect(card.getByRole('button', { name: 'Learn more' })).toBeVisible();
    await expect(card.getByText('Connected', { exact: true })).toBeHidden();
  });

  test("disconnecting it removes the clients' payment methods from all pages", async ({
    page,
    signIn,
    owner,
  }) => {
    const clients: readonly Readonly<Record<string, string>>[] = await owner.get('clients');
    const client_id = clients.find(({ first }) => first === 'Aaliyah')?.['id'];
    const card = { name: 'Aaliyah Brooks', ccnumber: '4242424242424242', exp_month: 3, exp_year: 2099 };
    // Stores a card for the client through the service before the owner signs in. The distant year
    // keeps it from expiring.
    await owner.set('manage_ezidebit', { client_id, mode: 'add', ...card });

    await signIn('owner@example.com');
    await openGateway(page, 'Ezidebit', 'Aaliyah Brooks');
    await expect(page.locator('app-clients-ezidebit')).toContainText('4242');
    // Each page has its own Back button, so the search is limited to the page being left.
    const back = (selector: string) => page.locator(selector).getByRole('button', { name: 'Back' }).click();
    await back('app-clients-payments');
    await back('app-clients-setting');
    const list = page.locator('app-clients-list');
    // This locator is used again at the end, where it must find nothing.
    const sign = list.getByRole('button', { name: 'Payment details stored' });
    await expect(sign).toBeVisible();
    await back('app-clients-list');
    // Goes to the settings by clicking, as loading an address would throw away what the app holds
    // in memory, and with it any outdated payment details this test looks for.
    await page.getByRole('link', { name: 'Settings' }).click();
    await page.getByRole('button', { name: 'Settings', exact: true }).click();
    await page.getByRole('button', { name: 'Payment Integration' }).click();
    await page.getByRole('button', { name: 'Disconnect' }).click();
    await page.getByRole('button', { name: 'Yes', exact: true }).click();
    await expect(page).toHaveURL(/setting-menu/);

    await back('app-setting-menu');
    await openGateway(page, 'Payment Integration', 'Aaliyah Brooks');
    await expect(page.getByText('No payment provider connected')).toBeVisible();
    await back('app-clients-payments');
    await back('app-clients-setting');
    // The client has to be listed before the missing sign means anything, because an empty list
    // has no signs either.
    await expect(list.getByRole('button', { name: 'Aaliyah Brooks' })).toBeVisible();
    await expect(sign).toHaveCount(0);
  });
});
