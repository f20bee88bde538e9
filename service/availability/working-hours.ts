import type { Context } from '../core/context.ts';
import type { Collection, Stored } from '../core/store.ts';
import type { Event } from '../events/event-record.ts';
import { slotPeriod } from './busy-times.ts';
import type { Period } from './busy-times.ts';
import { joined } from './start-times.ts';
import type { Span } from './start-times.ts';
import { timeSlots } from './time-slot-record.ts';
import type { TimeSlot } from './time-slot-record.ts';

/** For trainers who have never set their hours. */
const DEFAULT_HOURS: Span = { from: 6 * 3600, to: 21 * 3600 };

/** All hours that a trainer has set, including those of the past. */
export const availableSlots = (context: Context, trainerId: string | null): readonly Stored<TimeSlot>[] =>
  timeSlots(context).where((slot) => slot.trainer_id === trainerId && !slot.is_blocked);

/** The day from which a trainer removed repeating hours. */
interface RemovedHours {
  readonly trainer_id: string | null;
  readonly date: string;
}

export const removedHours = (context: Context): Collection<RemovedHours> =>
  context.collection('removed_hours');

/**
 * The hours that limit when a trainer can be booked on a day. If hours were removed from a day on, earlier ones stop
 * counting then, as they would close online booking for good.
 */
export function hoursFor(context: Context, trainerId: string, day: string): readonly Stored<TimeSlot>[] {
  const removed = removedHours(context).where(
    ({ trainer_id, date }) => trainer_id === trainerId && date <= day,
  );
  return availableSlots(context, trainerId).filter((slot) => removed.every(({ date }) => date <= slot.date));
}

/**
 * When a trainer can be booked on a day. Trainers who have set their hours can't be booked at other times.
 */
export function hoursOf(context: Context, trainerId: string, day: string): readonly Span[] {
  const available = hoursFor(context, trainerId, day);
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
    (slot) =>
      slot.is_blocked === 1 &&
      slot.wholeday === 1 &&
      slot.trainer_id === trainer_id &&
      date.startsWith(slot.date),
  ).length > 0;
