/*
 * Checks that a finished class reopens when another client joins, and closes again once that
 * client is reconciled or leaves. The tests share one service, two signed-in visitors and a
 * counter for dates, and act through the same requests as the app. The helpers build a finished
 * class, add or remove the extra client, and read back the status. Further tests cover a class in
 * the past, a finish request with an outdated count, and an edit of the whole series.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { unchangedEvent, between, idsIn, newClass, read, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

/** Includes upcoming classes, as a trainer may reconcile one early. */
describe('a client who joins a reconciled class', () => {
  let service: Awaited<ReturnType<typeof openService>>;
  let owner: Visitor;
  let client: Visitor;
  let self: string;
  let others: readonly string[];
  // Shared by the tests and raised before use, so the first class is on 11 March and each later
  // one gets its own day. That keeps them after the fixed clock, which stands at 10 March.
  let day = 10;
  before(async () => {
    // Months count from 0 here, so 2 is March. A fixed time keeps "past" and "upcoming" the same
    // on every run.
    service = await openService({ now: () => new Date(2026, 2, 10, 8) });
    owner = await service.visitor.signIn('owner@example.com');
    client = await service.visitor.signIn('client@example.com');
    self = (await client.get('user_logined')).client_id;
    const all: { id: string; status: string }[] = await owner.get('clients');
    // Leaves out the client who joins later, so that joining really adds somebody new.
    others = all.filter(({ id, status }) => id !== self && status === 'active').map(({ id }) => id);
  });
  after(() => service.close());

  interface Row {
    readonly id: string;
    readonly client_id: string;
    readonly is_reconciled: 0 | 1;
    readonly client_balance: number;
  }
  const rows = async (event_id: string): Promise<readonly Row[]> =>
    (await owner.get('reconcile_event_data', { event_id })).event_clients;
  // Creates a class with two clients and finishes it. As `values` is spread last, a `date` given
  // there replaces the one from the counter.
  const settled = async (values: object = {}) => {
    const clients = others.slice(0, 2);
    const date = `2026-03-${++day}`;
    const event = await save(owner, newClass({ date, clients, ...values }));
    await owner.set('finish_event_reconcile', { event_id: event.id });
    return event;
  };
  // Puts the status, the reconciled flag and the ids of the clients still open into one list, so a
  // single comparison covers them. With one newcomer it is ['1', 1, self]; once nobody is open it
  // is ['2', 1].
  const state = async (id: string) => {
    const { reconcile_status, was_reconciled } = await read(owner, id);
    const open = (await rows(id)).filter((row) => !row.is_reconciled).map((row) => row.client_id);
    return [reconcile_status, was_reconciled, ...open];
  };

  // The request carries the complete list of clients, so `byStaff` has to repeat the first two,
  // and `takenOff` removes the newcomer by sending only those two.
  const chooses = (client_ids: (id: string) => readonly string[]) => (event_id: string) =>
    owner.set('clients_event', { event_id, client_ids: client_ids(event_id) });
  const byStaff = chooses(() => [...others.slice(0, 2), self]);
  const takenOff = chooses(() => others.slice(0, 2));
  const saved = async (id: string, clients: readonly string[], more = {}) =>
    save(owner, unchangedEvent(await read(owner, id), { clients, ...more }));
  type Step = (event_id: string) => Promise<unknown>;
  const ways: [name: string, join: Step, leave: Step][] = [
    ['chosen by staff', byStaff, takenOff],
    [
      'by a booking of their own',
      (event_id) => client.set('client_do_class_booking', { event_id }),
      (event_id) => client.set('client_cancel_class_booking', { event_id }),
    ],
    [
      'from the waiting list',
      async (class_id) => {
        // The class already has two clients, so a limit of 2 makes it full before the third goes
        // on the waiting list.
        await owner.set('event', unchangedEvent(await read(owner, class_id), { class_max_number: 2 }));
        await owner.set('manage_waiting_list', { class_id, mode: 'add_client', client_id: self });
        await owner.set('manage_waiting_list', { class_id, mode: 'add_to_class', list_id: self });
      },
      (event_id) => owner.set('event_cancel_booking_clients', { event_id, clients_ids: [self] }),
    ],
    [
      'on the page of the class, saved with its series',
      (id) => saved(id, [...others.slice(0, 2), self], { editmode: 'all', not_update_future_clients: true }),
      (id) => saved(id, others.slice(0, 2)),
    ],
  ];
  for (const [name, join, leave] of ways)
    it(`reopens it until they are reconciled or leave: ${name}`, async () => {
      // The class repeats for each of the ways, because the last one saves it with `editmode` set
      // to 'all'.
      const { id } = await settled({ repeat_type: 'weekly', repeat_end: '2026-04-20' });
      assert.deepEqual(await state(id), ['2', 1]);
      await join(id);
      assert.deepEqual(await state(id), ['1', 1, self]);
      await leave(id);
      assert.deepEqual(await state(id), ['2', 1]);

      // Joins a second time, as leaving has just closed the class again, and now finishes it to
      // see who is charged.
      await join(id);
      const before = await rows(id);
      await owner.set('finish_event_reconcile', { event_id: id });
      assert.deepEqual(await state(id), ['2', 1]);
      // Compares balances by position, which relies on both reads listing the clients in the same
      // order. The first two were settled earlier and must show 0; the newcomer's balance drops by
      // the price of 20 unless a credit pays.
      const paid = (await rows(id)).map((row, at) => (before[at]?.client_balance ?? 0) - row.client_balance);
      // Clients from the waiting list pay with a credit.
      assert.deepEqual(paid, [0, 0, name === 'from the waiting list' ? 0 : 20]);
    });

  it("can be reconciled, while the others can't be removed", async () => {
    // The day before the fixed clock, as the list of past events is what shows whether the class
    // is due.
    const { id } = await settled({ date: '2026-03-09' });
    const isDue = async () => Object.hasOwn(await owner.get('dashboard_events_past', { page: 1 }), id);
    assert.equal(await isDue(), false);
    await byStaff(id);
    assert.equal(await isDue(), true);
    assert.match(
      (await owner.set('clients_event', { event_id: id, client_ids: [self] })).error,
      /already been reconciled/,
    );
    const open = (await rows(id)).find((row) => row.client_id === self);
    // `cid` takes the id of the booking, not of the client, which is why the row is looked up
    // first.
    const settle = { cid: open?.id, eid: id, reconcile_attendance: 'attended', amount: 20 };
    await owner.set('reconcile_event_client', settle);
    assert.equal(await isDue(), false);
  });

  it("isn't reconciled with the others if the user doesn't know of them", async () => {
    const { id } = await save(owner, newClass({ date: `2026-03-${++day}`, clients: others.slice(0, 1) }));
    await byStaff(id);
    // `not_finished` is the number of open clients the user knows of. The class was saved with
    // one, and `byStaff` brought it to three, so 1 is refused and 3 is accepted.
    const finish = (not_finished: number) =>
      owner.set('finish_event_reconcile', { event_id: id, not_finished });
    assert.match((await finish(1)).error, /^Somebody else has been added/);
    // The refusal has to come before any spot is settled, not halfway through.
    assert.equal((await rows(id)).filter((row) => row.is_reconciled).length, 0);
    assert.equal((await finish(3)).error, undefined);
  });

  it("isn't affected by changes to the series", async () => {
    const series = { date: '2026-03-02', repeat_type: 'weekly', repeat_end: '2026-03-20' };
    const first = await save(
      owner,
      newClass({ ...series, description: 'Ladder', clients: others.slice(0, 2) }),
    );
    // The series falls on 2, 9 and 16 March. This finds the class on the 9th, which is finished
    // and then joined.
    const found = await between(owner, '2026-03-09', '2026-03-10');
    const next = found.find(({ description }) => description === 'Ladder');
    const id = next?.id ?? '';
    await owner.set('finish_event_reconcile', { event_id: id });
    await byStaff(id);
    // Replaces the clients across the series, starting from the first class. The finished one must
    // keep its two clients and the newcomer.
    await saved(first.id, others.slice(2, 3), { editmode: 'all', not_update_future_clients: true });
    assert.deepEqual(idsIn(await read(owner, id)), [...others.slice(0, 2), self]);
  });
});
