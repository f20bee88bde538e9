/*
 * Lets tests save, read and list calendar events through a visitor's requests, as the app would.
 * `newClass` provides the values for `save`, whose result can go through `unchangedEvent` to be
 * saved again. That second request copies the description, day, time and clients from the event;
 * its other fields are the defaults of `newClass` unless `changes` sets them.
 */
import assert from 'node:assert/strict';
import type { Visitor } from './service.ts';

export interface Event {
  readonly id: string;
  /**
   * Has the day in its first ten characters and the time from the twelfth, as in "2026-07-07
   * 18:00", because `unchangedEvent` cuts it at these positions.
   */
  readonly date: string;
  /** In seconds. */
  readonly duration: number;
  readonly description: string;
  readonly notes: string;
  readonly cost: number;
  readonly class_rate: number;
  readonly trainer_id: string | null;
  readonly cancelled: 0 | 1;
  readonly calendar_hide_prices: 0 | 1;
  readonly repeat_type: string;
  readonly class_max_number: number;
  readonly in_waiting_list_count: number;
  readonly waiting_failed_count: number;
  readonly reconcile_status: string;
  readonly was_reconciled: 0 | 1;
  readonly use_subscription: 0 | 1;
  readonly event_clients: readonly {
    readonly client_id: string;
    readonly charged: number;
    readonly client_package_name: string;
    readonly client_membership_name: string;
    readonly client_sent_book_email: string;
    readonly client_info: { readonly first?: string };
  }[];
}

/** A class on a Tuesday in summer, months after the demo's events. */
export const newClass = (values: object = {}) => ({
  date: '2026-07-07',
  time: '18:00',
  is_class: true,
  duration_hours: 0,
  duration_mins: 45,
  description: 'Circuit',
  class_rate: 20,
  cost: 0,
  class_max_number: 12,
  class_enable_booking: 1,
  trainer_id: null,
  clients: [],
  ...values,
});

export const idsIn = ({ event_clients }: Event) => event_clients.map(({ client_id }) => client_id);

/** The request with which the app saves this event. */
export const unchangedEvent = (event: Event, changes: object = {}) =>
  newClass({
    eid: event.id,
    description: event.description,
    date: event.date.slice(0, 10),
    time: event.date.slice(11, 16),
    clients: idsIn(event),
    clients_seen: idsIn(event),
    ...changes,
  });

/**
 * Fails the test if the answer has errors. `new_ids` is used as a key of `new_events`, so the
 * request must save a single event.
 */
export async function save(visitor: Visitor, values: object): Promise<Event> {
  const { errors, new_events, new_ids } = await visitor.set('event', values);
  assert.equal(errors, undefined);
  return new_events[new_ids];
}

export const read = async (visitor: Visitor, id: string): Promise<Event> =>
  (await visitor.get('event', { get_params: { event_id: id } }))[id];

export async function between(
  visitor: Visitor,
  calendar_from: string,
  calendar_to: string,
): Promise<Event[]> {
  const found: Record<string, Event> = await visitor.get('calendar_events', {
    calendar_from,
    calendar_to,
    trainer_ids: [],
  });
  // Objects list integer-like keys in ascending order, so without sorting, event 9 on 8 July would
  // precede event 12 on 7 July. Comparing as text works because dates start with the year.
  return Object.values(found).sort((a, b) => a.date.localeCompare(b.date));
}
