import { isDeepStrictEqual } from 'node:util';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Fields } from '../core/values.ts';
import { events, idsIn } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { mayEdit } from '../events/event-rights.ts';
import type { Plan } from '../events/event-series.ts';
import { NOT_CHANGED, followedChange, keptNote } from '../series/series-days.ts';
import { altered } from './change-series.ts';
import { readEvent } from './event-input.ts';
import { seriesDateOf, unfinishedAfter } from './series-events.ts';
import { planSchedule } from './series-schedule.ts';
import type { SchedulePlan } from './series-schedule.ts';

/** Names the later events that a save for all will leave as they are, at least in part. Call this before saving. */
export function unchangedNote(request: Fields, context: Context): object {
  const event = events(context).find(request['eid']);
  if (!event || request['editmode'] !== 'all') return {};
  const input = readEvent(request, context, event);
  const schedule = planSchedule(context, event, input.date, request);
  if (!schedule) return {};
  const isChanged =
    Object.keys(altered(event, input.plan)).length > 0 ||
    input.date !== event.date ||
    !isDeepStrictEqual(input.clients, idsIn(event));
  // If only the schedule changes, e.g. the end, events that are over miss nothing.
  const isSkipped = (later: Event) =>
    !mayEdit(context, later) || (isChanged && later.date <= timeOf(context.now));
  const skipped = [...schedule.left, ...unfinishedAfter(context, event).filter(isSkipped)];
  // If nothing changes at all, the event may have been changed alone before, or the reply to the same save was lost.
  const isRepeated = !isChanged && !schedule.removed.length && !schedule.newDays.length;
  const partly = isRepeated
    ? unlikeEvents(event, input.plan, schedule)
    : withOwnValues(event, input.plan, schedule);
  return keptNote(
    NOT_CHANGED,
    [...skipped, ...partly].map(({ date }) => date),
  );
}

/** The later events that differ from this one. If it or they were moved alone, they do. */
const unlikeEvents = (event: Event, plan: Plan, { kept, series_date }: SchedulePlan) =>
  kept.filter(
    (later) =>
      event.date !== series_date ||
      later.date !== later.series_date ||
      Object.keys(altered(later.event, plan)).length > 0,
  );

/** The later events that keep a time or value of their own instead of a new one. */
function withOwnValues(event: Event, plan: Plan, { kept, series }: SchedulePlan) {
  const news = altered(event, plan);
  return kept.filter(({ event: later, series_date, date }) => {
    const isLeftBehind = series_date !== seriesDateOf(later) && series_date !== date;
    const followed = followedChange<Plan>(news, later, [event, series.plan]);
    return isLeftBehind || !isDeepStrictEqual(followed, news);
  });
}
