import { addDays, addHours, addMonths, isBefore, subHours } from 'date-fns';
import { cancelWindow, deadlineOf } from '../../src/app/events/cancel-window.ts';
import type { CancelWindow } from '../../src/app/events/cancel-window.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { clientArea } from '../settings/client-area-record.ts';
import type { Event } from './event-record.ts';

/** How far ahead, and how shortly before the start, clients can book. */
interface BookingPeriod {
  readonly beforeHours: number;
  /** In units; 0 means no limit. */
  readonly ahead: number;
  /** "-1" hours, "1" days, "7" weeks, "30" months. */
  readonly unit: string;
}

export function bookingPeriod(context: Context, isClass: boolean): BookingPeriod {
  const area = clientArea(context);
  const [beforeHours, unit, count] = isClass
    ? [
        area.restrict_booking_before_hours,
        area.restrict_clients_booking_period,
        area.restrict_clients_booking_period_count,
      ]
    : [
        area.restrict_sessions_booking_before_hours,
        area.restrict_clients_sessions_booking_period,
        area.restrict_clients_sessions_booking_period_count,
      ];
  // A unit without a count means 1.
  return { beforeHours, unit, ahead: unit ? count || 1 : 0 };
}

function farthest(now: Date, { ahead, unit }: BookingPeriod): Date | null {
  if (!ahead) return null;
  if (unit === '-1') return addHours(now, ahead);
  return unit === '30' ? addMonths(now, ahead) : addDays(now, ahead * Number(unit));
}

/** Whether an event with this start can be booked now. */
export function isBookable(start: Date, now: Date, period: BookingPeriod): boolean {
  const last = farthest(now, period);
  return isBefore(now, subHours(start, period.beforeHours)) && (!last || !isBefore(last, start));
}

/** How many seconds before the start a client who books now can cancel. */
export const cancelSeconds = (context: Context, event: Event): number =>
  deadlineOf({ ...event, start: dateOf(event.date) }, clientArea(context).session_cancellation_policy)
    .seconds;

/** Whether the client can still cancel the booking. */
export function cancelWindowFor(context: Context, event: Event, clientId: string): CancelWindow {
  const booking = event.bookings.find(({ client_id }) => client_id === clientId);
  return cancelWindow(
    { ...event, start: dateOf(event.date), agreed_cancellation: booking?.agreed_cancellation },
    context.now,
    clientArea(context).session_cancellation_policy,
  );
}
