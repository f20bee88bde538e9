import { readRecord } from '@core/records/read-record';

/** One of the business's own categories for payments. */
export class PaymentCategoryModel {
  static readonly CODE = 'payment_categories';
  static readonly PAYMENT_CATEGORY_REQUEST = 'payment_category';
  static readonly DEFAULT_CATEGORY = { id: '', name: 'No payment category' } as const;

  declare readonly id?: string;
  declare readonly name?: string;
  /** It can no longer be chosen, but existing payments keep it. */
  declare readonly is_removed: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_removed'] });
  }
}
