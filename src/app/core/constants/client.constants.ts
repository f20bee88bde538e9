/**
 * Gathers the strings used for clients: request codes first, then the client statuses with their
 * titles, the genders, the tabs of a form and the words for managing recurring payments. Nothing
 * here is computed, so a changed string takes effect wherever its constant is read, and whatever
 * receives the string has to know the new one. Because the members are readonly, TypeScript keeps
 * the exact text as the type, which lets them serve as keys and in comparisons that narrow a type.
 */
export class ClientConstants {
  static readonly CODE = 'clients';
  /**
   * One letter separates this from CODE: 'client' here, 'clients' there. Where a plain string is
   * expected, mixing them up compiles without complaint.
   */
  static readonly API_REQUEST = 'client';
  static readonly LOGIN_MANAGE_REQUEST = 'login_client_manage';
  static readonly BILLING_ADDRESS_REQUEST = 'client_billing_address';
  static readonly SUMMARY_REQUEST = 'clientsummary';
  static readonly NOTE_REQUEST = 'client_note';
  static readonly UPCOMING_EVENTS_REQUEST = 'client_events_upcoming';
  static readonly PAST_EVENTS_REQUEST = 'client_events_past';
  static readonly NOTIFICATION_REQUEST = 'client_notification';
  static readonly NOTIFICATION_SETTINGS_TEXT_REQUEST = 'client_notification_settings_text';
  static readonly SEND_MESSAGE_REQUEST = 'send_message_to_client';
  static readonly PAST_CLIENTPAY_PAYMENTS_REQUEST = 'past_clientpay_payments';
  static readonly RECURRING_PAYMENTS_REQUEST = 'recurring_payments';
  static readonly MANAGE_RECURRING_PAYMENT_REQUEST = 'manage_recurring_payment';
  static readonly RECURRING_PAYMENT_REQUEST = 'recurring_payment';
  static readonly PAYMENT_PERIODS_DATES_REQUEST = 'payments_periods_dates';
  static readonly RECURRING_PAYMENT_LIST_REQUEST = 'recurring_payment_list';
  static readonly RECURRING_PAYMENT_AMOUNT_REQUEST = 'recurring_payment_amount';
  static readonly RECURRING_PAYMENT_CATEGORY_REQUEST = 'recurring_payment_category';
  static readonly RETRY_CHARGE_REQUEST = 'retry_charge';
  static readonly ANSWERS_QUESTIONS = 'answers_questions';
  static readonly FILES_REQUEST = 'client_files';
  static readonly MY_FILES = 'client_shared_files';
  static readonly FORM_FILES_REQUEST = 'waivers_questionnaires_files';
  static readonly SEND_ACTIVATION_EMAIL = 'send_activation_email';
  static readonly SEND_PASSWORD_RESET_EMAIL = 'restore_password';
  /**
   * A GET_ or SET_ in a name is no guide to the string: this one is 'client_info', whereas
   * GET_NOTES_REQUEST keeps the prefix in 'get_client_notes'.
   */
  static readonly GET_CLIENT_INFO_REQUEST = 'client_info';
  static readonly GET_FAMILY_ACCOUNTS_REQUEST = 'get_list_family_accounts';
  static readonly GET_LOGIN_MAIL_REQUEST = 'login_client_manage_mail_body';
  static readonly GET_CUSTOM_FIELDS_REQUEST = 'get_custom_client_fields';
  static readonly GET_NOTES_REQUEST = 'get_client_notes';
  static readonly GET_COMMUNICATION_PREFERENCES_REQUEST = 'get_communication_preferences';
  static readonly GET_MESSAGING_DATA_REQUEST = 'get_client_messaging_data';
  static readonly GET_CLIENT_WORKOUTS_REQUEST = 'client_workouts';
  static readonly GET_CLIENT_WORKOUT_EMAIL_REQUEST = 'client_workout_email';
  static readonly GET_CLIENT_NUTRITION_PLANS_REQUEST = 'client_nutrition_plans';
  static readonly GET_CLIENT_NUTRITION_PLANS_EMAIL_TEMPLATE_REQUEST = 'client_nutrition_plans_email_template';
  static readonly GET_WORKOUT_HISTORY_LIST_REQUEST = 'get_workout_history_list';
  static readonly GET_WORKOUT_HISTORY_DETAILS_REQUEST = 'get_workout_history_details';
  static readonly GET_PREVIOUS_RECORD_REQUEST = 'get_previous_record';
  static readonly DELETE_WORKOUT_HISTORY_DETAILS_REQUEST = 'delete_workout_history_details';
  static readonly SET_EXTEND_FIELDS_REQUEST = 'edit_client_fields';
  static readonly SET_COMMUNICATION_PREFERENCES_REQUEST = 'save_communication_preferences';
  static readonly SET_FAMILY_ACCOUNT_REQUEST = 'add_family_account';
  static readonly SET_WORKOUT_ASSIGNS_DAYS_REQUEST = 'workout_assigns_days';
  static readonly SET_CLIENT_NUTRITION_PLAN_ASSIGNED_DAYS_REQUEST = 'client_nutrition_plan_assigned_days';
  static readonly SET_CLIENT_NUTRITION_PLAN_UNASSIGN_REQUEST = 'client_nutrition_plan_unassign';
  static readonly SET_CLIENT_NUTRITION_PLAN_MOVE_HISTORY_REQUEST = 'client_nutrition_plan_move_history';
  static readonly SET_CLIENT_NUTRITION_REQUEST = 'client_nutrition';
  static readonly SET_CLIENT_NUTRITION_PLAN_EMAIL_REQUEST = 'client_nutrition_plan_email';
  static readonly SET_CLIENT_NUTRITION_PLAN_ASSIGNS_REQUEST = 'client_nutrition_plan_assigns';
  static readonly UNDO_NOTE_REQUEST = 'client_note_undo_deletion';
  static readonly DELETE_FAMILY_ACCOUNT_REQUEST = 'delete_family_account';
  static readonly PAYMENT_ONLINE = 'payment_online';
  /**
   * Not the same code as RECURRING_PAYMENTS_REQUEST, which lacks the 'client_' at the start.
   */
  static readonly OWN_RECURRING_PAYMENTS_REQUEST = 'client_recurring_payments';
  static readonly OWN_TRANSACTIONS_REQUEST = 'client_transactions';
  static readonly OWN_PAYMENT_REQUEST = 'save_client_payment';
  static readonly OWN_PAYMENT_TYPES_REQUEST = 'client_payments_types';

  static readonly ACTIVE_STATUS = 'active';
  /**
   * A separate word from 'inactive', and not a key of STATUS_ARRAY, so looking for a title there
   * with 'deactivate' finds nothing.
   */
  static readonly DEACTIVATE_STATUS = 'deactivate';
  static readonly LEAD_STATUS = 'lead';
  static readonly INACTIVE_STATUS = 'inactive';
  /**
   * The keys repeat ACTIVE_STATUS, LEAD_STATUS and INACTIVE_STATUS as plain text, so a renamed
   * status has to be changed in both places. The const assertion makes the list read-only for the
   * type checker but doesn't freeze it at run time.
   */
  static readonly STATUS_ARRAY = [
    { key: 'active', title: 'Active clients' },
    { key: 'lead', title: 'Active leads' },
    { key: 'inactive', title: 'Inactive' },
  ] as const;
  /**
   * The order matters to code that finds a title by number: 0 gives 'Not known', 1 'Male', 2
   * 'Female' and 3 'Not applicable'.
   */
  static readonly GENDER_ARRAY = ['Not known', 'Male', 'Female', 'Not applicable'] as const;

  static readonly FORM_INFO_TAB = 'info';
  static readonly FORM_ASSESSMENTS_TAB = 'assessments';
  static readonly FORM_PLAN_NUTRITION_TAB = 'plan_nutrition';
  static readonly MANAGE_DELETE_RECURRING = 'delete';
  static readonly MANAGE_CANCEL_RECURRING = 'cancel';
  static readonly MANAGE_PAUSE_RECURRING = 'pause';
  static readonly MANAGE_CHANGE_PAUSE_RECURRING = 'changepausesettings';
  static readonly MANAGE_REMOVE_PAUSE_RECURRING = 'removepausesettings';
  static readonly MANAGE_RESUME_RECURRING = 'resume';
  static readonly MANAGE_SAVE_PAYMENT_PERIOD = 'save';
  /**
   * The same word as MANAGE_DELETE_RECURRING, so the value alone doesn't tell a payment period
   * from a recurring payment.
   */
  static readonly MANAGE_DELETE_PAYMENT_PERIOD = 'delete';
  static readonly MANAGE_RESUME_PAYMENT_PERIOD = 'undelete';
  static readonly ALL_CLIENT_KEY = 'all_client';
}
