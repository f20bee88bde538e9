import type { ClientModel } from '@core/people/client.model';
import { format, toDay } from '@core/records/days';
import { addMoney } from '@core/records/money';
import { readRecord } from '@core/records/read-record';
import type { PaymentCategoryModel } from './payment-category.model';
import { PaymentTypeModel } from './payment-type.model';

/** A payment from a client. All pages check here what can be done with it. */
export class PaymentModel {
  static readonly CODE = 'payments';
  static readonly PAYMENT_REQUEST = 'payment';
  static readonly EZIDEBIT_PAYMENT_REQUEST = 'ezi_payment';
  static readonly REFUND_REQUEST = 'payment_refund';
  static readonly CHARGE_REQUEST = 'client_charge';
  static readonly RECEIPT_REQUEST = 'email_receipt';

  declare readonly id?: string;
  declare readonly pt_id?: string;
  declare readonly client_id?: string;
  declare readonly client?: ClientModel | null;
  /** The value of its payment type. */
  declare readonly type_id?: string | null;
  declare readonly type?: PaymentTypeModel;
  /** "" for a payment without a category. */
  declare readonly category_id?: string;
  declare readonly category?: PaymentCategoryModel;
  declare readonly date?: string;
  declare readonly amount?: number | null;
  declare readonly notes?: string | null;
  declare readonly refunded: boolean;
  declare readonly refunded_amount?: number | null;
  declare readonly refunded_on?: string;
  /** "pending" until the provider completes the payment, or the provider's status for a failed one. */
  declare readonly status?: string;
  declare readonly status_tooltip?: string;
  /** Email the client a receipt when the payment is saved. */
  declare readonly email_receipt: boolean;
  /** For a new payment: the id of the item that was just sold. */
  declare readonly sold_id?: string;
  /** For a new payment: the ids of earlier ones that the user has seen. Saving asks about other recent ones. */
  declare readonly payments_seen?: readonly string[];

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['email_receipt', 'refunded'] });
  }

  /** Once the payment is taken, the provider has its date and amount on record. */
  get isNotAllowEditAmount(): boolean {
    return this.refunded || PaymentTypeModel.isNotAllowEditAmount(this.type_id);
  }

  get isNotAllowChangePaymentType(): boolean {
    return Boolean(this.id) && this.isNotAllowEditAmount;
  }

  /** "Pending", "Fatal dishonour" */
  get statusText(): string {
    const status = this.status ?? '';
    return status.charAt(0).toUpperCase() + status.slice(1).replaceAll('_', ' ');
  }

  /** The amount left after earlier refunds. */
  get refundableAmount(): number {
    const { amount, refunded, refunded_amount } = this;
    return refunded ? addMoney(amount ?? 0, -(refunded_amount ?? amount ?? 0)) : (amount ?? 0);
  }

  get isRefundable(): boolean {
    const isTaken = Boolean(this.id && this.type) && this.status !== PaymentTypeModel.PENDING_STATUS;
    return (
      isTaken &&
      !this.status_tooltip &&
      (!this.refunded || this.refundableAmount > 0) &&
      PaymentTypeModel.REFUNDABLE.includes(this.type_id ?? '')
    );
  }

  get isNotAllowDelete(): boolean {
    return Boolean(this.id) && PaymentTypeModel.NOT_ALLOW_DELETE.includes(this.type_id ?? '');
  }

  get isNotAllowEdit(): boolean {
    return !this.id || !this.type_id;
  }

  get isStripePayment(): boolean {
    return this.type_id === 'stripe';
  }

  get dateFormated(): string {
    return format('DD MMM YYYY', toDay(this.date));
  }
}
