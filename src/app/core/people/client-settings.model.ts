import { ClientSettingsConstants } from '@core/constants/client-settings.constants';
import { readRecord } from '@core/records/read-record';

const FLAGS = [
  'allow_clients_book_without_approval',
  'allow_clients_cancel_without_approval',
  'allow_clients_choose_location',
  'clients_reactivate',
  'hide_schedule_rate',
  'allow_clients_book_only_my_session_templates',
  'enable_session_booking',
  'enable_class_booking',
  'mywebsite_show_clients_stre',
  'disable_session_request',
  'hide_online_store_purchases',
  'use_client_default_session_cost',
  'display_class_left_spaces',
  'show_following_text_on_book_footer',
  'hide_sessions',
  'hide_classes',
  'hide_calendar',
  'hide_store',
  'hide_charges_payments',
] as const;

const DECIMALS = [
  'restrict_sessions_booking_before_hours',
  'session_default_minutes',
  'hourly_session_rate',
  'session_cancellation_policy',
] as const;

type Flags = Readonly<Record<(typeof FLAGS)[number], boolean>>;
type Decimals = Readonly<Record<(typeof DECIMALS)[number], number>>;

// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging -- the fields come from the lists above
export interface ClientSettingsModel extends Flags, Decimals {}

/** The client area settings as loaded by a signed-in client. Missing flags are false. */
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export class ClientSettingsModel extends ClientSettingsConstants {
  declare readonly hide_payments?: unknown;
  declare readonly hide_workout?: unknown;
  declare readonly hide_nutrition?: unknown;
  declare readonly hide_assessments?: unknown;
  declare readonly hide_shared?: unknown;
  declare readonly clientpay_onceoff_allowed?: string;
  /** The location of sessions if the client doesn't choose one. */
  declare readonly default_location_id?: string;
  /** Every session costs the hourly rate, whatever its length. */
  declare readonly fixed_cost_by_session?: unknown;
  declare readonly custom_book_class_text?: string;
  declare readonly quests_enabled?: unknown;
  declare readonly signup_class_pay_options?: string;
  declare readonly signup_session_pay_options?: string;
  declare readonly terms_conditions_message?: string;
  declare readonly terms_conditions_options?: readonly string[] | null;

  constructor(data: object = {}) {
    super();
    readRecord(this, data, { flags: FLAGS, decimals: DECIMALS });
  }
}
