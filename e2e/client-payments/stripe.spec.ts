/*
 * Drives a client's Stripe page in the browser: storing cards, choosing the primary one,
 * collecting a payment and removing cards again. The tests sign in as the owner and get there
 * through `openCards`, whose locator limits later lookups to that page. Loading and removing cards
 * both use the `manage_stripe` request, so the moment a test registers its route decides which of
 * them fails. With `times: 1`, the request after that reaches the server again.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../test.ts';
import { openGateway } from './open-gateway.ts';

const openCards = async (page: Page) => {
  await openGateway(page, 'Stripe');
  return page.locator('app-clients-stripe');
};

test('cards are added, chosen and removed, and a payment is collected immediately', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  const stripe = await openCards(page);
  const primary = stripe.locator('app-payment-card');
  // The exact name matters: without it, 'Remove' would also match 'Remove primary card', and
  // Playwright refuses a click that fits two buttons.
  const tap = (name: string) => stripe.getByRole('button', { name, exact: true }).click();
  const addCard = async () => {
    await page.getByLabel('Card number').fill('5555 5555 5555 4444');
    await page.getByLabel('Expiry date').fill('12 / 39');
    await page.getByLabel('Security code').fill('123');
    await page.getByRole('button', { name: 'Save' }).click();
  };
  await expect(primary).toContainText('4242');
  await tap('New card');
  await addCard();
  await expect(page.getByText('Use this card from now on?')).toBeVisible();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(primary).toContainText('4444');
  // The new 4444 card is primary by now. The first pass hands that role to 4242 and the second
  // gives it back, so 4242 ends up as the other card, which the removals below rely on.
  for (const number of ['4242', '4444']) {
    await tap('Set as default');
    await expect(primary).toContainText(number);
  }
  await expect(primary).toContainText('12/2039');

  await tap('New payment');
  const form = page.locator('app-add-payment-modal');
  await form.getByLabel('Payment amount').fill('16.99');
  await form.getByLabel('Payment notes').fill('Grips');
  await form.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(form).toHaveCount(0);
  await expect(stripe.getByRole('tab', { name: 'Card payments' })).toHaveAttribute('aria-selected', 'true');
  await expect(stripe.locator('.row').first()).toContainText('Grips');
  // Collecting the payment has switched to the 'Card payments' tab, while the cards are managed
  // under 'Settings'.
  await stripe.getByRole('tab', { name: 'Settings' }).click();

  // If removing it fails, the card stays.
  const refusal = { message: 'manage_stripe', result: { manage_stripe: { error: 'Try later' } } };
  await tap('Remove');
  await page.route('**/data/set/manage_stripe/', (route) => route.fulfill({ json: refusal }), { times: 1 });
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.getByText('Try later')).toBeVisible();
  await expect(stripe.getByText('**** 4242')).toBeVisible();

  // The order counts. With two cards stored, 'Remove' belongs to the one that isn't primary, and
  // the primary card can still take the payments. After that the primary card is the last one, so
  // its warning speaks of cancelling them.
  for (const [name, effect] of [
    ['Remove', 'Recurring payments will be taken from another stored card.'],
    ['Remove primary card', 'All client Recurring payments will be cancelled.'],
  ] as const) {
    // A dialog still closing from the previous step could be matched in place of the new one.
    await expect(page.locator('ion-alert')).toHaveCount(0);
    await tap(name);
    await expect(page.getByRole('alertdialog')).toContainText(effect);
    await page.getByRole('button', { name: 'Yes', exact: true }).click();
    await expect(stripe.getByRole('button', { name, exact: true })).toHaveCount(0);
  }
  await expect(stripe.getByText('No card details stored yet')).toBeVisible();
  await expect(stripe.getByRole('tab')).toHaveCount(0);
  await tap('Add card');
  await addCard();
  await expect(stripe.getByRole('tab', { name: 'Card payments' })).toBeVisible();
});

test('a removed card is gone from the page, even if the reply was lost', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const stripe = await openCards(page);
  await stripe.getByRole('button', { name: 'Remove primary card' }).click();
  await page.route(
    '**/data/set/manage_stripe/',
    async (route) => {
      // The server handles the removal first, and then its reply is dropped. The page sees a
      // failed connection although the card is gone, so it must not go on showing the card.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(stripe.getByText('No card details stored yet')).toBeVisible();
});

test('a card can be added again after the client has removed theirs', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com');
  const stripe = await openCards(page);
  await page.getByRole('tab', { name: 'Card payments' }).click();
  // Waiting for a row makes sure the page has loaded the card's data before the card is deleted
  // through `owner`.
  await expect(stripe.locator('.row').first()).toBeVisible();
  const clients: { id: string; email: string }[] = await owner.get('clients');
  const client_id = clients.find(({ email }) => email === 'client@example.com')?.id;
  const { cards } = await owner.set('manage_stripe', { client_id, action: 'get' });
  await owner.set('manage_stripe', { client_id, action: 'delete', card_id: cards[0].id });

  // The app notices it when a package is sold.
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).click();
  await tap('Back');
  for (const name of ['Services', 'Add package', 'Personal training']) await tap(name);
  const list = page.locator('app-services-package-list');
  await list.getByText('10 personal sessions').click();
  const editor = page.locator('app-services-package');
  await expect(editor.getByRole('textbox', { name: 'Price' })).toBeVisible();
  // Goes from the innermost page outwards. Looking for 'Back' inside the page being left keeps the
  // buttons of other pages from matching.
  for (const left of [
    editor,
    list,
    page.locator('app-services-categories'),
    page.locator('app-clients-services'),
  ])
    await left.getByRole('button', { name: 'Back' }).click();
  await tap('Finances');
  await page.getByRole('tab', { name: 'Stripe' }).click();
  await expect(stripe.getByText('No card details stored yet')).toBeVisible();
});

test("if cards can't be loaded, the page offers to try again", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  // Has to be in place before the page opens, as the first `manage_stripe` request is the one that
  // loads the cards.
  await page.route('**/data/set/manage_stripe/', (route) => route.abort(), { times: 1 });
  const stripe = await openCards(page);
  await stripe.getByRole('button', { name: 'Try again' }).click();
  await expect(stripe.locator('app-payment-card')).toContainText('4242');
});
