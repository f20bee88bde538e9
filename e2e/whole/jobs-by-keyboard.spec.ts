/*
 * Does five jobs with the keyboard alone: booking a class, writing an invoice, building a workout
 * plan, recording a workout and signing the client form. The steps of a test share one focus: each
 * starts where the last one left it, so a step that is moved or left out can send the next in the
 * wrong direction. Waiting for an announcement keeps the keys in step with the app and proves that
 * a screen reader would hear the change.
 */
import { newClass, save } from '../../service/testing/events.ts';
import { enter, expectAnnounced, tabTo, typeInto } from '../by-keyboard.ts';
import { dayAhead } from '../days.ts';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { OWN_TRAINING } from '../workouts/training.ts';

// Signing in and opening a client by keyboard is tested in `shell/by-keyboard`.

test('a client can book a class by keyboard, and each step is announced', async ({ page, signIn, owner }) => {
  // Stored before the client signs in, so the list already has the class when it loads. The time
  // 06:15 is what the description further down shows as 6:15 AM.
  await save(owner, newClass({ description: 'Dawn Stretch', date: dayAhead(2), time: '06:15' }));
  await signIn('client@example.com');
  await enter(page, 'Bookings', 'tab');
  await expectAnnounced(page, 'Bookings');
  await enter(page, 'Classes', 'tab');
  await tabTo(page, 'Dawn Stretch');
  // Other classes may have the same name.
  await expect(page.locator(':focus')).toHaveAccessibleDescription(/day .*6:15 AM$/);
  await page.keyboard.press('Enter');
  await expectAnnounced(page, 'Book class');
  // Holds back the permissions until `release`. The first attempt to confirm and the choice of the
  // package both happen before they arrive, and the choice has to survive their arrival, or the
  // second attempt couldn't end with a booked class.
  const reload = await hold(page, '**/data/get/get_booking_permissions/');
  await enter(page, 'Confirm booking');
  await expectAnnounced(page, 'Select a payment option');
  await tabTo(page, 'Use Package', 'radio', 'Shift+Tab');
  // Space selects a focused radio button, while Enter wouldn't.
  await page.keyboard.press('Space');
  await reload.release();
  await enter(page, 'Confirm booking');
  await expectAnnounced(page, 'Class booked');
  // If the list takes longer to load, the heading gets the focus.
  await expect(page.locator(':focus')).toHaveText(/Dawn Stretch|Bookings/);
});

test('an invoice can be written by keyboard, and each step is announced', async ({ page, signIn, owner }) => {
  await signIn('owner@example.com', '/finances/invoices');
  await expectAnnounced(page, 'Invoices');
  await tabTo(page, 'New invoice', 'button', 'Shift+Tab');
  await page.keyboard.press('Enter');
  await expectAnnounced(page, 'New invoice');
  await enter(page, /^To/);
  await expectAnnounced(page, 'Select client');
  await tabTo(page, 'Search client', 'searchbox');
  await page.keyboard.type('ben');
  await enter(page, 'Ben Carter');
  await expectAnnounced(page, 'Ben Carter owes');
  // The settings determine the due date.
  await settle(page);
  // Without a month, the date would be invalid.
  const due = page.getByLabel('Due date');
  // Read only after the page has settled, because this value is compared with the field again
  // below.
  const day = await due.inputValue();
  await tabTo(page, /^Due date/, 'textbox');
  // Clears one part of the date, so the input has no valid value. Leaving the field backwards then
  // brings the message, and the earlier date has to return.
  await page.keyboard.press('Backspace');
  await tabTo(page, /^Issue date/, 'textbox', 'Shift+Tab');
  await expectAnnounced(page, 'Please enter a complete date');
  await expect(due).toHaveValue(day);
  await enter(page, 'Add an item');
  await expectAnnounced(page, 'Add Items');
  await enter(page, /Mobility/, 'checkbox');
  await tabTo(page, 'Add', 'button', 'Shift+Tab');
  await page.keyboard.press('Enter');
  await expectAnnounced(page, '1 item');
  await expectAnnounced(page, 'Add an item');
  await enter(page, 'Save');
  await expectAnnounced(page, 'New invoice has been created');
  // Asks the service, so a success message without a stored invoice would fail here.
  const [invoice] = await owner.get('invoice_history');
  expect(invoice).toMatchObject({ client_name: 'Ben Carter' });
});

test('a plan can be built by keyboard, and each step is announced', async ({ page, signIn }) => {
  await signIn('owner@example.com', '/workout-planner/workouts-by-categories/others');
  await expectAnnounced(page, 'Workout Planner');
  await enter(page, 'Add plan');
  await expectAnnounced(page, 'Create Workout');
  // Submits the empty form first, to hear that fields are missing. The title comes before this
  // button, hence the way back with Shift+Tab.
  await enter(page, 'Add Workout');
  await expectAnnounced(page, 'Please enter all required fields');
  await tabTo(page, 'Workout title', 'textbox', 'Shift+Tab');
  await page.keyboard.type('By keyboard');
  await enter(page, 'Find 1');
  await expectAnnounced(page, 'Browse exercises');
  await enter(page, 'Ankle rocks');
  await expectAnnounced(page, 'Find Ankle rocks');
  await enter(page, '+ Record set');
  await expectAnnounced(page, '1 set');
  // The focus isn't moved before this key, so a second set is only added if the button has kept
  // the focus.
  await page.keyboard.press('Enter');
  await expectAnnounced(page, '2 sets');
  // After a set is removed, the next one gets the focus.
  await tabTo(page, 'Remove set 1', 'button', 'Shift+Tab');
  await page.keyboard.press('Enter');
  await expectAnnounced(page, '1 set');
  // Removes the remaining set: two became one, and now there is none. With no next set to go to,
  // the focus returns to the button that adds one.
  await page.keyboard.press('Enter');
  await expectAnnounced(page, '+ Record set');
  await enter(page, 'Add Workout');
  await expectAnnounced(page, 'Workout created');
  await expectAnnounced(page, 'Add plan');
});

test('a workout can be recorded by keyboard, and each step is announced', async ({ page, signIn }) => {
  await signIn('client@example.com', OWN_TRAINING);
  await expectAnnounced(page, 'Workout Plans');
  await enter(page, /^Full body B/);
  await expectAnnounced(page, 'Full body B');
  await enter(page, 'Start workout');
  await expectAnnounced(page, 'Exercise 1 of 5');
  await tabTo(page, 'set 1, kg', 'textbox');
  // Selects the present weight, so that the typed one replaces it instead of being added to its
  // digits.
  await page.keyboard.press('ControlOrMeta+A');
  await page.keyboard.type('52.5');
  // Completing exercises 1 to 4 leads to the next one. The fifth has no successor, so it is
  // completed after the loop and ends with the saved results.
  for (const next of ['Exercise 2 of 5', 'Exercise 3 of 5', 'Exercise 4 of 5', 'Exercise 5 of 5']) {
    await enter(page, /^Completed$/);
    await expectAnnounced(page, next);
  }
  await enter(page, /^Completed$/);
  await expectAnnounced(page, 'Workout results saved');
  await expectAnnounced(page, 'Full body B');
  // A plan is completed immediately too. Its button, which had the focus, then disappears.
  await tabTo(page, 'Complete Full body A', 'button', 'Shift+Tab');
  await page.keyboard.press('Enter');
  await expectAnnounced(page, 'Workout completed');
  // Without `exact`, the name would also match a button such as "Complete Full body A".
  await expect(page.getByRole('button', { name: 'Full body A', exact: true }).first()).toBeFocused();
});

test('the client form can be signed by keyboard, and each step is announced', async ({ page, signIn }) => {
  await signIn('aaliyah.brooks@example.com');
  await expectAnnounced(page, 'Client form');
  // Leaving the form has to ask first, and the question itself gets the focus.
  await page.keyboard.press('Escape');
  await expect(page.getByRole('alertdialog', { name: 'Fill it in later?' })).toBeFocused();
  await enter(page, 'Fill it in now');
  await enter(page, 'No', 'radio');
  await tabTo(page, /^How often/, 'combobox');
  await page.keyboard.press('ArrowDown');
  await typeInto(page, /^What would you like to achieve/, 'Run to work');
  await enter(page, /^My answers are true/, 'checkbox');
  // Saves without a signature first, which has to be refused with a message.
  await enter(page, 'Save');
  await expectAnnounced(page, 'Digital signature is empty');
  await tabTo(page, 'Sign by typing your name', 'textbox', 'Shift+Tab');
  await page.keyboard.type('Aaliyah Brooks');
  await enter(page, 'Save');
  await expectAnnounced(page, 'Answers were successfully saved');
  await expectAnnounced(page, 'Dashboard');
});
