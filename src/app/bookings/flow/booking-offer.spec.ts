import { BookingPermissionModel } from '@app/events/booking/booking-permission.model';
import { isNoWayToPay } from '../booking.service';
import { canBook, canVisitStore, costOf } from './booking-offer';

const open = { enable_class_booking: 1 };

it.each<[string, object, boolean]>([
  ['is open', { class_details: open }, true],
  ['is full', { class_details: { ...open, is_full_class: 1 } }, false],
  ['is full, and free', { class_details: { ...open, is_full_class: 1 }, free_booking: 1 }, false],
  ['is blocked', { class_details: open, disabledBooking: true }, false],
  ['is not for booking online', { class_details: {} }, false],
  ['is free, though hidden', { class_details: {}, free_booking: 1, isHideBookClassNew: true }, true],
  ['is hidden', { class_details: open, isHideBookClassNew: true }, false],
  ["can't be paid", { class_details: open, isNoPaymode: true }, false],
  ['is unknown', {}, false],
])('offers to book a class that %s: %j', (_, fields, expected) => {
  expect(canBook(new BookingPermissionModel(fields))).toBe(expected);
});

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
])('knows of %j whether there is no way to pay', (fields, expected) => {
  expect(isNoWayToPay(fields && new BookingPermissionModel(fields))).toBe(expected);
});

it.each<[string, object, boolean, boolean]>([
  ['who may buy', {}, false, true],
  ['one of a family', {}, true, false],
  ['who pays nothing', { free_booking: 1 }, false, false],
  ['who waits for a spot', { class_details: { waiting_list_joined: 1 } }, false, false],
  ['who could wait for a spot', { class_details: { waiting_list_join_enabled: 1 } }, false, false],
  ['nobody where the store is closed', { browse_purchase_pack_memb: 0 }, false, false],
])('leads %s to the store', (_, fields, isSubClient, expected) => {
  const permission = new BookingPermissionModel({ browse_purchase_pack_memb: 1, ...fields });
  expect(canVisitStore(permission, isSubClient)).toBe(expected);
});

it('takes the price that holds now before that of the list', () => {
  const permission = new BookingPermissionModel({ event_cost: 15 });
  expect([costOf({ class_rate: 18 }, permission), costOf({ class_rate: 0 }, permission)]).toEqual([15, 15]);
});
