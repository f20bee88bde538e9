/*
 * Handles the requests that reconcile a class: one client at a time, the rest together by
 * finishing, and the way back. The handlers here first get the event through eventFor with
 * mayReconcile, then turn a request or a default into a decision, the decision into an outcome,
 * and the outcome into a reconciled booking. The preview for finishing takes the same path through
 * reconcileSpot, but inside the store's preview. Undoing goes through reopen, for one spot or for
 * the whole class.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { ATTENDED } from '../../src/app/reconciling/settlement.ts';
import { chargeFor } from '../booking-payments/billed-bookings.ts';
import { choicesFor, expectedHoldings } from '../booking-payments/default-credits.ts';
import type { OpenSpot } from '../booking-payments/default-credits.ts';
import { changeBooking, eventWith } from '../bookings/change-bookings.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag, longText, numberOf, readSentFields, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { wordOf, events } from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { eventFor, hidesPrices, mayReconcile, namesFor } from '../events/event-rights.ts';
import { holdingOf } from '../packages/pay-with-credits.ts';
import type { Credit } from '../packages/pay-with-credits.ts';
import { leftText } from '../packages/records.ts';
import type { Holding } from '../packages/records.ts';
import { renewalLine, renewalNote } from '../packages/renewal.ts';
import { decisionIn, outcomeFor, creditIn, defaultDecision } from './decision.ts';
import { reconcileData } from './reconcile-data.ts';
import { reconcileSpot, finishEvent, isSettlementFinal, payNow, unreconcileSpot } from './reconcile-spots.ts';
import { reconcileTitle } from './reconciled-clients.ts';
import { undoInfo } from './undo-info.ts';

/**
 * Reconciles one client as the form says. The form's cancelled field is compared only if it was
 * sent, so a request without it skips that check.
 */
function reconcileClient(request: Fields, context: Context): void {
  const event = eventFor(context, request['eid'], mayReconcile);
  const booking = event.bookings.find(({ id }) => id === text(request['cid']));
  if (!booking) throw refuse('This client is no longer booked.');
  // The event was cancelled or brought back after the form was opened.
  if ('cancelled' in request && flag(request['cancelled']) !== event.cancelled) {
    const what = event.cancelled ? 'has been cancelled' : 'is going ahead after all';
    throw refuse(`This ${wordOf(event)} ${what}. Please open the client again.`);
  }
  // The order counts: the decision is read and turned into an outcome before anything is
  // reconciled, and the resulting booking is stored last, after a payment has been taken.
  const outcome = outcomeFor(context, decisionIn(request, context, event, booking), booking);
  const reconciled = reconcileSpot(context, event, booking, outcome);
  if (outcome.isPaid) payNow(context, event, booking, request);
  changeBooking(context, event, booking.id, () => reconciled);
}

/** Undoes reconciling for the requested spots, except those that couldn't be reconciled again. */
function reopen(context: Context, event: Stored<Event>, isRequested: (booking: Booking) => boolean): void {
  // Spots that are already open are left out, so undoing twice gives nothing back a second time.
  const settled = event.bookings.filter((booking) => booking.is_reconciled && isRequested(booking));
  // The length is tested because every() is true for an empty list, and a class with nothing to
  // undo would be refused. One spot that isn't final is enough to go on.
  if (settled.length && settled.every((booking) => isSettlementFinal(context, booking)))
    throw refuse("This can't be undone, because the client who paid has been removed.");
  // The changes are collected in a copy and stored in one go, while unreconcileSpot gets the event
  // as it was.
  const bookings = [...event.bookings];
  for (const [index, booking] of bookings.entries())
    if (settled.includes(booking)) bookings[index] = unreconcileSpot(context, event, booking);
  // The class counts as unfinished again even if a single spot was reopened.
  events(context).change(event.id, { bookings, reconcile_status: '1' });
}

function unreconcileClient(request: Fields, context: Context): void {
  const id = text(request['event_client_id']);
  // The request names only the spot, so its event is looked up first and the rights are then
  // checked on that event.
  const event = eventFor(context, eventWith(context, id).id, mayReconcile);
  reopen(context, event, (booking) => booking.id === id);
}

/** Lists what finishing will record for each client not reconciled yet. */
function finishData(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayReconcile);
  // Pairs each open spot with the credits the trainer has to choose from. An empty list means that
  // the default can be used without asking.
  const open = event.bookings
    .filter(({ is_reconciled }) => !is_reconciled)
    .map((booking) => ({ event, booking, offers: choicesFor(context, event, booking) }));
  const clear = open.filter(({ offers }) => !offers.length);
  const unclear = open.filter(({ offers }) => offers.length > 0);
  // Worked out for the undecided spots together, to get the suggestion for each of them.
  const holdings = expectedHoldings(context, unclear);
  const didAttend = ({ booking }: OpenSpot) =>
    defaultDecision(context, event, booking).attendance === ATTENDED;
  // The titles come from finishSpot, which really reconciles, so they have to be made inside the
  // preview. The count of open spots covers both groups and can be sent back when finishing.
  return {
    finish_data: {
      class_type: wordOf(event),
      not_finished: open.length,
      attended: open.filter(didAttend).length,
      // A preview of all clients together, as family members share their credits.
      clients_titles: context.service.store.preview(() => clear.map((spot) => finishSpot(context, spot))),
      // The trainer chooses how these clients pay.
      choices: unclear.map((spot) => choiceFor(context, spot, holdings.get(spot.booking.id))),
    },
  };
}

/**
 * Gives an empty name if the client no longer exists.
 */
function clientName(context: Context, { event, booking }: OpenSpot): string {
  const client = context.clients.find(booking.client_id);
  return client ? namesFor(context, event)(client) : '';
}

/** Reconciles a client by default, and returns the result: "Ana Lima (Attended, charged $20.00)". */
function finishSpot(context: Context, spot: OpenSpot): string {
  const { event, booking } = spot;
  // Decided only when it is this spot's turn, so that credits used by the spots before it are
  // taken into account.
  const decision = defaultDecision(context, event, booking);
  const reconciled = reconcileSpot(context, event, booking, outcomeFor(context, decision, booking));
  // A renewal is mentioned only if the spot was in the end paid from a package.
  const renewal = reconciled.client_package_id ? decision.credit?.renewal : null;
  const note = renewalNote(context, renewal, !hidesPrices(context));
  return markup`${clientName(context, spot)} (${reconcileTitle(context, event, reconciled)}${note})`;
}

/** The credits from which the trainer chooses, and the one to suggest. */
function choiceFor(
  context: Context,
  spot: OpenSpot & { readonly offers: readonly Credit[] },
  suggested: Holding | undefined,
): object {
  // Name, credits left and renewal become readable text. What remains of an offer are its ids,
  // which the trainer's choice sends back. The suggestion is a position in the list, or -1 if no
  // offer matches.
  const { event, booking, offers } = spot;
  return {
    id: booking.id,
    name: clientName(context, spot),
    credits: offers.map(({ name, left, renewal, ...ids }) => ({
      ...ids,
      title: `${name} (${leftText(left)})`,
      renewal: renewalLine(context, renewal, !hidesPrices(context)),
    })),
    suggested: offers.findIndex((offer) => holdingOf(context, offer)?.id === suggested?.id),
    price: hidesPrices(context) ? 'the price' : context.price(chargeFor(context, event, booking)),
  };
}

function saveNotes(request: Fields, context: Context): void {
  // Checks the rights before storing. Just the two notes fields are read from the request, so it
  // can't change anything else on the event.
  const event = eventFor(context, request['event_id'], mayReconcile);
  events(context).change(event.id, readSentFields(request, ['notes', 'reconcile_private_notes'], longText));
}

const JOINED = 'Somebody else has been added. Please check the clients again.';

/**
 * None of the codes asks for a right up front, because the right to reconcile depends on the
 * event. A handler added here has to check it itself, as the others do through eventFor.
 */
export const reconciling: Area = {
  codes: {
    reconcile_event_data: { needs: [], get: reconcileData },
    reconcile_event_client: { needs: [], set: reconcileClient },
    unreconcile_event_client: { needs: [], set: unreconcileClient },
    reconcile_finish_event_data: { needs: [], get: finishData },
    finish_event_reconcile: {
      needs: [],
      set: (request, context) => {
        const { not_finished, payers } = request;
        const event = eventFor(context, request['event_id'], mayReconcile);
        const open = event.bookings.filter(({ is_reconciled }) => !is_reconciled);
        // Protects clients whom the trainer hasn't seen: with 5 open spots in the form and 6 now,
        // finishing is refused. Fewer than before is fine, and without a count nothing is
        // compared.
        if (not_finished !== undefined && open.length > numberOf(not_finished)) throw refuse(JOINED);
        // The choices are keyed by booking id. A spot without an entry is read as empty fields, so
        // one without payers at all works too.
        finishEvent(context, event, ({ id }) => creditIn(fieldsOf(fieldsOf(payers)[id]), context));
      },
    },
    unreconcile_info: { needs: [], get: undoInfo },
    unreconcile_event: {
      needs: [],
      // Every reconciled spot is requested, and reopen passes over the others.
      set: (request, context) =>
        reopen(context, eventFor(context, request['event_id'], mayReconcile), () => true),
    },
    reconciled_notes: { needs: [], set: saveNotes },
  },
};
