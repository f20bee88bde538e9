/*
 * Books sessions, blocks and requests at overlapping times and checks which dates the service
 * reports as clashes, and when a save stops to ask about them. `clashes` only asks, while a
 * request with `clashes_seen` is held back if it meets something not listed there. All tests share
 * one service, trainer and client, and what they book stays, so they use dates or times of their
 * own. The clock starts in December 2026, and the last test moves it by a year.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { between, newClass, read, save } from '../testing/events.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let self: string;
let trainer_id: string;

let now = new Date(2026, 11, 29, 8);

before(async () => {
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  // The signed-in client is also the one the owner books, so the same person can be seen from both
  // sides.
  self = (await client.get('user_logined')).client_id;
  const lena = { first_name: 'Lena', last_name: 'New', email: 'lena@example.com' };
  // A newly created trainer starts without bookings, so the clashes found are those the tests set
  // up.
  trainer_id = (await owner.set('trainer', lena)).id;
});
after(() => service.close());

/**
 * The given fields come last, so a test can replace even the type and enter available hours with
 * the same helper.
 */
const block = (fields: object) =>
  owner.set('calendar_timeslot', {
    mode: 'edit',
    type: 'blocked',
    slot_trainer_id: trainer_id,
    frequency: 1,
    ...fields,
  });
/**
 * `is_class` is set after the spread and can't be overridden. The trainer can: several tests pass
 * null so that only the client can clash.
 */
const session = (fields: object) => ({
  ...newClass({ trainer_id, duration_mins: 60, ...fields }),
  is_class: 0,
});
/**
 * Returns the number 0, not an empty list, if nothing clashes.
 */
const clashes = (fields: object) => owner.get('check_double', session(fields));

it('names the days on which a series meets other events or unavailable time', async () => {
  await block({
    'selected-date-value': '2027-01-25',
    whole_day: 'on',
    is_recurring_options: 'on',
    repeatype_rec: 'range',
    date_from: '2027-01-25',
    date_to: '2027-02-05',
  });
  await save(owner, session({ date: '2027-01-18', time: '10:30' }));
  // The Mondays are 11, 18 and 25 January and 1 February onwards. 18 January meets the session at
  // 10:30, the next two lie in the blocked range, and from 8 February the trainer is free again.
  const weekly = { date: '2027-01-11', time: '10:00', repeat_type: 'weekly', repeat_days: [1] };
  const found = {
    dates: ['2027-01-18 10:00:00'],
    clients: [],
    requests: [],
    unavailable: ['2027-01-25 10:00:00', '2027-02-01 10:00:00'],
  };
  assert.deepEqual(await clashes(weekly), found);
  // From 9:30 to 10:30 the series ends just as the other session starts, which is no clash, and
  // its own end comes a day before the block.
  assert.deepEqual(await clashes({ ...weekly, time: '09:30', repeat_end: '2027-01-24' }), 0);
  // The app warns about a single event itself.
  assert.equal(await clashes({ date: '2027-01-25', time: '10:00' }), 0);
});

it('names the times at which a client has another booking', async () => {
  const hour = { date: '2027-01-15', time: '10:00' };
  const { id: eid } = await save(owner, session({ ...hour, clients: [self] }));
  const other = { ...hour, time: '10:30', trainer_id: null, clients: [self] };
  // The date is the one that was tried, 10:30, and not the 10:00 at which the client's other
  // session starts.
  assert.deepEqual((await clashes(other)).clients, ['2027-01-15 10:30:00']);
  assert.equal(await clashes({ ...other, clients: [] }), 0);
  // With its id, the request is about the booked session itself, which can't clash with its own
  // earlier time.
  assert.equal(await clashes({ ...other, eid }), 0);
});

it('only asks about the clients who are added to an event that keeps its time', async () => {
  const hour = { date: '2027-01-15', time: '12:00' };
  await save(owner, session({ ...hour, clients: [self] }));
  const weekly = { repeat_type: 'weekly', repeat_days: [5], repeat_end: '2027-01-22' };
  // The trainer is now booked twice on 15 January. As this request has no `clashes_seen`, the
  // service saves it without asking.
  const { id: eid } = await save(owner, session({ ...hour, date: '2027-01-08', ...weekly }));
  // The 0 means that no clash has been seen. The key has to be there, as without it nothing would
  // be checked.
  const event = { ...hour, date: '2027-01-08', eid, editmode: 'all', clients_seen: [], clashes_seen: 0 };
  const { full_name } = (await owner.get('clients')).find(({ id }: { id: string }) => id === self);
  const found = {
    dates: [],
    clients: ['2027-01-15 12:00:00'],
    busy_clients: [full_name],
    requests: [],
    unavailable: [],
  };
  const adding = session({ ...event, clients: [self] });
  // The reply holds the clashes in place of a saved event. `dates` is empty although the trainer
  // is double-booked on 15 January, because that was so before and only the client is new.
  assert.deepEqual(await owner.set('event', adding), { clashes: found });
  // Nobody is added and the time stays, so there is nothing to ask about even with `clashes_seen`
  // at 0.
  await save(owner, session(event));
  await save(owner, { ...adding, clashes_seen: found });
  // The same request that was held back above now passes: the client has been in these events
  // since the last save and is no longer new.
  await save(owner, adding);
  await save(owner, { ...adding, trainer_id: null });

  const single = await save(owner, session({ ...hour, trainer_id: null }));
  const request = { event_id: single.id, client_ids: [self], clashes_seen: 0 };
  // The client has two other sessions at this time by now, but each tried event is named once, so
  // the answer equals the one above.
  assert.deepEqual(await owner.set('clients_event', request), { clashes: found });
  assert.equal((await owner.set('clients_event', { ...request, clashes_seen: found })).success, true);
  assert.equal((await owner.set('clients_event', request)).success, true);
});

it('asks before a busy client is moved from a waiting list into the class', async () => {
  const hour = { date: '2027-01-20', time: '12:00', trainer_id: null };
  // Without a trainer, the class can only clash through the client who joins it.
  const { id: class_id } = await save(owner, newClass({ ...hour, class_max_number: 1 }));
  await save(owner, session({ ...hour, clients: [self] }));
  await owner.set('manage_waiting_list', { class_id, mode: 'add_client', client_id: self });
  const request = { class_id, mode: 'add_to_class', list_id: self, clashes_seen: 0 };
  const { clashes: found } = await owner.set('manage_waiting_list', request);
  assert.deepEqual(found.clients, ['2027-01-20 12:00:00']);
  // The question must come before the booking, so the class is still empty here.
  assert.equal((await read(owner, class_id)).event_clients.length, 0);
  await owner.set('manage_waiting_list', { ...request, clashes_seen: found });
  assert.equal((await read(owner, class_id)).event_clients.length, 1);
});

it('leaves out later events that keep their own trainer', async () => {
  const hour = { date: '2027-03-01', time: '22:00' };
  const weekly = { repeat_type: 'weekly', repeat_days: [1], repeat_end: '2027-03-15' };
  const { id: eid } = await save(owner, session({ ...hour, ...weekly }));
  // The upper bound is one second past the start on 8 March, which lets that session in. The first
  // one is skipped.
  const [, second] = (await between(owner, '2027-03-01 22:00:00', '2027-03-08 22:00:01')).filter(
    (event) => event.trainer_id === trainer_id,
  );
  // Saved without `editmode`, so only 8 March loses its trainer and thereby differs from its
  // series.
  await save(owner, session({ ...hour, date: '2027-03-08', eid: second?.id, trainer_id: null }));
  const [other] = await owner.get('trainers');
  const change = { ...hour, eid, trainer_id: other.id, editmode: 'all' };
  // The new trainer is busy on 8 March, but that session wouldn't be handed over, so nothing
  // clashes. On 15 March, booked below, it would.
  await save(owner, session({ ...hour, date: '2027-03-08', trainer_id: other.id }));
  assert.equal(await clashes(change), 0);
  await save(owner, session({ ...hour, date: '2027-03-15', trainer_id: other.id }));
  assert.deepEqual((await clashes(change)).dates, ['2027-03-15 22:00:00']);
});

it('warns if a session is partly in unavailable time or outside the hours', async () => {
  const date = '2027-01-13';
  await block({ 'selected-date-value': date, time_from: '12:00 pm', time_to: '1:00 pm' });
  await block({ type: 'avail', 'selected-date-value': date, time_from: '9:00 am', time_to: '6:00 pm' });
  // The block lasts from 12 to 1 and the hours from 9 to 6. Sessions may touch a block, as from 11
  // to 12 or from 1 on, but 11:30 to 12:30 runs into it and 17:30 to 18:30 leaves the hours.
  // Without a duration, 11:30 counts by its start alone.
  const cases: readonly [time: string, duration_mins: number | undefined, expected: string][] = [
    ['11:00', 60, ''],
    ['11:30', 60, 'blocked'],
    ['11:30', undefined, ''],
    ['13:00', 60, ''],
    ['17:30', 60, 'roster'],
  ];
  for (const [time, duration_mins, expected] of cases) {
    const start = `${date} ${time}:00`;
    const request = { date: start, time: start, trainer_id, duration_mins };
    const { blocked_warning, roster_warning } = await owner.get('roster_blocks_interaction', request);
    // Reduces the two texts to their kinds. Both together would give "blocked,roster", so a case
    // also fails on a warning too many.
    const found = [blocked_warning && 'blocked', roster_warning && 'roster'].filter(Boolean).join();
    assert.equal(found, expected, `${time}, ${duration_mins}`);
  }
});

it('keeps the time of an approved request for its client', async () => {
  // The test before gave this day hours from 9 to 6 and a block at noon, and 10:00 is clear of
  // both.
  const hour = { trainer_id, duration: 60, date: '2027-01-13', time: '10:00' };
  const slot = async () => {
    const slots: { timeslot: string; is_show: 0 | 1 }[] = await client.get('get_slots_for_booking', hour);
    return slots.find(({ timeslot }) => timeslot === '10:00 AM')?.is_show;
  };
  await client.set('client_session_request', { request: hour });
  // A request that nobody has answered leaves the slot on offer. Only the approval below takes it
  // away.
  assert.equal(await slot(), 1);
  const [message] = await owner.get('messages_list', { type: 'inbox', page: 1 });
  const answer = {
    message_answer_id: message.message_id,
    subject: 'Yes',
    text: 'See you',
    request: 'approve',
  };
  assert.equal((await owner.set('send_email', answer)).error, undefined);
  assert.equal(await slot(), 0);
  const found = { dates: [], clients: [], requests: ['2027-01-13 10:00:00'], unavailable: [] };
  assert.deepEqual(await clashes({ ...hour, clients: [] }), found);
  // The approved time is kept for this client, so a session with them in it is what the request
  // was for and no clash.
  assert.equal(await clashes({ ...hour, clients: [self] }), 0);
});

it('names only the clients who are booked for the time of their other event', async () => {
  const weekly = { repeat_type: 'weekly', repeat_days: [4], repeat_end: '2027-01-28', trainer_id: null };
  const series = { date: '2027-01-21', time: '07:00', ...weekly };
  const { id: eid } = await save(owner, session(series));
  await save(owner, session({ date: '2027-01-28', time: '08:00', trainer_id: null, clients: [self] }));
  // Books the client for 21 January only. The later session on 28 January stays without them.
  await owner.set('clients_event', { event_id: eid, client_ids: [self] });
  const moved = { ...series, eid, time: '08:00', editmode: 'all', clients: [self] };
  // At 8:00, the session on 28 January meets the client's other one, but they aren't booked for it
  // and aren't newly added, so there is no clash.
  assert.equal(await clashes(moved), 0);
});

it('warns staff who can only answer a session request', async () => {
  const hour = { date: '2027-01-22', time: '10:00' };
  await save(owner, session(hour));
  const staff = await trainerWith(service.visitor, ['MESSAGING']);
  // This trainer's only right is for messages, yet the answer has to be as complete as the
  // owner's.
  assert.deepEqual((await staff.get('check_double', session(hour))).dates, ['2027-01-22 10:00:00']);
});

it('asks before a save or a reinstated event takes a time that was booked since', async () => {
  const hour = { date: '2027-01-14', time: '10:00' };
  const cancelled = await save(owner, session(hour));
  const cancel = (uncancel: 0 | 1, more = {}) =>
    owner.set('event_cancel', { event_id: cancelled.id, uncancel, ...more });
  await cancel(0);
  // The first session is cancelled, so its time is free and this one is saved although no clash
  // has been seen.
  await save(owner, session({ ...hour, clashes_seen: 0 }));

  // A cancelled event doesn't take up its time, even when it is moved to overlap the other
  // session.
  assert.equal(await clashes({ ...hour, time: '10:15', eid: cancelled.id }), 0);
  const again = session({ ...hour, clashes_seen: 0 });
  const found = { dates: ['2027-01-14 10:00:00'], clients: [], requests: [], unavailable: [] };
  assert.deepEqual(await owner.set('event', again), { clashes: found });
  // Reinstating takes the time again, so it asks as a save does, and the event stays cancelled
  // until the clash is sent back as seen.
  assert.deepEqual(await cancel(1, { clashes_seen: 0 }), { clashes: found });
  assert.equal((await read(owner, cancelled.id)).cancelled, 1);
  assert.equal((await cancel(1, { clashes_seen: found })).success, true);
  // Two sessions now take place at 10:00, but a clash is known by its kind and date. Both give the
  // same one, so what was seen before still covers it.
  await save(owner, { ...again, clashes_seen: found });
});

it('asks again if the trainer is busy, too, and not just a client', async () => {
  const hour = { date: '2027-01-27', time: '12:00' };
  await save(owner, session({ ...hour, trainer_id: null, clients: [self] }));
  const seen = await clashes({ ...hour, clients: [self] });
  await save(owner, session(hour));
  const { clashes: found } = await owner.set(
    'event',
    session({ ...hour, clients: [self], clashes_seen: seen }),
  );
  // The time was seen, but as a clash of the client. Now it is also under `dates`, which makes it
  // a new one, and the full answer comes back.
  assert.deepEqual(found, { ...seen, dates: seen.clients });
});

it('crosses out new events of a series while the trainer is away', async () => {
  const repeating = { whole_day: 'on', is_recurring_options: 'on' };
  const sundays = { repeatype_rec: '7', RepeatDays: ['7'], until_date: '2030-12-31' };
  await block({ ...repeating, 'selected-date-value': '2027-01-03', ...sundays });
  // 12 January is a Tuesday in 2027 and a Wednesday in 2028, so this block first meets the series
  // on Friday 12 January 2029.
  await block({ ...repeating, 'selected-date-value': '2027-01-12', repeatype_rec: '365' });
  await block({ 'selected-date-value': '2029-01-08', whole_day: 'on' });
  const weekly = { repeat_type: 'weekly', repeat_days: [1, 5, 7], repeat_unlimited: 1 };
  await save(owner, session({ date: '2027-01-04', time: '15:00', ...weekly }));
  // The endless series grows as time passes. A year on, it reaches January 2029, and events added
  // then are checked against the blocks without anybody to ask.
  now = new Date(2028, 0, 20, 8);
  const added = await between(owner, '2029-01-06 15:00:00', '2029-01-16 15:00:00');
  const found = added
    .filter((event) => event.trainer_id === trainer_id)
    .map(({ date, cancelled }) => `${date.slice(8, 10)}${cancelled ? ' cancelled' : ''}`);
  // The trainer had agreed to the Sundays.
  assert.deepEqual(found, ['07', '08 cancelled', '12 cancelled', '14', '15']);
});
