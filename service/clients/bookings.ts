import { ClientConstants } from '../../src/app/core/constants/client.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { pageOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events, eventWriter, isBooked } from '../events/event-record.ts';
import { clientFor } from './access.ts';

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
