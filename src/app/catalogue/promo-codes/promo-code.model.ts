import { readRecord } from '@core/records/read-record';

/** A code that clients enter in the store for a discount. */
export class PromoCodeModel {
  static readonly CODE = 'services_discount_promocodes';
  static readonly API_REQUEST = 'service_discount';

  /** Undefined until the code is saved. */
  declare readonly id?: string;
  declare readonly promocode?: string;
  /** In percent. */
  declare readonly discount: number;

  constructor(data: object = {}) {
    readRecord(this, data, { decimals: ['discount'] });
  }

  get fullStr(): string {
    return `${this.promocode ?? ''} (${this.discount}%)`;
  }
}
