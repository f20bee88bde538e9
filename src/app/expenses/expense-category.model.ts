import { readRecord } from '@core/records/read-record';

export class ExpenseCategoryModel {
  static readonly CODE = 'expense_categories';

  /** Undefined until saved. */
  declare readonly id?: string;
  declare readonly name?: string;
  /** No longer offered, but some expenses still have it. */
  declare readonly is_removed: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_removed'] });
  }
}
