/*
 * Cancels, reinstates and removes events, alone or with the later ones of a series, and tells the
 * clients. Each request finds its event through `eventFor` with the right to edit, then collects
 * the events it affects. Debts and refund notes are worked out before the events change, as they
 * describe the state before. Messages go out last, and the reply names the clients who weren't
 * reached and the later events that stay as they are.
 */
import { cancel, reinstate } from '../booking-payments/cancel-event.ts';
import { refundNotes } from '../booking-payments/refund-notes.ts';
import { moveUp } from '../bookings/moving-up.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { flag, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events, idsIn, wordOf } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { eventFor, mayEdit } from '../events/event-rights.ts';
import { BOOKING_CANCELLED, notify, unreachedClientsNote } from '../events/notify.ts';
import type { Notice } from '../events/notify.ts';
import { daysWriter } from '../events/series-words.ts';
import { keptNote } from '../series/series-days.ts';
import { newClashes } from './clashes.ts';
import { debtsOf, dueAgain, dueNotes, dueText } from './due-again.ts';
import { changeBy, isOn } from './event-change.ts';
import {
  cancelNewEvents,
  endSeries,
  laterOfOthers,
  openFrom,
  reinstateNewEvents,
  removeEvents,
  unfinishedAfter,
  withLater,
} from './series-events.ts';

/** Notifies the clients of these events, including the waiting lists. */
function notifyAll(
  context: Context,
  all: readonly Stored<Event>[],
  what: string,
  { more, moreFor }: Pick<Notice, 'more' | 'moreFor'>,
): object {
  // No events means no message and nothing to add to the reply, e.g. when only past events are
  // removed.
  const [first] = all;
  if (!first) return {};
  const booked = new Set(all.flatMap(idsIn));
  // Clients who have just moved up from the waiting list have already been notified.
  const waitingNow = all.flatMap((event) => (events(context).find(event.id) ?? event).waiting_list);
  // Somebody who is booked on one event and waiting for another counts as booked, so they get one
  // message and not two.
  const waiting = new Set(waitingNow.filter((id) => !booked.has(id)));
  const notice = { more, moreFor, isImportant: true, days: daysWriter(context, true) };
  const missed = notify(context, all, [...booked], { ...notice, says: `Your ${wordOf(first)} ${what}` });
  const missedWaiting = notify(context, all, [...waiting], {
    ...notice,
    says: `The class you are on the waiting list for ${what}`,
  });
  // The total covers both groups, to match the two lists of missed clients.
  return unreachedClientsNote(context, first, booked.size + waiting.size, [...missed, ...missedWaiting]);
}

/** Removes events, and notifies the clients of future ones. */
function removeAndNotify(context: Context, gone: readonly Stored<Event>[]): object {
  // Past events are removed too, but nobody is told about them.
  const future = gone.filter(({ date }) => date > timeOf(context.now));
  const upcoming = future.filter(isOn);
  const cancelled = future.filter((one) => !isOn(one));
  // Must come before `removeEvents`, while the bookings and payments are still there to read. The
  // split keeps clients of events that were already cancelled from hearing of it again.
  const [moreFor, repaymentFor] = [refundNotes(context, upcoming), refundNotes(context, cancelled)];
  removeEvents(context, gone);
  const unreached = notifyAll(context, upcoming, 'has been cancelled', { moreFor });
  // Clients of cancelled events already know, unless their money now goes back to their card.
  const repaid = [...new Set(cancelled.flatMap(idsIn))].filter((id) => repaymentFor(id));
  if (repaid.length)
    notify(context, cancelled, repaid, {
      says: BOOKING_CANCELLED,
      moreFor: repaymentFor,
      isImportant: true,
      days: daysWriter(context, true),
    });
  return { success: true, ...unreached };
}

/** Names later events that stay as they are, as a colleague leads them. */
const othersNote = (others: readonly Event[]) =>
  keptNote(
    'Unchanged, as assigned to somebody else',
    others.map(({ date }) => date),
  );

/** Notifies the clients of cancelled or reinstated events, with the trainer's reason, if the request says so. */
const notifyIfChosen = (
  request: Fields,
  context: Context,
  all: readonly Stored<Event>[],
  what: string,
  moreFor: Notice['moreFor'],
): object =>
  flag(request['notify']) ? notifyAll(context, all, what, { more: text(request['reason']), moreFor }) : {};

function cancelFrom(request: Fields, context: Context, event: Stored<Event>, isForAll: boolean): object {
  const affected = withLater(context, event, isForAll).filter(isOn);
  if (isForAll) cancelNewEvents(context, event);
  // Read before the loop, as cancelling changes what clients owe. Each event stores the same map,
  // with the debts of all affected events.
  const suspended_debts = Object.fromEntries(debtsOf(context, affected));
  // Prepared before the events are cancelled, for the messages sent at the end.
  const moreFor = refundNotes(context, affected, false);
  const isShown = flag(request['show_canceled_in_dashboard']) === 1;
  for (const each of affected) {
    // `isAlone` tells a single cancellation from one of a whole series, so that reinstating the
    // series can later leave it out.
    cancel(context, each, { isShown, isAlone: !isForAll });
    events(context).change(each.id, { suspended_debts });
  }
  // Runs once after the loop, when all the affected events are cancelled, and before the messages,
  // which read the waiting lists as they are then.
  moveUp(context);
  const kept = isForAll ? othersNote(laterOfOthers(context, event).filter(isOn)) : {};
  const unreached = notifyIfChosen(request, context, affected, 'has been cancelled', moreFor);
  return { success: true, ...kept, ...unreached };
}

function reinstateFrom(request: Fields, context: Context, event: Stored<Event>, isForAll: boolean): object {
  // Reinstating a series leaves out e.g. a public holiday that was cancelled before.
  const isAffected = ({ cancelled, is_cancelled_alone }: Event) =>
    cancelled === 1 && (!is_cancelled_alone || event.is_cancelled_alone === true);
  // Starting from an event cancelled with its series leaves out those cancelled alone. Starting
  // from one that was itself cancelled alone takes in both kinds.
  const affected = withLater(context, event, isForAll).filter(isAffected);
  // A function, as it is used twice: in the check for clashes, and for the actual change once that
  // finds none.
  const reinstateAll = () => {
    for (const each of affected) reinstate(context, each);
  };
  const clashes = newClashes(request, context, () => changeBy(context, affected, reinstateAll));
  // The reply has no `success` here, and neither the later steps nor any messages follow.
  if (clashes) return { clashes };
  if (isForAll) reinstateNewEvents(context, event);
  // The debts from before the change, which `dueAgain` needs to tell what clients owe once more.
  // Reading them after `reinstateAll` would hide the difference.
  const debts = debtsOf(context, affected);
  reinstateAll();
  moveUp(context);
  const due = dueAgain(context, affected, debts);
  const moreFor = dueNotes(context, due);
  const unreached = notifyIfChosen(request, context, affected, 'is going ahead after all', moreFor);
  // Spreading 0 or false adds nothing, so `now_to_pay` appears only if something is due, and the
  // note only for a series.
  return {
    success: true,
    ...(due.length && { now_to_pay: dueText(context, due) }),
    ...(isForAll && stillCancelledNote(context, event, isAffected)),
    ...unreached,
  };
}

/** Names the later events that weren't reinstated, and those that a colleague has to reinstate. */
function stillCancelledNote(context: Context, event: Event, isAffected: (event: Event) => boolean): object {
  // Runs after the reinstating, so any event still cancelled here was left out. Those the user may
  // not edit are named in the second note.
  const later = unfinishedAfter(context, event).filter((each) => each.cancelled && mayEdit(context, each));
  const notes = [
    keptNote(
      'Still cancelled, as over or cancelled separately',
      later.map(({ date }) => date),
    ),
    othersNote(laterOfOthers(context, event).filter(isAffected)),
  ].flatMap(({ kept_note = [] }) => kept_note);
  // Both notes share one key, so they are joined into one text. Spreading them one after the other
  // would keep only the second.
  return notes.length ? { kept_note: notes.join(' ') } : {};
}

/** Cancels or reinstates an event, alone or with the later ones. */
export function cancelEvents(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayEdit);
  const change = flag(request['uncancel']) ? reinstateFrom : cancelFrom;
  // Later events are included only if `all` is exactly 1. Otherwise the change affects this event
  // alone.
  return change(request, context, event, flag(request['all']) === 1);
}

/** Removes a single event. */
export const removeEvent = (request: Fields, context: Context): object =>
  removeAndNotify(context, [eventFor(context, request['delete_id'], mayEdit)]);

/** Removes an event and the later ones of its series. */
export function removeLaterEvents(request: Fields, context: Context): object {
  const event = eventFor(context, request['eid'], mayEdit);
  // The series ends only after its events have been removed and the clients told. `event` was read
  // before that, so it can still be used to find the colleagues' events below.
  const reply = removeAndNotify(context, openFrom(context, event));
  endSeries(context, event);
  return { ...reply, ...othersNote(laterOfOthers(context, event)) };
}
