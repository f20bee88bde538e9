import { addSeconds } from 'date-fns';
import { EventConstants } from '../../src/app/core/constants/event.constants.ts';
import { TrainerConstants } from '../../src/app/core/constants/trainer.constants.ts';
import { sessionTemplates } from '../catalogue/templates.ts';
import { clientWriter } from '../clients/client-record.ts';
import { isVisible } from '../core/access.ts';
import type { Context } from '../core/context.ts';
import { dateOf, timeOf } from '../core/dates.ts';
import type { Collection, Stored } from '../core/store.ts';
import { omit } from '../core/values.ts';
import { clientMemberships, clientPackages } from '../packages/records.ts';
import { clientArea } from '../settings/client-area-record.ts';

/** One client's place in an event. */
export interface Booking {
  readonly id: string;
  readonly client_id: string;
  readonly client_package_id: string | null;
  readonly client_membership_id: string | null;
  readonly charged: number;
  readonly is_reconciled: 0 | 1;
  /** "attended", "missed", "cancelled", "rescheduled", or "" before anyone has said. */
  readonly attendance: string;
}

export interface Event {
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
  readonly restrict_booking_opts: string;
  readonly restrict_booking_package_ids: readonly string[];
  readonly restrict_booking_membership_ids: readonly string[];
  readonly cancelled: 0 | 1;
  readonly reconcile_status: '1' | '2';
  /** "" for a single event. */
  readonly repeat_type: string;
  readonly repeat_type_value: string;
  readonly repeat_on: string;
  readonly repeat_end: string | null;
  readonly repeat_unlimited: 0 | 1;
  readonly frequency: number;
  /** Ties the events of a series together. */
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
    restrict_booking_opts: 'none',
    restrict_booking_package_ids: [],
    restrict_booking_membership_ids: [],
    cancelled: 0,
    reconcile_status: '1',
    repeat_type: '',
    repeat_type_value: '',
    repeat_on: '',
    repeat_end: null,
    repeat_unlimited: 0,
    frequency: 1,
    series: null,
    notify_clients: 0,
    notify_clients_sms: 0,
    use_subscription: 0,
    notes: '',
    workout_plan: '',
    reconcile_private_notes: '',
    bookings: [],
    waiting_list: [],
    ...values,
  };
}

export const newBooking = (context: Context, client_id: string): Booking => ({
  id: context.service.store.nextId(),
  client_id,
  client_package_id: null,
  client_membership_id: null,
  charged: 0,
  is_reconciled: 0,
  attendance: '',
});

export const isBooked = (event: Event, clientId: string) =>
  event.bookings.some(({ client_id }) => client_id === clientId);

/** Turns stored events into what the app reads; made once for a whole list. */
export function eventWriter(context: Context): (event: Stored<Event>) => object {
  const writeClient = clientWriter(context);
  const { display_class_left_spaces, hide_schedule_rate } = clientArea(context);
  const may = (own: string, all: string, event: Event) =>
    context.isClient ? false : context.allowed(event.trainer_id === context.trainerId ? own : all);
  const hidesPrices = context.isClient
    ? hide_schedule_rate
    : context.staffId && context.allowed(TrainerConstants.CALENDAR_HIDE_BOOKING_PRICES_PERMISSION)
      ? 1
      : 0;

  const bookingOf = (booking: Booking) => {
    const client = context.clients.find(booking.client_id);
    if (!client) return [];
    const isKnown = isVisible(context, client);
    // To a client the others in a class are places taken, no more.
    if (!isKnown && context.isClient) return [];
    return [
      {
        ...booking,
        client_info: isKnown ? writeClient(client) : { id: client.id, first: 'Another client', last: '' },
        client_package_name: clientPackages(context).find(booking.client_package_id)?.package_name ?? '',
        client_membership_name:
          clientMemberships(context).find(booking.client_membership_id)?.membership_name ?? '',
      },
    ];
  };

  return (event) => {
    const { bookings, waiting_list, reconcile_private_notes } = event;
    const isUnlimited = event.class_max_number === EventConstants.UNLIMITED_VALUE;
    const start = dateOf(event.date);
    const self = context.clientId;
    return {
      ...omit(event, 'bookings', 'waiting_list', 'series', 'reconcile_private_notes'),
      cost: event.is_class ? event.class_rate : event.cost,
      session_template_name: sessionTemplates(context).find(event.session_type_id)?.name ?? '',
      in_waiting_list_count: waiting_list.length,
      disabled_edition: may(
        TrainerConstants.CALENDAR_OWN_EDIT_PERMISSION,
        TrainerConstants.CALENDAR_ALL_EDIT_PERMISSION,
        event,
      )
        ? 0
        : 1,
      reconcile_only_allowed: may(
        TrainerConstants.CALENDAR_OWN_RECONCILE_PERMISSION,
        TrainerConstants.CALENDAR_ALL_RECONCILE_PERMISSION,
        event,
      )
        ? 1
        : 0,
      calendar_hide_prices: hidesPrices,
      event_settings: {
        display_class_left_spaces,
        class_left_spaces: isUnlimited
          ? event.class_max_number
          : Math.max(0, event.class_max_number - bookings.length),
      },
      event_clients: bookings.flatMap(bookingOf),
      scheduler_event_f: { start_date: event.date, end_date: timeOf(addSeconds(start, event.duration)) },
      ...(self
        ? {
            is_booked: isBooked(event, self) ? 1 : 0,
            is_disallowed_to_took: 0,
            message_disallowed_to_took: '',
            client_waiting_list: { in: waiting_list.includes(self) ? 1 : 0, allowed: 1 },
          }
        : { reconcile_private_notes }),
    };
  };
}
