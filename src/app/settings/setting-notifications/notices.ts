/*
 * Describes the automatic notifications as data, grouped into lists, so that one component can
 * draw them all. A Notice holds no settings itself: its `name` leads to the stored switch, and the
 * optional properties say which further inputs appear while it is on. A label contains "#" exactly
 * when the notification has `count` or `hasDays`, and NoticeComponent fills in the number. Adding
 * a notification means adding an entry here whose name, with the matching suffixes, exists in the
 * settings.
 */
import type { NotificationSettingsModel } from '@core/people/notification-settings.model';

/**
 * Ties names to the settings model, so that a typo fails to compile. The spelling "reccurring" in
 * one of them is part of the stored name and has to stay.
 */
type Name = keyof NotificationSettingsModel;

/** An automatic notification, and the options it has while it is on. */
export interface Notice {
  /**
   * Also the prefix of the option fields. For "email_packages_out", the number is in
   * "email_packages_out_value" and the recipients are in "email_packages_out_trainer_ids".
   */
  readonly name: Name;
  /**
   * The label, with the distinctive words in <b>. "#" is replaced by the number of credits, periods or days.
   */
  readonly label: string;
  /** The label of that number's input. */
  readonly count?: 'Set credits' | 'Set periods';
  /** Whether the number is in days without bookings. */
  readonly hasDays?: boolean;
  /**
   * Whether trainers are notified. "assigned" adds the trainer of the session or class to the possible
   * recipients.
   */
  readonly to?: 'trainers' | 'assigned';
  /** The label of the option for also sending it some days before a package ends. */
  readonly expiry?: string;
  /** Without Stripe, the notification is hidden, or shown but can't be changed. */
  readonly needsStripe?: 'to show' | 'to change';
}

/**
 * Has no "#", so the replacement in NoticeComponent leaves it unchanged and the chosen time shows
 * only in the select below it.
 */
const BEFORE_END = 'If package has expiry date, email before package end date';

/**
 * Emails about purchases, packages and memberships. The first five go to chosen recipients and
 * have `to`; the four ending in "_to_client" go to the client and have none. Only the "out" ones
 * carry a number, as they are sent while something remains. The two with `expiry` are also named
 * in WITH_EXPIRY, and the two have to agree.
 */
export const SERVICE_NOTICES: readonly Notice[] = [
  {
    name: 'email_when_buying_from_store',
    label: 'Email these recipients when a client <b>purchases from your Store</b>',
    to: 'trainers',
  },
  {
    name: 'email_packages_out',
    label: "Email these recipients when a client's <b>Package has # credits remaining</b>",
    count: 'Set credits',
    to: 'trainers',
    expiry: BEFORE_END,
  },
  {
    name: 'email_packages_finished',
    label: "Email these recipients when a client's <b>Package has finished</b>",
    to: 'trainers',
  },
  {
    name: 'email_memberships_out',
    label: "Email these recipients when a client's <b>Membership has # periods remaining</b>",
    count: 'Set periods',
    to: 'trainers',
  },
  {
    name: 'email_memberships_finished',
    label: "Email these recipients when a client's <b>Membership has finished</b>",
    to: 'trainers',
  },
  {
    name: 'email_packages_out_to_client',
    label: 'Email the client directly when their <b>Package has # credits remaining</b>',
    count: 'Set credits',
    expiry: BEFORE_END,
  },
  {
    name: 'email_packages_finished_to_client',
    label: 'Email the client directly when their <b>Package has finished</b>',
  },
  {
    name: 'email_memberships_out_to_client',
    label: 'Email the client directly when their <b>Membership has # periods remaining</b>',
    count: 'Set periods',
  },
  {
    name: 'email_memberships_finished_to_client',
    label: 'Email the client directly when their <b>Membership has finished</b>',
  },
];

/**
 * Emails about online bookings and waiting lists. By their labels, the recipients have separate
 * switches for booking and cancelling, so "email_book_cancel_pts_notify" is about booking only,
 * and "email_only_cancel_pts_notify" is about cancelling. The client's switches cover both in one.
 * NoticeComponent only checks that `to` is present, so the extra choice that "assigned" stands for
 * has to come with the `trainers` passed to it. The last entry sends nothing itself but changes
 * the sender's name.
 */
export const BOOKING_NOTICES: readonly Notice[] = [
  {
    name: 'email_book_cancel_pts_notify',
    label: 'Email these recipients when a client <b>books a class online</b>',
    to: 'assigned',
  },
  {
    name: 'email_only_cancel_pts_notify',
    label: 'Email these recipients when a client <b>cancels a class online</b>',
    to: 'assigned',
  },
  {
    name: 'email_book_cancel_client_notify',
    label: 'Email the client when they <b>book/cancel a class online</b>',
  },
  {
    name: 'email_book_cancel_session_pts_notify',
    label: 'Email these recipients when a client <b>books a session online</b>',
    to: 'assigned',
  },
  {
    name: 'email_only_cancel_session_pts_notify',
    label: 'Email these recipients when a client <b>cancels a session online</b>',
    to: 'assigned',
  },
  {
    name: 'email_book_cancel_session_client_notify',
    label: 'Email the client when they <b>book/cancel a session online</b>',
  },
  {
    name: 'email_pts_waiting_list_notify',
    label: "Email these recipients when a client <b>books onto a class 'waiting list'</b>",
    to: 'assigned',
  },
  {
    name: 'email_only_cancel_pts_waiting_list_notify',
    label: "Email these recipients when a client <b>cancels from a class 'waiting list'</b>",
    to: 'assigned',
  },
  {
    name: 'email_clients_waiting_list_notify',
    label: "Email the client when they <b>book/cancel a class 'waiting list'</b>",
  },
  {
    name: 'email_clients_move_from_waiting_list',
    label: "Email the client when they <b>move from a class 'waiting list'</b> into an accepted slot",
  },
  {
    name: 'email_clients_use_owner_name_as_sender',
    label:
      'For all booking related emails sent to the client, always use the <b>account owner as the sender name</b>, instead of the assigned trainer',
  },
];

/**
 * A mix of notifications and of switches that change what the emails contain. NoticeComponent
 * doesn't read `needsStripe`, so whoever renders this list has to apply it: leave out an entry
 * marked "to show", and set `disabled` for one marked "to change". The entry with `hasDays` is the
 * only one with a number here; it is stored under the suffix "_days", and switching it on without
 * a number sets 30.
 */
export const OTHER_NOTICES: readonly Notice[] = [
  {
    name: 'email_receipt_when_recurring_payment',
    label:
      'Automatically email clients a <b>receipt for each successful payment</b> of a recurring payment schedule',
  },
  {
    name: 'email_include_clients_email',
    label: "Display/include the <b>client's email address</b> inside the email notifications",
  },
  {
    name: 'email_include_clients_number',
    label: "Display/include the <b>client's mobile number</b> inside the email notifications",
  },
  {
    name: 'email_client_stripe_failed_charge',
    label: 'Automatically email notify my clients if their <b>recurring payment fails</b> (Stripe only)',
    needsStripe: 'to change',
  },
  {
    name: 'email_trainer_when_records_workout',
    label: 'When a client <b>records a workout</b>, notify their assigned trainer by email',
    needsStripe: 'to change',
  },
  {
    name: 'email_pts_notification_client_inactive',
    label:
      "Notify these recipients when an 'active status' client <b>hasn't had any bookings</b> for at least the last <b>#</b> days (and also has no future bookings)",
    hasDays: true,
    to: 'trainers',
  },
  {
    name: 'email_pts_notification_failed_reccurring_payment',
    label: "Email these recipients when a client's <b>recurring payment fails</b> (Stripe only)",
    needsStripe: 'to show',
    to: 'trainers',
  },
  {
    name: 'email_pts_notification_failed_auto_renewed_payment',
    label: "Email these recipients when a client's payment for their <b>package auto-renewal fails</b>",
    to: 'trainers',
  },
];

/**
 * Text messages counterpart of the four client emails in SERVICE_NOTICES, again without `to`. The
 * `expiry` text differs from BEFORE_END by its "#", which NoticeComponent replaces with the stored
 * `expiry_date` value itself, not with the text shown for that option.
 */
export const SMS_SERVICE_NOTICES: readonly Notice[] = [
  {
    name: 'sms_packages_out_to_client',
    label: 'SMS the client directly when their <b>Package has # credits remaining</b>',
    count: 'Set credits',
    expiry: 'If package has expiry date, SMS # before package end date',
  },
  {
    name: 'sms_packages_finished_to_client',
    label: 'SMS the client directly when their <b>Package has finished</b>',
  },
  {
    name: 'sms_memberships_out_to_client',
    label: 'SMS the client directly when their <b>Membership has # periods remaining</b>',
    count: 'Set periods',
  },
  {
    name: 'sms_memberships_finished_to_client',
    label: 'SMS the client directly when their <b>Membership has finished</b>',
  },
];
