import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { clientFor } from '../core/access.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { idsOf, pageOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events, isBooked } from '../events/event-record.ts';
import { eventFor, mayEdit } from '../events/event-rights.ts';
import { eventWriter } from '../events/event-writer.ts';
import { setClients } from '../events/places.ts';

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

export const clientBookings: Area = {
  codes: {
    // Whose event it is decides which right it takes.
    clients_event: {
      needs: [],
      set: (request, context) => {
        setClients(context, eventFor(context, request['event_id'], mayEdit), idsOf(request['client_ids']));
      },
    },
    client_events_upcoming: {
      needs,
      get: (request, context) => bookingsOf(request, context, true),
    },
    client_events_past: {
      needs,
      get: (request, context) => bookingsOf(request, context, false),
    },
  },
};
