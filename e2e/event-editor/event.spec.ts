/*
 * Tests the event form from booking to cancelling, above all where something gets in the way: a
 * colleague's change, a lost reply, a failed load or a user who leaves early. Most tests create an
 * event through the service, open it in the browser with openEvent(), act on the form and read the
 * event back with read() or between(). Changes made through the owner's visitor while the form is
 * open play the part of another user. Replies are held, faked or aborted where the order of
 * requests matters.
 */
import {
  type Event,
  between,
  idsIn,
  newClass,
  read,
  save,
  unchangedEvent,
} from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { dayAhead as day } from '../days.ts';
import { hold } from '../hold.ts';
import { openPage } from '../open-page.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { expectClosed, openEvent } from './event-page.ts';

const ownId = async (owner: Visitor): Promise<string> =>
  (await owner.get('user_logined')).account_owner_trainer_id;

test('a session for a client can be booked with a single tap', async ({ page, signIn, owner }) => {
  const [client] = Object.values(await owner.get('clients')) as { id: string }[];
  await signIn('owner@example.com');
  // The start time and the client come from the navigation state, so nothing has to be filled in
  // before booking.
  await openEvent(page, { date: `${day(3)}T04:30:00`, isHourSegment: true, clientId: client?.id });
  await expect(page.locator('app-event').getByText('1 client selected')).toBeVisible();
  // A quick second tap must not book again. The list at the end has one inner array for one event,
  // holding one client id.
  await page.getByRole('button', { name: 'Book session' }).dblclick();
  await expect(page.getByText('Session has been booked')).toBeVisible();
  await expectClosed(page);
  const booked = (await between(owner, day(3), day(4))).filter(({ date }) => date === `${day(3)} 04:30:00`);
  expect(booked.map(idsIn)).toEqual([[client?.id]]);
});

test("a trainer can't notify a client whom they don't see", async ({ page, signIn, owner }) => {
  const [client] = Object.values(await owner.get('clients')) as { id: string }[];
  await signIn('owner@example.com');
  const json = { message: 'clients', result: { clients: [] } };
  // The list of clients is emptied, so the client id in the navigation state belongs to nobody the
  // trainer can see, and no address is known for it.
  await page.route('**/data/get/clients/', (route) => route.fulfill({ json }));
  await openEvent(page, { date: `${day(3)} 04:00`, isHourSegment: true, clientId: client?.id });
  await expect(page.getByText('There are selected clients without addresses')).toBeVisible();
  await expect(page.getByLabel('Send email now')).toHaveCount(0);
});

test('an invalid price prevents booking and is shown, even from another tab', async ({ page, signIn }) => {
  await signIn('owner@example.com');
  await openEvent(page, { date: `${day(3)} 04:00` });
  const form = page.locator('app-event');
  // The second character is the letter "o", not a zero. The text must stay as typed, so that the
  // user can correct it.
  await form.getByLabel('Price').fill('5o');
  // Leaves the tab with the price before booking. The form has to return to that tab, or the last
  // check would find the field hidden.
  await form.getByRole('tab', { name: 'Notes' }).click();
  await page.getByRole('button', { name: 'Book session' }).click();
  await expect(page.getByText('Please enter a valid amount')).toBeVisible();
  await expect(form.getByLabel('Price')).toHaveValue('5o');
  await expect(form.getByLabel('Price')).toBeVisible();
});

test('a session for a client has their price, their package and the last email', async ({
  page,
  signIn,
  owner,
}) => {
  const clients: { id: string; email: string }[] = Object.values(await owner.get('clients'));
  const asked = { eventtype: 'session', event_date: `${day(3)} 04:00:00` };
  // Only clients with an email address are considered, because the same client is sent an email
  // further down.
  const offers = await owner.get('specify_service_to_deduct', {
    ...asked,
    clients_ids: clients.filter(({ email }) => email).map(({ id }) => id),
  });
  const client = clients.find(({ id }) => offers[id]?.client_package_id);
  // Gives the client a price of their own, stored as 42.5 and expected in the form as "42.50".
  await owner.set('client', { cid: client?.id, default_session_cost: 42.5 });

  await signIn('owner@example.com');
  const loading = await hold(page, '**/data/get/clients/');
  const hour = { date: `${day(3)} 04:00`, isHourSegment: true };
  const form = page.locator('app-event');
  // Without a client, it can be booked before they have loaded.
  await openEvent(page, hour);
  await form.getByRole('button', { name: 'Close' }).click();
  await expectClosed(page);
  // openEvent() isn't used here, since it waits until no main button is disabled. While the
  // clients are held back, the button for booking has to stay disabled.
  await openPage(page, '/event', { ...hour, clientId: client?.id });
  await settle(page);
  await expect(form.getByRole('button', { name: 'Book session' })).toBeDisabled();
  // This service has no price of its own.
  await form.getByLabel('Service').selectOption('First assessment');
  await loading.release();
  // The service was chosen before the clients arrived, and the client's price must still be filled
  // in afterwards.
  await expect(form.getByLabel('Price')).toHaveValue('42.50');
  const isDeducted = form.getByLabel('Use package or membership instead');
  await isDeducted.check();
  // Toggles the first client in the list and saves the selection. The pattern fits both "1 client
  // selected" and "0 clients selected".
  const choose = async () => {
    await form.getByText(/clients? selected/).click();
    const selection = page.locator('app-client-selection-component');
    await selection.getByRole('checkbox').first().click();
    await selection.getByRole('button', { name: 'Save' }).click();
  };
  await choose();
  await expect(form.getByText('0 clients selected')).toBeVisible();
  // Without a client there is nobody whose package could be used, so the tick must go too.
  await expect(isDeducted).not.toBeChecked();
  await form.getByRole('button', { name: 'Close' }).click();

  await openEvent(page, { ...hour, clientId: client?.id });
  await isDeducted.check();
  await form.getByLabel('Send email now').check();
  const told = form.locator('.tick');
  await told.getByRole('checkbox').check();
  // No email has been sent for this new session yet. After booking with the email turned on, the
  // same line must show when it was mailed.
  await expect(told).not.toContainText('mailed');
  await page.getByRole('button', { name: 'Book session' }).click();
  await expectClosed(page);
  const [event] = (await between(owner, day(3), day(4))).filter(({ date }) => date.endsWith(' 04:00:00'));
  // Checks that the booking has taken the credit, so that its return at the end of the test means
  // something.
  expect(event?.event_clients[0]?.client_package_name).toBeTruthy();
  await openEvent(page, { event });
  await form.getByLabel('Send email now').check();
  await expect(told).toContainText(/\(mailed at .+\)/);

  // Turned off again, the client gets the credit back, and pays the price.
  await isDeducted.uncheck();
  await told.getByRole('checkbox').uncheck();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expectClosed(page);
  // Found by id this time, as the event already exists and only its clients' credit is expected to
  // change.
  const [changed] = (await between(owner, day(3), day(4))).filter(({ id }) => id === event?.id);
  expect(changed?.event_clients[0]?.client_package_name).toBeFalsy();
});

test.describe('in another time zone', () => {
  // The browser runs in Pacific time, but events must keep the wall clock time that the service
  // has stored for them.
  test.use({ timezoneId: 'America/Los_Angeles' });

  test('a class of a series can be moved alone or with the later ones', async ({ page, signIn, owner }) => {
    const evenings = async () =>
      (await between(owner, day(1), day(40))).filter(
        ({ description, repeat_type }) => repeat_type === 'weekly' && description.startsWith('Strength'),
      );
    // A later class has other clients. They are kept, as the client list isn't changed here.
    const last = (await evenings()).at(-1) as Event;
    // Drops the first client from the last class of the series, so its list differs from the
    // others. Saving the series from an earlier class must not copy that class's list over it.
    await owner.set('clients_event', { event_id: last.id, client_ids: idsIn(last).slice(1) });
    const before = await evenings();
    const [first, second] = before;
    // These two checks make sure that the series found is the one the test expects: a class with
    // 12 clients and 3 more waiting.
    expect(first?.event_clients).toHaveLength(12);
    expect(first?.in_waiting_list_count).toBe(3);

    await signIn('owner@example.com');
    await openEvent(page, { event: first });
    await expect(page.getByText('6:00pm - 7:00pm')).toBeVisible();
    await page.locator('app-event').getByLabel('Time').fill('19:15');
    await page.getByRole('button', { name: 'Save', exact: true }).click();
    const question = page.getByRole('alertdialog');
    // Here "No" answers the question without stopping the save, as the message about the changed
    // class shows.
    await question.getByRole('button', { name: 'No' }).click();
    await expect(page.getByText('Class has been changed')).toBeVisible();
    await expectClosed(page);
    const moved = await evenings();
    // The values of moved[0] are spread over those of first, so the date is what gets compared:
    // 18:00 must have become 19:15. A field that has disappeared from the class would fail as
    // well.
    expect(moved[0]).toEqual({ ...first, ...moved[0], date: first?.date.replace('18:00', '19:15') });
    // After the plain "Save", the rest of the series must be the same in every field.
    expect(moved.slice(1)).toEqual(before.slice(1));

    await openEvent(page, { event: second });
    await page.locator('app-event').getByLabel('Time').fill('17:30');
    await page.getByRole('button', { name: 'Save + future recurring' }).click();
    await question.getByRole('button', { name: 'No' }).click();
    await expect(page.getByText('Classes have been changed')).toBeVisible();
    await expectClosed(page);
    const changed = await evenings();
    // The first class was moved alone to 19:15. Saving the second with its later ones must not
    // touch it, as it comes before them.
    expect(changed[0]).toEqual(moved[0]);
    expect(changed.slice(1).map(({ date }) => date)).toEqual(
      before.slice(1).map(({ date }) => date.replace('18:00', '17:30')),
    );
    // Compares the clients of the whole series, including the shorter list of the last class.
    expect(changed.map(idsIn)).toEqual(before.map(idsIn));
  });

  test("events at an hour skipped or repeated by the phone's clock keep their time", async ({
    page,
    signIn,
    owner,
  }) => {
    const trainers = Object.values(await owner.get('trainers')) as { id: string; is_owner: unknown }[];
    const trainer_id = trainers.find(({ is_owner }) => is_owner)?.id;
    // Day 7 is Sunday, and the series starts on Sunday 2027-03-07. It therefore includes 14 March
    // and 7 November, the days when the clocks change in Los Angeles.
    const weekly = { repeat_type: 'weekly', repeat_days: [7], repeat_end: '2027-11-14', trainer_id };
    await save(owner, newClass({ ...weekly, date: '2027-03-07', time: '02:30', description: 'Early' }));
    const calendar = page.locator('app-calendar');
    const early = calendar.locator('app-event-item-component').filter({ hasText: 'Early' });

    // This is 13:00 on 14 March in Los Angeles. The clock jumped from 2:00 to 3:00 that night, so
    // 2:30 doesn't exist there, and a local Date for it would show another time.
    await page.clock.setFixedTime('2027-03-14T20:00:00Z');
    await signIn('owner@example.com');
    await page.getByRole('tablist').getByText('Calendar').click();
    await calendar.getByRole('tab', { name: 'Week' }).click();
    await expect(early).toContainText('2:30AM');
    await calendar.getByRole('tab', { name: 'Day' }).click();
    // The click is near the top of the hour, which gives a booking at 2:00. Both it and the class
    // at 2:30 lie in the skipped hour.
    await calendar.getByRole('button', { name: 'New booking at 2 AM' }).click({ position: { x: 99, y: 4 } });
    await expect(page.getByText('2:00am - 3:00am')).toBeVisible();
    await page.getByRole('button', { name: 'Book session' }).click();
    // The new booking from 2:00 to 3:00 overlaps the class at 2:30, and the question is answered
    // with "Yes" to book it anyway.
    await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
    await expectClosed(page);
    const times = (await between(owner, '2027-03-14', '2027-03-15')).map(({ date }) => date);
    // The service must have received 02:00 as shown. A conversion through the browser's local time
    // would have moved it by an hour.
    expect(times).toEqual(['2027-03-14 02:00:00', '2027-03-14 02:30:00']);

    // On 7 November the clock goes back from 2:00 to 1:00. Counted from midnight, 2:30 is then
    // three and a half hours later, so adding hours to midnight would give the wrong time.
    await page.clock.setFixedTime('2027-11-07T20:00:00Z');
    // The page stays open while its clock jumps by months, and this event lets the app notice. The
    // function runs in the browser, where Event is the DOM class; the Event imported above is only
    // a type.
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
    await calendar.getByRole('tab', { name: 'Week' }).click();
    await expect(calendar.getByText(/7 Nov/)).toBeVisible();
    await expect(early).toContainText('2:30AM');
    await early.getByRole('button').first().click();
    await page.getByText('Edit', { exact: true }).click();
    await expect(page.getByText('2:30am - 3:15am')).toBeVisible();
  });
});

test('a removed client is refunded only once, even after errors', async ({ page, signIn, service }) => {
  // The same service is used by two people: the owner, who manages the class, and a client, who
  // books and pays for it.
  const visitor = new Visitor(service.url);
  const owner = await visitor.signIn('owner@example.com');
  const client = await visitor.signIn('client@example.com');
  const event = await save(owner, newClass({ date: day(4), time: '05:00' }));
  const book = () => client.set('client_do_class_booking', { event_id: event.id, mode: 'pay_with_card' });
  // The client has to pay for the booking, or there would be nothing to refund.
  expect((await book()).error).toBeUndefined();
  const booked = await read(owner, event.id);
  const [summary_client_id] = idsIn(booked);
  const paid = async () => Number((await owner.get('clientsummary', { summary_client_id })).total_paid);
  // Taken after the booking, so it already includes the payment of 20. One refund must therefore
  // leave before - 20, and a second would show as a lower sum.
  const before = await paid();

  await signIn('owner@example.com');
  await openEvent(page, { event: booked });
  const form = page.locator('app-event');
  await form.getByText('1 client selected').click();
  const selection = page.locator('app-client-selection-component');
  await selection.getByRole('checkbox', { checked: true }).first().click();
  await selection.getByRole('button', { name: 'Save' }).click();
  await expect(form.getByText('0 clients selected')).toBeVisible();

  // Collects the requests that cancel a booking from here to the end of the test, across all the
  // attempts to save.
  const cancellations: string[] = [];
  page.on('request', (request) => {
    if (request.url().includes('event_cancel_booking_clients')) cancellations.push(request.url());
  });
  // A colleague has added a client. This stops the save before anybody is cancelled.
  const all = Object.values(await owner.get('clients')) as { id: string; status: string }[];
  const other = all.find(({ id, status }) => status === 'active' && id !== summary_client_id)?.id;
  // Sets the whole list of clients directly in the service, while the form still has the list
  // without the colleague's addition.
  await owner.set('clients_event', { event_id: event.id, client_ids: [summary_client_id, other] });
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  const notice = page.getByRole('alertdialog');
  await expect(notice).toContainText('There are some clients that have been added to this class.');
  await notice.getByRole('button', { name: 'OK' }).click();
  // The form has merged both changes: the client removed here stays removed, and the one added by
  // the colleague is now selected.
  await expect(form.getByText('1 client selected')).toBeVisible();
  expect(cancellations).toHaveLength(0);

  // The cancellation succeeds, but its reply is lost. Then saving the class is refused.
  await page.route(
    '**/data/set/event_cancel_booking_clients/',
    async (route) => {
      // The service handles the request before the reply is dropped. The app can't tell this from
      // a cancellation that never arrived, which is where a second refund could happen.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  // A refusal in the form of a normal reply. It is sent by the route itself, so the service never
  // sees this save and the class stays unchanged.
  const error = {
    message: 'event',
    error: 'The class is locked',
    result: { event: { errors: 'The class is locked' } },
  };
  const popup = page.locator('app-event-booked-client-popup-component');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await popup.getByRole('button', { name: 'No' }).click();
  await expect(popup).toHaveCount(0);
  await page.route('**/data/set/event/', (route) => route.fulfill({ json: error }), { times: 1 });
  // The second attempt gets past the cancellation and is refused at the class itself. The third
  // one goes through.
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('The class is locked')).toBeVisible();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Class has been changed')).toBeVisible();
  await expectClosed(page);
  // Three attempts to save after the notice, but only one request to cancel. The sum paid confirms
  // that the refund was made once.
  expect(cancellations).toHaveLength(1);
  expect(idsIn(await read(owner, event.id))).toEqual([other]);
  expect(await paid()).toBe(before - 20);
});

test('a client who books while the class reloads keeps their booking', async ({ page, signIn, owner }) => {
  const all: { id: string; status: string }[] = await owner.get('clients');
  const [first = '', second = ''] = all.filter(({ status }) => status === 'active').map(({ id }) => id);
  // The class starts with one client, and the form is opened in that state. The second client is
  // added only after that, so the form doesn't know them yet.
  const event = await save(owner, newClass({ date: day(4), time: '20:00', clients: [first] }));
  await signIn('owner@example.com');
  await openEvent(page, { event });
  await owner.set('clients_event', { event_id: event.id, client_ids: [first, second] });
  const reload = await hold(page, '**/data/get/event/');
  // Coming back to the page makes the app load the event again. That reply is held, so the
  // selection below is changed while the reload is still under way.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await reload.isSent;

  const form = page.locator('app-event');
  const selection = page.locator('app-client-selection-component');
  await form.getByText('1 client selected').click();
  // Picks the last client who isn't selected. This must be somebody other than the one added
  // through the service, or the count at the end would be 2 and not 3.
  await selection.getByRole('checkbox', { checked: false }).last().click();
  await selection.getByRole('button', { name: 'Save' }).click();
  await expect(form.getByText('2 clients selected')).toBeVisible();
  await reload.release();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  const notice = page.getByRole('alertdialog');
  await expect(notice).toContainText('There are some clients that have been added to this class.');
  await notice.getByRole('button', { name: 'OK' }).click();
  // The three are the first client, the one picked in the form and the one who booked meanwhile.
  // Neither the reload nor the save may lose one of them.
  await expect(form.getByText('3 clients selected')).toBeVisible();
});

test('a removed client keeps their booking until all questions are answered', async ({
  page,
  signIn,
  service,
}) => {
  const visitor = new Visitor(service.url);
  const owner = await visitor.signIn('owner@example.com');
  const client = await visitor.signIn('client@example.com');
  const all: { id: string; status: string; email: string; full_name: string }[] = await owner.get('clients');
  const other = all.find(
    ({ status, email }) => status === 'active' && email && email !== 'client@example.com',
  );
  // The other client is added first and the paying client books second. That order matters,
  // because the last ticked checkbox below has to be the paying client.
  const { id } = await save(owner, newClass({ date: day(4), time: '20:00', clients: [other?.id] }));
  await client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
  const event = await read(owner, id);

  await signIn('owner@example.com');
  await openEvent(page, { event });
  const form = page.locator('app-event');
  // Moving the class affects the client who stays, so there are two questions to answer: one for
  // the removed client and one for the remaining client.
  await form.getByLabel('Time').fill('21:00');
  await form.getByText('2 clients selected').click();
  const selection = page.locator('app-client-selection-component');
  await selection.getByRole('checkbox', { checked: true }).last().click();
  await selection.getByRole('button', { name: 'Save' }).click();
  const popup = page.locator('app-event-booked-client-popup-component');
  const question = page.getByRole('alertdialog');
  // "Close" gives up the save, and "No" goes on with it. The check at the start of the second
  // round proves that giving up at the last question has left both bookings in place.
  for (const answer of ['Close', 'No']) {
    expect(idsIn(await read(owner, id))).toEqual(idsIn(event));
    await form.getByRole('button', { name: 'Save', exact: true }).click();
    await popup.getByRole('button', { name: 'No' }).click();
    // The popup has already asked about the removed client.
    await expect(question).toContainText(`Booked for this class: ${other?.full_name}.`);
    await expect(question).not.toContainText('Losing a spot');
    await question.getByRole('button', { name: answer }).click();
  }
  await expectClosed(page);
  expect(idsIn(await read(owner, id))).toEqual([other?.id]);
});

// Runs twice: first the client is only removed, then also replaced by another. The class has a
// single spot, so just one person can get it.
test('a freed spot goes to the client selected, or else to the waiting list', async ({
  page,
  signIn,
  service,
}) => {
  const visitor = new Visitor(service.url);
  const owner = await visitor.signIn('owner@example.com');
  const client = await visitor.signIn('client@example.com');
  await signIn('owner@example.com');
  const form = page.locator('app-event');
  const selection = page.locator('app-client-selection-component');
  for (const isReplaced of [false, true]) {
    // The two rounds use different days, so the class of the first round can't get in the way of
    // the second.
    const { id } = await save(
      owner,
      newClass({ date: day(isReplaced ? 5 : 4), time: '05:00', class_max_number: 1 }),
    );
    await client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
    const event = await read(owner, id);
    const others = (Object.values(await owner.get('clients')) as { id: string; status: string }[])
      .filter((one) => one.status === 'active' && !idsIn(event).includes(one.id))
      .map((one) => one.id);
    // The first of the other clients goes on the waiting list. The replacement picked below is the
    // last one not ticked, so that they are different people.
    const [waiting] = others;
    await owner.set('manage_waiting_list', { class_id: id, mode: 'add_client', client_id: waiting });

    await openEvent(page, { event });
    await form.getByText('1 client selected').click();
    await selection.getByRole('checkbox', { checked: true }).click();
    if (isReplaced) await selection.getByRole('checkbox', { checked: false }).last().click();
    await selection.getByRole('button', { name: 'Save' }).click();
    // Waits until the selection has closed, so the next "Save" belongs to the event form.
    await expect(selection).toHaveCount(0);
    await form.getByRole('button', { name: 'Save', exact: true }).click();
    await page.locator('app-event-booked-client-popup-component').getByRole('button', { name: 'No' }).click();
    await expectClosed(page);
    const after = await read(owner, id);
    expect([after.class_max_number, after.event_clients.length]).toEqual([1, 1]);
    // In the first round the waiting client moves up and the list is empty. In the second the
    // chosen client takes the spot, and the waiting client still waits.
    expect(idsIn(after).includes(waiting ?? '')).toBe(!isReplaced);
    expect(after.in_waiting_list_count).toBe(isReplaced ? 1 : 0);
  }
});

test('moving a session onto another one asks first, and keeps its trainer', async ({
  page,
  signIn,
  owner,
}) => {
  const trainers: { id: string; is_owner: 0 | 1 }[] = await owner.get('trainers');
  // Sorts the owner to the front, as is_owner is 1 for them and 0 for others. toSorted() returns a
  // new array, and the defaults cover an empty list.
  const [{ id: trainer_id = '' } = {}, other] = trainers.toSorted((a, b) => b.is_owner - a.is_owner);
  const clients: { id: string; trainer_id: string; status: string }[] = await owner.get('clients');
  const theirs = clients.find(({ status }) => status === 'active');
  // Assigns the client to another trainer than the session's. Selecting a client must not hand the
  // session over to that client's trainer.
  await owner.set('client', { cid: theirs?.id, trainer_id: other?.id });
  const session = { is_class: false, trainer_id, date: day(3) };
  // This session at 04:00 is the obstacle. The edited one starts at 02:00 and is moved to 04:15,
  // into the time of the first.
  await save(owner, newClass({ ...session, time: '04:00' }));
  const event = await save(owner, newClass({ ...session, time: '02:00' }));
  await signIn('owner@example.com');
  await openEvent(page, { event });
  const form = page.locator('app-event');
  await form.getByLabel('Time').fill('04:15');
  await form.getByText('0 clients selected').click();
  const selection = page.locator('app-client-selection-component');
  await selection.getByRole('checkbox').first().check();
  // Going back keeps the selection.
  await selection.getByRole('button', { name: 'Back' }).click();
  await expect(form.getByText('1 client selected')).toBeVisible();
  await expect(form.getByLabel('Assigned trainer')).toHaveValue(trainer_id);
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('There is already another event booked in during this time frame.');
  await question.getByRole('button', { name: 'No' }).click();
  // The other event is only booked after the app has asked whether the trainer is free.
  const free = { message: 'check_double', result: { check_double: 0 } };
  // The check made in advance wrongly reports the trainer as free, once. The save itself then has
  // to discover the conflict and lead to the same question.
  await page.route('**/data/get/check_double/', (route) => route.fulfill({ json: free }), { times: 1 });
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(question).toContainText('There is already another event booked in during this time frame.');
  await question.getByRole('button', { name: 'No' }).click();
  // After two answers of "No", the session must still have its old time in the service.
  expect((await read(owner, event.id)).date).toBe(event.date);
  // At 05:00 the trainer is free, so the save goes through without a question.
  await form.getByLabel('Time').fill('05:00');
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Session has been changed')).toBeVisible();
  await expectClosed(page);
});

test('a client who is busy is only added to an event after a question', async ({ page, signIn, owner }) => {
  const clients: { id: string; status: string; full_name: string }[] = await owner.get('clients');
  const busy = clients.find(({ status }) => status === 'active');
  const hour = { date: day(3), time: '04:00' };
  // Books the client into a first class at the same hour as the second, which is opened without
  // clients.
  await save(owner, newClass({ ...hour, clients: [busy?.id] }));
  const event = await save(owner, newClass(hour));
  await signIn('owner@example.com');
  await openEvent(page, { event });
  const form = page.locator('app-event');
  await form.getByText('0 clients selected').click();
  const selection = page.locator('app-client-selection-component');
  // Searching by full name brings the wanted client to the top, so the first checkbox is theirs.
  await selection.getByRole('searchbox').fill(busy?.full_name ?? '');
  await selection.getByRole('checkbox').first().check();
  await selection.getByRole('button', { name: 'Save' }).click();
  const question = page.getByRole('alertdialog');
  // The check at the start of each round covers the answer before it: after "No", the event must
  // still be without clients. Only "Yes" adds the busy client.
  for (const answer of ['No', 'Yes']) {
    expect(idsIn(await read(owner, event.id))).toEqual([]);
    await form.getByRole('button', { name: 'Save', exact: true }).click();
    await expect(question).toContainText(`${busy?.full_name} is already booked at this time.`);
    await question.getByRole('button', { name: answer }).click();
  }
  await expectClosed(page);
  expect(idsIn(await read(owner, event.id))).toEqual([busy?.id]);
});

test("a session can't be booked at a location that was just deleted", async ({ page, signIn, owner }) => {
  // The reply to adding a location has its new id in the field "success", which is needed to
  // delete it again.
  const { success: id } = await owner.set('event_location', { name: 'Roof' });
  await signIn('owner@example.com');
  const open = () => openEvent(page, { date: `${day(3)} 04:00`, isHourSegment: true });
  await open();
  const place = page.locator('app-event').getByLabel('Location');
  await place.selectOption('Roof');
  // Deleted after it was chosen, so the open form still offers it and sends its id.
  await owner.remove('event_location', id);
  const book = () => page.getByRole('button', { name: 'Book session' }).click();
  await book();
  await expect(page.getByRole('alert')).toContainText('This location no longer exists.');
  // The form stays usable after the refusal: choosing another location is enough to book.
  await place.selectOption('Main hall');
  await book();
  await expectClosed(page);
  await open();
  await expect(place.getByRole('option')).toContainText(['Main hall', 'Studio 1']);
  await expect(place.getByRole('option', { name: 'Roof' })).toHaveCount(0);
});

test('an event shows that its template was removed', async ({ page, signIn, owner }) => {
  // No template has this id. A select element can only have a value for which it has an option, so
  // the form must add one for the missing template.
  const event = await save(owner, newClass({ date: day(4), time: '05:00', class_type_id: 'removed' }));
  await signIn('owner@example.com');
  await openEvent(page, { event });
  await expect(page.locator('app-event').getByLabel('Service')).toHaveValue('removed');
});

test("an event can be changed even if its options can't be loaded", async ({ page, signIn, owner }) => {
  const [client] = Object.values(await owner.get('clients')) as { id: string; full_name: string }[];
  const event = await save(owner, newClass({ date: day(4), time: '05:00', clients: [client?.id] }));
  await signIn('owner@example.com');
  // These three requests fail for the whole test, not just once. Each gives its own message in the
  // form, which explains the count of 3.
  for (const code of ['clients', 'specify_service_to_deduct', 'booking_restrictions_data'])
    await page.route(`**/data/get/${code}/`, (route) => route.abort());
  await openEvent(page, { event });
  const form = page.locator('app-event');
  await expect(form.getByText(/^Unable to load/)).toHaveCount(3);
  // A tap on these would do nothing.
  for (const field of ['Use package or membership instead', 'Notify clients', 'Online booking restrictions'])
    await expect(form.getByText(field)).toHaveCount(0);
  // Changing the time is still possible, and it leads to the question about the booked client
  // although the list of clients is missing.
  await form.getByLabel('Time').fill('05:30');
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  // The event has the names of its clients.
  await expect(page.getByRole('alertdialog')).toContainText(`Booked for this class: ${client?.full_name}`);
  await page.getByRole('button', { name: 'No', exact: true }).click();
  await expectClosed(page);
  expect((await read(owner, event.id)).date).toContain('05:30');
});

test('opening a deleted event shows a message and returns to the calendar', async ({
  page,
  signIn,
  owner,
}) => {
  // Takes place today, so it shows in the day view without moving to another date. With 10 minutes
  // from 23:45, it ends before midnight.
  const today = { date: day(0), time: '23:45', duration_mins: 10, description: 'Late Stretch' };
  // Maps each item of the event's menu to the page it would open. None of these may be left on the
  // screen for a deleted event.
  const pages = { Edit: 'app-event', 'Check-in': 'app-check-in', Clients: 'app-client-selection-component' };
  const calendar = page.locator('app-calendar');
  await signIn('owner@example.com');
  for (const [action, opened] of Object.entries(pages)) {
    // Each round deletes its event, so it needs a new one. It is assigned to the owner, who is the
    // one looking at the calendar.
    const { id } = await save(owner, newClass({ ...today, trainer_id: await ownId(owner) }));
    await page.goto('/tabs/calendar');
    await calendar.getByRole('tab', { name: 'Day' }).click();
    await calendar.getByRole('button', { name: 'Late Stretch' }).click();
    // Deleted while its menu is open, so the app still believes that the event exists when the
    // item is clicked.
    await owner.remove('event', id);
    await page.getByRole('menuitem', { name: action }).click();
    await expect(page.getByText('This event no longer exists')).toBeVisible();
    await expect(page.locator(opened)).toHaveCount(0);
    // The calendar must have dropped the event too, or the user could open it again.
    await expect(calendar.getByRole('button', { name: 'Late Stretch' })).toHaveCount(0);
  }
});

test('saving keeps changes made in another window', async ({ page, context, signIn, owner }) => {
  const event = await save(owner, newClass({ date: day(4), time: '05:00' }));
  await signIn('owner@example.com');
  // A page of the same browser context shares its cookies and storage, so the second window is
  // signed in as well.
  const other = await context.newPage();
  await other.goto('/');
  // Both windows open the event before either of them saves, so the first still shows 05:00 when
  // it saves the new name.
  for (const window of [page, other]) await openEvent(window, { event });
  await other.locator('app-event').getByLabel('Time').fill('06:30');
  await other.getByRole('button', { name: 'Save', exact: true }).click();
  await expectClosed(other);
  await page.locator('app-event').getByLabel('Class name').fill('Gentle Circuit');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expectClosed(page);
  const { date, description } = await read(owner, event.id);
  // The time comes from one window and the name from the other. Had the first window sent its old
  // time as a change, 05:00 would be back.
  expect([date, description]).toEqual([`${day(4)} 06:30:00`, 'Gentle Circuit']);
});

test('changes made before cancelling an event can still be saved', async ({ page, signIn, owner }) => {
  const event = await save(owner, newClass({ date: day(4), time: '05:00' }));
  await signIn('owner@example.com');
  await openEvent(page, { event });
  const form = page.locator('app-event');
  await form.getByLabel('Class name').fill('No Circuit this week');
  // This button only opens the popup. The button of the same name in the popup confirms the
  // cancellation.
  await form.getByRole('button', { name: 'Cancel', exact: true }).click();
  const popup = page.locator('app-event-cancel-component');
  await popup.getByRole('button', { name: 'Cancel', exact: true }).click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('Would you like to save the changes?');
  await question.getByRole('button', { name: 'Yes' }).click();
  await expectClosed(page);
  const { cancelled, description } = await read(owner, event.id);
  // The cancellation and the new name must both be stored, so neither may overwrite the other.
  expect([cancelled, description]).toEqual([1, 'No Circuit this week']);
});

test('saving asks no questions once the user has opened another page', async ({ page, signIn, owner }) => {
  // Takes a repeating event, as only those can be saved together with the later ones.
  const [event] = (await between(owner, day(1), day(20))).filter(({ repeat_type }) => repeat_type);
  await signIn('owner@example.com');
  const checks: string[] = [];
  page.on('request', (request) => {
    if (request.url().includes('serie_check_clients')) checks.push(request.url());
  });
  // The user leaves at two different moments: while the event is loaded again, and while the
  // clients of the series are checked. The held request fixes that moment.
  for (const address of ['**/data/get/event/', '**/serie_check_clients/']) {
    await openEvent(page, { event });
    const request = await hold(page, address);
    await page.getByRole('button', { name: 'Save + future recurring' }).click();
    // Without waiting here, the page could change before the save has started, and nothing would
    // be tested.
    await request.isSent;
    await openPage(page, '/tabs/services');
    await expect(page).toHaveURL(/tabs\/services/);
    // The reply arrives when the form is no longer open. The save must then end quietly, with no
    // loader and no question over the new page.
    await request.release();
    await settle(page);
    await expect(page.locator('app-loader-component')).toHaveCount(0);
    await expect(page.getByRole('alertdialog')).toHaveCount(0);
  }
  // In the first round, the user left before this request was sent.
  expect(checks).toHaveLength(1);
});

test('closing only asks if there are unsaved changes', async ({ page, signIn, owner }) => {
  const [event] = await between(owner, day(2), day(9));
  await signIn('owner@example.com');
  const close = page.locator('app-event').getByRole('button', { name: 'Close' });
  // The first round makes no change, so closing must work at once.
  await openEvent(page, { event });
  await close.click();
  await expectClosed(page);

  await openEvent(page, { event });
  await page.locator('app-event').getByLabel('Description').fill('Bring a towel');
  await close.click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('Would you like to save the changes?');
  // "Close" in the question only dismisses it. The form stays open with its text, so the user can
  // go on editing.
  await question.getByRole('button', { name: 'Close' }).click();
  await expect(question).toHaveCount(0);
  // Going back in the browser must ask the same as the form's own button, and dismissing it must
  // again keep the page and its text.
  await page.goBack();
  await question.getByRole('button', { name: 'Close' }).click();
  await expect(page.locator('app-event').getByLabel('Description')).toHaveValue('Bring a towel');
  await close.click();
  await question.getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('has been changed')).toBeVisible();
  await expectClosed(page);
});

test('an event given to another trainer closes without asking', async ({ page, signIn, service, owner }) => {
  const staff = await new Visitor(service.url).signIn('staff@example.com');
  // The client is taken from the list that the staff member sees, and the event is given to that
  // client's trainer, so the staff member can edit it at first.
  const [trainer_id, theirs] = [await ownId(owner), Object.values(await staff.get('clients'))];
  const [client] = theirs as { id: string; trainer_id: string }[];
  const values = { date: day(4), time: '05:00', trainer_id: client?.trainer_id, clients: [client?.id] };
  const event = await save(owner, newClass(values));
  await signIn('staff@example.com');
  await openEvent(page, { event });
  const form = page.locator('app-event');
  await form.getByLabel('Description').fill('Bring a towel');
  // The owner takes the event over while the staff member has an unsaved description in the form.
  await save(owner, unchangedEvent(event, { trainer_id }));
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText("This event isn't assigned to you.")).toBeVisible();
  // The description is still unsaved, but this user can no longer save it. Asking whether to save
  // would lead to the same refusal again.
  await form.getByRole('button', { name: 'Close' }).click();
  await expectClosed(page);
});

test('saving while going back asks the same questions', async ({ page, signIn, service, owner }) => {
  const { id } = await save(owner, newClass({ date: day(4), time: '05:00' }));
  const client = await new Visitor(service.url).signIn('client@example.com');
  // The booking is paid by card, so removing the client brings up the popup about the refund.
  await client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
  await signIn('owner@example.com');
  await openEvent(page, { event: await read(owner, id) });
  await page.locator('app-event').getByText('1 client selected').click();
  const selection = page.locator('app-client-selection-component');
  await selection.getByRole('checkbox', { checked: true }).click();
  await selection.getByRole('button', { name: 'Save' }).click();
  // The selection must have closed first, so that going back applies to the event form with its
  // unsaved change.
  await expect(selection).toHaveCount(0);
  await page.goBack();
  // Choosing to save here starts the same steps as the button "Save", including the popup for the
  // removed client.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
  const refund = page.locator('app-event-booked-client-popup-component');
  await expect(refund).toContainText('Refund $20.00');
  await refund.getByRole('button', { name: 'No', exact: true }).click();
  await expect(page.getByText('Class has been changed')).toBeVisible();
  await expectClosed(page);
});

test('users with read-only access see no loading errors', async ({ page, signIn, owner }) => {
  const trainers: { id: string; email: string }[] = await owner.get('trainers');
  const staff = trainers.find(({ email }) => email === 'staff@example.com');
  // Keeps the trainer's other data and leaves only the permission to sign in. It is set before the
  // sign-in below, so the app starts with the reduced access.
  await owner.set('trainer', { ...staff, permissions: { LOGIN: 1 } });
  await signIn('staff@example.com');
  await page.locator('app-dashboard app-event-item-component').first().click();
  // With this access, the menu offers to view the event.
  await page.getByRole('menuitem', { name: 'View' }).click();
  const event = page.locator('app-event');
  await expect(event.getByText('Use package or membership instead')).toBeVisible();
  // Data that this user may not load must not appear as a failure. The line before makes sure that
  // the form has got as far as showing its options.
  await expect(event.getByText(/^Unable to load/)).toHaveCount(0);
});

test('saving an event cancelled by a colleague shows a notice first', async ({ page, signIn, owner }) => {
  const event = await save(owner, newClass({ date: day(4), time: '05:00' }));
  await signIn('owner@example.com');
  await openEvent(page, { event });
  const form = page.locator('app-event');
  await form.getByLabel('Class name').fill('Gentle Circuit');
  // Cancels the event in the service while the form has an unsaved name. The value 0 for
  // "uncancel" means that it is cancelled, as the last check shows.
  await owner.set('event_cancel', { event_id: event.id, uncancel: 0 });
  const saveButton = form.getByRole('button', { name: 'Save', exact: true });
  await saveButton.click();
  const notice = page.getByRole('alertdialog');
  await expect(notice).toContainText('This class has been cancelled.');
  await notice.getByRole('button', { name: 'OK' }).click();
  // The notice stops the first save, so the service still has the old name.
  expect((await read(owner, event.id)).description).toBe('Circuit');
  // The form has taken over the new state and offers to undo it. The name typed before is kept, as
  // the second save stores it.
  await expect(form.getByRole('button', { name: 'Uncancel' })).toBeVisible();
  await saveButton.click();
  await expectClosed(page);
  // The second save changes the name and leaves the event cancelled. The form's older state must
  // not bring the class back.
  expect(await read(owner, event.id)).toMatchObject({ description: 'Gentle Circuit', cancelled: 1 });
});
