import { singleNumber, plainDigits, parseTypedNumber } from '@core/records/numbers';
import { ExerciseConstants } from '../exercise.constants';
import type { PlanSets } from '../plan-exercise';

export { shortLabel } from './short-label';

/** One value of a set as typed: a number, a duration in whole seconds, or a text from an older plan. */
export interface SetCell {
  readonly value: string;
  readonly unit?: string;
}

/** The sets of an exercise: one column per measurement, one row per set. */
export interface SetTable {
  readonly names: readonly string[];
  readonly rows: readonly (readonly SetCell[])[];
}

/** A cell of a newer plan, as sent by the service. */
export interface QzCell {
  readonly name: string;
  readonly value: number | string | null;
}

const SKIPPED = 'Not applicable (skip)';
const NEW_COLUMNS: readonly string[] = ['kg', 'Reps', 'REST (SEC)'];
export const NO_SETS: SetTable = { names: [], rows: [] };

export type CellKind = 'number' | 'time' | 'rpe' | 'none';

const KINDS = new Map<string, CellKind>([
  ['Time (min:sec)', 'time'],
  ['Time', 'time'],
  ['Rest Period', 'time'],
  ['RPE (0-10)', 'rpe'],
  [SKIPPED, 'none'],
  ['Not Applicable (Skip)', 'none'],
]);

/** The type of input for a column. */
export const kindOf = (name: string): CellKind => KINDS.get(name) ?? 'number';

/** The units available in a column of an older plan. */
export function unitsOf(name: string): readonly string[] {
  const units = ExerciseConstants.EXERCISE_MEASUREMENT_UNITS;
  return kindOf(name) === 'number' && Object.hasOwn(units, name) ? units[name] : [];
}

/** Keeps only digits and the first decimal separator. */
export const digitsOf = (text: string): string =>
  plainDigits(text)
    .replace(/[^\d.,]/g, '')
    .replace(/(?<=[.,].*)[.,]/g, '');

export const toMinutesAndSeconds = (seconds: string): readonly [minutes: number, seconds: number] => {
  const all = Math.max(0, Math.trunc(parseTypedNumber(seconds) ?? 0));
  return [Math.floor(all / 60), all % 60];
};

// ---- newer plans

/** The last set determines the columns. */
export function fromQzSets(sets: readonly (readonly QzCell[])[] | null | undefined): SetTable {
  const names = (sets?.findLast((cells) => cells.length) ?? []).map(({ name }) => name);
  const rows = (sets ?? []).map((cells) =>
    names.map((_, index) => ({ value: String(cells.at(index)?.value ?? '') })),
  );
  return { names, rows };
}

export const toQzSets = ({ names, rows }: SetTable): readonly (readonly QzCell[])[] =>
  rows.map((cells) =>
    names.map((name, index) => ({
      name,
      value: kindOf(name) === 'none' ? '' : (parseTypedNumber(cells.at(index)?.value) ?? 0),
    })),
  );

// ---- older plans, whose values are texts such as "12.5 kg" and "1m 30s"

export function fromPlanSets(sets: PlanSets | readonly [] | null | undefined): SetTable {
  if (!sets || !('names' in sets)) return NO_SETS;
  const { names, values } = sets;
  return {
    names,
    rows: values.map((texts) => names.map((name, index) => toCell(name, texts.at(index) ?? ''))),
  };
}

export const toPlanSets = ({ names, rows }: SetTable, records: unknown = {}): PlanSets => ({
  names,
  values: rows.map((cells) => names.map((name, index) => cellText(name, cells[index]))),
  records,
});

function toCell(name: string, text: string): SetCell {
  if (kindOf(name) === 'time') {
    const [minutes = 0, seconds = 0] = (String(text).match(/\d+/g) ?? []).map(Number);
    return { value: String(60 * minutes + seconds) };
  }
  const [, number, unit = ''] = /^\s*([\d.,]+)\s*(\p{L}*)\s*$/u.exec(text) ?? [];
  // Other texts, such as "8-10", stay as they are.
  return number ? { value: number, unit } : { value: String(text).trim() };
}

/** Formats a value as in older plans, e.g. "12.5 kg". */
export function cellText(name: string, { value, unit }: SetCell): string {
  if (kindOf(name) === 'time') {
    const [minutes, seconds] = toMinutesAndSeconds(value);
    return `${minutes}m ${seconds}s`;
  }
  const number = String(value.trim() ? (singleNumber(value) ?? value) : 0);
  return unit ? `${number} ${unit}` : number;
}

/** The value of the same set and measurement in an earlier record. The trainer may have changed the plan since. */
export function earlierCell(
  { names, rows }: SetTable,
  row: number,
  column: number,
  name: string,
): SetCell | undefined {
  const found = names[column] === name ? column : names.indexOf(name);
  return rows.at(row)?.[found];
}

// ---- changes

const emptyCell = (name: string): SetCell => ({ value: '', unit: unitsOf(name).at(0) });

/** Adds an empty set. The first set also adds the default columns. */
export function withSet({ names, rows }: SetTable): SetTable {
  const columns = rows.length ? names : NEW_COLUMNS;
  return { names: columns, rows: [...rows, columns.map(() => ({ value: '' }))] };
}

export const withoutSet = ({ names, rows }: SetTable, row: number): SetTable => ({
  names,
  rows: rows.filter((_, index) => index !== row),
});

export const withCell = (
  { names, rows }: SetTable,
  row: number,
  column: number,
  cell: Partial<SetCell>,
): SetTable => ({
  names,
  rows: rows.map((cells, index) =>
    index === row ? cells.with(column, { ...cells[column], ...cell }) : cells,
  ),
});

/**
 * Changes the measurement of a column. Its values are kept unless `isCleared`, as kilograms can't become
 * minutes.
 */
export const withColumn = (
  { names, rows }: SetTable,
  column: number,
  name: string,
  isCleared = false,
): SetTable => ({
  names: names.with(column, name),
  rows: isCleared ? rows.map((cells) => cells.with(column, emptyCell(name))) : rows,
});

/** Changes the number of sets by removing the last ones or repeating the last one. */
export function withCount({ names, rows }: SetTable, count: number): SetTable {
  const last = rows.at(-1) ?? names.map(emptyCell);
  return { names, rows: Array.from({ length: count }, (_, index) => rows.at(index) ?? last) };
}
