import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { addSeconds } from './days.ts';
import { events, isBooked } from './event-record.ts';
import type { Event } from './event-record.ts';

/** An event that starts when the other one ends doesn't clash. */
const isDuring = (one: Event) => {
  const end = addSeconds(one.date, one.duration);
  return (other: Event) => other.date < end && addSeconds(other.date, other.duration) > one.date;
};

/** The client's bookings at the time of an event. */
export function clashesOf(context: Context, clientId: string, event: Event): readonly Stored<Event>[] {
  const isClash = isDuring(event);
  return events(context).where((other) => !other.cancelled && isBooked(other, clientId) && isClash(other));
}

/**
 * Why the client can't book a class because of another class at the same time, or "". If the other booking is
 * a session, the client decides.
 */
export function clashRefusal(context: Context, clientId: string, event: Event): string {
  if (clientArea(context).book_multiple_classes) return '';
  const isElsewhere = clashesOf(context, clientId, event).some(({ is_class }) => is_class);
  return isElsewhere ? 'You are already booked into another class at this time.' : '';
}

/** Refuses classes that are booked together but overlap. */
export function requireNoOverlap(context: Context, chosen: readonly Event[]): void {
  if (clientArea(context).book_multiple_classes) return;
  const isDouble = (event: Event, at: number) => chosen.slice(at + 1).some(isDuring(event));
  if (chosen.some(isDouble)) throw refuse('Two of these classes take place at the same time.');
}
