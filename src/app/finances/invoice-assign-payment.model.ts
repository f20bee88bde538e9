import { format, toDay } from '@core/records/days';
import { readNumber } from '@core/records/money';
import { readRecord } from '@core/records/read-record';
import type { PaymentCategoryModel } from './payment-category.model';

/** A payment that can still be assigned to an invoice. Refunds are already deducted. */
export class InvoiceAssignPaymentModel {
  static readonly CODE = 'invoice_assign_payments';

  declare readonly id: string;
  declare readonly date?: string;
  /** With the currency symbol. */
  declare readonly amount?: string;
  declare readonly category_id?: string;
  declare readonly category?: PaymentCategoryModel;
  declare readonly type?: string;
  declare readonly clients?: string;
  /** The invoice that has counted the payment until now, if any. */
  declare readonly taken_from?: string;

  constructor(data: object = {}) {
    readRecord(this, data);
  }

  get shownDate(): string {
    return format('DD MMM YYYY', toDay(this.date)) || (this.date ?? '');
  }

  get amountValue(): number {
    return readNumber(this.amount) || 0;
  }
}
