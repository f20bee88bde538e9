import { readRecord } from '@core/records/read-record';

/** A part of the body, by which the older exercises are filed. */
export class ExerciseCategoryModel {
  static readonly CODE = 'exercise_categories';

  declare readonly id: string;
  declare readonly name: string;

  constructor(data: object = {}) {
    readRecord(this, data);
  }
}
