import { readRecord } from '@core/records/read-record';

/** The body part of an older exercise. */
export class ExerciseCategoryModel {
  static readonly CODE = 'exercise_categories';

  declare readonly id: string;
  declare readonly name: string;

  constructor(data: object = {}) {
    readRecord(this, data);
  }
}
