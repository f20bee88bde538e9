/*
 * Follows a client who has forgotten the password from the login page to a sign-in with a new one.
 * The client area is confirmed first, as it is sent along with the email address. The message is
 * then read on the outbox page, and its link works only once.
 */
import { expect, test } from '../test.ts';

test('a client resets a forgotten password by email', async ({ page }) => {
  await page.goto('/authentication-login');
  await page.getByText('Forgot password?').click();
  await page.getByText('of a trainer').click();

  const area = page.locator('app-authentication-password-reset-client-area');
  const confirm = area.getByRole('button', { name: 'Confirm client area name' });
  await confirm.click();
  await expect(page.getByText('Enter your Client Area name')).toBeVisible();
  await area.getByLabel('Client Area name').fill('nowhere');
  await confirm.click();
  await expect(page.getByText("Sorry, we can't find that Client Area name.")).toBeVisible();
  await area.getByLabel('Client Area name').fill(' northlane ');
  await confirm.click();

  const reset = page.locator('app-authentication-password-reset');
  const send = reset.getByRole('button', { name: 'Email me reset instructions' });
  await send.click();
  await expect(page.getByText('Enter your email address', { exact: true })).toBeVisible();
  await reset.getByLabel('Email').fill('client@example');
  await send.click();
  await expect(page.getByText('Email is invalid')).toBeVisible();
  await reset.getByLabel('Email').fill(' client@example.com ');
  const request = page.waitForRequest('**/reset_password/');
  // A double tap must not send two emails, which the count in the outbox confirms.
  await send.dblclick();
  expect(JSON.parse((await request).postData() ?? '').reset_password).toEqual({
    email: 'client@example.com',
    client_area: 'northlane',
  });
  await expect(page.getByText('Sent. Please check your email and follow the instructions')).toBeVisible();
  await expect(page).toHaveURL(/authentication-login/);

  await page.goto('/outbox');
  await expect(page.getByRole('article').filter({ hasText: 'Reset your password' })).toHaveCount(1);
  await page.getByText('Choose a password').click();
  await page.getByLabel('New password').fill('a-fresh-start');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('You can now sign in with your new password.')).toBeVisible();
  // The user taps the link in the email a second time.
  await page.goBack();
  // Going back opens the address from the email again, which has been used up by the new password.
  await expect(page.getByRole('heading')).toHaveText('Link expired');
  await page.getByRole('link', { name: 'Sign in' }).click();

  const signIn = async (password: string) => {
    await page.getByLabel('Email').fill('client@example.com');
    await page.getByLabel('Password', { exact: true }).fill(password);
    await page.getByRole('button', { name: 'Sign in' }).click();
  };
  // The old password has to be tried first, because the login form is gone after a successful
  // sign-in.
  await signIn('korvanta-demo');
  await expect(page.getByText('Sorry, your email & password were incorrect')).toBeVisible();
  await signIn('a-fresh-start');
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
});
