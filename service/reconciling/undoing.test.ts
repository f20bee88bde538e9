/*
 * Plays sequences of requests against a running service and checks what clients owe, what was
 * refunded and what they are told. The tests share one service, one owner login and one clock, so
 * they create their own clients, and a test that moves the clock sets it back to 2026-03-10.
 * Client wraps the requests, so that a play reads as a list of steps. CASES compares final
 * balances, UNCANCELLED covers cancelled classes that are brought back, and the single tests after
 * them check notes and messages about money due.
 */
import assert from 'node:assert/strict';
import { after, before, it } from 'node:test';
import { demoPassword } from '../demo/logins.ts';
import type { Context } from '../core/context.ts';
import { events } from '../events/event-record.ts';
import { messages } from '../messaging/message-record.ts';
import { firstOwner } from '../testing/business.ts';
import { unchangedEvent, newClass, read, save } from '../testing/events.ts';
import { openService } from '../testing/service.ts';
import type { Visitor } from '../testing/service.ts';

// These tests undo bookings, payments and packages in an unusual order, or after their money or credit was used
// elsewhere.

let today: string;
let service: Awaited<ReturnType<typeof openService>>;
let owner: Visitor;
/**
 * Set while the service is filled. It lets the tests read sent messages and change records for
 * which they make no request.
 */
let context: Context;
before(async () => {
  today = '2026-03-10';
  service = await openService({
    // The clock reads today at each call, so assigning to it moves the time for later requests. It
    // is 20:00 on that day: a class at 06:00 or 18:00 is over, and one on 12 March is still to
    // come.
    now: () => new Date(`${today}T20:00:00`),
    fill: (filled) => {
      context = firstOwner(filled);
    },
  });
  owner = await service.visitor.signIn('owner@example.com');
});
after(() => service.close());

/**
 * The part of a payment row that the tests rely on. refunded_amount adds up over several refunds
 * of the same payment.
 */
interface Paid {
  readonly id: string;
  readonly type: string;
  readonly amount: number;
  readonly refunded_amount: number;
}

/** A client with a stored card and an empty account. */
class Client {
  readonly id: string;
  /**
   * The client's own login, used for booking; other requests are sent as the owner unless told
   * otherwise.
   */
  readonly #own: Visitor;

  constructor(id: string, own: Visitor) {
    this.id = id;
    this.#own = own;
  }

  static async named(last: string): Promise<Client> {
    const email = `${last.toLowerCase().replaceAll(' ', '.')}@example.com`;
    const person = { first: 'Ada', last, status: 'active', email, password: demoPassword };
    const { new_id } = await owner.set('client', { ...person, is_not_suspended_account: 1 });
    const card = { client_id: new_id, action: 'add', stripe_card_id: 'tok_Visa_4242_03_2031_a1' };
    await owner.set('manage_stripe', card);
    return new Client(new_id, await service.visitor.signIn(email));
  }

  /**
   * Sends a request that has to succeed, and names its code if it doesn't. Requests expected to be
   * refused go through owner.set instead. Fields come after client_id, so they can replace it.
   */
  async ok(code: string, fields: object, by = owner) {
    const reply = await by.set(code, { client_id: this.id, ...fields });
    assert.equal(reply?.error ?? reply?.errors, undefined, code);
    return reply;
  }

  /** Books a class as the client. `mode` says how it is paid. */
  async book(mode: string, time = '09:00', payer: object = {}): Promise<string> {
    // The class is two days ahead, so it can still be cancelled or moved before it takes place.
    // Plays that book twice pass another time. `payer` names the package or membership for the
    // modes that deduct a credit.
    const { id: event_id } = await save(owner, newClass({ date: '2026-03-12', time }));
    await this.ok('client_do_class_booking', { event_id, mode, ...payer }, this.#own);
    return event_id;
  }

  /** Pays later. */
  bookAgain = (event_id: string) => this.ok('client_do_class_booking', { event_id, mode: '' }, this.#own);

  /** Adds a past class with the client and reconciles it. */
  async attend(fields: object, time = '06:00'): Promise<string> {
    // The class lies earlier on the current day, so it can be reconciled at once.
    const { id: eid } = await save(owner, newClass({ date: today, time, clients: [this.id] }));
    const { event_clients } = await owner.get('reconcile_event_data', { event_id: eid });
    // Reconciling needs the id of the booking, not of the client. The class has a single client,
    // so the first row is theirs.
    const came = { eid, cid: event_clients[0].id, reconcile_attendance: 'attended' };
    // The amount of 20 is a default: fields come last and can replace it, add a payment or name a
    // package.
    await this.ok('reconcile_event_client', { ...came, amount: 20, ...fields });
    return eid;
  }

  /**
   * Takes the first service on offer and replaces its terms with custom_fields. The id returned is
   * that of the first active holding listed, so a play that sells two packages relies on the newer
   * one being listed first.
   */
  async sell(kind: 'package' | 'membership', custom_fields: object, more: object = {}): Promise<string> {
    const [{ id }] = await owner.get(`services_${kind}s`);
    await this.ok(`assign_${kind}`, { [`${kind}_id`]: id, start_date: today, custom_fields, ...more });
    return (await this.loadHoldings(`client_${kind}s`))[0].id;
  }

  /** Sells a package for $90. A third is collected now, the rest in the next two weeks. */
  sellInParts = () =>
    this.sell(
      'package',
      { owing: 90, count_classes: 0, count_sessions: 5 },
      { collect_pay_now_for_package_count: 3, collect_pay_now_for_package_period: 'Weekly' },
    );

  /**
   * The default mode leaves out holdings that have expired or were deleted.
   */
  loadHoldings = (code: string, mode = 'active') => owner.get(code, { client_id: this.id, mode });
  pay = (amount: number) => this.ok('payment', { type: 'cash', amount, date: today });
  paid = (): Promise<Paid[]> => owner.get('payments', { filter_client_ids: [this.id], limit: 50 });

  /** The balance, positive if the client is in credit, and the total of all refunds. */
  async figures(): Promise<[balance: number, refunded: number]> {
    const told = await owner.get('clientsummary', { summary_client_id: this.id });
    const refunded = (await this.paid()).reduce((sum, one) => sum + one.refunded_amount, 0);
    // With no credit and 60 due this gives -60.
    return [Number(told.amountcredit) - Number(told.amountdue), refunded];
  }
}

/**
 * Added to a reconcile request, this records a cash payment with it. 20 is the price of the class,
 * so a play that needs an overpayment or a card replaces the amount or the type.
 */
const CASH = { 'new-payment': 1, payment_amount: 20, payment_date_f: '2026-03-10', type: 'cash' };

/**
 * Acts on a new client. What it resolves to is ignored, as the figures are read afterwards.
 */
type Play = (one: Client) => Promise<unknown>;

/** One class a week. For a package, a single one. */
const WEEKLY = {
  owing: 90,
  term_count: 4,
  term_period: '7',
  count_classes: 1,
  count_classes_period: '7',
  count_sessions: 0,
  count_sessions_period: '7',
};

const cancelBeforeReconciling =
  (kind: 'package' | 'membership'): Play =>
  async (one) => {
    const id = await one.sell(kind, WEEKLY);
    const { id: event_id } = await save(owner, newClass({ date: today, time: '06:00', clients: [one.id] }));
    // Cancelling comes between booking and reconciling, and the class must still be covered. The
    // holding costs 90, so the expected balance is -90; a class charged as well would make it
    // -110.
    await one.ok(`${kind}_management`, { [`${kind}_client_id`]: id, mode: 'cancel' });
    await one.ok('finish_event_reconcile', { event_id });
  };

/**
 * A key completes the sentence "balances are correct when ...". The numbers are the balance and
 * the total of refunds expected once the play has ended; a negative balance is owed by the client.
 */
const CASES: Readonly<Record<string, readonly [balance: number, refunded: number, play: Play]>> = {
  'a cancelled class is deleted, which refunds the card': [
    0,
    20,
    async (one) => {
      // The card pays $20 when booking. Cancelling turns that into credit, and deleting the class
      // gives it back to the card, which leaves 0.
      const event_id = await one.book('pay_with_card');
      await one.ok('event_cancel', { event_id, uncancel: 0 });
      await owner.remove('event', event_id);
    },
  ],
  'a cancelled class is deleted while instalments of a package are still to come': [
    -60,
    20,
    async (one) => {
      // 30 of the 90 is collected now and 60 is still to come. The 20 from the cancelled class
      // must go back to the card in full and not towards the instalments, so the balance stays at
      // -60.
      await one.sellInParts();
      const event_id = await one.book('pay_with_card');
      await one.ok('event_cancel', { event_id, uncancel: 0 });
      await owner.remove('event', event_id);
    },
  ],
  'a cash payment entered by mistake is undone while instalments are still to come': [
    -60,
    0,
    async (one) => {
      await one.sellInParts();
      // The class costs 20 and the cash was entered as 40. Undoing drops both, so the client is
      // back at the -60 of the instalments, and no refund is counted.
      await one.ok('unreconcile_event', { event_id: await one.attend({ ...CASH, payment_amount: 40 }) });
    },
  ],
  'reconciling is undone for a client who paid when booking': [
    0,
    0,
    async (one) => {
      // The payment was made before reconciling, so undoing leaves it and the booking alone. It
      // must be neither refunded nor turned into credit.
      const event_id = await one.book('pay_with_card');
      await one.ok('finish_event_reconcile', { event_id });
      const { kept_note } = await owner.get('unreconcile_info', { event_id });
      assert.equal(kept_note, 'What was paid when booking stays as it is.');
      await one.ok('unreconcile_event', { event_id });
    },
  ],
  'a class is deleted after its payment was used for another one': [
    0,
    0,
    async (one) => {
      const event_id = await one.book('pay_with_card');
      await one.ok('event_cancel', { event_id, uncancel: 0 });
      // The second class uses up the 20 of credit from the first. Deleting the first then finds
      // nothing to refund, and the balance stays at 0.
      await one.book('pay_with_incredit', '11:00');
      await owner.remove('event', event_id);
    },
  ],
  'the rest of a payment is refunded after a part of it': [
    -5,
    20,
    async (one) => {
      const event_id = await one.book('pay_with_card');
      await one.ok('event_cancel', { event_id, uncancel: 0 });
      // The charge of 5 takes part of the 20 in credit, so deleting the class refunds 15 and
      // leaves 0. Refunding the remaining 5 of the payment opens that charge again, hence -5 with
      // 20 refunded in total.
      await one.ok('client_charge', { created: today, charge: 5 });
      await owner.remove('event', event_id);
      assert.deepEqual(await one.figures(), [0, 15]);
      const [payment] = await one.paid();
      const refund = () => owner.set('payment_refund', { payment_id: payment?.id, end_sold: 0 });
      assert.ok((await refund()).success);
      assert.match((await refund()).error, /already been refunded/);
      const [row] = (await owner.get('transactions', { transaction_client_id: [one.id] })).filter(
        ({ is_payment }: { is_payment?: 1 }) => is_payment,
      );
      // Both refunds of the one payment are listed with their own amounts, in the order they were
      // made.
      assert.match(row.refunded_tooltip, /^\$15\.00 was refunded on .*, \$5\.00 was refunded on /);
    },
  ],
  'reconciling is undone after its cash payment was moved to another client': [
    0,
    0,
    async (one) => {
      const event_id = await one.attend(CASH);
      const ben = await Client.named('Ben');
      const [payment] = await one.paid();
      // Saving the payment under the other client moves it. Undoing must then leave it with Ben,
      // who keeps 20 in credit, while the first client is back at 0.
      await ben.ok('payment', { ...payment, client_id: ben.id, date: today });
      await one.ok('unreconcile_event', { event_id });
      assert.deepEqual(await ben.figures(), [20, 0]);
    },
  ],
  'reconciling is undone twice, and its cash also paid an older debt': [
    0,
    0,
    async (one) => {
      // An old debt of 20 and the class make 40, which the cash covers. Undoing removes the class,
      // so 20 is given back and the other 20 goes on paying the old debt.
      await one.ok('client_charge', { created: today, charge: 20 });
      const event_id = await one.attend({ ...CASH, payment_amount: 40 });
      const { notes } = await owner.get('unreconcile_info', { event_id });
      assert.deepEqual(notes, ['$20.00 will be refunded: Cash.']);
      await one.ok('unreconcile_event', { event_id });
      assert.deepEqual(await one.figures(), [0, 0]);
      await one.ok('finish_event_reconcile', { event_id });
      // Reconciling again charges the class but records no new payment, so 20 is owed. Undoing
      // that as well has to return to 0 without giving back the cash that pays the old debt.
      assert.deepEqual(await one.figures(), [-20, 0]);
      await one.ok('unreconcile_event', { event_id });
    },
  ],
  'reconciling is undone, and its card payment also paid an older debt': [
    -20,
    20,
    async (one) => {
      // The same debt, paid by card: the first undo refunds 20 of the 40 and leaves 0. Reconciling
      // again brings the balance to -20.
      await one.ok('client_charge', { created: today, charge: 20 });
      const event_id = await one.attend({ ...CASH, payment_amount: 40, type: 'stripe' });
      await one.ok('unreconcile_event', { event_id });
      await one.ok('finish_event_reconcile', { event_id });
      const { event_clients } = await owner.get('reconcile_event_data', { event_id });
      // The card payment belongs to the reconciling that was undone and must not show up as part
      // of the new one.
      assert.equal(event_clients[0].payment_added, 0);
      const [payment] = await one.paid();
      const { owed, sold } = await owner.set('payment_refund', { payment_id: payment?.id, end_sold: 'ask' });
      // 20 of the payment is still held and 20 is already owed, so refunding the rest would leave
      // 40 owing. The request only asks, so the final figures don't change.
      assert.deepEqual([owed, sold], ['$40.00', undefined]);
    },
  ],
  'reconciling is undone after its payment was refunded': [
    0,
    20,
    async (one) => {
      const event_id = await one.book('pay_with_card');
      await one.ok('finish_event_reconcile', { event_id });
      const [payment] = await one.paid();
      await one.ok('payment_refund', { payment_id: payment?.id, end_sold: 0 });
      // With end_sold at 0 the class still costs its price, so 20 is owed after the refund.
      // Undoing then removes that charge and must not refund the card a second time.
      assert.deepEqual(await one.figures(), [-20, 20]);
      await one.ok('unreconcile_event', { event_id });
    },
  ],
  'a package is cancelled before the last class is reconciled': [-90, 0, cancelBeforeReconciling('package')],
  'a membership is cancelled before the last class is reconciled': [
    -90,
    0,
    cancelBeforeReconciling('membership'),
  ],
  'classes are booked after cancelling a membership with credits left': [
    -150,
    0,
    async (one) => {
      // The membership costs 90 and has five classes a week, so credits are left when it is
      // cancelled. The class booked before that is still covered; the three booked a day later
      // cost 20 each, which makes 150.
      const membership_client_id = await one.sell('membership', { ...WEEKLY, count_classes: 5 });
      const date = '2026-03-12';
      const { id: earlier } = await save(owner, newClass({ date, time: '07:00', clients: [one.id] }));
      await one.ok('membership_management', { membership_client_id, mode: 'cancel' });
      // The clock moves past the day of cancelling, so that the next bookings are made after the
      // membership has ended.
      today = '2026-03-11';
      const { id: later } = await save(owner, newClass({ date, time: '08:00', clients: [one.id] }));
      const own = [await one.book(''), await one.book('', '10:00')];
      for (const event_id of [earlier, later, ...own]) await one.ok('finish_event_reconcile', { event_id });
      today = '2026-03-10';
    },
  ],
  'a client books a class again after their membership was cancelled': [
    -110,
    0,
    async (one) => {
      const membership_client_id = await one.sell('membership', WEEKLY);
      const { id: event_id } = await save(owner, newClass({ date: '2026-03-12', clients: [one.id] }));
      await one.ok('membership_management', { membership_client_id, mode: 'cancel' });
      // Giving up the booking also gives up its claim on the membership. The new booking, made the
      // day after, costs 20 on top of the 90, hence -110.
      await one.ok('event_cancel_booking_clients', { event_id, clients_ids: [one.id] });
      today = '2026-03-11';
      await one.bookAgain(event_id);
      await one.ok('finish_event_reconcile', { event_id });
      today = '2026-03-10';
    },
  ],
  'a class is reconciled after its month of a membership was refunded': [
    -20,
    90,
    async (one) => {
      const monthly = { count_classes: 2, count_classes_period: '30' };
      // The membership is paid at once, so there is a payment to refund. Ending it along with the
      // refund takes away the credits of that month, and the class is charged 20 when it is
      // reconciled.
      await one.sell('membership', { ...WEEKLY, ...monthly }, { connect_rec_payment: true });
      const { id: event_id } = await save(owner, newClass({ date: today, time: '06:00', clients: [one.id] }));
      const [payment] = await one.paid();
      await one.ok('payment_refund', { payment_id: payment?.id, end_sold: 1 });
      await one.ok('finish_event_reconcile', { event_id });
    },
  ],
  'a booking paid with a package that was cancelled since is reconciled again': [
    -90,
    0,
    async (one) => {
      const terms = { owing: 90, count_classes: 2, count_sessions: 0 };
      const client_package_id = await one.sell('package', terms);
      // The credit is taken when booking, while the package is still active.
      const event_id = await one.book('deduct_package', '09:00', { client_package_id });
      await one.ok('package_management', { package_client_id: client_package_id, mode: 'cancel' });
      const { event_clients } = await owner.get('reconcile_event_data', { event_id });
      const missed = { reconcile_attendance: 'missed', nocharge: 1, amount: 20 };
      await one.ok('reconcile_event_client', { eid: event_id, cid: event_clients[0].id, ...missed });
      // Reconciling as missed without a charge, undoing that and reconciling once more must keep
      // using the package's credit. The balance stays at the package price of 90, with no 20 for
      // the class.
      for (const code of ['unreconcile_event', 'finish_event_reconcile']) await one.ok(code, { event_id });
    },
  ],
  'a membership is refunded before a class of an earlier week is reconciled': [
    0,
    90,
    async (one) => {
      await one.sell('membership', WEEKLY, { connect_rec_payment: true });
      const { id: event_id } = await save(owner, newClass({ date: today, time: '06:00', clients: [one.id] }));
      // By now the class lies in an earlier week. Ending the membership must not take back the
      // credit for that week, so the class stays covered and the balance is 0 instead of -20.
      today = '2026-03-17';
      const [payment] = await one.paid();
      await one.ok('payment_refund', { payment_id: payment?.id, end_sold: 1 });
      await one.ok('finish_event_reconcile', { event_id });
      today = '2026-03-10';
    },
  ],
  'a package is refunded after being deleted and restored': [
    0,
    90,
    async (one) => {
      const owing = { owing: 90, count_classes: 3, count_sessions: 0 };
      const package_client_id = await one.sell('package', owing, { collect_pay_now_for_package: 1 });
      // Deleting and restoring must not cut the link between the package and its payment. The
      // refund can then still end it, which removes the 90 owed and takes it off the list.
      for (const mode of ['delete', 'restore'])
        await one.ok('package_management', { package_client_id, mode });
      const [payment] = await one.paid();
      await one.ok('payment_refund', { payment_id: payment?.id, end_sold: 1 });
      assert.deepEqual(await one.loadHoldings('client_packages'), []);
    },
  ],
  'a free package is used up after a corrected package that renews': [
    -300,
    0,
    async (one) => {
      const counts = { count_classes: 5, count_sessions: 0 };
      const sold = await one.sell('package', { package_name: 'Five', owing: 150, ...counts });
      const change = (fields: object) =>
        one.ok('package_management', { package_client_id: sold, event_type: 'classes', ...fields });
      await change({ mode: 'renew', renew: true });
      // The correction leaves the current package a single class, although it was sold with five.
      await change({ mode: 'update_credits_count', credits_count: 1 });
      const trial = { package_name: 'Trial', owing: 0, count_classes: 1, count_sessions: 0 };
      // Months count from 0 in Date.UTC, so this is 24 March. The division turns milliseconds into
      // seconds.
      const expiry_date_ts = Date.UTC(2026, 2, 24) / 1000;
      const gift = await one.sell('package', trial, { expiry_date_ts });
      // The first class uses the last credit of "Five", the second that of the free package. Two
      // prices of 150 are owed in the end, so exactly one renewal was made.
      await one.attend({ client_package_id: sold }, '06:00');
      await one.attend({ client_package_id: gift }, '07:00');
      const [next] = await one.loadHoldings('client_packages');
      const { name, count_classes, expiry_date, renew } = next;
      // The renewal has the five classes originally sold, not the corrected one, and takes neither
      // the name nor the expiry date of the free package.
      assert.deepEqual([name, count_classes, expiry_date, renew], ['Five', 5, null, 1]);
    },
  ],
  'a client who pays later keeps the last credit of a renewing package': [
    -170,
    0,
    async (one) => {
      const package_client_id = await one.sell('package', {
        owing: 150,
        count_classes: 1,
        count_sessions: 0,
      });
      await one.ok('package_management', { package_client_id, mode: 'renew', renew: true });
      // An empty mode means the client pays the class later, so it costs 20 beside the 150. The
      // package keeps its one credit and therefore doesn't renew, which would have made it -320.
      await one.ok('finish_event_reconcile', { event_id: await one.book('') });
      assert.equal((await one.loadHoldings('client_packages'))[0].count_classes_leave, 1);
    },
  ],
  'a package that renews is limited to the classes already used': [
    -180,
    0,
    async (one) => {
      const terms = { owing: 90, count_classes: 2, count_sessions: 0 };
      const package_client_id = await one.sell('package', terms, { renew: true });
      await one.attend({ client_package_id: package_client_id });
      const count = { mode: 'update_credits_count', event_type: 'classes', credits_count: 1 };
      // One of two classes is used, so a limit of one uses the package up and it renews at once.
      // That makes two prices of 90.
      await one.ok('package_management', { package_client_id, ...count });
      today = '2026-03-11';
      // A day later the renewed package is the active one, with its full two classes.
      assert.equal((await one.loadHoldings('client_packages'))[0].count_classes_leave, 2);
      today = '2026-03-10';
    },
  ],
  'a package sold as unlimited by mistake renews': [
    -300,
    0,
    async (one) => {
      // -1 means unlimited. The count is corrected to one before renewing is turned on, so a
      // single class is enough to use the package up.
      const package_client_id = await one.sell('package', {
        owing: 150,
        count_classes: -1,
        count_sessions: 0,
      });
      const count = { mode: 'update_credits_count', event_type: 'classes', credits_count: 1 };
      for (const change of [count, { mode: 'renew', renew: true }])
        await one.ok('package_management', { package_client_id, ...change });
      await one.attend({ client_package_id: package_client_id }, '06:00');
      // The renewal must take over the corrected count. Had it copied the -1 the package was sold
      // with, the mistake would repeat.
      assert.equal((await one.loadHoldings('client_packages'))[0].count_classes, 1);
    },
  ],
};

for (const [index, [what, [balance, refunded, play]]] of Object.entries(CASES).entries())
  it(`balances are correct when ${what}`, async () => {
    // The index keeps the names, and so the logins, apart.
    const one = await Client.named(`No ${index}`);
    await play(one);
    assert.deepEqual(await one.figures(), [balance, refunded]);
  });

it('restoring an expired package requires a later expiry date', async () => {
  const one = await Client.named('Late');
  // The package expires on 20 March, and the clock then moves to the 21st, when it is no longer
  // listed.
  const expiry_date_ts = Date.UTC(2026, 2, 20) / 1000;
  const package_client_id = await one.sell('package', { owing: 0, count_classes: 3 }, { expiry_date_ts });
  today = '2026-03-21';
  assert.deepEqual(await one.loadHoldings('client_packages'), []);
  const restore = (more: object) =>
    owner.set('package_management', { package_client_id, mode: 'restore', ...more });
  assert.ok((await restore({})).error);
  // Not even the current day is late enough: the date has to lie ahead, like the 20 April used
  // next.
  assert.ok((await restore({ expiry_date: today })).error);
  assert.ok((await restore({ expiry_date: '2026-04-20' })).success);
  assert.equal((await one.loadHoldings('client_packages'))[0].expiry_date, '2026-04-20');
  today = '2026-03-10';
});

it('unreconciling one client lists only their own renewals and refunds', async () => {
  const [ada, eve] = [await Client.named('Renewed'), await Client.named('Paid')];
  const { id: eid } = await save(owner, newClass({ date: today, time: '18:00', clients: [ada.id, eve.id] }));
  // Ada's package has one class. Reconciling hers uses it up and renews the package, while Eve
  // pays $20 by card.
  const client_package_id = await ada.sell('package', { owing: 90, count_classes: 1, count_sessions: 0 });
  const renewal = { mode: 'renew', renew: true, collect_pay_for_auto_renew: 1 };
  await ada.ok('package_management', { package_client_id: client_package_id, ...renewal });
  const payment = { ...CASH, type: 'stripe', clientpay_enabled: 1 };
  const { event_clients } = await owner.get('reconcile_event_data', { event_id: eid });
  // Finds a client's row by id, since two clients are in the class and their order isn't given.
  const spotOf = ({ id }: Client): string =>
    event_clients.find((spot: { readonly client_id: string }) => spot.client_id === id).id;
  const came = { eid, reconcile_attendance: 'attended', amount: 20 };
  await ada.ok('reconcile_event_client', { ...came, cid: spotOf(ada), client_package_id });
  await eve.ok('reconcile_event_client', { ...came, cid: spotOf(eve), ...payment });

  // Called without a client, this sends no booking id and asks about the whole event.
  const notesFor = async (one?: Client): Promise<string[]> =>
    (await owner.get('unreconcile_info', { event_id: eid, event_client_id: one && spotOf(one) })).notes;
  // Renewals come before refunds in the notes, so the two can be told apart by position.
  const [stays, back] = await notesFor();
  assert.match(stays ?? '', /already renewed for \$90\.00/);
  assert.match(back ?? '', /^\$20\.00 will be refunded: Credit Card/);
  assert.deepEqual([await notesFor(ada), await notesFor(eve)], [[stays], [back]]);

  // The first row with a charge has to be that of the renewal and not of the first sale, as the
  // note checked below speaks of the renewal.
  const rows: { charge_id?: string }[] = await owner.get('transactions', { transaction_client_id: [ada.id] });
  const charge_id = rows.find((row) => row.charge_id)?.charge_id;
  await ada.ok('client_charge', { charge_id, created: today, charge: 75, description: 'Less' });
  // The note must follow the charge as corrected, not the 90 from the time of renewing.
  assert.match((await notesFor(ada))[0] ?? '', /already renewed for \$75\.00/);
});

const NOTHING = () => Promise.resolve();
const oldDebt = (one: Client) => one.ok('client_charge', { created: today, charge: 50 });
/**
 * Refunds the payment listed first, which has to be the latest. The booking itself is kept.
 */
const refundLatest: Play = async (one) =>
  one.ok('payment_refund', { payment_id: (await one.paid())[0]?.id, end_sold: 0 });
/** Older versions didn't store what was owed when an event was cancelled. */
const forgetDebts: Play = (one) => {
  // Finds the cancelled event by its client, as a play isn't given the event's id.
  const [event] = events(context).where(
    ({ cancelled, bookings }) => Boolean(cancelled) && bookings.some(({ client_id }) => client_id === one.id),
  );
  return Promise.resolve(events(context).change(event?.id, { suspended_debts: undefined }));
};

/**
 * `earlier` runs before the class is paid by card, `since` between cancelling and uncancelling. An
 * old debt of 50 falls to 30 through the credit from the cancelled class. Uncancelling brings it
 * back to 50, which is no more than before, so nothing is named. If the client pays the 30 in
 * between, the account is at 0 and uncancelling makes 20 due.
 */
const UNCANCELLED: readonly (readonly [what: string, earlier: Play, since: Play, due: boolean])[] = [
  ['nothing if the payment is still there', NOTHING, NOTHING, false],
  [
    'what is due if the payment was used elsewhere',
    NOTHING,
    (one) => one.book('pay_with_incredit', '11:00'),
    true,
  ],
  ['what is due if the payment was refunded', NOTHING, refundLatest, true],
  [
    'nothing if a package pays after a refund',
    NOTHING,
    async (one) => {
      // The payment is gone, but a package with three classes was sold since, and one of its
      // credits can pay for the class.
      await refundLatest(one);
      await one.sell('package', { owing: 0, count_classes: 3 });
    },
    false,
  ],
  ['nothing if the client owes as much as before', oldDebt, NOTHING, false],
  ['what is due if the client has settled the account since', oldDebt, (one) => one.pay(30), true],
  ['nothing if only later instalments are open', (one) => one.sellInParts(), NOTHING, false],
  ['nothing if the debts at that time were not stored', oldDebt, forgetDebts, false],
];
for (const [index, [what, earlier, since, isDue]] of UNCANCELLED.entries())
  it(`uncancelling a paid class shows ${what}`, async () => {
    const one = await Client.named(`Back ${index}`);
    await earlier(one);
    const event_id = await one.book('pay_with_card');
    await one.ok('event_cancel', { event_id, uncancel: 0 });
    await since(one);
    // The reply tells staff, and notify sends the client a message; both are checked below.
    const { now_to_pay } = await one.ok('event_cancel', { event_id, uncancel: 1, notify: 1 });
    assert.equal(now_to_pay, isDue ? `$20.00 is now due from Ada Back ${index}.` : undefined);
    const text = messages(context).all().at(-1)?.text ?? '';
    // The message has to end with the amount, or must not mention anything due after "after all".
    assert.match(text, isDue ? /after all: .* \$20\.00 is now due\.$/ : /after all: (?!.*due)/);
  });

for (const [kind, isDue] of [
  ['membership', true],
  ['package', false],
] as const)
  it(`moving or booking a class in the week of another one says ${isDue ? 'what' : 'nothing'} is due with a ${kind}`, async () => {
    const one = await Client.named(`Moved ${kind}`);
    await one.sell(kind, WEEKLY);
    const book = (date: string) => save(owner, newClass({ date, clients: [one.id] }));
    // 12 and 18 March lie in different weeks of the membership, so both classes are covered. The
    // package has one credit in total, so the second class was due from the start.
    const [first] = [await book('2026-03-12'), await book('2026-03-18')];
    const notified = { notify_clients: 1, notify_clients_ids: [one.id] };
    // Moving the first class to 19 March puts two in one week. With the membership one of them
    // becomes due, while with the package nothing changes and nothing is said.
    const { now_to_pay } = await owner.set(
      'event',
      unchangedEvent(first, { date: '2026-03-19', ...notified }),
    );
    const what = 'for Circuit, Thu 19 Mar 2026, 6:00 PM.';
    assert.equal(now_to_pay, isDue ? `$20.00 is now due from Ada Moved ${kind} ${what}` : undefined);
    assert.equal(messages(context).all().at(-1)?.text.includes(`$20.00 is now due ${what}`), isDue);

    const { id: event_id } = await save(owner, newClass({ date: '2026-03-17' }));
    const added = await owner.set('clients_event', { event_id, client_ids: [one.id] });
    // A class on the 17th is added to the same week and gets its credit. The one on the 18th had
    // it until now, so that is the booking named as due, and not the one just added.
    assert.equal(/ for Circuit, Wed 18 Mar 2026, 6:00 PM\.$/.test(added.now_to_pay), isDue);
  });

it('moving a class with its credit says that another one of that week is now due', async () => {
  const one = await Client.named('Online');
  const membership_owing_id = await one.sell('membership', WEEKLY);
  // The client names the membership when booking, which ties its credit to this class.
  const event_id = await one.book('deduct_membership', '09:00', { membership_owing_id });
  await save(owner, newClass({ date: '2026-03-18', clients: [one.id] }));
  const moved = unchangedEvent(await read(owner, event_id), { date: '2026-03-19' });
  const { now_to_pay } = await owner.set('event', moved);
  // The moved class takes its credit along into the week of the 18th. The class there loses its
  // cover and is named, although it wasn't the one edited.
  assert.equal(now_to_pay, '$20.00 is now due from Ada Online for Circuit, Wed 18 Mar 2026, 6:00 PM.');
});

it("a family member doesn't read which booking of another one is now due", async () => {
  const [parent, child] = [await Client.named('Parent'), await Client.named('Child')];
  // Links the two as a family directly in the store, so that the parent's membership pays for the
  // child's classes too.
  context.clients.change(child.id, { parent_family_account_id: parent.id });
  await parent.sell('membership', WEEKLY);
  await save(owner, newClass({ date: '2026-03-19', clients: [parent.id] }));
  const first = await save(owner, newClass({ date: '2026-03-12', clients: [child.id] }));
  const notified = { notify_clients: 1, notify_clients_ids: [child.id] };
  // The child's class moves into the week of the parent's, so the parent's booking falls due. The
  // message to the child gives the amount but not whose booking it is or when.
  await owner.set('event', unchangedEvent(first, { date: '2026-03-18', ...notified }));
  assert.match(
    messages(context).all().at(-1)?.text ?? '',
    /\$20\.00 is now due from your family for another booking\.$/,
  );
});

it("an added client doesn't read that another booking is now due, as staff may end that one next", async () => {
  const one = await Client.named('Swapped');
  await one.sell('membership', WEEKLY);
  await save(owner, newClass({ date: '2026-03-19', clients: [one.id] }));
  const booked = { clients: [one.id], notify_clients: 1, notify_clients_ids: [one.id] };
  // The new class on the 18th takes the credit of that week, so the one on the 19th falls due.
  // Staff read that in the reply.
  const { now_to_pay } = await owner.set('event', newClass({ date: '2026-03-18', ...booked }));
  assert.equal(now_to_pay, '$20.00 is now due from Ada Swapped for Circuit, Thu 19 Mar 2026, 6:00 PM.');
  // The lookahead fails if "due" appears later on in the message.
  assert.match(messages(context).all().at(-1)?.text ?? '', /has been booked: (?!.*due)/);
});

it('adding a client to a class that also moves says that another one of that week is now due', async () => {
  const one = await Client.named('Added');
  await one.sell('membership', WEEKLY);
  await save(owner, newClass({ date: '2026-03-19', clients: [one.id] }));
  // The class starts without clients. Its move and the added client arrive in one request, so the
  // week has to be judged by the new date.
  const moved = unchangedEvent(await save(owner, newClass({ date: '2026-03-12' })), { date: '2026-03-18' });
  const { now_to_pay } = await owner.set('event', { ...moved, clients: [one.id] });
  assert.equal(now_to_pay, '$20.00 is now due from Ada Added for Circuit, Thu 19 Mar 2026, 6:00 PM.');
});

it('moving a series names no payment that was due before', async () => {
  const one = await Client.named('Series');
  await one.sell('membership', WEEKLY);
  const weekly = { repeat_type: 'weekly', repeat_end: '2026-04-06', clients: [one.id] };
  // A series on Mondays: 23 and 30 March and 6 April.
  const first = await save(owner, newClass({ date: '2026-03-23', repeat_days: [1], ...weekly }));
  // This Friday shares its week of the membership with a class of the series, both before and
  // after the move to Thursdays. One of the two was due already, so the move adds nothing to
  // report.
  await save(owner, newClass({ date: '2026-03-27', clients: [one.id] }));
  const moved = {
    ...weekly,
    date: '2026-03-26',
    repeat_days: [4],
    allow_recurring_editing: 1,
    editmode: 'all',
  };
  assert.equal((await owner.set('event', unchangedEvent(first, moved))).now_to_pay, undefined);
});

it('a new price names the clients who have paid another one', async () => {
  const one = await Client.named('Early');
  const event_id = await one.book('pay_with_card');
  // The event is read again before a change, so that the request builds on the price set last.
  const reprice = async (class_rate: number) =>
    (await owner.set('event', unchangedEvent(await read(owner, event_id), { class_rate }))).kept_price;
  const paidMore = 'Paid more than the new price: Ada Early ($20.00).';
  // The awaits run in order, from 25 to 20 to 15. At 20 the price equals what was paid, so no one
  // is named.
  assert.deepEqual(
    [await reprice(25), await reprice(20), await reprice(15)],
    ['Still pay the earlier price: Ada Early ($20.00).', undefined, paidMore],
  );
  const { finish_data } = await owner.get('reconcile_finish_event_data', { event_id });
  // The client paid when booking, so the text says "paid" rather than "charged", and keeps the
  // $20.00 although the class now costs 15.
  assert.deepEqual(finish_data.clients_titles, ['Ada Early (Attended, paid $20.00)']);
  // The price stays at 15 and just the booking option changes; the client has still paid more and
  // is named again.
  const free = { class_rate: 15, restrict_booking_opts: 'no_payment_free' };
  const { kept_price } = await owner.set('event', unchangedEvent(await read(owner, event_id), free));
  assert.equal(kept_price, paidMore);
});

// Charged is the lower of the price when booking and the price when reconciling. After 15 and then
// 30 that is 20: the 15 in between doesn't count. After 30 and then 15 it is 15.
for (const [prices, charged] of [
  [[30], 20],
  [[15, 30], 20],
  [[30, 15], 15],
] as const)
  it(`a client who pays later is charged $${charged} if the price changes from $20 to $${prices.join(', $')}`, async () => {
    const one = await Client.named(`Later ${prices.join(' ')}`);
    const event_id = await one.book('');
    // The changes are made one after another, as the outcome depends on which price comes last.
    for (const class_rate of prices)
      await one.ok('event', unchangedEvent(await read(owner, event_id), { class_rate }));
    await one.ok('finish_event_reconcile', { event_id });
    assert.deepEqual(await one.figures(), [-charged, 0]);
  });
