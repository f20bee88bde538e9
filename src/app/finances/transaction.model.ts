import type { ClientModel } from '@core/people/client.model';
import { format, toDay } from '@core/records/days';
import { readRecord } from '@core/records/read-record';

const FATAL = 'Fatal_dishonour';

/** A payment or a charge. */
export class TransactionModel {
  static readonly CODE = 'transactions';

  declare readonly id?: string;
  declare readonly payment_id?: string;
  /** Missing for a new charge. */
  declare readonly charge_id?: string | null;
  declare readonly is_payment: boolean;
  declare readonly client_id?: string;
  declare readonly client?: ClientModel | null;
  declare readonly date?: string;
  /** Text that isn't a number is shown as it is. */
  declare readonly amount?: number | string | null;
  declare readonly description?: string | null;
  declare readonly category?: string | null;
  /** The provider's status, which may include an icon with an explanation. */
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

  /** Unique among payments and charges, which may have the same ids. */
  get key(): string {
    return this.is_payment ? `payment ${this.payment_id ?? this.id}` : `charge ${this.charge_id ?? this.id}`;
  }

  /** A negative charge is a discount on an invoice. */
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

  /** Whether the payment failed or was cancelled, according to the provider's status. */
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
