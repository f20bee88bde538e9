import { markup } from '../../src/app/core/records/markup.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { timeIn } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { readDay, durationOf, fieldsOf, flag, idOf, idsOf, pick, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { busyTimes, busyTimesIn, isOverlapping, periodOf } from './busy-times.ts';
import type { BusyTime } from './busy-times.ts';
import { events, idsIn, isBooked } from './event-record.ts';
import type { Event } from './event-record.ts';
import { eventFor, mayEdit, namesFor } from './event-rights.ts';
import { withLater } from './event-series.ts';
import { beginSeries, daysUntilNow, followedChange } from './series-days.ts';
import { without } from './series-clients.ts';
import { planSchedule } from './series-schedule.ts';
import { repeatIn } from './series.ts';
import { hoursFor, hoursTest, isOff } from './working-hours.ts';

type Occupied = Pick<Event, 'date' | 'duration' | 'trainer_id'>;

const timeKey = ({ date, duration }: Occupied) => `${date} ${duration}`;
const trainerKey = (event: Occupied) => `${timeKey(event)} ${event.trainer_id}`;

/** The times that a save would occupy: one event, or all dates of a series. Cancelled events occupy none. */
function planned(request: Fields, context: Context, before: Stored<Event> | undefined): readonly Occupied[] {
  const day = readDay(request['date']).slice(0, 10);
  const time = timeIn(request['time']);
  const duration = durationOf(request['duration_hours'], request['duration_mins']);
  const trainer_id = idOf(request['trainer_id']);
  // Without a date and time, the request only changes an event's clients, or is refused later.
  if (!day || !time) return before && !before.cancelled ? [before] : [];
  const first = { date: `${day} ${time}`, duration, trainer_id };
  if (!before && text(request['repeat_type'])) {
    const series = beginSeries(repeatIn(request, day), day, context);
    return daysUntilNow(series).map((each) => ({ ...first, date: `${each} ${time}` }));
  }
  const plan = before && request['editmode'] === 'all' && planSchedule(context, before, first.date, request);
  const own = before?.cancelled ? [] : [first];
  if (!plan) return own;
  const change = {
    ...(duration !== before.duration && { duration }),
    ...(trainer_id !== before.trainer_id && { trainer_id }),
  };
  const later = plan.kept
    .filter(({ event }) => !event.cancelled)
    .map(({ event, date }) => ({
      ...pick(event, 'duration', 'trainer_id'),
      ...followedChange<Omit<Occupied, 'date'>>(change, event, [before, plan.series.plan]),
      date,
    }));
  return [
    ...own,
    ...later,
    ...plan.newDays.map((each) => ({ ...first, date: `${each} ${plan.series.time}` })),
  ];
}

/** The dates of planned events at which their trainers or clients aren't free. */
interface Clashes {
  /** Other events of the trainers. */
  readonly dates: readonly string[];
  /** Other events of the clients. */
  readonly clients: readonly string[];
  /** The names of these clients. */
  readonly busy_clients?: readonly string[];
  /** Approved session requests of other clients. */
  readonly requests: readonly string[];
  readonly unavailable: readonly string[];
}

/** Events without a trainer only clash with identical ones, which may have been saved by a request whose reply was lost. */
function repeatedDates(request: Fields, context: Context, occupied: readonly Occupied[]): readonly string[] {
  const is_class = 'class_max_number' in request ? 1 : 0;
  const description = text(request['description']);
  const same = events(context).where(
    (event) =>
      !event.trainer_id &&
      !event.cancelled &&
      event.is_class === is_class &&
      event.description === description,
  );
  const known = new Set(same.map(timeKey));
  return occupied.filter((event) => !event.trainer_id && known.has(timeKey(event))).map(({ date }) => date);
}

/**
 * Returns 1 if the trainer of a single event has another one at that time. Otherwise returns the dates of all clashes, or 0
 * if there are none. Leaves out unavailable time when a single event is saved, as the app itself warns of it.
 */
function findClashes(request: Fields, context: Context): 0 | 1 | Clashes {
  const eid = idOf(request['eid']);
  const before = eid ? eventFor(context, eid, mayEdit) : undefined;
  const changed = before ? withLater(context, before, request['editmode'] === 'all') : [];
  const isBack = flag(request['uncancel']) === 1;
  const occupied = isBack ? changed.filter(({ cancelled }) => cancelled) : planned(request, context, before);
  const own = new Set(changed.map(({ id }) => id));
  const booked = before ? idsIn(before) : [];
  const clients = 'clients' in request ? idsOf(request['clients']) : booked;
  const kept = changed.filter(({ cancelled }) => !cancelled);
  const isNew = (keyOf: (event: Occupied) => string) => {
    const keys = new Set(kept.map(keyOf));
    return (event: Occupied) => !keys.has(keyOf(event));
  };
  // If an event keeps its time, only the added clients or another trainer may not be free.
  const isMoved = isNew(timeKey);

  const times = busyTimesIn(
    context,
    occupied.filter(isNew(trainerKey)).map((event) => ({ ...periodOf(event), trainer_id: event.trainer_id })),
  );
  const datesWith = (test: (time: BusyTime) => boolean) =>
    times
      .filter(({ busy }) => busy.some(test))
      .map(({ period }) => period.from)
      .sort();
  const others = events(context).where(
    (event) => !event.cancelled && !own.has(event.id) && clients.some((id) => isBooked(event, id)),
  );
  const busyClients = (event: Occupied) => {
    const joining = isMoved(event) ? clients : without(clients, booked);
    const sameTime = others.filter((other) => isOverlapping(periodOf(event), periodOf(other)));
    return joining.filter((id) => sameTime.some((other) => isBooked(other, id)));
  };
  const busy = occupied
    .map((event) => ({ date: event.date, ids: busyClients(event) }))
    .filter(({ ids }) => ids.length);
  const nameOf = namesFor(context, before ?? { trainer_id: null });
  const names = context.clients.where(({ id }) => busy.some(({ ids }) => ids.includes(id))).map(nameOf);
  const isSingle = occupied.length === 1 && !isBack;
  const clashes = {
    dates: [
      ...datesWith(({ event }) => event !== undefined && !own.has(event.id)),
      ...(before ? [] : repeatedDates(request, context, occupied)),
    ],
    clients: busy.map(({ date }) => date),
    ...(names.length && { busy_clients: names }),
    requests: datesWith(({ request: asked }) => asked !== undefined && !clients.includes(asked.client_id)),
    unavailable: isSingle ? [] : datesWith(({ unavailable }) => unavailable !== undefined),
  };
  if (isSingle && clashes.dates.length) return 1;
  return Object.values(clashes).some(({ length }) => length > 0) ? clashes : 0;
}

function datesIn(clashes: unknown): readonly string[] {
  if (flag(clashes)) return ['once'];
  return Object.values(fieldsOf(clashes)).flatMap(idsOf);
}

/**
 * Returns the clashes of a save if there are any that the trainer hasn't seen. Somebody else may have booked the time
 * since the app asked.
 */
export function newClashes(request: Fields, context: Context): 0 | 1 | Clashes {
  if (!('clashes_seen' in request)) return 0;
  const clashes = findClashes(request, context);
  const seen = datesIn(request['clashes_seen']);
  return datesIn(clashes).every((date) => seen.includes(date)) ? 0 : clashes;
}

/** Warnings if the trainer has blocked this time, or isn't available then. */
function warnings(request: Fields, context: Context): object {
  const date = readDay(request['date']);
  const trainer = context.trainers.find(idOf(request['trainer_id']));
  if (!trainer || !date) return { roster_warning: '', blocked_warning: '' };
  const start = date.length > 10 ? date : `${date} 00:00:00`;
  // Without a duration, only the start counts.
  const event = periodOf({ date: start, duration: durationOf(0, request['duration_mins']) || 60 });
  const available = hoursFor(context, trainer.id, date.slice(0, 10));
  const isBlocked = busyTimes(context, trainer.id, event).some(({ unavailable }) => unavailable);
  return {
    roster_warning:
      available.length && !hoursTest(available)(event)
        ? markup`${trainer.first_name} isn't available at this time.`
        : '',
    // The app replaces this text with its own.
    blocked_warning: isBlocked ? 'This date and time is inside blocked time frame.' : '',
    is_day_off: isOff(context, { trainer_id: trainer.id, date }) ? 1 : 0,
  };
}

export const eventClashes: Area = {
  codes: {
    check_double: {
      needs: [],
      get: findClashes,
    },
    roster_blocks_interaction: { needs: [], get: warnings },
  },
};
