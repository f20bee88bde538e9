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
  /** Told where there is somebody to write to, though the address is another one's, or not known here. */
  declare readonly has_email?: boolean | number;
  declare readonly has_phone?: boolean | number;
  declare readonly status?: string;
  /** The trainer that the client is assigned to. */
  declare readonly trainer_id?: Text;
  /** Set on the members of a family account other than its holder. */
  declare readonly parent_family_account_id?: Text;
  /** Whether others hang on this client's account. */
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

  /** The type of the payment method that is stored for the client; null when there is none. */
  declare readonly force_clientpay_type?: Text;
  /** The gateway that applies to the client, its name, and its page under "clients-payments". */
  declare readonly paymentGateway?: string;
  declare readonly gatewayName?: string;
  declare readonly gatewayRoute?: string;
  /** Listed for their spot in an event only, since it is another trainer's client. */
  declare readonly disabled?: boolean;

  constructor(data: object = {}) {
    super();
    readRecord(this, data, RULES);
    this.id ??= '';
    this.custom_fields = ClientModel.getCustomFieldsArray(this.custom_fields);
  }

  /** The clients of a whole list that nobody else holds: its rows become the records. */
  static ofRows(rows: readonly unknown[]): readonly ClientModel[] {
    const clients = becomeRecords<Writable<ClientModel>>(ClientModel, rows, RULES);
    for (const client of clients) {
      client.id ??= '';
      client.custom_fields = ClientModel.getCustomFieldsArray(client.custom_fields);
    }
    return clients;
  }

  /** What to call the client on the screen: some have an e-mail address but no name. */
  get shownName(): string {
    const name = this.full_name || [this.first, this.last].filter(Boolean).join(' ');
    return name.trim() || this.email || 'No name';
  }

  /** Full years, or null without a year of birth. Day and month may be missing. */
  get age(): number | null {
    if (!this.birthday_year) return null;
    return getAge([this.birthday_year, this.birthday_month || '01', this.birthday_day || '01'].join('-'));
  }

  /** Custom fields as a list; the service sends them by id. */
  static getCustomFieldsArray(fields: unknown): readonly ClientCustomField[] {
    if (!fields || typeof fields !== 'object') return [];
    return Object.entries(fields as Record<string, object>).map(([id, field]) =>
      Object.assign({ id }, field),
    );
  }
}

/** Client forms work on the same record; an empty one stands for a new client. */
export { ClientModel as ClientDetailsModel };
