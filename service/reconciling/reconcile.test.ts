/*
 * Sends the reconciling requests to an opened service and checks what they do to balances,
 * credits, titles and rights. Both suites share that service and the signed-in owner, so whatever
 * one test saves is still there for the next. The first suite sets up one class with six clients
 * whose order has a meaning, and its tests hand that class on to one another in a known state. The
 * second suite sells packages and memberships to a current client, books classes at successive
 * hours, and compares what is offered or previewed with what finishing records.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { newClass, read, save, unchangedEvent } from '../testing/events.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
before(async () => {
  // Months count from zero, so the service believes it is 10 March 2026, 20:00 local time. Classes
  // at 06:00 on that date are over, and one moved to 11 March is still to come.
  service = await openService({ now: () => new Date(2026, 2, 10, 20) });
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

interface Entry {
  readonly id: string;
  readonly client_id: string;
  readonly firstlast: string;
  readonly event_id: string;
  readonly charged: number;
  /**
   * Holds 'attended' or 'missed' once check-in has been recorded, and an empty string when nothing
   * is suggested.
   */
  readonly checkin_attendance: string;
  /**
   * Goes down when a client is charged without paying: a charge of 20 changes it by -20. A payment
   * of the same amount evens it out.
   */
  readonly client_balance: number;
  readonly is_reconciled: 0 | 1;
  readonly clientpay_type: string;
  /**
   * A count_classes_leave of -1 means unlimited credits, so it isn't a number to add up or compare
   * by size.
   */
  readonly packages: readonly { readonly id: string; readonly count_classes_leave: number }[];
  readonly memberships: readonly { readonly id: string; readonly classes: string }[];
}

describe('reconciling a class', () => {
  // Assigned twice during setup. The helpers below read it when they are called, so they work on
  // whichever class was saved last.
  let id: string;
  let clients: readonly Entry[];
  const entries = async (): Promise<readonly Entry[]> =>
    (await owner.get('reconcile_event_data', { event_id: id })).event_clients;

  // Picks clients by how they can pay. That is only known from a class's reconciling data, so a
  // provisional class with every active client is saved, read and removed before the real one is
  // made.
  before(async () => {
    const all: { id: string; status: string }[] = await owner.get('clients');
    const active = all.filter(({ status }) => status === 'active').map((client) => client.id);
    const values = { date: '2026-03-10', time: '06:00', class_max_number: -1 };
    ({ id } = await save(owner, newClass({ ...values, clients: active })));
    const found = await entries();
    const none = found.filter(({ packages, memberships }) => packages.length + memberships.length === 0);
    // The order matters, because the tests take clients by position: first one with a package but
    // no membership, then one who pays by stripe, then those without a payment type. The latter
    // two kinds have neither package nor membership.
    const chosen = [
      found.find(({ packages, memberships }) => packages.length > 0 && memberships.length === 0),
      none.find(({ clientpay_type }) => clientpay_type === 'stripe'),
      ...none.filter(({ clientpay_type }) => !clientpay_type),
    ].map((entry) => entry?.client_id);
    // Six places: one for the package, one for the card, and four from the clients without a
    // payment type.
    const client_ids = chosen.slice(0, 6);
    // Has to come before the next save, which overwrites the id of the provisional class.
    await owner.remove('event', id);
    ({ id } = await save(owner, newClass({ ...values, clients: client_ids })));
    clients = await entries();
    // Makes sure that the service returns the clients in the order they were sent, since the tests
    // below rely on positions.
    assert.deepEqual(
      clients.map(({ client_id }) => client_id),
      client_ids,
    );
  });

  // Reconciles as the owner. The given fields come last, so they replace the default attendance
  // and amount.
  const reconcile = (entry: Entry | undefined, fields: object) =>
    owner.set('reconcile_event_client', {
      cid: entry?.id,
      eid: id,
      reconcile_attendance: 'attended',
      amount: 20,
      ...fields,
    });
  // Fields to spread into a reconciling request so that it also takes a payment. The default of 20
  // equals the default charge in reconcile, which leaves the balance where it was.
  const payment = (type: string, payment_amount = 20) => ({
    'new-payment': 1,
    payment_amount,
    payment_date_f: '2026-03-10',
    type,
  });
  // Gives one pair per client, the balance and the credits left in all packages together, such as
  // [-20, 0]. Two such lists can be compared in one step to show that nothing moved.
  const balancesAndCredits = async () =>
    (await entries()).map(({ client_balance, packages }) => [
      client_balance,
      packages.reduce((sum, { count_classes_leave }) => sum + count_classes_leave, 0),
    ]);

  it('changes balances and credits, and undoing it restores them', async () => {
    const start = await balancesAndCredits();
    // Only five of the six get a name. The sixth stays open on purpose, for finishing the class to
    // reconcile by default.
    const [byPackage, byCard, inCash, late, absent] = clients;
    // The default amount of 20 is sent along, yet the balance is expected to stay as it is,
    // because a credit pays.
    await reconcile(byPackage, { client_package_id: byPackage?.packages[0]?.id });
    await reconcile(byCard, payment('stripe'));
    await reconcile(inCash, payment('cash'));
    // A late cancellation is still charged the default 20, whereas the missed class below is sent
    // with no charge.
    await reconcile(late, { reconcile_attendance: 'cancelled' });
    await reconcile(absent, { reconcile_attendance: 'missed', nocharge: 1, amount: 0 });
    assert.ok((await reconcile(late, {})).error, 'a client is reconciled only once');

    const { finish_data } = await owner.get('reconcile_finish_event_data', { event_id: id });
    // Five spots are reconciled by now, so just the sixth is counted and previewed, at the normal
    // price.
    assert.equal(finish_data.not_finished, 1);
    assert.match(finish_data.clients_titles[0], /\(Attended, charged \$20\.00\)$/);
    // The past events are keyed by id, so a class is due for reconciling as long as its id is
    // among the keys.
    const isDue = async () => Object.hasOwn(await owner.get('dashboard_events_past', { page: 1 }), id);
    assert.equal(await isDue(), true);
    // Finishing twice must equal finishing once. If the second request charged again, the sixth
    // balance would change by -40 instead of -20.
    for (let time = 0; time < 2; time++) await owner.set('finish_event_reconcile', { event_id: id });
    assert.equal(await isDue(), false);
    assert.equal((await read(owner, id)).reconcile_status, '2');
    // By position: the package, card and cash clients end even, the late one owes 20, the absent
    // one nothing, and the sixth owes 20 from finishing.
    const changes = [0, 0, 0, -20, 0, -20];
    const done = await balancesAndCredits();
    assert.deepEqual(
      done.map(([balance = 0]) => balance),
      start.map(([balance = 0], at) => balance + (changes[at] ?? 0)),
    );
    // The package client has paid with exactly one credit.
    assert.equal(done[0]?.[1], (start[0]?.[1] ?? 0) - 1);

    const info = await owner.get('unreconcile_info', { event_id: id });
    assert.equal(info.reconcile_events_clients.length, 6);
    assert.ok(info.package_note);
    // One spot is undone by itself first, then the whole class twice. Spots that are already open
    // must be passed over, or a charge or credit would be given back more than once.
    await owner.set('unreconcile_event_client', { event_client_id: inCash?.id });
    for (let time = 0; time < 2; time++) await owner.set('unreconcile_event', { event_id: id });
    assert.deepEqual(await balancesAndCredits(), start);
  });

  it('suggests no payment category for a class without one', async () => {
    const [client_id] = clients.map((entry) => entry.client_id);
    const { id: event_id } = await save(owner, newClass({ clients: [client_id] }));
    const { event_clients, ...data } = await owner.get('reconcile_event_data', { event_id });
    // The first value that isn't empty is used: the suggested category, or else the first key
    // among the categories. It is sent with the payment, which is expected to be stored with an
    // empty category.
    const category_id = data.payment_category_id_from_teplate || Object.keys(data.payment_categories)[0];
    const spot = { eid: event_id, cid: event_clients[0].id, reconcile_attendance: 'attended', amount: 20 };
    await owner.set('reconcile_event_client', { ...spot, ...payment('cash'), category_id });
    // Takes the first payment listed for this client as the one just made.
    const [paid] = await owner.get('payments', { filter_client_ids: [client_id] });
    assert.deepEqual([paid.amount, paid.category_id], [20, '']);
  });

  it('requires the rights to reconcile and to take payments', async () => {
    const [entry] = clients;
    // Sends the request as any visitor. Unlike reconcile above, it adds no amount, so each call
    // states what it charges.
    const ask = (visitor: Visitor, fields: object) =>
      visitor.set('reconcile_event_client', {
        cid: entry?.id,
        eid: id,
        reconcile_attendance: 'attended',
        ...fields,
      });
    // The right to edit the calendar is not enough, either to reconcile or to read the reconciling
    // data.
    const editor = await trainerWith(service.visitor, ['CALENDAR_ALL_EDIT']);
    assert.ok((await ask(editor, {})).error);
    assert.ok((await editor.get('reconcile_event_data', { event_id: id })).error);
    const reconciler = await trainerWith(service.visitor, ['CALENDAR_ALL_RECONCILE']);
    // With the right to reconcile but not to take payments, the whole request is refused. The spot
    // must still be open afterwards, and the same request without the payment goes through.
    assert.ok((await ask(reconciler, { amount: 20, ...payment('cash') })).error);
    assert.equal((await entries())[0]?.is_reconciled, 0);
    assert.equal((await ask(reconciler, { amount: 20 })).success, true);

    // They can't undo a payment either.
    const undo = { event_client_id: entry?.id };
    assert.equal((await reconciler.set('unreconcile_event_client', undo)).success, true);
    // The owner reconciles the same spot again, this time with a payment, so that there is one for
    // the trainer to be refused.
    await reconcile(entry, payment('cash'));
    const paid = await balancesAndCredits();
    // Undoing the single spot and undoing the class are separate requests, and both have to
    // refuse.
    for (const [code, request] of [
      ['unreconcile_event_client', undo],
      ['unreconcile_event', { event_id: id }],
    ] as const)
      assert.match((await reconciler.set(code, request)).error, /would undo a payment/);
    // A refusal must leave no trace: neither balances nor credits may have moved.
    assert.deepEqual(await balancesAndCredits(), paid);
    assert.equal((await owner.set('unreconcile_event_client', undo)).success, true);
    // Leaves the first client reconciled without a payment and the other five open, which is the
    // state the next test starts from.
    assert.equal((await ask(reconciler, { amount: 20 })).success, true);
  });

  it("hides the names of clients that the trainer can't see", async () => {
    const trainer = await trainerWith(service.visitor, [
      'CALENDAR_ALL_RECONCILE',
      'ACCESS_ASSIGNED_CLIENTS_DATA',
    ]);
    // Names as the owner sees them, to be searched for in what the trainer receives.
    const names = (await entries()).map(({ firstlast }) => firstlast);
    const codes = [
      'reconcile_event_data',
      'reconcile_finish_event_data',
      'unreconcile_info',
      'get_event_clients_attendance',
    ];
    for (const code of codes) {
      const [told = '', shown = ''] = await Promise.all(
        [owner, trainer].map(async (visitor) => JSON.stringify(await visitor.get(code, { event_id: id }))),
      );
      // Searches the whole answer as JSON text, so a name counts wherever it appears, inside a
      // title or a note as well as in a field of its own.
      const named = (text: string) => names.filter((name) => text.includes(name));
      // The owner's answer has to contain a name. Otherwise finding none in the trainer's would
      // prove nothing.
      assert.notDeepEqual(named(told), [], code);
      assert.deepEqual(named(shown), [], code);
    }
  });

  it('suggests the attendance recorded at check-in, unless the class is held later', async () => {
    // The first client is still reconciled from the rights test, and check-in marks can't be
    // changed for a reconciled spot.
    await owner.set('unreconcile_event', { event_id: id });
    const door = await trainerWith(service.visitor, ['CALENDAR_ALL']);
    const rows = await door.get('clients_for_event_checkin', { checkin_event_id: id });
    // Checks out the first client and checks in the other five, which is expected to read back as
    // one 'missed' and five 'attended'.
    const marked = rows.map((row: object, at: number) => ({
      ...row,
      checked_in: at > 0,
      checked_out: at === 0,
    }));
    assert.equal(
      (await door.set('checkin_event_clients', { checkin_clients_data: marked })).error,
      undefined,
    );
    const other = await trainerWith(service.visitor, ['CALENDAR_OWN_EDIT']);
    // Sends the original rows, without the marks. Had this been accepted, the marks compared below
    // would be gone.
    assert.ok((await other.set('checkin_event_clients', { checkin_clients_data: rows })).error);
    const marks = async () => (await entries()).map(({ checkin_attendance }) => checkin_attendance);
    assert.deepEqual(await marks(), ['missed', ...Array<string>(5).fill('attended')]);
    const { finish_data } = await owner.get('reconcile_finish_event_data', { event_id: id });
    // All six spots are open, and five of them count as attended because of the marks from
    // check-in.
    assert.deepEqual([finish_data.not_finished, finish_data.attended], [6, 5]);
    // Moves the class to the day after the service's current time. The recorded marks must then no
    // longer be suggested.
    await save(owner, unchangedEvent(await read(owner, id), { date: '2026-03-11', class_max_number: -1 }));
    assert.deepEqual(await marks(), Array<string>(6).fill(''));
  });
});

describe('a spot paid with a credit', () => {
  // Adds the credit that a spot holds, from a package or from a membership. Both are null when it
  // is to be paid with money.
  type Offer = Entry & {
    readonly client_package_id: string | null;
    readonly membership_owing_id: string | null;
  };
  // Gives each class its own time and is never reset. The calls to hold in this suite run from
  // 06:00 to 23:00, so a further one has to pass its own time or it would get 24:00.
  let hour = 6;
  // Reads the first spot only, which is enough because hold books a single client.
  const entryOf = async (id: string): Promise<Offer> =>
    (await owner.get('reconcile_event_data', { event_id: id })).event_clients[0];
  // Books the client into a new class and returns its id. The given values come last, so they can
  // replace the date or time, or add booking restrictions.
  const hold = async (client_id: string, values: object = {}) => {
    const time = `${String(hour++).padStart(2, '0')}:00`;
    return (await save(owner, newClass({ date: '2026-03-10', time, clients: [client_id], ...values }))).id;
  };
  // Uses up a credit for a booking before it is reconciled. The choice is keyed by client, not by
  // spot.
  const deduct = (event_id: string, client_id: string, service: object) =>
    owner.set('save_subs', { event_id, subs: { [client_id]: service } });
  // Looks up the spot's id first, as callers only know the class. No amount is sent unless the
  // caller gives one.
  const reconcile = async (eid: string, fields: object) => {
    const { id: cid } = await entryOf(eid);
    return owner.set('reconcile_event_client', { cid, eid, reconcile_attendance: 'attended', ...fields });
  };

  // Several tests replace this with a new client. The sell helper reads it when called, so the
  // replacement has to come before selling.
  let client_id: string;
  before(async () => {
    client_id = (await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' })).new_client.id;
  });
  // Sells to the current client and returns the id of what the client now holds, not of the
  // service sold. A count of -1 means unlimited, the expiry is in seconds or null for none, and
  // the last parameter picks the service by its position in the list.
  const sell = async (
    kind: 'package' | 'membership',
    count_classes: number,
    owing = 0,
    expiry_date_ts: number | null = null,
    at = 0,
  ): Promise<string> => {
    const service = (await owner.get(`services_${kind}s`))[at];
    const credits = {
      count_classes,
      count_sessions: 0,
      count_classes_period: '7',
      count_sessions_period: '7',
    };
    const { error } = await owner.set(`assign_${kind}`, {
      client_id,
      [`${kind}_id`]: service.id,
      start_date: '2026-03-09',
      expiry_date_ts,
      custom_fields: { ...credits, owing, term_count: 4, term_period: '7' },
    });
    assert.equal(error, undefined);
    // The first active one in the list is taken to be the one just sold, also when the client
    // holds several.
    return (await owner.get(`client_${kind}s`, { client_id, mode: 'active', page: 1 }))[0].id;
  };

  // Runs the same test for both kinds. The rows give the field that holds the credit on a spot and
  // the name under which the management request expects the same id.
  for (const [kind, field, asked] of [
    ['package', 'client_package_id', 'package_client_id'],
    ['membership', 'membership_owing_id', 'membership_client_id'],
  ] as const)
    it(`costs the normal price after the ${kind} was deleted`, async () => {
      const holdingId = await sell(kind, 5);
      // Two classes for the two situations: one has a credit deducted but stays open, the other is
      // reconciled with a credit before the deletion.
      const [open, done] = [await hold(client_id), await hold(client_id)];
      await deduct(open, client_id, { [field]: holdingId });
      assert.equal((await entryOf(open))[field], holdingId);
      // Tells whether the calendar event still names the package or membership on the spot.
      const named = async (id: string) => {
        const [spot] = (await read(owner, id)).event_clients;
        return Boolean(spot?.[`client_${kind}_name`]);
      };
      assert.equal(await named(open), true);
      assert.equal((await reconcile(done, { amount: 0, [field]: holdingId })).success, true);
      await owner.set(`${kind}_management`, { [asked]: holdingId, mode: 'delete' });

      assert.equal(await named(open), false);
      // What was reconciled stays on record: the title still says with what it was paid, although
      // that has been deleted.
      const attendance = await owner.get('get_event_clients_attendance', { event_id: done });
      assert.match(attendance.clients[0].reconcile_title, /^with /);
      // The open spot loses its credit, has nothing left to offer, and goes back to the normal
      // price of 20.
      const entry = await entryOf(open);
      assert.deepEqual([entry[field], entry.charged, entry[`${kind}s`]], [null, 20, []]);
      // A form opened earlier still offers it.
      assert.ok((await reconcile(open, { amount: 0, [field]: holdingId })).error);
      await owner.set('finish_event_reconcile', { event_id: open });
      assert.equal((await entryOf(open)).charged, 20);
      for (const event_id of [open, done]) {
        assert.equal((await owner.set('unreconcile_event', { event_id })).success, true);
        const { is_reconciled, charged, client_balance } = await entryOf(event_id);
        assert.deepEqual([is_reconciled, charged], [0, 20]);
        // Checked only in the last round, when both classes have been reopened. The charge of 20
        // for the open one must be gone, and the one paid with a credit never cost money.
        if (event_id === done) assert.equal(client_balance, 0);
      }
    });

  it('can be reopened even if its returned credit was used elsewhere', async () => {
    // There is one credit for two classes. The missed one gives it back uncharged and the other
    // uses it, so reopening the first finds none left. It is expected to open anyway, at the price
    // of 20 and without packages.
    const client_package_id = await sell('package', 1);
    const [missed, other] = [await hold(client_id), await hold(client_id)];
    await deduct(missed, client_id, { client_package_id });
    await reconcile(missed, { reconcile_attendance: 'missed', nocharge: 1, amount: 0 });
    assert.equal((await reconcile(other, { amount: 0, client_package_id })).success, true);
    assert.equal((await owner.set('unreconcile_event', { event_id: missed })).success, true);
    const { is_reconciled, charged, packages } = await entryOf(missed);
    assert.deepEqual([is_reconciled, charged, packages], [0, 20, []]);
  });

  it('announces the renewal before the last credit is used', async () => {
    // One credit, 90 owed, and renewal switched on next, so that the class below would use the
    // last credit.
    const package_client_id = await sell('package', 1, 90);
    await owner.set('package_management', { package_client_id, mode: 'renew', renew: true });
    const event_id = await hold(client_id);
    const titles = async () =>
      (await owner.get('reconcile_finish_event_data', { event_id })).finish_data.clients_titles;
    assert.match((await titles())[0], /, then it renews: \$[\d.]+ added to the amount owed\)$/);
    // Once the credit has been deducted for this class, finishing doesn't use another, so no
    // renewal is announced.
    await deduct(event_id, client_id, { client_package_id: package_client_id });
    assert.doesNotMatch((await titles())[0], /renews/);
  });

  it('uses unlimited credits first, then those that expire first', async () => {
    // A new client, so that packages from the earlier tests don't get into the order.
    client_id = (await owner.set('client', { first: 'Uma', last: 'Order', status: 'active' })).new_client.id;
    await sell('package', 5);
    // The counts differ so that they identify the packages. By expiry alone, 3 (20 March) would
    // come before -1 (25 March) and 4 (30 March), but unlimited goes first. The one with 5 never
    // expires and comes last: -1, 3, 4, 5.
    for (const [count, day] of [
      [4, 30],
      [3, 20],
      [-1, 25],
    ] as const)
      await sell('package', count, 0, Date.UTC(2026, 2, day) / 1000);
    const event_id = await hold(client_id);
    // Read before finishing, because the first package offered has to be the one that finishing
    // then uses.
    const { packages } = await entryOf(event_id);
    await owner.set('finish_event_reconcile', { event_id });
    const { client_package_id } = await entryOf(event_id);
    assert.equal(client_package_id, packages[0]?.id);
    const left = packages.map(({ count_classes_leave }) => count_classes_leave);
    assert.deepEqual(left, [-1, 3, 4, 5]);
  });

  it('suggests the package that the class allows, not the one that expires first', async () => {
    client_id = (await owner.set('client', { first: 'Amy', last: 'Only', status: 'active' })).new_client.id;
    // Expires on 20 March and would be used first by date, but the class doesn't allow it.
    await sell('package', 5, 0, Date.UTC(2026, 2, 20) / 1000);
    const allowed = await sell('package', 5, 0, null, 1);
    // The class is restricted by the id of the service, whereas the spot names the package that
    // the client holds. Position 1 matches the service sold on the line before.
    const restrict_booking_package_ids = [(await owner.get('services_packages'))[1].id];
    const only = { restrict_booking_opts: 'package_membership', restrict_booking_package_ids };
    const held = newClass({ date: '2026-03-10', clients: [client_id], ...only });
    const { id: event_id } = await save(owner, held);
    const { packages } = await entryOf(event_id);
    await owner.set('finish_event_reconcile', { event_id });
    const { client_package_id } = await entryOf(event_id);
    assert.deepEqual([packages[0]?.id, client_package_id], [allowed, allowed]);
  });

  it('costs nothing in a free class, and uses no credit', async () => {
    client_id = (await owner.set('client', { first: 'Fay', last: 'Free', status: 'active' })).new_client.id;
    // With a package and a membership the trainer would normally have to choose. A free class must
    // offer no choice and charge $0.00.
    await sell('package', 5);
    await sell('membership', 5);
    const event_id = await hold(client_id, { restrict_booking_opts: 'no_payment_free' });
    assert.equal((await entryOf(event_id)).charged, 0);
    const { finish_data } = await owner.get('reconcile_finish_event_data', { event_id });
    assert.deepEqual(
      [finish_data.clients_titles, finish_data.choices],
      [['Fay Free (Attended, charged $0.00)'], []],
    );
    await owner.set('finish_event_reconcile', { event_id, payers: {} });
    const { client_balance, client_package_id, membership_owing_id } = await entryOf(event_id);
    assert.deepEqual([client_balance, client_package_id, membership_owing_id], [0, null, null]);
  });

  it('keeps its credit when a cancelled event is reconciled and reopened', async () => {
    // Two credits, followed through the test: 1 left after the deduction, 2 once the event is
    // cancelled, still 2 after finishing and reopening it, and 1 again when the event is brought
    // back.
    const client_package_id = await sell('package', 2);
    const event_id = await hold(client_id);
    await deduct(event_id, client_id, { client_package_id });
    const left = async () => {
      const { packages } = await entryOf(event_id);
      return packages.find(({ id }) => id === client_package_id)?.count_classes_leave;
    };
    assert.equal(await left(), 1);
    await owner.set('event_cancel', { event_id, uncancel: 0 });
    for (const code of ['finish_event_reconcile', 'unreconcile_event']) {
      await owner.set(code, { event_id });
      assert.equal(await left(), 2, code);
    }
    await owner.set('event_cancel', { event_id, uncancel: 1 });
    assert.equal(await left(), 1);
  });

  it('only mentions a credit if the membership has a limited number', async () => {
    const titleAfter = async (count: number) => {
      // Each count gets its own client, as a second membership would give the trainer a choice and
      // leave the titles empty.
      client_id = (await owner.set('client', { first: 'Ida', last: 'Test', status: 'active' })).new_client.id;
      await sell('membership', count);
      const { finish_data } = await owner.get('reconcile_finish_event_data', {
        event_id: await hold(client_id),
      });
      return finish_data.clients_titles[0];
    };
    assert.match(await titleAfter(5), /Attended, with 1 credit from /);
    assert.doesNotMatch(await titleAfter(-1), /credit/);
  });

  it('lets the trainer choose between a package and a membership', async () => {
    const fields = { first: 'Eve', last: 'Both', status: 'active' };
    client_id = (await owner.set('client', fields)).new_client.id;
    const client_package_id = await sell('package', 2);
    await sell('membership', 2);
    // Two classes, one finished with a chosen credit and one without a choice.
    const [byCredit, byMoney] = [await hold(client_id), await hold(client_id)];
    const { finish_data } = await owner.get('reconcile_finish_event_data', { event_id: byCredit });
    // A client who needs a decision is listed among the choices and gets no title.
    assert.deepEqual([finish_data.clients_titles, finish_data.choices.length], [[], 1]);
    const [{ id, name, credits }] = finish_data.choices;
    assert.deepEqual([name, credits.length], ['Eve Both', 2]);
    await owner.set('finish_event_reconcile', {
      event_id: byCredit,
      payers: { [id]: { client_package_id } },
    });
    // Without an entry for the spot no credit is picked by default: the client is charged 20.
    await owner.set('finish_event_reconcile', { event_id: byMoney, payers: {} });
    const [one, other] = [await entryOf(byCredit), await entryOf(byMoney)];
    assert.deepEqual([one.client_package_id, one.charged, other.charged], [client_package_id, 0, 20]);

    const [row] = await owner.get('clients_for_event_checkin', { checkin_event_id: byCredit });
    assert.match(row.settled, /^Attended, with /);
    const mark = (marks: object) =>
      owner.set('checkin_event_clients', { checkin_clients_data: [{ ...row, ...marks }] });
    // Sending the row back as it was is accepted for a reconciled spot. Only a changed mark is
    // refused, with the client's name.
    assert.equal((await mark({})).error, undefined);
    assert.match(
      (await mark({ checked_in: 0, checked_out: 1 })).error,
      /Eve Both has already been reconciled/,
    );
  });

  it('is paid through its invoice if there is one, not with a credit', async () => {
    client_id = (await owner.set('client', { first: 'Ida', last: 'Billed', status: 'active' })).new_client.id;
    await sell('package', 5);
    const event_id = await hold(client_id);
    const [{ id }] = await owner.get('client_invoice_events', { cid: client_id, invoiced_filter: 'all' });
    const line = { type: 'event', id, description: 'Circuit', charge: 15 };
    // The answer's success field carries the id of the new invoice, which is used below to read
    // its total.
    const { success: iid } = await owner.set('invoice', { client_id, invoice_charges: [line] });
    assert.equal((await entryOf(event_id)).charged, 15);
    const { finish_data } = await owner.get('reconcile_finish_event_data', { event_id });
    assert.match(finish_data.clients_titles[0], /charged \$15\.00/);
    await owner.set('finish_event_reconcile', { event_id });
    const [holding] = await owner.get('client_packages', { client_id, mode: 'active' });
    const [{ total }] = await owner.get('invoice_history', { iid });
    const { client_balance } = await entryOf(event_id);
    // The package keeps its 5 credits, the invoice still totals 15, and the client owes 15 instead
    // of the normal 20.
    assert.deepEqual([holding.count_classes_leave, total, client_balance], [5, 15, -15]);
  });

  it('shows correctly which family member will use a shared last credit', async () => {
    client_id = (await owner.set('client', { first: 'Lea', last: 'Last', status: 'active' })).new_client.id;
    await owner.set('add_family_account', { parent_client_id: client_id, first: 'Ben', last: 'Last' });
    const family: { id: string }[] = await owner.get('get_list_family_accounts', { client_id });
    // One credit for two family members: the first round uses it up, and the second brings the
    // package back with new credits and renewal switched on.
    const package_client_id = await sell('package', 1, 90);
    const clients = [client_id, family.find(({ id }) => id !== client_id)?.id];
    for (const isRenewed of [false, true]) {
      if (isRenewed) {
        const count = { mode: 'update_credits_count', event_type: 'classes', credits_count: 2 };
        await owner.set('package_management', { package_client_id, mode: 'restore' });
        await owner.set('package_management', { package_client_id, ...count });
        await owner.set('package_management', { package_client_id, mode: 'renew', renew: true });
      }
      // Earlier than the first hour that hold gives out, so these classes don't share a time with
      // others of this client.
      const time = isRenewed ? '05:00' : '04:00';
      const { id: event_id } = await save(owner, newClass({ date: '2026-03-10', time, clients }));
      // Kept for comparison, as asking for the preview must not use any credits.
      const before = await owner.get('client_packages', { client_id });
      const { event_clients }: { event_clients: { pays_money: 0 | 1 }[] } = await owner.get(
        'reconcile_event_data',
        { event_id },
      );
      const pays = event_clients.map(({ pays_money }) => pays_money);
      // In the first round the parent gets the last credit and the child pays. In the second, the
      // renewal covers the child too.
      assert.deepEqual(pays, [0, isRenewed ? 0 : 1]);
      const { finish_data } = await owner.get('reconcile_finish_event_data', { event_id });
      assert.deepEqual(await owner.get('client_packages', { client_id }), before);
      await owner.set('finish_event_reconcile', { event_id });
      const done = await owner.get('get_event_clients_attendance', { event_id });
      const titles = done.clients.map((row: Record<string, string>) => row['reconcile_title']);
      // Cuts a preview down to how it is paid, without the name and the renewal note: "Ben Last
      // (Attended, charged $20.00)" becomes "charged $20.00". That can be compared with the
      // recorded title.
      const named = finish_data.clients_titles.map(
        (title: string) => /\(Attended, (.*?)(, then it renews.*)?\)$/.exec(title)?.[1],
      );
      assert.deepEqual(named, titles);
      assert.match(titles[1], isRenewed ? /^with / : /charged \$20\.00/);
    }
  });

  it('is paid as chosen for each family member who shares credits', async () => {
    client_id = (await owner.set('client', { first: 'Mia', last: 'Both', status: 'active' })).new_client.id;
    await owner.set('add_family_account', { parent_client_id: client_id, first: 'Tim', last: 'Both' });
    const all: { id: string; first: string; last: string }[] = await owner.get('clients');
    const child = all.find(({ first, last }) => first === 'Tim' && last === 'Both');
    const client_package_id = await sell('package', 2);
    const membership_owing_id = await sell('membership', 1);
    const clients = [client_id, child?.id];
    const { id: event_id } = await save(owner, newClass({ date: '2026-03-10', time: '06:00', clients }));
    const { finish_data } = await owner.get('reconcile_finish_event_data', { event_id });
    const [mia, tim] = finish_data.choices.map(({ id }: { id: string }) => id);
    const finish = (payers: object) => owner.set('finish_event_reconcile', { event_id, payers });
    // Both choose the membership, which has a single credit. The parent's spot comes first, so the
    // refusal names the child.
    const both = { [mia]: { membership_owing_id }, [tim]: { membership_owing_id } };
    assert.equal((await finish(both)).error, 'Tim Both: No credits are left for this booking.');
    // Only the parent's choice is sent. The child has no entry and is charged 20, even though the
    // shared package still has credits.
    await finish({ [mia]: { membership_owing_id } });
    const { event_clients } = await owner.get('reconcile_event_data', { event_id });
    const [, paid]: { client_package_id: string; charged: number }[] = event_clients;
    assert.deepEqual([paid?.client_package_id, paid?.charged], [null, 20], client_package_id);
  });

  it('shows the credits that a membership has left in the week of the class', async () => {
    client_id = (await owner.set('client', { first: 'Wim', last: 'Week', status: 'active' })).new_client.id;
    const membership_owing_id = await sell('membership', 2);
    // Uses one of the two credits in the week of 10 March. The classes booked below deduct
    // nothing, so they only show what is left.
    await deduct(await hold(client_id), client_id, { membership_owing_id });
    const left = async (date: string) =>
      (await entryOf(await hold(client_id, { date }))).memberships[0]?.classes;
    // The count goes by the date of the class: one credit is left in the same week, and both are
    // there again a week later.
    assert.deepEqual(
      [await left('2026-03-10'), await left('2026-03-17')],
      ['1 left from 2', '2 left from 2'],
    );
  });
});
