/*
 * Checks what the settings menu does to the session: signing out, switching to another account or
 * business, and changing the photo. The first three tests sign in through the form, because they
 * depend on the account choices and remembered users that come with it. `stored` reads what the
 * browser keeps for the app, to show that nothing of the previous user is left. Several tests let
 * one request fail first and verify that the app returns to its earlier state before the action is
 * repeated.
 */
import type { Page } from '@playwright/test';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const menu = (page: Page) => page.locator('app-setting-menu');

/** Returns everything stored on the phone, except remembered users. */
const stored = (page: Page) =>
  page.evaluate(async () => {
    // Remembered users are meant to outlast signing out, so their entry is blanked. Otherwise
    // their names would be found in the text.
    const texts = [JSON.stringify({ ...localStorage, remembered_users: '' })];
    // IndexedDB reports results through events. This turns a request into a promise that can be
    // awaited.
    const done = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    for (const { name } of await indexedDB.databases()) {
      const database = await done(indexedDB.open(name ?? ''));
      // Each store is read in full in its own transaction, so none has to stay open while another
      // store is read.
      for (const store of database.objectStoreNames)
        texts.push(JSON.stringify(await done(database.transaction(store).objectStore(store).getAll())));
      // An open connection would block the app from deleting or upgrading the database, and
      // `stored` is called repeatedly while the app runs.
      database.close();
    }
    return texts.join();
  });

test('signing out removes all stored data from the phone', async ({ page }) => {
  await page.goto('/');
  await signInByForm(page, 'owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await expect(page.locator('app-clients-list').getByText('Aaliyah Brooks')).toBeVisible();
  // The phone stores the clients once it is idle.
  await expect.poll(() => stored(page)).toContain('Aaliyah');
  await page.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('link', { name: 'Settings' }).click();
  await expect(menu(page).getByRole('heading', { name: 'Sofia Marlowe' })).toBeVisible();
  await expect(menu(page).getByText('Northlane Strength')).toBeVisible();

  const question = page.getByText('Are you sure you want to sign out?');
  await menu(page).getByText('Sign Out').click();
  await page.getByRole('button', { name: 'Cancel' }).click();
  await expect(question).toHaveCount(0);
  // Only the first sign-out request fails. The app must then report it, close the question and
  // leave the user able to try again.
  await page.route('**/hapi/logout/', (route) => route.abort(), { times: 1 });
  await menu(page).getByText('Sign Out').click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText('Unable to reach the server. Please try again later.')).toBeVisible();
  await expect(question).toHaveCount(0);
  await menu(page).getByText('Sign Out').click();
  await page.getByRole('button', { name: 'OK' }).click();
  await page.getByText('Sign in with another account').click();
  // The client's name was found in the storage earlier, so its absence now shows that it was
  // really removed.
  expect(await stored(page)).not.toMatch(/Aaliyah|Marlowe/);

  await signInByForm(page, 'client@example.com');
  await expect(page.getByText('Signed in to Northlane Strength')).toBeVisible();
  await page.goto('/setting-menu');
  await expect(menu(page).getByRole('heading', { name: 'Hannah Lindqvist' })).toBeVisible();
  // Another user has signed in on the same phone. Neither the page nor the storage may show the
  // earlier user's data.
  expect((await page.content()) + (await stored(page))).not.toMatch(/Aaliyah|Marlowe/);
});

test('a family member can switch to another account', async ({ page }) => {
  await page.goto('/');
  await signInByForm(page, 'family@example.com');
  await page.getByRole('button', { name: 'Grace Okafor' }).click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  await page.goto('/setting-menu');
  const account = menu(page).getByLabel('Family account');
  await expect(account.locator('option')).toHaveText(['Grace', 'Daniel (master account)', 'Samuel']);
  await account.selectOption('Samuel');
  // The select already shows the new choice when the question appears, so refusing has to put the
  // previous account back.
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await expect(account.locator('option:checked')).toHaveText('Grace');
  await account.selectOption('Samuel');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  // The page is loaded afresh, which shows that the switch was kept and isn't just the state of
  // the select.
  await page.goto('/setting-menu');
  await expect(account.locator('option:checked')).toHaveText('Samuel');
});

test('an owner can switch between two businesses', async ({ page }) => {
  await page.goto('/');
  await signInByForm(page, 'chain@example.com');
  await page.getByRole('button', { name: 'Tideway Pilates North' }).click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  await page.goto('/setting-menu');
  const change = async (business: string) => {
    await menu(page).getByRole('button', { name: 'Switch account' }).click();
    // One business name is the beginning of the other, so without `exact` the shorter name would
    // match both buttons.
    await page.getByRole('button', { name: business, exact: true }).click();
    await page.getByRole('button', { name: 'Yes' }).click();
  };
  // Switching signs in again. When that request fails, the app must still belong to the first
  // business.
  await page.route('**/hapi/login/', (route) => route.abort(), { times: 1 });
  await change('Tideway Pilates');
  await expect(page.getByText('Unable to reach the server')).toBeVisible();
  await page.goto('/setting-menu');
  await expect(menu(page).getByText('Tideway Pilates North', { exact: true })).toBeVisible();
  // Switches away, back and away again, so that both directions are tested and the shorter name is
  // the last one used.
  for (const business of ['Tideway Pilates', 'Tideway Pilates North', 'Tideway Pilates']) {
    await change(business);
    await expect(menu(page).getByText(business, { exact: true })).toBeVisible();
  }
  await menu(page).getByRole('button', { name: 'Sign out' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  // The `$` leaves out the business whose name continues after these words.
  const remembered = page
    .locator('app-authentication-remembers')
    .getByRole('button', { name: /Tideway Pilates$/ });
  await remembered.click();
  await expect(page.getByText('Signed in to Tideway Pilates', { exact: true })).toBeVisible();
});

test('a photo that fails to upload is replaced by the previous one', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/setting-menu');
  const photo = menu(page).locator('app-photo-control img');
  // The address of the photo is read once and not retried, so the page has to come to rest first.
  await settle(page);
  const before = await photo.getAttribute('src');
  const change = async () => {
    await menu(page).getByRole('button', { name: 'Change photo' }).click();
    // The wait starts before the click that opens the chooser, since the event would otherwise be
    // missed.
    const chooser = page.waitForEvent('filechooser');
    await page.getByRole('menuitem', { name: 'Photo Library' }).click();
    await (await chooser).setFiles('src/assets/img/logo.png');
  };
  // Only the first upload fails, so the same steps succeed the second time.
  await page.route('**/data/set/trainer_photo/', (route) => route.abort(), { times: 1 });
  await change();
  await expect(page.getByText('Photo upload failed')).toBeVisible();
  // `getAttribute` can return null, but the check needs a string.
  await expect(photo).toHaveAttribute('src', before ?? '');
  await change();
  await expect(page.getByText('Photo uploaded successfully')).toBeVisible();
  await settle(page);
  const after = await photo.getAttribute('src');
  expect(after).not.toBe(before);
  await page.reload();
  // After a reload the same address must come back, so the new photo isn't just a preview held by
  // the page.
  await expect(photo).toHaveAttribute('src', after ?? '');
});
