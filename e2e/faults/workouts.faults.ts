import type { Page } from '@playwright/test';
import { writes } from './writes.ts';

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

writes({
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
});
