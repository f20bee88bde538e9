import { readRecord } from '@core/records/read-record';

/** What a payment was for, as the business sorts its money. */
export class PaymentCategoryModel {
  static readonly CODE = 'payment_categories';
  static readonly PAYMENT_CATEGORY_REQUEST = 'payment_category';
  static readonly DEFAULT_CATEGORY = { id: '', name: 'No payment category' } as const;

  declare readonly id?: string;
  declare readonly name?: string;
  /** It can't be chosen any more, but payments still have it. */
  declare readonly is_removed: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_removed'] });
  }
}
