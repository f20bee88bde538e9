/*
 * Checks reconciling from the data as sent to the request that goes back. Most tests load a spot
 * through the same conversion, apply the decision functions as a trainer's taps would, and compare
 * the resulting request. Others look at the totals, status texts and credit rules of an event. The
 * last block calls the cost calculation directly, without a form record. The clock is fixed for
 * all of them, because payments carry a date.
 */
import { setClock } from '@core/records/clock';
import { ClientMembershipModel } from '@app/packages/client-membership.model';
import { ClientPackageModel } from '@app/packages/client-package.model';
import {
  amountPaid,
  setAttendance,
  deduct,
  lacksCredit,
  payBy,
  payWithStoredMethod,
  setCharged,
  setPrice,
  toRequest,
} from './decision';
import type { ReconcileClient } from './reconcile-client';
import {
  type SentSpot,
  type SentReconciliation,
  toReconciliation,
  withDefaultAttendance,
} from './reconciliation';
import { outcomeOf } from './settlement';
import { creditsLeft, unreconcileSummary, statusText } from './spot-texts';

/**
 * The price of the service, and the amount expected wherever a case names no other. It equals the
 * charge in the default spot.
 */
const PRICE = 20;
/**
 * Two packages, so that the one chosen by default, "5", can be told from one chosen explicitly,
 * "6".
 */
const PACKAGES = [
  { id: '5', package_name: 'Ten classes' },
  { id: '6', package_name: 'Intro' },
];
/**
 * Keyed by id, unlike the packages, which are a list. The conversion has to cope with both, since
 * the decision functions take the first element by index.
 */
const MEMBERSHIPS = { 7: { id: '7', membership_name: 'Gold' } };
/**
 * The type matches a key of the default payment types. That match is what makes a payment count as
 * one with the stored method.
 */
const CARD = { clientpay_type: 'stripe', clientpay_text: 'Use the stored card' };

/**
 * Amounts are text here, as in "20.00", while the requests are expected to hold numbers. The
 * conversion is therefore tested along with each case.
 */
const sent = (values: Partial<SentSpot> = {}): SentSpot => ({
  id: '1',
  event_id: '2',
  event_client_id: '1',
  client_id: '3',
  firstlast: 'Ben Carter',
  charged: '20.00',
  client_balance: 0,
  client_payment_types: { bank_transfer: 'Bank transfer', cash: 'Cash', stripe: 'Card' },
  email_receipt: 0,
  ...values,
});

/**
 * Passes the cancelled state to both steps, as each needs it: the first for the charge and the
 * second for the attendance. The record given may add settings of the business, but its clients
 * are replaced by the single spot.
 */
const load = (values: Partial<SentSpot>, record: SentReconciliation = {}, isCancelled = false) => {
  const { clients = [], cost } = toReconciliation(
    { ...record, event_clients: [sent(values)], payment_categories: { 9: 'Classes' } },
    { price: PRICE, isCancelled },
  );
  return { client: withDefaultAttendance(clients[0] as ReconcileClient, isCancelled), cost };
};

// The payments below expect 2026-03-10, the day set here.
beforeAll(() => setClock('2026-03-10 20:00'));
afterAll(() => setClock());

describe('a reconciled client', () => {
  // One action in the form. Each takes a record and returns the next, so a case can list them in
  // the order they happen.
  type Tap = (client: ReconcileClient) => ReconcileClient;
  const came =
    (attendance: string): Tap =>
    (client) =>
      setAttendance(client, attendance);
  const use =
    (kind: 'package' | 'membership', isOn = true): Tap =>
    (client) =>
      deduct(client, kind, isOn);
  // Keeps note of the credit in use, which the tap below brings back. For a spot booked with
  // package "6", waiving sends no package, and charging again sends "6".
  const waive: Tap = (client) => setCharged(client, false);
  const charge: Tap = (client) => setCharged(client, true);
  // Sets the switch alone. No amount is entered, so the payment follows the charge: 20, or 12.5 if
  // the price is changed afterwards.
  const pay: Tap = (client) => ({ ...client, newPayment: true });
  const ownAmount: Tap = (client) => setPrice(client, 12.5);
  // An entered amount stays fixed. With the price then changed to 12.5, the charge is 12.5 but the
  // payment is still 10.
  const payPart: Tap = (client) => ({ ...pay(client), payment_amount: 10 });
  // The fields that a request has only if something is paid. They are expected together or not at
  // all.
  const payment = (type: string, payment_amount = PRICE) => ({
    payment_amount,
    payment_date_f: '2026-03-10',
    type,
    category_id: '9',
    'new-payment': 1,
  });

  const byPackage = { packages: PACKAGES };
  // Booked with the second package, so a result of "6" shows that the booking decides and not the
  // order of the list. It also has to survive a membership being switched on and off again.
  const booked = { is_booked: 'on', charged: 0, client_package_id: '6', packages: PACKAGES };
  const missed = { checkin_attendance: 'missed' };
  // Each request only lists its differences from the default: amount 20, "attended".
  const cases: [name: string, spot: Partial<SentSpot>, taps: Tap[], request: object][] = [
    ['is charged', {}, [], {}],
    ['is charged if the service suggests it', { ...byPackage, pays_money: 1 }, [], {}],
    ['is charged what was typed', {}, [ownAmount], { amount: 12.5 }],
    [
      'missed it, and is charged what was typed before',
      {},
      [ownAmount, came('missed')],
      { reconcile_attendance: 'missed', amount: 12.5 },
    ],
    [
      'is charged what was typed once the credit is deselected again',
      byPackage,
      [use('package', false), ownAmount, use('package'), use('package', false)],
      { amount: 12.5 },
    ],
    ['pays in cash', {}, [pay], payment('cash')],
    ['pays what is charged', {}, [pay, ownAmount], { amount: 12.5, ...payment('cash', 12.5) }],
    ['pays nothing once the price is 0', CARD, [pay, (c) => setPrice(c, 0)], { amount: 0 }],
    ['pays a part', {}, [payPart, ownAmount], { amount: 12.5, ...payment('cash', 10) }],
    ['pays with a card', CARD, [pay], payment('stripe')],
    [
      'pays in cash, although a card is stored',
      CARD,
      [pay, (c) => payWithStoredMethod(c, false)],
      payment('cash'),
    ],
    [
      'has a card as the only payment type',
      { ...CARD, client_payment_types: { stripe: 'Card' } },
      [pay, (c) => payWithStoredMethod(c, false)],
      payment(''),
    ],
    ['switches back to the card', CARD, [pay, (c) => payBy(payBy(c, 'cash'), 'stripe')], payment('stripe')],
    ['uses a credit from a package', byPackage, [], { amount: 0, client_package_id: '5' }],
    [
      'uses a credit from a membership',
      { memberships: MEMBERSHIPS },
      [],
      { amount: 0, membership_owing_id: '7' },
    ],
    [
      'has both a package and a membership, and is charged',
      { ...byPackage, memberships: MEMBERSHIPS },
      [],
      {},
    ],
    [
      'has both and uses a credit instead of paying',
      { ...byPackage, memberships: MEMBERSHIPS },
      [pay, use('package'), use('membership')],
      { amount: 0, membership_owing_id: '7' },
    ],
    ['keeps the credit and is charged', byPackage, [use('package', false)], {}],
    [
      'is charged instead of using the credit the business chose',
      { ...byPackage, charged: 0, client_package_id: '6' },
      [use('package', false)],
      {},
    ],
    [
      'uses one credit and no money even if absent',
      byPackage,
      [came('missed')],
      { reconcile_attendance: 'missed', amount: 0, client_package_id: '5' },
    ],
    ['missed it', missed, [], { reconcile_attendance: 'missed' }],
    [
      "missed it and isn't charged",
      missed,
      [pay, waive],
      { reconcile_attendance: 'missed', amount: 0, nocharge: 1 },
    ],
    [
      "isn't charged, but pays an older debt",
      missed,
      [waive, payPart],
      { reconcile_attendance: 'missed', amount: 0, nocharge: 1, ...payment('cash', 10) },
    ],
    ['is charged after all if marked as attended', missed, [waive, came('attended')], {}],
    [
      'uses the credit if marked as attended after all',
      { ...missed, ...byPackage },
      [waive, came('attended')],
      { amount: 0, client_package_id: '5' },
    ],
    [
      'uses a credit after all',
      { ...missed, ...byPackage },
      [waive, use('package')],
      { reconcile_attendance: 'missed', amount: 0, client_package_id: '5' },
    ],
    [
      'is charged again once the credit is deselected',
      { ...missed, ...byPackage },
      [waive, use('package'), use('package', false)],
      { reconcile_attendance: 'missed' },
    ],
    ['booked with a package', booked, [], { amount: 0, client_package_id: '6' }],
    [
      "booked with a package, cancelled late and isn't charged",
      booked,
      [came('cancelled'), waive],
      { reconcile_attendance: 'cancelled', amount: 0, nocharge: 1 },
    ],
    [
      'booked with a package, cancelled late and is charged after all',
      booked,
      [came('cancelled'), waive, charge],
      { reconcile_attendance: 'cancelled', amount: 0, client_package_id: '6' },
    ],
    [
      'booked with a package, and still uses it after a membership was deselected',
      { ...booked, memberships: MEMBERSHIPS },
      [came('missed'), waive, use('membership'), use('membership', false)],
      { reconcile_attendance: 'missed', amount: 0, client_package_id: '6' },
    ],
    [
      'paid when booking, so neither a credit nor a payment is taken',
      { is_booked: 1, booked_paid: 1, charged: 18, ...byPackage, client_package_id: '5' },
      [came('missed'), pay],
      { reconcile_attendance: 'missed', amount: 18 },
    ],
  ];
  // One test per row, so a failure names the situation it belongs to.
  for (const [name, spot, taps, request] of cases)
    it(name, () => {
      const { client, cost } = load(spot);
      // The taps run from left to right, and their order matters. Typing 12.5 and then marking the
      // client as missed still gives 12.5, because typing also replaces the default price from
      // which the new attendance works out the charge.
      const decided = taps.reduce((current, tap) => tap(current), client);
      // Compares the whole request, so an unexpected package, payment or waiver fails the test
      // too. The row's own fields are spread last to replace the defaults.
      expect(toRequest(decided, cost)).toEqual({
        cid: '1',
        eid: '2',
        reconcile_attendance: 'attended',
        amount: PRICE,
        event_cost: cost,
        email_receipt: false,
        ...request,
      });
    });

  // The form shows the charge of the record, while the request works it out again from the
  // switches. Both must agree after every sequence of taps, or the client would be charged
  // something else than the trainer saw.
  it('is charged what the form shows', () => {
    for (const [name, spot, taps] of cases) {
      const decided = taps.reduce((current, tap) => tap(current), load(spot).client);
      expect(toRequest(decided, 0).amount, name).toBe(decided.charged);
    }
  });

  // The attendance recorded at check-in gives way to the cancellation, but a charge of 20 sent
  // with the spot still stands.
  it('counts as missed if the event was cancelled', () => {
    const { client } = load({ checkin_attendance: 'attended' }, {}, true);
    expect(toRequest(client, 0)).toMatchObject({ reconcile_attendance: 'missed', amount: PRICE });
  });

  // A charge of 0 on a cancelled event starts out as waived, so the package isn't used although
  // the client holds one. Charging the client afterwards deducts package "5", and the amount stays
  // 0.
  it('pays nothing for a cancelled event unless the trainer charges it', () => {
    const { client, cost } = load({ charged: 0, packages: PACKAGES }, {}, true);
    expect(cost).toBe(0);
    expect(toRequest(client, cost)).toMatchObject({ amount: 0, nocharge: 1 });
    // Needs a check of its own, since a partial match ignores additional fields.
    expect(toRequest(client, cost)).not.toHaveProperty('client_package_id');
    expect(toRequest(charge(client), cost)).toMatchObject({ amount: 0, client_package_id: '5' });
  });
});

describe('an event being reconciled', () => {
  it('blocks clients who owe more than the business allows', () => {
    const strict = { strict_balance_for_trainers: 1 };
    // Returns whether the client is blocked and what would be paid. Passing another record
    // replaces the strict setting.
    const facts = (values: Partial<SentSpot>, record = strict) => {
      const { client } = load(values, record);
      return [client.not_enough_credits_strict, amountPaid(client)];
    };
    // A debt of 10.1 is added to the charge of 20, which makes 30.1. A credit of 20 in the next
    // line doesn't block, and doesn't lower the payment either.
    expect(facts({ client_balance: -10.1 })).toEqual([true, 30.1]);
    expect(facts({ client_balance: 20 })).toEqual([false, 20]);
    expect(facts({ client_balance: 0, is_reconciled: 1 })).toEqual([false, 20]);
    // Without the strict setting the debt of 10 is left out, and only the charge of 20 is paid.
    expect(facts({ client_balance: -10 }, {} as never)).toEqual([false, 20]);
  });

  it('totals all charges, including those already reconciled', () => {
    const record = {
      event_clients: {
        1: sent(),
        2: sent({ packages: PACKAGES }),
        3: sent({ is_reconciled: 1, charged: '12.10', payment_added: '5.00', memberships: MEMBERSHIPS }),
      },
      attendance: ['attended', 'missed'],
    };
    // The total is 20 for the first spot, 0 for the second, which uses a package, and 12.10 for
    // the reconciled one. The payment of 5 isn't part of it. As the event is cancelled, "attended"
    // is no longer offered.
    const { cost, clients, attendance } = toReconciliation(record, { price: PRICE, isCancelled: true });
    expect(cost).toBe(32.1);
    expect(attendance).toEqual(['missed']);
    const price = (amount: number) => `$${amount}`;
    const undone = 'Ben Carter (attended) charged $12.1 + payment added $5';
    expect(unreconcileSummary(clients?.[2] as ReconcileClient, price)).toBe(undone);
    // Without any spots in the data the list is undefined, not empty.
    expect(toReconciliation({}, { price: PRICE, isCancelled: false }).clients).toBeUndefined();
  });

  // Each row gives the text with prices, the text without them, and the spot. The rows also fix
  // what comes first: being reconciled beats the header text, and the header text beats the
  // packages held.
  it('shows the status of each client', () => {
    const price = (amount: number) => `$${amount}`;
    const cases: [string, string, Partial<SentSpot>][] = [
      ['Reconciled', 'Reconciled', { is_reconciled: 1, reconcile_header_text: 'Missed' }],
      ['Missed', 'Missed', { reconcile_header_text: 'Missed', packages: PACKAGES }],
      ['Membership', 'Membership', { is_booked: 1, membership_owing_id: '7', packages: PACKAGES }],
      ['$18', '', { is_booked: 1, booked_paid: 1, charged: '18.00', packages: PACKAGES }],
      ['Package + Membership', 'Package + Membership', { packages: PACKAGES, memberships: MEMBERSHIPS }],
      ['Package', 'Package', { packages: PACKAGES }],
      ['$20', '', { packages: PACKAGES, pays_money: 1 }],
      ['$20', '', { packages: PACKAGES, memberships: MEMBERSHIPS, pays_money: 1 }],
      ['$20', '', {}],
    ];
    for (const [text, withoutPrices, values] of cases) {
      const { client } = load(values);
      // Leaving out the price function stands for users who can't see prices. Where the status is
      // only a price, they get an empty text.
      expect([statusText(client, price), statusText(client)]).toEqual([text, withoutPrices]);
    }
  });

  // The client's balance is 0, so only a deduction or a payment is enough.
  it('makes staff deduct a credit or take a payment if the business requires it', () => {
    const { client } = load({ trainers_enable_reconcile_strict_credits: 1, packages: PACKAGES });
    const charged = deduct(client, 'package', false);
    // In turn: the package is deducted by default, nothing is deducted or paid, a payment is
    // taken, and the balance is 1. Only the second lacks credit.
    const all = [client, charged, { ...charged, newPayment: true }, { ...charged, client_balance: 1 }];
    expect(all.map(lacksCredit)).toEqual([false, true, false, false]);
  });
});

it('shows the credits left, including carried-over ones', () => {
  // More credits are left than the 12 of one period, so the text given with the membership is
  // expected, not "24 left from 12". A count of -1 means unlimited.
  const classes = { count_classes: 12, count_classes_leave: 24, count_sessions: -1 };
  const carrying = new ClientMembershipModel({ ...classes, classes: '24 left from 24' });
  const held = new ClientPackageModel({ count_classes: 10, count_classes_leave: 3 });
  // The second argument picks classes or sessions, which is why the same membership gives two
  // answers. The package has no text of its own, so its counts are used: "3 left from 10".
  expect([creditsLeft(carrying, true), creditsLeft(carrying, false), creditsLeft(held, true)]).toEqual([
    '24 left from 24',
    'unlimited',
    '3 left from 10',
  ]);
});

describe('the cost of a spot', () => {
  // Results hold both ids, with null for the kind that isn't used, so a comparison also shows that
  // the other kind was left alone.
  const PACKAGE = { client_package_id: '1', client_membership_id: null };
  const MEMBERSHIP = { client_package_id: null, client_membership_id: '2' };
  const NOBODY = { client_package_id: null, client_membership_id: null };

  it('is a credit or money, never both', () => {
    // Asks for a charge of 20 and a payment at once. The checks below change one condition at a
    // time to show which of these remain.
    const decision = { attendance: 'attended', isCharged: true, credit: null, amount: 20, isPaying: true };
    const open = { charged: 0 };
    expect(outcomeOf(decision, open)).toEqual({ ...NOBODY, charged: 20, isPaid: true });
    // The credit wins: the charge drops to 0 and the payment is dropped, although both were asked
    // for.
    expect(outcomeOf({ ...decision, credit: PACKAGE }, open)).toEqual({
      ...PACKAGE,
      charged: 0,
      isPaid: false,
    });
    // Not charging a late cancellation spares the credit and the 20. The payment remains, since
    // the client may still settle an older debt.
    const late = { ...decision, attendance: 'cancelled', isCharged: false, credit: PACKAGE };
    expect(outcomeOf(late, open)).toEqual({ ...NOBODY, charged: 0, isPaid: true });
    // What was paid when booking overrides the decision. The charge is the 18 of the booking, not
    // 20, and neither the membership nor another payment is taken.
    const paid = { booked_paid: 'online', charged: 18 };
    expect(outcomeOf({ ...decision, credit: MEMBERSHIP }, paid)).toEqual({
      ...NOBODY,
      charged: 18,
      isPaid: false,
    });
  });
});
