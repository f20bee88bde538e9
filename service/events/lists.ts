import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { idsOf, longText, pageOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { switches } from '../settings/settings.ts';
import { events, isReconciled } from './event-record.ts';
import type { Event } from './event-record.ts';
import { calendarOf } from './event-rights.ts';
import { eventWriter } from './event-writer.ts';

/** Events by their ids, which the app puts in order by their dates. */
export function written(context: Context, list: readonly Stored<Event>[], more: object = {}): object {
  const write = eventWriter(context);
  return Object.fromEntries(list.map((event) => [event.id, { ...write(event), ...more }]));
}

export const byDate = (one: Event, other: Event) =>
  one.date < other.date ? -1 : one.date > other.date ? 1 : 0;

/** None means every trainer, "0" who has none. */
export function ofTrainers(ids: readonly string[]): (event: Pick<Event, 'trainer_id'>) => boolean {
  const chosen = new Set(ids);
  return ({ trainer_id }) => chosen.size === 0 || chosen.has(trainer_id ?? '0');
}

type Filter = (ids: readonly string[]) => boolean;

/** One that the request leaves out, or sends empty, lets everything through. */
function filter(request: Fields, name: string): Filter {
  const chosen = new Set(idsOf(request[name]));
  return (ids) => chosen.size === 0 || ids.some((id) => chosen.has(id));
}

function calendar(request: Fields, context: Context): object {
  const [from, to] = [text(request['calendar_from']), text(request['calendar_to'])];
  const isIn = calendarOf(context);
  const isOf = ofTrainers(idsOf(request['trainer_ids']));
  const [isCategory, isLocation, hasClient] = ['cats', 'locs', 'clients'].map((name) =>
    filter(request, name),
  ) as [Filter, Filter, Filter];
  const found = events(context).where(
    (event) =>
      event.date >= from &&
      event.date < to &&
      isIn(event) &&
      isOf(event) &&
      isCategory([event.category_id]) &&
      isLocation([event.location_id]) &&
      hasClient(event.bookings.map(({ client_id }) => client_id)),
  );
  // Whoever looks over a shoulder sees no prices there; the event itself still tells.
  const { calendar_hide_prices } = switches(context);
  return written(context, found, calendar_hide_prices ? { calendar_hide_prices } : {});
}

/** Page by page: what is still to come starts with the next one, what is over and waits to be reconciled with the last. */
function dashboard(request: Fields, context: Context, isUpcoming: boolean): object {
  const now = timeOf(context.now);
  const isIn = calendarOf(context);
  const isOf = ofTrainers(
    isUpcoming
      ? idsOf(request['trainer_ids'])
      : longText(request['trainers_ids']).split(/,\s*/).filter(Boolean),
  );
  const found = events(context)
    .where((event) => event.date >= now === isUpcoming && isIn(event) && isOf(event))
    .filter(
      (event) =>
        isUpcoming || (!isReconciled(event) && (!event.cancelled || event.show_canceled_in_dashboard)),
    )
    .sort(byDate);
  return written(context, pageOf(isUpcoming ? found : found.reverse(), request));
}

export const eventLists: Area = {
  codes: {
    calendar_events: { needs: [], get: calendar },
    dashboard_events_upcoming: {
      needs: [],
      get: (request, context) => dashboard(request, context, true),
    },
    dashboard_events_past: {
      needs: [],
      get: (request, context) => dashboard(request, context, false),
    },
  },
};
