/*
 * Checks the pages on which a business, a trainer or a client edits their own details. Most tests
 * change the same data in two places, through the page and directly on the service, and verify
 * that a save keeps the other side's changes. Others verify that a new value also reaches menus,
 * forms and price fields that were loaded earlier. The requests for the signed-in user matter
 * here, so some tests wait for them or hold them back.
 */
import type { Page } from '@playwright/test';
import { Visitor } from '../../service/testing/service.ts';
import { pullDown } from '../app/pull-down.ts';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';

/**
 * Pages and dialogs below the current one can stay in the document with their own Save buttons.
 * The last visible button is taken as the one on top.
 */
const save = (page: Page) =>
  page.getByRole('button', { name: 'Save', exact: true }).filter({ visible: true }).last();

test.describe('a business without a payment provider', () => {
  // Applies to each test in this group and sets up their business without a provider.
  test.use({ business: { payment_gateway: null } });

  test('can move to another country', async ({ page, signIn, owner }) => {
    // Kept so that the final check covers the whole organization, including fields that the form
    // doesn't change.
    const { organization } = await owner.get('user_profile');
    await signIn('owner@example.com', '/setting-menu');
    const menu = page.locator('app-setting-menu');
    await menu.getByRole('button', { name: 'Settings', exact: true }).click();
    await menu.getByRole('button', { name: 'Account', exact: true }).click();
    const account = page.locator('app-setting-account');
    await account.getByLabel('Business name').fill('Fjordside Strength');
    const country = account.getByLabel('Country');
    // The picker is opened and left without a choice first, to check that it can be opened again
    // afterwards.
    await country.click();
    await page.locator('app-picker').getByRole('button', { name: 'Back' }).click();
    await country.click();
    await page.getByPlaceholder('Search').fill('norw');
    await page.getByRole('button', { name: 'Norway' }).click();
    // The currency follows from the chosen country. The test never touches the currency itself.
    await expect(account.getByText('NOK - kr')).toBeVisible();
    await account.getByLabel('Timezone').click();
    await page.getByPlaceholder('Search').fill('oslo');
    await page.getByRole('button', { name: 'Europe/Oslo (Oslo)' }).click();
    await expect(account.getByLabel('Timezone')).toContainText('Oslo');

    // Another user's changes to other fields are kept.
    await owner.set('update_user_profile', { organization: { city: 'Bergen' } });
    await save(page).click();
    await expect(page.getByText('Settings saved successfully!')).toBeVisible();
    await expect(menu.getByText('Fjordside Strength')).toBeVisible();
    // The city comes from the other user's change and the rest from the form. Comparing with the
    // spread original shows that no other field has changed.
    expect((await owner.get('user_profile')).organization).toEqual({
      ...organization,
      business_name: 'Fjordside Strength',
      city: 'Bergen',
      country_id: '578',
      currency: 'NOK',
      timezone: 'Europe/Oslo',
    });
  });

  test('changes currency and first day of the week on all phones after a refresh', async ({
    page,
    signIn,
    owner,
  }) => {
    await signIn('manager@example.com');
    await page.getByRole('tablist').getByText('Calendar').click();
    const first = page.locator('app-calendar app-period-bar .days button').first();
    // The starting state is checked first, so that the later change to Sunday can only come from
    // the new setting.
    await expect(first).toContainText('Mon');
    await owner.set('settings', { mode: 'calendar_settings', start_calendar_week_on_sunday: 1 });
    await owner.set('update_user_profile', { organization: { country: '276', currency: 'EUR' } });
    // The wait is set up before the pull, because the response could otherwise arrive before
    // anyone listens for it.
    const renewed = page.waitForResponse('**/data/get/user_logined/');
    await pullDown(page);
    await expect(first).toContainText('Sun');
    // The calendar may change before the user's data has arrived. The product form is opened only
    // after this response, so that it can use the new currency.
    await renewed;
    await page.getByRole('tablist').getByText('Services').click();
    await page.getByRole('button', { name: 'Products' }).click();
    await page.getByRole('button', { name: 'Training gear' }).click();
    await page.getByRole('button', { name: 'New product' }).click();
    await expect(page.locator('app-field', { hasText: 'Price' }).first()).toContainText('€');
  });
});

test("a trainer's new name and email show everywhere immediately", async ({ page, signIn }) => {
  await signIn('staff@example.com', '/setting-menu');
  const menu = page.locator('app-setting-menu');
  await menu.getByRole('button', { name: 'My Profile' }).click();
  const profile = page.locator('app-setting-personal');
  // A required field is emptied first, to see that the save is refused and the page stays open for
  // a correction.
  await profile.getByLabel('Last name').fill('');
  await save(page).click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  await profile.getByLabel('Last name').fill('Nguyen');

  await profile.getByRole('button', { name: 'Change email' }).click();
  const dialog = page.locator('app-settings-profile-email-component');
  // Both fields are wrong at first. The message about the email comes first, and the one about the
  // password only once the email is valid.
  await dialog.getByLabel('Enter new email address').fill('jess@northlane');
  await dialog.getByLabel('Enter current password').fill('wrong');
  await save(page).click();
  await expect(page.getByText('Email is invalid')).toBeVisible();
  await dialog.getByLabel('Enter new email address').fill('jess@example.com');
  await save(page).click();
  await expect(page.getByText('Your current password is incorrect.')).toBeVisible();
  await dialog.getByLabel('Enter current password').fill('korvanta-demo');
  // Holds back the renewed user data, so that the next steps run while the app still has the old
  // data.
  const user = await hold(page, '**/data/get/user_logined/');
  await save(page).click();
  await expect(dialog).toHaveCount(0);
  // The response is still held, so the new email on this page can't have come from it.
  await expect(profile.getByText('jess@example.com')).toBeVisible();

  await profile.getByRole('button', { name: 'Change password' }).click();
  const password = page.locator('app-change-password');
  await expect(password).toBeVisible();
  // The password form is already open when the new data arrives, so it has to update the email it
  // shows.
  await user.release();
  await expect(password.getByLabel('Email')).toHaveValue('jess@example.com');
  await password.getByRole('button', { name: 'Back' }).click();
  // The last name hasn't been saved yet. Changing the email and opening the password form must not
  // reset it.
  await expect(profile.getByLabel('Last name')).toHaveValue('Nguyen');
  await save(page).click();
  await expect(menu.getByRole('heading', { name: 'Jess Nguyen' })).toBeVisible();
});

test("a client's new phone and email show in the menu and the password form", async ({ page, signIn }) => {
  await signIn('client@example.com', '/setting-menu');
  const menu = page.locator('app-setting-menu');
  await menu.getByRole('button', { name: 'My Profile' }).click();
  const profile = page.locator('app-personal-settings');
  await profile.getByLabel('Mobile').fill('0400 000 001');
  await profile.getByLabel('Email').fill('hannah@example.com');
  // The menu loads the user when it opens.
  const asked = page.waitForResponse('**/data/get/user_logined/');
  await save(page).click();
  // Saving returns to the menu, which asks for the user again. The checks below then see the
  // renewed data.
  await asked;
  await expect(menu.getByText('0400 000 001')).toBeVisible();
  await menu.getByRole('button', { name: 'My Profile' }).click();
  await profile.getByText('Change password').click();
  await expect(page.locator('app-change-password').getByLabel('Email')).toHaveValue('hannah@example.com');
});

test('personal info keeps the changes of both the client and the trainer', async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('client@example.com', '/personal-info');
  const info = page.locator('app-my-personal-info');
  const goals = info.getByLabel('Goals');
  // Waits until the stored goals have loaded. Text entered before that could be replaced by them.
  await expect(goals).not.toHaveValue('');
  await goals.fill('Swim');
  const clients: { id: string; email: string }[] = await owner.get('clients');
  const cid = clients.find(({ email }) => email === 'client@example.com')?.id;
  // Changes one field that the client hasn't touched and one that the client has edited but not
  // saved, which creates a conflict in the goals only.
  await owner.set('client', { cid, injuries: 'Right wrist', goals: 'Run' });
  await pullDown(page);
  await expect(info.getByLabel('Injuries')).toHaveValue('Right wrist');
  // The refresh brings in the trainer's injuries but must keep the client's unsaved goals.
  await expect(goals).toHaveValue('Swim');
  await save(page).click();
  // The goals were changed on both sides, 'Swim' here and 'Run' by the trainer, so the app asks
  // which to keep.
  await page.getByRole('button', { name: 'Use mine' }).click();
  await expect(page.getByText('Personal info saved')).toBeVisible();
  const client = (await owner.get('clients')).find(({ id }: { id: string }) => id === cid);
  expect([client.goals, client.injuries]).toEqual(['Swim', 'Right wrist']);
});

test('a client can change their preferences once the signed form is disabled', async ({
  page,
  signIn,
  service,
  owner,
}) => {
  // A second session for the same client, used to read the stored preferences without the page.
  const client = await new Visitor(service.url).signIn('client@example.com');
  const { client_id } = await client.get('user_logined');
  const marketing = page.getByLabel('Marketing / News / Promos: Email');
  await signIn('client@example.com', '/communication-preferences');
  await expect(marketing).toBeChecked();
  // While the signed form is enabled, the preferences can be seen but not changed, and there is no
  // Save button.
  await expect(marketing).toBeDisabled();
  await expect(save(page)).toHaveCount(0);

  await owner.set('client_area_settings', { quests_enabled: 0 });
  await page.reload();
  await expect(marketing).toBeChecked();
  await marketing.uncheck();
  // In the meantime, the business switches off text messages about payments.
  await owner.set('save_communication_preferences', { client_id, sms_payment_notifications: false });
  // The page was loaded before the change to text messages, so it still shows the old value. Only
  // the unchecked preference may be saved.
  await save(page).click();
  await expect(page).toHaveURL(/setting-menu/);
  // The first 0 is the client's change, the second the business's, sent as false but stored as 0.
  // The 1 shows that another preference was left alone.
  expect(await client.get('get_communication_preferences', { client_id })).toMatchObject({
    email_marketing_news_promos_notifications: 0,
    sms_payment_notifications: 0,
    email_booking_notifications: 1,
  });
});

test('a client can manage their family unless the business disallows it', async ({ page, signIn, owner }) => {
  await signIn('client@example.com', '/setting-menu');
  const menu = page.locator('app-setting-menu');
  const family = page.locator('app-family-account');
  await menu.getByRole('button', { name: 'Family Account' }).click();
  await family.getByRole('button', { name: 'New family member' }).click();
  const form = page.locator('app-client-family-member-popup-component');
  await form.getByLabel('First name').fill('Ida');
  await form.getByLabel('Last name').fill('Lindqvist');
  await save(page).click();
  const ida = family.getByRole('button', { name: 'Ida Lindqvist' });
  await expect(ida).toBeEnabled();
  await family.getByRole('button', { name: 'Back' }).click();
  // The menu was loaded before the member was added, so its list of accounts has to be renewed
  // without a reload.
  await expect(menu.getByLabel('Family account').getByRole('option')).toHaveText([
    'Hannah (master account)',
    'Ida',
  ]);

  // The current settings are sent back with a single field changed.
  const area = await owner.get('client_area_settings');
  await owner.set('client_area_settings', { ...area, disallow_clients_adding_family_members: 1 });
  await menu.getByRole('button', { name: 'Family Account' }).click();
  // Existing members stay in the list but can't be opened. The page isn't reloaded, so opening the
  // family account has to pick up the new setting.
  await expect(ida).toBeDisabled();
  await expect(family.getByRole('button', { name: 'New family member' })).toHaveCount(0);
});
