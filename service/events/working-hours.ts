import type { Context } from '../core/context.ts';
import type { Event } from './event-record.ts';
import type { Span } from './slots.ts';
import { timeSlots } from './time-slot-record.ts';

/** For trainers who have never set their hours. */
const DEFAULT_HOURS: Span = { from: 6 * 3600, to: 21 * 3600 };

/**
 * When a trainer can be booked on a day. Trainers who have set their hours can't be booked at other times.
 */
export function hoursOf(context: Context, trainerId: string, day: string) {
  const theirs = timeSlots(context).where(({ trainer_id }) => trainer_id === trainerId);
  const spans = (is_blocked: 0 | 1) =>
    theirs
      .filter((window) => window.date === day && window.is_blocked === is_blocked)
      .map(({ seconds_from: from, seconds_to: to }) => ({ from, to }));
  const isSet = theirs.some(({ is_blocked }) => !is_blocked);
  return { open: isSet ? spans(0) : [DEFAULT_HOURS], blocked: spans(1), isSet };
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
