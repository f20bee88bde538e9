/*
 * Runs three browser tests of training programs: building and assigning one, editing a very long
 * one, and assigning one from a client's own page. Test data is prepared or counted through the
 * owner's service connection, while the steps under test go through the page. Each test is one
 * long sequence in which later steps rely on what earlier ones left behind, such as a draft, a
 * saved program or an assignment. Small local helpers wrap the menus and dialogs that are used
 * repeatedly, and their locators are evaluated afresh on each call.
 */
import type { Locator } from '@playwright/test';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { mondayAhead } from '../days.ts';
import { waitForHistory } from '../history.ts';
import { expect, test } from '../test.ts';
import { openTraining } from './training.ts';

test('a trainer creates a program and assigns it to two clients from week two', async ({
  page,
  signIn,
  owner,
}) => {
  await signIn('owner@example.com', '/workout-planner?tab=programs');
  const programs = page.locator('app-workout-programs');
  await programs.getByRole('searchbox').fill('hips');
  await expect(programs.locator('.row')).toHaveText(['Looser hips in four weeks']);
  await programs.getByRole('button', { name: 'Add program' }).click();

  const editor = page.locator('app-workout-program-details-modal');
  // A string name matches any part of a button's name, so 'Day 1' also fits 'Move Day 1 of week 1'
  // and the same day in later weeks. The first match is taken, which keeps this helper to the
  // earliest week shown.
  const day = (name: string | RegExp) => editor.getByRole('button', { name }).first();
  const choose = (name: string) => page.getByRole('menuitem', { name, exact: true }).click();
  const categories = page.locator('app-workout-plan-selection-by-category-modal');
  // Starts and ends on the list of categories, so calls can follow one another. The caller has to
  // open that list first with 'Add workout' and close it afterwards.
  const tick = async (category: string, plan: string) => {
    await categories.getByText(category).click();
    await page.locator('app-workout-plan-list-modal').getByRole('checkbox', { name: plan }).click();
    await page.locator('app-workout-plan-list-modal').getByRole('button', { name: 'Back' }).click();
  };
  await editor.getByPlaceholder('Enter Name of Program').fill('Back & legs');
  await day('Day 1').click();
  await expect(page.getByRole('heading', { name: 'Week 1 day 1' })).toBeVisible();
  // A new program has no name or description errors until somebody tries to create it.
  await expect(editor.locator('.wrong')).toHaveCount(0);
  await choose('Add workout');
  await tick('Strength', 'Full body A');
  await tick('Mobility', 'Hip and shoulder mobility');
  // The count is shown per category: one plan was ticked in Strength and one in Mobility, so the
  // text 'Selected workouts: 1' appears twice.
  await expect(categories.getByText('Selected workouts: 1')).toHaveCount(2);
  await categories.getByRole('button', { name: 'Back' }).click();
  // Tap the plus icon, which lies above the row's button.
  await editor.locator('.row', { hasText: 'Day 2' }).locator('ion-icon').tap({ force: true });
  await choose('Add rest day');
  // The focus returns to the row after the menu closes.
  await expect(day('Day 2')).toBeFocused();
  // Moving day 1 down swaps it with day 2. The two workouts end up on day 2 and the rest day on
  // day 1, as the list below spells out.
  await day('Move Day 1 of week 1').press('ArrowDown');
  // Limited to the first week, so the expected texts stay valid after a second week is added.
  const days = editor.locator('.days').first().locator('.row');
  const written = ['Day 1: Rest day', 'Day 2 : 2 workouts assigned', 'Day 3'];
  await expect(days.filter({ hasText: /Day [123]/ })).toHaveText(written);

  await editor.getByRole('button', { name: '+ Add Week' }).click();
  // With exact matching, this finds the empty first day of week 2. Day 1 of week 1 is now called
  // 'Day 1: Rest day' and no longer matches.
  await editor.getByRole('button', { name: 'Day 1', exact: true }).click();
  await choose('Add workout');
  await tick('Strength', 'Full body B');
  await categories.getByRole('button', { name: 'Done' }).click();
  await editor.getByRole('button', { name: 'Create Program' }).click();
  // The description was left out deliberately. The refused attempt leaves the program as an
  // unsaved draft, which the reload then puts to the test.
  await expect(editor.locator('.wrong')).toHaveText(/^Description/);
  // The app restarts, as if the phone had run out of memory.
  await page.reload();
  await programs.getByRole('button', { name: 'Add program' }).click();
  await expect(page.getByText('You have unsaved changes to this program')).toBeVisible();
  await page.getByRole('button', { name: 'Yes' }).click();
  // The restored draft has to contain the moved days as well as the workouts, in the same order as
  // before the reload.
  await expect(days.filter({ hasText: /Day [123]/ })).toHaveText(written);
  await editor.getByLabel('Description').fill('With a band.');
  await editor.getByRole('button', { name: 'Create Program' }).click();
  await expect(page.getByText('Program created')).toBeVisible();

  await programs.getByText('Back & legs').click();
  await expect(days.filter({ hasText: /Day [123]/ })).toHaveText(written);
  // The program must be saved before it can be assigned.
  await day('Day 3').click();
  await choose('Add rest day');
  await editor.getByRole('button', { name: 'Assign program' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  const form = page.locator('app-assign-new-program-modal');
  await form.getByText('0 clients selected').click();
  const selection = page.locator('app-client-selection-component');
  for (const index of [0, 1]) await selection.getByRole('checkbox').nth(index).check();
  await selection.getByRole('button', { name: 'Save' }).click();
  await form.getByRole('button', { name: 'Assign Program' }).click();
  await expect(form.locator('.wrong')).toHaveText(/^Start Date/);
  const start = mondayAhead();
  const clients: { id: string }[] = Object.values(await owner.get('clients'));
  // Fetches the workouts of all clients in parallel and counts those named 'Full body B' on the
  // start date. The plan sits on the first day of week 2, so it shows on which day the program was
  // begun.
  const countGiven = async () => {
    const plans = await Promise.all(
      clients.map(async ({ id: client_id }) =>
        Object.values<{ name: string; assigned_date: string }>(
          await owner.get('client_workouts', { client_id }),
        ),
      ),
    );
    return plans.flat().filter(({ name, assigned_date }) => name === 'Full body B' && assigned_date === start)
      .length;
  };
  // Other clients may already have the same plan that day.
  const given = await countGiven();
  await form.getByLabel('Start Date').fill(start);
  // The index counts from zero, so 7 is the eighth option, the first day of week 2. 'Full body B'
  // therefore falls on the start date itself, and week 1 is skipped.
  await form.getByLabel('Start Day').selectOption({ index: 7 });
  await form.getByRole('button', { name: 'Assign Program' }).click();
  await expect(page.getByText('Program has been assigned')).toBeVisible();

  // This compares once, without retrying, so it has to come after the success message. Two clients
  // were ticked, hence two more workouts than before.
  expect(await countGiven()).toBe(given + 2);

  // Archive one client's program, then delete the program.
  await editor.getByRole('button', { name: 'Actions' }).click();
  await choose('Assigned Clients: 2');
  const assignedClients = page.locator('app-workout-program-assigned-clients-modal');
  await assignedClients.locator('.row').first().click();
  await choose('Archive');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(assignedClients.locator('.row')).toHaveCount(1);
  // Archiving took one client off the list. The name of the remaining one is needed for the note
  // in the editor.
  const left = await assignedClients.locator('.row-title').innerText();
  await assignedClients.getByRole('button', { name: 'Back' }).click();
  // The end anchor makes the check fail if another client is still named after the remaining one.
  await expect(editor.getByRole('note')).toHaveText(new RegExp(`program assigned: ${left}$`));
  await editor.getByRole('button', { name: 'Actions' }).click();
  await choose('Remove');
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Program has been removed')).toBeVisible();
  // Waiting for another program first shows that the list has loaded. Without it, the absence of
  // 'Back & legs' could be confirmed on a list that is still empty.
  await expect(programs.getByText('Strong start')).toBeVisible();
  await expect(programs.getByText('Back & legs')).toHaveCount(0);
});

test("a two-year program opens fast, and unsaved changes aren't lost by accident", async ({
  page,
  signIn,
  owner,
}) => {
  // One week of seven rest days, repeated 104 times below, gives 728 days. All entries point to
  // the same array, which does no harm because nothing here modifies it.
  const week = Array.from({ length: 7 }, () => ({ is_rest_day: true }));
  const program_details = { program_name: 'Two years', program_description: 'Of rest.' };
  await owner.set('workout_program', { program_details, week_days: Array(104).fill(week) });
  await signIn('owner@example.com', '/workout-planner?tab=programs');
  const program = page.locator('app-workout-programs').getByText('Two years');
  const editor = page.locator('app-workout-program-details-modal');
  const question = page.getByText('Would you like to save the changes?');
  const last = editor.locator('app-program-week').last();
  // Opens the program and removes the rest day from its last day, which leaves one unsaved change.
  // Both halves of the test begin this way.
  const openLast = async () => {
    await program.click();
    await expect(editor.getByRole('button', { name: 'Day 7: Rest day' }).first()).toBeVisible();
    // Fewer than 70 rows out of 728 days means that the later weeks aren't rendered until they are
    // scrolled to. The count doesn't wait, so the first week has to be visible before it is taken.
    expect(await editor.locator('.row').count()).toBeLessThan(70);
    await last.scrollIntoViewIfNeeded();
    // At 104 weeks, the editor no longer offers to add another.
    await expect(editor.getByRole('button', { name: 'Add Week' })).toHaveCount(0);
    await last.getByRole('button', { name: /^Day 7/ }).click();
    await page.getByRole('menuitem', { name: 'Remove' }).click();
    // The callers go back next, and that step is meant for the editor, not for a menu that is
    // still open.
    await expect(page.getByRole('menu')).toHaveCount(0);
  };
  await openLast();
  await page.goBack();
  await expect(question).toBeVisible();
  await waitForHistory(page, true);
  // Going back while the question is open dismisses the question and leaves the editor as it was.
  // The Back button can therefore ask again, and 'No' then closes the editor without saving.
  await page.goBack();
  await expect(question).toHaveCount(0);
  await editor.getByRole('button', { name: 'Back' }).click();
  await page.getByRole('button', { name: 'No' }).click();
  await expect(editor).toHaveCount(0);

  // The first removal was discarded, so it has to be made again before saving can be tested.
  await openLast();
  const saveOnTheWayBack = async () => {
    await editor.getByRole('button', { name: 'Back' }).click();
    await page.getByRole('button', { name: 'Yes' }).click();
  };
  const description = editor.getByLabel('Description');
  await description.fill('');
  // Scrolling to the end moves the emptied description out of view. Otherwise it would be in the
  // viewport anyway, and the check below would prove nothing.
  await last.scrollIntoViewIfNeeded();
  await saveOnTheWayBack();
  await expect(description, 'the page scrolls to the missing field').toBeInViewport();
  await description.fill('Of rest.');
  await saveOnTheWayBack();
  await expect(page.getByText('Program saved')).toBeVisible();
  await expect(editor).toHaveCount(0);
  await program.click();
  await last.scrollIntoViewIfNeeded();
  // The whole text is compared, so 'Day 7: Rest day' would fail. The removal in the last week was
  // saved.
  await expect(last.getByRole('button', { name: /^Day 7/ })).toHaveText('Day 7');
});

test("a trainer assigns, archives and removes a client's program", async ({ page, signIn, owner }) => {
  const clients: readonly { id: string; first: string }[] = await owner.get('clients');
  const client_id = clients.find(({ first }) => first === 'Hannah')?.id;
  const plans: readonly { name: string; assign_id: string; is_completed_workout: number }[] = await owner.get(
    'client_workouts',
    { client_id },
  );
  const next = plans.find((plan) => plan.name === 'Full body A' && !plan.is_completed_workout);
  const qzworkout = { qz_workout_name: 'Full body A', exercises: { 1: [{ name: 'Leg press' }] } };
  // The client's own copy of 'Full body A' now has a single exercise, Leg press, and so differs
  // from the general plan. Assigning a program has to notice this difference later.
  await owner.set('qz_workout', { assigned_id: next?.assign_id, is_recurring: 1, qzworkout });

  await signIn('owner@example.com');
  await openTraining(page);
  const training = page.locator('app-clients-training');
  const leave = (from: Locator) => from.getByRole('button', { name: 'Back', exact: true }).click();
  const menu = page.locator('app-clients-setting');
  const summary = page.locator('app-clients-summary');
  await leave(training);
  await menu.getByRole('button', { name: 'Summary' }).click();
  await summary.getByRole('tab', { name: 'Training' }).click();
  await expect(summary).toContainText(/Assigned workouts\s*\d/);
  // Taken once the number of assigned workouts is shown, because a text captured during loading
  // would differ from the later one for the wrong reason.
  const before = await summary.innerText();
  await leave(summary);
  await menu.getByRole('button', { name: 'Training' }).click();
  await page.getByRole('tab', { name: 'Assigned Programs' }).click();
  const tab = page.locator('app-assigned-programs');
  await expect(tab.locator('.row')).toHaveText([/Looser hips in four weeks\s*4 weeks\s*18\s*days/]);
  await tab.getByRole('button', { name: 'Assign program' }).click();
  const library = page.locator('app-programs-list');
  await library.getByRole('searchbox').fill('strength');
  await expect(library.locator('.row')).toHaveCount(1);
  await library.getByText('Twelve weeks of strength').click();
  const form = page.locator('app-assign-new-program-modal');
  // The form is opened from a client's page, so that client is already selected.
  await expect(form).toContainText('1 client selected');
  await form.getByLabel('Start Date').fill(mondayAhead());
  await form.getByRole('button', { name: 'Assign Program' }).click();
  // The dialog lists how the client's copy differs from the plan, and the assignment waits for an
  // answer. 'Keep changes' completes it, after which the library closes by itself.
  await expect(page.getByRole('alertdialog')).toContainText(
    /Hannah Lindqvist: Full body A \(.* removed, Leg press added/,
  );
  await page.getByRole('button', { name: 'Keep changes' }).click();
  await expect(library).toHaveCount(0);
  const given = tab.getByRole('button', { name: 'Twelve weeks of strength' });
  // Twelve weeks of seven days are 84 days.
  await expect(given).toContainText('84 days');
  // With a different start date, the client would have the program twice.
  await tab.getByRole('button', { name: 'Assign program' }).click();
  await library.getByText('Twelve weeks of strength').click();
  await form.getByLabel('Start Date').fill(addDays(mondayAhead(), 7));
  await form.getByRole('button', { name: 'Assign Program' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('already have this program');
  await page.getByRole('button', { name: 'Cancel' }).click();
  // Nothing was assigned this time, so the form and the library stay open and are closed one after
  // the other.
  await leave(form);
  await leave(library);
  await expect(given).toHaveCount(1);
  await leave(training);
  await menu.getByRole('button', { name: 'Summary' }).click();
  await expect(summary).toContainText(/Assigned workouts\s*\d/);
  // The summary is read repeatedly until its text differs from the one before the assignment,
  // since the new figures may arrive after the heading.
  await expect.poll(() => summary.innerText()).not.toBe(before);
  await leave(summary);
  await menu.getByRole('button', { name: 'Training' }).click();
  await page.getByRole('tab', { name: 'Assigned Programs' }).click();

  // Expects a menu with exactly one entry, which is why the entry can be clicked without naming
  // it. The final wait makes sure that the program has left the current tab.
  const choose = async (name: string) => {
    await given.click();
    await expect(page.getByRole('menuitem')).toHaveText([name]);
    await page.getByRole('menuitem').click();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(given).toHaveCount(0);
  };
  await choose('Move to Archived');
  await tab.getByRole('tab', { name: 'Archived' }).click();
  // The same locator now finds the program under 'Archived', where 'Remove' is the one action
  // offered. An active program offers archiving instead.
  await choose('Remove');
  await expect(page.getByText('Program assignment has been removed')).toBeVisible();
});
