import { markup } from '../../src/app/core/records/markup.ts';
import { busyTimes, busyTimesIn, isOverlapping, periodOf } from '../availability/busy-times.ts';
import type { BusyTime } from '../availability/busy-times.ts';
import { hoursFor, hoursTest, isOff } from '../availability/working-hours.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { readDay, durationOf, fieldsOf, idOf, idsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { events, idsIn, isBooked } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { namesFor } from '../events/event-rights.ts';
import { isOn } from './event-change.ts';
import type { EventChange } from './event-change.ts';

/** The dates of changed events at which their trainers or clients aren't free. */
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

/** The same for everything that a trainer or client has at the same time. */
const keyOf = ({ date, duration }: Event, person: string | null) => `${date} ${duration} ${person}`;

/**
 * Tries out a change, and returns its clashes or 0. Leaves out unavailable time if it is a single event, as the app itself
 * warns of it.
 */
export const findClashes = (context: Context, change: () => EventChange): 0 | Clashes =>
  context.service.store.preview(() => clashesAfter(context, change()));

function clashesAfter(context: Context, { before, after }: EventChange): 0 | Clashes {
  const occupied = after.filter(isOn);
  const own = new Set([...before, ...after].map(({ id }) => id));
  const isNew = newTimeTest(before);
  const datesWith = busyTrainers(context, occupied, isNew);
  const busy = busyClients(context, occupied, own, isNew);
  const nameOf = namesFor(context, before[0] ?? { trainer_id: null });
  const names = context.clients.where(({ id }) => busy.some(({ ids }) => ids.includes(id))).map(nameOf);
  // A reinstated event counts as several, as the app doesn't warn of it.
  const isSingle = occupied.length === 1 && before.every(isOn);
  const clashes = {
    dates: [
      ...datesWith(({ event }) => event !== undefined && !own.has(event.id)),
      ...(before.length ? [] : repeatedDates(context, occupied)),
    ],
    clients: busy.map(({ date }) => date),
    ...(names.length && { busy_clients: names }),
    requests: datesWith(({ request }) => request !== undefined),
    unavailable: isSingle ? [] : datesWith(({ unavailable }) => unavailable !== undefined),
  };
  return Object.values(clashes).some(({ length }) => length > 0) ? clashes : 0;
}

/** Whether a trainer or client didn't have an event at this time before. */
type NewTimeTest = (event: Event, person: string | null) => boolean;

/** If an event keeps its time, only the added clients or another trainer may not be free. */
function newTimeTest(before: readonly Event[]): NewTimeTest {
  const known = new Set(
    before.filter(isOn).flatMap((old) => [old.trainer_id, ...idsIn(old)].map((id) => keyOf(old, id))),
  );
  return (event, person) => !known.has(keyOf(event, person));
}

/** Returns a function that finds the dates of these events at which their trainer has something else. */
function busyTrainers(context: Context, occupied: readonly Event[], isNew: NewTimeTest) {
  const periods = occupied
    .filter((event) => isNew(event, event.trainer_id))
    .map((event) => ({ ...periodOf(event), trainer_id: event.trainer_id }));
  const times = busyTimesIn(context, periods);
  return (isMeant: (time: BusyTime) => boolean): readonly string[] =>
    times
      .filter(({ busy }) => busy.some(isMeant))
      .map(({ period }) => period.from)
      .sort();
}

/** The clients of these events who are booked elsewhere at that time, by event. */
function busyClients(
  context: Context,
  occupied: readonly Event[],
  own: ReadonlySet<string>,
  isNew: NewTimeTest,
): readonly { readonly date: string; readonly ids: readonly string[] }[] {
  const joining = occupied.map((event) => ({
    ...periodOf(event),
    ids: idsIn(event).filter((id) => isNew(event, id)),
  }));
  const joined = new Set(joining.flatMap(({ ids }) => ids));
  const others = events(context)
    .where((event) => isOn(event) && !own.has(event.id) && idsIn(event).some((id) => joined.has(id)))
    .map((event) => ({ ...periodOf(event), event }));
  return joining
    .map(({ ids, ...period }) => {
      const sameTime = others.filter((other) => isOverlapping(period, other));
      return {
        date: period.from,
        ids: ids.filter((id) => sameTime.some(({ event }) => isBooked(event, id))),
      };
    })
    .filter(({ ids }) => ids.length);
}

/** Events without a trainer only clash with identical ones, which may have been saved by a request whose reply was lost. */
function repeatedDates(context: Context, added: readonly Stored<Event>[]): readonly string[] {
  const textOf = (event: Event) => [event.date, event.duration, event.is_class, event.description].join();
  const ids = new Set(added.map(({ id }) => id));
  const same = events(context).where((event) => isOn(event) && !event.trainer_id && !ids.has(event.id));
  const known = new Set(same.map(textOf));
  return added.filter((event) => !event.trainer_id && known.has(textOf(event))).map(({ date }) => date);
}

/** Includes the kind, as a user who was warned about a busy client may not know that the trainer is busy, too. */
const clashKeys = (clashes: unknown): readonly string[] =>
  Object.entries(fieldsOf(clashes)).flatMap(([kind, found]) => idsOf(found).map((one) => `${kind} ${one}`));

/**
 * Returns the clashes of a change if there are any that the trainer hasn't seen. Somebody else may have booked the time
 * since the app asked.
 */
export function newClashes(request: Fields, context: Context, change: () => EventChange): 0 | Clashes {
  if (!('clashes_seen' in request)) return 0;
  const clashes = findClashes(context, change);
  const seen = clashKeys(request['clashes_seen']);
  return clashKeys(clashes).every((clash) => seen.includes(clash)) ? 0 : clashes;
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
    roster_blocks_interaction: { needs: [], get: warnings },
  },
};
