import { EventLocationConstants } from '@core/constants/category.constants';
import { readRecord } from '@core/records/read-record';

/** Where the business holds its events. */
export class EventLocationModel extends EventLocationConstants {
  declare readonly id: string;
  declare readonly name: string;

  constructor(data: object = {}) {
    super();
    readRecord(this, data);
  }
}
