/*
 * Tests how clients book, request and cancel sessions, mostly through requests to a running
 * service, plus one direct test of the start times. The client tests share one service with a
 * fixed clock, and they sign in as the owner to set up the business and as a client to act.
 * Bookings and settings outlast the test that made them, so tests mostly keep to their own days or
 * hours, and several put settings back at the end.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { slotsIn } from '../availability/start-times.ts';
import { demoPassword } from '../demo/logins.ts';
import { setPaypal } from '../testing/business.ts';
import { between, idsIn, newClass, read, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

it('sessions can start at regular steps within the open hours', () => {
  // Times here are in seconds, and the results are divided by this again to read as hours.
  const hour = 3600;
  const [open, lunch, class_, long] = [
    { from: 9 * hour, to: 13 * hour },
    { from: 12 * hour, to: 13 * hour },
    { from: 10 * hour, to: 11 * hour },
    { from: 9 * hour, to: 11 * hour },
  ];
  // Lists the free starts as "start+longest", so "9+3" is a session that can start at 9:00 and
  // last up to 3 hours. Unless a test passes its own list, the class from 10:00 to 11:00 is the
  // one busy time.
  const shown = (mayShare?: (others: number) => boolean, busy = [class_]) =>
    slotsIn([open], [lunch], busy, hour, mayShare)
      .filter(({ isFree }) => isFree)
      .map(({ start, longest }) => `${start / hour}+${longest / hour}`)
      .join(' ');
  // Without sharing, the class blocks 10:00 and limits a start at 9:00 to one hour. A start at
  // 11:00 ends at lunch, which begins at 12:00.
  assert.equal(shown(), '9+1 11+1');
  // The class is one other booking, and 1 < 2, so sessions may run across it. Lunch still can't be
  // shared, which is why 9:00 gets 3 hours and not 4.
  assert.equal(
    shown((others) => others < 2),
    '9+3 10+2 11+1',
  );
  // Earlier sessions count too, and no session may last into a time that is full.
  assert.equal(
    shown((others) => others < 2, [class_, long]),
    '9+1 11+1',
  );
});

describe('a client', () => {
  let service: Awaited<ReturnType<typeof openService>>;
  let owner: Visitor;
  let client: Visitor;
  let self: string;
  let trainer: string;

  before(async () => {
    // Months count from 0, so the clock stands at 10 March 2026, 8:00. The July dates below are in
    // the future, while 3 and 9 March have passed.
    service = await openService({ now: () => new Date(2026, 2, 10, 8) });
    owner = await service.visitor.signIn('owner@example.com');
    client = await service.visitor.signIn('client@example.com');
    self = (await client.get('user_logined')).client_id;
    // The first trainer in the list serves for all the sessions below.
    [{ id: trainer }] = await owner.get('trainers');
  });
  after(() => service.close());

  it('only pays the price that they agreed to', async () => {
    const session_data = { trainer_id: trainer, date: '2026-07-14', time: '12:00', duration_mins: 60 };
    // The client claims to have seen a price of 20, but the session costs 80, so the booking is
    // refused with the current price.
    const booking_options = { mode: 'pay_with_card', price_seen: 20 };
    const { error } = await client.set('client_book_session', { session_data, booking_options });
    assert.match(error, /now costs \$80\.00/);
  });

  it('can share an hour with as many sessions as the business allows', async () => {
    const hour = { date: '2026-07-17', time: '15:00', trainer_id: trainer };
    const isFree = async () => {
      const slots: { timeslot: string; is_show: 0 | 1 }[] = await client.get('get_slots_for_booking', hour);
      // A slot that is missing from the list gives undefined, which fails the strict comparison
      // with 0. A taken hour must therefore still be listed, marked as not shown.
      return slots.find(({ timeslot }) => timeslot === '3:00 PM')?.is_show;
    };
    // Sets the switch and the highest number of shared sessions together: 1 allows one other
    // booking in the hour, 0 turns sharing off.
    const share = (isOn: 0 | 1) =>
      owner.set('client_area_settings', {
        client_allow_blocked_requests: isOn,
        client_allow_blocked_requests_max_count: isOn,
      });
    await save(owner, newClass(hour));
    assert.equal(await isFree(), 0);
    await share(1);
    assert.equal(await isFree(), 1);
    // With the class this makes two bookings in the hour, more than the one that may be shared, so
    // the slot closes again.
    await save(owner, newClass({ ...hour, is_class: 0 }));
    assert.equal(await isFree(), 0);
    // Later tests expect hours that aren't shared.
    await share(0);
  });

  it("books a free hour at the business's price", async () => {
    const slots = (): Promise<{ timeslot: string; is_show: 0 | 1 }[]> =>
      client.get('get_slots_for_booking', { date: '2026-07-14', trainer_id: trainer });
    const isFree = async () => (await slots()).find(({ timeslot }) => timeslot === '10:00 AM')?.is_show;
    assert.equal(await isFree(), 1);
    // The cost of 1 is sent on purpose: the service must ignore it and charge the business's own
    // price, which the check below finds to be 60.
    const session_data = {
      trainer_id: trainer,
      duration_hours: 0,
      duration_mins: 45,
      date: '2026-07-14',
      time: '10:00',
      cost: 1,
    };
    const book = () =>
      client.set('client_book_session', { session_data, booking_options: { event_id: null } });
    assert.equal((await book()).success, true);
    assert.equal(await isFree(), 0);
    // Repeating the request must name the client's own booking as the reason, not just a taken
    // hour.
    assert.match((await book()).error, /already booked this session/);
    // A range of one second picks out what starts at exactly 10:00.
    const [session] = await between(owner, '2026-07-14 10:00:00', '2026-07-14 10:00:01');
    assert.deepEqual([session?.cost, session && idsIn(session)], [60, [self]]);

    await client.set('client_cancel_booked_session', { event_id: session?.id });
    // Nobody else was booked, so the whole session is cancelled. It can still be read and is
    // marked as cancelled, while its hour becomes free again.
    assert.equal((await read(owner, session?.id ?? '')).cancelled, 1);
    assert.equal(await isFree(), 1);
  });

  it('is asked before booking a second session at the same time, and never books one twice', async () => {
    await owner.set('client_area_settings', { client_allow_blocked_requests: 1 });
    const hour = { trainer_id: trainer, date: '2026-07-20', time: '10:00', duration_mins: 60 };
    // The session key identifies one attempt to book. Sending the same key again stands for a
    // retry, and a new key for a new wish to book.
    const book = (session_key: string, options = {}) =>
      client.set('client_book_session', {
        session_data: hour,
        booking_options: { event_id: null, ...options },
        session_key,
      });
    const count = async () => (await between(owner, '2026-07-20 10:00:00', '2026-07-20 10:00:01')).length;
    // The first reply was lost.
    for (const { success } of [await book('a'), await book('a')]) assert.equal(success, true);
    assert.equal(await count(), 1);
    // The key is the same but the payment method differs, so this is no plain retry and gets a
    // refusal instead of a success.
    assert.match((await book('a', { mode: 'pay_with_card' })).error, /already booked this session/);

    const { success, doubleevent_message } = await book('b');
    // The question is neither a success nor a booking: the client has to answer it first.
    assert.equal(success, undefined);
    assert.match(doubleevent_message, /already booked at this time: .*10:00 AM.* book this session too/);
    // The first round books the second session. The other two repeat key "b" and must succeed
    // without booking again, even the last one, which no longer carries the client's consent.
    for (const options of [{ force_book: true }, { force_book: true }, {}])
      assert.equal((await book('b', options)).success, true);
    assert.equal(await count(), 2);

    await setPaypal(owner);
    await owner.set('client_area_settings', { clientpay_onceoff_allowed: 1 });
    // An event id of 0 asks about a session that doesn't exist yet, so the date has to be given.
    const ask = { event_id: 0, session_date: hour.date };
    const { seen } = await client.get('get_booking_permissions', ask);
    const order = { type: 'session', book_session_data: { session_data: hour }, seen };
    const asked = await client.set('client_pay_pall_setup_order', order);
    // Both sessions booked above are at 10:00 AM, so the question must list that time twice.
    assert.match(asked.doubleevent_message, /(.*10:00 AM){2}/);
    // Once the client agrees to the double booking, the same order goes through.
    assert.ok((await client.set('client_pay_pall_setup_order', { ...order, force_book: true })).order_id);
    await setPaypal(owner, 0);
    await owner.set('client_area_settings', {
      client_allow_blocked_requests: 0,
      clientpay_onceoff_allowed: 0,
    });
  });

  it('is asked before using the credit for another booking, which then costs money', async () => {
    // A client of his own, so that the credits counted here aren't mixed up with those of the
    // shared client.
    const login = { email: 'dave@example.com', password: demoPassword, is_not_suspended_account: 1 };
    const { new_id } = await owner.set('client', { first: 'Dave', last: 'Test', status: 'active', ...login });
    const [{ id: package_id }] = await owner.get('services_packages');
    // Each purchase pays for a single session and no classes, so a second booking has to compete
    // for it.
    const custom_fields = { owing: 0, count_sessions: 1, count_classes: 0 };
    const buy = () => owner.set('assign_package', { client_id: new_id, package_id, custom_fields });
    const train = (date: string) => save(owner, newClass({ is_class: 0, date, cost: 90, clients: [new_id] }));
    await buy();
    const { id } = await train('2026-07-21');
    const dave = await service.visitor.signIn(login.email);
    // Pays with a package if one is offered and otherwise with the membership, as a client would
    // choose from the permissions.
    const book = async (more = {}, date = '2026-07-24') => {
      const session_data = { trainer_id: trainer, date, time: '10:00', duration_mins: 60 };
      const ask = { event_id: 0, session_date: date };
      const { packages, memberships } = await dave.get('get_booking_permissions', ask);
      const credit = packages.length
        ? { mode: 'deduct_package', client_package_id: packages[0].id }
        : { mode: 'deduct_membership', membership_owing_id: memberships.list_of_client_memberships[0].id };
      return dave.set('client_book_session', { session_data, booking_options: { ...credit, ...more } });
    };
    // The one credit is already meant for the session on 21 July. Using it for 24 July would leave
    // that one to be paid at its price of 90, so the client is asked first.
    assert.match((await book()).doubleevent_message, /Circuit, Tue 21 Jul 2026, 6:00 PM.* cost .*\$90\.00/);
    assert.equal((await book({ force_book: true })).success, true);

    // The next credit is bought on 10 March by the service's clock. The session on 3 March took
    // place before that and has no claim to it, so the booking on 27 July needs no question.
    await owner.remove('event', id);
    await train('2026-03-03');
    await buy();
    assert.equal((await book({}, '2026-07-27')).success, true);

    // A membership pays from its first day, which can be before the sale.
    const [{ id: membership_id }] = await owner.get('services_memberships');
    const period = '7';
    const weekly = { term_period: period, count_sessions_period: period, count_classes_period: period };
    const terms = { ...custom_fields, ...weekly, term_count: 4 };
    const sale = { client_id: new_id, membership_id, start_date: '2026-03-09', custom_fields: terms };
    await owner.set('assign_membership', sale);
    // This is the membership's first day, one day before the sale. It falls into the same week as
    // 12 March, and a week pays for one session, so the question must name it.
    await train('2026-03-09');
    assert.match((await book({}, '2026-03-12')).doubleevent_message, /Mon 9 Mar 2026/);
  });

  it('can only book or request sessions that the business offers', async () => {
    const template = { name: 'Staff only', rate: 0, duration_m: 60 };
    // Not open for online booking, so clients must not get at it even if they know its id.
    await owner.set('service_session_template', { ...template, enable_booking: 0 });
    const offers: { id: string; name: string }[] = await owner.get('sessiontemplates');
    const session_type_id = offers.find(({ name }) => name === template.name)?.id;
    // Each case pairs bad values with the expected refusal. Minus 30 minutes plus 1 hour would add
    // up to a valid half hour, so the parts must be checked one by one. A template closed to
    // clients and an unknown id get the same answer.
    const wrong: [object, RegExp][] = [
      [{ duration_mins: 0.003 }, /Duration/],
      [{ duration_mins: -30, duration_hours: 1 }, /0 or more/],
      [{ duration_mins: 60, session_type_id }, /no longer offered/],
      [{ duration_mins: 60, session_type_id: 'gone' }, /no longer offered/],
    ];
    for (const [values, refusal] of wrong) {
      const session = { trainer_id: trainer, date: '2026-07-27', time: '10:00', ...values };
      // Booking, requesting and paying are separate ways to a session, and each must refuse the
      // same values: 4 cases by 3 ways make 12 attempts.
      const attempts: [string, object][] = [
        ['client_book_session', { session_data: session, booking_options: { event_id: null } }],
        ['client_session_request', { request: session }],
        [
          'client_pay_pall_setup_order',
          { type: 'session', book_session_data: { session_data: session, booking_options: {} } },
        ],
      ];
      for (const [code, request] of attempts)
        assert.match((await client.set(code, request)).error, refusal, `${code} ${JSON.stringify(values)}`);
    }
    const ask = { event_id: 0, service_id: session_type_id, session_date: '2026-07-27' };
    // Even the payment options of the staff template are refused, before any attempt to book.
    assert.ok((await client.ask('get', 'get_booking_permissions', ask)).error);
  });

  it('requests a session only once, even if the reply was lost', async () => {
    const request = { trainer_id: trainer, duration: 60, date: '2026-07-16', time: '10:00' };
    const ask = (more = {}) => client.set('client_session_request', { request: { ...request, ...more } });
    assert.equal((await ask()).success, true);
    // The repeat is refused, but its message tells the client that the first request did arrive.
    assert.match((await ask()).error, /already requested/);
    assert.equal((await ask({ time: '12:00' })).success, true);
    // The trainer has deleted the request and can't answer it any more.
    const [{ message_id }] = await owner.get('messages_list', { type: 'inbox' });
    // The first message in the list has to be the request for 12:00, the latest one. Otherwise the
    // repeat below would still count as already requested.
    await owner.remove('pts_message', message_id);
    assert.equal((await ask({ time: '12:00' })).success, true);
  });

  it('without credits can request any session but those for certain packages', async () => {
    await owner.set('client_area_settings', { signup_session_pay_options: 'force_credits' });
    const email = 'ada@example.com';
    const login = { email, password: demoPassword, is_not_suspended_account: 1 };
    await owner.set('client', { first: 'Ada', last: 'Test', status: 'active', ...login });
    const newcomer = await service.visitor.signIn(email);
    const [{ id }] = await owner.get('services_packages');
    const only = { restrict_booking_opts: 'package_membership', restrict_booking_package_ids: [id] };
    // Adds a template and returns what the newcomer may do with it. The second pass of the loop
    // reuses the names, but the templates are alike, so it doesn't matter which one is found.
    const permissionFor = async (name: string, restriction: object) => {
      const template = { name, rate: 80, duration_m: 60, enable_booking: 1, ...restriction };
      await owner.set('service_session_template', template);
      const offers: { id: string; name: string }[] = await newcomer.get('sessiontemplates');
      const service_id = offers.find((offer) => offer.name === name)?.id;
      return newcomer.get('get_booking_permissions', { event_id: 0, service_id, session_date: '2026-07-15' });
    };
    for (const allow_clients_book_without_approval of [0, 1]) {
      await owner.set('client_area_settings', { allow_clients_book_without_approval });
      const anyone = await permissionFor('For all', {});
      // If bookings need approval, the setting is 0 and the client can send a request without
      // paying, so the result is 1. If they don't, it is 0.
      assert.equal(anyone.free_booking, 1 - allow_clients_book_without_approval);
      // The app offers the store only if it isn't free.
      const members = await permissionFor('For members', only);
      // The restriction holds in both passes: no free request, but an offer to buy a package.
      assert.deepEqual([members.free_booking, members.browse_purchase_pack_memb], [0, 1]);
      assert.match(members.restricted_services_text.message, /can only be booked with/);
    }
    // Just the payment setting is put back. Booking without approval stays on, as the last pass
    // left it.
    await owner.set('client_area_settings', { signup_session_pay_options: 'optional_payment' });
  });

  it("can't book a location that has been removed", async () => {
    await owner.set('client_area_settings', { allow_clients_choose_location: true });
    const { success: roof } = await owner.set('event_location', { name: 'Roof' });
    // Read before the location is removed; its own location is compared at the end.
    const [offer] = await client.get('sessiontemplates');
    await owner.remove('event_location', roof);
    const hour = {
      trainer_id: trainer,
      date: '2026-07-16',
      time: '10:00',
      duration_mins: 60,
      location_id: roof,
    };
    const bookIt = (session: object) =>
      client.set('client_book_session', {
        session_data: { ...hour, ...session },
        booking_options: { event_id: null },
      });
    assert.match((await bookIt({})).error, /no longer exists/);
    // The business decides where a session from a template takes place.
    assert.equal((await bookIt({ session_type_id: offer.id })).error, undefined);
    const [session] = await between(owner, '2026-07-16 10:00:00', '2026-07-16 10:00:01');
    assert.equal((session as unknown as typeof hour).location_id, offer.location_id);
  });

  it('sees the price that a session template will cost', async () => {
    await owner.set('client_area_settings', { use_client_default_session_cost: true });
    await owner.set('client', { cid: self, default_session_cost: 55 });
    const [offer] = await client.get('sessiontemplates');
    // The client's own price of 55 must show in the offer, and the booking below must cost the
    // same.
    assert.deepEqual([offer.use_default_cost, offer.default_session_cost], [1, 55]);
    const session_data = {
      session_type_id: offer.id,
      trainer_id: trainer,
      date: '2026-07-15',
      time: '10:00',
    };
    await client.set('client_book_session', { session_data, booking_options: { event_id: null } });
    const [session] = await between(owner, '2026-07-15 10:00:00', '2026-07-15 10:00:01');
    assert.equal(session?.cost, 55);

    // A template for packages shows no price, but keeps it. Without one, it isn't free.
    const template = { name: 'By package', duration_m: 60, use_package_membership: 1, enable_booking: 1 };
    // Each call adds another template of the same name, so the last match is the one with the
    // given rate.
    const askFor = async (rate: number) => {
      await owner.set('service_session_template', { ...template, rate });
      const offers: { id: string; name: string }[] = await client.get('sessiontemplates');
      const service_id = offers.findLast(({ name }) => name === 'By package')?.id;
      return client.get('get_booking_permissions', { event_id: 0, service_id, session_date: '2026-07-15' });
    };
    assert.equal((await askFor(70)).event_cost, 70);
    // A rate of 0 means here that no price was set, so the session must not be offered as free.
    assert.equal((await askFor(0)).free_booking, 0);
  });
});
