import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const PLANNER = ['Clients', 'Workout Planner'];
const row = (name: string) => (page: Page) => page.locator('app-workout-exercises').getByText(name);

const NEW_EXERCISE = {
  sends: 'qzexercise',
  to: [...PLANNER, 'Add exercise'],
  form: 'app-exercise-editor',
};
const EXERCISE = { ...NEW_EXERCISE, to: [...PLANNER, row('Sled push, 20'), 'Edit exercise'] };
const CUSTOM = {
  sends: 'custom_exercise',
  to: [...PLANNER, row('Banded hip hinge'), 'Edit exercise'],
  form: 'app-custom-exercise-form',
};

const TRAINING = { who: 'client@example.com', at: '/training' };
const plan = (page: Page) => page.locator('app-training .row', { hasText: 'Full body A' }).first();
const LAST_STEP = {
  ...TRAINING,
  to: [plan, 'Start workout', 'Next exercise', 'Next exercise', 'Next exercise'],
  form: 'app-qz-client-workout-step-record',
  fill: { 'Overall workout summary notes': 'Tired' },
  taps: ['Completed'],
};
const record = (page: Page) => page.locator('app-workout-history .row').first();
const more = (page: Page) => page.locator('app-qz-workout-record').getByLabel('More');

const LIBRARY_PLAN = {
  at: '/workout-planner',
  to: ['Plans', (page: Page) => page.locator('app-workout-plans').getByText('Full body A', { exact: true })],
};

const OLDER_PLAN = {
  at: '/workout-planner',
  to: ['Plans', (page: Page) => page.locator('app-workout-plans').getByText('Classic three-day split: push')],
};
const OLDER_EDITOR = {
  ...OLDER_PLAN,
  sends: 'workout',
  to: [...OLDER_PLAN.to, 'Edit workout'],
  form: 'app-workout-edit-modal',
};
const firstExercise = (page: Page) => page.locator('app-workout-edit-modal .exercises .row-title').first();

const BUILDER = { sends: 'qz_workout', at: '/workout-planner', form: 'app-qz-workout-plan-create-modal' };

writes({
  'a new plan': {
    ...BUILDER,
    to: ['Plans', 'Add plan'],
    fill: { 'Workout title': 'Beginners', 'Exercise name 1': 'Squat', 'Notes on Squat': 'Slow.' },
    taps: ['Add Workout'],
  },
  'a changed plan': {
    ...BUILDER,
    to: [...LIBRARY_PLAN.to, 'Edit workout'],
    fill: { 'Notes on Goblet squat': 'Slower.' },
    taps: ['Save', 'Save for new assignments only'],
  },
  'a changed older plan': { ...OLDER_EDITOR, fill: { 'Workout name': 'Push' }, taps: ['Save'] },
  'an exercise of an older plan': { ...OLDER_EDITOR, taps: [firstExercise, inMenu('Edit'), 'Save'] },
  'an exercise that leaves an older plan': {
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
    to: [(page) => page.locator('app-training').getByText('Boot camp in the park'), 'Start workout'],
    form: 'app-workout-record',
    fill: { 'set 1 done': true },
    taps: ['Save recorded workout'],
  },
  'a new exercise': {
    ...NEW_EXERCISE,
    fill: {
      'Exercise Name': 'Sled pull',
      'YouTube, Vimeo or Brighteon link': 'www.site.org/pull',
      Instructions: 'Pull.',
    },
    taps: ['Add exercise'],
  },
  'a changed exercise': { ...EXERCISE, fill: { Instructions: 'Push.' }, taps: ['Save exercise'] },
  'a removed exercise': { ...EXERCISE, sends: 'custom_exercise', taps: ['Delete exercise', 'OK'] },
  'a changed custom exercise': {
    ...CUSTOM,
    fill: { Equipment: 'Long band' },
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
  'what became of its exercises': { ...LAST_STEP, sends: 'complete_ex_data' },
  'a changed record': {
    ...TRAINING,
    sends: 'set_record_workout',
    to: [plan, 'Workout Graph', record, more, inMenu('Edit')],
    form: 'app-qz-workout-record',
    fill: { 'Summary notes': 'Tired' },
    taps: ['Save recorded workout'],
  },
  'a completion that is taken back': {
    ...TRAINING,
    sends: 'undo_workout_completion',
    to: [(page) => page.locator('app-training .row', { hasText: /^\s*Full body A.*done/ }).first()],
    form: 'app-qz-workout-plan-preview-modal',
    taps: ['More', inMenu('Undo completed workout')],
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
    also: async (form, page) => {
      await form.getByText('0 clients selected').click();
      const clients = page.locator('app-client-selection-component');
      await clients.getByRole('checkbox').first().check();
      await clients.getByRole('button', { name: 'Save' }).click();
    },
    taps: ['Save'],
  },
  "a plan's copy": {
    ...LIBRARY_PLAN,
    sends: 'workout_duplicate',
    to: [...LIBRARY_PLAN.to, 'More', inMenu('Duplicate')],
    form: 'app-workout-duplicate-modal',
    fill: { Name: 'Full body C' },
    taps: ['Save'],
  },
  'another day for a plan': {
    at: '/assigning',
    sends: 'shift_training_item',
    open: async (page) => {
      await page.getByRole('heading', { name: 'Assigning' }).waitFor();
      await page.evaluate("void shift('client@example.com')");
    },
    form: 'app-shift-workout-assigned-date-modal',
    fill: { 'Assigned date': '2030-03-04' },
    taps: ['Save'],
  },
});
