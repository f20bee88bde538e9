import { addDays } from '../../src/app/core/records/plain-days.ts';
import { periodOf } from '../availability/busy-times.ts';
import { eventWriter } from '../bookings/event-writer.ts';
import type { Area, Handler } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { idsOf, longText, pageOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { ofTrainers, byDate, events, isReconciled } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { calendarOf } from '../events/event-rights.ts';
import { switches } from '../settings/settings.ts';

/** Events by id. The app sorts them by date. */
export function eventsById(context: Context, list: readonly Stored<Event>[], more: object = {}): object {
  const write = eventWriter(context);
  return Object.fromEntries(list.map((event) => [event.id, { ...write(event), ...more }]));
}

/** Events of the requested trainers between two times. */
export function eventsBetween(request: Fields, context: Context, from: string, to?: string): Stored<Event>[] {
  const isOf = ofTrainers(idsOf(request['trainer_ids']));
  const isBefore = ({ date }: Event) => to === undefined || date < to;
  return events(context).where((event) => event.date >= from && isBefore(event) && isOf(event));
}

/** Events that aren't over yet. A class that has just begun is still here, for people who are late. */
export function upcomingEvents(request: Fields, context: Context): Stored<Event>[] {
  const now = timeOf(context.now);
  // Nothing lasts longer than a day.
  return eventsBetween(request, context, addDays(now, -1)).filter((event) => periodOf(event).to > now);
}

export function pastEvents(request: Fields, context: Context): Stored<Event>[] {
  const now = timeOf(context.now);
  return eventsBetween(request, context, '', now).filter((event) => periodOf(event).to <= now);
}

function calendar(request: Fields, context: Context): object {
  /** A filter that is missing or empty lets everything through. */
  const isChosen = (name: string, idsIn: (event: Event) => readonly string[]) => {
    const chosen = new Set(idsOf(request[name]));
    return (event: Event) => chosen.size === 0 || idsIn(event).some((id) => chosen.has(id));
  };
  const found = eventsBetween(request, context, text(request['calendar_from']), text(request['calendar_to']))
    .filter(calendarOf(context))
    .filter(isChosen('cats', ({ category_id }) => [category_id]))
    .filter(isChosen('locs', ({ location_id }) => [location_id]))
    .filter(isChosen('clients', ({ bookings }) => bookings.map(({ client_id }) => client_id)));
  // The calendar hides prices from people looking over the trainer's shoulder. The event itself still shows
  // them.
  const { calendar_hide_prices } = switches(context);
  return eventsById(context, found, calendar_hide_prices ? { calendar_hide_prices } : {});
}

/** By page, the next one first. */
const upcoming: Handler = (request, context) => {
  const found = upcomingEvents(request, context).filter(calendarOf(context));
  return eventsById(context, pageOf(found.sort(byDate), request));
};

/** Past events that still have to be reconciled, latest first. */
const past: Handler = (request, context) => {
  const isOf = ofTrainers(longText(request['trainers_ids']).split(/,\s*/).filter(Boolean));
  const found = pastEvents(request, context)
    .filter(calendarOf(context))
    .filter(
      (event) =>
        isOf(event) && !isReconciled(event) && (!event.cancelled || event.show_canceled_in_dashboard),
    );
  return eventsById(context, pageOf(found.sort(byDate).reverse(), request));
};

export const eventLists: Area = {
  codes: {
    calendar_events: { needs: [], get: calendar },
    dashboard_events_upcoming: { needs: [], get: upcoming },
    dashboard_events_past: { needs: [], get: past },
  },
};
