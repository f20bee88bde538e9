import type { Context } from '../core/context.ts';
import { dayOf } from '../core/dates.ts';
import type { Collection, Stored } from '../core/store.ts';
import type { DaySeries, SeriesDay } from '../series/series-days.ts';

export interface Copy {
  readonly client_id: string;
  /** The client's own copy of the plan. The days of a series share one until a single day is changed. */
  readonly plan_id: string;
  /** The business's plan that was copied. */
  readonly source_id: string;
}

/** A day on which a client has a plan. */
export interface AssignedDay extends Copy, SeriesDay {
  /** Null if the plan isn't for a particular day. */
  readonly assigned_date: string | null;
}

export interface Series extends DaySeries, Copy {}

export const assignedDays = (context: Context): Collection<AssignedDay> =>
  context.collection('nutrition_assign');
export const assignedSeries = (context: Context): Collection<Series> =>
  context.collection('nutrition_series');

/** The days on which a client has a copy of this plan. */
export const daysWith = (context: Context, clientId: string, planId: string) =>
  assignedDays(context).where(({ client_id, source_id }) => client_id === clientId && source_id === planId);

/** Returns the day and, with `isSeries`, the later days of its series that aren't over. */
export function daysFrom(
  context: Context,
  day: Stored<AssignedDay>,
  isSeries: boolean,
): readonly Stored<AssignedDay>[] {
  const { id, series, assigned_date } = day;
  if (!isSeries || !series) return [day];
  const today = dayOf(context.now);
  const isLater = (other: string) => other > (assigned_date ?? '') && other >= today;
  return assignedDays(context).where(
    (other) => other.id === id || (other.series === series && isLater(other.assigned_date ?? '')),
  );
}

export const holdersOf = (context: Context) => [
  ...assignedDays(context).all(),
  ...assignedSeries(context).all(),
];
