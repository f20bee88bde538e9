/*
 * Checks how a trainer finds, creates, edits and deletes exercises, and how a client watches their
 * videos. Newer and older exercises open in different dialogs, so the tests for them use different
 * locators. Where a test needs data that the page doesn't create, it stores it through owner, and
 * it reads results back the same way when the page can't show them. Checks that something is
 * absent come after a check that its surroundings have loaded.
 */
import { expect, test } from '../test.ts';
import { OWN_TRAINING, planIn } from './training.ts';

test('a trainer searches exercises, and creates and deletes one', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com', '/workout-planner');
  const list = page.locator('app-workout-exercises');
  await expect(list.locator('.row').first()).toContainText('Banded hip hinge');
  await list.getByRole('searchbox').fill('goblet');
  // An array makes the check cover the whole list: exactly one row, with this text.
  await expect(list.locator('.row')).toHaveText([/Goblet squat/]);
  await list.getByText('Goblet squat').click();
  const preview = page.locator('app-workout-exercise-details-modal');
  await expect(preview).toContainText('Quadriceps, Glutes');
  // This exercise can't be edited, unlike the one created below. Its muscles are checked first, so
  // the button isn't missing just because the dialog is still loading.
  await expect(preview.getByRole('button', { name: 'Edit exercise' })).toHaveCount(0);
  await preview.getByRole('button', { name: 'Back' }).click();

  await list.getByRole('button', { name: 'Add exercise' }).click();
  const editor = page.locator('app-exercise-editor');
  // Inside the editor, this button submits the form. Sent empty, it marks three fields as wrong.
  await editor.getByRole('button', { name: 'Add exercise' }).click();
  await expect(editor.locator('.wrong')).toHaveCount(3);
  // The ampersand has to come through saving and display unchanged, as the list is searched for
  // the same text.
  await editor.getByLabel('Exercise Name').fill('Goblet hold & press');
  await editor.getByLabel('link').fill('www.site.org/hold');
  await editor.getByLabel('Instructions').fill('Hold it.');
  await editor.getByRole('button', { name: 'Primary Muscles' }).click();
  const options = page.locator('app-exercise-selection-fields-modal');
  await options.getByRole('checkbox', { name: 'Glutes' }).check();
  await options.getByRole('checkbox', { name: 'Abdominals' }).check();
  await options.getByRole('button', { name: 'Back' }).click();
  // The muscles are listed as they were ticked, not by the alphabet.
  await expect(editor).toContainText('Glutes, Abdominals');
  await editor.getByRole('button', { name: 'Add exercise' }).click();
  await expect(page.getByText('Exercise created')).toBeVisible();

  // The new exercise is visible, as the search has been cleared.
  await expect(list.getByRole('searchbox')).toHaveValue('');
  await list.getByText('Goblet hold & press').click();
  await expect(preview).toContainText('Glutes, Abdominals');
  const name = 'Goblet hold & press';
  // Takes the id from the first result, so the search must find the new exercise.
  const [{ id: exercise_id }] = await owner.get('qzexercises', { get_params: { search_term: name } });
  const exercises = { 1: [{ name, exercise_id }] };
  // A plan that uses the exercise is stored while its preview is already open. Deleting it must
  // then name that plan in the question.
  await owner.set('qz_workout', { qz_workout_name: 'Holds', exercises });
  await preview.getByRole('button', { name: 'Edit exercise' }).click();
  await editor.getByRole('button', { name: 'Delete exercise' }).click();
  await expect(page.getByText('It is used in Holds. There, its name will stay')).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText('Exercise has been removed')).toBeVisible();
  await expect(list.getByText('Goblet hold & press')).toHaveCount(0);
});

test('an exercise keeps its options if saved before they load', async ({ page, signIn, owner }) => {
  const exercise = { name: 'Goblet hold', qz_video_url: 'www.site.org/hold', description: 'Hold it.' };
  await owner.set('qzexercise', { ...exercise, qz_primary_muscles: ['Glutes'] });
  const options = '**/data/get/static_data/';
  // Set before signing in, so that no request for the options can succeed before the editor opens.
  await page.route(options, (route) => route.abort());
  await signIn('owner@example.com', '/workout-planner');
  await page.getByText('Goblet hold').click();
  await page.getByRole('button', { name: 'Edit exercise' }).click();
  const editor = page.locator('app-exercise-editor');
  await expect(editor.getByText('Unable to load the options.')).toBeVisible();
  await editor.getByLabel('Instructions').fill('Hold it longer.');
  // The options can be loaded again from here on, before the changes are saved.
  await page.unroute(options);
  await editor.getByRole('button', { name: 'Back' }).click();
  // Going back with a changed field asks a question, and 'Yes' saves.
  await page.getByRole('button', { name: 'Yes', exact: true }).click();
  await expect(page.getByText('Exercise saved')).toBeVisible();
  const [stored] = await owner.get('qzexercises', { get_params: { search_term: 'Goblet hold' } });
  // The muscles come back as JSON text, although they were sent as an array. An editor that saved
  // its empty options would have lost 'Glutes'.
  expect(stored).toMatchObject({ description: 'Hold it longer.', qz_primary_muscles: '["Glutes"]' });
});

test('a trainer edits an older exercise, adds a video and deletes it', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner');
  const list = page.locator('app-workout-exercises');
  await list.getByText('Banded hip hinge').click();
  const details = page.locator('app-exercise-details-modal');
  await expect(details).toContainText('Main Muscle Worked');
  await expect(details).toContainText('Glutes');
  await details.getByRole('button', { name: 'Edit exercise' }).click();
  const form = page.locator('app-custom-exercise-form');
  await form.getByText('or set your own custom video link').click();
  await page.getByRole('textbox', { name: 'Video link' }).fill('www.site.org/hinge');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(form).toContainText('www.site.org/hinge');
  await form.getByRole('button', { name: 'BODY PART' }).click();
  // 'Back' is a body part here, not the button that closes a dialog. The details show it as the
  // first definition below.
  await page.locator('app-exercise-category-selection-modal').getByText('Back', { exact: true }).click();
  await form.getByLabel('Name').fill('Banded hinge');
  await form.getByRole('button', { name: 'Update Custom Exercises' }).click();
  await expect(page.getByText('Custom exercise has been updated')).toBeVisible();
  // The old name, 'Banded hip hinge', doesn't contain this text, so a match proves the renaming.
  await list.getByText('Banded hinge').click();
  await expect(details.getByRole('definition').first()).toHaveText('Back');
  await details.getByRole('button', { name: 'Delete exercise' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(list.getByText('Banded hinge')).toHaveCount(0);
  // Another exercise is still listed, so the deleted one isn't missing merely because the list is
  // empty.
  await expect(list.getByText('Wall sit with ball squeeze')).toBeVisible();
});

test("clients can watch the trainer's own video until the business hides it", async ({
  page,
  signIn,
  owner,
}) => {
  const [{ id: exercise_id }] = await owner.get('exercises', { search: 'goblet squat' });
  await owner.set('manage_exercise_video', { mode: 'edit', exercise_id, video_link: 'www.site.org/squat' });
  // The video opens in a new tab, which a route on this page alone wouldn't cover. Answering here
  // also keeps the test off the network.
  await page.context().route('https://www.site.org/**', (route) => route.fulfill({ body: 'Squat' }));
  await signIn('client@example.com', OWN_TRAINING);
  await planIn(page).click();
  const details = page.locator('app-workout-exercise-details-modal');
  const watch = details.getByRole('button', { name: 'WATCH EXERCISE VIDEO' });
  const open = () => page.getByRole('button', { name: 'How to do Goblet squat' }).click();
  await open();
  const video = page.context().waitForEvent('page');
  await watch.click();
  // The link was stored without a scheme, and the page opens it with https.
  expect((await video).url()).toBe('https://www.site.org/squat');
  await details.getByRole('button', { name: 'Back' }).click();

  // The page isn't reloaded after this change. Closing the details and opening them again must be
  // enough to hide the button.
  await owner.set('settings', { mode: 'watch-exercise-video', hide_watch_exercise_video: 1 });
  await open();
  // Waits for the details to load, as the button would also be missing before that.
  await expect(details.getByRole('heading', { name: 'Instructions' })).toBeVisible();
  await expect(watch).toHaveCount(0);
});
