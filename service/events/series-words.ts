import { format } from 'date-fns';
import { RepeatTypes } from '../../src/app/core/constants/repeat-types.ts';
import { weekdayOf } from '../../src/app/core/records/plain-days.ts';
import { firstOf } from '../../src/app/core/records/texts.ts';
import type { Context } from '../core/context.ts';
import { dateOf, whenOf } from '../core/dates.ts';
import { isWeekly, seriesDays, weekdaysIn } from '../series/repeat.ts';
import type { Repeat } from '../series/repeat.ts';
import { byDate } from './event-record.ts';
import type { Event } from './event-record.ts';
import { eventSeries } from './event-series.ts';

/** Up to this number, days are listed one by one. */
const NAMED = 3;

const UNITS = new Map<string, string>([
  [RepeatTypes.DAILY_TYPE, 'day'],
  [RepeatTypes.WEEKLY_TYPE, 'week'],
  [RepeatTypes.MONTHLY_TYPE, 'month'],
  [RepeatTypes.YEARLY_TYPE, 'year'],
]);

/** "every week", "every 2 weeks on Mon, Wed". A single weekday is only named if the series starts on another one. */
function rhythmText(series: Repeat, start: string): string {
  const unit = UNITS.get(series.repeat_type) ?? 'day';
  const often = series.frequency > 1 ? `every ${series.frequency} ${unit}s` : `every ${unit}`;
  const weekdays = isWeekly(series) ? weekdaysIn(series.repeat_on, start) : [];
  const names = weekdays.map((day) => RepeatTypes.WEEK_COLS[day]);
  return weekdays.some((day) => day !== weekdayOf(start)) ? `${often} on ${names.join(', ')}` : often;
}

/**
 * Returns a function that describes the times of a client's events in a series. With `isOpen`, a series without an
 * end is described without one, as its events only exist for a year ahead.
 */
export const daysWriter =
  (context: Context, isOpen = false) =>
  (own: readonly Event[]): string => {
    const events = own.toSorted(byDate);
    const [first, last] = [events[0], events.at(-1)];
    const series = eventSeries(context).find(first?.series);
    if (!first || !last) return '';
    const [start = '', time] = first.date.split(' ');
    const end = format(dateOf(last.date), 'EEE d MMM yyyy');
    const days = series ? seriesDays(series, start, last.date.slice(0, 10)) : [];
    const isRegular =
      days.length === events.length && events.every(({ date }, at) => date === `${days[at]} ${time}`);
    if (series && isRegular && events.length > NAMED) {
      const until = isOpen && !series.repeat_end ? '' : `, until ${end}`;
      return `${rhythmText(series, start)} from ${whenOf(first)}${until}`;
    }
    const named = firstOf(events.map(whenOf), NAMED).join('; ');
    return events.length > NAMED ? `${named} until ${end}` : named;
  };
