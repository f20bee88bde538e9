import type { Context } from '../core/context.ts';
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
import { addEvents, removeEvents, seriesDateOf } from './series-events.ts';
import { planSchedule } from './series-schedule.ts';

/**
 * Repeats the trainer's changes to this event in the later ones and in their series. What was changed for a later one alone
 * stays as it is, and so do events that are over or assigned to somebody else. Returns the event's date in the new schedule.
 */
export function changeLater(
  context: Context,
  event: Stored<Event>,
  input: EventInput,
  request: Fields,
): string {
  const schedule = planSchedule(context, event, input.date, request);
  if (!schedule) return seriesDateOf(event);
  const { plan, clients } = schedule.series;
  // The trainer may only stand in for a colleague.
  if (!mayEdit(context, plan))
    throw refuse('This series is assigned to somebody else. Please save only this event.');
  const news = altered(event, input.plan);
  const others = [...clients, ...schedule.kept.flatMap((later) => idsIn(later.event))];
  const change = laterClientChange(context, request, event, input.clients, others);
  const choices = fieldsOf(request['full_events']);

  removeEvents(context, schedule.removed);
  for (const { event: other, series_date, date } of schedule.kept) {
    const followed = followedChange<Plan>(news, other, [event, plan]);
    const changed = events(context).change(other.id, { ...followed, series_date });
    bookLater(context, moveTo(context, changed, date), change, choices[other.id]);
  }
  const series = eventSeries(context).change(schedule.series.id, {
    ...schedule.series,
    plan: { ...plan, ...news },
    clients: changeIds(clients, change),
  });
  addEvents(context, series, schedule.newDays, { replaced: schedule.removed.toSorted(byDate) });
  return schedule.series_date;
}

/** The values that differ from those of an event. */
export function altered(event: Plan, values: Partial<Plan>): Partial<Plan> {
  const isNew = ([name, value]: [string, unknown]) =>
    JSON.stringify(value) !== JSON.stringify(event[name as keyof Plan]);
  return Object.fromEntries(Object.entries(values).filter(isNew)) as Partial<Plan>;
}
