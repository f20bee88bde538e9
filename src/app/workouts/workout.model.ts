import { WorkoutConstants } from '@core/constants/workout.constants';
import { readRecord } from '@core/records/read-record';

/** A workout plan of the business. */
export class WorkoutModel extends WorkoutConstants {
  declare readonly id: string;
  declare readonly name: string;
  /** It was made with the newer of the two plan editors. */
  declare readonly is_qz_workout?: number | string | null;

  constructor(data: object = {}) {
    super();
    readRecord(this, data);
  }
}
