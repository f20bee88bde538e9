import type { ClientModel } from '@core/people/client.model';
import { format, toDay } from '@core/records/days';
import { readRecord } from '@core/records/read-record';

const FATAL = 'Fatal_dishonour';

/** One row of what has been charged and paid: a payment, or an amount that the business has charged by hand. */
export class TransactionModel {
  static readonly CODE = 'transactions';

  declare readonly id?: string;
  declare readonly payment_id?: string;
  /** None for a charge that isn't stored yet. */
  declare readonly charge_id?: string | null;
  declare readonly is_payment: boolean;
  declare readonly client_id?: string;
  declare readonly client?: ClientModel | null;
  declare readonly date?: string;
  /** A text is shown as it is. */
  declare readonly amount?: number | string | null;
  declare readonly description?: string | null;
  declare readonly category?: string | null;
  /** The provider's word for how it went, which may carry its explanation in a sign. */
  declare readonly status?: string | null;
  declare readonly status_tooltip?: string | null;
  declare readonly refunded_amount?: number | string | null;
  declare readonly refund_data?: unknown;
  declare readonly refunded_tooltip: string;
  declare readonly is_ezidebit: boolean;
  declare readonly is_deleteable: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_payment', 'is_ezidebit', 'is_deleteable'] });
    this.refunded_tooltip = (this.refunded_tooltip ?? '').replaceAll('"', '');
    if (this.status === FATAL) this.status = 'Fatal dishonour';
  }

  /** Payments and charges may be counted apart. */
  get key(): string {
    return this.is_payment ? `payment ${this.payment_id ?? this.id}` : `charge ${this.charge_id ?? this.id}`;
  }

  /** A charge below zero is a discount on an invoice: less is owed. */
  get kind(): 'Payment' | 'Discount' | 'Charge' {
    if (this.is_payment) return 'Payment';
    return Number(this.amount ?? 0) < 0 ? 'Discount' : 'Charge';
  }

  get isRefunded(): boolean {
    return this.status === 'refunded';
  }

  get dateFormatedView(): string {
    return format('DD MMMM YYYY', toDay(this.date));
  }

  /** A refused payment, or one that was taken back: its provider's word says so. */
  get isUnpaid(): boolean {
    return this.is_payment && /fail|cancel|dishonou?r|declin|reject/i.test(this.status ?? '');
  }

  get isAmountText(): boolean {
    return Number.isNaN(Number(this.amount ?? 0));
  }

  get statusMessage(): string {
    return /data-original-title="(.*?)"><\/i>/s.exec(this.status ?? '')?.[1] ?? '';
  }
}
