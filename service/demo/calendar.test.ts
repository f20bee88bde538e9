/*
 * Opens the demo on a fixed Tuesday and checks its calendar, then moves the clock six weeks on and
 * checks it again. The balances, payment ids and partly reconciled spots of the first day are
 * recorded before the clock moves, because the last checks compare against them. The order of the
 * steps therefore matters.
 */
import assert from 'node:assert/strict';
import { after, it } from 'node:test';
import { addDays } from 'date-fns';
import { dayOf } from '../core/dates.ts';
import { between } from '../testing/events.ts';
import { openService } from '../testing/service.ts';

it('the demo calendar is full, both on the first day and weeks later', async () => {
  const monday = new Date(2026, 2, 9, 8);
  // The service reads the time through a closure, so assigning to `now` later moves its clock.
  // `monday` stays fixed, and the offsets below count days from it.
  let now = addDays(monday, 1);
  const { visitor, close } = await openService({ now: () => now });
  after(close);
  const owner = await visitor.signIn('owner@example.com');
  const week = async (offset: number) =>
    between(owner, dayOf(addDays(monday, offset)), dayOf(addDays(monday, offset + 7)));
  const balances = async () => {
    const rows: { owing?: number }[] = await owner.get('balances');
    return rows.filter(({ owing = 0 }) => owing > 0).length;
  };
  const owing = await balances();
  // Added after the demo data, to check that the demo leaves clients of the user alone.
  const { id: newcomer } = await owner.set('client', { first: 'Nina', last: 'Holt', status: 'active' });
  const client = await visitor.signIn('client@example.com');
  const [, marcus] = await owner.get('trainers');
  const startsIn = async (days: number): Promise<number> => {
    const date = dayOf(addDays(now, days));
    const slots: { timeslot: string }[] = await client.get('get_slots_for_booking', {
      trainer_id: marcus.id,
      date,
    });
    // Several slots can share a start time, so only distinct times count.
    return new Set(slots.map(({ timeslot }) => timeslot)).size;
  };

  // One entry for each client of each event, with times in milliseconds; `duration` is in seconds.
  const bookings = (await between(owner, dayOf(addDays(monday, -42)), dayOf(addDays(monday, 28))))
    .filter(({ cancelled }) => !cancelled)
    .flatMap(({ date, duration, event_clients }) =>
      event_clients.map(({ client_id }) => ({
        client_id,
        from: Date.parse(date),
        to: Date.parse(date) + duration * 1000,
      })),
    );
  // The filter also finds the booking itself, so only more than one match is a clash. The strict
  // comparisons allow an event that starts just when another ends.
  const isElsewhere = ({ client_id, from, to }: (typeof bookings)[number]) =>
    bookings.filter((other) => other.client_id === client_id && other.from < to && from < other.to).length >
    1;
  assert.deepEqual(bookings.filter(isElsewhere), []);

  interface Payment {
    readonly id: string;
    readonly client_id: string;
    readonly date: string;
  }
  const payments = (): Promise<Payment[]> =>
    owner.get('payments', { filter_from: '2026-03-01', limit: 1000 });
  const earlier = new Set((await payments()).map(({ id }) => id));
  // Events of last week that aren't finished, though some of their spots are already charged.
  // Client and date together identify such a spot.
  const partlyReconciled = (await week(-7)).filter((event) => event.reconcile_status === '1');
  const reconciled = partlyReconciled.flatMap(({ date, event_clients }) =>
    event_clients.filter(({ charged }) => charged > 0).map(({ client_id }) => `${client_id} ${date}`),
  );
  // Without any such spots, the check for double payments at the end would pass without testing
  // anything.
  assert.ok(reconciled.length > 0);

  for (const later of [0, 42]) {
    now = addDays(monday, later + 1);
    const [past, present, next] = [await week(later - 7), await week(later), await week(later + 7)];
    for (const events of [present, next]) {
      assert.ok(events.length >= 25, `${events.length} events`);
      const days = new Set(events.map(({ date }) => date.slice(0, 10)));
      // Six days, because Sundays are free.
      assert.equal(days.size, 6);
      // The longest class name in the demo has exactly 40 characters.
      assert.ok(events.some(({ description }) => description.length === 40));
      const hours = events.map(({ date, trainer_id }) => [date, trainer_id].join());
      assert.equal(new Set(hours).size, hours.length, 'no trainer has two events at once');
      assert.ok(
        new Set(events.map(({ date }) => date)).size < events.length,
        'two trainers at the same hour',
      );
      const [full] = events.filter(
        ({ event_clients, class_max_number }) => event_clients.length === class_max_number,
      );
      assert.equal(full?.event_clients.length, 12);
    }
    assert.ok(await startsIn(70), 'working hours are set for weeks ahead');
    assert.ok(
      ![...present, ...next].some(({ event_clients }) =>
        event_clients.some(({ client_id }) => client_id === newcomer),
      ),
      "new clients aren't booked by the demo",
    );
    assert.ok([...present, ...next].some((event) => event.in_waiting_list_count > 0));
    // Last week has both kinds: events up to Wednesday are finished ('2'), and later ones are
    // still open ('1').
    const status = new Set(past.map((event) => event.reconcile_status));
    assert.deepEqual([...status].sort(), ['1', '2']);
  }
  assert.ok((await balances()) <= owing + 3, 'later events have been paid');
  // New payments for spots that were already charged on the first day. Settling the rest of the
  // event must not pay for these again.
  const paidTwice = (await payments()).filter(
    ({ id, client_id, date }) => !earlier.has(id) && reconciled.includes(`${client_id} ${date}`),
  );
  assert.deepEqual(paidTwice, []);
});
