import { differenceInCalendarMonths } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { addDays, addMonths, daysBetween, weekdayOf } from '../../src/app/core/records/plain-days.ts';
import type { Context } from '../core/context.ts';
import { dateOf, isDay, timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import type { Event } from '../events/event-record.ts';
import { eventSeries } from '../events/event-series.ts';
import type { Series } from '../events/event-series.ts';
import { chosenDays, isWeekly, lastPlannedDay, repeatIn, weekdaysIn } from '../series/repeat.ts';
import type { Repeat } from '../series/repeat.ts';
import { daysUntilNow, patternOf } from '../series/series-days.ts';
import { laterOf, seriesDateOf } from './series-events.ts';

/**
 * Plans the later events of a series for when this event is saved with them: which are kept and where, which are removed, and
 * which days are new. `series_date` is the event's own date in the new schedule. Events that were moved alone or have reconciled
 * clients stay where they are: `left` has those whose day the series no longer has.
 */
export function planSchedule(context: Context, event: Event, date: string, request: Fields) {
  const old = eventSeries(context).find(event.series);
  if (!old) return undefined;
  const schedule = newSchedule(context, old, event, date, request);
  const later = laterOf(context, event).map((other) => {
    const series_date = schedule.newDate(seriesDateOf(other));
    const isFixed =
      other.date !== seriesDateOf(other) || other.bookings.some(({ is_reconciled }) => is_reconciled);
    return { event: other, isFixed, series_date, date: isFixed ? other.date : series_date };
  });
  requireOwnDays(schedule, later);
  const hasDay = dayTest(old, schedule, later);
  const dropped = later.filter(({ series_date }) => !hasDay(series_date));
  const removed = dropped.filter(({ isFixed }) => !isFixed);
  return {
    series: schedule.series,
    series_date: schedule.series_date,
    kept: later.filter((other) => !removed.includes(other)),
    removed: removed.map((other) => other.event),
    left: dropped.filter(({ isFixed, date }) => isFixed && !hasDay(date)),
    newDays: newDays(context, old, schedule).filter((day) => day > date.slice(0, 10)),
  };
}

export type SchedulePlan = NonNullable<ReturnType<typeof planSchedule>>;

type Schedule = ReturnType<typeof newSchedule>;

/** The series once this event is saved, the event's own date in it, and a function that returns where other dates go. */
function newSchedule(context: Context, old: Stored<Series>, event: Event, date: string, request: Fields) {
  const [day = '', time = ''] = date.split(' ');
  const { change, ownDay, newDay, ...repeat } = changeDays(old, event, day, request);
  const newTime = (earlier: string) => (event.date.endsWith(time) ? earlier : time);
  // From the old start, as a later one would reach further and book clients for more days.
  const made_until = lastPlannedDay(repeat, old.start, context.now);
  return {
    change,
    series: { ...old, ...repeat, time: newTime(old.time), made_until },
    series_date: `${ownDay} ${newTime(seriesDateOf(event).slice(11))}`,
    newDate: (earlier: string) => `${newDay(earlier.slice(0, 10))} ${newTime(earlier.slice(11))}`,
  };
}

/** If the trainer has chosen other days, they replace those of the series. If not, all days move with this event. */
function changeDays(series: Series, event: Event, day: string, request: Fields) {
  // An event that was moved alone keeps its day in the schedule until it moves again.
  const from = seriesDateOf(event).slice(0, 10);
  const ownDay = event.date.startsWith(day) ? from : day;
  const stay = (other: string) => other;
  const edited = flag(request['allow_recurring_editing']) ? repeatIn(request, day) : series;
  if (patternOf({ ...series, ...edited }) !== patternOf(series))
    return { change: 'replaced', ...edited, start: ownDay, ownDay, newDay: stay };

  const wanted = isDay(request['repeat_end']) ? request['repeat_end'] : series.repeat_end;
  const repeat_end = flag(request['repeat_unlimited']) ? null : wanted;
  if (ownDay === from) return { change: 'sameDays', ...series, repeat_end, ownDay, newDay: stay };
  const newDay = (other: string) => movedDay(series, from, ownDay, other);
  const repeat_on = movedPattern(series, from, ownDay);
  return { change: 'moved', ...series, repeat_on, repeat_end, start: newDay(series.start), ownDay, newDay };
}

/** Returns a function that tests whether the new schedule has the day of a later event. */
function dayTest(
  old: Series,
  { series, change }: Schedule,
  later: readonly Pick<Event, 'date' | 'series_date'>[],
) {
  const dates = later.flatMap((other) => [other.date, other.series_date]).sort();
  const chosen = new Set(chosenDays(series, series.start, dates.at(-1)?.slice(0, 10) ?? ''));
  // Events that were moved past the end stay until the end changes.
  const end = series.repeat_end === old.repeat_end ? null : series.repeat_end;
  return (date: string) => {
    const day = date.slice(0, 10);
    return (end === null || day <= end) && (change !== 'replaced' || chosen.has(day));
  };
}

/** The days that the series didn't have before. Events that were removed alone don't come back. */
function newDays(context: Context, old: Series, { series, change, newDate }: Schedule): readonly string[] {
  const known = new Set(daysUntilNow(old).map((day) => newDate(`${day} ${old.time}`)));
  // No event has taken place on a day that is only chosen now. If a series is only extended, it may have gone on since its end.
  const earliest = change === 'sameDays' ? '' : timeOf(context.now);
  const isNew = (date: string) => date > earliest && !known.has(date);
  return daysUntilNow(series).filter((day) => isNew(`${day} ${series.time}`));
}

/** Until a series became monthly, it may have had several events in a month, which would now all move to the same day. */
function requireOwnDays(
  schedule: Schedule,
  later: readonly { readonly series_date: string; readonly isFixed: boolean }[],
): void {
  if (schedule.change !== 'moved' || !isByMonth(schedule.series)) return;
  const moving = [schedule, ...later.filter(({ isFixed }) => !isFixed)];
  const days = new Set(moving.map(({ series_date }) => series_date.slice(0, 10)));
  if (days.size < moving.length)
    throw refuse('Several events of this series would be on the same day. Please move only this event.');
}

/** Whether a series repeats every month or year. */
const isByMonth = (series: Repeat) => !isWeekly(series) && series.repeat_type !== RepeatTypes.DAILY_TYPE;

/** The days of the week or month after the event on `from` has moved to `to`. */
function movedPattern(series: Series, from: string, to: string): string {
  if (!isWeekly(series)) return String(Number(to.slice(8)));
  const weekdays = weekdaysIn(series.repeat_on, series.start);
  const weeks = (daysBetween(from, to) + weekdayOf(from) - weekdayOf(to)) / 7;
  if (weekdays.length > 1 && weeks % series.frequency)
    throw refuse('The days of this series would no longer be in the same week. Please move only this event.');
  if (weekdayOf(from) !== weekdayOf(to) && weekdays.includes(weekdayOf(to)))
    throw refuse('This series already takes place on that weekday. Please move only this event.');
  const moved = weekdays.map((weekday) => (weekday === weekdayOf(from) ? weekdayOf(to) : weekday));
  return moved.sort().join(',');
}

/** Where another day of the series goes then. In a weekly series, only the same weekday moves. */
function movedDay(series: Repeat, from: string, to: string, other: string): string {
  if (isByMonth(series)) return addMonths(to, differenceInCalendarMonths(dateOf(other), dateOf(from)));
  const isSame = !isWeekly(series) || weekdayOf(from) === weekdayOf(other);
  return isSame ? addDays(other, daysBetween(from, to)) : other;
}
