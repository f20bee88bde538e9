/*
 * Drives the bookings code through a running service, signed in as the owner, and checks who ends
 * up in an event, who still waits and what happens to credits. One service and its data serve all
 * tests in order, so a test that changes a setting, the clock or a credit count has to put it
 * back. The setup first sorts the active clients by what they could pay with. Most tests then save
 * an event, change its clients and read it again, comparing credits with a count taken just before
 * rather than with a fixed number.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { unchangedEvent, between, idsIn, newClass, read, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

/**
 * Minutes past eight on the service's clock. The clock reads this variable whenever it is asked
 * for the time, so raising it from 0 to 1 moves the service from 8:00 to 8:01.
 */
let minute = 0;
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
/** Clients without any package or membership, and one with packages only. */
let clients: readonly string[];
/**
 * Someone with a package but no membership, so that a used credit shows up in the count of package
 * credits. Stays an empty string if nobody fits.
 */
let holder: string;

before(async () => {
  // Months count from zero in a Date, so the 2 is March and the day is Tuesday 10 March 2026.
  service = await openService({ now: () => new Date(2026, 2, 10, 8, minute) });
  owner = await service.visitor.signIn('owner@example.com');
  const all: { id: string; status: string }[] = await owner.get('clients');
  const active = all.filter(({ status }) => status === 'active').map(({ id }) => id);
  // The reply is keyed by client id and lists what could pay for a class on 12 March. A test that
  // wants the holder to use a credit therefore puts its class on or near that day.
  const offers = await owner.get('specify_service_to_deduct', {
    clients_ids: active,
    eventtype: 'class',
    event_date: '2026-03-12 18:00:00',
  });
  const has = (id: string, kind: 'packages' | 'memberships') => Object.keys(offers[id][kind]).length > 0;
  // Members are left out of both groups. The first group then has no credits at all, and the
  // holder has no other source than a package.
  const withoutMembership = active.filter((id) => !has(id, 'memberships'));
  clients = withoutMembership.filter((id) => !has(id, 'packages'));
  holder = withoutMembership.find((id) => has(id, 'packages')) ?? '';
});
after(() => service.close());

describe('the waiting list of a full class', () => {
  it("moves up automatically, in the business's order", async () => {
    const [one = '', two = '', three = '', four = '', five = ''] = clients;
    const { id } = await save(owner, newClass({ clients: [one, two], class_max_number: 2 }));
    const manage = (fields: object) => owner.set('manage_waiting_list', { class_id: id, ...fields });
    const waiting = async () =>
      (await owner.get('clients_for_waiting_list', { event_id: id })).map((row: { id: string }) => row.id);
    for (const client_id of [three, four, five]) await manage({ mode: 'add_client', client_id });
    // The order is in the numbers, not in the keys, because JavaScript lists integer-like keys in
    // ascending order whatever order they were written in.
    await manage({ mode: 'sort_order', list_numbers: { [five]: 1, [three]: 2, [four]: 3 } });
    assert.deepEqual(await waiting(), [five, three, four]);

    // The request names everyone who stays, so leaving out the first client removes them. That
    // frees 2 - 1 = 1 spot, which goes to the fifth client, now at the top of the list.
    await owner.set('clients_event', { event_id: id, client_ids: [two] });
    assert.deepEqual(idsIn(await read(owner, id)), [two, five]);
    assert.deepEqual(await waiting(), [three, four]);

    // A choice by hand goes past both limits: the fourth client gets in ahead of the third, who is
    // higher on the list, and the full class grows from 2 to 3 spots. A second attempt has to
    // fail, as that client no longer waits.
    await manage({ mode: 'add_to_class', list_id: four });
    const grown = await read(owner, id);
    assert.deepEqual([idsIn(grown), grown.class_max_number], [[two, five, four], 3]);
    assert.ok((await manage({ mode: 'add_to_class', list_id: four })).error);
    await owner.remove('event', id);
  });

  it('gives a free spot to the client chosen for it first', async () => {
    const [one = '', two = '', three = '', four = ''] = clients;
    const { id } = await save(owner, newClass({ clients: [one, two], class_max_number: 2 }));
    await owner.set('manage_waiting_list', { class_id: id, mode: 'add_client', client_id: three });
    await owner.set('event_cancel_booking_clients', { event_id: id, clients_ids: [one] });
    const swap = { clients: [two, four], class_max_number: 2 };
    // Within this test the name is the saved event and hides the imported hook. Clients two and
    // four fill both spots, so the third client must still be waiting, which gives the count of 1.
    const after = await save(owner, unchangedEvent(await read(owner, id), swap));
    assert.deepEqual([idsIn(after), after.in_waiting_list_count], [[two, four], 1]);
    await owner.remove('event', id);
  });

  it('moves up when a client is deleted, unless the class is cancelled or over', async () => {
    const { new_client } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
    const [gone, [one = '', two = '']] = [String(new_client.id), clients];
    // Makes a class with a single spot, taken by the given client, and puts the same second client
    // on the waiting list. Whatever differs in the results then comes from the class, not from who
    // waits.
    const full = async (values: object, client: string) => {
      const { id } = await save(owner, newClass({ ...values, clients: [client], class_max_number: 1 }));
      await owner.set('manage_waiting_list', { class_id: id, mode: 'add_client', client_id: two });
      return id;
    };
    // The classes differ in one respect each: the first loses its client by deletion, the second
    // gets cancelled, and the third took place on 9 March, the day before the service's today.
    const [open, cancelled, over] = [
      await full({}, gone),
      await full({}, one),
      await full({ date: '2026-03-09' }, one),
    ];
    await owner.remove('client', gone);
    // Cancelling has to come before the client is removed below. The other way round, the spot
    // would become free while the class is still open.
    await owner.set('event_cancel', { event_id: cancelled, uncancel: 0 });
    for (const event_id of [cancelled, over])
      await owner.set('event_cancel_booking_clients', { event_id, clients_ids: [one] });
    // Adding the client by hand must be refused as well. The whole reply is searched as text, so
    // the check doesn't depend on which field holds the message.
    const moving = { class_id: cancelled, mode: 'add_to_class', list_id: two };
    assert.match(JSON.stringify(await owner.set('manage_waiting_list', moving)), /has been cancelled/);
    const booked = await Promise.all([open, cancelled, over].map((id) => read(owner, id)));
    assert.deepEqual(booked.map(idsIn), [[two], [], []]);
  });

  it('moves up as soon as a waiting client can book', async () => {
    const [one = '', two = ''] = clients;
    // With this off, a client can't be in two classes at the same time. The waiting client is
    // booked into another class at that hour, so the free spot stays empty at first.
    await owner.set('client_area_settings', { book_multiple_classes: 0 });
    const other = await save(owner, newClass({ date: '2026-07-21', clients: [two] }));
    const full = newClass({ date: '2026-07-21', clients: [one], class_max_number: 1 });
    const { id } = await save(owner, full);
    await owner.set('manage_waiting_list', { class_id: id, mode: 'add_client', client_id: two });
    await owner.set('clients_event', { event_id: id, client_ids: [] });
    assert.deepEqual(idsIn(await read(owner, id)), [], 'booked elsewhere at that time');
    // This must precede the cancellation of the other class. Otherwise nothing would keep the
    // client from the free spot before the check on inactive clients is reached.
    await owner.set('client', { cid: two, status: 'inactive' });
    await owner.set('event_cancel', { event_id: other.id, uncancel: 0 });
    // Nobody edits the full class from here on. The clock goes to 8:01 and later to 8:02, and the
    // read shows whether the waiting client has moved up by then.
    minute++;
    assert.deepEqual(idsIn(await read(owner, id)), [], 'who is inactive could not book it either');
    await owner.set('client', { cid: two, status: 'active' });
    minute++;
    assert.deepEqual(idsIn(await read(owner, id)), [two]);
    await owner.set('client_area_settings', { book_multiple_classes: 1 });
    // A later test expects an email time of exactly 08:00:00, so the clock has to go back.
    minute = 0;
  });

  it('skips clients without a way to pay, and tells them', async () => {
    await owner.set('client_area_settings', { signup_class_pay_options: 'force_credits' });
    const [one = '', two = ''] = clients;
    const { id } = await save(owner, newClass({ date: '2026-03-12', clients: [one], class_max_number: 1 }));
    // The client without credits is put on the list first. Getting the holder into the class
    // therefore proves that the first one was passed over, not merely that the order was
    // different.
    for (const client_id of [two, holder])
      await owner.set('manage_waiting_list', { class_id: id, mode: 'add_client', client_id });
    const left = () => creditsOf(holder);
    const before = await left();
    await owner.set('clients_event', { event_id: id, client_ids: [] });
    assert.deepEqual(idsIn(await read(owner, id)), [holder]);
    const failed = await owner.get('clients_for_waiting_list_failed', { event_id: id });
    assert.deepEqual(
      failed.map(({ client_id }: { client_id: string }) => client_id),
      [two],
    );
    assert.equal((await read(owner, id)).waiting_failed_count, 1);
    assert.equal(await left(), before - 1);
    await owner.set('client_area_settings', { signup_class_pay_options: 'optional_payment' });

    // Removing the client twice returns the credit only once.
    const off = { event_id: id, clients_ids: [holder], refund_clients_ids: [holder] };
    for (let time = 0; time < 2; time++) await owner.set('event_cancel_booking_clients', off);
    // One refund gives (before - 1) + 1 = before. A second one would give before + 1.
    assert.equal(await left(), before);
  });
});

// The keys end up in the test titles and the values are the two ways to give the holder a spot.
// The functions read the signed-in owner when they are called, as it isn't set yet while this loop
// runs.
for (const [who, giveWay] of Object.entries({
  'moves up': (event_id: string) => owner.set('clients_event', { event_id, client_ids: [] }),
  'is added to the class': (class_id: string) =>
    owner.set('manage_waiting_list', { class_id, mode: 'add_to_class', list_id: holder }),
}))
  it(`a waiting client who ${who} uses a credit, even if paying later is allowed`, async () => {
    const [one = ''] = clients;
    const values = { date: '2026-03-12', clients: [one], class_max_number: 1 };
    const { id } = await save(owner, newClass(values));
    await owner.set('manage_waiting_list', { class_id: id, mode: 'add_client', client_id: holder });
    const before = await creditsOf(holder);
    await giveWay(id);
    // New bookings go at the end of the list. The last id is the holder in both cases, whether the
    // class was emptied first or has grown to hold two clients.
    assert.deepEqual([idsIn(await read(owner, id)).at(-1), await creditsOf(holder)], [holder, before - 1]);
    await owner.remove('event', id);
  });

/**
 * Adds up what is left in the client's active packages. A negative count adds nothing: 5 and -1
 * give 5, not 4. A credit taken from such a package would therefore not show here.
 */
const creditsOf = async (client_id: string): Promise<number> => {
  const holdings: { count_classes_leave: number }[] = await owner.get('client_packages', {
    client_id,
    mode: 'active',
  });
  return holdings.reduce((sum, { count_classes_leave }) => sum + Math.max(0, count_classes_leave), 0);
};

/** Packages that can pay for a class this week. */
const packagesOf = async (client_id: string): Promise<readonly string[]> => {
  const asked = { clients_ids: [client_id], eventtype: 'class', event_date: '2026-03-12 18:00:00' };
  // The keys are ids of packages that the client holds, not of those on sale, which is what saving
  // the choice of a package expects.
  return Object.keys((await owner.get('specify_service_to_deduct', asked))[client_id].packages);
};

it('a cancelled event returns credits, and uses them again if reinstated', async () => {
  const [other = ''] = clients;
  const { id } = await save(owner, newClass({ date: '2026-03-12', clients: [holder, other] }));
  const [client_package_id] = await packagesOf(holder);
  const before = await creditsOf(holder);
  const subs = { [holder]: { client_package_id, membership_owing_id: 0 } };
  // With 0 the event is cancelled, with 1 it is reinstated.
  const cancel = (uncancel: 0 | 1) => owner.set('event_cancel', { event_id: id, uncancel, all: 0 });
  await owner.set('save_subs', { event_id: id, subs });
  // Saving the same choice again must not take another credit, so the count is before - 1 and not
  // before - 2.
  await owner.set('save_subs', { event_id: id, subs });
  assert.equal(await creditsOf(holder), before - 1);
  // The credit counts for the event's new day.
  const uses = () =>
    owner.get('get_package_schedule_data', { package_client_id: client_package_id, event_type: 'classes' });
  assert.match(String(await uses()), /12 Mar 2026, 6:00 PM/);
  await save(owner, unchangedEvent(await read(owner, id), { date: '2026-03-13', time: '07:00' }));
  assert.doesNotMatch(String(await uses()), /12 Mar 2026, 6:00 PM/);
  assert.match(String(await uses()), /13 Mar 2026, 7:00 AM/);
  // A client can't use another one's credit, and the others are still saved.
  await owner.set('save_subs', { event_id: id, subs: { [holder]: {} } });
  // An empty choice gives the credit back, which sets the count to its starting value for the next
  // step.
  assert.equal(await creditsOf(holder), before);
  const both = { [other]: subs[holder], [holder]: subs[holder] };
  const { error } = await owner.set('save_subs', { event_id: id, subs: both });
  const { event_clients } = await read(owner, id);
  const { first } = event_clients.find(({ client_id }) => client_id === other)?.client_info ?? {};
  // The pattern allows no comma between the first name and the final dot, so a list of several
  // names wouldn't match. That shows that the holder's own choice went through.
  assert.match(error, new RegExp(`No credit could be used for ${first} [^,]+\\.`));
  assert.equal(await creditsOf(holder), before - 1);
  await cancel(0);
  await cancel(0);
  assert.equal(await creditsOf(holder), before);
  // Nobody can join a cancelled event.
  const three = clients.slice(0, 3);
  // Both requests that can set clients are tried. Of the three, one is booked already and two are
  // new, while the holder is missing. A count of 2 afterwards means that the refusal left the
  // bookings as they were.
  const joins = [
    ['clients_event', { event_id: id, client_ids: three }],
    ['event', unchangedEvent(await read(owner, id), { clients: three })],
  ] as const;
  for (const [code, request] of joins)
    assert.match(JSON.stringify(await owner.set(code, request)), /This class has been cancelled/, code);
  assert.equal(idsIn(await read(owner, id)).length, 2);
  // For a cancelled event, the choice is only remembered.
  await owner.set('save_subs', { event_id: id, subs });
  assert.equal(await creditsOf(holder), before);
  // Only now is the remembered choice carried out, and one credit leaves the package. Deleting the
  // event afterwards gives it back, like a cancellation.
  await cancel(1);
  assert.equal(await creditsOf(holder), before - 1);
  await owner.remove('event', id);
  assert.equal(await creditsOf(holder), before);
});

it('offers to refund credits that the trainer used, and refunds chosen clients', async () => {
  const [other = ''] = clients;
  const values = { date: '2026-03-11', clients: [holder, other] };
  const [client_package_id] = await packagesOf(holder);
  // Returns how many credits the holder has lost after being booked, charged a credit and removed
  // again. The client is removed in both runs; just the list of those to refund differs.
  const taken = async (refund_clients_ids: readonly string[]) => {
    const { id: event_id } = await save(owner, newClass(values));
    const before = await creditsOf(holder);
    await owner.set('save_subs', { event_id, subs: { [holder]: { client_package_id } } });
    const offers = await owner.get('event_booked_clients', { event_id });
    assert.match(offers[holder].message, /^Refund 1 credit from /);
    assert.equal(offers[other].message, '');
    await owner.set('event_cancel_booking_clients', { event_id, clients_ids: [holder], refund_clients_ids });
    assert.deepEqual(idsIn(await read(owner, event_id)), [other]);
    return before - (await creditsOf(holder));
  };
  // The calls are awaited one after the other, so the second takes its starting count after the
  // first is done. A refund loses 0 credits, no refund loses 1.
  assert.deepEqual([await taken([holder]), await taken([])], [0, 1]);
});

it('saving an event keeps bookings made since it was opened', async () => {
  const [one = '', two = '', three = '', four = ''] = clients;
  const seen = await save(owner, newClass({ clients: [one, two] }));
  await owner.set('clients_event', { event_id: seen.id, client_ids: [one, three] });
  // The request is built from the event as first seen, with clients one and two. Compared with
  // that, only four is new, so four joins the current one and three, and two doesn't come back.
  const saved = await save(owner, unchangedEvent(seen, { clients: [one, two, four] }));
  assert.deepEqual(idsIn(saved), [one, three, four]);
});

it('each booking has the time of its last email', async () => {
  const all: { id: string; email: string }[] = await owner.get('clients');
  const [one = '', two = '', three = ''] = all.filter(({ email }) => email).map(({ id }) => id);
  const told = { notify_clients: 1, notify_clients_ids: [one] };
  const values = { date: '2026-07-12', clients: [one, two], class_max_number: 2 };
  const saved = await save(owner, newClass({ ...values, ...told }));
  const times = ({ event_clients }: typeof saved) =>
    event_clients.map((place) => place.client_sent_book_email);
  // Only the first client was to be notified, at 8:00. The second has an empty time although both
  // were booked by the same request.
  assert.deepEqual(times(saved), ['2026-03-10 08:00:00', '']);
  await owner.set('manage_waiting_list', { class_id: saved.id, mode: 'add_client', client_id: three });
  await owner.set('clients_event', { event_id: saved.id, client_ids: [two] });
  // Client two is still without an email. The time now belongs to client three, who was told on
  // moving up from the waiting list.
  assert.deepEqual(times(await read(owner, saved.id)), ['', '2026-03-10 08:00:00']);
});

for (const [price, isBoth] of [
  [/^\$40\.00 each is now due from/, true],
  [/^Payment is now due from/, false],
] as const)
  it(`a reinstated series says what ${isBoth ? 'each client owes' : 'some clients owe'} without a package`, async () => {
    // The text differs between the two rounds, so each finds its own classes by it among all those
    // in the same two weeks.
    const description = `Twice ${isBoth}`;
    const [{ id: package_id }] = await owner.get('services_packages');
    const sale = { package_id, start_date: '2026-03-10', custom_fields: { owing: 0, count_classes: 5 } };
    const packageIds = new Map<string, string>();
    for (const first of ['Ada', 'Ben']) {
      const person = { first, last: description, status: 'active' };
      const client_id: string = (await owner.set('client', person)).new_client.id;
      await owner.set('assign_package', { ...sale, client_id });
      packageIds.set(client_id, (await owner.get('client_packages', { client_id, mode: 'active' }))[0].id);
    }
    // Day 2 is Tuesday. From 7 July to the end on 14 July this makes two classes.
    const weekly = { repeat_type: 'weekly', repeat_days: [2], repeat_end: '2026-07-14' };
    const { id } = await save(owner, newClass({ ...weekly, description, clients: [...packageIds.keys()] }));
    const found = await between(owner, '2026-07-07', '2026-07-20');
    const days = found.filter((event) => event.description === description);
    const subs = Object.fromEntries(
      [...packageIds].map(([one, client_package_id]) => [one, { client_package_id }]),
    );
    for (const day of days) await owner.set('save_subs', { event_id: day.id, subs });
    // Taking the first client out of one class makes the debts differ. Both owe 2 x 20 = 40 in the
    // first round; in the second it is 20 and 40, so the text can't name one amount for each.
    if (!isBoth)
      await owner.set('clients_event', {
        event_id: days[1]?.id,
        client_ids: [...packageIds.keys()].slice(1),
      });
    await owner.set('event_cancel', { event_id: id, uncancel: 0, all: 1 });
    // The packages have to go while the series is cancelled. Reinstating it then finds no credits
    // to use, and the classes have to be paid for.
    for (const package_client_id of packageIds.values())
      await owner.set('package_management', { package_client_id, mode: 'delete' });
    const { now_to_pay } = await owner.set('event_cancel', { event_id: id, uncancel: 1, all: 1 });
    assert.match(now_to_pay, price);
  });
