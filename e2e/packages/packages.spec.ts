/*
 * Drives the app in a browser through the life of a client's package: selling, discounting,
 * changing, cancelling, restoring and refunding it. The tests sign in, reach a client's packages
 * through the shared openers, and act on what is on the screen by role and label. Where a test
 * needs data that the screen doesn't give, or a change made behind the page's back, it talks to
 * the server through the owner fixture. Failures are staged by routes that catch one request and
 * then step aside, so that the next try reaches the server. Steps within a test build on each
 * other, because later counts and amounts depend on the sales made before.
 */
import type { Page, Route } from '@playwright/test';
import { newClass, save } from '../../service/testing/events.ts';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';

// A day in July begins there while it is still the day before in UTC.
test.use({ timezoneId: 'Europe/London' });

/**
 * The message is also the key of the entry that holds the error. The reply is fulfilled with the
 * default status 200, so the page can learn of the refusal only from the body.
 */
const refusal = (message: string) => ({ message, result: { [message]: { error: 'Not today' } } });
const cards = (page: Page) => page.locator('app-clients-packages app-package-client-item');
/**
 * The item name must match exactly: by substring and without case, "Auto-renew" would also find
 * "Stop auto-renew". The button's name is matched loosely, so the menu is still found once a
 * package name has had words added to its end.
 */
const act = async (page: Page, name: string, action: string) => {
  await page.getByRole('button', { name: `Actions for ${name}` }).click();
  await page.getByRole('menuitem', { name: action, exact: true }).click();
};
/**
 * An exact match keeps short answers apart from longer buttons, such as "Add" from "Add promo
 * code" or "Cancel" from "Cancel package".
 */
const answer = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * Finds the client by search and opens their Services. The last line waits for either a card or
 * the empty message, so a caller can count cards without mistaking a list that is still loading
 * for an empty one.
 */
async function openPackagesOf(page: Page, name: string): Promise<void> {
  await page.goto('/clients-list');
  await page.locator('app-clients-list').getByRole('searchbox').fill(name);
  await page.locator('app-clients-list').getByRole('button', { name }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
  await expect(cards(page).first().or(page.getByText('No active packages found'))).toBeVisible();
}

async function openCatalogue(page: Page): Promise<void> {
  await page.goto('/tabs/services');
  await page.getByRole('button', { name: 'Packages' }).click();
  await page.getByRole('button', { name: 'Personal training' }).click();
}

test('a package sold with a code costs the same everywhere', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const editor = page.locator('app-services-package');
  const price = editor.getByRole('textbox', { name: 'Price' });
  const save = editor.getByRole('button', { name: 'Save' });

  // A package without a price or credits needs a confirmation.
  await openCatalogue(page);
  await page.getByRole('button', { name: 'New package' }).click();
  await editor.getByLabel('Package name').fill('Summer sessions');
  await save.click();
  await expect(page.getByText('Your package price is set to $0.00, is this okay?')).toBeVisible();
  await answer(page, 'Yes');
  await expect(page.getByText("You haven't allocated any session or class credits")).toBeVisible();
  // No goes back to the form with the package unsaved, so the price and sessions can still be
  // filled in below.
  await answer(page, 'No');
  await price.fill('199.95');
  await editor.getByRole('textbox', { name: 'Sessions' }).fill('4');
  await editor.getByRole('switch', { name: 'Discount/promo codes' }).check();
  await editor.getByText('codes selected').click();
  await answer(page, 'Manage promo codes');
  await answer(page, 'Add promo code');
  await page.getByLabel('Promo Code', { exact: true }).fill('SPRING');
  await page.getByLabel('Discount (%)').fill('15');
  await answer(page, 'Add');
  await expect(page.getByText('Discount code has been enabled')).toBeVisible();
  await page.locator('app-services-promo-code-list-component').getByRole('button', { name: 'Back' }).click();
  const selection = page.locator('app-services-promo-code-multi-selection');
  await selection.getByText('SPRING (15%)').click();
  await selection.getByRole('button', { name: 'Back' }).click();
  await save.click();
  await expect(page.getByText('New package has been created')).toBeVisible();

  await openPackagesOf(page, 'Ben Carter');
  await answer(page, 'Add package');
  await answer(page, 'Personal training');
  await page.getByText('Summer sessions').click();
  await editor.getByLabel('Discount code').selectOption({ label: 'SPRING (15%)' });
  // 15% off 199.95 is 169.9575, which rounds to 169.96. The same figure has to turn up in the
  // payment, on the card and in the transactions.
  await expect(editor.getByText('Price: $169.96 with discount applied')).toBeVisible();
  await editor.getByRole('switch', { name: /^Set this package to expire/ }).check();
  await editor.locator('input[type=date]').fill('2031-07-15');
  await editor.getByRole('switch', { name: 'Make a payment' }).check();
  // The route has to be in place before the click. It answers the first save itself, so nothing is
  // sold by it, and the second save goes through to the server.
  await page.route(
    '**/data/set/assign_package/',
    (route) => route.fulfill({ json: refusal('assign_package') }),
    {
      times: 1,
    },
  );
  await save.click();
  await expect(page.getByText('Unable to assign package')).toBeVisible();
  // After a refusal the form must keep the discounted price. Taking the 15% off a second time
  // would give $144.47.
  await expect(editor.getByText('$169.96')).toBeVisible();
  // The second click of the pair must not sell the package again, which the count of one card
  // below checks.
  await save.dblclick();
  const payment = page.locator('app-payment-modal');
  await expect(payment.getByLabel('Amount')).toHaveValue('169.96');
  await payment.getByRole('button', { name: 'Save' }).click();
  const sold = cards(page).filter({ hasText: 'Summer sessions' });
  await expect(sold).toHaveCount(1);
  await expect(sold).toContainText('$169.96');
  await expect(sold).toContainText('Exp. on 15 July, 2031');
  await page.locator('app-clients-services').getByRole('button', { name: 'Back' }).click();
  await answer(page, 'Finances');
  // The sale shows as two entries of the same amount: the charge with a minus and the payment with
  // a plus.
  await expect(page.locator('app-clients-transactions')).toContainText('- $169.96');
  await expect(page.locator('app-clients-transactions')).toContainText('+ $169.96');

  await openCatalogue(page);
  const card = page.locator('app-services-package-list .card-row', { hasText: 'Summer sessions' });
  // The discount belongs to the sale, so the catalogue still has the full price while the client's
  // entry under it has the reduced one.
  await expect(card).toContainText('$199.95');
  await card.getByRole('button', { name: 'Active Clients 1' }).click();
  const holders = page.locator('app-services-package-actives app-package-client-item');
  await expect(holders).toContainText(['Ben Carter']);
  await expect(holders).toContainText('$169.96');
});

test("a client's package is changed, renewed, cancelled and restored", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openPackagesOf(page, 'Hannah Lindqvist');
  const name = '10 personal sessions';
  // A locator is looked up anew at each use. This one therefore follows the package through its
  // new name, which still contains the old one, and from the Active tab to History and back.
  const held = cards(page).filter({ hasText: name });
  const total = held.getByRole('textbox', { name: 'Sessions in total' });
  const sessions = held.getByRole('button', { name: 'Sessions', exact: true });

  // The list behind the credits shows each one that was used.
  const left = held.locator('app-service-credits').first().locator('strong');
  // Read before anything is changed, since the later figures are worked out from it. With 7
  // credits left of 10, the allocation list must have 3 rows.
  const count = Number(await left.textContent());
  await sessions.click();
  const allocation = page.locator('app-package-credit-allocation-component');
  await expect(allocation.locator('.row')).toHaveCount(10 - count);
  await allocation.getByRole('button', { name: 'Back' }).click();

  // An unsaved number doesn't stay in the field, and the tap that leaves it opens no menu.
  const type = async (count: string) => {
    // The parameter is the text to type and hides the outer count, which is the number of credits
    // left at the start.
    await total.fill(count);
    await held.getByRole('button', { name: /^Actions/ }).click();
  };
  await total.fill('-3');
  await total.press('Enter');
  await expect(total).toHaveValue('10');
  // Both ways of turning the question down must put the old total back.
  for (const reply of ['No', 'Close']) {
    await type('20');
    await expect(page.getByText('Are you sure you want to change the number of sessions')).toBeVisible();
    await expect(page.getByRole('menu')).toHaveCount(0);
    await answer(page, reply);
    await expect(total).toHaveValue('10');
  }
  // A total equal to the sessions already used leaves nothing: with 7 of 10 left, typing 3 gives 0
  // credits, and the question has to warn of that.
  await type(String(10 - count));
  await expect(page.getByText('no credits left, and renews tomorrow')).toBeVisible();
  await answer(page, 'No');
  await expect(total).toHaveValue('10');
  // Only the first confirmed change is cut off. The field must fall back to 10 after it, and the
  // same change then succeeds on the second try.
  await page.route('**/data/set/package_management/', (route) => route.abort(), { times: 1 });
  await type('20');
  await answer(page, 'Yes');
  await expect(page.locator('.toast-danger')).toBeVisible();
  await expect(total).toHaveValue('10');
  await type('20');
  await answer(page, 'Yes');
  await expect(page.getByText('Number of sessions has been successfully changed')).toBeVisible();
  // Raising the total from 10 to 20 adds 10 credits and keeps the used ones used, so 7 left
  // becomes 17.
  await expect(left).toHaveText(String(count + 10));
  await expect(total).toHaveValue('20');

  await act(page, name, 'Stop auto-renew');
  await expect(page.getByText('Auto renew has been removed from the package')).toBeVisible();
  await expect(held).not.toContainText('Auto renew: ON');
  await act(page, name, 'Auto-renew');
  await expect(page.getByText('Also collect the payment due from their card')).toBeVisible();
  // No turns down only the collection of the payment due; auto-renew is still switched on.
  await answer(page, 'No');
  await expect(held).toContainText('Auto renew: ON');

  await act(page, name, 'Edit');
  const form = page.locator('app-package-edit-component');
  await form.getByLabel('Package name').fill(`${name} with Maya`);
  await form.getByRole('switch', { name: /^Set this package to expire/ }).check();
  // A package that expires can't also renew, so switching on the expiry locks the other switch.
  await expect(form.getByRole('switch', { name: /^Automatically renew/ })).toBeDisabled();
  await form.getByRole('button', { name: 'Save' }).click();
  // The refused save leaves the form open, so the date can be corrected and saved from the same
  // place.
  await expect(page.getByText('Expiry date must be greater than today')).toBeVisible();
  await form.locator('input[type=date]').fill('2031-07-15');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Package has been changed')).toBeVisible();
  await expect(held).toContainText('Exp. on 15 July, 2031');

  await act(page, name, 'Cancel');
  await answer(page, 'Yes');
  await expect(page.getByText('have to be paid for in another way')).toBeVisible();
  await answer(page, 'Cancel package');
  await expect(page.getByText('Package has been successfully cancelled')).toBeVisible();
  // The page is on the active packages here, and a cancelled one drops out of them.
  await expect(held).toHaveCount(0);

  // The changes are still there after a reload.
  await openPackagesOf(page, 'Hannah Lindqvist');
  await page.getByRole('tab', { name: 'History' }).click();
  await expect(held).toContainText('cancelled');
  await expect(left).toHaveText(String(count + 10));
  await act(page, name, 'Delete');
  const question = page.locator('ion-alert');
  await expect(question).toContainText('remove all of the past related charges');
  await expect(question).toContainText("Payments for it won't be refunded.");
  await expect(question).not.toContainText('no longer pay');
  await answer(page, 'Yes');
  await expect(held).toContainText('deleted');
  await act(page, name, 'Restore');
  await answer(page, 'Yes');
  await expect(page.getByText('Package has been successfully restored')).toBeVisible();
  // Restoring takes the package out of History. It must come back under Active with the total of
  // 20 it had before it was cancelled.
  await expect(held).toHaveCount(0);
  await page.getByRole('tab', { name: 'Active' }).click();
  await expect(total).toHaveValue('20');
});

test('refunding a package payment ends the package and lists its bookings with their prices', async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('owner@example.com');
  const editor = page.locator('app-services-package');
  await openPackagesOf(page, 'Isaac Adeyemi');
  await answer(page, 'Add package');
  await answer(page, 'Personal training');
  await page.getByRole('button', { name: '10 personal sessions' }).press('Space');
  // The unusual price marks this sale: the card, the server's record and the transaction rows are
  // all found by it, apart from other sales of the same package.
  await editor.getByRole('textbox', { name: 'Price' }).fill('612.50');
  await editor.getByRole('button', { name: 'Save' }).click();
  await page.locator('app-payment-modal').getByRole('button', { name: 'Save' }).click();
  await answer(page, 'Yes');
  const sold = cards(page).filter({ hasText: '$612.50' });
  // Waiting for the card makes sure the sale has been stored before the server is asked for it
  // below.
  await expect(sold).toHaveCount(1);

  const clients: readonly Record<string, string>[] = await owner.get('clients');
  const client_id = clients.find(({ last }) => last === 'Adeyemi')?.['id'] ?? '';
  const held: readonly Record<string, unknown>[] = await owner.get('client_packages', { client_id });
  // The amount is typed as unknown, so it is turned into a number before it is compared with
  // 612.5.
  const client_package_id = held.find(({ owing }) => Number(owing) === 612.5)?.['id'];
  const session = { description: '', is_class: false, cost: 80, class_rate: 0 };
  const { id: event_id } = await save(
    owner,
    newClass({ ...session, date: dayAhead(3), clients: [client_id] }),
  );
  // Ties the booking to the package just sold. The event has to be saved first, because its id is
  // needed here, and this link is what puts the session in the refund question.
  await owner.set('save_subs', { event_id, subs: { [client_id]: { client_package_id } } });

  await page.locator('app-clients-services').getByRole('button', { name: 'Back' }).click();
  await answer(page, 'Finances');
  const rows = page.locator('app-clients-transactions .row');
  await rows.filter({ hasText: '+ $612.50' }).getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Refund' }).click();
  // The same locator serves for both questions in turn: Yes answers the first, and the texts below
  // are awaited in the second.
  const question = page.locator('ion-alert');
  await answer(page, 'Yes');
  await expect(question).toContainText('This payment was for 10 personal sessions');
  // The pattern leaves the date open, as it moves with the day of the run. The $80.00 is the cost
  // given to the session above.
  await expect(question).toContainText(/Session, .*6:00 PM: \$80\.00/);
  await answer(page, 'End it');
  await expect(page.getByText('has been refunded successfully')).toBeVisible();
  // Ending the package takes its charge away as well, so the client doesn't owe for something they
  // no longer have.
  await expect(rows.filter({ hasText: '- $612.50' })).toHaveCount(0);
});

test('selling a package that a colleague has just sold to the client needs a confirmation', async ({
  page,
  signIn,
  owner,
}) => {
  // A new client starts without packages, so the counts below come only from the sales in this
  // test.
  const { id: client_id } = (await owner.set('client', { first: 'Eve', last: 'Twice' })).new_client;
  await signIn('manager@example.com');
  await openPackagesOf(page, 'Eve Twice');
  // The client adds a card on her own phone.
  await owner.set('manage_stripe', { client_id, action: 'add', stripe_card_id: 'tok_Visa_4242_12_2039_eve' });
  const editor = page.locator('app-services-package');
  const openSale = async () => {
    await answer(page, 'Add package');
    await answer(page, 'Personal training');
    await page.locator('app-services-package-list').getByText('10 personal sessions').click();
    // Waits until the price has a digit in it, so the form is filled before it is changed or
    // saved.
    await expect(editor.getByRole('textbox', { name: 'Price' })).toHaveValue(/\d/);
    const pay = editor.getByRole('switch', { name: 'Make a payment (use stored card)' });
    await expect(pay).toBeChecked();
    await pay.uncheck();
  };
  await openSale();

  const services: readonly Record<string, string>[] = await owner.get('services_packages');
  const package_id = services.find(({ name }) => name === '10 personal sessions')?.['id'];
  const custom_fields = { count_sessions: 10, count_classes: 0, owing: 600 };
  // The order matters: the page has already loaded the client's packages and opened the form, so
  // it can't know of this sale until it tries to save its own.
  await owner.set('assign_package', { client_id, package_id, custom_fields });
  const count = async () => (await owner.get('client_packages', { client_id, mode: 'active' })).length;
  const sold = await count();
  expect(sold).toBe(1);

  // Cancel must leave the count at 1 and the form open for the next round; "Sell again" takes it
  // to 2.
  for (const [choice, more] of [
    ['Cancel', 0],
    ['Sell again', 1],
  ] as const) {
    await editor.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText(/has just sold this to Eve Twice\. Sell it again\?/)).toBeVisible();
    await answer(page, choice);
    await expect(page.locator('ion-alert')).toHaveCount(0);
    // The sale may reach the server a moment after the question closes, so the count is asked for
    // repeatedly until it fits.
    await expect.poll(count).toBe(sold + more);
  }

  // Both are now on the client's page, so one question is enough.
  await expect(cards(page)).toHaveCount(2);
  await openSale();
  await editor.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('has already been assigned to this client')).toBeVisible();
  await answer(page, 'Yes');
  // One sold by the colleague, one by "Sell again" and this last one.
  await expect(cards(page)).toHaveCount(3);
});

test('a sale whose reply was lost is only made once', async ({ page, signIn, owner }) => {
  const { id: client_id } = (await owner.set('client', { first: 'Eve', last: 'Lost' })).new_client;
  const services: readonly Record<string, string>[] = await owner.get('services_packages');
  const package_id = services.find(({ name }) => name === '10 personal sessions')?.['id'];
  // The client already has this package before the page opens, so the sale below first raises the
  // usual question about a repeat.
  await owner.set('assign_package', {
    client_id,
    package_id,
    custom_fields: { count_sessions: 10, owing: 600 },
  });
  await signIn('owner@example.com');
  await openPackagesOf(page, 'Eve Lost');
  await expect(cards(page)).toHaveCount(1);
  await answer(page, 'Add package');
  await answer(page, 'Personal training');
  await page.locator('app-services-package-list').getByText('10 personal sessions').click();
  const editor = page.locator('app-services-package');
  await expect(editor.getByRole('textbox', { name: 'Price' })).toHaveValue(/\d/);
  const saveSale = () => editor.getByRole('button', { name: 'Save' }).click();

  // Fetching first lets the server carry out the sale, and aborting afterwards keeps its reply
  // from the page. With the abort alone there would be no sale to repeat.
  const loseAnswer = async (route: Route) => {
    await route.fetch();
    await route.abort();
  };
  await page.route('**/data/set/assign_package/', loseAnswer, { times: 1 });
  await saveSale();
  await expect(page.getByText('has already been assigned to this client')).toBeVisible();
  await answer(page, 'Yes');
  await expect(page.getByText('Unable to reach the server')).toBeVisible();
  await saveSale();
  await expect(page.getByText('Save the package for Eve Lost again?')).toBeVisible();
  await answer(page, 'Save again');
  // The earlier package and the sale whose reply was lost make 2. If saving again had sold
  // another, there would be 3.
  await expect(cards(page)).toHaveCount(2);
});
