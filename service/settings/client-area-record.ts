/*
 * Keeps the default settings of the client area and the client form, and works out from them what
 * a client may do. Flags and other values are separate objects, so that they can be read from a
 * request in different ways, and are joined into one record of defaults. The small functions read
 * the settings through the context they are given and combine them with the client's own record.
 * The lists of choices at the end also decide which values are accepted when the settings are
 * saved.
 */
import { ClientSettingsConstants as Modes } from '../../src/app/core/constants/client-settings.constants.ts';
import { CLIENT_AREA_FLAGS } from '../../src/app/core/people/client-area-flags.ts';
import type { ClientAreaFlag } from '../../src/app/core/people/client-area-flags.ts';
import type { Context } from '../core/context.ts';

/** The switches that are on by default. */
const ON: readonly ClientAreaFlag[] = [
  'enable_session_booking',
  'enable_class_booking',
  'mywebsite_show_clients_store',
  'show_calendar_on_homepage',
  'client_self_signup_send_email',
  'send_receipt_after_online_payments',
  'display_class_left_spaces',
  'book_multiple_classes',
  'allow_clients_cancel_without_approval',
  'allow_clients_choose_location',
];
/**
 * Goes through the full list of flags, so a flag that is missing from ON still gets an explicit 0.
 * For example, enable_class_booking starts at 1 and disabled at 0.
 */
const FLAGS = Object.fromEntries(
  CLIENT_AREA_FLAGS.map((name) => [name, ON.includes(name) ? 1 : 0]),
) as Record<ClientAreaFlag, number>;

/**
 * The type of each default matters when settings are saved: a field with a number here is read as
 * a count, and one with a string as text, unless it has a reader of its own. Changing 0 to ''
 * would therefore change how the field is read. The casts let fields hold more than their
 * default's type.
 */
export const CLIENT_AREA_VALUES = {
  website_custom_url: '' as string | null,
  redirect_after_signup: 'Dashboard',
  redirect_after_login: 'Dashboard',
  client_area_homepage_text: '',
  custom_book_class_text: '',
  client_submits_session_request: 'both',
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

/** The default settings. */
export const CLIENT_AREA = { ...FLAGS, ...CLIENT_AREA_VALUES };

/** The client form: its questions, signature and communication preferences. */
const CLIENT_FORM = {
  questions: '[]',
  /** Empty if no signature is required. */
  signature_label: '',
  communication_preferences: 0 as 0 | 1,
};

export const clientArea = (context: Context) => context.setting('client_area', CLIENT_AREA);
export const clientForm = (context: Context) => context.setting('client_form', CLIENT_FORM);

/**
 * Either flag is enough to stop sign-ups: disabled closes the whole client area, while
 * disallow_clients_signup leaves existing clients alone.
 */
export const takesNewClients = (context: Context): boolean => {
  const { disabled, disallow_clients_signup } = clientArea(context);
  return !disabled && !disallow_clients_signup;
};

/** Whether the store is closed to the signed-in client because they are only a lead. */
export const isLeadLockedOut = (context: Context): boolean =>
  Boolean(clientArea(context).hide_online_store_purchases) &&
  context.clients.find(context.clientId)?.status === 'lead';

/** Whether the signed-in client can use the store. In a family, only the master account can. */
export function hasStore(context: Context): boolean {
  // Two flags control the same thing from opposite sides, and both must agree. With the defaults,
  // 0 for hide_store and 1 for mywebsite_show_clients_store, the store is open.
  const { hide_store, mywebsite_show_clients_store } = clientArea(context);
  // Any parent id means that this account belongs to a family without being its master.
  const { parent_family_account_id: parent } = context.clients.get(context.self);
  return !hide_store && Boolean(mywebsite_show_clients_store) && !parent && !isLeadLockedOut(context);
}

/**
 * The keys are the values that get saved, and they also serve as the list of accepted ones.
 * Removing a key makes new requests with that mode fail.
 */
const PAY_MODES = {
  [Modes.BOOKING_OPTIONAL_PAYMENT]: 'Allow booking, payment optional',
  [Modes.BOOKING_FORCE_PAYMENT]: 'Require payment',
  [Modes.BOOKING_FORCE_PAYMENT_OR_INCREDIT]: 'Require payment, or a balance in credit',
  [Modes.BOOKING_FORCE_CREDITS]: 'Require a package or membership with credits',
  [Modes.BOOKING_FORCE_CREDITS_FREE]: 'Require credits, unless the booking is free',
};

/**
 * Each day becomes a choice of its own, such as monday with the title Monday. They carry is_hide,
 * but are accepted as a start rule like the visible choices.
 */
const HIDDEN_DAYS = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];
const named = (title: string) => ({ title });

/** The options on the settings page. They are never saved. */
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
