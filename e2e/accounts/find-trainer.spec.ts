/*
 * Follows a new client from the login page through two searches for a business to its sign-up
 * form. The first page searches when its button is tapped, the second one while the client types,
 * so there replies can arrive in the wrong order. `hold` brings this about by keeping back the
 * reply to one particular search.
 */
import type { Request } from '@playwright/test';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';

const bodyOf = (request: Request) => JSON.parse(request.postData() ?? '');

test('a new client finds the business and opens its sign-up form', async ({ page }) => {
  // Opened directly, the page has no results to show and leads to the login page.
  await page.goto('/authentication-trainer-business');
  await expect(page).toHaveURL(/authentication-login/);
  await page.getByText('Sign up').click();
  await page.getByText('of a trainer').click();

  const search = page.locator('app-trainer-info-confirm');
  await search.getByRole('button', { name: 'Search client area' }).click();
  await expect(page.getByText("Enter your trainer's client area name to search for")).toBeVisible();
  await search.getByLabel('Search by business name').fill('Nobody’s Gym');
  const request = page.waitForRequest('**/signup_client_details/');
  await search.getByRole('button', { name: 'Search business name' }).click();
  // Phone keyboards insert a typographic apostrophe. It is replaced by a plain one, so "Nobody’s"
  // is sent as "Nobody's".
  expect(bodyOf(await request).trainer_business_name).toBe("Nobody's Gym");
  await expect(
    page.getByText('No business has been found with the business name you entered.'),
  ).toBeVisible();
  await search.getByLabel('Search by business name').fill('tideway');
  await search.getByRole('button', { name: 'Search business name' }).click();

  const result = page.locator('app-authentication-trainer-business');
  await expect(result.locator('.row')).toHaveText(['Tideway Pilates', 'Tideway Pilates North']);

  // A late reply to the first search must not replace the results of the second one.
  const first = await hold(page, '**/signup_client_details/', '"trainer_business_name":"e"');
  await result.getByRole('searchbox').fill('e');
  await expect(result.getByText('Searching business...')).toBeVisible();
  await first.isSent;
  await result.getByRole('searchbox').fill('zzz');
  await expect(result.getByText('No business found')).toBeVisible();
  // The text may be anywhere in the name: it begins "Northlane Strength" and ends "Tideway Pilates
  // North".
  await result.getByRole('searchbox').fill('north');
  await expect(result.locator('.row')).toHaveText(['Northlane Strength', 'Tideway Pilates North']);
  await first.release();
  await expect(result.locator('.row')).toHaveText(['Northlane Strength', 'Tideway Pilates North']);
  await result.getByText('Northlane Strength').click();
  await expect(page).toHaveURL(/\/client-signup\?ptid=1&clientArea=north$/);
});
