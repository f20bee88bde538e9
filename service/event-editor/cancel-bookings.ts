import { markup } from '../../src/app/core/records/markup.ts';
import { keepInvoiceLines } from '../booking-payments/billed-bookings.ts';
import { refundFor, refundNotes, refundText } from '../booking-payments/refund-notes.ts';
import { removeBookings } from '../bookings/change-bookings.ts';
import { clientVisibilityTest } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { flag, idsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { isBooked } from '../events/event-record.ts';
import { eventFor, mayEdit } from '../events/event-rights.ts';
import { BOOKING_CANCELLED, notify, unreachedClientsNote } from '../events/notify.ts';
import { isOn } from './event-change.ts';

/**
 * The clients to ask about when they are removed: all while the event is still to come. Afterwards only those who booked
 * online or get something back, such as a credit that the trainer used for them.
 */
function bookedClients(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id']);
  const isAhead = isOn(event) && event.date > timeOf(context.now);
  const rows = event.bookings
    .filter(({ is_reconciled }) => !is_reconciled)
    .map((booking) => ({ booking, refund: refundFor(context, event, booking) }))
    .filter(({ booking, refund }) => isAhead || booking.is_booked || refund)
    .map(({ booking: { client_id }, refund }) => {
      const message = refund ? markup`Refund ${refundText(context, [refund])}` : '';
      return [client_id, { client_id, type: refund ? 'checkbox' : '', message }];
    });
  return Object.fromEntries(rows);
}

/**
 * Cancels clients' bookings. A repeated request finds none, so nothing is refunded twice. The spots aren't
 * filled from the waiting list yet, as the app saves the event next, which may give them to others or move the class.
 */
function cancelBookings(request: Fields, context: Context): object {
  const event = eventFor(context, request['event_id'], mayEdit);
  const gone = idsOf(request['clients_ids']).filter(clientVisibilityTest(context));
  const refunded = idsOf(request['refund_clients_ids']);
  const noteFor = refundNotes(context, [event]);
  const bookings = event.bookings.filter(({ client_id }) => gone.includes(client_id));
  // If nothing has been paid, there is nothing to ask about, and the client owes nothing.
  const free = bookings
    .filter((booking) => refunded.includes(booking.client_id) || !refundFor(context, event, booking))
    .map(({ client_id }) => client_id);
  removeBookings(context, event, bookings, ({ client_id }) => free.includes(client_id));
  if (!flag(request['update_invoices'])) keepInvoiceLines(context, [event]);
  const toNotify = gone.filter((id) => isBooked(event, id));
  const missed = flag(request['notify'])
    ? notify(context, event, toNotify, {
        says: BOOKING_CANCELLED,
        moreFor: (id) => (free.includes(id) ? noteFor(id) : ''),
        isImportant: true,
      })
    : [];
  // The app saves the event next, which may notify others.
  return { success: true, ...unreachedClientsNote(context, event, Infinity, missed) };
}

export const cancelBookingCodes: Area = {
  codes: {
    event_booked_clients: { needs: [], get: bookedClients },
    event_cancel_booking_clients: { needs: [], set: cancelBookings },
  },
};
