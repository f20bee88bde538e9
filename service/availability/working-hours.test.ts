/*
 * Tests at which times clients can book a trainer while the owner adds, changes and removes
 * available hours and days off. Everything goes through requests to one running service, whose
 * clock stands still. The tests share a trainer and depend on their order: the first one needs a
 * trainer without any hours, and the last one deactivates that trainer. The cases of weekly hours
 * each add a trainer of their own and remove it at the end.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let trainer_id: string;
let clients: readonly string[];

before(async () => {
  // Months count from 0 here, so this is 10 March 2026 at 8:00, the day before the first day that
  // the tests try to book.
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  const lena = { first_name: 'Lena', last_name: 'New', email: 'lena@example.com' };
  trainer_id = (await owner.set('trainer', lena)).id;
  clients = (await owner.get('clients')).map(({ id }: { id: string }) => id);
});
after(() => service.close());

/** The first and the last time at which a client can book the trainer on that day. */
async function free(date: string, trainer = trainer_id): Promise<string> {
  const slots: { timeslot: string; is_show: 0 | 1 }[] = await client.get('get_slots_for_booking', {
    trainer_id: trainer,
    date,
  });
  const shown = slots.filter(({ is_show }) => is_show).map(({ timeslot }) => timeslot);
  // Without any time to show, both ends are undefined and the result is an empty text, which the
  // tests read as closed. A single time is both the first and the last.
  return [shown.at(0), shown.at(-1)].filter(Boolean).join(' to ');
}

/**
 * The given fields come last, so they can replace the defaults. Without a slot_trainer_id of their
 * own, the hours go to the shared trainer.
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
  const all = () => Promise.all(days.map((day) => free(day)));
  assert.deepEqual(new Set(await all()).size, 1);
  // The default hours run from 6:00 to 21:00, so the last start is after 8 PM. The check before
  // this one has shown that all three days offer the same times.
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
  const today = avail.find(({ date }) => date === '2026-03-10');
  // The slots before today stay, but hoursFor no longer counts them from the day of the removal
  // on. With none left to count, 11 March gets the default hours again.
  await owner.set('calendar_timeslot', { mode: 'delete', id: today?.id, recurr: 1 });
  assert.match(await free('2026-03-11'), /^6:00 AM to 8:/);

  await set('avail', { 'selected-date-value': '2026-03-12', time_from: '2:00 pm', time_to: '4:00 pm' });
  const [before = '', on = '', later = ''] = await all();
  // Setting hours for a single day closes the others, because the default hours only apply while
  // no slot counts.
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
  assert.deepEqual(starts, [...new Set(starts)]);
  // The slots of 2 to 4 PM and 3 to 6 PM act as one of 2 to 6 PM. Booking at 2 PM can therefore
  // last 4 hours, longer than either slot, and 3 PM is listed only once.
  assert.equal(slots[0]?.max_duration, 4 * 3600);
});

const WED = '2026-03-11';
const FRI = '2026-03-13';
const cases: readonly {
  readonly name: string;
  /** The first day of each weekly series, and its last one if it has an end. */
  readonly hours: readonly (readonly [start: string, end?: string])[];
  /** Removed from these days on, in this order. */
  readonly removed: readonly string[];
  /** A day on which another trainer has the hours. */
  readonly covered?: string;
  /**
   * Days on which the default hours apply again.
   */
  readonly open: readonly string[];
  /**
   * Days without any time to book: some hours still count, but none of them are on that day.
   */
  readonly closed: readonly string[];
}[] = [
  {
    name: 'from the day on which they are removed',
    hours: [[WED]],
    removed: ['2026-03-25'],
    open: ['2026-03-25', '2026-03-26', '2026-06-10'],
    closed: ['2026-03-12', '2026-03-24'],
  },
  {
    name: 'even if another trainer has the first day that is removed',
    hours: [[WED]],
    covered: '2026-03-25',
    removed: ['2026-03-25'],
    open: ['2026-03-25', '2026-06-10'],
    closed: ['2026-03-24'],
  },
  {
    name: 'not while others are left',
    hours: [[WED], [FRI]],
    removed: ['2026-03-25'],
    open: [],
    closed: ['2026-03-25', '2026-06-10'],
  },
  {
    name: 'once the others are removed too, even from an earlier day on',
    hours: [[WED], [FRI]],
    removed: ['2026-04-08', '2026-03-20'],
    open: ['2026-04-08', '2026-06-10'],
    closed: ['2026-03-20', '2026-04-07'],
  },
  {
    name: 'not before new ones begin',
    hours: [[WED], ['2026-04-03']],
    removed: ['2026-03-25'],
    open: [],
    closed: ['2026-03-26', '2026-04-04'],
  },
  {
    name: 'not if they end as planned, as the next ones may not be set yet',
    hours: [[WED, '2026-03-18']],
    removed: [],
    open: [],
    closed: ['2026-03-19', '2026-06-10'],
  },
];

describe('after available times are removed, online booking opens again', () => {
  for (const { name, hours, removed, covered, open, closed } of cases)
    it(name, async () => {
      const { id } = await owner.set('trainer', {
        first_name: 'Ida',
        last_name: 'New',
        email: 'ida@example.com',
      });
      const weekly = {
        is_recurring_options: 'on',
        repeatype_rec: '7',
        time_from: '9:00 am',
        time_to: '5:00 pm',
      };
      for (const [start, until_date] of hours)
        await set('avail', { 'selected-date-value': start, until_date, slot_trainer_id: id, ...weekly });
      const slotOn = async (day: string): Promise<string> => {
        // Both trainers are included because a covered slot belongs to the shared trainer by the
        // time it is removed.
        const month = { load_month: day, filter_trainers_ids: [id, trainer_id] };
        const { avail }: { avail: { id: string; date: string }[] } = await owner.get(
          'calendar_blocked_frames',
          month,
        );
        const slot = avail.find(({ date }) => date === day);
        assert.ok(slot);
        return slot.id;
      };
      // No slot_trainer_id is given, so this slot moves to the shared trainer. The new trainer
      // then has no slot on the very day from which the series is removed.
      if (covered)
        await set('avail', { id_area: await slotOn(covered), time_from: '9:00 am', time_to: '5:00 pm' });
      // Each removal counts from its own day on. After removals from 8 April and then 20 March,
      // the Wednesday slots of 25 March and 1 April still count, which keeps 7 April closed. On 8
      // April both removals apply and no slot is left, so the default hours return.
      for (const day of removed)
        await owner.set('calendar_timeslot', { mode: 'delete', id: await slotOn(day), recurr: 1 });
      for (const day of open) assert.match(await free(day, id), /^6:00 AM to 8:/, day);
      for (const day of closed) assert.equal(await free(day, id), '', day);
      // Days before a removal keep the hours they had.
      assert.match(await free(WED, id), /^9:00 AM to 4:/);
      await owner.remove('trainer', id);
    });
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
  // Without force_add this only returns the affected bookings and stores nothing, so the class can
  // still be booked afterwards. The title contains an ampersand to check that it is escaped.
  const { result } = await set('blocked', holiday);
  assert.equal(result.cross_events, 'Tue 17 Mar 2026, 6:00 PM, Lena &amp; friends, 2 booked');
  assert.equal((await closed()).is_event_blocked_to_book, 0);
  assert.deepEqual((await set('blocked', { ...holiday, force_add: 1 })).result, {});
  assert.equal((await closed()).is_event_blocked_to_book, 1);
  // The event is assigned to another trainer.
  await save(owner, { ...class_, eid: event_id, trainer_id: null });
  assert.equal((await closed()).is_event_blocked_to_book, 0);
});

it('a deactivated trainer offers no times', async () => {
  // The trainer has hours on other days by now, so a day without any would be closed anyway. These
  // hours make sure that the empty result below is due to the deactivation.
  await set('avail', { 'selected-date-value': '2026-04-01', whole_day: 'on' });
  assert.notEqual(await free('2026-04-01'), '');
  await owner.set('deactivate_trainer', { id: trainer_id, is_deactivated: 1 });
  assert.equal(await free('2026-04-01'), '');
});
