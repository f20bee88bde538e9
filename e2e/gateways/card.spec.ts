/*
 * Adds cards through the Stripe form and watches what reaches the business's own service. The
 * service is only told about a card once the provider has accepted the number, and never gets the
 * valid number itself. A declined card, a lost reply and a field that didn't load each have to
 * leave a form that can be used again. Repeated saving must not store a card twice, which is
 * checked by counting requests and by asking the service.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { expect, test } from '../test.ts';
import { expectReadyToPay, pay } from './paying.ts';

test.use({ business: { payment_gateway: 'stripe' } });

/**
 * The default expiry is far ahead. Only the test of a past date passes its own.
 */
const enterCard = async (page: Page, number: string, expiry = '12 / 39') => {
  await page.getByLabel('Card number').fill(number);
  await page.getByLabel('Expiry date').fill(expiry);
  await page.getByLabel('Security code').fill('123');
};

test('a client adds a card, and a declined one stays in the form', async ({ page, signIn }) => {
  const sent: string[] = [];
  // Listens from before the sign-in, so that no request to store a card is missed.
  page.on('request', (request) => {
    if (request.url().endsWith('/manage_stripe/')) sent.push(request.postData() ?? '');
  });
  await signIn('client@example.com');
  await pay(page);
  const form = page.locator('app-payment-gateway-stripe-form-component');
  const save = form.getByRole('button', { name: 'Save' });

  await enterCard(page, '4242 4242 4242 4242', '08 / 24');
  await expect(form.getByText("Your card's expiration year is in the past.")).toBeVisible();
  // The phone switches to dark mode while the form is open.
  const textColor = () => form.evaluate((element) => getComputedStyle(element).color);
  const light = await textColor();
  await page.emulateMedia({ colorScheme: 'dark' });
  await expect.poll(textColor).not.toBe(light);
  // The card field has to follow the form's new colour, or its text could be unreadable on the
  // dark background.
  await expect(page.getByLabel('Card number')).toHaveCSS('color', await textColor());
  await page.emulateMedia({ colorScheme: 'light' });

  // One card is declined right away, the other when storing it.
  await enterCard(page, '4000 0000 0000 0002');
  await save.click();
  await expect(page.getByText('Your card was declined.')).toBeVisible();
  // The first card was declined before the service heard of it. The second gets there and is
  // declined then, which makes one request.
  expect(sent).toEqual([]);
  await enterCard(page, '4000 0000 0000 0341');
  await save.click();
  await expect.poll(() => sent.length).toBe(1);
  await expect(page.getByText('Your card was declined.')).toBeVisible();
  await expect(page.getByLabel('Card number')).toHaveValue('4000 0000 0000 0341');

  await enterCard(page, '4242 4242 4242 4242');
  await save.dblclick();
  await expect(page.getByText('Card has been added successfully')).toBeVisible();
  await expectReadyToPay(page);
  // One request for the card declined on storing and one for the valid card, although its button
  // was clicked twice.
  expect(sent).toHaveLength(2);
  // Looks for the digits without the spaces that were typed, in all the bodies joined together.
  expect(sent.join()).not.toContain('42424242');

  // Clients with a card aren't asked for another one.
  await pay(page);
  await expectReadyToPay(page);
  await expect(form).toHaveCount(0);
});

test('a card is stored only once if the reply was lost', async ({ page, service, signIn }) => {
  await signIn('client@example.com');
  await pay(page);
  await enterCard(page, '4242 4242 4242 4242');
  await page.route(
    '**/data/set/manage_stripe/',
    async (route) => {
      // The service gets the request and handles it, but the page sees a failed connection. It
      // can't know that the card was stored.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  const save = page.getByRole('button', { name: 'Save' });
  await save.click();
  await expect(page.locator('.toast-danger')).toBeVisible();
  await save.click();
  await expect(page.getByText('Card has been added successfully')).toBeVisible();
  await expectReadyToPay(page);
  // Asks the service directly, as the page might show one card even if there were two.
  const client = await new Visitor(service.url).signIn('client@example.com');
  expect((await client.set('manage_stripe', { action: 'get' })).cards).toHaveLength(1);
});

test('the card field can be reloaded after an error', async ({ page, signIn }) => {
  await signIn('client@example.com');
  await page.route('**/providers/stripe/**', (route) => route.abort(), { times: 1 });
  await pay(page);
  await expect(page.getByText('Unable to load the card field.')).toBeVisible();
  // Saving without a loaded field must not get in the way of trying again.
  await page.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByLabel('Card number')).toBeVisible();
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByLabel('Card number')).toHaveCount(0);
  // Nothing was entered, so going back must not leave a question open.
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
});
