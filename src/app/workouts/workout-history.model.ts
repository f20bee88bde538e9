import { format, toDay } from '@core/records/days';
import { singleNumber } from '@core/records/numbers';
import { readRecord } from '@core/records/read-record';

interface Dated {
  readonly date: string;
  /** The formatted date, e.g. "05, Mar 2024". */
  readonly dateText: string;
}

/** The dates on which a client has recorded a plan. */
export class WorkoutHistoryListModel {
  declare readonly workout_id?: string;
  declare readonly workout_name?: string;
  declare readonly client_id?: string;
  declare readonly data: readonly Dated[];

  constructor(payload: object = {}) {
    readRecord(this, payload, { jsonLists: ['data'] });
    this.data = this.data.map(withDateText);
  }
}

/** One set of an exercise: its recorded values by form field. */
type RecordedSet = Readonly<Record<string, unknown>>;

export interface RecordedExercise {
  readonly id: string;
  readonly name: string;
  readonly image_url?: string;
  readonly type?: string;
  readonly sets_schedule?: unknown;
  /** The columns of the set table. */
  readonly headers?: readonly string[];
  readonly sets?: Readonly<Record<string, RecordedSet>>;
}

/** A recorded workout in the format of a plan. */
export interface RecordedWorkout<Cell> {
  readonly id?: string;
  readonly date_history?: string;
  readonly exercises: readonly (Pick<
    RecordedExercise,
    'id' | 'name' | 'image_url' | 'type' | 'sets_schedule'
  > & {
    readonly sets: {
      readonly names: readonly string[];
      readonly values: readonly (readonly Cell[])[];
      readonly records: readonly unknown[];
    };
  })[];
}

/** A client's record of one plan on one day. */
export class WorkoutHistoryRecordModel {
  declare readonly id?: string;
  declare readonly workout_id?: string;
  declare readonly client_id?: string;
  declare readonly date_history?: string;
  declare readonly record_notes?: unknown;
  /** The key that the app created when the workout was recorded. */
  declare readonly record_key?: string | null;
  /** A list of sets or, for older plans, the exercises by key. */
  declare readonly data?: readonly Dated[] | Readonly<Record<string, RecordedExercise>>;

  constructor(payload: object = {}) {
    readRecord(this, payload);
    if (Array.isArray(this.data)) this.data = this.data.map(withDateText);
  }

  /** The plan with the recorded values as texts, for display. */
  toWorkout(): RecordedWorkout<unknown> {
    return toPlan(this, (value) => (isDuration(value) ? `${value.min}m ${value.sec}s` : value));
  }

  /** The plan with the recorded values, for editing the record. */
  toOrignalWorkout(): RecordedWorkout<unknown> {
    const toNumber = (value: unknown) => (typeof value === 'string' && singleNumber(value)) || value;
    return toPlan(this, (value) => (isDuration(value) ? value : { value: toNumber(value) }), true);
  }
}

function withDateText<T extends { readonly date?: string }>(entry: T): T & { readonly dateText: string } {
  return { ...entry, dateText: format('dd, MMM yyyy', toDay(entry.date)) };
}

function isDuration(value: unknown): value is { readonly min: unknown; readonly sec: unknown } {
  return typeof value === 'object' && value !== null && 'min' in value && 'sec' in value;
}

/** Field names may or may not include the spaces of the column names. */
function withoutSpaces(name: string): string {
  return name.replaceAll(' ', '');
}

function toPlan<Cell>(
  { workout_id, date_history, data }: WorkoutHistoryRecordModel,
  toCell: (value: unknown) => Cell,
  hasSchedule = false,
): RecordedWorkout<Cell> {
  const recorded = Object.entries((data ?? {}) as Readonly<Record<string, RecordedExercise>>);
  const exercises = recorded.map(
    ([key, { id, name, image_url, type, sets_schedule, headers = [], sets = {} }]) => {
      const values = Object.entries(sets).map(([set, fields]) => {
        const found = new Map(Object.entries(fields).map(([field, value]) => [withoutSpaces(field), value]));
        return headers.map((header) =>
          toCell(found.get(withoutSpaces(`exercises[${key}][${set}][${header}][]`))),
        );
      });
      const exercise = { id, name, image_url, type, sets: { names: headers, values, records: [] } };
      return hasSchedule ? { ...exercise, sets_schedule } : exercise;
    },
  );
  return { id: workout_id, date_history, exercises };
}
