import type { Context } from '../core/context.ts';
import type { Event } from './event-record.ts';
import type { Span } from './slots.ts';
import { windows } from './window-record.ts';

/** For who has never set when they are there. */
const USUAL: Span = { from: 6 * 3600, to: 21 * 3600 };

/** When a trainer can be booked on a day. Who has set times at which they are there can be at no other time. */
export function hoursOf(context: Context, trainerId: string, day: string) {
  const theirs = windows(context).where(({ trainer_id }) => trainer_id === trainerId);
  const spans = (is_blocked: 0 | 1) =>
    theirs
      .filter((window) => window.date === day && window.is_blocked === is_blocked)
      .map(({ seconds_from: from, seconds_to: to }) => ({ from, to }));
  const isSet = theirs.some(({ is_blocked }) => !is_blocked);
  return { open: isSet ? spans(0) : [USUAL], blocked: spans(1), isSet };
}

/** Whether the trainer of an event has that day off, as on a holiday. */
export const isOff = (context: Context, { trainer_id, date }: Pick<Event, 'trainer_id' | 'date'>): boolean =>
  trainer_id !== null &&
  windows(context).where(
    (window) =>
      window.is_blocked === 1 &&
      window.wholeday === 1 &&
      window.trainer_id === trainer_id &&
      date.startsWith(window.date),
  ).length > 0;
