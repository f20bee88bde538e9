import { markup } from '../../src/app/core/records/markup.ts';
import { addMoney } from '../../src/app/core/records/money.ts';
import { firstOf } from '../../src/app/core/records/texts.ts';
import { cancel, reinstate } from '../booking-payments/cancel-event.ts';
import { creditTest } from '../booking-payments/default-payer.ts';
import { refundNotes } from '../booking-payments/refund-notes.ts';
import { paidAs } from '../booking-payments/settle.ts';
import { moveUp } from '../bookings/moving-up.ts';
import { type Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { flag, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { wordOf, defaultPriceOf, events } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { eventFor, hidesPrices, mayEdit, namesFor } from '../events/event-rights.ts';
import { notify, unreachedClientsNote } from '../events/notify.ts';
import type { Notice } from '../events/notify.ts';
import { daysWriter } from '../events/series-words.ts';
import { accountOf } from '../finances/account-of.ts';
import { owedToday } from '../packages/falling-due.ts';
import { nameOfPayingService } from '../packages/pay-with-credits.ts';
import { keptNote } from '../series/series-days.ts';
import { newClashes } from './clashes.ts';
import { changeBy } from './event-change.ts';
import {
  cancelSeries,
  endSeries,
  laterOfOthers,
  openFrom,
  removeEvents,
  withLater,
} from './series-events.ts';

/** The most clients named in a message. */
const NAMED = 4;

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

/** A client who owes money for reinstated events. */
interface Due {
  readonly client_id: string;
  readonly name: string;
  readonly price: number;
}

/** The clients who spent the money on something else while the events were cancelled. `debts` has what they owed until now. */
function owedAgain(
  context: Context,
  all: readonly Stored<Event>[],
  debts: ReadonlyMap<string, number>,
): readonly Due[] {
  const [first] = all;
  if (!first) return [];
  return [...debtsOf(context, all)].flatMap(([client_id, debt]) => {
    const client = context.clients.find(client_id);
    // If an older version cancelled the event, assume that the client owed as much as now.
    const unknown = { [client_id]: debt };
    const debtBefore = Math.max(...all.map((event) => (event.suspended_debts ?? unknown)[client_id] ?? 0));
    const debtUntilNow = debts.get(client_id) ?? 0;
    // Leave out what the client owed before the event was cancelled, unless the account was settled since.
    const price = addMoney(debt, -(debtUntilNow && Math.max(debtUntilNow, debtBefore)));
    return client && price > 0 ? [{ client_id, name: namesFor(context, first)(client), price }] : [];
  });
}

/**
 * The clients who had paid for the events, and now have to pay again: their credits are used up, or they have got their money
 * back. `all` has the events before they were reinstated.
 */
function noLongerPaid(context: Context, all: readonly Stored<Event>[]): readonly Due[] {
  const usesCredit = creditTest(context);
  return all.flatMap((event) => {
    const lost = event.bookings.filter(
      (booking) =>
        !booking.is_reconciled &&
        (booking.booked_paid || nameOfPayingService(context, booking)) &&
        !paidAs(context, booking) &&
        !usesCredit(booking),
    );
    const nameOf = namesFor(context, event);
    return lost.flatMap(({ client_id }) => {
      const client = context.clients.find(client_id);
      const price = defaultPriceOf(event);
      return client && price ? [{ client_id, name: nameOf(client), price }] : [];
    });
  });
}

/** Names the clients who owe money again after their events were reinstated. */
function dueText(context: Context, due: readonly Due[]): string {
  const byClient = Map.groupBy(due, ({ client_id }) => client_id).values();
  const [sum = 0, other] = new Set([...byClient].map((own) => addMoney(...own.map((one) => one.price))));
  const names = [...new Set(due.map(({ name }) => name))];
  const each = names.length > 1 ? ' each' : '';
  const price = hidesPrices(context) || other ? 'Payment' : `${context.price(sum)}${each}`;
  return markup`${price} is now due from ${firstOf(names, NAMED).join(', ')}.`;
}

/** Returns a function that tells a client how much they or their family have to pay again, or "". */
const dueNotes = (context: Context, due: readonly Due[]) => (clientId: string) => {
  const account = accountOf(context, clientId);
  const own = due.filter(({ client_id }) => accountOf(context, client_id) === account);
  const price = hidesPrices(context)
    ? 'The payment'
    : context.price(addMoney(...own.map((one) => one.price)));
  return own.length ? `${price} now has to be paid.` : '';
};

/** Cancels or reinstates an event, alone or with the later ones. */
export function cancelEvents(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayEdit);
  const isBack = flag(request['uncancel']) === 1;
  const isForAll = flag(request['all']) === 1;
  const isAffected = ({ cancelled }: Event) => Boolean(cancelled) === isBack;
  const affected = withLater(context, event, isForAll).filter(isAffected);
  const reinstateAll = () => {
    for (const each of affected) reinstate(context, each);
  };
  const clashes = isBack && newClashes(request, context, () => changeBy(context, affected, reinstateAll));
  if (clashes) return { clashes };
  if (isForAll) cancelSeries(context, event, isBack);
  const debts = debtsOf(context, affected);
  const refundNoteFor = refundNotes(context, isBack ? [] : affected, false);
  if (isBack) reinstateAll();
  else
    for (const each of affected) {
      cancel(context, each, { isShown: flag(request['show_canceled_in_dashboard']) === 1 });
      events(context).change(each.id, { suspended_debts: Object.fromEntries(debts) });
    }
  moveUp(context);
  const due = isBack ? [...noLongerPaid(context, affected), ...owedAgain(context, affected, debts)] : [];
  const kept = isForAll ? othersNote(laterOfOthers(context, event).filter(isAffected)) : {};
  const reply = { success: true, ...(due.length && { now_to_pay: dueText(context, due) }), ...kept };
  if (!flag(request['notify'])) return reply;
  const what = isBack ? 'is going ahead after all' : 'has been cancelled';
  const moreFor = isBack ? dueNotes(context, due) : refundNoteFor;
  const unreached = notifyAll(context, affected, what, { more: text(request['reason']), moreFor });
  return { ...reply, ...unreached };
}

/** Removes a single event. */
export const removeEvent = (request: Fields, context: Context): object =>
  removeAndNotify(context, [eventFor(context, request['delete_id'], mayEdit)]);

/** Removes an event and the later ones of its series. */
export function removeLaterEvents(request: Fields, context: Context): object {
  const event = eventFor(context, request['eid'], mayEdit);
  const reply = removeAndNotify(context, openFrom(context, event));
  endSeries(context, event);
  return { ...reply, ...othersNote(laterOfOthers(context, event)) };
}
