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

type Kept = SchedulePlan['kept'][number];

/** Names the later events that a save for all will leave as they are, at least in part. Call this before saving. */
export function unchangedNote(request: Fields, context: Context): object {
  const event = events(context).find(request['eid']);
  if (!event || request['editmode'] !== 'all') return {};
  const input = readEvent(request, context, event);
  const schedule = planSchedule(context, event, input.date, request);
  if (!schedule) return {};
  const { kept, left, removed, newDays, series } = schedule;
  const news = altered(event, input.plan);
  const isChanged =
    Object.keys(news).length > 0 ||
    input.date !== event.date ||
    !isDeepStrictEqual(input.clients, idsIn(event));
  // If only the schedule changes, e.g. the end, events that are over miss nothing.
  const isSkipped = (later: Event) =>
    !mayEdit(context, later) || (isChanged && later.date <= timeOf(context.now));
  const skipped = [...left, ...unfinishedAfter(context, event).filter(isSkipped)];

  const lacksChange = ({ event: later, series_date, date }: Kept) =>
    (date !== series_date && series_date !== seriesDateOf(later)) ||
    !isDeepStrictEqual(followedChange<Plan>(news, later, [event, series.plan]), news);
  // If nothing changes at all, the event may have been changed alone before, or the reply to the same save was lost.
  const isRepeated = !isChanged && !removed.length && !newDays.length;
  const isUnlike = ({ event: later, series_date, date }: Kept) =>
    date !== series_date ||
    event.date !== schedule.series_date ||
    Object.keys(altered(later, input.plan)).length > 0;
  const partly = kept.filter(isRepeated ? isUnlike : lacksChange);
  return keptNote(
    NOT_CHANGED,
    [...skipped, ...partly].map(({ date }) => date),
  );
}
