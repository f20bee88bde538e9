/*
 * Tests how a trainer's hours and days off decide what clients can book: the owner changes the
 * calendar, and the client's requests then show the effect. All tests share one service and one
 * new trainer, and they build on each other. Hours that the first test leaves behind still apply
 * in the last one, which ends by deactivating the trainer, so the order matters.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let trainer_id: string;
let clients: readonly string[];

before(async () => {
  // Months count from 0, so the service takes it to be 10 March 2026, 8:00; the dates below are
  // chosen around that day.
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  const lena = { first_name: 'Lena', last_name: 'New', email: 'lena@example.com' };
  trainer_id = (await owner.set('trainer', lena)).id;
  clients = (await owner.get('clients')).map(({ id }: { id: string }) => id);
});
after(() => service.close());

/** The first and the last time at which a client can book the trainer on that day. */
async function free(date: string): Promise<string> {
  const slots: { timeslot: string; is_show: 0 | 1 }[] = await client.get('get_slots_for_booking', {
    trainer_id,
    date,
  });
  const shown = slots.filter(({ is_show }) => is_show).map(({ timeslot }) => timeslot);
  // Without any bookable time both ends are undefined and the result is '', which the tests use to
  // recognise a closed day.
  return [shown.at(0), shown.at(-1)].filter(Boolean).join(' to ');
}

/**
 * The given fields come last, so they can override these defaults.
 */
const set = (type: 'avail' | 'blocked', fields: object) =>
  owner.set('calendar_timeslot', {
    mode: 'edit',
    type,
    slot_trainer_id: trainer_id,
    frequency: 1,
    ...fields,
  });

it('trainers can be booked at their own hours, or else at the default ones', async () => {
  const days = ['2026-03-11', '2026-03-12', '2026-06-10'];
  // The answers keep the order of `days`, which the destructuring further down relies on.
  const all = () => Promise.all(days.map(free));
  assert.deepEqual(new Set(await all()).size, 1);
  assert.match(await free('2026-03-11'), /^6:00 AM to 8:/);

  // Hours that have applied since last week end today.
  const daily = { is_recurring_options: 'on', repeatype_rec: 'range', date_from: '2026-03-03' };
  const ended = { ...daily, date_to: '2026-06-30', time_from: '9:00 am', time_to: '5:00 pm' };
  await set('avail', { 'selected-date-value': '2026-03-03', ...ended });
  assert.match(await free('2026-03-11'), /^9:00 AM to 4:/);
  const month = { load_month: '2026-03-01', filter_trainers_ids: [trainer_id] };
  const { avail }: { avail: { id: string; date: string }[] } = await owner.get(
    'calendar_blocked_frames',
    month,
  );
  // The range has a slot for each day, so the one for the service's today has to be picked out to
  // end the hours from there.
  const today = avail.find(({ date }) => date === '2026-03-10');
  await owner.set('calendar_timeslot', { mode: 'delete', id: today?.id, recurr: 1 });
  assert.match(await free('2026-03-11'), /^6:00 AM to 8:/);

  await set('avail', { 'selected-date-value': '2026-03-12', time_from: '2:00 pm', time_to: '4:00 pm' });
  // Once the trainer has hours of their own on 12 March, the default ones no longer fill the days
  // around it: 11 March and 10 June offer nothing.
  const [before = '', on = '', later = ''] = await all();
  assert.deepEqual([before, later], ['', '']);
  assert.match(on, /^2:00 PM to 3:/);

  // Overlapping hours are merged.
  await set('avail', {
    'selected-date-value': '2026-03-12',
    time_from: '3:00 pm',
    time_to: '6:00 pm',
    force_add: 1,
  });
  const slots: { timeslot: string; max_duration: number }[] = await client.get('get_slots_for_booking', {
    trainer_id,
    date: '2026-03-12',
  });
  const starts = slots.map(({ timeslot }) => timeslot);
  // 3:00 pm to 4:00 pm lies in both slots, yet each start may be offered only once.
  assert.deepEqual(starts, [...new Set(starts)]);
  // 2:00 to 4:00 pm and 3:00 to 6:00 pm together make 2:00 to 6:00 pm, so a session from the first
  // start can last 4 hours, or 14400 seconds.
  assert.equal(slots[0]?.max_duration, 4 * 3600);
});

it('a day off lists its bookings, and stops clients from booking its classes', async () => {
  const name = 'Lena & friends';
  const class_ = newClass({
    trainer_id,
    date: '2026-03-17',
    description: name,
    clients: clients.slice(0, 2),
  });
  const { id: event_id } = await save(owner, class_);
  const closed = async () => (await client.get('get_booking_permissions', { event_id })).class_details;
  assert.equal((await closed()).is_event_blocked_to_book, 0);
  const range = { date_from: '2026-03-16', date_to: '2026-03-27', repeatype_rec: 'range' };
  const holiday = {
    'selected-date-value': '2026-03-16',
    whole_day: 'on',
    is_recurring_options: 'on',
    ...range,
  };
  const { result } = await set('blocked', holiday);
  assert.equal(result.cross_events, 'Tue 17 Mar 2026, 6:00 PM, Lena &amp; friends, 2 booked');
  // The first attempt only reported the booking and saved nothing, so the class is still open; the
  // same request with `force_add` then closes it.
  assert.equal((await closed()).is_event_blocked_to_book, 0);
  assert.deepEqual((await set('blocked', { ...holiday, force_add: 1 })).result, {});
  assert.equal((await closed()).is_event_blocked_to_book, 1);
  // The event is assigned to another trainer.
  await save(owner, { ...class_, eid: event_id, trainer_id: null });
  assert.equal((await closed()).is_event_blocked_to_book, 0);
});

it('a deactivated trainer offers no times', async () => {
  // This day needs hours of its own, since those on 12 March have switched off the default ones.
  // Otherwise it would be empty even before the trainer is deactivated.
  await set('avail', { 'selected-date-value': '2026-04-01', whole_day: 'on' });
  assert.notEqual(await free('2026-04-01'), '');
  await owner.set('deactivate_trainer', { id: trainer_id, is_deactivated: 1 });
  assert.equal(await free('2026-04-01'), '');
});
