import { ClientSettingsConstants as Modes } from '../../src/app/core/constants/client-settings.constants.ts';
import type { Context } from '../core/context.ts';

export const CLIENT_AREA_FLAGS = {
  disabled: 0,
  enable_session_booking: 1,
  enable_class_booking: 1,
  mywebsite_show_clients_store: 1,
  hide_homepage_session_booking: 0,
  hide_homepage_class_booking: 0,
  hide_homepage_store: 0,
  hide_calendar: 0,
  hide_sessions: 0,
  hide_classes: 0,
  hide_workout: 0,
  hide_nutrition: 0,
  hide_assessments: 0,
  hide_payments: 0,
  hide_charges_payments: 0,
  hide_shared: 0,
  hide_store: 0,
  hide_class_schedule: 0,
  hide_schedule_rate: 0,
  hide_online_store_purchases: 0,
  show_calendar_on_homepage: 1,
  disallow_clients_signup: 0,
  clients_reactivate: 0,
  disallow_clients_custom_pay: 0,
  disallow_clients_adding_family_members: 0,
  client_self_signup_send_email: 1,
  send_receipt_after_online_payments: 1,
  display_class_left_spaces: 1,
  disable_waiting_list: 0,
  disallow_clients_join_to_waiting_list_without_credits: 0,
  book_multiple_classes: 1,
  allow_clients_book_without_approval: 0,
  allow_clients_cancel_without_approval: 1,
  disable_session_request: 0,
  allow_clients_book_only_my_session_templates: 0,
  use_client_default_session_cost: 0,
  allow_clients_choose_location: 1,
  client_allow_blocked_requests: 0,
  quests_enabled: 0,
  force_client_fill_questions: 0,
};

export const CLIENT_AREA_VALUES = {
  website_custom_url: '' as string | null,
  redirect_after_signup: 'Dashboard',
  redirect_after_login: 'Dashboard',
  client_area_homepage_text: '',
  custom_book_class_text: '',
  client_submits_session_request: 'owner',
  signup_class_pay_options: Modes.BOOKING_OPTIONAL_PAYMENT as string,
  signup_session_pay_options: Modes.BOOKING_OPTIONAL_PAYMENT as string,
  restrict_booking_before_hours: 0,
  restrict_clients_booking_period_count: 0,
  restrict_clients_booking_period: '',
  restrict_sessions_booking_before_hours: 0,
  restrict_clients_sessions_booking_period_count: 0,
  restrict_clients_sessions_booking_period: '',
  session_cancellation_policy: 24,
  hourly_session_rate: 0,
  session_default_minutes: 60,
  default_category_id: '',
  default_location_id: '',
  client_allow_blocked_requests_max_count: 0,
  timeslots_increment: 30,
  membership_enforce_start_date: '',
  membership_enforce_day_of_month: '',
  membership_enforce_fixed_start_date: '',
  clientpay_onceoff_allowed: '',
  terms_conditions_message: '',
  terms_conditions_options: null as readonly string[] | null,
};

/** What holds until the business changes it. */
export const CLIENT_AREA = { ...CLIENT_AREA_FLAGS, ...CLIENT_AREA_VALUES };

/** The client form: its questions, and what else it asks for. */
const CLIENT_FORM = {
  questions: '[]',
  /** "" when no signature is asked for. */
  signature_label: '',
  communication_preferences: 0 as 0 | 1,
};

export const clientArea = (context: Context) => context.setting('client_area', CLIENT_AREA);
export const clientForm = (context: Context) => context.setting('client_form', CLIENT_FORM);

export const takesNewClients = (context: Context): boolean => {
  const { disabled, disallow_clients_signup } = clientArea(context);
  return !disabled && !disallow_clients_signup;
};

/** Whether the store is closed to the signed-in client for being no more than a lead. */
export const isLeadLockedOut = (context: Context): boolean =>
  Boolean(clientArea(context).hide_online_store_purchases) &&
  context.clients.find(context.clientId)?.status === 'lead';

/** Whether the signed-in client can buy in the store. The money of a family is its main account's. */
export function hasStore(context: Context): boolean {
  const { hide_store, mywebsite_show_clients_store } = clientArea(context);
  const { parent_family_account_id: parent } = context.clients.get(context.clientId ?? '');
  return !hide_store && Boolean(mywebsite_show_clients_store) && !parent && !isLeadLockedOut(context);
}

const PAY_MODES = {
  [Modes.BOOKING_OPTIONAL_PAYMENT]: 'Allow booking, payment is optional',
  [Modes.BOOKING_FORCE_PAYMENT]: 'Require payment',
  [Modes.BOOKING_FORCE_PAYMENT_OR_INCREDIT]: 'Require payment, or a balance in credit',
  [Modes.BOOKING_FORCE_CREDITS]: 'Require a package or membership with credits',
  [Modes.BOOKING_FORCE_CREDITS_FREE]: 'Require credits, unless the booking is free',
};

const HIDDEN_DAYS = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];
const named = (title: string) => ({ title });

/** The choices that the settings page offers; a save never stores them. */
export const CHOICES = {
  redirects_array: ['Dashboard', 'Bookings', 'Finances', 'Assessments', 'Training', 'Store', 'Shared'].map(
    (page) => ({
      [page]: page,
    }),
  ),
  client_submits_session_request_array: {
    owner: 'The account owner',
    trainer: 'The trainer the session is with',
    both: 'The account owner and the trainer',
  },
  signup_class_pay_options_array: { ...PAY_MODES, disallow_bookings: "Don't allow online bookings" },
  signup_session_pay_options_array: PAY_MODES,
  membership_enforce_start_date_array: {
    day_of_week: named('A day of the week'),
    day_of_month: named('A day of the month'),
    specific_date: named('A specific date'),
    ...Object.fromEntries(
      HIDDEN_DAYS.map((day) => [day, { title: day.charAt(0).toUpperCase() + day.slice(1), is_hide: 1 }]),
    ),
  },
};
