/*
 * Drives the series features of the event editor through requests of signed-in visitors to one
 * running service, then checks the answers and the calendar. A typical test saves a new class that
 * repeats, saves one of its events again through `unchangedEvent` with only a few fields altered,
 * and reads the series back. `editmode: 'all'` carries such a change to later events, while a save
 * without it concerns the one event. The tests share the service and its data, so a series that is
 * read back is found by a description of its own. They also share the clock `now`, and a test that
 * moves it sets it back for those that follow.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { NOT_CHANGED } from '../series/series-days.ts';
import { unchangedEvent, between, idsIn, newClass, read, save } from '../testing/events.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let clients: readonly string[];
/**
 * 10 March 2026 at 8:00 local time, as months count from 0. Classes in July are therefore upcoming
 * until a test moves the clock.
 */
let now = new Date(2026, 2, 10, 8);

before(async () => {
  // The service gets a function, not a date, so that a later assignment to `now` changes the time
  // in the running service.
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  clients = (await owner.get('clients')).map(({ id }: { id: string }) => id);
});
after(() => service.close());

/**
 * Callers pick events from the result by position, so they depend on its being in date order.
 * Events outside these two months are missing from it, which is why series without an end are read
 * with a longer period.
 */
const named = async (description: string) =>
  (await between(owner, '2026-07-01', '2026-09-01')).filter((event) => event.description === description);

describe('a series', () => {
  it('keeps the time of a single moved event when later ones change', async () => {
    // Without a date of its own, a new class is on Tuesday 7 July 2026 at 18:00. Weekly repetition
    // until 4 August therefore gives five events.
    const first = await save(
      owner,
      newClass({
        clients: clients.slice(0, 3),
        description: 'Apart',
        repeat_type: 'weekly',
        repeat_end: '2026-08-04',
        repeat_days: [2],
      }),
    );
    const series = () => named('Apart');
    assert.deepEqual(
      (await series()).map(({ date }) => date),
      ['07', '14', '21', '28'].map((day) => `2026-07-${day} 18:00:00`).concat('2026-08-04 18:00:00'),
    );

    // The second event is on 14 July and the third on 21 July. Both are copies from before the
    // saves below, so requests built from them carry the old values unless these are overridden.
    const [, second, third] = await series();
    assert.ok(second && third);
    await save(
      owner,
      unchangedEvent(third, { date: '2026-07-23', time: '07:30', clients: clients.slice(0, 2) }),
    );
    // Notes are only for that day.
    await save(owner, unchangedEvent(second, { notes: 'Bring mats' }));
    // The notes are sent again because `second` was read before they were saved. Since they equal
    // what is stored by now, they are no change and don't reach the later events. With
    // `not_update_future_clients: false`, the clients of later events stay as well.
    const all = { notes: 'Bring mats', editmode: 'all', not_update_future_clients: false };
    await save(owner, unchangedEvent(second, { ...all, class_rate: 25 }));
    const changed = await series();
    assert.deepEqual(
      changed.map(({ notes }) => notes),
      ['', 'Bring mats', '', '', ''],
    );
    // The event on 7 July comes before the edited one and keeps its price of 20. The moved one
    // takes the new price, but keeps its own time and its two clients.
    assert.deepEqual(
      changed.map(({ date, cost, event_clients }) => `${date.slice(5, 16)} ${cost} ${event_clients.length}`),
      ['07-07 18:00 20 3', '07-14 18:00 25 3', '07-23 07:30 25 2', '07-28 18:00 25 3', '08-04 18:00 25 3'],
    );

    // If the moved event is changed, the last ones keep their days.
    await save(
      owner,
      unchangedEvent(third, { date: '2026-07-23', time: '07:30', class_rate: 25, editmode: 'all' }),
    );
    assert.deepEqual(
      (await series()).map(({ date }) => date),
      changed.map(({ date }) => date),
    );

    // All later events move by an hour and to Wednesday, except the one that was moved alone.
    await save(
      owner,
      unchangedEvent(second, { date: '2026-07-15', time: '19:00', class_rate: 25, editmode: 'all' }),
    );
    // The move from 14 July 18:00 to 15 July 19:00 is one day and one hour, so 28 July becomes 29
    // July and 4 August becomes 5 August.
    assert.deepEqual(
      (await series()).map(({ date }) => date.slice(5, 16)),
      ['07-07 18:00', '07-15 19:00', '07-23 07:30', '07-29 19:00', '08-05 19:00'],
    );
    assert.equal(first.repeat_type, 'weekly');
  });

  it('only passes on the fields that were changed', async () => {
    const [{ id: trainer_id }] = await owner.get('trainers');
    const weekly = { repeat_type: 'weekly', repeat_days: [2], repeat_end: '2026-07-28', trainer_id };
    await save(owner, newClass({ ...weekly, description: 'Stood in' }));
    const [, second, , fourth] = await named('Stood in');
    assert.ok(second && fourth);
    // One event has another trainer and price, and another one its own time.
    await save(owner, unchangedEvent(second, { trainer_id: null, class_rate: 5 }));
    // The trainer is sent again with the same value, so the time is the only thing in which this
    // event departs from its series.
    await save(owner, unchangedEvent(fourth, { trainer_id, time: '08:00' }));
    // The missing trainer and the price of 5 are already stored for the second event, so only the
    // 9 places and the time of 19:00 count as changes.
    const own = { trainer_id: null, class_rate: 5, class_max_number: 9, time: '19:00', editmode: 'all' };
    await save(owner, unchangedEvent(second, own));
    // 21 July takes 19:00 and 9 places but keeps the price of 20 and its trainer. 28 July takes
    // the 9 places, yet stays at 08:00 because its time was set alone.
    assert.deepEqual(
      (await named('Stood in')).map((event) =>
        [event.date.slice(8, 16), event.cost, event.class_max_number, event.trainer_id === trainer_id].join(),
      ),
      ['07 18:00,20,12,true', '14 19:00,5,9,false', '21 19:00,20,9,true', '28 08:00,20,9,true'],
    );
  });

  it('begins on the first chosen day', async () => {
    // Created on a Thursday.
    const week = { repeat_type: 'weekly', repeat_days: [1, 3], frequency: 2, date: '2026-07-09' };
    // The first Monday or Wednesday after Thursday 9 July is Monday 13 July. With a frequency of
    // 2, the week of 20 July is skipped, so 27 and 29 July are next.
    const values = newClass({ ...week, description: 'Twice a week', repeat_end: '2026-07-31' });
    assert.equal((await save(owner, values)).date, '2026-07-13 18:00:00');
    assert.deepEqual(
      (await named('Twice a week')).map(({ date }) => date.slice(8, 10)),
      ['13', '15', '27', '29'],
    );
    // The series would begin on 13 July, a day after this end. `startSeries` refuses that before
    // it stores the series or an event.
    const { errors } = await owner.set('event', newClass({ ...week, repeat_end: '2026-07-12' }));
    assert.match(JSON.stringify(errors), /None of the days you chose/);
  });

  it('keeps the bookings of the other days when weekdays change', async () => {
    const repeat = { repeat_type: 'weekly', repeat_end: '2026-07-19' };
    const [one = '', two = ''] = clients;
    // Mondays and Wednesdays until 19 July are 6, 8, 13 and 15 July, each with one client.
    const first = await save(
      owner,
      newClass({ ...repeat, date: '2026-07-06', description: 'Days', repeat_days: [1, 3], clients: [one] }),
    );
    const series = async () =>
      (await named('Days')).map((event) => `${event.date.slice(8, 10)}: ${idsIn(event).length}`).join(', ');
    const [, wednesday] = await named('Days');
    await owner.set('clients_event', { event_id: wednesday?.id, client_ids: [one, two] });
    assert.equal(await series(), '06: 1, 08: 2, 13: 1, 15: 1');
    // Wednesdays and Fridays replace Mondays and Wednesdays. 13 July goes, and 10 and 17 July come
    // with the series' regular client. 8 July is on a day of both patterns, so its second client
    // stays. The edited event itself stays on 6 July, although Monday is no longer chosen.
    const edited = { ...repeat, repeat_days: [3, 5], allow_recurring_editing: 1, editmode: 'all' };
    await save(owner, unchangedEvent(first, edited));
    assert.equal(await series(), '06: 1, 08: 2, 10: 1, 15: 1, 17: 1');
    // An earlier end removes 17 July but keeps 15 July, as the end date itself still belongs to
    // the series.
    await save(owner, unchangedEvent(first, { editmode: 'all', repeat_end: '2026-07-15' }));
    assert.equal(await series(), '06: 1, 08: 2, 10: 1, 15: 1');
  });

  it('never has two events on a day', async () => {
    // Reads up to 2028, since the second series below has no end and reaches far beyond the period
    // of `named`.
    const days = async (name: string) =>
      (await between(owner, '2026-07-01', '2028-01-01'))
        .filter(({ description }) => description === name)
        .map(({ date }) => date.slice(0, 10));
    const weekly = { repeat_type: 'weekly', repeat_days: [2], repeat_end: '2026-07-28' };
    const edited = await save(owner, newClass({ ...weekly, description: 'Anew' }));
    const [, second] = await named('Anew');
    assert.ok(second);
    // The event of 14 July now occupies a Wednesday that the series itself will use after the next
    // change.
    await save(owner, unchangedEvent(second, { date: '2026-07-15' }));
    const onWednesdays = { ...weekly, repeat_days: [3], allow_recurring_editing: 1, editmode: 'all' };
    await save(owner, unchangedEvent(edited, { ...onWednesdays, date: '2026-07-08' }));
    // 15 July appears once: `takenDays` holds the current day of a moved event as well as its
    // original one, so no second event is added there. 29 July would be after the end.
    assert.deepEqual(await days('Anew'), ['2026-07-08', '2026-07-15', '2026-07-22']);

    const endless = { repeat_type: 'weekly', repeat_days: [2], repeat_unlimited: 1 };
    const first = await save(owner, newClass({ ...endless, description: 'Moved' }));
    // The first event moves from Tuesday to Friday 10 July although the request still names
    // Tuesday. The series follows the move, so the weeks that are added later have to be Fridays.
    await save(owner, unchangedEvent(first, { ...endless, date: '2026-07-10', editmode: 'all' }));
    const before = now;
    // On 20 July 2026 the year ahead ends on 20 July 2027, which makes Friday 16 July the last
    // day. Duplicates from the old weekday would show among the last three dates.
    now = new Date(2026, 6, 20, 8);
    assert.deepEqual((await days('Moved')).slice(-3), ['2027-07-02', '2027-07-09', '2027-07-16']);
    now = before;
  });

  it('says how much money a client gets back when removed from all classes', async () => {
    const client = await service.visitor.signIn('client@example.com');
    const repeat = { repeat_type: 'weekly', repeat_end: '2026-07-28' };
    const { id: event_id } = await save(owner, newClass({ ...repeat, description: 'Paid', class_rate: 16 }));
    // The client pays for three of the four classes at 16 each, which gives the 48.00 in the
    // messages below.
    const ids = (await named('Paid')).slice(0, 3).map(({ id }) => id);
    assert.equal((await client.set('multi_booking_pay', { classes_ids: ids.join(',') })).success, true);
    const check = await owner.get('serie_check_clients', { event_id, clients: [] });
    const [removal] = Object.values<{ action: string }>(check.action_for_clients);
    assert.equal(removal?.action, 'will get back $48.00 and be removed from');
    // With this end the series would consist of the first class alone, so the client loses the
    // other paid ones through the end date as well. The amount has to be the same for both
    // requests.
    const onlyThis = { event_id, clients: [], repeat_end: '2026-07-07' };
    for (const request of [{ event_id, clients: [] }, onlyThis]) {
      const { losing_clients } = await owner.get('serie_check_clients', request);
      // The pattern allows no comma, and `join` puts one between entries. It therefore also proves
      // that exactly one client is listed.
      assert.match(Object.values(losing_clients).join(), /^[^,]+ \(gets back \$48\.00\)$/);
    }
    // The checks only announce what saving would do, so the client is still booked.
    assert.equal((await read(owner, event_id)).event_clients.length, 1);
  });

  it('knows if clients were only added to one class of a new series', async () => {
    const [one = '', two = ''] = clients;
    const series = { time: '06:00', repeat_type: 'weekly', repeat_end: '2026-07-21', description: 'New' };
    const { id: event_id } = await save(owner, newClass(series));
    const [, second] = await named('New');
    // Asks with the same list each time, so that the answer depends only on the bookings made in
    // between.
    const isOnlyHere = async () =>
      (await owner.get('serie_check_clients', { event_id, clients: [one] })).is_only_one_with_clients;
    const book = (id: unknown, client_ids: string[]) =>
      owner.set('clients_event', { event_id: id, client_ids });
    await book(event_id, [one]);
    assert.equal(await isOnlyHere(), true);
    await book(second?.id, [two]);
    assert.equal(await isOnlyHere(), false);
    // Both classes are emptied first, so that the last answer comes from the client's own booking
    // and not from those of the trainer.
    for (const id of [event_id, second?.id]) await book(id, []);
    const client = await service.visitor.signIn('client@example.com');
    await client.set('client_do_class_booking', { event_id, mode: 'pay_with_card' });
    assert.equal(await isOnlyHere(), false, 'clients who book themselves choose their classes');
  });

  it('adds a client to all later classes except cancelled ones, and lets full ones grow', async () => {
    const [one = '', two = '', three = ''] = clients;
    const repeat = { repeat_type: 'weekly', repeat_end: '2026-08-04' };
    const first = await save(
      owner,
      newClass({ ...repeat, description: 'Full', clients: [one], class_max_number: 2 }),
    );
    // These are 14 July, 21 July and, after a gap for 28 July, 4 August.
    const [, second, third, , cancelled] = await named('Full');
    await owner.set('event_cancel', { event_id: cancelled?.id, uncancel: 0 });
    const asks = async (chosen: string[]) =>
      (await owner.get('serie_check_clients', { event_id: first.id, clients: chosen })).success;
    // The check succeeds if there is something to ask about. The unchanged list gives nothing,
    // while a second client does.
    assert.deepEqual([await asks([one]), await asks([one, two])], [false, true]);
    for (const event of [second, third])
      await owner.set('clients_event', { event_id: event?.id, client_ids: [one, two] });
    // The same list as before now needs a question, because two later classes have a client whom
    // the edited one lacks.
    assert.equal(await asks([one]), true);
    const check = await owner.get('serie_check_clients', {
      event_id: first.id,
      clients: [one, three],
      class_max_number: 2,
    });
    const [action] = Object.values<{ action: string; events: string[] }>(check.action_for_clients);
    // Of the four later classes, three count: the cancelled one on 4 August gets no new clients.
    assert.deepEqual([action?.action, action?.events.length], ['will be added to', 3]);
    assert.deepEqual(
      check.full_events.map(({ id }: { id: string }) => id),
      [second?.id, third?.id],
    );

    // Both full classes have two clients for two places and are to get a third. Each takes another
    // choice, so one save covers both ways through `bookLater`.
    await save(
      owner,
      unchangedEvent(first, {
        clients: [one, three],
        class_max_number: 2,
        editmode: 'all',
        not_update_future_clients: true,
        full_events: { [second?.id ?? '']: 'to_wait_list', [third?.id ?? '']: 'increase_class_max_number' },
      }),
    );
    const after = (await named('Full')).map((event) => [
      idsIn(event).length,
      event.class_max_number,
      event.in_waiting_list_count,
    ]);
    // On 14 July the third client is beyond the 2 spots and waits. On 21 July all three are
    // booked, so the maximum rises to 3. On 28 July there is room for two, and the cancelled class
    // keeps its one client.
    assert.deepEqual(after, [
      [2, 2, 0],
      [2, 2, 1],
      [3, 3, 0],
      [2, 2, 0],
      [1, 2, 0],
    ]);

    // One of the days on which the client leaves again is that of the waiting list.
    const leaving = { event_id: first.id, clients: [one] };
    const { action_for_clients } = await owner.get('serie_check_clients', leaving);
    const [removal] = Object.values<{ events: string[] }>(action_for_clients);
    assert.equal(removal?.events.length, 3);
    // The event is read again so that the request is based on a list that includes the third
    // client. `clientChange` treats as removed only those who were seen and are no longer chosen,
    // and `first` dates from before that client was added.
    const opened = unchangedEvent(await read(owner, first.id), { clients: [one], class_max_number: 2 });
    await save(owner, { ...opened, editmode: 'all', not_update_future_clients: true });
    assert.equal((await named('Full'))[1]?.in_waiting_list_count, 0);
  });

  it('replaces the clients of later events only if the trainer wants that', async () => {
    const [one = '', two = ''] = clients;
    const repeat = { repeat_type: 'weekly', repeat_end: '2026-07-14' };
    const first = await save(owner, newClass({ ...repeat, description: 'Whole', clients: [one] }));
    const [, second] = await named('Whole');
    await owner.set('clients_event', { event_id: second?.id, client_ids: [two] });
    // Reads the first event anew for every save, so that its current clients count as those the
    // trainer has seen. `more` is spread last and can override any of the other fields.
    const saved = async (chosen: string[], more: object = {}) => {
      const series = { editmode: 'all', not_update_future_clients: true, clients: chosen, ...more };
      await save(owner, unchangedEvent(await read(owner, first.id), series));
      return (await named('Whole')).map(idsIn);
    };
    // Only the first client was removed here, and the later class doesn't have that client, so its
    // own one stays.
    assert.deepEqual(await saved([]), [[], [two]]);
    // Adding the first client alone would leave two in the later class. Replacing also removes the
    // one who isn't in the chosen list.
    assert.deepEqual(await saved([one], { replace_future_clients: true }), [[one], [one]]);

    // Other callers don't say which clients they have seen.
    const others = { clients_seen: undefined };
    // The list is compared with the bookings of the event: the second client is added and the
    // first one is gone. Applied to the later class, this turns the first client into the second.
    assert.deepEqual(await saved([two], others), [[two], [two]]);
    assert.deepEqual(await saved([], { ...others, not_update_future_clients: false }), [[], [two]]);
    // The event is already empty after the save above, so this list is unchanged. Without
    // `clients_seen`, that makes `laterClientChange` replace the later clients, here with nobody.
    assert.deepEqual(await saved([], others), [[], []]);
  });

  it('keeps later events with reconciled clients when it ends', async () => {
    const [one = ''] = clients;
    const repeat = { repeat_type: 'weekly', repeat_end: '2026-07-28' };
    const first = await save(owner, newClass({ ...repeat, description: 'Settled', clients: [one] }));
    const [, second] = await named('Settled');
    const { event_clients } = await owner.get('reconcile_event_data', { event_id: second?.id });
    const settled = {
      eid: second?.id,
      cid: event_clients[0].id,
      reconcile_attendance: 'attended',
      amount: 20,
    };
    // One reconciled client is enough for `openFrom` to leave out this later event, so it outlives
    // the series.
    await owner.set('reconcile_event_client', settled);
    await owner.set('delete_event_and_future_classes', { eid: first.id });
    assert.deepEqual(
      (await named('Settled')).map(({ id }) => id),
      [second?.id],
    );
  });

  it('keeps classes that have taken place since a past one that is changed, cancelled or removed', async () => {
    const series = { repeat_type: 'weekly', repeat_end: '2026-08-04', description: 'Held' };
    const first = await save(owner, newClass({ ...series, clients: clients.slice(0, 1) }));
    const before = now;
    // On 22 July, the classes of 14 and 21 July have taken place, while those of 28 July and 4
    // August are upcoming.
    now = new Date(2026, 6, 22, 8);
    const changes = { clients: [], class_rate: 25, editmode: 'all', not_update_future_clients: true };
    const notes = [];
    // The first save changes price and clients and names the two classes that it leaves alone. The
    // second one differs from what is stored only in the end date, so there is nothing to name.
    for (const repeat_end of ['2026-08-04', '2026-08-05'])
      notes.push((await owner.set('event', unchangedEvent(first, { ...changes, repeat_end }))).kept_note);
    const changed = (await named('Held')).map((event) => [event.cost, idsIn(event).length].join());
    // Cancels with 0 and reinstates with 1, then returns one digit for each class in date order,
    // where 1 means cancelled.
    const setAll = async (uncancel: 0 | 1) => {
      await owner.set('event_cancel', { event_id: first.id, uncancel, all: 1 });
      return (await named('Held')).map((event) => event.cancelled).join('');
    };
    const cancelled = await setAll(0);
    // 28 July is in the past by now, so reinstating reaches only the edited class and 4 August.
    // Removing does the same, which leaves three classes.
    now = new Date(2026, 6, 29, 8);
    const reinstated = await setAll(1);
    await owner.set('delete_event_and_future_classes', { eid: first.id });
    const left = (await named('Held')).map(({ date }) => date.slice(5, 10));
    // The clock is reset before the results are compared, so a failed comparison doesn't leave the
    // following tests in July.
    now = before;
    assert.deepEqual(notes, [`${NOT_CHANGED}: Tue 14 Jul, Tue 21 Jul.`, undefined]);
    assert.deepEqual(changed, ['25,0', '20,1', '20,1', '25,0', '25,0']);
    assert.deepEqual([cancelled, reinstated], ['10011', '00010']);
    assert.deepEqual(left, ['07-14', '07-21', '07-28']);
  });

  it('names the later classes if a class that was changed alone is saved for all without a change', async () => {
    const series = { repeat_type: 'weekly', repeat_end: '2026-07-21' };
    const notes = [];
    for (const alone of [{ class_rate: 25 }, { time: '17:00' }, {}]) {
      const first = await save(owner, newClass(series));
      const changed = await save(owner, unchangedEvent(first, alone));
      // The values of the single change are sent again, so the request contains no difference from
      // the stored event. The later classes still have the old price or time, and the note tells
      // the trainer so. In the round without a change, they agree and no note is due.
      const all = unchangedEvent(changed, { ...alone, editmode: 'all' });
      notes.push((await owner.set('event', all)).kept_note);
      await owner.set('delete_event_and_future_classes', { eid: first.id });
    }
    const note = `${NOT_CHANGED}: Tue 14 Jul, Tue 21 Jul.`;
    assert.deepEqual(notes, [note, note, undefined]);
  });

  it('names no later classes as unchanged if only the end changes, or if they grow as chosen', async () => {
    const [one = '', two = '', three = ''] = clients;
    const repeat = { repeat_type: 'weekly', repeat_end: '2026-07-21', class_max_number: 1, clients: [one] };
    const first = await save(owner, newClass({ ...repeat, description: 'Grown' }));
    const [, second, third] = await named('Grown');
    assert.ok(second && third);
    // This class now has a price of its own. The extension below must not report it, since that
    // request changes no price.
    await save(owner, unchangedEvent(third, { class_rate: 5, class_max_number: 1 }));
    const opened = { ...repeat, editmode: 'all' };
    const longer = unchangedEvent(first, { ...opened, repeat_end: '2026-07-28' });
    assert.equal((await owner.set('event', longer)).kept_note, undefined);
    // The class on 14 July is full with two clients when the third one is added for all.
    await owner.set('event', unchangedEvent(second, { class_max_number: 2, clients: [one, two] }));
    const larger = { ...opened, repeat_end: '2026-07-28', class_max_number: 2, clients: [one, three] };
    const full_events = { [second.id]: 'increase_class_max_number' };
    const request = { ...larger, not_update_future_clients: true, full_events };
    assert.equal((await owner.set('event', unchangedEvent(first, request))).kept_note, undefined);
    // Three clients are booked here, so the class grows to 3 although the request sets 2 for the
    // series. The trainer chose that growth, so it isn't reported as a class left unchanged.
    assert.equal((await named('Grown'))[1]?.class_max_number, 3);
  });

  it('names a class that was moved alone and stays, though its series now ends before it', async () => {
    const weekly = { repeat_type: 'weekly', repeat_end: '2026-07-28', description: 'Outlasting' };
    const first = await save(owner, newClass(weekly));
    const [, , third] = await named('Outlasting');
    assert.ok(third);
    // The class leaves its series day of 21 July. The new end on 14 July removes the rest of the
    // series after it, but not a class that was moved alone.
    await save(owner, unchangedEvent(third, { date: '2026-07-22' }));
    const shorter = unchangedEvent(first, { ...weekly, repeat_end: '2026-07-14', editmode: 'all' });
    assert.equal((await owner.set('event', shorter)).kept_note, `${NOT_CHANGED}: Wed 22 Jul.`);
  });

  it('names no class that was moved alone to a day that its series has now', async () => {
    const weekly = { repeat_type: 'weekly', repeat_end: '2026-07-28', description: 'Met again' };
    const first = await save(owner, newClass({ ...weekly, repeat_days: [2] }));
    const [, , third] = await named('Met again');
    assert.ok(third);
    await save(owner, unchangedEvent(third, { date: '2026-07-22' }));
    // Wednesdays from 8 July until the end are 8, 15 and 22 July. The moved class is already on
    // the last of these, so it fits the series and needs no mention.
    const wednesdays = { ...weekly, date: '2026-07-08', repeat_days: [3], allow_recurring_editing: 1 };
    const request = unchangedEvent(first, { ...wednesdays, editmode: 'all' });
    assert.equal((await owner.set('event', request)).kept_note, undefined);
  });

  it('lists clients separately even if they share a name and an email address', async () => {
    const added: string[] = [];
    for (const email of ['ray@example.com', 'ray@example.com', 'own@example.com']) {
      const ray = { first: 'Ray', last: 'Ode', email, status: 'active' };
      added.push((await owner.set('client', ray)).new_client.id);
    }
    const repeat = { repeat_type: 'weekly', repeat_end: '2026-07-14' };
    const { id: event_id } = await save(owner, newClass({ ...repeat, description: 'Odes' }));
    const { action_for_clients } = await owner.get('serie_check_clients', { event_id, clients: added });
    const [father, son] = added;
    // The email address tells clients of the same name apart. Where that is shared too, the id is
    // used, as two equal keys would merge the clients into one entry of the object.
    const keys = [`Ray Ode (${father})`, `Ray Ode (${son})`, 'Ray Ode (own@example.com)'];
    assert.deepEqual(Object.keys(action_for_clients), keys);
  });

  it('shows names as text, not as markup', async () => {
    // Inside this test, `named` is a client and hides the helper of the same name.
    const named = { first: '<img src=x>', last: 'Eve', status: 'active' };
    const { id } = (await owner.set('client', named)).new_client;
    const repeat = { repeat_type: 'weekly', repeat_end: '2026-07-14' };
    const { id: event_id } = await save(owner, newClass({ ...repeat, description: 'Names' }));
    const { action_for_clients } = await owner.get('serie_check_clients', { event_id, clients: [id] });
    // The client has to be booked before the reconciling data can list the name, which is the
    // second place where it is checked.
    await owner.set('clients_event', { event_id, client_ids: [id] });
    const { finish_data } = await owner.get('reconcile_finish_event_data', { event_id });
    for (const [text = ''] of [Object.keys(action_for_clients), finish_data.clients_titles])
      assert.match(text, /^&lt;img src=x&gt; Eve/);
  });

  it('without an end always reaches a year ahead', async () => {
    const first = await save(
      owner,
      newClass({ repeat_type: 'monthly', repeat_unlimited: 1, description: 'Endless' }),
    );
    const all = async () =>
      (await between(owner, '2026-07-01', '2030-01-01')).filter(
        ({ description }) => description === 'Endless',
      );
    // One event a month from 7 July 2026 to 7 July 2027, with both ends included, makes 13.
    assert.equal((await all()).length, 13);
    const before = now;
    // A year after 5 August 2026 is still before 7 August 2027, so the event of July 2027 remains
    // the last one.
    now = new Date(2026, 7, 5, 8);
    assert.equal((await all()).at(-1)?.date, '2027-07-07 18:00:00');
    const [, second] = await all();
    await owner.set('delete_event_and_future_classes', { eid: second?.id });
    // More than a year later, a series that was still running would have gained new events. Only
    // the one before the removed events is left, so the series has really ended.
    now = new Date(2027, 9, 11, 8);
    assert.deepEqual(
      (await all()).map(({ id }) => id),
      [first.id],
    );
    now = before;
  });

  it('continues without a removed trainer', async () => {
    const trainer = { first_name: 'Lena', last_name: 'Gone', email: 'lena@example.com' };
    const { id: trainer_id } = await owner.set('trainer', trainer);
    const series = { repeat_type: 'weekly', repeat_unlimited: 1, repeat_days: [2] };
    // The day after the current time of the test clock, as the part of the ISO date before the
    // `T`.
    const [date = ''] = new Date(now.getTime() + 86_400_000).toISOString().split('T');
    const first = await save(owner, newClass({ ...series, date, trainer_id, description: 'Lena' }));
    await owner.remove('trainer', trainer_id);
    const before = now;
    // One year on, the service has to add events for a series whose trainer is gone.
    now = new Date(now.getFullYear() + 1, now.getMonth(), now.getDate(), 8);
    const found = (await between(owner, date, '2040-01-01')).filter(
      ({ description }) => description === 'Lena',
    );
    // The series has no end and would go on growing in the tests that follow.
    await owner.set('delete_event_and_future_classes', { eid: first.id });
    now = before;
    // The first year has at most 53 Tuesdays, so more than 60 events prove that the series went on
    // after the trainer was removed.
    assert.ok(found.length > 60);
    assert.deepEqual([...new Set(found.map((event) => event.trainer_id))], [null]);
  });

  it("keeps past events and other trainers' events when cancelled or ended", async () => {
    const own = await trainerWith(service.visitor, ['CALENDAR_OWN_EDIT']);
    const { trainer_id } = await own.get('user_logined');
    const repeat = { repeat_type: 'weekly', repeat_end: '2026-08-04' };
    const first = await save(owner, newClass({ ...repeat, trainer_id, description: 'Shared' }));
    const [, second, reconciled, other] = await named('Shared');
    assert.ok(second && reconciled && other);
    // The class on 21 July is finished and the next one loses its trainer, which puts it beyond a
    // user who may edit only their own classes. Each stays for a different reason in the steps
    // below.
    await owner.set('finish_event_reconcile', { event_id: reconciled.id });
    await save(owner, unchangedEvent(other, { trainer_id: null }));
    // Starting from 14 July, this reaches only that class and 4 August. 7 July is earlier, 21 July
    // is finished and 28 July isn't the user's own.
    await own.set('event_cancel', { event_id: second.id, uncancel: 0, all: 1 });
    assert.deepEqual(
      (await named('Shared')).map(({ cancelled }) => cancelled),
      [0, 1, 0, 0, 1],
    );
    await own.set('delete_event_and_future_classes', { eid: second.id });
    assert.deepEqual(
      (await named('Shared')).map(({ id }) => id),
      [first.id, reconciled.id, other.id],
    );
  });
});
