import { readRecord } from '@core/records/read-record';

/** What money was spent on, as the business sorts it. */
export class ExpenseCategoryModel {
  static readonly CODE = 'expense_categories';

  /** None for one that isn't saved yet. */
  declare readonly id?: string;
  declare readonly name?: string;

  constructor(data: object = {}) {
    readRecord(this, data);
  }
}
