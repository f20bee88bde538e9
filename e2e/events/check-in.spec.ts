/*
 * These tests mark clients as here or not here on the check-in page while something else changes:
 * a client is added or removed, another trainer saves marks, or the class is moved or cancelled.
 * Changes from elsewhere are made through the owner's connection after the page has loaded, so the
 * page has to cope with old data. The helpers for rows and marks count what is on the page, and
 * most checks compare those counts before and after the change.
 */
import type { Page } from '@playwright/test';
import { unchangedEvent, between, newClass, save } from '../../service/testing/events.ts';
import { dayAhead } from '../days.ts';
import { expect, test } from '../test.ts';
import { pastClass, openEventPage, upcomingClass } from './past-class.ts';

const rows = (page: Page) => page.locator('app-check-in .row');
/**
 * Counts pressed buttons of either kind, so a client marked as not here counts as well as one
 * marked as here.
 */
const marks = (page: Page) => page.locator('app-check-in [aria-pressed="true"]');

test('check-in marks stay when another client is added', async ({ page, signIn, service }) => {
  await upcomingClass(service.url);
  await signIn('owner@example.com');
  await page.getByRole('tablist').getByText('Clients').click();
  await page.getByRole('button', { name: 'Client Management' }).click();
  await page.locator('app-clients-list').getByRole('button', { name: 'Ben Carter' }).click();
  await page.locator('app-clients-setting').getByRole('button', { name: 'Bookings' }).click();
  const event = page.locator('app-event-item-component').filter({ hasText: 'Open day' });
  // Used once before saving and once after, so that the second visit shows what was stored.
  const open = async () => {
    await event.getByRole('button').first().click();
    await page.getByRole('menuitem', { name: 'Check-in' }).click();
  };
  await open();
  await expect(rows(page)).toHaveCount(5);
  await page.getByRole('button', { name: 'Ben Carter: here' }).click();
  // The name is only the end of the label, so it matches this button for whichever client comes
  // first. That must be someone other than the client marked above for the two marks to belong to
  // two people.
  await rows(page).first().getByRole('button', { name: ': not here' }).click();
  await expect(marks(page)).toHaveCount(2);

  await page.getByRole('button', { name: 'Add/remove client' }).click();
  const picker = page.locator('app-client-selection-component');
  // Clients who are booked already are checked, so the first unchecked box is someone new.
  await picker.getByRole('checkbox', { checked: false }).first().check();
  await picker.getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(rows(page)).toHaveCount(6);
  // There's one more row, from 5 to 6, but still two marks: the new client starts without one, and
  // the unsaved marks weren't lost.
  await expect(marks(page)).toHaveCount(2);

  await page.getByRole('button', { name: 'Save check in' }).click();
  await expect(page.getByText('Attendance changes saved')).toBeVisible();
  await expect(page.locator('app-check-in')).toHaveCount(0);
  await expect(event).toContainText('6/12');
  await open();
  await expect(page.getByRole('button', { name: 'Ben Carter: here' })).toHaveAttribute(
    'aria-pressed',
    'true',
  );
  await expect(marks(page)).toHaveCount(2);
});

test('check-in names a client who was removed, and saves the others', async ({ page, signIn, service }) => {
  const { event, names, owner } = await pastClass(service.url);
  await signIn('owner@example.com');
  await openEventPage(page, '/event-check-in', event);
  const [gone = '', here = ''] = names;
  await page.getByRole('button', { name: `${gone}: here` }).click();
  await page.getByRole('button', { name: `${here}: here` }).click();
  // Leaves out the first client. This relies on the names being in the same order as the event's
  // clients, so that the one removed is the one whose name the message should give.
  const client_ids = event.event_clients.map(({ client_id }) => client_id).slice(1);
  // This happens after both clients were marked, so the page still holds a mark for someone who is
  // no longer booked.
  await owner.set('clients_event', { event_id: event.id, client_ids });

  const save = page.getByRole('button', { name: 'Save check in' });
  await save.click();
  await expect(page.getByText(`${gone} is no longer booked.`)).toBeVisible();
  // The first attempt to save removes that client's row and mark but keeps the other mark. The
  // second save below then goes through.
  await expect(rows(page)).toHaveCount(names.length - 1);
  await expect(marks(page)).toHaveCount(1);
  await page.getByRole('button', { name: 'Add/remove client' }).click();
  const picker = page.locator('app-client-selection-component');
  // The picker has to start from the shorter list too, or saving it could book the removed client
  // again.
  await expect(picker.getByRole('checkbox', { checked: true })).toHaveCount(names.length - 1);
  await picker.getByRole('button', { name: 'Back' }).click();
  await save.click();
  await expect(page.getByText('Attendance changes saved')).toBeVisible();
});

test('two trainers can check clients in at the same time', async ({ page, signIn, service }) => {
  const { event, names, owner } = await pastClass(service.url);
  await signIn('owner@example.com');
  await openEventPage(page, '/event-check-in', event);
  const [first = '', second = ''] = names;
  await page.getByRole('button', { name: `${first}: here` }).click();
  const read = (): Promise<Record<string, unknown>[]> =>
    owner.get('clients_for_event_checkin', { checkin_event_id: event.id });
  // Plays the second trainer. The rows are read while the page's mark is still unsaved, so they
  // don't contain it. Only the row at index 1 gets checked_out, which has to be the second client
  // in names.
  const checkin_clients_data = (await read()).map((row, at) => ({ ...row, checked_out: at === 1 }));
  await owner.set('checkin_event_clients', { checkin_clients_data });

  // Leaving with an unsaved mark brings up a question, and Yes saves it. The page loaded before
  // the other trainer's change and must not overwrite it.
  await page.goBack();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Attendance changes saved')).toBeVisible();
  const marked = (await read()).filter((row) => row['checked_in'] || row['checked_out']);
  // Only rows with one of the two marks are left, so a 0 for the second client means that
  // checked_out is set. Both trainers' marks are there.
  expect(marked.map((row) => [`${row['client_first']} ${row['client_last']}`, row['checked_in']])).toEqual([
    [first, 1],
    [second, 0],
  ]);
});

test('check-in shows if a class was moved or cancelled on another phone', async ({ page, signIn, owner }) => {
  const day = dayAhead(1);
  const trainer_id = (await between(owner, dayAhead(), dayAhead(7))).find(
    ({ description }) => description === 'Mobility Flow',
  )?.trainer_id;
  const event = await save(owner, newClass({ trainer_id, date: day, time: '05:00', description: 'Dawn' }));
  await signIn('owner@example.com');
  const row = page.locator('app-event-item-component', { hasText: 'Dawn' });
  // The change is made while the row's menu is open, so the menu item is chosen on a row that
  // still shows the old class.
  const open = async (change: () => Promise<unknown>) => {
    await row.getByRole('button').first().click();
    await change();
    await page.getByRole('menuitem', { name: 'Check-in' }).click();
  };
  // The class moves from 05:00 to 06:15. The check-in page must show the new time, and so must the
  // row after going back.
  await open(() => save(owner, unchangedEvent(event, { trainer_id, time: '06:15' })));
  await expect(page.locator('app-check-in')).toContainText('6:15 AM');
  await page.locator('app-check-in').getByRole('button', { name: 'Back' }).click();
  await expect(row).toContainText('6:15');
  // For a cancelled class the page shows a message and no check-in, and the row is updated as
  // well.
  await open(() => owner.set('event_cancel', { event_id: event.id }));
  await expect(page.getByText('This class has been cancelled')).toBeVisible();
  await expect(row).toContainText('Canceled');
  await expect(page.locator('app-check-in')).toHaveCount(0);
});
