/*
 * Checks the booking rules with small permission records, each naming only the fields that matter
 * to its case. The first group covers what is derived from the service's answer: the preselected
 * payment option, whether a class is hidden and whether payment is due now. The second covers the
 * request, or the message shown in its place. The last two tests cover the helpers for payment
 * methods, PayPal, and free or disabled bookings. The tables mostly pin the order in which the
 * rules are tried, so moving a condition in the rules can break a row.
 */
import { BookingPermissionModel } from './booking-permission.model';
import {
  bookingParams,
  isDisabledBooking,
  isFreeBooking,
  needsPayMethod,
  paysWithPaypal,
  preBookingPermission,
} from './booking-rules';

/**
 * A class that can be booked online and costs something, so it is hidden only for what a row adds.
 * Rows are spread over it one level deep: a row with its own `class_details` replaces the whole
 * object.
 */
const CLASS = { is_class: 1, event_cost: 18, class_details: { enable_class_booking: 1 } };
const held = [{ id: '7' }, { id: '8' }];
const joined = { list_of_client_memberships: [{ id: '9' }] };
const card = { allow_payment: 1 };
/**
 * Says what the event accepts, not what the client holds. With these flags and neither `held` nor
 * `joined`, no option is preselected, even if a card is accepted too.
 */
const credits = { allow_package: 1, allow_membership: 1 };

describe('preBookingPermission', () => {
  // Each row has its name, the added fields and the expected `paymode`. A package or membership
  // without the other kind wins first, then come blocked credits, a card that can be added,
  // PayPal, required credits, an accepted card and finally the balance. "Only" is about the kind:
  // `held` has two packages and still leads to `deduct_package`. An empty
  // `restricted_services_text` object counts as present, which is why that row ends in null.
  it.each<[string, object, string | null]>([
    ['a card if nothing else is accepted', { way_payment: card }, 'pay_with_card'],
    ['the balance', { way_payment: { allow_in_credit: 1 } }, 'pay_with_incredit'],
    ['a card before the balance', { way_payment: { ...card, allow_in_credit: 1 } }, 'pay_with_card'],
    [
      'nothing if credits are required and the client has none',
      { way_payment: { ...card, ...credits } },
      null,
    ],
    ['the only package', { way_payment: { ...card, ...credits }, packages: held }, 'deduct_package'],
    ['the only membership', { way_payment: credits, memberships: joined }, 'deduct_membership'],
    ['neither if there are both', { way_payment: credits, packages: held, memberships: joined }, null],
    [
      "no money while the client's package isn't paid for",
      { way_payment: card, allow_paymethod_add: 1, is_client_pay_allowed: 1, restricted_services_text: {} },
      null,
    ],
    ['PayPal without a gateway', { way_payment: card, payment: { paypalform: 1 } }, 'paypal_payment'],
    [
      'a card beside PayPal',
      { way_payment: card, payment: { paypalform: 1, gateway_name: 'Stripe' } },
      'pay_with_card',
    ],
    [
      'a new card rather than PayPal',
      { payment: { paypalform: 1 }, allow_paymethod_add: 1, is_client_pay_allowed: 1 },
      'pay_with_card',
    ],
  ])('chooses %s', (_, fields, paymode) => {
    expect(preBookingPermission({ ...CLASS, ...fields }).paymode).toBe(paymode);
  });

  it('preselects the first of each kind, and limits the store', () => {
    const restrictions_data = {
      packages: [
        { id: '1', checked: 1 },
        { id: '2', checked: 0 },
      ],
    };
    // With both kinds held, `paymode` stays null, yet the first id of each is filled in, so either
    // is ready once the client picks a kind.
    const fields = { way_payment: credits, packages: held, memberships: joined, restrictions_data };
    // Package 2 isn't ticked and drops out. The restrictions name no memberships, which gives an
    // empty list rather than a missing one.
    expect(preBookingPermission({ ...CLASS, ...fields })).toMatchObject({
      packageId: '7',
      membershipId: '9',
      restricPackages: ['1'],
      restricMemberships: [],
    });
  });

  // The last column tells whether the class is hidden. The row without any way to pay is hidden,
  // and the same row with `free_booking` is shown. A cost of 0 hides a class too unless credits
  // are accepted.
  it.each<[string, object, boolean]>([
    ['can be paid', { way_payment: card }, false],
    ['is full', { way_payment: card, is_full_class: 1 }, true],
    ['is closed to clients', { way_payment: card, disallow_bookings: 1 }, true],
    ["can't be booked online", { way_payment: card, class_details: null }, true],
    ["can't be paid", {}, true],
    ["can't be paid, and needn't", { free_booking: 1 }, false],
    ['costs nothing, and takes no credits', { way_payment: card, event_cost: 0 }, true],
  ])('knows whether to offer a class that %s', (_, fields, isHidden) => {
    expect(preBookingPermission({ ...CLASS, ...fields }).isHideBookClassNew).toBe(isHidden);
  });

  it("lets clients pay later only if they can't pay now", () => {
    // Payment can wait only if four things hold together: there is no way to pay, it isn't a
    // class, the event has no stricter option of its own, and the business makes payment optional.
    // This session meets them all, and each later expectation breaks one.
    const session = { is_class: 0, global_event_pay_options: 'optional_payment' };
    expect(preBookingPermission(session).need_to_pay).toBe(false);
    expect(preBookingPermission({ ...session, way_payment: card }).need_to_pay).toBe(true);
    expect(preBookingPermission({ ...session, is_class: 1 }).need_to_pay).toBe(true);
    // A session that only takes money can still be paid with PayPal.
    expect(preBookingPermission({ ...session, event_pay_options: 'payment_only' }).need_to_pay).toBe(true);
  });
});

describe('bookingParams', () => {
  const PICK = 'Select a payment option';
  // The last column is the whole result: `params` to send, a `problem` to show, or an empty object
  // for PayPal, which makes no request here. Free bookings are settled first, then those due at
  // once or payable later, and only then does `paymode` count. That is why the free row ignores
  // its card.
  it.each<[string, object, object]>([
    ['free', { free_booking: 1, paymode: 'pay_with_card' }, { params: { event_id: '5' } }],
    [
      'free by rule',
      { free_booking: 1, event_pay_options: 'immediately' },
      { params: { event_id: '5', mode: 'free_booking' } },
    ],
    [
      'at once',
      { global_event_pay_options: 'immediately', paymode: 'pay_with_card' },
      { params: { event_id: '5' } },
    ],
    [
      'at once, unless the event says otherwise',
      { global_event_pay_options: 'immediately', event_pay_options: 'package_membership' },
      { problem: PICK },
    ],
    [
      'paid later',
      { global_event_pay_options: 'optional_payment', need_to_pay: false, force_book: 1 },
      { params: { event_id: '5', force_book: true } },
    ],
    [
      'from a package, with the notices that were read',
      { paymode: 'deduct_package', packageId: '7', membershipId: '9', seen: ['$20'] },
      { params: { event_id: '5', mode: 'deduct_package', client_package_id: '7', seen: ['$20'] } },
    ],
    [
      'from a membership',
      { paymode: 'deduct_membership', packageId: '7', membershipId: '9' },
      { params: { event_id: '5', mode: 'deduct_membership', membership_owing_id: '9' } },
    ],
    ['by card', { paymode: 'pay_with_card' }, { params: { event_id: '5', mode: 'pay_with_card' } }],
    [
      'by card if only PayPal is accepted',
      { paymode: 'pay_with_card', restrict_booking_opts: 'payment_only' },
      { problem: expect.stringContaining('only the Paypal payment method is allowed') },
    ],
    ['with PayPal', { paymode: 'paypal_payment' }, {}],
    ['nothing without a payment option', {}, { problem: PICK }],
    [
      'nothing if payment is required',
      { global_event_pay_options: 'force_payments' },
      { problem: `${PICK} or buy a package/membership` },
    ],
  ])('books %s', (_, fields, sent) => {
    // `need_to_pay` comes before the row's fields, so that the row for paying later can switch it
    // off.
    const permission = new BookingPermissionModel({ need_to_pay: true, ...fields });
    // `toEqual` ignores undefined properties, so rows without notices needn't mention `seen`. Rows
    // with both a package id and a membership id show that only the one matching `paymode` is
    // sent.
    expect(bookingParams(permission, '5')).toEqual(sent);
  });
});

it('never asks for payment for a free booking', () => {
  // Meets every condition for asking: a card is chosen and accepted, there are a gateway and a
  // button title, and no method is connected. Adding `free_booking` is then the only difference
  // between the two expectations.
  const toPay = {
    paymode: 'pay_with_card',
    way_payment: card,
    payment: { gateway_name: 'Stripe', pay_button_title: 'Add a card' },
  };
  expect(needsPayMethod(new BookingPermissionModel(toPay))).toBe(true);
  expect(needsPayMethod(new BookingPermissionModel({ ...toPay, free_booking: 1 }))).toBe(false);
  const paypal = { paymode: 'paypal_payment' };
  expect(paysWithPaypal(new BookingPermissionModel(paypal))).toBe(true);
  expect(paysWithPaypal(new BookingPermissionModel({ ...paypal, free_booking: 1 }))).toBe(false);
});

// After the fields come the cost, whether it is free, and whether the button is disabled. Free
// means the `free_booking` flag, not a cost of 0: the row that costs 0 isn't free, but stays
// enabled because a missing way to pay matters only above 0. With optional payment the flag alone
// doesn't count as free either, as `isAnyRule` is left off.
it.each<[string, object, cost: number, isFree: boolean, isDisabled: boolean]>([
  ['free', { free_booking: 1, isNoPaymode: true }, 18, true, false],
  ['optional', { free_booking: 1, global_event_pay_options: 'optional_payment' }, 18, false, false],
  ['to pay', {}, 18, false, false],
  ['without a way to pay', { isNoPaymode: true }, 18, false, true],
  ['to pay with PayPal alone', { isNoPaymode: true, payment: { paypalform: 1 } }, 18, false, false],
  ['free, without a way to pay', { isNoPaymode: true }, 0, false, false],
  ['for credits that are missing', { global_event_pay_options: 'package_membership' }, 18, false, true],
  ['for credits', { global_event_pay_options: 'package_membership', packages: held }, 18, false, false],
])('knows whether a booking %s is free or disabled', (_, fields, cost, isFree, isDisabled) => {
  // Made directly rather than by `preBookingPermission`, so rows set `isNoPaymode` themselves. The
  // constructor fills in an empty `payment` and `memberships`, which the rules read without
  // checking.
  const permission = new BookingPermissionModel(fields);
  expect([isFreeBooking(permission), isDisabledBooking(permission, cost)]).toEqual([isFree, isDisabled]);
});
