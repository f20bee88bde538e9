/*
 * Exercises the forms for class and session templates, and compares what the pages show with what
 * the server has stored. The tests work through the forms, while stored() reads a template back
 * with the token of the signed-in page, so it needs a completed sign-in. Before such a read, a
 * test waits for a message or card that follows the save, as it could otherwise get the old
 * record. The owner fixture prepares data that would take many steps to enter by hand.
 */
import type { Page } from '@playwright/test';
import { expect, test } from '../test.ts';

/** Only visible cards, as previous pages stay in the DOM. */
const card = (page: Page, name: string) => page.locator('.card-row:visible', { hasText: name });
/**
 * More than one Save button can match while pages are stacked, and click() refuses several
 * matches. The last one in the DOM is used.
 */
const save = (page: Page) => page.getByRole('button', { name: 'Save' }).last().click();

async function openList(page: Page, kind: 'Class' | 'Session'): Promise<void> {
  await page.goto('/tabs/services');
  await page.getByText(`${kind} Templates`, { exact: true }).click();
}

/** Returns the stored template. */
const stored = (page: Page, code: string, name: string) =>
  page.evaluate(
    async ([code, name]) => {
      const body = JSON.stringify({ token: localStorage.getItem('korvanta_token') });
      const reply = await fetch(`/hapi/data/get/${code}/`, { method: 'POST', body });
      // Object.values accepts an array as well as an object keyed by id, so either form of the
      // reply gives a list.
      const templates: Readonly<Record<string, unknown>>[] = Object.values((await reply.json()).result[code]);
      // The first template with the name is returned, or undefined if there is none, which makes
      // the comparisons in the tests fail.
      return templates.find((template) => template['name'] === name);
    },
    [code, name],
  );

test('a class template saves all fields, and editing one leaves the others unchanged', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com');
  await openList(page, 'Class');
  await page.getByRole('button', { name: 'New class template' }).click();
  await save(page);
  await expect(page.getByText('Please enter all required fields')).toBeVisible();

  await page.getByLabel('Class name').fill('Evening stretch & breath');
  await page.getByLabel('Duration').fill('50');
  await page.getByLabel('Spaces', { exact: true }).fill('9');
  await page.getByLabel('Price per person').fill('12,50');
  await page.getByLabel('Class category').selectOption('Mobility');
  await page.getByLabel('Cancellation policy').check();
  // With the policy switched on, its period becomes required, so this save is stopped in the form
  // and marks the field.
  await save(page);
  const period = page.locator('app-field', { hasText: 'Cancellation period' });
  await expect(period).toHaveClass(/wrong/);
  await page.getByLabel('Cancellation period').fill('2');
  await page.getByLabel('Unit').selectOption('days');
  await page.getByText('Online booking restrictions').click();
  await page.getByLabel('Only allow specific package/membership').check();
  await page.getByText('0 Packages Selected').click();
  await page.getByLabel('20-class pass').check();
  await page.locator('app-package-multi-selection-component').getByRole('button', { name: 'Back' }).click();
  await expect(page.getByText('1 Package Selected')).toBeVisible();
  const restrictions = page.locator('app-event-restrict-booking-modal-component');
  await restrictions.getByRole('button', { name: 'Back' }).click();
  await page.locator('ion-alert').getByRole('button', { name: 'Yes' }).click();
  // The next save has to wait until the dialog has left the DOM.
  await expect(restrictions).toHaveCount(0);

  const writes = '**/data/set/service_class_template/';
  const refusal = { message: 'service_class_template', result: { service_class_template: { error: 'x' } } };
  // Three saves of the same form follow: one is refused in the reply, one is cut off, and one gets
  // through. Both routes last for a single request, so they don't affect the next attempt.
  await page.route(writes, (route) => route.fulfill({ json: refusal }), { times: 1 });
  await save(page);
  await expect(page.getByText('Cannot save class template')).toBeVisible();
  await page.route(writes, (route) => route.abort(), { times: 1 });
  await save(page);
  await expect(page.getByText('Unable to reach the server. Please try again later.')).toBeVisible();
  await save(page);
  // After the connection was cut off, saving has to be confirmed. After the refusal, the next save
  // went out without this question.
  await page.getByRole('button', { name: 'Save again' }).click();
  await expect(page.getByText('New class template has been created')).toBeVisible();

  await openList(page, 'Class');
  const facts = card(page, 'Evening').locator('dd');
  // An array requires exactly these four entries in this order.
  await expect(facts).toHaveText(['50 minutes', '9', 'Mobility', 'Main hall']);
  // This snapshot is the basis for the comparison after the edit, so it is taken before the
  // template is opened again.
  const before = await stored(page, 'services_class_templates', 'Evening stretch & breath');
  expect(before).toMatchObject({
    cancellation_policy: 2,
    cancellation_policy_type: 'days',
    restriction: 'package_membership',
    packages: [expect.any(String)],
  });

  await card(page, 'Evening').click();
  await expect(page.getByLabel('Class name')).toHaveValue('Evening stretch & breath');
  await page.getByLabel('Class name').fill('Evening Stretch, long');
  await page.getByRole('textbox', { name: 'Price' }).fill('14');
  await save(page);
  await expect(page.getByText('Classes already in the calendar keep their price')).toBeVisible();
  // The card with the new name shows that the save is through, so the read that follows gets the
  // edited record.
  await expect(card(page, 'Evening Stretch, long').getByText('$14')).toBeVisible();
  // Unlike toMatchObject, toEqual compares the whole record. A field that the edit form drops or
  // resets would show up here, not just a wrong name or rate.
  expect(await stored(page, 'services_class_templates', 'Evening Stretch, long')).toEqual({
    ...before,
    name: 'Evening Stretch, long',
    rate: 14,
  });
});

test('a removed package no longer counts as selected', async ({ page, signIn, owner }) => {
  const [template]: { id: string; name: string }[] = Object.values(
    await owner.get('services_class_templates'),
  );
  const [sold]: object[] = await owner.get('services_packages');
  // A null id with the fields of an existing package makes a new one. Its id is then found by
  // reading the packages again and looking for the name.
  await owner.set('service_package', { ...sold, id: null, name: 'Spring pass' });
  const packages: { id: string; name: string }[] = await owner.get('services_packages');
  const id = packages.find(({ name }) => name === 'Spring pass')?.id;
  // Writing uses other field names than reading: the ids go in as restrict_booking_package_ids,
  // while the stored template in the test above has them as packages.
  await owner.set('service_class_template', {
    ...template,
    duration_m: 60,
    restrict_booking_opts: 'package_membership',
    restrict_booking_package_ids: [id],
  });
  // The package is removed after the template refers to it, which leaves the template with the id
  // of a package that is gone. The form must then count 0, not 1.
  await owner.remove('service_package', id);
  await signIn('owner@example.com', '/services-class-template-list');
  await card(page, template?.name ?? '').click();
  await page.getByText('Online booking restrictions').click();
  await expect(page.getByText('0 Packages Selected')).toBeVisible();
});

test('a session template can be limited to some trainers, searched and removed', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openList(page, 'Session');
  await card(page, 'First assessment').click();
  const trainers = page.locator('app-trainer-selection-component');
  await page.getByText('All trainers selected').click();
  // The selection is closed without a change, and the save that follows must store an empty list,
  // not the ids of today's trainers.
  await trainers.getByRole('button', { name: 'Back' }).click();
  await save(page);
  await expect(page.getByText('session template has been updated')).toBeVisible();
  // Opening the selection changes nothing: the template stays open to trainers who join later.
  expect(await stored(page, 'services_session_templates', 'First assessment')).toMatchObject({
    trainer_ids: [],
  });

  await card(page, 'First assessment').click();
  await page.getByText('All trainers selected').click();
  // Clearing "All trainers" clears the individual boxes too, so checking one afterwards gives
  // exactly "1 trainer selected".
  await trainers.getByLabel('All trainers').uncheck();
  await expect(trainers.getByLabel('Marcus Bell')).not.toBeChecked();
  await trainers.getByLabel('Marcus Bell').check();
  await trainers.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByText('1 trainer selected')).toBeVisible();
  await page.getByLabel('Use package or membership instead').check();
  await save(page);
  // The message may still be that of the first save.
  await expect(card(page, 'First assessment')).toBeVisible();

  await openList(page, 'Session');
  await page.getByPlaceholder('Search session').fill('zumba');
  await expect(page.getByText('No session templates')).toBeVisible();
  // The capitals show that the search ignores case: "ASSESS" finds "First assessment".
  await page.getByPlaceholder('Search session').fill('ASSESS');
  await card(page, 'First assessment').click();
  await expect(page.getByText('1 trainer selected')).toBeVisible();
  // The price is disabled because the template was saved with "Use package or membership instead".
  await expect(page.getByRole('textbox', { name: 'Price' })).toBeDisabled();
  await page.getByRole('button', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Session template successfully removed')).toBeVisible();
  // Another template has to be visible first, since the removed one would also be missing from a
  // list that hasn't loaded.
  await expect(card(page, 'Personal training, 45')).toBeVisible();
  await expect(card(page, 'First assessment')).toHaveCount(0);
});

test('missing fields are announced and scrolled into view on a small phone', async ({ page, signIn }) => {
  await page.setViewportSize({ width: 320, height: 568 });
  await signIn('owner@example.com');
  await openList(page, 'Class');
  await page.getByRole('button', { name: 'New class template' }).click();
  await page.getByText('Online booking restrictions').scrollIntoViewIfNeeded();
  // This makes sure that the field is really out of view. Otherwise the check after saving would
  // pass without any scrolling.
  await expect(page.getByLabel('Class name')).not.toBeInViewport();
  await save(page);
  const name = page.getByLabel('Class name');
  await expect(name).toBeInViewport();
  // Screen readers announce the message, and the field is marked invalid until it is filled in.
  await expect(page.getByRole('alert')).toBeVisible();
  await expect(name).toHaveAttribute('aria-invalid', 'true');
  await name.fill('Slow start');
  // Without a value, this requires the attribute to be absent, so "false" would not be enough.
  await expect(name).not.toHaveAttribute('aria-invalid');
});
