import { singleNumber, plainDigits, parseTypedNumber } from '@core/records/numbers';
import { ExerciseConstants } from '../exercise.constants';
import type { PlanSets } from '../plan-exercise';

export { shortLabel } from './short-label';

/** One value of a set as it is typed: a number, a duration in whole seconds, or what an older plan said in words. */
export interface SetCell {
  readonly value: string;
  readonly unit?: string;
}

/** The sets of an exercise: the columns by what they measure, a row for each set. */
export interface SetTable {
  readonly names: readonly string[];
  readonly rows: readonly (readonly SetCell[])[];
}

/** A cell of a newer plan, as the service has it. */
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

/** How a column's values are typed. */
export const kindOf = (name: string): CellKind => KINDS.get(name) ?? 'number';

/** The units to choose from in a column of an older plan. */
export function unitsOf(name: string): readonly string[] {
  const units = ExerciseConstants.EXERCISE_MEASUREMENT_UNITS;
  return kindOf(name) === 'number' && Object.hasOwn(units, name) ? units[name] : [];
}

/** What of a text can stand in a number. Nobody knows what a second point was meant to be. */
export const digitsOf = (text: string): string =>
  plainDigits(text)
    .replace(/[^\d.,]/g, '')
    .replace(/(?<=[.,].*)[.,]/g, '');

export const minutesOf = (seconds: string): readonly [minutes: number, seconds: number] => {
  const all = Math.max(0, Math.trunc(parseTypedNumber(seconds) ?? 0));
  return [Math.floor(all / 60), all % 60];
};

// ---- newer plans

/** The columns are those of the last set. */
export function fromQzSets(sets: readonly (readonly QzCell[])[] | null | undefined): SetTable {
  const names = (sets?.findLast((cells) => cells.length) ?? []).map(({ name }) => name);
  const rows = (sets ?? []).map((cells) =>
    names.map((_, at) => ({ value: String(cells.at(at)?.value ?? '') })),
  );
  return { names, rows };
}

export const toQzSets = ({ names, rows }: SetTable): readonly (readonly QzCell[])[] =>
  rows.map((cells) =>
    names.map((name, at) => ({
      name,
      value: kindOf(name) === 'none' ? '' : (parseTypedNumber(cells.at(at)?.value) ?? 0),
    })),
  );

// ---- older plans, whose values are texts such as "12.5 kg" and "1m 30s"

export function fromPlanSets(sets: PlanSets | readonly [] | null | undefined): SetTable {
  if (!sets || !('names' in sets)) return NO_SETS;
  const { names, values } = sets;
  return { names, rows: values.map((texts) => names.map((name, at) => toCell(name, texts.at(at) ?? ''))) };
}

export const toPlanSets = ({ names, rows }: SetTable, records: unknown = {}): PlanSets => ({
  names,
  values: rows.map((cells) => names.map((name, at) => cellText(name, cells[at]))),
  records,
});

function toCell(name: string, text: string): SetCell {
  if (kindOf(name) === 'time') {
    const [minutes = 0, seconds = 0] = (String(text).match(/\d+/g) ?? []).map(Number);
    return { value: String(60 * minutes + seconds) };
  }
  const [, number, unit = ''] = /^\s*([\d.,]+)\s*(\p{L}*)\s*$/u.exec(text) ?? [];
  // What says more than a number, such as "8-10", stays as it is.
  return number ? { value: number, unit } : { value: String(text).trim() };
}

/** A value of an older plan in words. */
export function cellText(name: string, { value, unit }: SetCell): string {
  if (kindOf(name) === 'time') {
    const [minutes, seconds] = minutesOf(value);
    return `${minutes}m ${seconds}s`;
  }
  const number = String(value.trim() ? (singleNumber(value) ?? value) : 0);
  return unit ? `${number} ${unit}` : number;
}

// ---- changes

/** A value that nobody has entered. */
const emptyCell = (name: string): SetCell => ({ value: '', unit: unitsOf(name).at(0) });

/** One set more, empty. The first brings its columns. */
export function withSet({ names, rows }: SetTable): SetTable {
  const columns = rows.length ? names : NEW_COLUMNS;
  return { names: columns, rows: [...rows, columns.map(() => ({ value: '' }))] };
}

export const withoutSet = ({ names, rows }: SetTable, row: number): SetTable => ({
  names,
  rows: rows.filter((_, at) => at !== row),
});

export const withCell = (
  { names, rows }: SetTable,
  row: number,
  column: number,
  cell: Partial<SetCell>,
): SetTable => ({
  names,
  rows: rows.map((cells, at) => (at === row ? cells.with(column, { ...cells[column], ...cell }) : cells)),
});

/** The column takes something else. What was entered stays, unless it `isCleared`: kilograms are no minutes. */
export const withColumn = (
  { names, rows }: SetTable,
  column: number,
  name: string,
  isCleared = false,
): SetTable => ({
  names: names.with(column, name),
  rows: isCleared ? rows.map((cells) => cells.with(column, emptyCell(name))) : rows,
});

/** So many sets: those at the end go, or the last one is repeated. */
export function withCount({ names, rows }: SetTable, count: number): SetTable {
  const last = rows.at(-1) ?? names.map(emptyCell);
  return { names, rows: Array.from({ length: count }, (_, at) => rows.at(at) ?? last) };
}
