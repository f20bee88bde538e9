import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { addSeconds } from './days.ts';
import { events, isBooked } from './event-record.ts';
import type { Event } from './event-record.ts';

/** What ends as the other one starts is no clash. */
const isDuring = (one: Event) => {
  const end = addSeconds(one.date, one.duration);
  return (other: Event) => other.date < end && addSeconds(other.date, other.duration) > one.date;
};

/** What a client has booked that takes place at the same time. */
export function clashesOf(context: Context, clientId: string, event: Event): readonly Stored<Event>[] {
  const isClash = isDuring(event);
  return events(context).where((other) => !other.cancelled && isBooked(other, clientId) && isClash(other));
}

/**
 * Why a client can't take a class beside what they have: the business may want each in one class at a time. Whether a session
 * goes with a class is for the client to say.
 */
export function clashRefusal(context: Context, clientId: string, event: Event): string {
  if (clientArea(context).book_multiple_classes) return '';
  const isElsewhere = clashesOf(context, clientId, event).some(({ is_class }) => is_class);
  return isElsewhere ? 'You are already booked into another class at this time.' : '';
}

/** The same for classes that are booked together. */
export function demandApart(context: Context, chosen: readonly Event[]): void {
  if (clientArea(context).book_multiple_classes) return;
  const isDouble = (event: Event, at: number) => chosen.slice(at + 1).some(isDuring(event));
  if (chosen.some(isDouble)) throw refuse('Two of these classes take place at the same time.');
}
