import { addMoney } from '@core/records/money';
import { DAY_PATTERN, format, toDateTime, toDay } from '@core/records/days';
import { readRecord } from '@core/records/read-record';
import { InvoiceConstants, type InvoiceItemType, type TaxDeductType } from './invoice.constants';

/** A line as the service stores it. The field for its type has the item's id, except in a custom line. */
export interface StoredInvoiceLine {
  readonly type: InvoiceItemType;
  readonly description: string;
  /** Including tax. */
  readonly charge: number | string;
  readonly events_clients_id?: string | null;
  readonly packages_clients_id?: string | null;
  readonly membership_client_owings_id?: string | null;
  readonly store_products_clients_id?: string | null;
}

/** An invoice. A new one has no id. */
export class InvoiceModel extends InvoiceConstants {
  declare readonly id?: string;
  /** Shown before the id in the business's list. */
  declare readonly prefix_id?: string;
  /** The invoice number shown to the client. */
  declare readonly number?: string;
  declare readonly client_id?: string;
  declare readonly client_name?: string;
  /** The issue date: a date, with or without a time, or the text shown in the list. */
  declare readonly date?: string;
  declare readonly due_date?: string;
  declare readonly total: number;
  declare readonly paid: number;
  /** The amount of pending bank payments. */
  declare readonly on_its_way: number;
  /** The currency symbol in the amounts of its payments. */
  declare readonly currency?: string;
  declare readonly status?: string;
  declare readonly email_status?: string;
  declare readonly is_sent_mail: boolean;
  declare readonly reference?: string;
  declare readonly note?: string;
  declare readonly tax_deduct_type: TaxDeductType;
  /** In percent, at the time when the invoice was created. */
  declare readonly tax_rate?: number;
  declare readonly email_to_client: boolean;
  declare readonly email_option: string;
  declare readonly scheduletime: string | null;
  declare readonly listitem: readonly StoredInvoiceLine[];
  /** What the client will owe without the invoice, if that changes the balance. Negative for a credit. */
  declare readonly owing_without?: number;

  constructor(data: object = {}) {
    super();
    const asNew = { email_option: InvoiceConstants.SEND_EMAIL_NOW, scheduletime: null };
    readRecord(
      this,
      { ...asNew, ...data },
      {
        flags: ['is_sent_mail', 'email_to_client'],
        decimals: ['total', 'paid', 'on_its_way'],
        jsonLists: ['listitem'],
      },
    );
  }

  get isPaid(): boolean {
    const isEven = addMoney(this.total, -this.paid) === 0;
    return isEven || (this.paid > 0 && this.status === InvoiceConstants.EMAIL_STATES.paid);
  }

  get isPartiallyPaid(): boolean {
    const isPart = this.remainTotal > 0 || this.status === InvoiceConstants.EMAIL_STATES.partially_paid;
    return this.paid > 0 && isPart;
  }

  /** The amount due. */
  get remainTotal(): number {
    return addMoney(this.total, -this.paid, -this.on_its_way);
  }

  /** The issue date as shown to users. In a client's list, the service sends it as text. */
  get shownDate(): string {
    const day = toDay(this.date) || format(DAY_PATTERN, this.date, 'dd MMMM, yyyy');
    return format('DD MMM YYYY', day) || (this.date ?? '');
  }

  get originDate(): string {
    return toDay(this.date);
  }

  get invoiceDateTime(): string {
    return toDateTime(this.date);
  }
}

/** A preview created by the service. */
export class InvoicePreviewModel {
  /** Markup. */
  declare readonly view?: string;
  declare readonly status?: keyof typeof InvoiceConstants.EMAIL_STATES;

  constructor(data: object = {}) {
    readRecord(this, data);
  }
}
