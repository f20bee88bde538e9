/* The names under which the service stores its automatic notifications. */

/** The stored value says whether trainers are notified, and which ones. */
export const TO_TRAINERS = [
  'email_when_buying_from_store',
  'email_packages_out',
  'email_packages_finished',
  'email_memberships_out',
  'email_memberships_finished',
  'email_book_cancel_pts_notify',
  'email_only_cancel_pts_notify',
  'email_book_cancel_session_pts_notify',
  'email_only_cancel_session_pts_notify',
  'email_pts_waiting_list_notify',
  'email_only_cancel_pts_waiting_list_notify',
  'email_pts_notification_failed_reccurring_payment',
  'email_pts_notification_failed_auto_renewed_payment',
  'email_client_stripe_failed_charge',
  'email_pts_notification_client_inactive',
] as const;

/**
 * Notifications and options that are simply on or off. Those that have a Notice in notices.ts have
 * no `to` there, so NoticeComponent shows no choice of trainers for them. With `as const`, the
 * entries keep their literal types, so a type can be derived from the list.
 */
export const SWITCHES = [
  'email_packages_out_to_client',
  'email_packages_finished_to_client',
  'email_memberships_out_to_client',
  'email_memberships_finished_to_client',
  'email_book_cancel_client_notify',
  'email_book_cancel_session_client_notify',
  'email_clients_waiting_list_notify',
  'email_clients_move_from_waiting_list',
  'email_clients_use_owner_name_as_sender',
  'email_include_clients_email',
  'email_include_clients_number',
  'email_receipt_when_recurring_payment',
  'email_trainer_when_records_workout',
  'sms_notify_waiting_list_come_off',
  'sms_packages_out_to_client',
  'sms_packages_finished_to_client',
  'sms_memberships_out_to_client',
  'sms_memberships_finished_to_client',
] as const;

/**
 * Numbers that belong to a notification listed above. Each name is that of its notification plus
 * "_value" for credits or periods, or "_days" for days without bookings: "email_packages_out" has
 * "email_packages_out_value". NoticeComponent builds the same names from the notification's name,
 * so renaming only one side would break the link.
 */
export const COUNTS = [
  'email_packages_out_value',
  'email_packages_out_to_client_value',
  'email_memberships_out_value',
  'email_memberships_out_to_client_value',
  'email_pts_notification_client_inactive_days',
  'sms_packages_out_to_client_value',
  'sms_memberships_out_to_client_value',
] as const;

/** These can also be sent some days before a package ends. */
export const WITH_EXPIRY = [
  'email_packages_out',
  'email_packages_out_to_client',
  'sms_packages_out_to_client',
];
