/*
 * Hands `writes` the changes to workout programs, both in the business's library and as assigned
 * to a client. Library cases start from an address with the tab in its query, while client cases
 * start from a function that opens the client's training and then the tab. Both kinds use the
 * program 'Strong start', so a rename in the test data affects cases on either side.
 */
import type { Page } from '@playwright/test';
import { openTraining } from '../workouts/training.ts';
import { inMenu, writes } from './writes.ts';

const LIBRARY = { at: '/workout-planner?tab=programs', form: 'app-workout-programs' };
const EDITOR = { ...LIBRARY, sends: 'workout_program', form: 'app-workout-program-details-modal' };
/**
 * The tab belongs to the training page, so `openTraining` has to finish before the tab is clicked.
 */
const CLIENT = {
  open: async (page: Page) => {
    await openTraining(page);
    await page.getByRole('tab', { name: 'Assigned Programs' }).click();
  },
  form: 'app-assigned-programs',
};
/**
 * Searches only within the assigned programs, so a button with the same name elsewhere on the page
 * can't be picked.
 */
const program = (name: string) => (page: Page) =>
  page.locator('app-assigned-programs').getByRole('button', { name });

writes({
  'a new program': {
    ...EDITOR,
    adds: true,
    to: ['Add program'],
    fill: { Name: 'Strong back', Description: 'With a band.' },
    taps: ['Create Program'],
  },
  'a changed program': {
    ...EDITOR,
    to: ['Strong start', 'Day 2', inMenu('Add rest day')],
    fill: { Description: 'With a band.' },
    elsewhere: { Name: 'Strong start' },
    taps: ['Save'],
  },
  'a program removed from the library': {
    ...LIBRARY,
    sends: 'workout_program',
    taps: ['Strong start', 'Actions', inMenu('Remove'), 'Yes'],
  },
  'a program for a client': {
    ...CLIENT,
    sends: 'workout_program_assign_clients',
    adds: true,
    to: ['Assign program', 'Strong start'],
    form: 'app-assign-new-program-modal',
    fill: { 'Start Date': '2027-03-01' },
    taps: ['Assign Program'],
  },
  'a program archived for one of its clients': {
    ...LIBRARY,
    sends: 'workout_program_archive',
    to: ['Strong start', 'Actions', inMenu('Assigned Clients: 1')],
    form: 'app-workout-program-assigned-clients-modal',
    taps: [/^DO Daniel Okafor/, inMenu('Archive'), 'Yes'],
  },
  'an archived program': {
    ...CLIENT,
    sends: 'workout_program_archive',
    taps: [program('Looser hips'), inMenu('Move to Archived'), 'OK'],
  },
  'a program removed from a client': {
    ...CLIENT,
    sends: 'workout_program_assign',
    to: ['Archived'],
    taps: [program('Strong start'), inMenu('Remove'), 'OK'],
  },
});
