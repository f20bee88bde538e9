import { immerable } from 'immer';
import { readRecord } from '@core/records/read-record';

/** A membership of the catalogue. */
export class ServiceMembershipModel {
  static readonly [immerable] = true;

  declare readonly id?: string;
  declare readonly name?: string;
  declare readonly service_category_id?: string;
  declare readonly payment_amount: number;
  declare readonly allow_purchase: boolean;
  declare readonly active_clients: number;
  declare readonly discounts_ids: readonly string[];
  declare readonly allow_limit_discount: number;
  declare readonly order: number;
  declare readonly isFreeItem: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, {
      flags: ['allow_purchase'],
      wholes: ['active_clients', 'allow_limit_discount', 'order'],
      decimals: ['payment_amount'],
      jsonLists: ['discounts_ids'],
    });
    this.isFreeItem = 'payment_amount' in data && this.payment_amount === 0;
  }
}
