/** The records that sign-in and rights stand on. Areas add their own fields to them. */

export interface Business {
  readonly business_name: string;
  /** Name of the client area, the first part of its web address. */
  readonly webaddr: string;
  readonly address: string;
  readonly city: string;
  readonly state: string | null;
  readonly zip: string;
  readonly country_id: string;
  readonly currency: string;
  readonly phone: string;
  readonly phone_code: string;
  readonly timezone: string;
  readonly date_format: string;
  /** Place in the list of measurement systems. */
  readonly measurement: string;
  readonly photo: string | null;
  readonly payment_gateway: string | null;
  readonly sms_credits: number;
  /** Ids of all places of a business that has several, this one among them. */
  readonly locations: readonly string[];
}

export interface Trainer {
  readonly first_name: string;
  readonly last_name: string;
  readonly photo: string | null;
  readonly avatar_color: string;
  readonly is_owner: 0 | 1;
  readonly is_deactivated: 0 | 1;
  readonly email: string;
  readonly mobile: string;
  readonly address: string;
  readonly notes: string;
  readonly birthday: string | null;
  /** Seconds since 1970. */
  readonly enrollment_date: number | null;
  readonly rate: number | null;
  readonly is_percent_rate: 0 | 1;
  readonly login_enabled: 0 | 1;
  readonly activation_date: string | null;
  readonly sent_activation_email_date: string | null;
  readonly permissions: readonly string[];
  /** What the owner had given, since another one has changed that. */
  readonly granted?: readonly string[];
}

export type ClientStatus = 'active' | 'lead' | 'inactive';

export interface Client {
  readonly first: string;
  readonly last: string;
  readonly email: string;
  readonly phone1: string;
  readonly phone2: string;
  readonly status: ClientStatus;
  readonly trainer_id: string | null;
  readonly parent_family_account_id: string | null;
  readonly family_member_relationship: string;
  readonly created_date: string;
  readonly photo_filename_webpath: string | null;
  readonly color: string;
  readonly gender: string;
  readonly birthday_day: string | null;
  readonly birthday_month: string | null;
  readonly birthday_year: string | null;
  readonly occupation: string;
  readonly emergency_contact: string;
  readonly important_notes: string;
  readonly client_business_name: string;
  readonly business_name_receipt_enabled: 0 | 1;
  readonly default_session_cost: number | null;
  readonly address: string;
  readonly city: string;
  readonly state: string;
  readonly zip: string;
  readonly billing_address: string;
  readonly billing_city: string;
  readonly billing_state: string;
  readonly billing_zip: string;
  readonly use_billing_address: 0 | 1;
  readonly goals: string;
  readonly injuries: string;
  readonly medical_conditions: string;
  readonly plan: string;
  readonly nutrition: string;
  /** Values of the business's own fields, by the id of the field's record. */
  readonly custom_values: Readonly<Record<string, string>>;
  readonly force_clientpay_type: string | null;
  readonly is_not_suspended_account: 0 | 1;
  readonly sent_activation_email_date: string | null;
  readonly is_sso_client: 0 | 1;
}

export const fullName = ({ first, last }: Pick<Client, 'first' | 'last'>) => `${first} ${last}`.trim();
export const trainerName = ({ first_name, last_name }: Trainer) => `${first_name} ${last_name}`.trim();
