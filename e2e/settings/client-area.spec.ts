/*
 * Checks how a business edits its client area settings and what those settings then allow a
 * signed-in client to open. The owner's form is driven through the page, while the `owner` fixture
 * reads and writes the same settings directly on the service, either to verify a save or to
 * imitate a change made elsewhere. The client tests change the settings behind an app that is
 * already open, then check when tabs and pages disappear.
 */
import { pullDown } from '../app/pull-down.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

const AREA = 'client_area_settings';

test('a business can edit its client area, which changes nothing else', async ({ page, signIn, owner }) => {
  // All settings are kept, so that the final comparison also notices a change to a field that the
  // form should have left alone.
  const before = await owner.get(AREA);
  await signIn('owner@example.com', '/setting-menu');
  await page.getByRole('button', { name: 'Settings' }).click();
  await page.getByRole('button', { name: 'Client Area' }).click();
  const area = page.locator('app-setting-client-area');
  const turn = (name: string | RegExp) => area.getByRole('switch', { name });

  await area.getByRole('button', { name: 'Change name' }).click();
  await area.getByLabel('Client Area name').fill('harbour');
  // This one switch also turns on the switch for charges and locks it. That is why two payment
  // fields are 1 at the end although only one switch was clicked.
  await turn('Hide Finances').check();
  await expect(turn('Hide total of charges')).toBeChecked();
  await expect(turn('Hide total of charges')).toBeDisabled();
  await turn(/hours of the session start time/).check();
  await area.getByLabel('Set time').fill('3');
  await turn('Membership Start Date').check();
  await area.getByLabel('Type of start date').selectOption('A day of the month');
  await area.getByRole('radio', { name: 'with my approval only' }).check();
  await expect(area.getByLabel('Session Cancellation Policy')).toHaveCount(0);

  const words = area.getByRole('textbox', { name: 'Enter your custom Terms' });
  // Two saves are refused in turn: the first for the empty terms, the second because a day of the
  // month is required by the chosen type of start date but hasn't been selected.
  await words.fill('');
  const save = area.getByRole('button', { name: 'Save', exact: true });
  await save.click();
  await expect(page.getByText('Please enter Terms & Conditions.')).toBeVisible();
  await words.fill('No shoes on the mats');
  await save.click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  await area.getByLabel('Day of the month').selectOption('15');
  // Neither refused save may have stored anything, not even the valid fields.
  expect(await owner.get(AREA)).toEqual(before);
  // The open form still holds the old value of this field. If saving sent the old value along,
  // this change would be lost.
  await owner.set(AREA, { hide_nutrition: 1 });

  await save.click();
  await expect(page.getByText('Client Area settings have been saved')).toBeVisible();
  await expect(page).toHaveURL(/setting-menu/);
  // The stored forms differ from what was typed: the hours become the number 3, the day stays the
  // text '15', and the terms are wrapped in a paragraph.
  expect(await owner.get(AREA)).toEqual({
    ...before,
    siteurl: before.siteurl.replace('northlane', 'harbour'),
    hide_nutrition: 1,
    hide_payments: 1,
    hide_charges_payments: 1,
    restrict_sessions_booking_before_hours: 3,
    membership_enforce_start_date: 'day_of_month',
    membership_enforce_day_of_month: '15',
    allow_clients_book_without_approval: 0,
    terms_conditions_message: '<p>No shoes on the mats</p>',
  });
});

test('a new client area name is saved immediately, without losing form changes', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/setting-client-area?tab=CLIENT_FORM_SETUP_TAB');
  const area = page.locator('app-setting-client-area');
  const questions = area.locator('.question');
  // `count()` doesn't wait, so without this check it could return 0 before the questions have
  // loaded.
  await expect(questions).not.toHaveCount(0);
  const count = await questions.count();
  await area.getByRole('button', { name: 'Add Question' }).click();
  await page.getByRole('menuitem', { name: 'Date Field' }).click();
  await expect(questions).toHaveCount(count + 1);

  await area.getByRole('tab', { name: 'Settings' }).click();
  const rename = async (name: string) => {
    await area.getByRole('button', { name: 'Change name' }).click();
    await area.getByLabel('Client Area name').fill(name);
    await area.getByRole('button', { name: 'Save name' }).click();
  };
  // The three names cover each outcome: the first is refused as invalid, the second is taken and
  // the third is accepted.
  await rename(' a ');
  await expect(page.getByText('Your address is disallowed or invalid')).toBeVisible();
  await rename('tideway');
  await expect(page.getByText('Sorry, this address is taken.')).toBeVisible();
  await rename('northside');
  await expect(area.getByText('http://northside.')).toBeVisible();
  await area.getByRole('tab', { name: 'Client Form Setup' }).click();
  // The added question was never saved. It must still be in the form after the rename, which was
  // saved on its own.
  await expect(questions).toHaveCount(count + 1);
});

test('a signed-in client loses hidden pages within minutes, or after a refresh', async ({
  page,
  signIn,
  owner,
}) => {
  // The clock has to be replaced before the app loads, so that the app's timers run on it and can
  // be moved forward later.
  await page.clock.install();
  await signIn('client@example.com');
  const tabs = page.locator('ion-tab-bar');
  const home = page.locator('app-dashboard-client');
  await expect(home.getByText('Nutrition Plans')).toBeVisible();
  await owner.set(AREA, { hide_payments: 1, hide_nutrition: 1 });
  // The pull and the check are repeated together, since waiting longer after a pull that came too
  // early wouldn't help. The short timeout leaves time for another pull.
  await expect(async () => {
    await pullDown(page);
    await expect(home.getByText('Nutrition Plans')).toHaveCount(0, { timeout: 2000 });
  }).toPass();
  await expect(tabs.getByText(/^Fi.?nances$/)).toHaveCount(0);

  await owner.set(AREA, { hide_payments: 0, hide_workout: 1, hide_assessments: 1 });
  // Just over five minutes pass without a pull or a reload, so the tabs must change because the
  // app renews the settings itself.
  await page.clock.fastForward('05:01');
  await tabs.getByText(/^Book.?ings$/).click();
  await expect(tabs.getByText(/^Fi.?nances$/)).toBeVisible();
  await expect(tabs.getByText(/^Train.?ing$/)).toHaveCount(0);

  await owner.set(AREA, { disabled: 1 });
  await page.reload();
  await expect(page).toHaveURL(/authentication/);
});

test("hidden pages can't be opened by their address", async ({ page, signIn, owner }) => {
  await signIn('client@example.com', '/my-assessments');
  await expect(page.locator('app-my-assessments')).toBeVisible();
  // Gives pairs such as hide_store and 1, which `Object.fromEntries` turns into one settings
  // object.
  const hidden = ['assessments', 'nutrition', 'workout', 'payments', 'shared', 'store'].map((what) => [
    `hide_${what}`,
    1,
  ]);
  await owner.set(AREA, Object.fromEntries(hidden));
  for (const address of [
    '/my-assessments',
    '/client-nutrition-planner',
    '/client-finances-invoices',
    '/shared-documents',
    '/tabs/more',
    '/tabs/stores',
  ]) {
    // Each `goto` starts the app afresh at that address, so no menu is involved. The address
    // passed to `expect` names the failing page.
    await page.goto(address);
    await expect(page, address).toHaveURL(/tabs\/dashboard/);
  }
  // A page that isn't hidden must still open. Otherwise the loop would also pass if every address
  // led to the dashboard.
  await page.goto('/tabs/bookings/classes');
  await expect(page.locator('app-bookings-classes')).toBeVisible();
});

test('opening a page that has just been hidden shows a message', async ({ page, signIn, owner }) => {
  await signIn('client@example.com');
  await settle(page);
  await page
    .locator('ion-tab-bar')
    .getByText(/^Train.?ing$/)
    .click();
  // The setting changes only after the menu has been opened, so the click has to be caught when
  // the page itself opens.
  await owner.set(AREA, { hide_assessments: 1 });
  // The menu still shows the page.
  await page.locator('app-others-menu').getByText('Assessments').click();
  await expect(page.getByText('This page is no longer available.')).toBeVisible();
  await expect(page).toHaveURL(/tabs\/dashboard/);
});

test('the store shows its sections in the chosen order', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/setting-client-area');
  await page.getByRole('button', { name: "display order for the Store's items" }).click();
  const order = page.locator('sort-store');
  const titles = order.locator('.row-title');
  await expect(titles).toHaveText(['Packages', 'Products', 'Memberships']);
  // Each press moves the row up one place: from third to second, then to first.
  await order.getByRole('button', { name: 'Move Memberships' }).press('ArrowUp');
  await order.getByRole('button', { name: 'Move Memberships' }).press('ArrowUp');
  await expect(titles).toHaveText(['Memberships', 'Packages', 'Products']);
  await order.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Order sorting has been saved')).toBeVisible();
  await signIn('client@example.com', '/tabs/stores');
  // Patterns are used because a string would have to match the whole text of a row.
  await expect(page.locator('app-stores-menu .row')).toHaveText([/Memberships/, /Packages/, /Products/]);
});
