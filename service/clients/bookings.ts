import { ClientConstants } from '../../src/app/core/constants/client.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientFor, isVisible } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { idsOf, pageOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events, eventWriter, isBooked, newBooking } from '../events/event-record.ts';

function bookingsOf(request: Fields, context: Context, isUpcoming: boolean): object {
  const client = clientFor(context, request['client_id']);
  const now = timeOf(context.now);
  const found = events(context)
    .where((event) => isBooked(event, client.id) && event.date >= now === isUpcoming)
    .sort((one, other) => one.date.localeCompare(other.date));
  const page = pageOf(isUpcoming ? found : found.reverse(), request);
  const write = eventWriter(context);
  return Object.fromEntries(page.map((event) => [event.id, write(event)]));
}

const needs = TrainerConstants.CLIENTS_PERMISSION;

/** Sets who comes to an event; who stays keeps what is known of the booking. */
function saveClients(request: Fields, context: Context): void {
  const event = events(context).get(request['event_id']);
  const isOwn = event.trainer_id === context.trainerId;
  context.demand(
    isOwn ? TrainerConstants.CALENDAR_OWN_EDIT_PERMISSION : TrainerConstants.CALENDAR_ALL_EDIT_PERMISSION,
  );
  const chosen = new Set(idsOf(request['client_ids']));
  // Clients that the asker can't see can't have been taken off by the asker either.
  const kept = event.bookings.filter(({ client_id }) => {
    const client = context.clients.find(client_id);
    return chosen.has(client_id) || (client && !isVisible(context, client));
  });
  const added = [...chosen]
    .filter((id) => !isBooked(event, id))
    .map((id) => newBooking(context, clientFor(context, id).id));
  const bookings = [...kept, ...added];
  const isFull = event.is_class && event.class_max_number !== -1 && bookings.length > event.class_max_number;
  if (isFull && added.length > 0) throw refuse('This class is full.');
  events(context).change(event.id, { bookings });
}

export const clientBookings: Area = {
  codes: {
    // Whose event it is decides which right it takes.
    clients_event: { needs: [], set: saveClients },
    [ClientConstants.UPCOMING_EVENTS_REQUEST]: {
      needs,
      get: (request, context) => bookingsOf(request, context, true),
    },
    [ClientConstants.PAST_EVENTS_REQUEST]: {
      needs,
      get: (request, context) => bookingsOf(request, context, false),
    },
  },
};
