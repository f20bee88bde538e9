import { readRecord } from '@core/records/read-record';

/** A text that clients type in the store, and the percentage that it takes off the price. */
export class PromoCodeModel {
  static readonly CODE = 'services_discount_promocodes';
  static readonly API_REQUEST = 'service_discount';

  /** Absent until the code is saved. */
  declare readonly id?: string;
  declare readonly promocode?: string;
  /** Per cent. */
  declare readonly discount: number;

  constructor(data: object = {}) {
    readRecord(this, data, { decimals: ['discount'] });
  }

  get fullStr(): string {
    return `${this.promocode ?? ''} (${this.discount}%)`;
  }
}
