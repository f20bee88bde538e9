import { readRecord } from '@core/records/read-record';
import { ExerciseModel } from './exercise.model';

type Lists = Readonly<Record<string, unknown>>;

/** A list of options for exercises, such as muscles. */
export interface ExerciseField {
  readonly name: string;
  readonly value: string;
  readonly options: readonly string[];
}

/** The options that the service offers for exercises and sets. */
export class ExerciseStaticDataModel extends ExerciseModel {
  declare readonly qz_exercise?: Lists;

  constructor(data: object = {}) {
    super();
    readRecord(this, data);
  }

  /** The lists of options for exercises, in the service's order. */
  get exerciseFields(): readonly ExerciseField[] {
    const fields = Object.entries((this.qz_exercise?.['qz_exercise_optional_fields'] ?? {}) as Lists);
    return fields.map(([name, field]) => ({
      name,
      value: String(field),
      options: listed(this.qz_exercise, String(field)),
    }));
  }

  /** The measurements available for a column of sets. */
  get setOptions(): readonly string[] {
    return listed(this.qz_exercise, 'qz_exercise_set_options');
  }
}

function listed(lists: Lists | undefined, name: string): readonly string[] {
  const list = lists?.[name];
  return Array.isArray(list) ? list.map(String) : [];
}

/** The exercise's options in one of these lists, which the service sends as JSON. */
export function chosenOptions(exercise: object | null | undefined, field: string): readonly string[] {
  const value = (exercise as Lists | null | undefined)?.[field];
  try {
    const list: unknown = typeof value === 'string' ? JSON.parse(value) : value;
    return Array.isArray(list) ? list.map(String) : [];
  } catch {
    return [];
  }
}
