/*
 * Connects the request codes for events to the functions that read, save, cancel, remove and check
 * them, and has series extended daily. The codes ask for no rights in `needs`, so the two lookups
 * written out here go through `eventFor` with the user's context before they answer.
 */
import { isOnInvoice } from '../booking-payments/billed-bookings.ts';
import { eventsById } from '../calendar/event-lists.ts';
import type { Area } from '../core/area.ts';
import { Context } from '../core/context.ts';
import { idOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events } from '../events/event-record.ts';
import { eventFor } from '../events/event-rights.ts';
import { cancelEvents, removeEvent, removeLaterEvents } from './cancel-events.ts';
import { findClashes } from './clashes.ts';
import { completeRequest, saveEvent, writeEvent } from './save-event.ts';
import { extendSeries } from './series-events.ts';
import { previewSeries } from './series-preview.ts';

/** Whether the trainers and clients are free when an event takes place, with the later ones if the request is for all. */
function checkTime(request: Fields, context: Context): unknown {
  // Staff who approve a session request can't always book the session.
  const booking = idOf(request['eid']) ? context : Context.asOwner(context.service, context.business.id);
  // The write is passed as a function, so it only happens when `findClashes` calls it. The request
  // is completed in the user's own context, and just the write runs as the owner if there is no
  // `eid`.
  return findClashes(context, () => writeEvent(completeRequest(request, context), booking));
}

export const eventCodes: Area = {
  codes: {
    event: {
      needs: [],
      errorField: 'errors',
      // An unknown id leads to an empty list, without asking `eventFor`.
      get: ({ event_id }, context) =>
        eventsById(context, events(context).find(event_id) ? [eventFor(context, event_id)] : []),
      set: saveEvent,
      delete: removeEvent,
    },
    delete_event_and_future_classes: { needs: [], set: removeLaterEvents },
    event_cancel: { needs: [], set: cancelEvents },
    serie_check_clients: { needs: [], get: previewSeries },
    check_double: { needs: [], get: checkTime },
    invoice_exists_related: {
      needs: [],
      get: ({ id }, context) => ({ there_invoices: isOnInvoice(context, eventFor(context, id)) ? 1 : 0 }),
    },
  },
  daily: extendSeries,
};
