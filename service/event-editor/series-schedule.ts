import { differenceInCalendarMonths } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { addDays, addMonths, daysBetween, weekdayOf } from '../../src/app/core/records/plain-days.ts';
import type { Context } from '../core/context.ts';
import { dateOf, isDay, timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import { flag } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import type { Event } from '../events/event-record.ts';
import { eventSeries } from '../events/event-series.ts';
import type { Series } from '../events/event-series.ts';
import { chosenDays, isWeekly, lastPlannedDay, repeatIn, weekdaysIn } from '../series/repeat.ts';
import type { Repeat } from '../series/repeat.ts';
import { daysUntilNow, patternOf } from '../series/series-days.ts';
import { laterOf, laterOfOthers, seriesDateOf, takenDays } from './series-events.ts';

/**
 * Plans the schedule of a series for when this event is saved with the later ones: which of them are kept and where,
 * which are removed, and which days are new. `series_date` is the event's own date in it. Events that were moved alone
 * or have reconciled clients stay where they are: `left` has those whose day the series no longer has.
 */
export function planSchedule(context: Context, event: Event, date: string, request: Fields) {
  const series = eventSeries(context).find(event.series);
  if (!series) return undefined;
  const [day = '', time = ''] = date.split(' ');
  // An event that was moved alone keeps its day in the schedule until it moves again.
  const from = seriesDateOf(event).slice(0, 10);
  const to = event.date.startsWith(day) ? from : day;
  const edited = flag(request['allow_recurring_editing']) ? repeatIn(request, day) : series;
  // If the days are edited, they replace the schedule, and later events don't move with this one. They still do if only
  // the end is edited.
  const isEdited = patternOf({ ...series, ...edited }) !== patternOf(series);
  const move = (other: string) => (isEdited || to === from ? other : movedDay(series, from, to, other));
  const newTime = (old: string) => (event.date.endsWith(time) ? old : time);

  const repeat = isEdited ? edited : movedRepeat(series, from, to, request);
  const start = isEdited ? to : move(series.start);
  // From the old start, as a later one would reach further and book clients for more days.
  const made_until = lastPlannedDay(repeat, series.start, context.now);
  const later = laterOf(context, event).map((other) => {
    const [otherDay = '', otherTime = ''] = seriesDateOf(other).split(' ');
    const slot = move(otherDay);
    const isFixed =
      other.date !== seriesDateOf(other) || other.bookings.some(({ is_reconciled }) => is_reconciled);
    const series_date = `${slot} ${newTime(otherTime)}`;
    return { event: other, slot, isFixed, series_date, date: isFixed ? other.date : series_date };
  });

  const last = later.reduce((latest, { slot }) => (slot > latest ? slot : latest), made_until);
  const days = new Set(chosenDays(repeat, start, last));
  // Events that were moved past the end stay until the end changes.
  const end = (repeat.repeat_end !== series.repeat_end && repeat.repeat_end) || last;
  const dropped = later.filter(({ slot }) => slot > end || (isEdited && !days.has(slot)));
  const removed = dropped.filter(({ isFixed }) => !isFixed);
  // Events that were removed alone don't come back, and those of colleagues are still there.
  const known = new Set([...daysUntilNow(series).map(move), ...takenDays(laterOfOthers(context, event))]);
  // No event has taken place on a day that is only chosen now. An extended series may have gone on in the meantime.
  const earliest = isEdited || to !== from ? timeOf(context.now) : '';
  const startTime = newTime(series.time);
  return {
    series: { ...series, ...repeat, start, time: startTime, made_until },
    series_date: `${to} ${newTime(seriesDateOf(event).slice(11))}`,
    kept: later.filter((other) => !removed.includes(other)),
    removed: removed.map((other) => other.event),
    left: dropped.filter(({ isFixed }) => isFixed).map((other) => other.event),
    newDays: [...days].filter(
      (other) =>
        other > day && `${other} ${startTime}` > earliest && other <= made_until && !known.has(other),
    ),
  };
}

/** The pattern after the event on `from` has moved to `to`, with the end date that was chosen. */
function movedRepeat(series: Series, from: string, to: string, request: Fields): Repeat {
  const { repeat_type, frequency, repeat_on } = series;
  const wanted = isDay(request['repeat_end']) ? request['repeat_end'] : series.repeat_end;
  const repeat_end = flag(request['repeat_unlimited']) ? null : wanted;
  const next = { repeat_type, frequency, repeat_on, repeat_end };
  if (to === from) return next;
  if (!isWeekly(series)) return { ...next, repeat_on: String(Number(to.slice(8))) };
  const weekdays = weekdaysIn(repeat_on, series.start);
  const weeks = (daysBetween(from, to) + weekdayOf(from) - weekdayOf(to)) / 7;
  if (weekdays.length > 1 && weeks % frequency)
    throw refuse('The days of this series would no longer be in the same week. Please move only this event.');
  if (weekdayOf(from) !== weekdayOf(to) && weekdays.includes(weekdayOf(to)))
    throw refuse('This series already takes place on that weekday. Please move only this event.');
  const moved = weekdays.map((weekday) => (weekday === weekdayOf(from) ? weekdayOf(to) : weekday));
  return { ...next, repeat_on: moved.sort().join(',') };
}

/** Where another day of the series goes then. In a weekly series, only the same weekday moves. */
function movedDay(series: Repeat, from: string, to: string, other: string): string {
  if (!isWeekly(series) && series.repeat_type !== RepeatTypes.DAILY_TYPE)
    return addMonths(to, differenceInCalendarMonths(dateOf(other), dateOf(from)));
  const isSame = !isWeekly(series) || weekdayOf(from) === weekdayOf(other);
  return isSame ? addDays(other, daysBetween(from, to)) : other;
}
