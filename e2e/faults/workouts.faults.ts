/*
 * Hands `writes` the changes to exercises, workout plans and records of workouts. The constants
 * fall into groups by starting point: the exercise planner, the client's own training, one
 * client's training as the business sees it, and the library of plans. Small functions give the
 * locators that plain text can't pin down, and the cases mix them into their paths and taps. Where
 * a case spreads a base and then sets `to`, it either replaces the path or repeats the base's
 * steps first.
 */
import type { Page } from '@playwright/test';
import { OWN_TRAINING, openPlans, openTraining, planIn } from '../workouts/training.ts';
import { inMenu, writes } from './writes.ts';

const PLANNER = ['Clients', 'Workout Planner'];
/**
 * Looks only inside the list of exercises, and the text may be just part of what a row shows.
 */
const row = (name: string) => (page: Page) => page.locator('app-workout-exercises').getByText(name);

const NEW_EXERCISE = {
  sends: 'qzexercise',
  to: [...PLANNER, 'Add exercise'],
  form: 'app-exercise-editor',
};
/**
 * Keeps the form and request of a new exercise but replaces the path, which now leads to an
 * existing row. The case that removes the exercise also replaces `sends`.
 */
const EXERCISE = { ...NEW_EXERCISE, to: [...PLANNER, row('Sled push, 20'), 'Edit exercise'] };
const CUSTOM = {
  sends: 'custom_exercise',
  to: [...PLANNER, row('Banded hip hinge'), 'Edit exercise'],
  form: 'app-custom-exercise-form',
};

/**
 * Sets `who`, so these cases act as the client on their own training, whereas CLIENT below reaches
 * a client's training through `openTraining` and sets no `who`.
 */
const TRAINING = { who: 'client@example.com', at: OWN_TRAINING };
/**
 * Leaves out the second argument of `planIn`, while the helpers below name the entry they want.
 */
const plan = (page: Page) => planIn(page);
const CLIENT = { open: (page: Page) => openTraining(page), form: 'app-workout-days' };
const unscheduled = (page: Page) => planIn(page, 'Hotel room, 20 minutes');
const restDay = (page: Page) => planIn(page, 'Rest day');
/**
 * Two cases share this journey and differ only in `sends`, as completing the last step involves
 * both requests. The three 'Next exercise' taps have to match the length of the plan: with another
 * exercise in it, the path would stop short of the last step.
 */
const LAST_STEP = {
  ...TRAINING,
  to: [plan, 'Start workout', 'Next exercise', 'Next exercise', 'Next exercise'],
  form: 'app-qz-client-workout-step-record',
  fill: { 'Overall workout summary notes': 'Tired' },
  taps: ['Completed'],
};
/**
 * `first()` picks the topmost row of the history, so the cases that change or remove a record
 * depend on there being at least one.
 */
const record = (page: Page) => page.locator('app-workout-history .row').first();
const more = (page: Page) => page.locator('app-qz-workout-record').getByLabel('More');

const PLANS = { at: '/workout-planner', open: (page: Page) => openPlans(page) };
/**
 * The path has a single step, and cases reuse it as `...LIBRARY_PLAN.to` before adding their own,
 * such as 'Edit workout' or 'More'.
 */
const LIBRARY_PLAN = { ...PLANS, to: ['Full body A'] };
const OLDER_PLAN = { ...PLANS, to: ['Classic three-day split: push'] };
/**
 * The path is written out again with the older plan's step first, because setting `to` after a
 * spread would otherwise drop it.
 */
const OLDER_EDITOR = {
  ...OLDER_PLAN,
  sends: 'workout',
  to: [...OLDER_PLAN.to, 'Edit workout'],
  form: 'app-workout-edit-modal',
};
/** The plan below has the same button. */
const saveExercise = (page: Page) =>
  page.locator('app-exercise-edit-modal').getByRole('button', { name: 'Save' });
/**
 * The menu items 'Edit' and 'Remove' are tapped after this title, so both cases act on whichever
 * exercise comes first in the plan.
 */
const firstExercise = (page: Page) => page.locator('app-workout-edit-modal .exercises .row-title').first();

/**
 * Serves for a new plan as well as a changed one, since both use the same form and request; the
 * path decides which of them it is.
 */
const BUILDER = { ...PLANS, sends: 'qz_workout', form: 'app-qz-workout-plan-create-modal' };

// Dates such as 2030-03-04 are fixed, so these cases fill in the same day whenever they run. The
// case for a workout completed as planned has no path: its only tap is the button beside the plan.
writes({
  'a new plan': {
    ...BUILDER,
    adds: true,
    to: ['Add plan'],
    fill: { 'Workout title': 'Beginners', 'Exercise name 1': 'Squat', 'Notes for Squat': 'Slow.' },
    taps: ['Add Workout'],
  },
  'a changed plan': {
    ...BUILDER,
    to: [...LIBRARY_PLAN.to, 'Edit workout'],
    fill: { 'Starting notes': 'Slower today.' },
    elsewhere: { 'Notes for Goblet squat': 'Deep.' },
    taps: ['Save', 'Save for new assignments only'],
  },
  'a plan removed from the library': {
    ...PLANS,
    sends: 'workout',
    form: 'app-workout-plan-listing',
    taps: ['Full body A', 'More', inMenu('Remove'), 'Remove workout plan'],
  },
  'a changed older plan': {
    ...OLDER_EDITOR,
    to: [/^Classic three-day split: push/, 'Edit workout'],
    fill: { 'Workout name': 'Classic three-day split: push' },
    elsewhere: {},
    taps: ['Save'],
  },
  'an exercise of an older plan': { ...OLDER_EDITOR, taps: [firstExercise, inMenu('Edit'), saveExercise] },
  'an exercise removed from an older plan': {
    ...OLDER_EDITOR,
    taps: [firstExercise, inMenu('Remove'), 'OK'],
  },
  'the clients of an older plan': {
    ...OLDER_PLAN,
    sends: 'assign_workout',
    to: [...OLDER_PLAN.to, 'Assign to client'],
    form: 'app-legacy-workout-assign-client-modal',
    fill: { Monday: true },
    taps: ['Save'],
  },
  'a recorded older workout': {
    ...TRAINING,
    sends: 'set_record_workout',
    to: [(page) => planIn(page, 'Bootcamp in the park'), 'Start workout'],
    form: 'app-workout-record',
    fill: { 'set 1 done': true },
    taps: ['Save recorded workout'],
  },
  'a new exercise': {
    ...NEW_EXERCISE,
    adds: true,
    fill: {
      'Exercise Name': 'Sled pull',
      'YouTube, Vimeo or Brighteon link': 'www.site.org/pull',
      Instructions: 'Pull.',
    },
    taps: ['Add exercise'],
  },
  'a changed exercise': {
    ...EXERCISE,
    fill: { Instructions: 'Push.' },
    elsewhere: { 'YouTube, Vimeo or Brighteon link': 'www.site.org/sled' },
    taps: ['Save exercise'],
  },
  'a removed exercise': { ...EXERCISE, sends: 'custom_exercise', taps: ['Delete exercise', 'OK'] },
  'a changed custom exercise': {
    ...CUSTOM,
    fill: { Equipment: 'Long band' },
    elsewhere: { Level: 'Hard' },
    taps: ['Update Custom Exercises'],
  },
  "an exercise's own video": {
    ...CUSTOM,
    sends: 'manage_exercise_video',
    to: [...CUSTOM.to, 'or set your own custom video link'],
    form: 'app-exercise-video-link',
    fill: { 'Video link': 'www.site.org/v' },
    taps: ['Save'],
  },
  'a recorded workout': { ...LAST_STEP, sends: 'set_record_workout' },
  'the exercises of a recorded workout': { ...LAST_STEP, sends: 'complete_ex_data' },
  'a changed record': {
    ...TRAINING,
    sends: 'set_record_workout',
    to: [plan, 'Workout Graph', record, more, inMenu('Edit')],
    form: 'app-qz-workout-record',
    fill: { 'Summary notes': 'Tired' },
    taps: ['Save recorded workout'],
  },
  'an undone completion': {
    ...TRAINING,
    sends: 'undo_workout_completion',
    to: [
      'Past',
      (page) =>
        page
          .locator('app-workout-days .row', { has: page.getByRole('img', { name: 'Completed' }) })
          .getByRole('button', { name: 'Full body A' })
          .first(),
    ],
    form: 'app-qz-workout-plan-preview-modal',
    taps: ['More', inMenu('Undo completed workout'), 'Remove'],
  },
  'a removed record': {
    ...TRAINING,
    sends: 'delete_workout_history_details',
    to: [plan, 'Workout Graph'],
    form: 'app-workout-history',
    taps: [record, more, inMenu('Remove'), 'Yes'],
  },
  'a plan for clients': {
    ...LIBRARY_PLAN,
    sends: 'workout_recurring',
    adds: true,
    to: [...LIBRARY_PLAN.to, 'Assign to client'],
    form: 'app-workout-assign-client-modal',
    fill: { 'Start date': '2030-03-04' },
    // Clients are chosen in a separate list with a 'Save' button of its own, which is why the
    // lookups start from the page and not from the form. That 'Save' is scoped to the list, so it
    // isn't mistaken for the one in `taps` that sends the plan.
    also: async (form, page) => {
      // Finds the opener only while no client is chosen, because the label includes the count.
      await form.getByText('0 clients selected').click();
      const clients = page.locator('app-client-selection-component');
      // `check` leaves a ticked box ticked, where a click would clear it again.
      await clients.getByRole('checkbox').first().check();
      await clients.getByRole('button', { name: 'Save' }).click();
    },
    taps: ['Save'],
  },
  'a copied plan': {
    ...LIBRARY_PLAN,
    sends: 'workout_duplicate',
    adds: true,
    to: [...LIBRARY_PLAN.to, 'More', inMenu('Duplicate')],
    form: 'app-workout-duplicate-modal',
    fill: { Name: 'Full body C' },
    taps: ['Save'],
  },
  'a plan moved to another day': {
    ...CLIENT,
    sends: 'shift_training_item',
    to: [plan, 'More', inMenu('Shift assigned date')],
    form: 'app-shift-workout-assigned-date-modal',
    fill: { 'Assigned date': '2030-03-04' },
    taps: ['Save'],
  },
  'a workout completed as planned': {
    done: /already been recorded/,
    ...TRAINING,
    sends: 'instant_workout_complete',
    form: 'app-workout-days',
    taps: [(page) => planIn(page, 'Complete Full body A')],
  },
  'a plan for one client': {
    ...CLIENT,
    sends: 'workout_recurring',
    adds: true,
    to: ['Add', inMenu('Add Workout Plan')],
    form: 'app-assign-workout-plan',
    fill: { 'Start date': '2030-03-04' },
    // The plan is picked in three steps that depend on each other: open the picker, choose
    // 'Strength', then choose the plan from the list that follows. The last two are looked up from
    // the page, as they have elements of their own.
    also: async (form, page) => {
      await form.getByText('Select workout...').click();
      await page.locator('app-workout-selection').getByText('Strength').click();
      await page.locator('app-plain-list-modal').getByRole('button', { name: 'Full body B' }).click();
    },
    taps: ['Save'],
  },
  'an archived plan': {
    ...CLIENT,
    sends: 'manage_workout',
    to: ['Unscheduled'],
    taps: [unscheduled, 'More', inMenu('Move to Archived'), 'Yes'],
  },
  'a plan removed from a client': {
    ...CLIENT,
    sends: 'delete_training_item',
    taps: [plan, 'More', inMenu('Remove/Unassign Workout'), 'Remove'],
  },
  'an emailed plan': {
    ...CLIENT,
    sends: 'manage_workout',
    adds: true,
    to: ['Unscheduled', unscheduled, 'More', inMenu('Email'), 'Preview email'],
    form: 'app-workout-email-to-client-modal',
    taps: ['Send Email'],
  },
  'a rest day': {
    ...CLIENT,
    sends: 'training_rest_day',
    to: ['Add', inMenu('Add Rest Day')],
    form: 'app-add-rest-day-modal',
    fill: { Date: '2030-03-04' },
    taps: ['Add'],
  },
  'a removed rest day': { ...CLIENT, sends: 'training_rest_day', taps: [restDay, inMenu('Remove')] },
});
