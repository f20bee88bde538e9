/*
 * Turns a catalogue record, or an existing model, into a typed package by letting `readRecord`
 * fill the fields and then setting defaults.
 */
import { immerable } from 'immer';
import { RepeatTypes } from '@core/constants/repeat-types';
import { readRecord } from '@core/records/read-record';

/** A package of the catalogue. */
export class ServicePackageModel {
  /**
   * Immer only drafts class instances that carry this mark.
   */
  static readonly [immerable] = true;

  /**
   * `declare` emits no code, so a field exists only once the constructor has put it there.
   */
  declare readonly id?: string;
  declare readonly name?: string;
  declare readonly service_category_id?: string;
  declare readonly total_cost: number;
  declare readonly package_term_count: number;
  declare readonly package_term_period: string;
  declare readonly allow_purchase: boolean;
  declare readonly active_clients: number;
  declare readonly discounts_ids: readonly string[];
  declare readonly allow_limit_discount: number;
  declare readonly order: number;
  declare readonly isFreeItem: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, {
      flags: ['allow_purchase'],
      wholes: ['package_term_count', 'active_clients', 'allow_limit_discount', 'order'],
      decimals: ['total_cost'],
      jsonLists: ['discounts_ids'],
    });
    // Only a missing period gets the default, whereas `||=` below also replaces an order of 0.
    this.package_term_period ??= RepeatTypes.WEEKLY_NUM_TYPE;
    this.order ||= 1;
    // A missing price doesn't count as free: `{}` gives false, `{ total_cost: 0 }` gives true.
    this.isFreeItem = 'total_cost' in data && this.total_cost === 0;
  }
}
