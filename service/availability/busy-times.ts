import { addSeconds } from '../../src/app/core/records/clock.ts';
import { addDays } from '../../src/app/core/records/plain-days.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { events, isBooked } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { requestsToBook } from '../messaging/message-record.ts';
import { timeSlots } from './time-slot-record.ts';
import type { TimeSlot } from './time-slot-record.ts';

/** From "yyyy-MM-dd HH:mm:ss" until just before `to`. */
export interface Period {
  readonly from: string;
  readonly to: string;
}

/** Exactly one of the fields is set. */
export interface BusyTime extends Period {
  readonly event?: Stored<Event>;
  readonly request?: ReturnType<typeof requestsToBook>[number];
  readonly unavailable?: Stored<TimeSlot>;
}

export const isOverlapping = (one: Period, other: Period) => one.from < other.to && other.from < one.to;

export const periodOf = ({ date, duration }: Pick<Event, 'date' | 'duration'>): Period => ({
  from: date,
  to: addSeconds(date, duration),
});

export const slotPeriod = ({ date, seconds_from, seconds_to }: TimeSlot): Period => ({
  from: addSeconds(`${date} 00:00:00`, seconds_from),
  to: addSeconds(`${date} 00:00:00`, seconds_to),
});

/** Returns what a trainer has between two times: events, approved requests to book, and unavailable time. */
export function busyTimes(context: Context, trainerId: string | null, period: Period): readonly BusyTime[] {
  // Any number of events can take place without a trainer.
  if (!trainerId) return [];
  // Nothing lasts longer than a day.
  const earliest = addDays(period.from, -1);
  const isIn = (record: { readonly date: string; readonly trainer_id: string | null }) =>
    record.trainer_id === trainerId && record.date >= earliest && record.date < period.to;
  const booked = events(context)
    .where((event) => !event.cancelled && isIn(event))
    .map((event) => ({ ...periodOf(event), event }));
  const requested = requestsToBook(context, trainerId)
    .filter(isIn)
    .map((request) => ({ ...periodOf(request), request }))
    // The client's session may have been booked without the request.
    .filter(
      (time) => !booked.some((b) => isBooked(b.event, time.request.client_id) && isOverlapping(b, time)),
    );
  const unavailable = timeSlots(context)
    .where((slot) => slot.is_blocked === 1 && isIn(slot))
    .map((slot) => ({ ...slotPeriod(slot), unavailable: slot }));
  return [...booked, ...requested, ...unavailable].filter((time) => isOverlapping(time, period));
}

interface TrainerPeriod extends Period {
  readonly trainer_id: string | null;
}

/** The same for many times, such as the days of a series, but reads a calendar with thousands of events only once. */
export function busyTimesIn<T extends TrainerPeriod>(
  context: Context,
  periods: readonly T[],
): readonly { readonly period: T; readonly busy: readonly BusyTime[] }[] {
  return [...Map.groupBy(periods, ({ trainer_id }) => trainer_id)].flatMap(([trainerId, own]) => {
    const [from = ''] = own.map((period) => period.from).sort();
    const to =
      own
        .map((period) => period.to)
        .sort()
        .at(-1) ?? '';
    const all = busyTimes(context, trainerId, { from, to });
    return own.map((period) => ({ period, busy: all.filter((time) => isOverlapping(time, period)) }));
  });
}
