import { ClientSettingsConstants as Rule } from '../../src/app/core/constants/client-settings.constants.ts';
import { EventConstants } from '../../src/app/events/event.constants.ts';
import { UNRESTRICTED } from '../catalogue/restriction.ts';
import type { Context } from '../core/context.ts';
import type { Collection } from '../core/store.ts';
import { flag } from '../core/values.ts';

/** Events and their places as they begin: their types follow from that. */

/** What a client's place in an event has cost: a credit, or money. */
const UNSETTLED = {
  /** The package or membership whose credit it has taken. */
  client_package_id: null as string | null,
  client_membership_id: null as string | null,
  charged: 0,
  /** What it has left in the ledger. */
  charge_id: null as string | null,
};
export type Settlement = Readonly<typeof UNSETTLED>;

const NEW_BOOKING = {
  ...UNSETTLED,
  /** The client has booked it; then also how it was paid, when it was: "online" by a payment for this very place. */
  is_booked: flag(0),
  booked_paid: '' as '' | 'online' | 'in_credit',
  /** What was seen at the door: "attended" or "missed". */
  checkin: '',
  is_reconciled: flag(0),
  /** How it was settled before the business reconciled it, which undoing goes back to. */
  before: null as Settlement | null,
  /** "attended", "missed", "cancelled", "rescheduled", or "" before anyone has said. */
  attendance: '',
};

/** One client's place in an event. */
export interface Booking extends Readonly<typeof NEW_BOOKING> {
  readonly id: string;
  readonly client_id: string;
  /** What it cost until the event was cancelled, and will again if that comes back. */
  readonly suspended_cost?: number;
  /** When the client was last told of it by e-mail. */
  readonly mailed?: string;
  /** Who has paid for it with a credit was removed since. */
  readonly is_payer_gone?: 1;
}

const NEW_EVENT = {
  is_class: flag(0),
  description: '',
  big_description: '',
  trainer_id: null as string | null,
  location_id: '',
  category_id: '',
  class_type_id: '',
  session_type_id: '',
  cost: 0,
  class_rate: 0,
  class_max_number: 0,
  class_enable_booking: flag(0),
  class_cancellation_policy: 0,
  class_cancellation_policy_type: 'hours',
  ...UNRESTRICTED,
  cancelled: flag(0),
  reconcile_status: '1' as '1' | '2',
  /** Ties the events of a series together, and says how it goes on. */
  series: null as string | null,
  notify_clients: flag(0),
  notify_clients_sms: flag(0),
  use_subscription: flag(0),
  notes: '',
  workout_plan: '',
  reconcile_private_notes: '',
  bookings: [] as readonly Booking[],
  /** Client ids, first come first. */
  waiting_list: [] as readonly string[],
  /** Those for whom there was a place, and no way to pay for it. */
  waiting_failed: [] as readonly string[],
  /** A cancelled event that the list of past ones still shows. */
  show_canceled_in_dashboard: flag(0),
};

export interface Event extends Readonly<typeof NEW_EVENT> {
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly date: string;
  /** Seconds. */
  readonly duration: number;
  /** The price that clients knew when they put themselves on the waiting list. */
  readonly waiting_prices?: Readonly<Record<string, number | null>>;
  /** The text about a renewal that they read then, if their last credit will pay. */
  readonly waiting_renewals?: Readonly<Record<string, string | undefined>>;
}

export const events = (context: Context): Collection<Event> => context.collection('event');

export const newEvent = (values: Partial<Event> & Pick<Event, 'date' | 'duration'>): Event => ({
  ...NEW_EVENT,
  ...values,
});

export const newBooking = (context: Context, client_id: string): Booking => ({
  ...NEW_BOOKING,
  id: context.service.store.nextId(),
  client_id,
});

/** For `sort`. */
export const byDate = (one: Pick<Event, 'date'>, other: Pick<Event, 'date'>) =>
  one.date < other.date ? -1 : one.date > other.date ? 1 : 0;

export const isBooked = (event: Event, clientId: string) =>
  event.bookings.some(({ client_id }) => client_id === clientId);

/** What a place costs. */
export const priceOf = (event: Pick<Event, 'is_class' | 'class_rate' | 'cost'>) =>
  event.is_class ? event.class_rate : event.cost;

export const isFree = ({ restrict_booking_opts }: Pick<Event, 'restrict_booking_opts'>) =>
  restrict_booking_opts === Rule.BOOKING_NO_PAYMENT_FREE;

/** What a spot costs unless the trainer charges something else: a class that is booked for free keeps its price. */
export const defaultPriceOf = (event: Event) => (isFree(event) ? 0 : priceOf(event));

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
