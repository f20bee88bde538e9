/**
 * Names the requests about trainers, the entry for records without one, and the permissions. A
 * permission has to be compared with its exact string, capitals included. The id '0' of
 * NO_ASSIGNED_TRAINER is a non-empty string and counts as true in a condition, so compare it
 * instead of testing whether there is an id.
 */
export class TrainerConstants {
  static readonly CODE = 'trainers';
  static readonly TRAINER = 'trainer';
  static readonly DEACTIVATE_TRAINER = 'deactivate_trainer';
  static readonly SEND_INVITATION_EMAIL = 'trainer_invitation';

  /** The entry for "no trainer" in lists. Records without a trainer have its id. */
  static readonly NO_ASSIGNED_TRAINER = { id: '0', first_name: 'No assigned trainer', sign: '–' } as const;
  static readonly ALL_TRAINER_KEY = 'all_trainer';
  static readonly DEACTIVE_TITLE = 'deactivated';

  static readonly CALENDAR_ALL_PERMISSION = 'CALENDAR_ALL';
  static readonly CALENDAR_ALL_EDIT_PERMISSION = 'CALENDAR_ALL_EDIT';
  static readonly CALENDAR_ALL_RECONCILE_PERMISSION = 'CALENDAR_ALL_RECONCILE';
  static readonly CALENDAR_OWN_EDIT_PERMISSION = 'CALENDAR_OWN_EDIT';
  static readonly CALENDAR_OWN_RECONCILE_PERMISSION = 'CALENDAR_OWN_RECONCILE';
  /**
   * By its wording this permission takes something away, as do 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO',
   * 'PREVENT_CHANGING_CLIENT_STATUS' and 'HIDE_PAYMENT_INTEGRATION_TAB'. Mind the direction when
   * testing for them: holding one means less, not more.
   */
  static readonly CALENDAR_HIDE_BOOKING_PRICES_PERMISSION = 'HIDE_BOOKING_PRICES';
  static readonly CLIENTS_PERMISSION = 'CLIENTS';
  static readonly CLIENTS_ACCESS_ASSIGNED_CLIENTS_DATA_PERMISSION = 'ACCESS_ASSIGNED_CLIENTS_DATA';
  static readonly CLIENTS_ONLY_SHOW_ASSIGNED_CLIENTS_INFO_PERMISSION = 'ONLY_SHOW_ASSIGNED_CLIENTS_INFO';
  static readonly CLIENTS_PACKAGES_MEMBERSHIPS_PERMISSION = 'CLIENTS_PACKAGES_MEMBERSHIPS';
  static readonly CLIENTS_PREVENT_CHANGING_CLIENT_STATUS_PERMISSION = 'PREVENT_CHANGING_CLIENT_STATUS';
  static readonly CLIENTS_HIDE_PAYMENT_METHOD_PERMISSION = 'HIDE_PAYMENT_INTEGRATION_TAB';
  static readonly FINANCES_PERMISSION = 'FINANCES';
  /**
   * The string is 'CLIENTS_FINANCE', which turns the words of the name around and has no final
   * "s".
   */
  static readonly FINANCES_CLIENTS_PERMISSION = 'CLIENTS_FINANCE';
  static readonly MESSAGING_PERMISSION = 'MESSAGING';
  static readonly SERVICES_PERMISSION = 'SERVICES';
  static readonly SETTINGS_PERMISSION = 'SETTINGS';
  static readonly MAKE_PAYMENT_ON_RECONCILE_FORM_PERMISSION = 'MAKE_PAYMENT_ON_RECONCILE_FORM';
}
