import { markup } from '../../src/app/core/records/markup.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import type { Stored } from '../core/store.ts';
import { readDay, durationOf, idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { addSeconds, timeIn } from './days.ts';
import { events } from './event-record.ts';
import type { Event } from './event-record.ts';
import { eventFor, mayEdit } from './event-rights.ts';
import { withLater } from './event-series.ts';
import { planSchedule } from './series-schedule.ts';
import { firstDay, lastEventDay, repeatIn, seriesDays } from './series.ts';
import type { Span } from './slots.ts';
import { secondsAt } from './time-slot-record.ts';
import { hoursOf, isOff } from './working-hours.ts';

type Occupied = Pick<Event, 'date' | 'duration' | 'trainer_id'>;

/** The times that a save would occupy: one event, or all dates of a series. */
function planned(request: Fields, context: Context, before: Stored<Event> | undefined): readonly Occupied[] {
  const day = readDay(request['date']).slice(0, 10);
  const time = timeIn(request['time']);
  const duration = durationOf(request['duration_hours'], request['duration_mins']);
  const trainer_id = idOf(request['trainer_id']);
  // Saving reports the missing fields.
  if (!day || !time) return [];
  const first = { date: `${day} ${time}`, duration, trainer_id };
  if (!before && text(request['repeat_type'])) {
    const repeat = repeatIn(request, day);
    const start = firstDay(repeat, day);
    const days = seriesDays(repeat, start, lastEventDay(repeat, start, context.now));
    return days.map((each) => ({ ...first, date: `${each} ${time}` }));
  }
  const plan = before && request['editmode'] === 'all' && planSchedule(context, before, first.date, request);
  if (!plan) return [first];
  const later = plan.kept.map(({ event, date }) => ({
    date,
    duration: duration === before.duration ? event.duration : duration,
    trainer_id: trainer_id === before.trainer_id ? event.trainer_id : trainer_id,
  }));
  return [
    first,
    ...later,
    ...plan.newDays.map((each) => ({ ...first, date: `${each} ${plan.series.time}` })),
  ];
}

/**
 * Whether the trainer is busy: 1 for a single date, the dates for a series, or 0. Without a trainer only an
 * identical event counts, as it may have been saved by a request whose reply was lost.
 */
function doubles(request: Fields, context: Context): 0 | 1 | object {
  const eid = idOf(request['eid']);
  const before = eid ? eventFor(context, eid, mayEdit) : undefined;
  const changed = before ? withLater(context, before, request['editmode'] === 'all') : [];
  const own = new Set(changed.map(({ id }) => id));
  const is_class = 'class_max_number' in request ? 1 : 0;
  const isSame = (event: Event, { date, duration }: Occupied) =>
    !before &&
    event.date === date &&
    event.duration === duration &&
    event.is_class === is_class &&
    event.description === text(request['description']);
  const others = events(context)
    .where((event) => !event.cancelled && !own.has(event.id))
    .map((event) => ({ event, end: addSeconds(event.date, event.duration) }));
  const isTaken = (occupied: Occupied) => {
    const until = addSeconds(occupied.date, occupied.duration);
    return others.some(
      ({ event, end }) =>
        event.trainer_id === occupied.trainer_id &&
        event.date < until &&
        end > occupied.date &&
        (occupied.trainer_id !== null || isSame(event, occupied)),
    );
  };
  const dates = planned(request, context, before);
  const taken = dates.filter(isTaken).map(({ date }) => date);
  if (!taken.length) return 0;
  return dates.length > 1 ? { dates: taken } : 1;
}

/** Warnings if the trainer has blocked this time, or isn't available then. */
function warnings(request: Fields, context: Context): object {
  const date = readDay(request['date']);
  const trainer = context.trainers.find(idOf(request['trainer_id']));
  if (!trainer) return { roster_warning: '', blocked_warning: '' };
  const { open, blocked, isSet } = hoursOf(context, trainer.id, date.slice(0, 10));
  const second = secondsAt(date.slice(11));
  const holds = ({ from, to }: Span) => from <= second && second < to;
  return {
    roster_warning:
      isSet && !open.some(holds) ? markup`${trainer.first_name} isn't available at this time.` : '',
    // The app replaces this text with its own.
    blocked_warning: blocked.some(holds) ? 'This date and time is inside blocked time frame.' : '',
    is_day_off: isOff(context, { trainer_id: trainer.id, date }) ? 1 : 0,
  };
}

export const eventClashes: Area = {
  codes: {
    check_double: {
      needs: [],
      get: doubles,
    },
    roster_blocks_interaction: { needs: [], get: warnings },
  },
};
