import { setClients } from '../bookings/change-bookings.ts';
import { clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { flag, idsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events, idsIn, isBooked, spotsIn, waitingWith } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';

type Ids = readonly string[];

/** A change to a list of clients, which can be repeated in other lists. */
export interface ClientChange {
  readonly added: Ids;
  readonly gone: Ids;
}

export const without = (ids: Ids, others: Ids): Ids => ids.filter((id) => !others.includes(id));

export const changeIds = (ids: Ids, { added, gone }: ClientChange): Ids => [
  ...new Set([...without(ids, gone), ...added]),
];

/**
 * The clients whom the trainer has added and removed since the form was opened, but not those who have booked
 * or cancelled since. Requests without `clients_seen` are compared with the event's bookings.
 */
export function clientChange(context: Context, request: Fields, event?: Event): ClientChange {
  const chosen = idsOf(request['clients']);
  const seen = 'clients_seen' in request ? idsOf(request['clients_seen']) : event ? idsIn(event) : [];
  return {
    added: without(chosen, seen),
    gone: without(seen, chosen).filter(clientVisibilityTest(context)),
  };
}

/** The change to later events: the same as here, or `clients` instead of `others` if the trainer replaces them. */
export function laterClientChange(
  context: Context,
  request: Fields,
  event: Event,
  clients: Ids,
  others: Ids,
): ClientChange {
  const change = clientChange(context, request, event);
  const hasSeen = 'clients_seen' in request;
  // Despite its name, this is true if the clients of later events change.
  const isForLaterClients = flag(request['not_update_future_clients']) === 1;
  // If no later event is affected, the series' regular clients still change.
  if (!isForLaterClients) return hasSeen ? change : { added: [], gone: [] };
  // Without `clients_seen`, saving an unchanged list replaces the others, too.
  const isUnchanged = !change.added.length && !change.gone.length;
  const isReplacing = flag(request['replace_future_clients']) || (!hasSeen && isUnchanged);
  if (!isReplacing) return change;
  const sees = clientVisibilityTest(context);
  return { added: clients.filter(sees), gone: without(others, clients).filter(sees) };
}

/**
 * The clients of a later event after a change, and how many of them fit in. A cancelled event gets no new ones, and
 * reconciled clients stay.
 */
function clientsAfter(event: Event, { added, gone }: ClientChange) {
  const reconciled = idsIn({ bookings: event.bookings.filter(({ is_reconciled }) => is_reconciled) });
  const change = { added: event.cancelled ? [] : added, gone: without(gone, reconciled) };
  const clients = changeIds(idsIn(event), change);
  return { clients, spots: Math.max(spotsIn(event), clients.filter((id) => isBooked(event, id)).length) };
}

/**
 * If a later class is full, new clients join its waiting list, or the class gets more spots. Clients who are removed leave the
 * waiting list, too.
 */
export function bookLater(
  context: Context,
  event: Stored<Event>,
  change: ClientChange,
  choice: unknown,
): void {
  const { clients, spots } = clientsAfter(event, change);
  const waits = choice === 'to_wait_list' ? clients.slice(spots) : [];
  const booked = without(clients, waits);
  const class_max_number = booked.length > spots ? booked.length : event.class_max_number;
  const waiting_list = without(event.waiting_list, change.gone);
  const waiting = waitingWith({ ...event, waiting_list }, waits);
  const changed = events(context).change(event.id, { ...waiting, class_max_number });
  setClients(context, changed, booked);
}
