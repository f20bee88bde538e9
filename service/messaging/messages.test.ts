/*
 * Runs the messaging features from end to end: a real service is started once, and an owner and a
 * client talk to it through its requests. The tests share that service and run in order, so
 * messages, prices and preferences set by one are still there for the next. Most steps send
 * something and then read the first row of an inbox, which has to be the newest message. Session
 * requests go through `ask`, `answer` and an event that carries the id of the request. Where a
 * count matters, it's compared with one taken just before.
 */
import assert from 'node:assert/strict';
import { after, before, describe, it } from 'node:test';
import { read, save } from '../testing/events.ts';
import { openService, trainerWith } from '../testing/service.ts';
import type { Reply, Visitor } from '../testing/service.ts';

/**
 * The fields of a listed message that the tests read. The replies aren't checked against it, so a
 * missing field shows up as `undefined` in an assertion.
 */
interface Row {
  readonly message_id: string;
  readonly message_type: string;
  readonly client_id: string;
  readonly client_first: string;
  readonly body_message: string;
  readonly is_read: 0 | 1;
  /**
   * Seconds since 1970, not milliseconds. The test of time zones divides by 1000 for this reason.
   */
  readonly timestamp: number;
  readonly request_status?: string;
  readonly request_is_to_book?: 0 | 1;
}

describe('messages', () => {
  let running: Awaited<ReturnType<typeof openService>>;
  let owner: Visitor;
  let client: Visitor;
  // The id of the signed-in client, by which the owner's requests refer to them.
  let self: string;
  // Loaded once before the tests, so a client who is added by a test isn't in it.
  let clients: readonly { readonly id: string; readonly email: string; readonly phone1: string }[];

  before(async () => {
    // The clock stands still at 8:00 on 10 March 2026, as months count from 0. The sessions
    // requested for July 2026 therefore stay in the future whenever the tests run. Messages sent
    // by the tests also share one time, so their order in a list can't come from the time alone.
    running = await openService({ now: () => new Date(2026, 2, 10, 8) });
    owner = await running.visitor.signIn('owner@example.com');
    client = await running.visitor.signIn('client@example.com');
    self = (await client.get('user_logined')).client_id;
    clients = await owner.get('clients');
  });
  after(() => running.close());

  const list = (visitor: Visitor, type: 'inbox' | 'sent', more = {}): Promise<Row[]> =>
    visitor.get('messages_list', { type, ...more });
  // Opening a message as its recipient also marks it as read, which the test of unread messages
  // relies on.
  const open = async (visitor: Visitor, { message_id, message_type }: Row) =>
    visitor.get('get_one_message', { id: message_id, type: message_type });
  // Requests a session as the client and returns the row that the owner sees for it. By default
  // it's for an hour with the owner on 16 July 2026; `more` replaces single fields, such as the
  // trainer or the date.
  const ask = async (time: string, more: object = {}) => {
    const trainer_id = (await owner.get('trainers')).find((one: { is_owner: 1 }) => one.is_owner)?.id;
    const request = {
      trainer_id,
      duration: 60,
      date: '2026-07-16',
      time,
      description: 'Early, <b>please</b>',
      ...more,
    };
    assert.equal((await client.set('client_session_request', { request })).success, true);
    // The first row is taken to be the new request, so nothing else may be sent to the business at
    // the same moment.
    const [row] = await list(owner, 'inbox');
    assert.ok(row);
    return row;
  };
  // Answers the message in `row` through the same request that sends an email. The decision, and
  // the new time if there is one, come in `more`, which is spread last and can replace the other
  // fields.
  const answer = (row: Row, more: object, by = owner) =>
    by.set('send_email', {
      mode: 'pts',
      subject: 'Your session',
      text: '<p>Fine</p>',
      clients: row.client_id,
      message_answer_id: row.message_id,
      ...more,
    });
  // Everything sent so far, as one page of text. It's never emptied here, so tests look for words
  // of their own or compare counts.
  const outbox = async () => (await fetch(`${running.url}/outbox`)).text();

  it('are listed page by page, and can be searched and filtered by client', async () => {
    const all: Row[] = [];
    // Loads pages until one comes back empty. Emails and text messages each have their own
    // position in the list, so the last id of both kinds so far is passed on; it's `undefined` as
    // long as none of that kind was listed.
    for (let page = await list(owner, 'sent'); page.length;) {
      all.push(...page);
      const last = (isSms: boolean) =>
        all.findLast(({ message_type }) => (message_type === 'sms') === isSms)?.message_id;
      page = await list(owner, 'sent', { last_message_id: last(false), last_sms_id: last(true) });
    }
    assert.ok(all.length > 40);
    // A position that was off by one would list a message twice, and the set would then be smaller
    // than the list.
    assert.equal(new Set(all.map(({ message_id }) => message_id)).size, all.length);
    // The odd capitals check that the search ignores case.
    const found = await list(owner, 'sent', { query: 'thirty SEC' });
    assert.deepEqual(
      found.map(({ client_first }) => client_first),
      ['Margaret'],
    );
    // The end of a tag is in the markup but not in the text that people read, so it must not be
    // found.
    assert.deepEqual(await list(owner, 'sent', { query: 'strong>' }), []);
    const mine = await list(owner, 'inbox', { client_id: self });
    // More than one row is required because `every` is also true for an empty list.
    assert.ok(mine.length > 1 && mine.every(({ client_id }) => client_id === self));
  });

  it('can be searched quickly, whatever they contain', async () => {
    // 90,000 opening brackets that are never closed. If each one started a search to the end of
    // the text, the work would grow with the square of the length.
    const text = `${'<'.repeat(90_000)} zebra`;
    for (let count = 0; count < 20; count++)
      await owner.set('send_email', { subject: 'Odd', text, clients: [self] });
    // Started after the messages were sent, so that the limit applies to the search alone.
    const start = performance.now();
    assert.equal((await list(owner, 'sent', { query: 'zebra' })).length, 20);
    // A search that looks for the end of each tag takes a minute.
    assert.ok(performance.now() - start < 10_000);
  });

  it('are listed with their first words, even if they begin with a picture', async () => {
    // The address of the picture is over 1000 characters long, so a preview cut from the raw
    // markup would end before the first word.
    const text = `<p><img src="https://example.com/${'a'.repeat(1000)}"></p><p>Only &lt; 3 km</p>`;
    await owner.set('send_email', { subject: 'Run', text, clients: [self] });
    assert.equal((await list(client, 'inbox'))[0]?.body_message, 'Only &lt; 3 km');
  });

  it('repeat only the message that they answer', async () => {
    // Answers the newest message in the inbox of whoever writes, so each call continues the
    // conversation from the other side.
    const reply = async (by: Visitor, text: string) => {
      const [row] = await list(by, 'inbox');
      await by.set('send_email', { subject: 'Hi', text, clients: self, message_answer_id: row?.message_id });
    };
    await client.set('send_email', { subject: 'Hi', text: 'Is it on?' });
    await reply(owner, '<p>Yes</p>');
    await reply(client, '<p>Great</p>');
    const [latest] = await list(owner, 'inbox');
    // The owner's "Yes" was itself an answer to "Is it on?". That first question must not come
    // along, or each reply would repeat the whole conversation.
    assert.equal(latest?.body_message, 'Hi. Great  In reply to: Yes');
    // The emoji is one character but takes two units in a string: 199 letters and the emoji are
    // 200 characters and 201 units. A quote cut after 200 units would end in half an emoji,
    // whereas this one has to end with all of it and without " and more".
    const start = `${'a'.repeat(199)}🏋`;
    await client.set('send_email', { subject: 'Hi', text: `${start} and more` });
    await reply(owner, '<p>Yes</p>');
    assert.ok((await list(client, 'inbox'))[0]?.body_message.endsWith(start));
  });

  it('let a client accept a suggested time, which is then approved once', async () => {
    const asked = await ask('09:00');
    const details = await open(owner, asked);
    assert.match(details.subject, /^Session request: .* with Sofia Marlowe, .*9:00 AM$/);
    // The description was typed as plain text, so its tags are shown as characters and don't
    // become markup.
    assert.equal(details.body_message, 'Early, &lt;b&gt;please&lt;/b&gt;');
    assert.deepEqual([details.request_date, details.request_duration], ['2026-07-16 09:00:00', 60]);

    const suggestion = { request: 'suggest', date: '17/07/2026', time: '1:15 pm' };
    // A suggestion without a time is refused. So is the next one, as July 2025 is before the fixed
    // clock. Neither may count as an answer, since the complete suggestion is still accepted after
    // them.
    assert.ok((await answer(asked, { ...suggestion, time: '' })).error);
    assert.match((await answer(asked, { ...suggestion, date: '17/07/2025' })).error, /time in the future/);
    assert.equal((await answer(asked, suggestion)).success, true);
    assert.equal((await open(owner, asked)).request_status, '3');
    // The same answer again is taken as a repeated request and succeeds. A different time, or
    // another decision by a colleague, is refused.
    assert.equal((await answer(asked, suggestion)).success, true);
    assert.match((await answer(asked, { ...suggestion, time: '2:00 pm' })).error, /already been answered/);
    const manager = await running.visitor.signIn('manager@example.com');
    assert.match((await answer(asked, { request: 'approve' }, manager)).error, /already been answered/);
    assert.match(await outbox(), /Other time suggested: Fri 17 Jul 2026, 1:15 PM/);

    // The suggestion reaches the client as a message with a request of its own, which holds the
    // new time in place of the 9:00 that was asked for.
    const [suggested] = await list(client, 'inbox');
    assert.ok(suggested);
    assert.equal((await open(client, suggested)).request_date, '2026-07-17 13:15:00');
    const acceptance = {
      mode: 'clients',
      subject: '',
      text: '<p>Yes!</p>',
      message_answer_id: suggested.message_id,
    };
    assert.equal((await client.set('send_email', acceptance)).success, true);
    // Accepting sends a new request back to the business, with the suggested time. This one is
    // approved and booked below, not the first.
    const [agreed] = await list(owner, 'inbox');
    assert.ok(agreed);
    assert.equal((await open(owner, agreed)).request_date, '2026-07-17 13:15:00');
    // A second reply to a suggestion that was already accepted is an ordinary message. If it
    // carried a request too, the same session could be approved twice.
    await client.set('send_email', { ...acceptance, text: 'May I bring a friend?' });
    assert.equal((await list(owner, 'inbox'))[0]?.request_status, undefined);

    const before = (await list(client, 'inbox')).length;
    // The first reply from the service was lost.
    const approve = () => answer(agreed, { request: 'approve' });
    for (const { success } of [await approve(), await approve()]) assert.equal(success, true);
    // Two approvals add one message. The list holds at most 20 rows, so the expected length stops
    // there: 7 becomes 8, but 20 stays 20.
    assert.equal((await list(client, 'inbox')).length, Math.min(before + 1, 20));

    // The session can be booked from here until it's in the calendar.
    const isBooked = async () => (await open(owner, agreed)).request_is_booked;
    const book = (client_id: string | undefined) =>
      owner.set('event', {
        date: '2026-07-17',
        time: '14:00',
        duration_mins: 60,
        cost: 80,
        clients: [client_id],
        session_request_id: agreed.message_id,
      });
    // An event for another client is saved even with the id of this request, but `linkRequest`
    // ignores it because the client isn't the one who asked. The request stays open.
    assert.ok((await book(clients.find(({ id }) => id !== self)?.id)).new_ids);
    assert.equal(await isBooked(), 0);
    assert.ok((await book(self)).new_ids);
    assert.equal(await isBooked(), 1);
    // The request has its `session_id` by now, so a second event for the same client is refused.
    // Events report this in `errors`, messages in `error`.
    assert.match((await book(self)).errors, /already been booked/);
  });

  it('can still decline an approved session until it is booked', async () => {
    const asked = await ask('16:00');
    const book = () =>
      owner.set('event', {
        date: '2026-07-16',
        time: '16:00',
        duration_mins: 60,
        cost: 80,
        clients: [self],
        session_request_id: asked.message_id,
      });
    await answer(asked, { request: 'approve' });
    // An approval isn't final until a session is linked. After this the status is no longer
    // approved, which is what stops the booking below.
    assert.equal((await answer(asked, { request: 'decline' })).success, true);
    assert.match((await list(client, 'inbox'))[0]?.body_message ?? '', /was declined/);
    assert.match((await book()).errors, /no longer approved/);

    const other = await ask('17:00');
    await answer(other, { request: 'approve' });
    await owner.set('event', {
      date: '2026-07-16',
      time: '17:00',
      duration_mins: 60,
      cost: 80,
      clients: [self],
      session_request_id: other.message_id,
    });
    // Here the session was booked first, so the decision can't be changed any more.
    assert.match((await answer(other, { request: 'decline' })).error, /already been answered/);
  });

  it("pass on the client's choices for booking, and show which sessions aren't booked yet", async () => {
    const [location] = (await owner.get('eventslocations')).slice(-1);
    // Three offers with different prices: free, paid with a package and without a price, and paid
    // with a package or $85. Only the second counts as having no price, although its rate is 0
    // like that of the first.
    const template = { name: 'First look', rate: 0, duration_m: 30, location_id: location.id };
    await owner.set('service_session_template', { ...template, enable_booking: 1 });
    const byPackage = { ...template, name: 'By package', use_package_membership: 1 };
    const priced = { ...byPackage, name: 'By package or $85', rate: 85 };
    for (const one of [byPackage, priced])
      await owner.set('service_session_template', { ...one, enable_booking: 1 });
    const offers: { id: string; name: string }[] = await client.get('sessiontemplates');
    const idOf = (wanted: string) => offers.find(({ name }) => name === wanted)?.id;
    const session_type_id = idOf(template.name);
    // `ask` still sends 60 minutes, but the details below show 30, as the length comes from the
    // chosen service.
    const asked = await ask('11:00', { session_type_id });
    // Compares just the fields named here, so the reply may contain others.
    assert.partialDeepStrictEqual(await open(owner, asked), {
      request_service: 'First look',
      request_duration: 30,
      request_cost: 0,
      request_session_type_id: session_type_id,
      request_location_id: location.id,
      request_location: location.name,
    });
    const isToBook = async () => (await list(owner, 'inbox'))[0]?.request_is_to_book;
    assert.equal(await isToBook(), 0);
    // The client may have another session at that time, such as one with another trainer.
    const session = { date: '2026-07-16', time: '11:00', duration_mins: 30, cost: 0, clients: [self] };
    // Neither this event nor the one after the approval names the request. An event at the same
    // time for the same client must not be mistaken for the booking.
    await owner.set('event', session);
    await answer(asked, { request: 'approve' });
    await owner.set('event', session);
    assert.equal(await isToBook(), 1);
    // It stays free if it's booked by staff who can't see prices, although the client has a price of their own. Others
    // pay theirs.
    const blind = await trainerWith(running.visitor, ['CALENDAR_ALL_EDIT', 'HIDE_BOOKING_PRICES']);
    const booked = { ...session, session_type_id, session_request_id: asked.message_id };
    const other = clients.find(({ id }) => id !== self)?.id;
    // Both clients have a price of 42.5 of their own, and the event is sent with a cost of 0. The
    // other client didn't make the request and pays 42.5. The one who did has read that the
    // service is free, so `requestedCost` passes over their own price and the session costs 0.
    for (const [cid, cost] of [
      [other, 42.5],
      [self, 0],
    ]) {
      await owner.set('client', { cid, default_session_cost: 42.5 });
      assert.equal((await read(owner, (await save(blind, { ...booked, clients: [cid] })).id)).cost, cost);
    }
    assert.equal(await isToBook(), 0);

    // Without a service, or if it has no price, the client hasn't read one, and pays the one agreed with them, even if that was
    // after the request.
    const twoHours = await ask('14:00', { duration: 120 });
    const withCredits = await ask('16:30', { session_type_id: idOf(byPackage.name) });
    const withPrice = await ask('16:30', { date: '2026-07-20', session_type_id: idOf(priced.name) });
    // This is the only one of the three that is booked below. The others are just opened to read
    // their price.
    await answer(twoHours, { request: 'approve' });
    // Without a price of their own, the client would pay 160 for the two hours, 0 for the session
    // by package and 85 for the priced one. With an agreed price of 50, the first two change to
    // 50, but 85 stays because the client has read it.
    for (const [default_session_cost, costs] of [
      ['', [160, 0, 85]],
      [50, [50, 50, 85]],
    ]) {
      await owner.set('client', { cid: self, default_session_cost });
      const shown = [twoHours, withCredits, withPrice].map(
        async (row) => (await open(owner, row)).request_cost as number,
      );
      assert.deepEqual(await Promise.all(shown), costs);
    }
    const late = { ...session, time: '14:00', duration_mins: 120, session_request_id: twoHours.message_id };
    // The event was sent with a cost of 0 by staff who can't see prices. The 50 left by the last
    // round of the loop is used instead.
    assert.equal((await read(owner, (await save(blind, late)).id)).cost, 50);
  });

  it('stay booked if the session is moved, cancelled, removed or given to somebody else', async () => {
    const session = { date: '2026-07-17', duration_mins: 30, cost: 0, clients: [self] };
    const other = clients.find(({ id }) => id !== self)?.id;
    // Each change gets the id of a freshly booked event: it's moved, given to another client,
    // cancelled or removed. None of them may make the request bookable again.
    for (const change of [
      (eid: string) => owner.set('event', { ...session, eid, time: '18:00' }),
      (eid: string) => owner.set('event', { ...session, eid, time: '11:00', clients: [other] }),
      (event_id: string) => owner.set('event_cancel', { event_id, cancelled: 1, cancel_mode: 'current' }),
      (event_id: string) => owner.remove('event', event_id),
    ]) {
      const asked = await ask('11:00', { date: session.date });
      await answer(asked, { request: 'approve' });
      const booking = { ...session, time: '11:00', session_request_id: asked.message_id };
      const { new_ids } = await owner.set('event', booking);
      await change(new_ids);
      const [row] = await list(owner, 'inbox');
      // The first value proves that the row is the request of this round. The last argument prints
      // the code of the change, which tells which round has failed.
      assert.deepEqual(
        [row?.message_id, row?.request_is_to_book, (await open(owner, asked)).request_is_booked],
        [asked.message_id, 0, 1],
        String(change),
      );
      // Three of the changes leave an event behind. It's removed so that the next round starts
      // without it.
      if (await owner.get('event', { get_params: { event_id: new_ids } }))
        await owner.remove('event', new_ids);
    }
  });

  it('count as new until read, and stay with the recipient if the sender removes them', async () => {
    // Earlier tests have left unread messages, so the checks count from here.
    const fresh = await client.get('unread_messages');
    const email = { mode: 'pts', subject: 'Hello', text: '<p>Hello</p>', clients: [self] };
    await owner.set('send_email', email);
    assert.equal(await client.get('unread_messages'), fresh + 1);
    const [row] = await list(client, 'inbox');
    assert.ok(row);
    await open(client, row);
    assert.equal(await client.get('unread_messages'), fresh);
    assert.deepEqual((await owner.remove('pts_message', row.message_id)).result, { success: true });
    // The sender no longer lists the message, but the next check finds it with the client. Removal
    // is noted for one side and doesn't delete the message.
    assert.notEqual((await list(owner, 'sent'))[0]?.message_id, row.message_id);
    assert.equal((await list(client, 'inbox'))[0]?.message_id, row.message_id);
    const { error } = await owner.ask('get', 'get_one_message', { id: row.message_id });
    // `messageFor` checks for removal before it checks access, so the owner reads that the message
    // is gone and not that it isn't allowed.
    assert.match(String(error), /no longer exists/);
  });

  it('go to all chosen clients or none, and text messages cost a credit per part', async () => {
    const reached = clients
      .filter(({ phone1 }) => phone1)
      .slice(0, 3)
      .map(({ id }) => id);
    // Ada is created without an email address or phone number, so neither kind of message can
    // reach her.
    const { new_client } = await owner.set('client', { first: 'Ada', last: 'Test', status: 'active' });
    const ada = String(new_client.id);
    const email = { mode: 'pts', subject: 'News', text: '<p>News</p>' };
    // Splitting gives one more than the number of messages. That doesn't matter, as the result is
    // only compared with itself.
    const count = async () => (await outbox()).split('<article>').length;
    const before = await count();
    // The other three could be reached, but the error names Ada and the outbox stays as it was.
    // Nobody gets a message that has to be sent again after correcting the list.
    assert.match((await owner.set('send_email', { ...email, clients: [...reached, ada] })).error, /Ada/);
    assert.match((await owner.set('send_sms', { message: 'Hi', client_id: [ada] })).error, /Ada/);
    assert.equal(await count(), before);
    const credits = () => owner.get('sms_balances') as Promise<number>;
    const left = await credits();
    await owner.set('send_sms', { message: 'W'.repeat(161), client_id: reached });
    // 161 characters are one more than fit in a single text message, so each is sent in 2 parts: 3
    // clients × 2 parts = 6 credits.
    assert.equal(await credits(), left - 6);
    const isUnicode = { client_id: self, mode: 'sms', message: 'W'.repeat(71), unicode_enabled: true };
    await owner.set('send_message_to_client', isUnicode);
    // With Unicode a single text message holds 70 characters, so 71 need 2 parts. One client makes
    // 2 credits more, 8 in all.
    assert.equal(await credits(), left - 8);
    const tooExpensive = await owner.set('send_sms', {
      message: 'W'.repeat(612),
      client_id: clients.filter(({ phone1 }) => phone1).map(({ id }) => id),
    });
    // 612 characters are 4 parts of 153 for each client with a phone. The whole message is refused
    // before any credit is taken.
    assert.match(tooExpensive.error, /credits/);
    assert.equal(await credits(), left - 8);
  });

  it("skip clients who don't want news, and tell the sender", async () => {
    await client.set('save_communication_preferences', { email_marketing_news_promos_notifications: false });
    const other = clients.find(({ id, phone1 }) => phone1 && id !== self)?.id;
    // Returns three facts: whether sending succeeded, whether the sender was told about somebody
    // left out, and whether the client's newest message has changed.
    const write = async (ids: readonly (string | undefined)[]) => {
      const before = (await list(client, 'inbox'))[0]?.message_id;
      const email = { mode: 'pts', subject: 'News', text: '<p>News</p>', clients: ids };
      const { success, not_told = '' } = await owner.set('send_email', email);
      return [success, not_told !== '', (await list(client, 'inbox'))[0]?.message_id !== before];
    };
    assert.deepEqual(await write([self, other]), [true, true, false]);
    // Written to this client alone, the same message arrives in spite of the preference, and there
    // is nothing to tell the sender.
    assert.deepEqual(await write([self]), [true, false, true]);
    // One client was removed after being chosen.
    assert.deepEqual(await write([other, 'gone']), [true, true, false]);

    const quiet = clients.filter(({ email }) => email).slice(0, 4);
    for (const { id } of quiet)
      await owner.set('save_communication_preferences', {
        cid: id,
        email_marketing_news_promos_notifications: 0,
      });
    // With several recipients who have all turned off news, nobody is left. That is an error,
    // unlike the partial success above.
    const email = { mode: 'pts', subject: 'News', text: '<p>News</p>', clients: quiet.map(({ id }) => id) };
    assert.equal(
      (await owner.set('send_email', email)).error,
      'Not sent to 4 clients who have turned off news.',
    );
  });

  it('require permission for messaging, and are private to each client', async () => {
    const staff = await trainerWith(running.visitor, ['CLIENTS']);
    assert.ok((await staff.ask('get', 'messages_list', { type: 'inbox' })).error);
    // The list is refused without the right to use messages, but the count is simply 0.
    assert.equal(await staff.get('unread_messages'), 0);
    const theirs = (await list(owner, 'inbox')).find(({ client_id }) => client_id !== self);
    const refused: Promise<Reply>[] = [
      client.ask('get', 'get_one_message', { id: theirs?.message_id }),
      client.remove('clients_message', theirs?.message_id),
      client.remove('pts_message', theirs?.message_id),
    ];
    for (const { error } of await Promise.all(refused)) assert.ok(error);
  });

  it('have the correct time in every time zone', async () => {
    // The profile is read with `country_id` but saved with `country`, so the field is renamed. The
    // other fields are kept to be sent back unchanged.
    const { country_id: country, ...organization } = (await owner.get('user_profile')).organization;
    // These zones lie on either side of the date line, nearly a day apart. The clock of the
    // service stands still, so both messages must have the same timestamp, and a shift by the zone
    // would show. The name of the zone is the text, which proves that the row is the new one.
    for (const timezone of ['Pacific/Midway', 'Pacific/Auckland']) {
      await owner.set('update_user_profile', { organization: { ...organization, country, timezone } });
      await client.set('send_email', { mode: 'clients', text: timezone });
      const [row] = await list(owner, 'inbox');
      assert.deepEqual(
        [row?.body_message, row?.timestamp],
        [timezone, new Date(2026, 2, 10, 8).getTime() / 1000],
      );
    }
    await owner.set('update_user_profile', { organization: { ...organization, country } });
  });

  it('let another trainer take over the request for one who has left', async () => {
    const trainer = { first_name: 'Dev', last_name: 'Rao' };
    const { id: trainer_id } = await owner.set('trainer', trainer);
    const asked = await ask('11:00', { trainer_id });
    assert.equal((await open(owner, asked)).request_trainer_id, trainer_id);
    await owner.set('deactivate_trainer', { id: trainer_id, is_deactivated: 1 });
    // A trainer who was deactivated or removed is no longer offered as the one to book with, but
    // the request itself remains and the owner can approve it.
    assert.equal((await open(owner, asked)).request_trainer_id, '');
    await owner.remove('trainer', trainer_id);
    assert.equal((await open(owner, asked)).request_trainer_id, '');
    assert.ok((await answer(asked, { request: 'approve' })).success);
  });

  it("include reminders at the client's own interval or the default of the business", async () => {
    // The client has 3 hours for emails. The empty value for text messages means that the default
    // of the business applies.
    const hours = { email_client_reminder_before_hours: '3', sms_client_reminder_before_hours: '' };
    await owner.set('client_notification', { cid: self, ...hours });
    const saved = await owner.get('client_notification', { cid: self });
    assert.deepEqual(Object.values(saved), ['3', '', 0, 0]);
    await owner.set('settings', {
      mode: 'notifications',
      sms_allow_radio: 'reminder_prior_hours',
      sms_reminder_prior_hours_d: '1',
      sms_reminder_prior_hours_h: '18',
    });
    const defaults = await owner.get('client_notification_settings_text', { cid: self });
    // This describes the default, so it isn't changed by the client's own 3 hours. For text
    // messages, 1 day and hour 18 are put into words as a time of day.
    assert.equal(defaults.email_default_settings_text, '24 hours');
    assert.equal(defaults.sms_default_settings_text, '1 day before, at 6:00 PM');
  });
});
