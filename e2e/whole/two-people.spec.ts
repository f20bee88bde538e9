/*
 * Lets two people change the same data and checks that both changes are kept. The page first loads
 * or edits its version, then a colleague stores another through the requests of `owner` or a
 * second window, and only then does the page save. This order is essential: a page that loaded
 * after the colleague's change would have nothing to merge. At the end, each test asks the service
 * what was stored.
 */
import type { Page } from '@playwright/test';
import { sessionOf } from '../session.ts';
import { settle } from '../settle.ts';
import { expectDraft } from '../stored-drafts.ts';
import { expect, test } from '../test.ts';
import { openPlans } from '../workouts/training.ts';

const question = 'Changed by somebody else';

test('saving a client keeps custom fields that a colleague has just added', async ({
  page,
  signIn,
  owner,
}) => {
  // Loads Ben anew on each call, so the same function shows him before and after saving.
  const ben = async () => {
    const clients: { id: string; first: string }[] = Object.values(await owner.get('clients'));
    return owner.get('client_info', { client_id: clients.find(({ first }) => first === 'Ben')?.id });
  };
  const { id: cid, custom_fields: before } = await ben();
  // The first custom field is the one edited below, so Ben needs at least one.
  const [[key, { label }]] = Object.entries<{ readonly label: string }>(before);
  const labels = Object.fromEntries(
    Object.entries<{ label: string }>(before).map(([id, field]) => [id, field.label]),
  );

  await signIn('owner@example.com');
  // Goes from the first page to the additional fields of Ben's form. A name can belong to a tab or
  // a button, and the last visible match is clicked.
  for (const name of ['Clients', 'Client Management', /^Ben Carter/, 'Edit', 'More info'])
    await page
      .getByRole('tab', { name })
      .or(page.getByRole('button', { name }))
      .filter({ visible: true })
      .last()
      .click();
  const form = page.locator('app-clients-details');
  await form.getByLabel(label, { exact: true }).fill('Mine');
  await form.getByLabel('Important notes').fill('Mine');
  // Only the notes collide with the form. The occupation and field 99 are changed by the colleague
  // alone, so they have to be kept without a question.
  await owner.set('client', {
    cid,
    important_notes: 'Theirs',
    occupation: 'Baker',
    custom_field_label: { ...labels, 99: 'Shoe size' },
    custom_field: { 99: '43' },
  });

  const save = form.getByRole('button', { name: 'Save', exact: true });
  await save.click();
  const dialog = page.getByRole('alertdialog', { name: question });
  await expect(dialog).toContainText('Important notes');
  await dialog.getByRole('button', { name: 'Close' }).click();
  // Closing the question decides nothing, so even the field without a conflict must not have been
  // stored.
  expect((await ben()).custom_fields[key].value).not.toBe('Mine');

  await save.click();
  // This answer settles only the conflict: the notes become "Mine", while the occupation stays
  // "Baker".
  await dialog.getByRole('button', { name: 'Use mine' }).click();
  await expect(page.getByText('Client has been changed')).toBeVisible();
  const after = await ben();
  expect([after.important_notes, after.occupation, after.custom_fields[key].value]).toEqual([
    'Mine',
    'Baker',
    'Mine',
  ]);
  expect(after.custom_fields[99]).toEqual({ label: 'Shoe size', value: '43' });
});

test('adding a client keeps custom fields that a colleague has just added', async ({
  page,
  signIn,
  owner,
}) => {
  const before: Record<string, { label: string }> = await owner.get('get_custom_client_fields');
  const labels = Object.entries(before).map(([id, { label }]) => [id, label]);
  await signIn('owner@example.com', '/clients-list');
  await page.locator('app-clients-list').getByRole('button', { name: 'New client' }).click();
  const form = page.locator('app-clients-details');
  await form.getByLabel('First name').fill('Nora');
  await form.getByLabel('Last name').fill('New');
  await form.getByRole('button', { name: 'More info' }).click();
  await form.getByLabel(labels[0][1], { exact: true }).fill('Mine');
  const custom_field_label = { ...Object.fromEntries(labels), 99: 'Shoe size' };
  // The colleague adds a different client while the form is open. The custom fields are shared by
  // all clients, so the open form now has an outdated list of them.
  await owner.set('client', { first: 'Theo', custom_field_label });
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Client has been added')).toBeVisible();
  expect(await owner.get('get_custom_client_fields')).toEqual({ ...before, 99: { label: 'Shoe size' } });
});

test('changes to the client form are merged with those of a colleague', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com', '/setting-client-area?tab=CLIENT_FORM_SETUP_TAB');
  const setup = page.locator('app-form-setup');
  const add = async (kind: string) => {
    await setup.getByRole('button', { name: 'Add Question' }).click();
    await page.getByRole('menuitem', { name: kind }).click();
  };
  await add('Date Field');
  // A page in the same context shares the session, so it needs no login. The question added in the
  // first page is still unsaved.
  const other = await page.context().newPage();
  await other.goto('/setting-client-area?tab=CLIENT_FORM_SETUP_TAB');
  const preferences = other
    .locator('app-form-setup')
    .getByRole('switch', { name: 'Add Communication Preferences' });
  // `isChecked` reads the switch at once, so the stored setting has to be loaded by then.
  await settle(other);
  const isOn = await preferences.isChecked();
  await preferences.click();
  await expect(other.getByText('Changes have been saved')).toBeVisible();

  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page).toHaveURL(/setting-menu/);
  const { quests_builder_options: form } = await owner.get('client_area_settings');
  expect(JSON.stringify(form.quests_builder_data)).toContain('Date Field');
  // The click has reversed the setting, so the word has to be there if the switch was off, and
  // gone if it was on.
  expect(JSON.stringify(form.quests_custom_data).includes('communication')).toBe(!isOn);
});

test('saving the draft of a workout plan keeps later changes by a colleague', async ({
  page,
  browser,
  signIn,
  owner,
  service,
}) => {
  const edit = async (window: Page) => {
    await window.goto('/workout-planner');
    await openPlans(window);
    await window.getByRole('button', { name: 'Full body A', exact: true }).click();
    await window.getByRole('button', { name: 'Edit workout' }).click();
    return window.locator('app-qz-workout-plan-create-modal');
  };
  const save = async (window: Page) => {
    const form = window.locator('app-qz-workout-plan-create-modal');
    await form.getByRole('button', { name: 'Save', exact: true }).click();
    await window.getByRole('button', { name: 'Save for new assignments only' }).click();
    // The form closes after saving, so the next step can't overtake it.
    await expect(form).toHaveCount(0);
  };

  await signIn('owner@example.com');
  await (await edit(page)).getByLabel('Starting notes').fill('Mine');
  // The phone closes the app.
  await expectDraft(page, 'Mine');
  await page.goto('about:blank');

  const storageState = await sessionOf(service.url, 'owner@example.com');
  // Needs a context of its own, unlike a second page: drafts are in the local storage, and the
  // colleague would otherwise be offered this one.
  const other = await (await browser.newContext({ storageState })).newPage();
  await (await edit(other)).getByLabel('Finishing notes').fill('Theirs');
  await save(other);

  // Opens the plan as the colleague has left it, and the draft is then restored over it. The
  // finishing notes survive only if the draft doesn't bring back their old text.
  await edit(page);
  await page
    .getByRole('alertdialog', { name: 'Unsaved workout plan' })
    .getByRole('button', { name: 'Yes' })
    .click();
  await save(page);
  const plans: { name: string }[] = await owner.get('workouts');
  expect(plans.find(({ name }) => name === 'Full body A')).toMatchObject({
    qz_start_notes: 'Mine',
    qz_end_notes: 'Theirs',
  });
});
