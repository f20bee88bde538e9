/*
 * Sells memberships on a service opened for the tests, then pauses, cancels, shortens or moves
 * them and checks which bookings their credits still pay for. The tests share one service and one
 * clock: `sell` sets the day back to 2 March, and the function it returns moves the day forward
 * before it sends a change. Bookings are made before the change, and what the client is charged is
 * read after it. A charge of 0 means that the membership paid, 20 that the client owes money for
 * the class.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { memberships } from '../catalogue/package-records.ts';
import type { Service } from '../core/context.ts';
import { firstOwner } from '../testing/business.ts';
import { newClass, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';
import { sellMembership } from './membership-sale.ts';
import type { ClientMembership } from './records.ts';

/**
 * The service's clock reads this variable on every call, so assigning a new day moves the time
 * without opening the service again. It keeps its value from one test to the next.
 */
let today: string;
let records: Service;
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
before(async () => {
  today = '2026-03-02';
  // Keeps the service's records, because `sell` calls `sellMembership` on them directly and not
  // through a request.
  const fill = (filled: Service) => void (records = filled);
  service = await openService({ now: () => new Date(`${today}T20:00:00`), fill });
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

/**
 * `last` becomes the client's last name, which some messages repeat. `terms` replaces the defaults
 * below, even `client_id`, so a membership can also be sold to a client who exists already.
 */
async function sell(last: string, terms: Partial<ClientMembership>) {
  // Earlier tests leave the clock on a later day, and the default start date below is taken from
  // it.
  today = '2026-03-02';
  const client_id: string = (await owner.set('client', { first: 'Ada', last, status: 'active' })).new_id;
  const context = firstOwner(records);
  const [gold] = memberships(context).all();
  assert.ok(gold);
  const common = {
    client_id,
    start_date: today,
    owing: 40,
    term_count: 8,
    count_sessions: 0,
    unlimited_membership: 0,
  } as const;
  const { id } = sellMembership(context, gold, { ...common, ...terms });
  // The day stays changed after the call, so whatever a test asks next is answered as of that day.
  const manage = async (mode: string, day: string, fields: object = {}) => {
    today = day;
    return owner.set('membership_management', { membership_client_id: id, mode, ...fields });
  };
  return { id, client_id, manage };
}

const BY_WEEK = { term_period: '7', count_classes: 16, count_classes_period: '28' };
const UPFRONT = { upfront_paid: 1, term_count: 3, count_classes: 4, count_classes_period: '28' } as const;

// In the first case, one of the four weeks in the 28 days is left unpaid, so 16 credits lose a
// quarter and become 12. In the second, three paid terms give 4 credits each, and the day added by
// the pause forms a fourth row with 0.
for (const [what, terms, credits] of [
  ['for the unpaid week', BY_WEEK, [12, 16]],
  ['for the extra day at the end', { ...UPFRONT, term_period: '28' }, [4, 4, 4, 0]],
] as const)
  it(`a one-day pause gives no credits ${what}`, async () => {
    const { id, manage } = await sell(what, terms);
    await manage('pause', '2026-03-08');
    assert.ok((await manage('resume', '2026-03-09')).success);
    const request = { membership_client_id: id, event_type: 'classes' };
    const { renew_periods } = await owner.get('get_membership_schedule_data', request);
    assert.deepEqual(
      renew_periods.map((row: { available_credits: number }) => row.available_credits),
      credits,
    );
  });

// -1 stands for unlimited classes. Both kinds must give the same answers, so unlimited classes
// must not hide that a week is unpaid.
for (const count_classes of [2, -1])
  it(`a pause with ${count_classes} classes a week lists the bookings that it won't pay for`, async () => {
    const terms = { term_period: '7', count_classes, count_classes_period: '7' };
    const { id, client_id, manage } = await sell(`Paused ${count_classes}`, terms);
    const book = async (date: string) => {
      const { id: event_id } = await save(owner, newClass({ date, time: '18:00', clients: [client_id] }));
      await owner.set('save_subs', { event_id, subs: { [client_id]: { membership_owing_id: id } } });
      return event_id;
    };
    // The first week, 2 to 8 March, is charged at the sale. The booking on 5 March falls in it,
    // the other two in the week from 9 March, which the pause on 4 March leaves unpaid.
    const [paid, unpaid, cancelled] = [
      await book('2026-03-05'),
      await book('2026-03-10'),
      await book('2026-03-11'),
    ];
    await owner.set('event_cancel', { event_id: cancelled, uncancel: 0 });
    // Booked by the trainer, so its credit is only used when it is reconciled.
    await save(owner, newClass({ date: '2026-03-12', time: '18:00', clients: [client_id] }));
    // The class on 11 March is missing here because it has been cancelled by now.
    const later = ['Circuit, Tue 10 Mar 2026, 6:00 PM', 'Circuit, Thu 12 Mar 2026, 6:00 PM'];
    // It wouldn't pay for them either if it was cancelled.
    const facts = await owner.get('checking_before_edit_membership', { membership_client_id: id });
    assert.deepEqual([facts.booked, facts.charged_until], [later, '2026-03-08']);
    // With `ask_booked`, the answer lists the bookings affected. The same request without it then
    // has to succeed.
    const { booked } = await manage('pause', '2026-03-04', { ask_booked: 1 });
    assert.deepEqual(booked, later);
    assert.ok((await manage('pause', '2026-03-04')).success);
    // Reinstating the class while the membership is paused finds no credit for that day, so its
    // price is due at once.
    const { now_to_pay } = await owner.set('event_cancel', { event_id: cancelled, uncancel: 1 });
    assert.match(now_to_pay, /^\$20\.00 is now due from Ada Paused/);
    const schedule = { membership_client_id: id, event_type: 'classes' };
    // The paused week has none, before and after it begins.
    for (const day of ['2026-03-04', '2026-03-11']) {
      // Set directly, as `manage` would also send a change to the membership.
      today = day;
      const { renew_periods } = await owner.get('get_membership_schedule_data', schedule);
      assert.deepEqual([renew_periods[1].is_unlimited, renew_periods[1].left_credits], [0, 0], day);
    }
    const { memberships } = await owner.get('clientsummary', { summary_client_id: client_id });
    assert.match(memberships[0].classes, /^0 left/);
    // Resuming on 12 March doesn't pay for 10 and 11 March afterwards: both are still charged 20
    // below.
    await manage('resume', '2026-03-12');
    const charged = async (event_id: string) => {
      await owner.set('finish_event_reconcile', { event_id });
      return (await owner.get('reconcile_event_data', { event_id })).event_clients[0].charged;
    };
    assert.deepEqual([await charged(paid), await charged(unpaid), await charged(cancelled)], [0, 20, 20]);
  });

// The week paid last runs from 30 March to 5 April, past the end of the first month of classes.
// Those days in April must not make the second month unlimited.
it('a paused month has no classes, even if the last paid week reaches into it', async () => {
  const terms = { term_period: '7', count_classes: -1, count_classes_period: '30' };
  const { id, manage } = await sell('Paused month', terms);
  await manage('pause', '2026-03-30');
  today = '2026-04-07';
  const schedule = { membership_client_id: id, event_type: 'classes' };
  const { renew_periods } = await owner.get('get_membership_schedule_data', schedule);
  assert.deepEqual(
    renew_periods.map((row: { is_unlimited: number }) => row.is_unlimited),
    [1, 0],
  );
});

it("a membership that hasn't begun has charged nothing yet, and has all its classes left", async () => {
  const { id, client_id } = await sell('Later', { start_date: '2026-03-20', count_classes: -1 });
  const facts = await owner.get('checking_before_edit_membership', { membership_client_id: id });
  assert.equal(facts.charged_until, '');
  const { memberships } = await owner.get('clientsummary', { summary_client_id: client_id });
  assert.equal(memberships[0].classes, 'unlimited');
});

const CANCEL = { mode: 'cancel' };
/**
 * With a single term left, the membership ends after 8 March, so a booking on 10 March lies
 * outside it.
 */
const SHORTEN = { mode: 'edit_membership', term_count: 1, owing: 40, start_date: '2026-03-02' };
const WEEKLY = { term_period: '7', count_classes: 2, count_classes_period: '7' };
/**
 * It has no fixed number of terms, so the bookings below can lie far ahead, such as 7 July.
 */
const ROLLOVER = { ...WEEKLY, unlimited_membership: 1, term_count: 0 } as const;
/**
 * Payment is by month, but the 3 classes are counted by week. The paid month reaches 1 April, in
 * the middle of the week from 30 March. That week still has a third credit on 2 April, but the day
 * is unpaid, so the class is charged.
 */
const MONTHLY = { ...ROLLOVER, term_period: '30', count_classes: 3 };
/**
 * Unused credits move on to later weeks. Of the 2 from the first week, one pays for 5 March and
 * the other for 10 March, which leaves none for 11 March.
 */
const CARRIED_OVER = { is_accumulate_membership: 1, is_accumulate_membership_has_expire: 0 } as const;

// Each row gives the change made on 4 March, then the days still paid for and those charged. Paid
// upfront, all eight weeks to 26 April count, so 22 April is covered even after cancelling.
for (const [what, terms, { mode, ...fields }, paid, unpaid] of [
  ['cancelled', ROLLOVER, CANCEL, ['03-05'], ['03-10', '07-07']],
  ['cancelled, unlimited', { ...ROLLOVER, count_classes: -1 }, CANCEL, ['03-05'], ['03-10', '07-07']],
  ['cancelled within a paid month', MONTHLY, CANCEL, ['03-30', '04-01'], ['04-02']],
  ['cancelled with a credit left', { ...WEEKLY, ...CARRIED_OVER }, CANCEL, ['03-05', '03-10'], ['03-11']],
  ['cancelled, but paid upfront', { ...WEEKLY, upfront_paid: 1 }, CANCEL, ['03-05', '04-22'], []],
  ['shortened', WEEKLY, SHORTEN, ['03-05'], ['03-10']],
] as const)
  // Usually, the credits for bookings made by the trainer are only used when they are reconciled.
  for (const isUsed of [true, false])
    it(`a membership only pays for bookings in periods that were sold: ${what}, credits ${isUsed ? '' : 'not yet '}used`, async () => {
      const { id, client_id, manage } = await sell(what, terms);
      const ids: string[] = [];
      for (const day of [...paid, ...unpaid]) {
        const { id: event_id } = await save(owner, newClass({ date: `2026-${day}`, clients: [client_id] }));
        const subs = { [client_id]: { membership_owing_id: id } };
        // Without this request the booking has no credit yet when the membership changes, and
        // reconciling has to decide whether it still gets one.
        if (isUsed) await owner.set('save_subs', { event_id, subs });
        ids.push(event_id);
      }
      assert.ok((await manage(mode, '2026-03-04', fields)).success);
      const charged: number[] = [];
      for (const event_id of ids) {
        await owner.set('finish_event_reconcile', { event_id });
        charged.push((await owner.get('reconcile_event_data', { event_id })).event_clients[0].charged);
      }
      assert.deepEqual(charged, [...paid.map(() => 0), ...unpaid.map(() => 20)]);
    });

it("skipping a period with its credits lists the bookings that it won't pay for", async () => {
  const terms = { term_period: '7', count_classes: 2, count_classes_period: '7' };
  const { id, client_id } = await sell('Skipped', terms);
  const { id: event_id } = await save(owner, newClass({ date: '2026-03-10', clients: [client_id] }));
  await owner.set('save_subs', { event_id, subs: { [client_id]: { membership_owing_id: id } } });
  const periods = await owner.get('membership_payment_periods', { membership_client_id: id });
  // The second period is the week from 9 March, which contains the booking.
  const membership_period_id = Object.keys(periods)[1];
  // Both calls ask for the bookings, but the period's credits go only if `skip_credits` is 1. With
  // 0 they remain, so nothing is listed and the skip succeeds.
  const skip = (skip_credits: 0 | 1) =>
    owner.set('recurring_period', { membership_period_id, delete: 1, skip_credits, ask_booked: 1 });
  assert.deepEqual((await skip(1)).booked, ['Circuit, Tue 10 Mar 2026, 6:00 PM']);
  assert.equal((await skip(0)).success, true);
});

it('moving the start date lists the bookings before it, which are then charged', async () => {
  const terms = { start_date: '2026-03-09', term_period: '7', count_classes: 2, count_classes_period: '7' };
  const { id, client_id, manage } = await sell('Later', terms);
  const { id: event_id } = await save(owner, newClass({ date: '2026-03-10', clients: [client_id] }));
  await owner.set('save_subs', { event_id, subs: { [client_id]: { membership_owing_id: id } } });
  // Moves the start from 9 to 11 March, which leaves the class on 10 March before the first
  // period.
  const start = (ask_booked: 0 | 1) =>
    manage('set_start_date', '2026-03-03', { start_date: '2026-03-11', ask_booked });
  assert.deepEqual((await start(1)).booked, ['Circuit, Tue 10 Mar 2026, 6:00 PM']);
  assert.ok((await start(0)).success);
  assert.equal((await owner.get('reconcile_event_data', { event_id })).event_clients[0].charged, 20);
});

for (const [state, mode] of [
  ['paused', 'pause'],
  ['cancelled', 'cancel'],
] as const)
  it(`cancelling a booking promises no credit from a ${state} membership`, async () => {
    const client = await service.visitor.signIn('client@example.com');
    const { client_id } = await client.get('user_logined');
    // The membership must belong to the client who is signed in, as that client asks below what
    // cancelling gives back.
    const terms = { client_id, term_period: '7', count_classes: 2, count_classes_period: '7' };
    const { id, manage } = await sell(mode, terms);
    const { id: event_id } = await save(owner, newClass({ date: '2026-03-10', clients: [client_id] }));
    await owner.set('save_subs', { event_id, subs: { [client_id]: { membership_owing_id: id } } });
    const promised = async () =>
      (await client.get('client_booking_cancellation_data', { event_id })).refund_notification;
    assert.match(await promised(), /^You get back 1 credit from /);
    assert.ok((await manage(mode, '2026-03-04')).success);
    assert.equal(await promised(), '');
    // Both runs book the same client on the same day, so the class is removed before the next one.
    await owner.remove('event', event_id);
  });
