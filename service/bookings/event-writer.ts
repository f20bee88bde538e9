/*
 * Converts stored events into the objects that the app shows, with different content for clients
 * and staff. `eventWriter` sets up its helpers once per list, and the function that it returns
 * joins the event with its series, price and bookings. The helpers keep what they learn for that
 * list: `infosFor` the client details, and `bookingWriter` the credits that are expected to pay.
 * `infosFor` also decides whose name the viewer may see, and when it returns null for a client,
 * the booking turns into an anonymous taken spot.
 */
import { addSeconds } from '../../src/app/core/records/clock.ts';
import { EventConstants } from '../../src/app/events/event.constants.ts';
import { ownPrice } from '../booking-payments/billed-bookings.ts';
import { expectedFamilyHoldings } from '../booking-payments/default-credits.ts';
import { costFor } from '../booking-payments/settle.ts';
import { templateLabel } from '../catalogue/templates.ts';
import { clientVisibilityTest } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { fullName } from '../core/people.ts';
import type { Client } from '../core/people.ts';
import type { Stored } from '../core/store.ts';
import { omit, pick } from '../core/values.ts';
import {
  defaultPriceOf,
  isBooked,
  isFinished,
  isReconciled,
  spotsIn,
  spotsLeft,
  priceOf,
  isWaiting,
} from '../events/event-record.ts';
import type { Booking, Event } from '../events/event-record.ts';
import { hidesPrices, mayEdit, mayReconcile } from '../events/event-rights.ts';
import { eventSeries } from '../events/event-series.ts';
import type { Series } from '../events/event-series.ts';
import { payerOf } from '../finances/former-clients.ts';
import { contactOptions } from '../messaging/reader.ts';
import { holdingOf, currentlyPaying } from '../packages/pay-with-credits.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { canWait, closedReason, closedText } from './booking-rules.ts';

/**
 * Returns a function that converts events for the app. Create it once per list, as it remembers the clients.
 */
export function eventWriter(context: Context): (event: Stored<Event>) => object {
  const infoOf = infosFor(context);
  const bookingOf = bookingWriter(context);
  const { display_class_left_spaces, hide_schedule_rate } = clientArea(context);
  const withoutPrices = hidesPrices(context);
  const now = timeOf(context.now);
  const self = context.clientId;

  return (event) => {
    // `shown` is spread into the result as it is, so every field that the app shouldn't get has to
    // be named here, including new ones. `reconcile_private_notes` is added back below, for staff
    // only.
    const shown = omit(
      event,
      'bookings',
      'former_bookings',
      'waiting_list',
      'waiting_failed',
      'waiting_terms',
      'suspended_debts',
      'is_cancelled_alone',
      'series',
      'series_date',
      'reconcile_private_notes',
    );
    const { bookings, waiting_list, reconcile_private_notes } = event;
    const isEditable = mayEdit(context, event);
    const own = bookings.find(({ client_id }) => client_id === self);
    // The same event can have three prices: that of the client's own booking, the default price
    // for a client who hasn't booked, and the event's price for staff.
    const price = own ? ownPrice(context, event, own) : self ? defaultPriceOf(event) : priceOf(event);
    const cost = withoutPrices ? 0 : price;
    // `shown` must stay first, as later keys replace those of the same name. If it came after
    // `cost`, the stored cost would show again where prices are hidden.
    return {
      ...shown,
      ...repeatOf(eventSeries(context).find(event.series)),
      reconcile_status: isReconciled(event) ? EventConstants.RECONCILE_STATUS : '1',
      was_reconciled: isFinished(event) ? 1 : 0,
      cost,
      class_rate: event.is_class ? cost : 0,
      session_template_name: templateLabel(context, event.session_type_id)?.name ?? '',
      in_waiting_list_count: waiting_list.length,
      disabled_edition: isEditable ? 0 : 1,
      reconcile_only_allowed:
        !isEditable && !isReconciled(event) && event.date < now && mayReconcile(context, event) ? 1 : 0,
      calendar_hide_prices: withoutPrices || (self && hide_schedule_rate && event.is_class) ? 1 : 0,
      event_settings: event.is_class
        ? {
            display_class_left_spaces,
            class_left_spaces:
              spotsIn(event) === Infinity ? EventConstants.UNLIMITED_TITLE : spotsLeft(event),
          }
        : {},
      event_clients: bookings.flatMap((booking): object[] => {
        const client_info = infoOf(event, booking.client_id);
        // Clients only see that the other spots are taken.
        if (client_info) return [{ ...bookingOf(event, booking), client_info }];
        // A client gets one placeholder for each booking by someone else, so the number of taken
        // spots stays right and only the booking's id is passed on. For staff, a booking is left
        // out if its client is neither a current nor a former one.
        return self ? [{ ...TAKEN, id: booking.id }] : [];
      }),
      scheduler_event_f: { start_date: event.date, end_date: addSeconds(event.date, event.duration) },
      ...(self
        ? {
            is_booked: isBooked(event, self) && !event.cancelled ? 1 : 0,
            agreed_cancellation: own?.agreed_cancellation,
            ...bookableFor(context, self, event),
          }
        : { reconcile_private_notes, waiting_failed_count: event.waiting_failed.length }),
    };
  };
}

/** Returns a function that converts bookings, with the package or membership that pays. */
function bookingWriter(context: Context): (event: Stored<Event>, booking: Booking) => object {
  const withoutPrices = hidesPrices(context);
  const self = context.clientId;
  // Filled at most once per list, and only when one of the client's own bookings needs it.
  let expected: ReturnType<typeof expectedFamilyHoldings> | undefined;

  /** Clients also see which credit will pay, as they would otherwise expect to pay the price. */
  const expectedHolding = (event: Stored<Event>, { id, client_id }: Booking) => {
    // Staff have no client id, so no booking matches and the expected credits are never worked out
    // for them.
    if (client_id !== self || event.cancelled) return undefined;
    expected ??= expectedFamilyHoldings(context, self);
    return expected.get(id);
  };

  return (event, booking) => {
    // An expected credit shows only while nothing else is paying. Once a booking is reconciled,
    // expectations no longer count, even if no holding is found.
    const holding = booking.is_reconciled
      ? holdingOf(context, booking)
      : (currentlyPaying(context, booking, event) ?? expectedHolding(event, booking));
    return {
      ...pick(booking, 'id', 'client_id', 'client_package_id', 'client_membership_id'),
      ...pick(booking, 'is_booked', 'is_reconciled', 'attendance'),
      charged: withoutPrices ? 0 : costFor(context, booking),
      client_sent_book_email: booking.mailed ?? '',
      client_package_name: holding && 'package_id' in holding ? holding.name : '',
      client_membership_name: holding && 'membership_id' in holding ? holding.membership_name : '',
    };
  };
}

/** Whether the signed-in client can book this event or join its waiting list. */
function bookableFor(context: Context, self: string, event: Stored<Event>): object {
  // False for sessions, for classes that have started and for classes that the client has already
  // booked, so none of these get a message about why booking is closed.
  const isOpen = event.is_class && event.date > timeOf(context.now) && !isBooked(event, self);
  const closed = isOpen && !event.cancelled ? closedReason(context, event) : null;
  // A client on the list keeps `allowed` at 1, even after the class has started or when `canWait`
  // would refuse a new client.
  const isIn = isWaiting(event, self);
  return {
    is_disallowed_to_took: closed ? 1 : 0,
    message_disallowed_to_took: closed ? closedText(context, event, closed) : '',
    client_waiting_list: {
      in: isIn ? 1 : 0,
      allowed: isIn || (isOpen && canWait(context, event)) ? 1 : 0,
    },
  };
}

/**
 * An event outside a series still gets every field, with a `frequency` of 1. `repeat_end` is empty
 * both there and for an endless series, so `repeat_unlimited` tells them apart: 0 without a
 * series, 1 for an endless one.
 */
const repeatOf = (series: Series | undefined) => ({
  repeat_type: series?.repeat_type ?? '',
  repeat_type_value: series?.repeat_type ?? '',
  repeat_on: series?.repeat_on ?? '',
  repeat_end: series?.repeat_end ?? null,
  repeat_unlimited: series && !series.repeat_end ? 1 : 0,
  frequency: series?.frequency ?? 1,
});

const TAKEN = {
  client_id: '',
  client_info: { first: '', last: '' },
  client_package_name: '',
  client_membership_name: '',
  charged: 0,
};

/** Clients in a calendar have only these fields, as a month can have hundreds of bookings. */
const nameOf = (client: Stored<Client>) => ({
  ...pick(client, 'id', 'first', 'last', 'photo_filename_webpath', 'color'),
  full_name: fullName(client),
});

/** Past events still show a removed client, with the name only for staff who could see it before. */
function formerIn(context: Context, id: string, isSeen: boolean): object | null {
  const former = payerOf(context, id);
  // Null makes a removed client's spot look like any other taken spot to clients.
  if (!former || context.isClient) return null;
  const { first, last } = isSeen ? former : { first: 'Another client', last: '' };
  return { id, first, last, full_name: fullName({ first, last }), disabled: 1 };
}

/** Remembers each client, as the same ones appear many times in a calendar. */
function infosFor(context: Context): (event: Event, id: string) => object | null {
  const sees = clientVisibilityTest(context);
  const written = new Map<string, object | null>();
  // For current clients, the order goes from most to least access: contact details for those who
  // may see the client, nothing for other clients, the name for the trainer who leads the event,
  // and no name for other staff.
  const info = (id: string, isLed: boolean) => {
    const client = context.clients.find(id);
    if (!client) return formerIn(context, id, isLed || sees(id));
    // Only staff who look after a client see the contact details.
    if (sees(id)) return { ...nameOf(client), ...pick(client, 'email', 'phone1', 'trainer_id') };
    if (context.isClient) return null;
    const shown = isLed ? nameOf(client) : { id, first: 'Another client', last: '' };
    // Other trainers' clients can be seen and notified, but not changed.
    return { ...shown, disabled: 1, ...contactOptions(context, client) };
  };
  return ({ trainer_id }, id) => {
    // Without the null check, a user who has no staff id could count as the leader of an event
    // that has no trainer.
    const isLed = context.staffId !== null && trainer_id === context.staffId;
    // A trainer can see a client's name in a class that they lead and "Another client" elsewhere,
    // so the id alone would mix up the two. Client 17 can have two entries, `17 true` and `17
    // false`.
    const key = `${id} ${isLed}`;
    // Tests with `has`, as null is a remembered answer too. Events in the list share the stored
    // object, so it must not be changed after this.
    if (!written.has(key)) written.set(key, info(id, isLed));
    return written.get(key) ?? null;
  };
}
