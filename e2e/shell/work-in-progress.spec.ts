/*
 * Checks what the app does while something is still under way or when the user acts twice. Most
 * tests hold a request back, act while it is pending and then release it, so the order of events
 * doesn't depend on the speed of the machine. Others tap twice, either within one script call or
 * as real touches at a fixed point, and then look for a second request, a second dialog or a tap
 * that landed on the page below. The tests of forms share the new product as their example.
 */
import type { Locator, Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { expectClosed, openEvent } from '../event-editor/event-page.ts';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

/** Taps twice before the phone shows the effect of the first tap. */
const tapTwice = (button: Locator) =>
  button.evaluate((element: HTMLElement) => [element.click(), element.click()]);

/** Returns a list that gets the code of each record that the page saves. */
function savesOf(page: Page): readonly string[] {
  // The caller gets this same array, which goes on growing after the function has returned. It
  // therefore has to be read after the saves in question, and contains only those sent since the
  // call.
  const codes: string[] = [];
  page.on('request', (request) => {
    // A request to '/data/set/service_product/' gives 'service_product'. Addresses that only read
    // data don't match and are left out.
    const code = /data\/set\/(\w+)/.exec(request.url())?.[1];
    if (code) codes.push(code);
  });
  return codes;
}

/**
 * Needs a signed-in page on which Services can be tapped. It fills in the name but not the price,
 * so callers that want one have to add it themselves.
 */
async function openNewProduct(page: Page): Promise<Locator> {
  await page.getByText('Services', { exact: true }).click();
  await page.getByText('Products', { exact: true }).click();
  await page.getByText('Nutrition', { exact: true }).click();
  await page.getByRole('button', { name: 'New product' }).click();
  const form = page.locator('app-services-product');
  await form.getByLabel('Product name').fill('Oat bar');
  return form;
}

const expectCreated = (page: Page) => expect(page.getByText('New product has been created')).toBeVisible();

test("an error in the background doesn't enable the button of a form being saved", async ({
  page,
  signIn,
}) => {
  // Held from before signing in, so the request can fail later, at a moment the test chooses.
  const unread = await hold(page, '**/data/get/unread_messages/', '', (route) => route.abort());
  await signIn('owner@example.com');
  const form = await openNewProduct(page);
  await form.getByRole('textbox', { name: 'Price' }).fill('4');
  const save = form.locator('app-save-footer button');
  const product = await hold(page, '**/data/set/service_product/');
  // Starts after the form has been filled in, so the list holds only what the Save button causes.
  const sent = savesOf(page);
  await save.click();
  await expect(form.getByRole('status', { name: 'Saving' })).toBeVisible();
  // The unrelated failure arrives while the product is still held. Its toast shows that the app
  // has dealt with the error before the button is checked.
  await Promise.all([unread.release(), expect(page.locator('.toast-danger')).toBeVisible()]);
  await expect(save).toBeDisabled();
  await Promise.all([product.release(), expectCreated(page)]);
  // Exactly one save, so the button neither worked again nor sent the product a second time.
  expect(sent).toEqual(['service_product']);
});

test('a double tap on a button sends one request', async ({ page, signIn }) => {
  // Listens from the start, because the final comparison covers every save in the test and their
  // order.
  const sent = savesOf(page);
  await signIn('owner@example.com');
  const form = await openNewProduct(page);
  await form.getByRole('switch', { name: 'Discount/promo codes' }).check();
  await form.getByText('codes selected').click();
  await page.getByRole('button', { name: 'Manage promo codes' }).click();
  // If the second tap opened another dialog, the locators below would match twice and the steps on
  // them would fail.
  await tapTwice(page.getByRole('button', { name: 'Add promo code' }).last());
  const dialog = page.locator('app-services-promo-code-component');
  await dialog.getByLabel('Promo Code').fill('ONCE');
  await dialog.getByLabel('Discount').fill('5');
  // A click made by script doesn't move the focus, so the field is left explicitly, as a real tap
  // on the button would do.
  await dialog.getByLabel('Discount').blur();
  await tapTwice(dialog.getByRole('button', { name: 'Add', exact: true }));
  await expect(page.getByText('Discount code has been enabled')).toBeVisible();
  await expect(dialog).toHaveCount(0);
  const back = page.locator('ion-modal').getByRole('button', { name: 'Back' });
  // Two modals lie on top of each other. The upper one comes last and has to be closed first, as
  // it covers the other.
  await back.last().click();
  await back.first().click();

  await tapTwice(form.getByRole('button', { name: 'Save' }));
  await tapTwice(page.getByRole('button', { name: 'Yes' }));
  await expect(page.getByText('New product has been created')).toBeVisible();
  await expect(page.locator('ion-alert')).toHaveCount(0);
  // Four buttons were tapped twice, yet there is one save for the code and one for the product.
  expect(sent).toEqual(['service_discount', 'service_product']);
});

test('going back while a form is saving leaves it once it is saved', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const form = await openNewProduct(page);
  await form.getByRole('textbox', { name: 'Price' }).fill('4');
  const product = await hold(page, '**/data/set/service_product/');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(form.getByRole('status', { name: 'Saving' })).toBeVisible();
  // The product is still held, so this can't leave yet. The form must stay visible until the reply
  // is there, and then close without another tap.
  await page.goBack();
  await expect(form).toBeVisible();
  await Promise.all([product.release(), expectCreated(page)]);
  // Neither a spinner nor the form may remain after the delayed departure.
  await expect(page.getByRole('status', { name: 'Loading' })).toHaveCount(0);
  await expect(page).toHaveURL(/services-product-list$/);
  await expect(form).toHaveCount(0);
});

test("going back while a photo is uploading doesn't ask to save again", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const form = await openNewProduct(page);
  await form.getByRole('textbox', { name: 'Price' }).fill('4');
  await form.getByRole('button', { name: /photo/ }).click();
  // Waiting has to begin before the tap that opens the chooser, or the event could be missed. It
  // is awaited only afterwards.
  const chooser = page.waitForEvent('filechooser');
  await page.getByText('Photo Library').click();
  await (await chooser).setFiles('src/assets/icon/icon-192.png');
  const photo = await hold(page, '**/data/set/product_photo/', '', (route) => route.continue());
  await form.getByRole('button', { name: 'Save' }).click();
  // By this point the upload has begun but can't finish. Going back now has to close the form at
  // once, unlike when the product itself is still being saved.
  await photo.isSent;
  await page.goBack();
  await expect(form).toHaveCount(0);
  await Promise.all([photo.release(), expectCreated(page)]);
  // The form had input when it was left, but that input was already on its way, so no question may
  // follow.
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
});

test("a toast doesn't cover the back button", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  const form = await openNewProduct(page);
  // Without a name the product is refused, which brings up the toast that might cover the button.
  await form.getByLabel('Product name').fill('');
  await form.getByRole('textbox', { name: 'Price' }).fill('4');
  await form.getByRole('button', { name: 'Save' }).click();
  const toast = page.locator('.toast-danger');
  await expect(toast).toBeVisible();
  const back = form.getByRole('button', { name: 'Back' });
  // Asks the browser which element is on top at the centre of the button. For a button at 10 that
  // is 40 wide, that is 30 across. If a toast covered it, the result would lie outside the button.
  const isInReach = await back.evaluate((button) => {
    const { x, y, width, height } = button.getBoundingClientRect();
    return button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  });
  expect(isInReach).toBe(true);
  await back.click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'No' }).click();
  await expect(page).toHaveURL(/services-product-list$/);
  // The toast belongs to the form and must not stay on the list after the form has been left.
  await expect(toast).toHaveCount(0);
});

test('deleting something already deleted elsewhere removes it from the list', async ({
  page,
  service,
  signIn,
}) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Finances').click();
  await page.locator('app-finances-menu').getByRole('button', { name: 'Payments' }).click();
  const rows = page.locator('app-payments .row');
  // Two rows are needed: one to delete and one that has to move up into its place.
  await expect(rows.nth(1)).toBeVisible();
  // A separate connection to the service, so the page doesn't learn from its own actions that the
  // payment is gone.
  const other = await new Visitor(service.url).signIn('owner@example.com');
  // Takes the first payment the service lists, which is expected to be the one in the first row.
  const [{ id }] = await other.get('payments', { offset: 0, limit: 1 });
  const first = await rows.first().innerText();
  const second = await rows.nth(1).innerText();
  // The page still shows the payment at this point, so the user can try to delete it again.
  await other.remove('payment', id);

  await rows.first().getByRole('button').first().click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Payment has been removed!')).toBeVisible();
  await expect(rows.first()).toHaveText(second, { useInnerText: true });
  // If both rows read the same, the comparison above would pass without anything having been
  // removed.
  expect(first).not.toBe(second);
});

test("a double click on a dialog button doesn't reach the page below", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Finances').click();
  await page.locator('app-finances-menu').getByRole('button', { name: 'Payments' }).click();
  await page.locator('app-payments .row button').first().click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await expect(page.getByRole('alertdialog')).toBeVisible();
  // The array is put on the window so that it can be read in a later call. The listener sits on
  // the outlet, so clicks on any page inside it bubble up to it, and keeps the start of the
  // element's markup to show what was hit.
  await page.evaluate(() => {
    const clicks = Object.assign(window, { beneath: [] as string[] }).beneath;
    document
      .querySelector('ion-router-outlet')
      ?.addEventListener('click', ({ target }) => clicks.push((target as Element).outerHTML.slice(0, 80)));
  });
  // The delay is the time the button is held down in each click. It gives the dialog a chance to
  // react to the first click before the second one is complete.
  await page.getByRole('alertdialog').getByRole('button', { name: 'No' }).dblclick({ delay: 40 });
  await expect(page.locator('ion-alert, ion-modal')).toHaveCount(0);
  // Given as a string because the type of the window has no such property.
  expect(await page.evaluate('window.beneath')).toEqual([]);
});

/**
 * Touches a point on the screen instead of an element. A second touch thus lands on whatever is
 * there by then, which is just what these tests are about.
 */
async function tap(target: Locator, isTwice = false): Promise<void> {
  const page = target.page();
  // This waits until it no longer moves.
  await target.click({ trial: true });
  // Measured once, before the first touch, as the target may be gone by the second. An element
  // without a box gives zeros, which touches the top left corner.
  const { x, y, width, height } = (await target.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  const touch = () => page.touchscreen.tap(x + width / 2, y + height / 2);
  // Not awaited yet, so the pause before the second touch runs from the start of the first and
  // isn't lengthened by what the app does in response.
  const first = touch();
  // Users tap again after about this time, whatever the app has done.
  if (isTwice) await page.waitForTimeout(250).then(touch);
  await first;
}

test("a double tap on a link doesn't tap the next page", async ({ page, signIn, owner }) => {
  // Any client will do, so the first one in the reply is used.
  const [client] = Object.values(await owner.get('clients')) as { id: string }[];
  await signIn('owner@example.com');
  await openEvent(page, { date: `${dayAhead(3)}T04:30:00`, isHourSegment: true, clientId: client?.id });
  await expect(page.locator('app-event').getByText('1 client selected')).toBeVisible();
  await tap(page.getByRole('button', { name: 'Book session' }), true);
  await expect(page.getByText('Session has been booked')).toBeVisible();
  // The second tap may take effect late, so the page is left to settle before the address is
  // checked. Had it hit something on the dashboard, the app would have moved on.
  await expectClosed(page);
  await settle(page);
  await expect(page).toHaveURL(/tabs\/dashboard/);

  await page.goto('/clients-list');
  // The list row leads to the client's page, where other buttons may lie at the same point. The
  // address must still be that of the client after settling.
  await tap(page.getByRole('button', { name: 'Callum Fraser' }), true);
  await expect(page.locator('app-clients-setting').getByRole('button', { name: 'Summary' })).toBeVisible();
  await settle(page);
  await expect(page).toHaveURL(/clients-setting/);
});

test("a double tap that opens a menu or dialog doesn't close it", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Finances').click();
  await page.locator('app-finances-menu').getByRole('button', { name: 'Payments' }).click();
  const rows = page.locator('app-payments .row button');
  await expect(rows.first()).toBeVisible();
  // The second touch falls on the open menu or its backdrop. If it closed the menu, Remove
  // couldn't be tapped next.
  await tap(rows.first(), true);
  await tap(page.getByRole('menuitem', { name: 'Remove' }), true);
  const question = page.getByRole('alertdialog');
  await expect(question).toBeVisible();
  // A tap outside only closes it after a second.
  await settle(page, 1000);
  // The dialog is still there once the second tap can no longer have an effect, so it wasn't
  // merely slow to close.
  await expect(question).toBeVisible();
  // Repeats the tap until the dialog is gone, as an early one may be ignored. Each attempt allows
  // a second for closing. The point is near the upper edge, outside the dialog.
  await expect(async () => {
    await page.touchscreen.tap(195, 20);
    await expect(question).toHaveCount(0, { timeout: 1000 });
  }).toPass();
});
