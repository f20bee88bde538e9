import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { events, isBooked, isWaiting, slotOf, waitingWith } from '../events/event-record.ts';
import type { Event, WaitingTerms } from '../events/event-record.ts';
import { locationText, notify } from '../events/notify.ts';
import { daysWriter } from '../events/series-words.ts';
import { moveUp } from './moving-up.ts';

/** Returns whether the client has to wait. A spot may have opened up since. */
export function join(
  context: Context,
  event: Stored<Event>,
  clientId: string,
  terms?: Omit<WaitingTerms, 'slot'>,
): boolean {
  if (isBooked(event, clientId)) throw refuse('This client is already booked.');
  events(context).change(event.id, {
    ...waitingWith(event, [clientId], terms),
    waiting_failed: event.waiting_failed.filter((id) => id !== clientId),
  });
  moveUp(context);
  return events(context).get(event.id).waiting_list.includes(clientId);
}

export function leave(context: Context, event: Stored<Event>, clientId: string): void {
  events(context).change(event.id, { waiting_list: event.waiting_list.filter((id) => id !== clientId) });
}

/**
 * Messages to waiting clients. They chose the class for its time, so they lose their turn if it moves, unless it moves back.
 */
const NEWS = {
  removed: { what: 'cancelled', advice: '' },
  moved: { what: 'moved', advice: 'To keep your turn, please join again.' },
  movedBack: { what: 'moved', advice: 'You are still on the waiting list.' },
} as const;

interface ClassNews {
  readonly news: keyof typeof NEWS;
  readonly about: Stored<Event>;
}

/** Tells clients who are still waiting that their class has been moved, or removed from its series. */
export function notifyOfMove(context: Context, before: readonly Stored<Event>[]): void {
  const now = timeOf(context.now);
  const upcoming = before.filter(({ cancelled, date }) => !cancelled && date > now);
  const changes = upcoming.flatMap((old): readonly ClassNews[] => {
    const event = events(context).find(old.id);
    // Without bookings, the message only names the classes that the client is waiting for.
    const about = { ...(event ?? old), bookings: [] };
    if (!event) return [{ news: 'removed', about }];
    if (slotOf(event) === slotOf(old)) return [];
    const waitingIf = (isValid: boolean) => ({
      ...about,
      waiting_list: event.waiting_list.filter((id) => isWaiting(event, id) === isValid),
    });
    return [
      { news: 'moved', about: waitingIf(false) },
      { news: 'movedBack', about: waitingIf(true) },
    ];
  });
  for (const [news, same] of Map.groupBy(changes, (change) => change.news)) {
    const { what, advice } = NEWS[news];
    const all = same.map(({ about }) => about);
    const place = news === 'removed' ? '' : locationText(context, all);
    notify(
      context,
      all,
      all.flatMap(({ waiting_list }) => waiting_list),
      {
        says: `The class you are on the waiting list for has been ${what}`,
        more: [place, advice].filter(Boolean).join(' '),
        notice: 'email_clients_move_from_waiting_list',
        isImportant: true,
        days: daysWriter(context),
        before,
      },
    );
  }
}
