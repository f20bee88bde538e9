/*
 * Buys store items as a client and compares what the page promises with what the books record.
 * Most tests follow one path: put a fresh copy of an item on sale or pick an existing one, take a
 * snapshot of the client's transactions, open the item, confirm, and read the new amounts. Around
 * that path they disturb the sale with a changed price, a lost reply, a double click or a
 * disconnected provider. The snapshot has to be taken before the purchase, since the books are
 * judged by what has been added since. The last tests run once for each payment gateway that has
 * its own form.
 */
import type { Page } from '@playwright/test';
import { setPaypal } from '../../service/testing/business.ts';
import { newClass, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';

const CLIENT = 'client@example.com';
/**
 * Keeps id and name typed while letting a record carry other fields of unknown type, so a service
 * can be copied whole without listing what it holds.
 */
type Named = Readonly<Record<string, unknown>> & { readonly id: string; readonly name: string };

const tab = (page: Page, name: string) => page.getByRole('tablist').getByText(name);
const part = (page: Page, name: string) => page.locator(`app-${name}`);
const yes = (page: Page) => page.getByRole('alertdialog').getByRole('button', { name: 'Yes' });
const bought = (page: Page) => page.getByRole('status').getByText('has been bought successfully');

/** Returns a function that reads the client's new charges and payments. One sale adds its amount twice. */
async function books(url: string) {
  const client = await new Visitor(url).signIn(CLIENT);
  const read = async (): Promise<readonly { readonly id: string; readonly amount: number }[]> =>
    client.get('client_transactions', { page: 1 });
  // Ids, not amounts, mark the old rows, so a new sale at a price already paid before still
  // counts. The snapshot is not moved on by later reads: after one sale of 79.2, each read gives
  // [79.2, 79.2] until something else is added. Both reads ask for page 1 only, so new rows are
  // expected there.
  const before = new Set((await read()).map(({ id }) => id));
  return async () => (await read()).filter(({ id }) => !before.has(id)).map(({ amount }) => amount);
}

/** Puts a copy of a product or package on sale, which no client has bought yet. */
async function putOnSale(url: string, kind: 'product' | 'package', name: string, template: string) {
  const owner = await new Visitor(url).signIn('owner@example.com');
  const services: readonly Named[] = await owner.get(`services_${kind}s`);
  const original = services.find((service) => service.name === template);
  // Takes every field of the template, price included, but clears its id, because the copy is a
  // separate item whose own id comes from the reply.
  const fields = { ...original, id: undefined, name, service_category_id: '' };
  const { id } = await owner.set(`service_${kind}`, fields);
  // Each call sends the original fields again with the changes on top, so changes do not build up.
  // After a call with a price of 19, a call that names no price would bring the template's price
  // back.
  return (changes: object) => owner.set(`service_${kind}`, { ...fields, id, ...changes });
}

/** Opens an item of the store, starting from the client's home page. */
async function openItem(page: Page, kind: string, name: string, category = ''): Promise<void> {
  await tab(page, 'Store').click();
  await part(page, 'stores-menu').getByRole('button', { name: kind }).click();
  if (category) await part(page, 'store-categories').getByRole('button', { name: category }).click();
  await page.getByRole('button', { name: `Buy ${name}`, exact: true }).click();
}

test('a client buys a package with a discount code while booking a class', async ({
  page,
  signIn,
  service,
  owner,
}) => {
  const services: readonly Named[] = await owner.get('services_packages');
  const intro = services.find(({ name }) => name === 'Intro month');
  await save(
    owner,
    newClass({
      date: dayAhead(1),
      time: '05:00',
      description: 'Dawn Circuit',
      restrict_booking_opts: 'package_membership',
      restrict_booking_package_ids: [intro?.id],
    }),
  );
  const paid = await books(service.url);
  await signIn(CLIENT);
  await page.getByRole('tab', { name: 'Bookings' }).click();
  await page.getByRole('tab', { name: 'Classes' }).click();
  const row = part(page, 'bookings-classes').locator('app-event-item-component');
  await row.filter({ hasText: 'Dawn Circuit' }).getByRole('button').first().click();
  const booking = part(page, 'event-class-booking');
  await booking.getByRole('button', { name: 'Buy from Store' }).click();

  // Browser back and forward keep the store limited to the packages accepted for the class.
  await expect(part(page, 'stores-booking-menu').getByRole('button', { name: /Packages 1/ })).toBeVisible();
  await page.goBack();
  await expect(booking).toBeVisible();
  await page.goForward();
  // Going forward again must leave one menu in the page. A second copy would make the clicks below
  // ambiguous.
  await expect(part(page, 'stores-booking-menu')).toHaveCount(1);
  await part(page, 'stores-booking-menu').getByRole('button', { name: 'Packages 1 available' }).click();
  await page.getByRole('button', { name: 'Buy Intro month' }).click();

  const item = part(page, 'package-detail');
  // The leading space and the small letters are deliberate input: the code must still be accepted
  // as typed. With 20% off, $79.20 corresponds to a full price of $99.00.
  await item.getByLabel('Discount code').fill(' first20');
  await item.getByRole('button', { name: 'Apply discount' }).click();
  await expect(item.locator('.till')).toContainText('$79.20');
  await item.getByRole('button', { name: 'Buy' }).click();
  await expect(page.getByText('for $79.20 (Discount 20%)?')).toBeVisible();
  // The second click of the pair must not start a second sale. If it did, the books would hold
  // four amounts instead of two.
  await yes(page).dblclick();
  await expect(bought(page)).toBeVisible();
  expect(await paid()).toEqual([79.2, 79.2]);

  // The sale leads back to the booking that was left for the store, with the new package ready to
  // pay for the class.
  await expect(booking).toContainText('Intro month');
  await booking.getByRole('button', { name: 'Confirm booking' }).click();
  await expect(page).toHaveURL(/my-booking/);
  await expect(part(page, 'bookings-my-booking')).toContainText('Dawn Circuit');
  // Same snapshot as before the sale, so an unchanged result shows that booking with the package
  // added no charge or payment of its own.
  expect(await paid()).toEqual([79.2, 79.2]);
});

test('a client sees a changed price before paying it', async ({ page, signIn, service }) => {
  // A copy is used because the test changes the price three times over, from $18.00 to $19.00 and
  // then $20.00, and the template keeps its own.
  const change = await putOnSale(service.url, 'product', 'Skipping rope', 'Gym towel');
  const price = (product_price: number) => change({ product_price });
  const paid = await books(service.url);
  await signIn(CLIENT);
  await openItem(page, 'Products', 'Skipping rope', 'Other');
  const item = part(page, 'product-detail');
  const buy = item.getByRole('button', { name: 'Buy' });
  await expect(item.locator('.till')).toContainText('$18.00');

  // The first change comes while the item is open but before Buy is clicked. The page still shows
  // $18.00, so the click must bring a notice and the new price instead of a sale.
  await price(19);
  await buy.click();
  await expect(page.getByRole('alert').getByText('This has changed since you opened it.')).toBeVisible();
  await expect(item.locator('.till')).toContainText('$19.00');
  await buy.click();
  await expect(page.getByText('for $19.00?')).toBeVisible();
  // The second change comes while the question naming $19.00 is already open, so accepting it must
  // not charge $20.00 unseen.
  await price(20);
  // Set up before the click, so that the reload it triggers is caught. Holding the reply keeps the
  // page in the moment between the notice and the new price, which would otherwise pass too
  // quickly to check.
  const reload = await hold(page, '**/data/get/client_store_data/');
  await yes(page).click();
  await reload.isSent;
  await expect(page.getByRole('alert').getByText('This has changed since you opened it.')).toBeVisible();
  // Until then, nothing can be changed that the reply would undo.
  await expect(page.locator('app-loader-component')).toBeVisible();
  await reload.release();
  await expect(item.locator('.till')).toContainText('$20.00');
  // Two refused attempts so far, and neither may have left a trace in the books.
  expect(await paid()).toEqual([]);

  await buy.click();
  await yes(page).click();
  await expect(bought(page)).toBeVisible();
  expect(await paid()).toEqual([20, 20]);
});

test('an item is bought only once if the reply was lost', async ({ page, signIn, service }) => {
  await putOnSale(service.url, 'package', 'Winter pass', 'Unlimited summer');
  const paid = await books(service.url);
  await signIn(CLIENT);
  await openItem(page, 'Packages', 'Winter pass', 'Other');
  const buy = part(page, 'package-detail').getByRole('button', { name: 'Buy' });
  await page.route(
    '**/client_store_buy_item/',
    async (route) => {
      // Fetching first lets the server carry out the sale, and aborting afterwards hides the
      // result from the page. Aborting alone would test a sale that never happened. The route
      // applies once, so later requests go through as usual.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await buy.click();
  await yes(page).click();
  await expect(page.getByRole('alert')).toBeVisible();
  // To the client the first attempt looks failed, so trying again is natural. The app has to
  // answer with the earlier purchase instead of selling again, and "No" leaves a single sale of
  // 199.95.
  await buy.click();
  await expect(page.getByRole('alertdialog')).toContainText(/"Winter pass" was bought on \d/);
  await page.getByRole('alertdialog').getByRole('button', { name: 'No', exact: true }).click();
  expect(await paid()).toEqual([199.95, 199.95]);
});

test('a declined payment that will be tried again is mentioned before the package is sold again', async ({
  page,
  signIn,
}) => {
  // Real replies are fetched and given a retry date, so the test needs no declined payment. The
  // two codes serve the two halves below: the client's own purchase and the owner adding a
  // package. The routes stay on the page when the second user signs in.
  for (const code of ['client_store_check_buy_duplicates', 'client_packages'])
    await page.route(`**/data/get/${code}/`, async (route) => {
      const response = await route.fetch();
      const json = await response.json();
      // Wrapping and flattening handles both shapes of result: a single object becomes a list of
      // one, and a list stays as it is. The rows are changed in place, so the json passed on
      // already holds the date.
      for (const row of [json.result[code]].flat()) row.retry_on = '2027-01-16';
      await route.fulfill({ response, json });
    });
  // Shared by both halves, which must word the retry alike and write 2027-01-16 as 16 January
  // 2027. Only the closing question differs between client and owner.
  const question = page.getByRole('alertdialog').filter({
    hasText: 'Its payment was declined, and will be tried again on 16 January 2027 if it is still owed.',
  });
  await signIn(CLIENT);
  await openItem(page, 'Packages', '10 personal sessions', 'Personal training');
  await part(page, 'package-detail').getByRole('button', { name: 'Buy' }).click();
  await expect(question).toContainText('Are you sure you wish to purchase another one?');

  await signIn('owner@example.com', '/clients-list');
  await part(page, 'clients-list').getByRole('searchbox').fill('Hannah');
  await part(page, 'clients-list').getByRole('button', { name: 'Hannah Lindqvist' }).click();
  await part(page, 'clients-setting').getByRole('button', { name: 'Services' }).click();
  await page.getByRole('button', { name: 'Add package' }).click();
  await page.getByRole('button', { name: 'Personal training' }).click();
  await part(page, 'services-package-list').getByText('10 personal sessions').click();
  await part(page, 'services-package').getByRole('button', { name: 'Save' }).click();
  await expect(question).toContainText('do you wish to continue and add it anyway?');
});

test('a client who chooses PayPal pays the price they have seen', async ({ page, signIn, service }) => {
  // PayPal is set up before the client signs in, so that the choice of payment is there when the
  // item opens.
  await setPaypal(await new Visitor(service.url).signIn('owner@example.com'));
  await putOnSale(service.url, 'product', 'Massage ball', 'Foam roller');
  const paid = await books(service.url);
  await signIn(CLIENT);
  await openItem(page, 'Products', 'Massage ball', 'Other');
  const item = part(page, 'product-detail');
  // The discount applies even without a tap on "Apply discount".
  await item.getByLabel('Discount code').fill('welcome10');
  await item.getByRole('button', { name: 'Buy' }).click();
  // The popup is awaited from before the click that leads to it, since an event that fires earlier
  // would be missed.
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Pay with Paypal' }).click();
  await yes(page).click();
  const paypal = await opened;
  // The roller's price of $38.90 less 10% is $35.01. The same figure must appear in the PayPal
  // window and then twice in the books.
  await expect(paypal.getByText('$35.01')).toBeVisible();
  await paypal.getByText('Pay', { exact: true }).click();
  await expect(bought(page)).toBeVisible();
  expect(await paid()).toEqual([35.01, 35.01]);
});

test('a client pays by PayPal after the business disconnects its provider', async ({
  page,
  signIn,
  service,
  owner,
}) => {
  await setPaypal(owner);
  await putOnSale(service.url, 'product', 'Massage ball', 'Foam roller');
  await signIn(CLIENT);
  await openItem(page, 'Products', 'Massage ball', 'Other');
  const buy = part(page, 'product-detail').getByRole('button', { name: 'Buy', exact: true });
  // Waits until the item is ready to buy, so that the provider is disconnected after the page has
  // loaded and not while it is loading.
  await expect(buy).toBeEnabled();
  await owner.set('payment_gateway_setting', { mode: 'disconnect', payment_type: 'stripe' });
  await buy.click();
  const opened = page.waitForEvent('popup');
  // No payment method is chosen here, unlike in the test above: confirming must lead straight to
  // PayPal. The check ends at the price in its window, without paying.
  await yes(page).click();
  await expect((await opened).getByText('$38.90')).toBeVisible();
});

/**
 * Each key is both the gateway setting of the business and a part of the form component's name, so
 * it has to match both. The values are the starts of the labels to tick before the form can be
 * saved, and a new entry adds another group of tests.
 */
const FORMS = {
  debitsuccess: ['I authorise payments', 'I have read the'],
  paysmart: ['I authorise Paysmart', 'I accept the'],
} as const;

for (const [payment_gateway, terms] of Object.entries(FORMS))
  test.describe(payment_gateway, () => {
    // Applies to the tests of this group only, so each gateway gets a business configured for it.
    test.use({ business: { payment_gateway, country_id: '36' } });

    test('its form sells a membership paid upfront, at the price shown', async ({
      page,
      signIn,
      service,
    }) => {
      const paid = await books(service.url);
      await signIn(CLIENT);
      await openItem(page, 'Memberships', 'Silver');
      const item = part(page, 'membership-detail');
      await item.getByLabel('Discount code').fill('friends');
      await item.getByRole('button', { name: 'Apply discount' }).click();
      // The total is checked with both the discount and the switch in effect, since $530.40 is the
      // amount the books must show later.
      await item.getByRole('switch').check();
      await expect(item.locator('.till')).toContainText('$530.40');
      await item.getByLabel('I accept the').check();
      await item.getByRole('button', { name: 'Buy' }).click();
      const isPaysmart = payment_gateway === 'paysmart';
      // With this gateway a question comes before the card form, while the other goes to the form
      // directly. It also asks for a birthday further down.
      if (isPaysmart) await yes(page).click();
      const form = page.locator(`app-payment-gateway-${payment_gateway}-form-component`);
      await form.getByLabel('Name on card').fill('Hannah Lindqvist');
      await form.getByLabel('Card number').fill('4242424242424242');
      if (isPaysmart) await form.getByLabel('Birthday').fill('1990-03-12');
      for (const term of terms) await form.getByLabel(term).check();
      // Guards the form as the first test guards the question: two quick clicks on Save must still
      // end in one sale of 530.4.
      await form.getByRole('button', { name: 'Save' }).dblclick();
      await expect(bought(page)).toBeVisible();
      expect(await paid()).toEqual([530.4, 530.4]);
    });

    test('the app asks before selling a membership that the client already has', async ({ page, signIn }) => {
      await signIn(CLIENT);
      await openItem(page, 'Memberships', 'Gold');
      const item = part(page, 'membership-detail');
      await item.getByLabel('I accept the').check();
      await item.getByRole('button', { name: 'Buy' }).click();
      // The question is left unanswered, so nothing is sold here.
      await expect(page.getByText('already have this membership assigned: "Gold"')).toBeVisible();
    });
  });
