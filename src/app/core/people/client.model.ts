import { ClientConstants } from '@core/constants/client.constants';
import { getAge } from '@core/records/days';
import { type RecordRules, becomeRecords, readRecord } from '@core/records/read-record';

/** A field that the business has added to its client form, with the client's answer. */
export interface ClientCustomField {
  readonly id: string;
  readonly label?: string;
  readonly value?: string | null;
}

type Text = string | null;
type Writable<T> = { -readonly [K in keyof T]: T[K] };

const RULES: RecordRules<ClientModel> = {
  flags: ['business_name_receipt_enabled', 'has_password'],
  decimals: ['default_session_cost'],
  photos: ['photo_filename_webpath'],
};

/** One client of the business. A client that was never saved has the id "". */
export class ClientModel extends ClientConstants {
  declare readonly id: string;
  declare readonly first?: string;
  declare readonly last?: string;
  declare readonly full_name?: string;
  declare readonly email?: Text;
  declare readonly phone1?: Text;
  declare readonly phone2?: Text;
  /**
   * Set if the client can be contacted, even through the master account or if the address is hidden from this
   * user.
   */
  declare readonly has_email?: boolean | number;
  declare readonly has_phone?: boolean | number;
  declare readonly status?: string;
  declare readonly trainer_id?: Text;
  /** The master account, for all other members of a family. */
  declare readonly parent_family_account_id?: Text;
  /** Whether this is the master account of a family. */
  declare readonly has_sub_family_accounts?: boolean | number;
  declare readonly created_date?: Text;
  declare readonly photo_filename_webpath: string;
  declare readonly color?: Text;

  declare readonly gender?: Text;
  declare readonly birthday_year?: Text;
  declare readonly birthday_month?: Text;
  declare readonly birthday_day?: Text;
  declare readonly occupation?: Text;
  declare readonly emergency_contact?: Text;
  declare readonly important_notes?: Text;
  declare readonly client_business_name?: Text;
  declare readonly business_name_receipt_enabled: boolean;
  declare readonly default_session_cost: number;
  declare readonly custom_fields: readonly ClientCustomField[];

  declare readonly address?: Text;
  declare readonly city?: Text;
  declare readonly state?: Text;
  declare readonly zip?: Text;
  declare readonly billing_address?: Text;
  declare readonly billing_city?: Text;
  declare readonly billing_state?: Text;
  declare readonly billing_zip?: Text;
  declare readonly use_billing_address?: boolean | number | string;

  declare readonly goals?: Text;
  declare readonly injuries?: Text;
  declare readonly medical_conditions?: Text;
  declare readonly plan?: Text;
  declare readonly nutrition?: Text;

  declare readonly has_password: boolean;
  declare readonly passw_exists?: boolean | number;
  declare readonly is_not_suspended_account?: boolean | number;
  declare readonly client_login_status?: Text;
  declare readonly sent_activation_email_date?: Text;
  declare readonly is_sso_client?: boolean | number;

  /** The type of the client's stored payment method, or null if there is none. */
  declare readonly force_clientpay_type?: Text;
  /** The gateway for this client, its name, and its route under "clients-payments". */
  declare readonly paymentGateway?: string;
  declare readonly gatewayName?: string;
  declare readonly gatewayRoute?: string;
  /** Another trainer's client, listed only because they have a spot in an event. */
  declare readonly disabled?: boolean;

  constructor(data: object = {}) {
    super();
    readRecord(this, data, RULES);
    this.id ??= '';
    this.custom_fields = ClientModel.getCustomFieldsArray(this.custom_fields);
  }

  /** Turns a whole list into clients without copying the rows, so no other code may use them. */
  static ofRows(rows: readonly unknown[]): readonly ClientModel[] {
    const clients = becomeRecords<Writable<ClientModel>>(ClientModel, rows, RULES);
    for (const client of clients) {
      client.id ??= '';
      client.custom_fields = ClientModel.getCustomFieldsArray(client.custom_fields);
    }
    return clients;
  }

  /** The client's name on the screen. Some clients only have an email address. */
  get shownName(): string {
    const name = this.full_name || [this.first, this.last].filter(Boolean).join(' ');
    return name.trim() || this.email || 'No name';
  }

  /** In full years, or null without a year of birth. A missing day or month counts as 1. */
  get age(): number | null {
    if (!this.birthday_year) return null;
    return getAge([this.birthday_year, this.birthday_month || '01', this.birthday_day || '01'].join('-'));
  }

  /** Converts custom fields to a list, as the service sends them by id. */
  static getCustomFieldsArray(fields: unknown): readonly ClientCustomField[] {
    if (!fields || typeof fields !== 'object') return [];
    return Object.entries(fields as Record<string, object>).map(([id, field]) =>
      Object.assign({ id }, field),
    );
  }
}

/** An empty record is used for a new client. */
export { ClientModel as ClientDetailsModel };
