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
/** Further ahead nobody has booked; a service that always answers with the same ones would be asked for ever. */
const MOST_PAGES = 50;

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

/**
 * The sessions and classes of the business: their requests, and by one name each the flows that several pages open, which
 * stand in `EventChanges` and `ClassBooking`.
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

  /** The event as it is by now. Nothing when it has been deleted since, which the user is told unless they know. */
  async find(id: string, isKnown = false): Promise<EventModel | null> {
    const reply = await lastValueFrom(this.getById(id), { defaultValue: null });
    const event = payloadOf<Readonly<Record<string, object | undefined>>>(reply)[id];
    if (event) return new EventModel(event);
    if (!isKnown) this.toast.danger('This event is no longer there');
    this.state.markEventsChanged();
    return null;
  }

  /** What the signed-in client has booked, as it is by now. It rejects once somebody has given that back. */
  async findBooking(id: string): Promise<EventModel> {
    for (let page = 1; page <= MOST_PAGES; page += 1) {
      const rows = rowsOf<EventModel>(await lastValueFrom(this.getClientBookingEvent({ page })));
      const found = rows.find((event) => event.id === id);
      if (found) return new EventModel(found);
      if (rows.length < PAGE_SIZE) break;
    }
    throw new RefusedRead('You are no longer booked here');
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
  /** One of them as it is by now; nothing where the service only tells of the next ones. */
  readonly findReminder = async (id: string) => {
    const reply = await lastValueFrom(this.hapiGet(Event.GET_REMINDERS_REQUEST, { page: 1, id }));
    return rowsOf<{ readonly id?: string }>(reply).find((reminder) => reminder.id === id);
  };
  readonly saveReminder = (reminder: object) => this.hapiSet(Event.REMINDER_REQUEST, reminder);
  readonly deleteReminder = (id: string) => this.hapiDelete(Event.REMINDER_REQUEST, id);

  // One event
  readonly getById = (event_id: string) => this.hapiGet(Event.CODE, { get_params: { event_id } });
  readonly save = (event: object) => this.hapiSet(Event.CODE, event);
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
  /** What taking a reconciliation back would reverse, for everybody or one client. */
  readonly getUnreconcileInfo = (event_id: string, event_client_id?: string) =>
    this.hapiGet(Event.GET_UNRECONCILE_INFO_REQUEST, { event_id, event_client_id });
  readonly unreconcileClient = (event_client_id: string) =>
    this.hapiSet(Event.UNRECONCILE_CLIENT_REQUEST, { event_client_id });
  readonly reconcileClient = (fields: ServerRecord) => this.hapiSet(Event.RECONCILE_CLIENT_REQUEST, fields);
  readonly getFinishReconcileData = (event_id: string) =>
    this.hapiGet(Event.GET_RECONCILE_FINISH_DATA_REQUEST, { event_id });
  /** `payers` says for each place what pays for it, where that isn't clear. */
  readonly finishReconcile = (event_id: string, payers: ServerRecord = {}) =>
    this.hapiSet(Event.FINISH_RECONCILE_REQUEST, { event_id, payers });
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
  /** `seen` is what the client has read of each. */
  readonly bookMultiClasses = (
    { ids, seen }: { readonly ids: readonly string[]; readonly seen: object },
    answers: ServerRecord,
  ) => this.hapiSet(Event.BOOK_MULTI_CLASSES_REQUEST, { classes_ids: ids.join(','), seen, ...answers });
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
