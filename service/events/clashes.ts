import { markup } from '../../src/app/core/records/markup.ts';
import { EventConstants } from '../../src/app/events/event.constants.ts';
import type { Area } from '../core/area.ts';
import type { Context } from '../core/context.ts';
import { dayAsked, durationOf, idOf, text } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { addSeconds, timeIn } from './days.ts';
import { events } from './event-record.ts';
import type { Event } from './event-record.ts';
import { secondsAt, windows } from './window-record.ts';
import type { Window } from './window-record.ts';

/** Events that take place in a span of time, "yyyy-MM-dd HH:mm:ss" both; one that ends as another starts is no clash. */
export const eventsWithin = (context: Context, from: string, to: string, of: (event: Event) => boolean) =>
  events(context).where(
    (event) =>
      !event.cancelled && event.date < to && addSeconds(event.date, event.duration) > from && of(event),
  );

/**
 * Whether the trainer has another event at that time. Without a trainer only one that is just the same counts: it may have
 * been stored, and the answer lost.
 */
function isDouble(request: Fields, context: Context): boolean {
  const trainer = idOf(request['trainer_id']);
  const time = timeIn(request['time']);
  if (!time) return false;
  const from = `${dayAsked(request['date']).slice(0, 10)} ${time}`;
  const length = durationOf(request['duration_hours'], request['duration_mins']);
  const is_class = 'class_max_number' in request ? 1 : 0;
  const isSame = (event: Event) =>
    event.date === from &&
    event.duration === length &&
    event.is_class === is_class &&
    event.description === text(request['description']);
  const isDouble = (event: Event) => event.trainer_id === trainer && (trainer !== null || isSame(event));
  return eventsWithin(context, from, addSeconds(from, length), isDouble).length > 0;
}

/** Texts for a start that a trainer has closed, or that lies outside the hours in which the trainer works that day. */
function warnings(request: Fields, context: Context): object {
  const start = dayAsked(request['date']);
  const trainer = context.trainers.find(idOf(request['trainer_id']));
  const day = trainer
    ? windows(context).where(({ trainer_id, date }) => trainer_id === trainer.id && start.startsWith(date))
    : [];
  const second = secondsAt(start.slice(11));
  const holds = ({ seconds_from, seconds_to }: Window) => seconds_from <= second && second < seconds_to;
  const blocked = day.some((window) => window.is_blocked && holds(window));
  const open = day.filter(({ is_blocked }) => !is_blocked);
  const name = trainer?.first_name ?? '';
  return {
    roster_warning: open.length > 0 && !open.some(holds) ? markup`${name} isn't available at this time.` : '',
    // The app has its own words for this sentence.
    blocked_warning: blocked ? 'This date and time is inside blocked time frame.' : '',
  };
}

export const eventClashes: Area = {
  codes: {
    [EventConstants.GET_DOUBLE_EVENT]: {
      needs: [],
      get: (request, context) => (isDouble(request, context) ? 1 : 0),
    },
    [EventConstants.ROSTER_BLOCKS_INTERACTION_REQUEST]: { needs: [], get: warnings },
  },
};
