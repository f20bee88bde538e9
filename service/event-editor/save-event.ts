/*
 * Turns a save request into stored events and then deals with what follows from it. writeEvent
 * checks rights and input, then adds an event or changes one, and returns the events before and
 * after. saveEvent uses it to look for clashes and to preview refunds before it writes, then
 * passes the result on to prices, invoices, amounts due, notifications and waiting lists. The
 * order of these steps matters, as several read the store again and rely on what earlier ones
 * wrote.
 */
import { keepInvoiceLines } from '../booking-payments/billed-bookings.ts';
import { refundNotes } from '../booking-payments/refund-notes.ts';
import { requireNotCancelled, setClients } from '../bookings/change-bookings.ts';
import { eventWriter } from '../bookings/event-writer.ts';
import { moveUp } from '../bookings/moving-up.ts';
import { notifyOfMove } from '../bookings/waiting-list.ts';
import { clientFor } from '../core/access.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag, idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events, idsIn, isBooked, newBooking, newEvent, spotsIn } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { checkLeader, eventFor, mayEdit } from '../events/event-rights.ts';
import { linkRequest } from '../messaging/message-record.ts';
import { repeatIn } from '../series/repeat.ts';
import { changeLater } from './change-series.ts';
import { newClashes } from './clashes.ts';
import { dueAfter, dueNotes, dueText, hasNewDay } from './due-again.ts';
import { changeBy } from './event-change.ts';
import type { EventChange } from './event-change.ts';
import { readEvent } from './event-input.ts';
import type { EventInput } from './event-input.ts';
import { keepAgreedPrices, keptPriceNote } from './kept-prices.ts';
import { moveTo } from './move-event.ts';
import { endedBookings, notifyOfChange } from './notify-of-change.ts';
import { seriesDateOf, startSeries, withLater } from './series-events.ts';
import { unchangedNote } from './unchanged-events.ts';

/** Returns a request with all fields of a save, as questions before it may leave out what stays as it is. */
export function completeRequest(request: Fields, context: Context): Fields {
  const event = events(context).find(request['eid']);
  // A new event counts as a class if the field class_max_number is present, even if it is empty.
  // The request is spread last here and below, so what it contains wins over defaults and stored
  // values.
  if (!event) return { is_class: 'class_max_number' in request, cost: 0, class_rate: 0, ...request };
  const [date, time] = event.date.split(' ');
  const clients = idsIn(event);
  return {
    ...event,
    date,
    time,
    duration_mins: event.duration / 60,
    clients,
    clients_seen: clients,
    ...request,
  };
}

/** Saves an event, with the later ones if the request is for all, but doesn't notify anybody or fill free spots yet. */
export function writeEvent(request: Fields, context: Context): EventChange {
  const id = idOf(request['eid']);
  const before = id ? eventFor(context, id, mayEdit) : undefined;
  const input = readEvent(request, context, before);
  // eventFor has checked the event as it was. This checks it as it will be, for example with
  // another trainer, and also covers new events.
  if (!mayEdit(context, input.plan)) throw refuse(NOT_ALLOWED);
  const old = before ? withLater(context, before, request['editmode'] === 'all') : [];
  checkLeader(context, old, input.plan.trainer_id);
  return changeBy(context, old, () =>
    before ? change(context, before, input, request) : add(context, input, request),
  );
}

/** What clients get back if a save ends their bookings. Call this before saving, as it can't be told afterwards. */
function refundNotesFor(request: Fields, context: Context): (clientId: string) => string {
  const changed = context.service.store.preview(() => writeEvent(request, context));
  // Events that were already cancelled before the save are left out, so this save promises nothing
  // back for them.
  return refundNotes(
    context,
    endedBookings(changed).filter(({ cancelled }) => !cancelled),
  );
}

export function saveEvent(request: Fields, context: Context): object {
  const clashes = newClashes(request, context, () => writeEvent(request, context));
  if (clashes) return { clashes };
  const moreFor = refundNotesFor(request, context);
  const unchanged = unchangedNote(request, context);
  const changed = writeEvent(request, context);
  const { before: old, after } = changed;
  const event = events(context).get(after[0]?.id);
  // Has to come before the notifications and the note on kept prices, which read the stored
  // bookings again. Otherwise a client who booked online at 50 would be told of a new price of 60.
  keepAgreedPrices(context, old);
  if (!flag(request['update_invoices'])) keepInvoiceLines(context, old);

  // The earlier events are empty only if this save added the event, so changing one never links a
  // request.
  if (!old.length && !event.is_class)
    linkRequest(context, idOf(request['session_request_id']), {
      session_id: event.id,
      clients: idsIn(event),
    });
  // Staff get the whole list in now_to_pay, but clients are told of it only if the change has a
  // new day.
  const due = dueAfter(context, changed);
  // When swapping days, staff may add the client to the new day first. Only they know that the other booking will end.
  const dueNoteFor = dueNotes(context, hasNewDay(changed) ? due : []);
  const unreached = notifyOfChange(context, event, changed, request, (id) =>
    [moreFor(id), dueNoteFor(id)].filter(Boolean).join(' '),
  );
  // After all other changes. Clients who lose their turn here don't get a second message about the move.
  moveUp(context);
  notifyOfMove(context, old);
  // Read again, as moveUp may have filled spots since the event was loaded.
  const saved = events(context).get(event.id);
  const kept_price = keptPriceNote(context, old);
  // Spreading 0 or an empty text adds nothing, so now_to_pay and kept_price are absent when there
  // is nothing to tell.
  return {
    new_events: { [saved.id]: eventWriter(context)(saved) },
    new_ids: saved.id,
    ...(due.length && { now_to_pay: dueText(context, due) }),
    ...(kept_price && { kept_price }),
    ...unchanged,
    ...unreached,
  };
}

function add(context: Context, { date, plan, clients }: EventInput, request: Fields): Stored<Event> {
  if (clients.length > spotsIn(plan)) throw refuse('This class is full.');
  // Called only for its check of each client, before anything is stored. The result isn't needed.
  for (const client of clients) clientFor(context, client);
  if (!text(request['repeat_type'])) {
    const bookings = clients.map((client) => newBooking(context, client));
    return events(context).add(newEvent({ ...plan, date, bookings }));
  }
  // The date holds day and time with a space between them: "2030-05-01 09:00" gives the start
  // "2030-05-01" and the time "09:00", which a series takes separately.
  const [start = '', time = ''] = date.split(' ');
  return startSeries(context, { ...repeatIn(request, start), start, time, plan, clients });
}

function change(context: Context, before: Stored<Event>, input: EventInput, request: Fields): Stored<Event> {
  const { date, plan, clients } = input;
  // A cancelled event can still be edited or lose clients. It is refused only if the request adds
  // somebody who isn't booked yet.
  if (clients.some((id) => !isBooked(before, id))) requireNotCancelled(before);
  const isForAll = request['editmode'] === 'all';
  const series_date = isForAll ? changeLater(context, before, input, request) : seriesDateOf(before);
  // The date isn't written here but left to moveTo, which compares it with the stored one. If it
  // were already stored, moveTo would return at once and the charges and credits would keep their
  // old date.
  const changed = events(context).change(before.id, { ...plan, series_date });
  const moved = moveTo(context, changed, date);
  // Clients are set last, on the event that moveTo returns, so this step works with the new plan
  // and date.
  return setClients(context, moved, clients);
}
