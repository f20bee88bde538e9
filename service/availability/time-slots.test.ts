/*
 * Tests time slots through the requests that the app sends: they save with `edit`, then read the
 * month back to see what was stored. All tests share one service, whose clock stands at 10 March
 * 2026, and they build on each other in order. The first leaves unavailable time on 6 July from
 * 9:00 to 12:30, the overlap test adds available hours around it, and the test of warnings relies
 * on both. The last test uses the same service for income and reminders.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { newClass, save } from '../testing/events.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let trainer: string;
before(async () => {
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  owner = await service.visitor.signIn('owner@example.com');
  [{ id: trainer }] = await owner.get('trainers');
});
after(() => service.close());

interface Window {
  readonly id: string;
  readonly date: string;
  readonly format_from: string;
  readonly block_description: string;
}
const month = async (load_month: string): Promise<{ avail: Window[]; blocked: Window[] }> =>
  owner.get('calendar_blocked_frames', { load_month, filter_trainers_ids: [trainer] });
/**
 * Without `id_area` this adds a time slot, and with it the stored one is changed. A change sends
 * every default below as well, so a test has to repeat whatever should stay different from them.
 */
const edit = (fields: object) =>
  owner.set('calendar_timeslot', {
    mode: 'edit',
    type: 'blocked',
    slot_trainer_id: trainer,
    block_description: 'Physio',
    'selected-date-value': '2026-07-06',
    time_from: '9:00 am',
    time_to: '12:30 pm',
    frequency: 1,
    ...fields,
  });

it('repeating time slots exist for each day, and can be read again', async () => {
  // Days 1 and 3 are Monday and Wednesday. From Monday 6 July that gives 6, 8, 13 and 15 July, as
  // the end date itself is included.
  const weekly = { is_recurring_options: 'on', repeatype_rec: '7', RepeatDays: ['1', '3'] };
  assert.deepEqual(await edit({ ...weekly, until_date: '2026-07-15' }), { success: true, result: {} });
  const { blocked } = await month('2026-07-01');
  assert.deepEqual(
    blocked.map(({ date, format_from }) => `${date} ${format_from}`),
    ['06', '08', '13', '15'].map((day) => `2026-07-${day} 9:00 am`),
  );
  const [first, second] = blocked;
  const { result } = await owner.set('calendar_timeslot', { mode: 'get_details', block_id: first?.id });
  assert.deepEqual(
    [result.block_type, result.time_to, result.recurring_type, result.until_date, result.repeat_days1],
    [1, '12:30 pm', '7', '15 July, 2026', 1],
  );
  assert.deepEqual([result.repeat_days2, result.repeat_days0], [0, 0]);

  const later = { id_area: second?.id, block_id: second?.id, is_recurring_options: 'on' };
  // Starts at the second day, so 6 July keeps its description while the three from 8 July on
  // change.
  await edit({ ...later, block_description: 'Course' });
  assert.deepEqual(
    (await month('2026-07-01')).blocked.map(({ block_description }) => block_description),
    ['Physio', 'Course', 'Course', 'Course'],
  );
  // One of them gets its own times.
  await edit({ id_area: blocked[2]?.id, time_from: '10:00 am', block_description: 'Course' });
  // Compared with the stored 8 July, only the description differs, so only that is passed on to
  // later days. 13 July therefore keeps its 10:00 start.
  await edit({ ...later, block_description: 'Talk' });
  assert.deepEqual(
    (await month('2026-07-01')).blocked.map((window) => `${window.format_from} ${window.block_description}`),
    ['9:00 am Physio', '9:00 am Talk', '10:00 am Talk', '9:00 am Talk'],
  );
  // Removes 8 July and the later days. The one left, on 6 July, is needed by the tests below.
  await owner.set('calendar_timeslot', { mode: 'delete', id: second?.id, recurr: 1 });
  assert.equal((await month('2026-07-01')).blocked.length, 1);
});

it('a day off stays a day off when the available times end or change', async () => {
  const days = { 'selected-date-value': '2026-11-04', RepeatDays: ['3'], until_date: '2026-11-25' };
  const all = { is_recurring_options: 'on' };
  await edit({ ...days, ...all, type: 'avail', repeatype_rec: '7' });
  const slots = async () => {
    const { avail, blocked } = await month('2026-11-01');
    return [avail, blocked].map((found) => found.map(({ date }) => date.slice(8)).join(' '));
  };
  const { avail } = await month('2026-11-01');
  const [first, second, third] = avail.map(({ id }) => id);
  // Turns only 18 November into a day off, as `is_recurring_options` isn't sent.
  await edit({ id_area: third, type: 'blocked' });
  // Only the end time differs from what was stored, so the kind of time slot isn't passed on and
  // 18 November stays unavailable.
  await edit({ id_area: first, type: 'avail', time_to: '1:00 pm', ...all });
  assert.deepEqual(await slots(), ['04 11 25', '18']);
  const remove = (id?: string) => owner.set('calendar_timeslot', { mode: 'delete', id, recurr: 1 });
  // Removing a series from one day on takes only time slots of the same kind: 11 and 25 November
  // go, and the note names the 18th, which stays.
  assert.equal((await remove(second)).kept_note, 'Still unavailable: Wed 18 Nov.');
  assert.deepEqual(await slots(), ['04', '18']);
});

it('asks before saving time slots that overlap', async () => {
  const hours = {
    type: 'avail',
    'selected-date-value': '2026-07-06',
    time_from: '8:00 am',
    time_to: '6:00 pm',
  };
  // The unavailable time from 9:00 to 12:30 is part of these hours.
  assert.deepEqual((await edit(hours)).result, {});
  // Overlaps the hours just saved, from 17:00 to 18:00. The reply is a success that carries a
  // question, and nothing is stored, so there is still one available time slot below.
  const { success, result } = await edit({ ...hours, time_from: '5:00 pm', time_to: '7:00 pm' });
  assert.equal(success, true);
  assert.match(result.cross_bloks, /^Mon 6 Jul 2026, 8:00 AM - 6:00 PM Physio$/);
  assert.equal((await month('2026-07-01')).avail.length, 1);
  // Clients couldn't book any of this time.
  const { result: useless } = await edit({ ...hours, time_from: '9:00 am', time_to: '11:00 am' });
  // Lies wholly within the unavailable time, so that is reported although it is of the other kind.
  // The longer hours are reported too, which is why this pattern isn't anchored to the start and
  // end.
  assert.match(useless.cross_bloks, /9:00 AM - 12:30 PM Physio \(stays unavailable\)/);
  assert.deepEqual((await edit({ ...hours, time_from: '4:00 pm', force_add: 1 })).result, {});
  assert.equal((await month('2026-07-01')).avail.length, 2);
});

it('asks before bookings are left outside the available time', async () => {
  const hours = { type: 'avail', 'selected-date-value': '2026-08-03' };
  // The second date is two days before the service's clock, so its session is already over.
  for (const date of ['2026-08-03', '2026-03-08']) {
    await edit({ ...hours, 'selected-date-value': date, time_from: '2:00 pm', time_to: '6:00 pm' });
    await save(owner, { ...newClass({ date, time: '17:00', trainer_id: trainer }), is_class: 0 });
  }
  await save(owner, newClass({ date: '2026-08-03', time: '17:30', trainer_id: trainer }));
  const [slot] = (await month('2026-08-01')).avail;
  const change = async (time_from: string, time_to: string, more = {}) =>
    (await edit({ ...hours, id_area: slot?.id, time_from, time_to, ...more })).result;
  assert.deepEqual(await change('3:00 pm', '6:00 pm'), {});
  const expected = 'Mon 3 Aug 2026, 5:00 PM, Session';
  // The slot now starts at 15:00, as the change before raised no question and was saved. Ending at
  // 17:30 cuts off the session that starts at 17:00. The class at 17:30 isn't named, because
  // classes don't depend on hours.
  assert.equal((await change('3:00 pm', '5:30 pm')).cross_events, expected);
  const all = `${expected}<br/>Mon 3 Aug 2026, 5:30 PM, Circuit, 0 booked`;
  // Unavailable time affects classes as well, so both are named. The session is found twice, as a
  // booking in that time and as one left without hours, but equal lines are listed once.
  assert.equal((await change('3:00 pm', '6:00 pm', { type: 'blocked' })).cross_events, all);
  // The question before removing it names them too, but none that are over.
  const past = (await month('2026-03-01')).avail.find(({ date }) => date === '2026-03-08');
  for (const [id, kept] of [
    [slot?.id, expected],
    [past?.id, ''],
  ]) {
    const { result } = await owner.set('calendar_timeslot', { mode: 'get_details', block_id: id });
    assert.deepEqual([result.cross_events, result.all_cross_events], [kept, kept]);
  }
});

it('describes a time slot for a whole day', async () => {
  const day = { 'selected-date-value': '2026-09-07', whole_day: 'on' };
  await edit(day);
  // Without `id_area` the same values are a second time slot, which overlaps the first.
  assert.equal((await edit(day)).result.cross_bloks, 'Mon 7 Sep 2026, whole day Physio');
});

it('warns if the trainer is busy, unavailable or has blocked the time', async () => {
  const warned = async (time: string) => {
    const start = `2026-07-06 ${time}:00`;
    const found = await owner.get('roster_blocks_interaction', {
      date: start,
      time: start,
      trainer_id: trainer,
    });
    return [found.roster_warning, found.blocked_warning].map((text: string) => text !== '');
  };
  assert.deepEqual(await warned('12:15'), [false, true]);
  assert.deepEqual(await warned('15:00'), [false, false]);
  // The hours end at 18:00, and that moment is no longer part of them.
  assert.deepEqual(await warned('18:00'), [true, false]);

  await save(owner, newClass({ trainer_id: trainer }));
  const isDouble = (time: string, fields = {}) =>
    owner.get('check_double', {
      trainer_id: trainer,
      date: '2026-07-07',
      time,
      duration_mins: 30,
      ...fields,
    });
  // The class is at 18:00. Half an hour from 17:45 or 18:15 runs into it, while one that ends at
  // 18:00 or starts at 18:45 only touches it.
  assert.ok(await isDouble('05:45 PM'));
  assert.ok(await isDouble('06:15 PM'));
  assert.equal(await isDouble('05:30 PM'), 0);
  assert.equal(await isDouble('06:45 PM'), 0);
  // Events without a trainer can overlap, but an identical one isn't saved twice.
  assert.equal(await isDouble('06:00 PM', { trainer_id: null }), 0);
  await save(owner, newClass({ time: '08:00' }));
  const again = { trainer_id: null, duration_mins: 45, description: 'Circuit', class_max_number: 12 };
  assert.ok(await isDouble('08:00 AM', again));
  assert.equal(await isDouble('08:00 AM', { ...again, description: 'Yoga' }), 0);

  // A moved event doesn't clash with itself, but any date of a series can clash.
  const weekly = { repeat_type: 'weekly', repeat_days: [2], repeat_end: '2026-07-28' };
  const series = newClass({ ...weekly, trainer_id: trainer, time: '10:00', description: 'Weekly' });
  const first = await save(owner, series);
  const moved = { eid: first.id, duration_mins: 45 };
  assert.equal(await isDouble('10:15 AM', moved), 0);
  assert.ok(await isDouble('06:15 PM', moved));
  await save(owner, newClass({ date: '2026-07-21', time: '15:00', trainer_id: trainer }));
  const taken = { dates: ['2026-07-21 15:30:00'], clients: [], requests: [], unavailable: [] };
  // With `editmode` "all", each Tuesday until 28 July is checked at the new time. Only 21 July is
  // taken, by the class at 15:00, and the reply lists that date instead of 0.
  assert.deepEqual(await isDouble('03:30 PM', { ...moved, editmode: 'all' }), taken);
  assert.deepEqual(await isDouble('03:30 PM', weekly), taken);
  assert.equal(await isDouble('10:15 AM', { ...moved, editmode: 'all' }), 0);
});

it("shows the month's income only to staff who can see it", async () => {
  const summary = await owner.get('summary');
  const { payments_recorded } = await owner.get('dashboard_charts');
  // The chart's amount is text with a comma for thousands, which `Number` would turn into NaN.
  assert.equal(Number(payments_recorded['2026-03'].replace(',', '')), Number(summary.earned_this_month));
  assert.equal(Object.keys(payments_recorded)[0], '2026-03');
  const staff = await service.visitor.signIn('staff@example.com');
  assert.equal((await staff.get('summary')).earned_this_month, undefined);
  assert.deepEqual((await staff.get('dashboard_charts')).payments_recorded, {});
  // This trainer does get the field, but with an amount of 0.00, unlike the staff member above,
  // for whom it is left out.
  const limited = await trainerWith(service.visitor, ['FINANCES', 'ACCESS_ASSIGNED_CLIENTS_DATA']);
  assert.equal((await limited.get('summary')).earned_this_month, '0.00');

  await owner.set('reminder', { date: '2026-03-09', description: 'Towels', is_starred: true });
  const [first] = await owner.get('reminders', { page: 1 });
  assert.deepEqual([first.description, first.is_starred], ['Towels', 1]);
  await owner.remove('reminder', first.id);
  // Needs another reminder in the list, since reading the `id` of an empty one would throw.
  assert.notEqual((await owner.get('reminders', { page: 1 }))[0].id, first.id);
});
