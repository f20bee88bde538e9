/*
 * Changes recurring events through a running service and checks which days and clients their
 * series has afterwards. A test creates its events with `series` and gets back functions that
 * reread them, so results come from the service and not from the replies to a save. `saveAll`
 * first asks who would be affected, then saves, and compares the answer with what really changed.
 * The service, the owner and the clock are shared, so events are told apart by their description,
 * and a table case that moves the clock sets it back.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { between, idsIn, newClass, save, unchangedEvent } from '../testing/events.ts';
import type { Event } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
/**
 * The service reads this variable through a closure, so assigning a new date moves its clock.
 * Months count from 0: this is 10 March 2026, which leaves the July events in the future until a
 * test moves on.
 */
let now = new Date(2026, 2, 10, 8);
/** Clients by letter. */
let people: Readonly<Record<string, string>>;

before(async () => {
  service = await openService({ now: () => now });
  owner = await service.visitor.signIn('owner@example.com');
  const clients: { id: string; status: string }[] = await owner.get('clients');
  // The tests need three different active clients. The defaults only satisfy the type checker if
  // there are fewer.
  const [A = '', B = '', C = ''] = clients.filter(({ status }) => status === 'active').map(({ id }) => id);
  people = { A, B, C };
});
after(() => service.close());

const idsOf = (letters: string) => [...letters].map((letter) => people[letter] ?? '');
/**
 * Letters come out in the order of `people` and once each, whatever the order or repetition of the
 * ids. Clients other than these three are dropped.
 */
const lettersOf = (ids: readonly string[]) =>
  Object.keys(people)
    .filter((letter) => ids.includes(people[letter] ?? ''))
    .join('');

/** A series with clients A and B, from Tuesday, 7 July 2026. */
async function series(description: string, repeat: object) {
  // Reads afresh on each call. The description is the only link to the series, so it has to be
  // unique in this service. The range ends with 2027, which also bounds what an endless series
  // shows.
  const all = async () =>
    (await between(owner, '2026-07-01', '2028-01-01')).filter((event) => event.description === description);
  // The index counts the events as they are now, so it can mean another event after one was added,
  // removed or moved past its neighbour.
  const at = async (index: number) => (await all())[index] as Event;
  // Gives Tuesdays 7, 14, 21 and 28 July unless `repeat` says otherwise. It is spread last, so
  // even an `undefined` in it replaces a default, as the endless series needs for its end.
  const values = { repeat_type: 'weekly', repeat_days: [2], repeat_end: '2026-07-28', clients: idsOf('AB') };
  await save(owner, newClass({ ...values, description, ...repeat }));
  const change = async (event: Event, changes: object) => save(owner, unchangedEvent(event, changes));
  return {
    at,
    /** "07 AB" */
    show: async (from = 8) =>
      (await all())
        .map((event) =>
          `${event.cancelled ? 'x' : ''}${event.date.slice(from, 10)} ${lettersOf(idsIn(event))}`.trim(),
        )
        .join(', '),
    setClients: async (index: number, letters: string) =>
      owner.set('clients_event', { event_id: (await at(index)).id, client_ids: idsOf(letters) }),
    saveOne: async (index: number, changes: object) => change(await at(index), changes),
    /**
     * Saves an event as it was opened with the later ones. The question before has to name who loses a spot, and who is
     * booked on new days.
     */
    async saveAll(event: Event, changes: object) {
      const request = { editmode: 'all', ...changes };
      const known = await all();
      // Asked before saving, with the same values as the save below, since the answer can only be
      // compared with the change if both describe the same request.
      const { losing_clients, new_day_clients, action_for_clients } = await owner.get('serie_check_clients', {
        ...unchangedEvent(event, request),
        event_id: event.id,
      });
      assert.deepEqual(await all(), known, 'the question changes nothing');
      // As in the app, which only asks about changes to later events.
      const not_update_future_clients = Object.keys(action_for_clients).length > 0;
      await change(event, { ...request, not_update_future_clients });
      const changed = await all();
      // An event that is gone has no entry here, so the optional chaining below yields undefined
      // and all its clients count as having lost a spot.
      const kept = new Map(changed.map(({ id, event_clients }) => [id, event_clients]));
      const isOn = ({ cancelled }: Event) => !cancelled;
      const lost = known
        .filter(isOn)
        .flatMap((old) =>
          idsIn(old).filter((id) => !kept.get(old.id)?.some(({ client_id }) => client_id === id)),
        );
      // Compares who is named, not how often: a client who loses three days is still one letter.
      assert.equal(lettersOf(Object.keys(losing_clients)), lettersOf(lost));
      // New days are recognised by ids that weren't there before, so an event that merely moved
      // isn't one. Cancelled ones don't count, as nobody gains a spot in them.
      const added = changed.filter(isOn).filter(({ id }) => !known.some((old) => old.id === id));
      assert.equal(lettersOf(Object.keys(new_day_clients)), lettersOf(added.flatMap(idsIn)));
    },
  };
}
type Series = Awaited<ReturnType<typeof series>>;

async function reconcileA({ id: eid }: Event): Promise<void> {
  const { event_clients } = await owner.get('reconcile_event_data', { event_id: eid });
  // The booking has an id of its own, which the request below sends as `cid`. The client's id only
  // serves to find it.
  const { id } = event_clients.find(({ client_id }: { client_id: string }) => client_id === people['A']);
  const settled = { reconcile_attendance: 'attended', amount: 20 };
  await owner.set('reconcile_event_client', { eid, cid: id, ...settled });
}

it('taking a weekday out of an endless series books nobody for new days', async () => {
  const { at } = await series('Endless', { repeat_days: [2, 4], repeat_end: undefined, repeat_unlimited: 1 });
  // The days are 7, 9 and 14 July, so this is the second Tuesday. The Thursdays after it go, which
  // costs A and B their spots.
  const event = await at(2);
  const tuesdays = {
    allow_recurring_editing: 1,
    repeat_type: 'weekly',
    repeat_days: [2],
    repeat_unlimited: 1,
  };
  const { losing_clients, new_day_clients } = await owner.get('serie_check_clients', {
    ...unchangedEvent(event, { editmode: 'all', ...tuesdays }),
    event_id: event.id,
  });
  assert.deepEqual([lettersOf(Object.keys(losing_clients)), new_day_clients], ['AB', {}]);
});

describe('saving an event with the later ones', () => {
  // Goes with the requests that state the repetition anew. Those that change only the date,
  // clients or end do without it.
  const edited = { allow_recurring_editing: 1 };
  // The name is also the description of the case's series, and `wanted` is the text from `show`:
  // day of the month and clients, with an x before cancelled events.
  const cases: [name: string, repeat: object, act: (series: Series) => Promise<unknown>, wanted: string][] = [
    [
      'moves them, except one that was moved alone',
      {},
      async ({ at, saveOne, saveAll }) => {
        // The second event goes from Tuesday 14 to Thursday 16 July on its own. When the first
        // then moves by a day, 21 and 28 become 22 and 29, but 16 stays.
        await saveOne(1, { date: '2026-07-16' });
        await saveAll(await at(0), { date: '2026-07-08' });
      },
      '08 AB, 16 AB, 22 AB, 29 AB',
    ],
    [
      'moves them if the end is changed too',
      {},
      async ({ at, saveAll }) => {
        // The request still says Tuesday while the date is a Wednesday, and the new date wins. 5
        // August is a Wednesday too, so the longer series gets a fifth event on its last day.
        const end = { ...edited, repeat_type: 'weekly', repeat_days: [2], repeat_end: '2026-08-05' };
        await saveAll(await at(0), { date: '2026-07-08', ...end });
      },
      '08 AB, 15 AB, 22 AB, 29 AB, 05 AB',
    ],
    [
      'leaves them when one that was moved alone moves back',
      { repeat_type: 'monthly', repeat_on: '7', repeat_end: '2026-10-07' },
      async ({ at, saveOne, saveAll }) => {
        await saveOne(1, { date: '2026-08-09' });
        // 7 August is the day the series has anyway, so going back there from 9 August isn't a
        // move for September and October.
        await saveAll(await at(1), { date: '2026-08-07' });
      },
      '07 AB, 07 AB, 07 AB, 07 AB',
    ],
    [
      'moves them to the same day of shorter months',
      { repeat_type: 'monthly', repeat_on: '7', repeat_end: '2026-10-07' },
      async ({ at, saveAll }) => saveAll(await at(0), { date: '2026-07-31' }),
      '31 AB, 31 AB, 30 AB, 31 AB',
    ],
    [
      'keeps their clients on the days that stay',
      { repeat_type: 'daily', repeat_end: '2026-07-11' },
      async ({ at, setClients, saveAll }) => {
        // Changes 8 and 9 July. With every second day, 8 goes and 9 stays with its own clients A
        // and C, while the new 13 July gets the clients of the series, A and B.
        await setClients(1, 'ABC');
        await setClients(2, 'AC');
        const daily = { ...edited, repeat_type: 'daily', frequency: 2, repeat_end: '2026-07-13' };
        await saveAll(await at(0), daily);
      },
      '07 AB, 09 AC, 11 AB, 13 AB',
    ],
    [
      'keeps one with a reconciled client',
      { repeat_days: [2, 4], repeat_end: '2026-07-16' },
      async ({ at, saveAll }) => {
        // This is Thursday 9 July. Without Thursdays both 9 and 16 July would go, but the
        // reconciled client keeps the first of them.
        await reconcileA(await at(1));
        const weekly = { ...edited, repeat_type: 'weekly', repeat_days: [2], repeat_end: '2026-07-16' };
        await saveAll(await at(0), weekly);
      },
      '07 AB, 09 AB, 14 AB',
    ],
    [
      "doesn't bring back one that was removed",
      {},
      async ({ at, saveAll }) => {
        // Removes 14 July, still a Tuesday within the new schedule. The save adds the Fridays 10,
        // 17 and 24 but has to leave that gap, and 28 July falls after the new end.
        await owner.remove('event', (await at(1)).id);
        const weekly = { ...edited, repeat_type: 'weekly', repeat_days: [2, 5], repeat_end: '2026-07-24' };
        await saveAll(await at(0), weekly);
      },
      '07 AB, 10 AB, 17 AB, 21 AB, 24 AB',
    ],
    [
      'adds a client, but nobody else who booked only this one',
      {},
      async ({ at, setClients, saveAll }) => {
        // B skips the first class, and C has booked only that.
        await setClients(0, 'AC');
        // A and C are already in the opened event, so only the end changes: 4 August gets A and B
        // from the series, not C.
        await saveAll(await at(0), { clients: idsOf('AC'), repeat_end: '2026-08-04' });
        // Compared with A and B on 14 July, A leaves and C joins. That holds from here to the new
        // 11 August, but not for 7 July.
        await saveAll(await at(1), { clients: idsOf('BC'), repeat_end: '2026-08-11' });
      },
      '07 AC, 14 BC, 21 BC, 28 BC, 04 BC, 11 BC',
    ],
    [
      'adds a client to the last one and to those that follow',
      {},
      async ({ at, saveAll }) => {
        // No later event exists yet, so C can only reach 4 August by way of the series' own client
        // list.
        await saveAll(await at(3), { clients: idsOf('ABC') });
        await saveAll(await at(3), { clients: idsOf('BC'), repeat_end: '2026-08-04' });
        await saveAll(await at(4), { repeat_end: '2026-08-11' });
      },
      '07 AB, 14 AB, 21 AB, 28 BC, 04 BC, 11 BC',
    ],
    [
      'removes a client who has just cancelled it, and nobody else',
      {},
      async ({ at, setClients, saveAll }) => {
        await setClients(2, 'ABC');
        // Has to be read before A cancels. The save then still compares with A and B, and so
        // passes A's removal on to the later events. C, who is only in the third, stays there.
        const opened = await at(0);
        await setClients(0, 'B');
        await saveAll(opened, { clients: idsOf('B') });
      },
      '07 B, 14 B, 21 BC, 28 B',
    ],
    [
      'adds none on past days that are only chosen now',
      { repeat_days: [2, 4], repeat_end: '2026-07-17' },
      async ({ at, saveAll }) => {
        const before = now;
        // On the evening of 10 July, that Friday is over and isn't added, while 17 July is.
        // Thursday 9 July stays because it is over, and 16 July goes.
        now = new Date(2026, 6, 10, 20);
        const days = { ...edited, repeat_type: 'weekly', repeat_days: [2, 5], repeat_end: '2026-07-17' };
        await saveAll(await at(0), days);
        now = before;
      },
      '07 AB, 09 AB, 14 AB, 17 AB',
    ],
    [
      'adds none for the last one if that has taken place on another weekday',
      {},
      async ({ at, saveAll }) => {
        const before = now;
        await saveAll(await at(0), { date: '2026-07-08' });
        // All four events are over by now. Moving 22 July to the 21st must neither shift 29 July
        // nor put a new event on a Tuesday after it.
        now = new Date(2026, 6, 30, 8);
        await saveAll(await at(2), { date: '2026-07-21' });
        now = before;
      },
      '08 AB, 15 AB, 21 AB, 29 AB',
    ],
    [
      'adds none on past days if a past one moves to another weekday',
      { repeat_end: '2026-08-03' },
      async ({ at, saveAll }) => {
        const before = now;
        // Mondays up to 3 August would fit the new weekday, but they are past, so the old Tuesdays
        // stay and nothing is added.
        now = new Date(2026, 7, 5, 8);
        await saveAll(await at(0), { date: '2026-07-06' });
        now = before;
      },
      '06 AB, 14 AB, 21 AB, 28 AB',
    ],
    [
      'leaves them cancelled if one was reinstated alone and moves to another weekday',
      {},
      async ({ at, saveAll }) => {
        await owner.set('event_cancel', { event_id: (await at(0)).id, uncancel: 0, all: 1 });
        // Only 14 July takes place again. Moved to Thursday 16, it takes 21 and 28 along to 23 and
        // 30, still cancelled; 7 July is earlier and stays put.
        await owner.set('event_cancel', { event_id: (await at(1)).id, uncancel: 1 });
        const thursdays = { ...edited, repeat_type: 'weekly', repeat_days: [4], repeat_end: '2026-07-30' };
        await saveAll(await at(1), { date: '2026-07-16', ...thursdays });
      },
      'x07 AB, 16 AB, x23 AB, x30 AB',
    ],
    [
      'removes a client, except where they were reconciled early',
      {},
      async ({ at, saveAll }) => {
        // A is reconciled for 21 July before it takes place, so removing A from the first event on
        // must skip that one.
        await reconcileA(await at(2));
        await saveAll(await at(0), { clients: idsOf('B') });
      },
      '07 B, 14 B, 21 AB, 28 B',
    ],
  ];
  for (const [name, repeat, act, wanted] of cases)
    it(name, async () => {
      const changed = await series(name, repeat);
      await act(changed);
      assert.equal(await changed.show(), wanted);
    });

  for (const [name, repeat_type, date, refusal] of [
    ['to put the days of a fortnight into different weeks', 'fortnightly', '2026-07-13', /in the same week/],
    ['to move them to another weekday of the series', 'weekly', '2026-07-14', /already takes place on/],
  ] as const)
    it(`refuses ${name}`, async () => {
      // The second event is Sunday 12 July, in the same week as Tuesday 7. Monday 13 would start
      // another week, and Tuesday 14 is already a day of the series.
      const { at } = await series(name, { repeat_type, repeat_days: [2, 7] });
      const sunday = unchangedEvent(await at(1), { date, editmode: 'all' });
      assert.match((await owner.set('event', sunday)).errors, refusal);
    });

  it('refuses to put all weekly ones of a month on one day after the series became monthly', async () => {
    const { at, show, saveAll } = await series('Rarer', { repeat_end: '2026-08-04' });
    // Changes only 28 July and 4 August. The last one then becomes monthly, which adds 4
    // September.
    await saveAll(await at(3), { time: '19:00' });
    await saveAll(await at(4), { ...edited, repeat_type: 'monthly', repeat_end: '2026-09-04' });
    for (const [index, date] of [
      [1, '2026-07-15'],
      [2, '2026-07-22'],
    ] as const) {
      // Sent directly and not by `saveAll`, because a refusal comes back as `errors` in the reply
      // and there is no change to compare.
      const moved = unchangedEvent(await at(index), { date, editmode: 'all' });
      assert.match((await owner.set('event', moved)).errors, /on the same day/);
    }
    // Both refusals must leave every event where it was. The two 04 are August and September.
    assert.equal(await show(), '07 AB, 14 AB, 21 AB, 28 AB, 04 AB, 04 AB');
  });
});

it('a cancelled series stays cancelled until it is reinstated', async () => {
  const { at, show } = await series('Off', { repeat_type: 'monthly', repeat_end: null, repeat_unlimited: 1 });
  const { id: event_id } = await at(1);
  // Starting at the third character keeps year and month, as in "27-08-07", since days alone can't
  // tell the months of an endless series apart.
  const latest = async () => (await show(2)).split(', ').at(-1);
  // 7 October is cancelled by itself before the rest, so that reinstating the series has one event
  // to leave out.
  await owner.set('event_cancel', { event_id: (await at(3)).id, uncancel: 0 });
  await owner.set('event_cancel', { event_id, uncancel: 0, all: 1 });
  // Time passing extends the endless series. The event that appears for August 2027 has to be
  // cancelled like the rest, though nobody cancelled it.
  now = new Date(2026, 7, 10, 8);
  assert.equal(await latest(), 'x27-08-07 AB');
  const { kept_note } = await owner.set('event_cancel', { event_id, uncancel: 1, all: 1 });
  assert.equal(kept_note, 'Still cancelled, as over or cancelled separately: Wed 7 Oct.');
  now = new Date(2026, 8, 10, 8);
  assert.equal(await latest(), '27-09-07 AB');
  // Matches each x with the date behind it, so this proves that October is the only cancelled
  // event left.
  assert.deepEqual((await show(2)).match(/x\S+/g), ['x26-10-07']);
});
