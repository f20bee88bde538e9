import { readRecord } from '@core/records/read-record';

/** What money was spent on, as the business sorts it. */
export class ExpenseCategoryModel {
  static readonly CODE = 'expense_categories';

  /** None for one that isn't saved yet. */
  declare readonly id?: string;
  declare readonly name?: string;
  /** It can't be chosen any more, but expenses still have it. */
  declare readonly is_removed: boolean;

  constructor(data: object = {}) {
    readRecord(this, data, { flags: ['is_removed'] });
  }
}
