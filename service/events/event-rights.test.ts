/*
 * Checks what staff with limited rights can see, change or learn about events, clients and prices,
 * by sending requests to a running service. The owner sets up each scene and reads back the true
 * state, while a trainer signed in with a chosen list of rights makes the attempts. Refusals are
 * mostly paired with something that is still allowed, so a service that refused everything would
 * fail too. The tests share one service and its data, so what one test saves or sets is still
 * there for the next. That is why series are found again by their own descriptions.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { unchangedEvent, between, idsIn, newClass, read, save } from '../testing/events.ts';
import type { Event } from '../testing/events.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
before(async () => {
  // Months count from 0, so this is Tuesday 10 March 2026 at 8:00. Classes on 9 March are
  // therefore past and can be reconciled, while those on 11 or 12 March are still to come.
  service = await openService({ now: () => new Date(2026, 2, 10, 8) });
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

const WEEK = ['2026-03-09', '2026-03-16'] as const;
const idOf = async (visitor: Visitor): Promise<string> => (await visitor.get('user_logined')).trainer_id;

it("a trainer sees their own calendar, or everybody's", async () => {
  const own = await trainerWith(service.visitor, ['CALENDAR_OWN_EDIT']);
  const id = await idOf(own);
  const mine = await save(owner, newClass({ date: '2026-03-11', trainer_id: id }));
  // The right to edit their own events doesn't open the calendar of others, so only the class that
  // was just assigned to this trainer comes back.
  assert.deepEqual(
    (await between(own, ...WEEK)).map((event) => event.id),
    [mine.id],
  );
  const all = await between(owner, ...WEEK);
  assert.equal(
    (await between(await trainerWith(service.visitor, ['CALENDAR_ALL']), ...WEEK)).length,
    all.length,
  );

  // An event without a trainer also counts as somebody else's here, as its null differs from the
  // trainer's id.
  const other = all.find(({ trainer_id }) => trainer_id !== id) as Event;
  // Some requests aim at the other event, and others try to hand an event or a blocked time to
  // another trainer. Reconciling fails even for the trainer's own class, as they only have the
  // right to edit.
  const attempts: [string, object][] = [
    ['event', unchangedEvent(other)],
    ['event', newClass({ trainer_id: other.trainer_id })],
    ['event', unchangedEvent(mine, { trainer_id: other.trainer_id })],
    ['event_cancel', { event_id: other.id, uncancel: 0 }],
    ['delete_event_and_future_classes', { eid: other.id }],
    ['clients_event', { event_id: other.id, client_ids: [] }],
    ['event_cancel_booking_clients', { event_id: other.id, clients_ids: [] }],
    ['manage_waiting_list', { class_id: other.id, mode: 'sort_order' }],
    ['save_subs', { event_id: other.id, subs: {} }],
    ['assign_workout', { type: 'event', event_ids: [other.id], workout_ids: [] }],
    ['manage_workout', { mode: 'unassign', type: 'event', event_id: other.id }],
    ['reconcile_event_client', { eid: mine.id }],
    [
      'calendar_timeslot',
      { mode: 'edit', type: 'blocked', whole_day: 'on', slot_trainer_id: other.trainer_id },
    ],
  ];
  // Some requests answer with "error" and forms with "errors", so either counts as a refusal. The
  // code is the message that tells which attempt got through.
  for (const [code, record] of attempts) {
    const { error, errors } = await own.set(code, record);
    assert.ok(error ?? errors, code);
  }
  assert.ok((await own.remove('event', other.id)).error);
  assert.ok((await own.ask('get', 'event', { get_params: { event_id: other.id } })).error);
  // The trainer's own class can still be saved after all the refusals, so these depend on whose
  // event it is.
  assert.equal(
    (await save(own, unchangedEvent(mine, { trainer_id: id, description: 'Mine' }))).description,
    'Mine',
  );
  // Staff without access to clients don't see their number either.
  assert.deepEqual(await own.get('summary'), { bookings_this_month: 1 });
});

it("a trainer who stands in for one class of a series can't change or end the series", async () => {
  const own = await trainerWith(service.visitor, ['CALENDAR_ALL', 'CALENDAR_OWN_EDIT']);
  const series = { description: 'Series', repeat_type: 'weekly', repeat_end: null, repeat_unlimited: 1 };
  const first = await save(owner, newClass(series));
  // Saved without an editmode, this hands over the first class alone. The rest of the series stays
  // with its former leader.
  const taken = await save(owner, unchangedEvent(first, { trainer_id: await idOf(own) }));
  const all = unchangedEvent(taken, { trainer_id: taken.trainer_id, editmode: 'all', class_rate: 5 });
  assert.match((await own.set('event', all)).errors, /assigned to somebody else/);
  // The answer isn't checked here. What counts is that the series goes on, which the next lines
  // look up.
  await own.set('delete_event_and_future_classes', { eid: first.id });
  const later = await between(owner, '2026-07-14', '2026-07-15');
  const next = later.find(({ description }) => description === 'Series');
  // If the series had been deleted, no class would be found in July and this line would throw. If
  // it had only been ended, repeat_end would no longer be null.
  assert.equal((next as Event & { repeat_end: string | null }).repeat_end, null);
});

it('names the classes of a series that stay unchanged, as somebody else leads them', async () => {
  const own = await trainerWith(service.visitor, ['CALENDAR_OWN_EDIT', 'CALENDAR_OWN_RECONCILE']);
  const trainer_id = await idOf(own);
  const weekly = { repeat_type: 'weekly', repeat_days: [2], repeat_end: '2026-07-21' };
  const first = await save(owner, newClass({ ...weekly, trainer_id, description: 'Shared' }));
  const later = await between(owner, '2026-07-14', '2026-07-15');
  const second = later.find(({ description }) => description === 'Shared') as Event;
  // Without a trainer the class is no longer this trainer's own, which is enough for it to be left
  // out of their changes to the series.
  await save(owner, unchangedEvent(second, { trainer_id: null }));
  const all = unchangedEvent(first, { trainer_id, editmode: 'all', class_rate: 5 });
  // The pattern ends right after the date, so 14 July has to be the last class named.
  assert.match((await own.set('event', all)).kept_note, /: Tue 14 Jul\.$/);
  // The order matters: the series is cancelled, reinstated and then deleted. The class on 14 July
  // is left out each time, so reinstating finds nothing that stayed cancelled and gives no note.
  for (const [code, request, note] of [
    ['event_cancel', { event_id: first.id, all: 1 }, /to somebody else: Tue 14 Jul\.$/],
    // It was never cancelled.
    ['event_cancel', { event_id: first.id, all: 1, uncancel: 1 }, /^$/],
    ['delete_event_and_future_classes', { eid: first.id }, /to somebody else: Tue 14 Jul\.$/],
  ] as const)
    assert.match((await own.set(code, request)).kept_note ?? '', note);
  // Read after the deletion, this shows two things: the class still exists, and its price is 20
  // rather than the 5 that the trainer set for the series.
  assert.equal((await read(owner, second.id)).class_rate, 20);
});

it('names the classes that stay cancelled, and those that somebody else leads, when a series is reinstated', async () => {
  const own = await trainerWith(service.visitor, ['CALENDAR_OWN_EDIT', 'MESSAGES']);
  const weekly = { repeat_type: 'weekly', repeat_days: [2], repeat_end: '2026-07-21' };
  const first = await save(owner, newClass({ ...weekly, trainer_id: await idOf(own), description: 'Off' }));
  const all = await between(owner, '2026-07-14', '2026-07-22');
  // This relies on the classes coming in order of date: 14 July first, then 21 July.
  const [second, third] = all.filter(({ description }) => description === 'Off') as [Event, Event];
  // This class has to be cancelled alone before the whole series is. Otherwise it would come back
  // with the others, and the note wouldn't name it as still cancelled.
  await owner.set('event_cancel', { event_id: second.id, uncancel: 0 });
  await save(owner, unchangedEvent(third, { trainer_id: null }));
  // The owner cancels the series, so the class on 21 July, which the trainer no longer leads, is
  // cancelled as well.
  await owner.set('event_cancel', { event_id: first.id, uncancel: 0, all: 1 });
  const { kept_note } = await own.set('event_cancel', { event_id: first.id, uncancel: 1, all: 1 });
  assert.match(kept_note, /^Still cancelled.*: Tue 14 Jul\. .* to somebody else: Tue 21 Jul\.$/);
});

it("puts a weekday back without asking about a colleague's class that stayed there", async () => {
  const own = await trainerWith(service.visitor, ['CALENDAR_OWN_EDIT', 'CLIENTS']);
  const trainer_id = await idOf(own);
  const [{ id }] = await owner.get('clients');
  // Tuesdays and Thursdays up to 16 July give four classes: 7, 9, 14 and 16 July.
  const days = { repeat_type: 'weekly', repeat_days: [2, 4], repeat_end: '2026-07-16' };
  const series = { ...days, trainer_id, clients: [id], description: 'Twice' };
  const first = await save(owner, newClass(series));
  const later = await between(owner, '2026-07-09', '2026-07-10');
  const second = later.find(({ description }) => description === 'Twice') as Event;
  // From here on, Thursday 9 July isn't the trainer's, so it stays when they take Thursdays out of
  // the series.
  await save(owner, unchangedEvent(second, { trainer_id: null }));
  const change = (repeat_days: readonly number[]) =>
    unchangedEvent(first, { ...days, repeat_days, trainer_id, editmode: 'all', allow_recurring_editing: 1 });
  await save(own, change([2]));
  // The client is still booked on 9 July in the class that stayed. Counting that as a double
  // booking would make the trainer confirm a clash of the series with itself.
  assert.equal(await own.get('check_double', change([2, 4])), 0);
  await save(own, change([2, 4]));
  const all = await between(owner, '2026-07-07', '2026-07-17');
  // Four means that 16 July is back and 9 July isn't doubled. With a second class on 9 July there
  // would be five.
  assert.equal(all.filter(({ description }) => description === 'Twice').length, 4);
});

it("the trainer of an event sees its clients, but no contact details of others' clients", async () => {
  const OWN = [
    'CALENDAR_OWN_EDIT',
    'CALENDAR_OWN_RECONCILE',
    'CALENDAR_ALL',
    'ONLY_SHOW_ASSIGNED_CLIENTS_INFO',
  ];
  const trainer = await trainerWith(service.visitor, OWN);
  const trainer_id = await idOf(trainer);
  // The owner adds this client without assigning a trainer, so the client isn't one of the
  // trainer's own. The phone number and address are easy to search for in any answer.
  const ada = { first: 'Ada', last: 'Quill', email: 'ada.quill@example.com', phone1: '0400 111 222' };
  const { id } = (await owner.set('client', { ...ada, status: 'active' })).new_client;
  const day = { date: '2026-03-09', clients: [id] };
  const [led, other] = [
    await save(owner, newClass({ ...day, trainer_id })),
    await save(owner, newClass(day)),
  ];
  /** Everything that the screens show about an event's clients. */
  const shown = async (event_id: string) => {
    const codes = ['reconcile_event_data', 'reconcile_finish_event_data', 'unreconcile_info'];
    const fields = { event_id, checkin_event_id: event_id };
    // These pages are asked for with both events, but only count for the class that the trainer
    // leads, as their right to reconcile covers only their own events.
    const pages = await Promise.all(codes.map((code) => trainer.ask('get', code, fields)));
    // As one text, the answers can be searched for a name or number whatever field it is in.
    return JSON.stringify([
      await read(trainer, event_id),
      await trainer.get('clients_for_event_checkin', fields),
      ...(event_id === led.id ? pages : []),
    ]);
  };
  const [seen, hidden] = [await shown(led.id), await shown(other.id)];
  assert.doesNotMatch(seen, /Another client/);
  // Five answers are joined for the class that the trainer leads, and the name has to appear five
  // times in them.
  assert.equal(seen.match(/Ada/g)?.length, 5);
  assert.doesNotMatch(hidden, /Ada/);
  // Leading a class reveals names only, so contact details are missing from both texts.
  assert.doesNotMatch(seen + hidden, /0400|@example/);
});

it("trainers who only see their own clients can't change or reveal others", async () => {
  // With both editing rights no event is out of reach, so what is refused below is due to the
  // clients alone.
  const rights = ['CALENDAR_OWN_EDIT', 'CALENDAR_ALL_EDIT', 'CLIENTS', 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO'];
  const trainer = await trainerWith(service.visitor, rights);
  const trainer_id = await idOf(trainer);
  const [own, other] = await Promise.all(
    [trainer_id, null].map(async (of) => {
      const client = { first: 'Ada', last: 'Quill', status: 'active', trainer_id: of };
      return (await owner.set('client', client)).new_client.id as string;
    }),
  );
  const both = { date: '2026-03-12', clients: [own, other] };
  const event = await save(owner, newClass(both));
  const off = { event_id: event.id, clients_ids: [own, other], refund_clients_ids: [own, other] };
  await trainer.set('event_cancel_booking_clients', off);
  // The request names both clients, but only the trainer's own is taken out. The other booking
  // stays, without an error being checked.
  assert.deepEqual(idsIn(await read(owner, event.id)), [other]);
  // Emptying the client list in the same request doesn't help, as the bookings that the event
  // already has are what counts.
  const { errors } = await trainer.set('event', unchangedEvent(event, { clients: [], trainer_id }));
  assert.match(errors, /Other trainers' clients/);

  // Waiting clients aren't revealed either.
  const full = await save(owner, newClass({ date: '2026-03-12', clients: [own], class_max_number: 1 }));
  const waits = { class_id: full.id, client_id: other, list_id: other };
  await owner.set('manage_waiting_list', { ...waits, mode: 'add_client' });
  assert.match((await trainer.set('manage_waiting_list', { ...waits, mode: 'remove' })).error, /assigned/);
  // The only booking is the trainer's own client, so this refusal comes from the waiting list.
  const taken = await trainer.set('event', unchangedEvent(full, { trainer_id, class_max_number: 1 }));
  assert.match(taken.errors, /Other trainers' clients/);
  const waiting = await trainer.get('clients_for_waiting_list', { event_id: full.id });
  // One entry also shows that the refused removal changed nothing.
  assert.deepEqual([waiting.length, waiting[0].name], [1, 'Another client']);

  const empty = await save(owner, newClass({ date: '2026-03-12' }));
  // Nobody is booked or waiting here, so the trainer can take the class.
  assert.equal((await save(trainer, unchangedEvent(empty, { trainer_id }))).trainer_id, trainer_id);
});

it('only the calendar hides prices if the business wants that', async () => {
  const { id } = await save(owner, newClass({ date: '2026-03-12' }));
  const hidden = async () => {
    const shown = (await between(owner, ...WEEK)).find((event) => event.id === id);
    return [shown, await read(owner, id)].map((event) => event?.calendar_hide_prices);
  };
  assert.deepEqual(await hidden(), [0, 0]);
  const settings = { mode: 'calendar_settings', start_calendar_week_on_sunday: 0 };
  await owner.set('settings', { ...settings, calendar_hide_prices: 1 });
  assert.deepEqual(await hidden(), [1, 0]);
  // Later tests use the same service, so the setting is put back.
  await owner.set('settings', { ...settings, calendar_hide_prices: 0 });
});

it("staff who can't see prices don't change them when saving", async () => {
  const blind = await trainerWith(service.visitor, [
    'CALENDAR_ALL',
    'CALENDAR_ALL_EDIT',
    'CALENDAR_ALL_RECONCILE',
    'HIDE_BOOKING_PRICES',
  ]);
  const events = await between(blind, '2026-03-01', '2026-03-16');
  // Without enough events, the check that every amount is 0 would prove little.
  assert.ok(events.length > 20);
  const amounts = events.flatMap(({ cost, event_clients }) => [
    cost,
    ...event_clients.map((one) => one.charged),
  ]);
  assert.deepEqual([...new Set(amounts)], [0]);
  const { id } = await save(owner, newClass());
  const [seen] = [await read(blind, id)];
  // The trainer sends back the 0 that they were shown. The new description is saved, but the price
  // has to stay 20.
  await save(blind, unchangedEvent(seen, { class_rate: 0, description: 'Renamed' }));
  const after = await read(owner, id);
  assert.deepEqual([after.description, after.cost], ['Renamed', 20]);

  const { new_client } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
  // An unusual price can't be mistaken for another number when the screens are searched as text.
  const past = newClass({ date: '2026-03-09', class_rate: 37.13, clients: [new_client.id] });
  const { id: event_id } = await save(owner, past);
  /** The number of reconciling screens that show this price. */
  const countWithPrice = async (visitor: Visitor) => {
    const codes = ['reconcile_event_data', 'reconcile_finish_event_data', 'unreconcile_info'];
    const read = async (code: string) => JSON.stringify(await visitor.get(code, { event_id }));
    const screens = await Promise.all([...codes, 'get_event_clients_attendance'].map(read));
    return screens.filter((text) => text.includes('37.13')).length;
  };
  assert.deepEqual([await countWithPrice(owner), await countWithPrice(blind)], [2, 0]);
  await blind.set('finish_event_reconcile', { event_id });
  // Finishing makes one more screen show the price to the owner. It is still 37.13, although
  // somebody who can't see it did the reconciling.
  assert.deepEqual([await countWithPrice(owner), await countWithPrice(blind)], [3, 0]);

  const { default_cost } = await owner.get('user_logined');
  const session = await save(blind, newClass({ is_class: false, cost: 0 }));
  // If the default were 0, the next check would pass even if the 0 that was sent had been saved.
  assert.ok(default_cost > 0);
  assert.equal((await read(owner, session.id)).cost, default_cost);
});
