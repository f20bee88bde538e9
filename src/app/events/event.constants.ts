/*
 * Holds the request names, tab names and fixed values for events. `EventService` passes the
 * request names to its get, set and delete calls, which decide the direction, so one name can
 * serve several of them. `EventModel` extends this class, so the constants can also be reached
 * through the model. The request names are part of the contract with the server and can't be
 * changed here alone.
 */
import { UPCOMING_REQUEST } from './upcoming-request.ts';

export class EventConstants {
  /**
   * Both loads and saves a whole event: `getById` reads with it and `save` writes with it.
   */
  static readonly CODE = 'event';
  static readonly UPCOMING_REQUEST = UPCOMING_REQUEST;
  /**
   * Takes its trainers as one joined text, `trainers_ids` inside `get_params`, whereas the
   * upcoming request takes a `trainer_ids` array.
   */
  static readonly PAST_REQUEST = 'dashboard_events_past';
  /**
   * Returned in pages. `findBooking` goes through them until it finds the id or gets a page with
   * fewer than 20 rows.
   */
  static readonly CLIENT_BOOKING_REQUEST = 'clients_dashboard_events_upcoming';
  static readonly CLIENT_AVAILABLE_CLASSES_REQUEST = 'client_dashboard_classes_available';
  /**
   * The name alone doesn't limit this to past events: `getClientPastEvent` adds the mode "past".
   * It pages by offset and limit, so the second page starts at offset 20, not at page 2.
   */
  static readonly CLIENT_PAST_REQUEST = 'client_dashboard_events';
  static readonly ROSTER_BLOCKS_INTERACTION_REQUEST = 'roster_blocks_interaction';
  static readonly CANCEL_REQUEST = 'event_cancel';
  static readonly DELETE_RECURRING_REQUEST = 'delete_event_and_future_classes';
  static readonly CLIENTS_REQUEST = 'clients_event';
  static readonly CLIENTS_ATTENDANCE_REQUEST = 'get_event_clients_attendance';
  static readonly GET_BOOKING_RESTRICTIONS_REQUEST = 'booking_restrictions_data';
  static readonly GET_EVENT_SMS_BALANCE_REQUEST = 'event_sms_balance';
  static readonly GET_SERIE_CHECK_CLIENTS = 'serie_check_clients';
  static readonly GET_DOUBLE_EVENT = 'check_double';
  static readonly GET_EVENT_BOOKED_CLIENTS = 'event_booked_clients';
  /**
   * Sent with the clients whose bookings are to be cancelled, not with those who should remain.
   */
  static readonly SET_EVENT_BOOKED_CLIENTS = 'event_cancel_booking_clients';
  static readonly GET_SPECIFY_SERVICE_REQUEST = 'specify_service_to_deduct';
  static readonly SET_SPECIFY_SERVICE_REQUEST = 'save_subs';
  static readonly GET_WORKOUT_REQUEST = 'event_workouts';
  static readonly GET_WAITING_LIST_REQUEST = 'clients_for_waiting_list';
  static readonly GET_WAITING_LIST_FAILED_REQUEST = 'clients_for_waiting_list_failed';
  static readonly MANAGE_WAITING_LIST_REQUEST = 'manage_waiting_list';
  static readonly DELETE_WAITING_LIST_FAILED_REQUEST = 'remove_from_waiting_list_failed';
  static readonly GET_CHECKIN_REQUEST = 'clients_for_event_checkin';
  static readonly SET_CHECKIN_REQUEST = 'checkin_event_clients';
  static readonly GET_SUMMARY_REQUEST = 'summary';
  static readonly GET_CLIENT_SUMMARY_REQUEST = 'client_summary_total';
  static readonly GET_DASHBOARD_CHART_REQUEST = 'dashboard_charts';
  static readonly GET_STORE_SUMMARY_REQUEST = 'client_get_store_summary';
  static readonly GET_REMINDERS_REQUEST = 'reminders';
  /**
   * Saves and deletes a reminder. Loading uses the plural request above, even for a single one.
   */
  static readonly REMINDER_REQUEST = 'reminder';
  static readonly GET_EXISTS_RELATED_REQUEST = 'invoice_exists_related';
  static readonly GET_RECONCILE_DATA_REQUEST = 'reconcile_event_data';
  static readonly GET_UNRECONCILE_INFO_REQUEST = 'unreconcile_info';
  static readonly UNRECONCILE_CLIENT_REQUEST = 'unreconcile_event_client';
  static readonly RECONCILE_CLIENT_REQUEST = 'reconcile_event_client';
  static readonly GET_RECONCILE_FINISH_DATA_REQUEST = 'reconcile_finish_event_data';
  static readonly SET_RECONCILED_NOTES_REQUEST = 'reconciled_notes';
  static readonly FINISH_RECONCILE_REQUEST = 'finish_event_reconcile';
  static readonly UNRECONCILE_REQUEST = 'unreconcile_event';
  static readonly GET_TIME_SLOTS_BOOKING_REQUEST = 'get_slots_for_booking';
  static readonly GET_BOOKING_PERMISSION_REQUEST = 'get_booking_permissions';
  static readonly GET_RECURRING_BOOKING_PERMISSIONS_REQUEST = 'get_recurring_booking_permissions';
  static readonly REQUEST_SESSION_BOOKING_REQUEST = 'client_session_request';
  static readonly BOOK_SESSION_REQUEST = 'client_book_session';
  static readonly BOOK_CLASS_REQUEST = 'client_do_class_booking';
  static readonly BOOK_MULTI_CLASSES_REQUEST = 'multi_booking_pay';
  static readonly CANCEL_BOOKED_SESSION_REQUEST = 'client_cancel_booked_session';
  static readonly CANCELLATION_REQUEST = 'cancellation_request';
  static readonly GET_CANCELLATION_BOOKED_CLASS_REQUEST = 'client_booking_cancellation_data';
  static readonly CANCEL_BOOKED_CLASS_REQUEST = 'client_cancel_class_booking';
  static readonly JOIN_WAITING_LIST_REQUEST = 'client_join_waiting_list';
  static readonly LEAVE_WAITING_LIST_REQUEST = 'client_leave_waiting_list';

  static readonly DASBOARD_UPCOMING_TAB = 'upcoming';
  static readonly DASBOARD_PAST_TAB = 'past';
  static readonly DASBOARD_SUMMARY_TAB = 'summary';
  static readonly DASBOARD_REMINDERS_TAB = 'reminders';
  static readonly DASHBOARD_MY_BOOKING_TAB = 'my-booking';
  static readonly DASHBOARD_AVAILABLE_CLASSES_TAB = 'available-classes';
  static readonly FORM_DETAILS_TAB = 'detail';
  static readonly FORM_NOTES_TAB = 'notes';
  static readonly FORM_WORKOUT_TAB = 'workout';
  /**
   * The row's menu passes this as `defaultTab` when it opens "/event" for the waiting list.
   */
  static readonly FORM_WAITING_LIST_TAB = 'waiting_list';

  /**
   * A marker, not an amount, so check for it before calculating: with 3 clients booked, -1 - 3
   * would give -4 spaces left.
   */
  static readonly UNLIMITED_VALUE = -1;
  static readonly UNLIMITED_TITLE = 'unlimited';
  /**
   * A string, while an event's `reconcile_status` may also be a number, so a strict comparison
   * with the number 2 fails.
   */
  static readonly RECONCILE_STATUS = '2';
  /**
   * An event stores the key in `class_cancellation_policy_type` and the amount in
   * `class_cancellation_policy`: 24 with "hours" means 24 hours before the start. `as const` keeps
   * the keys as literal types.
   */
  static readonly CANCEL_POLICY_TYPES = [
    { key: 'minutes', label: 'minute(s)', singularLabel: 'minute' },
    { key: 'hours', label: 'hour(s)', singularLabel: 'hour' },
    { key: 'days', label: 'day(s)', singularLabel: 'day' },
  ] as const;
}
