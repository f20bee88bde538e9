import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { addDays, daysBetween, weekdayOf } from './days.ts';
import { events } from './event-record.ts';
import type { Event } from './event-record.ts';
import { eventSeries, laterOf } from './event-series.ts';
import type { Plan, Series, Written } from './event-series.ts';
import { bookLater, clientsLater } from './series-clients.ts';
import { changeSchedule } from './series-schedule.ts';
import { isWeekly, weekdaysIn } from './series.ts';
import type { Repeat } from './series.ts';
import { moveTo } from './settle.ts';

/**
 * Applies a change to the later events of a series: only the fields that it alters, as events can differ in
 * others.
 */
export function changeLater(context: Context, event: Stored<Event>, written: Written, request: Fields): void {
  const series = eventSeries(context).find(event.series);
  if (!series) return;
  const later = laterOf(context, event);
  const news = altered(event, written.plan);
  const [day = '', time = ''] = written.date.split(' ');
  // New days replace the schedule, so events don't move with this one.
  const moved = flag(request['allow_recurring_editing']) ? 0 : daysBetween(event.date, day);
  const changed = later.map((other) =>
    moveTo(
      context,
      events(context).change(other.id, news),
      movedWith(series, event, { time, moved }, other.date),
    ),
  );

  const isForLater = flag(request['not_update_future_clients']);
  const choices = fieldsOf(request['full_events']);
  const isReplacing = flag(request['replace_future_clients']) === 1;
  const kept = clientsLater(context, event, written.clients, changed, isReplacing).map((one) =>
    isForLater ? bookLater(context, one, choices[one.event.id]) : one.event,
  );

  const next = eventSeries(context).change(series.id, {
    plan: { ...series.plan, ...news },
    ...(time !== event.date.slice(11) && { time }),
    ...(isForLater && { clients: written.clients }),
  });
  // Moving an event that isn't on a regular day doesn't move the schedule.
  const isRegular =
    !isWeekly(series) || weekdaysIn(series.repeat_on, series.start).includes(weekdayOf(event.date));
  const move = { day, moved: isRegular ? moved : 0 };
  changeSchedule(context, next, event, move, kept, request);
}

function altered(before: Plan, plan: Plan): Partial<Plan> {
  const isNew = ([name, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(before[name as keyof Plan]);
  return Object.fromEntries(Object.entries(plan).filter(isNew)) as Partial<Plan>;
}

/**
 * When a later event takes place after this one was moved by `moved` days and to `time`. An event whose time
 * was changed separately keeps it.
 */
export function movedWith(
  series: Series,
  event: Event,
  { time, moved }: { readonly time: string; readonly moved: number },
  date: string,
): string {
  const [day = '', own = ''] = date.split(' ');
  const before = event.date.slice(11);
  const isMoved = moved !== 0 && isSameKindOfDay(series, event.date, date);
  const isRegular = own === series.time || own === before;
  return `${isMoved ? addDays(day, moved) : day} ${time !== before && isRegular ? time : own}`;
}

/** If a series has several days a week, only events on the same weekday move. */
const isSameKindOfDay = (series: Repeat, one: string, other: string) =>
  !isWeekly(series) || weekdayOf(one) === weekdayOf(other);
