import { readRecord } from '@core/records/read-record';
import { ExerciseConstants } from '../exercise.constants';

export const ExerciseMode = { SINGLE: 'single', SUPERSET: 'superset', CIRCUIT: 'circuit' } as const;

export interface ExerciseDetails {
  readonly cat_name?: string;
  readonly type?: string;
  readonly equipment?: string;
  readonly level?: string;
  readonly description?: string;
  readonly custom_exercise_video_url?: string | null;
}

/** An exercise of the library, one of the business's own, or one in a plan, which has further fields. */
export class ExerciseModel extends ExerciseConstants {
  declare readonly id: string | null;
  declare readonly name: string;
  declare readonly image_url?: string | null;
  declare readonly category_id?: string | null;
  /** The business's own video. */
  declare readonly video_link?: string | null;
  declare readonly details?: ExerciseDetails;
  declare readonly equipment?: string;
  declare readonly level?: string;
  declare readonly type?: string;
  declare readonly description?: string;
  declare readonly records: object;

  /** From the newer library, whose exercises have lists of options. */
  declare readonly is_qz_exercise: boolean;
  /** Created by the business, which can edit it. */
  declare readonly is_custom_exercise: boolean;
  declare readonly qz_video_url?: string;

  constructor(data: object = {}) {
    super();
    readRecord(
      this,
      { records: {}, id: null, name: '', ...data },
      { flags: ['is_qz_exercise', 'is_custom_exercise'] },
    );
  }
}
