import type { BookingPermissionModel } from '@app/events/booking/booking-permission.model';
import type { EventModel } from '@app/events/event.model';
import { isNoWayToPay } from '../booking.service';

/** What a class costs this client. The class may come from a list with an older price. */
export const costOf = (
  { class_rate }: Pick<EventModel, 'class_rate'>,
  { event_cost }: BookingPermissionModel,
): number => event_cost ?? class_rate;

/** Whether the client can book the class, with any payment option. */
export function canBook(permission: BookingPermissionModel): boolean {
  const { class_details: details, free_booking, isHideBookClassNew, disabledBooking } = permission;
  if (!details || details.is_full_class || disabledBooking || isNoWayToPay(permission)) return false;
  return Boolean(free_booking || (!isHideBookClassNew && details.enable_class_booking));
}

/**
 * Whether the client could buy a package or membership for this. In a family, only the master account can.
 */
export function canVisitStore(permission: BookingPermissionModel, isSubClient: boolean): boolean {
  const { class_details: details, free_booking, browse_purchase_pack_memb } = permission;
  const isWaiting = details?.waiting_list_join_enabled || details?.waiting_list_joined;
  return Boolean(!isSubClient && !free_booking && browse_purchase_pack_memb && !isWaiting);
}
