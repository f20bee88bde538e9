import { markup } from '../../src/app/core/records/markup.ts';
import { firstOf } from '../../src/app/core/records/texts.ts';
import { type Context } from '../core/context.ts';
import { timeOf, whenOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { idsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { byDate, events, idsIn, isBooked } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { eventFor, hidesPrices, mayEdit, namesFor } from '../events/event-rights.ts';
import { payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { refundedSince } from '../packages/refund-item.ts';
import { isOn } from './event-change.ts';
import type { EventChange } from './event-change.ts';
import { endedBookings, isSameFor } from './notify-of-change.ts';
import { completeRequest, writeEvent } from './save-event.ts';
import { clientChange, without } from './series-clients.ts';
import type { ClientChange } from './series-clients.ts';
import { laterOf } from './series-events.ts';

/** The most days listed for each client, as a series can have hundreds. */
const MAX_DAYS = 12;

/** What a save would do to the clients of the later events of a series, in words. */
export function previewSeries(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayEdit);
  // Clients who don't fit into a later class aren't booked then.
  const full_events = Object.fromEntries(laterOf(context, event).map(({ id }) => [id, 'to_wait_list']));
  const all = { eid: event.id, editmode: 'all', not_update_future_clients: true, full_events };
  const saved = completeRequest({ ...request, ...all }, context);
  const change = clientChange(context, saved, event);
  const is_only_one_with_clients = isOnlyOneWithClients(context, event);
  const paid = payments(context).all();
  return context.service.store.preview(() => {
    const changed = writeEvent(saved, context);
    const refundFor = refundsSince(context, changed, paid);
    const action_for_clients = actionsFor(context, changed, change, refundFor);
    const chosen = idsOf(saved['clients']).toSorted().join();
    const hasOthers = (other: Event) => idsIn(other).sort().join() !== chosen;
    return {
      // If all events have the same clients, there is nothing to ask.
      success: Object.keys(action_for_clients).length > 0 || expectedLater(changed).some(hasOthers),
      action_for_clients,
      ...clientsToNotify(context, changed, change.added, refundFor),
      is_only_one_with_clients,
      full_events: changed.after
        .slice(1)
        .filter((other) => isOn(other) && change.added.some((id) => !isBooked(other, id)))
        .map((other) => ({ id: other.id, date: whenOf(other) })),
    };
  });
}

const has = (all: readonly Stored<Event>[], { id }: Stored<Event>) => all.some((event) => event.id === id);

/** The later events that a change keeps, as they were before. */
const expectedLater = ({ before, after }: EventChange) =>
  before.slice(1).filter((old) => isOn(old) && has(after, old));

/** Returns how much of what a client had `paid` before has gone back to their card or bank account, as their bookings end. */
function refundsSince(context: Context, changed: EventChange, paid: readonly Stored<Payment>[]) {
  const ended = endedBookings(changed).flatMap(({ bookings }) => bookings);
  return (clientId: string): number => {
    const own = new Set(ended.filter(({ client_id }) => client_id === clientId).map(({ id }) => id));
    const payments = paid.filter(({ item_id = '' }) => own.has(item_id));
    return hidesPrices(context) ? 0 : refundedSince(context, payments);
  };
}

/** The days on which each client is added or removed, and what they get back. */
function actionsFor(
  context: Context,
  { before, after }: EventChange,
  { added, gone }: ClientChange,
  refundFor: (clientId: string) => number,
): object {
  // Clients who are removed don't wait for a spot any more either.
  const comingTo = (event: Event) => [
    ...idsIn(event),
    ...event.waiting_list.filter((id) => gone.includes(id)),
  ];
  const comingBefore = new Map(before.map((old) => [old.id, comingTo(old)]));
  const changedDays = (id: string) =>
    after
      .slice(1)
      .filter((event) =>
        comingBefore.get(event.id)?.includes(id)
          ? !comingTo(event).includes(id)
          : added.includes(id) && isOn(event),
      )
      .toSorted(byDate);
  const affected = [...added, ...gone].filter((id) => changedDays(id).length > 0);
  const removalOf = (id: string) => {
    const back = refundFor(id);
    return `${back ? `will get back ${context.price(back)} and ` : 'will '}be removed from`;
  };
  const actionFor = (id: string) => ({
    action: added.includes(id) ? 'will be added to' : removalOf(id),
    events: firstOf(changedDays(id).map(whenOf), MAX_DAYS),
  });
  return Object.fromEntries(affected.map((id) => [nameFor(context, id, affected), actionFor(id)]));
}

/** The clients whom the user can notify of the save, by what it changes for them. */
function clientsToNotify(
  context: Context,
  changed: EventChange,
  added: readonly string[],
  refundFor: (clientId: string) => number,
): object {
  const { before, after } = changed;
  const [[old], [event]] = [before, after];
  if (!old || !event) return {};
  const losing = endedBookings({ before: before.filter(isOn), after }).flatMap(idsIn);
  // Clients of an event that is cancelled or over are only expected at later ones.
  const here = isOn(event) && event.date > timeOf(context.now) ? idsIn(old) : [];
  const others = without(expectedLater(changed).flatMap(idsIn), [...here, ...added, ...losing]);
  const nameOf = namesFor(context, old);
  const namesOf = (ids: readonly string[], noteFor: (id: string) => string = () => '') => {
    const clients = [...new Set(ids)].flatMap((id) => context.clients.find(id) ?? []);
    return Object.fromEntries(
      clients.map((client) => [client.id, markup`${nameOf(client)}${noteFor(client.id)}`]),
    );
  };
  const refundNote = (id: string) => {
    const back = refundFor(id);
    return back ? ` (gets back ${context.price(back)})` : '';
  };
  return {
    losing_clients: namesOf(losing, refundNote),
    new_day_clients: namesOf(after.filter((one) => isOn(one) && !has(before, one)).flatMap(idsIn)),
    later_clients: namesOf(others),
    // If only the weekday of this event moves, nothing changes for clients who come on the others.
    staying_clients:
      event.date === old.date ? [] : [...new Set(others)].filter((id) => isSameFor(changed, id)),
  };
}

/** Whether no other event of the series has clients yet. Not if clients book themselves, as they choose each event. */
function isOnlyOneWithClients(context: Context, event: Stored<Event>): boolean {
  const others = events(context).where(({ id, series }) => series === event.series && id !== event.id);
  return (
    event.bookings.every(({ is_booked }) => !is_booked) && others.every(({ bookings }) => !bookings.length)
  );
}

/** The key of a client in `action_for_clients`: the name, with the email address or id if others share it. */
function nameFor(context: Context, id: string, all: readonly string[]): string {
  const client = context.clients.get(id);
  const namesakes = all
    .map((other) => context.clients.get(other))
    .filter((other) => other.id !== id && fullName(other) === fullName(client));
  if (!namesakes.length) return markup`${fullName(client)}`;
  const isOwnEmail = client.email && namesakes.every(({ email }) => email !== client.email);
  return markup`${fullName(client)} (${isOwnEmail ? client.email : id})`;
}
