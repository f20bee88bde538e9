/*
 * Runs a service with a fixed clock and checks what a waiting client reads, pays and gets when a
 * spot opens in a full class. Typically a test saves a class whose one place is held by `other`,
 * lets `self` join through `join`, changes something, and frees the place inside `effectOf`, which
 * returns the new messages and the money paid. The tests share one service, one business and its
 * settings, so they depend on running in order: whatever one leaves behind, such as a package, a
 * booking or a payment option, is still there for the next.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import type { Context } from '../core/context.ts';
import { messages } from '../messaging/message-record.ts';
import { clientMemberships, clientPackages } from '../packages/records.ts';
import type { ClientPackage } from '../packages/records.ts';
import { firstOwner } from '../testing/business.ts';
import { between, idsIn, newClass, read, save, unchangedEvent } from '../testing/events.ts';
import type { Event } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

/**
 * Assigned once in `before` and shared by all tests. `context` gives direct access to the stored
 * records, which lets a test set up states without going through a request.
 */
let context: Context;
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
let client: Visitor;
let self: string;
let other: string;
let next: string;
let room: string;

before(async () => {
  service = await openService({
    // Months count from zero, so this is 10 March 2026, 8:00. The classes below have to be later
    // than this, because `notifyOfMove` tells nobody about a class that has already begun.
    now: () => new Date(2026, 2, 10, 8),
    fill: (filled) => {
      context = firstOwner(filled);
    },
  });
  owner = await service.visitor.signIn('owner@example.com');
  client = await service.visitor.signIn('client@example.com');
  self = (await client.get('user_logined')).client_id;
  const clients: { id: string; status: string }[] = await owner.get('clients');
  // `other` holds the place and `next` competes for it, so they must be two active clients who
  // differ from `self`.
  const others = clients.filter(({ id, status }) => id !== self && status === 'active');
  [other = '', next = ''] = others.map(({ id }) => id);
  [{ id: room }] = await owner.get('eventslocations');
  // Credits left in the sample data could pay for a class, and the tests would then read a credit
  // where they expect $20.00. Tests that need a package assign their own and remove it afterwards.
  for (const { id } of clientPackages(context).all()) clientPackages(context).remove(id);
  for (const { id } of clientMemberships(context).all()) clientMemberships(context).remove(id);
  // The starting point for the tests that follow. One that changes this option has to set it back
  // if later tests rely on it.
  await owner.set('client_area_settings', { signup_class_pay_options: 'force_payments' });
});
after(() => service.close());

/**
 * With a single place, one booking fills the class, and removing that booking opens exactly one
 * spot.
 */
const FULL = { class_max_number: 1, class_rate: 20 };
/**
 * Builds on the event that is passed in, not on what is stored now. After a move to 06:00,
 * `change(event, {})` therefore sends the first time again and moves the class back. `changes`
 * come last, so they can override the price, the size and the booked clients.
 */
const change = (event: Event, changes: object) =>
  save(owner, unchangedEvent(event, { ...FULL, clients: [other], ...changes }));
/**
 * An empty list removes the booked client, which frees the only place and lets the waiting list
 * move up.
 */
const openSpot = (event_id: string) => owner.set('clients_event', { event_id, client_ids: [] });
/**
 * Staff add a client without passing on any price that the client has seen, unlike `join`, which
 * sends `seen` back.
 */
const add = (class_id: string, client_id: string) =>
  owner.set('manage_waiting_list', { class_id, mode: 'add_client', client_id });

/** Joins a waiting list as the app does, and returns what the client reads about the price. */
async function join(event_id: string): Promise<string> {
  // `seen` goes back unchanged with the request to join, so the client agrees to the terms that
  // were just read. The price text is only returned for the tests to check.
  const { seen, waiting_list_join_confirmation_condition: price } = await client.get(
    'get_booking_permissions',
    { event_id },
  );
  // Stops here if joining is refused. Otherwise a test could pass just because the client was
  // never on the list.
  assert.equal((await client.set('client_join_waiting_list', { event_id, seen })).error, undefined);
  return price;
}

/** What the client is told and pays because of an action. */
async function effectOf(act: () => Promise<unknown>): Promise<[texts: string, paid: number]> {
  // A function, because the messages have to be read again after the action.
  const own = () => messages(context).where(({ client_id }) => client_id === self);
  const paid = async () => Number((await owner.get('clientsummary', { summary_client_id: self })).total_paid);
  // Both values must be taken before `act` runs. If the client had 3 messages and has 5
  // afterwards, `slice(3)` leaves the 2 new ones, and a total that goes from 20 to 40 counts as 20
  // paid.
  const [{ length }, before] = [own(), await paid()];
  await act();
  const texts = own().slice(length);
  return [texts.map(({ text }) => text).join('\n'), (await paid()) - before];
}

/**
 * The `m` flag lets this match one line among several, as `effectOf` joins messages with line
 * breaks.
 */
const TAKEN = /^Your class has been booked: .*\$20\.00 has been taken/m;
/**
 * Without the `m` flag, and as a dot doesn't match a line break, this also proves that the client
 * got a single message of one line. A booking message next to it would make the test fail.
 */
const MOVED = /^You are no longer on the waiting list: .* has been moved since you joined.*$/;
const BUSY = /^You missed a spot: .* already booked at that time.*$/;

/** What happens after the client has joined, what they read when a spot opens, and what they pay for it. */
const cases: readonly [what: string, act: (event: Event) => unknown, told: RegExp, price?: number][] = [
  ['nothing changes', () => undefined, TAKEN, 20],
  ['it costs less', (event) => change(event, { class_rate: 15 }), /\$15\.00 has been taken/, 15],
  ['it costs more', (event) => change(event, { class_rate: 35 }), /now costs \$35\.00, not \$20\.00/],
  ['it is moved', (event) => change(event, { date: '2026-03-11', time: '06:00' }), MOVED],
  [
    'it takes place elsewhere',
    async (event) => {
      // Checked inside the action, as the message about the move is sent before the spot opens and
      // isn't part of what the test reads later.
      const [told] = await effectOf(() => change(event, { location_id: room }));
      assert.match(told, /has been moved: .*, 6:00 PM\. \w.*\. To keep your turn, please join again\.$/);
    },
    MOVED,
  ],
  [
    'it is moved and moved back',
    async (event) => {
      // Left out of `effectOf`, so that `told` only holds the message about moving back.
      await change(event, { time: '06:00' });
      const [told] = await effectOf(() => change(event, {}));
      assert.match(
        told,
        /has been moved: .*, 6:00 PM \(previously .*, 6:00 AM\)\. You are still on the waiting list\.$/,
      );
    },
    TAKEN,
    20,
  ],
  [
    'it is moved and they join again, even after others',
    async (event) => {
      // The move costs the client their turn. `next` is then added before the client joins again,
      // so getting the spot shows that the client hasn't fallen behind `next`.
      const [told] = await effectOf(() => change(event, { time: '06:00' }));
      assert.match(
        told,
        /^The class you are on the waiting list for has been moved: .*, 6:00 AM \(previously .*, 6:00 PM\)\./,
      );
      await add(event.id, next);
      await join(event.id);
    },
    TAKEN,
    20,
  ],
  [
    'they have booked another class',
    ({ date }) => save(owner, newClass({ date: date.slice(0, 10), clients: [self] })),
    BUSY,
  ],
  [
    'they have a session',
    ({ date }) => save(owner, newClass({ date: date.slice(0, 10), clients: [self], is_class: 0 })),
    BUSY,
  ],
];
// The index gives each case a day of its own, from 2026-07-10 to 2026-07-18. The classes are never
// removed, so on a shared day a spot won in one case would make the client busy in another. A case
// without a price expects no booking and no payment.
for (const [index, [what, act, told, price = 0]] of cases.entries())
  it(`a waiting client ${price ? 'gets' : "doesn't get"} a spot in a class if ${what}`, async () => {
    const event = await save(owner, newClass({ ...FULL, date: `2026-07-${index + 10}`, clients: [other] }));
    assert.match(await join(event.id), /^\$20\.00 if you get a spot/);
    await act(event);
    const [texts, paid] = await effectOf(() => openSpot(event.id));
    assert.match(texts, told);
    // Checks the booking and the money together: a client who is turned down must not be charged,
    // and one who gets the spot pays the price of the case, such as 15 after a cut from 20.
    assert.deepEqual([idsIn(await read(owner, event.id)), paid], [price ? [self] : [], price]);
  });

/**
 * `joinedWith` changes the package before the client joins and `changes` does so afterwards, so
 * the two show what was agreed and what holds now. With a renewal agreed at 150, a price of 120
 * still gets the spot, but 180 doesn't.
 */
const credits: readonly [
  what: string,
  changes: Partial<ClientPackage>,
  told: RegExp,
  getsSpot?: true,
  joinedWith?: Partial<ClientPackage>,
][] = [
  ['is still there', {}, /^Your class has been booked: .* paid for with 1 credit from Gold\.$/, true],
  [
    'has been used',
    { count_classes: 0 },
    /no longer on the waiting list: .* can no longer pay for it with Gold\./,
  ],
  [
    'would now renew the package',
    { renew: 1, comes_again: { price: 150 } },
    /no longer on the waiting list: .* the last credit from Gold, which then renews for \$150\.00\./,
  ],
  [
    'renews the package for less than agreed',
    { comes_again: { price: 120 } },
    /^Your class has been booked: .* 1 credit from Gold\. Gold will then renew, and \$120\.00 /,
    true,
    { renew: 1, comes_again: { price: 150 } },
  ],
  [
    'renews the package for more than agreed',
    { comes_again: { price: 180 } },
    /no longer on the waiting list: .* the last credit from Gold, which then renews for \$180\.00\./,
    undefined,
    { renew: 1, comes_again: { price: 150 } },
  ],
];
for (const [what, changes, told, getsSpot, joinedWith = {}] of credits)
  it(`a client who was promised a credit pays no money if it ${what}`, async () => {
    const [{ id: package_id }] = await owner.get('services_packages');
    const custom_fields = { package_name: 'Gold', owing: 0, count_classes: 1, count_sessions: 0 };
    // A single class credit makes this booking use the last one, which is what brings up the
    // renewal.
    await owner.set('assign_package', {
      client_id: self,
      package_id,
      start_date: '2026-03-10',
      custom_fields,
    });
    // Only finds the right package because no other is left: `before` clears them all and each
    // round removes its own.
    const [gold] = clientPackages(context).all();
    clientPackages(context).change(gold?.id ?? '', joinedWith);
    const { id } = await save(owner, newClass({ ...FULL, date: '2026-08-01', clients: [other] }));
    assert.match(await join(id), /^1 credit from Gold if you get a spot\./);
    clientPackages(context).change(gold?.id ?? '', changes);
    const [texts, paid] = await effectOf(() => openSpot(id));
    assert.match(texts, told);
    assert.deepEqual([idsIn(await read(owner, id)), paid], [getsSpot ? [self] : [], 0]);
    // All rounds use the same day, so a class that stayed would leave the client booked at that
    // time and block the next round.
    await owner.remove('event', id);
    for (const { id: held } of clientPackages(context).all()) clientPackages(context).remove(held);
  });

it('a client reads no price for a class that has none because credits pay for it', async () => {
  const allow = (signup_class_pay_options: string) =>
    owner.set('client_area_settings', { signup_class_pay_options });
  // Applies to the whole business, so it is set back to `force_payments` at the end for the tests
  // that follow.
  await allow('optional_payment');
  const unpriced = { ...FULL, class_rate: 0, use_subscription: 1, date: '2026-08-05', clients: [other] };
  const { id } = await save(owner, newClass(unpriced));
  assert.equal(await join(id), '');
  await owner.remove('event', id);
  await allow('force_payments');
});

it('a client added by staff pays when the class is reconciled', async () => {
  const { id } = await save(owner, newClass({ ...FULL, date: '2026-08-02', clients: [other] }));
  await add(id, self);
  const [texts, paid] = await effectOf(() => openSpot(id));
  assert.match(texts, /^Your class has been booked: .*It costs \$20\.00\./);
  // The client never agreed to a price, so the spot is given and the cost is named, but no money
  // is taken yet.
  assert.equal(paid, 0);
});

it("a client whose package can't be used yet reads no price, as it pays when the class is reconciled", async () => {
  const [{ id: package_id }] = await owner.get('services_packages');
  const custom_fields = { owing: 90, count_classes: -1, count_sessions: 0 };
  await owner.set('assign_package', { client_id: self, package_id, start_date: '2026-03-10', custom_fields });
  const [held] = clientPackages(context).all();
  // Written straight to the record after assigning the package, to make it unusable while the
  // client still holds it.
  clientPackages(context).change(held?.id, { is_unsecured: 1 });
  const { id } = await save(owner, newClass({ ...FULL, date: '2026-08-09', clients: [other] }));
  await add(id, self);
  const [texts] = await effectOf(() => openSpot(id));
  assert.match(texts, /^Your class has been booked: .* now have a spot\.$/);
  clientPackages(context).remove(held?.id);
});

// The roles are swapped here: `self` holds the place and `other` waits, so the cancellation comes
// from the client's own account.
it('a client added by staff gets the spot of another client who cancels', async () => {
  const { id } = await save(owner, newClass({ ...FULL, date: '2026-08-16', clients: [self] }));
  await add(id, other);
  assert.equal((await client.set('client_cancel_class_booking', { event_id: id })).success, true);
  assert.deepEqual(idsIn(await read(owner, id)), [other]);
});

it('a spot is only given once everything else has been saved', async () => {
  const event = await save(owner, newClass({ ...FULL, date: '2026-08-03', clients: [other] }));
  await join(event.id);
  // The first request already frees the place. As `MOVED` allows one message only, the client must
  // not have been booked before the second request moved the class.
  const moved = await effectOf(async () => {
    await owner.set('event_cancel_booking_clients', { event_id: event.id, clients_ids: [other] });
    await change(event, { clients: [], time: '06:00' });
  });
  assert.match(moved[0], MOVED);

  const series = { repeat_type: 'weekly', repeat_end: '2026-08-14' };
  const values = { ...FULL, date: '2026-08-04', clients: [other], ...series, repeat_days: [2, 4] };
  const first = await save(owner, newClass({ ...values, description: 'Twice' }));
  // The series runs on Tuesdays and Thursdays from 4 August, so this range finds its Thursday
  // class on the 6th.
  const all = await between(owner, '2026-08-06', '2026-08-07');
  await join(all.find(({ description }) => description === 'Twice')?.id ?? '');
  const days = { ...series, repeat_days: [2], allow_recurring_editing: 1, editmode: 'all' };
  // One save adds a second place and drops the Thursdays. The client must read that the class is
  // cancelled, not that they got the new place.
  const removed = await effectOf(() => change(first, { class_max_number: 2, ...days }));
  assert.match(removed[0], /^The class you are on the waiting list for has been cancelled: .*$/);
  assert.deepEqual([moved[1], removed[1]], [0, 0]);
});

describe('one message tells a client about all classes of a series', () => {
  // The series falls on 5, 12 and 19 August. Moving it to start on the 6th shifts the two classes
  // the client waits for to the 13th and 20th, and both have to appear in one message.
  const ONE = 'Early, Thu 13 Aug .*; Thu 20 Aug [^\\n]*';
  const cases: [name: string, changes: object, told: string][] = [
    ['that are moved', { date: '2026-08-06' }, `The class you .* has been moved: ${ONE} join again\\.`],
    [
      'that are moved and get free spots',
      { date: '2026-08-06', class_max_number: 2 },
      `You are no longer on the waiting list: ${ONE} has been moved since you joined\\. [^\\n]*`,
    ],
  ];
  for (const [name, changes, told] of cases)
    it(name, async () => {
      const series = { repeat_type: 'weekly', repeat_end: '2026-08-19', description: 'Early' };
      const first = await save(owner, newClass({ ...FULL, date: '2026-08-05', clients: [other], ...series }));
      const later = await between(owner, '2026-08-12', '2026-08-20');
      // The range also covers classes left by earlier tests, such as the one on 16 August, so the
      // description picks out the series.
      for (const { id, description } of later) if (description === 'Early') await join(id);
      const all = { description: 'Early', editmode: 'all' };
      const [texts] = await effectOf(() => change(first, { ...all, ...changes }));
      assert.match(texts, new RegExp(`^${told}$`));
      // The next case creates the same series again and would otherwise find these classes too.
      await owner.set('delete_event_and_future_classes', { eid: first.id });
    });
});

it('a waiting client reads that a bank payment is still on its way', async () => {
  // Stays in force for the tests after this one.
  context.accounts.businesses.change(context.business.id, { payment_gateway: 'gocardless' });
  const account = { account_holder_name: 'Ada', account_number: '12345678', bsb1: '062', bsb2: '000' };
  await owner.set('gc_add_bank_account', { client_id: self, ...account });
  const { id } = await save(owner, newClass({ ...FULL, date: '2026-08-23', clients: [other] }));
  await join(id);
  const [texts] = await effectOf(() => openSpot(id));
  assert.match(texts, /\$20\.00 will be taken from your stored payment method\./);
});

it('a client who has nothing to pay with reads what the class accepts', async () => {
  context.clients.change(self, { force_clientpay_type: '' });
  const needed = async (signup_class_pay_options: string, restrict_booking_opts = 'none') => {
    await owner.set('client_area_settings', { signup_class_pay_options });
    const event = newClass({ ...FULL, date: '2026-08-24', clients: [other], restrict_booking_opts });
    // Takes the words between "need" and the last full stop, so "need credits." gives "credits". A
    // text without them gives undefined and fails the comparison.
    return /need (.*)\./.exec(await join((await save(owner, event)).id))?.[1];
  };
  assert.equal(await needed('force_payments'), 'credits or a payment method');
  assert.equal(await needed('force_payments', 'payment_only'), 'a payment method');
  assert.equal(await needed('force_credits'), 'credits');
});

it('a client without credits can be kept off waiting lists, except for classes that take none', async () => {
  await owner.set('client_area_settings', {
    signup_class_pay_options: 'optional_payment',
    disallow_clients_join_to_waiting_list_without_credits: 1,
  });
  // Only reads whether joining is offered, as 1 or 0, and never joins. `values` come last, so they
  // can replace the rate of 20.
  const canJoin = async (values: object = {}) => {
    const event = await save(owner, newClass({ ...FULL, date: '2026-08-25', clients: [other], ...values }));
    const { class_details } = await client.get('get_booking_permissions', { event_id: event.id });
    return class_details.waiting_list_join_enabled;
  };
  assert.equal(await canJoin(), 0);
  assert.equal(await canJoin({ class_rate: 0 }), 1);
  assert.equal(await canJoin({ restrict_booking_opts: 'payment_only' }), 1);
});
