import { PaymentCategoryConstants } from '@core/constants/category.constants';
import { readRecord } from '@core/records/read-record';

/** What a payment was for, as the business sorts its money. */
export class PaymentCategoryModel extends PaymentCategoryConstants {
  declare readonly id?: string;
  declare readonly name?: string;

  constructor(data: object = {}) {
    super();
    readRecord(this, data);
  }
}
