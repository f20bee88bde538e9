import { isDeepStrictEqual } from 'node:util';
import type { Context } from '../core/context.ts';
import { refuse } from '../core/refusal.ts';
import type { Stored } from '../core/store.ts';
import { fieldsOf, omit } from '../core/values.ts';
import type { Fields } from '../core/values.ts';
import { byDate, events, idsIn } from '../events/event-record.ts';
import type { Event } from '../events/event-record.ts';
import { mayEdit } from '../events/event-rights.ts';
import { eventSeries, newPlan } from '../events/event-series.ts';
import type { Plan } from '../events/event-series.ts';
import { NOT_CHANGED, followedChange, keptNote } from '../series/series-days.ts';
import type { EventChange } from './event-change.ts';
import type { EventInput } from './event-input.ts';
import { moveTo } from './move-event.ts';
import { bookLater, changeIds, laterClientChange } from './series-clients.ts';
import { addEvents, removeEvents, seriesDateOf, unfinishedAfter } from './series-events.ts';
import { planSchedule } from './series-schedule.ts';

/**
 * Repeats the trainer's changes to this event in the later ones and in their series. Fields that were changed for a later
 * one alone stay as they are. Returns the event's date in the new schedule.
 */
export function changeLater(
  context: Context,
  event: Stored<Event>,
  input: EventInput,
  request: Fields,
): string {
  const plan = planSchedule(context, event, input.date, request);
  if (!plan) return seriesDateOf(event);
  // The trainer may only stand in for a colleague.
  if (!mayEdit(context, plan.series.plan))
    throw refuse('This series is assigned to somebody else. Please save only this event.');
  const news = altered(event, input.plan);
  const { clients } = plan.series;
  const others = [...clients, ...plan.kept.flatMap((later) => idsIn(later.event))];
  const change = laterClientChange(context, request, event, input.clients, others);
  const choices = fieldsOf(request['full_events']);

  removeEvents(context, plan.removed);
  for (const { event: other, series_date, date } of plan.kept) {
    const followed = followedChange<Plan>(news, other, [event, plan.series.plan]);
    const changed = events(context).change(other.id, { ...followed, series_date });
    const moved = moveTo(context, changed, date);
    bookLater(context, moved, change, choices[other.id]);
  }
  const series = eventSeries(context).change(plan.series.id, {
    ...plan.series,
    plan: { ...plan.series.plan, ...news },
    clients: changeIds(clients, change),
  });
  const replaced = plan.removed.toSorted(byDate);
  addEvents(context, series, plan.newDays, new Set(), replaced);
  return plan.series_date;
}

/**
 * Names the later events that a save for all has left as they were, at least in part: a field or their time was changed for
 * them alone, or they are over, reconciled or assigned to somebody else.
 */
export function keptChanges(context: Context, { before, after }: EventChange): object {
  const [[old], [event]] = [before, after];
  const series = eventSeries(context).find(event?.series);
  if (!old || !event || !series) return {};
  const plan = newPlan(omit(event, 'id'));
  const changed = altered(old, plan);
  const isEventUnchanged =
    !Object.keys(changed).length && event.date === old.date && isDeepStrictEqual(idsIn(event), idsIn(old));
  // The same change may have been saved before, and the reply lost.
  const news = isEventUnchanged ? plan : changed;
  // What was changed before for this event alone isn't repeated in the later ones by a save that changes nothing.
  const daysOf = (list: EventChange['after']) => list.map(({ id, date }) => [id, date]);
  const isAllUnchanged = isEventUnchanged && isDeepStrictEqual(daysOf(before), daysOf(after));
  const wasMovedAlone = isAllUnchanged && seriesDateOf(event) !== event.date;
  const earlierDates = new Map(before.map((one) => [one.id, seriesDateOf(one)]));
  const isKept = ({ id }: Stored<Event>) => earlierDates.has(id);
  const hasOwnTime = (later: Stored<Event>) =>
    seriesDateOf(later) !== later.date &&
    (isEventUnchanged || seriesDateOf(later) !== earlierDates.get(later.id));
  const hasOwnField = (later: Event) =>
    Object.keys(followedChange<Plan>(news, later, isAllUnchanged ? [] : [series.plan])).length <
    Object.keys(news).length;
  // If only the schedule has changed, e.g. the end, past events miss nothing.
  const isLeft = (later: Stored<Event>) =>
    !after.some(({ id }) => id === later.id) && !(isEventUnchanged && mayEdit(context, later));
  const unchanged = [
    ...after
      .slice(1)
      .filter((later) => isKept(later) && (wasMovedAlone || hasOwnTime(later) || hasOwnField(later))),
    ...unfinishedAfter(context, old).filter(isLeft),
  ];
  return keptNote(
    NOT_CHANGED,
    unchanged.map(({ date }) => date),
  );
}

function altered(before: Plan, plan: Plan): Partial<Plan> {
  const isNew = ([name, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(before[name as keyof Plan]);
  return Object.fromEntries(Object.entries(plan).filter(isNew)) as Partial<Plan>;
}
