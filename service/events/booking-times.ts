import { addDays, addHours, addMonths, isBefore, subHours } from 'date-fns';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import { clientArea } from '../settings/client-area-record.ts';
import type { Event } from './event-record.ts';

/** How far ahead, and how shortly before the start, clients can book. */
export interface BookingPeriod {
  readonly beforeHours: number;
  /** 0 is as far as there are events. */
  readonly ahead: number;
  /** "-1" hours, "1" days, "7" weeks, "30" months. */
  readonly unit: string;
}

export function bookingPeriod(context: Context, isClass: boolean): BookingPeriod {
  const area = clientArea(context);
  return isClass
    ? {
        beforeHours: area.restrict_booking_before_hours,
        ahead: area.restrict_clients_booking_period_count,
        unit: area.restrict_clients_booking_period,
      }
    : {
        beforeHours: area.restrict_sessions_booking_before_hours,
        ahead: area.restrict_clients_sessions_booking_period_count,
        unit: area.restrict_clients_sessions_booking_period,
      };
}

function farthest(now: Date, { ahead, unit }: BookingPeriod): Date | null {
  if (!ahead || !unit) return null;
  if (unit === '-1') return addHours(now, ahead);
  return unit === '30' ? addMonths(now, ahead) : addDays(now, ahead * Number(unit));
}

/** Whether something that starts then can be booked now. */
export function isBookable(start: Date, now: Date, period: BookingPeriod): boolean {
  const last = farthest(now, period);
  return isBefore(now, subHours(start, period.beforeHours)) && (!last || !isBefore(last, start));
}

const HOURS: Readonly<Record<string, number>> = { minutes: 1 / 60, hours: 1, days: 24 };

/** How many hours before the start a client can still cancel. */
export function cancelHours(context: Context, event: Event): number {
  if (!event.is_class) return clientArea(context).session_cancellation_policy;
  return event.class_cancellation_policy * (HOURS[event.class_cancellation_policy_type] ?? 1 / 60);
}

export const canCancel = (context: Context, event: Event) =>
  dateOf(event.date).getTime() - cancelHours(context, event) * 3_600_000 >= context.now.getTime();
