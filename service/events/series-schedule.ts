import type { Context } from '../core/context.ts';
import { isDay } from '../core/dates.ts';
import type { Stored } from '../core/store.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { addDays, weekdayOf } from './days.ts';
import type { Event } from './event-record.ts';
import { addEvents, eventSeries, removeEvents } from './event-series.ts';
import type { Series } from './event-series.ts';
import { isWeekly, lastEventDay, repeatIn, seriesDays, weekdaysIn } from './series.ts';
import type { Repeat } from './series.ts';

/** The new day of an event, and by how many days it has moved. */
interface Move {
  readonly day: string;
  readonly moved: number;
}

/** The new schedule of the series: the chosen one or, if an event was only moved, its new day. */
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

/** Removes later events that don't fit a new schedule, and adds the missing ones. */
export function changeSchedule(
  context: Context,
  series: Stored<Series>,
  event: Event,
  move: Move,
  later: readonly Stored<Event>[],
  request: Fields,
): void {
  const { day, moved } = move;
  const { repeat_type, frequency, repeat_on, repeat_end } = scheduleOf(series, event, move, request);
  const next = { repeat_type, frequency, repeat_on, repeat_end };
  const isEdited = flag(request['allow_recurring_editing']) === 1;
  const isRebuilt = isEdited && !(isWeekly(series) && isWeekly(next));
  const [before, after] = [series, next].map((one) => new Set(weekdaysIn(one.repeat_on, day)));
  const isDropped = ({ date }: Event) =>
    isRebuilt ||
    (isEdited && before?.has(weekdayOf(date)) && !after?.has(weekdayOf(date))) ||
    (repeat_end !== null && repeat_end !== series.repeat_end && date.slice(0, 10) > repeat_end);
  removeEvents(context, later.filter(isDropped));

  const start = isRebuilt ? day : addDays(series.start, moved);
  const reach = lastEventDay(next, day, context.now);
  // Events that were moved back reach their next day sooner.
  const made_until = reach === repeat_end ? reach : addDays(reach, Math.min(0, moved));
  const changed = eventSeries(context).change(series.id, { ...next, start, made_until });
  const isNew = (date: string) =>
    isRebuilt ||
    date > series.made_until ||
    (isEdited && after?.has(weekdayOf(date)) && !before?.has(weekdayOf(date)));
  const days = seriesDays(next, start, made_until).filter((date) => date > day && isNew(date));
  addEvents(context, changed, days);
}
