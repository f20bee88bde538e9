import { ClientSettingsConstants as Rule } from '../../src/app/core/constants/client-settings.constants.ts';
import { EventConstants } from '../../src/app/events/event.constants.ts';
import { UNRESTRICTED } from '../catalogue/restriction.ts';
import { templateLabel } from '../catalogue/templates.ts';
import type { Context } from '../core/context.ts';
import { timeOf } from '../core/dates.ts';
import type { Collection } from '../core/store.ts';
import { flag } from '../core/values.ts';
import type { Renewal } from '../packages/renewal.ts';

// The types of events and bookings derive from their default values.

/** What a booking has cost: a credit, or money. */
const UNSETTLED = {
  /** The package or membership whose credit was used. */
  client_package_id: null as string | null,
  client_membership_id: null as string | null,
  charged: 0,
  /** The charge in the ledger. */
  charge_id: null as string | null,
};
export type Settlement = Readonly<typeof UNSETTLED>;

const NEW_BOOKING = {
  ...UNSETTLED,
  /**
   * The client booked online. `booked_paid` is how it was paid then: "online" is a payment for this booking
   * alone.
   */
  is_booked: flag(0),
  booked_paid: '' as '' | 'online' | 'in_credit',
  /** Marked at check-in: "attended", "missed" or "". */
  checkin: '',
  is_reconciled: flag(0),
  /** The settlement before reconciling, which undoing restores. */
  before: null as Settlement | null,
  /** "attended", "missed", "cancelled", "rescheduled", or "" if not set yet. */
  attendance: '',
};

export interface Booking extends Readonly<typeof NEW_BOOKING> {
  readonly id: string;
  readonly client_id: string;
  /** "yyyy-MM-dd HH:mm:ss". Older bookings lack it. */
  readonly booked_on?: string;
  /** The price before the event was cancelled, which applies again if it is reinstated. */
  readonly suspended_cost?: number;
  /** The event's price when the client booked online, if it has changed since. This client doesn't pay more. */
  readonly agreed_price?: number;
  /** How many seconds before the start the client could cancel when booking online. */
  readonly agreed_cancellation?: number;
  /** When the client was last emailed about it. */
  readonly mailed?: string;
  /** When the client was last sent a text message about it. */
  readonly texted?: string;
  /** The trainer has decided that no package or membership pays for it. */
  readonly is_without_credit?: true | undefined;
  /** The client whose credit paid for it has been removed. */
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
  /** The id of the event's series, which has its schedule. */
  series: null as string | null,
  /** The event's date in that schedule. It differs from `date` if the event was moved alone; "" means the same. */
  series_date: '',
  notify_clients: flag(0),
  notify_clients_sms: flag(0),
  use_subscription: flag(0),
  notes: '',
  workout_plan: '',
  reconcile_private_notes: '',
  bookings: [] as readonly Booking[],
  /** Client ids, longest waiting first. */
  waiting_list: [] as readonly string[],
  /** Clients who lost their turn, e.g. because they had no way to pay. */
  waiting_failed: [] as readonly string[],
  /** A cancelled event that is still in the list of past ones. */
  show_canceled_in_dashboard: flag(0),
};

/** What a client knew when joining a waiting list. They aren't asked again before they get a spot. */
export interface WaitingTerms {
  /** When and where the class took place then. */
  readonly slot: string;
  /** The most that the client agreed to pay. Undefined if staff added the client. */
  readonly price?: number;
  /** The name of the package or membership that was to pay. */
  readonly credit?: string;
  /** The renewal that the client's last credit was to cause. */
  readonly renewal?: Renewal;
  /** The client knows that they missed a spot because of another booking. */
  readonly has_missed?: true;
}

export interface Event extends Readonly<typeof NEW_EVENT> {
  /** "yyyy-MM-dd HH:mm:ss" */
  readonly date: string;
  /** In seconds. */
  readonly duration: number;
  /** What the clients owed when the event was last cancelled, by account. */
  readonly suspended_debts?: Readonly<Record<string, number>>;
  /** Whether the event was last cancelled alone, not with others of its series. */
  readonly is_cancelled_alone?: boolean;
  /** By client id. */
  readonly waiting_terms?: Readonly<Record<string, WaitingTerms>>;
  /** The bookings that were removed and refunded, until their client is booked again. */
  readonly former_bookings?: readonly Booking[];
}

export const events = (context: Context): Collection<Event> => context.collection('event');

export const newEvent = (values: Partial<Event> & Pick<Event, 'date' | 'duration'>): Event => ({
  ...NEW_EVENT,
  ...values,
});

/** A client's former booking, if any, keeps its id, as invoices refer to it, and the time when it was made. */
export const newBooking = (context: Context, client_id: string, former: readonly Booking[] = []): Booking => {
  const { id, booked_on } = former.find((booking) => booking.client_id === client_id) ?? {
    id: context.service.store.nextId(),
    booked_on: timeOf(context.now),
  };
  return { ...NEW_BOOKING, id, client_id, ...(booked_on && { booked_on }) };
};

export const byDate = (one: Pick<Event, 'date'>, other: Pick<Event, 'date'>) =>
  one.date < other.date ? -1 : one.date > other.date ? 1 : 0;

/** An empty list means every trainer, and "0" events without a trainer. */
export function ofTrainers(ids: readonly string[]): (event: Pick<Event, 'trainer_id'>) => boolean {
  const chosen = new Set(ids);
  return ({ trainer_id }) => chosen.size === 0 || chosen.has(trainer_id ?? '0');
}

export const idsIn = ({ bookings }: Pick<Event, 'bookings'>): string[] =>
  bookings.map(({ client_id }) => client_id);

export const isBooked = (event: Event, clientId: string) =>
  event.bookings.some(({ client_id }) => client_id === clientId);

export const slotOf = ({ date, location_id }: Event) => `${date} ${location_id}`;

/** False if the class has moved since the client joined. They can join again then, and keep their turn. */
export const isWaiting = (event: Event, clientId: string) =>
  event.waiting_list.includes(clientId) &&
  (event.waiting_terms?.[clientId]?.slot ?? slotOf(event)) === slotOf(event);

/** Adds clients to the end of the waiting list. Clients already on it keep their turn, and only get the new terms. */
export const waitingWith = (
  event: Event,
  clientIds: readonly string[],
  terms?: Omit<WaitingTerms, 'slot'>,
): Pick<Event, 'waiting_list' | 'waiting_terms'> => ({
  waiting_list: [...new Set([...event.waiting_list, ...clientIds])],
  waiting_terms: {
    ...event.waiting_terms,
    ...Object.fromEntries(clientIds.map((id) => [id, { ...terms, slot: slotOf(event) }])),
  },
});

export const wordOf = ({ is_class }: Pick<Event, 'is_class'>) => (is_class ? 'class' : 'session');

/** The event's name outside the calendar. */
export const titleOf = (context: Context, event: Event) =>
  event.is_class
    ? event.description || 'Class'
    : templateLabel(context, event.session_type_id)?.name || 'Session';

export const priceOf = (event: Pick<Event, 'is_class' | 'class_rate' | 'cost'>) =>
  event.is_class ? event.class_rate : event.cost;

export const isFree = ({ restrict_booking_opts }: Pick<Event, 'restrict_booking_opts'>) =>
  restrict_booking_opts === Rule.BOOKING_NO_PAYMENT_FREE;

/**
 * The price of a booking unless the trainer changes it: 0 if booking is free, even if the event has a price.
 */
export const defaultPriceOf = (event: Event) => (isFree(event) ? 0 : priceOf(event));

/** The price of a booking that isn't paid yet: no more than the client agreed to. */
export const openPriceOf = (event: Event, { agreed_price = Infinity }: Booking) =>
  Math.min(defaultPriceOf(event), agreed_price);

/** Whether the business has finished reconciling it. */
export const isFinished = ({ reconcile_status }: Pick<Event, 'reconcile_status'>) =>
  reconcile_status === EventConstants.RECONCILE_STATUS;

/** If a client joins a finished event, it is open again until that client is reconciled or removed. */
export const isReconciled = (event: Pick<Event, 'reconcile_status' | 'bookings'>) =>
  isFinished(event) && event.bookings.every(({ is_reconciled }) => is_reconciled);

/** Infinite for a session, and for a class without a limit. */
export const spotsIn = ({ is_class, class_max_number }: Pick<Event, 'is_class' | 'class_max_number'>) =>
  is_class && class_max_number !== EventConstants.UNLIMITED_VALUE ? class_max_number : Infinity;

export const spotsLeft = (event: Event) => Math.max(0, spotsIn(event) - event.bookings.length);
