import type { Area, Handler } from '../core/area.ts';
import { NOT_ALLOWED } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { dayAsked, idsOf, pageOf } from '../core/values.ts';
import { clientArea } from '../settings/client-area-record.ts';
import { addDays } from './days.ts';
import { events, isBooked } from './event-record.ts';
import type { Event } from './event-record.ts';
import { byDate, ofTrainers, written } from './lists.ts';

/**
 * What the client has booked or waits for: all that is to come page by page, or what is booked on one day with certain
 * trainers.
 */
const upcoming: Handler = (request, context) => {
  const self = context.clientId ?? '';
  const now = timeOf(context.now);
  const isOf = ofTrainers(idsOf(request['trainer_ids']));
  const [from, to] = [dayAsked(request['from']), dayAsked(request['to'])];
  // Who books a session still has to see when they are busy.
  if (!from && clientArea(context).hide_calendar) throw refuse(NOT_ALLOWED);
  const isMeant = ({ date, cancelled }: Event) =>
    from ? !cancelled && date >= from && date < addDays(to || from, 1) : date >= now;
  // A place that comes free is theirs, and costs them: they leave the list here when classes are hidden.
  const waits = ({ cancelled, waiting_list }: Event) => !from && !cancelled && waiting_list.includes(self);
  const found = events(context)
    .where((event) => (isBooked(event, self) || waits(event)) && isMeant(event) && isOf(event))
    .sort(byDate);
  return written(context, from ? found : pageOf(found, request));
};

const past: Handler = (request, context) => {
  const now = timeOf(context.now);
  const found = events(context)
    .where((event) => event.date < now && isBooked(event, context.clientId ?? ''))
    .sort(byDate)
    .reverse();
  return written(context, pageOf(found, request));
};

/** Classes that are open for booking, page by page or for a part of the calendar. */
const classes: Handler = (request, context) => {
  const now = timeOf(context.now);
  const from = dayAsked(request['from']) > now ? dayAsked(request['from']) : now;
  const to = dayAsked(request['to']) && addDays(dayAsked(request['to']), 1);
  const isOf = ofTrainers(idsOf(request['trainer_ids']));
  const found = events(context)
    .where(
      (event) =>
        Boolean(event.is_class && !event.cancelled) &&
        // Who waits for one that has closed since can still leave its list.
        (Boolean(event.class_enable_booking) || event.waiting_list.includes(context.clientId ?? '')) &&
        event.date >= from &&
        (!to || event.date < to) &&
        isOf(event),
    )
    .sort(byDate);
  return written(context, to ? found : pageOf(found, request));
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
