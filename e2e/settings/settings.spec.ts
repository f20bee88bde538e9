/*
 * Drives the settings pages in a browser and compares the outcome with what the service holds. Two
 * tables produce one test per row: PAGES checks that a failed load blocks saving and that an
 * unchanged save alters nothing, and SHARED checks that a save keeps values written elsewhere
 * meanwhile. In these, a separate Visitor reads and writes beside the browser, so routes set on
 * the page don't affect it. The remaining tests follow single flows, such as reminders, locations,
 * expense categories, taxes, passwords, rights and default notifications.
 */
import type { Page } from '@playwright/test';
import { newClass, save as saveEvent } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { openEvent } from '../event-editor/event-page.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';

/**
 * The visible filter skips Save buttons of pages that are in the document but hidden. Without it,
 * two matches would make a click fail, as Playwright insists on a single element.
 */
const save = (page: Page) =>
  page.getByRole('button', { name: 'Save', exact: true }).filter({ visible: true });

/** Records the latest request of each code. */
function sentBy(page: Page): Map<string, Record<string, unknown>> {
  const sent = new Map<string, Record<string, unknown>>();
  page.on('request', (request) => {
    // The code is the path segment after /data/set/, so a request to /data/set/invoices_settings/
    // is stored under 'invoices_settings'. Reads don't match the pattern.
    const code = /\/data\/set\/(\w+)\//.exec(request.url())?.[1];
    const body = request.postData();
    // The body is JSON that repeats the code as its outer key, and only what lies beneath it is
    // kept. A body without that key is stored as an empty object, so the request still counts as
    // sent.
    if (code && body)
      sent.set(code, (JSON.parse(body) as Record<string, Record<string, unknown>>)[code] ?? {});
  });
  return sent;
}

/**
 * The code in reads does double duty: its first request from the page is made to fail, and its
 * data is compared before and after the save. The params narrow that comparison, and the page's
 * own request isn't matched against them.
 */
const PAGES = [
  { who: 'owner@example.com', at: '/setting-invoice-receipts-tax', reads: 'invoices_settings' },
  {
    who: 'owner@example.com',
    at: '/setting-miscellaneous',
    reads: 'settings',
    params: { mode: 'pt', fields: ['calendar_hide_prices', 'start_calendar_week_on_sunday'] },
  },
  { who: 'owner@example.com', at: '/setting-client-area', reads: 'client_area_settings' },
  { who: 'owner@example.com', at: '/setting-push-notifications', reads: 'push_settings' },
  { who: 'owner@example.com', at: '/setting-account', reads: 'user_profile' },
  { who: 'owner@example.com', at: '/setting-personal', reads: 'user_profile' },
  { who: 'client@example.com', at: '/setting-personal-settings', reads: 'personal_info_get' },
  { who: 'client@example.com', at: '/personal-info', reads: 'personal_info_get' },
  { who: 'client@example.com', at: '/communication-preferences', reads: 'get_communication_preferences' },
];

// Each address may occur only once in the table, because it is what makes the test titles differ.
for (const { who, at, reads, params } of PAGES)
  test(`${at} can't be saved until loaded, and saving it unchanged changes nothing`, async ({
    page,
    signIn,
    service,
    owner,
  }) => {
    // Preferences on a signed client form can only be changed there.
    if (reads === 'get_communication_preferences')
      await owner.set('client_area_settings', { quests_enabled: 0 });
    // This second session talks to the service directly, so its reads succeed even while the
    // page's are being aborted.
    const visitor = await new Visitor(service.url).signIn(who);
    const before = await visitor.get(reads, params);
    await signIn(who);
    // Only one request is aborted, so 'Try again' gets through. The route is set after signing in,
    // as a read of the same code during sign-in could otherwise use up the single failure.
    await page.route(`**/data/get/${reads}/`, (route) => route.abort(), { times: 1 });
    await page.goto(at);
    const again = page.getByRole('button', { name: 'Try again' });
    await expect(again).toBeVisible();
    await expect(save(page)).toBeDisabled();

    await again.click();
    // Playwright waits for a button to be enabled before clicking, so this also waits for the
    // second load to finish.
    await save(page).click();
    await expect(page).toHaveURL(/setting-menu/);
    // The whole answer is compared, so a default that the form fills in or a value that it
    // converts would show up here.
    expect(await visitor.get(reads, params)).toEqual(before);
  });

const NOTICES = { mode: 'notifications' };
const SWITCHES = { mode: 'pt', fields: ['hide_watch_exercise_video', 'calendar_hide_prices'] };
/**
 * In each row, change is made in the page and others is written by the second session. Afterwards
 * kept must be found in the data, and the field named by changed must differ. The service may
 * return a value in another form than it was sent, so kept has 1 for true and '48' for 48.
 */
const SHARED = [
  {
    at: '/setting-invoice-receipts-tax',
    reads: 'invoices_settings',
    change: (page: Page) => page.getByRole('switch', { name: /email address/ }).click(),
    changed: 'include_email',
    others: { invoices_settings: { tax_name: 'VAT', tax_rate: 17 } },
    kept: { tax_name: 'VAT', tax_rate: 17 },
  },
  {
    at: '/setting-notifications',
    reads: 'settings',
    params: NOTICES,
    change: (page: Page) => page.getByRole('switch', { name: /client's mobile number/ }).click(),
    changed: 'email_include_clients_number',
    others: {
      ...NOTICES,
      sms_allow_radio: 'reminder_before_event_hours',
      sms_reminder_before_event_hours: 48,
    },
    kept: { sms_reminder_before_event_hours: '48' },
  },
  {
    at: '/setting-miscellaneous',
    reads: 'settings',
    params: SWITCHES,
    // The switch belongs to a section that has to be opened first, which is why this change takes
    // two clicks.
    change: async (page: Page) => {
      await page.getByRole('button', { name: 'Calendar Settings' }).click();
      await page.getByRole('switch', { name: /pricing/ }).click();
    },
    changed: 'calendar_hide_prices',
    others: { mode: 'watch-exercise-video', hide_watch_exercise_video: true },
    kept: { hide_watch_exercise_video: 1 },
  },
];

for (const { at, reads, params, change, changed, others, kept } of SHARED)
  test(`${at} keeps changes made in another window`, async ({ page, signIn, service }) => {
    const other = await new Visitor(service.url).signIn('owner@example.com');
    const before = await other.get(reads, params);
    // If the data already held these values, the test would pass even when the save overwrote
    // nothing, so the starting point must differ.
    expect(before).not.toMatchObject(kept);
    await signIn('owner@example.com', at);
    await change(page);
    // This comes after the page has loaded and been changed, so the form still holds the older
    // values. Written earlier, they would simply be loaded with the rest.
    await other.set(reads, others);
    // The app reads some settings at the start, too.
    await settle(page);

    // Saving reads the settings again, and that read gets an error once. The first save must
    // therefore show the error and stay on the page, and the second goes through. Without the wait
    // above, a late read from the app's start could take the error instead.
    await page.route(`**/data/get/${reads}/`, (route) => route.fulfill({ json: { error: 'Not now' } }), {
      times: 1,
    });
    await save(page).click();
    await expect(page.locator('.toast-danger')).toBeVisible();
    await expect(page).toHaveURL(new RegExp(at));
    await save(page).click();
    await expect(page).toHaveURL(/setting-menu/);
    const after = await other.get(reads, params);
    expect(after).toMatchObject(kept);
    // The page's own change must survive as well. Keeping the other window's values by dropping
    // this one would fail here.
    expect(after[changed]).not.toEqual(before[changed]);
  });

test('unchanged reminders count as saved, even if the service rejects them', async ({ page, signIn }) => {
  await signIn('client@example.com', '/setting-push-notifications');
  const nothing = { message: 'push', result: { push: { error: 'Nothing to change' } } };
  // There is no limit on the number of times, so every save that reaches this address is refused
  // until the test ends.
  await page.route('**/data/set/client_push_settings/', (route) => route.fulfill({ json: nothing }));
  const minutes = page.getByLabel('Remind me this far in advance');
  // Waiting for 30 makes sure that the stored value has loaded, since it is what the form later
  // compares with.
  await expect(minutes).toHaveValue('30');
  await minutes.fill('45');
  await save(page).click();
  await expect(page.getByText('Nothing to change')).toBeVisible();
  // With 45 the refusal is shown, as the value really differs. Back at the loaded 30 there is
  // nothing to change, so the same refusal has to end in the success message.
  await minutes.fill('30');
  await save(page).click();
  await expect(page.getByText('Push notifications settings have been saved successfully')).toBeVisible();
  await expect(page).toHaveURL(/setting-menu/);
});

test('a deleted location stays on its bookings, and the question says so', async ({
  page,
  signIn,
  owner,
}) => {
  // The first location has to be the one called 'Main hall', because it is deleted by that name
  // below but checked by this id.
  const [{ id }] = await owner.get('eventslocations');
  // The booking must exist before the deletion, or the question would have no booking at this
  // place to count.
  const event = await saveEvent(owner, newClass({ date: dayAhead(1), location_id: id }));
  await signIn('owner@example.com', '/setting-miscellaneous');
  const other = page.locator('app-setting-miscellaneous');
  await other.getByRole('button', { name: 'Manage locations' }).click();
  const entry = other.getByRole('button', { name: 'Main hall' });
  await entry.click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText(/\d+ bookings will keep it/);
  await question.getByRole('button', { name: 'OK' }).click();
  await expect(entry).toHaveCount(0);
  await openEvent(page, { event });
  // The existing booking still has the deleted location selected, while a new booking on the same
  // day, opened next, no longer offers it.
  await expect(page.locator('app-event').getByLabel('Location')).toHaveValue(id);
  await page.locator('app-event').getByRole('button', { name: 'Close' }).click();
  await openEvent(page, { date: dayAhead(1) });
  await expect(page.locator('app-event').getByRole('option', { name: 'Main hall' })).toHaveCount(0);
});

test('a business can add its own expense category', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/setting-miscellaneous');
  const other = page.locator('app-setting-miscellaneous');
  await other.getByRole('button', { name: 'Manage Expenses Categories' }).click();
  await other.getByRole('button', { name: 'Add category' }).click();
  const dialog = page.locator('app-entry-name');
  // Submitting the empty form first shows that a name is required and that the dialog stays open
  // for another try.
  await dialog.getByRole('button', { name: 'Submit' }).click();
  await expect(page.getByText('Please enter expenses category name')).toBeVisible();
  await dialog.getByLabel('Expenses category name').fill(' Towels ');
  await dialog.getByRole('button', { name: 'Submit' }).click();
  const entry = other.getByRole('button', { name: 'Towels', exact: true });
  await entry.click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await dialog.getByLabel('Expenses category name').fill('Laundry');
  await dialog.getByRole('button', { name: 'Submit' }).click();
  await expect(other.getByRole('button', { name: 'Laundry', exact: true })).toBeVisible();

  await expect(dialog).toHaveCount(0);
  // Loading the address starts the app afresh, so the new category can't come from what the
  // settings page held in memory.
  await page.goto('/finances/expenses');
  await page.getByRole('button', { name: 'New expense' }).click();
  // Options of a closed list don't count as visible, so their number is checked instead.
  await expect(page.locator('app-expense-modal option', { hasText: 'Laundry' })).toHaveCount(1);
});

test('invoice and tax settings are saved together', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  // Listening starts before the page opens, so no save can be missed.
  const sent = sentBy(page);
  await page.goto('/setting-invoice-receipts-tax');
  await page.getByRole('tab', { name: 'Taxes' }).click();
  await page.getByLabel('Tax name/label').fill('VAT');
  // The limit is 100, so 150 is refused. Saving happens from the other tab, where this field can't
  // be seen, and so the form has to bring the field back.
  await page.getByLabel('Tax rate %').fill('150');
  await page.getByRole('tab', { name: 'Invoice & Receipt settings' }).click();
  await save(page).click();
  await expect(page.getByText('Please enter a valid amount of 100 or less')).toBeVisible();
  // The tab with the error has opened.
  await page.getByLabel('Tax rate %').fill('12.5');
  await page.getByRole('tab', { name: 'Exclusive' }).click();
  await page.getByRole('tab', { name: 'Invoice & Receipt settings' }).click();
  await page.getByRole('tab', { name: 'First & Last name' }).click();
  await save(page).click();
  await expect(page).toHaveURL(/setting-menu/);
  // The fields sit two levels deep in the body, and sentBy removes only the outer one, hence the
  // second lookup. The rate was typed as text but must be sent as the number 12.5.
  expect(sent.get('invoices_settings')?.['invoices_settings']).toMatchObject({
    tax_name: 'VAT',
    tax_rate: 12.5,
    tax_deduct_type: 'exclusive',
    from_name: 'first_last',
  });
});

test('a client can change their password to a valid one, and returns to the profile', async ({
  page,
  signIn,
}) => {
  await signIn('client@example.com', '/setting-personal-settings');
  await page.getByRole('button', { name: 'Change password' }).click();
  const form = page.locator('app-change-password');
  // The repeated password defaults to the new one, so only a call with a third argument produces a
  // mismatch.
  const fill = async (old: string, next: string, again = next) => {
    await form.getByLabel('Enter current password').fill(old);
    await form.getByLabel('New password', { exact: true }).fill(next);
    await form.getByLabel('Re-enter new password').fill(again);
    await save(page).click();
  };
  // This entry is both too short and repeated wrongly, and the mismatch is what must be reported.
  await fill('korvanta-demo', 'short', 'other');
  await expect(page.getByText('The passwords do not match.')).toBeVisible();
  // Seven characters are one too few, and the eight used next are just enough, so the third
  // attempt gets as far as the check of the current password.
  await fill('korvanta-demo', '1234567');
  await expect(page.getByText('Password must be at least 8 characters.')).toBeVisible();
  await fill('wrong', '12345678');
  await expect(page.getByText('Your current password is incorrect.')).toBeVisible();
  await fill('korvanta-demo', '12345678');
  await expect(page.getByText('Your password was changed!')).toBeVisible();
  await expect(page).toHaveURL(/setting-personal-settings/);
});

test("staff without the right can't open settings by their address", async ({ page, signIn }) => {
  await signIn('staff@example.com');
  for (const path of ['setting-account', 'setting-invoice-receipts-tax', 'setting-miscellaneous']) {
    // The page is opened by its address instead of through the menu, so a hidden menu entry alone
    // wouldn't be enough to pass.
    await page.goto(`/${path}`);
    await expect(page).toHaveURL(/setting-menu/);
  }
});

test("a new booking uses the business's default notifications", async ({ page, signIn, owner }) => {
  await signIn('owner@example.com', '/setting-miscellaneous');
  await page.getByRole('button', { name: 'Notify Clients' }).click();
  await page.getByRole('switch', { name: /'Send email now'/ }).check();
  await save(page).click();
  // The return to the menu shows that the save is complete. A booking opened sooner could still
  // use the old default.
  await expect(page).toHaveURL(/setting-menu/);

  const clients: { id: string; email: string }[] = Object.values(await owner.get('clients'));
  // The test is about sending email, so it takes the first client who has an address.
  const clientId = clients.find(({ email }) => email)?.id;
  await openEvent(page, { date: `${dayAhead(3)} 04:00`, isHourSegment: true, clientId });
  const form = page.locator('app-event');
  await expect(form.getByLabel('Send email now')).toBeChecked();
  await expect(form.getByLabel('Send SMS now')).not.toBeChecked();
  // Nobody needs to know of a session that is entered afterwards.
  await form.getByLabel('Date').fill(dayAhead(-1));
  await expect(form.getByLabel('Send email now')).not.toBeChecked();
  // The date is still yesterday, yet a recurring session must get the business's default back, so
  // email is on again at the end.
  await form.getByLabel('Recurring session').check();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(form.getByLabel('Send email now')).toBeChecked();
});
