/*
 * Drives the event editor in a browser and checks when saving a class asks about its clients, what
 * the question says and who gets a message. The tests arrange classes and bookings directly on the
 * service through owner, then sign in on the page, open one class and save a change there. Results
 * are read from the dialogs and messages on the page, from the service's outbox, from the stored
 * events or from the request sent. Later steps of a test build on the bookings and mails left by
 * earlier ones, so their order matters.
 */
import { between, idsIn, newClass, read, save, unchangedEvent } from '../../service/testing/events.ts';
import { Visitor } from '../../service/testing/service.ts';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import { dayAhead as day } from '../days.ts';
import { hold } from '../hold.ts';
import { settle } from '../settle.ts';
import { expect, test } from '../test.ts';
import { expectClosed, openEvent } from './event-page.ts';

/**
 * The part of a client record these tests use: status and email pick clients who can get mail, id
 * books them, and full_name finds them in dialogs. The annotation on the result of owner.get is
 * not checked at run time.
 */
interface Client {
  readonly id: string;
  readonly status: string;
  readonly email: string;
  readonly full_name: string;
}

test('clients of later classes are notified of changes, new clients of a booking', async ({
  page,
  signIn,
  owner,
  service,
}) => {
  const clients: Client[] = await owner.get('clients');
  // The cast promises three active clients with an email address. With fewer in the service's
  // data, a name would be undefined and the test would stop at its first property access.
  const [one, two, three] = clients.filter(({ status, email }) => status === 'active' && email) as [
    Client,
    Client,
    Client,
  ];
  // Gives heading and recipient of the first mail on the outbox page, since exec stops at the
  // first match. The pattern [^] also matches line breaks, and slice(1) drops the full match,
  // leaving for example ['Your class has been changed', address]. An empty outbox gives undefined.
  const latest = async () =>
    /<h2>(.*?)<\/h2>[^]*? to (.*?),/.exec(await (await fetch(`${service.url}/outbox`)).text())?.slice(1);
  const form = page.locator('app-event');

  const series = newClass({ date: day(3), time: '05:00', repeat_type: 'daily', repeat_end: day(6) });
  const event = await save(owner, series);
  const later = (await between(owner, day(5), day(6))).find(({ description }) => description === 'Circuit');
  // Only a later class of the series gets a client. The class opened below has none, which is why
  // the question must speak of future classes only.
  await owner.set('clients_event', { event_id: later?.id, client_ids: [one.id] });
  await signIn('owner@example.com');
  const question = page.getByRole('alertdialog');
  const changes = [
    () => form.getByLabel('Time').fill('06:00'),
    () => form.getByLabel('Location').selectOption('Studio 2'),
  ];
  for (const change of changes) {
    // The event is read afresh in each round because the save before it has changed the series.
    // The second round thus starts from the class already moved to 06:00.
    await openEvent(page, { event: await read(owner, event.id) });
    await change();
    await page.getByRole('button', { name: 'Save + future recurring' }).click();
    await expect(question).toContainText(`Booked for future classes only: ${one.full_name}.`);
    await question.getByRole('button', { name: 'Yes' }).click();
    await expectClosed(page);
  }
  expect(await latest()).toEqual(['Your class has been changed', one.email]);

  // With room for one, the class is full once the visitor has booked, so client two is put on the
  // waiting list. Replacing the visitor by client three then involves three people: one leaving,
  // one waiting and one new.
  const full = await save(owner, newClass({ date: day(4), time: '04:00', class_max_number: 1 }));
  const client = await new Visitor(service.url).signIn('client@example.com');
  await client.set('client_do_class_booking', { event_id: full.id, mode: 'pay_with_card' });
  await owner.set('manage_waiting_list', { class_id: full.id, mode: 'add_client', client_id: two.id });
  await openEvent(page, { event: await read(owner, full.id) });
  await form.getByText('1 client selected').click();
  const selection = page.locator('app-client-selection-component');
  // The one ticked box belongs to the client who booked, so this click takes that client out
  // before client three is looked up and added.
  await selection.getByRole('checkbox', { checked: true }).click();
  await selection.getByRole('searchbox').fill(three.full_name);
  await selection.getByText(three.full_name).click();
  await selection.getByRole('button', { name: 'Save' }).click();
  await form.getByText('Send email now').click();
  await form.locator('app-notify-clients').getByText(three.full_name).click();
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  // The answer here does not affect the mail chosen in the form: client three was ticked there and
  // still gets the booking mail.
  await page.locator('app-event-booked-client-popup-component').getByRole('button', { name: 'No' }).click();
  await expectClosed(page);
  // A mail to the removed or the waiting client at the top of the outbox would fail this check.
  expect(await latest()).toEqual(['Your class has been booked', three.email]);
});

test('moving a class asks whether to notify its clients', async ({ page, signIn, owner, service }) => {
  const clients: Client[] = await owner.get('clients');
  const [one, two] = clients.filter(({ status, email }) => status === 'active' && email) as [Client, Client];
  // Ada has no email address. She is still named in the question with the other two, but only two
  // mails can be sent, and the message afterwards names her.
  const { new_client: ada } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
  const booked = newClass({ date: day(3), time: '05:00', clients: [one.id, two.id, ada.id] });
  const { id } = await save(owner, booked);
  await signIn('owner@example.com');
  const form = page.locator('app-event');
  const question = page.getByRole('alertdialog');
  // The demo's clients have nothing else in the evening.
  for (const [time, answer, notified, message] of [
    ['20:00', 'No', 0, 'Nobody was notified.'],
    ['21:00', 'Yes', 2, 'Not everybody could be notified. No email address: Ada Test.'],
  ] as const) {
    await openEvent(page, { event: await read(owner, id) });
    await form.getByLabel('Time').fill(time);
    await form.getByRole('button', { name: 'Save', exact: true }).click();
    const names = `${one.full_name}, ${two.full_name}, Ada Test`;
    await expect(question).toContainText(`Booked for this class: ${names}.`);
    await question.getByRole('button', { name: answer }).click();
    await expect(page.getByText(message)).toBeVisible();
    await expectClosed(page);
    const outbox = await (await fetch(`${service.url}/outbox`)).text();
    // Splitting at a heading gives one piece more than there are mails: 1 piece for none, 3 pieces
    // for two. The count covers the whole outbox, which works because the first round adds nothing
    // to it.
    expect(outbox.split('Your class has been changed</h2>')).toHaveLength(1 + notified);
  }

  // A colleague's change is kept, although the question was already open.
  await openEvent(page, { event: await read(owner, id) });
  await form.getByLabel('Time').fill('22:00');
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(question).toBeVisible();
  // Stores another field of the same class while the question waits. The save that follows must
  // carry the new time without putting back the old class_max_number.
  await save(owner, unchangedEvent(await read(owner, id), { class_max_number: 9 }));
  await question.getByRole('button', { name: 'No' }).click();
  await expectClosed(page);
  const saved = await read(owner, id);
  // 22:00 comes from the form and 9 from the colleague, so both changes have to survive.
  expect([saved.date, saved.class_max_number]).toEqual([`${day(3)} 22:00:00`, 9]);

  // The answer is kept if the save is refused.
  await openEvent(page, { event: await read(owner, id) });
  await form.getByLabel('Time').fill('20:00');
  const json = { message: 'event', result: { event: { errors: 'Not today' } } };
  // Answers one save with an error in place of the service. The route ends after that single use,
  // so the second click on Save reaches the service.
  await page.route('**/data/set/event/', (route) => route.fulfill({ json }), { times: 1 });
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await question.getByRole('button', { name: 'No' }).click();
  await expect(page.getByText('Not today')).toBeVisible();
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  // No answer is given after the second save. A repeated question would keep the class open and
  // fail here.
  await expectClosed(page);

  // Colleagues have added clients since the app loaded the others, one of them while the class was open.
  const addClient = async (first: string): Promise<Client> =>
    (await owner.set('client', { first, last: 'Late', status: 'active', email: `${first}@example.com` }))
      .new_client;
  const bea = await addClient('Bea');
  const event = await save(owner, newClass({ date: day(4), clients: [bea.id] }));
  await openEvent(page, { event });
  await settle(page);
  // Cyd is created and booked after the class was opened, so neither the client nor the booking
  // can be in what the page has loaded so far.
  const cyd = await addClient('Cyd');
  await owner.set('clients_event', { event_id: event.id, client_ids: [bea.id, cyd.id] });
  // A focus event stands for the user coming back to the window. The page must then show both
  // clients without being reloaded.
  await page.evaluate(() => dispatchEvent(new Event('focus')));
  await expect(form.getByText('2 clients selected')).toBeVisible();
  await settle(page);
  await form.getByLabel('Time').fill('19:00');
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  // Names, not just a count, are expected, so the page needs the records of clients added after
  // its first load.
  await expect(question).toContainText('Booked for this class: Bea Late, Cyd Late.');
  await question.getByRole('button', { name: 'No' }).click();
  await expectClosed(page);

  // Nobody here could be notified, so there is no question.
  await openEvent(page, { event: await save(owner, newClass({ date: day(4), clients: [ada.id] })) });
  await form.getByLabel('Time').fill('20:00');
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await expectClosed(page);
});

test('clients of the first class of a new series can be added to the later ones', async ({
  page,
  signIn,
  owner,
}) => {
  const clients: Client[] = await owner.get('clients');
  const one = clients.find(({ status }) => status === 'active');
  const series = newClass({ date: day(3), time: '05:00', repeat_type: 'daily', repeat_end: day(4) });
  const { id } = await save(owner, series);
  // Books the client in the first class only, so the two classes of the series differ and the save
  // has something to ask.
  await owner.set('clients_event', { event_id: id, client_ids: [one?.id] });
  await signIn('owner@example.com');
  // Changes only the description and leaves any question to the caller, as the first call expects
  // one and the second does not.
  const saveSeries = async (text: string) => {
    await openEvent(page, { event: await read(owner, id) });
    await page.locator('app-event').getByLabel('Description').fill(text);
    await page.getByRole('button', { name: 'Save + future recurring' }).click();
  };
  await saveSeries('Bring a towel');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yes, replace clients too' }).click();
  await expectClosed(page);
  const later = (await between(owner, day(4), day(5))).find(({ description }) => description === 'Circuit');
  // If no later class is found, this compares undefined with the list and fails, so a missing
  // class cannot pass as a match.
  expect(later && idsIn(later)).toEqual([one?.id]);
  // Both classes now have the same client, so this save has to close without an answer.
  await saveSeries('Bring a mat');
  await expectClosed(page);
});

test('clients whose classes stay are not notified of a new schedule', async ({ page, signIn, owner }) => {
  const clients: Client[] = await owner.get('clients');
  const [one, two] = clients.filter(({ status, email }) => status === 'active' && email) as [Client, Client];
  const repeat = { repeat_type: 'daily', repeat_end: day(6) };
  const { id } = await save(owner, newClass({ date: day(3), time: '05:00', ...repeat }));
  const [next] = (await between(owner, day(4), day(5))).filter(
    ({ description }) => description === 'Circuit',
  );
  await owner.set('clients_event', { event_id: id, client_ids: [one.id] });
  // Each client has one class: the first class has client one, the following day's class has
  // client two. This shows whose class is touched by a schedule change.
  await owner.set('clients_event', { event_id: next?.id, client_ids: [two.id] });
  await signIn('owner@example.com');
  const schedule = page.locator('app-event-recurring-modal-component');
  // Changes one field of the repeat settings and saves the series, confirming the alert on the way
  // back to the form. A question about clients is left to the caller. Without an eventId it works
  // on the first series.
  const changeSchedule = async (label: string, value: string, eventId = id) => {
    await openEvent(page, { event: await read(owner, eventId) });
    await page.getByText('Edit schedule').click();
    await schedule.getByRole('switch', { name: 'Edit recurring option' }).click();
    await schedule.getByLabel(label).last().fill(value);
    await schedule.getByRole('button', { name: 'Back' }).click();
    await page.locator('ion-alert').getByRole('button', { name: 'Yes' }).click();
    await page.getByRole('button', { name: 'Save + future recurring' }).click();
  };
  // A later end date only adds classes, so nobody loses a spot and the class closes without a
  // question.
  await changeSchedule('End date', day(8));
  await expectClosed(page);

  // Every second day, so the next class is removed.
  await changeSchedule('Frequency', '2');
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText(`Losing a spot: ${two.full_name}.`);
  await expect(question).not.toContainText('Booked for');
  await question.getByRole('button', { name: 'Yes' }).click();
  await expectClosed(page);

  // The same if all classes of a series have the same client.
  const same = await save(owner, newClass({ date: day(3), time: '04:00', clients: [one.id], ...repeat }));
  // This client keeps a spot on day 3 but loses the one on day 4, so being booked elsewhere in the
  // series must not hide the loss.
  await changeSchedule('Frequency', '2', same.id);
  await expect(question).toContainText(`Losing a spot: ${one.full_name}.`);
});

test('clients of other weekdays are not notified if one weekday of a series moves', async ({
  page,
  signIn,
  owner,
}) => {
  const clients: Client[] = await owner.get('clients');
  const [one, two] = clients.filter(({ status, email }) => status === 'active' && email) as [Client, Client];
  // Seven days in a row contain exactly one Tuesday, whatever day the test runs. A date without a
  // time is parsed as UTC, so getUTCDay gives its weekday in every time zone. If day(9) is the
  // Tuesday, the Wednesday is day(10) and the Thursday day(11).
  const date = [7, 8, 9, 10, 11, 12, 13].map(day).find((each) => new Date(each).getUTCDay() === 2) ?? '';
  const [wednesday, thursday] = [addDays(date, 1), addDays(date, 2)];
  // The series runs on Tuesdays and Thursdays up to the next Tuesday. Client one is booked for the
  // Tuesday and client two, further down, for the Thursday between.
  const repeat = { repeat_type: 'weekly', repeat_days: [2, 4], repeat_end: addDays(date, 7) };
  const { id } = await save(owner, newClass({ date, time: '05:00', clients: [one.id], ...repeat }));
  const other = (await between(owner, thursday, addDays(thursday, 1))).find(
    ({ description }) => description === 'Circuit',
  );
  await owner.set('clients_event', { event_id: other?.id, client_ids: [two.id] });
  await signIn('owner@example.com');
  await openEvent(page, { event: await read(owner, id) });
  // Moves the Tuesday class to Wednesday. The Thursday class stays where it is, so its client must
  // not be named.
  await page.locator('app-event').getByLabel('Date').fill(wednesday);
  await page.getByRole('button', { name: 'Save + future recurring' }).click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText(`Booked for this class: ${one.full_name}.`);
  await expect(question).not.toContainText(two.full_name);
});

test('clients replaced in later classes are notified', async ({ page, signIn, owner, service }) => {
  const clients: Client[] = await owner.get('clients');
  const [one, two] = clients.filter(({ status, email }) => status === 'active' && email) as [Client, Client];
  const repeat = { repeat_type: 'daily', repeat_end: day(4) };
  const first = await save(owner, newClass({ date: day(3), time: '05:00', clients: [one.id], ...repeat }));
  const later = (await between(owner, day(4), day(5))).find(({ description }) => description === 'Circuit');
  // The later class gets a different client, so emptying the first class and replacing clients in
  // the series takes a spot from both.
  await owner.set('clients_event', { event_id: later?.id, client_ids: [two.id] });

  await signIn('owner@example.com');
  await openEvent(page, { event: first });
  const form = page.locator('app-event');
  await form.getByText('1 client selected').click();
  const selection = page.locator('app-client-selection-component');
  await selection.getByRole('checkbox', { checked: true }).click();
  await selection.getByRole('button', { name: 'Save' }).click();
  await form.getByRole('button', { name: 'Save + future recurring' }).click();
  const question = page.getByRole('alertdialog');
  await expect(question).toBeVisible();
  // The phone's back button only closes the question.
  await page.goBack();
  await expect(question).toHaveCount(0);
  // The form must still hold the removed client's change after the question was closed, so saving
  // again asks the same thing.
  await form.getByRole('button', { name: 'Save + future recurring' }).click();
  // Two questions follow each other in the same kind of dialog: first whether to replace the
  // clients, then whether to go on although spots are lost. Waiting for the second text keeps the
  // next click from hitting the first one.
  await question.getByRole('button', { name: 'Yes, replace clients too' }).click();
  await expect(question).toContainText('Losing a spot: ');
  await question.getByRole('button', { name: 'Yes' }).click();
  await expectClosed(page);
  expect((await read(owner, later?.id ?? '')).event_clients).toEqual([]);
  const outbox = await (await fetch(`${service.url}/outbox`)).text();
  // Client one was removed in the form and client two only through the replacement, yet both must
  // have a cancellation mail.
  for (const { email } of [one, two])
    expect(outbox).toMatch(new RegExp(`Your booking has been cancelled</h2>[^]*? to ${email},`));
});

test('saving again after a lost reply asks before notifying clients twice', async ({
  page,
  signIn,
  owner,
  service,
}) => {
  const [client] = ((await owner.get('clients')) as readonly Client[]).filter(({ email }) => email);
  const booked = { clients: [client?.id], date: day(3), time: '05:00' };
  await signIn('owner@example.com');
  await openEvent(page, { event: await save(owner, newClass(booked)) });
  const form = page.locator('app-event');
  await form.getByLabel('Time').fill('04:00');
  await form.getByText('Send email now').click();
  await form.locator('.tick').click();
  // The request is passed on to the service and only its reply is dropped. The change is stored
  // and the mail sent, while the page sees a failed save.
  await page.route('**/data/set/event/', async (route) => (await route.fetch(), route.abort()), { times: 1 });
  const saveAgain = () => form.getByRole('button', { name: 'Save', exact: true }).click();
  await saveAgain();
  await expect(page.getByText('Unable to reach the server.')).toBeVisible();
  await saveAgain();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('Send the notification about this change again?');
  // Cancelling keeps the class open with its change, so the next steps can switch the mail off and
  // save once more.
  await question.getByRole('button', { name: 'Cancel' }).click();
  // Without notifications, the change is saved again without asking.
  await form.getByText('Send email now').click();
  await saveAgain();
  await expect(page.getByText('Class has been changed')).not.toContainText('notified');
  await expectClosed(page);
  const outbox = await (await fetch(`${service.url}/outbox`)).text();
  // Two pieces mean one mail: the first attempt sent it and the later save added none.
  expect(outbox.split('Your class has been changed</h2>')).toHaveLength(2);
});

test('the message counts clients who were notified at an earlier attempt', async ({
  page,
  signIn,
  owner,
}) => {
  const clients = ((await owner.get('clients')) as readonly Client[]).filter(({ email }) => email);
  const [one, two] = clients as [Client, Client];
  await signIn('owner@example.com');
  const form = page.locator('app-event');
  const selection = page.locator('app-client-selection-component');
  // Clicking a name switches that client on or off, so choosing the same name twice restores the
  // selection. The pattern finds the button with one client, several or none selected.
  const choose = async (...names: readonly string[]) => {
    await form.getByText(/clients? selected|Select clients/).click();
    for (const name of names) await selection.getByText(name).click();
    await selection.getByRole('button', { name: 'Save' }).click();
  };
  const saveEvent = () => form.getByRole('button', { name: 'Save', exact: true }).click();
  const popup = page.locator('app-event-booked-client-popup-component');
  // Each row holds what happens after a failed save and the message expected then. Client one has
  // been removed and the mail agreed to. Saving again counts that client, also removing client two
  // with the answer No still counts one, and putting client one back leaves nobody to count.
  const changes: [change: () => Promise<void>, text: string][] = [
    [saveEvent, '1 client notified.'],
    [
      async () => {
        await choose(two.full_name);
        await saveEvent();
        await popup.getByRole('button', { name: 'No' }).click();
      },
      '1 client notified.',
    ],
    [
      async () => {
        await choose(one.full_name);
        await saveEvent();
      },
      "Booked clients weren't notified.",
    ],
  ];
  for (const [change, text] of changes) {
    const booked = { clients: [one.id, two.id], date: day(3), time: '05:00' };
    const event = await save(owner, newClass(booked));
    await openEvent(page, { event });
    await choose(one.full_name);
    // Unlike a lost reply, this request never reaches the service, so the class is still stored
    // with both clients when the second attempt starts.
    await page.route('**/data/set/event/', (route) => route.abort(), { times: 1 });
    await saveEvent();
    await popup.getByRole('button', { name: 'Yes, send email' }).click();
    await expect(page.getByText('Unable to reach the server.')).toBeVisible();
    await change();
    await expect(page.getByText('Class has been changed')).toContainText(text);
    await expectClosed(page);
    // The next round books the same clients at the same date and time, so this class is cancelled
    // first.
    await owner.set('event_cancel', { event_id: event.id });
  }
});

test('clients are texted about a change that is saved before they have loaded', async ({
  page,
  signIn,
  owner,
}) => {
  const clients: { id: string; phone1: string }[] = await owner.get('clients');
  const id = clients.find(({ phone1 }) => phone1)?.id;
  const texted = { notify_clients_sms: 1, notify_sms_clients_ids: [id] };
  const event = await save(owner, newClass({ date: day(3), time: '05:00', clients: [id], ...texted }));
  await signIn('owner@example.com');
  // Holds back the client list before the class is opened, so that Save is clicked while the page
  // doesn't have the clients yet.
  const loading = await hold(page, '**/data/get/clients/');
  await openEvent(page, { event });
  const form = page.locator('app-event');
  await form.getByLabel('Class name').fill('Gentle Circuit');
  // The wait starts before the click, as a request sent in between would otherwise be missed.
  const saving = page.waitForRequest('**/data/set/event/');
  await form.getByRole('button', { name: 'Save', exact: true }).click();
  await loading.release();
  // The id must be in the request although the list arrived only after the click. The text is
  // compared as compact JSON, with the id as a quoted string.
  expect((await saving).postData()).toContain(`"notify_sms_clients_ids":["${id}"]`);
  await expectClosed(page);
});
