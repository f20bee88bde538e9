/*
 * Plays two busy stretches in a small business, with five people's windows open at once against
 * one service. Each scenario first stores its data through `owner`, then opens the windows, then
 * runs small flows side by side with `Promise.all`. Flows that run together must not share a
 * window, since their clicks would mix. A later group uses windows and results of an earlier one,
 * so the groups run one after the other. The closing checks look at what one person's steps
 * changed in the windows of the others.
 */
import type { Page } from '@playwright/test';
import { setPaypal } from '../../service/testing/business.ts';
import { newClass, save } from '../../service/testing/events.ts';
import { pullDown } from '../app/pull-down.ts';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';
import { openWindows, withPeople } from './small-business.ts';

/**
 * `exact` matters because some names begin with others: "Finish reconciling" must not match
 * "Finish reconciling all clients". Playwright ignores it for a pattern, so patterns carry their
 * own anchors.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
/**
 * Pages can hold further tab lists, such as the one with "Summary" and "Upcoming", so the last one
 * in the page is taken. The patterns passed here allow one extra character inside the word.
 */
const openTab = (page: Page, name: RegExp) => page.getByRole('tablist').last().getByText(name).click();
const HOME = /^Dash.?board$/;

/** Pays in the window that PayPal opens. */
async function payWithPaypal(page: Page, confirm: () => Promise<void>): Promise<void> {
  // The wait starts before the click that opens the window. Started afterwards, it could miss a
  // window that opens at once, and then time out.
  const opened = page.waitForEvent('popup');
  await confirm();
  await (await opened).getByText('Pay', { exact: true }).click();
}

test('five people book, buy and pay at once, and all their windows show the same amounts', async ({
  browser,
  service,
}) => {
  const { owner, trainer_id, ids } = await withPeople(service.url, ['Ana', 'Ben', 'Cleo']);
  await setPaypal(owner);
  const credits = { count_sessions: 0, count_classes: 3, allow_purchase: 1 };
  // Three credits for 50.10 make 16.70 a class, the same as the class rate below. The totals at
  // the end depend on both numbers.
  await owner.set('service_package', { name: 'Three classes', total_cost: 50.1, ...credits });
  const ofTrainer = { trainer_id, class_rate: 16.7, time: '05:00' };
  // With a single place, Ana's booking fills the class and Ben can only wait.
  await save(
    owner,
    newClass({ ...ofTrainer, date: dayAhead(1), description: 'Dawn Circuit', class_max_number: 1 }),
  );
  // This class was yesterday and already has its clients, so it can be reconciled, billed and paid
  // without anyone booking it.
  await save(
    owner,
    newClass({ ...ofTrainer, date: dayAhead(-1), description: 'Evening Circuit', clients: ids }),
  );
  // Each window starts on the page where its person's first step takes place.
  const { nora, omar, ana, ben, cleo } = await openWindows(browser, service.url, {
    nora: '/',
    omar: '/tabs/dashboard/past',
    ana: '/tabs/bookings/classes',
    ben: '/tabs/bookings/classes',
    cleo: '/tabs/stores',
  });

  const openClass = (page: Page) => button(page, 'Dawn Circuit').click();
  // Both open the class while its place is free, so Ben's window still offers the booking after
  // Ana has taken it. He must be on the waiting list before Ana cancels, because the later checks
  // expect him to have moved up into her place.
  const bookAndWait = async () => {
    await Promise.all([ana, ben].map(openClass));
    await button(ana, 'Confirm booking').click();
    await expect(ana.getByText('Booked in')).toBeVisible();
    await button(ben, 'Confirm booking').click();
    await button(ben, 'Join waiting list').click();
    await button(ben, 'Yes').click();
    await expect(ben.getByText('You have been added to the waiting list')).toBeVisible();
    await openClass(ana);
    await button(ana, 'Cancel this booking').click();
    await button(ana, 'Yes').click();
    await expect(ana.getByText('No bookings yet')).toBeVisible();
  };
  // Cleo must own the package before Omar reconciles the class, or there would be no credit to pay
  // for her attendance. Waiting for the package to appear in her window ensures that order.
  const buyAndAttend = async () => {
    await button(cleo, /^Packages/).click();
    await button(cleo, 'Buy Three classes').click();
    await button(cleo, 'Buy with Paypal').click();
    await payWithPaypal(cleo, () => button(cleo, 'Yes').click());
    await expect(cleo.locator('app-package-client-item')).toContainText('Three classes');
    await button(cleo, 'Back').click();
    await button(omar, 'Evening Circuit').click();
    await omar.getByRole('menuitem', { name: 'Reconcile' }).click();
    await button(omar, 'Finish reconciling').click();
    await expect(omar.getByText('Cleo Young (Attended, with 1 credit from Three classes)')).toBeVisible();
    await button(omar, 'Finish reconciling all clients').click();
    await expect(omar.getByText('Class has been reconciled')).toBeVisible();
  };
  await Promise.all([bookAndWait(), buyAndAttend()]);

  // Ana gets an invoice and pays a part of it. Ben pays on his phone.
  const billAndCollect = async () => {
    // Nora bills Ana 16.70 for one class and records 9.95 of it as paid, which leaves 6.75.
    // Dialogs open on top of each other here and repeat names such as "Save" and "Back", so
    // `last()` picks the button of the topmost one.
    await openTab(nora, /^Fi.?nances$/);
    await button(nora, 'Invoices').click();
    await button(nora, 'New invoice').click();
    await nora.getByText('Select client…').click();
    await button(nora, 'Ana Young').click();
    await nora.getByText('Add an item…').click();
    await nora.getByRole('checkbox', { name: '$16.70' }).check();
    await button(nora, 'Add').last().click();
    await button(nora, 'Save').last().click();
    await button(nora, /Invoice #1001/).click();
    await button(nora, 'Actions').last().click();
    await nora.getByRole('menuitem', { name: 'Assign payment' }).click();
    await button(nora, 'New payment').click();
    await nora.getByLabel('Payment amount').fill('9.95');
    await button(nora, 'Save').last().click();
    await expect(nora.locator('app-invoice-details-component')).toContainText('Amount dueAUD 6.75');
    await button(nora, 'Back').last().click();
    await button(nora, 'Back').last().click();
  };
  const payAll = async () => {
    await openTab(ben, /^Fi.?nances$/);
    await button(ben, 'Make Payment').click();
    // The amount is entered on a keypad, one button for each character: "1", "6", ".", "7". The
    // clicks are awaited in turn because their order makes the number.
    for (const sign of '16.7') await ben.getByRole('button', { name: sign, exact: true }).click();
    await payWithPaypal(ben, () => button(ben, 'Pay with Paypal').click());
    await expect(ben.getByText('Payment processed successfully')).toBeVisible();
  };
  // This waits for the first two flows, as Ben's window is used in both rounds.
  await Promise.all([billAndCollect(), payAll()]);

  await Promise.all([nora, omar, ana, ben, cleo].map((page) => openTab(page, HOME)));
  const home = (page: Page) => page.locator('app-dashboard-client');
  await expect(home(ana).getByRole('button', { name: /Amount due/ })).toContainText('$6.75');
  await expect(home(ben).getByRole('button', { name: /Balanced/ })).toContainText('$0.00');
  // Ben's one class is the one he was waiting for, which Ana's cancellation gave him.
  await expect(home(ben).getByRole('button', { name: /Classes/ })).toContainText('1');
  // Attending yesterday's class used one of Cleo's three credits.
  await expect(home(cleo)).toContainText('2 left from 3');
  await omar.getByRole('tab', { name: 'Upcoming' }).click();
  // One of one place is taken again, now by Ben.
  await expect(omar.locator('app-dashboard-upcoming')).toContainText('1/1');
  await nora.getByRole('tab', { name: 'Summary' }).click();
  const summary = nora.locator('app-dashboard-summary');
  // The sum of all payments: 50.10 from Cleo, 16.70 from Ben and 9.95 from Ana make 76.75.
  await expect(summary).toContainText('$76.75');
  // What Ana still owes. The dollar sign keeps this from matching inside "$76.75".
  await expect(summary).toContainText('$6.75');
  await openTab(nora, /^Fi.?nances$/);
  await button(nora, 'Balances').click();
  const balances = nora.locator('app-balance-item-component');
  // A list of patterns is matched against the items in order, one item for each. The `s` flag lets
  // the dot cross line breaks between a name and its amount.
  await expect(balances).toContainText([/Ana.*\$6\.75/s, /Ben.*\$0\.00/s, /Cleo.*\$0\.00/s]);
});

test("forms, plans, workouts and messages reach the other people's windows", async ({ browser, service }) => {
  const { owner } = await withPeople(service.url, ['Ana', 'Ben', 'Cleo']);
  const question = { id: 1, type: 'text', label: 'What is your goal?', required: true };
  // The form is stored as JSON text inside the record, so the questions are turned into a string
  // first.
  await owner.set('pt_questions', { formData: JSON.stringify([question]) });
  await owner.set('client_area_settings', { quests_enabled: 1, force_client_fill_questions: 1 });
  // `exercise_sets` is a list of sets, and each set is a list of measurements. This is one set of
  // ten repetitions.
  const squat = { name: 'Squat', exercise_sets: [[{ name: 'Reps', value: 10 }]] };
  await owner.set('qz_workout', { qz_workout_name: 'First steps', exercises: { '1': [squat] } });
  await owner.set('nutrition_plan', { name: 'Light week', meal: [] });
  // The rest pattern gathers the three clients, so that one step can be run for all of them below.
  const { nora, omar, ...clients } = await openWindows(browser, service.url, {
    nora: '/messaging',
    omar: '/clients-list',
    ana: '/',
    ben: '/',
    cleo: '/',
  });

  // The required question comes before the home page, so the dashboard only shows once the answer
  // is saved.
  const fillIn = async (client: Page) => {
    await client.getByLabel('What is your goal?').fill('Run to work');
    await button(client, 'Save').click();
    await expect(client.locator('app-dashboard-client')).toBeVisible();
  };
  const givePlans = async () => {
    await button(omar, 'Ana Young').click();
    await button(omar, 'Training').click();
    await button(omar, 'Add').click();
    await omar.getByRole('menuitem', { name: 'Add Workout Plan' }).click();
    await omar.getByText('Select workout...').click();
    await button(omar, 'Others').click();
    await button(omar, 'First steps').click();
    // Starting today lets Ana do the workout in the next round.
    await omar.getByLabel('Start date').fill(dayAhead(0));
    await button(omar, 'Save').click();
    await expect(button(omar, 'First steps')).toBeVisible();
    await omar.getByRole('tab', { name: 'Nutrition' }).click();
    await button(omar, 'Assign nutrition plan').click();
    await omar.getByText('Select nutrition...').click();
    await button(omar, 'Light week').click();
    await omar.getByRole('switch', { name: 'Repeat' }).uncheck();
    await button(omar, 'Save').click();
    await expect(button(omar, 'Light week')).toBeVisible();
  };
  const writeToAll = async () => {
    await button(nora, 'New message').click();
    await button(nora, /^Send email to/).click();
    await nora.getByRole('checkbox', { name: 'All active clients' }).check();
    await button(nora, 'Done').click();
    await nora.getByRole('textbox', { name: 'Write message' }).fill('See you on Monday.');
    await button(nora, 'Send').last().click();
    await expect(nora.getByText('Message sent successfully!')).toBeVisible();
  };
  // Ana's training needs the plans from Omar, and Ben's reply needs the message from Nora, so all
  // of this has to finish first.
  await Promise.all([...Object.values(clients).map(fillIn), givePlans(), writeToAll()]);

  const { ana, ben } = clients;
  const train = async () => {
    await openTab(ana, /^Train.?ing$/);
    await button(ana, 'Nutrition Plans').click();
    await expect(button(ana, 'Light week')).toBeVisible();
    await button(ana, 'Back').click();
    await button(ana, 'Workout Plans').click();
    await button(ana, 'First steps').click();
    await button(ana, 'Start workout').click();
    await button(ana, 'Completed').last().click();
    await expect(ana.getByText('Workout results saved')).toBeVisible();
  };
  const reply = async () => {
    await ben.getByRole('link', { name: /^Messages/ }).click();
    await ben.locator('app-message-item').getByRole('button').first().click();
    await button(ben, 'Reply').click();
    await ben.getByLabel('Subject').fill('Monday');
    await ben.getByRole('textbox', { name: 'Write message' }).fill('I will be there.');
    await button(ben, 'Send').last().click();
    await expect(ben.getByText('Message sent successfully!')).toBeVisible();
  };
  await Promise.all([train(), reply()]);

  // Omar's window still shows Ana's nutrition plans from before, so it returns to the workouts
  // before looking for the mark that her training left.
  await omar.getByRole('tab', { name: 'Workouts' }).click();
  await pullDown(omar);
  await expect(omar.getByRole('img', { name: 'Completed' })).toBeVisible();
  await pullDown(nora);
  await expect(nora.getByText('I will be there.')).toBeVisible();
});
