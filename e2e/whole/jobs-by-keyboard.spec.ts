import { newClass, save } from '../../service/testing/events.ts';
import { enter, hear, tabTo, typeInto } from '../by-keyboard.ts';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';
import { OWN_TRAINING } from '../workouts/training.ts';

// Signing in, and the way to a client and back, is in `shell/by-keyboard`.

test('a client books a class by keyboard, and hears each step', async ({ page, signIn, owner }) => {
  await save(owner, newClass({ description: 'Dawn Stretch', date: dayAhead(2), time: '06:15' }));
  await signIn('client@example.com');
  await enter(page, 'Bookings', 'tab');
  await hear(page, 'Bookings');
  await enter(page, 'Classes', 'tab');
  await tabTo(page, 'Dawn Stretch');
  // Others may have the same name.
  await expect(page.locator(':focus')).toHaveAccessibleDescription(/day .*6:15 AM$/);
  await page.keyboard.press('Enter');
  await hear(page, 'Book class');
  await enter(page, 'Confirm booking');
  await hear(page, 'Select a payment option');
  await tabTo(page, 'Use Package', 'radio', 'Shift+Tab');
  await page.keyboard.press('Space');
  await enter(page, 'Confirm booking');
  await hear(page, 'Class booked');
  await hear(page, 'Dawn Stretch');
});

test('an invoice is written by keyboard, and each step is heard', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com', '/finances/invoices');
  await hear(page, 'Invoices');
  await tabTo(page, 'New invoice', 'button', 'Shift+Tab');
  await page.keyboard.press('Enter');
  await hear(page, 'New invoice');
  await enter(page, /^To/);
  await hear(page, 'Select client');
  await tabTo(page, 'Search client', 'searchbox');
  await page.keyboard.type('ben');
  await enter(page, 'Ben Carter');
  await hear(page, 'Ben Carter owes');
  // Without its first part it would be no date.
  const due = page.getByLabel('Due date');
  const day = await due.inputValue();
  await tabTo(page, /^Due date/, 'textbox');
  await page.keyboard.press('Backspace');
  await tabTo(page, /^Issue date/, 'textbox', 'Shift+Tab');
  await hear(page, "The date isn't complete");
  await expect(due).toHaveValue(day);
  await enter(page, 'Add an item');
  await hear(page, 'Add Items');
  await enter(page, /Mobility/, 'checkbox');
  await tabTo(page, 'Add', 'button', 'Shift+Tab');
  await page.keyboard.press('Enter');
  await hear(page, '1 item');
  await hear(page, 'Add an item');
  await enter(page, 'Save');
  await hear(page, 'New invoice has been created');
  const [invoice] = await owner.get('invoice_history');
  expect(invoice).toMatchObject({ client_name: 'Ben Carter' });
});

test('a plan is built by keyboard, and each step is heard', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner/workouts-by-categories/others');
  await hear(page, 'Workout Planner');
  await enter(page, 'Add plan');
  await hear(page, 'Create Workout');
  await enter(page, 'Add Workout');
  await hear(page, 'Please enter all required fields');
  await tabTo(page, 'Workout title', 'textbox', 'Shift+Tab');
  await page.keyboard.type('By keyboard');
  await enter(page, 'Find 1');
  await hear(page, 'Browse exercises');
  await enter(page, 'Ankle rocks');
  await hear(page, 'Find Ankle rocks');
  await enter(page, '+ Record set');
  await hear(page, '1 set');
  await page.keyboard.press('Enter');
  await hear(page, '2 sets');
  // What is removed takes the focus with it: the next one has it then.
  await tabTo(page, 'Remove set 1', 'button', 'Shift+Tab');
  await page.keyboard.press('Enter');
  await hear(page, '1 set');
  await page.keyboard.press('Enter');
  await hear(page, '+ Record set');
  await enter(page, 'Add Workout');
  await hear(page, 'Workout created');
  await hear(page, 'Add plan');
});

test('a workout is recorded by keyboard, and each step is heard', async ({ page, signIn }) => {
  await signIn('client@example.com', OWN_TRAINING);
  await hear(page, 'Workout Plans');
  await enter(page, /^Full body B/);
  await hear(page, 'Full body B');
  await enter(page, 'Start workout');
  await hear(page, 'Exercise 1 of 5');
  await tabTo(page, 'set 1, kg', 'textbox');
  await page.keyboard.press('ControlOrMeta+A');
  await page.keyboard.type('52.5');
  for (const next of ['Exercise 2 of 5', 'Exercise 3 of 5', 'Exercise 4 of 5', 'Exercise 5 of 5']) {
    await enter(page, /^Completed$/);
    await hear(page, next);
  }
  await enter(page, /^Completed$/);
  await hear(page, 'Workout results saved');
  await hear(page, 'Full body B');
  // A plan is done at once as well: its open ring, which had the focus, is no button any more.
  await tabTo(page, 'Complete Full body A', 'button', 'Shift+Tab');
  await page.keyboard.press('Enter');
  await hear(page, 'Workout completed');
  await expect(page.getByRole('button', { name: 'Full body A', exact: true }).first()).toBeFocused();
});

test('the client form is filled in and signed by keyboard, and each step is heard', async ({
  page,
  signIn,
}) => {
  await signIn('aaliyah.brooks@example.com');
  await hear(page, 'Client form');
  await page.keyboard.press('Escape');
  await expect(page.getByRole('alertdialog', { name: 'Fill it in later?' })).toBeFocused();
  await enter(page, 'Go on');
  await enter(page, 'No', 'radio');
  await tabTo(page, /^How often/, 'combobox');
  await page.keyboard.press('ArrowDown');
  await typeInto(page, /^What would you like to reach/, 'Run to work');
  await enter(page, /^My answers are true/, 'checkbox');
  await enter(page, 'Save');
  await hear(page, 'Digital signature is empty');
  await tabTo(page, 'Sign by typing your name', 'textbox', 'Shift+Tab');
  await page.keyboard.type('Aaliyah Brooks');
  await enter(page, 'Save');
  await hear(page, 'Answers were successfully saved');
  await hear(page, 'Dashboard');
});
