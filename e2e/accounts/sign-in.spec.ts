/*
 * Covers the ways into an account: by password, through a choice between several accounts, with a
 * remembered account and on the sign-on page of a brand. Most tests type into the login form
 * through `signInByForm`, and some replace, delay or abort the reply of the service to reach
 * states that are hard to time. Several also go back and forth, since the browser's history must
 * neither reopen a choice of accounts nor leave an open account.
 */
import type { Page } from '@playwright/test';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';
import { signInByForm } from './sign-in-by-form.ts';

/**
 * Has to equal the password that `signInByForm` types by default, or looking for it in the storage
 * would prove nothing.
 */
const password = 'korvanta-demo';

/** Everything that outlives the page: both browser stores and the history state. */
const storedData = (page: Page) =>
  page.evaluate(() => JSON.stringify([{ ...localStorage }, { ...sessionStorage }, history.state]));

test('a wrong password can be corrected, and passwords are never stored', async ({ page }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sign in' }).click();
  await expect(page.getByText('Please enter your email and password')).toBeVisible();
  await signInByForm(page, 'owner@example.com', 'nonsense');
  await expect(page.getByText('Sorry, your email & password were incorrect')).toBeVisible();
  await expect(page.getByLabel('Email')).toHaveValue('owner@example.com');
  await expect(page.getByLabel('Password', { exact: true })).toHaveValue('');
  await signInByForm(page, 'owner@example.com');
  await expect(page).toHaveURL(/\/tabs\/dashboard\/upcoming$/);
  await expect(page.getByText('Signed in to Northlane Strength')).toBeVisible();
  expect(await storedData(page)).not.toContain(password);
});

test("the user can try again if the service can't be reached", async ({ page }) => {
  await page.goto('/');
  await page.route('**/hapi/login/', (route) => route.abort());
  await signInByForm(page, 'owner@example.com');
  await expect(page.getByText('Unable to reach the server. Please try again later.')).toBeVisible();
  // The page isn't reloaded, so the second attempt shows that the form still works after a
  // failure.
  await page.unroute('**/hapi/login/');
  await signInByForm(page, 'owner@example.com');
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
});

// Each row is a kind of user with more than one account. Members of a family are listed by their
// names and the locations of a chain by theirs, while one person at several businesses gets the
// business in brackets. `choice` may be part of a row: "Tideway" finds "Jonas Weber (Tideway
// Pilates)".
for (const { email, rows, choice, business } of [
  {
    email: 'family@example.com',
    rows: ['Daniel Okafor', 'Grace Okafor', 'Samuel Okafor'],
    choice: 'Grace Okafor',
    business: 'Northlane Strength',
  },
  {
    email: 'chain@example.com',
    rows: ['Tideway Pilates North', 'Tideway Pilates'],
    choice: 'Tideway Pilates North',
    business: 'Tideway Pilates North',
  },
  {
    email: 'freelance@example.com',
    rows: ['Jonas Weber (Northlane Strength)', 'Jonas Weber (Tideway Pilates)'],
    choice: 'Tideway',
    business: 'Tideway Pilates',
  },
  {
    email: 'linked@example.com',
    rows: ['Northlane Strength', 'Tideway Pilates'],
    choice: 'Tideway',
    business: 'Tideway Pilates',
  },
  {
    email: 'everyone@example.com',
    rows: ['Sam Everly (Everly Coaching)', 'Sam Everly (Northlane Strength)', 'Sam Everly (Tideway Pilates)'],
    choice: 'Northlane',
    business: 'Northlane Strength',
  },
]) {
  test(`${email} chooses an account`, async ({ page }) => {
    await page.goto('/');
    await signInByForm(page, email);
    await expect(page.getByText('You have successfully signed in!')).toBeVisible();
    await expect(page.locator('.row-title')).toHaveText(rows);
    // Going back and signing in again shows that the list can be opened a second time.
    await page.getByRole('button', { name: 'Back' }).click();
    await signInByForm(page, email);
    await page.getByRole('button', { name: choice }).first().click();
    // Without `exact`, "Signed in to Tideway Pilates" would also accept "Signed in to Tideway
    // Pilates North", which is the wrong location.
    await expect(page.getByText(`Signed in to ${business}`, { exact: true })).toBeVisible();
    await expect(page).toHaveURL(/\/tabs\/dashboard/);
    expect(await storedData(page)).not.toContain(password);
  });
}

test('choosing an account can take two steps, and "Back" returns to the first', async ({ page }) => {
  // Answers in place of the service. Without `diff_account_id` it offers two businesses, and with
  // one it returns a client who has that value as first name, so choosing "North" must lead to
  // "North Lee". A request without a password gets an error, so the app has to send it again with
  // the choice.
  await page.route('**/hapi/login/', (route) => {
    const { diff_account_id, password } = JSON.parse(route.request().postData() ?? '{}');
    const family = [{ client_id: '1', first: diff_account_id, last: 'Lee' }];
    const businesses = ['North', 'South'].map((name) => ({ account_id: name, account_name: name }));
    const result = diff_account_id ? { family_clients: family } : { available_accounts: businesses };
    return route.fulfill({ json: password ? { message: 'success', result } : { error: true } });
  });
  await page.goto('/');
  await signInByForm(page, 'client@example.com');
  // The second round shows that the password is still known after going back, and that the first
  // choice isn't used again.
  for (const business of ['North', 'South']) {
    await page.getByRole('button', { name: business }).click();
    await expect(page.getByRole('button', { name: `${business} Lee` })).toBeVisible();
    // Both steps have a "Back" button, and the page of the first one stays in the document below
    // the second.
    await page.locator('app-authentication-family-accounts').getByLabel('Back').click();
    await expect(page).toHaveURL(/authentication-diffirent-accounts$/);
  }
  await page.locator('app-authentication-diffirent-accounts').getByLabel('Back').click();
  await expect(page).toHaveURL(/authentication-login$/);
});

test("the browser's back button neither opens an account nor leaves it", async ({ page }) => {
  await page.goto('/');
  await signInByForm(page, 'family@example.com');
  await expect(page.getByRole('button', { name: 'Grace Okafor' })).toBeVisible();
  await page.goBack();
  await expect(page.getByLabel('Email')).toBeVisible();
  // Going forward must not bring back the choice of accounts, as the client has left it. Only a
  // new sign-in opens it again.
  await page.goForward();
  await expect(page).toHaveURL(/authentication-login$/);
  await expect(page.locator('app-authentication-family-accounts')).toHaveCount(0);

  await signInByForm(page, 'family@example.com');
  await page.getByRole('button', { name: 'Grace Okafor' }).click();
  await expect(page.getByRole('tablist')).toBeVisible();
  // Once an account is open, going back must not lead to the login form.
  await page.goBack();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  await expect(page.getByRole('tablist')).toBeVisible();
  await expect(page.getByLabel('Email')).toHaveCount(0);
});

test('a dialog on the login page closes after signing in', async ({ page }) => {
  // Keeps the reply back so that there is time to open a dialog while the sign-in is still under
  // way.
  const login = await hold(page, '**/hapi/login/');
  await page.goto('/');
  await signInByForm(page, 'owner@example.com');
  await page.getByRole('button', { name: 'Sign up' }).click();
  await expect(page.getByText('Who are you?')).toBeVisible();
  await login.release();
  await expect(page.getByRole('tablist').getByText('Dashboard')).toBeVisible();
  await expect(page.getByText('Who are you?')).toHaveCount(0);
});

test('a remembered account opens with one tap until it is removed', async ({ page }) => {
  await page.goto('/');
  await signInByForm(page, 'owner@example.com');
  await expect(page).toHaveURL(/\/tabs\/dashboard\/upcoming$/);
  // Leaves the phone with nothing but its identifier and the remembered accounts, so the app
  // starts signed out. The service returns these accounts as an object, but they are stored as a
  // list, hence `Object.values`.
  await page.evaluate(async () => {
    const device_token = localStorage.getItem('korvanta_device_unique_id');
    const request = { method: 'POST', body: JSON.stringify({ device_token }) };
    const { result } = await (await fetch('/hapi/data/get/remembered_users/', request)).json();
    localStorage.clear();
    localStorage.setItem('korvanta_device_unique_id', device_token ?? '');
    localStorage.setItem('remembered_users', JSON.stringify(Object.values(result.remembered_users)));
  });
  await page.goto('/');
  await page.getByRole('button', { name: 'Sofia Marlowe' }).click();
  await expect(page).toHaveURL(/\/tabs\/dashboard\/upcoming$/);

  // Signs out without touching the remembered account, which can then be removed.
  await page.evaluate(() => localStorage.removeItem('korvanta_token'));
  await page.goto('/');
  await page.getByRole('button', { name: 'Forget this account' }).click();
  await expect(page).toHaveURL(/authentication-login$/);
  // Opening the app again shows that the account has been forgotten for good and not just hidden.
  await page.goto('/');
  await expect(page.getByLabel('Email')).toBeVisible();
});

test('remembered accounts with the same name show their businesses', async ({ page }) => {
  await page.goto('/');
  await page.evaluate(async () => {
    // Calls the service directly, as only its list of remembered accounts matters here and not the
    // way through the form.
    const post = async (path: string, body: object) =>
      (await fetch(`/hapi/${path}/`, { method: 'POST', body: JSON.stringify(body) })).json();
    // All requests have to use the same token, since the accounts are remembered for a device.
    const device_token = 'A1';
    const person = { email: 'freelance@example.com', password: 'korvanta-demo', remember_me: true };
    // The first reply lists the businesses this person works for. One more sign-in for each of
    // them makes the service remember every account.
    const { result } = await post('login', { ...person, device_token });
    for (const { id } of result.additional_trainers)
      await post('login', { ...person, device_token, additional_trainer_id: id });
    const { result: remembered } = await post('data/get/remembered_users', { device_token });
    localStorage.setItem('remembered_users', JSON.stringify(Object.values(remembered.remembered_users)));
  });
  await page.goto('/');
  for (const business of ['Northlane Strength', 'Tideway Pilates'])
    await expect(page.getByRole('button', { name: `Jonas Weber ${business}` })).toBeVisible();
});

test('members of a brand sign in on its own page', async ({ page }) => {
  // Replaces the body of these requests, so that the service answers for the brand "civic"
  // whatever the app has sent.
  await page.route(/load_branding_data|sso_setup_client_login/, (route) =>
    route.continue({ postData: JSON.stringify({ brand_name: 'civic' }) }),
  );
  // The first call returns null, as in a browser that blocks pop-ups, and puts the real function
  // back. The tap on "Open" therefore succeeds. `bind` is needed because `open` fails without its
  // window.
  await page.addInitScript(() => {
    const open = window.open.bind(window);
    window.open = () => {
      window.open = open;
      return null;
    };
  });
  await page.goto('/');
  await page.getByRole('button', { name: 'Sign in with SSO account' }).click();
  await expect(page.getByText('Your browser has blocked the sign-in page.')).toBeVisible();
  // The wait has to start before the tap, or the new window could open unnoticed.
  const opened = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Open' }).click();
  const signOn = await opened;
  await signOn.getByLabel('Email').fill('client@example.com');
  await signOn.getByLabel('Password').fill(password);
  await signOn.getByRole('button', { name: 'Sign in' }).click();
  await expect(page).toHaveURL(/\/tabs\/dashboard/);
  // `isClosed` returns the current state without waiting, and the window may close a little later
  // than the dashboard appears.
  await expect.poll(() => signOn.isClosed()).toBe(true);
});

test('sign-up and password reset first ask whether the user is a trainer or a client', async ({ page }) => {
  // The answer alone doesn't decide where to go: it depends on the link that was tapped before.
  // The `$` matters for the password reset, as the trainer's address is the beginning of the
  // client's.
  for (const [link, answer, address] of [
    ['Sign up', 'Personal Trainer', /authentication-register$/],
    ['Sign up', 'Client of a trainer', /trainer-info-confirm$/],
    ['Forgot password?', 'Personal Trainer', /authentication-password-reset$/],
    ['Forgot password?', 'Client of a trainer', /authentication-password-reset-area$/],
  ] as const) {
    await page.goto('/authentication-login');
    await page.getByRole('button', { name: link }).click();
    await page.getByRole('button', { name: answer }).click();
    await expect(page).toHaveURL(address);
  }
});
