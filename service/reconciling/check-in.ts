/*
 * Builds the check-in list of an event and stores the marks that come back from it. Both requests
 * reach the event through `eventFor` and reduce a booking to a single mark with `markOf`, so the
 * list and the save agree on what counts as a change. A save writes only `checkin`, which becomes
 * the default attendance when the spot is reconciled later. Reconciled bookings keep their values.
 */
import { markup } from '../../src/app/core/records/markup.ts';
import { changeBooking, eventWith } from '../bookings/change-bookings.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import { fieldsOf, flag, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { wordOf } from '../events/event-record.ts';
import type { Booking } from '../events/event-record.ts';
import { eventFor, knownIn } from '../events/event-rights.ts';
import { reconcileTitle } from './reconciled-clients.ts';

/** The mark from check-in, or from reconciling if that is done. Clients who cancelled have none. */
function markOf({ is_reconciled, attendance, checkin }: Booking): string {
  if (!is_reconciled) return checkin;
  return ['attended', 'missed'].includes(attendance) ? attendance : '';
}

function rows(request: Fields, context: Context): object[] {
  const event = eventFor(context, request['checkin_event_id']);
  const knows = knownIn(context, event);
  return event.bookings.flatMap((booking) => {
    const client = context.clients.find(booking.client_id);
    if (!client) return [];
    // Clients the user doesn't know keep their row, colour and marks, so they can still be checked
    // in; only their name and photo are withheld.
    const isKnown = knows(client.id);
    return [
      {
        event_client_id: booking.id,
        client_first: isKnown ? client.first : 'Another client',
        client_last: isKnown ? client.last : '',
        photo_filename_webpath: isKnown ? client.photo_filename_webpath : null,
        color: client.color,
        checked_in: markOf(booking) === 'attended' ? 1 : 0,
        checked_out: markOf(booking) === 'missed' ? 1 : 0,
        settled: booking.is_reconciled ? reconcileTitle(context, event, booking) : '',
      },
    ];
  });
}

/** Anyone who can see the event can check clients in, even if they can't edit it. */
function save(request: Fields, context: Context): void {
  const data = request['checkin_clients_data'];
  for (const row of Array.isArray(data) ? data.map(fieldsOf) : []) {
    const id = text(row['event_client_id']);
    // Taken from the request, so a refusal names the client as the form did, even if that was
    // "Another client".
    const who = `${text(row['client_first'])} ${text(row['client_last'])}`.trim();
    const event = eventFor(context, eventWith(context, id, who || undefined).id);
    if (event.cancelled) throw refuse(`This ${wordOf(event)} has been cancelled.`);
    // If both flags are set, `checked_in` wins. With neither, the mark is cleared.
    const checkin = flag(row['checked_in']) ? 'attended' : flag(row['checked_out']) ? 'missed' : '';
    changeBooking(context, event, id, (booking) => {
      if (!booking.is_reconciled) return { ...booking, checkin };
      // A reconciled row may come back unchanged, so the other rows of the list can still be
      // saved. If the attendance is 'missed', sending `checked_out` passes, while `checked_in` or
      // no flag is refused.
      if (checkin !== markOf(booking))
        throw refuse(
          markup`${who} has already been reconciled. Please undo that before you change who came.`,
        );
      return booking;
    });
  }
}

export const checkIn: Area = {
  codes: {
    clients_for_event_checkin: { needs: [], get: rows },
    checkin_event_clients: { needs: [], set: save },
  },
};
