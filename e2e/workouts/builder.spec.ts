/*
 * Exercises the editor for workout plans: entering a plan, leaving it with unsaved changes, losing
 * the session, changing a client's copy, and moving groups by touch. `openPlan` leads to the
 * editor for a stored plan and returns its locator, which finds the editor anew each time and so
 * stays usable after closing and reopening. Several scenarios save, reopen and compare, as only
 * that shows what was really stored. The touch scenario builds its own large plan and measures
 * positions in pixels, so it waits for scrolling and drawing to finish before it measures.
 */
import type { CDPSession, Locator, Page } from '@playwright/test';
import { signInByForm } from '../accounts/sign-in-by-form.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { openPlans, openTraining, planIn, plansIn } from './training.ts';

// The finger in `hold` sends touch events, which the page should be set up to expect.
test.use({ hasTouch: true });

const builder = (page: Page) => page.locator('app-qz-workout-plan-create-modal');
/**
 * The exact name keeps "Move Side plank" apart from "Move Side plank up".
 */
const button = (where: Page | Locator, name: string) => where.getByRole('button', { name, exact: true });
/**
 * Matches the saving request on any host. It serves both to watch what is sent and to replace the
 * answer.
 */
const SAVE = '**/data/set/qz_workout/';

/**
 * Returns once the first group is drawn, so that callers don't work on an editor that is still
 * empty.
 */
async function openPlan(page: Page, name: string, category?: string): Promise<Locator> {
  await (await openPlans(page, category)).getByText(name).click();
  await button(page, 'Edit workout').click();
  await expect(builder(page).locator('app-plan-group').first()).toBeVisible();
  return builder(page);
}

test('a new plan opens as it was saved', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner');
  await button(await openPlans(page, 'Mobility'), 'Add plan').click();
  const plan = builder(page);
  const title = plan.getByLabel('Workout title');
  await title.fill('A new plan');
  await title.press('Enter');
  await expect(title, 'the "Done" key closes the keyboard').not.toBeFocused();
  // The plan was begun from the "Mobility" category, which is therefore already chosen.
  await expect(plan.getByLabel('Workout category').locator('option:checked')).toHaveText('Mobility');

  await button(plan, 'Find 1').click();
  const library = page.locator('app-selection-exercise-by-category');
  await library.getByRole('tab', { name: 'Primary Muscles' }).click();
  await library.getByLabel('Category').selectOption('Quadriceps');
  await expect(library.getByText('Plank')).toHaveCount(0);
  await library.getByRole('tab', { name: 'Search' }).click();
  await library.getByRole('searchbox').fill('goblet');
  // A list of one pattern also requires that there is exactly one row, so other exercises must
  // have been filtered out.
  await expect(library.locator('.row')).toHaveText([/Goblet squat/]);
  // Looking at an exercise and going back must not choose it. The click on its name after that
  // does.
  await button(library, 'Preview Goblet squat').click();
  await button(page.locator('app-workout-exercise-details-modal'), 'Back').click();
  await library.getByText('Goblet squat').click();

  // Enter moves to the next value.
  const more = plan.getByRole('button', { name: '+ Record set' });
  // Two clicks make two sets, with three values each for the six entries below.
  await more.click();
  await more.click();
  await plan.getByLabel('Goblet squat set 1, kg').click();
  // The first value has a decimal comma, and must come back as "12.5" when the plan is opened
  // again.
  for (const value of ['12,5', '10', '60', '15', '8', '90']) {
    await page.keyboard.type(value);
    await page.keyboard.press('Enter');
  }

  await button(plan, '+ Superset').click();
  // The new exercise takes the focus, so its name can be typed straight away. Enter then leads to
  // its notes.
  await expect(plan.getByLabel('Exercise name 1b')).toBeFocused();
  await page.keyboard.type('Side plank');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Both sides.');
  // Both exercises have this button now, and the second belongs to the side plank.
  await plan.getByRole('button', { name: '+ Record set' }).nth(1).click();
  const sets = plan.getByRole('table', { name: 'Side plank sets' });
  await sets.getByLabel('Measurement in column 1').selectOption('Time (min:sec)');
  await sets.getByLabel('Measurement in column 2').selectOption('Not applicable (skip)');
  await plan.getByLabel('Side plank set 1, Time (min:sec), minutes').fill('1');
  await plan.getByLabel('Side plank set 1, Time (min:sec), seconds').fill('15');
  // This puts the side plank before the goblet squat, which is why it comes first in the expected
  // values.
  await button(plan, 'Move Side plank up').click();

  await button(plan, '+ Add Circuit').click();
  await expect(plan.getByLabel('Circuit Name 2')).toBeFocused();
  await page.keyboard.type('Finisher');
  await page.keyboard.press('Enter');
  await page.keyboard.type('10 push-ups\n200 m run');
  await expect(button(plan, 'Move Side plank'), 'a superset can be moved like any other group').toBeVisible();
  await button(plan, 'Add Workout').click();
  await expect(page.getByText('Workout created')).toBeVisible();
  await expect(plan).toHaveCount(0);

  await openPlan(page, 'A new plan');
  // Reads the text areas and inputs of all groups in page order and leaves out the empty ones. A
  // "0" is kept, because as text it isn't empty. Choices in drop-down lists are not included.
  const shown = () =>
    plan
      .locator('app-plan-group :is(textarea, input)')
      .evaluateAll((all) => all.map((field) => (field as HTMLInputElement).value).filter(Boolean));
  // Fields may still be filling in after the editor opens, so they are read until they match. The
  // side plank's time of 1:15 is held in two fields, "1" and "15".
  await expect
    .poll(shown)
    .toEqual([
      ...['Side plank', 'Both sides.', '1', '15', '0'],
      ...['Goblet squat', '12.5', '10', '60', '15', '8', '90'],
      ...['Finisher', '10 push-ups\n200 m run'],
    ]);
});

test('unsaved changes to a plan survive an accidental tap', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner');
  const plan = await openPlan(page, 'Full body A');
  const asked = page.getByText('Would you like to save the changes?');
  const notes = plan.getByLabel('Notes for Goblet squat');
  // The original text is needed at the end, to make a change and take it back.
  const written = await notes.inputValue();
  await notes.fill('Slower');
  // Going back in the browser must ask first. Closing the question means staying, with the text
  // untouched.
  await page.goBack();
  await expect(asked).toBeVisible();
  await button(page, 'Close').click();
  await expect(notes).toHaveValue('Slower');

  // The second tap must not remove the next exercise, which has moved up.
  await button(plan, 'Remove Romanian deadlift').dblclick();
  await expect(plan.getByRole('article')).toHaveCount(5);

  // Clients have the plan, so the trainer chooses whether they get the change.
  await button(plan, 'Back').click();
  await button(page, 'Yes').click();
  const scope = page.locator('app-save-confirm-new-assignments');
  await expect(scope.locator('.person').first()).toBeVisible();
  // Closing this question saves nothing and returns to the plan, which can still be edited.
  await button(scope, 'Close').click();
  // A name made only of a space counts as missing. The complaint comes after the choice of
  // clients, so the choice has to be made again once the name is filled in.
  await plan.getByLabel('Exercise name 1').fill(' ');
  await button(plan, 'Save').click();
  await button(scope, 'Save for new assignments only').click();
  await expect(page.getByText('Please enter names for all exercises')).toBeVisible();
  await plan.getByLabel('Exercise name 1').fill('Goblet squat');
  await button(plan, 'Save').click();
  // The wait is set up before the click, as the request could otherwise be gone before anyone
  // looks for it.
  const sent = page.waitForRequest(SAVE);
  await button(scope, 'Save for existing & new assignments').click();
  // The flag tells the service to change the copies that clients already have, and must match the
  // button that was chosen.
  expect((await sent).postData()).toContain('"edit_workout_template_sync_assigns":1');
  await expect(page.getByText('Workout saved')).toBeVisible();

  // There is no question without changes.
  await openPlan(page, 'Full body A');
  await expect(notes).toHaveValue('Slower');
  // The notes are changed and then set back to what was saved. Leaving must compare the contents,
  // and not merely remember that something was typed.
  await notes.fill(written);
  await notes.fill('Slower');
  await button(plan, 'Back').click();
  // The editor has to be gone before the question is looked for. Right after the click, its
  // absence would prove nothing.
  await expect(plan).toHaveCount(0);
  await expect(asked).toHaveCount(0);
});

test('a new plan is kept if the session ends before saving', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner');
  const begin = async () => button(await openPlans(page, 'Mobility'), 'Add plan').click();
  await begin();
  const plan = builder(page);
  await plan.getByLabel('Workout title').fill('Cut short');
  await plan.getByLabel('Exercise name 1').fill('Hip circles');
  await plan.getByRole('button', { name: '+ Record set' }).click();
  await plan.getByLabel('Hip circles set 1, Reps').fill('12');
  // The expired session is reported inside an ordinary answer, with the code in the JSON and not
  // as the HTTP status.
  const ended = { message: 'qz_workout', error: 'Login session has expired.', error_code: 403, result: {} };
  // Only the first attempt gets this answer. The later save in this scenario goes through to the
  // service.
  await page.route(SAVE, (route) => route.fulfill({ json: ended }), { times: 1 });
  await button(plan, 'Add Workout').click();
  await expect(page).toHaveURL(/authentication-login/);

  await signInByForm(page, 'owner@example.com');
  // Signing in has to be complete before the next page is loaded, or the navigation could cut it
  // off.
  await expect(page).not.toHaveURL(/authentication-login/);
  await page.goto('/workout-planner');
  // Beginning another new plan is what brings up the offer to restore the one that was cut short.
  await begin();
  await expect(page.getByText('You have unsaved changes to this workout plan')).toBeVisible();
  await button(page, 'Yes').click();
  await expect(plan.getByLabel('Hip circles set 1, Reps')).toHaveValue('12');
  // The restored plan must be as editable as any other. The new exercise is added as the second
  // and takes the focus, while the first one keeps its name.
  await button(plan, '+ Add Exercise').click();
  await expect(plan.getByLabel('Exercise name 2')).toBeFocused();
  await page.keyboard.type('Deep squat');
  // Without an exact match, the label covers the numbered names of all exercises, so this counts
  // them.
  await expect(plan.getByLabel('Exercise name')).toHaveCount(2);
  await expect(plan.getByLabel('Exercise name 1')).toHaveValue('Hip circles');
  await button(plan, 'Add Workout').click();
  await expect(page.getByText('Workout created')).toBeVisible();
  // After a successful save the kept plan must be gone, so this time the editor opens blank and
  // without a question.
  await begin();
  await expect(plan.getByLabel('Workout title')).toHaveValue('');
  await expect(page.getByText('Unsaved workout plan')).toHaveCount(0);
});

test("a trainer changes a client's copy of a plan, including later days", async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openTraining(page);
  // Opens the client's plan from the preview, edits the notes and the first name, and presses
  // "Save". It returns the question that follows while it is still open, so the caller decides how
  // to answer.
  const change = async (notes: string) => {
    await planIn(page).click();
    const preview = page.locator('app-qz-workout-plan-preview-modal');
    await button(preview, 'More').click();
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    const plan = builder(page);
    await plan.getByLabel('Notes for Goblet squat').fill(notes);
    // Without the exact match, "Exercise name 1" would also fit labels such as "Exercise name 1b".
    await plan.getByLabel('Exercise name 1', { exact: true }).fill('Heel slides');
    await button(plan, 'Save').click();
    const question = page.locator('app-update-recurring-workout');
    await expect(question).toContainText('update this workout for Hannah Lindqvist?');
    return question;
  };
  // Exercises that the preview failed to load are loaded again for editing.
  await page.route('**/data/get/workout_exercises/', (route) => route.abort(), { times: 1 });
  const question = await change('Slower from now on');
  // Going back from the question leaves the editor open with its changes, so saving again brings
  // up the same question.
  await button(question, 'Back').click();
  await expect(question).toHaveCount(0);
  await button(builder(page), 'Save').click();
  // The switch extends the change to the later days of the series, and `is_recurring` in the
  // request has to say so.
  await question.getByRole('switch').check();
  const sent = page.waitForRequest(SAVE);
  await button(question, 'Update').click();
  expect((await sent).postData()).toMatch(/"assigned_id":"\d+","is_recurring":1/);
  await expect(page.getByText('Workout saved')).toBeVisible();

  // The next workout of the series has the change too.
  const second = plansIn(page).nth(1);
  // The locator is evaluated at each use, so it still finds the second workout after the page has
  // been loaded anew further down.
  await second.click();
  const preview = page.locator('app-qz-workout-plan-preview-modal');
  await expect(preview.getByText('Slower from now on')).toBeVisible();
  // A renamed exercise has no video, as the library's would show a squat.
  await expect(button(preview, 'How to do Dumbbell bench press')).toBeVisible();
  await expect(button(preview, 'How to do Heel slides')).toHaveCount(0);

  // Changing the plan updates all clients, except those with their own version, who are listed.
  await page.goto('/workout-planner');
  const plan = await openPlan(page, 'Full body A');
  await plan.getByLabel('Notes for Goblet squat').fill('Deeper');
  await button(plan, 'Save').click();
  // Hannah now has her own version, so she is listed but not ticked. Left that way, she must keep
  // her notes and not get "Deeper", which the last check confirms.
  await expect(page.getByRole('checkbox', { name: 'Hannah Lindqvist' })).not.toBeChecked();
  await button(page, 'Save for existing & new assignments').click();
  await expect(page.getByText('Workout saved')).toBeVisible();
  await page.goto('/tabs/dashboard');
  await openTraining(page);
  await second.click();
  await expect(preview.getByText('Slower from now on')).toBeVisible();
});

/** Touches a handle until `end` is called. */
async function hold(page: Page, handle: Locator) {
  // Touches are sent through the browser's DevTools protocol, which lets the finger stay down
  // between calls. Such a session exists only in Chromium.
  const finger: CDPSession = await page.context().newCDPSession(page);
  // The position is measured once, at the start. From then on `y` follows the finger, so a further
  // drag continues from where the last one ended.
  const box = await handle.boundingBox();
  if (!box) throw new Error('There is no handle');
  const x = box.x + box.width / 2;
  let y = box.y + box.height / 2;
  // The end of a touch must be sent without points, as no finger is left on the screen.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd') =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [{ x, y }] });
  await touch('touchStart');
  return {
    drag: async (distance: number) => {
      // The way is divided into ten moves, so the page sees a drag and not a jump: a distance of
      // -60 becomes ten moves of -6.
      for (let step = 0; step < 10; step += 1) {
        y += distance / 10;
        await touch('touchMove');
      }
    },
    end: () => touch('touchEnd'),
  };
}

/** Adds a plan as large as they get: 20 groups of three exercises, each with sets. */
async function addLargePlan(page: Page): Promise<void> {
  const sets = [60, 70, 80].map((kg) => [
    { name: 'kg', value: kg },
    { name: 'Reps', value: 8 },
  ]);
  // Names run from "Exercise 1a" to "Exercise 20c". The number is that of the group at the start,
  // so it still identifies the group after it has been moved.
  const groups = Array.from({ length: 20 }, (_, at) =>
    ['a', 'b', 'c'].map((letter) => ({
      name: `Exercise ${at + 1}${letter}`,
      mode: 'superset',
      exercise_sets: sets,
    })),
  );
  // Groups are stored under their number, counted from 1.
  const exercises = Object.fromEntries(groups.map((group, at) => [at + 1, group]));
  // This function runs inside the page, where the variables here don't exist, so the plan is
  // handed over as an argument. It takes the token from the page's storage, so someone must be
  // signed in.
  await page.evaluate(
    async (plan) => {
      const token = localStorage.getItem('korvanta_token');
      const body = JSON.stringify({ token, qz_workout: plan });
      // Reading the answer to its end makes sure that the service has responded before the plan is
      // looked for.
      await (await fetch('/hapi/data/set/qz_workout/', { method: 'POST', body })).text();
    },
    { qz_workout_name: 'A large plan', exercises },
  );
}

test('groups of a large plan can be moved by touch', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner');
  await addLargePlan(page);
  const plan = await openPlan(page, 'A large plan', 'Other');
  // Gives the current order of the groups by their original numbers. `slice(9)` cuts off "Exercise
  // " and `parseInt` stops at the letter, so a text beginning with "Exercise 3a" gives 3.
  const order = async () =>
    (await plan.locator('.names').allTextContents()).map((names) => parseInt(names.slice(9)));
  const handle = (group: number) => button(plan, `Move Exercise ${group}a`);
  // A place that isn't drawn counts as 0. The checks with `poll` simply measure again.
  const yOf = async (place: Locator) => (await place.boundingBox())?.y ?? 0;

  await handle(3).scrollIntoViewIfNeeded();
  // The handle still moves while the groups above it are being drawn.
  await handle(3).click({ trial: true });
  const before = await yOf(handle(3));
  const held = await hold(page, handle(3));
  // While a group is held, the exercises are hidden and just the names remain, which makes the
  // list short enough to drag through.
  await expect(plan.locator('article').first()).toBeHidden();
  // With the list shortened, 60 pixels up is one place: group 3 passes group 2.
  await held.drag(-60);
  await held.end();
  await expect.poll(async () => (await order()).slice(0, 4)).toEqual([1, 3, 2, 4]);
  await expect(plan.locator('article').first()).toBeVisible();
  await expect(handle(3)).toBeInViewport();
  // The distance from where the finger let go, which is 60 above the old place. If the handle was
  // at 400 and is now at 343, this gives 3. The exercises reappear on release, so the page has to
  // scroll to make up for their height.
  const away = async () => Math.abs((await yOf(handle(3))) - before + 60);
  await expect.poll(away, 'the group stays under the finger').toBeLessThan(12);
  const after = await yOf(handle(3));

  // Holding the finger at the edge scrolls to the end of the list.
  const { height } = page.viewportSize() ?? { height: 800 };
  const last = await hold(page, handle(3));
  // Brings the top of the handle to 130 pixels above the bottom edge. In a window 800 high, with
  // the handle at 300, that is a drag of 370.
  await last.drag(height - 130 - after);
  let top = 0;
  // The old value of `top` is read before the new one is assigned, so this compares two
  // measurements. They are taken a second apart, and being equal means that the scrolling has
  // ended.
  const hasStopped = async () => top === (top = await yOf(plan.locator('.names').first()));
  await expect.poll(hasStopped, { intervals: [1000] }).toBe(true);
  // Letting go earlier would drop the group somewhere on the way and not at the end.
  await last.end();
  await expect.poll(async () => (await order()).at(-1)).toBe(3);
  await expect(handle(3)).toBeInViewport();

  // The button for adding a set stays in place. At the edge of the screen, the test itself would scroll it
  // before each click.
  const more = plan
    .getByRole('article', { name: 'Exercise 9b' })
    .getByRole('button', { name: '+ Record set' });
  await more.evaluate((button) => button.scrollIntoView({ block: 'center' }));
  await more.click();
  // Each exercise of the large plan starts with three sets, so the new one is the fourth.
  await expect(plan.getByLabel('Exercise 9b set 4, kg')).toBeVisible();
  await settle(page);
  // Measured only after the first click has settled, so that just the second click's effect
  // counts.
  const start = await yOf(more);
  await more.click();
  await expect(plan.getByLabel('Exercise 9b set 5, kg')).toBeVisible();
  await settle(page);
  expect(Math.abs((await yOf(more)) - start)).toBeLessThan(3);

  // Touching a handle near the edge without moving must not scroll. Before a click, the test itself would scroll it to the
  // middle.
  const groups = await order();
  // Close to where the held finger made the list scroll before, so a wrong reaction to a resting
  // finger would show here.
  const edge = height - 134;
  await handle(9).evaluate((element) => element.scrollIntoView());
  await settle(page);
  // The wheel scrolls whatever is under the pointer, so the pointer is put over the plan first.
  await page.mouse.move(100, 400);
  // Scrolls by the difference between the two places. With the handle at 100 and the edge at 666,
  // that is -566, which moves the content down by 566.
  await page.mouse.wheel(0, (await yOf(handle(9))) - edge);
  // The wheel call doesn't wait for the scrolling, so the position is polled before the finger
  // goes down.
  await expect.poll(async () => Math.abs((await yOf(handle(9))) - edge)).toBeLessThan(4);
  const resting = await hold(page, handle(9));
  // This is how long the finger rests there. Half a second or less would be a tap.
  await page.waitForTimeout(800);
  await resting.end();
  await expect(plan.locator('article').first()).toBeVisible();
  // Neither the hold nor the release may have changed the order.
  expect(await order()).toEqual(groups);

  await handle(1).focus();
  await page.keyboard.press('ArrowDown');
  await expect.poll(async () => (await order()).slice(0, 2)).toEqual([2, 1]);
  // The focus moves along with the group, so the arrow key can be pressed again to move it
  // further.
  await expect(handle(1)).toBeFocused();
});
