import { clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { events, isBooked, placesIn, waitingWith } from './event-record.ts';
import type { Event } from './event-record.ts';
import { setClients } from './places.ts';

interface ClientChange {
  readonly event: Stored<Event>;
  readonly added: readonly string[];
  readonly gone: readonly string[];
}

/**
 * Returns which clients to add to and remove from the later events: the same ones as in this event. If its
 * clients are unchanged, or with `isReplacing`, the later events get exactly the same clients instead.
 * Cancelled events get no new clients.
 */
export function clientsLater(
  context: Context,
  event: Event,
  clients: readonly string[],
  later: readonly Stored<Event>[],
  isReplacing = false,
): ClientChange[] {
  const sees = clientVisibilityTest(context);
  const idsIn = ({ bookings }: Event) => bookings.map(({ client_id }) => client_id);
  const without = (ids: readonly string[], others: readonly string[]) =>
    ids.filter((id) => !others.includes(id) && sees(id));
  const here = { added: without(clients, idsIn(event)), gone: without(idsIn(event), clients) };
  const isWhole = isReplacing || (here.added.length === 0 && here.gone.length === 0);
  return later.map((other) => ({
    event: other,
    added: other.cancelled
      ? []
      : (isWhole ? clients.filter(sees) : here.added).filter((id) => !isBooked(other, id)),
    gone: isWhole ? without(idsIn(other), clients) : here.gone.filter((id) => isBooked(other, id)),
  }));
}

/** If a later class is full, new clients join its waiting list, or the class gets more spots. */
export function bookLater(
  context: Context,
  { event, added, gone }: ClientChange,
  choice: unknown,
): Stored<Event> {
  const kept = event.bookings.map(({ client_id }) => client_id).filter((id) => !gone.includes(id));
  const room = Math.max(0, placesIn(event) - kept.length);
  const waits = choice === 'to_wait_list' ? added.slice(room) : [];
  const clients = [...kept, ...added.filter((id) => !waits.includes(id))];
  const class_max_number = clients.length > placesIn(event) ? clients.length : event.class_max_number;
  const changes = { ...waitingWith(event, waits), class_max_number };
  return setClients(context, events(context).change(event.id, changes), clients);
}
