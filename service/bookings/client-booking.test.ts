/*
 * Checks what a signed-in client sees, books, pays, waits for and cancels, by sending the requests
 * of the client's pages to a running service. The owner prepares a class and the settings, the
 * client acts, and the owner's view or the client's balance shows the result. All tests share one
 * service, one client and a clock that stands still, and they run in order. They stay apart by
 * using other days, deleting events and putting settings back, though bookings, packages and some
 * settings do carry over. Money is therefore compared with the balance at the start of a test.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { unchangedEvent, between, idsIn, newClass, read, save } from '../testing/events.ts';
import type { Event } from '../testing/events.ts';
import { setPaypal } from '../testing/business.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

describe('a client', () => {
  let service: Awaited<ReturnType<typeof openService>>;
  let owner: Visitor;
  let client: Visitor;
  let self: string;
  let others: readonly string[];
  let trainer: string;
  // The month counts from zero, so this is 10 March 2026 at 8:00. It doesn't move during the
  // tests, which makes the hours left until a class predictable.
  const now = new Date(2026, 2, 10, 8);

  before(async () => {
    service = await openService({ now: () => now });
    owner = await service.visitor.signIn('owner@example.com');
    client = await service.visitor.signIn('client@example.com');
    self = (await client.get('user_logined')).client_id;
    const clients: { id: string; status: string }[] = await owner.get('clients');
    // Inactive clients are left out because they can't move up from a waiting list.
    others = clients.filter(({ id, status }) => id !== self && status === 'active').map(({ id }) => id);
    [{ id: trainer }] = await owner.get('trainers');
  });
  after(() => service.close());

  // Credit counts as positive and debt as negative: 30 in credit gives 30, 20 owed gives -20. A
  // client without a row in the list has a balance of 0.
  const balance = async () => {
    const rows: { client_id: string; owing?: number; incredit?: number }[] = await owner.get('balances');
    const row = rows.find(({ client_id }) => client_id === self);
    return (row?.incredit ?? 0) - (row?.owing ?? 0);
  };
  // A day without a time as the end still includes that day's evening classes, so the same day can
  // be passed twice.
  const classes = async (from: string, to: string): Promise<Event[]> =>
    Object.values(await client.get('client_dashboard_classes_available', { trainer_ids: [], from, to }));

  it('sees how many spots are taken, but not by whom', async () => {
    const { id } = await save(owner, newClass({ clients: others.slice(0, 4) }));
    // Removing the fourth client leaves a trace in the event besides the three bookings. That id
    // must be kept from clients too.
    await owner.set('clients_event', { event_id: id, client_ids: others.slice(0, 3) });
    const found = (await classes('2026-07-07 00:00:00', '2026-07-07')).find((event) => event.id === id);
    assert.equal(found?.event_clients.length, 3);
    // The id of the client who was removed isn't sent either.
    assert.doesNotMatch(JSON.stringify(found), /"client_id":"\d/);
    const everything = JSON.stringify(await client.get('client_dashboard_classes_available', { page: 1 }));
    const known: { id: string; last: string; email: string }[] = await owner.get('clients');
    // Last names are looked for with quotes around them, as a whole value. A short name that is
    // part of some other word would otherwise fail the test.
    for (const { email, last } of known.filter((other) => other.id !== self && other.email)) {
      assert.ok(!everything.includes(email), email);
      assert.ok(!last || !everything.includes(`"${last}"`), last);
    }
    // Single events and the calendar are refused to clients altogether, as the replies there
    // aren't limited to their own bookings.
    assert.ok((await client.ask('get', 'event', { get_params: { event_id: id } })).error);
    assert.ok((await client.ask('get', 'calendar_events', {})).error);
    for (const code of ['clients_dashboard_events_upcoming', 'client_dashboard_events']) {
      // The length is checked as well because a test of every element passes on an empty list.
      const own: Event[] = Object.values(await client.get(code, { page: 1 }));
      assert.ok(own.length > 0 && own.every((event) => idsIn(event).includes(self)), code);
    }
  });

  it('can only book after reading all notices, with any payment method', async () => {
    const [other = ''] = others;
    const rooms: { id: string; name: string }[] = await owner.get('eventslocations');
    const event = await save(owner, newClass({ class_rate: 20 }));
    const { id } = event;
    // Returns the notices that the client gets to read. Sending them back with a booking proves
    // that they were shown, so a booking with an old list can be refused.
    const look = async (event_id: string): Promise<string[]> =>
      (await client.get('get_booking_permissions', { event_id })).seen;
    // Requests for one class send the notices as a list, those for several classes send them by
    // class id.
    const book: [string, (seen: string[]) => object][] = [
      ['client_do_class_booking', (seen) => ({ event_id: id, mode: 'pay_with_card', seen })],
      ['client_do_class_booking', (seen) => ({ event_id: id, mode: '', seen })],
      ['multi_booking_pay', (seen) => ({ classes_ids: id, seen: { [id]: seen } })],
      ['client_pay_pall_setup_order', (seen) => ({ type: 'class', book_class_id: id, seen })],
      [
        'client_pay_pall_setup_order',
        (seen) => ({ type: 'mutilclass', booked_classes_ids: id, seen: { [id]: seen } }),
      ],
    ];
    const changes: [object, RegExp][] = [
      [{ time: '17:00' }, /moved to Tue 7 Jul 2026, 5:00 PM/],
      [{ location_id: rooms[0]?.id }, new RegExp(`moved to .*, ${rooms[0]?.name}`)],
      [{ location_id: rooms[0]?.id, class_rate: 35 }, /now costs \$35\.00/],
    ];
    for (const [change, news] of changes) {
      // The notices are fetched before the owner's change, so the client books with outdated
      // knowledge.
      const seen = await look(id);
      await save(owner, unchangedEvent(await read(owner, id), { class_rate: 20, ...change }));
      // Since all five requests are refused, the class stays unbooked and can serve for the next
      // change.
      for (const [code, request] of book)
        assert.match((await client.set(code, request(seen))).error, news, code);
    }
    // The same applies to waiting lists.
    const full = await save(owner, newClass({ clients: [other], class_max_number: 1 }));
    // The same order as above: read, then move the class, then join with the old notices.
    const seen = await look(full.id);
    await save(owner, unchangedEvent(full, { class_max_number: 1, time: '17:00' }));
    const { error } = await client.set('client_join_waiting_list', { event_id: full.id, seen });
    assert.match(error, /has been moved/);
    // Takes the first way of booking from the list and repeats it with fresh notices. That it
    // works shows that the refusals were due to the notices alone.
    const [[code, request] = ['', () => ({})]] = book;
    assert.equal((await client.set(code, request(await look(id)))).success, true);
    // After a lost reply, the client is only told that the class is booked.
    assert.match((await client.set(code, request([]))).error, /already booked/);
    for (const one of [id, full.id]) await owner.remove('event', one);
  });

  it("doesn't pay money or a renewal without knowing about a credit", async () => {
    const session_data = { trainer_id: trainer, date: '2026-07-13', time: '10:00', duration_mins: 60 };
    // A session has no event before it is booked, so the id is 0 and the day is sent instead.
    const look = () =>
      client.get('get_booking_permissions', { event_id: 0, session_date: session_data.date });
    const book = async (seen: string[], way: object) => {
      const booking_options = { ...way, seen, price_seen: 80 };
      return client.set('client_book_session', { session_data, booking_options });
    };
    const start = await balance();
    // Read before the package is sold, so these notices don't mention it.
    const { seen } = await look();
    const packages: { id: string; name: string }[] = await owner.get('services_packages');
    const package_id = packages.find(({ name }) => name === '5 personal sessions')?.id;
    // Two credits for sessions, none for classes, and a price of 90. The payment below settles
    // that price, so the balance is back where it started.
    const custom_fields = { count_classes: 0, count_sessions: 2, owing: 90, term_count: 4, term_period: '7' };
    const sale = { client_id: self, package_id, start_date: '2026-03-09', renew: true, custom_fields };
    assert.equal((await owner.set('assign_package', sale)).error, undefined);
    const cash = { client_id: self, amount: 90, type: 'cash', date: '2026-03-10 10:00:00' };
    await owner.set('payment', cash);
    const news = /You can now book this (class|session) with 5 personal sessions/;
    // Paying by card is refused because the client hasn't read that a credit could be used. The
    // booking isn't switched to the credit without asking.
    assert.match((await book(seen, { mode: 'pay_with_card' })).error, news);

    const holdings: { id: string; package_id: string }[] = await owner.get('client_packages', {
      client_id: self,
      mode: 'active',
    });
    const client_package_id = holdings.find((one) => one.package_id === package_id)?.id;
    const way = { mode: 'deduct_package', client_package_id };
    // Within this test the name stands for the permissions and hides the imported function. They
    // were read while two credits were left, so they say nothing about a renewal.
    const read = await look();
    const use = {
      package_client_id: client_package_id,
      mode: 'update_credits_count',
      event_type: 'sessions',
    };
    // Lowers the credits from 2 to 1. The next booking then uses the last one and would start a
    // renewal.
    await owner.set('package_management', { ...use, credits_count: 1 });
    assert.match((await book(read.seen, way)).error, /^Last credit: the package renews for \$[\d.]+$/);
    // Neither refused attempt may have cost anything, and the renewal must not have been charged.
    assert.equal(await balance(), start);
    assert.equal((await book((await look()).seen, way)).success, true);
    // A range of one second picks out the session that starts at ten.
    const [booked] = await between(owner, '2026-07-13 10:00:00', '2026-07-13 10:00:01');
    const { refund_notification } = await client.get('client_booking_cancellation_data', {
      event_id: booked?.id,
    });
    assert.equal(refund_notification, 'You get back 1 credit from 5 personal sessions.');
  });

  it('gets a confirmation, unless the business has turned it off', async () => {
    // The round with the setting on comes last, which leaves confirmations on for the tests that
    // follow.
    for (const isTold of [false, true]) {
      await owner.set('settings', { mode: 'notifications', email_book_cancel_client_notify: isTold });
      const { id } = await save(owner, newClass());
      await client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
      const [place] = (await read(owner, id)).event_clients;
      assert.equal(Boolean(place?.client_sent_book_email), isTold);
      await owner.remove('event', id);
    }
  });

  it('is charged once, and gets a refund when cancelling in time', async () => {
    const start = await balance();
    const { id } = await save(owner, newClass({ class_cancellation_policy: 24 }));
    const permission = await client.get('get_booking_permissions', { event_id: id });
    assert.equal(permission.payment.has_pay_method_connected, 1);
    const book = () => client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
    assert.equal((await book()).success, true);
    // A second tap on the button must give an error, not a second charge. The balance after it is
    // the same as at the start, since the 20 charged were paid by card.
    assert.ok((await book()).error);
    assert.equal(await balance(), start);

    // The client has read that this is possible until the day before.
    await save(owner, unchangedEvent(await read(owner, id), { class_cancellation_policy: 9999 }));
    // The class is about 2,866 hours away, less than the new limit of 9999. The refund is still
    // offered because the booking keeps the 24 hours that applied when it was made.
    const notice = await client.get('client_booking_cancellation_data', { event_id: id });
    assert.match(notice.refund_notification, /\$20\.00/);
    // The date is the one that the client's page shows. If it differs from the real one, the
    // client is told about the move and stays booked; without a date, this isn't compared.
    const leave = (date?: string) => client.set('client_cancel_class_booking', { event_id: id, date });
    assert.match((await leave('2026-03-01 09:00:00')).error, /^This class has just been moved to/);
    assert.equal((await leave()).success, true);
    assert.ok((await leave()).error);
    // The refund doesn't stay behind as credit: the balance is as before the booking, not 20
    // higher.
    assert.equal(await balance(), start);
    assert.deepEqual(idsIn(await read(owner, id)), []);
  });

  it('pays with the card that was shown, or one added while booking', async () => {
    const { id } = await save(owner, newClass({}));
    const cards = (action: string, more: object = {}) =>
      owner.set('manage_stripe', { client_id: self, action, ...more });
    const look = async () => (await client.get('get_booking_permissions', { event_id: id })).seen;
    const book = (seen: string[]) =>
      client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card', seen });
    // These notices name the card on file at this point. All cards are then deleted, and the next
    // notices are read without any card.
    const before = await look();
    const stored: { id: string }[] = (await cards('get')).cards;
    for (const { id: card_id } of stored) await cards('delete', { card_id });
    const without = await look();
    // A relative changes the card.
    await cards('add', { stripe_card_id: 'tok_Visa_1881_12_2039_a' });
    // The client agreed to another card than the one that would be charged now, so this is
    // refused. With the notices from when there was none, the new card counts as added while
    // booking.
    assert.match((await book(before)).error, /now pay with the credit card ending in 1881/);
    assert.equal((await book(without)).success, true);
    await owner.remove('event', id);
  });

  it('can pay from the balance if it is high enough', async () => {
    const cash = { client_id: self, date: '2026-03-09', type: 'cash', category_id: '', notes: '' };
    // Paying in 1000 first makes sure that there is more than 30, so that the charge below is a
    // positive amount. It leaves exactly 30 whatever earlier tests have done.
    await owner.set('payment', { ...cash, amount: 1000 });
    await owner.set('client_charge', {
      client_id: self,
      created: '2026-03-09',
      charge: (await balance()) - 30,
    });
    const book = async (date: string) => {
      const { id: event_id } = await save(owner, newClass({ date }));
      const { success } = await client.set('client_do_class_booking', {
        event_id,
        mode: 'pay_with_incredit',
      });
      return [success, await balance()];
    };
    // A class costs 20. The first booking lowers the balance from 30 to 10, which is too little
    // for the second, so that one is refused and the 10 remain.
    assert.deepEqual(await book('2026-07-23'), [true, 10]);
    assert.deepEqual(await book('2026-07-24'), [undefined, 10]);
  });

  it('can only book with the packages that a class requires', async () => {
    // The client gets the second package but not the first, so a class can require either one they
    // lack or one they hold.
    const [asked, other] = await owner.get('services_packages');
    const custom_fields = { count_classes: 5, count_sessions: 0, owing: 0, term_count: 4, term_period: '7' };
    const sale = { client_id: self, package_id: other.id, start_date: '2026-03-09', custom_fields };
    assert.equal((await owner.set('assign_package', sale)).error, undefined);
    const holdings = await owner.get('client_packages', { client_id: self, mode: 'active' });
    const { id: client_package_id } = holdings.find(
      (one: { package_id: string }) => one.package_id === other.id,
    );
    const book = async (date: string, packageId: string) => {
      const limits = {
        restrict_booking_opts: 'package_membership',
        restrict_booking_package_ids: [packageId],
      };
      const { id: event_id } = await save(owner, newClass({ date, ...limits }));
      // The mode decides which of the two is used.
      const way = { mode: 'deduct_package', client_package_id, membership_owing_id: '1' };
      return (await client.set('client_do_class_booking', { event_id, ...way })).success;
    };
    // Both attempts offer the same package. The first class requires the other one and turns the
    // client away, so no booking stands in the way of the second at the same hour.
    assert.deepEqual(
      [await book('2026-08-04', asked.id), await book('2026-08-04', other.id)],
      [undefined, true],
    );
  });

  it("can't book a class for free if it has no price because credits pay for it", async () => {
    // The price is 0, but the class is set to be paid with credits. A check of the price alone
    // would let clients in for nothing.
    const { id: event_id } = await save(owner, newClass({ class_rate: 0, use_subscription: 1 }));
    assert.equal((await client.get('get_booking_permissions', { event_id })).free_booking, 0);
    await owner.remove('event', event_id);
  });

  it('is only sent to the store for what is sold there', async () => {
    const [sold] = await owner.get('services_packages');
    // Tells whether the client is offered a way to the store for a class that requires the given
    // package. The package on sale is changed between calls, so each one needs a new class and a
    // new look.
    const inStore = async (packageId: string) => {
      const limits = {
        restrict_booking_opts: 'package_membership',
        restrict_booking_package_ids: [packageId],
      };
      const { id: event_id } = await save(owner, newClass({ date: '2026-08-04', ...limits }));
      return (await client.get('get_booking_permissions', { event_id })).browse_purchase_pack_memb;
    };
    await owner.set('service_package', { ...sold, allow_purchase: 1 });
    assert.equal(await inStore(sold.id), 1);
    await owner.set('service_package', { ...sold, allow_purchase: 0 });
    assert.equal(await inStore(sold.id), 0);
    // Saves the package as it was read at the start, which undoes both changes.
    await owner.set('service_package', sold);
  });

  it('reads from when a class can be booked', async () => {
    // Sets how far ahead clients can book: one unit, where -1 stands for hours and a positive
    // number for that many days.
    const limit = (restrict_clients_booking_period: string) =>
      owner.set('client_area_settings', {
        restrict_clients_booking_period,
        restrict_clients_booking_period_count: 1,
      });
    const { id } = await save(owner, newClass({ date: '2026-07-06' }));
    const texts: unknown[] = [];
    // For a class on Monday 6 July at 18:00, these give one hour before (17:00 that day), 1 x 1
    // day (Sunday 5 July) and 1 x 7 days (Monday 29 June). For 30 there is just the general text,
    // since a month has no fixed length.
    for (const unit of ['-1', '1', '7', '30']) {
      await limit(unit);
      const found = (await classes('2026-07-06 00:00:00', '2026-07-06')).find((event) => event.id === id);
      // The class has to be listed with its reason although it can't be booked yet.
      assert.ok(found && 'message_disallowed_to_took' in found);
      texts.push(found.message_disallowed_to_took);
    }
    // Too late, and there is no other limit.
    await limit('');
    // The class is some 2,842 hours away, so with a minimum of 9999 it is already too late. A
    // promised opening time would be wrong here.
    await owner.set('client_area_settings', { restrict_booking_before_hours: 9999 });
    const late = (await classes('2026-07-06 00:00:00', '2026-07-06')).find((event) => event.id === id);
    assert.doesNotMatch(JSON.stringify(late), /Booking opens/);
    await owner.set('client_area_settings', { restrict_booking_before_hours: 0 });
    const from = (time: string) => `Booking opens on ${time}.`;
    assert.deepEqual(texts, [
      from('Mon 6 Jul 2026, 5:00 PM'),
      from('Sun 5 Jul 2026, 6:00 PM'),
      from('Mon 29 Jun 2026, 6:00 PM'),
      'Class is unavailable for booking due to time restrictions',
    ]);
  });

  it('can only do without approval what the business allows', async () => {
    const session = (await save(owner, newClass({ is_class: 0, date: '2026-08-05', clients: [self] }))).id;
    const event = await save(owner, newClass({ date: '2026-08-06' }));
    const session_data = { trainer_id: trainer, duration_mins: 45, date: '2026-08-07', time: '10:00' };
    // Gives a function that switches one setting of the client area on or off.
    const area = (name: string) => (value: 0 | 1) => owner.set('client_area_settings', { [name]: value });
    // Each case has a switch, the request that depends on it and the data for that request. The
    // last switch is on the class itself rather than in the settings.
    const cases: [(allow: 0 | 1) => Promise<unknown>, string, object][] = [
      [area('allow_clients_cancel_without_approval'), 'client_cancel_booked_session', { event_id: session }],
      [
        area('allow_clients_book_without_approval'),
        'client_book_session',
        { session_data, booking_options: { event_id: null } },
      ],
      [
        (class_enable_booking) => save(owner, unchangedEvent(event, { class_enable_booking })),
        'client_do_class_booking',
        { event_id: event.id },
      ],
    ];
    // The same request is sent with the switch off and then on, so nothing but the switch can
    // explain the different results. Both settings of the client area stay on afterwards, and
    // later tests cancel sessions with that.
    for (const [set, code, request] of cases) {
      await set(0);
      assert.ok((await client.set(code, request)).error, code);
      await set(1);
      assert.equal((await client.set(code, request)).success, true, code);
    }
  });

  it('can cancel a session without affecting the others in it', async () => {
    const [other = ''] = others;
    const { id } = await save(owner, newClass({ is_class: 0, date: '2026-08-10', clients: [self, other] }));
    assert.equal((await client.set('client_cancel_booked_session', { event_id: id })).success, true);
    const left = await read(owner, id);
    // The session isn't cancelled, because someone else is still in it. Only the booking of the
    // client who cancelled is gone.
    assert.deepEqual([left.cancelled, idsIn(left)], [0, [other]]);
    // The owner learns from a message that the session goes ahead, and with how many others.
    const [news] = await owner.get('messages_list', { type: 'inbox' });
    assert.match(news.body_message, /still takes place with 1 other client/);
  });

  it("doesn't get a cancelled session back with the others of its series", async () => {
    // Day 1 is Monday, so the series has sessions on 17, 24 and 31 August.
    const weekly = { repeat_type: 'weekly', repeat_days: [1], repeat_end: '2026-08-31' };
    const session = { is_class: 0, date: '2026-08-17', time: '06:00', clients: [self] };
    const { id: event_id } = await save(owner, newClass({ ...session, ...weekly }));
    // The early hour tells this series from other events in the same weeks.
    const all = async () =>
      (await between(owner, '2026-08-17', '2026-09-01')).filter(({ date }) => date.endsWith('06:00:00'));
    // The client is alone in the session of 24 August, so leaving it cancels the session itself,
    // unlike one with others in it.
    await client.set('client_cancel_booked_session', { event_id: (await all())[1]?.id });
    // The owner cancels the whole series and reinstates it. The session that the client had
    // cancelled before must stay cancelled, which gives 0, 1, 0.
    for (const uncancel of [0, 1]) await owner.set('event_cancel', { event_id, uncancel, all: 1 });
    assert.deepEqual(
      (await all()).map(({ cancelled }) => cancelled),
      [0, 1, 0],
    );
  });

  it('owes nothing more if a paid class is reinstated at another price', async () => {
    // Makes sure that there is enough credit for the round that pays from the balance. The payment
    // is deleted again at the end.
    const cash = { client_id: self, amount: 100, type: 'cash', date: '2026-03-10 10:00:00' };
    const { success: payment_id } = await owner.set('payment', cash);
    for (const mode of ['pay_with_card', 'pay_with_incredit']) {
      const start = await balance();
      const event = await save(owner, newClass());
      await client.set('client_do_class_booking', { event_id: event.id, mode });
      const booked = await balance();
      // By card, the charge of 20 and its payment cancel out. From the balance, the 20 are missing
      // afterwards.
      assert.equal((start - booked).toFixed(2), mode === 'pay_with_card' ? '0.00' : '20.00');
      const cancel = (uncancel: 0 | 1) => owner.set('event_cancel', { event_id: event.id, uncancel });
      // One price is above the 20 paid and one below, so taking the higher or the lower amount by
      // mistake would show in one of the rounds.
      for (const class_rate of [44, 5]) {
        await cancel(0);
        // The cancellation gives 20 in credit in both modes, also for a class that was paid by
        // card.
        assert.equal((await balance()).toFixed(2), (booked + 20).toFixed(2), mode);
        await save(owner, unchangedEvent(await read(owner, event.id), { class_rate }));
        await cancel(1);
        // Reinstating takes back just those 20: not 44, and not 5 either. The balance is then the
        // same as before the cancellation, so the next price starts from equal terms.
        assert.equal(await balance(), booked, mode);
      }
      await owner.remove('event', event.id);
    }
    await owner.remove('payment', payment_id);
  });

  it('keeps the paid price if a class is reconciled while cancelled', async () => {
    const start = await balance();
    const { id: event_id } = await save(owner, newClass());
    await client.set('client_do_class_booking', { event_id, mode: 'pay_with_card' });
    // The order is the point: the class is reconciled while it is cancelled, then reinstated, and
    // reconciling is undone last. The charge of 20 and the card payment must still match after
    // that, with nothing left over.
    await owner.set('event_cancel', { event_id, uncancel: 0 });
    await owner.set('finish_event_reconcile', { event_id });
    await owner.set('event_cancel', { event_id, uncancel: 1 });
    await owner.set('unreconcile_event', { event_id });
    assert.equal(await balance(), start);
    await owner.remove('event', event_id);
  });

  it('is asked before booking two classes at the same time', async () => {
    // The classes start twelve hours from now. They can still be booked, but a policy of one day
    // no longer allows cancelling, which the end of the test relies on.
    const values = {
      date: '2026-03-10',
      time: '20:00',
      class_cancellation_policy: 1,
      class_cancellation_policy_type: 'days',
    };
    const [one, two] = [await save(owner, newClass(values)), await save(owner, newClass(values))];
    const book = (event_id: string, more = {}) =>
      client.set('client_do_class_booking', { event_id, ...more });
    assert.equal((await book(one.id)).success, true);
    const again = await book(two.id);
    // The reply asks instead of booking, and PayPal orders for one or several classes have to ask
    // in the same way before any money is paid.
    assert.equal(again.doubleevent, 1);
    for (const order of [
      { type: 'class', book_class_id: two.id },
      { type: 'mutilclass', booked_classes_ids: two.id },
    ])
      assert.equal((await client.set('client_pay_pall_setup_order', order)).doubleevent, 1);
    // Sending the same booking with this flag is the client's answer that both classes are wanted.
    assert.equal((await book(two.id, { force_book: true })).success, true);
    assert.match(
      (await client.set('client_cancel_class_booking', { event_id: one.id })).error,
      /1 day\(s\) cancellation policy$/,
    );
  });

  it('sees the name of the other class as text, even right-to-left', async () => {
    const values = { date: '2026-03-11', time: '20:00' };
    // A Hebrew name runs from right to left. Without the bdi element around it, the browser could
    // mix up the order of the name and the date that follows.
    const other = await save(owner, newClass({ ...values, description: 'יוגה' }));
    const { id } = await save(owner, newClass(values));
    await client.set('client_do_class_booking', { event_id: other.id });
    // Without the flag that forces a booking, this just returns the question, so the second class
    // stays unbooked.
    const { doubleevent_message } = await client.set('client_do_class_booking', { event_id: id });
    assert.match(doubleevent_message, /<b><bdi>יוגה<\/bdi>, Wed 11 Mar 2026, 8:00 PM\.<\/b>/);
    for (const event of [id, other.id]) await owner.remove('event', event);
  });

  it('joins the waiting list of a full class, and gets a spot', async () => {
    const [other = ''] = others;
    const { id } = await save(owner, newClass({ clients: [other], class_max_number: 1 }));
    // A full class can't be booked directly, but the permissions below say that the client may
    // join its waiting list.
    assert.ok((await client.set('client_do_class_booking', { event_id: id })).error);
    const { class_details } = await client.get('get_booking_permissions', { event_id: id });
    assert.deepEqual([class_details.is_full_class, class_details.waiting_list_join_enabled], [1, 1]);
    // Gives the text that the client has to agree to before joining, under the given rule for
    // payments. The last rule of the loop below is also the one that later tests expect.
    const condition = async (signup_class_pay_options: string) => {
      await owner.set('client_area_settings', { signup_class_pay_options });
      const permission = await client.get('get_booking_permissions', { event_id: id });
      return permission.waiting_list_join_confirmation_condition;
    };
    // They have an unlimited package.
    for (const rule of ['force_credits', 'optional_payment']) assert.equal(await condition(rule), '');
    // The second request comes from another phone.
    for (let phone = 1; phone <= 2; phone++)
      assert.ok((await client.set('client_join_waiting_list', { event_id: id })).success);
    // Joining twice succeeds both times, yet the client is on the list just once.
    assert.equal((await read(owner, id)).in_waiting_list_count, 1);
    await owner.set('clients_event', { event_id: id, client_ids: [] });
    assert.deepEqual(idsIn(await read(owner, id)), [self]);
    // A client with an outdated page isn't told that the list was left or closed.
    for (const code of ['client_leave_waiting_list', 'client_join_waiting_list'])
      assert.match((await client.set(code, { event_id: id })).error, /a spot/);
  });

  it('uses unlimited credits first for a spot from the waiting list', async () => {
    const [other = ''] = others;
    const client_id = (await owner.set('client', { first: 'Wait', last: 'Ing', status: 'active' })).new_client
      .id;
    // Takes the first three packages on sale in their order. The checks at the end depend on that
    // order only for the names they compare.
    const [last, five, unlimited]: { id: string; name: string }[] = await owner.get('services_packages');
    const terms = { count_sessions: 0, term_count: 4, term_period: '7' };
    // Sells the package to the client, then lets them wait for a class and get its spot. Returns
    // whether they got it and the name of the package used. Packages from earlier calls stay with
    // the client, so the calls have to run in this order.
    const paidWith = async (package_id: string | undefined, count_classes: number, owing = 0) => {
      const custom_fields = { ...terms, count_classes, owing };
      const sale = { client_id, package_id, start_date: '2026-03-09', renew: owing > 0, custom_fields };
      assert.equal((await owner.set('assign_package', sale)).error, undefined);
      // Paying the price at once leaves no debt that could influence which package is chosen.
      if (owing)
        await owner.set('payment', { client_id, amount: owing, type: 'cash', date: '2026-03-10 10:00:00' });
      const { id } = await save(owner, newClass({ clients: [other], class_max_number: 1 }));
      await owner.set('manage_waiting_list', { class_id: id, mode: 'add_client', client_id });
      await owner.set('clients_event', { event_id: id, client_ids: [] });
      const [place] = (await read(owner, id)).event_clients;
      await owner.remove('event', id);
      return [place?.client_id === client_id, place?.client_package_name];
    };
    // The only credit would start a renewal for 90, so the client gets the spot without using a
    // package, and the name is empty.
    assert.deepEqual(await paidWith(last?.id, 1, 90), [true, '']);
    // Now there is a package with five credits and no renewal, which is preferred to the one with
    // the last credit.
    assert.deepEqual(await paidWith(five?.id, 5), [true, five?.name]);
    // A count of -1 makes the package unlimited. It goes before the one that has five credits,
    // which can run out.
    assert.deepEqual(await paidWith(unlimited?.id, -1), [true, unlimited?.name]);
  });

  it('reads about the renewal before joining a waiting list with a last credit', async () => {
    const [other = ''] = others;
    await owner.set('service_package', { name: 'Last', total_cost: 90, count_sessions: 0, count_classes: 1 });
    const packages: { id: string; name: string }[] = await owner.get('services_packages');
    const package_id = packages.find(({ name }) => name === 'Last')?.id;
    const custom_fields = { package_name: 'Last', count_classes: 1, count_sessions: 0, owing: 90 };
    const sale = { client_id: self, package_id, start_date: '2026-03-09', renew: true, custom_fields };
    assert.equal((await owner.set('assign_package', sale)).error, undefined);
    // The class accepts nothing but this package. The spot then has to be paid with its last
    // credit, and the renewal can't be avoided.
    const limits = {
      date: '2026-07-30',
      restrict_booking_opts: 'package_membership',
      restrict_booking_package_ids: [package_id],
    };
    const { id } = await save(owner, newClass({ ...limits, clients: [other], class_max_number: 1 }));
    // The text and the notices come from the same reply. Joining sends the notices back as proof
    // that the renewal was read.
    const { seen, waiting_list_join_confirmation_condition: condition } = await client.get(
      'get_booking_permissions',
      { event_id: id },
    );
    assert.match(condition, /^1 credit from Last if you get a spot\. .*will then renew, and <b>\$90\.00/);
    // Without the notices any error will do, as long as there is one. The client isn't on the list
    // after this.
    assert.match((await client.set('client_join_waiting_list', { event_id: id, seen: [] })).error, /./);
    assert.equal((await client.set('client_join_waiting_list', { event_id: id, seen })).success, true);
    await owner.set('clients_event', { event_id: id, client_ids: [] });
    assert.deepEqual(idsIn(await read(owner, id)), [self]);
    const holdings: { name: string; count_classes_leave: number }[] = await owner.get('client_packages', {
      client_id: self,
      mode: 'active',
    });
    // The single credit went to the class, 1 - 1 = 0, and the renewal brought a new one. A count
    // of 1 therefore means that the package did renew.
    assert.equal(holdings.find(({ name }) => name === 'Last')?.count_classes_leave, 1);
    await owner.remove('event', id);
  });

  it('reads which package a full class requires before joining its waiting list', async () => {
    await owner.set('service_package', {
      name: 'Elite',
      total_cost: 90,
      count_sessions: 0,
      count_classes: 1,
    });
    const packages: { id: string; name: string }[] = await owner.get('services_packages');
    const elite = packages.find(({ name }) => name === 'Elite')?.id;
    // The class requires a package that was only just created, so the client can't have it yet.
    const limits = { restrict_booking_opts: 'package_membership', restrict_booking_package_ids: [elite] };
    const { id } = await save(
      owner,
      newClass({ ...limits, clients: others.slice(0, 1), class_max_number: 1 }),
    );
    const condition = async () =>
      (await client.get('get_booking_permissions', { event_id: id }))
        .waiting_list_join_confirmation_condition;
    assert.equal(await condition(), 'This can only be booked with: Elite');
    // The class still requires the package after it was deleted. The text can't name something to
    // buy any more and says so.
    await owner.remove('service_package', elite);
    assert.match(await condition(), /is no longer sold/);
    await owner.remove('event', id);
  });

  it("gets no spot in a class they can't book, and can always leave the list", async () => {
    const [other = '', next = ''] = others;
    const values = { date: '2026-07-09', clients: [other], class_max_number: 1 };
    const area = (changes: object) => owner.set('client_area_settings', changes);
    // The values that reopen everything which the cases below close. They are set again after each
    // case.
    const limits = { restrict_booking_before_hours: 0, enable_class_booking: 1, disable_waiting_list: 0 };
    // Each way of closing is paired with a name that a failed check reports. The last one acts on
    // the class, the others on settings for all classes.
    const closings: [string, (event: Event) => Promise<unknown>][] = [
      ['too late', () => area({ restrict_booking_before_hours: 9999 })],
      ['no bookings', () => area({ enable_class_booking: 0 })],
      ['no waiting lists', () => area({ disable_waiting_list: 1 })],
      [
        'not online',
        (event) => save(owner, unchangedEvent(event, { class_max_number: 1, class_enable_booking: 0 })),
      ],
    ];
    for (const [name, close] of closings) {
      const event = await save(owner, newClass(values));
      const isListed = async () =>
        (await classes('2026-07-09 00:00:00', '2026-07-09')).some(({ id }) => id === event.id);
      // The client joins while the class is still open. After it is closed, joining would be
      // refused and there would be nobody to move up.
      await client.set('client_join_waiting_list', { event_id: event.id });
      await close(event);
      await owner.set('clients_event', { event_id: event.id, client_ids: [] });
      const { event_clients, in_waiting_list_count } = await read(owner, event.id);
      // Nobody is booked, the client keeps waiting, and the class still appears in the client's
      // list. Without that last point they couldn't find it to leave.
      assert.deepEqual([event_clients.length, in_waiting_list_count, await isListed()], [0, 1, true], name);
      await client.set('client_leave_waiting_list', { event_id: event.id });
      assert.equal((await read(owner, event.id)).in_waiting_list_count, 0, name);
      await area(limits);
      await owner.remove('event', event.id);
    }

    // A client with another class at that time is skipped if that isn't allowed.
    const event = await save(owner, newClass(values));
    await client.set('client_join_waiting_list', { event_id: event.id });
    await owner.set('manage_waiting_list', { class_id: event.id, mode: 'add_client', client_id: next });
    // This class starts half an hour into the other one, so the first client on the list would
    // have two at the same time.
    const booked = await save(owner, newClass({ date: '2026-07-09', time: '18:30', clients: [self] }));
    // Switched off only now, so that it affects the choice of who moves up.
    await area({ book_multiple_classes: 0 });
    await owner.set('clients_event', { event_id: event.id, client_ids: [] });
    const after = await read(owner, event.id);
    // The spot goes to the second on the list. The first isn't dropped for being busy and remains
    // as the 1 who waits.
    assert.deepEqual([idsIn(after), after.in_waiting_list_count], [[next], 1]);
    // Leaving and trying to join again shows that the same rule applies to new entries on the
    // list.
    await client.set('client_leave_waiting_list', { event_id: event.id });
    assert.match(
      (await client.set('client_join_waiting_list', { event_id: event.id })).error,
      /another class/,
    );
    await area({ book_multiple_classes: 1 });
    for (const { id } of [event, booked]) await owner.remove('event', id);
  });

  it("doesn't get a spot whose price has risen since joining the list", async () => {
    const [other = ''] = others;
    await owner.set('client_area_settings', { signup_class_pay_options: 'force_payments' });
    const start = await balance();
    // The class costs 20 when the client joins. The first case lowers that to 15 and the second
    // raises it to 35. In the third it is free to book at first, so asking for the 20 afterwards
    // is a rise from nothing.
    const cases = [
      ['payment_only', 15],
      ['payment_only', 35],
      ['no_payment_free', 20],
    ] as const;
    for (const [restrict_booking_opts, class_rate] of cases) {
      const event = await save(
        owner,
        newClass({ date: '2026-07-31', restrict_booking_opts, clients: [other], class_max_number: 1 }),
      );
      await client.set('client_join_waiting_list', { event_id: event.id });
      // After the change the class takes only money in all cases, whatever it was when the client
      // joined.
      const paid = { restrict_booking_opts: 'payment_only', class_rate };
      await save(owner, unchangedEvent(event, { class_max_number: 1, ...paid }));
      await owner.set('clients_event', { event_id: event.id, client_ids: [] });
      assert.deepEqual(idsIn(await read(owner, event.id)), class_rate === 15 ? [self] : []);
      const failed = await owner.get('clients_for_waiting_list_failed', { event_id: event.id });
      // Whoever is passed over because of the price is put on the list of failed attempts, where
      // the owner can see it.
      assert.equal(failed.length, class_rate === 15 ? 0 : 1);
      await owner.remove('event', event.id);
    }
    assert.equal(await balance(), start);
    await owner.set('client_area_settings', { signup_class_pay_options: 'optional_payment' });
  });

  it('can pay for a class that only takes money, even if others require credits', async () => {
    const ruleIs = (rule: string) => owner.set('client_area_settings', { signup_class_pay_options: rule });
    await ruleIs('force_credits');
    const pay = async (restrict_booking_opts: string) => {
      const { id } = await save(owner, newClass({ date: '2026-09-30', restrict_booking_opts }));
      return client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
    };
    // Paying by card is refused for an ordinary class while credits are required. The next class
    // has a rule of its own, which goes before the general one.
    assert.ok((await pay('none')).error);
    assert.ok((await pay('payment_only')).success);
    await ruleIs('optional_payment');
  });

  it('sees no price for a class that is free to book', async () => {
    const free = { date: '2026-08-13', class_rate: 20, restrict_booking_opts: 'no_payment_free' };
    const { id } = await save(owner, newClass(free));
    const [offered] = await classes('2026-08-13', '2026-08-13');
    const { event_cost } = await client.get('get_booking_permissions', { event_id: id });
    // The client sees 0 both in the list and when booking. The owner still reads the price of 20,
    // so it is hidden from the client and not lost.
    assert.deepEqual([offered?.class_rate, event_cost], [0, 0]);
    assert.equal((await read(owner, id)).class_rate, 20);
  });

  it('sees what they paid, also after the price has changed', async () => {
    const day = '2026-08-14';
    const { id } = await save(owner, newClass({ date: day, class_rate: 20 }));
    await client.set('client_do_class_booking', { event_id: id, mode: 'pay_with_card' });
    // One price is lower than the 20 paid and one is higher. The booked class shows 20 after both
    // changes.
    for (const class_rate of [5, 44]) {
      await save(owner, unchangedEvent(await read(owner, id), { class_rate }));
      const [booked] = await classes(day, day);
      assert.deepEqual([booked?.id, booked?.class_rate], [id, 20]);
    }
    await owner.remove('event', id);
  });

  it('sees the notes for clients, and what sessions cost', async () => {
    const notes = 'Bring <b>mats</b>';
    // Two kinds of notes are set: one for clients, which must arrive with its markup intact, and a
    // private one that may not appear anywhere in the reply.
    const { id } = await save(owner, newClass({ date: '2026-08-12', notes, reconcile_private_notes: 'VIP' }));
    await save(owner, newClass({ is_class: 0, date: '2026-08-12', clients: [self] }));
    await owner.set('client_area_settings', { hide_schedule_rate: 1 });
    const [offered] = await classes('2026-08-12', '2026-08-12');
    assert.deepEqual([offered?.id, offered?.notes, offered?.calendar_hide_prices], [id, notes, 1]);
    assert.ok(!JSON.stringify(offered).includes('VIP'));
    const request = { trainer_ids: [], from: '2026-08-12', to: '2026-08-12' };
    const [session]: Event[] = Object.values(await client.get('clients_dashboard_events_upcoming', request));
    // Hiding prices applies to the schedule of classes. The client's own session on the same day
    // keeps its price, so the flag is 0 there.
    assert.equal(session?.calendar_hide_prices, 0);
    await owner.set('client_area_settings', { hide_schedule_rate: 0 });
  });

  it("can't cancel a booking that has been reconciled", async () => {
    const { id } = await save(owner, newClass({ is_class: 0, date: '2026-07-17', clients: [self] }));
    // This id belongs to the client's place in the event and isn't the client's own id.
    // Reconciling expects the former.
    const [{ id: cid }] = (await owner.get('reconcile_event_data', { event_id: id })).event_clients;
    const settled = { cid, eid: id, reconcile_attendance: 'attended', amount: 20 };
    assert.equal((await owner.set('reconcile_event_client', settled)).success, true);
    assert.match((await client.set('client_cancel_booked_session', { event_id: id })).error, /settled/);
    assert.equal((await read(owner, id)).cancelled, 0);
  });

  it("can't cancel a class for others, nor a session without approval", async () => {
    const codes = ['client_cancel_booked_session', 'client_cancel_class_booking'] as const;
    // The index doubles as the kind of event, turned round: the request for sessions gets a class
    // (1 - 0 = 1), and the one for classes gets a session (1 - 1 = 0). Neither may get around the
    // rules of the other.
    for (const [is_class, code] of codes.entries()) {
      const { id } = await save(
        owner,
        newClass({ is_class: 1 - is_class, date: '2026-07-18', clients: [self] }),
      );
      assert.match((await client.set(code, { event_id: id })).error, /not allowed/);
      const { cancelled, event_clients } = await read(owner, id);
      // Still not cancelled and with the one client booked, so the refused request has changed
      // nothing.
      assert.deepEqual([cancelled, event_clients.length], [0, 1]);
    }
  });

  it('is offered a class with the next ones of its series, not those before it', async () => {
    // Day 3 is Wednesday, which gives classes on 2, 9, 16 and 23 September.
    const weekly = { repeat_type: 'weekly', repeat_days: [3], repeat_end: '2026-09-23' };
    await save(owner, newClass({ ...weekly, date: '2026-09-02' }));
    // The client picks the second class of the series. The offer starts with that one and leaves
    // out 2 September.
    const [tapped] = await classes('2026-09-09', '2026-09-09');
    const offered: { event: Event }[] = await client.get('get_recurring_booking_permissions', {
      class_id: tapped?.id,
    });
    assert.deepEqual(
      offered.map(({ event }) => event.date.slice(0, 10)),
      ['2026-09-09', '2026-09-16', '2026-09-23'],
    );
  });

  it('books all of several classes by card, or none', async () => {
    const start = await balance();
    // The second class has one spot, and it is taken. The first could be booked on its own.
    const [one, two] = [
      await save(owner, newClass({ date: '2026-07-21' })),
      await save(owner, newClass({ date: '2026-07-22', class_max_number: 1, clients: others.slice(0, 1) })),
    ];
    const book = (...ids: string[]) => client.set('multi_booking_pay', { classes_ids: ids.join(',') });
    assert.ok((await book(one.id, two.id)).error);
    // One full class stops the whole request, so the first class has no booking either.
    assert.deepEqual(idsIn(await read(owner, one.id)), []);
    await owner.set('clients_event', { event_id: two.id, client_ids: [] });
    assert.equal((await book(one.id, two.id)).success, true);
    // Two classes were charged and paid by card, 2 x 20 each way, so the balance is unchanged.
    assert.equal(await balance(), start);
  });

  it("can't pay for two classes at the same time if that isn't allowed", async () => {
    await setPaypal(owner);
    await owner.set('client_area_settings', { book_multiple_classes: 0, clientpay_onceoff_allowed: 1 });
    const at = async (time: string) => (await save(owner, newClass({ date: '2026-07-23', time }))).id;
    // The class at 7:30 overlaps the one at 7:00. The one at 7:45 doesn't, as the first is over by
    // then.
    const [one, during, after] = [await at('07:00'), await at('07:30'), await at('07:45')];
    const order = async (...ids: string[]) => {
      const request = { type: 'mutilclass', booked_classes_ids: ids.join(',') };
      const { amount, error } = await client.set('client_pay_pall_setup_order', request);
      // Gives the amount to pay, or the reason if no order was made, so that both can be checked
      // in one line.
      return amount ?? error;
    };
    assert.match(await order(during, one), /at the same time/);
    // Two classes that follow each other without a gap are allowed, also when the later one is
    // named first. Together they cost 2 x 20 = 40.
    assert.equal(await order(after, one), 40);
    await owner.set('client_area_settings', { book_multiple_classes: 1, clientpay_onceoff_allowed: 0 });
    await setPaypal(owner, 0);
  });

  it('can only pay with PayPal if the business wants that', async () => {
    await owner.set('client_area_settings', { clientpay_onceoff_allowed: true });
    const { id } = await save(owner, newClass({ date: '2026-07-27', restrict_booking_opts: 'payment_only' }));
    // Two requests that pay with PayPal and two that pay by card. An order alone doesn't book
    // anything, so all four can be tried on the same class.
    const attempts: [string, object][] = [
      ['client_pay_pall_setup_order', { type: 'class', book_class_id: id }],
      ['client_pay_pall_setup_order', { type: 'mutilclass', booked_classes_ids: id }],
      ['client_do_class_booking', { event_id: id, mode: 'pay_with_card' }],
      ['multi_booking_pay', { classes_ids: id }],
    ];
    const ways = async () => {
      const permission = await client.get('get_booking_permissions', { event_id: id });
      return [Boolean(permission.payment.paypalform), Boolean(permission.way_payment.allow_payment)];
    };
    await setPaypal(owner);
    // With PayPal set up, it is the only way offered: the PayPal form is there and the card isn't.
    assert.deepEqual(await ways(), [true, false]);
    const errors = [];
    for (const [code, request] of attempts) errors.push((await client.set(code, request)).error);
    const byCard = "This booking can't be paid by card.";
    // The requests follow the same rule as the page, so a card payment is refused even if it is
    // sent without being offered.
    assert.deepEqual(errors, [undefined, undefined, byCard, byCard]);
    await setPaypal(owner, 0);
    assert.deepEqual(await ways(), [false, true]);
    // The setting itself is still on, but without a PayPal account the client gets an empty value
    // and can pay by card again.
    assert.equal((await client.get('client_check_settings')).mywebsite.clientpay_onceoff_allowed, '');
    assert.equal((await client.set('multi_booking_pay', { classes_ids: id })).success, true);
  });

  it('books with PayPal, and gets the money as credit when cancelling', async () => {
    await setPaypal(owner);
    await owner.set('client_area_settings', { clientpay_onceoff_allowed: true });
    const start = await balance();
    const { id } = await save(owner, newClass({ date: '2026-07-28' }));
    const order = await client.set('client_pay_pall_setup_order', { type: 'class', book_class_id: id });
    assert.equal(order.amount, 20);
    // The test service plays the part of PayPal at this address. The order number connects the
    // payment with the class.
    const page = `${service.url}/paypal/cgi-bin/webscr?item_number=${order.order_id}`;
    const body = new URLSearchParams({ order: order.order_id, amount: '20', confirmed: 'now' });
    await fetch(page, { method: 'POST', body });
    // Making the order didn't book the class; the confirmed payment does. The 20 paid cover the 20
    // charged, so the balance stays the same.
    assert.deepEqual(idsIn(await read(owner, id)), [self]);
    assert.equal(await balance(), start);
    await client.set('client_cancel_class_booking', { event_id: id });
    // Unlike a card payment, this money isn't sent back when the client cancels. It stays as 20 in
    // credit.
    assert.equal((await balance()).toFixed(2), (start + 20).toFixed(2));
  });

  it('is told if PayPal was paid for a class that has since changed', async () => {
    // Each entry changes the class after the order was made and names the text that the client
    // should then read. PayPal is still switched on from the test before.
    const changes: [RegExp, (event: Event) => Promise<unknown>][] = [
      [/has been cancelled/, ({ id }) => owner.set('event_cancel', { event_id: id, uncancel: 0 })],
      [/price has changed/, (event) => save(owner, unchangedEvent(event, { class_rate: 35 }))],
      [
        /booked out\. The money/,
        (event) => save(owner, unchangedEvent(event, { class_max_number: 1, clients: others.slice(0, 1) })),
      ],
    ];
    for (const [problem, change] of changes) {
      const start = await balance();
      const event = await save(owner, newClass({ date: '2026-07-29' }));
      const ask = { type: 'class', book_class_id: event.id };
      // The order comes first, at a price of 20. The class changes next, and the payment of those
      // 20 arrives last.
      const { order_id } = await client.set('client_pay_pall_setup_order', ask);
      await change(event);
      const body = new URLSearchParams({ order: order_id, amount: '20', confirmed: 'now' });
      await fetch(`${service.url}/paypal/cgi-bin/webscr?item_number=${order_id}`, { method: 'POST', body });
      // Asked twice, as a page may check more than once. The problem has to be reported again the
      // second time.
      for (let time = 0; time < 2; time++)
        assert.match((await client.set('client_pay_pall_check_pay', { order_id })).problem, problem);
      assert.ok(!idsIn(await read(owner, event.id)).includes(self));
      // The payment isn't lost although there is no booking for it: the client has 20 more in
      // credit.
      assert.equal((await balance()).toFixed(2), (start + 20).toFixed(2));
    }
  });
});
