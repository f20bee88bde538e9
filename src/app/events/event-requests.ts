import { BaseDataService } from '@core/data/base-data.service';
import type { ServerRecord } from '@core/data/reply';
import { TIME_PATTERN, format } from '@core/records/days';
import { toBit } from '@core/records/numbers';
import { EventConstants as Event } from './event.constants';
import type { EventModel } from './event.model';

const PAST_STEP = 20;

/** A session that a client asks for. `time` is written as "09:30am". */
export interface SessionRequest {
  readonly trainer_id: string;
  readonly description?: string;
  readonly duration: number;
  readonly date: string;
  readonly time: string;
  readonly location_id?: string | null;
  readonly session_type_id?: string | null;
}

/** With which package or membership a client pays for an event. */
export interface ServiceChoice {
  readonly use_package?: boolean;
  readonly client_package_id?: string | null;
  readonly use_membership?: boolean;
  readonly membership_owing_id?: string | null;
}

type Seen = Pick<EventModel, 'id' | 'date'>;

/** When the client believes that these classes start: one that has been moved since isn't booked without a word. */
export const datesSeen = (classes: readonly Seen[]): Readonly<Record<string, string>> =>
  Object.fromEntries(classes.map(({ id = '', date }) => [id, date]));

/** What the client has agreed to pay for each of them: nothing else is taken. */
export const pricesSeen = (
  classes: readonly { readonly id?: string; readonly cost: number }[],
): Readonly<Record<string, number>> => Object.fromEntries(classes.map(({ id = '', cost }) => [id, cost]));

/** What the business asks about its events, and how it changes them. */
abstract class EventRequests extends BaseDataService {
  // Lists and summaries
  readonly getUpcomingEvent = (page: number, trainer_ids?: readonly string[]) =>
    this.hapiGet(Event.UPCOMING_REQUEST, { page, ...(trainer_ids && { trainer_ids }) });
  readonly getPastEvent = (page: number, trainerIds?: readonly string[]) => {
    const get_params = trainerIds && { trainers_ids: trainerIds.join(', ').toLowerCase() };
    return this.hapiGet(Event.PAST_REQUEST, { page, ...(get_params && { get_params }) });
  };
  readonly getSummaryReport = () => this.hapiGet(Event.GET_SUMMARY_REQUEST);
  readonly getDashboardChart = () => this.hapiGet(Event.GET_DASHBOARD_CHART_REQUEST);
  readonly getReminders = (page: number) => this.hapiGet(Event.GET_REMINDERS_REQUEST, { page });
  readonly saveReminder = (reminder: object) => this.hapiSet(Event.REMINDER_REQUEST, reminder);
  readonly deleteReminder = (id: string) => this.hapiDelete(Event.REMINDER_REQUEST, id);

  // One event
  readonly getById = (event_id: string) => this.hapiGet(Event.CODE, { get_params: { event_id } });
  readonly save = (event: object) => this.hapiSet(Event.CODE, event);
  readonly deleteEvent = (id: string) => this.hapiDelete(Event.CODE, id);
  readonly deleteRecurring = (eid: string) => this.hapiSet(Event.DELETE_RECURRING_REQUEST, { eid });
  /** Cancels the event, or brings a cancelled one back. */
  readonly cancel = (event_id: string, isBack: boolean, fields: ServerRecord = {}) =>
    this.hapiSet(Event.CANCEL_REQUEST, { event_id, uncancel: toBit(isBack), ...fields });
  /** Whether the trainer is free then. */
  readonly getRosterBlocksInteraction = (date: string, time: string, trainer_id: string) =>
    this.hapiGet(Event.ROSTER_BLOCKS_INTERACTION_REQUEST, { date, time, trainer_id });
  readonly getSerieCheckClients = (fields: ServerRecord) =>
    this.hapiGet(Event.GET_SERIE_CHECK_CLIENTS, fields);
  readonly getDoubleEvent = (fields: ServerRecord) => this.hapiGet(Event.GET_DOUBLE_EVENT, fields);
  readonly getInvoiceExists = (id: string) =>
    this.hapiGet(Event.GET_EXISTS_RELATED_REQUEST, { id, mode: 'event' });
  /** How clients may book an event or a template: `BookingRestrictions`. */
  readonly getBookingRestrictions = (fields: ServerRecord) =>
    this.hapiGet(Event.GET_BOOKING_RESTRICTIONS_REQUEST, fields);
  readonly getEventSmsBalance = () => this.hapiGet(Event.GET_EVENT_SMS_BALANCE_REQUEST);
  readonly getWorkout = (event_id: string) => this.hapiGet(Event.GET_WORKOUT_REQUEST, { event_id });

  // Its clients
  readonly getBookedClients = (event_id: string) =>
    this.hapiGet(Event.GET_EVENT_BOOKED_CLIENTS, { event_id });
  /**
   * Takes clients off, and off the invoices that bill the event too if that was asked for. Those who come in their place,
   * `newIds`, go before those who wait.
   */
  readonly setBookedClients = (
    clients_ids: readonly string[],
    event_id: string,
    notify: unknown,
    refund_clients_ids: readonly string[],
    { newIds, isInvoiceUpdated }: { readonly newIds: readonly string[]; readonly isInvoiceUpdated: boolean },
  ) =>
    this.hapiSet(Event.SET_EVENT_BOOKED_CLIENTS, {
      clients_ids,
      event_id,
      notify,
      refund_clients_ids,
      ...(newIds.length > 0 && { new_clients_ids: newIds }),
      ...(isInvoiceUpdated && { update_invoices: 1 }),
    });
  readonly setClientsEvent = (client_ids: readonly string[], event_id: string) =>
    this.hapiSet(Event.CLIENTS_REQUEST, { client_ids, event_id });
  /** With which packages and memberships the clients could pay for it. */
  readonly getSpecifyServiceToDeduct = (
    { id, is_class, date }: Pick<EventModel, 'id' | 'is_class' | 'date'>,
    clients_ids: readonly string[],
  ) =>
    this.hapiGet(Event.GET_SPECIFY_SERVICE_REQUEST, {
      event_id: id,
      clients_ids,
      eventtype: is_class ? 'class' : 'session',
      event_date: date,
    });
  /** Takes the choices by client. */
  readonly saveSpecifyServiceToDeduct = (
    event_id: string,
    choices: Readonly<Record<string, ServiceChoice>>,
  ) => {
    const subs = Object.entries(choices).map(([client, choice]) => [
      client,
      {
        client_package_id: (choice.use_package && choice.client_package_id) || 0,
        membership_owing_id: (choice.use_membership && choice.membership_owing_id) || 0,
      },
    ]);
    return this.hapiSet(Event.SET_SPECIFY_SERVICE_REQUEST, { event_id, subs: Object.fromEntries(subs) });
  };

  // Waiting list
  readonly getWaitingList = (event_id: string) => this.hapiGet(Event.GET_WAITING_LIST_REQUEST, { event_id });
  /** Who couldn't be booked by themselves when a spot was free. */
  readonly getWaitingListFailed = (event_id: string) =>
    this.hapiGet(Event.GET_WAITING_LIST_FAILED_REQUEST, { event_id });
  readonly manageWaitingList = (fields: ServerRecord) =>
    this.hapiSet(Event.MANAGE_WAITING_LIST_REQUEST, fields);
  readonly deleteWaitingListFailed = (event_id: string, client_id: string) =>
    this.hapiDelete(Event.DELETE_WAITING_LIST_FAILED_REQUEST, { event_id, client_id });

  // Check-in and reconciliation
  readonly getClientsEventCheckIn = (checkin_event_id: string) =>
    this.hapiGet(Event.GET_CHECKIN_REQUEST, { checkin_event_id });
  readonly saveClientsEventCheckIn = (checkin_clients_data: readonly object[]) =>
    this.hapiSet(Event.SET_CHECKIN_REQUEST, { checkin_clients_data });
  readonly getClientsAttendance = (event_id: string) =>
    this.hapiGet(Event.CLIENTS_ATTENDANCE_REQUEST, { event_id });
  readonly getReconcileData = (event_id: string) =>
    this.hapiGet(Event.GET_RECONCILE_DATA_REQUEST, { event_id });
  /** What taking a reconciliation back would reverse. */
  readonly getUnreconcileInfo = (event_id: string) =>
    this.hapiGet(Event.GET_UNRECONCILE_INFO_REQUEST, { event_id });
  readonly unreconcileClient = (event_client_id: string) =>
    this.hapiSet(Event.UNRECONCILE_CLIENT_REQUEST, { event_client_id });
  readonly reconcileClient = (fields: ServerRecord) => this.hapiSet(Event.RECONCILE_CLIENT_REQUEST, fields);
  readonly getFinishReconcileData = (event_id: string) =>
    this.hapiGet(Event.GET_RECONCILE_FINISH_DATA_REQUEST, { event_id });
  readonly finishReconcile = (event_id: string) => this.hapiSet(Event.FINISH_RECONCILE_REQUEST, { event_id });
  readonly saveReconciledNotes = (event_id: string, notes: string, reconcile_private_notes: string) =>
    this.hapiSet(Event.SET_RECONCILED_NOTES_REQUEST, { event_id, notes, reconcile_private_notes });
  readonly unreconcile = (event_id: string) => this.hapiSet(Event.UNRECONCILE_REQUEST, { event_id });
}

/** What clients ask about the business's events, and how they book them. */
export abstract class BookingRequests extends EventRequests {
  readonly getClientBookingEvent = (fields: ServerRecord) =>
    this.hapiGet(Event.CLIENT_BOOKING_REQUEST, fields);
  readonly getClientAvailableClasses = (fields: ServerRecord) =>
    this.hapiGet(Event.CLIENT_AVAILABLE_CLASSES_REQUEST, fields);
  readonly getClientPastEvent = (offset: number) =>
    this.hapiGet(Event.CLIENT_PAST_REQUEST, { mode: 'past', limit: PAST_STEP, offset });
  readonly getClientSummaryReport = () => this.hapiGet(Event.GET_CLIENT_SUMMARY_REQUEST);
  readonly getDashboardStore = () => this.hapiGet(Event.GET_STORE_SUMMARY_REQUEST);
  readonly getTimeSlotsBooking = (date: string, trainer_id: string) =>
    this.hapiGet(Event.GET_TIME_SLOTS_BOOKING_REQUEST, { date, trainer_id });

  /** What the client may book, and how it can be paid. */
  readonly getBookingPermission = (fields: ServerRecord) =>
    this.hapiGet(Event.GET_BOOKING_PERMISSION_REQUEST, fields);
  readonly getRecurringBookingPermissions = (class_id: string) =>
    this.hapiGet(Event.GET_RECURRING_BOOKING_PERMISSIONS_REQUEST, { class_id });
  readonly bookClass = (fields: ServerRecord) => this.hapiSet(Event.BOOK_CLASS_REQUEST, fields);
  readonly bookMultiClasses = (classes: readonly (Seen & { readonly cost: number })[], isForced: boolean) =>
    this.hapiSet(Event.BOOK_MULTI_CLASSES_REQUEST, {
      classes_ids: classes.map(({ id }) => id).join(','),
      dates_seen: datesSeen(classes),
      prices_seen: pricesSeen(classes),
      ...(isForced && { force_book: isForced }),
    });
  readonly bookSession = (fields: ServerRecord) => this.hapiSet(Event.BOOK_SESSION_REQUEST, fields);
  readonly sendRequestSession = ({ time, ...session }: SessionRequest) =>
    this.hapiSet(Event.REQUEST_SESSION_BOOKING_REQUEST, {
      request: { ...session, time: format(TIME_PATTERN, time, 'hh:mma') },
    });

  readonly cancelBookedSession = (event_id: string, session_cancellation_reason?: string) =>
    this.hapiSet(Event.CANCEL_BOOKED_SESSION_REQUEST, { event_id, session_cancellation_reason });
  readonly requestCancelBookedEvent = (event_id: string, reason?: string) =>
    this.hapiSet(Event.CANCELLATION_REQUEST, { event_id, reason });
}
