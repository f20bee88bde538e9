import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { addSeconds } from './days.ts';
import { events, isBooked } from './event-record.ts';
import type { Event } from './event-record.ts';

/** What a client has booked that takes place at the same time; what ends as this starts is no clash. */
export function clashesOf(
  context: Context,
  clientId: string,
  { date, duration }: Event,
): readonly Stored<Event>[] {
  const end = addSeconds(date, duration);
  return events(context).where(
    (other) =>
      !other.cancelled &&
      other.date < end &&
      isBooked(other, clientId) &&
      addSeconds(other.date, other.duration) > date,
  );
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
  const sorted = chosen.toSorted((one, other) => one.date.localeCompare(other.date));
  const isEarly = ({ date }: Event, at: number) => {
    const before = sorted[at - 1];
    return before !== undefined && date < addSeconds(before.date, before.duration);
  };
  if (sorted.some(isEarly)) throw refuse('Two of these classes take place at the same time.');
}
