/*
 * Shows and changes the waiting list of a class and its second list, waiting_failed. Requests
 * reach the handlers through the table at the end, which also runs moveUp as the scheduled task.
 * Reading a list needs access to the event, while changes also ask for mayEdit. The handlers take
 * ids from the request but check or match them against the stored lists, as these may have changed
 * since the page was loaded.
 */
import { LATER, bookingPaymentFor } from '../booking-payments/pay-to-book.ts';
import { addBookings, book, requireNotCancelled } from '../bookings/change-bookings.ts';
import { moveUp, notifyWaitingClient, spotText } from '../bookings/moving-up.ts';
import { join, leave } from '../bookings/waiting-list.ts';
import { clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { byMode } from '../core/list.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag, numberOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events, spotsIn } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { eventFor, mayEdit, namesFor } from '../events/event-rights.ts';
import { NO_LONGER_WAITING } from '../events/notify.ts';
import { newClashes } from './clashes.ts';
import { changeBy } from './event-change.ts';

/** A client is on the list only once, so the client's id also identifies the entry. */
const rowsOf = (name: 'waiting_list' | 'waiting_failed') => (request: Fields, context: Context) => {
  const event = eventFor(context, request['event_id']);
  const nameOf = namesFor(context, event);
  // Clients who no longer exist get no row, though their id stays in the stored list.
  return event[name].flatMap((id) => {
    const client = context.clients.find(id);
    if (!client) return [];
    const shown = nameOf(client);
    return [{ id, client_id: id, list_id: id, name: shown, client_name: shown, color: client.color }];
  });
};

const requestedClass = (request: Fields, context: Context): Stored<Event> => {
  const event = eventFor(context, request['class_id'], mayEdit);
  if (!event.is_class) throw refuse('Only classes have a waiting list.');
  return event;
};

function sort(request: Fields, context: Context): void {
  const event = requestedClass(request, context);
  const places = fieldsOf(request['list_numbers']);
  // Clients who have joined since stay at the end.
  const placeOf = (id: string) => numberOf(places[id], Number.MAX_VALUE);
  // With the places a: 2 and b: 1, the list a, c, b, d becomes b, a, c, d. Both c and d have no
  // place and compare as equal, and as the sort is stable they keep their order.
  const waiting_list = event.waiting_list.toSorted((one, other) => placeOf(one) - placeOf(other));
  events(context).change(event.id, { waiting_list });
}

/** Clients aren't notified if the list of a past class is only being corrected. */
const isAhead = (context: Context, { date }: Event) => date > timeOf(context.now);

/** Moves a client from a waiting list into the class, which gets another spot if it is full. */
function addToClass(request: Fields, context: Context): object | undefined {
  const event = requestedClass(request, context);
  requireNotCancelled(event);
  const id = text(request['list_id']);
  const list = flag(request['is_list_failed']) ? event.waiting_failed : event.waiting_list;
  if (!list.includes(id)) throw refuse('This client is no longer on the waiting list.');
  const client = clientFor(context, id).id;
  // The function passed here describes the booking to check for clashes. If there are some, they
  // are returned before the class grows and before book is called.
  const clashes = newClashes(request, context, () =>
    changeBy(context, [event], () => addBookings(context, event, [client])),
  );
  if (clashes) return { clashes };
  // Counts from the bookings and not from the limit, as a class may already be over it: with 12
  // bookings for 10 spots, the new limit is 13, where 11 would still leave no room.
  const isFull = event.bookings.length >= spotsIn(event);
  const grown = isFull
    ? events(context).change(event.id, { class_max_number: event.bookings.length + 1 })
    : event;
  // From here on use grown, as event still holds the old limit. A way to pay is passed on to book
  // only if it has a credit. Any other becomes LATER.
  const way = bookingPaymentFor(context, client, grown);
  // Money is only collected when the class is reconciled.
  const filled = book(context, grown, client, way?.credit ? way : LATER);
  if (isAhead(context, event))
    notifyWaitingClient(context, filled, client, spotText(context, filled, client, way?.credit));
  return undefined;
}

/** Clients who were deleted can still be removed from a list. */
function waitingClientId(context: Context, id: unknown): string {
  const client = text(id);
  // Only an id that is found goes through clientFor. Any other is returned as plain text, which is
  // enough to match it against a list.
  return context.clients.find(client) ? clientFor(context, client).id : client;
}

function removeWaiting(request: Fields, context: Context): void {
  const event = requestedClass(request, context);
  const id = waitingClientId(context, request['list_id']);
  // The client is told only while still on the list, so a repeated request sends no second
  // message. This has to be tested before leave takes the id out.
  if (event.waiting_list.includes(id) && isAhead(context, event))
    notifyWaitingClient(context, event, id, { says: NO_LONGER_WAITING });
  leave(context, event, id);
}

/** Rights depend on whose class it is, so each action checks them itself. */
const forEach = (run: (request: Fields, context: Context) => unknown) => ({ needs: [], run });

export const waitingLists: Area = {
  runScheduled: moveUp,
  codes: {
    clients_for_waiting_list: { needs: [], get: rowsOf('waiting_list') },
    clients_for_waiting_list_failed: { needs: [], get: rowsOf('waiting_failed') },
    manage_waiting_list: {
      needs: [],
      set: byMode({
        add_client: forEach((request, context) => {
          join(context, requestedClass(request, context), clientFor(context, request['client_id']).id);
        }),
        sort_order: forEach(sort),
        remove: forEach(removeWaiting),
        add_to_class: forEach(addToClass),
      }),
    },
    remove_from_waiting_list_failed: {
      needs: [],
      delete: (request, context) => {
        // Both ids arrive together as fields of delete_id. Unlike the actions above, this one
        // doesn't require the event to be a class.
        const { event_id, client_id } = fieldsOf(request['delete_id']);
        const event = eventFor(context, event_id, mayEdit);
        const gone = waitingClientId(context, client_id);
        const waiting_failed = event.waiting_failed.filter((id) => id !== gone);
        events(context).change(event.id, { waiting_failed });
      },
    },
  },
};
