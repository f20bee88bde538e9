/*
 * Takes products through their life in the catalogue as the owner: adding with a photo, editing, a
 * refused save, removal, and the effect of renaming a category or deleting a promo code. The
 * helpers find cards and Back buttons among pages that are stacked in the DOM, so a locator
 * without a page or visibility filter can match a page underneath. Several tests move on without a
 * reload on purpose, to see whether lists that are already open pick up a change.
 */
import type { Page } from '@playwright/test';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';

const PICTURE = 'src/assets/icon/icon-192.png';

/** Only visible cards, as previous pages stay in the DOM. */
const card = (page: Page, name: string) => page.locator('.card-row:visible', { hasText: name });
/**
 * Stacked pages have their own Back buttons, so the header's title picks the right one.
 */
const backFrom = (page: Page, title: string) =>
  page.locator('app-page-header', { hasText: title }).getByRole('button', { name: 'Back' }).click();

async function openProducts(page: Page): Promise<void> {
  await page.getByText('Services', { exact: true }).click();
  await page.getByText('Products', { exact: true }).click();
  await page.getByText('Nutrition', { exact: true }).click();
}

test('a product with a photo can be added, edited and removed', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openProducts(page);

  await page.getByRole('button', { name: 'New product' }).click();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  // The ampersand and the tags must come out as plain text. The card is later looked up by "Tom &
  // Jerry", which would not match if the name were shown escaped twice.
  await page.getByLabel('Product name').fill('Tom & Jerry <b>bar</b>');
  // A comma followed by two digits is read as a decimal separator, giving $19.99 on the card.
  // Further down, "1,250" has three digits after the comma and becomes $1,250.00.
  await page.getByRole('textbox', { name: 'Price' }).fill('19,99');
  await page.getByRole('button', { name: 'Change photo' }).click();
  // The wait starts before the tap and is awaited after it. Awaiting it here would block the test,
  // as the tap that opens the chooser would not be reached.
  const chooser = page.waitForEvent('filechooser');
  await page.getByText('Photo Library').click();
  await (await chooser).setFiles(PICTURE);
  await expect(page.locator('app-photo-control img')).toBeVisible();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('New product has been created')).toBeVisible();

  await expect(card(page, 'Tom & Jerry').getByText('$19.99')).toBeVisible();
  // Loading the page anew drops what the app has in memory, so the picture below has to come from
  // the stored product.
  await page.goto('/tabs/services');
  await page.getByText('Products', { exact: true }).click();
  await page.getByText('Nutrition', { exact: true }).click();
  const picture = card(page, 'Tom & Jerry').locator('img');
  // An image that is still loading or is broken has a natural width of 0, hence the polling.
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBeGreaterThan(0);

  await card(page, 'Tom & Jerry').getByRole('button', { name: /^Edit/ }).click();
  await page.getByRole('textbox', { name: 'Price' }).fill('0');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Your product price is update to $0.00, is this okay?')).toBeVisible();
  // Declining leaves the form open with nothing saved, so the price can be entered again.
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await page.getByRole('textbox', { name: 'Price' }).fill('1,250');

  // A limit without a number is incomplete.
  await page.getByRole('switch', { name: 'Discount/promo codes' }).check();
  await page.getByText('0 codes selected').click();
  const codes = page.locator('app-services-promo-code-multi-selection');
  await codes.getByRole('checkbox').first().check();
  await codes.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('switch', { name: 'Limit number of discount code uses per client' }).check();
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  const limit = page.locator('app-field', { hasText: /Number of discount code uses per client/ });
  await expect(limit).toHaveClass(/wrong/);
  await limit.getByRole('textbox').fill('2');
  await limit.getByRole('textbox').blur();
  await expect(limit).not.toHaveClass(/wrong/);

  // The refusal comes with status 200, the default of fulfill, so the app has to find the error in
  // the body.
  await page.route('**/data/set/service_product/', (route) =>
    route.fulfill({
      json: { message: 'service_product', error: 'x', result: { service_product: { error: 'x' } } },
    }),
  );
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Unable to save product')).toBeVisible();
  await page.unroute('**/data/set/service_product/');
  // The second attempt sends the same form without filling it in again. The $1,250.00 on the card
  // shows that the entries survived the refusal.
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Product has been updated')).toBeVisible();
  await expect(card(page, 'Tom & Jerry').getByText('$1,250.00')).toBeVisible();

  await card(page, 'Tom & Jerry').getByRole('button', { name: /^Edit/ }).click();
  await page.getByRole('button', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Product removed')).toBeVisible();
  await expect(card(page, 'Tom & Jerry')).toHaveCount(0);
});

// The cases cover a text field and a switch, and two different forms. The last column also decides
// how the control is operated.
for (const [kind, category, field] of [
  ['Products', /^Training gear/, 'Product description'],
  ['Products', /^Training gear/, 'Allow online purchasing'],
  ['Packages', /^Personal training/, 'Package description'],
] as const)
  test(`${kind} keep what was entered in "${field}" while the form was loading`, async ({ page, signIn }) => {
    // The codes are held from before the sign-in, so the form can't finish loading until
    // release().
    const codes = await hold(page, '**/data/get/services_discount_promocodes/');
    await signIn('owner@example.com', '/tabs/services');
    for (const name of [kind, category, /^Edit/])
      await page.getByRole('button', { name }).filter({ visible: true }).first().click();
    await codes.isSent;
    // The loader only blocks taps, not the keyboard.
    const control = page.getByLabel(field);
    // press() and fill() focus the control without a click. check() would click, and the loader
    // would block it.
    if (field === 'Allow online purchasing') await control.press('Space');
    else await control.fill('Something else');
    await codes.release();
    await expect(page.getByRole('button', { name: 'Save' })).toBeEnabled();
    // The question about saving is the evidence: it shows that the form still holds a change after
    // the late reply, rather than the loaded values.
    await page.goBack();
    await expect(page.getByText('Would you like to save the changes?')).toBeVisible();
  });

test('categories open their products, and show a new name immediately', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openProducts(page);
  await backFrom(page, 'Products');
  await page.getByRole('button', { name: 'Manage categories' }).click();
  // The name also appears in the list of categories underneath, so the search is limited to the
  // dialog.
  await page.locator('app-manage-categories').getByText('Nutrition').click();
  await page.getByLabel('Product category name').fill('Food');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Product category has been updated')).toBeVisible();
  // There is no reload since the save, so the open list itself has to show the new name and still
  // lead to the same products.
  await page.locator('app-services-categories').getByText('Food').click();
  await expect(card(page, 'protein')).toBeVisible();
});

test('a removed promo code disappears from all products', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await page.getByText('Services', { exact: true }).click();
  await page.getByText('Products', { exact: true }).click();
  await page.getByText('Training gear', { exact: true }).click();
  // Locators are evaluated on use, so this one serves for the first product here and for the
  // second one at the end.
  const accepted = page.locator('app-services-product').getByText('1 code selected');

  await card(page, 'Foam roller').getByRole('button', { name: /^Edit/ }).click();
  await accepted.click();
  await page.getByRole('button', { name: 'Manage promo codes' }).click();
  const codes = page.locator('app-services-promo-code-list-component');
  await codes.getByText('WELCOME10').click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Promo code removed successfully')).toBeVisible();
  // The pages are closed from the top down: the list of codes, then the selection, then the form.
  await codes.getByRole('button', { name: 'Back' }).click();
  await page.locator('app-services-promo-code-multi-selection').getByRole('button', { name: 'Back' }).click();
  await expect(page.getByText('0 codes selected')).toBeVisible();
  await backFrom(page, 'Edit product');

  await card(page, 'Training mat').getByRole('button', { name: /^Edit/ }).click();
  // Waiting for the name makes sure that the form is filled in. An empty form would have the
  // switch off too, and the next check would prove nothing.
  await expect(page.getByLabel('Product name')).toHaveValue('Training mat, 6 mm');
  await expect(page.getByRole('switch', { name: 'Discount/promo codes' })).not.toBeChecked();
  await expect(accepted).toHaveCount(0);
});
