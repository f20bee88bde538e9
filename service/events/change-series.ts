import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { addDays, daysBetween, weekdayOf } from './days.ts';
import { events } from './event-record.ts';
import type { Event } from './event-record.ts';
import { eventSeries, laterOf } from './event-series.ts';
import type { Plan, Written } from './event-series.ts';
import { fillPlaces } from './places.ts';
import { bookLater, clientsLater } from './series-clients.ts';
import { changeSchedule, scheduleOf } from './series-schedule.ts';
import { isWeekly, weekdaysIn } from './series.ts';
import type { Repeat } from './series.ts';
import { moveTo } from './settle.ts';

/**
 * Carries a change of an event over to the later ones of its series: only what it alters, not what this one had for
 * itself before.
 */
export function changeLater(context: Context, event: Stored<Event>, written: Written, request: Fields): void {
  const series = eventSeries(context).find(event.series);
  if (!series) return;
  const later = laterOf(context, event);
  const news = altered(event, written.plan);
  const [day = '', time = ''] = written.date.split(' ');
  // Day and hour go over to the others when this change moves them, not when this one was moved by itself before. Where
  // the days are chosen anew, these hold.
  const moved = flag(request['allow_recurring_editing']) ? 0 : daysBetween(event.date, day);
  const timeBefore = event.date.slice(11);
  const isSameTime = time === timeBefore;
  /** One that has been given another hour keeps it. */
  const timeOf = (other: Event) => {
    const own = other.date.slice(11);
    return isSameTime || ![series.time, timeBefore].includes(own) ? own : time;
  };

  const changed = later.map((other) => {
    const isMoved = moved !== 0 && isSameKindOfDay(series, event.date, other.date);
    const otherDay = isMoved ? addDays(other.date, moved) : other.date.slice(0, 10);
    return moveTo(context, events(context).change(other.id, news), `${otherDay} ${timeOf(other)}`);
  });

  const clients = clientsLater(context, event, written.clients, changed);
  const isForLater = flag(request['not_update_future_clients']);
  const choices = fieldsOf(request['full_events']);
  const kept = changed.map((other, at) =>
    fillPlaces(context, isForLater ? bookLater(context, other, clients[at], choices[other.id]) : other),
  );

  const next = eventSeries(context).change(series.id, {
    plan: { ...series.plan, ...news },
    ...(!isSameTime && { time }),
    ...(isForLater && { clients: written.clients }),
  });
  // One that stands on a day of its own doesn't take the schedule along.
  const isRegular =
    !isWeekly(series) || weekdaysIn(series.repeat_on, series.start).includes(weekdayOf(event.date));
  const move = { day, moved: isRegular ? moved : 0 };
  changeSchedule(context, next, move, scheduleOf(next, event, move, request), kept, request);
}

function altered(before: Plan, plan: Plan): Partial<Plan> {
  const isNew = ([name, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(before[name as keyof Plan]);
  return Object.fromEntries(Object.entries(plan).filter(isNew)) as Partial<Plan>;
}

/** Of a week with several days only those move that are on the same one. */
const isSameKindOfDay = (series: Repeat, one: string, other: string) =>
  !isWeekly(series) || weekdayOf(one) === weekdayOf(other);
