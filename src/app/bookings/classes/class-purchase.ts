import { format } from '@core/records/days';
import { markup } from '@core/records/markup';
import { addMoney } from '@core/records/money';
import { firstOf, lengthText } from '@core/records/texts';
import {
  BookingPermissionModel as Permission,
  type PayMode,
} from '@app/events/booking/booking-permission.model';
import {
  bookingParams,
  creditName,
  preBookingPermission,
  renewalText,
} from '@app/events/booking/booking-rules';
import { type CancelWindow, cancelNotice, cancelWindow } from '@app/events/cancel-window';
import { EventModel } from '@app/events/event.model';
import { keepChoice } from '../pay-options/pay-options';
import { canBook, costOf } from '../flow/booking-offer';

/** One date of a recurring class, as the service returns it. */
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
  /**
   * True if the client wants to book it, false if they removed it, and undefined if they haven't looked at
   * it. "chosen" if they also chose how to pay for it.
   */
  readonly wanted?: boolean | 'chosen' | undefined;
}

/** The dates that are paid together, with the same payment method. */
export interface Purchase {
  readonly paymode: PayMode | null;
  readonly items: readonly ClassBookingItem[];
  readonly cost: number;
}

/** Whether the date can be part of a purchase. */
export const isForPurchase = ({ bookingInfo: { paymode } }: ClassBookingItem): boolean =>
  paymode === Permission.PAY_WITH_CARD || paymode === Permission.PAY_WITH_PAYPAL;

/** Whether the date has a tick, which the client can remove to leave it out of the booking. */
export const hasTick = (item: ClassBookingItem): boolean =>
  isForPurchase(item) || Boolean(item.bookingInfo.paymode && item.wanted !== undefined);

export const isPaidOnline = (item: ClassBookingItem): boolean => isForPurchase(item) && item.wanted !== false;

/** Only bookings that are possible and cost money can be part of a purchase. */
function withoutPayment(permission: Permission): Permission {
  const isPayable = canBook(permission) && !permission.already_booked && !permission.free_booking;
  return isPayable ? permission : new Permission({ ...permission, paymode: null });
}

/** A date that was to be paid online is still wanted if a package can now pay for it. */
const isWanted = (before: ClassBookingItem | undefined) =>
  before && isPaidOnline(before) ? true : before?.wanted;

/** `known` has the client's choices so far. */
export function toItem(
  { event: fields, class_params }: OfferedClass,
  known: readonly ClassBookingItem[],
  now: number,
): ClassBookingItem {
  const fresh = preBookingPermission(class_params.booking_permissions);
  const event = new EventModel({ ...fields, is_class: true, is_booked: fresh.already_booked });
  const before = known.find((item) => item.event.id === event.id);
  const bookingInfo = withoutPayment(keepChoice(fresh, before?.bookingInfo));
  return {
    event,
    bookingInfo,
    date: format('dd MMMM, EEEE', event.start),
    trainerName: class_params.trainer_name ?? '',
    duration: lengthText(event.minutes, 'minute'),
    cost: costOf(event, bookingInfo),
    cancel: cancelWindow(event, now),
    cancelNotice: cancelNotice(event, now),
    wanted: fresh.already_booked ? undefined : isWanted(before),
  };
}

/** Dates that the client wants but that can't be part of a purchase, as credits pay for them. */
export const leftOut = (all: readonly ClassBookingItem[]): readonly ClassBookingItem[] =>
  all.filter(
    (item) =>
      item.wanted &&
      !isForPurchase(item) &&
      !item.bookingInfo.already_booked &&
      canBook(item.bookingInfo) &&
      Boolean(bookingParams(item.bookingInfo).params),
  );

/** Names the dates that can't be cancelled once they are booked (markup). "" if there are none. */
export function finalDatesNote(items: readonly ClassBookingItem[]): string {
  const dates = items.filter(({ cancel }) => cancel.isClosed).map(({ date }) => markup`<b>${date}</b>`);
  return dates.length ? ["Can't be cancelled once booked:", ...firstOf(dates)].join('<br/>') : '';
}

/**
 * Asks whether to book these dates too (markup): first the dates, then the credits used, then what renews.
 * "" if the client has chosen how to pay for each, and nothing else needs an answer.
 */
export function othersQuestion(others: readonly ClassBookingItem[]): string {
  const renewals = new Set(others.map(({ bookingInfo }) => renewalText(bookingInfo)).filter(Boolean));
  const isAgreed = ({ wanted, cancel }: ClassBookingItem) => wanted === 'chosen' && !cancel.isClosed;
  if (!renewals.size && others.every(isAgreed)) return '';
  const nameDate = ({ date, cancel }: ClassBookingItem) =>
    markup`<b>${date}</b>` + (cancel.isClosed ? " (can't be cancelled once booked)" : '');
  const dates = others.map(nameDate);
  const credits = new Set(others.map(({ bookingInfo }) => creditName(bookingInfo)));
  const [credit] = credits.size === 1 ? credits : [];
  const what = others.length > 1 ? 'these' : 'this one';
  const question = `Book ${what} too${credit ? `, with ${credit}` : ''}?`;
  return [...firstOf(dates), question, ...renewals].join('<br/>');
}

/** The notices that the client has read for each class. */
export const seenOf = (items: readonly ClassBookingItem[]): Readonly<Record<string, unknown>> =>
  Object.fromEntries(items.map(({ event, bookingInfo }) => [event.id ?? '', bookingInfo.seen]));

/** The last date that is paid online decides the payment method. */
export function purchaseOf(all: readonly ClassBookingItem[]): Purchase {
  const paymode = all.findLast(isPaidOnline)?.bookingInfo.paymode ?? null;
  const items = all.filter((item) => isPaidOnline(item) && item.bookingInfo.paymode === paymode);
  return { paymode, items, cost: addMoney(...items.map(({ cost }) => cost)) };
}
