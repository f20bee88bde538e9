/*
 * Settles the places of an event after the trainer has decided who came and who pays, and can undo
 * that again. A decision comes from the request for one client, or from the proposal for everybody
 * still open when the event is finished. `outcomeOf` turns it into an outcome, and `close` stores
 * that in the booking together with the earlier state in `before`. Undoing goes through `reopen`,
 * which relies on `before` to restore the payer and to recognise a payment made while reconciling.
 * The event's `reconcile_status` becomes '2' on finishing and '1' after any undoing.
 */
import { EventConstants } from '../../src/app/core/constants/event.constants.ts';
import { markup } from '../../src/app/core/records/markup.ts';
import { ATTENDANCE, ATTENDED, outcomeOf } from '../../src/app/reconciling/settlement.ts';
import type { Decision, Outcome } from '../../src/app/reconciling/settlement.ts';
import { fullName } from '../clients/client-record.ts';
import { sightOf } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { HERE } from '../core/files.ts';
import type { Client } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag, idOf, omit, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { amountIn, categoryIn, timeIn } from '../finances/fields.ts';
import { balanceOf, ledgerOf, newPayment, payments } from '../finances/ledger.ts';
import type { Payment } from '../finances/ledger.ts';
import { isByHand, titleOf as typeTitle, typesTaken } from '../finances/payment-types.ts';
import { takenBy } from '../finances/payments.ts';
import { sendReceipt } from '../finances/receipt.ts';
import { TAKES_MONEY } from '../finances/rights.ts';
import { packageWriter } from '../packages/client-packages.ts';
import { creditsFor, ENDED } from '../packages/credits.ts';
import type { PaidWith } from '../packages/credits.ts';
import { membershipWriter } from '../packages/membership-periods.ts';
import { clientMemberships, clientPackages } from '../packages/records.ts';
import { priceIn } from '../packages/sale.ts';
import { eventLocations, paymentCategories } from '../settings/lists.ts';
import { paidAhead, suspend } from './cancel.ts';
import { reconcileTitle } from './event-clients.ts';
import { events, priceOf } from './event-record.ts';
import type { Booking, Event } from './event-record.ts';
import { eventFor, hidesPrices, mayReconcile, namesFor } from './event-rights.ts';
import { wordOf } from './notices.ts';
import { proposalFor } from './outcome.ts';
import { changePlace } from './places.ts';
import { categoryOf, settle, settleAgain, takeBack, titleOf } from './settle.ts';

/** With what a place was booked, unless that has been deleted since: then it costs its price again. */
function payerOf(context: Context, booking: PaidWith): PaidWith {
  // A deleted package can still be found in the store, so its `deleted` mark is checked too. A
  // membership only has to exist. Whatever fails becomes null, which the callers read as "no such
  // payer".
  const held = clientPackages(context).find(booking.client_package_id);
  return {
    client_package_id: held && !held.deleted ? held.id : null,
    client_membership_id: clientMemberships(context).find(booking.client_membership_id)?.id ?? null,
  };
}

/**
 * The checked payer overrides the ids in the booking, so the proposal can't rest on a package that
 * has been deleted since. `finishData` and `finishEvent` both use this, which keeps the preview
 * and the result alike.
 */
const proposed = (context: Context, event: Stored<Event>, booking: Booking): Decision =>
  proposalFor(
    { ...booking, ...payerOf(context, booking) },
    creditsFor(context, booking.client_id, event),
    priceOf(event),
    Boolean(event.cancelled),
  );

/** What can pay for this place, and what already does. */
function servicesOf(context: Context, event: Stored<Event>, booking: Booking) {
  // What already pays is added to the offers, so that it stays in the list even when `creditsFor`
  // doesn't offer it.
  const offers = [...creditsFor(context, booking.client_id, event), payerOf(context, booking)];
  // An offer names a package or a membership and may have null for the other, and the payer may
  // also be among the offers. Hence nulls and repeated ids are removed.
  const ids = (name: 'client_package_id' | 'client_membership_id') =>
    [...new Set(offers.map((offer) => offer[name]))].filter((id) => id !== null);
  const [writePackage, writeMembership] = [packageWriter(context), membershipWriter(context)];
  return {
    packages: ids('client_package_id').flatMap((id) => {
      const held = clientPackages(context).find(id);
      return held ? [omit(writePackage(held), 'client_name')] : [];
    }),
    memberships: ids('client_membership_id').flatMap((id) => {
      const held = clientMemberships(context).find(id);
      return held ? [omit(writeMembership(held), 'client_name')] : [];
    }),
  };
}

/**
 * The types a person can enter by hand, plus the one stored for this client. `pay` checks the
 * request against this same list, so a type left out here is also refused there.
 */
function paymentTypesFor(context: Context, { force_clientpay_type: stored }: Client) {
  const types = typesTaken(context).filter(({ value }) => isByHand(value) || value === stored);
  // Without a stored type this is falsy and the texts below stay empty. Otherwise a status in what
  // `takenBy` returns tells a bank account from a credit card.
  const kind = stored && (takenBy(stored).status ? 'bank account' : 'credit card');
  return {
    clientpay_type: stored ?? '',
    clientpay_text: stored ? markup`Use the stored ${kind}` : '',
    clientpay_text_type: kind ?? '',
    client_payment_types: Object.fromEntries(types.map(({ value, title }) => [value, title])),
  };
}

function entryOf(context: Context, event: Stored<Event>, booking: Booking, client: Stored<Client>): object {
  const { booked_paid } = booking;
  const { client_package_id, client_membership_id: membership_owing_id } = payerOf(context, booking);
  // Decides which amount is shown. A settled place shows what it was charged, even if that is 0;
  // an open one shows the event's price. With a price of 20, a place held by a package that was
  // charged 0 shows 0, and one without any payer shows 20.
  const isSettled =
    event.cancelled || booking.is_reconciled || booked_paid || client_package_id || membership_owing_id;
  return {
    id: booking.id,
    event_id: event.id,
    event_client_id: booking.id,
    client_id: client.id,
    firstlast: fullName(client),
    photo_filename: client.photo_filename_webpath?.replace(HERE, '') ?? '',
    color: client.color,
    charged: hidesPrices(context) ? 0 : isSettled ? booking.charged : priceOf(event),
    client_balance: hidesPrices(context) ? 0 : balanceOf(ledgerOf(context, client.id)),
    in_credit: booked_paid === 'in_credit' ? booking.charged : 0,
    is_booked: booking.is_booked,
    booked_paid: booked_paid ? 1 : 0,
    client_package_id,
    membership_owing_id,
    ...servicesOf(context, event, booking),
    is_reconciled: booking.is_reconciled,
    payment_added: hidesPrices(context) ? 0 : (paymentAdded(context, booking)?.amount ?? 0),
    reconcile_header_text: booking.checkin === 'missed' ? 'Missed' : '',
    attendance: booking.attendance,
    checkin_attendance: booking.checkin,
    ...paymentTypesFor(context, client),
    client_email: client.email,
    email_receipt: 0,
    trainers_enable_reconcile_strict_credits: 0,
  };
}

function data(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayReconcile);
  const [sees, nameOf] = [sightOf(context), namesFor(context)];
  // Bookings whose client can't be found are left out of the list.
  const entries = event.bookings.flatMap((booking) => {
    const client = context.clients.find(booking.client_id);
    if (!client) return [];
    const entry = entryOf(context, event, booking, client);
    const hidden = { firstlast: nameOf(client), photo_filename: '', client_email: '' };
    // `hidden` is spread last so that it replaces the name, photo and email address for viewers
    // who may not see this client. The rest of the entry stays, as the place still has to be
    // reconciled.
    return [sees(client.id) ? entry : { ...entry, ...hidden }];
  });
  return {
    ...(entries.length > 0 && { event_clients: entries }),
    attendance: ATTENDANCE,
    location_name: eventLocations(context).find(event.location_id)?.name ?? '',
    strict_balance_for_trainers: 0,
    payment_categories: Object.fromEntries(
      paymentCategories(context)
        .all()
        .map(({ id, name }) => [id, name]),
    ),
    payment_category_id_from_teplate: categoryOf(context, event),
    disable_make_payment_on_reconcile_form: context.allowed(TAKES_MONEY) ? 0 : 1,
  };
}

/**
 * Reads the trainer's choice from the request and refuses it before anything is stored or paid.
 */
function decisionIn(request: Fields, context: Context, event: Event): Decision {
  const attendance = text(request['reconcile_attendance']);
  if (!ATTENDANCE.includes(attendance)) throw refuse('Please choose an attendance.');
  const client_package_id = idOf(request['client_package_id']);
  // A place has one payer at most: if the request names both a package and a membership, the
  // package counts.
  const client_membership_id = client_package_id ? null : idOf(request['membership_owing_id']);
  const payer = payerOf(context, { client_package_id, client_membership_id });
  const isDeducted = Boolean(payer.client_package_id ?? payer.client_membership_id);
  // The request named a payer, but `payerOf` no longer finds it. Going on would charge the client
  // the price instead of using the credit that was chosen.
  if (!isDeducted && (client_package_id ?? client_membership_id)) throw refuse(ENDED);
  // For those who may not see prices the amount comes from the event, not the request, because
  // `data` has sent them 0 as the charge.
  return {
    attendance,
    isCharged: !flag(request['nocharge']),
    payer: isDeducted ? payer : null,
    amount: hidesPrices(context) ? priceOf(event) : priceIn(request['amount']),
    isPaying: flag(request['new-payment']) === 1,
  };
}

/** Settles a place for good; how it was settled before is kept, so that it can be undone. */
function close(
  context: Context,
  event: Stored<Event>,
  booking: Booking,
  attendance: string,
  outcome: Outcome,
): Booking {
  // A second run would overwrite `before` with the already reconciled state, and undoing could no
  // longer get back to the first one.
  if (booking.is_reconciled) throw refuse('This client has already been reconciled.');
  // These values are read from the booking as it was passed in, before `settle` gives new ones.
  // They are spread after its result below, so `before` holds the old state.
  const { client_package_id, client_membership_id, charged, charge_id, payment_id } = booking;
  return {
    ...settle(context, event, booking, outcome),
    before: { client_package_id, client_membership_id, charged, charge_id, payment_id },
    attendance,
    is_reconciled: 1,
  };
}

/** The payment that was made as the client was reconciled, unless the client has it back. */
function paymentAdded(context: Context, { payment_id, before }: Booking): Stored<Payment> | undefined {
  // Compares the payment now with the one kept in `before`. If a client had paid ahead with
  // payment A and still has A, nothing was added; if `before` has null and the booking has B, then
  // B was added while reconciling.
  const added = payment_id === before?.payment_id ? undefined : payments(context).find(payment_id);
  return added?.refunded ? undefined : added;
}

/** Takes back what reconciling has charged, deducted and paid. */
function reopen(context: Context, event: Stored<Event>, booking: Booking): Booking {
  // An open booking is returned unchanged, so `undo` can pass every booking of the event through
  // here.
  if (!booking.is_reconciled) return booking;
  const { before } = booking;
  const payment_id = before?.payment_id ?? null;
  const added = paymentAdded(context, booking);
  // Checked before `takeBack`, so that nobody without the right to take money can reverse a
  // payment by undoing.
  if (added && !context.allowed(TAKES_MONEY))
    throw refuse('This takes a payment back. Please ask somebody who may take payments.');
  if (added) takeBack(context, added.id);
  // The payer goes back to what it was before reconciling. An earlier charge of 0 counts as none,
  // so `paidAhead` is then asked, with the earlier payment in place of the one just taken back.
  const deal = {
    client_package_id: before?.client_package_id ?? null,
    client_membership_id: before?.client_membership_id ?? null,
    // Who was reconciled while the event was cancelled has paid nothing then.
    charged: before?.charged || paidAhead(context, event, { ...booking, payment_id }),
  };
  const open = { payment_id, before: null, attendance: '', is_reconciled: 0 } as const;
  // A cancelled event must not charge its clients again, so their places are suspended instead of
  // settled anew.
  const undo = event.cancelled ? suspend : settleAgain;
  // `open` comes last, so its earlier payment, empty attendance and cleared `before` win over what
  // `suspend` or `settleAgain` return.
  return { ...undo(context, event, booking, deal), ...open };
}

/** A payment that is made as the client is reconciled. */
function pay(context: Context, event: Event, { client_id }: Booking, request: Fields): string {
  // Reconciling an event doesn't include the right to take money, so it is checked separately
  // here.
  if (!context.allowed(TAKES_MONEY)) throw refuse(NOT_ALLOWED);
  const client = context.clients.get(client_id);
  const type = text(request['type']);
  // `Object.hasOwn` accepts only the listed types; `in` would also accept inherited names such as
  // "toString".
  if (!Object.hasOwn(paymentTypesFor(context, client).client_payment_types, type))
    throw refuse('Please choose payment type!');
  // A payment entered by hand has the date from the request, as the money may have come earlier.
  // Other types get their fields from `takenBy` and the present time.
  const payment = payments(context).add(
    newPayment({
      client_id,
      amount: amountIn(request['payment_amount'], 'Please enter payment amount!'),
      category_id: categoryIn(request['category_id'], context),
      email_receipt: flag(request['email_receipt']),
      notes: titleOf(context, event),
      ...(isByHand(type)
        ? { type, date: timeIn(request['payment_date_f']) }
        : { ...takenBy(type), date: timeOf(context.now) }),
    }),
  );
  // A receipt needs both the wish for one and an email address; without an address the payment is
  // still kept.
  if (payment.email_receipt && client.email) sendReceipt(context, payment);
  return payment.id;
}

function reconcileClient(request: Fields, context: Context): void {
  const event = eventFor(context, request['eid'], mayReconcile);
  const booking = event.bookings.find(({ id }) => id === text(request['cid']));
  if (!booking) throw refuse('This client is no longer booked.');
  const decision = decisionIn(request, context, event);
  const outcome = outcomeOf(decision, booking);
  // Closing comes before paying, so a client who is already reconciled is refused before another
  // payment is made. The old `payment_id` is then already in `before`, and the new one is added in
  // the last step; that difference is how `paymentAdded` finds it later.
  const closed = close(context, event, booking, decision.attendance, outcome);
  const payment_id = outcome.isPaid ? pay(context, event, booking, request) : booking.payment_id;
  changePlace(context, event, booking.id, () => ({ ...closed, payment_id }));
}

/** The event that holds this place. */
export function eventWith(context: Context, bookingId: string, who = 'This client'): Stored<Event> {
  // Searches the bookings of all events, as the request has only the id of the place. Clients who
  // only wait have no booking here and aren't found.
  const [event] = events(context).where(({ bookings }) => bookings.some(({ id }) => id === bookingId));
  if (!event) throw refuse(markup`${who} is no longer booked.`);
  return event;
}

function unreconcileClient(request: Fields, context: Context): void {
  const id = text(request['event_client_id']);
  // `eventWith` checks no rights; it only finds the event's id. `eventFor` then checks that this
  // user may reconcile it.
  const event = eventFor(context, eventWith(context, id).id, mayReconcile);
  changePlace(context, event, id, (booking) => reopen(context, event, booking));
  // One reopened client is enough to make the event unfinished again, even if the others stay
  // reconciled.
  events(context).change(event.id, { reconcile_status: '1' });
}

/** Says of each client who is still open what finishing will record. */
function finishData(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayReconcile);
  const nameOf = namesFor(context);
  const open = event.bookings.filter(({ is_reconciled }) => !is_reconciled);
  // Works out the outcome as `finishEvent` would, but on copies: nothing is stored. The outcome is
  // spread over the booking so that `reconcileTitle` can describe it as if it were already
  // recorded.
  const after = open.map((booking) => {
    const decision = proposed(context, event, booking);
    return { ...booking, ...outcomeOf(decision, booking), attendance: decision.attendance };
  });
  return {
    finish_data: {
      class_type: wordOf(event),
      not_finished: open.length,
      attended: after.filter(({ attendance }) => attendance === ATTENDED).length,
      clients_titles: after.map((booking) => {
        const client = context.clients.find(booking.client_id);
        return markup`${client && nameOf(client)} (${reconcileTitle(context, booking)})`;
      }),
    },
  };
}

/** Reconciles whoever is still open as proposed; done again it finds nobody. */
export function finishEvent(context: Context, event: Stored<Event>): Stored<Event> {
  // Clients reconciled one by one keep their own decision. Nobody pays here, as `pay` needs a
  // request with payment details; the proposal only charges or deducts.
  const bookings = event.bookings.map((booking) => {
    if (booking.is_reconciled) return booking;
    const decision = proposed(context, event, booking);
    return close(context, event, booking, decision.attendance, outcomeOf(decision, booking));
  });
  // All bookings and the status are written in one change, once each booking has been closed.
  return events(context).change(event.id, { bookings, reconcile_status: '2' });
}

/** What undoing the whole event would take back. */
function undoInfo(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayReconcile);
  const nameOf = namesFor(context);
  const settled = event.bookings.filter(({ is_reconciled }) => is_reconciled);
  // Names only what reconciling itself has deducted from. If a place was booked with package A and
  // still has A, undoing leaves it there and it isn't named; if `before` has null and the booking
  // has A, it is.
  const returned = (name: 'client_package_id' | 'client_membership_id', names: (id: string) => string) => {
    const found = settled.map((booking) => {
      const id = booking[name];
      return id && booking.before?.[name] !== id ? names(id) : '';
    });
    // Several clients can share a package name, which is then listed once. Empty names stand for
    // places without a new payer or for records that can't be found, and are dropped.
    return [...new Set(found)].filter(Boolean);
  };
  const packages = returned('client_package_id', (id) => clientPackages(context).find(id)?.name ?? '');
  const memberships = returned(
    'client_membership_id',
    (id) => clientMemberships(context).find(id)?.membership_name ?? '',
  );
  return {
    event_type: wordOf(event),
    reconcile_events_clients: settled.flatMap((booking) => {
      const client = context.clients.find(booking.client_id);
      // Undefined if nothing was paid while reconciling or the client has the payment back; the
      // amount is then 0 and the type empty.
      const payment = paymentAdded(context, booking);
      if (!client) return [];
      return [
        {
          firstlast: nameOf(client),
          attendance: booking.attendance,
          client_package_id: booking.client_package_id,
          client_membership_id: booking.client_membership_id,
          charged: hidesPrices(context) ? 0 : booking.charged,
          payment_amount: hidesPrices(context) ? 0 : (payment?.amount ?? 0),
          clientpay_type: payment ? typeTitle(payment.type) : '',
        },
      ];
    }),
    package_note: packages.map((name) => markup`${name}`).join(', '),
    membership_note: memberships.map((name) => markup`${name}`).join(', '),
  };
}

function undo(request: Fields, context: Context): void {
  const event = eventFor(context, request['event_id'], mayReconcile);
  // If `reopen` refuses one client, the error ends the request before the event's bookings and
  // status are changed below.
  const bookings = event.bookings.map((booking) => reopen(context, event, booking));
  events(context).change(event.id, { bookings, reconcile_status: '1' });
}

function saveNotes(request: Fields, context: Context): void {
  const event = eventFor(context, request['event_id'], mayReconcile);
  // Both notes are read and written together, so a request has to carry both, even if only one was
  // edited.
  const [notes, reconcile_private_notes] = ['notes', 'reconcile_private_notes'].map((name) =>
    text(request[name]),
  );
  events(context).change(event.id, { notes, reconcile_private_notes });
}

/**
 * `needs` is empty because the right depends on the event: each handler loads it through
 * `eventFor` with `mayReconcile`. A new code in this list has to do the same.
 */
export const reconciling: Area = {
  codes: {
    [EventConstants.GET_RECONCILE_DATA_REQUEST]: { needs: [], get: data },
    [EventConstants.RECONCILE_CLIENT_REQUEST]: { needs: [], set: reconcileClient },
    [EventConstants.UNRECONCILE_CLIENT_REQUEST]: { needs: [], set: unreconcileClient },
    [EventConstants.GET_RECONCILE_FINISH_DATA_REQUEST]: { needs: [], get: finishData },
    [EventConstants.FINISH_RECONCILE_REQUEST]: {
      needs: [],
      set: (request, context) => {
        finishEvent(context, eventFor(context, request['event_id'], mayReconcile));
      },
    },
    [EventConstants.GET_UNRECONCILE_INFO_REQUEST]: { needs: [], get: undoInfo },
    [EventConstants.UNRECONCILE_REQUEST]: { needs: [], set: undo },
    [EventConstants.SET_RECONCILED_NOTES_REQUEST]: { needs: [], set: saveNotes },
  },
};
