/*
 * Covers nutrition plans in the library, plans assigned to clients, and custom foods. PLANS, OWN,
 * LIBRARY and CLIENT hold the starting points, and cases spread one of them and override what
 * differs. A client's plan is reached by opening their nutrition days and finding the day by its
 * plan name, while library plans are opened from the planner.
 */
import type { Page } from '@playwright/test';
import { dayWith, openNutrition } from '../nutrition/days.ts';
import { inMenu, writes } from './writes.ts';

/**
 * Used for a client's own plan as well, where at is set to undefined so that the planner address
 * gives way to the open step.
 */
const PLANS = { at: '/nutrition-planner', sends: 'nutrition_plan', form: 'app-nutrition-details-modal' };
/**
 * Exact matching counts for strings alone and is ignored for regular expressions. So food('Harbour
 * protein balls') needs the full name, while the pattern in the edit case accepts anything that
 * starts with it.
 */
const food = (name: string | RegExp) => (page: Page) =>
  page.locator('app-custom-foods').getByRole('button', { name, exact: true });
/**
 * Custom foods are reached by starting a new plan and opening its food picker, so a plan form is
 * open underneath in these cases. The delete case swaps the form for the list itself.
 */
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
/**
 * The removal case uses this route as the start of its taps, with the planner as the form, while
 * the others go there before their form opens.
 */
const LIBRARY = { at: '/nutrition-planner', to: [/^Vegetarian/] };
const CLIENT = { open: (page: Page) => openNutrition(page), form: 'app-nutrition-days' };
/**
 * Finds the day by the name of its plan, so the text has to match a plan that the client already
 * has.
 */
const today = (page: Page) => dayWith(page, 'Lean and strong, 2,000 kcal');

writes({
  'a new nutrition plan': {
    ...PLANS,
    adds: true,
    to: ['New nutrition plan'],
    fill: { Name: 'Light' },
    taps: ['Save'],
  },
  'a changed nutrition plan': {
    ...PLANS,
    to: [/^Vegetarian/, 'Edit nutrition plan'],
    fill: { 'Description (optional)': 'For a while' },
    elsewhere: { Name: 'Vegetarian, light' },
    taps: ['Save', 'Save for new assignments only'],
  },
  "a client's changed nutrition plan": {
    ...PLANS,
    at: undefined,
    open: CLIENT.open,
    to: [today, 'More', inMenu('Edit')],
    fill: { 'Description (optional)': 'For a while' },
    elsewhere: { 'Target CARBS': '180' },
    taps: ['Save', 'Update'],
  },
  "a client's nutrition plan moved to another day": {
    ...CLIENT,
    sends: 'shift_training_item',
    to: [today, 'More', inMenu('Shift assigned date')],
    form: 'app-shift-assigned-date-nutrition-modal',
    fill: { 'Assigned date': '2030-01-15' },
    taps: ['Save'],
  },
  "a client's removed nutrition plan": {
    ...CLIENT,
    sends: 'delete_training_item',
    taps: [today, 'More', inMenu('Remove'), 'Remove'],
  },
  'a nutrition plan for one client': {
    ...CLIENT,
    sends: 'nutrition_recurring',
    adds: true,
    to: ['Assign nutrition plan'],
    form: 'app-assign-nutrition',
    // Repeat is turned off before the plan is chosen, and uncheck has no effect if it is off
    // already. The plan is then picked from a selection that is looked up on the page.
    also: async (form, page) => {
      await form.getByRole('switch', { name: 'Repeat' }).uncheck();
      await form.getByText('Select nutrition...').click();
      await page.locator('app-nutrition-selection').getByText('Muscle gain').click();
    },
    taps: ['Save'],
  },
  'a nutrition plan for clients': {
    ...LIBRARY,
    sends: 'nutrition_recurring',
    adds: true,
    to: [...LIBRARY.to, 'Assign to client'],
    form: 'app-nutrition-assign-client-modal',
    fill: { 'Start date': '2030-03-04' },
    // The label '0 clients selected' is what opens the client list, so this works only while
    // nobody has been chosen yet.
    also: async (form, page) => {
      await form.getByRole('switch', { name: 'Repeat' }).uncheck();
      await form.getByText('0 clients selected').click();
      const clients = page.locator('app-client-selection-component');
      await clients.getByRole('checkbox').first().check();
      // Looked up inside the client list, since the assignment has a 'Save' of its own that is
      // tapped afterwards.
      await clients.getByRole('button', { name: 'Save' }).click();
    },
    taps: ['Save'],
  },
  'a copied nutrition plan': {
    ...LIBRARY,
    sends: 'nutrition_plan_duplicate',
    adds: true,
    to: [...LIBRARY.to, 'More', inMenu('Duplicate')],
    form: 'app-nutrition-duplicate-modal',
    fill: { Name: 'Vegan' },
    taps: ['Duplicate nutrition plan'],
  },
  'a removed nutrition plan': {
    at: LIBRARY.at,
    sends: 'nutrition_plan',
    form: 'app-nutrition-planner',
    taps: [...LIBRARY.to, 'More', inMenu('Remove'), 'Remove forever'],
  },
  'a new custom food': {
    ...OWN,
    adds: true,
    to: [...OWN.to, 'New custom food'],
    fill: { Name: 'Shake', 'Calories(Kcal)': '52' },
    taps: ['Save'],
  },
  'a changed custom food': {
    ...OWN,
    to: [...OWN.to, food(/^Harbour protein balls/), inMenu('Edit')],
    fill: { 'Calories(Kcal)': '110' },
    elsewhere: { Name: 'Harbour protein balls, soft' },
    taps: ['Save'],
  },
  'a deleted custom food': {
    ...OWN,
    form: 'app-custom-foods',
    taps: [food('Harbour protein balls'), inMenu('Delete'), 'OK'],
  },
});
