/*
 * Checks planned time slots against the stored ones and against events, and puts the clashes into
 * words. One overlap test, built from the planned slots, serves both searches: stored slots go
 * into it as they are, while events are first turned into a day and a span of seconds. Planned
 * slots of either kind are held against other slots, but only blocked ones with a changed time are
 * held against events. Nothing is stored here; the caller gets null or an object with the lists of
 * clashes.
 */
import { format } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import { firstOf } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { dateOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { byDate, events } from './event-record.ts';
import type { Event } from './event-record.ts';
import { namesFor } from './event-rights.ts';
import { titleOf } from './settle.ts';
import { clock, secondsAt, timeSlots } from './time-slot-record.ts';
import type { TimeSlot } from './time-slot-record.ts';

function nameOf({ date, wholeday, seconds_from, seconds_to, block_description }: TimeSlot): string {
  const time = wholeday
    ? 'whole day'
    : [seconds_from, seconds_to].map((at) => clock(at, 'h:mm aaa')).join(' - ');
  return markup`${format(dateOf(date), 'EEE d MMM yyyy')}, ${time} ${block_description}`.trim();
}

const SHOWN = 5;

/**
 * What the planned time slots would overlap, not counting the ones they replace. Null if the time is free.
 */
export function overlapOf(
  context: Context,
  planned: readonly TimeSlot[],
  before: readonly Stored<TimeSlot>[],
): object | null {
  const isOver = overlapWith(planned);
  const crossed = timeSlots(context).where(
    (other) => isOver(other) && !before.some(({ id }) => id === other.id),
  );
  // Slots are paired by position, so `before` has to be in the same order as `planned`. A planned
  // slot without a counterpart counts as changed and is checked.
  const blocked = planned.filter((window, at) => window.is_blocked && !isSameTime(before[at], window));
  const booked = eventsIn(context, blocked);
  if (crossed.length + booked.length === 0) return null;
  return {
    error: `This overlaps with ${crossed.length ? 'other time slots' : 'bookings'}.`,
    cross_bloks: firstOf(crossed.map(nameOf), SHOWN).join('<br/>'),
    cross_events: booked.map((event) => eventName(context, event)).join('<br/>'),
  };
}

/** Returns whether a time overlaps the planned time slots, of which there is one a day. */
function overlapWith(planned: readonly TimeSlot[]) {
  // A second slot on the same date would replace the first one here and go unchecked.
  const byDay = new Map(planned.map((window) => [window.date, window]));
  return (time: Pick<TimeSlot, 'date' | 'trainer_id' | 'seconds_from' | 'seconds_to'>): boolean => {
    const window = byDay.get(time.date);
    if (!window || window.trainer_id !== time.trainer_id) return false;
    // Both comparisons are strict, so times that only touch don't overlap: 9:00 to 12:00 (32400 to
    // 43200) leaves 12:00 to 15:00 free, as 43200 < 43200 is false.
    return time.seconds_from < window.seconds_to && window.seconds_from < time.seconds_to;
  };
}

/** If a blocked time stays the same, its bookings were already reported when it was created. */
const isSameTime = (before: TimeSlot | undefined, values: TimeSlot) =>
  before !== undefined &&
  (['is_blocked', 'seconds_from', 'seconds_to', 'trainer_id'] as const).every(
    (name) => before[name] === values[name],
  );

/** The trainer's events during these time slots. */
function eventsIn(context: Context, planned: readonly TimeSlot[]): Stored<Event>[] {
  const isOver = overlapWith(planned);
  const isIn = ({ trainer_id, date, duration }: Event) => {
    const seconds_from = secondsAt(date.slice(11));
    return isOver({ trainer_id, date: date.slice(0, 10), seconds_from, seconds_to: seconds_from + duration });
  };
  return events(context)
    .where((event) => !event.cancelled && isIn(event))
    .sort(byDate);
}

/** "Mon 6 Jul 2026, 6:00 pm, Circuit, 8 booked" */
function eventName(context: Context, event: Stored<Event>): string {
  // Bookings whose client is no longer found are dropped, so they neither count nor leave a gap
  // among the names.
  const clients = event.bookings.flatMap(({ client_id }) => context.clients.find(client_id) ?? []);
  const who = event.is_class ? `${clients.length} booked` : clients.map(namesFor(context, event)).join(', ');
  const when = format(dateOf(event.date), 'EEE d MMM yyyy, h:mm aaa');
  return markup`${[when, titleOf(context, event), who].filter(Boolean).join(', ')}`;
}
