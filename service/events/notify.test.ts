/*
 * Acts on a running service as its owner, clients or trainers do, and reads the messages it has
 * sent from its outbox page, so that recipients, wording, order and times are checked together.
 * Before each test a new service starts with its clock at 08:00 on 10 March 2026, and the
 * variables below are filled anew. Tests put the action in question inside sentBy, which returns
 * only the messages that it caused. Where a state can't easily be reached by requests, they read
 * or change the store directly through the context.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, it } from 'node:test';
import type { Context } from '../core/context.ts';
import { trainerName } from '../core/people.ts';
import { payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { paymentMethods } from '../finances/stored-payment-methods.ts';
import { messages } from '../messaging/message-record.ts';
import { clientMemberships, clientPackages } from '../packages/records.ts';
import { eventLocations } from '../settings/lists.ts';
import { firstOwner, setPaypal } from '../testing/business.ts';
import { between, idsIn, newClass, read, save, unchangedEvent } from '../testing/events.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';
import { events } from './event-record.ts';

interface Person {
  readonly id: string;
  readonly first: string;
  readonly last: string;
  readonly email: string;
  readonly phone1: string;
  readonly status: string;
  readonly parent_family_account_id: string | null;
}

/**
 * The service's clock reads this on each call, so a test moves the time by assigning to it.
 */
let time: string;
/**
 * The store of the running service, seen from inside. It belongs to the current test only, as the
 * next one opens another service.
 */
let context: Context;
let running: Awaited<ReturnType<typeof openService>> | undefined;
let owner: Visitor;
let one: Person;
let two: Person;
let three: Person;
let member: Person;
let main: Person;

beforeEach(async () => {
  // There is no service yet before the first test, hence the optional call.
  await running?.close();
  time = '08:00';
  running = await openService({
    // Without a zone, the text is read as local time.
    now: () => new Date(`2026-03-10T${time}:00`),
    fill: (filled) => {
      context = firstOwner(filled);
    },
  });
  owner = await running.visitor.signIn('owner@example.com');
  const clients: Person[] = await owner.get('clients');
  // Rules out master accounts, as they also get the messages of their family and would blur who
  // was told.
  const isAlone = ({ id }: Person) => clients.every((other) => other.parent_family_account_id !== id);
  const reached = clients.filter(
    (client) => client.status === 'active' && client.email && client.phone1 && isAlone(client),
  );
  // The tests need three such clients who can be reached by e-mail and by SMS. The cast doesn't
  // check that the example data has them.
  [one, two, three] = reached as [Person, Person, Person];
  member = clients.find((client) => client.parent_family_account_id) as Person;
  main = clients.find(({ id }) => id === member.parent_family_account_id) as Person;
});
after(() => running?.close());

interface Letter {
  readonly to: string;
  readonly date: string;
  readonly subject: string;
  readonly text: string;
}

/**
 * What stands before the first article is the head of the page, so it is dropped. The page lists
 * the newest message first.
 */
const letters = async (): Promise<Letter[]> =>
  (await (await fetch(`${running?.url}/outbox`)).text())
    .split('<article>')
    .slice(1)
    .map((letter) => {
      // The "s" flag lets a text run over several lines. A message that doesn't fit the pattern
      // gives empty strings, so a comparison fails instead of the parsing.
      const [, subject = '', to = '', date = '', text = ''] =
        /<h2>(.*?)<\/h2>.*?<small>(?:From .*? to|To) (.*?), (.*?)<\/small>.*?pre-line">(.*?)<\/p>/s.exec(
          letter,
        ) ?? [];
      return { to, date, subject, text };
    });

/**
 * Returns the messages sent during the action, oldest first. With 3 before and 5 after, slice(0,
 * -3) keeps the two newest, which are then reversed.
 */
async function sentBy(act: () => Promise<unknown>): Promise<Letter[]> {
  const { length } = await letters();
  await act();
  // With an empty outbox before, -0 is falsy and becomes undefined, so everything is kept;
  // slice(0, -0) would keep nothing.
  return (await letters()).slice(0, -length || undefined).reverse();
}

/**
 * For steps that must succeed: an error in the reply fails the test at once and names the request,
 * instead of showing up later as a missing message.
 */
const set = async (code: string, request: object) => {
  const reply = await owner.set(code, request);
  assert.equal(reply.error ?? reply.errors, undefined, code);
  return reply;
};
/**
 * Sorted, so that the order of sending doesn't matter. Expected lists with several addresses are
 * sorted too, as the addresses come from the example data.
 */
const subjects = (sent: readonly Letter[]) => sent.map(({ to, subject }) => `${to}: ${subject}`).sort();

it('notifies waiting clients of a spot and its price, or of a cancellation', async () => {
  // With one place and one client the class is full, so others can only wait.
  const full = { clients: [one.id], class_max_number: 1, class_rate: 20 };
  const wait = (event: string, client: Person) =>
    set('manage_waiting_list', { class_id: event, mode: 'add_client', client_id: client.id });
  const { id } = await save(owner, newClass(full));
  await wait(id, two);
  await wait(id, three);
  // Two requests make up one removal: the first cancels the booking, the second saves the class
  // without the client. Their messages are compared together, so it doesn't matter which of them
  // fills the spot.
  const moved = await sentBy(async () => {
    await set('event_cancel_booking_clients', { event_id: id, clients_ids: [one.id], notify: true });
    await save(owner, newClass({ ...full, eid: id, clients: [] }));
  });
  // Of the two who wait, the one who joined first moves up; the other hears nothing.
  assert.deepEqual(subjects(moved), [
    ...[`${one.email}: Your booking has been cancelled`, `${two.email}: Your class has been booked`].sort(),
  ]);
  assert.match(moved.find(({ to }) => to === two.email)?.text ?? '', /It costs \$20\.00\./);

  const cancellation = { event_id: id, uncancel: 0, notify: true, reason: 'Sorry.\nSee you soon' };
  const off = await sentBy(() => set('event_cancel', cancellation));
  assert.deepEqual(
    subjects(off),
    [
      `${two.email}: Your class has been cancelled`,
      `${three.email}: The class you are on the waiting list for has been cancelled`,
    ].sort(),
  );
  // From here on the second client is booked and the third still waits, so a cancellation has
  // different words for them.
  const inbox = messages(context).where(({ client_id }) => client_id === two.id);
  assert.equal(inbox.at(-1)?.is_read, 0, 'the client sees that there is news');
  // The line break in the reason has become markup in the stored message.
  assert.match(inbox.at(-1)?.text ?? '', /Sorry\.<br>See you soon$/);
  // Both hear that the class takes place again, the booked client and the waiting one.
  const on = await sentBy(() => set('event_cancel', { event_id: id, uncancel: 1, notify: true }));
  assert.equal(on.length, 2);

  // The only place is taken, but a trainer who picks somebody from the list can still add them.
  const byHand = await sentBy(() =>
    set('manage_waiting_list', { class_id: id, mode: 'add_to_class', list_id: three.id }),
  );
  assert.deepEqual(subjects(byHand), [`${three.email}: Your class has been booked`]);

  // 2 March is before the clock's 10 March. Correcting the list of a class that is over, by
  // removing one client and adding another, must not send anything.
  const { id: class_id } = await save(owner, newClass({ ...full, date: '2026-03-02' }));
  const corrected = await sentBy(async () => {
    for (const [mode, client] of [
      ['remove', two],
      ['add_to_class', three],
    ] as const) {
      await wait(class_id, client);
      await set('manage_waiting_list', { class_id, mode, list_id: client.id });
    }
  });
  assert.deepEqual(corrected, [], 'the class is over');

  const gone = await save(owner, newClass({ ...full, date: '2026-07-08' }));
  await wait(gone.id, two);
  // This client has neither an e-mail address nor a phone number.
  const { new_client } = await set('client', { first: 'Ada', last: 'Mute', status: 'active' });
  const mute = await save(owner, newClass({ clients: [new_client.id] }));
  const { result } = await owner.remove('event', mute.id);
  // The class is removed all the same; the reply tells the trainer who doesn't know of it and why.
  assert.match(result.success.not_told, /No email address: Ada Mute/);
  assert.deepEqual(
    subjects(await sentBy(() => owner.remove('event', gone.id))),
    [
      `${one.email}: Your class has been cancelled`,
      `${two.email}: The class you are on the waiting list for has been cancelled`,
    ].sort(),
  );

  // When payment is required, a client whom the owner put on the list doesn't simply get the free
  // spot: they are taken off the list and told so.
  await set('client_area_settings', { signup_class_pay_options: 'force_payments' });
  const other = await save(owner, newClass({ ...full, date: '2026-07-08' }));
  await wait(other.id, two);
  const dropped = await sentBy(() => set('clients_event', { event_id: other.id, client_ids: [] }));
  assert.deepEqual(subjects(dropped), [`${two.email}: You are no longer on the waiting list`]);
});

it('sends a receipt for a spot from the waiting list, and continues if a card is declined', async () => {
  await set('client_area_settings', { signup_class_pay_options: 'force_payments' });
  const full = newClass({ clients: [one.id], class_max_number: 1, class_rate: 20 });
  // The client needs a stored card, which is checked below, as the charge is made while they are
  // away.
  const [payer] = context.clients.where(({ force_clientpay_type }) => force_clientpay_type === 'stripe');
  assert.ok(payer);
  // Without packages and memberships nothing but the card can pay for the spot.
  for (const { id } of clientPackages(context).all()) clientPackages(context).remove(id);
  for (const { id } of clientMemberships(context).all()) clientMemberships(context).remove(id);
  const [way] = paymentMethods(context).where(({ client_id }) => client_id === payer.id);
  assert.ok(way?.card);
  const client = await running?.visitor.signIn(payer.email);
  // Fills a class, lets the client join its waiting list by themselves, then empties the class so
  // that they move up. Each call uses another date, so the classes don't get in each other's way.
  const moveUp = async (date: string) => {
    const { id } = await save(owner, { ...full, date });
    await client?.set('client_join_waiting_list', { event_id: id });
    return sentBy(() => set('clients_event', { event_id: id, client_ids: [] }));
  };
  // The receipt comes before the confirmation, which names the amount too.
  const paid = await moveUp('2026-07-07');
  assert.deepEqual(
    paid.map(({ subject }) => subject),
    ['Your receipt from Northlane Strength', 'Your class has been booked'],
  );
  assert.match(paid[1]?.text ?? '', /\$20\.00 has been taken/);

  // The client isn't charged a price that they haven't seen.
  const dearer = { ...full, date: '2026-07-08' };
  // The client joins at $20.00, and the price rises to $35.00 while they wait. When the spot
  // becomes free, they lose their place and the message gives both prices.
  const { id } = await save(owner, dearer);
  await client?.set('client_join_waiting_list', { event_id: id });
  await save(owner, { ...dearer, eid: id, class_rate: 35 });
  const [passed] = await sentBy(() => set('clients_event', { event_id: id, client_ids: [] }));
  assert.match(passed?.text ?? '', /no longer on the waiting list.* now costs \$35\.00, not \$20\.00\./);

  // With the stored card changed like this the charge fails. The only message says that the client
  // is off the list: no receipt, no booking, and the request itself still succeeds.
  paymentMethods(context).change(way.id, { card: { ...way.card, ccnumber: '9995' } });
  assert.deepEqual(
    (await moveUp('2026-07-09')).map(({ subject }) => subject),
    ['You are no longer on the waiting list'],
  );
});

it('notifies new clients of a booking, and others of a change', async () => {
  // The first client is booked without being told; the second joins with the save below.
  const { id } = await save(owner, newClass({ clients: [one.id] }));
  const ids = [one.id, two.id];
  // E-mail and SMS have separate switches and lists. Both clients are on both lists, which makes
  // four messages.
  const notified = {
    notify_clients: 1,
    notify_clients_ids: ids,
    notify_clients_sms: 1,
    notify_sms_clients_ids: ids,
  };
  const sent = await sentBy(() =>
    save(owner, newClass({ eid: id, clients: ids, time: '19:00', ...notified })),
  );
  // Takes the first verb of each text. The order counts here: e-mails before texts, each in the
  // order of the clients. The later start is a change for one client, while the other is new.
  const news = sent.map(({ to, text }) => [to, /^Your class has been (\w+)/.exec(text)?.[1]]);
  assert.deepEqual(news, [
    [one.email, 'changed'],
    [two.email, 'booked'],
    [one.phone1, 'changed'],
    [two.phone1, 'booked'],
  ]);

  // A client who replaces another one gets the spot before the waiting list does.
  const full = newClass({ clients: [one.id], class_max_number: 1 });
  // The cancelled booking leaves a spot free while the third client waits. The next save gives it
  // to the second client, so the third must not get a message.
  const { id: eid } = await save(owner, full);
  await set('manage_waiting_list', { class_id: eid, mode: 'add_client', client_id: three.id });
  await set('event_cancel_booking_clients', { event_id: eid, clients_ids: [one.id] });
  const mailed = { notify_clients: 1, notify_clients_ids: [two.id] };
  const taken = await sentBy(() => save(owner, { ...full, eid, clients: [two.id], ...mailed }));
  assert.deepEqual(subjects(taken), [`${two.email}: Your class has been booked`]);

  // If a colleague has cancelled it, clients are only told that.
  await set('event_cancel', { event_id: id, uncancel: 0 });
  // This save also drops the second client, but with the class already cancelled neither client is
  // told of a change or a lost booking.
  const silent = await sentBy(() => save(owner, newClass({ eid: id, clients: [one.id], ...notified })));
  assert.deepEqual(subjects(silent), []);
  // Reading the list for check-in still works for a cancelled class; only saving it is refused.
  const checkin_clients_data = await owner.get('clients_for_event_checkin', { checkin_event_id: id });
  assert.match(
    (await owner.set('checkin_event_clients', { checkin_clients_data })).error,
    /This class has been cancelled/,
  );
});

it('names the trainer of a class if somebody else leads it now', async () => {
  const [colleague] = context.trainers.where(({ is_owner }) => !is_owner);
  assert.ok(colleague);
  const booked = newClass({ clients: [one.id], trainer_id: colleague.id });
  // The class starts without a trainer, so that the first save below brings one in.
  const { id: eid } = await save(owner, { ...booked, trainer_id: null });
  const notified = { eid, notify_clients: 1, notify_clients_ids: [one.id] };
  // Both rounds send the same request. The first changes the trainer and names them; the second
  // changes nothing, so the text is neutral and has no trainer.
  for (const [says, wanted] of [
    ['Your class has been changed', ` Trainer: ${trainerName(colleague)}.`],
    ['Your class', ''],
  ]) {
    const [sent] = await sentBy(() => save(owner, { ...booked, ...notified }));
    assert.equal(sent?.text.split('\n')[0], `${says}: Circuit, Tue 7 Jul 2026, 6:00 PM.${wanted}`);
  }
});

it('names a new price to clients who pay it, but not to those who use a credit or agreed to another one', async () => {
  // A new client has no credits and would pay the price in money.
  const { new_client: ada } = await set('client', { first: 'Ada', last: 'Test', email: 'ada@example.com' });
  const { id: eid } = await save(owner, newClass({ clients: [ada.id] }));
  const client = await running?.visitor.signIn('client@example.com');
  // This client books by themselves and so agrees to the price of that moment, which a later one
  // doesn't replace.
  await client?.set('client_do_class_booking', { event_id: eid, mode: '' });
  // Read back from the event, so the list has both clients; the results below come in the same
  // order.
  const clients = idsIn(await read(owner, eid));
  const notified = { notify_clients: 1, notify_clients_ids: clients };
  // Saves the class at a price and returns what each message says about it, or undefined if it is
  // silent.
  const pricesIn = async (class_rate: number) => {
    const sent = await sentBy(() => save(owner, newClass({ clients, eid, class_rate, ...notified })));
    return sent.map(({ text }) => /New price: \S+/.exec(text)?.[0]);
  };
  assert.deepEqual(await pricesIn(25), ['New price: $25.00.', undefined]);
  const [{ id: package_id }] = await owner.get('services_packages');
  const custom_fields = { count_classes: 5, count_sessions: 0, owing: 0, term_count: 40, term_period: '7' };
  // From now on a credit covers the first client's booking, so the step from $25 to $30 no longer
  // concerns them.
  await set('assign_package', { client_id: ada.id, package_id, start_date: '2026-03-09', custom_fields });
  assert.deepEqual(await pricesIn(30), [undefined, undefined]);
});

it('says that the location of a class is new if it has moved there', async () => {
  const [park, hall] = eventLocations(context).all();
  assert.ok(park && hall);
  // The class is booked in the first location and saved in the second, without a message about the
  // booking itself.
  const booked = newClass({ clients: [one.id], location_id: park.id });
  const { id: eid } = await save(owner, booked);
  const notified = { eid, notify_clients: 1, notify_clients_ids: [one.id], location_id: hall.id };
  // The same request goes out twice. Only the first one moves the class; after the second the
  // location is just information, without "New".
  for (const [says, wanted] of [
    ['Your class has been changed', `New location: ${hall.name}.`],
    ['Your class', `${hall.name}.`],
  ]) {
    const [sent] = await sentBy(() => save(owner, { ...booked, ...notified }));
    assert.equal(sent?.text.split('\n')[0], `${says}: Circuit, Tue 7 Jul 2026, 6:00 PM. ${wanted}`);
  }
});

it('notifies clients who only come to later classes of a series', async () => {
  // Four Tuesdays, from 7 to 28 July, with the first client in each.
  const series = newClass({ clients: [one.id], repeat_type: 'weekly', repeat_end: '2026-07-28' });
  const { id: event_id } = await save(owner, series);
  const later = (await between(owner, '2026-07-14', '2026-07-15')).find(
    ({ description }) => description === 'Circuit',
  );
  // The second client comes to the class of 14 July only, so the first class doesn't show them.
  await set('clients_event', { event_id: later?.id, client_ids: [one.id, two.id] });
  // Asked with the clients of the edited class, the service returns those who are only in later
  // ones, with their names for the app to offer.
  const { later_clients } = await owner.get('serie_check_clients', { event_id, clients: [one.id] });
  assert.deepEqual(later_clients, { [two.id]: `${two.first} ${two.last}` });
  await set('event_cancel', { event_id, uncancel: 0 });
  // With the edited class cancelled, the first client counts as one of later classes too, although
  // the request names them.
  const afterCancelled = await owner.get('serie_check_clients', { event_id, clients: [one.id] });
  assert.deepEqual(Object.keys(afterCancelled.later_clients).sort(), [one.id, two.id].sort());
  await set('event_cancel', { event_id, uncancel: 1 });
  const [place] = eventLocations(context).all();
  const notified = {
    editmode: 'all',
    notify_clients: 1,
    notify_clients_ids: [two.id],
    location_id: place?.id,
  };
  // Each call edits the whole series from its first class but notifies only the second client, so
  // the message must be about 14 July and not about the 7th.
  const firstLine = async (changes: object) => {
    const change = { ...series, eid: event_id, time: '19:00', ...notified, ...changes };
    const [sent] = await sentBy(() => save(owner, change));
    return [sent?.to, sent?.text.split('\n')[0]];
  };
  // The old time is given for the client's own class, not for the one that was edited.
  assert.deepEqual(await firstLine({}), [
    two.email,
    `Your class has been changed: Circuit, Tue 14 Jul 2026, 7:00 PM (previously Tue 14 Jul 2026, 6:00 PM). ${place?.name}.`,
  ]);
  // Tuesdays are dropped and Thursdays chosen. The client's only class was on a Tuesday, so for
  // them it is a cancellation, at 19:00, the time set by the save before.
  const onThursdays = { allow_recurring_editing: 1, repeat_days: [4], weekly_recurring_deleted: [2] };
  assert.deepEqual(await firstLine(onThursdays), [
    two.email,
    'Your class has been cancelled: Circuit, Tue 14 Jul 2026, 7:00 PM.',
  ]);
});

it('leaves out clients of other weekdays if only one weekday of a series moves', async () => {
  // Tuesdays and Thursdays up to 16 July: the 7th, 9th, 14th and 16th.
  const weekly = { repeat_type: 'weekly', repeat_days: [2, 4], repeat_end: '2026-07-16' };
  const series = newClass({ clients: [one.id], ...weekly });
  const { id: event_id } = await save(owner, series);
  // One second past 18:00 takes in the class of the 16th even if the end of the range is left out.
  // Without the 14th, two Thursdays remain.
  const thursdays = (await between(owner, '2026-07-09 18:00:00', '2026-07-16 18:00:01')).filter(
    ({ description, date }) => description === 'Circuit' && !date.startsWith('2026-07-14'),
  );
  // The second client replaces the first on Thursdays, so each weekday has a client of its own.
  for (const { id } of thursdays) await set('clients_event', { event_id: id, client_ids: [two.id] });
  // Asks what a planned change would mean, without saving it: the clients returned are those whose
  // classes stay as they are.
  const staying = async (changes: object) =>
    (await owner.get('serie_check_clients', { ...series, event_id, ...changes })).staying_clients;
  const place = eventLocations(context).all()[0]?.id;
  // Moving from Tuesday 7 to Wednesday 8 July leaves Thursdays alone, so their client stays. A new
  // time or location applies to both weekdays, so nobody does, even if the day moves as well.
  assert.deepEqual(
    [
      await staying({ date: '2026-07-08' }),
      await staying({ time: '19:00' }),
      await staying({ date: '2026-07-08', location_id: place }),
    ],
    [[two.id], [], []],
  );
});

it('says that an event has been booked until the client knows of it or it is moved', async () => {
  const notified = { notify_clients: 1, notify_clients_ids: [one.id] };
  // Saves the class and returns the subjects sent to the first client. The changes come last, so
  // they can replace any of the usual values.
  const change = async (eid: string, changes: object = {}) =>
    subjects(await sentBy(() => save(owner, newClass({ clients: [one.id], eid, ...notified, ...changes }))));
  const { id } = await save(owner, newClass({ clients: [one.id] }));
  // Nothing has changed, but the client hasn't been told of the booking yet.
  assert.deepEqual(await change(id), [`${one.email}: Your class has been booked`]);
  // The other client is new but not on the list to be notified. For the first nothing is
  // different, so the subject is neutral.
  assert.deepEqual(await change(id, { clients: [one.id, two.id] }), [`${one.email}: Your class`]);
  assert.deepEqual(await change(id, { duration_mins: 50 }), [`${one.email}: Your class has been changed`]);
  const moved = await save(owner, newClass({ clients: [one.id] }));
  // The client wasn't told of this booking either, but a new time is the more important news.
  assert.deepEqual(await change(moved.id, { time: '19:00' }), [`${one.email}: Your class has been changed`]);

  // A text counts as telling the client just like an e-mail: the second one no longer says that
  // the class has been booked.
  const texted = { notify_clients: 0, notify_clients_sms: 1, notify_sms_clients_ids: [one.id] };
  const { id: eid } = await save(owner, newClass({ clients: [one.id], ...texted }));
  const [sms] = await sentBy(() => save(owner, newClass({ clients: [one.id], eid, ...texted })));
  assert.match(sms?.text ?? '', /^Your class: Circuit/);
});

it('says that a class has been changed to clients who booked it themselves', async () => {
  // Even with this notice off, a client who made the booking knows of it. A new price must
  // therefore read as a change and not as a booking.
  await set('settings', { mode: 'notifications', email_book_cancel_client_notify: 0 });
  const { id: eid } = await save(owner, newClass({ class_enable_booking: 1 }));
  const client = await running?.visitor.signIn('client@example.com');
  await client?.set('client_do_class_booking', { event_id: eid, mode: 'pay_with_card' });
  // The id is taken from the store, as the class is saved with the list of its clients.
  const clients = context.clients.where(({ email }) => email === 'client@example.com').map(({ id }) => id);
  const notified = { notify_clients: 1, notify_clients_ids: clients };
  const changed = await sentBy(() => save(owner, newClass({ clients, eid, class_rate: 15, ...notified })));
  assert.deepEqual(subjects(changed), ['client@example.com: Your class has been changed']);
});

it('tells clients who lose a class what they get back', async () => {
  const client = await running?.visitor.signIn('client@example.com');
  const self = context.clients.where(({ email }) => email === 'client@example.com')[0]?.id;
  const [{ id: package_id, name }] = await owner.get('services_packages');
  const custom_fields = { count_classes: 5, count_sessions: 0, owing: 0, term_count: 40, term_period: '7' };
  await set('assign_package', { client_id: self, package_id, start_date: '2026-03-09', custom_fields });
  // The client may have other packages; the one just assigned is the last.
  const holding = clientPackages(context)
    .where(({ client_id }) => client_id === self)
    .at(-1);

  // Two classes, on 7 and 14 July, so one case can lose either one or both.
  const series = newClass({ repeat_type: 'weekly', repeat_end: '2026-07-14' });
  // Books both classes in the given way, ends something, and returns what the first message says
  // after the date. No message gives undefined. If nothing follows the date, the whole first line
  // comes back, which is how the third case shows that no return is mentioned.
  const ended = async (way: object, end: (event_id: string) => Promise<unknown>, nextWay = way) => {
    const { id } = await save(owner, series);
    const all = (await between(owner, '2026-07-07 18:00:00', '2026-07-14 18:00:01')).filter(
      ({ description }) => description === 'Circuit',
    );
    // Only the first class is paid in the first way; a second way may apply to the later one, to
    // mix card and balance.
    for (const [index, { id: event_id }] of all.entries())
      await client?.set('client_do_class_booking', { event_id, ...(index ? nextWay : way) });
    const [sent] = await sentBy(() => end(id));
    // Cleans up for the next case, which finds its classes by their description and would
    // otherwise pick up these too.
    for (const event of all) await owner.remove('event', event.id);
    return sent?.text.split('\n')[0]?.split('6:00 PM. ').at(-1);
  };
  // Returns the action instead of running it, because the id is only known once the series is
  // saved.
  const cancel = (more: object) => (event_id: string) =>
    set('event_cancel', { event_id, uncancel: 0, notify: 1, ...more });
  // The credit goes back when the class is cancelled, here without a message. Removing the client
  // afterwards returns nothing more, so the message must not promise a credit again.
  const removeCancelled = async (event_id: string) => {
    await set('event_cancel', { event_id, uncancel: 0 });
    const removed = { clients_ids: [self], refund_clients_ids: [self] };
    await set('event_cancel_booking_clients', { event_id, ...removed, notify: true });
  };
  // Cancelling alone leaves a card payment as account credit. Removing the class afterwards sends
  // $20.00 back, which is news; for a booking paid from the balance there is none.
  const removeWhenCancelled = async (event_id: string) => {
    await set('event_cancel', { event_id, uncancel: 0 });
    await owner.remove('event', event_id);
  };
  const withCredit = { mode: 'deduct_package', client_package_id: holding?.id };
  const withCard = { mode: 'pay_with_card' };
  const withBalance = { mode: 'pay_with_incredit' };
  // Gives the client a balance from which the bookings in the third way can be paid.
  await set('payment', { client_id: self, type: 'cash', date: '2026-03-10', amount: 500 });
  assert.ok(running);
  // This trainer must not see prices, so messages about what they do say "the payment" instead of
  // an amount.
  const blind = await trainerWith(running.visitor, ['CALENDAR_ALL_EDIT', 'HIDE_BOOKING_PRICES', TAKES_MONEY]);
  // Saves the whole series without clients. Both bookings end, which makes $40.00 or 2 credits in
  // one message.
  const removeClient = async (eid: string) => {
    const event = await read(owner, eid);
    const all = { clients: [], editmode: 'all', not_update_future_clients: true };
    await save(owner, unchangedEvent(event, { ...all, notify_clients: 1, notify_clients_ids: [self] }));
  };
  const leave = async (event_id: string) => client?.set('client_cancel_class_booking', { event_id });
  const remove = (event_id: string) =>
    set('event_cancel_booking_clients', { event_id, clients_ids: [self], notify: true });
  // Wraps an ending so that the payments for the class are still pending when it happens. The
  // money hasn't arrived, so the message can't speak of giving it back.
  const unpaid = (end: (event_id: string) => Promise<unknown>) => async (event_id: string) => {
    // A payment names the booking it is for, so the bookings are read before they end.
    const { bookings } = events(context).get(event_id);
    const isTheirs = ({ item_id }: Payment) => bookings.some(({ id }) => id === item_id);
    for (const { id } of payments(context).where(isTheirs))
      payments(context).change(id, { status: 'pending' });
    // The client is shown the same before they confirm, which is why this is asked ahead of the
    // ending.
    const { refund_notification } = await client?.get('client_booking_cancellation_data', { event_id });
    assert.equal(refund_notification, '$20.00 will not be collected from your account.');
    await end(event_id);
  };
  const removeSeries = (eid: string) => blind.set('delete_event_and_future_classes', { eid });
  // The cases share one client, package and balance. Each await finishes before the next begins,
  // so they run strictly one after another and in the order of the expected texts. If $20.00 is
  // pending, leaving or being removed stops the collection, while a plain cancellation lets it go
  // on and keeps the money as credit. In the last case one class was paid by card and one from the
  // balance, hence "partly".
  assert.deepEqual(
    [
      await ended(withCredit, cancel({ reason: 'I am ill' })),
      await ended(withCredit, cancel({ all: 1 })),
      await ended(withCredit, removeCancelled),
      await ended(withCard, cancel({})),
      await ended(withCard, (id) => owner.remove('event', id)),
      await ended(withCard, leave),
      await ended(withCard, unpaid(leave)),
      await ended(withCard, unpaid(remove)),
      await ended(withCard, unpaid(cancel({}))),
      await ended(withCard, removeWhenCancelled),
      await ended(withBalance, removeWhenCancelled),
      await ended(withCard, removeClient),
      await ended(withCredit, removeClient),
      await ended(withCard, removeSeries, withBalance),
    ],
    [
      `You get back 1 credit from ${name}. I am ill`,
      `You get back 2 credits from ${name}.`,
      'Your booking has been cancelled: Circuit, Tue 7 Jul 2026, 6:00 PM.',
      'You get back $20.00 as account credit.',
      'You get back $20.00.',
      'You get back $20.00.',
      '$20.00 will not be collected from your account.',
      '$20.00 will not be collected from your account.',
      '$20.00 will still be collected, and stays as account credit.',
      'You get back $20.00.',
      undefined,
      'You get back $40.00.',
      `You get back 2 credits from ${name}.`,
      'You get back the payment, partly as account credit.',
    ],
  );
});

// A series with an end lists the client's days, here two; one without an end can't, so its rhythm
// is given.
for (const [what, end, days] of [
  ['a series', { repeat_end: '2026-07-14' }, 'Tue 7 Jul 2026, 6:00 PM; Tue 14 Jul 2026, 6:00 PM'],
  ['a series without an end', { repeat_unlimited: 1 }, 'every week from Tue 7 Jul 2026, 6:00 PM'],
] as const)
  it(`tells a client who was removed from ${what} that only their booking is cancelled`, async () => {
    const series = newClass({ clients: [one.id, two.id], repeat_type: 'weekly', ...end });
    const { id: eid } = await save(owner, series);
    // The list that the trainer saw has both clients and the new one only the first, so the second
    // counts as removed on purpose.
    const removed = { eid, clients: [one.id], clients_seen: [one.id, two.id] };
    const notified = { editmode: 'all', not_update_future_clients: 1, notify_clients: 1 };
    const [sent] = await sentBy(() =>
      save(owner, { ...series, ...removed, ...notified, notify_clients_ids: [two.id] }),
    );
    // "Your booking" and not "Your class", as the class goes on for the other client.
    assert.equal(sent?.text.split('\n')[0], `Your booking has been cancelled: Circuit, ${days}.`);
  });

it('names no location for a series if one of its classes is elsewhere', async () => {
  const [place, other] = eventLocations(context).all();
  const description = 'Elsewhere';
  // A description of its own lets the later class be found among others on that day.
  const series = { description, repeat_type: 'weekly', repeat_end: '2026-07-14', clients: [one.id] };
  const { id: eid } = await save(owner, newClass({ ...series, location_id: place?.id }));
  const notified = { clients_seen: [one.id], notify_clients: 1, notify_clients_ids: [one.id] };
  // Moves all classes to a new time, so that there is something to tell, and returns whether the
  // message names the location. Without a message the result is undefined, which fits neither true
  // nor false below.
  const move = async (time_: string) => {
    const request = { ...series, eid, location_id: place?.id, time: time_, editmode: 'all', ...notified };
    const [sent] = await sentBy(() => save(owner, newClass(request)));
    return sent?.text.includes(place?.name ?? '');
  };
  assert.equal(await move('18:15'), true);
  const found = await between(owner, '2026-07-14', '2026-07-15');
  const later = found.find((event) => event.description === description);
  assert.ok(later);
  // Only the class of 14 July moves elsewhere. The next change of the series leaves it there, so
  // no single location is right for both days.
  await save(owner, unchangedEvent(later, { location_id: other?.id }));
  assert.equal(await move('18:30'), false);
});

it('names the days that are cancelled for a client who keeps the others', async () => {
  // Three classes: Tuesday 7, Thursday 9 and Tuesday 14 July. Thursday 16 is past the end.
  const weekly = { repeat_type: 'weekly', repeat_days: [2, 4], repeat_end: '2026-07-14' };
  const series = newClass({ ...weekly, clients: [one.id] });
  const notified = { clients_seen: [one.id], notify_clients: 1, notify_clients_ids: [one.id] };
  // Each case saves a series of its own, so the changes don't add up. The part of the dates that
  // is the same is cut from the text to keep the expected lines short.
  const change = async (changes: object) => {
    const { id: eid } = await save(owner, series);
    // The changes override the series. A new date alone shifts just the edited weekday: Tuesday 7
    // becomes Friday 10 and the 14th becomes the 17th, while Thursday 9 stays.
    const request = { ...series, eid, editmode: 'all', ...notified, ...changes };
    const [sent] = await sentBy(() => save(owner, request));
    return sent?.text.split('\n')[0]?.replaceAll(' Jul 2026, 6:00 PM', '');
  };
  // Without Thursdays the client keeps two of three days and must hear which one is lost.
  assert.equal(
    await change({ allow_recurring_editing: 1, repeat_days: [2] }),
    'Your class has been changed: Circuit, Tue 7; Tue 14. Cancelled: Thu 9.',
  );
  // The edited class stays on Tuesday 7 although only Thursdays are chosen now. The later Tuesday
  // is cancelled, and the new end makes the list long enough to be put as a rhythm.
  assert.equal(
    await change({ allow_recurring_editing: 1, repeat_days: [4], repeat_end: '2026-08-06' }),
    'Your class has been changed: Circuit, every week on Thu from Tue 7, until Thu 6 Aug 2026. Cancelled: Tue 14.',
  );
  // The class on Thursday still takes place.
  assert.equal(
    await change({ date: '2026-07-10' }),
    'Your class has been changed: Circuit, Thu 9; Fri 10; Fri 17 (previously from Tue 7).',
  );
});

it("doesn't list a class of the series for which a booked client only waits", async () => {
  // One place in each of the two classes, so the clients can swap roles between them.
  const series = newClass({ class_max_number: 1, repeat_type: 'weekly', repeat_end: '2026-07-14' });
  const { id: eid } = await save(owner, { ...series, clients: [one.id] });
  const days = await between(owner, '2026-07-14', '2026-07-15');
  const later = days.find(({ description }) => description === 'Circuit');
  // On 14 July the second client takes the place of the first.
  await set('clients_event', { event_id: later?.id, client_ids: [two.id] });
  // For 7 July the second client only waits, as the first has the place.
  await set('manage_waiting_list', { class_id: eid, mode: 'add_client', client_id: two.id });
  const notified = {
    clients: [one.id],
    clients_seen: [one.id],
    notify_clients: 1,
    notify_clients_ids: [two.id],
  };
  // The message names just the 14th, since waiting for a class isn't coming to it.
  const [sent] = await sentBy(() =>
    save(owner, { ...series, eid, editmode: 'all', class_rate: 25, ...notified }),
  );
  assert.equal(
    sent?.text.split('\n')[0],
    'Your class has been changed: Circuit, Tue 14 Jul 2026, 6:00 PM. New price: $25.00.',
  );
});

it('writes to the master account for family members, with their names', async () => {
  const notified = { notify_clients: 1, notify_clients_ids: [member.id] };
  const texted = { notify_clients_sms: 1, notify_sms_clients_ids: [member.id] };
  // The class is booked for the family member, but both messages go to the address and the phone
  // of the master account.
  const sent = await sentBy(() => save(owner, newClass({ clients: [member.id], ...notified, ...texted })));
  const name = `${member.first} ${member.last}`;
  const [mail, sms] = sent;
  // The name in front tells the reader which member of the family is meant.
  assert.deepEqual([mail?.to, mail?.subject], [main.email, `${name}: Your class has been booked`]);
  assert.deepEqual([sms?.to, sms?.text.startsWith(`${name}: `)], [main.phone1, true]);
  await set('send_email', { mode: 'pts', subject: 'Hi', text: '<p>Hi</p>', clients: [member.id] });

  // A class later on the same day, 23:30, for which a reminder becomes due.
  await save(owner, newClass({ date: '2026-03-10', time: '23:30', clients: [member.id] }));
  // The request at 22:59 is made outside sentBy, so anything it sets off isn't counted. The one at
  // 23:01, 29 minutes before the class, must bring the push message.
  time = '22:59';
  await owner.get('user_logined');
  time = '23:01';
  const [push] = await sentBy(() => owner.get('user_logined'));
  assert.deepEqual(
    [push?.subject, push?.to, push?.text.startsWith(`${name}: Circuit`)],
    ['Push notification', `${main.first} ${main.last}`, true],
  );
});

it('names the client if others have the same address', async () => {
  // Two clients with one address, who aren't a family in the data.
  const ids: string[] = [];
  for (const first of ['Eva', 'Tom'])
    ids.push((await set('client', { first, last: 'Ritter', email: 'ritter@example.com' })).new_id);
  // Both messages arrive in the same mailbox, where only the names tell them apart.
  const sent = await sentBy(() =>
    save(owner, newClass({ clients: ids, notify_clients: 1, notify_clients_ids: ids })),
  );
  const about = 'Your class has been booked';
  assert.deepEqual(
    sent.map(({ subject }) => subject),
    [`Eva Ritter: ${about}`, `Tom Ritter: ${about}`],
  );
});

it('sends one confirmation for several classes, and notifies the business', async () => {
  const client = await running?.visitor.signIn('client@example.com');
  assert.ok(client);
  await setPaypal(owner);
  await set('client_area_settings', { clientpay_onceoff_allowed: true });
  const [place] = eventLocations(context).all();
  // Offers a weekly series, lets the client book its first two classes in the given way, and sums
  // up the messages about it: the subject, whether both days appear in order, and whether the
  // location is named.
  const book = async (pay: (ids: string) => Promise<unknown>) => {
    const series = { repeat_type: 'weekly', repeat_days: [2], frequency: 1, location_id: place?.id };
    const first = await save(owner, newClass(series));
    const offered = await client.get('get_recurring_booking_permissions', { class_id: first.id });
    // The ids come from what the client is offered, not from the calendar, as only those may be
    // booked together.
    const ids = offered.slice(0, 2).map(({ event }: { event: { id: string } }) => event.id);
    const sent = await sentBy(() => pay(ids.join()));
    // Removes the series, so that the next way of paying starts with classes of its own.
    await set('delete_event_and_future_classes', { eid: first.id });
    // Leaves out other messages, such as a receipt.
    const about = sent.filter(({ subject }) => subject.includes('booked'));
    return about.map(({ subject, text }) => [
      subject,
      /7 Jul 2026.*14 Jul 2026/s.test(text),
      text.includes(`${place?.name}.`),
    ]);
  };
  // One message for each reader, not one for each class. The business gets the days but not the
  // location, which it knows.
  const expected = [
    ['Your classes have been booked', true, true],
    ['Hannah Lindqvist has booked 2 classes', true, false],
  ];
  // Sets up an order as the client, then posts its confirmation to the payment page that the
  // service under test has itself. The booking is made by that, not by a request of the client.
  const byPaypal = async (booked_classes_ids: string) => {
    const { order_id, amount } = await client.set('client_pay_pall_setup_order', {
      type: 'mutilclass',
      booked_classes_ids,
    });
    const body = new URLSearchParams({ order: order_id, amount, confirmed: 'now' });
    await fetch(`${running?.url}/paypal/cgi-bin/webscr?item_number=${order_id}`, { method: 'POST', body });
  };
  assert.deepEqual(await book(byPaypal), expected);
  await setPaypal(owner, 0);
  // With PayPal off the same two messages must come from the direct way of paying.
  assert.deepEqual(await book((classes_ids) => client.set('multi_booking_pay', { classes_ids })), expected);
});

it("sends one message about a series, with its schedule or the client's days", async () => {
  const series = { repeat_type: 'weekly', repeat_days: [2], frequency: 1 };
  const ids = [one.id, two.id];
  const notified = { clients: ids, notify_clients: 1, notify_clients_ids: ids };
  // Set inside the action below, as sentBy returns only the messages.
  let id = '';
  const booked = await sentBy(async () => {
    ({ id } = await save(owner, newClass({ ...series, ...notified, repeat_unlimited: 1 })));
  });
  // Many classes are booked, but each client gets a single message.
  assert.equal(booked.length, 2);
  assert.match(booked[0]?.text ?? '', /: Circuit, every week from Tue 7 Jul 2026, 6:00 PM\./);
  // The first class records when its client was last written to, although the message was about
  // the series.
  assert.notEqual((await read(owner, id)).event_clients[0]?.client_sent_book_email, '');

  // One of them only comes to the first class.
  const later = await owner.get('calendar_events', {
    calendar_from: '2026-07-08',
    calendar_to: '2027-12-31',
    trainer_ids: [],
  });
  // Takes the second client out of all classes from 8 July on, so that only 7 July is left for
  // them.
  for (const event of Object.values<{ id: string; description: string }>(later))
    if (event.description === 'Circuit')
      await set('clients_event', { event_id: event.id, client_ids: [one.id] });
  // One request cancels the whole series, but what it means differs for the two clients: the first
  // loses a weekly class, the second a single day.
  const off = await sentBy(() => set('event_cancel', { event_id: id, uncancel: 0, all: 1, notify: true }));
  const textFor = ({ email }: Person) => off.find(({ to }) => to === email)?.text ?? '';
  assert.equal(off.length, 2);
  assert.match(textFor(one), /every week from Tue 7 Jul 2026, 6:00 PM\./);
  assert.match(textFor(two), /Circuit, Tue 7 Jul 2026, 6:00 PM\./);
});

it("sends a trainer's texts at once and others at allowed hours, and names clients who couldn't be reached", async () => {
  // Late in the evening, when only what a person sends should go out at once.
  time = '22:30';
  await set('settings', { mode: 'notifications', sms_notify_waiting_list_come_off: 1 });
  // The recipient of a text sees just a number, so the text must name the business.
  const { business_name } = (await owner.get('user_profile')).organization;
  const notified = { notify_clients_sms: 1, notify_sms_clients_ids: [one.id] };
  let class_id = '';
  const [booked] = await sentBy(async () => {
    ({ id: class_id } = await save(owner, newClass({ clients: [one.id], class_max_number: 1, ...notified })));
  });
  // A text that the trainer asked for has the time of the request, even at this hour.
  assert.equal(booked?.date, '2026-03-10 22:30:00');
  assert.ok(booked.text.includes(business_name));
  await set('manage_waiting_list', { class_id, mode: 'add_client', client_id: two.id });
  const moved = await sentBy(() => set('clients_event', { event_id: class_id, client_ids: [] }));
  // A text that the service sends by itself, here because a spot became free, waits until 08:00
  // the next morning.
  assert.equal(moved.find(({ subject }) => subject === 'SMS')?.date, '2026-03-11 08:00:00');

  // Without an address this client can't get the e-mail about the cancellation.
  const { new_client } = await set('client', { first: 'Ada', last: 'Test', status: 'active' });
  const clients = [one.id, String(new_client.id)];
  const { id } = await save(owner, newClass({ clients }));
  const reply = await set('event_cancel', { event_id: id, uncancel: 0, notify: true });
  // One of two couldn't be reached, so the note says "Not everybody"; if both had failed, it would
  // say "Nobody".
  assert.equal(reply.not_told, 'Not everybody could be notified. No email address: Ada Test.');
});

it('notifies the business of cancellation requests and messages, even without a valid recipient', async () => {
  const client = await running?.visitor.signIn('client@example.com');
  assert.ok(client);
  const { client_id } = await client.get('user_logined');
  const trainers: { id: string; email: string; is_owner: 0 | 1 }[] = await owner.get('trainers');
  // The owner is the one who gets what nobody else can.
  const boss = trainers.find(({ is_owner }) => is_owner);
  const notice = 'email_only_cancel_pts_notify';
  // A trainer who can be chosen as recipient but has no address.
  const unreached = trainers.find(({ email }) => !email);
  assert.ok(unreached);
  // The chosen recipient is first an id that no trainer has, then the trainer without an address.
  // Either way the request must reach the owner, and just once.
  for (const id of ['999999', unreached.id]) {
    await set('settings', { mode: 'notifications', [notice]: 1, [`${notice}_trainer_ids`]: [id] });
    const { id: event_id } = await save(owner, newClass({ clients: [client_id] }));
    const asked = await sentBy(() => client.set('cancellation_request', { event_id, reason: 'I am ill' }));
    assert.deepEqual(
      asked.map(({ to, text }) => [to, text.includes('I am ill')]),
      [[boss?.email, true]],
    );
  }

  const request = { trainer_id: boss?.id, duration: 60, date: '2026-07-16', time: '09:00' };
  // Puts a message into the owner's inbox, which the owner answers below.
  await client.set('client_session_request', { request });
  // Takes the first entry of the inbox as the newest.
  const latest = async (visitor: Visitor) =>
    (await visitor.get('messages_list', { type: 'inbox' }))[0].message_id as string;
  // Answers the request with another time, which gives the client a message to reply to.
  await set('send_email', {
    mode: 'pts',
    subject: 'Later',
    text: '<p>Later?</p>',
    clients: client_id,
    message_answer_id: await latest(owner),
    request: 'suggest',
    date: '17/07/2026',
    time: '1:15 pm',
  });
  // Plain text and markup must both arrive as plain text. The second message is a reply, so it
  // also quotes the text that it answers, not the subject. The id for it is fetched while the list
  // is built, before either message is sent.
  for (const [message, text] of [
    [{ text: 'Yes' }, /^Yes\n\n/],
    [{ text: '<p>Yes</p>', message_answer_id: await latest(client) }, /^Yes\nIn reply to: Later\?\n/],
  ] as const) {
    const sent = await sentBy(() => client.set('send_email', { mode: 'clients', ...message }));
    assert.deepEqual(subjects(sent), [`${boss?.email}: Hannah Lindqvist sent you a message`]);
    assert.match(sent[0]?.text ?? '', text);
  }
});
