import { singleNumber } from '@core/records/numbers';
import { isEqual } from '@core/records/objects';
import { type SetCell, type SetTable, fromPlanSets, kindOf, minutesOf, unitsOf } from '../../sets/sets';
import type { WorkoutHistoryRecordModel } from '../../workout-history.model';
import type { PlanEntry } from '../plan-entry';

/** An exercise as it is recorded: its sets, and which of them are done. */
export interface DoneExercise {
  readonly sets: SetTable;
  readonly done: readonly boolean[];
}

/** What is recorded, by the keys of the exercises in their order: the same one may be there twice. */
export type WorkoutForm = Readonly<Record<string, DoneExercise>>;

/** Values and finished sets of a record, by the names of their form fields. */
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

/** What was entered before the app ended, for the plan as it is by now: the trainer may have changed it meanwhile. */
export function resumedForm(entered: WorkoutForm, opened: WorkoutForm): WorkoutForm {
  const left = Object.entries(entered);
  // Behind it stands the place in the plan.
  const idOf = (key: string) => key.slice(0, key.lastIndexOf('-'));
  return Object.fromEntries(
    Object.entries(opened).map(([key, planned]) => {
      const at = left.findIndex(
        ([was, { sets }]) => idOf(was) === idOf(key) && isEqual(sets.names, planned.sets.names),
      );
      return [key, at < 0 ? planned : left.splice(at, 1)[0][1]];
    }),
  );
}

const setName = (key: string, row: number) => `exercises[${key}][${row + 1}]`;

/** The form with what a record says. What that leaves out is empty, but for times. */
export function withStored(form: WorkoutForm, { cells, schedule }: StoredValues): WorkoutForm {
  const values = new Map(Object.entries(cells).map(([name, value]) => [withoutBlanks(name), value]));
  return Object.fromEntries(
    Object.entries(form).map(([key, { sets }]) => {
      const rows = sets.rows.map((row, at) =>
        row.map((cell, column) => {
          const name = sets.names[column];
          return withValue(cell, name, values.get(withoutBlanks(`${setName(key, at)}[${name}][]`)));
        }),
      );
      const done = rows.map((_, at) => Number(schedule[setName(key, at)]?.is_finished) === 1);
      return [key, { sets: { ...sets, rows }, done }];
    }),
  );
}

/** What a stored record holds, as one map each. */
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

/** The exercises and finished sets of a record's request. */
export function toRecord(form: WorkoutForm) {
  const entries = Object.entries(form);
  const byRow = <T>(rows: readonly T[]) => Object.fromEntries(rows.map((row, at) => [at + 1, row]));
  return {
    exercises: Object.fromEntries(
      entries.map(([key, { sets }]) => [
        key,
        byRow(
          sets.rows.map((row) =>
            Object.fromEntries(row.map((cell, at) => [sets.names[at], valuesOf(sets.names[at], cell)])),
          ),
        ),
      ]),
    ),
    sets_schedule: Object.fromEntries(
      entries.flatMap(([key, { done }]) =>
        done.map((isDone, at) => [setName(key, at), { [at + 1]: Number(isDone) }]),
      ),
    ),
  };
}

function valuesOf(name: string, { value, unit }: SetCell): readonly (string | number)[] {
  if (kindOf(name) === 'time') return minutesOf(value);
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

/** The names of form fields travel with and without the blanks of their columns. */
const withoutBlanks = (name: string): string => name.replaceAll(' ', '');
