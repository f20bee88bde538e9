import { isDeepStrictEqual } from 'node:util';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { byDate, events, idsIn } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { mayEdit } from '../events/event-rights.ts';
import { eventSeries } from '../events/event-series.ts';
import type { Plan } from '../events/event-series.ts';
import { followedChange } from '../series/series-days.ts';
import type { EventInput } from './event-input.ts';
import { moveTo } from './move-event.ts';
import { bookLater, changeIds, laterClientChange } from './series-clients.ts';
import { addEvents, removeEvents, seriesDateOf, unfinishedAfter } from './series-events.ts';
import { planSchedule } from './series-schedule.ts';

/** What a save for all has done to the series of the event. */
export interface SeriesChange {
  /** The event's date in the new schedule. */
  readonly series_date: string;
  /** The dates of later events that stay as they were, at least in part. */
  readonly unchanged: readonly string[];
}

/**
 * Repeats the trainer's changes to this event in the later ones and in their series. What was changed for a later one alone
 * stays as it is, and so do events that are over or assigned to somebody else.
 */
export function changeLater(
  context: Context,
  event: Stored<Event>,
  input: EventInput,
  request: Fields,
): SeriesChange | undefined {
  const plan = planSchedule(context, event, input.date, request);
  if (!plan) return undefined;
  // The trainer may only stand in for a colleague.
  if (!mayEdit(context, plan.series.plan))
    throw refuse('This series is assigned to somebody else. Please save only this event.');
  const news = altered(event, input.plan);
  const { clients } = plan.series;
  const others = [...clients, ...plan.kept.flatMap((later) => idsIn(later.event))];
  const change = laterClientChange(context, request, event, input.clients, others);
  const choices = fieldsOf(request['full_events']);
  const isChanged =
    Object.keys(news).length > 0 ||
    input.date !== event.date ||
    !isDeepStrictEqual(input.clients, idsIn(event));
  // If only the schedule changes, e.g. the end, events that are over miss nothing.
  const isLeft = (later: Event) =>
    !mayEdit(context, later) || (isChanged && later.date <= timeOf(context.now));
  const left = [...plan.left, ...unfinishedAfter(context, event).filter(isLeft)];
  // If nothing changes at all, the event may have been changed alone before, or the reply to the same save was lost. Then the
  // later ones lack whatever differs from it.
  const isRepeated = !isChanged && !plan.removed.length && !plan.newDays.length;
  const wanted = isRepeated ? input.plan : news;

  removeEvents(context, plan.removed);
  for (const { event: other, series_date, date } of plan.kept) {
    const followed = followedChange<Plan>(news, other, [event, plan.series.plan]);
    const changed = events(context).change(other.id, { ...followed, series_date });
    const moved = moveTo(context, changed, date);
    const lacksMove = isRepeated
      ? date !== series_date || event.date !== plan.series_date
      : date !== series_date && series_date !== seriesDateOf(other);
    if (lacksMove || Object.keys(altered(moved, wanted)).length) left.push(moved);
    bookLater(context, moved, change, choices[other.id]);
  }
  const series = eventSeries(context).change(plan.series.id, {
    ...plan.series,
    plan: { ...plan.series.plan, ...news },
    clients: changeIds(clients, change),
  });
  const replaced = plan.removed.toSorted(byDate);
  addEvents(context, series, plan.newDays, new Set(), replaced);
  return { series_date: plan.series_date, unchanged: left.map(({ date }) => date) };
}

/** The values that differ from those of an event. */
function altered(event: Plan, values: Partial<Plan>): Partial<Plan> {
  const isNew = ([name, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(event[name as keyof Plan]);
  return Object.fromEntries(Object.entries(values).filter(isNew)) as Partial<Plan>;
}
