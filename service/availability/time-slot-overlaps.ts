import { format } from 'date-fns';
import { markup } from '../../src/app/core/records/markup.ts';
import { firstOf } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf, whenOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { titleOf, idsIn } from '../events/event-record.ts';
import { namesFor } from '../events/event-rights.ts';
import { busyTimesIn, slotPeriod } from './busy-times.ts';
import type { BusyTime } from './busy-times.ts';
import { clock, timeSlots } from './time-slot-record.ts';
import type { TimeSlot } from './time-slot-record.ts';
import { availableSlots, hoursTest } from './working-hours.ts';

function nameOf({ date, wholeday, seconds_from, seconds_to, block_description }: TimeSlot): string {
  const time = wholeday
    ? 'whole day'
    : [seconds_from, seconds_to].map((at) => clock(at, 'h:mm aa')).join(' - ');
  return markup`${format(dateOf(date), 'EEE d MMM yyyy')}, ${time} ${block_description}`.trim();
}

/**
 * Returns which other time slots the planned ones overlap, and which bookings the trainer is no longer available for.
 * `before` has the time slots that they replace. Null if there is nothing to ask.
 */
export function overlapOf(
  context: Context,
  planned: readonly TimeSlot[],
  before: readonly Stored<TimeSlot>[],
): object | null {
  // Overlaps of a time that stays the same were reported when it was saved.
  const moved = planned.filter((slot, at) => !isSameTime(before[at], slot));
  const crossed = crossedBy(context, moved, before);
  const blocked = moved.filter(({ is_blocked }) => is_blocked);
  const booked = [...bookingsIn(context, blocked), ...sessionsWithoutHours(context, before, planned)];
  if (crossed.length + booked.length === 0) return null;
  // Available time within an unavailable one has no effect.
  const nameIn = (other: TimeSlot) =>
    nameOf(other) + (other.is_blocked && !blocked.length ? ' (stays unavailable)' : '');
  return {
    error: `This overlaps with ${crossed.length ? 'other time slots' : 'bookings'}.`,
    cross_bloks: firstOf(crossed.map(nameIn)).join('<br/>'),
    cross_events: bookingNames(context, booked),
  };
}

const isSameTime = (before: TimeSlot | undefined, slot: TimeSlot) =>
  before !== undefined &&
  (['is_blocked', 'seconds_from', 'seconds_to', 'trainer_id'] as const).every(
    (name) => before[name] === slot[name],
  );

/**
 * Returns other time slots of the same kind. Unavailable time can be within available hours, such as a lunch break, as
 * long as it leaves something of them.
 */
function crossedBy(
  context: Context,
  planned: readonly TimeSlot[],
  before: readonly Stored<TimeSlot>[],
): readonly TimeSlot[] {
  const byDay = new Map(planned.map((slot) => [slot.date, slot]));
  const replaced = new Set(before.map(({ id }) => id));
  const others = timeSlots(context).where((other) => {
    const slot = byDay.get(other.date);
    if (!slot || slot.trainer_id !== other.trainer_id || replaced.has(other.id)) return false;
    return other.seconds_from < slot.seconds_to && slot.seconds_from < other.seconds_to;
  });
  const hasNoEffect = planned.every(
    (slot) =>
      !slot.is_blocked &&
      others.some(
        (other) =>
          other.is_blocked &&
          other.date === slot.date &&
          other.seconds_from <= slot.seconds_from &&
          other.seconds_to >= slot.seconds_to,
      ),
  );
  return others.filter((other) => hasNoEffect || other.is_blocked === byDay.get(other.date)?.is_blocked);
}

/** The trainers' events and approved requests during these time slots, except those that are over. */
function bookingsIn(context: Context, slots: readonly TimeSlot[]): readonly BusyTime[] {
  const periods = slots.map((slot) => ({ ...slotPeriod(slot), trainer_id: slot.trainer_id }));
  const found = busyTimesIn(context, periods).flatMap(({ busy }) => busy);
  const now = timeOf(context.now);
  return [...new Set(found)].filter(({ to, unavailable }) => to > now && !unavailable);
}

/**
 * The sessions that will be outside the trainer's hours if these time slots are replaced by others, or removed. Classes
 * don't depend on hours.
 */
export function sessionsWithoutHours(
  context: Context,
  before: readonly Stored<TimeSlot>[],
  planned: readonly TimeSlot[] = [],
): readonly BusyTime[] {
  const replaced = new Set(before.map(({ id }) => id));
  const available = before.filter(({ is_blocked }) => !is_blocked);
  return [...Map.groupBy(available, ({ trainer_id }) => trainer_id ?? '')].flatMap(([trainerId, own]) => {
    const hours = availableSlots(context, trainerId);
    const wasOpen = hoursTest(hours);
    const isOpen = hoursTest([
      ...hours.filter(({ id }) => !replaced.has(id)),
      ...planned.filter((slot) => slot.trainer_id === trainerId && !slot.is_blocked),
    ]);
    return bookingsIn(context, own).filter((time) => !time.event?.is_class && wasOpen(time) && !isOpen(time));
  });
}

/** "Mon 6 Jul 2026, 6:00 PM, Circuit, 8 booked", one to a line. */
export function bookingNames(context: Context, booked: readonly BusyTime[], most = Infinity): string {
  const lines = booked
    .toSorted((one, other) => (one.from < other.from ? -1 : 1))
    .map((time) => [whenOf({ date: time.from }), ...detailsOf(context, time)])
    .map((parts) => markup`${parts.join(', ')}`);
  return firstOf([...new Set(lines)], most).join('<br/>');
}

function detailsOf(context: Context, { event, request }: BusyTime): readonly string[] {
  const ids = event ? idsIn(event) : request ? [request.client_id] : [];
  const clients = ids.flatMap((id) => context.clients.find(id) ?? []);
  const names = clients
    .map(namesFor(context, event ?? { trainer_id: request?.trainer_id ?? null }))
    .join(', ');
  if (!event) return ['approved request', names];
  return [titleOf(context, event), event.is_class ? `${clients.length} booked` : names].filter(Boolean);
}
