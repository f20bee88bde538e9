import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import { firstOf } from '../../src/app/core/records/texts.ts';
import { moveUp } from '../bookings/moving-up.ts';
import { eventsById } from '../calendar/lists.ts';
import type { Area } from '../core/area.ts';
import { Context } from '../core/context.ts';
import { timeOf, whenOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { flag, idOf, idsOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { isOnInvoice } from '../events/billed-bookings.ts';
import { cancel, reinstate } from '../events/cancel.ts';
import { byDate, defaultPriceOf, events, idsIn, isBooked } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { eventFor, hidesPrices, mayEdit, namesFor } from '../events/event-rights.ts';
import {
  cancelSeries,
  endSeries,
  extendSeries,
  laterOf,
  laterOfOthers,
  openFrom,
  removeEvents,
  withLater,
} from '../events/event-series.ts';
import { notify, unreachedClientsNote, wordOf } from '../events/notices.ts';
import type { Notice } from '../events/notices.ts';
import { refundNotes } from '../events/refund-notes.ts';
import { daysWriter } from '../events/series-words.ts';
import { accountOf } from '../finances/account-of.ts';
import { payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { owedToday } from '../packages/falling-due.ts';
import { nameOfPayingService } from '../packages/pay-with-credits.ts';
import { refundedSince } from '../packages/refund-item.ts';
import { keptNote } from '../series/series-days.ts';
import { findClashes, newClashes } from './clashes.ts';
import { changeBy } from './event-change.ts';
import type { EventChange } from './event-change.ts';
import { endedBookings, isSameFor } from './notify-of-change.ts';
import { completed, saveEvent, writeEvent } from './save.ts';
import { clientChange, without } from './series-clients.ts';
import type { ClientChange } from './series-clients.ts';

/** The most days listed for each client, as a series can have hundreds. */
const MAX_DAYS = 12;
/** The most clients named in a message. */
const NAMED = 4;

const isOn = ({ cancelled }: Event) => !cancelled;

/** What a save would do to the clients of the later events of a series, in words. */
function checkSeries(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayEdit);
  // Clients who don't fit into a later class aren't booked then.
  const full_events = Object.fromEntries(laterOf(context, event).map(({ id }) => [id, 'to_wait_list']));
  const all = { eid: event.id, editmode: 'all', not_update_future_clients: true, full_events };
  const saved = completed({ ...request, ...all }, context);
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
      ...clientsToNotify(context, changed, change, refundFor),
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
  const bookedBefore = new Map(before.map((old) => [old.id, idsIn(old)]));
  const changedDays = (id: string) =>
    after
      .slice(1)
      .filter((event) =>
        bookedBefore.get(event.id)?.includes(id) ? !isBooked(event, id) : added.includes(id) && isOn(event),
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
  { added, gone }: ClientChange,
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
  // The user has already read what removed clients get back.
  const refundNote = (id: string) => {
    const back = gone.includes(id) ? 0 : refundFor(id);
    return back ? ` (gets back ${context.price(back)})` : '';
  };
  return {
    losing_clients: namesOf(losing, refundNote),
    new_day_clients: namesOf(after.filter((one) => !has(before, one)).flatMap(idsIn)),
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
  const isAlone = !all.some(
    (other) => other !== id && fullName(context.clients.get(other)) === fullName(client),
  );
  return markup`${fullName(client)}${isAlone ? '' : ` (${client.email || id})`}`;
}

/** Notifies the clients of these events, including the waiting lists. */
function notifyAll(
  context: Context,
  all: readonly Stored<Event>[],
  what: string,
  { more, moreFor }: Pick<Notice, 'more' | 'moreFor'>,
): object {
  const [first] = all;
  if (!first) return {};
  const booked = new Set(all.flatMap(({ bookings }) => bookings.map(({ client_id }) => client_id)));
  // Clients who have just moved up from the waiting list have already been notified.
  const waitingNow = all.flatMap((event) => (events(context).find(event.id) ?? event).waiting_list);
  const waiting = new Set(waitingNow.filter((id) => !booked.has(id)));
  const notice = { more, moreFor, isImportant: true, days: daysWriter(context, true) };
  const missed = notify(context, all, [...booked], { ...notice, says: `Your ${wordOf(first)} ${what}` });
  const missedWaiting = notify(context, all, [...waiting], {
    ...notice,
    says: `The class you are on the waiting list for ${what}`,
  });
  return unreachedClientsNote(context, first, booked.size + waiting.size, [...missed, ...missedWaiting]);
}

/** Removes events, and notifies the clients of future ones. Clients of cancelled events already know. */
function removeAndNotify(context: Context, gone: readonly Stored<Event>[]): object {
  const now = timeOf(context.now);
  const upcoming = gone.filter(({ cancelled, date }) => !cancelled && date > now);
  const moreFor = refundNotes(context, upcoming);
  removeEvents(context, gone);
  const unreached = notifyAll(context, upcoming, 'has been cancelled', { moreFor });
  return { success: true, ...unreached };
}

/** Names later events that stay as they are, as a colleague leads them. */
const othersNote = (others: readonly Event[]): object =>
  keptNote(
    'Unchanged, as assigned to somebody else',
    others.map(({ date }) => date),
  );

/** What the clients of these events owe today, by account. */
function debtsOf(context: Context, all: readonly Stored<Event>[]): ReadonlyMap<string, number> {
  const clients = all.flatMap(({ bookings }) => bookings.map(({ client_id }) => client_id));
  const ids = new Set(clients.map((id) => accountOf(context, id)));
  return new Map([...ids].map((id) => [id, Math.max(0, owedToday(context, id))]));
}

/**
 * Names the clients who owe money again after their events were reinstated: the credit has gone, or the money
 * was spent on something else.
 */
function pricedAgain(
  context: Context,
  all: readonly Stored<Event>[],
  debts: ReadonlyMap<string, number>,
): string {
  const [first] = all;
  if (!first) return '';
  const owed = [...debtsOf(context, all)].flatMap(([client_id, debt]) => {
    const client = context.clients.find(client_id);
    // If an older version cancelled the event, assume that the client owed as much as now.
    const unknown = { [client_id]: debt };
    const debtBefore = Math.max(...all.map((event) => (event.suspended_debts ?? unknown)[client_id] ?? 0));
    const debtUntilNow = debts.get(client_id) ?? 0;
    // Leave out what the client owed before the event was cancelled, unless the account was settled since.
    const price = addMoney(debt, -(debtUntilNow && Math.max(debtUntilNow, debtBefore)));
    return client && price > 0 ? [{ client_id, name: namesFor(context, first)(client), price }] : [];
  });
  const lostCredits = all.flatMap((event) => {
    const { bookings } = events(context).get(event.id);
    const lost = event.bookings.filter(
      (booking, at) =>
        nameOfPayingService(context, booking) && !nameOfPayingService(context, bookings[at] ?? booking),
    );
    const nameOf = namesFor(context, event);
    return lost.flatMap(({ client_id }) => {
      const client = context.clients.find(client_id);
      const price = defaultPriceOf(event);
      return client && price ? [{ client_id, name: nameOf(client), price }] : [];
    });
  });
  const priced = [...lostCredits, ...owed];
  const byClient = Map.groupBy(priced, ({ client_id }) => client_id).values();
  const sums = new Set([...byClient].map((own) => addMoney(...own.map((one) => one.price))));
  const [sum, other] = sums;
  if (!sum) return '';
  const names = [...new Set(priced.map(({ name }) => name))];
  const each = names.length > 1 ? ' each' : '';
  const price = hidesPrices(context) || other ? 'Payment' : `${context.price(sum)}${each}`;
  return markup`${price} is now due from ${firstOf(names, NAMED).join(', ')}.`;
}

/** Cancels or reinstates an event, alone or with the later ones. */
function cancelEvents(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayEdit);
  const isBack = flag(request['uncancel']) === 1;
  const isForAll = flag(request['all']) === 1;
  const isAffected = ({ cancelled }: Event) => Boolean(cancelled) === isBack;
  const affected = withLater(context, event, isForAll).filter(isAffected);
  const clashes =
    isBack &&
    newClashes(request, context, () =>
      changeBy(context, affected, () => affected.map((each) => reinstate(context, each))),
    );
  if (clashes) return { clashes };
  if (isForAll) cancelSeries(context, event, isBack);
  const debts = debtsOf(context, affected);
  const moreFor = isBack ? undefined : refundNotes(context, affected, false);
  for (const each of affected) {
    if (isBack) {
      reinstate(context, each);
      continue;
    }
    cancel(context, each, { isShown: flag(request['show_canceled_in_dashboard']) === 1 });
    events(context).change(each.id, { suspended_debts: Object.fromEntries(debts) });
  }
  moveUp(context);
  const now_to_pay = isBack && pricedAgain(context, affected, debts);
  const kept = isForAll ? othersNote(laterOfOthers(context, event).filter(isAffected)) : {};
  const reply = { success: true, ...(now_to_pay && { now_to_pay }), ...kept };
  if (!flag(request['notify'])) return reply;
  const what = isBack ? 'is going ahead after all' : 'has been cancelled';
  const unreached = notifyAll(context, affected, what, { more: text(request['reason']), moreFor });
  return { ...reply, ...unreached };
}

/** Whether the trainers and clients are free when an event takes place, with the later ones if the request is for all. */
function checkTime(request: Fields, context: Context): unknown {
  // Staff who approve a session request can't always book the session.
  const booking = idOf(request['eid']) ? context : Context.asOwner(context.service, context.business.id);
  return findClashes(context, () => writeEvent(completed(request, context), booking));
}

export const eventCodes: Area = {
  codes: {
    event: {
      needs: [],
      errorField: 'errors',
      get: ({ event_id }, context) =>
        eventsById(context, events(context).find(event_id) ? [eventFor(context, event_id)] : []),
      set: saveEvent,
      delete: (request, context) =>
        removeAndNotify(context, [eventFor(context, request['delete_id'], mayEdit)]),
    },
    delete_event_and_future_classes: {
      needs: [],
      set: (request, context) => {
        const event = eventFor(context, request['eid'], mayEdit);
        const reply = removeAndNotify(context, openFrom(context, event));
        endSeries(context, event);
        return { ...reply, ...othersNote(laterOfOthers(context, event)) };
      },
    },
    event_cancel: { needs: [], set: cancelEvents },
    serie_check_clients: { needs: [], get: checkSeries },
    check_double: { needs: [], get: checkTime },
    invoice_exists_related: {
      needs: [],
      get: ({ id }, context) => ({ there_invoices: isOnInvoice(context, eventFor(context, id)) ? 1 : 0 }),
    },
  },
  daily: extendSeries,
};
