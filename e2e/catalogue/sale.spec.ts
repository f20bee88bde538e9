/*
 * Follows a product from the catalogue to a client and back, and checks what trainers with limited
 * permissions can see and do. The first test builds on its own steps: the code it creates sets the
 * sale price, and the sale makes the client a buyer. The other two change a trainer's permissions
 * through the owner fixture before signing in as that trainer. Checks that something is absent
 * come after a wait for content of the same page, since a count of 0 also holds while a page is
 * still empty.
 */
import { expect, test } from '../test.ts';

test('a product sold with a promo code can be removed together with its charge', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  // The same component serves as the catalogue form and as the form for selling to a client, so
  // these three locators are used for both.
  const product = page.locator('app-services-product');
  const price = product.getByRole('textbox', { name: 'Price' });
  const save = product.getByRole('button', { name: 'Save' });

  // Add a product for 19.99 that accepts a new 15% code.
  await page.getByRole('tablist').getByText('Services').click();
  await page.getByRole('button', { name: 'Products' }).click();
  await page.getByRole('button', { name: 'Nutrition' }).click();
  await page.getByRole('button', { name: 'New product' }).click();
  await product.getByLabel('Product name').fill('Oat bars');
  await price.fill('19.99');
  await product.getByRole('switch', { name: 'Discount/promo codes' }).check();
  await product.getByText('codes selected').click();
  await page.getByRole('button', { name: 'Manage promo codes' }).click();
  await page.getByRole('button', { name: 'Add promo code' }).click();
  await page.getByLabel('Promo Code', { exact: true }).fill('SPRING');
  await page.getByLabel('Discount (%)').fill('15');
  // Without exact, "Add promo code" would match as well.
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await expect(page.getByText('Discount code has been enabled')).toBeVisible();
  await page.locator('app-services-promo-code-list-component').getByRole('button', { name: 'Back' }).click();
  const selection = page.locator('app-services-promo-code-multi-selection');
  await selection.getByText('SPRING (15%)').click();
  await selection.getByRole('button', { name: 'Back' }).click();
  await expect(product.getByText('1 code selected')).toBeVisible();
  await save.click();
  await expect(page.getByText('New product has been created')).toBeVisible();

  // Sell it to a client who pays immediately.
  await page.goto('/clients-list');
  await page.getByRole('button', { name: 'Ben Carter' }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
  await page.getByRole('tab', { name: 'Products' }).click();
  await page.getByRole('button', { name: 'Add product' }).click();
  await page.getByRole('button', { name: 'Nutrition' }).click();
  await page.getByText('Oat bars').click();
  await product.getByLabel('Discount code').selectOption({ label: 'SPRING (15%)' });
  // 15% off 19.99 leaves 16.9915, which is rounded to 16.99. The same amount is then expected in
  // the payment, the client's list and the list of buyers.
  await expect(product.getByText('$16.99')).toBeVisible();
  await product.getByRole('switch', { name: 'Make a payment' }).check();
  await save.click();
  const payment = page.locator('app-payment-modal');
  await expect(payment.getByLabel('Amount')).toHaveValue('16.99');
  await payment.getByRole('button', { name: 'Save' }).click();
  const held = page.locator('app-clients-products .card-row', { hasText: 'Oat bars' });
  await expect(held).toContainText('$16.99');

  // The client is listed as a buyer, even after a reload, until the product is removed.
  await page.goto('/tabs/services');
  await page.getByRole('button', { name: 'Products' }).click();
  await page.getByRole('button', { name: 'Nutrition' }).click();
  const card = page.locator('app-services-product-list .card-row', { hasText: 'Oat bars' });
  await card.getByRole('button', { name: 'Active clients 1' }).click();
  const buyer = page.locator('app-services-product-actives').getByRole('button', { name: 'Ben Carter' });
  await expect(buyer).toContainText('$16.99');
  await buyer.click();
  // This takes the product away from the client, not out of the catalogue: its card is still there
  // afterwards, with the number of active clients down from 1 to 0.
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Product has been successfully removed')).toBeVisible();
  await expect(page.getByText('No active products found')).toBeVisible();
  await page.locator('app-services-product-actives').getByRole('button', { name: 'Back' }).click();
  await expect(card).toContainText('Active clients 0');
});

test("a trainer who can sell, but not manage the catalogue, can't edit it", async ({
  page,
  signIn,
  owner,
}) => {
  const trainers: readonly { readonly email: string }[] = await owner.get('trainers');
  const trainer = trainers.find(({ email }) => email === 'staff@example.com');
  const permissions = { CLIENTS: 1, CLIENTS_PACKAGES_MEMBERSHIPS: 1 };
  // The spread keeps the trainer's other fields, while permissions is replaced as a whole.
  // Whatever the trainer was allowed before and isn't named here is gone from the object.
  await owner.set('trainer', { ...trainer, permissions });

  await signIn('staff@example.com', '/clients-list');
  await page.getByRole('button', { name: 'Ben Carter' }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Services' }).click();
  await page.getByRole('tab', { name: 'Products' }).click();
  await page.getByRole('button', { name: 'Add product' }).click();
  const categories = page.locator('app-services-categories');
  // Once a category is visible, the list has loaded, and the missing "Manage categories" button
  // means something.
  await expect(categories.getByRole('button', { name: 'Nutrition' })).toBeVisible();
  await expect(page.getByRole('button', { name: 'Manage categories' })).toHaveCount(0);
  await categories.getByRole('button', { name: 'Nutrition' }).click();
  const list = page.locator('app-services-product-list');
  await list.getByText('protein').first().click();
  await expect(page.getByRole('button', { name: 'New product' })).toHaveCount(0);

  const product = page.locator('app-services-product');
  await expect(product.getByText('Assign product to Ben Carter')).toBeVisible();
  // The owner gets this switch in the same form, as the first test shows. This trainer can assign
  // the product, but isn't offered a payment.
  await expect(product.getByRole('switch', { name: 'Make a payment' })).toHaveCount(0);
  // The price can still be changed for this one client, and the card in the client's list shows
  // $12.50 instead of the catalogue price.
  await product.getByRole('textbox', { name: 'Price' }).fill('12.50');
  await product.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Product assigned')).toBeVisible();
  await expect(page.locator('app-clients-products .card-row', { hasText: '$12.50' })).toBeVisible();

  // The catalogue can't be opened from the tabs or by its address.
  await page.goto('/services-session-template-list');
  // The tab bar has to be there before the absence of its Services tab can count.
  await expect(page.getByRole('tablist').getByText('Dashboard')).toBeVisible();
  await expect(page.getByRole('tablist').getByText('Services')).toHaveCount(0);
});

test('a trainer who can only manage the catalogue sees buyers, but no actions', async ({
  page,
  signIn,
  owner,
}) => {
  const trainers: readonly { readonly email: string }[] = await owner.get('trainers');
  const trainer = trainers.find(({ email }) => email === 'staff@example.com');
  await owner.set('trainer', { ...trainer, permissions: { SERVICES: 1 } });
  await signIn('staff@example.com', '/tabs/services');
  // The first entry is the tag of the buyer's card, the rest are the buttons that lead to the
  // list. Packages need a category as a second step, memberships don't.
  for (const [card, ...way] of [
    ['app-package-client-item', 'Packages', 'Personal training'],
    ['app-membership-client-item', 'Memberships'],
  ] as const) {
    for (const name of way) await page.getByRole('button', { name }).click();
    await page
      .getByRole('button', { name: /Active clients [1-9]/i })
      .first()
      .click();
    const held = page.locator(card).first();
    // Waiting for the card's text keeps the next check from passing on a card that is still empty.
    await expect(held).toContainText('Sessions');
    await expect(held.locator('button, input')).toHaveCount(0);
    // Both paths start from the Services tab, so the next round needs to begin there again.
    await page.goto('/tabs/services');
  }
});
