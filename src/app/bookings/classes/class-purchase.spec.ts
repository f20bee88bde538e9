/*
 * Checks how offered dates become booking items and which of them are paid together, booked with
 * credits or left alone. The helper builds items from a payable base against a fixed clock, so a
 * case lists just the fields that differ. Earlier items are passed back in as known ones to
 * imitate a reload of the list.
 */
import {
  type ClassBookingItem,
  finalDatesNote,
  leftOut,
  othersQuestion,
  purchaseOf,
  toItem,
} from './class-purchase';

/**
 * Local time, 10 March 2026 at 8:00, because months count from 0. The cancellation cases depend on
 * this hour.
 */
const NOW = new Date(2026, 2, 10, 8).getTime();
const PAYABLE = {
  is_class: 1,
  way_payment: { allow_payment: 1 },
  exist_way_of_payment: 1,
  payment: { gateway_name: 'Stripe', has_pay_method_connected: 1 },
  class_details: { enable_class_booking: 1 },
};
/**
 * The spread is shallow, so this payment object replaces the card gateway as a whole instead of
 * adding to it.
 */
const PAYPAL = { ...PAYABLE, payment: { paypalform: 1 } };

/**
 * The permission is also merged one level deep: a case that passes class_details has to repeat
 * enable_class_booking, or the date could no longer be booked at all.
 */
const item = (permission: object, fields: object = {}, known: readonly ClassBookingItem[] = []) =>
  toItem(
    {
      event: { id: '5', date: '2026-03-12 18:00:00', duration: 2700, class_rate: 18, ...fields },
      class_params: { booking_permissions: { ...PAYABLE, ...permission } },
    },
    known,
    NOW,
  );

it.each<[string, object, string | null]>([
  ['costs money', {}, 'pay_with_card'],
  ['is booked already', { already_booked: 1 }, null],
  ['is free', { free_booking: 1 }, null],
  ['is full', { class_details: { enable_class_booking: 1, is_full_class: 1 } }, null],
  ['is blocked', { class_details: { enable_class_booking: 1, is_event_blocked_to_book: 1 } }, null],
])('decides whether a date that %s is part of the purchase', (_, permission, paymode) => {
  expect(item(permission).bookingInfo.paymode).toBe(paymode);
});

// The choice is matched by event id. Card payment survives for id 5, while id 6 has no earlier
// item and gets the preselected package again.
it("keeps the client's choices when the dates reload", () => {
  const ways = { way_payment: { allow_payment: 1, allow_package: 1 }, packages: [{ id: '7' }] };
  const before = item(ways);
  expect(before.bookingInfo.paymode).toBe('deduct_package');
  const chosen = { ...before, bookingInfo: { ...before.bookingInfo, paymode: 'pay_with_card' } };
  expect(item(ways, {}, [chosen as ClassBookingItem]).bookingInfo.paymode).toBe('pay_with_card');
  expect(item(ways, { id: '6' }, [chosen as ClassBookingItem]).bookingInfo.paymode).toBe('deduct_package');
});

// The last date paid online sets the method, so the PayPal date pushes out the card date before
// it. Two card dates at 18 add up to 36, and the free one between them adds nothing.
it('only combines dates with the same payment method', () => {
  const [one, other, free] = [item({}), item(PAYPAL), item({ free_booking: 1 })];
  expect(purchaseOf([free])).toEqual({ paymode: null, items: [], cost: 0 });
  expect(purchaseOf([one, free, one])).toEqual({ paymode: 'pay_with_card', items: [one, one], cost: 36 });
  expect(purchaseOf([one, other])).toEqual({ paymode: 'paypal_payment', items: [other], cost: 18 });
  const off = { ...item({}), wanted: false };
  expect(purchaseOf([one, off])).toEqual({ paymode: 'pay_with_card', items: [one], cost: 18 });
  // The removed date doesn't come back when the list reloads.
  expect(purchaseOf([item({}, {}, [off])]).items).toEqual([]);
});

it("finds the wanted dates that aren't part of a purchase", () => {
  const credit = {
    way_payment: { allow_package: 1 },
    packages: [{ id: '7', package_name_f: 'Gold (3 left)' }],
  };
  // Sets the tick after the item is built, as toItem takes it from a known item and never from the
  // service's fields.
  const wanted = (permission: object, id: string) => ({ ...item(permission, { id }), wanted: true });
  // Just date 2 passes: 1 is paid by card, 3 isn't wanted, 4 is booked, 5 is full and 6 has no
  // preselected way to pay.
  const all = [
    wanted({}, '1'),
    wanted(credit, '2'),
    item(credit, { id: '3' }),
    wanted({ ...credit, already_booked: 1 }, '4'),
    wanted({ ...credit, class_details: { enable_class_booking: 1, is_full_class: 1 } }, '5'),
    // Nothing is preselected if there are several options.
    wanted({ ...credit, memberships: { list_of_client_memberships: [{ id: '8' }] } }, '6'),
  ];
  expect(leftOut(all).map(({ event }) => event.id)).toEqual(['2']);
  expect(othersQuestion(leftOut(all))).toBe(
    '<b>12 March, Thursday</b><br/>Book this one too, with Gold (3 left)?',
  );
  const chosen = leftOut(all).map((one) => ({ ...one, wanted: 'chosen' }) as const);
  expect(othersQuestion(chosen)).toBe('');
  // Even a chosen way to pay doesn't silence the question once a date is past its cancellation
  // deadline.
  const closed = chosen.map((one) => ({ ...one, cancel: { isClosed: true, text: '' } }));
  expect(othersQuestion(closed)).toContain(
    "<b>12 March, Thursday</b> (can't be cancelled once booked)<br/>Book",
  );
  // A date paid by card stays wanted if a package can now pay, unless it was removed.
  const before = [item({}, { id: '1' }), { ...item({}, { id: '2' }), wanted: false }];
  expect(leftOut(['1', '2'].map((id) => item(credit, { id }, before))).map(({ event }) => event.id)).toEqual([
    '1',
  ]);
});

it('shows the day, duration and cancellation deadline of each date', () => {
  const policy = { class_cancellation_policy: 2, class_cancellation_policy_type: 'days' };
  expect(item({}, policy)).toMatchObject({ date: '12 March, Thursday', duration: '45 minutes' });
  expect(item({}, { duration: 60 }).duration).toBe('1 minute');
  expect(item({}, policy).cancel.isClosed).toBe(false);
  // Two days before 7:00 on 12 March is 7:00 on 10 March, an hour before the fixed clock. The same
  // policy with the 18:00 start still leaves ten hours.
  const late = item({}, { ...policy, date: '2026-03-12 07:00:00' });
  expect(late.cancel.text).toContain('2 day(s)');
  expect(finalDatesNote([item({}, policy)])).toBe('');
  expect(finalDatesNote([item({}, policy), late])).toBe(
    "Can't be cancelled once booked:<br/><b>12 March, Thursday</b>",
  );
});
