import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import { omit } from '../core/values.ts';
import type { DaySeries } from '../series/series-days.ts';
import { newEvent } from './event-record.ts';
import type { Event } from './event-record.ts';

/** The fields that each event of a series has for itself. */
const OWN = [
  'date',
  'series',
  'series_date',
  'bookings',
  'waiting_list',
  'waiting_failed',
  'waiting_terms',
  'former_bookings',
  'cancelled',
  'suspended_debts',
  'is_cancelled_alone',
  'show_canceled_in_dashboard',
  'reconcile_status',
] as const;

/** The fields that events of a series share until one of them is edited alone. */
export type Plan = Omit<Event, (typeof OWN)[number]>;

export const newPlan = (values: Pick<Plan, 'duration'> & Partial<Plan>): Plan =>
  omit(newEvent({ date: '', ...values }), ...OWN);

export interface Series extends DaySeries {
  /** "HH:mm:ss" */
  readonly time: string;
  readonly plan: Plan;
  /** Clients who are booked every time. */
  readonly clients: readonly string[];
  /** Events from this day on are cancelled, including those that are added later. */
  readonly cancelled_from?: string | null;
}

export const eventSeries = (context: Context): Collection<Series> => context.collection('event_series');
