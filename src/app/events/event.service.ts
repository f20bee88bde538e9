import { Injectable, inject } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { BaseDataService } from '@core/data/base-data.service';
import { RefusedRead, payloadOf, rowsOf } from '@core/data/read-reply';
import type { ServerRecord } from '@core/data/reply';
import { TIME_PATTERN, format } from '@core/records/days';
import { ClassBooking } from './booking/class-booking';
import { EventChanges } from './event-changes.service';
import { EventConstants as Event } from './event.constants';
import { EventModel } from './event.model';

const PAGE_SIZE = 20;
/** More pages than any client has bookings. Prevents an endless loop if a service always returns the same page. */
const MAX_PAGES = 50;

/** A session that a client requests. `time` looks like "09:30am". */
export interface SessionRequest {
  readonly trainer_id: string;
  readonly description?: string;
  readonly duration: number;
  readonly date: string;
  readonly time: string;
  readonly location_id?: string | null;
  readonly session_type_id?: string | null;
}

/** The package or membership with which a client pays for an event. */
export interface ServiceChoice {
  readonly use_package?: boolean;
  readonly client_package_id?: string | null;
  readonly use_membership?: boolean;
  readonly membership_owing_id?: string | null;
}

/**
 * Requests for sessions and classes. The flows that several pages use are in `EventChanges` and
 * `ClassBooking`, and can be called here too.
 */
@Injectable({ providedIn: 'root' })
export class EventService extends BaseDataService {
  readonly #changes = inject(EventChanges);
  readonly #classes = inject(ClassBooking);

  readonly openCancelConfirm = this.#changes.openCancelConfirm;
  readonly openDeleteConfirm = this.#changes.openDeleteConfirm;
  readonly getBookingPermission = this.#classes.getBookingPermission;
  readonly onBookingClass = this.#classes.onBookingClass;
  readonly onCancelClass = this.#classes.onCancelClass;
  readonly onJoinWaitingList = this.#classes.onJoinWaitingList;
  readonly onLeaveWaitingList = this.#classes.onLeaveWaitingList;

  /**
   * Loads the latest version of an event. Null if it was deleted: the user is told, unless they already know.
   */
  async find(id: string, isKnown = false): Promise<EventModel | null> {
    const reply = await lastValueFrom(this.getById(id), { defaultValue: null });
    const event = payloadOf<Readonly<Record<string, object | undefined>>>(reply)[id];
    if (event) return new EventModel(event);
    if (!isKnown) this.toast.danger('This event no longer exists');
    this.state.markEventsChanged();
    return null;
  }

  /** Loads the latest version of the signed-in client's booking. Rejects if it no longer exists. */
  async findBooking(id: string): Promise<EventModel> {
    for (let page = 1; page <= MAX_PAGES; page += 1) {
      const rows = rowsOf<EventModel>(await lastValueFrom(this.getClientBookingEvent({ page })));
      const found = rows.find((event) => event.id === id);
      if (found) return new EventModel(found);
      if (rows.length < PAGE_SIZE) break;
    }
    throw new RefusedRead('You no longer have this booking');
  }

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
  /** Loads the latest version of a reminder. Undefined if the service only returns upcoming ones. */
  readonly findReminder = async (id: string) => {
    const reply = await lastValueFrom(this.hapiGet(Event.GET_REMINDERS_REQUEST, { page: 1, id }));
    return rowsOf<{ readonly id?: string }>(reply).find((reminder) => reminder.id === id);
  };
  readonly saveReminder = (reminder: object) => this.hapiSet(Event.REMINDER_REQUEST, reminder);
  readonly deleteReminder = (id: string) => this.hapiDelete(Event.REMINDER_REQUEST, id);

  // One event
  readonly getById = (event_id: string) => this.hapiGet(Event.CODE, { get_params: { event_id } });
  readonly save = (event: object) => this.hapiSet(Event.CODE, event);
  /** Whether the trainer is available for an event with this start and duration in minutes. */
  readonly getRosterBlocksInteraction = (start: string, duration_mins: number, trainer_id: string) =>
    this.hapiGet(Event.ROSTER_BLOCKS_INTERACTION_REQUEST, {
      date: start,
      time: start,
      duration_mins,
      trainer_id,
    });
  readonly getSerieCheckClients = (fields: ServerRecord) =>
    this.hapiGet(Event.GET_SERIE_CHECK_CLIENTS, fields);
  readonly getDoubleEvent = (fields: ServerRecord) => this.hapiGet(Event.GET_DOUBLE_EVENT, fields);
  readonly getInvoiceExists = (id: string) =>
    this.hapiGet(Event.GET_EXISTS_RELATED_REQUEST, { id, mode: 'event' });
  /** Loads the `BookingRestrictions` of an event or a template. */
  readonly getBookingRestrictions = (fields: ServerRecord) =>
    this.hapiGet(Event.GET_BOOKING_RESTRICTIONS_REQUEST, fields);
  readonly getEventSmsBalance = () => this.hapiGet(Event.GET_EVENT_SMS_BALANCE_REQUEST);
  readonly getWorkout = (event_id: string) => this.hapiGet(Event.GET_WORKOUT_REQUEST, { event_id });

  // The clients of an event
  readonly getBookedClients = (event_id: string) =>
    this.hapiGet(Event.GET_EVENT_BOOKED_CLIENTS, { event_id });
  /**
   * Cancels clients' bookings, including on invoices if requested. The spots stay free until the event is saved.
   */
  readonly setBookedClients = (
    clients_ids: readonly string[],
    event_id: string,
    notify: unknown,
    refund_clients_ids: readonly string[],
    isInvoiceUpdated: boolean,
  ) =>
    this.hapiSet(Event.SET_EVENT_BOOKED_CLIENTS, {
      clients_ids,
      event_id,
      notify,
      refund_clients_ids,
      ...(isInvoiceUpdated && { update_invoices: 1 }),
    });
  readonly setClientsEvent = (client_ids: readonly string[], event_id: string, answers: ServerRecord) =>
    this.hapiSet(Event.CLIENTS_REQUEST, { client_ids, event_id, ...answers });
  /** Loads the packages and memberships with which clients could pay for an event. */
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
  /** `choices` has the client ids as keys. */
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
  /** Clients who missed a free spot because they couldn't be booked automatically. */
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
  /** Loads what undoing would reverse, for all clients or for one. */
  readonly getUnreconcileInfo = (event_id: string, event_client_id?: string) =>
    this.hapiGet(Event.GET_UNRECONCILE_INFO_REQUEST, { event_id, event_client_id });
  readonly unreconcileClient = (event_client_id: string) =>
    this.hapiSet(Event.UNRECONCILE_CLIENT_REQUEST, { event_client_id });
  readonly reconcileClient = (fields: ServerRecord) => this.hapiSet(Event.RECONCILE_CLIENT_REQUEST, fields);
  readonly getFinishReconcileData = (event_id: string) =>
    this.hapiGet(Event.GET_RECONCILE_FINISH_DATA_REQUEST, { event_id });
  /** `payers` says what pays for each booking, where that isn't clear. */
  readonly finishReconcile = (
    event_id: string,
    open: { readonly not_finished: number; readonly payers?: ServerRecord },
  ) => this.hapiSet(Event.FINISH_RECONCILE_REQUEST, { event_id, ...open });
  readonly saveReconciledNotes = (event_id: string, notes: string, reconcile_private_notes: string) =>
    this.hapiSet(Event.SET_RECONCILED_NOTES_REQUEST, { event_id, notes, reconcile_private_notes });

  // What clients see and book
  readonly getClientBookingEvent = (fields: ServerRecord) =>
    this.hapiGet(Event.CLIENT_BOOKING_REQUEST, fields);
  readonly getClientAvailableClasses = (fields: ServerRecord) =>
    this.hapiGet(Event.CLIENT_AVAILABLE_CLASSES_REQUEST, fields);
  readonly getClientPastEvent = (offset: number) =>
    this.hapiGet(Event.CLIENT_PAST_REQUEST, { mode: 'past', limit: PAGE_SIZE, offset });
  readonly getClientSummaryReport = () => this.hapiGet(Event.GET_CLIENT_SUMMARY_REQUEST);
  readonly getDashboardStore = () => this.hapiGet(Event.GET_STORE_SUMMARY_REQUEST);
  readonly getTimeSlotsBooking = (date: string, trainer_id: string) =>
    this.hapiGet(Event.GET_TIME_SLOTS_BOOKING_REQUEST, { date, trainer_id });

  readonly getRecurringBookingPermissions = (class_id: string) =>
    this.hapiGet(Event.GET_RECURRING_BOOKING_PERMISSIONS_REQUEST, { class_id });
  /** `seen` has the notices that the client has read for each class. */
  readonly bookMultiClasses = (
    { ids, seen }: { readonly ids: readonly string[]; readonly seen: object },
    answers: ServerRecord,
  ) => this.hapiSet(Event.BOOK_MULTI_CLASSES_REQUEST, { classes_ids: ids.join(','), seen, ...answers });
  readonly bookSession = (fields: ServerRecord) => this.hapiSet(Event.BOOK_SESSION_REQUEST, fields);
  readonly sendRequestSession = ({ time, ...session }: SessionRequest) =>
    this.hapiSet(Event.REQUEST_SESSION_BOOKING_REQUEST, {
      request: { ...session, time: format(TIME_PATTERN, time, 'hh:mma') },
    });

  readonly cancelBookedSession = ({ id, date }: EventModel, session_cancellation_reason?: string) =>
    this.hapiSet(Event.CANCEL_BOOKED_SESSION_REQUEST, { event_id: id, date, session_cancellation_reason });
  readonly requestCancelBookedEvent = ({ id, date }: EventModel, reason?: string) =>
    this.hapiSet(Event.CANCELLATION_REQUEST, { event_id: id, date, reason });
}
