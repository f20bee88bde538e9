/*
 * These browser tests cover the waiting list tab of the event editor: its order, adding and
 * removing clients, and moving them into the class. Each one builds a full class with fullClass,
 * signs in as the owner and opens that event in the page. Some then change the data through the
 * owner's own connection, so that the page is left showing something out of date. Failures are
 * faked with page routes that catch a single request, so the next one gets through. Results are
 * checked on the page and, where the order or the bookings matter, also in what the service has
 * stored.
 */
import type { Page } from '@playwright/test';
import { idsIn, read } from '../../service/testing/events.ts';
import { hold } from '../hold.ts';
import { moveUp } from '../move-up.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { fullClass, expectClosed, openEvent } from './event-page.ts';

/**
 * The name matches as a substring and ignores case, so it has to be text that only one item of the
 * open menu contains, or the click fails.
 */
const action = (page: Page, name: string) => page.getByRole('menuitem', { name });

test("a new order is undone if it can't be saved", async ({ page, signIn, service }) => {
  const { owner, event, waiting, names } = await fullClass(service.url);
  // The empty defaults only satisfy the type checker. The test needs three waiting clients for the
  // order it expects at the end.
  const [first = '', second = '', third = ''] = names;
  await signIn('owner@example.com');
  await openEvent(page, { event, defaultTab: 'waiting_list' });
  const rows = page.locator('app-event-waiting-list-component .row-title');
  // Waiting for the rows also proves that the first load is over. Otherwise the hold set up
  // further down could catch that load instead of the reload. Given an array, toHaveText checks
  // the number of rows and their order too.
  await expect(rows).toHaveText(names);

  // The error sits under the result key that has the same name as the message. The route answers
  // in place of the service, so the service never hears of this first order and its stored list
  // can't change.
  const refusal = { message: 'manage_waiting_list', result: { manage_waiting_list: { error: 'Not today' } } };
  await page.route('**/data/set/manage_waiting_list/', (route) => route.fulfill({ json: refusal }), {
    times: 1,
  });
  // The list reloads after the refusal. This reply arrives while the next order is being saved.
  const message = 'clients_for_waiting_list';
  // This is read before any order has been saved, so it lists the clients as first, second, third.
  // By the time the page receives it, it's out of date.
  const json = { message, result: { [message]: await owner.get(message, { event_id: event.id }) } };
  const reload = await hold(page, `**/data/get/${message}/`, '', (route) => route.fulfill({ json }));
  await moveUp(page);
  await expect(page.getByText('Not today')).toBeVisible();
  // The reload is still held at this point, so the old order has to be put back by the page itself
  // and not by a fresh list.
  await expect(rows).toHaveText(names);
  expect(await waiting()).toEqual(names);

  // The refusing route was good for one request, so this second save goes to the service once it's
  // released.
  const save = await hold(page, '**/data/set/manage_waiting_list/');
  await moveUp(page);
  // The order of these steps is the point of the test. The save must be on its way before the old
  // list is let in, and settle gives the page time to handle that list before the save is
  // answered. Releasing the save first would test a different case.
  await save.isSent;
  await reload.release();
  await settle(page);
  await save.release();
  await expect(page.getByText('New clients order has been saved')).toBeVisible();
  // The late reply said first, second, third. The new order has to survive it, both here and in
  // the service.
  await expect(rows).toHaveText([second, first, third]);
  expect(await waiting()).toEqual([second, first, third]);
});

test("a client who has left the waiting list can't be booked from it", async ({ page, signIn, service }) => {
  const { owner, event, names } = await fullClass(service.url);
  await signIn('owner@example.com');
  await openEvent(page, { event, defaultTab: 'waiting_list' });
  const rows = page.locator('app-event-waiting-list-component .row-title');
  await expect(rows).toHaveText(names);
  const [first] = await owner.get('clients_for_waiting_list', { event_id: event.id });
  // The removal goes through the owner's connection, so the page isn't told and still offers the
  // first client's row for the clicks below.
  await owner.set('manage_waiting_list', { class_id: event.id, mode: 'remove', list_id: first.list_id });
  await page.getByRole('button', { name: names[0] }).click();
  await action(page, 'Assign to class').click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('This client is no longer on the waiting list.')).toBeVisible();
  await expect(rows).toHaveText(names.slice(1));
});

test('moving a client up into a full class increases its size', async ({ page, signIn, service }) => {
  const { owner, event, waiting, names } = await fullClass(service.url);
  await signIn('owner@example.com');
  // No tab is asked for here, because the test first makes an edit on the form and leaves it
  // unsaved while the client is moved up. The Save further down then has to work with both
  // changes.
  await openEvent(page, { event });
  const form = page.locator('app-event');
  await form.getByLabel('Description').fill('Bring a towel');
  // The tab's label carries the number of waiting clients, so finding it by this name also checks
  // the count. It should say 2 after the move.
  await form.getByRole('tab', { name: 'Waiting list 3' }).click();
  await form.getByRole('button', { name: names[0] }).click();
  await action(page, 'Assign to class').click();
  const question = page.getByRole('alertdialog');
  // The class is full at 12, so one more client means a size of 13.
  await expect(question).toContainText(
    `Are you sure you want to increase class 'Max number' value to 13 clients and add ${names[0]} to the Class?`,
  );
  await question.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Client has been added to the class')).toBeVisible();
  await expect(form.getByRole('tab', { name: 'Waiting list 2' })).toBeVisible();

  await form.getByRole('tab', { name: 'Details' }).click();
  await expect(form.getByText('13 clients selected')).toBeVisible();
  // More than one field can have this label, and last picks one of them so that the locator stays
  // unambiguous. The value is compared as text.
  await expect(form.getByLabel('Spaces', { exact: true }).last()).toHaveValue('13');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Class has been changed')).toBeVisible();
  await expectClosed(page);
  const saved = await read(owner, event.id);
  // Comparing distinct ids with all ids catches a client who was booked twice. If the move and the
  // Save had both added the same client, there would be 14 ids but only 13 distinct ones.
  expect([new Set(idsIn(saved)).size, idsIn(saved).length, saved.class_max_number]).toEqual([13, 13, 13]);
  expect(await waiting()).toEqual(names.slice(1));
});

test('clients can be added to the waiting list and removed', async ({ page, signIn, service }) => {
  const { event, names } = await fullClass(service.url);
  await signIn('owner@example.com');
  await openEvent(page, { event, defaultTab: 'waiting_list' });
  const tab = page.locator('app-event-waiting-list-component');
  await page.locator('app-event').getByRole('button', { name: 'Add', exact: true }).click();
  const chooser = page.locator('app-client-single-selection-component');
  const chosen = chooser.locator('button.row').first();
  // The chosen row is looked up again at every use. If the list were still changing, the name read
  // here and the row clicked later could belong to different clients.
  await settle(page);
  const name = await chosen.locator('.row-title').innerText();
  // A client who is already waiting isn't offered again. The check comes after a row's name has
  // been read, because a count of zero would also pass on a list that hasn't loaded.
  await expect(chooser.getByText(names[0] ?? '')).toHaveCount(0);
  await chosen.click();
  await chooser.getByRole('button', { name: 'Add to waiting list' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Client has been added to this waiting list')).toBeVisible();
  // The new client goes to the end, behind those who were already waiting.
  await expect(tab.locator('.row-title')).toHaveText([...names, name]);

  await tab.getByRole('button', { name }).click();
  await action(page, 'Delete').click();
  await expect(page.getByRole('alertdialog')).toContainText(
    `Are you sure you want to remove ${name} client from the waiting list?`,
  );
  await page.getByRole('button', { name: 'Yes' }).click();
  await expect(tab.locator('.row-title')).toHaveText(names);
  // Everything is already saved, so closing doesn't ask.
  await page.locator('app-event').getByRole('button', { name: 'Close' }).click();
  await expectClosed(page);
});

test('a client added to the waiting list of a class with a free spot is booked', async ({
  page,
  signIn,
  service,
}) => {
  const { owner, event, names } = await fullClass(service.url);
  // The ids sent are the clients who stay. With three waiting, slice(4) drops four of the twelve,
  // which leaves eight. That is one place for each waiting client and one to spare, so there's a
  // free spot even if all three were moved up.
  await owner.set('clients_event', {
    event_id: event.id,
    client_ids: idsIn(event).slice(names.length + 1),
  });
  await signIn('owner@example.com');
  // The event is read again because the one from fullClass still has the clients who were just
  // taken out.
  await openEvent(page, { event: await read(owner, event.id), defaultTab: 'waiting_list' });
  await page.locator('app-event').getByRole('button', { name: 'Add', exact: true }).click();
  await page.locator('app-client-single-selection-component button.row').first().click();
  await page.getByRole('button', { name: 'Add to waiting list' }).click();
  await page.getByRole('button', { name: 'Yes' }).click();
  // The same buttons as in the test above lead to a different message here, since the client gets
  // a place and doesn't have to wait.
  await expect(page.getByText('Client has been added to the class')).toBeVisible();
});

test('the waiting list shows an error if loading fails, not an empty list', async ({
  page,
  signIn,
  service,
}) => {
  const { event, names } = await fullClass(service.url);
  await signIn('owner@example.com');
  // The route must be in place before the event is opened, because the tab asks for its list
  // straight away. It drops one request, so trying again reaches the service.
  await page.route('**/data/get/clients_for_waiting_list/', (route) => route.abort(), { times: 1 });
  await openEvent(page, { event, defaultTab: 'waiting_list' });
  const tab = page.locator('app-event-waiting-list-component');
  await expect(tab.getByText('Unable to load the waiting list.')).toBeVisible();
  // This is checked once the error is visible. Earlier it would pass simply because nothing had
  // been drawn yet.
  await expect(tab.getByText('No clients in the waiting list')).toHaveCount(0);
  await tab.getByRole('button', { name: 'Try again' }).click();
  await expect(tab.locator('.row-title')).toHaveText(names);
});

test('a client who has moved up disappears from the waiting list', async ({ page, signIn, service }) => {
  const { owner, event, names } = await fullClass(service.url);
  await signIn('owner@example.com');
  await openEvent(page, { event, defaultTab: 'waiting_list' });
  const rows = page.locator('app-event-waiting-list-component .row-title');
  await expect(rows).toHaveText(names);
  // Dropping the first booked client frees one place, and the first waiting client is expected to
  // get it. The page still shows the old clients and the old waiting list.
  await owner.set('clients_event', { event_id: event.id, client_ids: idsIn(event).slice(1) });

  // Nothing was edited. Saving is what makes the page find out that the clients have changed, and
  // the waiting list is brought up to date after the notice.
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  const notice = page.getByRole('alertdialog');
  await expect(notice).toContainText('The client list has been changed from the original class.');
  await notice.getByRole('button', { name: 'OK' }).click();
  await expect(rows).toHaveText(names.slice(1));
  await expect(page.getByRole('tab', { name: 'Waiting list 2' })).toBeVisible();
});
