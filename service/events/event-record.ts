import { EventConstants } from '../../src/app/events/event.constants.ts';
import { UNRESTRICTED } from '../catalogue/restriction.ts';
import type { Restriction } from '../catalogue/restriction.ts';
import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import type { PaidWith } from '../packages/pay-with-credits.ts';

/** What a client's place in an event has cost: a credit, or money. */
export interface Settlement extends PaidWith {
  readonly charged: number;
  /** What it has left in the ledger. */
  readonly charge_id: string | null;
  readonly payment_id: string | null;
}

/** One client's place in an event. */
export interface Booking extends Settlement {
  readonly id: string;
  readonly client_id: string;
  /** The client has booked it; then also how it was paid, when it was. */
  readonly is_booked: 0 | 1;
  readonly booked_paid: '' | 'online' | 'in_credit';
  /** What it cost until the event was cancelled, and will again if that comes back. */
  readonly suspended_cost?: number;
  /** What was seen at the door: "attended" or "missed". */
  readonly checkin: string;
  readonly is_reconciled: 0 | 1;
  /** How it was settled before the business reconciled it, which undoing goes back to. */
  readonly before: Settlement | null;
  /** "attended", "missed", "cancelled", "rescheduled", or "" before anyone has said. */
  readonly attendance: string;
  /** When the client was last told of it by e-mail. */
  readonly mailed?: string;
}

export interface Event extends Restriction {
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly date: string;
  /** Seconds. */
  readonly duration: number;
  readonly is_class: 0 | 1;
  readonly description: string;
  readonly big_description: string;
  readonly trainer_id: string | null;
  readonly location_id: string;
  readonly category_id: string;
  readonly class_type_id: string;
  readonly session_type_id: string;
  readonly cost: number;
  readonly class_rate: number;
  readonly class_max_number: number;
  readonly class_enable_booking: 0 | 1;
  readonly class_cancellation_policy: number;
  readonly class_cancellation_policy_type: string;
  readonly cancelled: 0 | 1;
  readonly reconcile_status: '1' | '2';
  /** Ties the events of a series together, and says how it goes on. */
  readonly series: string | null;
  readonly notify_clients: 0 | 1;
  readonly notify_clients_sms: 0 | 1;
  readonly use_subscription: 0 | 1;
  readonly notes: string;
  readonly workout_plan: string;
  readonly reconcile_private_notes: string;
  readonly bookings: readonly Booking[];
  /** Client ids, first come first. */
  readonly waiting_list: readonly string[];
  /** The price that clients knew when they put themselves on that list. */
  readonly waiting_prices?: Readonly<Record<string, number | null>>;
  /** Those for whom there was a place, and no way to pay for it. */
  readonly waiting_failed: readonly string[];
  /** A cancelled event that the list of past ones still shows. */
  readonly show_canceled_in_dashboard: 0 | 1;
}

export const events = (context: Context): Collection<Event> => context.collection('event');

export function newEvent(values: Partial<Event> & Pick<Event, 'date' | 'duration'>): Event {
  return {
    is_class: 0,
    description: '',
    big_description: '',
    trainer_id: null,
    location_id: '',
    category_id: '',
    class_type_id: '',
    session_type_id: '',
    cost: 0,
    class_rate: 0,
    class_max_number: 0,
    class_enable_booking: 0,
    class_cancellation_policy: 0,
    class_cancellation_policy_type: 'hours',
    ...UNRESTRICTED,
    cancelled: 0,
    reconcile_status: '1',
    series: null,
    notify_clients: 0,
    notify_clients_sms: 0,
    use_subscription: 0,
    notes: '',
    workout_plan: '',
    reconcile_private_notes: '',
    bookings: [],
    waiting_list: [],
    waiting_failed: [],
    show_canceled_in_dashboard: 0,
    ...values,
  };
}

export const newBooking = (context: Context, client_id: string): Booking => ({
  client_package_id: null,
  client_membership_id: null,
  charged: 0,
  charge_id: null,
  payment_id: null,
  id: context.service.store.nextId(),
  client_id,
  is_booked: 0,
  booked_paid: '',
  checkin: '',
  is_reconciled: 0,
  before: null,
  attendance: '',
});

/** For `sort`. */
export const byDate = (one: Pick<Event, 'date'>, other: Pick<Event, 'date'>) =>
  one.date < other.date ? -1 : one.date > other.date ? 1 : 0;

export const isBooked = (event: Event, clientId: string) =>
  event.bookings.some(({ client_id }) => client_id === clientId);

/** What a place costs. */
export const priceOf = (event: Pick<Event, 'is_class' | 'class_rate' | 'cost'>) =>
  event.is_class ? event.class_rate : event.cost;

/** The business has finished reconciling it. */
export const isFinished = ({ reconcile_status }: Pick<Event, 'reconcile_status'>) =>
  reconcile_status === EventConstants.RECONCILE_STATUS;

/** Who joins a finished event still has to be settled: it is open again until that is done, or they have left. */
export const isReconciled = (event: Pick<Event, 'reconcile_status' | 'bookings'>) =>
  isFinished(event) && event.bookings.every(({ is_reconciled }) => is_reconciled);

/** Infinite for a session, and for a class without a limit. */
export const placesIn = ({ is_class, class_max_number }: Pick<Event, 'is_class' | 'class_max_number'>) =>
  is_class && class_max_number !== EventConstants.UNLIMITED_VALUE ? class_max_number : Infinity;

export const placesLeft = (event: Event) => Math.max(0, placesIn(event) - event.bookings.length);
