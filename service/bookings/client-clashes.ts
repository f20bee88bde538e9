import { isOverlapping, periodOf } from '../availability/busy-times.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { events, isBooked } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { clientArea } from '../settings/client-area-record.ts';

const isAtSameTime = (one: Event, other: Event) => isOverlapping(periodOf(one), periodOf(other));

/** The client's bookings at the time of an event. */
export const clashesOf = (context: Context, clientId: string, event: Event): readonly Stored<Event>[] =>
  events(context).where(
    (other) => !other.cancelled && isBooked(other, clientId) && isAtSameTime(event, other),
  );

/** Refuses a class if the signed-in client has booked another one at that time. If it is a session, the app asks first. */
export function requireNoOtherClass(context: Context, event: Event): void {
  if (clientArea(context).book_multiple_classes) return;
  if (clashesOf(context, context.self, event).some(({ is_class }) => is_class))
    throw refuse('You are already booked into another class at this time.');
}

/** Refuses classes that are booked together but overlap. */
export function requireNoOverlap(context: Context, chosen: readonly Event[]): void {
  if (clientArea(context).book_multiple_classes) return;
  const isDouble = (event: Event, index: number) =>
    chosen.slice(index + 1).some((other) => isAtSameTime(event, other));
  if (chosen.some(isDouble)) throw refuse('Two of these classes take place at the same time.');
}
