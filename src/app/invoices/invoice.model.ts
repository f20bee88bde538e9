import { addMoney } from '@core/records/money';
import { DAY_PATTERN, format, toDateTime, toDay } from '@core/records/days';
import { readRecord } from '@core/records/read-record';
import { InvoiceConstants, type InvoiceItemType, type TaxDeductType } from './invoice.constants';

/** A line as the service keeps it. The field of its type names what it bills; a custom one names nothing. */
export interface StoredInvoiceLine {
  readonly type: InvoiceItemType;
  readonly description: string;
  /** Its price, tax included. */
  readonly charge: number | string;
  readonly events_clients_id?: string | null;
  readonly packages_clients_id?: string | null;
  readonly membership_client_owings_id?: string | null;
  readonly store_products_clients_id?: string | null;
}

/** What a client is billed for. An invoice that was never saved has no id. */
export class InvoiceModel extends InvoiceConstants {
  declare readonly id?: string;
  /** Stands before the id in the business's list. */
  declare readonly prefix_id?: string;
  /** The number as the client sees it. */
  declare readonly number?: string;
  declare readonly client_id?: string;
  declare readonly client_name?: string;
  /** The day of issue: a day, a point in time, or as the list shows it. */
  declare readonly date?: string;
  declare readonly due_date?: string;
  declare readonly total: number;
  declare readonly paid: number;
  /** Banks take some days. */
  declare readonly on_its_way: number;
  /** The sign that stands in the amounts of its payments. */
  declare readonly currency?: string;
  declare readonly status?: string;
  declare readonly email_status?: string;
  declare readonly is_sent_mail: boolean;
  declare readonly reference?: string;
  declare readonly note?: string;
  declare readonly tax_deduct_type: TaxDeductType;
  /** Per cent, as it was when the invoice was written. */
  declare readonly tax_rate?: number;
  declare readonly email_to_client: boolean;
  declare readonly email_option: string;
  declare readonly scheduletime: string | null;
  declare readonly listitem: readonly StoredInvoiceLine[];
  /** What the client owes once it is removed, where that makes a difference; below 0 for a credit. */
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

  /** What is still to be paid. */
  get remainTotal(): number {
    return addMoney(this.total, -this.paid, -this.on_its_way);
  }

  /** The day of issue for people. A client's list brings it in words. */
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

/** An invoice as the service has drawn it. */
export class InvoicePreviewModel {
  /** Markup. */
  declare readonly view?: string;
  declare readonly status?: keyof typeof InvoiceConstants.EMAIL_STATES;

  constructor(data: object = {}) {
    readRecord(this, data);
  }
}
