/*
 * Covers plans in the older format, edited and assigned by a trainer and recorded by a client. The
 * trainer tests reach a plan through openPlan, change it in nested dialogs, and often open it
 * again to see what was stored. The client tests make saving fail in chosen ways, by faked replies
 * or dropped responses, and check that entries survive and that no record is stored twice. Routes
 * limited to one use let the next attempt reach the service, so the order of routes and clicks
 * matters.
 */
import type { Locator, Page, Route } from '@playwright/test';
import { dayAhead } from '../days.ts';
import { hold } from '../hold.ts';
import { expect, test } from '../test.ts';
import { OWN_TRAINING, RECORD, dropResponse, openPlans, planIn } from './training.ts';

/**
 * Strings must match the whole name, so 'Save' doesn't find 'Save recorded workout'. Patterns
 * match any part of it.
 */
const button = (where: Page | Locator, name: string | RegExp) =>
  where.getByRole('button', { name, exact: typeof name === 'string' });
const entry = (page: Page, name: string) => page.getByRole('menuitem', { name, exact: true });

/**
 * Opens the plan from the list and waits for one of its exercises, so callers don't act on an
 * empty preview. Tests call it again after saving to read the plan afresh.
 */
async function openPlan(page: Page): Promise<Locator> {
  await (await openPlans(page)).getByText('Classic three-day split: push').click();
  const preview = page.locator('app-workout-preview-modal');
  await expect(preview.getByText('Seated dumbbell press')).toBeVisible();
  return preview;
}

test('a trainer edits an older plan that contains an exercise twice', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner');
  await button(await openPlan(page), 'Edit workout').click();
  const editor = page.locator('app-workout-edit-modal');
  const names = editor.locator('.exercises .row-title');
  await expect(names).toHaveCount(3);

  // Add an exercise that the plan already has.
  await button(editor, 'Add exercises').click();
  const chooser = page.locator('app-choose-exercises-modal');
  await chooser.getByRole('searchbox').fill('bench press');
  await button(chooser, 'Barbell bench press').click();
  await expect(chooser.getByText('1 exercise selected')).toBeVisible();
  await button(chooser, 'Add these exercises').click();
  await expect(names).toHaveCount(4);
  await button(editor, 'Change order').click();
  // Two buttons now have this name. The last belongs to the added exercise, which moves from index
  // 3 to index 2.
  await button(editor, 'Move Barbell bench press').last().focus();
  await page.keyboard.press('ArrowUp');
  await expect(names.nth(2)).toHaveText('Barbell bench press');

  // Holds back the measurement types while the sets and a weight are entered. These entries must
  // still be there once the types arrive.
  const types = await hold(page, '**/data/get/measurement_type/');
  await names.nth(2).click();
  await entry(page, 'Edit').click();
  const exercise = page.locator('app-exercise-edit-modal');
  await exercise.getByRole('combobox', { name: 'Sets' }).selectOption('2');
  // A decimal comma is accepted: the saved plan shows 62.5kg.
  await exercise.getByLabel('Barbell bench press set 2, Weight', { exact: true }).fill('62,5');
  await button(exercise, 'Rest Period').click();
  await types.release();
  await page.getByRole('radio', { name: 'Distance' }).click();
  await button(page, 'OK').click();
  await exercise.getByLabel('Barbell bench press set 1, Distance', { exact: true }).fill('3');

  // The changes are kept if saving fails.
  const saving = '**/data/set/workout/';
  // Only the first save is answered with an error. The next one goes through to the service.
  await page.route(saving, (route) => route.fulfill({ json: { error: true } }), { times: 1 });
  await button(exercise, 'Save').click();
  await expect(page.locator('.toast-danger')).toBeVisible();
  await button(editor, 'Back').click();
  // Leaving the editor with unsaved changes asks a question, and 'Yes' tries to save again.
  await button(page, 'Yes').click();
  await expect(page.getByText('Workout saved')).toBeVisible();
  await expect(page.locator('app-workout-preview-modal')).toBeHidden();

  const tables = (await openPlan(page)).getByRole('table', { name: 'Barbell bench press sets' });
  await expect(tables).toHaveCount(2);
  // The two uses of the exercise are kept apart. The first keeps its three sets, while the moved
  // one has two, with 3 kilometres in set 1 and 62.5kg in set 2.
  await expect(tables.first().locator('tbody tr')).toHaveCount(3);
  await expect(tables.last().locator('tbody tr')).toHaveText([
    /1\s*0kg\s*10\s*3kilometres/,
    /2\s*62.5kg\s*10\s*0kilometres/,
  ]);
});

test('a trainer sets their own video for an exercise of the library', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner');
  await button(await openPlan(page), 'Edit workout').click();
  const editor = page.locator('app-workout-edit-modal');
  const details = page.locator('app-exercise-details-modal');
  const view = async () => {
    await editor.getByText('Seated dumbbell press').click();
    await entry(page, 'View').click();
  };
  await view();
  await button(details, 'or set your own custom video link').click();
  await page.getByRole('textbox', { name: 'Video link' }).fill('www.site.org/press');
  await button(page.locator('app-exercise-video-link'), 'Save').click();
  await expect(details).toContainText('www.site.org/press');
  await button(details, 'Back').click();
  // Opening the details a second time shows that the link was kept after the dialog closed.
  await view();
  await expect(details).toContainText('www.site.org/press');
  await button(details, 'Delete video link').click();
  await button(page, 'Yes').click();
  // The offer to add a link returns only when there is none.
  await expect(button(details, 'or set your own custom video link')).toBeVisible();
});

test('deleting an exercise while choosing others removes it from the plan', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner');
  await button(await openPlan(page), 'Edit workout').click();
  const editor = page.locator('app-workout-edit-modal');
  const chooser = page.locator('app-choose-exercises-modal');
  const names = editor.locator('.exercises .row-title');
  await button(editor, 'Add exercises').click();
  await chooser.getByRole('tab', { name: 'Custom Exercises' }).click();
  await button(chooser, 'Banded hip hinge').click();
  await button(chooser, 'Add these exercises').click();
  await button(editor, 'Change order').click();
  // The added exercise starts at index 3, and each key press moves it up by one, to 2, 1 and 0.
  // Waiting for each place keeps a key press from overtaking the move before it.
  for (const place of [2, 1, 0]) {
    await button(editor, 'Move Banded hip hinge').press('ArrowUp');
    await expect(names.nth(place)).toHaveText('Banded hip hinge');
  }

  // Delete it while editing the next exercise, whose position changes.
  await names.nth(1).click();
  await entry(page, 'Edit').click();
  const exercise = page.locator('app-exercise-edit-modal');
  await button(exercise, 'Actions').click();
  await entry(page, 'Add sub exercise').click();
  await chooser.getByRole('tab', { name: 'Custom Exercises' }).click();
  await button(chooser, 'Actions for Banded hip hinge').click();
  await entry(page, 'Remove').click();
  await button(page, 'OK').click();
  await expect(chooser.locator('.row')).toHaveCount(1);
  await button(chooser, 'Back').click();
  // The plan is saved without pressing 'Save', because an exercise that it contained was deleted.
  await expect(page.getByText('Workout saved')).toBeVisible();

  // This entry must go to the exercise at its new index. Written to the old index 1, it would
  // change the seated press instead.
  await exercise.getByLabel('Barbell bench press set 1, Reps', { exact: true }).fill('3');
  await button(exercise, 'Save').click();
  await expect(editor).toBeHidden();
  const preview = await openPlan(page);
  // The hip hinge is gone and the others keep their order, with the bench press first.
  await expect(preview.locator('h2')).toHaveText([/bench press/, /Seated/, /Cable/, /Triceps/]);
  await expect(preview.getByRole('table').first().locator('tbody tr').first()).toContainText('3');
});

test('a trainer changes the clients of an older plan, and confirms who will lose it', async ({
  page,
  signIn,
}) => {
  await signIn('owner@example.com', '/workout-planner');
  await button(await openPlan(page), 'Assign to client').click();
  const form = page.locator('app-legacy-workout-assign-client-modal');
  await form.getByText('3 clients selected').click();
  const clients = page.locator('app-client-selection-component');
  const boxes = clients.getByRole('checkbox');
  // This locator is evaluated again at each use. After the client is unticked it would point to
  // another row, so the name is read before that.
  const lost = clients.locator('.row', { has: page.getByRole('checkbox', { checked: true }) }).first();
  const name = (await lost.locator('.row-title').textContent()) ?? '';
  // Relies on the ticked clients being listed first, so that box 0 belongs to the name read above
  // and box 5 is free. One leaves and one joins, so the total stays at three and the same text is
  // found again below.
  await boxes.nth(0).uncheck();
  await boxes.nth(5).check();
  await button(clients, 'Save').click();
  await form.getByLabel('Monday').check();
  await form.getByLabel('Email workout plan to client').check();
  await button(form, 'Save').click();
  await expect(page.getByRole('alertdialog')).toContainText(`will be unassigned this workout: ${name}`);
  // Listens before the click, as the request could otherwise be sent before anyone waits for it.
  const mailing = page.waitForRequest('**/data/set/manage_workout/');
  await button(page, 'Proceed').click();
  // The pattern allows a single id between the brackets. A list such as [4,7] would fail, as
  // clients who already had the plan would be mailed too.
  expect((await mailing).postData(), 'only the new client gets an email').toMatch(/"clients":\[\d+\]/);
  await expect(page.getByText('Workout successfully assigned to client(s)')).toBeVisible();
  await button(await openPlan(page), 'Assign to client').click();
  await form.getByText('3 clients selected').click();
  await expect(clients.locator('.row', { hasText: name }).getByRole('checkbox')).not.toBeChecked();
});

test('a client records an older plan, continues after a reload, and edits the record', async ({
  page,
  signIn,
}) => {
  await signIn('client@example.com', OWN_TRAINING);
  const preview = page.locator('app-workout-preview-modal');
  const record = page.locator('app-workout-record');
  // Opens the record from the plan's preview. The answer is for cases where the page first asks
  // what to do, such as changing the record or doing the workout again.
  const open = async (action: string, answer?: string) => {
    await planIn(page, 'Bootcamp in the park').click();
    await button(preview, action).click();
    if (answer) await button(page, answer).click();
    // A dialog may be open above it.
    await expect(record.getByRole('checkbox', { includeHidden: true }).first()).toBeVisible();
  };
  await open('Start workout');
  const ticks = record.getByRole('checkbox');
  // Listing the inputs doesn't wait for them, so open has to see a checkbox first.
  const [first] = await record.locator('.value input').all();
  // The label finds the same input later, even if its position changes.
  const name = (await first.getAttribute('aria-label')) ?? '';
  await first.fill('17');
  // Nothing has been saved yet. The value and this tick have to survive the reload on their own.
  await ticks.nth(1).check();

  // The trainer takes the first exercise out of the plan.
  const change = async (route: Route) => {
    // Fetches the real reply and alters it. Its message field holds the key under which the result
    // has the exercises.
    const response = await route.fetch();
    const reply = await response.json();
    reply.result[reply.message].shift();
    await route.fulfill({ response, json: reply });
  };
  await page.route('**/data/get/workout_exercises/', change, { times: 1 });
  await page.reload();
  await open('Start workout');
  await button(page, 'Yes').click();
  // The record in progress keeps the removed exercise and its value, although the plan's reply no
  // longer lists it.
  await expect(record.getByLabel(name, { exact: true })).toHaveValue('17');
  await expect(ticks.nth(1)).toBeChecked();
  await record.getByLabel('Record Date').fill('2026-01-05');
  // The trainer has already recorded it on another phone.
  const refusal = { error: 'This workout has already been recorded.', recorded_id: '1' };
  const json = { message: 'set_record_workout', result: { set_record_workout: refusal } };
  // The refusal is made up here, so the first attempt stores nothing. The second one, after
  // 'Replace', reaches the service.
  await page.route('**/data/set/set_record_workout/', (route) => route.fulfill({ json }), { times: 1 });
  await button(record, 'Save recorded workout').click();
  await expect(button(page, 'Replace')).toBeVisible();
  // Starts only after the refused attempt, so it catches the request sent by 'Replace'.
  const sent = page.waitForRequest('**/data/set/set_record_workout/');
  await button(page, 'Replace').click();
  expect((await sent).postData()).toContain('"date-client-edit-workout":"2026-01-05"');
  await expect(page.getByText('Workout results saved')).toBeVisible();
  await expect(preview).toBeHidden();

  // The existing record opens with its own date.
  await open('Update workout', 'Change record');
  // The same date as 2026-01-05, shown with the day first.
  await expect(preview.getByText('05/01/2026')).toBeVisible();
  await expect(record.getByLabel('Record Date')).toHaveValue('2026-01-05');
  await expect(record.getByLabel(name, { exact: true })).toHaveValue('17');
  // Only the second set was ticked before saving, so the first must come back unticked.
  await expect(ticks.nth(0)).not.toBeChecked();
  await ticks.nth(0).check();
  await record.getByLabel(name, { exact: true }).fill('18');
  await button(record, 'Save recorded workout').click();
  await expect(preview).toBeHidden();

  await open('Update workout', 'Do it again');
  // A repeated workout starts with today's date, not that of the earlier record.
  await expect(record.getByLabel('Record Date')).toHaveValue(dayAhead());
  // The page sees this save fail, whatever the service has done with it. The corrected value is
  // then sent by a second save.
  await page.route(RECORD, dropResponse, { times: 1 });
  await button(record, 'Save recorded workout').click();
  await expect(page.locator('.toast-danger')).toBeVisible();
  await record.getByLabel(name, { exact: true }).fill('19');
  await button(record, 'Save recorded workout').click();
  await expect(preview).toBeHidden();
  await planIn(page, 'Bootcamp in the park').click();
  await button(preview, 'Workout Graph').click();
  const history = page.locator('app-workout-history .row');
  // One record is from January and one from today. The repeated save must not add a third.
  await expect(history).toHaveCount(2);
  const recorded = page.locator('app-recorded-workout-modal');
  // The latest record comes first and has the corrected 19. The January one keeps its 18.
  await history.first().click();
  await expect(recorded.locator('table').first()).toContainText('19');
  await button(recorded, 'Back').click();
  await history.filter({ hasText: '05/01/2026' }).click();
  await expect(recorded.locator('table').first()).toContainText('18');
});

test('corrections to an older plan are kept after a lost response and a reload', async ({ page, signIn }) => {
  await signIn('client@example.com', OWN_TRAINING);
  const preview = page.locator('app-workout-preview-modal');
  const record = page.locator('app-workout-record');
  await planIn(page, 'Bootcamp in the park').click();
  await button(preview, 'Start workout').click();
  const value = record.locator('.value input').first();
  await value.fill('17');
  await page.route(RECORD, dropResponse, { times: 1 });
  await button(record, 'Save recorded workout').click();
  await expect(page.locator('.toast-danger')).toBeVisible();
  // Arabic-Indic digits for 19, which the field shows as 19 after the reload.
  await value.fill('١٩');
  await page.reload();
  await planIn(page, 'Bootcamp in the park').click();
  // The plan offers an update instead of a start, so the first save was stored even though its
  // response was lost.
  await button(preview, 'Update workout').click();
  // Takes up the correction that was typed but not saved before the reload.
  await button(page, 'Yes').click();
  await expect(value).toHaveValue('19');
  await button(record, 'Save recorded workout').click();
  await expect(preview).toBeHidden();
  await planIn(page, 'Bootcamp in the park').click();
  await button(preview, 'Workout Graph').click();
  const history = page.locator('app-workout-history .row');
  // The second save must change the stored record, not add another. That single record then shows
  // 19 instead of 17.
  await expect(history).toHaveCount(1);
  await history.click();
  await expect(page.locator('app-recorded-workout-modal table').first()).toContainText('19');
});
