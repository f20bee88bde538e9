/*
 * Turns the settings model into the plain object that saves it. A fixed list of fields is copied
 * by name, then come the choices that belong to the selected modes, and the hours for text
 * messages. Recipients follow the switch of their notification, so most lists are emptied while it
 * is off. A setting that the model lacks still becomes a key, with the value undefined.
 */
import { TIME_PATTERN, format } from '@core/records/days';
import { NotificationSettingsModel as Settings } from './notification-settings.model';

/** The settings that are sent as they are, in the service's order. */
const FIELDS = [
  'email_allow_radio',
  'email_upcoming_payment_allow_radio',
  'email_when_buying_from_store',
  'email_when_buying_from_store_trainer_ids',
  'email_packages_out',
  'email_packages_out_value',
  'email_packages_finished',
  'email_packages_finished_trainer_ids',
  'email_memberships_out',
  'email_memberships_out_trainer_ids',
  'email_memberships_finished',
  'email_memberships_finished_trainer_ids',
  'email_packages_out_to_client',
  'email_packages_out_to_client_expiry_date_checkbox',
  'email_packages_out_to_client_expiry_date',
  'email_packages_finished_to_client',
  'email_memberships_out_to_client',
  'email_memberships_out_to_client_value',
  'email_memberships_finished_to_client',
  'email_book_cancel_pts_notify',
  'email_book_cancel_pts_notify_trainer_ids',
  'email_only_cancel_pts_notify',
  'email_only_cancel_pts_notify_trainer_ids',
  'email_book_cancel_client_notify',
  'email_book_cancel_session_pts_notify',
  'email_book_cancel_session_pts_notify_trainer_ids',
  'email_only_cancel_session_pts_notify',
  'email_only_cancel_session_pts_notify_trainer_ids',
  'email_book_cancel_session_client_notify',
  'email_pts_waiting_list_notify',
  'email_pts_waiting_list_notify_trainer_ids',
  'email_only_cancel_pts_waiting_list_notify',
  'email_only_cancel_pts_waiting_list_notify_trainer_ids',
  'email_clients_waiting_list_notify',
  'email_clients_move_from_waiting_list',
  'email_include_clients_email',
  'email_include_clients_number',
  'email_receipt_when_recurring_payment',
  'email_client_stripe_failed_charge',
  'email_pts_notification_client_inactive',
  'email_pts_notification_client_inactive_days',
  'email_pts_notification_client_inactive_trainer_ids',
  'email_pts_notification_failed_reccurring_payment',
  'email_pts_notification_failed_reccurring_payment_trainer_ids',
  'email_pts_notification_failed_auto_renewed_payment',
  'email_pts_notification_failed_auto_renewed_payment_trainer_ids',
  'email_memberships_out_value',
  'email_packages_out_to_client_value',
  'sms_allow_radio',
  'sms_upcoming_payment_allow_radio',
  'sms_notify_waiting_list_come_off',
] as const satisfies readonly (keyof Settings)[];

/** These recipients are sent even if their notification is off. */
const KEPT_RECIPIENTS = /^email_pts_notification_/;
const RECIPIENTS = /_trainer_ids$/;

/**
 * Returns the request that saves the notification settings. Options that don't apply to the selected modes
 * are left out.
 */
export function notificationRequest(settings: Settings): Readonly<Record<string, unknown>> {
  const sent = FIELDS.map((name) => {
    // With `email_memberships_out` off, `email_memberships_out_trainer_ids` is sent as `[]`, which
    // clears the list in the request. `email_pts_notification_client_inactive_trainer_ids` keeps
    // its ids whatever its switch says.
    const isDropped = RECIPIENTS.test(name) && !KEPT_RECIPIENTS.test(name) && !isOn(settings, name);
    return [name, isDropped ? [] : settings[name]];
  });
  return {
    mode: 'notifications',
    ...Object.fromEntries(sent),
    ...pick(settings, usedChoices(settings)),
    ...smsHours(settings),
    ...pick(settings, ['email_clients_use_owner_name_as_sender', 'email_trainer_when_records_workout']),
  };
}

/**
 * Cuts the ending off to find the switch: `email_packages_finished_trainer_ids` leads to
 * `email_packages_finished`. The cast hides a wrong name from the compiler, so a list must be
 * named after its switch, or it always counts as off. A switch that was never set is off too.
 */
function isOn(settings: Settings, recipients: string): boolean {
  return Boolean(settings[recipients.replace(RECIPIENTS, '') as keyof Settings]);
}

function pick(settings: Settings, names: readonly (keyof Settings)[]): object {
  return Object.fromEntries(names.map((name) => [name, settings[name]]));
}

/**
 * Names the choices that the modes make relevant. If `email_allow_radio` is
 * `reminder_prior_hours`, the days and the hour are named but `email_reminder_before_event_hours`
 * isn't; if it is `never`, none of the three are. Reminders of payments have their own mode, so
 * they are checked separately.
 */
function usedChoices(settings: Settings): readonly (keyof Settings)[] {
  const names: (keyof Settings)[] = [];
  for (const channel of ['email', 'sms'] as const) {
    const mode = settings[`${channel}_allow_radio`];
    if (mode === Settings.REMINDER_BEFORE_EVENT_HOURS) names.push(`${channel}_reminder_before_event_hours`);
    if (mode === Settings.REMINDER_PRIOR_HOURS) {
      names.push(`${channel}_reminder_prior_hours_d`, `${channel}_reminder_prior_hours_h`);
    }
    if (settings[`${channel}_upcoming_payment_allow_radio`] === Settings.REMINDER_PRIOR_HOURS) {
      names.push(
        `${channel}_upcoming_payment_reminder_prior_hours_d`,
        `${channel}_upcoming_payment_reminder_prior_hours_h`,
      );
    }
  }
  // These recipients aren't in `FIELDS`, so while the notification is off their key is missing
  // instead of holding an empty list. The date needs both switches, as its checkbox has no effect
  // on its own.
  if (settings.email_packages_out) {
    names.push('email_packages_out_trainer_ids', 'email_packages_out_expiry_date_checkbox');
    if (settings.email_packages_out_expiry_date_checkbox) names.push('email_packages_out_expiry_date');
  }
  return names;
}

/** If a time field is empty, send the default hour. Otherwise messages could go out at night. */
function smsHours(settings: Settings): object {
  // Turns "19:30" into "07:30 pm". An empty time has to give an empty result, as the defaults
  // below depend on it.
  const toTime = (time: string) => format('hh:mm aaa', time, TIME_PATTERN);
  // Only the exact value `default` discards the user's hours. If the mode is undefined, the times
  // in the model are sent.
  const isOwn = settings.restrict_radio !== Settings.RESTRICT_RADIO_DEFAULT;
  const from = isOwn && toTime(settings.sms_time_restrict_from);
  const to = isOwn && toTime(settings.sms_time_restrict_to);
  // Each end falls back by itself, so an empty start doesn't discard a chosen end.
  return {
    sms_time_restrict_from: from || Settings.DEFAULT_SMS_TIME_RESTRICT_FROM_REQUEST,
    sms_time_restrict_to: to || Settings.DEFAULT_SMS_TIME_RESTRICT_TO_REQUEST,
  };
}
