import { singleNumber } from '@core/records/numbers';
import {
  type SetCell,
  type SetTable,
  fromPlanSets,
  kindOf,
  toMinutesAndSeconds,
  unitsOf,
} from '../../sets/sets';
import type { WorkoutHistoryRecordModel } from '../../workout-history.model';
import type { PlanEntry } from '../plan-entry';

/** The sets of an exercise, and which of them are done. */
export interface DoneExercise {
  readonly sets: SetTable;
  readonly done: readonly boolean[];
}

/** The exercises in order, by key, as an exercise may occur twice. */
export type WorkoutForm = Readonly<Record<string, DoneExercise>>;

/** Recorded values and finished sets by form field. */
export interface StoredValues {
  readonly cells: Readonly<Record<string, unknown>>;
  readonly schedule: Readonly<Record<string, { readonly is_finished?: unknown }>>;
}

export const toWorkoutForm = (planned: ReadonlyMap<string, PlanEntry>): WorkoutForm =>
  Object.fromEntries(
    [...planned].map(([key, entry]) => {
      const sets = fromPlanSets(entry.sets);
      return [key, { sets, done: sets.rows.map(() => false) }];
    }),
  );

const setName = (key: string, row: number) => `exercises[${key}][${row + 1}]`;

/** Fills in the values of a record. Missing values become empty, except for times. */
export function withStored(form: WorkoutForm, { cells, schedule }: StoredValues): WorkoutForm {
  const values = new Map(Object.entries(cells).map(([name, value]) => [withoutSpaces(name), value]));
  return Object.fromEntries(
    Object.entries(form).map(([key, { sets }]) => {
      const rows = sets.rows.map((row, index) =>
        row.map((cell, column) => {
          const name = sets.names[column];
          return withValue(cell, name, values.get(withoutSpaces(`${setName(key, index)}[${name}][]`)));
        }),
      );
      const done = rows.map((_, index) => Number(schedule[setName(key, index)]?.is_finished) === 1);
      return [key, { sets: { ...sets, rows }, done }];
    }),
  );
}

/** The values and finished sets of a stored record. */
export function storedValues({ data }: WorkoutHistoryRecordModel): StoredValues {
  const exercises = Object.values((data ?? {}) as Readonly<Record<string, Stored>>);
  return {
    cells: Object.assign({}, ...exercises.flatMap(({ sets }) => Object.values(sets ?? {}))) as object,
    schedule: Object.assign({}, ...exercises.map(({ sets_schedule }) => sets_schedule ?? {})) as object,
  } as StoredValues;
}

interface Stored {
  readonly sets?: Readonly<Record<string, object>>;
  readonly sets_schedule?: object;
}

/** The exercises and finished sets in the format of a request. */
export function toRecord(form: WorkoutForm) {
  const entries = Object.entries(form);
  const byRow = <T>(rows: readonly T[]) => Object.fromEntries(rows.map((row, index) => [index + 1, row]));
  return {
    exercises: Object.fromEntries(
      entries.map(([key, { sets }]) => [
        key,
        byRow(
          sets.rows.map((row) =>
            Object.fromEntries(
              row.map((cell, index) => [sets.names[index], valuesOf(sets.names[index], cell)]),
            ),
          ),
        ),
      ]),
    ),
    sets_schedule: Object.fromEntries(
      entries.flatMap(([key, { done }]) =>
        done.map((isDone, index) => [setName(key, index), { [index + 1]: Number(isDone) }]),
      ),
    ),
  };
}

function valuesOf(name: string, { value, unit }: SetCell): readonly (string | number)[] {
  if (kindOf(name) === 'time') return toMinutesAndSeconds(value);
  const number = value.trim() ? (singleNumber(value) ?? value) : 0;
  return unitsOf(name).length ? [number, unit || 'kg'] : [number];
}

function withValue(cell: SetCell, name: string, stored: unknown): SetCell {
  if (kindOf(name) === 'time') {
    const { min, sec } = (stored ?? {}) as { readonly min?: unknown; readonly sec?: unknown };
    if (min === undefined && sec === undefined) return cell;
    return { value: String(60 * (Number(min) || 0) + (Number(sec) || 0)) };
  }
  const [read] = fromPlanSets({ names: [name], values: [[String(stored ?? '')]] }).rows[0];
  return { value: read.value, unit: read.unit || cell.unit };
}

/** Field names may or may not include the spaces of the column names. */
const withoutSpaces = (name: string): string => name.replaceAll(' ', '');
