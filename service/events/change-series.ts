import { sightOf } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { isDay } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { addDays, daysBetween, weekdayOf } from './days.ts';
import { events, isBooked, placesIn } from './event-record.ts';
import type { Event } from './event-record.ts';
import { addEvents, eventSeries, laterOf, removeEvents } from './event-series.ts';
import type { Plan, Series } from './event-series.ts';
import { fillPlaces, setClients } from './places.ts';
import type { Written } from './save.ts';
import { isWeekly, reachOf, repeatIn, seriesDays, weekdaysIn } from './series.ts';
import type { Repeat } from './series.ts';
import { moveTo } from './settle.ts';

/** Each event is about its own day: what was noted for one is not spread unless it has just been written. */
const NOTES = ['notes', 'workout_plan', 'reconcile_private_notes'] as const;

/**
 * Makes the later events of a series like this one. Only what is new to the series is written into them: what was
 * changed in one of them by itself stays.
 */
export function changeLater(context: Context, event: Stored<Event>, written: Written, request: Fields): void {
  const series = eventSeries(context).find(event.series);
  if (!series) return;
  const later = laterOf(context, event);
  const plan = { ...written.plan };
  for (const name of NOTES) if (plan[name] === event[name]) plan[name] = series.plan[name];
  const news = differing(series.plan, plan);
  const [day = '', time = ''] = written.date.split(' ');
  // Day and hour go over to the others when this change moves them, not when this one was moved by itself before. Where
  // the days are chosen anew, these hold.
  const moved = flag(request['allow_recurring_editing']) ? 0 : daysBetween(event.date, day);
  const isSameTime = time === event.date.slice(11);

  const changed = later.map((other) => {
    const isMoved = moved !== 0 && isSameKindOfDay(series, event.date, other.date);
    const date = `${isMoved ? addDays(other.date, moved) : other.date.slice(0, 10)} ${
      isSameTime ? other.date.slice(11) : time
    }`;
    return moveTo(context, events(context).change(other.id, news), date);
  });

  const clients = clientsLater(context, event, written.clients, changed);
  const isForLater = flag(request['not_update_future_clients']);
  const choices = fieldsOf(request['full_events']);
  const kept = changed.map((other, at) =>
    fillPlaces(context, isForLater ? book(context, other, clients[at], choices[other.id]) : other),
  );

  const next = eventSeries(context).change(series.id, {
    plan,
    ...(!isSameTime && { time }),
    ...(isForLater && { clients: written.clients }),
  });
  // One that stands on a day of its own doesn't take the schedule along.
  const isRegular =
    !isWeekly(series) || weekdaysIn(series.repeat_on, series.start).includes(weekdayOf(event.date));
  const move = { day, moved: isRegular ? moved : 0 };
  changeSchedule(context, next, move, scheduleOf(next, event, move, request), kept, request);
}

function differing(one: Plan, other: Plan): Partial<Plan> {
  const isNew = ([name, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(one[name as keyof Plan]);
  return Object.fromEntries(Object.entries(other).filter(isNew)) as Partial<Plan>;
}

/** Of a week with several days only those move that are on the same one. */
const isSameKindOfDay = (series: Repeat, one: string, other: string) =>
  !isWeekly(series) || weekdayOf(one) === weekdayOf(other);

interface ClientChange {
  readonly added: readonly string[];
  readonly gone: readonly string[];
}

/**
 * What a changed list of clients does to later events: who was added or taken off here is added or taken off there too.
 * A list that is as it was takes the place of theirs.
 */
export function clientsLater(
  context: Context,
  event: Event,
  clients: readonly string[],
  later: readonly Event[],
): ClientChange[] {
  const sees = sightOf(context);
  const idsIn = ({ bookings }: Event) => bookings.map(({ client_id }) => client_id);
  const without = (ids: readonly string[], others: readonly string[]) =>
    ids.filter((id) => !others.includes(id) && sees(id));
  const here = { added: without(clients, idsIn(event)), gone: without(idsIn(event), clients) };
  const isSame = here.added.length === 0 && here.gone.length === 0;
  return later.map((other) => ({
    added: (isSame ? clients.filter(sees) : here.added).filter((id) => !isBooked(other, id)),
    gone: isSame ? without(idsIn(other), clients) : here.gone.filter((id) => isBooked(other, id)),
  }));
}

/** Who finds a later class full waits there, or the class grows. */
function book(
  context: Context,
  event: Stored<Event>,
  change: ClientChange | undefined,
  choice: unknown,
): Stored<Event> {
  if (!change) return event;
  const staying = event.bookings.map(({ client_id }) => client_id).filter((id) => !change.gone.includes(id));
  const room = Math.max(0, placesIn(event) - staying.length);
  const waits = choice === 'to_wait_list' ? change.added.slice(room) : [];
  const clients = [...staying, ...change.added.filter((id) => !waits.includes(id))];
  const waiting_list = [...new Set([...event.waiting_list, ...waits])];
  const class_max_number = clients.length > placesIn(event) ? clients.length : event.class_max_number;
  return setClients(context, events(context).change(event.id, { waiting_list, class_max_number }), clients);
}

/** The day on which an event is by now, and by how many it has moved with its series. */
interface Move {
  readonly day: string;
  readonly moved: number;
}

/** How the series goes on: as was chosen, or, when an event has only been moved, on its new day. */
function scheduleOf(series: Series, event: Event, { day, moved }: Move, request: Fields): Repeat {
  if (flag(request['allow_recurring_editing'])) return repeatIn(request, day);
  const wanted = isDay(request['repeat_end']) ? request['repeat_end'] : series.repeat_end;
  const repeat_end = flag(request['repeat_unlimited']) ? null : wanted;
  if (!moved) return { ...series, repeat_end };
  const days = weekdaysIn(series.repeat_on, series.start).filter((other) => other !== weekdayOf(event.date));
  const repeat_on = isWeekly(series)
    ? [...days, weekdayOf(day)].sort().join(',')
    : String(Number(day.slice(8)));
  return { ...series, repeat_on, repeat_end };
}

/** Removes the later events that a new schedule has no day for, and adds those for which it has. */
function changeSchedule(
  context: Context,
  series: Stored<Series>,
  { day, moved }: Move,
  { repeat_type, frequency, repeat_on, repeat_end }: Repeat,
  later: readonly Stored<Event>[],
  request: Fields,
): void {
  const next = { repeat_type, frequency, repeat_on, repeat_end };
  const isEdited = flag(request['allow_recurring_editing']) === 1;
  const isRebuilt = isEdited && !(isWeekly(series) && isWeekly(next));
  const [before, after] = [series, next].map((one) => new Set(weekdaysIn(one.repeat_on, day)));
  const isDropped = (date: string) =>
    isRebuilt ||
    (isEdited && before?.has(weekdayOf(date)) && !after?.has(weekdayOf(date))) ||
    (repeat_end !== null && repeat_end !== series.repeat_end && date.slice(0, 10) > repeat_end);
  removeEvents(
    context,
    later.filter(({ date }) => isDropped(date)),
  );

  const start = isRebuilt ? day : addDays(series.start, moved);
  const reach = reachOf(next, day, context.now);
  // Those that were moved back come to their next day sooner.
  const made_until = reach === repeat_end ? reach : addDays(reach, Math.min(0, moved));
  const changed = eventSeries(context).change(series.id, { ...next, start, made_until });
  const isNew = (date: string) =>
    isRebuilt ||
    date > series.made_until ||
    (isEdited && after?.has(weekdayOf(date)) && !before?.has(weekdayOf(date)));
  const days = seriesDays(next, start, made_until).filter((date) => date > day && isNew(date));
  addEvents(context, changed, days);
}
