/*
 * Tests the rules behind the booking buttons: whether a class can be booked, whether nothing can
 * pay for it, whether the store is offered, and which price counts. Each table row builds a
 * permission from a few fields, so a row shows just what decides its case.
 */
import { BookingPermissionModel } from '@app/events/booking/booking-permission.model';
import { isNoWayToPay } from '../booking.service';
import { canBook, canVisitStore, costOf } from './booking-offer';

/**
 * The least that makes a class bookable without being free. Rows spread it and add one obstacle.
 */
const open = { enable_class_booking: 1 };

// A free booking gets past a hidden button and a missing online setting, but not past a full
// class, as that check comes first.
it.each<[string, object, boolean]>([
  ['is open', { class_details: open }, true],
  ['is full', { class_details: { ...open, is_full_class: 1 } }, false],
  ['is full, and free', { class_details: { ...open, is_full_class: 1 }, free_booking: 1 }, false],
  ['is blocked', { class_details: open, disabledBooking: true }, false],
  ["can't be booked online", { class_details: {} }, false],
  ['is free, though hidden', { class_details: {}, free_booking: 1, isHideBookClassNew: true }, true],
  ['is hidden', { class_details: open, isHideBookClassNew: true }, false],
  ["can't be paid for", { class_details: open, isNoPaymode: true }, false],
  ['is unknown', {}, false],
])('offers to book a class that %s: %j', (_, fields, expected) => {
  expect(canBook(new BookingPermissionModel(fields))).toBe(expected);
});

// Null stands for a permission that isn't there yet, and must not count as unpayable. With
// package_membership, one package or one client membership is enough to pay.
it.each<[object | null, boolean]>([
  [null, false],
  [{}, false],
  [{ isNoPaymode: true }, true],
  [{ isNoPaymode: true, free_booking: 1 }, false],
  [{ isNoPaymode: true, payment: { paypalform: 1 } }, false],
  [{ global_event_pay_options: 'package_membership' }, true],
  [{ global_event_pay_options: 'package_membership', packages: [{ id: '1' }] }, false],
  [
    {
      global_event_pay_options: 'package_membership',
      memberships: { list_of_client_memberships: [{ id: '1' }] },
    },
    false,
  ],
])("knows whether %j can't be paid for", (fields, expected) => {
  expect(isNoWayToPay(fields && new BookingPermissionModel(fields))).toBe(expected);
});

it.each<[string, object, boolean, boolean]>([
  ['a client', {}, false, true],
  ['a family member without the master account', {}, true, false],
  ['a client with a free booking', { free_booking: 1 }, false, false],
  ['a client on the waiting list', { class_details: { waiting_list_joined: 1 } }, false, false],
  [
    'a client who could join the waiting list',
    { class_details: { waiting_list_join_enabled: 1 } },
    false,
    false,
  ],
  ['a client while the store is closed', { browse_purchase_pack_memb: 0 }, false, false],
])('decides whether to offer %s the store', (_, fields, isSubClient, expected) => {
  // The row's fields are spread last, so the final row can close the store with 0.
  const permission = new BookingPermissionModel({ browse_purchase_pack_memb: 1, ...fields });
  expect(canVisitStore(permission, isSubClient)).toBe(expected);
});

// A latest price of 0 is a real price: 18 in the list and 0 now gives 0. Only a missing one falls
// back to the list's 18.
it.each([
  [18, 15, 15],
  [0, 15, 15],
  [18, 0, 0],
  [18, undefined, 18],
])('prefers the latest price to the one in the list: %d, %d', (class_rate, event_cost, cost) => {
  expect(costOf({ class_rate }, new BookingPermissionModel({ event_cost }))).toBe(cost);
});
