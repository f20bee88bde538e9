import type { Page } from '@playwright/test';
import { inMenu, writes } from './writes.ts';

const PLANS = { at: '/nutrition-planner', sends: 'nutrition_plan', form: 'app-nutrition-details-modal' };
const food = (name: string) => (page: Page) =>
  page.locator('app-custom-foods').getByRole('button', { name, exact: true });
const OWN = {
  at: '/nutrition-planner',
  sends: 'custom_food_item',
  to: [
    'New nutrition plan',
    (page: Page) => page.getByRole('button', { name: '+ Food' }).first(),
    'My custom foods',
  ],
  form: 'app-nutrition-custom-food-form-modal',
};
const DAY = {
  at: '/nutrition?client=client@example.com',
  to: [(page: Page) => page.getByRole('button', { name: /^Lean and strong/ }).first(), 'More'],
};

writes({
  'a new nutrition plan': { ...PLANS, to: ['New nutrition plan'], fill: { Name: 'Light' }, taps: ['Save'] },
  'a changed nutrition plan': {
    ...PLANS,
    to: [/^Vegetarian/, 'Edit nutrition plan'],
    fill: { 'Description (optional)': 'For a while' },
    taps: ['Save'],
  },
  "a client's changed nutrition plan": {
    ...PLANS,
    ...DAY,
    to: [...DAY.to, inMenu('Edit')],
    fill: { 'Description (optional)': 'For a while' },
    taps: ['Save', 'Update'],
  },
  "another day for a client's nutrition plan": {
    ...DAY,
    sends: 'shift_training_item',
    to: [...DAY.to, inMenu('Shift assigned date')],
    form: 'app-shift-assigned-date-nutrition-modal',
    fill: { 'Assigned date': '2030-01-15' },
    taps: ['Save'],
  },
  'a new custom food': {
    ...OWN,
    to: [...OWN.to, 'New custom food'],
    fill: { Name: 'Shake', 'Calories(Kcal)': '52' },
    taps: ['Save'],
  },
  'a changed custom food': {
    ...OWN,
    to: [...OWN.to, food('Harbour protein balls'), inMenu('Edit')],
    fill: { 'Calories(Kcal)': '110' },
    taps: ['Save'],
  },
  'a deleted custom food': {
    ...OWN,
    form: 'app-custom-foods',
    taps: [food('Harbour protein balls'), inMenu('Delete'), 'OK'],
  },
});
