import { readRecord } from '@core/records/read-record';
import { ExerciseConstants } from '../exercise.constants';

/** How an entry of a newer plan is done: by itself, in turn with others, or round by round. */
export const ExerciseMode = { SINGLE: 'single', SUPERSET: 'superset', CIRCUIT: 'circuit' } as const;

/** What the library tells of an exercise beside its name. */
export interface ExerciseDetails {
  readonly cat_name?: string;
  readonly type?: string;
  readonly equipment?: string;
  readonly level?: string;
  readonly description?: string;
  readonly custom_exercise_video_url?: string | null;
}

/** An exercise of the library, of the business's own, or one in a plan, where it has further fields. */
export class ExerciseModel extends ExerciseConstants {
  declare readonly id: string | null;
  declare readonly name: string;
  declare readonly image_url?: string | null;
  declare readonly category_id?: string | null;
  /** The business's own video of it. */
  declare readonly video_link?: string | null;
  declare readonly details?: ExerciseDetails;
  declare readonly equipment?: string;
  declare readonly level?: string;
  declare readonly type?: string;
  declare readonly description?: string;
  declare readonly records: object;

  /** It belongs to the newer library, whose exercises are told by lists of options. */
  declare readonly is_qz_exercise: boolean;
  /** The business has made it, and may change it. */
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
