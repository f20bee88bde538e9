/*
 * Runs browser tests of recording workouts: drafts, failed saves, dates, missed workouts, repeated
 * ones, and records that two people change. A test opens a plan's preview, goes on to the
 * step-by-step record, and saves it with the last exercise. Where somebody else has to act in the
 * meantime, the test talks to the service directly, either as the owner or through a separate
 * sign-in for the client. Request handlers on the page simulate failures. The order of steps
 * matters throughout, because the tests examine what a reload, a second save or a changed plan
 * does to earlier input.
 */
import type { Locator, Page, Route } from '@playwright/test';
import { format, subDays } from 'date-fns';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';
import { OWN_TRAINING, RECORD, dayIn, dropResponse, openTraining, planIn } from './training.ts';

/** Opens the client's next workout. */
async function openPlan(page: Page): Promise<Locator> {
  await planIn(page).click();
  const preview = page.locator('app-qz-workout-plan-preview-modal');
  // Waits until the exercises have loaded. A plan without a goblet squat would time out here, so
  // tests that replace the exercises either keep this one or open the preview themselves.
  await expect(preview.getByText('Goblet squat')).toBeVisible();
  return preview;
}

/**
 * The values of a single set: 20 kg.
 */
const KILOS = [{ name: 'kg', value: 20 }];

/** Today's workout, and a direct connection to the service for the client. */
async function assignedToday(url: string): Promise<{ readonly client: Visitor; readonly assign_id: string }> {
  // This sign-in is separate from the one in the browser, so data can be read or changed while the
  // page stays as it is.
  const client = await new Visitor(url).signIn('client@example.com');
  const plans: { name: string; assign_id: string; assigned_date: string }[] =
    await client.get('client_workouts');
  const plan = plans.find(
    ({ name, assigned_date }) => name === 'Full body A' && assigned_date === dayAhead(),
  );
  // The assignment's id is empty if there is no 'Full body A' today.
  return { client, assign_id: plan?.assign_id ?? '' };
}
/**
 * Exact names matter here: 'Completed' would otherwise also match the button whose name begins
 * with 'Completed date'.
 */
const button = (where: Page | Locator, name: string) => where.getByRole('button', { name, exact: true });

test('a workout survives a lost connection and a reload, and is saved once', async ({ page, signIn }) => {
  await signIn('client@example.com', OWN_TRAINING);
  const record = page.locator('app-qz-client-workout-step-record');
  await button(await openPlan(page), 'Start workout').click();

  // The inner locator is built from the page, not from the record, because Playwright evaluates it
  // relative to the table cell.
  const cell = (name: string) => record.locator('td', { has: page.getByLabel(name) });
  const weight = record.getByLabel('Goblet squat set 2, kg');
  // Tapping anywhere in the cell selects the value, so that typing replaces it.
  await cell('Goblet squat set 2, kg').getByText(/^last/).click();
  // The weight is typed with a decimal comma. The stored value is shown as 31.5 at the end of the
  // test.
  await page.keyboard.type('31,5');
  await expect(weight).toHaveValue('31,5');
  // The tags have to come back as plain characters, so the preview is later searched for the same
  // text, tags included.
  await record.getByLabel('Notes for this exercise').fill('Deep <b>and</b> slow');
  await button(record, 'Completed').click();
  // Screen readers announce the next exercise.
  await expect(record.getByRole('heading', { name: 'Exercise 2 of 4' })).toBeFocused();

  await page.reload();
  // The quick way to complete a workout would use the planned values even though a draft exists.
  // It therefore asks first, and cancelling leaves the draft alone.
  await button(page, 'Complete Full body A').first().click();
  await expect(page.getByText('complete it with the planned values')).toBeVisible();
  await button(page, 'Cancel').click();
  await button(await openPlan(page), 'Start workout').click();
  await expect(page.getByRole('alertdialog')).toContainText(`for ${format(dayAhead(), 'dd/MM/yyyy')}`);
  await button(page, 'Yes').click();
  // The first exercise was finished before the reload, so the draft resumes at the second.
  await expect(record.getByText('Exercise 2 of')).toBeVisible();
  await button(record, 'Missed').click();
  // Marking exercise 2 as missed leads to exercise 3. The loop steps from there to 4 and stops,
  // because the last exercise is needed for the time fields and for saving.
  for (const step of [3, 4]) {
    await expect(record.getByText(`Exercise ${step} of 4`)).toBeVisible();
    if (step < 4) await button(record, 'Next exercise').click();
  }
  const time = cell('Plank set 1, Time (min:sec), seconds');
  // A click in the corner of the cell selects the first of its two fields, the minutes, whereas a
  // click on the last value selects the seconds.
  await time.click({ position: { x: 5, y: 5 } });
  await expect(time.getByLabel('minutes')).toBeFocused();
  await time.getByText(/^last/).click();
  await expect(time.getByLabel('seconds')).toBeFocused();

  // The handler takes one request and is then removed, so the save after the reload reaches the
  // service normally.
  await page.route(RECORD, dropResponse, { times: 1 });
  await button(record, 'Completed').click();
  await expect(record.getByText('Not saved yet')).toBeVisible();
  // Corrections made after a failed save are still there later.
  await record.getByLabel('Overall workout summary notes').fill('Tired');
  await page.reload();
  const done = await openPlan(page);
  await expect(done.getByText('Deep <b>and</b> slow')).toBeVisible();
  await expect(done.getByRole('img', { name: 'Missed' })).toHaveCount(2);
  // The workout is offered for updating, not for starting: it counts as recorded although the page
  // reported a failed save. 'Yes' takes up the note that was written afterwards.
  await button(done, 'Update workout').click();
  await button(page, 'Yes').click();
  await expect(record.getByLabel('Overall workout summary notes')).toHaveValue('Tired');
  await button(record, 'Completed').click();
  await expect(page.getByText('Workout results saved')).toBeVisible();
  await expect(record).toBeHidden();

  // The returned locator isn't needed, because the one from before finds the newly opened preview
  // too.
  await openPlan(page);
  await expect(done.getByText('Tired')).toBeVisible();
  // The same two marks as before the second save: sending the workout again must not change the
  // state of its exercises.
  await expect(done.getByRole('img', { name: 'Missed' })).toHaveCount(2);
  await button(done, '3 sets').first().click();
  await expect(done.getByRole('table', { name: 'Goblet squat sets' })).toContainText('31.5');
});

test('a client continues a workout as it was, even if the trainer has changed the plan', async ({
  page,
  signIn,
  service,
  owner,
}) => {
  await signIn('client@example.com', OWN_TRAINING);
  const record = page.locator('app-qz-client-workout-step-record');
  const weight = record.getByLabel('Goblet squat set 1, kg');
  await button(await openPlan(page), 'Start workout').click();
  // Typing the planned value again is no change to continue with.
  const planned = await weight.inputValue();
  await weight.fill('1');
  await weight.fill(planned);
  await button(record, 'Back').click();
  // No question about a draft comes up this time, since the weight was back at its planned value
  // when the record was closed.
  await button(page, 'Start workout').click();
  await weight.fill('31');
  await button(record, 'Back').click();
  await expect(page.getByText('Not saved yet')).toBeVisible();
  const { assign_id } = await assignedToday(service.url);
  const qzworkout = { qz_workout_name: 'Full body A', exercises: { 1: [{ name: 'Rowing' }] } };
  // The plan changes to a single other exercise while the client has an unsaved weight for the old
  // one.
  await owner.set('qz_workout', { assigned_id: assign_id, qzworkout });
  await page.reload();
  // The preview is opened by hand because the changed plan has no goblet squat for openPlan to
  // wait for.
  await planIn(page).click();
  const preview = page.locator('app-qz-workout-plan-preview-modal');
  await expect(preview.getByText('Rowing')).toBeVisible();
  await button(preview, 'Start workout').click();
  await button(page, 'Yes').click();
  // Four exercises, although the plan now has one: the draft brings its own list of exercises
  // along.
  await expect(record.getByText('Exercise 1 of 4')).toBeVisible();
  await expect(weight).toHaveValue('31');
  for (let step = 2; step <= 4; step++) await button(record, 'Next exercise').click();
  await button(record, 'Completed').click();
  // The saved record shows the old exercises again, so openPlan can find the goblet squat.
  await button(await openPlan(page), '3 sets')
    .first()
    .click();
  await expect(preview.getByRole('table', { name: 'Goblet squat sets' })).toContainText('31');
  await button(preview, 'Update workout').click();
  // This change is left unsaved for the warning at sign-out.
  await weight.fill('32');

  // This loads the app anew, so the warning can appear only if the unsaved change outlives the
  // page.
  await page.goto('/setting-menu');
  await button(page, 'Sign Out').click();
  await expect(page.getByRole('alertdialog')).toContainText("haven't saved will be lost");
  await button(page, 'Cancel').click();
});

test("a client corrects a record, and keeps the trainer's changes to it", async ({
  page,
  signIn,
  service,
  owner,
}) => {
  const { client, assign_id: workout_assign_id } = await assignedToday(service.url);
  // The workout is completed through the service first, so the page starts from an existing
  // record.
  await client.set('instant_workout_complete', { workout_assign_id, assign_date: dayAhead() });
  await signIn('client@example.com', OWN_TRAINING);
  const preview = await openPlan(page);
  await button(preview, 'Update workout').click();
  const record = page.locator('app-qz-client-workout-step-record');
  const weight = 'Goblet squat set 1, kg';
  // The last values are those from before this record.
  await expect(record.locator('td', { has: page.getByLabel(weight) })).toContainText(/last \d+/);
  await record.getByLabel(weight).fill('31');
  for (let step = 2; step <= 4; step++) await button(record, 'Next exercise').click();

  // From here on the trainer edits the record while the client still has it open with an unsaved
  // weight. The client's page knows nothing of the note when it saves.
  const { client_id } = await client.get('user_logined');
  const changed = { client_id, workout_assign_id, record_key: 'trainer', record_notes: 'Well done' };
  const plans: { assign_id: string; id: string }[] = await client.get('client_workouts');
  // The history is looked up by the id of the workout, while the record is saved under the id of
  // the assignment.
  const workout_id = plans.find(({ assign_id }) => assign_id === workout_assign_id)?.id;
  const about = { get_params: { client_id, workout_id, date_history: dayAhead() } };
  const { id: edit_record_id } = await owner.get('get_workout_history_details', about);
  // The id of the fetched record is passed along so that the trainer's note goes to the record
  // that the client is correcting.
  await owner.set('set_record_workout', { ...changed, edit_record_id, record_date: dayAhead() });
  await button(record, 'Completed').click();
  await expect(page.getByText('Workout results saved')).toBeVisible();

  await openPlan(page);
  // Both changes have to be there: the trainer's note, and below it the client's weight of 31.
  await expect(preview.getByText('Well done')).toBeVisible();
  await button(preview, '3 sets').first().click();
  await expect(preview.getByRole('table', { name: 'Goblet squat sets' })).toContainText('31');
});

test('a client repeats the last workout on another day, and undoes it', async ({ page, signIn }) => {
  await signIn('client@example.com', OWN_TRAINING);
  const record = page.locator('app-qz-client-workout-step-record');
  await button(await openPlan(page), 'Start workout').click();
  const last = record.getByLabel('Goblet squat set 3, Reps');
  const cell = record.locator('td', { has: page.getByLabel('Goblet squat set 3, Reps') });
  await expect(cell).toContainText(/last \d+/);
  // Removing everything but the digits turns a text such as 'last 12' into '12'. The content of an
  // input field isn't part of a cell's text.
  const reps = ((await cell.textContent()) ?? '').replace(/\D/g, '');
  // A value unlike the last one, so that the test can tell whether the previous values were really
  // filled in.
  await last.fill('99');
  await button(record, 'Use previously recorded info').click();
  await button(page, 'Yes').click();
  await expect(last).toHaveValue(reps);
  await record.getByRole('button', { name: /^Completed date/ }).click();
  const yesterday = subDays(new Date(), 1);
  const dates = page.locator('app-qz-workout-client-record-date');
  // A date input takes year, month and day in this order, whatever format the page uses to display
  // dates.
  await dates.locator('input').fill(format(yesterday, 'yyyy-MM-dd'));
  await button(dates, 'Save').click();
  for (let step = 2; step <= 4; step++) await button(record, 'Next exercise').click();

  // If only the second request fails, only that one is sent again.
  let sent = 0;
  await page.route(RECORD, (route) => {
    sent += 1;
    return route.continue();
  });
  // The answer arrives with a normal status, and the refusal is in the error field of its body.
  // The page has to look there, not just at the status.
  const refuse = (route: Route) =>
    route.fulfill({ json: { message: 'complete_ex_data', error: 'Not today', result: {} } });
  await page.route('**/data/set/complete_ex_data/', refuse, { times: 1 });
  await button(record, 'Completed').click();
  await expect(page.getByText('Not today')).toBeVisible();
  await button(record, 'Completed').click();
  await expect(page.getByText('Workout results saved')).toBeVisible();
  // 'Completed' was pressed twice, but the record itself was sent once. The second press repeated
  // just the refused request.
  expect(sent).toBe(1);

  const done = await openPlan(page);
  await expect(done.locator('.done')).toHaveText(format(yesterday, 'dd/MM/yyyy'));
  await button(done, 'Update workout').click();
  await button(page, 'Change record').click();
  // Changing the record keeps its own date, yesterday, and doesn't move it to today.
  await expect(record.getByText(format(yesterday, 'dd/MM/yyyy'))).toBeVisible();
  await button(record, 'Back').click();
  await button(done, 'More').click();
  await page.getByRole('menuitem', { name: 'Undo completed workout' }).click();
  await expect(page.getByText('Everything recorded for Full body A')).toBeVisible();
  await button(page, 'Remove').click();
  await expect(page.getByText('Workout completion removed')).toBeVisible();
  // Undoing removes the record, so the workout can be started again as if it had never been done.
  await expect(button(await openPlan(page), 'Start workout')).toBeVisible();
});

test("yesterday's daily workout is recorded for yesterday, and today's can still be completed", async ({
  page,
  signIn,
  owner,
}) => {
  const name = 'Kettlebell circuit';
  const plans: { name: string; id: string }[] = await owner.get('workouts');
  const clients: { email: string; id: string }[] = await owner.get('clients');
  // A daily workout from yesterday to three days ahead, five days in all. The test needs three of
  // them: yesterday, today and tomorrow.
  await owner.set('workout_recurring', {
    client_ids: clients.filter(({ email }) => email === 'client@example.com').map(({ id }) => id),
    workout_id: plans.find((plan) => plan.name === name)?.id,
    workout_start_date: dayAhead(-1),
    end_date: dayAhead(3),
    'is-recurring': 1,
    repeatype: 'daily',
    frequency: 1,
  });
  await signIn('client@example.com', OWN_TRAINING);
  await page.getByRole('tab', { name: 'Past' }).click();
  const yesterday = dayIn(page, dayAhead(-1));
  // The latest days come last.
  await expect(yesterday).toBeInViewport();
  await button(yesterday, name).click();
  await button(page, 'Start workout').click();
  const record = page.locator('app-qz-client-workout-step-record');
  // A past workout suggests its own day for the record, so the client doesn't have to change the
  // date.
  await expect(record.getByText(format(subDays(new Date(), 1), 'dd/MM/yyyy'))).toBeVisible();
  // This plan has three exercises: two steps forward lead to the last one, where the workout is
  // saved.
  for (let step = 2; step <= 3; step++) await button(record, 'Next exercise').click();
  await button(record, 'Completed').click();
  await expect(yesterday.getByRole('img', { name: 'Completed' }).last()).toBeVisible();

  await page.getByRole('tab', { name: 'Upcoming' }).click();
  // Returns the locator without clicking, so it can also be used to check that a button is gone.
  const tick = (day: string) => button(dayIn(page, day), `Complete ${name}`);
  // A workout done early counts for the day on which it was done.
  await tick(dayAhead(1)).click();
  await expect(page.getByText('It counts as the workout for')).toBeVisible();
  // Tomorrow's workout was ticked, but today's button disappears, since the workout was recorded
  // for today.
  await expect(tick(dayAhead())).toHaveCount(0);
  // Tomorrow's button is still there, but today now has its record, so a second attempt is turned
  // down.
  await tick(dayAhead(1)).click();
  await expect(page.getByText('already been recorded')).toBeVisible();
});

test('a missed workout is shown as missed, and can be done on another day', async ({
  page,
  signIn,
  service,
}) => {
  await signIn('client@example.com', OWN_TRAINING);
  const record = page.locator('app-qz-client-workout-step-record');
  // Waiting for the number of the exercise keeps a fast second click from landing on the one
  // before. Marking the fourth exercise also saves the workout.
  const markAll = async (mark: string) => {
    for (let step = 1; step <= 4; step++) {
      await expect(record.getByText(`Exercise ${step} of 4`)).toBeVisible();
      await button(record, mark).click();
    }
  };
  await button(await openPlan(page), 'Start workout').click();
  await markAll('Missed');
  await expect(record).toBeHidden();
  const today = dayIn(page, dayAhead());
  await expect(today.getByRole('img', { name: 'Missed' })).toBeVisible();
  const preview = await openPlan(page);
  await expect(preview.getByRole('img', { name: 'Missed' }).first()).toBeVisible();
  // Missed exercises have no recorded sets to unfold.
  await expect(preview.getByText('3 sets')).toHaveCount(0);

  await button(preview, 'Update workout').click();
  await record.getByRole('button', { name: /^Completed date/ }).click();
  const dates = page.locator('app-qz-workout-client-record-date');
  await dates.locator('input').fill(dayAhead(-1));
  await button(dates, 'Save').click();
  await markAll('Completed');
  // The record now has another date than the missed one. 'New workout' stores it beside that one
  // instead of moving it, so today stays marked as missed.
  await button(page, 'New workout').click();
  await expect(record).toBeHidden();
  await expect(today.getByRole('img', { name: 'Missed' })).toBeVisible();
  const { client } = await assignedToday(service.url);
  const plans: { completed_record_date: string; is_missed_workout: number }[] =
    await client.get('client_workouts');
  const missed = (day: string) =>
    plans.filter((plan) => plan.completed_record_date === day).map((plan) => plan.is_missed_workout);
  // Yesterday has one workout that was done, and today one that was missed. The lists would be
  // longer if a day had been recorded twice.
  expect([missed(dayAhead(-1)), missed(dayAhead())]).toEqual([[0], [1]]);
});

test('an undated workout is repeated with the latest plan, and keeps the previous record', async ({
  page,
  signIn,
  service,
  owner,
}) => {
  const name = 'Hotel room, 20 minutes';
  const client = await new Visitor(service.url).signIn('client@example.com');
  // Finds the entries of this plan that either have a record or have no assigned date. Before the
  // test there is the undated one; after repeating it, there is one for each record.
  const recorded = async () => {
    const plans: Record<'id' | 'name' | 'assign_id' | 'assigned_date' | 'completed_record_date', string>[] =
      await client.get('client_workouts');
    return plans.filter((plan) => plan.name === name && (plan.completed_record_date || !plan.assigned_date));
  };
  const [{ id: workout_id, assign_id }] = await recorded();
  // The earlier record is made before the plan changes, so it has to survive both the new
  // exercises and the repetition.
  await client.set('set_record_workout', { workout_assign_id: assign_id, record_date: dayAhead(-3) });
  const exercises = { 1: [{ name: 'Wall sit' }], 2: [{ name: 'Lunges' }] };
  const qzworkout = { workout_id, qz_workout_name: name, exercises };
  await owner.set('qz_workout', { qzworkout, edit_workout_template_sync_assigns: 1 });

  await signIn('client@example.com', OWN_TRAINING);
  await page.getByRole('tab', { name: 'Unscheduled' }).click();
  await planIn(page, name).click();
  await button(page, 'Update workout').click();
  // Repeating starts a new record from the current plan, which is why its first exercise is 'Wall
  // sit'.
  await button(page, 'Do it again').click();
  const record = page.locator('app-qz-client-workout-step-record');
  await expect(record.getByText('Wall sit')).toBeVisible();
  await button(record, 'Completed').click();
  await expect(record.getByText('Exercise 2 of 2')).toBeVisible();
  await page.route(RECORD, dropResponse, { times: 1 });
  await button(record, 'Completed').click();
  await expect(page.locator('.toast-danger')).toBeVisible();
  // Written after the failed save, so this note exists on the page but not in the stored record.
  await record.getByLabel('Notes for this exercise').fill('Slow');
  // The workout is already stored as today's.
  await page.reload();
  await planIn(page, name).click();
  await button(page, 'Update workout').click();
  await button(page, 'Yes').click();
  await expect(record.getByLabel('Notes for this exercise')).toHaveValue('Slow');
  await button(record, 'Completed').click();
  await expect(page.getByText('Workout results saved')).toBeVisible();
  const days = (await recorded()).map(({ completed_record_date }) => completed_record_date);
  // Dates written as year, month and day sort correctly as text. Two entries mean that the second
  // save updated today's record and didn't add a third.
  expect(days.sort()).toEqual([dayAhead(-3), dayAhead()]);
});

test('a client edits and deletes the record of a plan that has changed since', async ({
  page,
  signIn,
  service,
  owner,
}) => {
  const { assign_id } = await assignedToday(service.url);
  // The goblet squat stays in the plan so that openPlan still works, and 'Battle ropes' tells the
  // new plan from the old one.
  const exercises = { 1: [{ name: 'Battle ropes' }], 2: [{ name: 'Goblet squat', exercise_sets: [KILOS] }] };
  const qzworkout = { qz_workout_name: 'Full body A', exercises };
  await owner.set('qz_workout', { assigned_id: assign_id, qzworkout });
  await signIn('client@example.com', OWN_TRAINING);
  await button(await openPlan(page), 'Workout Graph').click();
  const graph = page.locator('app-workout-graph');
  await expect(graph.getByRole('img', { name: /^Set 1: .*Set 2: .*Set 3: / })).toBeVisible();
  const rows = graph.locator('app-workout-history .row');
  await expect(rows.first()).toBeVisible();
  // Counting doesn't wait for anything, so the first row has to be visible before this.
  const count = await rows.count();
  const day = (await rows.first().locator('.row-title').textContent()) ?? '';

  const record = page.locator('app-qz-workout-record');
  // Acts on the first record in the list and expects that no record is open. The second call
  // therefore comes after a click on 'Back'.
  const choose = async (name: string) => {
    await rows.first().click();
    await button(record, 'More').click();
    await page.getByRole('menuitem', { name }).click();
  };
  await choose('Edit');
  // The editor shows the exercises as they were recorded, Plank among them, and none that were
  // added to the plan later.
  await expect(record.getByText('Plank')).toBeVisible();
  await expect(record.getByText('Battle ropes')).toHaveCount(0);
  const date = record.locator('input[type=date]');
  const recorded = await date.inputValue();
  await date.fill('');
  await button(record, 'Save recorded workout').click();
  await expect(page.getByText('Please choose today or an earlier day')).toBeVisible();
  // Putting the old date back keeps the record on its day, so that it is still the first row after
  // saving.
  await date.fill(recorded);
  await record.getByLabel('Goblet squat set 1, kg').fill('77.5');
  // Going back by accident offers to save the changes.
  await page.goBack();
  await button(page, 'Yes').click();
  await expect(page.getByText('Workout results saved')).toBeVisible();
  // Editing changes the record in place and adds no row.
  await expect(rows).toHaveCount(count);
  await rows.first().click();
  await expect(record.getByRole('table', { name: 'Goblet squat sets' })).toContainText('77.5');
  await button(record, 'Back').click();

  await choose('Remove');
  await button(page, 'Yes').click();
  await expect(page.getByText('The record has been removed!')).toBeVisible();
  // One row fewer, and the day noted at the start no longer appears anywhere in the graph's page.
  await expect(rows).toHaveCount(count - 1);
  await expect(graph.getByText(day)).toHaveCount(0);
});

test('a trainer replaces a workout that the client has also recorded', async ({ page, signIn, service }) => {
  await signIn('owner@example.com');
  await openTraining(page);
  await button(await openPlan(page), 'Start workout').click();
  const record = page.locator('app-qz-client-workout-step-record');
  await record.getByLabel('Goblet squat set 1, kg').fill('44');
  for (let step = 2; step <= 4; step++) await button(record, 'Next exercise').click();
  // The client records the same workout for the same day while the trainer's own record is still
  // open and unsaved.
  const { client, assign_id } = await assignedToday(service.url);
  // One set of 20 kg and no status, which differs from the trainer's 44 kg, so it is clear below
  // whose record was kept.
  const qzworkout_record = { 1: { 1: { sets: [KILOS] } } };
  const clientRecord = { workout_assign_id: assign_id, record_date: dayAhead(), qzworkout_record };
  await client.set('set_record_workout', clientRecord);
  await button(record, 'Completed').click();
  // Cancelling keeps the trainer's input, and saving again brings up the same question.
  await button(page, 'Cancel').click();
  await button(record, 'Completed').click();
  await button(page, 'Replace').click();
  await expect(page.getByText('Workout results saved')).toBeVisible();

  // Exercises without a status count as completed.
  const done = await openPlan(page);
  await expect(done.getByRole('img', { name: 'Completed' }).first()).toBeVisible();
  await expect(done.getByRole('img', { name: 'Missed' })).toHaveCount(0);
  await button(done, 'Workout Graph').click();
  const rows = page.locator('app-workout-recorded-history-modal .row');
  // Picks out today's record by its date, and finds nothing once that record is gone.
  const latest = rows.filter({ hasText: format(new Date(), 'dd/MM/yyyy') });
  await latest.click();
  const stored = page.locator('app-qz-workout-record');
  await expect(stored.getByRole('table', { name: 'Goblet squat sets' })).toContainText('44');
  await button(stored, 'More').click();
  await page.getByRole('menuitem', { name: 'Remove' }).click();
  // Listening starts before the click, since the answer could otherwise arrive unnoticed. Waiting
  // for it lets the list be checked after the removal, not while the old rows are still shown.
  const graph = page.waitForResponse('**/data/get/get_workout_graphs_data/');
  await button(page, 'Yes').click();
  await graph;
  await expect(rows.first()).toBeVisible();
  await expect(latest).toHaveCount(0);
  await button(page.locator('app-workout-graph'), 'Back').click();
  // With its record removed, the workout can be started again.
  await expect(button(await openPlan(page), 'Start workout')).toBeVisible();
});
