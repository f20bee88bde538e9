import { format } from '@core/records/days';
import { addMoney } from '@core/records/money';
import { lengthText } from '@core/records/texts';
import {
  BookingPermissionModel as Permission,
  type PayMode,
} from '@app/events/booking/booking-permission.model';
import { bookingParams, preBookingPermission } from '@app/events/booking/booking-rules';
import { type CancelWindow, cancelNotice, cancelWindow } from '@app/events/cancel-window';
import { EventModel } from '@app/events/event.model';
import { keepChoice } from '../pay-options/pay-options';
import { canBook, costOf } from '../road/booking-offer';

/** One date of a class that comes again, as the service tells it. */
export interface OfferedClass {
  readonly event: object;
  readonly class_params: {
    readonly booking_permissions: object;
    /** Markup. */
    readonly trainer_name?: string;
  };
}

export interface ClassBookingItem {
  readonly event: EventModel;
  readonly bookingInfo: Permission;
  /** "12 March, Thursday" */
  readonly date: string;
  readonly trainerName: string;
  /** "45 minutes" */
  readonly duration: string;
  readonly cost: number;
  readonly cancel: CancelWindow;
  readonly cancelNotice: string;
  /** The client has taken it out of the purchase. */
  readonly isOff?: boolean;
}

/** What is bought at once: the dates that are all paid in the same way. */
export interface Purchase {
  readonly paymode: PayMode | null;
  readonly items: readonly ClassBookingItem[];
  readonly cost: number;
}

/** Whether it can be part of the purchase, which each date can be taken out of. */
export const isForPurchase = ({ bookingInfo: { paymode } }: ClassBookingItem): boolean =>
  paymode === Permission.PAY_WITH_CARD || paymode === Permission.PAY_WITH_PAYPAL;

export const isPaidOnline = (item: ClassBookingItem): boolean => isForPurchase(item) && !item.isOff;

/** Only what can be booked and costs something is bought. */
function withoutPayment(permission: Permission): Permission {
  const isPayable = canBook(permission) && !permission.already_booked && !permission.free_booking;
  return isPayable ? permission : new Permission({ ...permission, paymode: null });
}

/** `known` has the choices that the client has made so far. */
export function toItem(
  { event: fields, class_params }: OfferedClass,
  known: readonly ClassBookingItem[],
  now: number,
  isBought = false,
): ClassBookingItem {
  const fresh = preBookingPermission(class_params.booking_permissions);
  const event = new EventModel({ ...fields, is_class: true, is_booked: fresh.already_booked });
  const before = known.find((item) => item.event.id === event.id);
  const bookingInfo = withoutPayment(keepChoice(fresh, before?.bookingInfo, isBought));
  return {
    event,
    bookingInfo,
    date: format('dd MMMM, EEEE', event.start),
    trainerName: class_params.trainer_name ?? '',
    duration: lengthText(event.minutes, 'minute'),
    cost: costOf(event, bookingInfo),
    cancel: cancelWindow(event, now),
    cancelNotice: cancelNotice(event, now),
    isOff: before?.isOff,
  };
}

/** Dates that were looked at, and are paid by themselves: no purchase could have them. */
export const leftOut = (
  all: readonly ClassBookingItem[],
  looked: ReadonlySet<string | null>,
): readonly ClassBookingItem[] =>
  all.filter(
    (item) =>
      looked.has(item.event.id ?? '') &&
      !isForPurchase(item) &&
      !item.bookingInfo.already_booked &&
      canBook(item.bookingInfo) &&
      Boolean(bookingParams(item.bookingInfo).params),
  );

/** The last date that is paid online says how. */
export function purchaseOf(all: readonly ClassBookingItem[]): Purchase {
  const paymode = all.findLast(isPaidOnline)?.bookingInfo.paymode ?? null;
  const items = all.filter((item) => isPaidOnline(item) && item.bookingInfo.paymode === paymode);
  return { paymode, items, cost: addMoney(...items.map(({ cost }) => cost)) };
}
