/*
 * These tests work on classes from the rows of a client's bookings, and in one case from the
 * calendar: cancelling, reinstating, removing, and changing who is booked. openBookings goes from
 * the tab bar to one client's bookings, and choose then picks an action from a row's menu, so it
 * needs that page to be open. Classes and bookings that a test depends on are set up through the
 * service before the owner signs in. Checks cover the page and, in places, the request sent, the
 * stored event or the outgoing email.
 */
import type { Page } from '@playwright/test';
import { newClass, read, save } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead } from '../days.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { upcomingClass } from './past-class.ts';

const bookings = (page: Page) => page.locator('app-clients-events');
const rows = (page: Page) => bookings(page).locator('app-event-item-component');

/**
 * Needs a signed-in page with the tab bar showing. The search narrows the list first, and the name
 * must then match a single button.
 */
async function openBookings(page: Page, name: string): Promise<void> {
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  const clients = page.locator('app-clients-list');
  await clients.getByRole('searchbox').fill(name);
  await clients.getByRole('button', { name }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Bookings' }).click();
}

/**
 * Works on the first row with this title, as the same class can be listed several times. The
 * action has to match exactly, because "Cancel" is also part of "Uncancel".
 */
async function choose(page: Page, title: string, action: string): Promise<void> {
  await rows(page).filter({ hasText: title }).first().getByRole('button').first().click();
  await page.getByRole('menuitem', { name: action, exact: true }).click();
}

test("a client's class is cancelled, reinstated and removed", async ({ page, signIn }) => {
  const TITLE = 'Early Bird Conditioning';
  await signIn('owner@example.com');
  await openBookings(page, 'Ben Carter');
  const classes = rows(page).filter({ hasText: TITLE });
  await expect(classes.first()).toBeVisible();
  await settle(page);
  // Unlike the expect calls, count doesn't wait for anything. Without settle it could count a list
  // that is still loading, and the check at the end would be wrong.
  const before = await classes.count();

  await choose(page, TITLE, 'Cancel');
  const dialog = page.locator('app-event-cancel-component');
  await dialog.getByLabel('Cancellation reason').fill('The hall is closed');
  const refusal = { message: 'event_cancel', result: { event_cancel: { error: 'Not today' } } };
  // Refuses only the first attempt. The second click goes to the service with the same dialog
  // still open.
  await page.route('**/data/set/event_cancel/', (route) => route.fulfill({ json: refusal }), { times: 1 });
  await dialog.getByRole('button', { name: 'Cancel', exact: true }).click();
  await expect(page.getByText('Not today')).toBeVisible();
  // The reason must survive the refusal, so that it needn't be typed again.
  await expect(dialog.getByLabel('Cancellation reason')).toHaveValue('The hall is closed');
  // Starts listening before the click and is awaited after it. If it started later, the request
  // could already be gone.
  const sent = page.waitForRequest('**/data/set/event_cancel/');
  await dialog.getByRole('button', { name: 'Cancel', exact: true }).click();
  // A request without a body gives an empty string, which JSON.parse rejects, so the test fails in
  // that case too. The 0 in uncancel means that the class is being cancelled.
  expect(JSON.parse((await sent).postData() ?? '')).toMatchObject({
    event_cancel: { uncancel: 0, reason: 'The hall is closed', all: 0 },
  });
  await expect(page.getByText('Class canceled')).toBeVisible();
  await expect(classes.first().getByText('Canceled')).toBeVisible();

  await choose(page, TITLE, 'Uncancel');
  await page.getByRole('button', { name: 'Uncancel', exact: true }).click();
  await expect(page.getByText('Class uncanceled')).toBeVisible();
  await expect(classes.first().getByText('Canceled')).toHaveCount(0);

  await choose(page, TITLE, 'Remove');
  await page.getByRole('button', { name: 'Remove', exact: true }).click();
  await expect(page.getByText('Class removed')).toBeVisible();
  // Only one of the classes with this title may go. If there were five before, four must be left.
  await expect(classes).toHaveCount(before - 1);
});

test('reinstating a class asks if its trainer has something else at that time', async ({
  page,
  signIn,
  owner,
}) => {
  const { account_owner_trainer_id: trainer_id } = await owner.get('user_logined');
  // Both classes share this trainer, day and hour, which is what makes them clash.
  const hour = { trainer_id, date: dayAhead(1), time: '23:00' };
  const { id: event_id } = await save(owner, newClass({ ...hour, description: 'Late Stretch' }));
  // The first class is cancelled before the second is saved, so the two only compete for the hour
  // once the first is reinstated.
  await owner.set('event_cancel', { event_id, uncancel: 0 });
  await save(owner, newClass({ ...hour, description: 'Night Run' }));
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Calendar').click();
  await page.getByRole('tab', { name: 'Day' }).click();
  // One step forward from today is the day that dayAhead(1) gave the classes.
  await page.getByRole('button', { name: 'Next' }).click();
  await page.locator('app-calendar').getByRole('button', { name: 'Late Stretch' }).click();
  await page.getByRole('menuitem', { name: 'Uncancel' }).click();
  const uncancel = page.getByRole('button', { name: 'Uncancel', exact: true });
  await uncancel.click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('There is already another event booked in during this time frame.');
  await question.getByRole('button', { name: 'No' }).click();
  // Answering No must leave the class cancelled in the service. The button is still there to be
  // clicked again, and the same locator finds the second question.
  expect((await read(owner, event_id)).cancelled).toBe(1);
  await uncancel.click();
  await question.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Class uncanceled')).toBeVisible();
});

test('another client is booked into a class from its row', async ({ page, signIn, service }) => {
  await upcomingClass(service.url);
  await signIn('owner@example.com');
  await openBookings(page, 'Ben Carter');
  const row = rows(page).filter({ hasText: 'Open day' });
  await expect(row).toContainText('5/12');
  await choose(page, 'Open day', 'Clients');
  const picker = page.locator('app-client-selection-component');
  await picker.getByRole('checkbox', { checked: false }).first().check();
  await picker.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Class has been changed')).toBeVisible();
  // The count goes from 5/12 to 6/12 in the row itself, without opening the bookings again.
  await expect(row).toContainText('6/12');
});

test('a client is taken off a class from its row, emailed, and not refunded', async ({
  page,
  signIn,
  owner,
  service,
}) => {
  const client = await new Visitor(service.url).signIn('client@example.com');
  const { id } = await save(owner, newClass({ date: dayAhead(1), time: '05:00', description: 'Open day' }));
  // The client books and pays by card under their own sign-in, so there is a payment that the
  // question below can offer to refund.
  await client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
  await signIn('owner@example.com');
  await openBookings(page, 'Hannah Lindqvist');
  await choose(page, 'Open day', 'Clients');
  const picker = page.locator('app-client-selection-component');
  // The class is new and has one booking, so exactly one box is checked. With more, the locator
  // would be ambiguous and the step would fail.
  await picker.getByRole('checkbox', { checked: true }).uncheck();
  await picker.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
  const question = page.locator('app-event-booked-client-popup-component');
  await expect(question).toContainText('Hannah Lindqvist');
  // The refund and the email are separate choices. Here the refund is turned off, and the button
  // still sends the email.
  await question.getByRole('checkbox', { name: 'Refund $20.00' }).uncheck();
  await question.getByRole('button', { name: 'Yes, send email' }).click();
  await expect(page.getByText('Class has been changed')).toContainText('1 client notified.');
  await expect(picker).toHaveCount(0);
  // These are this client's own bookings, so the row goes away along with the booking.
  await expect(rows(page).filter({ hasText: 'Open day' })).toHaveCount(0);
  const outbox = await (await fetch(`${service.url}/outbox`)).text();
  // The closing tag ties the text to the end of a heading, so the same words elsewhere in an email
  // wouldn't be enough.
  expect(outbox).toContain('Your booking has been cancelled</h2>');
});
