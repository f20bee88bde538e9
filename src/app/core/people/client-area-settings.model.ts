import { ClientAreaSettingsConstants, TcDisplayPlace } from '@core/constants/settings.constants';
import { readRecord } from '@core/records/read-record';
import type { FormOptions } from './client-questions/form-definition';

export { TcDisplayPlace };

/** What the business turns on and off. */
export const CLIENT_AREA_FLAGS = [
  'disabled',
  'enable_session_booking',
  'enable_class_booking',
  'mywebsite_show_clients_store',
  'hide_homepage_session_booking',
  'hide_homepage_class_booking',
  'hide_homepage_store',
  'hide_calendar',
  'hide_sessions',
  'hide_classes',
  'hide_workout',
  'hide_nutrition',
  'hide_assessments',
  'hide_payments',
  'hide_charges_payments',
  'hide_shared',
  'hide_store',
  'hide_class_schedule',
  'hide_schedule_rate',
  'hide_online_store_purchases',
  'show_calendar_on_homepage',
  'disallow_clients_signup',
  'clients_reactivate',
  'disallow_clients_custom_pay',
  'disallow_clients_adding_family_members',
  'client_self_signup_send_email',
  'send_receipt_after_online_payments',
  'display_class_left_spaces',
  'disable_waiting_list',
  'disallow_clients_join_to_waiting_list_without_credits',
  'book_multiple_classes',
  'allow_clients_book_without_approval',
  'allow_clients_cancel_without_approval',
  'disable_session_request',
  'allow_clients_book_only_my_session_templates',
  'use_client_default_session_cost',
  'allow_clients_choose_location',
  'client_allow_blocked_requests',
  'quests_enabled',
  'force_client_fill_questions',
] as const;

export type ClientAreaFlag = (typeof CLIENT_AREA_FLAGS)[number];
type Flags = Readonly<Partial<Record<ClientAreaFlag, boolean>>>;

// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging -- the flags come from the list above
export interface ClientAreaSettingsModel extends Flags {
  readonly terms_conditions_message?: string | null;
  /** The places of `TcDisplayPlace` where the terms must be accepted. */
  readonly terms_conditions_options: readonly string[];
  readonly quests_builder_options?: FormOptions | null;
}

/** What the business lets its clients see and do. Only what was loaded is set, so that a save can't wipe the rest. */
// eslint-disable-next-line @typescript-eslint/no-unsafe-declaration-merging
export class ClientAreaSettingsModel extends ClientAreaSettingsConstants {
  constructor(data: object = {}) {
    super();
    readRecord(this, data, {
      flags: CLIENT_AREA_FLAGS.filter((name) => Object.hasOwn(data, name)),
      jsonLists: ['terms_conditions_options'],
    });
  }
}
