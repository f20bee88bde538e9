/*
 * Checks how workout plans are copied, assigned to clients, moved and deleted by a trainer. Steps
 * go through the page, while the results of an assignment are read from the service through
 * `owner`, which sees the stored days and not just what the page shows. `plansOf` and `daysOf`
 * return them in order of date, so expected lists must be written in that order too. `copyPlan`
 * leaves the copy open, and the steps after it rely on that.
 */
import type { Page } from '@playwright/test';
import { addDays, addMonths, weekdayOf } from '../../src/app/core/records/plain-days.ts';
import type { Visitor } from '../../service/testing/service.ts';
import { dayAhead, mondayAhead } from '../days.ts';
import { expect, test } from '../test.ts';
import { dayIn, openPlans, openTraining } from './training.ts';

// A time zone where it is still the previous day at midnight UTC.
test.use({ timezoneId: 'America/Los_Angeles' });

/**
 * One plan on one day of a client. `assign_id` identifies this assignment, and is what a client's
 * own version of the plan is saved under.
 */
interface Assigned {
  readonly id: string;
  readonly name: string;
  readonly assign_id: string;
  readonly assigned_date: string | null;
}

/**
 * Gets all plans of a client and keeps those with exactly this name, earliest day first. Dates are
 * compared as text, which works because they begin with the year. A missing date is compared as
 * the word "null" and so comes after the real ones.
 */
const plansOf = async (owner: Visitor, client_id: string, name: string): Promise<Assigned[]> =>
  Object.values<Assigned>(await owner.get('client_workouts', { client_id }))
    .filter((plan) => plan.name === name)
    .toSorted((a, b) => String(a.assigned_date).localeCompare(String(b.assigned_date)));
/**
 * Keeps repeated days, so a plan that was assigned twice to the same day shows up as a longer
 * list.
 */
const daysOf = async (owner: Visitor, client: string, name: string) =>
  (await plansOf(owner, client, name)).map(({ assigned_date }) => assigned_date);

/**
 * Opens a plan, duplicates it under a new name and then opens the copy. The last click also waits
 * until the copy is in the list. Names are matched exactly, since a copy's name may contain that
 * of another plan.
 */
async function copyPlan(page: Page, name: string, copy: string) {
  const plans = await openPlans(page);
  await plans.getByText(name, { exact: true }).click();
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Duplicate' }).click();
  const dialog = page.locator('app-workout-duplicate-modal');
  await dialog.getByLabel('Name').fill(copy);
  await dialog.getByRole('button', { name: 'Save' }).click();
  await plans.getByText(copy, { exact: true }).click();
}

test('a trainer copies a plan and assigns it to three clients twice a week', async ({
  page,
  signIn,
  owner,
}) => {
  // The ampersand has to survive copying, saving and assigning: `daysOf` finds nothing if the name
  // comes back in another form.
  const name = 'Full body & more';
  await signIn('owner@example.com', '/workout-planner');
  await copyPlan(page, 'Full body A', name);
  await page.getByRole('button', { name: 'Assign to client' }).click();
  const form = page.locator('app-workout-assign-client-modal');
  // Repeating can't be chosen yet, as the form has no start date.
  await expect(form.getByRole('switch', { name: 'Repeat' })).toBeDisabled();
  await form.getByText('0 clients selected').click();
  const selection = page.locator('app-client-selection-component');
  for (const index of [0, 1, 2]) await selection.getByRole('checkbox').nth(index).check();
  await selection.getByRole('button', { name: 'Save' }).click();
  await expect(form.getByText('3 clients selected')).toBeVisible();

  const start = mondayAhead();
  await form.getByLabel('Start date').fill(start);
  await form.getByRole('switch', { name: 'Repeat' }).check();
  // The weekday of the start date is ticked by itself, so only Thursday has to be added.
  await expect(form.getByRole('checkbox', { name: 'Monday' })).toBeChecked();
  await form.getByRole('checkbox', { name: 'Thursday' }).check();
  const save = form.getByRole('button', { name: 'Save' });
  // The form has no end for the repetition yet, so this attempt must be refused and leave the
  // other entries as they are.
  await save.click();
  await expect(page.getByText('Please enter all required fields')).toBeVisible();
  await form.getByRole('combobox', { name: 'Repeat until' }).selectOption('3 months');
  await save.click();
  await expect(page.getByText('Workout plan has been assigned')).toBeVisible();

  // A hundred days are more than any three months, and the filter cuts them to the right length,
  // with the last day included. From a Monday, it keeps the days at 0, 3, 7, 10 and so on:
  // weekdays 1 and 4 are Monday and Thursday.
  const days = Array.from({ length: 100 }, (_, index) => addDays(start, index)).filter(
    (day) => day <= addMonths(start, 3) && [1, 4].includes(weekdayOf(day)),
  );
  const clients: { id: string }[] = Object.values(await owner.get('clients'));
  const all = await Promise.all(clients.map(({ id }) => daysOf(owner, id, name)));
  // Clients without the plan give empty lists, which are dropped. Exactly three equal lists must
  // remain, so a fourth client with the plan, a missing day or a doubled one would fail here.
  expect(all.filter(({ length }) => length)).toEqual([days, days, days]);
});

test('a trainer assigns a plan by email and moves one of its days', async ({
  page,
  signIn,
  service,
  owner,
}) => {
  // A plan that the client doesn't have yet. The weekdays of their other plans depend on the current date.
  const plan = 'Lower body strength';
  const email = 'client@example.com';
  const clients: { id: string; email: string }[] = Object.values(await owner.get('clients'));
  const id = clients.find((client) => client.email === email)?.id ?? '';
  await signIn('owner@example.com');
  await openTraining(page);
  await page.getByRole('button', { name: 'Add', exact: true }).click();
  await page.getByRole('menuitem', { name: 'Add Workout Plan' }).click();
  const form = page.locator('app-assign-workout-plan');
  await form.getByText('Select workout...').click();
  await page.locator('app-workout-selection').getByText('Strength').click();
  const plans = page.locator('app-plain-list-modal');
  // The text is from the middle of the name and spans two words, so the search must look beyond
  // the beginnings of names.
  await plans.getByRole('searchbox').fill('body s');
  await plans.getByRole('button', { name: plan }).click();
  await expect(form).toContainText(plan);
  // Opening the selection again must show the plan as chosen. Going back from there keeps the
  // choice.
  await form.getByText(plan).click();
  await expect(page.locator('app-workout-selection').getByText('Selected workouts: 1')).toHaveCount(1);
  await page.locator('app-workout-selection').getByRole('button', { name: 'Back' }).click();

  const start = mondayAhead();
  await form.getByLabel('Start date').fill(start);
  await form.getByRole('switch', { name: 'Repeat' }).check();
  await form.getByLabel('Repeat type').selectOption('Daily');
  // The last date field is the end of the repetition. Two days after the start gives three days in
  // all, as both ends count.
  await form.locator('input[type=date]').last().fill(addDays(start, 2));
  await form.getByRole('switch', { name: 'Email client' }).check();
  await form.getByRole('button', { name: 'Preview email' }).click();
  await form.getByRole('textbox', { name: 'Enter Text' }).fill('See you on Monday.');
  await form.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Workout plan has been assigned')).toBeVisible();
  await expect(form).toHaveCount(0);
  // The service keeps the mails it sends in an outbox, where the trainer's own text must appear.
  const mails = await fetch(`${service.url}/outbox`);
  expect(await mails.text()).toContain('See you on Monday.');
  const given = [0, 1, 2].map((index) => addDays(start, index));
  expect(await daysOf(owner, id, plan)).toEqual(given);

  const second = dayIn(page, given[1]).getByRole('button', { name: plan, exact: true });
  // The day may be further down than the list reaches so far. Each attempt scrolls to the last row
  // and looks only briefly, so that the next attempt can scroll on.
  await expect(async () => {
    await page.locator('app-workout-days .row').last().scrollIntoViewIfNeeded();
    await expect(second).toBeVisible({ timeout: 200 });
  }).toPass();
  await second.click();
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Shift assigned date' }).click();
  const shift = page.locator('app-shift-workout-assigned-date-modal');
  await shift.getByLabel('Assigned date').fill(addDays(start, 4));
  await shift.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText('Moved to new day')).toBeVisible();
  const moved = await daysOf(owner, id, plan);
  // The middle day has moved behind the others: Monday, Tuesday and Wednesday become Monday,
  // Wednesday and Friday.
  expect(moved).toEqual([given[0], given[2], addDays(start, 4)]);
});

test("a trainer is warned if a colleague assigns the day without a client's changes", async ({
  page,
  signIn,
  owner,
}) => {
  const name = 'Full body A';
  const plans: { id: string; name: string }[] = Object.values(await owner.get('workouts'));
  const workout_id = plans.find((plan) => plan.name === name)?.id;
  const clients: { id: string; first: string }[] = Object.values(await owner.get('clients'));
  const ben = clients.find(({ first }) => first === 'Ben')?.id ?? '';
  // Assigns the plan directly through the service, past the open page. This plays the colleague,
  // who leaves out the client's changes.
  const give = (ahead: number) => {
    const given = { client_ids: [ben], workout_id, workout_start_date: dayAhead(ahead), with_changes: 0 };
    return owner.set('workout_recurring', given);
  };
  await give(200);
  // The day 200 days ahead is expected to be Ben's latest with this plan, so the last entry is the
  // one just given.
  const assigned_id = (await plansOf(owner, ben, name)).at(-1)?.assign_id;
  const exercises = { 1: [{ name: 'Wall sit' }] };
  // Saving with `assigned_id` changes Ben's copy and not the plan itself. That gives him the
  // changes which the page asks about below.
  await owner.set('qz_workout', { assigned_id, qzworkout: { qz_workout_name: name, exercises } });

  await signIn('owner@example.com', '/workout-planner');
  await (await openPlans(page)).getByText(name, { exact: true }).click();
  await page.getByRole('button', { name: 'Assign to client' }).click();
  const form = page.locator('app-workout-assign-client-modal');
  await form.getByText('0 clients selected').click();
  const selection = page.locator('app-client-selection-component');
  await selection.getByRole('checkbox', { name: 'Ben Carter' }).check();
  await selection.getByRole('button', { name: 'Save' }).click();
  await form.getByLabel('Start date').fill(dayAhead(210));
  await form.getByRole('button', { name: 'Save' }).click();
  const keep = page.getByRole('button', { name: 'Keep changes' });
  await expect(keep).toBeVisible();
  // The colleague must come in between the question and its answer. The page has by then offered
  // to keep the changes, but the day is already taken by a plan without them.
  await give(210);
  await keep.click();
  const notice = page.getByRole('alertdialog', { name: 'Assigned without the changes' });
  await expect(notice).toContainText('Ben Carter');
  await notice.getByRole('button', { name: 'OK' }).click();
  await expect(form).toHaveCount(0);
});

test('a trainer copies an older plan and deletes the copy', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner');
  await copyPlan(page, 'Classic three-day split: pull', 'Pull again');
  await page.getByRole('button', { name: 'More' }).click();
  // `copyPlan` has left the copy open, so this removes the copy and not the original.
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await page.getByRole('button', { name: 'Remove workout plan' }).click();
  await expect(page.getByText('Workout removed forever')).toBeVisible();
  const plans = page.locator('app-workout-plans');
  // Finding the original first also shows that the list is there. On a list still loading, the
  // check for the missing copy would pass too early.
  await expect(plans.getByText('Classic three-day split: pull')).toBeVisible();
  await expect(plans.getByText('Pull again')).toHaveCount(0);
  // The question lists the programs that use the plan.
  await plans.getByText('Upper body strength').click();
  await page.getByRole('button', { name: 'More' }).click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  await expect(page.getByRole('alertdialog')).toContainText(
    'It will be removed from this program: Twelve weeks of strength.',
  );
});
