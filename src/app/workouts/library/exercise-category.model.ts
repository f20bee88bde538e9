import { ExerciseCategoryConstants } from '@core/constants/category.constants';
import { readRecord } from '@core/records/read-record';

/** A part of the body, by which the older exercises are filed. */
export class ExerciseCategoryModel extends ExerciseCategoryConstants {
  declare readonly id: string;
  declare readonly name: string;

  constructor(data: object = {}) {
    super();
    readRecord(this, data);
  }
}
