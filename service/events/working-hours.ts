import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { slotPeriod } from './busy-times.ts';
import type { Period } from './busy-times.ts';
import type { Event } from './event-record.ts';
import { joined } from './slots.ts';
import type { Span } from './slots.ts';
import { timeSlots } from './time-slot-record.ts';
import type { TimeSlot } from './time-slot-record.ts';

/** For trainers who have never set their hours. */
const DEFAULT_HOURS: Span = { from: 6 * 3600, to: 21 * 3600 };

/** The hours that a trainer has set. There are none before the first time. */
export const availableSlots = (context: Context, trainerId: string): readonly Stored<TimeSlot>[] =>
  timeSlots(context).where((slot) => slot.trainer_id === trainerId && !slot.is_blocked);

/**
 * When a trainer can be booked on a day. Trainers who have set their hours can't be booked at other times.
 */
export function hoursOf(context: Context, trainerId: string, day: string): readonly Span[] {
  const available = availableSlots(context, trainerId);
  if (!available.length) return [DEFAULT_HOURS];
  return available
    .filter(({ date }) => date === day)
    .map(({ seconds_from: from, seconds_to: to }) => ({ from, to }));
}

/** Returns whether these hours include a whole event, which can last past midnight. */
export function hoursTest(available: readonly TimeSlot[]): (event: Period) => boolean {
  const open = joined(available.map(slotPeriod));
  return (event) => open.some(({ from, to }) => from <= event.from && event.to <= to);
}

/** Whether the event's trainer has the whole day off. */
export const isOff = (context: Context, { trainer_id, date }: Pick<Event, 'trainer_id' | 'date'>): boolean =>
  trainer_id !== null &&
  timeSlots(context).where(
    (window) =>
      window.is_blocked === 1 &&
      window.wholeday === 1 &&
      window.trainer_id === trainer_id &&
      date.startsWith(window.date),
  ).length > 0;
