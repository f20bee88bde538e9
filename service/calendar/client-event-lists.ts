import { addDays } from '../../src/app/core/records/plain-days.ts';
import type { Area, Handler } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { readDay, pageOf } from '../core/values.ts';
import { byDate, isBooked, isWaiting } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { eventsBetween, eventsById, pastEvents, upcomingEvents } from './event-lists.ts';

/**
 * Everything that the client has booked or is waiting for, page by page, or the bookings with certain
 * trainers on certain days.
 */
const upcoming: Handler = (request, context) => {
  const { self } = context;
  const [from, to] = [readDay(request['from']), readDay(request['to'])];
  // Clients who book a session need to see when they are busy, even if the calendar is hidden.
  if (from) {
    const isOn = (event: Event) => !event.cancelled && isBooked(event, self);
    return eventsById(context, eventsBetween(request, context, from, addDays(to || from, 1)).filter(isOn));
  }
  if (clientArea(context).hide_calendar) throw refuse(NOT_ALLOWED);
  // Includes waiting lists even if classes are hidden: clients pay for a spot that opens up, so they must be
  // able to leave.
  const now = timeOf(context.now);
  const isMeant = (event: Event) =>
    isBooked(event, self) || (!event.cancelled && event.date > now && isWaiting(event, self));
  const found = upcomingEvents(request, context).filter(isMeant);
  return eventsById(context, pageOf(found.sort(byDate), request));
};

const past: Handler = (request, context) => {
  const isTheirs = (event: Event) => isBooked(event, context.self);
  const found = pastEvents(request, context).filter(isTheirs);
  return eventsById(context, pageOf(found.sort(byDate).reverse(), request));
};

/** Classes that are open for booking, page by page or for a range of days. */
const classes: Handler = (request, context) => {
  const [now, self] = [timeOf(context.now), context.self];
  const [from, to] = [readDay(request['from']), readDay(request['to'])];
  const end = to ? addDays(to, 1) : undefined;
  const found = eventsBetween(request, context, from > now ? from : now, end)
    .filter(({ is_class, cancelled }) => is_class && !cancelled)
    // A client can still leave the waiting list of a class that has closed.
    .filter((event) => event.class_enable_booking || isWaiting(event, self));
  return eventsById(context, to ? found : pageOf(found.sort(byDate), request));
};

export const clientEvents: Area = {
  codes: {
    clients_dashboard_events_upcoming: { who: 'client', get: upcoming },
    client_dashboard_events: { who: 'client', hiddenBy: 'hide_calendar', get: past },
    client_dashboard_classes_available: {
      who: 'client',
      hiddenBy: 'hide_classes',
      get: classes,
    },
  },
};
